/*
 * Splits a text at blanks and rewrites it word by word, either by raising the last letter or by
 * moving the leading consonants to the end. The only state is the letter that follows words with a
 * leading vowel; set_pig_vowel changes it for later calls.
 */
#include "files/messages/pig_latin.h"

#include "base/narrow_strings.h"
#include "base/text_conversions.h"

#include <algorithm>
#include <iterator>

namespace {

wchar_t vowel_letter = L'm'; // follows words that begin with a vowel

constexpr std::wstring_view vowels = L"AEIOUaeiou";

bool is_lower(wchar_t ch) {
    return ch >= L'a' && ch <= L'z';
}
bool is_upper(wchar_t ch) {
    return ch >= L'A' && ch <= L'Z';
}
bool is_letter(wchar_t ch) {
    return is_lower(ch) || is_upper(ch);
}
bool is_punctuation(wchar_t ch) {
    return ch > L' ' && ch < 0x7F && !is_letter(ch) && !(ch >= L'0' && ch <= L'9');
}

// "file" becomes "filE". A placeholder would become another one.
std::wstring marked(std::wstring word) {
    if (word.find(L'%') != word.npos) return word;
    std::ranges::transform(word, word.begin(), lowercase);
    // Searched from the end, so a mark behind the word is passed over: "file." becomes "filE.".
    const auto last = std::find_if(word.rbegin(), word.rend(), is_letter);
    if (last != word.rend()) *last = uppercase(*last);
    return word;
}

// Of letters only.
std::wstring in_pig_latin(std::wstring word) {
    const bool is_shouted = std::ranges::none_of(word, is_lower);
    // Without a vowel this is the whole length, and the rotation changes nothing: "try" becomes
    // "tryay".
    const std::size_t vowel = std::min(word.find_first_of(vowels), word.size());
    if (vowel == 0) {
        word += is_shouted ? uppercase(vowel_letter) : vowel_letter;
    } else if (vowel < word.size() && is_upper(word[0]) && is_lower(word[vowel])) {
        // The capital moves to the letter that will come first: "File" becomes "fIle", then
        // "Ilefay".
        word[0] = lowercase(word[0]);
        word[vowel] = uppercase(word[vowel]);
    }
    std::ranges::rotate(word, word.begin() + vowel);
    return word + (is_shouted ? L"AY" : L"ay");
}

// Words of anything but letters, with one punctuation mark behind them, stay as they are.
std::wstring altered(const std::wstring &word) {
    // "file," becomes "ilefay,", but "don't" and "%0d" stay.
    const std::size_t letters = std::ranges::find_if_not(word, is_letter) - word.begin();
    const bool has_mark = letters + 1 == word.size() && is_punctuation(word.back());
    if (letters == 0 || (letters < word.size() && !has_mark)) return word;
    return in_pig_latin(word.substr(0, letters)) + word.substr(letters);
}

} // namespace

int ws_to_piglatin_ws(wide_destination out, const wchar_t *text, int mark_mode) {
    constexpr std::wstring_view yes[] = {L"yes", L"YES", L"QEL ANSWER YES"}, no[] = {L"no", L"NO", L"QEL ANSWER NO"};
    std::wstring result;
    std::wstring_view rest(text);
    // An answer gets no blank behind it, since the emptied rest skips the loop.
    if (std::ranges::find(yes, rest) != std::end(yes)) rest = {}, result = L"YES";
    if (std::ranges::find(no, rest) != std::end(no)) rest = {}, result = L"NO";
    while (!rest.empty()) {
        const std::wstring word(rest.substr(0, rest.find(L' ')));
        // The last word has no blank behind it to remove.
        rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        if (!word.empty()) result += (mark_mode ? marked(word) : altered(word)) + L' ';
    }
    cut_text(out, result);
    return 1;
}

int set_pig_vowel(int ch) {
    // Capitals are accepted too, and a refused letter leaves the old one in force.
    const int letter = lowercase(ch);
    if (letter != 'h' && letter != 'm' && letter != 'w') return 26;
    vowel_letter = letter;
    return 0;
}
