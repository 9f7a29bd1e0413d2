/*
 * Fixes the order, structure, flow, heat, in which loops over physiken run.
 */
#include "analysis/physik.h"

namespace korvex {

namespace {

constexpr const Physik* alle[] = {&strukturphysik, &stroemungsphysik, &waermephysik};

}  // namespace

constinit const std::span<const Physik* const> physiken = alle;

}  // namespace korvex
