#include <algorithm>
#include <climits>
#include <string>
#include <vector>

#include "formats/abaqus_elemente.h"
#include "formats/abaqus_kontakt.h"
#include "formats/abaqus_kopplungen.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_surface.h"
#include "formats/abaqus_token.h"
#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/mpcgewichte.h"
#include "model/rbe3.h"
#include "model/sets.h"
#include "model/topologie.h"

namespace korvex {

namespace {

enum Tierolle { SLAVE, MASTER };

struct Setseite {
  int set, seite;
  auto operator<=>(const Setseite&) const = default;
};
struct Tiesurface {
  std::vector<int> knotensets;
  std::vector<Setseite> seiten;
};

// What lasts from one *TIE to the next.
struct Tieleser {
  Surfaces surfaces;
  Knotenelemente netz;
  std::vector<bool> angebunden;  // by node
  int nummer;                    // of the last constraint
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
  const std::span<const int> elemente = zaehlfeld(elementsetelement_lesen(set)).subspan(1);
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
  const int fehler = typ && !aus_knoten && !typ->starts_with("ELEMENT") ? 35115 : aus_knoten && rolle == MASTER ? 35116 : 0;
  if (fehler) {
    abaqus_fehler(fehler, zeile, name);
    return true;
  }
  while (datenzeile_lesen(zeile)) {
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

template <class T>
void ordnen(std::vector<T>& werte) {
  std::sort(werte.begin(), werte.end());
  werte.erase(std::unique(werte.begin(), werte.end()), werte.end());
}

// Calls tat(element, side) for every face, in the order of the sets.
template <class Tat>
void seiten_besuchen(std::vector<Setseite> seiten, Tat tat) {
  ordnen(seiten);
  for (const Setseite& s : seiten)
    for (const int element : zaehlfeld(elementsetelement_lesen(s.set)).subspan(1))
      for (const Elementflaeche& f : gespeicherte_seiten(element, s.seite)) tat(f.element, f.seite);
}

std::vector<int> slaveknoten_bestimmen(const Tiesurface& slave) {
  std::vector<int> knoten;
  for (const int set : slave.knotensets) {
    const std::span<const int> mitglieder = zaehlfeld(knotensetknoten_lesen(set)).subspan(1);
    knoten.insert(knoten.end(), mitglieder.begin(), mitglieder.end());
  }
  seiten_besuchen(slave.seiten, [&](int element, int seite) {
    const Formpunkte f = elementseite_lesen(element, seite);
    knoten.insert(knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
  });
  ordnen(knoten);
  return knoten;
}

struct Masterseiten {
  std::vector<Setseite> seiten;  // element and side of each face in `suche`
  Flaechensuche suche;
  std::vector<int> knoten;  // ascending
  int maske = 7;            // translations, with shells rotations too
};

Masterseiten masterseiten_bestimmen(const Tiesurface& master) {
  Masterseiten m;
  seiten_besuchen(master.seiten, [&](int element, int seite) {
    const Formpunkte f = elementseite_lesen(element, seite);
    m.knoten.insert(m.knoten.end(), f.knoten + 1, f.knoten + 1 + f.anzahl());
    if (elementgestalt(elementtyp_lesen(element)).dimension == 2) m.maske = 63;
    if (f.ecken < 3) return;
    m.seiten.push_back({element, seite});
    flaeche_anfuegen(m.suche, f.ecken, f.x, f.y, f.z);
  });
  flaechensuche_aufbauen(m.suche);
  ordnen(m.knoten);
  return m;
}

// To the place below it in the face, or in the face's continuation.
void knoten_verschieben(int knoten, const Formpunkte& f) {
  float lokal[2], gewichte[groesste_seite], xyz[3] = {};
  formkoordinaten_bestimmen(f, lokal);
  formgewichte_berechnen(f, lokal, gewichte);
  for (int i = 1; i <= f.anzahl(); ++i) {
    xyz[0] += gewichte[i - 1] * f.x[i];
    xyz[1] += gewichte[i - 1] * f.y[i];
    xyz[2] += gewichte[i - 1] * f.z[i];
  }
  std::copy_n(xyz, 3, knotenkoordinaten(knoten));
}

bool knoten_anbinden(const Tie& tie, const Masterseiten& master, int knoten, int& nummer) {
  constexpr float zu_weit = 1e8f;
  const Flaechentreffer treffer = naechste_flaeche(master.suche, knotenkoordinaten(knoten));
  if (!(treffer.abstand < zu_weit)) return false;
  const auto [element, seite] = master.seiten[treffer.flaeche - 1];
  Formpunkte f = elementseite_lesen(element, seite);
  float gewichte[groesste_seite];
  formpunkt_setzen(f, 0, knoten);
  if (!formgewichte_bestimmen(f, gewichte)) return false;
  nummer += nummer < INT_MAX;
  std::vector<int> satz = {MPC_RBE3, master.maske, 0, nummer, 2 * f.anzahl() + 2, knoten, float2integer(-1)};
  for (int i = 1; i <= f.anzahl(); ++i) satz.insert(satz.end(), {f.knoten[i], float2integer(gewichte[i - 1])});
  mpc_schreiben(satz.data());
  const std::string name = std::string(nahtname) + std::string(tie.name) + "_" + std::to_string(nummer);
  mpcnamen_schreiben(name, name);
  if (tie.anpassen) knoten_verschieben(knoten, f);
  return true;
}

// Who lists the nodes of a surface may mean just these. But an even pressure acts on those between the corners.
void freie_kantenmitten_melden(const Tie& tie, std::span<const int> sets, std::span<const int> slave,
                               const Knotenelemente& netz) {
  for (const int set : sets)
    if (!std::ranges::includes(slave, slaveknoten(set, netz)))
      return abaqus_fehler(-35124, tie.stelle, tie.name, knotensetname(set));
}

void tie_distributing_coupling_erzeugen(const Tie& tie, const Tiesurface& slave, const Tiesurface& master, Tieleser& leser) {
  if (master.seiten.empty()) return;  // its faults are told
  const Masterseiten m = masterseiten_bestimmen(master);
  const std::vector<int> genannte = slaveknoten_bestimmen(slave);
  freie_kantenmitten_melden(tie, slave.knotensets, genannte, leser.netz);
  for (const int knoten : genannte) {
    int warnung = 0;
    if (leser.angebunden[knoten])
      warnung = -35121;
    else if (std::binary_search(m.knoten.begin(), m.knoten.end(), knoten))
      warnung = -35123;
    else if (!knoten_anbinden(tie, m, knoten, leser.nummer))
      warnung = -35122;
    if (warnung)
      abaqus_fehler(warnung, {}, tie.name, std::to_string(knotennummer_lesen(knoten)));
    else
      leser.angebunden[knoten] = true;
  }
}

bool anpassung_bestimmen(const std::optional<std::string_view>& adjust, const Deckstelle& stelle) {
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
    Tiesurface sets[2];
    int gefunden = 0;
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
  if (bloecke.empty()) return;
  Tieleser leser = {surfaces_auflisten(), knotenelemente_bestimmen(), std::vector<bool>(knoten_anzahl() + 1),
                    maximale_elementnummer_bestimmen()};
  for (const int block : bloecke) {
    tie_einlesen(leser, block);
    abaqusblock_erledigt(block);
  }
}

}  // namespace korvex
