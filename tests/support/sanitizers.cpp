// How the sanitizers behave in every test program.

extern "C" const char* __ubsan_default_options() {
    return "print_stacktrace=1";
}
