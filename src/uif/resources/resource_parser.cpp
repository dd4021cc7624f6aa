// Resource files. The first line has the class of the entity and its own attributes, each other one a component: its
// name, its label, a mnemonic if it needs one, its class, and attributes.
//
//     Popup OkButton CancelButton Title "Who"
//     name "Name:" InputPanel Columns 20
#include "base/text_codec.h"
#include "base/text_conversions.h"
#include "base/wide_strings.h"
#include "files/messages/bilingual_text.h"
#include "uif/attributes.h"
#include "uif/commands.h"
#include "uif/resources/entity_builder.h"
#include "uif/resources/line_records.h"
#include "uif/resources/mnemonics.h"
#include "uif/resources/settings_files.h"
#include "uif/resources/words.h"
#include "uif/text_files.h"
#include "uif/texts.h"
#include "uif/vocabulary.h"
#include "uif/warning.h"

#include <algorithm>
#include <array>
#include <cwctype>

namespace {

// About the line that is being read; the line's number is the last argument of the format.
template <class... Arguments> bool warn(const char *format, const Arguments &...arguments) {
    uif_warning(warning_type::warning, format, arguments..., get_line_num());
    // The result is false on every call, so a reader can report and fail in one return statement.
    return false;
}

// The words of a line, cut out of it when they are asked for.
class line_words {
public:
    // The count starts again with each line, because read_one takes a word's place in the line
    // from GetTokenNum().
    explicit line_words(wchar_t *line) : rest(line) { ResetTokenNum(); }

    // Null behind the last one.
    wchar_t *operator[](int index) {
        // Words are cut strictly from left to right and kept, so asking twice for one index gives
        // the same pointer and does not move rest. Asking for a later word cuts those before it
        // too.
        for (; taken <= index; taken++)
            words[taken] = next_token(&rest);
        return words[index];
    }
    wchar_t *rest; // behind the last word that was asked for

private:
    // Six are enough for the longest fixed part: name, label, mnemonic, class and entity take
    // indices 0 to 4, and the first attribute name is asked for at index 5. A larger index would
    // write past the array.
    std::array<wchar_t *, 6> words{};
    int taken = 0;
};

// The attributes of one line, until a component gets them. The last of several with one id holds.
class attribute_list {
public:
    explicit attribute_list(const uif_text_file &text) : file(text) {}
    // A copy would make two destructors free the same list.
    attribute_list(const attribute_list &) = delete;
    attribute_list &operator=(const attribute_list &) = delete;
    // Frees what no component took, as after a line that turned out wrong, or what give_to got
    // back in exchange.
    ~attribute_list() { _uif_free_resource_list(&list); }

    // The list takes over the value. The word is its place in the line, counted from 1, and is
    // kept only while token numbers are recorded.
    void add(int id, uif_data value, int word);

    // Reads names and values from that word to the end of the line, or up to the first that is wrong.
    void read(line_words *line, int first);

    void give_to(uif_component *component);

private:
    bool read_one(const wchar_t *name, wchar_t **rest);
    bool is_refused(int id) const;

