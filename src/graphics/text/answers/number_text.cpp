#include "graphics/text/answers/number_text.h"

#include "base/formatter.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int unknown = -1;
struct {
    int before = unknown, behind = unknown;
} digits;

bool is_digit(wchar_t character) {
    return character >= L'0' && character <= L'9';
}
const wchar_t *skip_digits(const wchar_t *text) {
    while (is_digit(*text))
        text++;
    return text;
}

void take(int *out, int count) {
    if (out && count != unknown) *out = count;
}

double print_and_read(const char *format, int decimals, double value) {
    char text[400];
    std::snprintf(text, sizeof text, format, decimals, value);
    return std::strtod(text, nullptr);
}

} // namespace

int string_is_integer(const wchar_t *text) {
    if (*text == L'+' || *text == L'-') text++;
    return is_digit(*text) && !*skip_digits(text);
}

int *msg_digits(int *before, int *behind) {
    take(before, digits.before);
    take(behind, digits.behind);
    forget_digits();
    return before;
}

// A sign counts like a point: "-12" has no digits before it and two behind.
void count_digits(const wchar_t *number) {
    const wchar_t *const end = skip_digits(number);
    digits.before = static_cast<int>(end - number);
    digits.behind = *end ? static_cast<int>(skip_digits(end + 1) - (end + 1)) : unknown;
}

void forget_digits() {
    digits = {};
}

double get_rounding_epsilon(double value, int places) {
    double epsilon = 1e-7;
    if (places > 0) epsilon = std::pow(10, -places);
    if (places < 0) epsilon = std::pow(10, std::trunc(std::log10(std::fabs(value))) + places);
    return std::copysign(epsilon, value);
}

double roundoff(double value, int decimals) {
    return print_and_read("%.*f", std::clamp(decimals, 0, 50), value + get_rounding_epsilon(value, decimals + 2));
}

double roundsig(double value, int places) {
    return print_and_read("%.*e", std::clamp(places - 1, 1, 50), value);
}
