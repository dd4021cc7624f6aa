// Takes the pictures of windows that the manual shows: uses the browser as a person would, on the documents in share/,
// and saves each window as manual/pictures/NAME.png.
#include "browser/screen/browser_user.h"
#include "support/source_path.h"

#include <cstdio>
#include <thread>

// SOURCE_DIRECTORY is a string literal given by the build, so the slash is joined to it at compile
// time. The path comes without a leading slash. Calls follow after main has changed the current
// directory, so the literal has to be an absolute path.
std::string source_path(const std::string &path) {
    return SOURCE_DIRECTORY "/" + path;
}

// A copy of the documents, whose path looks well in a picture.
static const std::string documents = "/tmp/documents", volumes = documents + "/VOLUMES/kov_v/usascii/";

// Handed to browser_user as the way to start the browser. The 1 makes setenv replace values
// already in the environment, so the pictures don't depend on the settings of whoever runs the
// tool.
static int start_browser() {
    setenv("KOV_DOCS", documents.c_str(), 1);
    setenv("KOV_DIRECTORY", source_path("share").c_str(), 1);
    return run_command({browser_program(), "-edit", "volumes"});
}

// The window manager raises what is clicked.
static void raise_main_window(browser_user &user) {
    // The click lands one width past the item's right edge, so the window comes up but the item
    // isn't pressed: for x 700 and width 50 the edge is at 750 and the click at 800.
    const place menu = user.find("lumidex", "lmxhpmnu");
    const std::string beside = std::to_string(menu.x + 2 * menu.width),
                      middle = std::to_string(menu.y + menu.height / 2);
    user.display.xdotool({"mousemove", beside, middle, "click", "1"});
}

// The window that has the component, when everything has been drawn. What doesn't fit on a page of the manual is cut
// off.
static void take(browser_user &user, const std::string &name, const std::string &window, const std::string &component,
                 int highest = 500) {
    const place area = user.find_window(window, component);
    // Cutting keeps the top left corner: a window of 640 x 700 gives a picture of 580 x 500, a
    // smaller one stays whole.
    const int width = std::min(area.width, 580), height = std::min(area.height, highest);
    user.display.xdotool({"mousemove", "0", "700"}); // leaves no button under the pointer
    // Time for the windows to redraw after the pointer has left.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    user.display.picture().save(source_path("manual/pictures/" + name + ".png"), {area.x, area.y, width, height});
    std::printf("%s: %d x %d\n", name.c_str(), width, height);
}

// A dialog in the main window, which other windows may hide.
static void take_dialog(browser_user &user, const std::string &name, const std::string &window,
                        const std::string &component) {
    // The place isn't used. The dialog is looked for before the click, so that the main window is
    // raised with the dialog already in it.
    user.find(window, component);
    raise_main_window(user);
    take(user, name, window, component);
}

// Comes first in main and leaves the document window open at the right for the steps that follow.
static void take_reading(browser_user &user) {
    take_dialog(user, "main", "lumidex", "lmxvwmnu");
    user.choose("lmxvwmnu", "product_btn");
    take_dialog(user, "products", "product_window", "vols");
    user.choose("lmxvwmnu", "select_btn");
    take_dialog(user, "volumes", "select_volumes_window", "vols");
    user.pick_twice("select_volumes_window", "vols", "Lumidex Manual");
    const std::string document = user.document_window();
    // 566 stays below the 580 that take allows, so no button is cut off. Of the height of 600, the
    // next line keeps only the top 180.
    user.display.xdotool({"search", "--name", "Lumidex Manual", "windowsize", "566", "600"}); // as wide as the buttons
    take(user, "document", document, "g_window", 180);
    user.press(document, "sel_page");
    take(user, "page", "select_volumes_page_window", "select");
    user.press("select_volumes_page_window", "cancel");
    user.display.xdotool({"search", "--name", "Lumidex Manual", "windowmove", "600", "20"}); // hides no dialog then
}

