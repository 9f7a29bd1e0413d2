#include "solver/balkenreihen.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "model/einbettung.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingungsziele.h"
#include "model/rbe3.h"
#include "model/topologie.h"
#include "solver/kopplungen.h"

namespace korvex {

namespace {

constexpr int drehungen = 0x38;  // their bits in a mask

// By node: a support, a coupling or an equation names one of its rotations.
std::vector<char> genannte_drehungen() {
  std::vector<char> genannt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const std::vector<int> vorgegeben = vorgegebene_freiheitsgrade();
  for (int k = 1; k <= knoten_anzahl(); ++k) genannt[k] = (vorgegeben[k] & drehungen) != 0;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    for (int j = 2; j < k[0]; j += 2)
      if (drehungen >> (k[j] % 10 - 1) & 1) genannt[k[j] / 10] = 1;
  }
  for (int i = 1; i <= mpc_anzahl(); ++i)  // a distributing coupling whose reference node is held comes later
    if (mpctyp_lesen(i) == MPC_RBE3 && !ist_naht(i) && mpcfreiheitsgrad_lesen(i) & drehungen) genannt[mpcknoten_lesen(i)[1]] = 1;
  return genannt;
}

// Elements of beams inside solids, and by node the first node of its row: rows are what hangs together.
struct Balkenreihen {
  Knotenelemente elemente;
  std::vector<char> innen;  // by element
  std::vector<int> reihe;   // by node; 0 = it lies in none

  int wurzel(int k) {
    while (reihe[k] != k) k = reihe[k] = reihe[reihe[k]];
    return k;
  }
};

Balkenreihen balkenreihen_bestimmen() {
  Balkenreihen r;
  if (!ersten_suchen(element_anzahl(), [](int e) { return elementtyp_lesen(e) == E_BALKEN; })) return r;
  r.elemente = knotenelemente_bestimmen();
  r.innen.resize(static_cast<std::size_t>(element_anzahl()) + 1);
  r.reihe.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementtyp_lesen(e) != E_BALKEN || drehbarkeit_bestimmen(e) != DREHBAR || !liegt_im_volumen(e, r.elemente)) continue;
    r.innen[e] = 1;
    const int a = elementknoten_lesen(e)[1], b = elementknoten_lesen(e)[2];
    for (const int k : {a, b})
      if (!r.reihe[k]) r.reihe[k] = k;
    r.reihe[r.wurzel(a)] = r.wurzel(b);
  }
  return r;
}

// The direction of the row at this node. Nothing where another row crosses it: that one would have to bend.
std::optional<Vektor> achse_bestimmen(const Balkenreihen& r, int knoten) {
  constexpr double quer = 0.7;
  Vektor summe{};
  for (const int e : setinhalt(r.elemente.am_knoten(knoten))) {
    if (!r.innen[e]) continue;
    const Vektor weg = knotenort(elementknoten_lesen(e)[2]) - knotenort(elementknoten_lesen(e)[1]), t = 1 / laenge(weg) * weg;
    const double laengs = punktprodukt(t, summe);
    if (std::abs(laengs) < quer * laenge(summe)) return {};
    summe = summe + (laengs < 0 ? -1 : 1) * t;
  }
  return 1 / laenge(summe) * summe;
}

bool verlaesst_das_volumen(const Balkenreihen& r, int knoten) {
  return std::ranges::any_of(setinhalt(r.elemente.am_knoten(knoten)), [&](int e) {
    return !r.innen[e] && drehbarkeit_bestimmen(e) == DREHBAR && !liegt_im_volumen(e, r.elemente);
  });
}

std::vector<int> umgebung_bestimmen(const Balkenreihen& r, int knoten) {
  std::vector<int> umgebung;
  for (const int e : setinhalt(r.elemente.am_knoten(knoten)))
    if (drehbarkeit_bestimmen(e) == NICHT_DREHBAR)
      for (const int k : setinhalt(elementknoten_lesen(e))) umgebung.push_back(k);
  std::ranges::sort(umgebung);
  const auto [doppelte, ende] = std::ranges::unique(umgebung);
  umgebung.erase(doppelte, ende);
  return umgebung;
}

