// Takes away tetrahedra that no bent surface can bear: two of their sides lie on it, and are one plane once they bend as it does.
//
//         ___c___                   ___c___
//       /   / \   \               /    |    \            seen from outside: the edges a-c, c-b, b-d and d-a stay, and the
//      a---/---\---b      ->     a     |     b           elements below take the place of the tetrahedron
//       \_ \   / _/               \_   |   _/
//           \d/                       \d/
//
// Such a one shows several times the right stress in the middle of a-b.
#pragma once

namespace korvex {

void flache_randtetraeder_abtragen();  // of the work store, once it is filled

}  // namespace korvex
