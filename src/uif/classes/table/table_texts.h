// The texts of columns, headers and row labels that are marked as file names: the user sees them as the system writes
// them, the application gives and gets the portable form. Other texts stay as they are.
#pragma once
#include "uif/class_operations.h"

#include <deque>
#include <string>
#include <vector>

// The numbers are those that are marked; number and numbers count from 1. Valid until the next call.
const wchar_t *table_text(const std::vector<int> &marked, int number, const wchar_t *text, int direction);

// Texts for the widget: the application's own, or copies where they had to be converted.
class table_texts {
public:
    explicit table_texts(std::size_t count) { texts.reserve(count); }
    void add(const std::vector<int> &marked, int number, const wchar_t *text);

    const wchar_t *const *data() const { return texts.data(); }
    int count() const { return static_cast<int>(texts.size()); }

private:
    std::vector<const wchar_t *> texts;
    std::deque<std::wstring> copies;
};