// What the way of each node adds to the turn about the axis: inv(M) a x d.
std::vector<Vektor> anteile_bestimmen(const Balkenfuss& f) {
  Vektor mitte{}, x{}, y{}, z{};  // x, y, z: rows of M
  for (const int k : f.umgebung) mitte = mitte + 1. / static_cast<double>(f.umgebung.size()) * knotenort(k);
  std::vector<Vektor> anteile;
  for (const int k : f.umgebung) {
    const Vektor d = anteile.emplace_back(knotenort(k) - mitte);
    const double q = punktprodukt(d, d);
    x = x + Vektor{q, 0, 0} - d.x * d;
    y = y + Vektor{0, q, 0} - d.y * d;
    z = z + Vektor{0, 0, q} - d.z * d;
  }
  const Vektor v = 1 / spatprodukt(x, y, z) *
                   (f.achse.x * kreuzprodukt(y, z) + f.achse.y * kreuzprodukt(z, x) + f.achse.z * kreuzprodukt(x, y));
  for (Vektor& a : anteile) a = kreuzprodukt(v, a);
  return anteile;
}

// factor x (direction * value) of three components, without the one that is there already.
void vektor_anfuegen(std::vector<int>& satz, int knoten, int erste, const Vektor& richtung, double faktor, int ohne = -1) {
  constexpr double vernachlaessigbar = 1e-7;
  const double komponenten[] = {richtung.x, richtung.y, richtung.z};
  for (int i = 0; i < 3; ++i)
    if (i != ohne && std::abs(komponenten[i]) > vernachlaessigbar * laenge(richtung))
      kopplungsterm_anfuegen(satz, knoten, erste + i, faktor * komponenten[i]);
}

}  // namespace

std::vector<Balkenfuss> balkenfuesse_bestimmen() {
  Balkenreihen r = balkenreihen_bestimmen();
  if (r.reihe.empty()) return {};
  const std::vector<char> genannt = genannte_drehungen();
  std::vector<char> hat_fuss(r.reihe.size());  // by first node of the row, also where it needs none
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (r.reihe[k] && genannt[k]) hat_fuss[r.wurzel(k)] = 2;
  std::vector<Balkenfuss> fuesse;
  for (const bool irgendwo : {false, true})  // a row that ends in the solid may be held at any node
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      if (!r.reihe[k]) continue;
      char& schon = hat_fuss[r.wurzel(k)];
      if (schon == 2 || (irgendwo ? schon : !verlaesst_das_volumen(r, k))) continue;
      const std::optional<Vektor> achse = achse_bestimmen(r, k);
      if (!achse) continue;
      fuesse.push_back({k, *achse, umgebung_bestimmen(r, k)});
      schon = 1;
    }
  return fuesse;
}

void balkenfuesse_halten(const std::vector<Balkenfuss>& fuesse) {
  for (const Balkenfuss& f : fuesse) {
    const double a[] = {f.achse.x, f.achse.y, f.achse.z};
    const int groesste = static_cast<int>(std::ranges::max_element(a, {}, [](double x) { return std::abs(x); }) - a);
    std::vector<int> satz = kopplung_beginnen(KOPPLUNG_BALKENREIHE, f.knoten, 4 + groesste);
    vektor_anfuegen(satz, f.knoten, 4, f.achse, 1 / a[groesste], groesste);
    const std::vector<Vektor> anteile = anteile_bestimmen(f);
    for (std::size_t i = 0; i < anteile.size(); ++i) vektor_anfuegen(satz, f.umgebung[i], 1, anteile[i], -1 / a[groesste]);
    kopplung_speichern(satz);
  }
}

}  // namespace korvex