    const uif_text_file &file;
    uif_attr *list = nullptr;
    std::vector<uif_word_record> places;
};

void attribute_list::add(int id, uif_data value, int word) {
    const std::span present = xar_elements(list);
    // The inherited_attribute bit is masked on both sides, so an id with the bit and the same id
    // without it count as one attribute.
    const auto same = std::ranges::find(present, id & ~inherited_attribute,
                                        [](const uif_attr &attribute) { return attribute.id & ~inherited_attribute; });
    if (same == present.end()) {
        uif_add_xar_arg(&list, id, value);
    } else {
        // The entry is overwritten in place, so its old value has to be freed first. "Columns 20
        // Columns 30" leaves one entry, with 30.
        free_resource_item(&*same);
        *same = {id, value, 0};
    }
    if (GetRecordTokenNumbers()) places.push_back({word, id});
}

// Names come from next_token and values straight from rest, so no word behind the first may have
// been cut before this call; it would be passed over. A null first word means that there are no
// attributes.
void attribute_list::read(line_words *line, int first) {
    const wchar_t *name = (*line)[first];
    while (name && read_one(name, &line->rest))
        name = next_token(&line->rest);
}

// Swapping hands the list over without copying it. What the component had before comes back into
// this list and is freed with it, so the call is meant for a component that has just been made.
void attribute_list::give_to(uif_component *component) {
    RecordComponentLineNum(component, get_line_num());
    RecordResourceTokenNums(component, places);
    std::swap(component->resources, list);
}

bool read_pair(wchar_t **rest, uif_word *value) {
    number_pair pair;
    if (!uif_get_int_pair(rest, &pair.first, &pair.second)) return warn("Invalid resource value pair on line %0d.");
    // The attribute holds a pair by its address, so the pair needs a block that outlives this
    // call. The attribute list owns it from then on.
    auto *const block = getmem_records<number_pair>();
    *block = pair;
    *value = to_word(block);
    return true;
}

bool read_list(wchar_t **rest, int id, uif_word *value) {
    if (**rest == L'"')
        return warn("The quoted list of strings on line %0d is invalid. Change the line to use the bracketed list "
                    "format, for example -\n  ( One Two Three \"Four Five\" )");
    // The first character is stepped over whatever it is; read_value has made sure that it is not
    // the end of the line. Anything but an opening parenthesis leaves text null and ends in the
    // warning below.
    wchar_t *const text = *(*rest)++ == L'(' ? uif_get_delimited_wstr(rest, L')') : nullptr;
    // Looked at before the conversion, because an empty list such as "( )" is valid although it
    // may leave the value at 0.
    const bool is_empty = text && blankstr(text);
    if (text && id != attribute::execute_args) restore_letters(text); // a command may name files
    if (text) uif_cvt_ws_to_arg_val(text, id, value_type::list, value);
    // The conversion is judged by the value it leaves, not by its result. This needs a value of 0
    // on entry, which read_one provides.
    return is_empty || *value || warn("Invalid argument list for resource type on line %0d.");
}

bool read_word(wchar_t **rest, int id, int type, uif_word *value) {
    wchar_t *const word = uif_get_token(rest);
    if (!word) return warn("Invalid value for resource on line %0d.");
    // A failed conversion is not reported from here, but its false still ends the reading of the
    // line's attributes.
    return uif_cvt_ws_to_arg_val(word, id, type, value);
}

// Moves rest to the first character of the value, which read_list inspects directly, and reports
// an empty remainder once for all kinds of value. Pairs and lists can span several words, so they
// do not go through read_word.
bool read_value(wchar_t **rest, int id, int type, uif_word *value) {
    *rest = uif_ws_skip_whitespace(*rest);
    if (!**rest) return warn("No value for resource on line %0d.");
    if (type == value_type::pair) return read_pair(rest, value);
    if (type == value_type::list) return read_list(rest, id, value);
    return read_word(rest, id, type, value);
}

// Commands of somebody else, who may have left the file where the user works.
bool attribute_list::is_refused(int id) const {
    const bool is_command = id == attribute::execute || id == attribute::execute_args;
    return is_command && !file.may_start_programs();
}

// False stops the line: behind an unknown name or a bad value it is not clear where the next
// attribute begins. What was added before that stays in the list.
bool attribute_list::read_one(const wchar_t *name, wchar_t **rest) {
    int type;
    const int id = kovuif_res_type_from_ws(name, &type);
    if (id < 0) return warn("Invalid resource type specifier:%0ws on line %1d.", name);
    // This is only a warning; the attribute is read and added like the others.
    if (id == attribute::cell_navigate) uif_warning(warning_type::warning, "Cannot specify \"%ws\" in .res file", name);
    uif_word value = 0;
    // A flag takes nothing from the line and is stored with the value 0.
    if (type != value_type::flag && !read_value(rest, id, type, &value)) return false;
    // Tested only after the value has been read, so that rest stands behind it and the attributes
    // that follow still count.
    if (is_refused(id)) {
        uif_attr command = {id, value, 0};
        // The converted value belongs to nobody yet; wrapping it in an attribute lets
        // free_resource_item release it according to its id.
        free_resource_item(&command);
        warn("The command on line %0d does not count, because the file belongs to somebody else.");
    } else {
        add(id, value, GetTokenNum());
    }
    return true;
}

// Is the word a mnemonic? The translation, if there is one, is a single character.
bool uifIsAccelerator(const wchar_t *word) {
    // One character is enough, of whatever kind; read_mnemonic checks later that it is a letter or
    // digit. An empty word fails here and at the bar test.
    if (word[0] && !word[1]) return true;
    if (!std::wcschr(word, L'|')) return false;
    // Only the side behind the bar is measured: "Open|O" passes, "O|Open" does not. The returned
    // text is a block of its own and must be released.
    wchar_t *const translation = kov_get_after_bar_low(word, after_bar);
    const bool is_character = std::wcslen(translation) == 1;
    rlsmem(translation);
    return is_character;
}

// Names that the framework's own menu entries have.
bool _uifIsValidName(const wchar_t *name) {
    // The error is reported here, so callers just leave the component out.
    if (wstrcmp_s(name, "Cascade") != 0 && wstrcmp_s(name, "Tile") != 0) return true;
    uif_warning(warning_type::error, "Error: Reserved Component Name %ws, line %d", name, get_line_num());
    return false;
}

// These places count from 1, unlike the indices of line_words: the label is words[1] and the
// mnemonic words[2].
constexpr int label_word = 2, mnemonic_word = 3;

// Reads one file from top to bottom. The first line makes the entity, and each later line adds to
// it or to the inline layout that is open. Only pointers to the text and the name are kept, so
// both must outlive the parser.
class resource_parser {
public:
    resource_parser(uif_text_file *text, const char *entity_name) : file(text), name(entity_name) {}
    uif_component *read();

private:
    uif_component *read_first_line(attribute_list *attributes);
    uif_component *refuse_first_line(const std::wstring &line) const;
    bool read_components(uif_component *parent, bool is_inline);
    bool read_file_line(line_words *words);
    void read_inline_layout(uif_component *parent, line_words *words, bool is_component);

