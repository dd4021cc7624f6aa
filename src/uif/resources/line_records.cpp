/*
 * Maps each component to the line and the attribute words of its definition, which can be looked
 * up by the component's pointer until FreeTokenNumbers empties the map.
 */
#include "uif/resources/line_records.h"

#include "uif/text_files.h"

#include <algorithm>
#include <unordered_map>

namespace {

struct {
    int records_words, records_lines;
    std::unordered_map<const uif_component *, uif_line_record> records;
} state;

uif_line_record &record_of(const uif_component *component) {
    return state.records.try_emplace(component, uif_line_record{component, 0, {}}).first->second;
}

} // namespace

int SetRecordTokenNumbers(int flag) {
    return state.records_words = flag;
}
int GetRecordTokenNumbers() {
    return state.records_words;
}
int SetRecordComponentLineNumbers(int flag) {
    return state.records_lines = flag;
}

void RecordComponentLineNum(const uif_component *component, int line) {
    if (state.records_lines) record_of(component).line = line;
}

// Replaces the words of an earlier call; those with equal numbers keep the order they came in.
void RecordResourceTokenNums(const uif_component *component, std::span<const uif_word_record> words) {
    if (words.empty()) return;
    std::vector<uif_word_record> &sorted = record_of(component).words;
    sorted.assign(words.begin(), words.end());
    std::ranges::stable_sort(sorted, {}, &uif_word_record::number);
}

// The pointer stays good while other records are added, until FreeTokenNumbers.
const uif_line_record *GetComponentToken(const uif_component *component) {
    const auto found = state.records.find(component);
    return found == state.records.end() ? nullptr : &found->second;
}

void FreeTokenNumbers() {
    state.records.clear();
}
