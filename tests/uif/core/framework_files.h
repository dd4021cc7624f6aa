// The framework's text files in tests: a directory of their own, which is the first where files are looked for.
#pragma once
#include "base/text_conversions.h"
#include "files/search/installation.h"
#include "support/captured_output.h"
#include "support/leaks.h"
#include "support/temporary_directory.h"
#include "uif/application.h"
#include "uif/class_operations.h"
#include "uif/defaults.h"
#include "uif/entities.h"
#include "uif/vocabulary.h"

#include <cstdlib>
#include <gmock/gmock.h>

// All messages are shown, unless a test is started at another level.
inline const int shown_messages = setenv("UIF_DEBUG_LEVEL", "2", 0);

// Trails go to the current directory, as if its system file said so.
inline void set_trail_directory(const char *application) {
    write_file((std::string(application) + ".sys").c_str(), "%system_values\ntrail_dir .\n%end_system_values\n");
    uif_get_system_settings();
}

class framework_files : public testing::Test {
protected:
    framework_files() {
        Initialize_Toolkit_File_Man("demo", "/tmp");
        uif_set_application_name("demo");
        if (!kovuif_get_num_classes()) init_classes();
    }

    // Reads name.res, also when an entity of this name is there from another test. Its messages are in reported.
    uif_component *read_entity(const char *name, const std::string &text) {
        DbDeleteComponent(component_db::entities, name);
        write_file((std::string(name) + ".res").c_str(), text);
        uif_component *entity = nullptr;
        reported = reported_by([&] { entity = kovuif_get_resources_of(name); });
        return kept(entity);
    }

    temporary_directory directory;
    std::string reported;
};

// What stands in a dump of the component, without the blanks and lines around it.
inline std::string dump_of(const uif_component *component) {
    return printed_by([&] { dump_entity(component); });
}
