#include "couplings/kopplungen_randbedingungen.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "contact/kontaktpartner.h"
#include "contact/rundflaeche.h"
#include "couplings/kontakthalt.h"
#include "elements/schale_drehung.h"
#include "elements/schale_solid.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr float vernachlaessigbar = 0.0001f;

// A direction whose largest component is 1: that degree of freedom follows the two others.
struct Richtung {
  int groesste;  // 1 to 3
  float komponenten[3];
};

Richtung richtung_bestimmen(const float* v) {
  const float x = std::abs(v[0]), y = std::abs(v[1]), z = std::abs(v[2]);
  Richtung r{x > y && x > z ? 1 : y > z && y >= x ? 2 : 3, {v[0], v[1], v[2]}};
  for (float& k : r.komponenten) k /= v[r.groesste - 1];
  return r;
}

Richtung richtung_bestimmen(const Vektor& v) {
  float komponenten[3];
  ablegen(v, komponenten);
  return richtung_bestimmen(komponenten);
}

// faktor x (direction * u) of one node, without the component `ohne`.
void richtung_anfuegen(std::vector<int>& satz, int knoten, const Richtung& r, int ohne, float faktor, float grenze) {
  for (int i = 1; i <= 3; ++i) {
    const float koeffizient = faktor * r.komponenten[i - 1];
    if (i != ohne && std::abs(koeffizient) > grenze) kopplungsterm_anfuegen(satz, knoten, i, koeffizient);
  }
}

// ---- Contacts that keep their places: formats/abaqus_kontakt.h has the record

struct Gleitstelle {
  int slave = 0, seite = 0, paar = 0;  // no side: it rests on nothing
  Formpunkte form = {};
  float lokal[2] = {}, gewichte[groesste_seite] = {};
  Vektor normale = {};
};

Gleitstelle gleitstelle_bestimmen(int slave, int seite, const Knotennormalen& normalen) {
  Gleitstelle g = {.slave = slave};
  g.form = seite_lesen(seite);
  formpunkt_setzen(g.form, 0, slave);
  if (!strukturknoten(slave) || formkoordinaten_bestimmen(g.form, g.lokal) >= kein_abstand) return g;
  mpcwerte_begrenzen(g.form.ecken, g.lokal);
  g.normale = rundpunkt_bestimmen(g.form, false, normalen, g.lokal, g.gewichte);
  g.seite = seite;
  return g;
}

// The slave keeps its distance from the face, but may slide on it.
int gleitkopplung_schreiben(const Gleitstelle& g) {
  const Richtung n = richtung_bestimmen(g.normale);
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, g.slave, n.groesste);
  richtung_anfuegen(satz, g.slave, n, n.groesste, 1, vernachlaessigbar);
  for (int k = 1; k <= g.form.anzahl(); ++k)
    richtung_anfuegen(satz, g.form.knoten[k], n, 0, -g.gewichte[k - 1], vernachlaessigbar);
  return kopplung_speichern(satz);
}

// A coupling that names nothing but supports ties nothing, and tells where their values do not fit. True: see kopplungen.h
bool gleitkopplungen_schreiben(int randbedingung, const std::vector<Gleitstelle>& stellen) {
  const Kontaktlager lager = kontaktlager_bestimmen(gehaltene_achsen(HAELT_WEGE));
  std::vector<Haltestelle> halt;
  for (const Gleitstelle& g : stellen) {
    Haltestelle& h = halt.emplace_back(Haltestelle{.slave = g.slave});
    h.knoten_anfuegen(lager, g.slave, g.normale);
    for (int k = 1; k <= g.form.anzahl(); ++k)
      h.knoten_anfuegen(lager, g.form.knoten[k], static_cast<double>(g.gewichte[k - 1]) * g.normale);
  }
  const std::vector<char> gehalten = gehaltene_stellen(halt);
  for (std::size_t i = 0; i < stellen.size(); ++i) {
    if (gehalten[i] && halt[i].frei > vernachlaessigbar) continue;
    Kontaktpaar& p = kontaktpaare(randbedingung)[stellen[i].paar];
    p.kraft = 1;
    p.flaeche = gleitkopplung_schreiben(stellen[i]);
  }
  return std::ranges::any_of(halt, &Haltestelle::stoppt);
}

