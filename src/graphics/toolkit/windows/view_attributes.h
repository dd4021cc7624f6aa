// Attribute sets of any number of words, under the calls on views of graphics/view_calls.h. The last argument is the
// number of words. Those that add and remove answer 1 when the attribute was set before; a number that has no place in
// the set is reported, and nothing happens.
#pragma once
#include "graphics/view_calls.h"

int get_index_and_mask(int n, int *index, unsigned *mask, int count);

unsigned *put_attribute(unsigned *word, int n);
unsigned *clear_attribute(unsigned *word, int n);
int is_attribute(unsigned word, int n);

int is_attribute_set(const unsigned *set, int n, int count);
int is_any_attribute_in_list(const unsigned *set, const int *list, int length, int count);
int is_any_attribute(const unsigned *set, int count);
int is_any_attribute_in_both(const unsigned *a, const unsigned *b, int count);
int add_attribute(unsigned *set, int n, int count);
int del_attribute(unsigned *set, int n, int count);
int set_attribute(unsigned *set, int n, int on, int count);
unsigned *add_attribute_list(unsigned *set, const int *list, int length, int count);
unsigned *del_attribute_list(unsigned *set, const int *list, int length, int count);
unsigned *set_attribute_list(unsigned *set, const int *list, int length, int on, int count);
void del_all_attributes(unsigned *set, int count);
void copy_attributes(const unsigned *from, unsigned *to, int count);
void b_or_attributes(const unsigned *a, const unsigned *b, unsigned *result, int count);
void b_and_attributes(const unsigned *a, const unsigned *b, unsigned *result, int count);

// Further calls on views and on their four words.
int is_any_view_attribute(const view *which, const int *list, int count);
int is_any_view_attribute_low(const unsigned *set, const int *list, int count);
int del_view_attribute_list_low(unsigned *set, const int *list, int count);
int any_view_attribute_set_low(const unsigned *set);
void copy_view_attribute(const view *from, view *to);
