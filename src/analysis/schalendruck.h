// One pressure on shells that don't all face the same way pushes some of them the other way.
#pragma once

namespace korvex {

void gegenlaeufigen_druck_melden();

}  // namespace korvex
