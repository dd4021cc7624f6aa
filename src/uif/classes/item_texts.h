// The texts of items: of lists, option menus and the cells of tables, with the labels under which they show.
#pragma once
#include "uif/class_data.h"

#include <span>

// The items that a list of items, each with its label behind it, holds. A last item without a label is dropped with a
// message of its class.
struct labelled_items {
    std::vector<wchar_t *> items, labels;
};
labelled_items split_labelled_items(std::span<wchar_t *const> texts, const char *class_word);

// The options of an option button or option cell, one line each. Labels may be null: then the names show. The first
// option is selected.
void set_options(const uif_component *component, OptionButtonData *options, std::span<wchar_t *const> names,
                 wchar_t *const *labels);

int place_of_name(const std::vector<std::wstring> &texts, const wchar_t *name); // -1 for none
int option_of_name(const OptionButtonData &options, const wchar_t *name);       // -1 for none

// Trails up to version 2 name a selected item by its position, newer ones by its text.
int replayed_trail_version(); // -1 when none was replayed

// Answers which text an item_query means: null where there is none.
void answer_item(std::vector<std::wstring> &texts, item_query *query);
