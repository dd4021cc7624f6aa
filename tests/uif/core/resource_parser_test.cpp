/*
 * Feeds small resource texts to the parser and checks the component trees, attributes and messages
 * that come out. Most tests hand a text to read_entity, which gives the entity, or null when the
 * text holds none, and then look into the tree with the helpers below. Files that an entity refers
 * to are written with write_file before it is read. What the parser said stands in reported, which
 * covers the latest reading only, so it has to be checked before the next one.
 */
#include "uif/attributes.h"
#include "uif/core/framework_files.h"
#include "uif/resources/line_records.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

// Adds nothing to framework_files; it gives these tests a suite name of their own.
class ResourceFiles : public framework_files {};

// Lists direct children only, in their order in the tree; what stands inside a nested layout does
// not appear.
std::vector<std::string> names_of(const uif_component *parent) {
    std::vector<std::string> names;
    for (const uif_component *child : children_of(parent))
        names.push_back(child->name);
    return names;
}

// Keeps the order in which the attributes are stored, so comparing with ElementsAre checks order
// and completeness as well as presence.
std::vector<int> ids_of(const uif_component *component) {
    std::vector<int> ids;
    for (const uif_attr &attribute : xar_elements(component->resources))
        ids.push_back(attribute.id);
    return ids;
}

// Answers "(none)" for a missing attribute, so that a test can tell it from an empty text.
std::wstring text_of(const uif_component *component, int id) {
    const auto *text = resource_as<const wchar_t *>(component, id);
    return text ? text : L"(none)";
}

} // namespace

TEST_F(ResourceFiles, ADialogBecomesATreeOfComponents) {
    uif_component *who = read_entity("who", R"(! who.res: a dialog
Popup OkButton CancelButton Title "Who"
name "Name:" InputPanel Columns 20 \
     AttachRightToForm
kind "Kind" List items ( One "Two words" )
opts "" LayoutBegin
on "On" RadioButton SetOn
off "Off" RadioButton PlaceToRightOf on
EndDefinition
)");
    // Compared as a whole, which also shows that the text caused no warning or error.
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing file who.res .\n");
    // Ends the test here if there is no entity, since the lines below read through the pointer.
    ASSERT_TRUE(who);
    EXPECT_EQ(who->class_id, component_class::popup);
    EXPECT_EQ(text_of(who, attribute::title), L"Who");
    // The radio buttons are missing because they belong to opts. The two standard buttons come
    // last, cancel before ok, although the first line of the file asks for them.
    EXPECT_THAT(names_of(who), ElementsAre("name", "kind", "opts", "cancel", "ok"));
    // The file writes the name in small letters, so this also checks that case does not matter.
    EXPECT_EQ(_uif_id_get_resource(uif_id_get_component(who, "NAME"), attribute::columns), 20);
    const auto *items = resource_as<wchar_t **>(uif_id_get_component(who, "kind"), attribute::items);
    // The parentheses are not items, and the quotes make one item of two words.
    ASSERT_EQ(xar_elements(items).size(), 2u);
    EXPECT_STREQ(items[1], L"Two words");
    EXPECT_TRUE(has_resource(uif_id_get_component(who, "on"), attribute::set_on));
    // The entity is found under a name with another case too, and it is the same object, not a
    // copy.
    EXPECT_EQ(kovuif_resource_find_entity("Who"), who);
}

// A line's first words decide what it is.
TEST_F(ResourceFiles, ShortLinesAreComponentsToo) {
    uif_component *menu = read_entity("short", R"(Menu
Separator
Separator sep1
sep2 Separator
Open "Open..." O PushButton HelpText "Opens a volume"
file "&File" CascadeButton filemenu Sensitive 0
)");
    // A lone Separator keeps an empty name in a menu. With a second word after it, Separator
    // itself becomes the name and sep1 does not.
    EXPECT_THAT(names_of(menu), ElementsAre("", "Separator", "sep2", "Open", "file"));
    const auto children = children_of(menu);
    EXPECT_EQ(children[1]->class_id, component_class::separator);
    // Two words are a name and a label, and the class is then a push button. Only a Separator in
    // first place makes a separator, so sep2 becomes a button labelled "Separator".
    EXPECT_EQ(children[2]->class_id, component_class::push_button);
    EXPECT_EQ(text_of(children[2], attribute::label), L"Separator");
    // The single O between label and class is the mnemonic, and it is worked into the label as an
    // ampersand before that letter.
    EXPECT_EQ(text_of(children[3], attribute::label), L"&Open...");
    EXPECT_EQ(text_of(children[3], attribute::help_text), L"Opens a volume");
    // The word after the class CascadeButton needs no attribute name: it says which menu opens.
    EXPECT_EQ(text_of(children[4], attribute::reference_entity), L"filemenu");
    // An attribute given as 0 is still stored, which is not the same as leaving it out.
    EXPECT_TRUE(has_resource(children[4], attribute::sensitive));
}

