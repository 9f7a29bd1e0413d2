#include "editing/netzkopplung.h"

#include <set>

#include "contact/naht.h"
#include "mesh/knotenauswahl.h"
#include "mesh/mpcgewichte.h"
#include "mesh/oberflaechen.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// Groups of the search start at 1, elements without property belong to one too.
int suchgruppe(int property) { return property + 1; }

Formpunkte flaechenform(int flaeche) {
  Formpunkte form;
  for (const int k : oberflaechenecken(oberflaechen_lesen(flaeche))) formpunkt_setzen(form, ++form.ecken, k);
  return form;
}

// A quadratic face moves with the middles of its edges too: then they stand behind the corners.
std::vector<int> flaechenknoten(int flaeche) {
  const std::span<const int> ecken = oberflaechenecken(oberflaechen_lesen(flaeche));
  std::vector<int> knoten(ecken.begin(), ecken.end());
  int mitten[4];
  zwischenknoten_auf_oberflaeche_bestimmen(oberflaechen_lesen(flaeche), mitten);
  if (mitten[0]) knoten.insert(knoten.end(), mitten, mitten + ecken.size());
  return knoten;
}

// satz: as for mpc_schreiben, with its nodes.
void gewichten(int ecken, int* satz) {
  Formpunkte form;
  form.ecken = ecken;
  form.mitten = satz[4] / 2 - 1 - ecken;
  for (int i = 0; i <= form.anzahl(); ++i) formpunkt_setzen(form, i, satz[5 + 2 * i]);
  float gewichte[groesste_seite];
  if (!formgewichte_bestimmen(form, gewichte)) return mpc_gewichtung(GEWICHT_ABSTAND, satz);
  for (int i = 1; i <= form.anzahl(); ++i) satz[6 + 2 * i] = float2integer(gewichte[i - 1]);
}

// The property that all elements at a node share; 0 = it has none, or no element uses it.
constexpr int verschiedene = -1;
std::vector<int> eigene_properties(std::span<const int> knoten) {
  constexpr int ungefragt = -2, ohne_element = -3;
  std::vector<int> eigene(static_cast<std::size_t>(knoten_anzahl()) + 1, ungefragt);
  for (const int k : knoten) eigene[k] = ohne_element;
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e))) {
      int& p = eigene[k];
      if (p != ungefragt) p = p == ohne_element || p == elementproperty_lesen(e) ? elementproperty_lesen(e) : verschiedene;
    }
  for (const int k : knoten)
    if (int& p = eigene[k]; p == ohne_element) p = 0;
  return eigene;
}

template <class Funktion>
void kanten_besuchen(Funktion f) {
  for (int e = 1; e <= element_anzahl(); ++e) elementkanten_besuchen(elementtyp_lesen(e), elementknoten_lesen(e), f);
}

// The point of the face below the node. The constraint is drawn and evaluated between the two, so where they coincide
// it keeps a small distance, a thousandth of that to the corners.
Vektor projektionspunkt(const Formpunkte& form) {
  float gewichte[4];
  formgewichte_bestimmen(form, gewichte);
  Vektor q = {0, 0, 0};
  for (int i = 0; i < form.ecken; ++i) q = q + static_cast<double>(gewichte[i]) * form.punkt(i + 1);
  double mindestabstand = 0;
  for (int i = 1; i <= form.ecken; ++i) mindestabstand += laenge(form.punkt(i) - q) / form.ecken / 1000;
  const Vektor lot = form.punkt(0) - q;
  if (laenge(lot) >= mindestabstand) return q;
  Vektor richtung = normiert(lot);
  if (laenge(lot) < 1e-6) {
    float normale[3];
    flaechennormale_bestimmen(1, form.ecken, form.x + 1, form.y + 1, form.z + 1, normale);
    richtung = vektor(normale);
  }
  return q + (punktprodukt(lot, richtung) - mindestabstand) * richtung;
}

