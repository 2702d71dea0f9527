// Linked into the sanitizer builds of every program that opens a window.
extern "C" {

// The graphics driver stays loaded: once it is gone, what its globals held would look leaked.
int dlclose(void*) { return 0; }

// SDL asks the desktop's message bus about the screen saver, and that library loses a buffer when there is no bus.
const char* __lsan_default_suppressions() { return "leak:libdbus-1.so\n"; }
const char* __lsan_default_options() { return "print_suppressions=0"; }

// The software driver orders its threads by atomics that are not instrumented.
const char* __tsan_default_suppressions() { return "race:swrast_dri.so\nmutex:swrast_dri.so\n"; }
}
