// Instances: live windows and their components, built from entities. Building makes no widgets; component_life.h does.
#pragma once
#include "uif/components.h"

// --- components/instances.cpp ---

// A new instance in the database; the hidden one of this name when there is one. Null, with a message, when the name is
// in use or there is no such entity.
uif_component *uif_create_instance(const char *entity_name, const char *instance_name, int db);

// Takes an instance out of the database and keeps it for the next uif_create_instance of its name. 0 when unknown.
int uif_hide_instance(const char *name, int db);
void uif_destroy_entity(const char *name); // takes a live window off the screen and hides it

// Frees an instance with its widgets. 0 when the database doesn't know it.
int uif_id_destroy_instance(uif_component *instance, int db);
void _uif_free_comp_instance(uif_component **component); // and clears the variable

// Makes a Popup or a Client of a Layout.
void uif_change_component_type(uif_component *instance, int class_id);

// A popup's widget makes its own Cancel button, and hands it over here: 1 when name is "cancel" and the window has it.
int _uif_gdata_init_hidden_button(uif_component *window, const char *name, Widget widget);

// --- components/instance_builder.cpp ---

int _uif_get_panel_dt_frm_res(const uif_component *panel); // a panel_type; a string unless it is set

// Notes which texts of a component are names of files, and shows them as the system writes them.
void _uif_set_file_data_and_labels(uif_component *component);
