// Writes a table of options to files. Both calls answer 0, or -1 without such a table and when the file can't be
// written.
#pragma once
#include <optional>
#include <string>

// Which values are written; null for all.
using option_filter = int (*)(const wchar_t *keyword, const wchar_t *value);

// Declares the keywords with their values, for programs that help users with the configuration.
int make_config_db(int table, const wchar_t *file, const char *name, const char *attribute);

// The current values, as a configuration file.
int make_config_kov(int table, const wchar_t *file, option_filter filter);

// Nothing when the option has no reader or no value, or the filter refuses it.
std::optional<std::string> get_curent_config_item_value(int table, const wchar_t *keyword, option_filter filter);
