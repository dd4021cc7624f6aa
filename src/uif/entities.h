// Entities: the templates of windows, menus and dialogs. They come from resource files or are made by calls, one root
// with its components at a time; instances.h makes live windows of them. They stay until the program ends.
//
//     uif_component *entity = kovuif_resource_create("stdlist", component_class::popup, attributes, n);
//     kovuif_component_add(entity, "client_list", component_class::list, list_attributes, 7);
//     kovuif_resource_complete(entity);
#pragma once
#include "uif/components.h"

// --- resources/entity_builder.cpp ---

// The entity of that name, read from its file unless it is known; null when there is none.
uif_component *uif_find_or_read_entity(const char *name);

uif_component *kovuif_resource_create(const char *name, int class_id, const uif_attr *attributes = nullptr, int n = 0);

// These answer 1, or 0 with the database's error. Attributes are copied, and take the place of those already there.
int kovuif_attribute_add(uif_component *entity, const uif_attr *attributes, int n);
int kovuif_component_add(uif_component *parent, const char *name, int class_id, const uif_attr *attributes = nullptr,
                         int n = 0, const char *entity_reference = nullptr, uif_component **added = nullptr);

// Gives the entity what its class wants besides (attachments, standard buttons and menus), and makes it known by name.
int kovuif_resource_complete(uif_component *entity);

// The ready-made way from an entity's name, or a class, to a live instance, which is null when it can't be made.
void kovuif_toplevel_add(const char *name, int class_id, const uif_attr *attributes, int n, const char *entity_name,
                         uif_component **instance);

void kovuif_add_default_resources(uif_component *entity);  // gives its children the defaults of their classes
void add_hidden_cancel(uif_component *client);             // closing a client window counts as pressing it
int uif_add_elipses_to_label_of(uif_component *component); // 0 without a label

// While the flag is set, components that stand for other entities are left empty.
int kovuif_set_ignore_subcomponents(int flag);

// The class of the window that is about to be made (0 at start); answers the one before.
int uif_set_creation_type(int class_id);
int uif_get_creation_type();

// The attributes of the main window that all windows inherit.
uif_attr *uif_global_inherited_resources();

// --- resources/resource_parser.cpp ---

// The entity of the file "name.res"; null, with a message, when there is none.
uif_component *kovuif_get_resources_of(const char *name);

// --- resources/standard_components.cpp ---

void completePopupButtons(uif_component *popup); // what is missing in the standard buttons
