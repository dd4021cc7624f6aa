// The volumes of the current product, numbered from 0 in the order of their titles. A volume is one book of the
// documentation; volume.h reads it. What a number does not have is empty.
#pragma once
#include <string>
#include <string_view>
#include <vector>

constexpr int most_volumes = 51;

// When the product or its documentation has changed, or none was found before. Returns the number of volumes.
int make_volume_list();
void regenerate_volume_list();
int get_volume_list_edition(); // another number after each making: what was remembered of the list is stale

int get_vols_max();
bool is_volume_list_cut();                      // there are more volumes than the list takes
std::vector<const wchar_t *> get_volume_list(); // the titles and a null

int get_vols_num(std::wstring_view title); // -1 when there is none
int get_vols_num_path(std::string_view path);

// Whether a file of this name can be in the list: one that ends in ".vol", or in that and a version, as "GUIDE.VOL;1".
bool is_volume_name(std::string_view path);

const std::string &get_vols_file_name(int volume);
const std::wstring &get_vols_title(int volume);
const std::string &get_vols_lang(int volume);
std::string get_vols_directory(int volume);
std::string get_vols_reference(int volume); // the path of its reference list

// Names of files as they stand in the volume file, relative to the volume's directory.
const std::string &get_vols_index(int volume);
const std::string &get_vols_contents(int volume);
const std::string &get_vols_psfile(int volume);
