// How the reader of resource files builds entities. Files may define layouts for their own use: these have names of
// their own, which the databases don't know.
#pragma once
#include "uif/entities.h"

#include <string>
#include <vector>

struct uif_local_entity {
    std::string name;
    uif_component *entity;
};
using uif_local_entities = std::vector<uif_local_entity>;

struct uif_component_line {
    const char *name; // null for none
    int class_id;
    const char *entity_reference; // null for none
};

// Add a component without attributes: 1, or 0 with the database's error. It may be there all the same: its entity is
// missing then. The second one adds a button that stands for the command or macro
// of its name, and has the class that such a button has in this parent.
int kovuif_loc_component_add(uif_component *parent, const uif_component_line &line,
                             const uif_local_entities *local_entities, uif_component **added);
int uif_indirect_button_class(const uif_component *parent, const char *name);
int kovuif_component_add_indirect(uif_component *parent, const uif_component_line &line, uif_component **added);

// Complete an entity, for the databases and for its file. 0 when it can't be. Warnings name the file, unless that is
// null.
int _uif_resource_file_complete(uif_component *entity, const char *file_name);
int kovuif_loc_resource_complete(uif_component *entity, uif_local_entities *local_entities, const char *file_name);

// --- parts of completing: what menu bars need; standard_components.cpp ---

void completeMenuBarCascades(uif_component *menu_bar);

// --- where the components of a form stand that don't say it; layout_attachments.cpp ---

void _uif_check_layout_attachments(uif_component *entity, const char *file_name);
