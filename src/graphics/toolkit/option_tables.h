// The options of configuration files, in tables: a row for each keyword with one of its values. Table 0 is that of
// "config.sup" and "config.kov". An application adds its own options there, before the start of the toolkit, which
// reads these files:
//
//     static int set_units(int code, const wchar_t *, const wchar_t *) { return uses_inches = code; }
//     static const option_row options[] = {{"units", "MM", 0, set_units}, {"units", "INCHES", 1, set_units}, {}};
//     set_config_table_array(0, options);
//
// Tables 1 to 9 are for files of one's own, which exe_configfile (config_files.h) reads.
#pragma once

// Applies an option. The value is as it was written, the keyword in capitals.
using option_handler = int (*)(int code, const wchar_t *value, const wchar_t *keyword);

// Answers what an option is set to: the code of a word, or a free value (null for none). `words` are the values that a
// free value is offered in declarations, with a null at the end.
struct option_reader {
    int (*code)() = nullptr;
    const wchar_t *(*text)() = nullptr;
    const char *const *(*words)() = nullptr;
};

// In the place of a value.
constexpr char free_value[] = "#NONSTD";
constexpr char free_value_with_words[] = "#EXCEPT";
constexpr char only_help[] = "#KEYWORDHELP"; // the row just carries the help for its keyword

struct option_row {
    const char *keyword = "", *value = ""; // in any case
    int code = 0;
    option_handler handler = nullptr;
    int listed = 1; // whether the writers of config_writers.h show it
    option_reader reader = {};
    const char *help = nullptr;
};

struct config_table {
    wchar_t keyword[32], value[80]; // in capitals
    int code;
    option_handler handler;
    option_reader reader;
    int listed;
    int resettable; // 0 once the system's file has set the option
    const char *help;
};
bool takes_any_value(const config_table &row);

// The rows of a table, a growable array; null when there is no such table. The first row makes a table.
config_table *get_config_table(int table);
int allocate_new_config_table(); // the first number without a table, or -1; makes none
int free_config_table(int table);

int set_config_table(int table, const option_row &row);        // 3 without a keyword or a value, else 0
int set_config_table_array(int table, const option_row *rows); // up to the first row {}; how many there were
int modify_cfg_option_load_state(int table, const char *const *keywords, int count, int listed);

// The options of the toolkit: those that all applications have, and those that some set by themselves.
extern const option_row toolkit_options[], further_toolkit_options[];
