// For the build that looks for leaks. A drawing driver that is unloaded at the end takes
// the names of its functions along, and what it never freed can then no longer be told
// from a leak of ours. So nothing is unloaded.
extern "C" __attribute__((visibility("default"))) int dlclose(void*) noexcept
{
    return 0;
}
