// The current volume: one at a time, with the table of its pages. All questions may be asked at any time; without a
// volume texts are empty and numbers -1. Texts are valid until the next volume is read.
#pragma once
#include <string>
#include <string_view>

// Reading. After a failure get_volume_error says which file is wrong, where and why. There is no current volume then;
// only load_new_volume_data leaves the one before. It does nothing when the volume is the current one already, unless
// its files have been made anew. When they are damaged, it fails once, and not again until they change.
int read_volume_data(const std::string &path, const std::string &language);
int load_new_volume_data(const std::string &path);
bool has_volume_changed(); // have files of the current volume been made anew since it was read
const std::string &get_volume_error();
void reset_current_volume();

// Where the current volume comes from. With it the volume can be read again later, whatever product is the current one
// then; after a failure the volume before stays.
struct volume_source {
    std::string path, language, product;
};
volume_source get_volume_source();
int read_volume_again(const volume_source &source);

// Whoever keeps something of the current volume (its pages on the screen, its contents) is told when it goes, and may
// also hear when the next one has been read:
//     static const volume_reset_hook when_volume_goes(reset_contents);
class volume_reset_hook {
public:
    explicit volume_reset_hook(void (*forget)(), void (*renew)() = nullptr);

    void (*const forget)(), (*const renew)();
    volume_reset_hook *const next;
};

bool is_volume_current();
const std::string &get_volume_file_name();
std::string get_volume_directory(); // with its '/'
const std::wstring &get_volume_title();
const std::string &get_volume_language();
const std::string &get_volume_product();

// Names of files as they stand in the volume file, relative to the volume's directory.
const std::string &get_volume_psfile();
const std::string &get_volume_hyper();
const std::string &get_volume_index();
const std::string &get_volume_contents();

// Pages are numbered from 0 and have all the same size, in pixels.
constexpr int smallest_page_size = 100, largest_page_size = 1000;
int get_volume_max_page(); // the number of pages
int get_volume_width();
int get_volume_height();
int get_volume_first_offset(); // the bottom of what the volume shows first; 900 when it doesn't say
int get_volume_cur_page();
int set_volume_cur_page(int page); // returns the page before; -1 when there is no such page

const std::wstring &get_volume_page_id(int page);  // in lower case
const std::string &get_volume_page_name(int page); // the image file, relative to the volume's directory
int get_volume_x_offset(int page);                 // where the image begins in its row of pixels

// The page with this id. Also takes a roman number without its prefix ("iv" for "toc-iv"), and the number of a page
// where no id is the same. -1 when there is none.
int get_volume_page_num(std::wstring_view name);

// What a page is for, by the prefix of its id; the first and last page of each kind are -1 when there is none.
enum volume_page_kind { text_page, index_page, contents_page };
volume_page_kind get_page_type(std::wstring_view page_id);
struct page_range {
    int first = -1, last = -1;
};
page_range get_volume_page_range(volume_page_kind kind);

// From PostScript coordinates to the pixels of a page.
int volume_transform_x(int x);
int volume_transform_y(int y);
