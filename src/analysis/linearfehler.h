// How far a linear static run is off because its part moves far.
//
//   load        real    linear     Under a part t of its load it moves w times as far as the linear result for all of it:
//    1 |. . . . . /. . . ./
//      |        .':    /             (1 + a t) w + b w³ = t
//      |      .'  :  /
//      |    .'   /:                a is what the load does by its push or pull: 0.7 of what buckles a column makes -0.7, so
//      |  .'  /   :                that it is 3 times as soft. A rope gets stiffer, a hook bends open or shut.
//      |.' /      :                b is what the way does: a sheet that is held all round has to stretch, and a straight clip
//      +----------w-------1--- way pulls its end towards its root.
//
// How far the part has bent doesn't tell it: with the same slope at its end a straight clip is off by 3 %, a hook by 20.
#pragma once

namespace korvex {

// A warning where the ways are off by more than an eighth. After the last solve of a run or load case, and the run itself doesn't
// notice. What is strained much but hardly turns is no matter of this, nor is a part whose strains are so large that the run it
// speaks for would be no better. Silent where more than elements and loads has a say: contacts, ties, temperatures, supports that
// move or run round a cylinder, rigid arms and other couplings of ways with rotations, inertia relief and solids computed as
// shells. Also for beams alone, where no edge has turned by 0.003, and for solids that iterations solve, where they hardly tell
// what a thin one stretches from what it evades.
void grosse_wege_melden();

}  // namespace korvex
