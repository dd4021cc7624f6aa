// Makes the files of the stroke fonts, ".fnt", of readable ones:
//
//     make_stroke_font fonts/latin.txt share/sun4_solaris/text/usascii/latin.fnt
//
// fonts/latin.txt tells how characters are written there.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

// The measures of all our fonts. With the usual width of texts, the units of the grid are square.
constexpr int cell_width = 24, cell_height = 45, spacing = 4, baseline = 9, capital_height = 30, top_margin = 6;
constexpr int largest_width = 36;

struct point {
    int x, y;
    bool operator==(const point &) const = default;
};
using stroke = std::vector<point>;

struct drawing {
    std::vector<stroke> strokes;
    int width = 0; // 0: what it draws, with as much room on the right as on the left

    // A width that was given stays as it is, so an accented letter keeps that of its letter.
    void move(int x, int y) {
        for (stroke &line : strokes)
            for (point &p : line)
                p = {p.x + x, p.y + y};
    }
};

// The smallest box around the points. It starts inside out, so that the first point sets all four
// sides; for that, coordinates must lie between -1000 and 1000.
struct extent {
    int left = 1000, right = -1000, bottom = 1000, top = -1000;

    explicit extent(const drawing &character) {
        for (const stroke &line : character.strokes)
            for (const point &p : line) {
                left = std::min(left, p.x);
                right = std::max(right, p.x);
                bottom = std::min(bottom, p.y);
                top = std::max(top, p.y);
            }
    }
    int middle() const { return (left + right) / 2; }
};

struct font {
    // Until a "codes" line is read, last lies before first, and encode writes no characters.
    int codeset = 0, first = 0, last = -1;
    std::map<std::string, drawing> characters; // by their names
};

} // namespace

// Reading

static point read_point(std::istream &text) {
    point p;
    char comma;
    if (!(text >> p.x >> comma >> p.y) || comma != ',') throw std::runtime_error("a point is written as 3,21");
    return p;
}

// The point of the grid that lies best on an ellipse near an angle. It is the same on all sides of the ellipse.
static point best_point(const point &radius, double angle) {
    constexpr double degree = std::numbers::pi / 180;
    constexpr int reach = 9;
    const double cosine = std::cos(angle * degree), sine = std::sin(angle * degree);
    // The angle is folded into the first quarter and the signs come back at the end, so 135
    // degrees is searched as 45 and gives the mirrored point.
    const double first_quarter = std::atan2(std::fabs(sine), std::fabs(cosine)) / degree;
    // On an axis only the exact angle is tried, as a shifted one could miss the outermost point of
    // the ellipse.
    const bool is_on_axis = first_quarter < 1e-6 || first_quarter > 90 - 1e-6;
    point best{};
    // More than an error can be, which is at most about 0.71, so the angle itself is taken first
    // and the others must beat it.
    double least_error = 2;
    for (int i = 0; i <= (is_on_axis ? 0 : 2 * reach); ++i) {
        const int offset = i % 2 ? (i + 1) / 2 : -i / 2;
        const double x = radius.x * std::cos((first_quarter + offset) * degree);
        const double y = radius.y * std::sin((first_quarter + offset) * degree);
        const double error = std::hypot(x - std::round(x), y - std::round(y));
        // The offsets go 0, 1, -1, 2, -2 and so on to 9 and -9, and a later one must be better by
        // about 0.02, so near ties go to the closer angle. With radii 8,10 at 45 degrees, the
        // angle itself gives 6,7 with an error of 0.35, but 52 degrees gives 5,8 with 0.14 and
        // wins.
        if (error > least_error - 0.02) continue;
        least_error = error;
        best = {static_cast<int>(std::lround(x)), static_cast<int>(std::lround(y))};
    }
    return {cosine < 0 ? -best.x : best.x, sine < 0 ? -best.y : best.y};
}

