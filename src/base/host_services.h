// The few calls on the host that the core itself needs.
#pragma once

int get_hostname(char *buffer, int size); // 1 on success
int kov_putenv(char *entry);              // the environment keeps the pointer: entry must stay
int kov_getpid();

// Turns the separators of a path, in place: to "/" for the kind unix_paths, to "\" for dos_paths.
enum path_kind { unix_paths = 3, dos_paths = 4 };
char *vzu_path_to_os(char *path, int kind);
