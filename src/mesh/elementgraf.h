// The node graph of the elements: which nodes share an element, the node itself included.
//
//   1---2---3     two quadrilaterals       row of node 1: 1 2 4 5
//   |   |   |                              row of node 2: 1 2 3 4 5 6
//   4---5---6
//
// It goes into grafzeiger and graffeld (model/arbeitsfelder.h): the row of node k stands, ascending, in graffeld from
// grafzeiger[k] to grafzeiger[k + 1] - 1. Switched-off elements (negative type) connect nothing; a node without element has
// itself for a neighbour.
#pragma once

namespace korvex {

// 0, or the number of errors of the run, with which no graph is built.
int elementgraf_erzeugen();

}  // namespace korvex
