// For the build that looks for leaks: unloading a graphics driver at exit takes its symbols with it, and what
// the driver never freed then looks like a leak of the game. So nothing is unloaded.
extern "C" __attribute__((visibility("default"))) int dlclose(void*) noexcept
{
    return 0;
}
