#include "graphics/text/documents/lines.h"

#include "base/text_conversions.h"

#include <algorithm>
#include <array>
#include <cwchar>

// Lines

std::size_t document_lines::block_of(int line) const {
    const auto behind =
        std::ranges::upper_bound(blocks, line, {}, [](const std::unique_ptr<block> &b) { return b->first; });
    return behind - blocks.begin() - 1;
}

int document_lines::count() const {
    return blocks.empty() ? 0 : blocks.back()->first + blocks.back()->count;
}
document_line &document_lines::operator[](int line) {
    block &holder = *blocks[block_of(line)];
    return holder.lines[line - holder.first];
}
const document_line &document_lines::operator[](int line) const {
    return const_cast<document_lines &>(*this)[line];
}

document_lines::block &document_lines::add_block(std::size_t place, int first) {
    auto added = std::make_unique_for_overwrite<block>(); // the lines are only touched when they are used
    added->first = first;
    added->count = 0;
    return **blocks.insert(blocks.begin() + static_cast<std::ptrdiff_t>(place), std::move(added));
}

void document_lines::count_on(std::size_t place, int change) {
    blocks[place]->count += change;
    while (++place < blocks.size())
        blocks[place]->first += change;
}

static void set_line_text(document_line &line, std::wstring_view text) {
    cut_text<wchar_t>(line.text, text.substr(0, text.find(L'\n')));
}
static void fill(document_line &line, std::wstring_view text) {
    set_line_text(line, text);
    line.color = -1;
}

document_line &document_lines::append(std::wstring_view text) {
    if (blocks.empty() || blocks.back()->count >= block::appended) add_block(blocks.size(), count());
    block &last = *blocks.back();
    document_line &line = last.lines[last.count++];
    fill(line, text);
    return line;
}

// A full block gives its last line to the next one.
document_line &document_lines::make_room(int line) {
    if (blocks.empty()) add_block(0, 0);
    const std::size_t place = line == 0 ? 0 : block_of(line - 1);
    if (blocks[place]->count == block::room) {
        const block &full = *blocks[place];
        if (place + 1 == blocks.size() || blocks[place + 1]->count >= block::appended)
            add_block(place + 1, full.first + full.count);
        block &next = *blocks[place + 1];
        std::copy_backward(next.lines, next.lines + next.count, next.lines + next.count + 1);
        next.lines[0] = full.lines[block::room - 1];
        next.count++;
        next.first--;
        blocks[place]->count--;
        if (line > next.first) return make_room(line);
    }
    block &holder = *blocks[place];
    document_line *const free = holder.lines + (line - holder.first);
    std::copy_backward(free, holder.lines + holder.count, holder.lines + holder.count + 1);
    count_on(place, 1);
    return *free;
}

void document_lines::insert(int line, std::wstring_view text) {
    fill(make_room(line), text);
}
void document_lines::insert(int line, const document_line &copied) {
    const document_line copy = copied; // it may stand where room is made
    make_room(line) = copy;
}

void document_lines::remove(int line) {
    const std::size_t place = block_of(line);
    block &holder = *blocks[place];
    document_line *const removed = holder.lines + (line - holder.first);
    std::copy(removed + 1, holder.lines + holder.count, removed);
    count_on(place, -1);
    if (holder.count == 0) blocks.erase(blocks.begin() + static_cast<std::ptrdiff_t>(place));
}

// Documents

static std::array<std::unique_ptr<text_document>, 6> documents;

void txttool_init() {} // before the first document there is nothing to prepare

text_document *get_document(int document) {
    return document >= 0 && document < static_cast<int>(documents.size()) ? documents[document].get() : nullptr;
}

int new_document() {
    const auto free = std::ranges::find_if(documents, [](const auto &document) { return !document; });
    if (free == documents.end()) return -1;
    *free = std::make_unique<text_document>();
    return static_cast<int>(free - documents.begin());
}
void free_document(int document) {
    documents[document] = nullptr;
}

static bool has_line(const text_document *document, int line) {
    return document && line >= 0 && line < document->lines.count();
}

static int nearest_line(const text_document &document, int line) {
    return std::clamp(line, 0, std::max(document.lines.count() - 1, 0));
}

int txttool_array_open(const text_line *lines, int count) {
    const int document = count < 1 ? -1 : new_document();
    if (document >= 0)
        for (int i = 0; i < count; i++)
            get_document(document)->lines.append({lines[i], wcsnlen(lines[i], longest_line)});
    return document;
}

