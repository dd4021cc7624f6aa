#include "files/search/object_search_list.h"

#include "files/search/search_components.h"
#include "support/expect_in_child.h"

TEST(ObjectSearchList, SwitchesPutComponentsInTheirPlace) {
    expect_in_child([] {
        EXPECT_STREQ(object_search_list(), "CURRENT_DIR,USR_OBJECT_DIR,KOV_PROJECT_DIR,");
        EXPECT_EQ(set_format_search(1), 1);
        EXPECT_STREQ(object_search_list(), "CURRENT_DIR,USR_OBJECT_DIR,KOV_FORMAT_DIR,SYS_FORMAT_DIR,KOV_PROJECT_DIR,");
        set_format_search(0);
        set_use_project_search(1);
        EXPECT_STREQ(object_search_list(), "KOV_PROJECT_DIR,CURRENT_DIR,USR_OBJECT_DIR,");
        set_use_project_search(0);
        for (const auto turn : {set_baseline_search, set_trail_search, set_kov_def_search})
            turn(1);
        set_usr_object_dir_search(0);
        set_usr_spec_dir(L"/u");
        set_object_library_search(0); // there is no library yet
        kov_search_component_set(L"KOV_LIBRARY_DIR", L"/lib");
        EXPECT_STREQ(object_search_list(), "TEMP_OVERRIDE_DIR,KOV_PROJ_BASELINE,CURRENT_DIR,TRAIL_EXECUTION_DIR,"
                                           "TRAIN_FILE_PATH,SYS_TRAIN_DIR,KOV_PROJECT_DIR,KOV_DEF_SEARCH,");
        set_usr_spec_dir(L"");
        set_object_library_search(0);
        EXPECT_EQ(get_search_component(L"KOV_LIBRARY_DIR", 0)->kind, search_object_library);
        EXPECT_STREQ(object_search_list(), "KOV_PROJ_BASELINE,CURRENT_DIR,TRAIL_EXECUTION_DIR,TRAIN_FILE_PATH,"
                                           "SYS_TRAIN_DIR,KOV_PROJECT_DIR,KOV_DEF_SEARCH,KOV_LIBRARY_DIR,");
    });
}
