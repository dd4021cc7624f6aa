// Reversed channels: what is to be known about partners that can't receive calls. How they are reached nevertheless
// stands in rpc_prodding.h.
#pragma once
#include "base/text_destination.h"

// The setters return the old value.
int set_reversed_flag(int channel, int is_reversed);
int are_we_reversed(int channel);
int set_need_prodding(int channel, int is_needed);
int need_prodding(int channel);

// The text is "host:port:second host:second port".
int set_reverse_mode_rpc(int channel, const char *text);
int get_reverse_mode_params(int channel, wide_destination host, int *port, wide_destination second_host);

int real_get_prod_port_info(int channel, narrow_destination host, int *port);
int set_prod_port_info(int channel, const char *host, int port);
