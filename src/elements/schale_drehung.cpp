#include "elements/schale_drehung.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>

#include "elements/schale_normalen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koerper.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/matrizen.h"
#include "model/mpc.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/randbedingungsziele.h"
#include "model/text.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr double schraeg = 1e-3;
constexpr double meint_den_spin = 0.9;  // part of the normal that the held axes have

// A support leaves these terms out: who writes a coupling adds one with the factor 0 where it has but a single term.
template <class F>
void terme_besuchen(const int* kopplung, F f) {  // f(node, component, factor)
  for (const Kopplungsterm& t : gleichungsterme(kopplung))
    if (t.faktor() != 0) f(t.knoten(), t.komponente(), t.faktor());
}

bool ist_drehung(int knoten, int komponente) { return komponente > 3 && komponente <= bewegungsfreiheitsgrade(knoten); }

bool ist_anbindung(int typ) { return typ == KOPPLUNG_RBE3 || typ == KOPPLUNG_EIGENER_HEBEL || typ == KOPPLUNG_MITTELBEWEGUNG; }

// What a coupling does to the rotations that it names. Ties follow their surface, and an equation of one node is a support: these
// only pass on what turns one of their nodes.
Drehungsteilnahme kopplungsteilnahme(const int* kopplung) {
  bool ein_knoten = true, wird_gedreht = false;
  terme_besuchen(kopplung, [&](int k, int komponente, double) {
    wird_gedreht |= ist_drehung(k, komponente) && laufzustand.schalennormalen.drehung[k] == WIRD_GEDREHT;
    ein_knoten = ein_knoten && k == kopplung[2] / 10;
  });
  return !wird_gedreht && (ein_knoten || ist_anbindung(kopplung[1])) ? DREHT_GEKOPPELT : WIRD_GEDREHT;
}

// Across which plane of symmetry a node may lie: supports hold all but its turn about that axis. Many leave the spin of a sheet
// to itself where it runs across the plane, and hold one rotation and the way. Without length where it is none.
Vektor schnittachse(int knoten, const Halteachsen& drehungen, const Halteachsen& wege) {
  if (wege.size() == 3) return {};  // clamped: in such a plane it may move
  if (drehungen.size() == 2) return kreuzprodukt(drehungen[0], drehungen[1]);
  if (drehungen.size() != 1 || wege.size() != 1 || std::abs(punktprodukt(drehungen[0], wege[0])) > schraeg) return {};
  const auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  for (int g = erste_gruppe[knoten]; g; g = gruppen[g].naechste) {
    const Vektor n = normiert(gruppen[g].summe);
    const double quer = punktprodukt(n, wege[0]), spin = punktprodukt(n, drehungen[0]);
    if (1 - 2 * quer * quer < glatte_kante || spin * spin > meint_den_spin) return {};
  }
  return wege[0];
}

// Then its other half would lie on it, without a fold: it isn't cut there, but held by an edge that may move in the plane.
bool liegt_in_der_ebene(const Vektor& normale, const Vektor& achse) {
  const double quer = punktprodukt(normale, achse);
  return 2 * quer * quer - 1 > glatte_kante;
}

// A support that holds rotations has no say in them, one that turns a node about the normal of its shell has.
bool dreht_um_normale(const int* b, int knoten) {
  for (int g = laufzustand.schalennormalen.erste_gruppe[knoten]; g; g = laufzustand.schalennormalen.gruppen[g].naechste) {
    const Vektor& n = laufzustand.schalennormalen.gruppen[g].summe;
    const double komponenten[] = {n.x, n.y, n.z};
    for (int i = 0; i < 3; ++i)
      if (b[RW_STELLE] >> (3 + i) & 1 && std::abs(komponenten[i]) > schraeg * laenge(n)) return true;
  }
  return false;
}

// By node: a joint asks for its rotations.
std::vector<bool> verbundene_knoten() {
  std::vector<bool> verbunden(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int* kopplung = verbindungen_lesen(i);
    if (!ist_anbindung(kopplung[1])) continue;
    terme_besuchen(kopplung, [&](int k, int komponente, double) { verbunden[k] = verbunden[k] || ist_drehung(k, komponente); });
  }
  return verbunden;
}

// A way and a turn about the middle of a part, in parts of its size.
struct Starrbewegung {
  Vektor weg, drehung;
};

