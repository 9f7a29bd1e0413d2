#include "analysis/physik.h"

namespace korvex {

namespace {

constexpr const Physik* alle[] = {&strukturphysik, &waermephysik};

}  // namespace

constinit const std::span<const Physik* const> physiken = alle;

}  // namespace korvex
