// The search through volumes: what to look for, the volumes in which it was found, and the matches one after the other,
// each marked on its page.
#pragma once

void lmx_search();
