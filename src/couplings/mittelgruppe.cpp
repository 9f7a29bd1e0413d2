#include "couplings/mittelgruppe.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <numeric>
#include <span>

#include "elements/direktor.h"
#include "mesh/flaechengewichte.h"
#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/mpc.h"
#include "model/topologie.h"

namespace korvex {

namespace {

double groesse_bestimmen(const Richtungen& r) {
  return std::sqrt(punktprodukt(r[0], r[0]) + punktprodukt(r[1], r[1]) + punktprodukt(r[2], r[2]));
}

// Sums l_c x over the nodes, for the components c of their levers at rest. x counts from the first node: the sum of all l is 0.
Richtungen momente_bestimmen(const Mittelgruppe& g, const std::vector<Vektor>& wege) {
  Richtungen m{};
  for (std::size_t i = 0; i < g.knoten.size(); ++i) {
    const Vektor x = g.ort(i) - g.ort(0) + (wege[i] - wege[0]);
    for (int c = 0; c < 3; ++c) m[c] = m[c] + komponente(g.arm[i], c) * x;
  }
  return m;
}

// The rotation vector by which the arms at rest fit the nodes best. It starts from the last one, and so goes on beyond half a
// turn.
Vektor drehung_bestimmen(const Mittelgruppe& g, const Richtungen& m) {
  constexpr int hoechstens = 200;
  constexpr double genau = 1e-14;
  const double groesse = groesse_bestimmen(m);
  Vektor t = g.drehung;
  for (int i = 0; i < hoechstens; ++i) {
    const Richtungen r = richtungen_drehen(t);
    const Vektor rest = kreuzprodukt(r[0], m[0]) + kreuzprodukt(r[1], m[1]) + kreuzprodukt(r[2], m[2]);
    if (!(laenge(rest) > genau * groesse)) break;
    const Vektor im_ruhesystem = {punktprodukt(r[0], rest), punktprodukt(r[1], rest), punktprodukt(r[2], rest)};
    t = t + g.groesse / groesse * moment_im_raum(zusammensetzen(r, g.traegheit.teilen(im_ruhesystem)), -1 * t);
  }
  return t;
}

// Of too many nodes those that are as far as possible from each other, without corners of quadratic faces that weigh less than
// nothing. They are the same ones when the nodes have been put in another order.
std::vector<int> stuetzen_waehlen(const Mittelgruppe& g) {
  constexpr std::size_t genug = 150;
  std::vector<int> stuetzen(g.knoten.size());
  std::iota(stuetzen.begin(), stuetzen.end(), 0);
  if (stuetzen.size() > genug) std::erase_if(stuetzen, [&](int i) { return g.drehgewicht[i] <= 0; });
  if (stuetzen.size() <= genug) return stuetzen;
  std::ranges::sort(stuetzen, {}, [&](int i) { return knotennummer_lesen(g.knoten[i]); });
  std::vector<double> abstand(stuetzen.size(), HUGE_VAL);  // from the nearest of those in front
  for (std::size_t n = 0; n < genug; ++n) {
    const auto weitester = std::max_element(abstand.begin() + static_cast<std::ptrdiff_t>(n), abstand.end()) - abstand.begin();
    std::rotate(stuetzen.begin() + static_cast<std::ptrdiff_t>(n), stuetzen.begin() + weitester,
                stuetzen.begin() + weitester + 1);
    std::rotate(abstand.begin() + static_cast<std::ptrdiff_t>(n), abstand.begin() + weitester, abstand.begin() + weitester + 1);
    const Vektor ort = g.ort(stuetzen[n]);
    for (std::size_t i = n + 1; i < stuetzen.size(); ++i) abstand[i] = std::min(abstand[i], laenge(g.ort(stuetzen[i]) - ort));
  }
  stuetzen.resize(genug);
  return stuetzen;
}

}  // namespace

Vektor gedreht(const Vektor& v, const Vektor& drehung) {
  double ableitung[3][3];
  return v + direktorweg(v, drehung, true, ableitung);
}

Richtungen richtungen_drehen(const Vektor& drehung) {
  return {gedreht(modellachsen[0], drehung), gedreht(modellachsen[1], drehung), gedreht(modellachsen[2], drehung)};
}

namespace {

Vektor mitte_bestimmen(const Mittelgruppe& g, const std::vector<double>& gewicht) {
  Vektor mitte{};
  for (std::size_t i = 0; i < g.knoten.size(); ++i) mitte = mitte + gewicht[i] * g.ort(i);
  return mitte;
}

// Where its nodes are at rest, and whose arms are known.
void arme_bestimmen(Mittelgruppe& g, int referenz, bool naht) {
  g.drehgewicht = naht ? drehgewichte_einer_naht(g.gewicht) : g.gewicht;
  g.mitte = mitte_bestimmen(g, g.drehgewicht);
  Richtungen m{};
  g.arm.clear(), g.traegheit = {};
  for (std::size_t i = 0; i < g.knoten.size(); ++i) {
    const Vektor d = g.ort(i) - g.mitte;
    g.arm.push_back(g.drehgewicht[i] * d + g.daneben[i]);
    g.traegheit.aufnehmen(d, g.arm.back());
    for (int c = 0; c < 3; ++c) m[c] = m[c] + komponente(g.arm[i], c) * d;
  }
  g.groesse = groesse_bestimmen(m);
  g.hebel = knotenort(referenz) - mitte_bestimmen(g, g.gewicht);
}

// Half of the line on which all nodes lie, 0 where they don't.
Vektor halbe_linie(const Mittelgruppe& g) {
  Vektor halbe{};
  for (std::size_t i = 0; i < g.knoten.size() && g.auf_einer_linie(); ++i)
    if (const Vektor d = g.ort(i) - g.mitte; laenge(d) > laenge(halbe)) halbe = d;
  return halbe;
}

// Across the sheets and beams at each node of the line: a sheet doesn't know how it turns about its normal.
std::map<int, Vektor> querrichtungen_bestimmen(const Mittelgruppe& g, const Vektor& linie) {
  std::map<int, Vektor> richtungen;
  for (const int k : g.knoten) richtungen[k] = {};
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
    const bool balken = elementtyp_lesen(e) == E_BALKEN;
    if (!balken && elementgestalt(elementtyp_lesen(e)).dimension != 2) continue;
    for (const int k : knoten) {
      const auto r = richtungen.find(k);
      if (r == richtungen.end()) continue;
      const Vektor seite = knotenort(knoten[1]) - knotenort(knoten[0]),
                   n = kreuzprodukt(seite, balken ? linie : knotenort(knoten[2]) - knotenort(knoten[0]));
      if (laenge(n) > 0) r->second = r->second + (punktprodukt(n, r->second) < 0 ? -1 : 1) / laenge(n) * n;
    }
  }
  return richtungen;
}

// Each node of the line becomes the two ends of a short rod that turns with it.
void staebe_einsetzen(Mittelgruppe& g, const Vektor& linie) {
  constexpr double kurz = 0.02;  // of half the line, whose own turns the ways of the nodes tell
  const std::map<int, Vektor> richtungen = querrichtungen_bestimmen(g, linie);
  if (!std::ranges::all_of(richtungen, [](const auto& r) { return laenge(r.second) > 0; })) return;
  const std::vector<int> knoten = std::move(g.knoten);
  const std::vector<double> gewicht = std::move(g.gewicht);
  const std::vector<Vektor> daneben = std::move(g.daneben);
  g.knoten.clear(), g.gewicht.clear(), g.daneben.clear();
  for (std::size_t i = 0; i < knoten.size(); ++i)
    for (const int ende : {-1, 1}) {
      const Vektor& n = richtungen.at(knoten[i]);
      g.knoten.push_back(knoten[i]);
      g.gewicht.push_back(gewicht[i] / 2);
      g.daneben.push_back(0.5 * daneben[i]);
      g.stab.push_back(ende * kurz * laenge(linie) / laenge(n) * n);
    }
}

}  // namespace

