// Merging nodes: a node disappears, and what used it uses another one. The pairs are proposed within a search radius, or
// named one by one.
//
//   journal   {12100, 2, b, a}            merge b into a; a is 0 until the second node is picked
//             {12111, 2m, b1, a1, ...}    proposals of the last search; those of earlier ones have the key -12111
//             {12110, 2m, b1, a1, ...}    accepted proposals
#include <algorithm>
#include <array>

#include "dialogs/versteifungsmeldung.h"
#include "editing/elementumbau.h"
#include "editing/randerneuerung.h"
#include "editing/verschmelzung.h"
#include "editing/versteifung.h"
#include "editing/zuwachs.h"
#include "graphics/eintragsformen.h"
#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "mesh/punktgitter.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "model/verweise.h"
#include "toolkit/button.h"
#include "toolkit/dienste.h"
#include "toolkit/eingabe.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

constexpr int paare = 12100, angenommen = 12110, vorgeschlagen = 12111;
enum { LAYOUT = 11, SUCHEN = 12 };

constexpr Text radius = "EY_KnotenverschmelzenSuchradius", knotenpaar = "EY_KnotenverschmelzenKnotenpaar";

constexpr Dialogmodus modi[] = {
    {.schluessel = angenommen,
     .menue = "MI_KnotenVerschmelzen",
     .auswahl = "Suchradius",
     .titel = "Knoten verschmelzen",
     .speichern = "Aenderung speichern",
     .zeigen = "CO_KnotenverschmelzenSuchradius CO_Knotenverschmelzen_Knotenauswahl",
     .knotenmodi = 255},
    {.schluessel = paare,
     .menue = "MI_KnotenVerschmelzen",
     .auswahl = "Knotenpaar",
     .titel = "Knoten verschmelzen",
     .speichern = "Aenderung speichern",
     .zeigen = "CO_KnotenverschmelzenKnotenpaar CO_Knotenverschmelzen_NurUndo",
     .knotenmodi = 1},
};
constexpr Vorschau vorschauen[] = {{.key = paare, .farbe = INFO_WEG, .form = verschmelzung_zeichnen},
                                   {.key = angenommen, .bis = vorgeschlagen, .farbe = INFO_WEG, .form = verschmelzung_zeichnen}};
constexpr Dialogteil teile[] = {
    {"CO_KnotenverschmelzenAuswahl", "", 0, 0, 215, 30},
    {"CX_KnotenverschmelzenAuswahl", "CO_KnotenverschmelzenAuswahl", 10, 5, 204, 20, "Suchradius"},
    {"CI_KnotenverschmelzenSuchradius", "CX_KnotenverschmelzenAuswahl", 0, 0, 0, 0, "Suchradius"},
    {"CI_KnotenverschmelzenKnotenpaar", "CX_KnotenverschmelzenAuswahl", 0, 0, 0, 0, "Knotenpaar"},
    {"CO_KnotenverschmelzenSuchradius", "", 0, 0, 215, 85},
    {"LB_KnotenverschmelzenSuchradius", "CO_KnotenverschmelzenSuchradius", 10, 0, 200, 20, "Suchradius:"},
    {radius, "CO_KnotenverschmelzenSuchradius", 90, 25, 124, 20, "",
     "maximaler Abstand zweier Knoten, die zu einem verschmelzt werden koennen"},
    {"BT_KnotenverschmelzenSuchradius", "CO_KnotenverschmelzenSuchradius", 10, 60, 204, 20, "Knotenpaare suchen",
     "immer zwei Knoten, deren Abstand kleiner als der Suchradius ist, werden angezeigt und koennen anschliessend ausgewaehlt "
     "und zu einem Knoten verschmolzen werden",
     BUTTON_WEISS},
    {"CO_Knotenverschmelzen_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Knotenverschmelzen_Knotenauswahl", "", 0, 0, 215, 200},
    {"CO_KnotenverschmelzenKnotenpaar", "", 0, 0, 215, 50},
    {"LB_KnotenverschmelzenKnotenpaar", "CO_KnotenverschmelzenKnotenpaar", 10, 0, 200, 20, "zwei Knoten:"},
    {knotenpaar, "CO_KnotenverschmelzenKnotenpaar", 90, 25, 124, 20},
    {"CO_Knotenverschmelzen_NurUndo", "", 0, 0, 215, 50},
};
constexpr Steuerung steuerungen[] = {
    {"CX_KnotenverschmelzenAuswahl", LAYOUT}, {"BT_KnotenverschmelzenSuchradius", SUCHEN, true}, {knotenpaar, EINGABE, true}};

