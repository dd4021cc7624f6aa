// For programs that don't look for lost blocks themselves: the sanitizer would look when the containers that hold them
// are gone.
extern "C" const char *__asan_default_options() {
    return "detect_leaks=0";
}