Mittelgruppe mittelgruppe_bilden(int mpc, const Knotenelemente* netz) {
  Mittelgruppe g;
  const int* liste = mpcknoten_lesen(mpc);
  const bool naht = ist_naht(mpc), alle = naht || hat_flaechengewichte(mpc);
  std::map<int, double> gewichte;
  double summe = 0;
  for (int i = 3; i < liste[0]; i += 2)
    if (const double gewicht = integer2float(liste[i + 1]); (gewicht != 0 || alle) && bewegungsfreiheitsgrade(liste[i]) >= 3)
      gewichte[liste[i]] += gewicht, summe += gewicht;
  for (const auto& [k, gewicht] : gewichte) {
    g.knoten.push_back(k);
    g.gewicht.push_back(gewicht / summe);
  }
  g.daneben = flaechenhebel_bestimmen(mpc, g.knoten, netz);
  g.flaeche = hat_flaechengewichte(mpc) && std::ranges::all_of(g.knoten, [](int k) { return bewegungsfreiheitsgrade(k) == 3; });
  arme_bestimmen(g, liste[1], naht);
  if (const Vektor linie = halbe_linie(g); !naht && laenge(linie) > 0) {
    staebe_einsetzen(g, linie);
    arme_bestimmen(g, liste[1], naht);
  }
  g.stuetzen = stuetzen_waehlen(g);
  return g;
}