// Along the normal. 0 for a slave beside the face, which never meets it.
double spalt_bestimmen(const Gleitstelle& g, const Knotennormalen& normalen) {
  constexpr double daneben = 0.01;
  const Vektor weg = hebel_bestimmen(g.form, g.gewichte);
  const double hoehe = punktprodukt(g.normale, weg);
  if (laenge(weg - hoehe * g.normale) > daneben * seitengroesse(g.form)) return 0;
  return std::abs(hoehe - rundung_bestimmen(g.form, normalen, g.gewichte));
}

bool ist_ecke(int knoten, const Knotenelemente& netz) {
  return std::ranges::any_of(netz.am_knoten(knoten), [&](int e) {
    const int *erste = elementknoten_lesen(e) + 1, *ende = erste + elementgestalt(elementtyp_lesen(e)).ecken;
    return std::find(erste, ende, knoten) != ende;
  });
}

// The largest one. The middles of straight edges stand behind a round surface, and sheets are drawn as their middle surfaces.
void spalt_melden(const std::vector<Gleitstelle>& stellen, const Knotennormalen& normalen) {
  constexpr double merklich = 1e-3;
  const Knotenelemente netz = knotenelemente_bestimmen();
  double groesster = 0, weite = 0;
  int knoten = 0;
  for (const Gleitstelle& g : stellen) {
    const double spalt = spalt_bestimmen(g, normalen), anteil = spalt / seitengroesse(g.form);
    if (anteil <= std::max(merklich, groesster) || !ist_ecke(g.slave, netz) ||
        ist_halbe_blechdicke(spalt, g.slave, g.seite, netz))
      continue;
    groesster = anteil, weite = spalt, knoten = g.slave;
  }
  if (knoten)
    berechnung_fehler(WARNUNG, std::string(spalt_geschlossen) +
                                   formatiert("\n am Knoten > %i < ist er > %.2e < weit. Mit INITIAL OPEN zaehlt er",
                                              knotennummer_lesen(knoten), weite));
}

// The places keep their normals while the part turns: all around a pin these hold it.
void fehlende_drehung_melden(const std::vector<Gleitstelle>& stellen, const int* kontakt) {
  constexpr double schraeg = 0.1, entgegen = 0.7;  // flat faces, slots and square holes have none between the two
  if (!geometrisch_nichtlinear()) return;
  const auto zeigt = [&](double von, double bis) {
    return std::ranges::any_of(stellen, [=, &stellen](const Gleitstelle& g) {
      const double cosinus = punktprodukt(g.normale, stellen[0].normale);
      return von < cosinus && cosinus < bis;
    });
  };
  if (zeigt(-HUGE_VAL, -entgegen) && zeigt(-entgegen, -schraeg) && zeigt(schraeg, entgegen))
    berechnung_fehler(WARNUNG, formatiert(kontakt_dreht_nicht.data(), formatiert("%s, %s", knotensetname(kontakt[KONTAKT_SLAVE]),
                                                                                 knotensetname(kontakt[KONTAKT_MASTER]))));
}

// ---- Solids computed as shells

constexpr float schraeg = 0.000001f;  // smaller components of the thickness direction do not count

Richtung dickenrichtung(int unten, int oben) {
  const float *a = knotenkoordinaten(oben), *b = knotenkoordinaten(unten);
  const float abstand[] = {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
  return richtung_bestimmen(abstand);
}

// By node: the directions in which supports or couplings lead it. A plane of symmetry does so along the sheet, and leaves its
// thickness free.
std::vector<Halteachsen> gefuehrte_richtungen(std::vector<Halteachsen> richtungen) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int *k = kopplungen_lesen(i), knoten = k[2] / 10;
    Vektor richtung{};
    for (const Kopplungsterm& t : gleichungsterme(k))
      if (t.knoten() == knoten && t.komponente() <= 3) richtung = richtung + t.faktor() * modellachsen[t.komponente() - 1];
    if (k[2] % 10 <= 3) achse_hinzufuegen(richtungen[knoten], richtung);
  }
  return richtungen;
}

// The distance stays, measured along the line between the two nodes.
void dicke_festhalten(const Richtung& t, int abhaengiger, int knoten) {
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, abhaengiger, t.groesste);
  richtung_anfuegen(satz, abhaengiger, t, t.groesste, 1, schraeg);
  richtung_anfuegen(satz, knoten, t, 0, -1, schraeg);
  kopplung_speichern(satz);
}

}  // namespace

