// Dates and times: the portable record, conversions between GMT and local time, and the texts for file stamps.
#pragma once
#include <cstdint>
#include <ctime>
#include <sys/time.h>

struct ptime {
    std::int32_t seconds, minutes, hours;
    std::int32_t day;         // 1 to 31
    std::int32_t month;       // 0 to 11
    std::int32_t year;        // since 1900
    std::int32_t tm_is_local; // 0 GMT, 1 local time
};

enum ptime_kind { ptime_local = 1, ptime_gmt = 2 };

// The current time, moved by the offset. A static record when out is null.
ptime *ptime_current_gmt(ptime *out);
ptime *ptime_current_local(ptime *out);
int ptime_set_offset(int seconds);
ptime *kovr_gmtime(ptime *out, std::int64_t seconds);

int ptime_copy(const ptime *src, ptime *dst);
int ptime_convert(int kind, const ptime *src, ptime *dst); // 1 on success
int ptime_convert_to_local(const ptime *src, ptime *dst);
int ptime_convert_to_gmt(const ptime *src, ptime *dst);
int ptime_compare(const ptime *a, const ptime *b);
std::int64_t ptime_diff(const ptime *a, const ptime *b); // seconds of a minus those of b

// Seconds since 1970 of a broken-down time taken as GMT or as local time.
std::int64_t kovs_mktime_(const std::tm *tm);
std::int64_t kovs_timegm(std::tm *tm);
std::int64_t kovs_mktime(std::tm *tm);
std::tm *kovs_gmtime(const std::int64_t *seconds);
std::int64_t kovs_difftime(std::int64_t a, std::int64_t b);
std::int64_t set_isdst(std::tm *tm, int local);
int tm_is_leap_year(int year);
int tm_get_yday(int year, int month, int day); // 0 for 1 January; months count from 0

// The compact record and its text, as in "5-Mar-95 14:07:09".
struct kov_tm {
    std::int8_t seconds, minutes, hours, day, month, is_dst;
    std::int16_t year; // since 1900
    std::int16_t zone; // minutes west of Greenwich, 9999 when not set
};
int tm_get_local_tm(kov_tm *out, std::int64_t *pseconds);
int tm_to_kov_tm(const std::tm *tm, kov_tm *out);
int kov_tm_to_tm(const kov_tm *kt, std::tm *tm);
std::int64_t kov_mktime(const kov_tm *kt);
int tm_get_real_time(const kov_tm *src, int spare, kov_tm *dst);
std::int64_t kov_tm_seconds(const kov_tm *kt);
int kov_tm_to_string(const kov_tm *kt, char *buffer); // at most 40 bytes
int string_to_kov_tm(const char *text, kov_tm *kt);   // 1 when text is such a date

wchar_t *date_second_string(wchar_t *wbuf);       //  5-Mar-95 14:07:09
wchar_t *date_second_string_short(wchar_t *wbuf); // 950305.140709
int get_month_int(char *name);                    // 1 to 12, 0 when unknown; the name ends in capitals
const char *get_month_str(int n);

int qel_delay(int tenths); // busy waiting, at most 3 seconds
int qel_sleep(int n);      // does not wait
int kov_gettimeofday(timeval *tv, void *tz);
int kov_get_random_num();
int kov_get_time_zone(); // minutes west of Greenwich at present
