// Supports, equations, contacts that never open, and solids computed as shells.
#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "elements/schale_solid.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/mathe.h"
#include "model/naht.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/kopplungen.h"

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

// faktor x (direction * u) of one node, without the component `ohne`.
void richtung_anfuegen(std::vector<int>& satz, int knoten, const Richtung& r, int ohne, float faktor, float grenze) {
  for (int i = 1; i <= 3; ++i) {
    const float koeffizient = faktor * r.komponenten[i - 1];
    if (i != ohne && std::abs(koeffizient) > grenze) kopplungsterm_anfuegen(satz, knoten, i, koeffizient);
  }
}

// ---- Contacts: from word 6 to the place in word 5 {slave, status, place of its face}

// No side: it rests on nothing. A joint that stays closed leaves out who lies beside its face.
Auflage auflage_bestimmen(const int* kontakt, int slave, int stelle, bool geschlossen) {
  Auflage a = {};
  if (!stelle || !strukturknoten(slave)) return a;
  a.form = elementseite_lesen(kontakt[stelle] / 10, kontakt[stelle] % 10);
  formpunkt_setzen(a.form, 0, slave);
  if (formgewichte_bestimmen(a.form, a.gewichte) && (!geschlossen || liegt_darueber(a))) a.seite = kontakt[stelle];
  return a;
}

// The slave keeps its distance from the face, but may slide on it.
int gleitkopplung_schreiben(int typ, int slave, const Auflage& a) {
  float normale[3];
  flaechennormale_bestimmen(1, a.form.ecken, a.form.x + 1, a.form.y + 1, a.form.z + 1, normale);
  const Richtung n = richtung_bestimmen(normale);
  std::vector<int> satz = kopplung_beginnen(typ, slave, n.groesste);
  richtung_anfuegen(satz, slave, n, n.groesste, 1, vernachlaessigbar);
  for (int k = 1; k <= a.form.anzahl(); ++k)
    richtung_anfuegen(satz, a.form.knoten[k], n, 0, -a.gewichte[k - 1], vernachlaessigbar);
  return kopplung_speichern(satz);
}

struct Spalt {
  double weite = 0, anteil = 0;  // along the normal, and that as part of the face's size
  int knoten = 0;
};

// 0 for a slave beside the face, which never meets it.
Spalt spalt_bestimmen(int slave, const Auflage& a) {
  constexpr double daneben = 0.01;
  float normale[3];
  flaechennormale_bestimmen(1, a.form.ecken, a.form.x + 1, a.form.y + 1, a.form.z + 1, normale);
  Vektor weg{};
  for (int k = 1; k <= a.form.anzahl(); ++k)
    weg = weg + static_cast<double>(a.gewichte[k - 1]) * (knotenort(slave) - knotenort(a.form.knoten[k]));
  const Vektor n = vektor(normale);
  const double groesse = laenge(knotenort(a.form.knoten[1]) - knotenort(a.form.knoten[3])), weite = punktprodukt(n, weg);
  if (laenge(weg - weite * n) > daneben * groesse) return {};
  return {std::abs(weite), std::abs(weite) / groesse, slave};
}

void spalt_melden(const Spalt& s) {
  constexpr double merklich = 1e-3;
  if (s.anteil > merklich)
    berechnung_fehler(WARNUNG, std::string(spalt_geschlossen) +
                                   formatiert("\n am Knoten > %i < ist er > %.2e < weit. Mit INITIAL OPEN zaehlt er",
                                              knotennummer_lesen(s.knoten), s.weite));
}

// Each node that rests on a face gets its couplings; the record then names face and first coupling.
template <class Schreiben>
int auflagen_koppeln(int randbedingung, bool geschlossen, Schreiben schreiben) {
  int anzahl = 0;
  for (int i = KONTAKT_PAARE; i < randbedingungen_lesen(randbedingung)[KONTAKT_SEITEN]; i += 3) {
    int* kontakt = randbedingungen_lesen(randbedingung);
    const Auflage a = auflage_bestimmen(kontakt, kontakt[i], kontakt[i + 2], geschlossen);
    kontakt[i + 1] = a.seite;
    kontakt[i + 2] = a.seite ? schreiben(kontakt[i], a) : 0;
    anzahl += a.seite != 0;
  }
  return anzahl;
}

