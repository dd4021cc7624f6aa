/*
 * Works out where menus stand and puts them on the device. map_menu is the way in: placeholders
 * and top rows go their own ways, while for other menus place_in_column finds the frame and rows,
 * and put_on_device stores them, makes the window and draws it. The corners come from the shared
 * columns, which setup_menu_column_info lays again when the first menu has moved, and from the
 * menus that stand in a column already. Positions are read back after the device has made a
 * window, so that later menus follow the place it really has. Heights grow upwards, and a frame is
 * stored by its bottom edge.
 */
#include "graphics/menus/layout.h"

#include "base/formatter.h"
#include "base/memory_blocks.h"
#include "graphics/menus/access.h"
#include "graphics/menus/active_menus.h"
#include "graphics/menus/cascading.h"
#include "graphics/menus/menu_device.h"
#include "graphics/menus/menu_types.h"
#include "graphics/menus/top_rows.h"
#include "graphics/named_functions.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// The middle is the height at which places are tried when only their x matters.
constexpr double screen_width = 33, screen_height = 28, middle_of_screen = 14;
// Smaller differences count as no move, so the columns aren't laid again for them.
constexpr double least_move = 0.01;
constexpr int ordinary_columns = 3;

enum direction_hint { columns_go_left, columns_go_right };

screen_point standard_start = {1, 1};
int hint = columns_go_left, user_cascading = no_cascading;
// Tell whether a setting was made before: later calls are then mostly ignored.
bool has_hint, has_user_cascading;

// Where the first menu of each column goes, and where the first menu of all stood when that was laid down.
std::vector<screen_point> columns;
// Empty when the columns were laid without a menu, so the first menu that appears has them laid
// again.
std::optional<screen_point> first_menu_place;

// The numeric value of the rounding sets what is added before the cast cuts: nothing for -1,
// almost a half for 0, almost one for 1. At 10 pixels a unit, 1.26 with 0 becomes 12.6 + 0.49999,
// cut to 13, so 1.3. Staying just below one keeps a length of exactly 12 pixels at 12 when
// rounding up. For negative numbers the cast cuts towards zero.
double round_to(double length, double pixels, to_pixel rounding) {
    return static_cast<int>(length * pixels + (static_cast<int>(rounding) + 1) * 0.49999) / pixels;
}

double frame_width() {
    const menu_constants menus = get_default_menu_cons();
    return menus.item_width + 2 * menus.margin;
}

double top_of(const menu_frame &frame) {
    return frame.bottom + frame.height;
}

// The newest menu on the screen in a column, -1 for all columns; null without one.
const open_menu *last_mapped(int column) {
    return get_open_menu(find_last_mapped_menu(column, -1));
}

bool is_main_menu_in(const open_menu &open, int column) {
    return open.on_screen && open.mapped && open.column == column && !is_auxiliary_menu_type(open.type);
}

const open_menu *last_main_menu(int column) {
    // From the newest level down, so the first that fits is the newest. num_of_commands_menu() is
    // itself a level.
    for (int level = num_of_commands_menu(); level >= 0; level--)
        if (const open_menu *open = get_command_level(level); is_main_menu_in(*open, column)) return open;
    return nullptr;
}

screen_point start_of(int column) {
    if (columns.empty()) return standard_start;
    // Column numbers beyond the last share its corner, and negative ones that of the first.
    return columns[std::clamp(column, 0, static_cast<int>(columns.size()) - 1)];
}

// Laying down the columns.

std::vector<screen_point> columns_without_menus() {
    const auto [x, y] = standard_start;
    // One frame and the space beside it. With a frame of 3.2 and a margin of 0.1, columns from x =
    // 1 stand at 1, -2.3 and -5.6.
    const double pitch = frame_width() + get_default_menu_cons().margin;
    return {{x, y}, {x - pitch, y}, {x - 2 * pitch, y}};
}

