/*
 * Joins the two surfaces of each *TIE data line by couplings between nodes and faces, or by a
 * contact where beams have to be divided and the run is not P_STAPELLAUF. The names lead to sets,
 * the sets to nodes and faces, and these to the supports that are written one by one. Only then
 * are nodes pulled onto their faces, if ADJUST allows it. One Tieleser goes through all blocks: it
 * remembers the pairs already joined and the last number given, and what it keeps about the mesh
 * must be dropped where nodes move.
 */
#include <algorithm>
#include <climits>
#include <iterator>
#include <optional>
#include <set>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "contact/durchgang.h"
#include "contact/naht.h"
#include "elements/volumen.h"
#include "formats/abaqus_elemente.h"
#include "formats/abaqus_kontakt.h"
#include "formats/abaqus_kopplungen.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_surface.h"
#include "formats/abaqus_token.h"
#include "mesh/mpcgewichte.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/namen.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// The values are also the places of the two names in a data line.
enum Tierolle { SLAVE, MASTER };

struct Setseite {
  int set, seite;
};
struct Tiesurface {
  std::vector<int> knotensets;
  std::vector<Setseite> seiten;
};

// What lasts from one *TIE to the next.
struct Tieleser {
  Surfaces surfaces;
  Knotenelemente netz;
  std::set<std::pair<int, int>> angebunden;  // node and face
  // Starts at the highest element number of the model and is raised before each use.
  int nummer;                                // of the last constraint
  // Kept by the nodes of a partner; zusammenziehen drops the entries whose nodes have moved.
  Nahtteile teile = {};
  std::optional<Koerperhaut> haut = {};
  Angebundene angebundene_knoten = {};
};

struct Tie {
  Deckstelle stelle;
  std::string_view name;
  bool anpassen;
};

// "S3" -> 3. A side that one of the elements does not have is none.
int seite_bestimmen(int set, std::string_view angabe) {
  if (angabe.size() < 2 || angabe[0] != 'S' || angabe[1] < '1' || angabe[1] > '6') return 0;
  const int seite = angabe[1] - '0';
  const std::span<const int> elemente = zaehlinhalt(elementsetelement_lesen(set));
  // One element with only four sides makes S5 wrong for the whole set. Elements of dimension 2
  // take S1 to S6 alike.
  const bool vorhanden = std::all_of(elemente.begin(), elemente.end(), [=](int e) {
    return elementgestalt(elementtyp_lesen(e)).dimension == 2 || seite <= seitenzahl_im_deck(e);
  });
  return vorhanden ? seite : 0;
}

// Returns false when there is no such surface. Of one with faults come the sets that are right.
bool tie_surfacesets_bestimmen(Tierolle rolle, const Surfaces& surfaces, std::string_view name, Tiesurface& sets) {
  const int block = surface_suchen(surfaces, name);
  if (!block) return false;
  Deckzeile zeile = keywordzeile(block);
  const auto [surface, typ] = parameter_einlesen(zeile, {"NAME", "TYPE"}, 35111);
  const bool aus_knoten = typ && typ->starts_with("NODE");
  // Without TYPE the surface counts as one of elements. After a fault here the answer is still
  // true, with no sets: the caller then reports no missing surface on top, and the empty sets end
  // the joint.
  const int fehler = typ && !aus_knoten && !typ->starts_with("ELEMENT") ? 35115 : aus_knoten && rolle == MASTER ? 35116 : 0;
  if (fehler) {
    abaqus_fehler(fehler, zeile, name);
    return true;
  }
  while (datenzeile_lesen(zeile)) {
    // A missing side becomes an empty text, which seite_bestimmen turns down, so it is reported
    // like a wrong one.
    const std::string_view setname = zeile.felder[0], angabe = zeile.felder.size() > 1 ? zeile.felder[1] : "";
    const int set = abaqusnummer_bestimmen(aus_knoten ? DECK_KNOTENSET : DECK_ELEMENTSET, setname, zeile);
    if (!set)
      abaqus_fehler(aus_knoten ? 35112 : 35113, zeile, name, setname);
    else if (aus_knoten)
      sets.knotensets.push_back(set);
    else if (const int seite = seite_bestimmen(set, angabe))
      sets.seiten.push_back({set, seite});
    else
      abaqus_fehler(35114, zeile, name, angabe);
  }
  return true;
}

