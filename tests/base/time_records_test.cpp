/*
 * Converts calendar records between local time, GMT, seconds and text, and checks the results
 * against known moments. The fixture fixes the time zone before each test and removes the setting
 * afterwards, since TZ belongs to the whole process. Small helpers build records from ordinary
 * dates and turn them into text, so that cases can be read without the offsets of the fields. Two
 * tests also change settings of the library, a time offset and the run mode, and put them back
 * before they end.
 */
#include "base/time_records.h"

#include "base/diagnostics.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Central Europe, whose clocks change on the last Sundays of March and October.
class TimeRecords : public testing::Test {
protected:
    // The rules are spelled out in the POSIX form, so no zone files are needed. Its offsets count
    // westward, which makes CET-1 one hour ahead of GMT.
    void SetUp() override { set_zone("CET-1CEST,M3.5.0,M10.5.0/3"); }
    void TearDown() override {
        unsetenv("TZ");
        tzset();
    }
    static void set_zone(const char *zone) {
        // The C library takes up a changed TZ for certain only after tzset.
        setenv("TZ", zone, 1);
        tzset();
    }
};

// Months are stored from 0 and years from 1900, so March 2024 becomes 2 and 124. The final 1 marks
// the record as local.
ptime local(int year, int month, int day, int hours, int minutes) {
    return {0, minutes, hours, day, month - 1, year - 1900, 1};
}

std::string text_of(const ptime &time) {
    char text[80];
    std::snprintf(text, sizeof text, "%d-%02d-%02d %02d:%02d:%02d %s", time.year + 1900, time.month + 1, time.day,
                  time.hours, time.minutes, time.seconds, time.tm_is_local ? "local" : "GMT");
    return text;
}

std::tm date(int year, int month, int day) {
    std::tm tm = {};
    tm.tm_year = year - 1900;
    tm.tm_mon = month - 1;
    tm.tm_mday = day;
    return tm;
}

} // namespace

// The dates lie just behind the end of February: 2000 has a leap day, 2100 has none. A date before
// 1970 gives 0 and not a negative number.
TEST_F(TimeRecords, SecondsCountFromTheEpoch) {
    const struct {
        std::tm tm;
        std::int64_t seconds;
    } cases[] = {
        {date(1970, 1, 1), 0},
        {date(2000, 3, 1), 951868800},
        {date(2100, 3, 1), 4107542400},
        {date(1969, 12, 31), 0},
    };
    for (const auto &[tm, seconds] : cases)
        EXPECT_EQ(kovs_mktime_(&tm), seconds);
}

// The offset has to be that of the moment, not of the day: on 31 March 01:30 is one hour ahead of
// GMT, but 14:00 is two. The last case also carries the change back over midnight into the
// previous year.
TEST_F(TimeRecords, BothHalvesOfADayOfClockChangeConvertRightly) {
    const struct {
        ptime time;
        const char *gmt;
    } cases[] = {
        {local(2024, 3, 31, 1, 30), "2024-03-31 00:30:00 GMT"}, {local(2024, 3, 31, 14, 0), "2024-03-31 12:00:00 GMT"},
        {local(2024, 10, 27, 1, 0), "2024-10-26 23:00:00 GMT"}, {local(2024, 10, 27, 14, 0), "2024-10-27 13:00:00 GMT"},
        {local(2024, 1, 1, 0, 10), "2023-12-31 23:10:00 GMT"},
    };
    for (const auto &[time, gmt] : cases) {
        ptime converted, back;
        ASSERT_EQ(ptime_convert_to_gmt(&time, &converted), 1);
        EXPECT_EQ(text_of(converted), gmt);
        ASSERT_EQ(ptime_convert_to_local(&converted, &back), 1);
        EXPECT_EQ(text_of(back), text_of(time));
    }
}

// Steps by the hour from the start of 2024 (GMT) through its 366 days. This includes the October
// hour that local clocks show twice, where only the daylight flag in the record tells the two
// moments apart.
TEST_F(TimeRecords, EveryHourOfTheYearSurvivesTheWayThroughLocalTime) {
    for (std::int64_t seconds = 1704067200; seconds < 1704067200 + 366 * 86400; seconds += 3600) {
        std::tm tm = *std::localtime(&seconds);
        ASSERT_EQ(kovs_mktime(&tm), seconds);
        kov_tm compact;
        tm_to_kov_tm(&tm, &compact);
        ASSERT_EQ(kov_tm_seconds(&compact), seconds);
        ASSERT_EQ(kov_mktime(&compact), seconds);
    }
}

// A real conversion would make this 13:30 local. On 1 January 1970 the fields are kept and only
// the kind changes. An unknown kind, 3, gives 0.
TEST_F(TimeRecords, FirstDayOfAllIsCopied) {
    const ptime first = {0, 30, 12, 1, 0, 70, 0};
    ptime converted;
    EXPECT_EQ(ptime_convert(ptime_local, &first, &converted), 1);
    EXPECT_EQ(text_of(converted), "1970-01-01 12:30:00 local");
    EXPECT_EQ(ptime_convert(3, &first, &converted), 0);
}