// What is seen of a property, as one side of a joint; only between these nodes, if there are any.
Nahtpartner sichtbare_seite(int property, std::span<const int> zwischen = {}) {
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1, zwischen.empty());
  for (const int k : zwischen) dabei[k] = true;
  Nahtpartner seite;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int *flaeche = oberflaechen_lesen(i), element = flaeche[0];
    const std::span<const int> ecken = oberflaechenecken(flaeche);
    if (ecken.empty() || elementproperty_lesen(element) != property) continue;
    if (!std::ranges::all_of(ecken, [&](int k) { return dabei[k]; })) continue;
    int liste[5] = {static_cast<int>(ecken.size())};
    std::ranges::copy(ecken, liste + 1);
    seite.seiten.push_back(10 * element + (ist_schale(elementtyp_lesen(element)) ? 1 : seitennummer_bestimmen(element, liste)));
    const std::vector<int> knoten = flaechenknoten(i);
    seite.knoten.insert(seite.knoten.end(), knoten.begin(), knoten.end());
  }
  std::ranges::sort(seite.knoten);
  seite.knoten.erase(std::ranges::unique(seite.knoten).begin(), seite.knoten.end());
  return seite;
}

std::vector<int> saetze_bilden(const std::vector<Auflage>& auflagen, float abstand) {
  std::vector<int> saetze;
  for (const Auflage& a : auflagen) {
    if (!a.seite || laenge(hebel_bestimmen(a.form, a.gewichte)) >= static_cast<double>(abstand)) continue;
    const std::vector<int> paare = nahtpaare(a);
    saetze.insert(saetze.end(), {MPC_RBE3, a.freiheitsgrade, 0, 0, static_cast<int>(paare.size())});
    saetze.insert(saetze.end(), paare.begin(), paare.end());
  }
  return saetze;
}

}  // namespace

Koppelflaechen koppelflaechen_bestimmen(int property) {
  Koppelflaechen ergebnis;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const Formpunkte form = flaechenform(i);
    const int eigene = elementproperty_lesen(oberflaechen_lesen(i)[0]);
    if (!form.ecken || (property != -1 && eigene != property)) continue;
    flaeche_anfuegen(ergebnis.suche, form.ecken, form.x, form.y, form.z, suchgruppe(eigene));
    ergebnis.flaechen.push_back(i);
  }
  flaechensuche_aufbauen(ergebnis.suche);
  return ergebnis;
}

std::vector<bool> der_naht_zugewandte(const Flaechensuche& suche, std::span<const int> knoten, const std::vector<int>& eigene) {
  struct Abstand {
    int property = verschiedene;  // for which it was asked: a node may have neighbours of several
    float wert = 0;
  };
  const std::size_t n = static_cast<std::size_t>(knoten_anzahl()) + 1;
  std::vector<bool> zugewandt(n);
  std::vector<Abstand> abstaende(n);
  for (const int k : knoten) zugewandt[k] = true;
  const auto abstand = [&](int k, int property) {
    Abstand& a = abstaende[k];
    if (a.property != property)
      a = {property, naechste_flaeche(suche, knotenkoordinaten(k), kein_abstand, suchgruppe(property)).abstand};
    return a.wert;
  };
  const auto vergleichen = [&](int a, int b) {  // b may be nearer
    const int property = eigene[a];
    if (zugewandt[a] && property != verschiedene && abstand(a, property) - abstand(b, property) > knotenabstand(a, b) / 2)
      zugewandt[a] = false;
  };
  kanten_besuchen([&](int a, int b, int) { vergleichen(a, b), vergleichen(b, a); });
  kanten_besuchen([&](int a, int b, int mitte) {
    if (mitte && !(zugewandt[a] && zugewandt[b])) zugewandt[mitte] = false;
  });
  return zugewandt;
}

