// What a header says about the object that its file holds: "#- VERS 3 7", "#- DBID name". The object belongs to another
// module, which binds the functions below by these names. Without them nothing is known, and the lines say so.
#pragma once
#include <string>
#include <string_view>

struct ugc_header_meta {
    wchar_t product[64] = L"";
    int major_version = 0, minor_version = 0;
    wchar_t name[64] = L""; // of the object in its database
    wchar_t host[64] = L"";
    wchar_t link[64] = L"";
    wchar_t revision[64] = L"";
    wchar_t release[64] = L"";
    int user_object_id[3] = {};
};

// "unload_pmeta" stores what is known; the texts stay the object's. The identity is "host:name", or only a name.
using unload_pmeta_function = int(void *object, int *major, int *minor, const wchar_t **identity,
                                  const wchar_t **revision, const wchar_t **release, const wchar_t **spare,
                                  int *user_object_id);
// "alloc_and_load_pmeta" takes what a header says; texts and the id may be null.
using load_pmeta_function = int(void *object, int major, int minor, const wchar_t *identity, const wchar_t *revision,
                                const wchar_t *release, int sub_class, const int *user_object_id);
// "pmeta_get_sub_class" answers a number of data_types.h.
using pmeta_sub_class_function = int(void *object);

// What the object's module answers. The texts may be null; without an answer they all are.
struct pmeta_answer {
    bool is_given = false;
    int major_version = 0, minor_version = 0;
    const wchar_t *identity = nullptr, *revision = nullptr, *release = nullptr;
    int user_object_id[3] = {};
};
pmeta_answer ask_for_metadata(void *object);

// Everything that is known about the object; false when nobody can be asked.
bool make_header_tail_data(void *object, ugc_header_meta *meta);

// The lines of a header of format 2, each with a backslash and a newline at its end.
std::string make_meta_lines(void *object);
void load_meta_lines(std::string_view lines, void *object, int sub_class);

// The end of a header of format 1, behind its "@".
std::string make_header_tail(void *object);
void parse_header_tail(const char *tail, void *object, int sub_class);

// Splits an identity: 1 when there is none, 2 for a name alone, 3 with a host. The results may be null.
int parse_metadata_db_id(const wchar_t *identity, std::wstring *name, std::wstring *host);
int type_of_metadata_db_id(const wchar_t *identity); // only the number
int type_of_metadata(void *object);                  // that of the object's identity