// An unknown word alone still gives an entity, of class 0, but with an attribute after it there is
// none. Blank lines and comments before the first real line do not count.
TEST_F(ResourceFiles, TheFirstLineSaysWhatTheFileHolds) {
    const struct {
        const char *text;
        int class_id; // -1 when there is no entity
    } files[] = {
        {"\n  \n! nothing yet\nLabel\n", component_class::label},
        {"Label Title\n", -1},
        {"Layout SaveContents\n", component_class::layout},
        {"Popup OkButton Title \"Warning\"\n", component_class::popup},
        {"Popup Title \"Warning\"\n", -1}, // reads as three words, of which the third is a class
        {"Nonsense\n", 0},
        {"Nonsense Title x\n", -1},
        {"", -1},
        {"! only a comment", -1},
    };
    for (const auto &file : files) {
        const uif_component *entity = read_entity("first", file.text);
        // No entity and an entity of class 0 are different results, so null is mapped to -1 before
        // comparing.
        EXPECT_EQ(entity ? entity->class_id : -1, file.class_id) << file.text;
    }
}

TEST_F(ResourceFiles, MistakesAreReportedWithTheirLineAndTheRestWorks) {
    const struct {
        const char *line, *message;
    } mistakes[] = {
        {"a \"A\" NoSuchClass", "Invalid spec on line 2."},
        {"NoSuchClass", "Invalid class on line 2."},
        {"a \"A\" Layout", "No entity file name specified for component on line 2."},
        {"a \"A\" Label Titel \"x\"", "Invalid resource type specifier:Titel on line 2."},
        {"a \"A\" Label Title", "No value for resource on line 2."},
        {"a \"A\" Label Title \"x", "Missing quote on line 2"},
        {"a \"A\" List items \"One\"", "( One Two Three \"Four Five\" )"},
        {"a \"A\" List items One", "Invalid argument list for resource type on line 2."},
        {"a \"A\" List items ( One", "Missing ) (or \") on line 2"},
        {"a \"A\" InputTable DefaultCell 1 2", "There must be one comma"},
        {"a \"A\" InputTable CellNavigate", "Cannot specify \"CellNavigate\" in .res file"},
        {"Tile \"T\" PushButton", "Error: Reserved Component Name Tile, line 2"},
        {"a \"A\" Label \\\n Titel x", "Titel on line 3."}, // of the last physical line
        {"last \"\" Label", "Database reports error on line 3 : Resource name not unique.."},
        {"VMS x File other", "File type VMS on line 2 is not known."},
        {"SYSTEM x File", "No file path for file of type SYSTEM, on line 2."},
        {"a \"\" LayoutBegin", "There was no EndDefinition to end the inline layout definition which began on line 2."},
    };
    for (const auto &mistake : mistakes) {
        uif_component *entity =
            read_entity("mistakes", "Layout\n" + std::string(mistake.line) + "\nlast \"Last\" Label\n");
        EXPECT_THAT(reported, HasSubstr(mistake.message)) << mistake.line;
        // Shows that the parser picked itself up after the mistake, even after an open quote, an
        // open list or a layout without an end.
        EXPECT_TRUE(uif_id_get_component(entity, "last")) << mistake.line;
    }
}

TEST_F(ResourceFiles, AnyBytesEndInMessages) {
    std::string noise = "Popup OkButton\n";
    // A fixed start value gives the same bytes on every run, so a failure can be repeated.
    unsigned random = 1;
    // The unsigned product wraps around, which is well defined. The bytes are taken from bit 16
    // upwards because the lowest bits of such a generator repeat after a few steps.
    for (int i = 0; i < 100000; i++)
        noise += static_cast<char>((random = random * 1103515245 + 12345) >> 16);
    // The first line is good, so there must be an entity whatever the noise brings.
    EXPECT_TRUE(read_entity("noise", noise));
    EXPECT_TRUE(read_entity("longline", "Popup OkButton\n" + std::string(12000, 'x') + "\nlast \"\" Label\n"));
    // Only the messages of longline are left by now, and its overlong line is the second.
    EXPECT_THAT(reported, HasSubstr("Line too long: at line 2\n"));
    // The line after the overlong one is read as a line of its own and not as part of it.
    EXPECT_TRUE(uif_id_get_component(kovuif_resource_find_entity("longline"), "last"));
}