Mittelgruppe mittelgruppe_bilden(int referenz, const std::vector<int>& knoten) {
  Mittelgruppe g;
  g.knoten = knoten;
  g.gewicht.assign(knoten.size(), 1. / static_cast<double>(knoten.size()));
  g.daneben.resize(knoten.size());
  arme_bestimmen(g, referenz, false);
  return g;
}

std::vector<Vektor> mittelwege_lesen(const Mittelgruppe& g, Knotenstand stand) {
  std::vector<Vektor> wege;
  for (std::size_t i = 0; i < g.knoten.size(); ++i) {
    wege.push_back(knotenweg(g.knoten[i], stand));
    if (!g.stab.empty()) wege.back() = wege.back() + gedreht(g.stab[i], knotendrehung(g.knoten[i], stand)) - g.stab[i];
  }
  return wege;
}

Mittelstand mittelstand_bestimmen(const Mittelgruppe& g, const std::vector<Vektor>& wege) {
  const Vektor drehung = drehung_bestimmen(g, momente_bestimmen(g, wege));
  Vektor weg = gedreht(g.hebel, drehung) - g.hebel;
  for (std::size_t i = 0; i < wege.size(); ++i) weg = weg + g.gewicht[i] * wege[i];
  return {weg, drehung};
}

// Whatever moves the nodes turns the arms by inv(H) sum (R l) x du,  H = sum (R l) x - (R l) x'
std::vector<Vektor> mittelanteile_bestimmen(const Mittelgruppe& g, const std::vector<Vektor>& wege, int grad) {
  const Richtungen m = momente_bestimmen(g, wege);
  const Vektor drehung = drehung_bestimmen(g, m);
  const Richtungen r = richtungen_drehen(drehung);
  const double spur = punktprodukt(r[0], m[0]) + punktprodukt(r[1], m[1]) + punktprodukt(r[2], m[2]);
  const auto zeile = [&](int i) {
    Vektor summe = spur * modellachsen[i];
    for (int c = 0; c < 3; ++c) summe = summe - 0.5 * (komponente(r[c], i) * m[c] + komponente(m[c], i) * r[c]);
    return summe;
  };
  const Traegheit H{zeile(0), zeile(1), zeile(2)};
  const Vektor v = H.teilen(grad < 3 ? kreuzprodukt(zusammensetzen(r, g.hebel), modellachsen[grad])
                                     : moment_im_raum(modellachsen[grad - 3], drehung));
  std::vector<Vektor> anteile;
  for (std::size_t i = 0; i < g.knoten.size(); ++i)
    anteile.push_back(kreuzprodukt(v, zusammensetzen(r, g.arm[i])) + (grad < 3 ? g.gewicht[i] * modellachsen[grad] : Vektor{}));
  return anteile;
}

}  // namespace korvex
