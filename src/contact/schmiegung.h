// How round two parts in contact are where a node of one stands over a face of the other. A shaft and its bearing bend together
// there, and keep the gap of their circles. A roller doesn't make its plate round.
//
//     \▓▓▓▓▓▓▓▓▓/
//      '---o---'       the node's own face: that of its body which looks at the other part
//   ─────────────────  the face below it
//
//   Slaveseiten slaves = slaveseiten_bestimmen(satz, netz);     // of a contact. Its slaves are the nodes
//   const Kontaktseiten seiten = kontaktseiten_bestimmen(flaechen, std::move(slaves), verformt);   // as they have bent
//   const Rundung r = rundung_lesen(slave, flaeche, bewegt, seiten, netz);     // at each place, as it is now or was drawn
//   rundpunkt_bestimmen(seite, bewegt, r.flaechen->normalen, lokal, gewichte, r.anteil);   // contact/rundflaeche.h
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "contact/knotennormalen.h"
#include "contact/rundflaeche.h"
#include "model/topologie.h"

namespace korvex {

// Outer faces with slaves. Sets that hold a whole part have nodes inside of it, too.
struct Slaveseiten {
  std::vector<int> ganze;  // all of whose nodes are in the set, ascending
  std::unordered_map<int, std::vector<int>> am_knoten;
};
Slaveseiten slaveseiten_bestimmen(int satz, const Knotenelemente& netz);

// Of the faces now and in the model, and of the slaves' own.
struct Seitennormalen {
  Knotennormalen normalen, anfangs, eigene, eigene_anfangs;
};

// Both sides of a contact.
struct Kontaktseiten {
  Seitennormalen runde;                  // the flats of a key are an arc
  std::optional<Seitennormalen> eckige;  // and here they are flats, if both sides have them
  Slaveseiten slaves;
  std::shared_ptr<struct Durchbiegungen> durchbiegungen;  // what has been asked for so far
  bool verformt = false;
};
Kontaktseiten kontaktseiten_bestimmen(const std::vector<int>& flaechen, Slaveseiten slaves, bool verformt);

// At one place. Several threads may ask.
struct Rundung {
  const Seitennormalen* flaechen;  // in `seiten`: the round ones, or for a key those with flats
  Rundanteil anteil, eigener;      // what counts of the face, and of the slave's own
  int eigene = 0;                  // the slave's own face, 0 = none
};
Rundung rundung_lesen(int slave, int flaeche, bool bewegt, const Kontaktseiten& seiten, const Knotenelemente& netz);

// The same for a single place, as both parts are in the model.
struct Schmiegung {
  std::vector<int> slaveseiten;  // all faces of the slaves' side, as element x 10 + side
  int eigene = 0;                // the one that looks at the other side there, 0 = none
  bool beide_rund = false;       // they bend together
};
Schmiegung schmiegung_bestimmen(int satz, int slave, int flaeche, const Knotenelemente& netz);

}  // namespace korvex