int rbe3_fuer_inkompatibles_netz_erzeugt(const Koppelflaechen& flaechen, int knoten, float abstand, int projektion, int* satz) {
  const int eigene = knoten_markieren(knoten, 0) / 10;
  const int treffer = naechste_flaeche(flaechen.suche, knotenkoordinaten(knoten), abstand, suchgruppe(eigene)).flaeche;
  if (!treffer) return 0;
  const int flaeche = flaechen.flaechen[treffer - 1];
  const std::vector<int> traeger = flaechenknoten(flaeche);
  const bool koerperknoten = eigene && propertytyp_lesen(eigene) == PROPERTY_SOLID;
  const int woerter = 2 * static_cast<int>(traeger.size()) + 2;
  const int kopf[] = {0, MPC_RBE3, koerperknoten ? 7 : 63, 0, 0, woerter, knoten, float2integer(-1)};
  std::copy(std::begin(kopf), std::end(kopf), satz);
  for (std::size_t i = 0; i < traeger.size(); ++i) satz[8 + 2 * i] = traeger[i];
  Formpunkte form = flaechenform(flaeche);
  gewichten(form.ecken, satz + 1);
  satz[0] = 5 + satz[5];
  if (projektion) {
    formpunkt_setzen(form, 0, knoten);
    const Vektor q = projektionspunkt(form);
    for (const double wert : {q.x, q.y, q.z}) satz[++satz[0]] = float2integer(static_cast<float>(wert));
  }
  return 1;
}

std::vector<int> netz_anbinden(std::span<const int> knoten, int property, float abstand) {
  const Koppelflaechen flaechen = koppelflaechen_bestimmen(property);
  const std::vector<int> eigene = eigene_properties(knoten);
  const auto nah = [&](int k) {
    const int gruppe = suchgruppe(eigene[k]);
    return naechste_flaeche(flaechen.suche, knotenkoordinaten(k), abstand, gruppe).flaeche != 0;
  };
  if (std::ranges::none_of(knoten, nah)) return {};
  const std::vector<bool> zugewandt =
      abstand < kein_abstand ? der_naht_zugewandte(flaechen.suche, knoten, eigene) : std::vector<bool>();
  const Knotenelemente netz = knotenelemente_bestimmen();
  const Nahtpartner ziel = sichtbare_seite(property);
  std::vector<int> saetze, drehbare;
  const auto anfuegen = [&](const std::vector<Auflage>& auflagen) {
    const std::vector<int> neue = saetze_bilden(auflagen, abstand);
    saetze.insert(saetze.end(), neue.begin(), neue.end());
  };
  // Between a sheet and a solid it matters who hangs on whom, and by what: nodes of the solid on the edge of the sheet would be a
  // hinge.
  std::set<int> erledigte = {verschiedene, property};  // properties
  const auto typ = [](int p) { return p > 0 ? propertytyp_lesen(p) : 0; };
  for (const int p : std::set<int>(eigene.begin(), eigene.end())) {
    if (abstand >= kein_abstand || std::set{typ(p), typ(property)} != std::set<int>{PROPERTY_SCHALE, PROPERTY_SOLID}) continue;
    anfuegen(auflagen_bestimmen(sichtbare_seite(p, knoten), ziel, netz, abstand));
    erledigte.insert(p);
  }
  for (const int k : knoten) {
    const int p = eigene[k];
    if (erledigte.contains(p) || (!zugewandt.empty() && !zugewandt[k])) continue;
    if (typ(p) != PROPERTY_SOLID) {
      drehbare.push_back(k);
      continue;
    }
    int satz[koppelsatzwoerter];
    knoten_markieren(k, 10 * p + GEWAEHLT);
    if (rbe3_fuer_inkompatibles_netz_erzeugt(flaechen, k, abstand, 0, satz))
      saetze.insert(saetze.end(), satz + 1, satz + 1 + satz[0]);
    knoten_markieren(k, -1);
  }
  anfuegen(naechste_auflagen(drehbare, ziel.seiten, netz));
  return saetze;
}

int rbe3_fuer_inkompatibles_netz_erzeugt(int knoten, int property, float abstand, int projektion, int* satz) {
  return rbe3_fuer_inkompatibles_netz_erzeugt(koppelflaechen_bestimmen(property), knoten, abstand, projektion, satz);
}

}  // namespace korvex