// Noon local is 10:00 GMT in July, so equal moments have different fields and the records must be
// brought to one kind first.
TEST_F(TimeRecords, RecordsCompareAcrossKinds) {
    const ptime noon = local(2024, 7, 1, 12, 0), later = local(2024, 7, 1, 12, 1);
    ptime gmt;
    ptime_convert_to_gmt(&noon, &gmt);
    EXPECT_EQ(ptime_compare(&noon, &gmt), 0);
    EXPECT_EQ(ptime_compare(&later, &gmt), 1);
    EXPECT_EQ(ptime_compare(&gmt, &later), -1);
    EXPECT_EQ(ptime_diff(&later, &gmt), 60);
    // The earlier time has the larger minutes, so this fails if minutes are weighed before hours.
    const ptime quarter_to_ten = local(2024, 7, 1, 9, 45), half_past_ten = local(2024, 7, 1, 10, 30);
    EXPECT_LT(ptime_compare(&quarter_to_ten, &half_past_ten), 0);
    EXPECT_EQ(ptime_compare(&noon, nullptr), 0);
}

// The year is written as it is stored, counted from 1900 and without padding: 2024 appears as 124.
TEST_F(TimeRecords, CompactRecordsAreWrittenAndReadBack) {
    const struct {
        kov_tm record;
        const char *text;
    } cases[] = {
        {{9, 7, 14, 5, 2, 0, 95, 0}, "5-Mar-95 14:07:09"},
        {{0, 0, 0, 31, 11, 0, 124, 0}, "31-Dec-124 00:00:00"},
    };
    for (const auto &[record, text] : cases) {
        char buffer[40];
        kov_tm_to_string(&record, buffer);
        EXPECT_STREQ(buffer, text);
        kov_tm read;
        ASSERT_EQ(string_to_kov_tm(text, &read), 1);
        EXPECT_EQ(kov_tm_seconds(&read), kov_tm_seconds(&record));
    }
    // Text that cannot be read gives 0 and leaves the record as it was, which the day shows
    // afterwards.
    kov_tm untouched = cases[0].record;
    EXPECT_EQ(string_to_kov_tm("5-Xyz-95 14:07:09", &untouched), 0);
    EXPECT_EQ(string_to_kov_tm("5-Mar-95", &untouched), 0);
    EXPECT_EQ(untouched.day, 5);
}

TEST_F(TimeRecords, MonthsAreToldApartByTheirFirstLetters) {
    for (int month = 1; month <= 12; month++) {
        std::string name = get_month_str(month);
        EXPECT_EQ(get_month_int(name.data()), month);
    }
    // These are arrays and not literals because get_month_int turns the text into capitals in
    // place.
    char lower[] = "jun", empty[] = "", unknown[] = "Xyz";
    EXPECT_EQ(get_month_int(lower), 6);
    EXPECT_STREQ(lower, "JUN");
    EXPECT_EQ(get_month_int(empty), 0);
    EXPECT_EQ(get_month_int(unknown), 0);
    EXPECT_STREQ(get_month_str(13), "???");
}

// The second may change between two calls, so the expected text is made before and after the
// write, and either one will do.
TEST_F(TimeRecords, DateStringsShowTheCurrentTime) {
    const struct {
        wchar_t *(*write)(wchar_t *);
        const char *format;
    } cases[] = {{date_second_string, "%e-%b-%y %H:%M:%S"}, {date_second_string_short, "%y%m%d.%H%M%S"}};
    for (const auto &[write, format] : cases) {
        wchar_t written[40];
        char before[40], after[40];
        const auto expect = [&](char(&text)[40]) {
            const std::time_t now = std::time(nullptr);
            std::strftime(text, sizeof text, format, std::localtime(&now));
        };
        expect(before);
        write(written);
        expect(after);
        const std::string narrow(written, written + std::char_traits<wchar_t>::length(written));
        EXPECT_TRUE(narrow == before || narrow == after) << narrow;
    }
}

// The sign is that of TZ: zones west of Greenwich are positive, those east of it negative, so 5:30
// east gives -330.
TEST_F(TimeRecords, ZoneIsGivenInMinutesWest) {
    set_zone("EST5");
    EXPECT_EQ(kov_get_time_zone(), 300);
    set_zone("IST-5:30");
    EXPECT_EQ(kov_get_time_zone(), -330);
}

TEST_F(TimeRecords, CurrentTimeIsMovedByTheOffset) {
    ptime now, moved;
    ptime_current_gmt(&now);
    // The offset stays in force for later calls, hence the reset. The tolerance of 2 seconds
    // covers the time that passes between the two readings.
    ptime_set_offset(7200);
    ptime_current_local(&moved);
    ptime_set_offset(0);
    EXPECT_NEAR(ptime_diff(&moved, &now), 7200, 2);
}

TEST_F(TimeRecords, DelayUsesProcessorTimeUnlessTestsRunUnattended) {
    EXPECT_EQ(qel_delay(-1), -1);
    const std::clock_t start = std::clock();
    EXPECT_EQ(qel_delay(1), 0);
    EXPECT_GE(std::clock() - start, CLOCKS_PER_SEC * 8 / 100);
    set_run_mode(unattended_run);
    EXPECT_EQ(qel_delay(30), 0);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
    set_run_mode(0);
}