TEST_F(ResourceFiles, ALayoutOfItsOwnFileStandsInsideAnother) {
    // Has to be on disk before outer is read, since that is when the parser looks for it.
    write_file("fields.res", "Layout\nfield \"Field\" InputPanel\n");
    uif_component *outer = read_entity("outer", "Popup OkButton\nbox \"\" Layout fields\nafter \"A\" Nothing\n");
    // Found from the outer entity, so the components of the other file became part of its tree.
    EXPECT_TRUE(uif_id_get_component(outer, "field"));
    EXPECT_THAT(reported, HasSubstr("Invalid spec on line 3.")); // the line count is that of the outer file again
}

// Written before UTF-8, as were the application, which asks for the names, and those of its files.
TEST_F(ResourceFiles, LatinNamesKeepTheirBytesAndTextsTheirLetters) {
    // The names are written with single Latin-1 bytes. A hex escape takes in every hex digit that
    // follows, so a letter from a to f or a digit right after one would need the string split
    // there.
    write_file("ma\xDF.res", "Layout\nh\xF6he \"H\xF6he\" InputPanel\n");
    uif_component *form = read_entity("latin", "Popup OkButton\nk\xF6rper \"K\xF6rper\" Label\n"
                                               "all \"\" Layout ma\xDF PlaceToRightOf k\xF6rper\n"
                                               "list \"\" List itemList ( gr\xFCn \"Gr\xFCn\" )\n");
    EXPECT_THAT(reported, Not(HasSubstr("WARNING")));
    // The lookup uses the same bytes as the file, while the label of the same component is
    // compared with the Unicode letter.
    ASSERT_TRUE(uif_id_get_component(form, "k\xF6rper"));
    EXPECT_EQ(text_of(uif_id_get_component(form, "k\xF6rper"), attribute::label), L"K\u00F6rper");
    EXPECT_TRUE(uif_id_get_component(form, "h\xF6he"));
    const auto *items = resource_as<wchar_t **>(uif_id_get_component(form, "list"), attribute::item_list);
    ASSERT_EQ(xar_elements(items).size(), 2u);
    // The items of a list are texts, so even an unquoted one that looks like a name is converted.
    EXPECT_STREQ(items[0], L"gr\u00FCn");
}

TEST_F(ResourceFiles, FilesThatNameEachOtherEndInAnError) {
    // Closes the circle: here asks for there, which asks for here again.
    write_file("there.res", "Layout\nback \"\" Layout here\n");
    // One circle runs through the second file and one is direct, and the entity must exist in
    // spite of both.
    EXPECT_TRUE(read_entity("here", "Layout\naway \"\" Layout there\nself \"\" Layout here\nlast \"\" Label\n"));
    EXPECT_THAT(reported, HasSubstr("Database reports error on line 2 : Circular reference.."));
    EXPECT_THAT(reported, HasSubstr("Database reports error on line 3 : Circular reference.."));
}

// A LayoutDefinition only defines; the layout gets its place where a later line names it. The
// inner EndDefinition is in small letters, which must close the inner layout just as well.
TEST_F(ResourceFiles, LayoutsOfTheSameFileAreKnownWhereTheyAreDefined) {
    uif_component *entity = read_entity("local", R"(Popup OkButton
pair "" LayoutDefinition
left "L" LayoutBegin
deep "D" Label
enddefinition
EndDefinition
one "" Layout pair
)");
    // No message about another file: pair was taken from the definition and not looked for on
    // disk.
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing file local.res .\n");
    EXPECT_TRUE(uif_id_get_component(entity, "deep"));
    // The definition is known within its file only and does not become an entity that others could
    // find.
    EXPECT_FALSE(kovuif_resource_find_entity("pair"));
}

