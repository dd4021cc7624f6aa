// The user-interface framework, for applications. Text files describe the windows; the application opens them, sets
// callbacks on their components, and works with their values. Whatever the user does can be recorded and replayed.
//
// The application "demo" begins with the window of demo.res. text_files.h says where such files are looked for, ids.h
// has their words:
//
//     ! The window: its class and attributes. Then its components: name, label, class and attributes.
//     Main ScreenSize 50
//     bar "" MenuBar demobar
//
//     Initialize_Core_system();                     // files/search/installation.h
//     Initialize_Toolkit_File_Man("demo", nullptr); // DEMO_DIRECTORY in the environment is the installation
//     Initialize_Utility_Msg_sys();                 // files/messages/message_paths.h
//     if (uif_initialize(&argc, argv, "demo", "Demo", 1)) return 2;
//     uif_set_callback("commands", "Save", save_volume);
//     uif_set_callback("demo", "demo", leave); // the user closes the main window, which ends nothing by itself
//     uif_main_loop();
//
// PlaceBelow and its like name a component of an earlier line. In the first line, a title that is also the name of a
// class, such as Title "List", can't be the first attribute. What is wrong in such a file is told when the environment
// has UIF_DEBUG_LEVEL=1; level 2 also names each file that is read.
//
// tests/uif/demo/ is this application, and tests/uif/gallery/ has a file with every kind of component.
#pragma once
#include "uif/application.h"      // start and main loop
#include "uif/attribute_values.h" // puts values into attributes and takes them out
#include "uif/busy.h"
#include "uif/callbacks.h"
#include "uif/calls.h" // values, lists, dialogs, drawing
#include "uif/component_values.h"
#include "uif/components.h" // finds live components
#include "uif/execute.h"
#include "uif/frames.h"
#include "uif/graph_calls.h"
#include "uif/help.h"
#include "uif/menus.h"
#include "uif/table_calls.h"
#include "uif/texts.h"
#include "uif/trail.h"
#include "uif/tree_calls.h"
#include "uif/warning.h"
#include "uif/windows.h"
