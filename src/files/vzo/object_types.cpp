/*
 * Looks up file extensions by object type, and types by extension, in one constant table. The
 * searches go through first_row, which takes the first match, so the order of the rows decides
 * between types that share an extension. The narrow and wide lookups differ only in the
 * comparison. Text that is built here stays in static storage, which the next call overwrites.
 */
#include "files/vzo/object_types.h"

#include "base/text_codec.h"
#include "base/wide_strings.h"

#include <iterator>
#include <string>

namespace {

// Types 11, 7 and 16 all lead to "SEC", but "SEC" leads back to 11, the first of them. Likewise
// "INT" gives 124 and not 20. A new row for an extension that is already here belongs behind the
// present one, or the extension would change its type. The end mark must stay last.
constexpr obj_ext_row obj_ext_tbl[] = {
    {2, 2, 1, "PRT"},     {1, 4, 2, "ASM"},     {4, 5, 3, "DRW"},     {19, 6, 7, "LAY"},    {11, 8, 0, "SEC"},
    {7, 8, 0, "SEC"},     {16, 8, 0, "SEC"},    {33, 9, 3, "FRM"},    {124, -1, -1, "INT"}, {20, 7, -1, "INT"},
    {70, 7, -1, "PRJ"},   {37, 10, 9, "MFG"},   {27, 16, -1, "GPH"},  {160, -1, -1, "DSM"}, {45, 10, -1, "SYM"},
    {46, -1, -1, "ECO"},  {47, -1, -1, "TOL"},  {48, -1, -1, "MAC"},  {78, -1, 9, "CDB"},   {81, -1, 1, "BND"},
    {98, -1, -1, "RPT"},  {105, 11, 3, "REP"},  {99, -1, -1, "XCH"},  {161, -1, -1, "DXH"}, {111, 12, -1, "LGH"},
    {112, -1, -1, "WFL"}, {113, -1, -1, "SUB"}, {132, -1, -1, "IXF"}, {116, 13, 11, "MRK"}, {119, -1, -1, "SCL"},
    {121, 14, 3, "DGM"},  {122, 15, 3, "DFT"},  {107, -1, -1, "MAT"}, {125, -1, -1, "SPL"}, {128, -1, -1, "TBL"},
    {162, -1, -1, "DTB"}, {129, -1, -1, "PIC"}, {130, -1, -1, "NCK"}, {134, -1, -1, "IGS"}, {135, -1, -1, "SET"},
    {136, -1, -1, "VDA"}, {137, -1, -1, "DXF"}, {142, -1, -1, "IDX"}, {148, -1, -1, "IMG"}, {96, -1, -1, "CBL"},
    {95, -1, -1, "CON"},  {154, -1, -1, "PTB"}, {157, -1, -1, "PCF"}, {170, -1, -1, "STK"}, {-5, -1, -1, "DIR"},
    {-7, -1, -1, "TPM"},  {198, -1, -1, "STF"}, {202, -1, -1, "CDM"}, {191, -1, -1, "PPR"}, {190, -1, -1, "SIT"},
    {192, -1, -1, "MDB"}, {199, -1, -1, "KOV"}, {235, -1, -1, "BSL"}, {236, -1, -1, "OLD"}, {237, -1, -1, "NEW"},
    {238, -1, -1, "DIF"}, {255, -1, -1, "TTB"}, {301, -1, -1, "CDD"}, {302, -1, -1, "LSL"}, {303, -1, -1, "IPF"},
    {322, -1, -1, "FEI"}, {323, -1, -1, "FES"}, {324, -1, -1, "FMR"}, {325, -1, -1, "SYN"}, {328, -1, -1, "NCL"},
    {183, -1, -1, "DTL"}, {341, -1, -1, "SNP"}, {343, -1, -1, "STB"}, {348, -1, -1, "MVC"}, {370, -1, -1, "ROD"},
    {371, -1, -1, "WPR"}, {374, -1, -1, "TPH"}, {373, -1, -1, "HRN"}, {375, -1, -1, "PTY"}, {10017, 2, 1, "XPR"},
    {10016, 4, 2, "XAS"}, {309, -1, -1, "XRP"}, {412, -1, -1, "FMD"}, {-1, -1, -1, ""},
};

template <class Matches> const obj_ext_row *first_row(Matches matches) {
    for (const obj_ext_row &row : obj_ext_tbl)
        if (matches(row)) return &row;
    return nullptr;
}

int type_of(const obj_ext_row *row) {
    return row ? row->type : -2;
}

} // namespace

const obj_ext_row *get_obj_ext_tbl_ptr(int *count) {
    // The number includes the end mark, so the last real row is at count - 2.
    if (count) *count = std::size(obj_ext_tbl);
    return obj_ext_tbl;
}

int extension_to_type(const char *extension) {
    // A null extension matches no row and gives -2. An empty one matches the end mark and gives
    // -1.
    return type_of(first_row([=](auto &row) { return extension && u_strcmp(extension, row.extension) == 0; }));
}

int ext_to_type(const wchar_t *extension) {
    return type_of(first_row([=](auto &row) { return extension && wu_strcmp_s(extension, row.extension) == 0; }));
}

bool is_obj_extension(const wchar_t *extension) {
    const int type = ext_to_type(extension);
    // These are the results for the end mark and for an unknown extension. A test for negative
    // types would not do, as "DIR" has -5 and "TPM" has -7.
    return type != -1 && type != -2;
}

const char *type_to_extension(int type) {
    const obj_ext_row *row = first_row([=](auto &row) { return row.type == type; });
    return row ? row->extension : "";
}

const wchar_t *object_extension(int type) {
    // Room for three letters and the terminator; a longer extension in the table would need more.
    static wchar_t extension[4];
    return strtows(extension, type_to_extension(type));
}

const char *get_object_extension_filter(const int *types, int count) {
    static std::string filter;
    // The "*" at the end leaves room for a version such as ".3".
    if (count == 1) return (filter = std::string("*.") + type_to_extension(types[0]) + "*").c_str();
    filter = "*{";
    for (int k = 0; k < count; k++)
        filter += std::string(k ? ",." : ".") + type_to_extension(types[k]);
    return (filter += "}*").c_str();
}
