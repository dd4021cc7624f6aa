// Says whether two text files agree but for small differences in their numbers: see base/text_file_compare.h.
#include "base/text_file_compare.h"

#include <cstdio>
#include <cstdlib>
#include <limits>
#include <unistd.h>

static constexpr char usage[] = "Usage: compare_text_files [-sbm] [-a TOLERANCE] [-r TOLERANCE] FILE1 FILE2\n"
                                "Compares two text files word by word, and numbers by their values.\n"
                                "  -s  search: a line may agree with any line of the other file\n"
                                "  -b  the blanks between words count\n"
                                "  -m  integers and reals may agree with each other\n"
                                "  -a  the absolute difference below which numbers agree (0: they must be equal)\n"
                                "  -r  the largest difference relative to the larger number (any)\n"
                                "The differences are added to dbgfile.dat. The exit status is 0 when the files agree, "
                                "1 when they differ, 2 when the\n"
                                "command is wrong, and 9 when a file can't be read.\n";

// What the options ask for. As it starts, the infinite relative bound excludes nothing, and the
// absolute one of 0 decides.
struct comparison {
    bool search = false, blanks = false, mixed = false;
    double absolute = 0, relative = std::numeric_limits<double>::infinity();
};

static bool read_tolerance(const char *text, double &tolerance) {
    char *end;
    tolerance = std::strtod(text, &end);
    // The whole text must be a number: end stays at text when there is none, and "0.1x" leaves end
    // at the x. The last comparison refuses negative numbers and NaN, but lets infinity pass.
    return end != text && !*end && tolerance >= 0;
}

static bool read_options(int argc, char **argv, comparison &wanted) {
    // The colons make getopt put the word after -a or -r into optarg. An unknown option or a
    // missing tolerance comes back as '?' and ends in the default case.
    for (int option; (option = getopt(argc, argv, "sbma:r:")) != -1;) {
        switch (option) {
        case 's':
            wanted.search = true;
            break;
        case 'b':
            wanted.blanks = true;
            break;
        case 'm':
            wanted.mixed = true;
            break;
        case 'a':
            if (!read_tolerance(optarg, wanted.absolute)) return false;
            break;
        case 'r':
            if (!read_tolerance(optarg, wanted.relative)) return false;
            break;
        default:
            return false;
        }
    }
    // getopt leaves optind at the first word that is no option; main takes the two files from
    // there.
    return argc - optind == 2;
}

int main(int argc, char **argv) {
    comparison wanted;
    if (!read_options(argc, argv, wanted)) {
        std::fputs(usage, stderr);
        return 2;
    }
    // Both functions take the same arguments, so the choice is made once. What they return becomes
    // the exit status.
    const auto compare = wanted.search ? dbg_comp_two_files_search : dbg_comp_two_files;
    return compare(argv[optind], argv[optind + 1], wanted.blanks, wanted.mixed, wanted.absolute, wanted.relative);
}
