// A new order of the nodes, and the table of nodes in the middle of edges.
#pragma once

namespace korvex {

// Moves every node to the position that its mark holds, numbers the degrees of freedom anew and carries all references
// along. The marks are a permutation of 1 to knoten_anzahl(); the nodes carry their degrees of freedom and the sentinel.
//
//   marks 3, 2, 1: the last node becomes the first, an element {1, 2, 3} becomes {3, 2, 1}
void knotennummern_zuweisen();

// For each node a chain of entries {other end of the edge, node between, link}. The link, and schurzeiger[k] for the newest
// entry of node k, is the position of an entry's last word in schurfeld; 0 ends the chain.
void schurzeiger_erzeugen(int knoten);
void schurfeld_erzeugen(int woerter);
int* schurfeld_schreiben(int wert);  // appends a word, returns the array
int* schurzeiger_lesen();
int* schurfeld_lesen();
void schurzeiger_loeschen();
void schurfeld_loeschen();

// Offered, and not called yet.

// Another use of the same arrays: for each row a chain {key, position of the next entry} with ascending keys.
// Returns the position of the key, which stands there already or is added.
int schureintrag_schreiben(int zeile, int key);

}  // namespace korvex