// Each component is completed by what its line leaves open: a place from above and one from the
// left.
TEST_F(ResourceFiles, ComponentsOfFormsStandBelowEachOtherUnlessTheyArePlaced) {
    uif_component *form = read_entity("form", R"(Layout
a "A" PushButton
b "B" PushButton PlaceToRightOf a
c "C" PushButton
d "D" PushButton PlaceBelow a AttachTopToForm
line "" Separator
)");
    // Below a and at the top of the form are both places from above, and d can have only one.
    EXPECT_THAT(reported, HasSubstr("file form.res: d has more than one top attachment"));
    EXPECT_THAT(ids_of(uif_id_get_component(form, "a")),
                ElementsAre(attribute::label, attribute::attach_top_to_form, attribute::attach_left_to_form));
    // Standing to the right of a settles the horizontal place only, so the parser adds the top of
    // the form.
    EXPECT_THAT(ids_of(uif_id_get_component(form, "b")),
                ElementsAre(attribute::label, attribute::place_to_right_of, attribute::attach_top_to_form));
    // With no place given, c goes below the component on the line before it, which is b and not a.
    EXPECT_EQ(text_of(uif_id_get_component(form, "c"), attribute::place_below), L"b");
    // The first attachment of d wins. The second is gone from the list, and item_count stands
    // where it was.
    EXPECT_THAT(
        ids_of(uif_id_get_component(form, "d")),
        ElementsAre(attribute::label, attribute::place_below, attribute::item_count, attribute::attach_left_to_form));
    // A separator is attached on both sides, so it runs across the whole form.
    EXPECT_THAT(ids_of(uif_id_get_component(form, "line")),
                ElementsAre(attribute::label, attribute::attach_left_to_form, attribute::attach_right_to_form,
                            attribute::place_below));
}

// Mixes references that hold with others that do not, across the border of a nested layout in both
// directions.
TEST_F(ResourceFiles, TellWhatComponentsMissThatStandBesideOthers) {
    read_entity("beside", R"(Popup OkButton
part "" LayoutBegin
inner "I" Label
outer "O" Label PlaceBelow last
EndDefinition
deep "D" Label PlaceToRightOf inner
line "" Separator PlaceBelow part
lost "L" Label PlaceToRightOf lime PlaceBelow line
early "E" Label PlaceAbove last
last "9" Label PlaceAbove ok
)");
    // Compared as a whole, so the silence about the rest counts too: deep may name inner inside
    // part, and last may name ok, which no line of the file defines. From inside part, however,
    // last is not found at all, whereas early, in the same form as last, is told that it comes
    // later.
    EXPECT_EQ(reported, "UIF MESSAGE: Parsing file beside.res .\n"
                        "UIF WARNING: file beside.res: outer is placed beside last, which does not exist\n"
                        "UIF WARNING: file beside.res: lost is placed beside lime, which does not exist\n"
                        "UIF WARNING: file beside.res: early is placed beside last, which comes later\n");
}

TEST_F(ResourceFiles, ComponentsWithoutANameHaveTheirPlaceInFormsToo) {
    uif_component *form = read_entity("nameless", "Layout\na \"A\" Label\nSeparator\nb \"B\" Label\nSeparator\n");
    const auto children = children_of(form);
    EXPECT_EQ(text_of(children[1], attribute::place_below), L"a");
    // The separator got a name although its line has none, as b needs one to be placed below it.
    EXPECT_EQ(text_of(children[2], attribute::place_below), to_wide(children[1]->name));
    // Two equal names would leave open which separator a component is placed below.
    EXPECT_STRNE(children[1]->name, children[3]->name);
}

// Whether the cancel button shows is an attribute of the popup. A popup that names no button shows
// it, unless it is blocking as in the second row.
TEST_F(ResourceFiles, PopupsGetTheirStandardButtons) {
    const struct {
        const char *text;
        bool is_cancel_shown;
        const wchar_t *ok_label;
    } popups[] = {
        {"Popup SaveContents\n", true, L"(none)"},
        {"Popup Blocking 2\n", false, L"(none)"},
        {"Popup OkButton\n", false, L"Ok"},
        {"Popup OkButton OkLabel Go\n", false, L"Go"},
        {"Popup CancelButton\nok \"Accept\" PushButton\n", true, L"Accept"},
    };
    for (const auto &expected : popups) {
        uif_component *popup = read_entity("buttons", expected.text);
        EXPECT_EQ(has_resource(popup, attribute::cancel_button), expected.is_cancel_shown) << expected.text;
        // The last popup has no OkButton but a component named ok, and its label becomes that of
        // the popup.
        EXPECT_EQ(text_of(popup, attribute::ok_label), expected.ok_label) << expected.text;
        const uif_component *cancel = uif_id_get_component(popup, "cancel");
        // The component exists in every case, also where the popup does not show it.
        ASSERT_TRUE(cancel) << expected.text;
        EXPECT_EQ(cancel->visibility, 0);
        EXPECT_EQ(text_of(cancel, attribute::label), L"Cancel");
    }
}

