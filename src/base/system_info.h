// Facts and switches of the running program that many subsystems read.
#pragma once

constexpr int platform_sun4_solaris = 19; // also names a directory level of installed trees
int get_platform();
const char *platform_name_by_id(int id); // "" when unknown

const char *kov_get_datecode();
const char *get_version_only_();
const char *get_version_namenum_();
const char *get_internal_version();

int set_appl_info(int id, int stamp_id, const char *title);
int product_id();
int product_stamp_id();
const char *product_title();

// Where input comes from.
namespace input_modes {
constexpr int interactive = 0;
constexpr int trail = 1; // or a training file
constexpr int standard_input = 2;
constexpr int buffered = 4;
} // namespace input_modes
int set_input_mode(int mode);
int get_input_mode();

// The version of the trail that is being read; 0 without one.
int trl_set_input_version(int version);
int trl_input_version();
int trl_vers_is_less(int version); // 0 without a trail
int vers_ge_lt(int low, int high, int version);
int trl_vers_ge_lt(int low, int high);

// Hooks; without one, the calls answer 1.
using nlo_hook = int (*)(int, int);
using dcm_hook = int (*)(int);
nlo_hook set_nlo_hook(nlo_hook function);
nlo_hook get_nlo_hook();
int call_nlo_hook(int x, int a);
dcm_hook set_dcm_hook(dcm_hook function);
dcm_hook get_dcm_hook();
int call_dcm_hook();

int set_view_only_mode();
int get_view_only_mode();
int set_view_only_order_check(int value);

int qel_breakpoint(int value); // a fixed place for a debugger's breakpoint