bool felder_fuellen(Text = {}) {
  kwEntry_Text_setzen(radius, "0.01");
  kwEntry_Text_setzen(knotenpaar, "");
  return true;
}

// Where each node goes, by its index; 0 = it stays.
using Ziele = std::vector<int>;
void ziele_eintragen(Ziele& ziele, int schluessel) {
  const std::vector<int> werte = journal_lesen(schluessel);
  for (std::size_t i = 0; i < werte.size(); i += 2) ziele[werte[i]] = werte[i + 1];
}
Ziele ziele_lesen() {
  Ziele ziele(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int schluessel : {paare, angenommen}) ziele_eintragen(ziele, schluessel);
  return ziele;
}
int endziel(const Ziele& ziele, int knoten) {
  while (ziele[knoten]) knoten = ziele[knoten];
  return knoten;
}

// A node has one target, and no way leads back to it.
bool verschmelzbar(const Ziele& ziele, int knoten, int ziel) { return ziele[knoten] == 0 && endziel(ziele, ziel) != knoten; }

bool geschuetzt(int knoten) {
  loeschbare_knoten_markieren(1);
  const bool gebraucht = knoten_markieren(knoten, 0) & GESCHUETZT;
  loeschbare_knoten_markieren(0);
  return gebraucht;
}

constexpr Text doppelt = "ein Knoten wurde doppelt ausgewaehlt";
constexpr Text unverzichtbar = "der Knoten ist Teil eines Knotensets oder einer Randbedingung und kann nicht verschmolzen werden";

int knoten_waehlen(int knoten) {
  int* letzter = prepost_anzahl() ? prepost_lesen(prepost_anzahl()) : nullptr;
  if (!letzter || letzter[0] != paare || letzter[3] != 0) {
    if (geschuetzt(knoten)) return ablehnen(unverzichtbar);
    if (ziele_lesen()[knoten]) return ablehnen(doppelt);
    journal_eintragen(paare, std::array{knoten, 0});
  } else if (verschmelzbar(ziele_lesen(), letzter[2], knoten)) {
    letzter[3] = knoten;
  } else {
    return ablehnen(doppelt);
  }
  return 0;
}

int paar_lesen() {
  int nummern[2];
  const int anzahl = nummern_lesen(knotenpaar, nummern);
  kwEntry_Text_setzen(knotenpaar, "");
  kwEntry_Update(knotenpaar);
  if (anzahl == 0) return 0;
  const int knoten = anzahl == 2 ? interne_knotennummer_bestimmen(nummern[0]) : 0;
  const int ziel = anzahl == 2 ? interne_knotennummer_bestimmen(nummern[1]) : 0;
  if (!knoten || !ziel) return ablehnen("ein oder zwei Knoten existieren nicht");
  if (geschuetzt(knoten)) return ablehnen(unverzichtbar);
  if (!verschmelzbar(ziele_lesen(), knoten, ziel)) return ablehnen(doppelt);
  journal_eintragen(paare, std::array{knoten, ziel});
  return 0;
}

// Whoever picks one node of a proposal accepts it; a common target accepts all that go there.
int vorschlaege_annehmen() {
  std::vector<char> gewaehlt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const int k : knoten_uebernehmen()) gewaehlt[k] = 1;
  Ziele ziele = ziele_lesen();
  std::vector<std::array<int, 2>> neue;
  const std::vector<int> werte = journal_lesen(vorgeschlagen);
  for (std::size_t i = 0; i < werte.size(); i += 2) {
    const int knoten = werte[i], ziel = werte[i + 1];
    if (!gewaehlt[knoten] && !gewaehlt[ziel]) continue;
    if (!verschmelzbar(ziele, knoten, ziel)) continue;
    ziele[knoten] = ziel;
    neue.push_back({knoten, ziel});
  }
  std::ranges::sort(neue);
  std::vector<int> eintrag;
  for (const auto& paar : neue) eintrag.insert(eintrag.end(), paar.begin(), paar.end());
  journal_eintragen(angenommen, eintrag);
  return 0;
}

