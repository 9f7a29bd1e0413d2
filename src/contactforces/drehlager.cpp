#include "contactforces/drehlager.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <numeric>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "contact/knotennormalen.h"
#include "contactforces/beruehrung.h"
#include "contactforces/drehachse.h"
#include "contactforces/gleiten.h"
#include "contactforces/wertevektor.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koerper.h"
#include "model/laufzustand.h"
#include "model/matrizen.h"
#include "model/randbedingung.h"
#include "model/speicher.h"
#include "model/topologie.h"

namespace korvex {

// One of two bodies that turn about each other, and its nodes about the axis.
struct Drehteil : Drehachse {
  int koerper = 0;
  std::vector<int> knoten = {};

  bool hat(int k) const { return std::ranges::binary_search(knoten, k); }
};
struct Drehlager {
  int satz;
  double halbmesser;
  std::array<Drehteil, 2> teile;
  std::vector<std::size_t> orte = {};       // of all places those that hold them
  double gezeichnet = 0, anteil = 0;        // as they were drawn, and now: less where one has left the other
  std::vector<Kontaktstelle> stellen = {};  // of these those that a turn leaves as they are, when drawn
};
struct Drehlagerliste : std::vector<Drehlager> {
  std::vector<int> koerper;  // by node
};

namespace {

// By how much these nodes have turned.
double drehung_messen(const Drehteil& t, const auto& wege) {
  Vektor u{0, 0, 0}, f{0, 0, 0};
  double uf = 0, ff = 0;
  for (const int k : t.knoten) {
    const Vektor weg = t.weg(knotenort(k)), v = wege(k);
    u = u + v, f = f + weg, uf += punktprodukt(v, weg), ff += punktprodukt(weg, weg);
  }
  const double n = static_cast<double>(t.knoten.size());
  const double quadrate = ff - punktprodukt(f, f) / n;
  return quadrate > 0 ? (uf - punktprodukt(u, f) / n) / quadrate : 0;
}

// ---- Which bodies turn about each other

// Those that may touch, and where.
struct Paar {
  std::vector<Drehstelle> stellen;
  std::vector<std::array<std::vector<int>, 2>> knoten;  // of both bodies, by place
  std::vector<std::size_t> orte;                        // of these among all places
};
using Paare = std::map<std::array<int, 3>, Paar>;  // by condition and bodies

Paare paare_bestimmen(const std::vector<int>& koerper) {
  Paare paare;
  const auto& stellen = laufzustand.kontakt.stellen;
  for (std::size_t i = 0; i < stellen.size(); ++i) {
    const Kontaktstelle& s = stellen[i];
    const int slave = slave_lesen(s);
    const Formpunkte seite = seite_lesen(kontaktflaeche_lesen(s));
    const auto [a, b] = std::minmax({koerper[slave], koerper[seite.knoten[1]]});
    const Vektor n = schub(s);
    Paar& p = paare[{erster_kontaktsatz(s.satz), a, b}];
    p.stellen.push_back({knotenort(slave) - s.abstand * n, n, s.abstand});
    p.orte.push_back(i);
    auto& knoten = p.knoten.emplace_back();
    const int eigene = koerper[slave] == a ? 0 : 1;
    knoten[eigene] = {slave};
    knoten[1 - eigene].assign(seite.knoten + 1, seite.knoten + 1 + seite.ecken);
  }
  return paare;
}

// How a face leans along the axis. Unrolled from there, what is round lies flat, however coarse its mesh.
double neigung_bestimmen(int seite, const Drehung& d) {
  if (ist_blech(seite)) return 0;  // of its edge, which may lie in a hole
  const Formpunkte f = seite_lesen(seite);
  const auto radial = [&](const Vektor& ort) {
    const Vektor h = ort - d.mitte;
    return h - punktprodukt(h, d.richtung) * d.richtung;
  };
  const Vektor hin = normiert(radial(seitenmitte(f))), quer = kreuzprodukt(d.richtung, hin);
  Vektor orte[4];
  std::transform(f.knoten + 1, f.knoten + 1 + f.ecken, orte, [&](int k) {
    const Vektor h = radial(knotenort(k));
    return Vektor{laenge(h), d.halbmesser * std::atan2(punktprodukt(h, quer), punktprodukt(h, hin)),
                  punktprodukt(knotenort(k) - d.mitte, d.richtung)};
  });
  return flaechennormale(std::span(orte, f.ecken)).z;
}

// Faces about the axis that hang together, and lean alike along it, have one seat: another one begins behind a shoulder or fold.
std::vector<Sitz> sitze_bestimmen(const std::vector<int>& knoten, const Drehung& d, const Knotenelemente& netz) {
  constexpr double quer = 0.5, gleich = 0.15;
  const std::set<int> dabei(knoten.begin(), knoten.end());
  std::vector<int> seiten = aussenseiten_an(knoten, netz);
  std::erase_if(seiten, [&](int s) { return std::abs(neigung_bestimmen(s, d)) >= quer; });
  std::vector<int> sitz(seiten.size());
  std::iota(sitz.begin(), sitz.end(), 0);
  std::map<int, std::vector<std::pair<int, double>>> am_knoten;
  for (int i = 0; i < std::ssize(seiten); ++i) {
    const double neigung = neigung_bestimmen(seiten[i], d);
    const Formpunkte f = seite_lesen(seiten[i]);
    for (const int k : std::span(f.knoten + 1, f.ecken)) {
      if (!dabei.contains(k)) continue;
      for (const auto& [nachbar, dort] : am_knoten[k])
        if (std::abs(neigung - dort) < gleich) sitz[wurzel(sitz, i)] = wurzel(sitz, nachbar);
      am_knoten[k].emplace_back(i, neigung);
    }
  }

  const bool gebogen = knotennormalen_bestimmen(seiten).gebogen;  // then the middles of edges lie on the surface, too
  std::map<int, std::set<int>> nach_sitz;
  for (int i = 0; i < std::ssize(seiten); ++i) {
    const Formpunkte f = seite_lesen(seiten[i]);
    for (int e = 1; e <= f.ecken; ++e) {
      if (!dabei.contains(f.knoten[e])) continue;
      std::set<int>& mitglieder = nach_sitz[wurzel(sitz, i)];
      mitglieder.insert(f.knoten[e]);
      if (gebogen && f.mitten && dabei.contains(f.knoten[naechste_ecke(f, e)])) mitglieder.insert(f.knoten[f.ecken + e]);
    }
  }
  std::vector<Sitz> sitze;
  for (const auto& [_, mitglieder] : nach_sitz) {
    Sitz& orte = sitze.emplace_back();
    for (const int k : mitglieder) orte.push_back(knotenort(k));
  }
  return sitze;
}

Drehteil teil_bestimmen(Drehung& d, bool kugel, int i, const Paar& paar, int wer, const std::vector<int>& koerper,
                        const Knotenelemente& netz) {
  constexpr double rand = 1.02;
  std::vector<int> knoten;
  for (const int s : d.stellen) knoten.insert(knoten.end(), paar.knoten[s][i].begin(), paar.knoten[s][i].end());
  Drehteil t{achse_nachmessen(d, sitze_bestimmen(knoten, d, netz), kugel), wer};
  const auto hat_seiten = [](int e) { return seitenanzahl(e) > 0; };  // springs that hang on the part end beside it
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (koerper[k] == wer && strukturknoten(k) && laenge(t.weg(knotenort(k))) <= rand * d.halbmesser &&
        std::ranges::any_of(netz.am_knoten(k), hat_seiten))
      t.knoten.push_back(k);
  return t;
}

// A bolt in several holes has one axis. As each of them tells it, it differs by the rounding of coordinates, and forces that pass
// through one of these would turn it about the next one. A rod with two balls keeps the middle of each.
void achsen_vereinen(Drehlagerliste& lager) {
  constexpr double genau = 1e-3;
  std::vector<const Drehteil*> bekannte;
  for (Drehlager& l : lager)
    for (Drehteil& t : l.teile) {
      const auto derselbe = std::ranges::find_if(bekannte, [&](const Drehteil* b) {
        return b->koerper == t.koerper && laenge(kreuzprodukt(b->richtung, t.richtung)) < genau &&
               laenge(b->weg(t.mitte)) < genau * l.halbmesser;
      });
      if (derselbe == bekannte.end()) {
        bekannte.push_back(&t);
        continue;
      }
      const auto& [richtung, mitte] = static_cast<const Drehachse&>(**derselbe);
      t.mitte = mitte + punktprodukt(t.mitte - mitte, richtung) * richtung;
      t.richtung = richtung;
    }
}

// ---- Forces that pass through the axis

struct Drehpaar {
  const Drehteil *eigenes, *anderes;  // that of the slave, and that of its face
  double anteil;
};

// Faces that stand for a round one push a little beside the axis, and would turn on what nothing else holds. So the force of this
// place does no work on a turn of either part. Returns how far that holds.
double um_die_achse_entlasten(Kontaktstelle& s, const std::vector<Drehpaar>& paare, double sicher) {
  constexpr double eckig = 0.5, flanke = 0.8;  // a key in its groove does turn the shaft
  const Drehteil& eigenes = *paare[0].eigenes;
  const Vektor n = schub(s), ort = knotenort(slave_lesen(s)), quer = normiert(eigenes.weg(ort)),
               radial = normiert(ort - eigenes.mitte);  // of a ball, which has several axes
  const Vektor daneben = paare.size() > 1 ? n - punktprodukt(n, radial) * radial : punktprodukt(n, quer) * quer;
  const double entlastet = sicher * abnehmend(laenge(daneben), eckig, flanke);
  if (entlastet == 0) return 0;
  const Vektor schraeg = n - entlastet * daneben, gerade = normiert(schraeg);
  const double bleibt = (1 - entlastet) / laenge(schraeg);  // of the node's moment about the axis

  const Formpunkte seite = seite_lesen(kontaktflaeche_lesen(s));
  const int anzahl = seite.anzahl(), m = static_cast<int>(paare.size());
  std::vector<Vektor> anteil;
  for (int i = 0; i <= anzahl; ++i) {
    const Kontaktanteil* a = &s.richtung[3 * i];
    anteil.push_back(punktprodukt({a[0].wert, a[1].wert, a[2].wert}, n) * gerade);
  }

  // Its foot lies a little aside of the node: by a couple at the face as much stays of its moment there.
  std::vector<std::vector<Vektor>> drehung;  // of the corners, about their middle
  Werte gleichungen(m * m), mal(m);
  for (int p = 0; p < m; ++p) {
    Vektor mittlerer{0, 0, 0};
    std::vector<Vektor>& wege = drehung.emplace_back(anzahl + 1);
    for (int i = 1; i <= anzahl; ++i) {
      wege[i] = paare[p].anderes->weg(knotenort(seite.knoten[i]));
      mittlerer = mittlerer + 1. / anzahl * wege[i];
      mal[p] += punktprodukt(wege[i], bleibt * punktprodukt(anteil[i], gerade) * n - anteil[i]);
    }
    for (int i = 1; i <= anzahl; ++i) wege[i] = wege[i] - mittlerer;
    for (int q = 0; q <= p; ++q) {
      double produkt = 0;
      for (int i = 1; i <= anzahl; ++i) produkt += punktprodukt(wege[i], drehung[q][i]);
      gleichungen[m * p + q] = gleichungen[m * q + p] = produkt;
    }
  }
  if (!cholesky_zerlegen(m, gleichungen.data())) return entlastet;
  cholesky_einsetzen(m, gleichungen.data(), mal.data());
  for (int i = 0; i <= anzahl; ++i) {
    for (int p = 0; i && p < m; ++p) anteil[i] = anteil[i] + mal[p] * drehung[p][i];
    Kontaktanteil* a = &s.richtung[3 * i];
    a[0].wert = anteil[i].x, a[1].wert = anteil[i].y, a[2].wert = anteil[i].z;
  }
  return entlastet;
}

// The axes in this contact whose two parts are these.
std::vector<Drehpaar> drehpaare_suchen(int satz, const std::function<bool(const Drehteil&, const Drehteil&)>& sind_es) {
  std::vector<Drehpaar> paare;
  if (!laufzustand.kontakt.drehlager) return paare;
  for (const Drehlager& l : *laufzustand.kontakt.drehlager)
    for (int t = 0; t < 2 && l.satz == erster_kontaktsatz(satz); ++t)
      if (sind_es(l.teile[t], l.teile[1 - t])) paare.push_back({&l.teile[t], &l.teile[1 - t], l.anteil});
  return paare;
}

// Both turn about the axis here.
std::vector<Drehpaar> drehpaare_suchen(int satz, int slave, int flaeche) {
  const int ecke = seite_lesen(flaeche).knoten[1];
  return drehpaare_suchen(satz, [=](const Drehteil& t, const Drehteil& u) { return t.hat(slave) && u.hat(ecke); });
}

// A collar or the head of a bolt lies flat on the other part, and a turn leaves that as it is. But both bend, and their faces
// lean a little to all sides: that would turn the bolt, and nothing holds it.
std::vector<Drehpaar> bundpaare_suchen(int satz, int slave, int flaeche) {
  constexpr double gerundet = 0.002, schraeg = 0.01;  // as it was drawn: a wedge of 1:100 does turn it
  const Formpunkte seite = seite_lesen(flaeche);
  const Vektor n = seitennormale(seite, false);
  std::vector<Drehpaar> paare = drehpaare_suchen(satz, [&](const Drehteil& t, const Drehteil& u) {
    const std::vector<int>& koerper = laufzustand.kontakt.drehlager->koerper;
    return t.koerper == koerper[slave] && u.koerper == koerper[seite.knoten[1]];
  });
  for (Drehpaar& p : paare) p.anteil *= abnehmend(laenge(kreuzprodukt(n, p.eigenes->richtung)), gerundet, schraeg);
  std::erase_if(paare, [](const Drehpaar& p) { return p.anteil == 0; });  // of a ball, those across the collar
  return paare;
}

// The places were found without this turn. It opens no gap of what is round, but a key with play comes nearer to its groove.
void um_die_achsen_entlasten(std::size_t erste, const Werte& drehung) {
  auto& stellen = laufzustand.kontakt.stellen;
  for (std::size_t i = erste; i < stellen.size(); ++i) {
    std::vector<Drehpaar> paare = drehpaare_suchen(stellen[i].satz, slave_lesen(stellen[i]), kontaktflaeche_lesen(stellen[i]));
    if (paare.empty()) paare = bundpaare_suchen(stellen[i].satz, slave_lesen(stellen[i]), kontaktflaeche_lesen(stellen[i]));
    if (paare.empty()) continue;
    const double oeffnung = oeffnung_bestimmen(stellen[i], drehung);
    const double entlastet = um_die_achse_entlasten(stellen[i], paare, std::ranges::max(paare, {}, &Drehpaar::anteil).anteil);
    stellen[i].abstand += (1 - entlastet) * oeffnung;
  }
}

// It pushes through the axis, and a turn leaves it as it is.
bool ist_rund(const Drehlager& l, const Kontaktstelle& s) {
  constexpr double genau = 0.01;
  const int slave = slave_lesen(s);
  const Drehteil& eigenes = l.teile[l.teile[0].hat(slave) ? 0 : 1];
  return std::abs(punktprodukt(schub(s), normiert(eigenes.weg(knotenort(slave))))) <= genau;
}

// A roller that has left its groove goes on over the plate, and no axis of that one holds it. A pin has its play.
double anteil_verfolgen(const Drehlager& l, const Werte& wege) {
  constexpr double darin = 0.01, heraus = 0.05;
  double spiel = 0, weg = 0;
  for (const Kontaktstelle& s : l.stellen) spiel = std::max(spiel, s.abstand), weg = std::max(weg, oeffnung_bestimmen(s, wege));
  return l.gezeichnet * abnehmend((weg - spiel) / l.halbmesser, darin, heraus);
}

}  // namespace

void drehlager_finden() {
  auto& lager = laufzustand.kontakt.drehlager;
  if (lager || geometrisch_nichtlinear()) return;
  lager = std::make_shared<Drehlagerliste>();
  const std::vector<int>& koerper = lager->koerper = elementkoerper_bestimmen();
  const Knotenelemente netz = knotenelemente_bestimmen();
  for (const auto& [wo, paar] : paare_bestimmen(koerper)) {
    std::vector<Drehung> drehungen = drehungen_bestimmen(paar.stellen);
    for (Drehung& d : drehungen) {
      const auto teil = [&](int i) { return teil_bestimmen(d, drehungen.size() > 1, i, paar, wo[i + 1], koerper, netz); };
      Drehlager l{wo[0], d.halbmesser, {teil(0), teil(1)}};
      l.anteil = l.gezeichnet = d.anteil;  // both have been measured
      for (const int s : d.stellen) l.orte.push_back(paar.orte[s]);
      if (l.anteil > 0) lager->push_back(std::move(l));
    }
  }
  achsen_vereinen(*lager);
  um_die_achsen_entlasten(0, Werte(vektorlaenge()));
  for (Drehlager& l : *lager)
    for (const std::size_t i : l.orte)
      if (const Kontaktstelle& s = laufzustand.kontakt.stellen[i]; ist_rund(l, s)) l.stellen.push_back(s);
}

void ungedreht_suchen(int satz, const std::function<void()>& suchen) {
  const std::size_t erste = laufzustand.kontakt.stellen.size();
  std::map<int, Vektor> gemerkt;
  Werte drehung(vektorlaenge());
  if (auto& lager = laufzustand.kontakt.drehlager; lager && !lager->empty()) {
    const Werte wege = knotenwege_bestimmen();
    for (Drehlager& l : *lager) {
      if (l.satz != erster_kontaktsatz(satz)) continue;
      l.anteil = anteil_verfolgen(l, wege);
      if (!folgt_den_knoten(satz)) continue;
      for (const Drehteil& t : l.teile) {
        const double zurueck = l.anteil * drehung_messen(t, verschiebung);
        if (zurueck == 0) continue;
        for (const int k : t.knoten) {
          const Vektor jetzt = vektor(knotenverschiebungen(k)), weg = zurueck * t.weg(knotenort(k));
          gemerkt.emplace(k, jetzt);
          ablegen(jetzt - weg, knotenverschiebungen(k));
          const int d = ersterknotenfreiheitsgrad(k);
          drehung[d] += weg.x, drehung[d + 1] += weg.y, drehung[d + 2] += weg.z;
        }
      }
    }
  }
  suchen();
  um_die_achsen_entlasten(erste, drehung);
  for (const auto& [k, weg] : gemerkt) ablegen(weg, knotenverschiebungen(k));
}

Vektor ohne_drehung(int satz, int slave, int flaeche, const Vektor& weg) {
  constexpr double merklich = 0.1;
  Vektor rest = weg;
  std::vector<Vektor> richtungen;  // at right angles
  for (const Drehpaar& p : drehpaare_suchen(satz, slave, flaeche)) {
    Vektor r = normiert(p.eigenes->weg(knotenort(slave)));
    for (const Vektor& andere : richtungen) r = r - punktprodukt(r, andere) * andere;
    if (laenge(r) < merklich) continue;
    richtungen.push_back(normiert(r));
    rest = rest - p.anteil * punktprodukt(rest, richtungen.back()) * richtungen.back();
  }
  return rest;
}

}  // namespace korvex