// What supports leave of the motions of a part when they hold its ways alone.
std::vector<Starrbewegung> freie_bewegungen(const std::vector<Starrbewegung>& gehalten) {
  constexpr int n = 6;
  double A[n * n] = {}, V[n * n];
  for (const auto& [w, d] : gehalten) {
    const double zeile[] = {w.x, w.y, w.z, d.x, d.y, d.z};
    for (int i = 0; i < n * n; ++i) A[i] += zeile[i / n] * zeile[i % n];
  }
  jacobiverfahren(n, 0, A, V);
  std::vector<Starrbewegung> frei;
  for (int i = 0; i < n && A[(n + 1) * i] <= schraeg * schraeg; ++i)
    frei.push_back({{V[i], V[n + i], V[2 * n + i]}, {V[3 * n + i], V[4 * n + i], V[5 * n + i]}});
  return frei;
}

// By node: without the rotations that its supports hold there, its part could turn about it, and not only by tilting its surface.
// At a fold this would tilt one of the sides, and that holds the other.
std::vector<bool> drehpunkte_bestimmen(const std::vector<Halteachsen>& gehalten) {
  constexpr double kippt_nur = 0.02;  // of the turn: so much of it a sheet that isn't quite flat has about its normal
  const std::vector<int> teile = verbundene_koerper_bestimmen();  // joints hold parts together
  const std::vector<Halteachsen> wege = gehaltene_achsen(HAELT_WEGE);
  std::vector<Kasten> kasten(teile.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) kasten[teile[k]].aufnehmen(knotenort(k));
  const auto arm = [&](int k) {
    const Kasten& teil = kasten[teile[k]];
    return teil.diagonale() > 0 ? 1 / teil.diagonale() * (knotenort(k) - teil.mitte()) : Vektor{};
  };
  std::map<int, std::vector<Starrbewegung>> bewegungen;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    for (const Vektor& a : wege[k]) bewegungen[teile[k]].push_back({a, kreuzprodukt(arm(k), a)});
  for (auto& [teil, b] : bewegungen) b = freie_bewegungen(b);
  std::vector<bool> drehpunkte(teile.size());
  const auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (gehalten[k].empty() || !erste_gruppe[k]) continue;
    drehpunkte[k] = std::ranges::any_of(bewegungen[teile[k]], [&](const Starrbewegung& b) {
      if (laenge(b.weg + kreuzprodukt(b.drehung, arm(k))) > schraeg) return false;
      for (int g = erste_gruppe[k]; g; g = gruppen[g].naechste)
        if (std::abs(punktprodukt(b.drehung, normiert(gruppen[g].summe))) <= kippt_nur) return false;
      return true;
    });
  }
  return drehpunkte;
}

// One rotation that is held about a leaning axis can clamp the edge of a sheet, or can be meant for its spin alone.
void gedeutete_drehung_melden(const std::vector<Halteachsen>& gehalten, const std::vector<Halteachsen>& schnitte) {
  const auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  const int knoten = ersten_suchen(knoten_anzahl(), [&](int k) {
    if (drehung[k] != WIRD_GEHALTEN || gehalten[k].size() != 1 || !schnitte[k].empty()) return false;
    const double anteil = punktprodukt(normiert(gruppen[erste_gruppe[k]].summe), gehalten[k][0]);
    return anteil * anteil > 1 - meint_den_spin;
  });
  if (knoten)
    berechnung_fehler(TEXT,
                      formatiert(" Eine einzelne gehaltene Drehung spannt ein schraeges Blech ein, zuerst am Knoten > %i <.\n"
                                 " Gelenkige Raender brauchen keine",
                                 knotennummer_lesen(knoten)));
}

