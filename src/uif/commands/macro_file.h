// The file that defines an application's macros. Each operation is the name of a command or of another macro.
//
//     Macro SaveClose
//     HelpText "Saves, then closes"
//     ShortCut Ctrl+Shift+S
//     Save; Close;
//     End Macro
#pragma once

int kovuif_get_macros(const char *name, const char *extension); // 1 when it defined macros
