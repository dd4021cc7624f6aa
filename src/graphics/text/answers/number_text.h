// Numbers as users type them, and rounding to what they have typed.
#pragma once

int string_is_integer(const wchar_t *text); // digits behind an optional sign

// The digits before and behind the point of the last number that was typed. Only what is known is stored, and known
// only once; addresses may be null. Answers the first one.
int *msg_digits(int *before, int *behind);
void count_digits(const wchar_t *number);
void forget_digits();

double get_rounding_epsilon(double value, int digits);
double roundoff(double value, int decimals);
double roundsig(double value, int digits); // significant ones, at least two