std::vector<screen_point> columns_beside(const menu_frame &root) {
    const double margin = get_default_menu_cons().margin, step = root.width + margin, pitch = frame_width() + margin;
    const double top = top_of(root), right = root.x + step;
    // Tests the far side of the second column, not its start. With the root at 1 and a step of
    // 3.3, the column starts at 4.3 and is tried at 7.6.
    if (hint == columns_go_right && is_in_screen(right + step, middle_of_screen)) {
        // The third column would reach 10.9 in that example. If this is off the screen, it goes to
        // the left of the root instead, while the second stays on the right.
        const bool fits = is_in_screen(right + 2 * step, middle_of_screen);
        return {{root.x, top}, {right, top}, {fits ? right + step : root.x - pitch, top}};
    }
    return {{root.x, top}, {root.x - pitch, top}, {root.x - 2 * pitch, top}};
}

// As without the row, but for those that would cover it.
std::vector<screen_point> columns_below_row(const menu_frame &row) {
    std::vector<screen_point> below = columns_without_menus();
    // A corner that is lower than the row already stays where it is.
    for (screen_point &corner : below)
        if (corner.x < row.x + row.width) corner.y = std::min(corner.y, row.bottom - get_default_menu_cons().gap);
    return below;
}

// Each is centred under its item. An item that can't be seen has the column of the one before.
std::vector<screen_point> columns_under_header(const menu_frame &header) {
    const menu_constants menus = get_default_menu_cons();
    const int menu = header_menu_number();
    std::vector<screen_point> under;
    screen_point corner = {0, header.bottom - menus.gap};
    // Hidden items get an entry as well, so that the number of a column equals the index of its
    // item, as get_current_menu_column takes it.
    for (int i = 0; i < get_menu_column_num(); i++) {
        row_outline item;
        // With the header at 2, an item at 5 in it that is 4 wide, and menus 3 wide, the column
        // starts at 2 + 5 + 0.5 = 7.5.
        if (get_header_item_outline(visible_index_of_menu_item(menu, i), &item))
            corner.x = header.x + item.x + (item.width - menus.item_width) / 2;
        under.push_back(corner);
    }
    return under;
}

std::vector<screen_point> columns_after(const open_menu &first) {
    // With a header, setup_menu_column_info comes here only when the first menu is that header, so
    // its frame can be used.
    if (header_menu_number() >= 0) return columns_under_header(first.frame);
    return is_horizontal_menu_type(first.type) ? columns_below_row(first.frame) : columns_beside(first.frame);
}

void lay_columns(std::vector<screen_point> corners, std::optional<screen_point> first_menu) {
    columns = std::move(corners);
    first_menu_place = first_menu;
    // Follows the new corners, because the direction of cascading depends on where the columns
    // stand: see get_forced_cascading_dir.
    init_forced_cascading();
}

// Placing one menu.

// Where its frame stands, and how high its rows are above that.
menu_place place_in_column(const menu_to_map &shown) {
    const menu_constants menus = get_default_menu_cons();
    const menu_frame_size size = calc_menu_frame_size(shown.type, shown.total_items, shown.total_menus);
    const screen_point corner = new_menu_left_upper_corner(shown.column, shown.type);
    menu_place place{
        {corner.y - size.height, corner.x, size.width, size.height}, size.item_width, size.rows_height, 0, {}};
    // A menu either has its own frame or is a further part within the frame of the slot before it.
    if (is_frame_menu_type(shown.type)) {
        // The message comes only when the frame reaches half a unit or more below 0, but the next
        // line lifts lesser cases too.
        if (place.frame.bottom <= -0.5) kov_printf("W:make menu- %ws out of screen \n", shown.title);
        place.frame.bottom = std::max(place.frame.bottom, lowest_frame);
        // Leaves room below for the parts that follow. With 10 items in all, 4 of them here, rows
        // of 0.6 and one separator of 0.15, the lowest row stands at 3.75.
        place.lowest_row = menus.item_height * (shown.total_items - shown.rows) +
                           (shown.total_menus - 1) * comp_menu_separator_height();
    } else {
        // The slot before must hold the preceding part already: its position and offset are the
        // starting point. From 3.75, six rows of 0.6 and the separator lead down to 0, the bottom
        // of the rows.
        const int previous = shown.slot - 1;
        place.frame.bottom = get_menu_position(previous, 1);
        place.lowest_row = get_qel_menu_offset(previous) - menus.item_height * shown.rows;
        if (get_menu_items(previous) >= 1) place.lowest_row -= comp_menu_separator_height();
    }
    // Row 0 is the topmost, so heights are counted down from the last row.
    for (int row = 0; row < shown.rows; row++)
        place.rows.push_back(
            {0, place.lowest_row + menus.item_height * (shown.rows - row - 1), menus.item_width, menus.item_height});
    return place;
}