    void read_component_line(uif_component *parent, line_words *words);
    void read_short_line(uif_component *parent, const wchar_t *first, const wchar_t *second,
                         attribute_list *attributes);
    int read_mnemonic(line_words *words, attribute_list *attributes, std::wstring *mnemonic) const;
    void read_indirect_line(uif_component *parent, line_words *words, int next, attribute_list *attributes,
                            const std::wstring &mnemonic);
    void read_full_line(uif_component *parent, line_words *words, int next, attribute_list *attributes,
                        const std::wstring &mnemonic);
    void add(uif_component *parent, const wchar_t *component, int class_id, attribute_list *attributes,
             const wchar_t *entity_reference = nullptr);

    uif_text_file *const file;
    const char *const name; // of the entity, and of the file
    // Shared by all lines and used like a stack: read_inline_layout notes the size on entry and
    // cuts back to it, so the entities of a nested layout are gone when its outer layout goes on.
    uif_local_entities local_entities;
};

// An entity that is missing is reported, the component that stands for it is there.
void finish_component(int is_complete, uif_component *component, attribute_list *attributes) {
    // Without a component the attributes stay in their list, which frees them when the line is
    // done.
    if (component) attributes->give_to(component);
    if (!is_complete) uif_res_db_err(0);
}

uif_component *resource_parser::read() {
    attribute_list attributes(*file);
    uif_component *const entity = read_first_line(&attributes);
    if (!entity) return nullptr;
    // Without an inline layout the loop ends only with the file, and the result is false then, so
    // it tells nothing here.
    read_components(entity, false);
    // The attributes of the first line enter entity->resources only now; they are not there yet
    // while the components are added.
    attributes.give_to(entity);
    _uif_resource_file_complete(entity, name);
    return entity;
}

// The null goes up through read(), and kovuif_get_resources_of turns it into the not_found error.
uif_component *resource_parser::refuse_first_line(const std::wstring &line) const {
    uif_warning(warning_type::warning,
                "Parsing %s%s, line %d:  \"%ws\"\nis not a valid file type specifier name. It must be of the form:\n "
                "<comp class> [<resource specifier>...]",
                name, ".res", get_line_num(), line.c_str());
    return nullptr;
}

uif_component *resource_parser::read_first_line(attribute_list *attributes) {
    while (wchar_t *const line = file->next_line()) {
        // Kept for the warning, because line_words cuts up the line itself.
        const std::wstring whole_line = line;
        line_words words(line);
        if (!words[0]) {
            warn("Completely invalid line number %0d.");
            continue;
        }
        const int class_id = kovuif_comp_class_from_ws(words[0]);
        if (!words[1]) {
            if (class_id < 0) warn("Invalid type specifier on line %0d.");
            // An unknown class that stands alone still gives an entity: after the warning, max(-1,
            // 0) makes it class 0.
            return kovuif_resource_create(name, std::max(class_id, 0));
        }
        // The third word is looked up in a copy. Cutting it from the line would move rest past the
        // value of the first attribute, which attributes->read has yet to take.
        std::wstring copy_of_rest = words.rest;
        wchar_t *after_name = copy_of_rest.data();
        const wchar_t *const third = next_token(&after_name);
        if (class_id < 0 || kovuif_res_type_from_ws(words[1]) < 0) return refuse_first_line(whole_line);
        // Tells an entity's line from a component's. A class name in third place fits a component
        // line of name, label and class, so the line is refused. With only two words, the line is
        // refused when the class is a primitive one.
        if (third ? kovuif_comp_class_from_ws(third) >= 0 : kovuif_is_primitive_q_from_class_t(class_id))
            return refuse_first_line(whole_line);
        attributes->read(&words, 1);
        return kovuif_resource_create(name, class_id);
    }
    // The file ended without a line that has any words.
    return nullptr;
}

// Reads components up to the end of the file, or of the inline layout, which then is true.
bool resource_parser::read_components(uif_component *parent, bool is_inline) {
    // An inline layout calls this again for its own lines. Both levels draw from the same file, so
    // the outer loop goes on behind the inner "EndDefinition".
    while (wchar_t *const line = file->next_line()) {
        line_words words(line);
        // The word closes the layout only when it stands alone; with a second word the line is
        // read like other component lines.
        if (is_inline && is_word(words[0], "EndDefinition") && !words[1]) return true;
        const bool begins_layout = is_word(words[2], "LayoutBegin");
        // A File line is looked for only outside inline layouts. If read_file_line refuses it, the
        // line is still tried as a component, after the warning.
        if (begins_layout || is_word(words[2], "LayoutDefinition"))
            read_inline_layout(parent, &words, begins_layout);
        else if (is_inline || !is_word(words[2], "File") || !read_file_line(&words))
            read_component_line(parent, &words);
    }
    return false;
}

// "SYSTEM x File name" names the system file. False when the line says nothing of the kind.
bool resource_parser::read_file_line(line_words *words) {
    const wchar_t *const type = (*words)[0], *const path = (*words)[3];
    if (!path) return warn("No file path for file of type %0ws, on line %1d.", type);
    if (!is_word(type, "SYSTEM")) return warn("File type %0ws on line %1d is not known.", type);
    // Only remembers the name; the file is read when uif_get_system_settings() is next called,
    // which tries this name first.
    uif_system_file_set_path(path);
    return true;
}

// A layout whose components follow up to "EndDefinition". It may be a component of its parent at once; otherwise other
// lines of the file name it.
void resource_parser::read_inline_layout(uif_component *parent, line_words *words, bool is_component) {
    const std::string layout_name = to_narrow((*words)[0]);
    attribute_list attributes(*file);
    attributes.read(words, 3);
    uif_component *const layout = kovuif_resource_create(layout_name.c_str(), component_class::layout);
    // Done before the components are read, since give_to records the current line number and this
    // is still the line of the definition.
    attributes.give_to(layout);

    const std::size_t outer_entities = local_entities.size();
    // Kept for the warning, which comes when the line number has moved on to the end of the file.
    const int first_line = get_line_num();
    if (!read_components(layout, true))
        uif_warning(warning_type::warning,
                    "There was no %0s to end the inline layout definition which began on line %0d.\n Assuming that the "
                    "end of file closed the block.",
                    "EndDefinition", first_line);
    // Drops what the layout's own lines added, before the layout itself is completed against the
    // outer entities.
    local_entities.resize(outer_entities);
    kovuif_loc_resource_complete(layout, &local_entities, name);
    // For a "LayoutDefinition", whatever the completion put into local_entities stays, so that
    // later lines can find it. For "LayoutBegin" it is needed just for the call below and is cut
    // off afterwards.
    if (!is_component) return;
    uif_component *added = nullptr;
    // The component and the entity it refers to have the same name. The line's attributes went to
    // the layout, so the component gets none here.
    const uif_component_line line = {layout_name.c_str(), component_class::layout, layout_name.c_str()};
    if (!kovuif_loc_component_add(parent, line, &local_entities, &added)) uif_res_db_err(0);
    local_entities.resize(outer_entities);
}

void resource_parser::add(uif_component *parent, const wchar_t *component, int class_id, attribute_list *attributes,
                          const wchar_t *entity_reference) {
    const std::string component_name = component ? to_narrow(component) : "";
    const std::string entity_name = entity_reference ? to_narrow(entity_reference) : "";
    uif_component *added = nullptr;
    // The record only points into the two strings above, so it must not be used after this call. A
    // null entity, not an empty name, says that the line gives none.
    const uif_component_line line = {component_name.c_str(), class_id,
                                     entity_reference ? entity_name.c_str() : nullptr};
    const int is_complete = kovuif_loc_component_add(parent, line, &local_entities, &added);
    finish_component(is_complete, added, attributes);
}

// Where the class stands in the line: behind a mnemonic, if there is one.
int resource_parser::read_mnemonic(line_words *words, attribute_list *attributes, std::wstring *mnemonic) const {
    // The third word is either a mnemonic or already the class. In "save Save S PushButton" it is
    // "S", so the class is at index 3; without "S" it is at index 2.
    const wchar_t *const word = (*words)[2];
    if (!word || !uifIsAccelerator(word)) return 2;
    wchar_t *const shown = kovuif_get_after_bar(word);
    if (std::iswalnum(*shown)) {
        *mnemonic = shown;
        // The attribute takes over the block; the caller's string is a copy of its own, used later
        // for the label.
        attributes->add(attribute::mnemonic, shown, mnemonic_word);
    } else {
        uif_warning(warning_type::error,
                    "Error: Invalid mnemonic defined in file %s%s line %d (must be a letter or number)", name, ".res",
                    get_line_num());
        rlsmem(shown);
    }
    // A mnemonic that was refused still takes up its word, so the class is looked for behind it
    // all the same.
    return 3;
}

// Returns a block of its own in both cases, which the label attribute then owns; the text itself
// lies in the line buffer.
wchar_t *label_of(const uif_component *parent, int class_id, const wchar_t *component, const wchar_t *text,
                  const std::wstring &mnemonic) {
    if (!_uif_can_have_mnemonic(parent, class_id)) return kovuif_get_after_bar(text);
    wchar_t *label = copy_of_ws(text);
    // The label is used even if this reports a missing mnemonic, so the component keeps its text.
    _uif_add_mnemonic(parent, class_id, component, &label, mnemonic.empty() ? nullptr : mnemonic.c_str());
    return label;
}

void resource_parser::read_component_line(uif_component *parent, line_words *line) {
    line_words &words = *line;
    if (!words[0]) return;
    attribute_list attributes(*file);
    std::wstring mnemonic;
    // Must come first: it finds the class word and may already put the mnemonic attribute in the
    // list, which every kind of line below hands on.
    const int class_word = read_mnemonic(line, &attributes, &mnemonic);
    // Tested before the class, because such a line has none and the word in that place is an
    // attribute name. A line with one word cannot be indirect, as it has no label.
    if (words[1] && _uif_may_contain_indirect(parent) && _uif_is_indirect_name(to_narrow(words[0]).c_str()))
        read_indirect_line(parent, line, class_word, &attributes, mnemonic);
    else if (words[class_word])
        read_full_line(parent, line, class_word, &attributes, mnemonic);
    else
        read_short_line(parent, words[0], words[1], &attributes);
}

// A class alone, a class and its name, or a name and a label, which make a button.
void resource_parser::read_short_line(uif_component *parent, const wchar_t *first, const wchar_t *second,
                                      attribute_list *attributes) {
    const int class_id = kovuif_comp_class_from_ws(first);
    if (!second && class_id < 0) {
        warn("Invalid class on line %0d.");
    } else if (!second) {
        add(parent, nullptr, class_id, attributes);
    } else if (_uifIsValidName(first)) {
        // With an unknown first word the second is the label: ok "Fine" becomes a push button with
        // the label Fine.
        if (class_id < 0) attributes->add(attribute::label, kovuif_get_after_bar(second), label_word);
        add(parent, first, class_id < 0 ? component_class::push_button : class_id, attributes);
    }
}

// A button that stands for the command or macro of its name. No class follows the label.
void resource_parser::read_indirect_line(uif_component *parent, line_words *line, int next, attribute_list *attributes,
                                         const std::wstring &mnemonic) {
    line_words &words = *line;
    const std::string command = to_narrow(words[0]);
    const int class_id = uif_indirect_button_class(parent, command.c_str());
    attributes->add(attribute::label, label_of(parent, class_id, words[0], words[1], mnemonic), label_word);
    // Attributes start where other lines have their class: at index 2, or at 3 behind a mnemonic.
    attributes->read(line, next);
    uif_component *added = nullptr;
    const uif_component_line button = {command.c_str(), class_id, nullptr};
    const int is_complete = kovuif_component_add_indirect(parent, button, &added);
    finish_component(is_complete, added, attributes);
}

void resource_parser::read_full_line(uif_component *parent, line_words *line, int next, attribute_list *attributes,
                                     const std::wstring &mnemonic) {
    line_words &words = *line;
    // From here next is the index of the first word not yet used: 3 without a mnemonic, 4 with
    // one.
    const int class_id = kovuif_comp_class_from_ws(words[next++]);
    if (class_id < 0) {
        warn("Invalid spec on line %0d.");
        return;
    }
    attributes->add(attribute::label, label_of(parent, class_id, words[0], words[1], mnemonic), label_word);
    const wchar_t *entity = nullptr;
    if (kovuif_has_entity_file_q_from_class_t(class_id)) {
        // Classes with an entity file require its name, and without it the component is dropped.
        // The attributes read so far are freed with their list.
        entity = words[next++];
        if (!entity) {
            warn("No entity file name specified for component on line %0d.");
            return;
        }
    } else if (kovuif_has_ref_entity_q_from_class_t(class_id) && words[next]) {
        // A reference entity is optional, but any word in this place is taken for it, so
        // attributes can only follow behind one. The place counts from 1, hence next + 1. The
        // increment stands apart because the order in which arguments are evaluated is not fixed.
        attributes->add(attribute::reference_entity, copy_of_ws(words[next]), next + 1);
        next++;
    }
    attributes->read(line, next);
    if (_uifIsValidName(words[0])) add(parent, words[0], class_id, attributes, entity);
}

// The entities whose files are being read, from the outermost on.
std::vector<std::string> names_being_read;

bool is_being_read(const char *name) {
    return std::ranges::any_of(names_being_read,
                               [&](const std::string &known) { return u_strcmp(known.c_str(), name) == 0; });
}

// "dialogs/who.res.2" holds the entity "who".
std::string entity_name_of(const std::string &file_name) {
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole name is kept.
    const std::string base = file_name.substr(file_name.rfind('/') + 1);
    return base.substr(0, base.find('.'));
}

} // namespace

uif_component *kovuif_get_resources_of(const char *file_name) {
    const std::string name = entity_name_of(file_name);
    // Compares bare entity names, so "a/who.res" inside "b/who.res.2" counts as circular too.
    // Returning here keeps this error from being replaced by not_found below.
    if (is_being_read(name.c_str())) {
        kovuif_datab_set_error(db_error::circular_reference);
        return nullptr;
    }
    uif_text_file file(to_wide(file_name).c_str(), ".res", "Failed to find resource file %0ws%s .",
                       "Parsing file %0ws%s .");
    // Entered before parsing, so that a component which leads back to this entity is caught. The
    // parser gets the local name, because a nested read may grow the vector and move its strings.
    names_being_read.push_back(name);
    uif_component *const entity = file ? resource_parser(&file, name.c_str()).read() : nullptr;
    names_being_read.pop_back();
    // Covers a file that was not found as well as one whose first line gave no entity.
    if (!entity) kovuif_datab_set_error(db_error::not_found);
    return entity;
}
