#include "files/system/x_servers.h"

#include <string_view>

static const struct {
    std::string_view prefix; // of the vendor's name
    int type;
    const char *short_name;
} makers[] = {
    {"DECWINDOWS", server::dec, "dec"},
    {"Digital", server::dec, "dec"},
    {"Hewlett", server::hp, "hp"},
    {"International", server::ibm, "ibm"},
    {"Tektronix", server::tek, "tek"},
    {"MITSUBISHI", server::mitsubishi, "mitsubishi"},
    {"Apollo", server::apollo, "apollo"},
    {"X11/NeWS", server::sun, "sun"},
    {"Sun Microsystems, Inc.", server::sun, "sun"},
    {"NEC Corporation", server::nec, "nec"},
    {"Silicon Graphics", server::sgi, "sgi"},
    {"Data General Corporation", server::datageneral, "datageneral"},
    {"AGE", server::age, "age"},
    {"MIPS Computer", server::mips, "mips"},
    {"HITACHI", server::hitachi, "hitachi"},
};

int x_server_type_of(const char *vendor) {
    for (const auto &maker : makers) {
        if (std::string_view(vendor).starts_with(maker.prefix)) return maker.type;
    }
    return server::generic;
}

const char *x_short_name_of_server(int type) {
    for (const auto &maker : makers) {
        if (maker.type == type) return maker.short_name;
    }
    return nullptr;
}
