#include "couplings/balkenreihen.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "elements/direktor.h"
#include "mesh/einbettung.h"
#include "mesh/rbe3.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/traegheit.h"

namespace korvex {

namespace {

constexpr int drehungen = 0x38;  // their bits in a mask

// By node: a support, a coupling or an equation names one of its rotations.
std::vector<char> genannte_drehungen() {
  std::vector<char> genannt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const std::vector<int> vorgegeben = vorgegebene_freiheitsgrade();
  for (int k = 1; k <= knoten_anzahl(); ++k) genannt[k] = (vorgegeben[k] & drehungen) != 0;
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    for (const Kopplungsterm& t : gleichungsterme(kopplungen_lesen(i)))
      if (drehungen >> (t.komponente() - 1) & 1) genannt[t.knoten()] = 1;
  for (int i = 1; i <= mpc_anzahl(); ++i)  // a distributing coupling whose reference node is held comes later
    if (mpctyp_lesen(i) == MPC_RBE3 && !ist_naht(i) && mpcfreiheitsgrad_lesen(i) & drehungen) genannt[mpcknoten_lesen(i)[1]] = 1;
  return genannt;
}

// Elements of beams inside solids, and by node the first node of its row: rows are what hangs together.
struct Balkenreihen {
  Knotenelemente elemente;
  std::vector<char> innen;  // by element
  std::vector<int> reihe;   // by node; 0 = it lies in none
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
    r.reihe[wurzel(r.reihe, a)] = wurzel(r.reihe, b);
  }
  return r;
}

// The direction of the row at this node. Nothing where another row crosses it: that one would have to bend.
std::optional<Vektor> achse_bestimmen(const Balkenreihen& r, int knoten) {
  constexpr double quer = 0.7;
  Vektor summe{};
  for (const int e : r.elemente.am_knoten(knoten)) {
    if (!r.innen[e]) continue;
    const Vektor weg = knotenort(elementknoten_lesen(e)[2]) - knotenort(elementknoten_lesen(e)[1]), t = normiert(weg);
    const double laengs = punktprodukt(t, summe);
    if (std::abs(laengs) < quer * laenge(summe)) return {};
    summe = summe + (laengs < 0 ? -1 : 1) * t;
  }
  if (summe == Vektor{}) return {};
  return normiert(summe);
}

bool verlaesst_das_volumen(const Balkenreihen& r, int knoten) {
  return std::ranges::any_of(r.elemente.am_knoten(knoten), [&](int e) {
    return !r.innen[e] && drehbarkeit_bestimmen(e) == DREHBAR && !liegt_im_volumen(e, r.elemente);
  });
}

std::vector<int> umgebung_bestimmen(const Balkenreihen& r, int knoten) {
  std::vector<int> umgebung;
  for (const int e : r.elemente.am_knoten(knoten))
    if (drehbarkeit_bestimmen(e) == NICHT_DREHBAR)
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) umgebung.push_back(k);
  std::ranges::sort(umgebung);
  const auto [doppelte, ende] = std::ranges::unique(umgebung);
  umgebung.erase(doppelte, ende);
  return umgebung;
}

// What the way of each node adds to the turn about the axis: inv(M) a x d.
std::vector<Vektor> anteile_bestimmen(const Balkenfuss& f) {
  Vektor mitte{};
  for (const int k : f.umgebung) mitte = mitte + 1. / static_cast<double>(f.umgebung.size()) * knotenort(k);
  Traegheit M;
  std::vector<Vektor> anteile;
  for (const int k : f.umgebung) M.aufnehmen(anteile.emplace_back(knotenort(k) - mitte));
  const Vektor v = M.teilen(f.achse);
  for (Vektor& a : anteile) a = kreuzprodukt(v, a);
  return anteile;
}

// factor x (direction * value) of three components, without the one that is there already. Where all turns, any may count later.
void vektor_anfuegen(std::vector<int>& satz, int knoten, int erste, const Vektor& richtung, double faktor, int ohne = -1) {
  constexpr double vernachlaessigbar = 1e-7;
  const double komponenten[] = {richtung.x, richtung.y, richtung.z};
  for (int i = 0; i < 3; ++i)
    if (i != ohne && (geometrisch_nichtlinear() || std::abs(komponenten[i]) > vernachlaessigbar * laenge(richtung)))
      kopplungsterm_anfuegen(satz, knoten, erste + i, faktor * komponenten[i]);
}

// ---- Where the solid turns far

// The shares g turn with the foot. Its axis is at rest against the solid as long as  sum (R g) x = 0  over the places x there.
struct Drehfuss {
  Balkenfuss fuss;
  std::vector<Vektor> anteile;
};

}  // namespace

struct Drehfuesse {
  std::map<int, Drehfuss> am_knoten;
};

namespace {

// Made from the elements again when the nodes have been put in another order.
const std::map<int, Drehfuss>& drehfuesse_lesen() {
  std::shared_ptr<Drehfuesse>& alle = laufzustand.drehfuesse;
  if (alle) return alle->am_knoten;
  alle = std::make_shared<Drehfuesse>();
  const Balkenreihen r = balkenreihen_bestimmen();
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (k[1] != KOPPLUNG_BALKENREIHE || k[2] % 10 <= 3) continue;
    const int knoten = k[2] / 10;
    const std::optional<Vektor> achse = achse_bestimmen(r, knoten);
    if (!achse) continue;  // a joint has let another node follow
    Drehfuss f{{knoten, *achse, umgebung_bestimmen(r, knoten)}, {}};
    f.anteile = anteile_bestimmen(f.fuss);
    alle->am_knoten.emplace(knoten, std::move(f));
  }
  return alle->am_knoten;
}