TEST_F(ResourceFiles, MenuBarsGetTheMenusWindowAndHelp) {
    // Window is put before Help and not at the end, so Help stays the last menu.
    EXPECT_THAT(
        names_of(read_entity("bar1", "MenuBar\nFile \"&File\" CascadeButton f\nHelp \"&Help\" CascadeButton h\n")),
        ElementsAre("File", "Window", "Help"));
    EXPECT_THAT(names_of(read_entity("bar2", "MenuBar NoWindow NoHelp\nFile \"&File\" CascadeButton f\n")),
                ElementsAre("File"));
    read_entity("bar3", "MenuBar NoHelp\nHelp \"&Help\" CascadeButton h\n");
    // NoHelp and a menu named Help contradict each other, and the parser says so.
    EXPECT_THAT(reported, HasSubstr("UIF *ERROR*: Help cascade defined for noCascade menubar"));
}

// The first entry has taken O, so the rows can test a clash, and small o counts as the same
// letter. A doubled ampersand is a literal one: "R&&D" with mnemonic d becomes "R&&&D", a literal
// ampersand followed by the marked D. Where a mnemonic is refused its mark disappears from the
// label; only in the last row does the in-line one stay, and the separate s is dropped.
TEST_F(ResourceFiles, EveryEntryOfAMenuNeedsAMnemonicOfItsOwn) {
    const struct {
        const char *line;
        const wchar_t *label;
        const char *message;
    } entries[] = {
        {"b \"&Close\" PushButton", L"&Close", ""},
        {"b \"Close\" s PushButton", L"Clo&se", ""},
        {"b \"Close\" C PushButton", L"&Close", ""},
        {"b \"R&&D && more\" d PushButton", L"R&&&D && more", ""},
        {"b \"Close\" PushButton", L"Close", "No mnemonic for component: b (must have mnemonic in menu)"},
        {"b \"Cl&ose\" PushButton", L"Close", "Mnemonic: o, for component: b, not unique in menu"},
        {"b \"&Cl&ose\" PushButton", L"Close", "Multiple in-line mnemonic for component: b"},
        {"b \"Close&.\" PushButton", L"Close.", "(must be letter or number)"},
        {"b \"Close\" x PushButton", L"Close", "Label: Close, does not contain mnemonic: x, for component: b"},
        {"b \"&Close\" s PushButton", L"&Close", "Mnemonic defined in-line and explicitly for component: b"},
    };
    for (const auto &entry : entries) {
        uif_component *menu =
            read_entity("mnemonics", "Menu\na \"&Open\" PushButton\n" + std::string(entry.line) + "\n");
        EXPECT_EQ(text_of(uif_id_get_component(menu, "b"), attribute::label), entry.label) << entry.line;
        // An empty expected message is found in any text, so for the good rows this line checks
        // nothing and the next one does the work.
        EXPECT_THAT(reported, HasSubstr(entry.message));
        // Both sides must agree: a row without a message allows nothing but the parsing line, and
        // a row with one must bring more than that.
        EXPECT_EQ(!*entry.message, reported == "UIF MESSAGE: Parsing file mnemonics.res .\n") << reported;
    }
}

TEST_F(ResourceFiles, ComponentsAreTracedBackToTheirLinesWhenAsked) {
    // Both switches are global and have to be on while the file is read, since the records are
    // made then. They are turned off right after it, so that later readings are not recorded.
    SetRecordTokenNumbers(1);
    SetRecordComponentLineNumbers(1);
    uif_component *form = read_entity("traced", "Layout\n\na \"A\" Label Title x HelpText y\n");
    SetRecordTokenNumbers(0);
    SetRecordComponentLineNumbers(0);
    const uif_line_record *record = GetComponentToken(uif_id_get_component(form, "a"));
    ASSERT_TRUE(record);
    // The blank line counts, so the number is that of the line in the file.
    EXPECT_EQ(record->line, 3);
    ASSERT_EQ(record->words.size(), 3u);
    // Words are counted from one over the whole line, which makes y the seventh. The record holds
    // three entries for the seven words, and the last belongs to the value of HelpText.
    EXPECT_EQ(record->words[2].number, 7);
    EXPECT_EQ(record->words[2].attribute, attribute::help_text);
    // The records outlive the switches, so they are freed here, after the last look at them.
    FreeTokenNumbers();
}