// Shown nodes that no accepted pair has used, from left to right.
std::vector<int> suchknoten() {
  showknoten_markieren();
  for (const int k : journal_lesen(angenommen)) knoten_markieren(k, -1);
  std::vector<int> knoten = knoten_uebernehmen();
  std::ranges::stable_sort(knoten, {}, [](int k) { return knotenkoordinaten(k)[0]; });
  return knoten;
}

// Half the shortest edge at each node: whatever is farther away belongs to the same mesh. An edge whose ends have fallen together
// says nothing.
std::vector<float> reichweiten_bestimmen() {
  std::vector<float> weiten(static_cast<std::size_t>(knoten_anzahl()) + 1, kein_abstand);
  const auto kuerzen = [&](int a, int b) {
    const float halb = knotenabstand(a, b) / 2;
    for (const int k : {a, b})
      if (float& weite = weiten[k]; halb > 0) weite = std::min(weite, halb);
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), [&](int a, int b, int mitte) {
      kuerzen(a, mitte ? mitte : b);
      if (mitte) kuerzen(mitte, b);
    });
  return weiten;
}

// What joins two nodes that stand at one place: a hinge, as long as they are two. Where it leaves them no freedom, or glues the
// one to the place of the other, they may as well be one.
struct Gelenke {
  Knotenelemente kopplungen;
  std::vector<int> freiheitsgrade;  // by node, 3 or 6

  bool verbinden(int a, int b) const {
    const int grade = std::min(freiheitsgrade[a], freiheitsgrade[b]);
    const int alle = zwei_hoch(grade) - 1;
    return gemeinsames_suchen(kopplungen, a, b, [=](int m) {
      const int fuehrender = mpcknoten_lesen(m)[1];
      return fuehrender == a || fuehrender == b || (mpctyp_lesen(m) == MPC_RBE2 && (mpcfreiheitsgrad_lesen(m) & alle) != alle);
    });
  }
};

Gelenke gelenke_bestimmen() {
  Gelenke gelenke = {knotentabelle(knoten_anzahl(),
                                   [](auto f) {
                                     for (int m = 1; m <= mpc_anzahl(); ++m)
                                       for (int i = 1; i < mpcknoten_lesen(m)[0] && !ist_naht(m); i += 2)
                                         f(mpcknoten_lesen(m)[i], m);
                                   }),
                     std::vector<int>(static_cast<std::size_t>(knoten_anzahl()) + 1)};
  freiheitsgrade_markieren();
  for (int k = 1; k <= knoten_anzahl(); ++k) gelenke.freiheitsgrade[k] = knoten_markieren(k, 0);
  marken_loeschen(speicher[KNOTEN]);
  return gelenke;
}

// The corners of a whole side of one element stand where the other has some, too. Of a sheet that is an edge.
template <class Beisammen>
bool teilen_seite(int e, int anderes, Beisammen beisammen) {
  const Elementgestalt &g = elementgestalt(elementtyp_lesen(e)), &h = elementgestalt(elementtyp_lesen(anderes));
  if (g.dimension > h.dimension) return teilen_seite(anderes, e, beisammen);
  const int* knoten = elementknoten_lesen(e);
  const std::span<const int> ecken(elementknoten_lesen(anderes) + 1, static_cast<std::size_t>(h.ecken));
  return ersten_suchen(g.seiten, [&](int s) {
           const Elementseite& seite = g.seite[s - 1];
           return std::all_of(seite.ecken, seite.ecken + seite.anzahl, [&](int i) {
             return std::ranges::any_of(ecken, [&](int ecke) { return beisammen(knoten[i], ecke); });
           });
         }) != 0;
}

