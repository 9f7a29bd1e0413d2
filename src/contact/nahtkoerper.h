// Beams and sheets that reach into solids of the other part, or lie in one of their bores.
//
//   ▓▓▓▓▓▓▓▓▓       x  hangs on the nodes of the element around it, at its place between them. A face would hold it by a lever
//   ▓▓▓x──x──o──       from afar, and which one is chance.
//   ▓▓▓▓▓▓▓▓▓
//
//   const Nahtkoerper koerper = koerper_auflisten(balkenknoten, block, netz);
//   for (int k : balkenknoten)
//     if (const Auflage a = in_koerper_auflegen(k, koerper); a.seite) naht_schreiben("FUSS", ++nummer, a);
#pragma once

#include <span>
#include <vector>

#include "contact/naht.h"
#include "contact/nahtteil.h"
#include "mesh/flaechensuche.h"
#include "model/topologie.h"

namespace korvex {

struct Nahtkoerper {
  std::vector<int> elemente;
  Flaechensuche suche;
};

// The solids of this part that are near the nodes.
Nahtkoerper koerper_auflisten(std::span<const int> knoten, Nahtteil& teil, const Knotenelemente& netz);

// Its ways alone. `seite` is the element x 10, and 0 where it lies in none.
Auflage in_koerper_auflegen(int knoten, const Nahtkoerper& koerper);

// All nodes of `s` that have only beams and sheets, and lie inside the other part. Those in one of its faces hang there. A sheet
// that passes through a face between its nodes is clamped near it, also by nodes outside: these are among them.
std::vector<Auflage> eingelassene_auflegen(Nahtteil& s, Nahtteil& andere, const Knotenelemente& netz);

// A row that no face holds hands on its rotations as well: else a bar could turn about itself. Where one does, by the section of
// the beam, the ways inside are enough, and soft ground gives way to them.
void drehungen_eingelassener_weitergeben(std::vector<Auflage>& eingelassene, const Nahtteil& s, const Knotenelemente& netz);

// The beam hangs on a wall that goes round it: the face on which it hangs would pull on one side.
bool liegt_in_bohrung(const Auflage& a, const Nahtteil& andere, const Knotenelemente& netz);

}  // namespace korvex