int map_in_column(const menu_to_map &shown) {
    const int refused = put_on_device(shown, place_in_column(shown));
    if (refused) mgr_msg_put("Too many windows; menu creation aborted.");
    return refused;
}

// The device may have moved it.
void take_frame_from_slot(int slot) {
    menu_frame frame;
    const int menu = index_of_active_menu(slot);
    // The sizes in the frame are kept; just its position is taken over from the slot.
    if (!get_menu_frame_pos(menu, &frame)) return;
    frame.x = get_menu_position(slot, 0);
    frame.bottom = get_menu_position(slot, 1);
    set_menu_frame_pos(menu, frame);
}

// A back end takes the newest menu for the one that it makes.
int make_on_device(const menu_to_map &shown, int number, const wchar_t *title, const menu_place &place) {
    const int top = number_active_menus();
    // Lowered for the call and put back afterwards, since a menu may be mapped again while others
    // stand in higher slots.
    update_number_active_menus(shown.slot);
    const int refused =
        call_menu_device<&graph_fns::make_menu>(static_cast<int>(shown.type), number, title, place.frame.x,
                                                place.frame.bottom, place.height, place.width, place.frame.height);
    update_number_active_menus(top);
    return refused;
}

// The one function of the device that gets no window.
void define_row(int slot, int row, const row_outline &outline) {
    graph_window *const window = get_current_window_address();
    const busy_device busy(window);
    window->functions.define_menu_item_arr(slot, outline.x, outline.y, outline.width, outline.height, row, 0, 0, 1);
}

} // namespace

menu_constants get_default_menu_cons() {
    double constants[] = {3, 0.62, 0.1371, 0.1, 0.5}; // until there is a back end
    bound::dep_get_default_menu_cons(0, constants);
    return {constants[0], constants[1], constants[2], constants[3], constants[4]};
}

double round_to_mult(double value, double factor) {
    return round_to(value, factor, to_pixel::nearest);
}

double round_x_to_int_pixel(double length, to_pixel rounding) {
    double width, height;
    // A width of 1650 gives 50 pixels a unit, so lengths become multiples of 0.02.
    get_wc_xyres(&width, &height);
    return round_to(length, width / screen_width, rounding);
}

double round_y_to_int_pixel(double length, to_pixel rounding) {
    double width, height;
    get_wc_xyres(&width, &height);
    return round_to(length, height / screen_height, rounding);
}

double comp_menu_separator_height() {
    // Rounded here for everyone, so that frame heights and row offsets add up with the same
    // separator.
    return round_y_to_int_pixel(get_default_menu_cons().item_height / 4, to_pixel::nearest);
}

menu_frame_size calc_menu_frame_size(unsigned type, int rows, int menus) {
    const menu_constants constants = get_default_menu_cons();
    // Menus that share a frame have one separator less than there are parts, so the count must be
    // at least 1. Ten rows of 0.6 in two parts with a separator of 0.15 are 6.15 high.
    const double rows_height = constants.item_height * rows + (menus - 1) * comp_menu_separator_height();
    // A banner takes the place of the upper margin.
    const double above = is_banner_menu_type(type) ? constants.title_height : constants.margin;
    return {frame_width(), rows_height + constants.margin + above, constants.item_width, rows_height};
}

