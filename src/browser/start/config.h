// The settings of the program, which the command line gives as pairs: "-title 'User Guide' -page_id 1-1". Keys are
// compared exactly.
#pragma once
#include <string>
#include <string_view>

// Return 0 for an unknown key. The third also empties the value, so that a request is served only once.
int set_config_key_value(std::string_view key, const std::string &value);
int set_config_key_value(std::string_view key, const std::wstring &value);
int get_config_key_value(std::string_view key, std::string &value);
int get_config_key_value(std::string_view key, std::wstring &value);
int get_reset_config_key_value(std::string_view key, std::string &value);
int get_reset_config_key_value(std::string_view key, std::wstring &value);

// Takes what the framework has left of the command line. 0 when it ends with something that can't be understood.
int process_cl_args(int argc, char *const *argv);

void show_config_values(); // on standard output, unless the run mode is 0