// ---- Solids computed as shells

constexpr float schraeg = 0.000001f;  // smaller components of the thickness direction do not count

Richtung dickenrichtung(int unten, int oben) {
  const float *a = knotenkoordinaten(oben), *b = knotenkoordinaten(unten);
  const float abstand[] = {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
  return richtung_bestimmen(abstand);
}

// Supports that fix the direction at both nodes keep the thickness by themselves.
bool dicke_liegt_fest(const Richtung& t, int vorgegeben) {
  for (int i = 0; i < 3; ++i)
    if (std::abs(t.komponenten[i]) > schraeg && !(vorgegeben >> i & 1)) return false;
  return true;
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
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_GLEICHUNG, k, radial + 1);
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

// Natural modes are small: a contact that is closed at the start stays so, and one that is open as well.
void smallkontakt_zu_kopplung_umwandeln(int randbedingung) {
  const bool anfangs_offen = randbedingungen_lesen(randbedingung)[KONTAKT_OPTION] != 0;
  const bool geschlossen = randbedingungstyp_lesen(randbedingung) == R_KONTAKT_GESCHLOSSEN ||
                           (berechnungsart() >= BERECHNUNG_EIGENWERTE && !anfangs_offen);
  Spalt groesster;
  const int anzahl = auflagen_koppeln(randbedingung, geschlossen, [&](int slave, const Auflage& a) {
    if (const Spalt s = spalt_bestimmen(slave, a); s.anteil > groesster.anteil) groesster = s;
    return geschlossen ? gleitkopplung_schreiben(KOPPLUNG_GLEICHUNG, slave, a) : 0;
  });
  if (geschlossen) druckrbe3_schreiben(druckrbe3_lesen() + anzahl);
  if (geschlossen && !anzahl && randbedingungstyp_lesen(randbedingung) == R_KONTAKT_KLEINES_GLEITEN) {
    const int* kontakt = randbedingungen_lesen(randbedingung);
    berechnung_fehler(WARNUNG, std::string(naht_ohne_knoten) + formatiert("\n (CONTACT zwischen > %s < und > %s <)",
                                                                          knotensetname(kontakt[KONTAKT_SLAVE]),
                                                                          knotensetname(kontakt[KONTAKT_MASTER])));
  }
  if (randbedingungstyp_lesen(randbedingung) == R_KONTAKT_KLEINES_GLEITEN && !anfangs_offen) spalt_melden(groesster);

  // The faces move behind the pairs. One that may open has no coupling: there the force stands, and analysis/kontakt finds it.
  int *kontakt = randbedingungen_lesen(randbedingung), ziel = kontakt[KONTAKT_SEITEN];
  for (int i = KONTAKT_PAARE; i < kontakt[KONTAKT_SEITEN]; i += 3)
    kontakt[ziel++] = std::exchange(kontakt[i + 1], kontakt[i + 1] && geschlossen);
}

void solid_als_schalen_verwenden() {
  const std::vector<int> vorgegeben = vorgegebene_freiheitsgrade();
  std::vector<char> vergeben(knoten_anzahl() + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i) vergeben[kopplungen_lesen(i)[2] / 10] = 1;
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!ist_solid_als_schale(e)) continue;
    const int *knoten = elementknoten_lesen(e), paare = knoten[0] / 2;
    for (int j = 1; j <= paare; ++j) {
      int unten = knoten[j], oben = knoten[j + paare];
      const Richtung t = dickenrichtung(unten, oben);
      const auto gelagert = [&](int k) { return vorgegeben[k] >> (t.groesste - 1) & 1; };
      if (!vergeben[unten] && (vergeben[oben] || (gelagert(oben) && !gelagert(unten)))) std::swap(unten, oben);
      if (vergeben[oben] || !strukturknoten(oben) || dicke_liegt_fest(t, vorgegeben[oben] & vorgegeben[unten])) continue;
      dicke_festhalten(t, oben, unten);
      vergeben[oben] = vergeben[unten] = 1;
    }
  }
}

}  // namespace korvex