// Changes

int txttool_append_line(int document, const wchar_t *text) {
    text_document *const changed = get_document(document);
    if (!changed) return 0;
    changed->lines.append(text);
    return 1;
}

int txttool_insert_line(int document, const wchar_t *text) {
    text_document *const changed = get_document(document);
    if (!changed) return 0;
    changed->lines.insert(changed->current_line, text);
    return 1;
}

int txttool_insert_after_line(int document, const wchar_t *text) {
    text_document *const changed = get_document(document);
    if (!changed) return 0;
    changed->lines.insert(std::min(changed->current_line + 1, changed->lines.count()), text);
    return 1;
}

int txttool_replace_line(int document, const wchar_t *text) {
    text_document *const changed = get_document(document);
    if (!changed || !has_line(changed, changed->current_line)) return 0;
    set_line_text(changed->lines[changed->current_line], text);
    return 1;
}

// The current and the highlighted line stay on the lines that they are on.
static void remove_line(text_document &document, int removed) {
    document.lines.remove(removed);
    for (int *line : {&document.current_line, &document.highlighted_line})
        *line = nearest_line(document, *line > removed ? *line - 1 : *line);
}

int txttool_delete_line(int document) {
    text_document *const changed = get_document(document);
    if (!changed || !has_line(changed, changed->current_line)) return 0;
    remove_line(*changed, changed->current_line);
    return 1;
}

static bool can_copy(const text_document *document, int first, int last, int to) {
    return has_line(document, first) && has_line(document, last) && first <= last && to < document->lines.count();
}

int txttool_copy_block(int document, int first, int last, int to) {
    text_document *const changed = get_document(document);
    if (!can_copy(changed, first, last, to)) return -1;
    std::vector<document_line> copies;
    for (int line = first; line <= last; line++)
        copies.push_back(changed->lines[line]);
    int place = std::max(to, -1);
    for (const document_line &copy : copies)
        changed->lines.insert(++place, copy);
    return 1;
}

int txttool_move_block(int document, int first, int last, int to) {
    if (to >= first && to <= last) return -1;
    const int copied = txttool_copy_block(document, first, last, to);
    if (copied != 1) return copied;
    const int count = last - first + 1, original = to < first ? first + count : first;
    for (int i = 0; i < count; i++)
        remove_line(*get_document(document), original);
    return 1;
}

// What a document knows of itself

int txttool_set_current_line(int document, int line) {
    text_document *const changed = get_document(document);
    if (!changed) return 0;
    changed->current_line = nearest_line(*changed, line);
    return 1;
}
int txttool_get_current_line(int document, int *line) {
    const text_document *const asked = get_document(document);
    if (asked) *line = asked->current_line;
    return asked != nullptr;
}

int txttool_set_hlighted_line(int document, int line) {
    text_document *const changed = get_document(document);
    if (!changed) return 0;
    changed->highlighted_line = nearest_line(*changed, line);
    return 1;
}

template <class Ask> static int number_of(int document, Ask ask) {
    const text_document *const asked = get_document(document);
    return asked ? ask(*asked) : -1;
}
int txttool_get_hlighted_line(int document) {
    return number_of(document, [](const text_document &asked) { return asked.highlighted_line; });
}
int txttool_get_first_screen_line(int document) {
    return number_of(document, [](const text_document &asked) { return asked.first_line; });
}
int txttool_get_num_of_lines(int document) {
    return number_of(document, [](const text_document &asked) { return asked.lines.count(); });
}

int txttool_get_line(int document, int line, text_line &out) {
    const text_document *const asked = get_document(document);
    if (!has_line(asked, line)) return 0;
    std::wcscpy(out, asked->lines[line].text);
    return 1;
}

int txttool_set_txt_color(int document, int line, int color) {
    text_document *const changed = get_document(document);
    if (!has_line(changed, line)) return 0;
    changed->lines[line].color = color;
    return 1;
}

int txttool_disp_number(int document, int on) {
    text_document *const changed = get_document(document);
    if (changed) changed->shows_numbers = on;
    return changed != nullptr;
}
int txttool_disp_cursor(int document, int on) {
    text_document *const changed = get_document(document);
    if (changed) changed->shows_highlight = on;
    return changed != nullptr;
}
int txttool_disp_prompt(int document, const wchar_t *text) {
    text_document *const changed = get_document(document);
    if (changed) cut_text<wchar_t>(changed->prompt, text);
    return changed != nullptr;
}