// What follows a "(". Between the two ends lie points at even angles.
static void add_arc(std::istream &text, stroke *line) {
    const point center = read_point(text), radius = read_point(text);
    int from, to;
    char end;
    if (!(text >> from >> to >> end) || end != ')') throw std::runtime_error("an arc is written as (9,10 8,10 90 450)");
    constexpr double step = 22.5;
    std::vector<double> angles{static_cast<double>(from)};
    // The first multiple of 22.5 above the smaller end, so an end that is a multiple itself isn't
    // taken twice. For 90 450 the angles between are 112.5 to 427.5, which makes 15 points.
    const int first = static_cast<int>(std::floor(std::min(from, to) / step)) + 1;
    for (int i = first; i * step < std::max(from, to); ++i)
        angles.push_back(i * step);
    // They were collected upwards; an arc that runs down needs them the other way round, behind
    // its start.
    if (from > to) std::reverse(angles.begin() + 1, angles.end());
    angles.push_back(to);
    for (const double angle : angles) {
        const point p = best_point(radius, angle);
        line->push_back({center.x + p.x, center.y + p.y});
    }
}

// The next character that isn't blank decides what is read. Points and arcs both append to the
// last stroke, so they are joined until a "|" begins a new one.
static drawing read_drawing(std::istream &text) {
    drawing character;
    character.strokes.emplace_back();
    for (char next; text >> next;) {
        if (next == 'w') {
            text >> character.width;
        } else if (next == '|') {
            character.strokes.emplace_back();
        } else if (next == '(') {
            add_arc(text, &character.strokes.back());
        } else {
            text.unget();
            character.strokes.back().push_back(read_point(text));
        }
    }
    // Neighbouring angles of a small arc can give the same point of the grid, and an arc may begin
    // where the line before it ended. Only neighbours are dropped, so a closed stroke keeps its
    // last point, which equals its first.
    for (stroke &line : character.strokes)
        line.erase(std::unique(line.begin(), line.end()), line.end());
    return character;
}

// Puts the middle of the accent over that of the letter. An accent that reaches above y = 0 is
// raised by the letter's top and the gap; one that doesn't, such as a cedilla, keeps its height.
// On a letter from x = 2 to 16 with its top at 20, an accent from 0 to 6 moves 6 to the right and
// 22 up.
static drawing with_accent(drawing letter, drawing accent) {
    constexpr int gap = 2;
    const extent below(letter), above(accent);
    accent.move(below.middle() - above.middle(), above.top > 0 ? below.top + gap : 0);
    letter.strokes.insert(letter.strokes.end(), accent.strokes.begin(), accent.strokes.end());
    // A wide accent can reach out to the left, where encode would refuse it. A left edge at -2
    // moves the whole character by 3, to 1.
    if (const int left = extent(letter).left; left < 1) letter.move(1 - left, 0);
    return letter;
}

static const drawing &find(const font &letters, const std::string &name) {
    const auto found = letters.characters.find(name);
    if (found == letters.characters.end()) throw std::runtime_error("there is no \"" + name + "\"");
    return found->second;
}

static void read_font(const std::filesystem::path &file, font *out);

static void read_line(const std::filesystem::path &file, const std::string &line, font *out) {
    std::istringstream text(line);
    std::string name, word, base, accent;
    text >> name >> word;
    if (name == "codes") {
        out->codeset = std::stoi(word);
        text >> out->first >> out->last;
    } else if (name == "from") {
        // The other file's codes would replace ours, so ours are put back, while its characters
        // stay. They replace those of the same name read before this line; later lines replace
        // them in turn.
        const font own = *out;
        read_font(file.parent_path() / word, out);
        out->codeset = own.codeset;
        out->first = own.first;
        out->last = own.last;
    } else if (word == "=") {
        text >> base >> accent;
        // Both must have been read by now, here or through a "from" line.
        out->characters[name] = with_accent(find(*out, base), find(*out, accent));
    } else {
        const std::size_t end = line.find(':', 1); // the name may be a ":"
        if (end == std::string::npos) throw std::runtime_error("a name is followed by \":\" or \"=\"");
        std::istringstream strokes(line.substr(end + 1));
        out->characters[line.substr(0, end)] = read_drawing(strokes);
    }
}

static void read_font(const std::filesystem::path &file, font *out) {
    std::ifstream source(file);
    if (!source) throw std::runtime_error("can't read " + file.string());
    int number = 0;
    for (std::string line; std::getline(source, line);) {
        ++number;
        // A line that begins with the sign # is a comment, so that character has to be named U+23.
        if (line.empty() || line[0] == '#') continue;
        try {
            read_line(file, line, out);
        } catch (const std::exception &problem) {
            throw std::runtime_error(file.string() + ":" + std::to_string(number) + ": " + problem.what());
        }
    }
}

