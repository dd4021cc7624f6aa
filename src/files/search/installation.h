// What the running program knows about itself.
#pragma once

const char *get_application_name(); // "KOV" unless another was set
