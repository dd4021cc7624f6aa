// Lists of integers in growable arrays, and sets of ids: ascending and without repeats.
#pragma once

// Sets. id_insert creates the set when the variable is null and returns 1 when the id was already there.
int id_insert(int **pvar, int id);
int id_remove(int **pvar, int id); // 0 when the id was absent
int id_search(int *set, int id);   // 1 when present
int **subtract_int_sets(int **pvar, int *b);
int *intersect_int_sets(int *a, int *b, int **pout);
int sort_and_clean_ids(int **pvar); // makes a set of any list, without -1; returns its count

// Lists in growable arrays.
int int_in_list(int value, int *list); // the index of its first place, -1 when absent
int list_in_list(int *a, int *b);      // 1 when b holds every element of a
int cmpr_int_lists(int *a, int *b);    // 0 when equal
int *fill_int_list(int *list, int value);
int *simple_sort_int_list(int *list);
int is_member_int_array(int **pvar, int value);
void free_int_array(int **pvar);
int find_array_in_array_xar(int **arrays, int *list);

// Plain arrays.
int int_cmp(int a, int b);
int int_element_cmp(const int *a, const int *b);
int is_equal_int_array(const int *a, const int *b, int n);
int find_index_in_int_array(const int *array, int n, int value);
int int_in_array(const int *array, int value, int n);
int arr_is_substr_of_arr(const int *a, int na, const int *b, int nb); // 1 when a is a shorter beginning of b