static void take_searching(browser_user &user) {
    user.choose("lmxvwmnu", "search_btn");
    take_dialog(user, "search", "search_window", "pattern");
    user.press("search_window", "sel_vol");
    take_dialog(user, "selected", "select_s_volumes_window", "vols");
    user.press("select_s_volumes_window", "cancel");
    user.press("search_window", "all_vol");
    user.fill("search_window", "pattern", "bookmark");
    user.press("search_window", "ok");
    take_dialog(user, "matches", "select_search_match_window", "vols");
    // front() needs at least one match, so the documents have to contain the word searched for
    // above.
    user.pick_twice("select_search_match_window", "vols", user.items("select_search_match_window", "vols").front());
    take_dialog(user, "match", "search_display_window", "next");
    user.press("search_display_window", "cancel");
}

static void take_bookmarks(browser_user &user) {
    user.choose("lmxvwmnu", "bookmarks_btn");
    user.press("bookmarks_window", "apply");
    // Both fields are filled before the picture is taken, so that the manual shows an example and
    // not an empty form.
    user.fill("new_bookmark_window", "bookm_name", "Opening volumes");
    user.fill("new_bookmark_window", "bookm_text", "See also the help volume");
    take_dialog(user, "bookmark", "new_bookmark_window", "bookm_name");
    // The bookmark is confirmed before the list is pictured, so that the list has an entry to
    // show.
    user.press("new_bookmark_window", "ok");
    take_dialog(user, "bookmarks", "bookmarks_window", "bookms");
    user.choose("lmxflmnu", "save_bmf_btn");
    take(user, "save", "save_bookmarks_window", "file_name");
    user.press("save_bookmarks_window", "cancel");
    user.choose("lmxflmnu", "print_btn");
    take_dialog(user, "print", "print_window", "first_page");
}

static void take_editor(browser_user &user) {
    user.choose("lmxflmnu", "edit_btn");
    take_dialog(user, "file", "load_bookmark_window", "sel");
    // volumes ends in a slash, so the name is simply appended.
    user.fill("load_bookmark_window", "sel", volumes + "help.vol");
    user.press("load_bookmark_window", "ok");
    take_dialog(user, "editor", "lmx_volume", "pages");
    user.fill("lmx_volume", "page_filename", "help/plan.img");
    user.press("lmx_volume", "page_convert");
    // The conversion asks first. Its warning has to be answered before the file dialog, the same
    // one that chose the volume, can be filled again.
    user.answer("lmx_volume_warning");
    user.fill("load_bookmark_window", "sel", volumes + "help/p0000.img");
    user.press("load_bookmark_window", "ok");
    take(user, "image", "lmx_create_page", "input_file");
}

// Both windows for the README, with a match on display.
static void take_browser() {
    // A second browser on a larger display of its own, while the one in main is still running.
    browser_user user(start_browser, {1260, 800, 24});
    user.choose("lmxvwmnu", "search_btn");
    user.fill("search_window", "pattern", "volumes of the product");
    user.press("search_window", "ok");
    user.find("select_search_match_window", "vols");
    user.pick_twice("select_search_match_window", "vols", user.items("select_search_match_window", "vols").back());
    user.find(user.document_window(), "g_window");
    // Still inside this display, which is 800 high; take uses 700 because the other one has only
    // 768.
    user.display.xdotool({"mousemove", "0", "790"});
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // Without an area the whole display is saved, so both windows are in the picture.
    user.display.picture().save(source_path("manual/pictures/browser.png"));
}

int main() try {
    // Without an option to overwrite, copy throws when a file is already there, so the target must
    // not hold files of an earlier run.
    std::filesystem::copy(source_path("share/docs"), documents, std::filesystem::copy_options::recursive);
    // Possible only after the copy has made the directory. The editor is later given
    // help/plan.img, a name relative to it.
    std::filesystem::current_path(volumes);
    // One browser serves the next four calls, and each goes on with the windows the one before has
    // left, so their order matters.
    browser_user user(start_browser, {1024, 768, 24});
    take_reading(user);
    take_searching(user);
    take_bookmarks(user);
    take_editor(user);
    take_browser();
    std::filesystem::remove_all(documents);
} catch (const std::exception &problem) {
    std::fprintf(stderr, "manual_pictures: %s\n", problem.what());
    return 1;
}
