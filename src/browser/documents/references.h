// References lead from a button of the modeller to the page that explains it. Each volume may have a list of them, with
// lines such as "file@open!User Guide!1-1": the menu and the button, the volume, and the id of the page. What has no
// page may have a full help text instead. Keys are compared without regard to case.
#pragma once
#include <string>
#include <string_view>

struct volume_reference {
    std::wstring key;   // "menu@button"
    std::wstring title; // empty in lines of a key and a page id only
    std::wstring page_id;
};
bool parse_reference(std::wstring_view line, volume_reference &reference);

// The first reference that names a volume of the list.
bool find_volume_reference(std::wstring_view menu, std::wstring_view pick, std::wstring &title, std::wstring &page_id);

// The path of the full help text.
bool find_fullhelp_reference(std::wstring_view menu, std::wstring_view pick, std::string &path);

// For repeated questions: the references of all volumes are read once for each volume list, and belong to the volume in
// whose list they stand. Null when there is none; valid until the volume list is made again.
struct reference_target {
    int volume;
    std::wstring page_id;
};
const reference_target *find_reference(std::wstring_view key);