struct Knotenpaare {
  std::vector<int> paare;  // node and target
  int getrennte = 0;       // near enough, but neither of them may go
  int gelenke = 0;         // near enough, but a coupling joins them
};

// The first node in the row takes all that are near enough and still free: no chains come up, and a protected node is
// never merged away. Two nodes of one element never meet: it would have a node twice.
//
//      O | O'    Both sides of a contact are protected, and stand at one place. Beside a mirrored half a free node goes to that
//    ----+----   one of them whose element shares a whole side with its own: O' to O, and U' to U. The first in the row would
//      U | U'    take both, and weld the contact. Sheets that lie on each other share their edges with both: each gets one.
Knotenpaare paare_suchen(float abstand) {
  constexpr int ist_ziel = -1;
  const std::vector<int> knoten = suchknoten();
  const std::vector<float> weiten = reichweiten_bestimmen();
  const Punktgitter gitter = punktgitter_anlegen(knoten, abstand);
  Ziele ziele(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const Gelenke gelenke = gelenke_bestimmen();
  const Knotenelemente elemente = knotenelemente_bestimmen();
  const auto in_einem_element = [&](int a, int b) { return gemeinsames_suchen(elemente, a, b, [](int) { return true; }) != 0; };
  Knotenpaare gefunden;
  loeschbare_knoten_markieren(1);
  const auto geschuetzt = [](int k) { return (knoten_markieren(k, 0) & GESCHUETZT) != 0; };
  const auto beisammen = [&](int a, int b) { return knotenabstand(a, b) < std::min({weiten[a], weiten[b], abstand}); };
  const auto benachbart = [&](int a, int b) {
    return std::ranges::any_of(elemente.am_knoten(a), [&](int e) {
      return std::ranges::any_of(elemente.am_knoten(b), [&](int f) { return teilen_seite(e, f, beisammen); });
    });
  };
  std::vector<int> partner(ziele.size());   // by free node: the one of several protected ones to which it belongs
  std::vector<int> vergeben(ziele.size());  // by protected node: to how many
  for (const int b : knoten) {
    if (geschuetzt(b)) continue;
    std::vector<int> feste;
    nahe_knoten_besuchen(gitter, b, [&](int a) {
      if (geschuetzt(a) && beisammen(a, b) && !in_einem_element(a, b) && !gelenke.verbinden(a, b)) feste.push_back(a);
    });
    if (feste.size() < 2) continue;
    std::erase_if(feste, [&](int a) { return !benachbart(a, b); });
    if (feste.empty()) continue;
    partner[b] = std::ranges::min(feste, {}, [&](int a) { return std::pair(vergeben[a], a); });
    ++vergeben[partner[b]];
  }
  for (const int a : knoten) {
    if (ziele[a] || partner[a]) continue;
    std::vector<int> vereinte = {a};
    nahe_knoten_besuchen(gitter, a, [&](int b) {
      const float weite = std::min(weiten[a], weiten[b]);
      if (!(knotenabstand(a, b) < weite) || (partner[b] && partner[b] != a)) return;
      if (std::ranges::any_of(vereinte, [&](int k) { return in_einem_element(k, b); })) return;
      gefunden.gelenke += a < b && gelenke.verbinden(a, b);
      if (std::ranges::any_of(vereinte, [&](int k) { return gelenke.verbinden(k, b); })) return;
      gefunden.getrennte += a < b && geschuetzt(a) && geschuetzt(b);
      if (geschuetzt(b) || ziele[b]) return;
      ziele[b] = a;
      ziele[a] = ist_ziel;
      vereinte.push_back(b);
    });
  }
  loeschbare_knoten_markieren(0);
  for (const int b : knoten)
    if (const int a = ziele[b]; a > 0) gefunden.paare.insert(gefunden.paare.end(), {b, a});
  return gefunden;
}

int vorschlagen() {
  for (int i = 1; i <= prepost_anzahl(); ++i)
    if (prepostkey(i) == vorgeschlagen) prepost_lesen(i)[0] = -vorgeschlagen;
  float abstand = 0;
  if (zahlen_lesen(radius, {&abstand, 1}) != 1 || !(abstand > 0)) return ablehnen("der Suchradius muss groesser null sein");
  const Knotenpaare gefunden = paare_suchen(abstand);
  journal_eintragen(vorgeschlagen, gefunden.paare);
  constexpr Text getrennt =
      "%i Knotenpaare bleiben getrennt, da beide Knoten in Sets oder Randbedingungen stehen. Diese vorher loeschen oder die Teile "
      "mit einem fixierten Kontakt verbinden";
  constexpr Text gelenkig =
      "%i Knotenpaare bleiben getrennt, da ein RBE2 oder RBE3 sie verbindet, wie ein Gelenk. Einzeln angegeben verschmelzen sie";
  if (gefunden.getrennte) kwNachricht(1, formatiert(knoten_sprache(getrennt), gefunden.getrennte));
  if (gefunden.gelenke) kwNachricht(1, formatiert(knoten_sprache(gelenkig), gefunden.gelenke));
  if (gefunden.paare.empty() && !gefunden.getrennte && !gefunden.gelenke) return ablehnen("kein Knotenpaar gefunden");
  return 0;
}

// A reference of an element or a constraint moves on to the target of its node.
void umhaengen(const Ziele& ziele, int& knoten) {
  const int ziel = endziel(ziele, knoten);
  if (ziel == knoten) return;
  knoten = ziel;
  element_am_knoten(ziel);
}

int verschmelzen() {
  Ziele ziele = ziele_lesen();
  if (std::ranges::count(ziele, 0) == std::ssize(ziele)) return ablehnen("es ist kein Knotenpaar ausgewaehlt");
  const bool gesucht = !journal_lesen(angenommen).empty();
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (int& ziel = ziele[k]) ziel = endziel(ziele, ziel);
  const int versteifte = versteifte_seiten();
  const Partnerlose partnerlose = partnerlose_bestimmen(ziele);
  for (int e = 1; e <= element_anzahl(); ++e) {
    int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) umhaengen(ziele, knoten[i]);
  }
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    int* paar = mpcknoten_lesen(m);
    for (int i = 1; i <= paar[0]; i += 2) umhaengen(ziele, paar[i]);
    if (element_ist_degeneriert(-m)) degenerierte_elmente_bearbeiten(-m);
  }
  raender_erneuern({}, partnerlose.haengende);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!ziele[k]) continue;
    while (elementanzahl_am_knoten(k)) element_weg_vom_knoten(k);
    knoten_markieren(k, GEWAEHLT);
  }
  markierte_knoten_loeschen();
  constexpr Text lose =
      "%i Knoten liegen auf dem anderen Netz und bleiben lose.\n\"Inkompatible Netze\" bindet sie an, wenn die Teile "
      "verschiedene Propertys haben";
  if (gesucht && partnerlose.lose) kwNachricht(1, formatiert(knoten_sprache(lose), partnerlose.lose));
  versteifung_melden(versteifte);
  return 1;
}

int auswerten(int ereignis) {
  const bool einzeln = key_lesen() == paare;
  switch (ereignis) {
    case LAYOUT: return felder_fuellen() - 1;
    case SUCHEN: return vorschlagen();
    case EINGABE: return einzeln ? paar_lesen() : vorschlaege_annehmen();
    case AUSWAHL: return einzeln ? knoten_waehlen(knoten_uebernehmen().back()) : vorschlaege_annehmen();
    case OK: return verschmelzen();
    default: return -1;
  }
}

}  // namespace

extern const Dialog dialog_knotenverschmelzen = {.name = "Knotenverschmelzen",
                                                 .auswerten = auswerten,
                                                 .oeffnen = felder_fuellen,
                                                 .modi = modi,
                                                 .teile = teile,
                                                 .steuerungen = steuerungen,
                                                 .modusbox = "CX_KnotenverschmelzenAuswahl",
                                                 .merkmale = ERGEBNIS_AUS | MIT_ZWISCHENKNOTEN,
                                                 .sprache = knoten_sprache,
                                                 .vorschauen = vorschauen,
                                                 .hilfe = "knoten/KnotenVerschmelzen"};

}  // namespace korvex
