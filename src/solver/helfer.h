// How processes 2 to P help the equation solvers. They know no model: they get the graph of the nodes once, then the rows of K
// that they work on, and otherwise do what process 1 does at the same moment.
//
//   process 1                                      2 to P
//   helfer_beauftragen(GRAF);                      the graph, and with it their part of the plan
//   helfer_beauftragen(ZERLEGEN);                  rows of K, then:
//   vorkonditionierung_berechnen(halt);            vorkonditionierung_berechnen({});
//   ...
//   helfer_beauftragen(ITERIEREN);
//   gemeinsam_iterieren(b);                        gemeinsam_iterieren(b);
//
// Small systems are solved by process 1 alone: the others would mostly wait for each other.
#pragma once

namespace korvex {

enum Auftrag { GRAF, ZEILEN, ZERLEGEN, EINSETZEN, ITERIEREN, TRANSPORTIEREN };

void helfer_beauftragen(Auftrag auftrag);  // on process 1
void auftraege_ausfuehren();               // the life of a helper: it ends when the pipe from process 1 closes

}  // namespace korvex
