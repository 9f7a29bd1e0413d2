// Layers that have become too stiff beside finer ones.
//
//   o---o---o---o---o    The upper layer was refined. Its nodes hang on straight lines between the corners of the lower one,
//   o-x-o-x-o-x-o-x-o    whose elements bend between them: now they can't. Where they are as high as they are long this hardly
//   |   |   |   |   |    matters.
//   o---o---o---o---o
#pragma once

namespace korvex {

// Sides of flat linear hexahedra on which finer elements hang (mesh/netzrand.h).
int versteifte_seiten();

}  // namespace korvex