void set_menu_stand_column_start(double x, double y) {
    // Columns that are laid already stay; the new start counts when they are laid next.
    standard_start = {x, y};
}

void get_menu_stand_column_start(double *x, double *y) {
    *x = standard_start.x;
    *y = standard_start.y;
}

int menu_horis_dir_hint(int direction) {
    // The first call wins, but calls during the initial configuration may still replace it. The
    // answer is the argument even when it was ignored.
    if (!has_hint || get_init_config()) hint = direction;
    has_hint = true;
    return direction;
}

int set_user_menus_cascading(int direction) {
    // Here the first call wins for good.
    if (!has_user_cascading) user_cascading = direction;
    has_user_cascading = true;
    return direction;
}

int get_user_menu_cascading() {
    return user_cascading;
}

int get_forced_cascading_dir() {
    if (user_cascading) return user_cascading;
    // Without a main header, menus cascade away from the second column: to the left when it stands
    // on the right, else to the right.
    return !main_header_menu() && start_of(1).x > start_of(0).x ? cascades_left : cascades_right;
}

// The offset is zero when the answer is false. Otherwise y is a distance downwards that the caller
// has to subtract, an item and a title high; x is one item height to either side.
bool menus_cascading(int column, screen_point *offset) {
    const int direction = user_cascading ? user_cascading : get_forced_cascading(column);
    const menu_constants menus = get_default_menu_cons();
    *offset = {};
    if (!direction) return false;
    *offset = {direction == cascades_left ? -menus.item_height : menus.item_height,
               menus.item_height + menus.title_height};
    return true;
}

int is_in_screen(double x, double y) {
    // Without a device every place counts as on the screen.
    return !menus_have_device() || call_menu_device<&graph_fns::is_in_screen>(x, y);
}

int get_menu_column_num() {
    return header_menu_number() >= 0 ? items_count_of_menu(header_menu_number()) : ordinary_columns;
}

int get_current_menu_column() {
    if (header_menu_number() >= 0) {
        int item = -1;
        find_menu_in_command_path(header_menu_number(), &item, nullptr);
        // While no item of the header is in the command path, the index stays -1 and the first
        // column is taken.
        return std::max(item, 0);
    }
    // Asked first, so the second immediate mode decides when both modes hold.
    if (is_2nd_imm_menu_mode() && is_allow_2nd_imm_mode()) return 2;
    return is_immediate_menu_mode() ? 1 : 0;
}

int num_main_menus_in_column(int column) {
    if (column == current_column) column = get_current_menu_column();
    int count = 0;
    for (int level = num_of_commands_menu(); level >= 0; level--)
        count += is_main_menu_in(*get_command_level(level), column);
    return count;
}

int setup_menu_column_info() {
    if (!menus_have_device()) return 1;
    const open_menu *const last = last_mapped(-1);
    const int header = header_menu_number();
    // Columns under a header are laid only while it is the newest mapped menu. At other times the
    // answer is 0 and they stay as they are.
    if (header >= 0 && (!last || last->menu != header)) return 0;
    if (!last) {
        lay_columns(columns_without_menus(), std::nullopt);
        return 1;
    }
    // Once another menu is the newest, the columns no longer change, so menus that are open keep
    // their order.
    if (last->menu != index_of_active_menu(0)) return 1;
    // The window may have been moved on the device, so its place is fetched before the frame is
    // compared.
    update_menu_frame_pos(0);
    const screen_point place = {last->frame.x, last->frame.bottom};
    // An unmoved first menu keeps its columns, and with them the cascading that was started for
    // them.
    if (first_menu_place && std::abs(place.x - first_menu_place->x) < least_move &&
        std::abs(place.y - first_menu_place->y) < least_move)
        return 1;
    lay_columns(columns_after(*last), place);
    return 1;
}

