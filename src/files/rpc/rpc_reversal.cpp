#include "files/rpc/rpc_reversal.h"

#include "base/text_conversions.h"
#include "files/rpc/rpc_channels.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <utility>

namespace {

int set_flag(int channel, int rpc_channel::*flag, int value) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    return entry ? std::exchange(entry->*flag, value) : 0;
}
int get_flag(int channel, int rpc_channel::*flag) {
    const rpc_channel *entry = get_rpc_table_entry(channel);
    return entry ? entry->*flag : 0;
}

// The next field of a text that colons join.
std::string_view take_field(std::string_view *text) {
    const std::string_view field = text->substr(0, text->find(':'));
    text->remove_prefix(std::min(field.size() + 1, text->size()));
    return field;
}
int take_number(std::string_view *text) {
    const std::string_view field = take_field(text);
    int number = 0;
    std::from_chars(field.data(), field.data() + field.size(), number);
    return number;
}

} // namespace

int set_reversed_flag(int channel, int is_reversed) {
    return set_flag(channel, &rpc_channel::is_reversed, is_reversed);
}
int are_we_reversed(int channel) {
    return get_flag(channel, &rpc_channel::is_reversed);
}
int set_need_prodding(int channel, int is_needed) {
    return set_flag(channel, &rpc_channel::needs_prodding, is_needed);
}
int need_prodding(int channel) {
    return get_flag(channel, &rpc_channel::needs_prodding);
}

int set_reverse_mode_rpc(int channel, const char *text) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    std::string_view rest = text;
    const std::string_view host = take_field(&rest);
    const int port = take_number(&rest);
    const std::string_view second_host = take_field(&rest);
    const int second_port = take_number(&rest);
    if (!store_text<char>(entry->reverse_link.host, host) || !store_text<char>(entry->hey_listen_link.host, host) ||
        !store_text<char>(entry->reverse_host, second_host))
        return 0;
    entry->reverse_link.port = port;
    entry->hey_listen_link.port = second_port;
    entry->is_reversed = 1;
    return 1;
}

int get_reverse_mode_params(int channel, wide_destination host, int *port, wide_destination second_host) {
    const rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    *port = entry->reverse_link.port;
    return store_wide(host, entry->reverse_link.host) && store_wide(second_host, entry->reverse_host);
}

int real_get_prod_port_info(int channel, narrow_destination host, int *port) {
    const rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    *port = entry->prod_link.port;
    return store_text(host, entry->prod_link.host);
}

int set_prod_port_info(int channel, const char *host, int port) {
    rpc_channel *entry = get_rpc_table_entry(channel);
    if (!entry) return 0;
    entry->prod_link.port = port;
    return store_text<char>(entry->prod_link.host, host);
}
