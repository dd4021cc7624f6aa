// The system file and the defaults file, which start-up reads (uif/defaults.h).
#pragma once
class uif_text_file;

void uif_dflts_parse_gen_state(uif_text_file *system_file);
void uif_df_parse_dflt_file_state(uif_text_file *defaults_file);

// The first names under which they are looked for; a File line of a resource file gives that of the system file.
void uif_system_file_set_path(const wchar_t *name);
void uif_defaults_file_set_path(const wchar_t *name);