screen_point new_menu_left_upper_corner(int column, unsigned type) {
    // Has to come before start_of, which reads the columns that this may lay again.
    setup_menu_column_info();
    if (column == current_column) column = get_current_menu_column();
    const open_menu *const last = last_mapped(column);
    if (!last) return start_of(column);
    const menu_frame &frame = last->frame;
    // Right below the newest menu, without a gap.
    if ((type & menu_type::base) == menu_type::auxiliary) return {frame.x, frame.bottom};
    // The same top as the newest menu, since a further part shares its frame.
    if ((type & menu_type::base) == menu_type::further_part) return {frame.x, top_of(frame)};

    const menu_constants menus = get_default_menu_cons();
    const open_menu *const main = last_main_menu(column);
    screen_point offset;
    // Without cascading, a menu goes below the newest one in the column, auxiliary menus included.
    if (!main || !menus_cascading(column, &offset)) return {frame.x, frame.bottom - menus.gap};
    // Cascades are measured from the newest main menu, so auxiliary menus below it don't push them
    // down. From x = 4 and a top of 20, offsets of 0.6 and 1.1 give a corner at 4.6 and 18.9.
    const double x = main->frame.x + offset.x;
    // Both sides of the new frame must be on the screen. If not, the menu stays straight below the
    // main menu's title instead of moving sideways.
    const bool fits = is_in_screen(x, middle_of_screen) && is_in_screen(x + frame_width(), middle_of_screen);
    return {fits ? x : main->frame.x, top_of(main->frame) - offset.y};
}

int update_menu_frame_pos(int slot) {
    if (slot < 0 || slot > number_active_menus()) return 0;
    const int answer = call_menu_device<&graph_fns::update_menu_frame_pos>(slot);
    if (answer) take_frame_from_slot(slot);
    return answer;
}

int put_on_device(const menu_to_map &shown, const menu_place &place) {
    // Stored before the window is made, because take_frame_from_slot reads these positions back
    // afterwards, changed by the device or not.
    set_menu_position(shown.slot, 0, place.frame.x);
    set_menu_position(shown.slot, 1, place.frame.bottom);
    set_qel_menu_offset(shown.slot, place.lowest_row);
    set_menu_frame_pos(shown.menu, place.frame);
    const int refused = make_on_device(shown, shown.menu, shown.title, place);
    take_frame_from_slot(shown.slot);
    // A refused menu stays unmapped, so kovmenu_map_all_unmapped can try it again.
    makr_menu_mapped(shown.menu, !refused);
    if (refused) return refused;
    // The device must know the rows before display_one_menu draws them.
    for (int row = 0; row < static_cast<int>(place.rows.size()); row++)
        define_row(shown.slot, row, place.rows[row]);
    display_one_menu(shown.slot);
    return 0;
}

int map_menu(const menu_to_map &shown) {
    // Taken back first, so that a menu which is mapped again isn't found as the newest in its
    // column and placed below itself. Without a device it stays unmapped, and the answer is still
    // 0.
    makr_menu_mapped(shown.menu, 0);
    if (!menus_have_device()) return 0;
    const ignored_interrupts ignored;
    // A placeholder gets neither number, title nor size, and isn't marked as mapped.
    if (kovmenu_is_plchldr(shown.menu)) return make_on_device(shown, -1, nullptr, {});
    return is_top_menu_type(shown.type) ? map_top_menu(shown) : map_in_column(shown);
}

int kovmenu_map_all_unmapped(int value) {
    // From the oldest level up, so that menus find those before them in place.
    for (int level = 0; level <= num_of_commands_menu(); level++) {
        // A copy, because mapping changes the mark and the frame of the menu while these values
        // are in use.
        const open_menu open = *get_command_level(level);
        const int slot = find_active_of_menu_num(open.menu);
        if (!open.on_screen || open.mapped || slot < 0) continue;
        const menu_to_map shown = {
            open.menu,       slot, open.column, open.type, title_of_menu(open.menu), open.rows, open.total_items,
            open.total_menus};
        // A menu that is refused doesn't keep the later ones from being tried.
        if (map_menu(shown)) kov_printf(" can not map menu to the screen \n");
    }
    return value;
}
