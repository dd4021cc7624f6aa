/*
 * Keeps a data file one line ahead of its reader. read_ahead fetches lines until one belongs to
 * the body, and ugc_accept_line records its level; ugc_take_line compares that level with the one
 * asked for, then skips the line, leaves it or hands it out and fetches the next. At the end or
 * after damage pending_level is -1, so further takes answer null. Damage is noted in one status
 * that all files share.
 */
#include "datafile/line_input.h"

#include "base/diagnostics.h"
#include "base/function_registry.h"
#include "datafile/data_file_settings.h"
#include "files/vzo/file_io.h"

#include <cstring>
#include <string>
#include <string_view>
#include <utility>

static int read_status;

int set_ugc_file_read_status(int status) {
    return read_status = status;
}
int get_ugc_file_read_status() {
    return read_status;
}

int leading_number(const char *text, const char **end) {
    // Nine digits fit an int. Further ones are only counted, so end still lands behind the whole
    // number while the answer is -1.
    constexpr int most_digits = 9;
    int number = 0;
    const char *digit = text;
    for (; *digit >= '0' && *digit <= '9'; digit++)
        if (digit - text < most_digits) number = 10 * number + (*digit - '0');
    if (end) *end = digit;
    return digit == text || digit - text > most_digits ? -1 : number;
}

std::string_view name_of_line(const char *text) {
    return {text, std::strcspn(text, " ")};
}

char *value_of_line(char *text) {
    char *blank = std::strchr(text, ' ');
    return blank ? blank + 1 : text + std::strlen(text);
}

char *ugc_getsvalue(ugc_line &value, char *text) {
    return std::strcpy(value, value_of_line(text));
}

// Reading ahead

namespace {

// Nothing more is read from the file.
void end_body(ugc_file *file) {
    file->pending_level = -1;
    ugc_release_file(file);
}

void refuse_line(ugc_file *file) {
    set_ugc_file_read_status(ugc_damaged);
    end_body(file);
}

// What follows the end line is for the function bound as "unload_user_data". False when it can't be read.
bool ugc_check_end(ugc_file *file) {
    constexpr int last_version_without_user_data = 104;
    if (file->data_version <= last_version_without_user_data) return true;
    ugc_line line;
    const int code = vzo_fgets(file->file, sizeof line - 1, nullptr, line);
    // The end of the file is the normal case here; another code means damage.
    if (code) return code == VZO_E_QUIT;
    constexpr std::string_view user_data = "#UGC_USER_DATA";
    using unload_function = int(KovFile *, char *, int);
    if (std::string_view(line).starts_with(user_data) &&
        kov_call_as<unload_function>("unload_user_data")(file->file, line, sizeof line - 1))
        return true;
    // Text that the function did not take is worth a warning at most and doesn't count as damage.
    if (!user_run_mode()) ugc_error(file, "W extra data.-END_OF_UGC is not the end of file");
    return true;
}

constexpr std::string_view end_line = "#END_OF_UGC", instance_line = "#INST_P_OBJ",
                           object_end_line = "#END_OF_P_OBJECT";

void meet_end(ugc_file *file) {
    const std::string_view line = file->line;
    set_inst_flag(line.starts_with(instance_line));
    if (line.starts_with(end_line) && !ugc_check_end(file)) set_ugc_file_read_status(ugc_damaged);
    end_body(file);
}

void read_ahead(ugc_file *file) {
    while (ugc_read_line(file)) {
        if (*file->line == '#') {
            if (ends_body(file->line)) return meet_end(file);
        } else if (*file->line == '@') {
            if (declared_number(file->line + 1) == 0) return refuse_line(file);
            // Kept as a copy, since the next read overwrites file->line. Names met while skipping
            // deeper lines gather here too, until a line is taken.
            file->next_names.emplace_back(file->line + 1);
        } else {
            return ugc_accept_line(file);
        }
    }
    end_body(file);
}

} // namespace

bool ugc_read_line(ugc_file *file) {
    const int code = vzo_fgets(file->file, sizeof(ugc_line), &file->line_length, file->line);
    if (code && code != VZO_E_QUIT) set_ugc_file_read_status(ugc_damaged);
    file->line_counter += code == 0;
    return code == 0;
}

bool ends_body(const char *line) {
    const std::string_view text = line;
    return text.starts_with(end_line) || text.starts_with(instance_line) || text.starts_with(object_end_line);
}

void ugc_accept_line(ugc_file *file) {
    // A row lies one level below the last numbered line, and numbered_level stays as it is: after
    // a line of level 2, each of the rows that follow it directly has level 3.
    if (file->compact && *file->line == '$') {
        file->pending_level = file->numbered_level + 1;
        file->text_start = 1;
        return;
    }
    const char *end;
    const int level = leading_number(file->line, &end);
    if (level < 0) {
        ugc_error(file, " No level found in ugc_file-", file->line);
        return refuse_line(file);
    }
    const char *blank = std::strchr(end, ' ');
    // For "12 name" the blank is at 2, so the text starts at 3. 0 marks a line without text, which
    // can be skipped but not taken.
    file->text_start = blank ? static_cast<int>(blank + 1 - file->line) : 0;
    file->pending_level = file->numbered_level = level;
}

void accept_names(ugc_file *file) {
    for (const std::string &declaration : file->next_names)
        ugc_process_field_name(file, declaration.c_str());
    file->next_names.clear();
}

// Taking lines

// The text of the pending line, without its end; null when there is none, or the line was too long.
static char *pending_text(ugc_file *file) {
    char *end = file->line + file->line_length - 1;
    if (file->text_start == 0 || *end != '\n') return nullptr;
    while (end > file->line + file->text_start && end[-1] == '\r')
        end--;
    *end = '\0';
    return file->line + file->text_start;
}

char *ugc_take_line(ugc_file *file, int level) {
    while (file->pending_level > level)
        read_ahead(file);
    // Without the test for a negative level, asking for -1 would match the end of the body.
    if (level < 0 || file->pending_level != level) return nullptr;
    char *text = pending_text(file);
    if (!text) {
        refuse_line(file);
        return nullptr;
    }
    accept_names(file);
    // Exchanging the buffers before reading ahead keeps the text intact: it lies in the one that
    // is now taken_line, and read_ahead fills the other.
    std::swap(file->line, file->taken_line);
    read_ahead(file);
    return text;
}

char *ugc_gets(ugc_file *file, ugc_line &text, int level) {
    const char *taken = ugc_take_line(file, level);
    return taken ? std::strcpy(text, taken) : nullptr;
}

void look_ahead(ugc_file *file, const std::function<bool(int level, const char *text)> &see) {
    std::int64_t position;
    // The file stands behind the pending line, so that line is shown first, from memory, and the
    // rest is read into a local buffer.
    if (file->pending_level < 0 || vzo_get_file_position(file->file, &position) != 0) return;
    if (!see(file->pending_level, file->text_start ? file->line + file->text_start : "")) return;
    ugc_line line;
    while (vzo_fgets(file->file, sizeof line, nullptr, line) == 0 && !ends_body(line)) {
        // Declarations passed here don't enter the name table; that happens when the lines are
        // really taken.
        if (std::strchr("#@$", *line)) continue;
        const char *end;
        const int level = leading_number(line, &end);
        // The text still has its line end, unlike that of ugc_take_line, and the level is -1 for a
        // line without a number.
        if (!see(level, *end == ' ' ? end + 1 : "")) break;
    }
    vzo_set_file_position(file->file, position);
}
