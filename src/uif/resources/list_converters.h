// Attributes whose values are lists, or pairs of colours. The text is what stands between the brackets, and gets cut
// up. A list ends, with a message, at the first element that is wrong; an empty one is null. All are growable arrays.
#pragma once
#include "uif/attributes.h"

wchar_t **ws_to_string_list(wchar_t *text);      // ( One "Two words" )
wchar_t **ws_to_lang_string_list(wchar_t *text); // the same as the user sees them
wchar_t **ws_to_lang_itemlist(wchar_t *text);    // names and their labels by turns

int *ws_to_int_list(wchar_t *text);                   // ( 1 2 4 )
number_pair *ws_to_int_pair_list(wchar_t *text);      // ( 1, 20 2, 40 )
number_pair *ws_to_justification_list(wchar_t *text); // ( 1, left 3, right ); the columns count from 0 in the value

char **ws_to_shortcut_keys(wchar_t *text); // ( Ctrl+C Ctrl+V )

// Functions that stand in a command: ( cp @marked [ all ] /tmp ). The brackets are elements of their own.
wchar_t **ws_to_exec_string_list(wchar_t *text);

// Texts for columns of a table: ( 2 on On off Off ; 4 yes Yes no No ), and ( 1 Yes No ; 3 In Out ).
uif_column_texts *ws_to_table_option_data(wchar_t *text);
uif_column_texts *ws_to_table_check_data(wchar_t *text);

// Records of keywords and values, each an attribute list: ( Name part HelpText "A part" Name group ). Null, with an
// error, when one is wrong.
namespace node_type_attribute {
enum : int { name = 401, help_text = attribute::help_text, prefix = 402, suffix = 403 };
}
namespace tree_column_attribute {
enum : int { name = 512, title = 513, width = 514, justify = 515 };
}
uif_attr **uif_ws_to_node_types(wchar_t *text);
uif_attr **uif_ws_to_tree_cols(wchar_t *text);

// foreground black background gray80: one pair of colours, not a list. A half that is missing is that of the definition
// before.
number_pair *ws_to_color_definition(wchar_t *text);