// The sum, and its derivatives by the rotations of the foot.
struct Drehsumme {
  double wert = 0;
  double ableitung[3] = {};
};

Drehsumme drehsumme_bestimmen(const Drehfuss& f, const Vektor& drehung, Knotenstand stand) {
  Vektor summen[3] = {};  // g_c x over the nodes, for each component c
  const int erster = f.fuss.umgebung[0];
  for (std::size_t i = 0; i < f.anteile.size(); ++i) {
    const int k = f.fuss.umgebung[i];
    const Vektor x = knotenort(k) - knotenort(erster) + (knotenweg(k, stand) - knotenweg(erster, stand)), &g = f.anteile[i];
    summen[0] = summen[0] + g.x * x, summen[1] = summen[1] + g.y * x, summen[2] = summen[2] + g.z * x;
  }
  Drehsumme s;
  for (int c = 0; c < 3; ++c) {
    double J[3][3];
    s.wert += punktprodukt(modellachsen[c] + direktorweg(modellachsen[c], drehung, true, J), summen[c]);
    for (int j = 0; j < 3; ++j) s.ableitung[j] += J[0][j] * summen[c].x + J[1][j] * summen[c].y + J[2][j] * summen[c].z;
  }
  return s;
}

}  // namespace

bool balkenfuss_dreht_sich(const int* kopplung) {
  if (kopplung[1] != KOPPLUNG_BALKENREIHE || kopplung[2] % 10 <= 3 || !geometrisch_nichtlinear()) return false;
  const auto fuss = drehfuesse_lesen().find(kopplung[2] / 10);
  if (fuss == drehfuesse_lesen().end()) return false;
  const std::size_t terme = 3 * (1 + fuss->second.anteile.size());
  return kopplung[0] == static_cast<int>(1 + 2 * terme);  // else a joint has changed it
}

double balkenfuss_bestimmen(const int* kopplung, Knotenstand stand) {
  constexpr int hoechstens = 50;
  constexpr double genau = 1e-14;
  const Drehfuss& f = drehfuesse_lesen().at(kopplung[2] / 10);
  const Vektor drehung = knotendrehung(f.fuss.knoten, stand);
  double t[] = {drehung.x, drehung.y, drehung.z};
  const int grad = kopplung[2] % 10 - 4;
  for (int i = 0; i < hoechstens; ++i) {
    const Drehsumme s = drehsumme_bestimmen(f, vektor(t), stand);
    if (!(std::abs(s.wert) > genau) || s.ableitung[grad] == 0) break;
    t[grad] -= s.wert / s.ableitung[grad];
  }
  return t[grad];
}

void balkenfuss_anpassen(int* kopplung) {
  const Drehfuss& f = drehfuesse_lesen().at(kopplung[2] / 10);
  const Vektor drehung = knotendrehung(f.fuss.knoten, JETZT);
  const Drehsumme s = drehsumme_bestimmen(f, drehung, JETZT);
  for (int j = 4; j < kopplung[0]; j += 2) {
    const int knoten = kopplung[j] / 10, grad = kopplung[j] % 10 - 1;
    double wert = 0;
    if (grad >= 3) {
      wert = s.ableitung[grad - 3];
    } else {
      const Vektor& g = f.anteile[std::ranges::lower_bound(f.fuss.umgebung, knoten) - f.fuss.umgebung.begin()];
      double J[3][3];
      const Vektor gedreht = g + direktorweg(g, drehung, true, J);
      wert = grad == 0 ? gedreht.x : grad == 1 ? gedreht.y : gedreht.z;
    }
    kopplung[j + 1] = float2integer(static_cast<float>(wert / s.ableitung[kopplung[2] % 10 - 4]));
  }
}

std::vector<Balkenfuss> balkenfuesse_bestimmen() {
  Balkenreihen r = balkenreihen_bestimmen();
  if (r.reihe.empty()) return {};
  const std::vector<char> genannt = genannte_drehungen();
  enum Halt : char { OFFEN, GEHALTEN, VOM_BENUTZER };
  std::vector<Halt> halt(r.reihe.size());  // by first node of the row
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (r.reihe[k] && genannt[k]) halt[wurzel(r.reihe, k)] = VOM_BENUTZER;
  std::vector<Balkenfuss> fuesse;
  for (const bool irgendwo : {false, true})  // a row that ends in the solid may be held at any node
    for (int k = 1; k <= knoten_anzahl(); ++k) {
      if (!r.reihe[k]) continue;
      Halt& schon = halt[wurzel(r.reihe, k)];
      if (schon == VOM_BENUTZER || (irgendwo ? schon == GEHALTEN : !verlaesst_das_volumen(r, k))) continue;
      const std::optional<Vektor> achse = achse_bestimmen(r, k);
      if (!achse) continue;
      fuesse.push_back({k, *achse, umgebung_bestimmen(r, k)});
      schon = GEHALTEN;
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
