// Single characters between the codes that Japanese text comes in: the process code of wide strings, the packed
// 16-bit form of EUC, JIS X 0208, Shift-JIS and JIS as four hexadecimal digits.
#pragma once

int euc_wc2mb(char *buf, unsigned code16);                      // returns the bytes written
int euc_mb2wc(unsigned short *out, const char *bytes, int len); // returns the bytes used, 0 when they are too few

int wc32towc16(wchar_t *c);
int wc16towc32(wchar_t *c);

unsigned wc_jis2euc(unsigned code);
unsigned wc_euc2jis(unsigned code);
void jis2sjis(unsigned char *b1, unsigned char *b2);
void sjis2jis(unsigned char *s1, unsigned char *s2);

// Only in Japanese; 0 otherwise, and when the text holds no two bytes.
int hexjistowc(wchar_t *c, const char *text);
int wctohexjis(char *buf, const wchar_t *c);

int set_japanese_for_wchar_conv(int flag);
int get_japanese_for_wchar_conv();