void zylinderlagerung_zu_kopplung_umwandeln(int randbedingung) {
  const int* b = randbedingungen_lesen(randbedingung);
  const int achse = b[RW_STELLE] - 1;
  if (achse < 0 || achse > 2) return;
  for (const int k : zielknoten(b)) {
    if (!strukturknoten(k)) continue;
    float r[3];
    for (int i = 0; i < 3; ++i) r[i] = i == achse ? 0 : knotenkoordinaten(k)[i] - integer2float(b[RW_WERT + i]);
    vektor_normieren(3, r);
    int radial = (achse + 1) % 3, quer = (achse + 2) % 3;
    if (radial > quer) std::swap(radial, quer);
    if (std::abs(r[radial]) <= std::abs(r[quer])) std::swap(radial, quer);
    if (r[radial] == 0) continue;  // on the axis
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_ZYLINDERLAGER, k, radial + 1);
    kopplungsterm_anfuegen(satz, k, quer + 1, (std::abs(r[quer]) < 1e-9f ? 1e-9f : r[quer]) / r[radial]);
    kopplung_speichern(satz);
  }
}

void equation_zu_kopplung_umwandeln(int randbedingung) {
  const int* b = randbedingungen_lesen(randbedingung);
  const double erster = integer2float(b[4]);
  std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, b[2], b[3]);
  for (int i = 5; i + 2 <= b[0]; i += 3) kopplungsterm_anfuegen(satz, b[i], b[i + 1], integer2float(b[i + 2]) / erster);
  kopplung_speichern(satz);
}

// Natural modes are small: a contact that is closed at the start stays so, and one that is open as well. One that may open has no
// coupling: its pairs have the force in word 1, and contactforces/kontakt finds it.
bool smallkontakt_zu_kopplung_umwandeln(int randbedingung) {
  int* kontakt = randbedingungen_lesen(randbedingung);
  const bool kann_sich_oeffnen = kontakt[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN, anfangs_offen = kontakt[KONTAKT_OPTION] != 0;
  const bool geschlossen = !kann_sich_oeffnen || (berechnungsart() >= BERECHNUNG_EIGENWERTE && !anfangs_offen);
  const Knotennormalen normalen = knotennormalen_bestimmen({kontakt + kontakt[KONTAKT_SEITEN], kontakt + kontakt[0] + 1});
  std::vector<Gleitstelle> stellen;
  int* seite = kontakt + kontakt[KONTAKT_SEITEN];
  for (int i = 0; i < std::ssize(kontaktpaare(randbedingung)); ++i) {
    Kontaktpaar& p = kontaktpaare(randbedingung)[i];
    p.kraft = p.flaeche = 0;
    Gleitstelle g = gleitstelle_bestimmen(p.knoten, *seite, normalen);
    g.paar = i;
    *seite++ = g.seite;
    if (g.seite) stellen.push_back(g);
  }
  const bool stoppt = geschlossen && gleitkopplungen_schreiben(randbedingung, stellen);
  const auto gekoppelt = std::ranges::count_if(kontaktpaare(randbedingung), [](const Kontaktpaar& p) { return p.kraft != 0; });
  druckrbe3_schreiben(druckrbe3_lesen() + static_cast<int>(gekoppelt));
  if (kann_sich_oeffnen && !anfangs_offen) spalt_melden(stellen, normalen);
  fehlende_drehung_melden(stellen, kontakt);
  return stoppt;
}

void solid_als_schalen_verwenden() {
  if (!ersten_suchen(element_anzahl(), ist_solid_als_schale)) return;
  const std::vector<Halteachsen> gelagert = gehaltene_achsen(HAELT_WEGE);
  std::vector<Halteachsen> gefuehrt = gefuehrte_richtungen(gelagert);
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!ist_solid_als_schale(e)) continue;
    const int *knoten = elementknoten_lesen(e), paare = knoten[0] / 2;
    for (int j = 1; j <= paare; ++j) {
      int unten = knoten[j], oben = knoten[j + paare];
      const Richtung t = dickenrichtung(unten, oben);
      const Vektor dicke = vektor(t.komponenten);
      if (dicke_ist_gelagert(gelagert, unten, oben)) continue;  // the element has a stiffness there
      if (ist_schon_gehalten(gefuehrt[oben], dicke)) std::swap(unten, oben);
      if (ist_schon_gehalten(gefuehrt[oben], dicke) || !strukturknoten(oben)) continue;
      dicke_festhalten(t, oben, unten);
      gefuehrt[oben] = gefuehrt[unten] = {std::begin(modellachsen), std::end(modellachsen)};
    }
  }
}

}  // namespace korvex
