// Where the tests find the sources and the program. The build writes the values, so that no test file depends on its folder.
#pragma once

extern const char* const KORVEX_QUELLE;
extern const char* const KORVEX_PROGRAMM;
extern const char* const KORVEX_TEILE;  // what tests/geometry/teile.py makes
