// How processes 2 to P help the equation solver. They know no model: they get the graph of the nodes once, then the rows of K
// that they work on, and otherwise do what process 1 does at the same moment.
//
//   process 1                                      2 to P
//   helfer_beauftragen(ZERLEGEN, true);            graph, rows of K, then:
//   vorkonditionierung_berechnen(halt);            vorkonditionierung_berechnen({});
//   ...
//   helfer_beauftragen(ITERIEREN);
//   gemeinsam_iterieren(b);                        gemeinsam_iterieren(b);
#pragma once

namespace korvex {

enum Auftrag { GRAF, ZEILEN, ZERLEGEN, ITERIEREN };

// On process 1, where laufzustand.revier stands. Nothing when there are no others.
void helfer_beauftragen(Auftrag auftrag, bool neuer_graf = false);

void auftraege_ausfuehren();  // the life of a helper: it ends when the pipe from process 1 closes

}  // namespace korvex
