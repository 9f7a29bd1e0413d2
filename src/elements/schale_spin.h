// Torque about the normal of a shell: masts, bolts and columns on plates.
//
//        |/ M         A shell does not resist the spin of its nodes about its normal, and nothing asks for it but at nodes in
//     ___o___         whose rotations a beam, a coupling or a moment has a say. There the node turns with its surface: the
//    /__/__/_/        shell's whole shear stiffness in its plane holds the difference. Less would let the mast swing by what
//                     the mesh happens to be; everywhere, it would stiffen plates whose rotations are all held. Nodes in joints
//                     follow their surface softly, since rounded coordinates ask a little for their spin. Where supports lean
//                     against the normal, a spring holds it: elements/schale_drehung.h tells where.
#pragma once

#include <map>

#include "elements/schale_punkt.h"

namespace korvex {

// Adds to the matrix and the negative inner force of an element, which has 6 degrees of freedom a node.
void schalenspin_binden(const Schalenelement& e, double* K, double* f);

// By node: what springs bear there in place of supports that lean against the normal. It belongs to the reactions of these.
std::map<int, Vektor> schalenhaltemomente();

}  // namespace korvex
