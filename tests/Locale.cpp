#include <cstdlib>

// Part of each test program. The game takes its language from the locale, and asks for consent in European
// ones.
[[maybe_unused]] static const int Set = setenv("LC_ALL", "C.UTF-8", 1);