// A support holds axes of the model, and a shell may lean from them. Then its tilt would give way to the support by a large spin,
// which costs nothing: a clamped edge would be a hinge. So the spin of such a node is held as well. But
//
// - who turns a node, or is glued to it, turns its surface, too. So does a node about which its part would turn otherwise. In a
//   plane of symmetry nothing that is glued turns: half of a surface alone would drag it to its side.
// - nothing is left to hold where an axis is the normal, or almost.
// - at a fold, also one in a plane of symmetry, each side holds the spin of the other.
void gehaltene_spins_bestimmen(bool melden) {
  auto& [erste_gruppe, gruppen, drehung] = laufzustand.schalennormalen;
  const std::vector<Halteachsen> gehalten = gehaltene_achsen(HAELT_DREHUNGEN);
  if (std::ranges::all_of(gehalten, &Halteachsen::empty)) return;
  const std::vector<Halteachsen> schnitte = schnittebenen_suchen();
  const std::vector<bool> verbunden = verbundene_knoten();
  const std::vector<bool> drehpunkte = drehpunkte_bestimmen(gehalten);
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (gehalten[k].empty() || !erste_gruppe[k]) continue;
    const auto& [n, weitere] = gruppen[erste_gruppe[k]];
    double anteil = 0;
    for (const Vektor& a : gehalten[k]) anteil += punktprodukt(n, a) * punktprodukt(n, a) / punktprodukt(n, n);
    if (drehpunkte[k])
      drehung[k] = WIRD_GEDREHT;
    else if (!weitere && anteil < meint_den_spin && drehung[k] != WIRD_GEDREHT)
      drehung[k] = verbunden[k] && schnitte[k].empty() ? WIRD_GEDREHT : WIRD_GEHALTEN;
  }
  if (melden) gedeutete_drehung_melden(gehalten, schnitte);
}

// Where nodes turn far, ties ask for all rotations of those who lead. These have to follow their surface: nothing else would stop
// their spin. Who hangs with his rotations has his spin from them.
void traeger_binden(std::vector<Drehungsteilnahme>& drehung) {
  std::vector<char> haengt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (const int stelle = kopplungen_lesen(i)[2]; ist_drehung(stelle / 10, stelle % 10)) haengt[stelle / 10] = 1;
  for (int i = 1; i <= verbindungs_anzahl(); ++i)
    terme_besuchen(verbindungen_lesen(i), [&](int k, int komponente, double) {
      if (!haengt[k] && ist_drehung(k, komponente)) drehung[k] = WIRD_GEDREHT;
    });
}

void gedrehte_knoten_bestimmen() {
  std::vector<Drehungsteilnahme>& drehung = laufzustand.schalennormalen.drehung;
  drehung.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, DREHT_FREI);
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN)
      for (int i = 1; i <= 2; ++i) drehung[elementknoten_lesen(e)[i]] = WIRD_GEDREHT;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_PUNKTLAST && b[RW_STELLE] > 3)
      for (const int k : zielknoten(b)) drehung[k] = WIRD_GEDREHT;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* b = randbedingungen_lesen(i); b[RW_TYP] == R_VERSCHIEBUNG && integer2float(b[RW_WERT]) != 0)
      for (const int k : zielknoten(b))
        if (dreht_um_normale(b, k)) drehung[k] = WIRD_GEDREHT;

  for (bool weiter = true; weiter;) {
    weiter = false;
    for (int i = 1; i <= verbindungs_anzahl(); ++i) {
      const int* kopplung = verbindungen_lesen(i);
      const Drehungsteilnahme teilnahme = kopplungsteilnahme(kopplung);
      terme_besuchen(kopplung, [&](int k, int komponente, double) {
        if (!ist_drehung(k, komponente) || drehung[k] >= teilnahme) return;
        drehung[k] = teilnahme;
        weiter = true;
      });
    }
  }
  if (geometrisch_nichtlinear()) traeger_binden(drehung);
}

}  // namespace

Vektor rest_bestimmen(const Halteachsen& achsen, const Vektor& richtung) {
  Vektor rest = richtung;
  for (const Vektor& a : achsen) rest = rest - punktprodukt(a, rest) * a;
  return rest;
}

double freier_anteil(const Halteachsen& gehalten, const Vektor& richtung) {
  return laenge(rest_bestimmen(gehalten, richtung)) / laenge(richtung);
}

void achse_hinzufuegen(Halteachsen& achsen, const Vektor& neue) {
  const Vektor rest = rest_bestimmen(achsen, neue);
  if (laenge(rest) > schraeg * laenge(neue)) achsen.push_back(normiert(rest));
}

