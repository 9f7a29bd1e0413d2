// How far a linear static run is off because its part moves far.
//
//   load        real    linear     The elements need more or less load for a way than their stiffness at rest tells: for w times
//    1 |. . . . . /. . . ./        the linear result
//      |        .':    /
//      |      .'  :  /                load(w) = w + a w² + c w³
//      |    .'   /:
//      |  .'  /   :                a is what a hook bends open or shut by, c what a sheet is stretched by that is held all round,
//      |.' /      :                or by what a straight clip pulls its end towards its root.
//      +----------w-------1--- way
//
// How far the part has bent doesn't tell it: with the same slope at its end a straight clip is off by 3 %, a hook by 20.
#pragma once

namespace korvex {

// A warning where the ways are off by more than an eighth. After the last solve of a run or load case, and the run itself doesn't
// notice. Silent where more than elements and loads has a say: contacts, ties, temperatures, supports that move or run round a
// cylinder, rigid arms and other couplings of ways with rotations, inertia relief and solids computed as shells. Also for beams
// alone, and for foils, whose ways as floats hardly tell how they stretch.
void grosse_wege_melden();

}  // namespace korvex
