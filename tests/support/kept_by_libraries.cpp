// What the graphics driver and the web library keep until a program ends. The game gets no memory from these files
// itself, so what it loses still counts as a leak.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libgallium\nleak:libEGL_mesa\nleak:libcrypto\n";
}