std::vector<Halteachsen> gehaltene_achsen(Halteart art) {
  std::vector<Halteachsen> gehalten(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int *b = randbedingungen_lesen(i), maske = b[RW_STELLE] >> art & 7;
    if (b[RW_TYP] != R_VERSCHIEBUNG || !maske) continue;
    for (const int k : zielknoten(b))
      for (int j = 0; j < 3 && bewegungsfreiheitsgrade(k) >= art + 3; ++j)
        if (maske >> j & 1) achse_hinzufuegen(gehalten[k], modellachsen[j]);
  }
  for (int i = 1; i <= verbindungs_anzahl(); ++i) {
    const int *kopplung = verbindungen_lesen(i), knoten = kopplung[2] / 10;
    if (bewegungsfreiheitsgrade(knoten) < art + 3) continue;
    Vektor achse{};
    bool eigene = true;
    terme_besuchen(kopplung, [&](int k, int komponente, double faktor) {
      const int j = komponente - 1 - art;
      eigene = eigene && k == knoten && j >= 0 && j < 3;
      if (eigene) achse = achse + faktor * modellachsen[j];
    });
    if (eigene) achse_hinzufuegen(gehalten[knoten], achse);
  }
  return gehalten;
}

std::vector<Halteachsen> schnittebenen_suchen() {
  const std::vector<Halteachsen> drehungen = gehaltene_achsen(HAELT_DREHUNGEN), wege = gehaltene_achsen(HAELT_WEGE);
  std::vector<Halteachsen> schnitte(drehungen.size());
  if (laufzustand.schalennormalen.erste_gruppe.empty()) return schnitte;
  std::vector<Vektor> achsen(drehungen.size());
  for (int k = 1; k <= knoten_anzahl(); ++k) achsen[k] = schnittachse(k, drehungen[k], wege[k]);
  for (int element = 1; element <= element_anzahl(); ++element) {
    if (!ist_schale(elementtyp_lesen(element))) continue;
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
    if (std::ranges::all_of(knoten, [&](int k) { return achsen[k] == Vektor{}; })) continue;
    const Vektor normale = gewoelbte_normale(element, 0);
    for (const int k : knoten) {
      const Vektor& a = achsen[k];
      if (a == Vektor{}) continue;
      const auto ebenso_gehalten = [&](int j) { return std::abs(punktprodukt(achsen[j], a)) > 1 - schraeg; };
      const auto mehr_gehalten = [&](int j) {
        return std::ranges::all_of(drehungen[k],
                                   [&](const Vektor& d) { return laenge(rest_bestimmen(drehungen[j], d)) < schraeg; });
      };
      const auto liegt_quer = [&](int j) {
        const Vektor weg = knotenort(j) - knotenort(k);
        return std::abs(punktprodukt(weg, a)) <= schraeg * laenge(weg);
      };
      if (liegt_in_der_ebene(normale, a) ||
          std::ranges::any_of(knoten, [&](int j) { return ebenso_gehalten(j) && !liegt_quer(j); }))
        continue;
      for (const int j : knoten)
        if (j != k && mehr_gehalten(j) && liegt_quer(j)) achse_hinzufuegen(schnitte[j], a), achse_hinzufuegen(schnitte[k], a);
    }
  }
  return schnitte;
}

void schalendrehungen_bestimmen() {
  if (laufzustand.schalennormalen.erste_gruppe.empty()) return;
  const bool erster_aufbau = laufzustand.schalennormalen.drehung.empty();
  gedrehte_knoten_bestimmen();
  gehaltene_spins_bestimmen(erster_aufbau);
}

// A joint doesn't ask for the spin, but for a hair where coordinates are rounded. With nothing to resist it, it would give way.
double spinbindung(int knoten) {
  constexpr double weich = 1e-4;  // from 1e-6 to 1e-2 the results are the same
  const Drehungsteilnahme d = laufzustand.schalennormalen.drehung[knoten];
  return d == WIRD_GEDREHT ? 1 : d == DREHT_GEKOPPELT ? weich : 0;
}

bool schalenspin_ist_gehalten(int knoten) { return laufzustand.schalennormalen.drehung[knoten] == WIRD_GEHALTEN; }

Vektor ohne_gehaltenen_spin(int knoten, const Vektor& drehung) {
  const auto& [erste_gruppe, gruppen, teilnahme] = laufzustand.schalennormalen;
  if (teilnahme.empty() || !schalenspin_ist_gehalten(knoten)) return drehung;
  return rest_bestimmen({normiert(gruppen[erste_gruppe[knoten]].summe)}, drehung);
}

bool schalenspin_ist_frei(int knoten) {
  if (laufzustand.schalennormalen.drehung[knoten] != DREHT_FREI || (*knotenfixierung(knoten) >> 3 & 7) != 0) return false;
  const int g = laufzustand.schalennormalen.erste_gruppe[knoten];
  return !g || !laufzustand.schalennormalen.gruppen[g].naechste;
}

}  // namespace korvex