// The binary searches, `includes` and `set_intersection` below need the nodes ascending, and the
// contact sets should name each node once.
void ordnen(std::vector<int>& werte) {
  std::ranges::sort(werte);
  werte.erase(std::ranges::unique(werte).begin(), werte.end());
}

// The nodes of a set are those that it names; faces between them have their corners there.
Nahtpartner nahtpartner_bestimmen(const Tiesurface& surface, const Knotenelemente& netz) {
  Nahtpartner naht;
  for (const int set : surface.knotensets) {
    const std::span<const int> mitglieder = zaehlinhalt(knotensetknoten_lesen(set));
    naht.knoten.insert(naht.knoten.end(), mitglieder.begin(), mitglieder.end());
    const std::vector<int> seiten = nahtpartner_bestimmen(set, netz).seiten;
    naht.seiten.insert(naht.seiten.end(), seiten.begin(), seiten.end());
  }
  for (const Setseite& s : surface.seiten)
    for (const int element : zaehlinhalt(elementsetelement_lesen(s.set)))
      for (const Elementflaeche& e : gespeicherte_seiten(element, s.seite)) {
        // Place 0 of the points is kept for a node that lies on the face, so the face's own nodes
        // start at 1.
        const Formpunkte f = elementseite_lesen(e.element, e.seite);
        naht.knoten.insert(naht.knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
        // Side 3 of element 12 becomes 123; dividing by 10 gives the element back.
        naht.seiten.push_back(10 * e.element + e.seite);
      }
  ordnen(naht.knoten);
  return naht;
}

// A sheet lies half of its thickness above its partner, and stays there. So do nodes of the second surface that hang on the
// first: a fine bore must not get the corners of a coarse shaft. And those that only follow: their neighbours stay, too.
bool ist_verschiebbar(const Auflage& a, const Knotenelemente& netz) {
  const auto koerper = [](int e) { return elementgestalt(elementtyp_lesen(e)).dimension == 3; };
  // A node that a solid shares with a shell or beam stays, because moving it would bend that one,
  // too.
  return a.traegt && koerper(a.seite / 10) && std::ranges::all_of(netz.am_knoten(a.knoten()), koerper);
}

// To the place below it in the face, or in the face's continuation.
void knoten_verschieben(const Formpunkte& f) {
  // Point 0 is the node itself. Its local coordinates give one weight for each node of the face,
  // and the weighted sum of their places is the new one.
  float lokal[2], gewichte[groesste_seite], xyz[3] = {};
  formkoordinaten_bestimmen(f, lokal);
  formgewichte_berechnen(f, lokal, gewichte);
  for (int i = 1; i <= f.anzahl(); ++i) {
    xyz[0] += gewichte[i - 1] * f.x[i];
    xyz[1] += gewichte[i - 1] * f.y[i];
    xyz[2] += gewichte[i - 1] * f.z[i];
  }
  std::copy_n(xyz, 3, knotenkoordinaten(f.knoten[0]));
}

// A wide gap may be more than thin elements bear: the run would refuse them, so the joint keeps it.
void zusammenziehen(const std::vector<Auflage>& auflagen, Tieleser& leser) {
  std::vector<int> knoten;
  // All nodes move before any element is tested, since an element may have several of them and is
  // only right or wrong with all in place.
  for (const Auflage& a : auflagen) {
    knoten_verschieben(a.form);
    knoten.push_back(a.knoten());
  }
  const auto umgestuelpt = [&](int k) { return std::ranges::any_of(leser.netz.am_knoten(k), solid_ist_entartet); };
  if (std::ranges::any_of(knoten, umgestuelpt)) {
    // One degenerate element takes back the whole joint, not just its own nodes. The forms still
    // hold the places from before the move, so even a node that is listed twice gets its old one.
    for (const Auflage& a : auflagen) ablegen(a.form.punkt(0), knotenkoordinaten(a.knoten()));
    return;
  }
  std::ranges::sort(knoten);
  // These parts were found with the old coordinates. After a move taken back they still hold,
  // hence the return above.
  std::erase_if(leser.teile, [&](const auto& teil) {
    return std::ranges::any_of(teil.first.knoten, [&](int k) { return std::ranges::binary_search(knoten, k); });
  });
}

// Who lists the nodes of a surface may mean just these. But an even pressure acts on those between the corners.
void freie_kantenmitten_melden(const Tie& tie, std::span<const int> sets, std::span<const int> slave,
                               const Knotenelemente& netz) {
  for (const int set : sets)
    if (!std::ranges::includes(slave, nahtpartner_bestimmen(set, netz).knoten))
      return abaqus_fehler(-35124, tie.stelle, tie.name, knotensetname(set));
}

void knoten_melden(int warnung, const Tie& tie, int knoten) {
  abaqus_fehler(warnung, {}, tie.name, std::to_string(knotennummer_lesen(knoten)));
}

void gemeinsame_knoten_auslassen(const Tie& tie, Nahtpartner& slave, Nahtpartner& master) {
  std::vector<int> gemeinsame;
  std::ranges::set_intersection(slave.knoten, master.knoten, std::back_inserter(gemeinsame));
  // A node in both surfaces would be tied to itself. It leaves both lists of nodes, while the
  // faces around it stay.
  for (const int knoten : gemeinsame) knoten_melden(-35123, tie, knoten);
  for (Nahtpartner* seite : {&slave, &master})
    std::erase_if(seite->knoten, [&](int k) { return std::ranges::binary_search(gemeinsame, k); });
}

// Couplings would hold a beam at its own nodes for good. A contact lets each run divide it where it passes through a wall.
void als_kontakt_schreiben(const Tie& tie, const Nahtpartner& slave, const Nahtpartner& master) {
  // Word 0 is the length, the next the kind; the loop fills in the two sets, and the packed name
  // follows.
  std::vector<int> satz = {0, R_KONTAKT_FEST, 0, 0, 0, 0};
  for (const auto& [wort, seite, endung] :
       {std::tuple(KONTAKT_SLAVE, &slave, "_SLAVE"), std::tuple(KONTAKT_MASTER, &master, "_MASTER")}) {
    const auto vergeben = [](const std::string& name) { return knotensetnummer_bestimmen(name) != 0; };
    // The calls for the nodes name no set, so they must come right behind the one that writes it.
    satz[wort] = knotenset_schreiben(freier_name(std::string(tie.name) + endung, vergeben));
    for (const int k : seite->knoten) knotensetknoten_schreiben(k);
  }
  const std::vector<int> name = packname(tie.name);
  satz.insert(satz.end(), name.begin(), name.end());
  // The length does not count itself: six words and a name of three give 8.
  satz[0] = static_cast<int>(satz.size()) - 1;
  // Taken before the record is added, so that the renaming can tell the new one from those before
  // it.
  const int bisher = randbedingungen_anzahl();
  randbedingungen_schreiben(satz.data());
  gleiche_namen_aendern(RANDBEDINGUNGEN, bisher);
}

void tie_distributing_coupling_erzeugen(const Tie& tie, const Tiesurface& slave, const Tiesurface& master, Tieleser& leser) {
  if (master.seiten.empty() || (slave.seiten.empty() && slave.knotensets.empty())) return;  // the faults are told
  Nahtpartner erste = nahtpartner_bestimmen(slave, leser.netz), zweite = nahtpartner_bestimmen(master, leser.netz);
  // Must come before the shared nodes are taken out, or these would count as missing from the
  // surface.
  freie_kantenmitten_melden(tie, slave.knotensets, erste.knoten, leser.netz);
  gemeinsame_knoten_auslassen(tie, erste, zweite);
  if (!parameter_lesen(P_STAPELLAUF)) {
    // This way ends here: no coupling is written, no pair is remembered and no node moves.
    if (sind_zu_teilen(erste, zweite, leser.netz, leser.teile)) return als_kontakt_schreiben(tie, erste, zweite);
  } else if (!balken_teilen(erste, zweite, leser.netz, leser.teile, leser.haut))
    abaqus_fehler(BALKEN_OHNE_HALT, {0, tie.stelle.definition}, tie.name);
  angebundene_lesen(leser.angebundene_knoten);
  const Naht naht = naht_bestimmen(erste, zweite, leser.netz, leser.teile, -1, &leser.angebundene_knoten);
  const auto ist_slave = [&](const Auflage& a) { return std::ranges::binary_search(erste.knoten, a.knoten()); };
  naht_melden(naht, tie.stelle, tie.name);
  std::vector<Auflage> bewegte;
  for (const Auflage& a : naht.auflagen) {
    // The same node on another face is a new pair and gets its coupling; only the exact
    // repetition, even from an earlier *TIE, is left out with a warning.
    if (!leser.angebunden.emplace(a.knoten(), a.seite).second) {
      knoten_melden(-35121, tie, a.knoten());
      continue;
    }
    // Adds 1, or 0 at INT_MAX, so the number stays there instead of overflowing.
    naht_schreiben(std::string(tie.name), leser.nummer += leser.nummer < INT_MAX, a);
    // Only collected here, because zusammenziehen has to accept or refuse the nodes of a joint
    // together.
    if (tie.anpassen && ist_slave(a) && ist_verschiebbar(a, leser.netz)) bewegte.push_back(a);
  }
  zusammenziehen(bewegte, leser);
}

bool anpassung_bestimmen(const std::optional<std::string_view>& adjust, const Deckstelle& stelle) {
  // No ADJUST means yes. A word that is neither yes nor no is reported and counts as yes, too.
  if (!adjust) return true;
  const std::string wort = grossbuchstaben(*adjust);
  if (!wort.starts_with("NO") && !wort.starts_with("YE")) abaqus_fehler(35102, stelle, *adjust);
  return !wort.starts_with("NO");
}

void tie_einlesen(Tieleser& leser, int block) {
  Deckzeile zeile = keywordzeile(block);
  const auto [name, adjust, typ] = parameter_einlesen(zeile, {"NAME", "ADJUST", "TYPE"});
  const bool anpassen = anpassung_bestimmen(adjust, zeile);
  if (!name) return abaqus_fehler(35103, zeile);
  while (datenzeile_lesen(zeile)) {
    // Fresh for each data line, so that no sets of the pair before get into this one.
    Tiesurface sets[2];
    int gefunden = 0;
    // Both names are looked up even if the first fails, so one run reports both.
    for (const Tierolle rolle : {SLAVE, MASTER}) {
      const std::string_view surface = zeile.felder.size() > rolle ? zeile.felder[rolle] : "";
      if (tie_surfacesets_bestimmen(rolle, leser.surfaces, surface, sets[rolle]))
        ++gefunden;
      else
        abaqus_fehler(35104, zeile, surface);
    }
    if (gefunden == 2) tie_distributing_coupling_erzeugen({zeile, *name, anpassen}, sets[SLAVE], sets[MASTER], leser);
  }
}

}  // namespace

void abaqustie_einlesen() {
  const std::vector<int> bloecke = abaqusbloecke("*TIE");
  // Without a *TIE the elements at the nodes need not be gathered.
  if (bloecke.empty()) return;
  Tieleser leser = {surfaces_auflisten(), knotenelemente_bestimmen(), {}, maximale_elementnummer_bestimmen()};
  for (const int block : bloecke) {
    tie_einlesen(leser, block);
    // Clears the keyword of the block, which later searches then pass over. The list above was
    // made before and is not touched by it.
    abaqusblock_erledigt(block);
  }
}

}  // namespace korvex