// Writing

static void put(std::string *out, unsigned value, int bytes) {
    while (bytes-- > 0)
        out->push_back(static_cast<char>(value >> 8 * bytes));
}

// A character of the font is named by its sign, in UTF-8, or by its number.
static const drawing *find_code(const font &letters, int code) {
    char number[16];
    // Code 0xE9 is looked for as U+E9 and then as the two bytes C3 A9. The two-byte form reaches
    // up to 0x7FF.
    std::snprintf(number, sizeof number, "U+%02X", code);
    std::string sign;
    if (code >= 0x80) sign.push_back(static_cast<char>(0xC0 | code >> 6));
    sign.push_back(static_cast<char>(code < 0x80 ? code : 0x80 | (code & 0x3F)));
    for (const std::string &name : {std::string(number), sign})
        if (const auto found = letters.characters.find(name); found != letters.characters.end()) return &found->second;
    return nullptr;
}

// Each point takes two bytes. Its y is counted from the bottom of the cell, which makes it 0 to 45
// and leaves the bits 0x40 and 0x80 free for the marks.
static std::string encode(const drawing &character) {
    constexpr unsigned last_of_stroke = 0x80, last_of_character = 0x40;
    const extent size(character);
    // Without a given width, a character from 3 to 17 gets 20, which leaves 3 on either side.
    const int width = character.width ? character.width : size.right + size.left;
    if (size.left < 0 || size.bottom < -baseline || size.top > cell_height - baseline ||
        std::max(width, size.right) > largest_width)
        throw std::runtime_error("leaves its cell");
    std::string bytes;
    put(&bytes, 0, 2);
    put(&bytes, width, 1);
    for (const stroke &line : character.strokes)
        for (const point &p : line) {
            // Addresses are compared, because the last point of a closed stroke has the same value
            // as its first.
            const bool ends = &p == &line.back();
            put(&bytes, p.x, 1);
            put(&bytes,
                (p.y + baseline) | (ends ? last_of_stroke : 0) |
                    (ends && &line == &character.strokes.back() ? last_of_character : 0),
                1);
        }
    put(&bytes, size.right, 1);
    put(&bytes, size.top + baseline, 1);
    return bytes;
}

static std::string encode(const font &letters) {
    // The two codes take 4 bytes, the measures 11 and the place of the offsets 4. It must change
    // when what is written before the strokes does.
    constexpr unsigned block_header = 19;
    std::string strokes, offsets;
    for (int code = letters.first; code <= letters.last; ++code) {
        const drawing *character = find_code(letters, code);
        // Counted from the start of the file, and taken before the character's own bytes are
        // added. 0 marks a code without a character; a real offset is at least 19.
        put(&offsets, character ? block_header + strokes.size() : 0, 4);
        if (!character) continue;
        try {
            strokes += encode(*character);
        } catch (const std::exception &problem) {
            throw std::runtime_error("character " + std::to_string(code) + " " + problem.what());
        }
    }
    std::string file;
    put(&file, letters.first, 2);
    put(&file, letters.last, 2);
    const int square_units = 0, filled = 0, proportional = 1;
    for (const int measure : {cell_width, cell_height, spacing, letters.codeset, baseline, capital_height, square_units,
                              top_margin, filled, proportional, largest_width})
        put(&file, measure, 1);
    put(&file, block_header + strokes.size(), 4);
    return file + strokes + offsets;
}

int main(int count, char **arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: make_stroke_font SOURCE.txt FONT.fnt\n");
        return 2;
    }
    try {
        font letters;
        read_font(arguments[1], &letters);
        // Encoding ends before the file is opened, so a mistake in the source leaves an older font
        // as it was.
        const std::string bytes = encode(letters);
        std::ofstream file(arguments[2], std::ios::binary);
        // Flushing shows a failed write while it can still be reported; the destructor would keep
        // silent.
        if (!file.write(bytes.data(), bytes.size()).flush())
            throw std::runtime_error(std::string("can't write ") + arguments[2]);
    } catch (const std::exception &problem) {
        std::fprintf(stderr, "make_stroke_font: %s\n", problem.what());
        return 1;
    }
}
