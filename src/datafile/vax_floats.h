// Floats of files that come from a VAX: D_floating and F_floating, in the order of bytes that the VAX stores, against
// IEEE values in big-endian order. Both places may be the same.
#pragma once

void vax_to_ieee(const unsigned char *vax, unsigned char *ieee); // 8 bytes
void ieee_to_vax(const unsigned char *ieee, unsigned char *vax);
void f_vax_to_ieee(const unsigned char *vax, unsigned char *ieee); // 4 bytes
void f_ieee_to_vax(const unsigned char *ieee, unsigned char *vax);
