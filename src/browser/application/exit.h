// The end of the program. Changed bookmarks and an edited volume are asked about first. As the help window of a
// modeller, the program only hides, and ends with the modeller.
#pragma once

void lmx_exit();
