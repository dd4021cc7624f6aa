// Where in its file a component and each of its attributes is defined: a debugging aid, which is off unless it is
// switched on. The records stay until FreeTokenNumbers.
#pragma once
#include "uif/types.h"

#include <span>
#include <vector>

struct uif_word_record {
    int number; // of the attribute's value, counted in the line from 1
    int attribute;
};

struct uif_line_record {
    const uif_component *component;
    int line;
    std::vector<uif_word_record> words; // in the order of the line
};

int SetRecordTokenNumbers(int flag);
int GetRecordTokenNumbers();
int SetRecordComponentLineNumbers(int flag);

void RecordResourceTokenNums(const uif_component *component, std::span<const uif_word_record> words);
const uif_line_record *GetComponentToken(const uif_component *component); // null for none
void FreeTokenNumbers();
