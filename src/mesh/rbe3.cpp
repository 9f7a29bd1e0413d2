#include "mesh/rbe3.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <string>
#include <vector>

#include "mesh/flaechengewichte.h"
#include "mesh/fuehrungsknoten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/laufzustand.h"
#include "model/matrizen.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "model/traegheit.h"
#include "model/vektor.h"

namespace korvex {

namespace {

constexpr int verschiebungen = 7;  // their bits in a mask
constexpr double gerundet = 1e-6;

int freiheitsgrade(int modus, int knoten) { return modus == 0 ? knoten_markieren(knoten, 0) : bewegungsfreiheitsgrade(knoten); }

std::string rbe3name(int mpc) {
  char name[recordpuffer] = {0}, flaeche[recordpuffer] = {0};
  mpcnamen_lesen(mpc, name, flaeche);
  return name;
}

// The nodes that take part, with weights of the sum 1.
struct Rbe3knoten {
  int knoten, grade;
  double gewicht;
  Vektor arm{}, hebel{};  // from the centre; and how it counts there
};

std::vector<Rbe3knoten> knoten_auflisten(int modus, int* liste) {
  std::vector<Rbe3knoten> knoten;
  double summe = 0;
  for (int i = 3; i < liste[0]; i += 2)
    if (const int grade = freiheitsgrade(modus, liste[i]); grade > 0) {
      knoten.push_back({liste[i], grade, integer2float(liste[i + 1]), knotenort(liste[i])});
      summe += knoten.back().gewicht;
    }
  if (!(summe >= 0.00001)) return {};
  if (std::abs(summe - 1) < gerundet) summe = 1;  // what a deck has from here stays as it is
  for (int i = 4; i <= liste[0]; i += 2) liste[i] = float2integer(static_cast<float>(integer2float(liste[i]) / summe));
  for (Rbe3knoten& k : knoten) k.gewicht /= summe;
  return knoten;
}

Vektor mitte_bestimmen(const std::vector<Rbe3knoten>& knoten) {
  Vektor mitte{0, 0, 0};
  for (const Rbe3knoten& k : knoten) mitte = mitte + k.gewicht * k.arm;
  return mitte;
}

// From places to arms.
void hebel_einsetzen(int mpc, std::vector<Rbe3knoten>& knoten, const Knotenelemente* netz) {
  std::vector<int> indizes;
  std::vector<double> gewichte;
  for (const Rbe3knoten& k : knoten) indizes.push_back(k.knoten), gewichte.push_back(k.gewicht);
  if (ist_naht(mpc)) gewichte = drehgewichte_einer_naht(std::move(gewichte));
  const std::vector<Vektor> daneben = flaechenhebel_bestimmen(mpc, indizes, netz);
  // The sum of floats isn't quite 1. Counted from far away, that would be a force beside the moment.
  const Vektor bezug = hat_flaechengewichte(mpc) ? knoten[0].arm : Vektor{0, 0, 0};
  Vektor mitte = bezug;
  for (std::size_t i = 0; i < knoten.size(); ++i) mitte = mitte + gewichte[i] * (knoten[i].arm - bezug);
  for (std::size_t i = 0; i < knoten.size(); ++i) {
    knoten[i].arm = knoten[i].arm - mitte;
    knoten[i].hebel = gewichte[i] * knoten[i].arm + daneben[i];
  }
}

// Turns that the ways of the nodes don't tell: around the line on which they lie, or any around a single point. There the
// nodes' own rotations tell them. Solids have none.
struct Verborgen {
  std::vector<Vektor> achsen;
  double drehende = 0;  // weight of the nodes that have rotations
};

Verborgen verborgenes_bestimmen(const Traegheit& m, const std::vector<Rbe3knoten>& knoten, bool naht) {
  const double linie = naht ? 1e-7 : 1e-5;  // of the largest; far nodes of a tied face weigh next to nothing
  double A[] = {m.x.x, m.x.y, m.x.z, m.y.x, m.y.y, m.y.z, m.z.x, m.z.y, m.z.z}, V[9];
  jacobiverfahren(3, 0, A, V);
  Verborgen verborgen;
  for (int i = 0; i < 3 && std::abs(A[4 * i]) <= linie * std::abs(A[8]); ++i) {
    const Vektor achse{V[i], V[3 + i], V[6 + i]};
    verborgen.achsen.push_back(normiert(achse));
  }
  for (const Rbe3knoten& k : knoten) verborgen.drehende += k.grade == 6 ? k.gewicht : 0;
  return verborgen;
}

// Around these axes any inertia will do: nothing of a way is left there.
void traegheit_ergaenzen(Traegheit& m, const std::vector<Vektor>& achsen) {
  const double spur = m.x.x + m.y.y + m.z.z, w = spur > 0 ? spur : 1;
  for (const Vektor& n : achsen) {
    m.x = m.x + w * n.x * n;
    m.y = m.y + w * n.y * n;
    m.z = m.z + w * n.z * n;
  }
}

Vektor anteil_an_achsen(const Vektor& v, const std::vector<Vektor>& achsen) {
  Vektor summe{0, 0, 0};
  for (const Vektor& n : achsen) summe = summe + punktprodukt(v, n) * n;
  return summe;
}

// Where a node is tied to a shell, the shell's own rotations turn it; only about the normal, where a shell has none, the ways
// of its nodes do. On top of one of these nodes it is that node: there are no normals then. Nor where nodes may turn far: there
// their spin follows the surface, and the ways of a face that has tilted would look like a spin.
//
//      .-x-.       The sheet beside it bends between their nodes, and so does the tie. A straight one would lock:
//    k1     k2       u(x) = sum w u(k) + 1/2 sum w theta(k) x (x - x(k))        x: the place below the tied node
//
// What stands on the sheet by its whole section keeps it flat there. The rim alone bears it, so the term turns back how the rim
// tilts: with the other sign. It would lead to the middle of a dent that isn't there.
struct Schalennaht {
  bool vorhanden;
  std::vector<Vektor> normalen;  // by node
  Vektor ort;
  double bogen;  // the factor of the term
};

Schalennaht schalennaht_bestimmen(int modus, const std::vector<Rbe3knoten>& knoten) {
  constexpr double daneben = 1e-5;
  constexpr std::size_t eine_flaeche = 8;  // a section that lies in several faces has more nodes
  if (knoten.size() < 3 || !std::ranges::all_of(knoten, [](const Rbe3knoten& k) { return k.grade == 6; })) return {};
  Schalennaht naht{true, std::vector<Vektor>(knoten.size()), mitte_bestimmen(knoten), knoten.size() > eine_flaeche ? -0.5 : 0.5};
  if ((modus == 1 && geometrisch_nichtlinear()) ||
      std::ranges::any_of(knoten, [](const Rbe3knoten& k) { return std::abs(k.gewicht - 1) < daneben; }))
    return naht;
  const Vektor n = normiert(kreuzprodukt(knoten[1].arm - knoten[0].arm, knoten[2].arm - knoten[0].arm));
  for (std::size_t i = 0; i < knoten.size(); ++i) naht.normalen[i] = modus == 1 ? spinachse(knoten[i].knoten, n) : n;
  return naht;
}

// Share of the six motions of one node in those of the reference node.
using Anteile = std::array<std::array<double, 6>, 6>;

Anteile anteile_bestimmen(const std::vector<Rbe3knoten>& knoten, std::size_t nummer, const Traegheit& m,
                          const Verborgen& verborgen, const Schalennaht& naht, const Vektor& hebel) {
  const Rbe3knoten& k = knoten[nummer];
  Anteile anteile;
  for (std::size_t j = 0; j < 6; ++j) {
    const Vektor achse = modellachsen[j % 3];
    Vektor theta{0, 0, 0}, weg{0, 0, 0};
    const auto dreht_sich = [&](const Rbe3knoten& einer, const Vektor& drehung) {
      theta = theta + einer.gewicht * drehung;
      weg = weg + naht.bogen * einer.gewicht * kreuzprodukt(drehung, naht.ort - einer.arm);
    };
    if (j < 3) {
      weg = k.gewicht * achse;
      Vektor alle = m.teilen(kreuzprodukt(k.hebel, achse));
      alle = alle - anteil_an_achsen(alle, verborgen.achsen);
      if (!naht.vorhanden) theta = alle;
      for (std::size_t i = 0; i < naht.normalen.size(); ++i)
        dreht_sich(knoten[i], punktprodukt(alle, naht.normalen[i]) * naht.normalen[i]);
    } else if (naht.vorhanden) {
      dreht_sich(k, achse - punktprodukt(achse, naht.normalen[nummer]) * naht.normalen[nummer]);
    } else if (k.grade == 6 && verborgen.drehende > 0) {
      theta = k.gewicht / verborgen.drehende * anteil_an_achsen(achse, verborgen.achsen);
    }
    const Vektor u = weg + kreuzprodukt(theta, hebel);
    const double werte[] = {u.x, u.y, u.z, theta.x, theta.y, theta.z};
    for (std::size_t i = 0; i < 6; ++i) anteile[i][j] = werte[i];
  }
  return anteile;
}

// Terms are left out that the digits of a float don't know. With 1e-5 joints that bend took 0.1 % of the load. What counts is
// told by the largest one: with many nodes all are small. A rotation counts by the way that it makes of an arm of this length, in
// any unit. Who turns his own lever far needs all of his rotations for it.
void kopplung_schreiben(int referenz, std::size_t i, double arm, const std::vector<Rbe3knoten>& knoten,
                        const std::vector<Anteile>& anteile, bool eigener_hebel) {
  constexpr double vernachlaessigbar = 1e-7;
  const auto wirkung = [&](const Anteile& a, std::size_t j) {
    const double wert = std::abs(a[i][j]);
    return (i < 3) == (j < 3) ? wert : i < 3 ? wert / arm : wert * arm;
  };
  double groesster = 0;
  for (const Anteile& a : anteile)
    for (std::size_t j = 0; j < 6; ++j) groesster = std::max(groesster, wirkung(a, j));
  const double grenze = vernachlaessigbar * std::min(groesster, 1.);
  const bool mit_hebel = eigener_hebel && i < 3;
  std::vector<int> satz =
      kopplung_beginnen(mit_hebel ? KOPPLUNG_EIGENER_HEBEL : KOPPLUNG_RBE3, referenz, static_cast<int>(i) + 1);
  for (std::size_t k = 0; k < knoten.size(); ++k)
    for (int j = 0; j < std::min(6, knoten[k].grade); ++j)
      if (const auto stelle = static_cast<std::size_t>(j);
          wirkung(anteile[k], stelle) > grenze || (mit_hebel && j >= 3 && knoten[k].knoten == referenz))
        kopplungsterm_anfuegen(satz, knoten[k].knoten, j + 1, -anteile[k][i][stelle]);
  kopplung_speichern(satz);
}

// Degrees of freedom in which an element or a support holds a node.
int gehaltene_grade(int knoten, int vom_element) {
  int maske = vom_element == 6 ? 63 : vom_element ? verschiebungen : 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (const int* r = randbedingungen_lesen(i); r[RW_TYP] == R_VERSCHIEBUNG && std::ranges::count(zielknoten(r), knoten))
      maske |= r[RW_STELLE];
  return maske;
}

// The shortest way between two corners of an element that has one of these nodes.
double feinste_elementkante(const std::vector<Rbe3knoten>& knoten) {
  std::vector<bool> dabei(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const Rbe3knoten& k : knoten) dabei[k.knoten] = true;
  double feinste = HUGE_VAL;
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> alle = zaehlinhalt(elementknoten_lesen(e));
    if (std::ranges::none_of(alle, [&](int k) { return dabei[k]; })) continue;
    const std::span<const int> ecken = alle.first(static_cast<std::size_t>(elementgestalt(elementtyp_lesen(e)).ecken));
    for (std::size_t i = 1; i < ecken.size(); ++i)
      for (std::size_t j = 0; j < i; ++j) feinste = std::min(feinste, laenge(knotenort(ecken[i]) - knotenort(ecken[j])));
  }
  return feinste < HUGE_VAL ? feinste : 0;
}

// What acts at the reference node turns the line about itself, or what holds it there should keep the line from turning.
// `merklich`: a lever as a part of the line's width.
bool moment_geht_verloren(int referenz, const Vektor& hebel, double weite, const std::vector<Vektor>& achsen, int gehalten,
                          double merklich) {
  for (const Knotenlast& last : knotenlasten_bestimmen(referenz)) {
    const Vektor verloren = anteil_an_achsen(last.moment + kreuzprodukt(hebel, last.kraft), achsen);
    if (laenge(verloren) > merklich * (laenge(last.moment) + weite * laenge(last.kraft))) return true;
  }
  return gehalten > verschiebungen || (gehalten && laenge(hebel - anteil_an_achsen(hebel, achsen)) > merklich * weite);
}

void moment_um_linie_melden(int mpc) {
  const std::span<const int> paare = zaehlfeld(mpcknoten_lesen(mpc)).subspan(3);
  std::string nummern;
  for (std::size_t i = 0; i < std::min<std::size_t>(paare.size(), 6); i += 2)
    nummern += formatiert(i ? ", %i" : "%i", knotennummer_lesen(paare[i]));
  berechnung_fehler(WARNUNG, std::string(moment_um_linie) + formatiert("\n Kopplung > %s <, Knoten > %s%s <", rbe3name(mpc),
                                                                       nummern, paare.size() > 6 ? ", ..." : ""));
}

// The reference node is free to turn about the line by phi. One of its rotations c tells phi, and what it follows with is put in:
//
//   u = ... + phi t x e    theta = A u + phi t      phi = (theta(c) - (A u)(c)) / t(c)
//
// Its ways follow with phi where its element has rotations: that is a hinge. By itself it would only fall.
void scharnier_einsetzen(int referenz, const Vektor& t, const Vektor& hebel, bool im_element, int& maske,
                         std::vector<Rbe3knoten>& knoten, std::vector<Anteile>& anteile) {
  constexpr double quer = 1e-6;
  const Vektor h = im_element ? kreuzprodukt(t, hebel) : Vektor{0, 0, 0};
  const double mit_phi[] = {h.x, h.y, h.z, t.x, t.y, t.z};
  std::size_t c = 0;
  double groesster = quer;
  for (std::size_t i = 3; i < 6; ++i)
    if (maske >> i & 1 && std::abs(mit_phi[i]) > groesster) groesster = std::abs(mit_phi[c = i]);
  if (c == 0) return;
  maske ^= 1 << c;
  Anteile eigene{};
  for (std::size_t i = 0; i < 6; ++i) {
    if (i == c) continue;
    eigene[i][c] = mit_phi[i] / mit_phi[c];
    for (Anteile& a : anteile)
      for (std::size_t j = 0; j < 6; ++j) a[i][j] -= eigene[i][c] * a[c][j];
  }
  knoten.push_back({referenz, 6, 0});
  anteile.push_back(eigene);
}

// A tied sheet or beam that lies along the other part turns its lever itself: they bend together, each with its own rotations. So
// does any that may turn far: couplings/hebelarme.h keeps the length of its lever then.
//
//   ---o-------o---        u(o) = sum w u(k) + theta(o) x lever
//      |       |
//   ---+-k---k-+-k-
void eigenen_hebel_einsetzen(int referenz, const Vektor& hebel, std::vector<Rbe3knoten>& knoten, std::vector<Anteile>& anteile) {
  Anteile eigene{};
  for (std::size_t j = 0; j < 3; ++j) {
    const Vektor u = kreuzprodukt(modellachsen[j], hebel);
    eigene[0][3 + j] = u.x, eigene[1][3 + j] = u.y, eigene[2][3 + j] = u.z;
  }
  knoten.push_back({referenz, 6, 0});
  anteile.push_back(eigene);
}

}  // namespace

Vektor spinachse(int knoten, const Vektor& sonst) {
  const auto& normalen = laufzustand.schalennormalen;
  const int g = knoten < static_cast<int>(normalen.erste_gruppe.size()) ? normalen.erste_gruppe[knoten] : 0;
  return g && !normalen.gruppen[g].naechste ? normiert(normalen.gruppen[g].summe) : sonst;
}

bool ist_naht(int mpc) { return mpctyp_lesen(mpc) == MPC_RBE3 && rbe3name(mpc).starts_with(nahtname); }

std::vector<double> drehgewichte_einer_naht(std::vector<double> gewichte) {
  constexpr double kleinstes = 1e-4;
  double summe = 0;
  for (double& g : gewichte) summe += g = std::max(std::abs(g), kleinstes);
  for (double& g : gewichte) g /= summe;
  return gewichte;
}

std::string nahtname_lesen(int mpc) {
  const std::string rest = rbe3name(mpc).substr(nahtname.size());
  return rest.substr(0, rest.find('_') == rest.npos ? 0 : rest.rfind('_'));
}

void rbe3_zu_kopplungen_umwandeln(int modus, int mpc, int verlangte, const Knotenelemente* netz) {
  int *liste = mpcknoten_lesen(mpc), maske = mpcfreiheitsgrad_lesen(mpc) & verlangte;
  if (liste[0] < 4) return;
  std::vector<Rbe3knoten> knoten = knoten_auflisten(modus, liste);
  if (knoten.empty()) return;
  const int referenz = liste[1], grade = freiheitsgrade(modus, referenz);
  const bool naht = ist_naht(mpc);
  const Vektor hebel = knotenort(referenz) - mitte_bestimmen(knoten);
  hebel_einsetzen(mpc, knoten, netz);
  Traegheit m;
  for (const Rbe3knoten& k : knoten) m.aufnehmen(k.arm, k.hebel);
  const double weite = std::sqrt(m.x.x + m.y.y + m.z.z);
  const bool flaeche = hat_flaechengewichte(mpc) && std::ranges::all_of(knoten, [](const Rbe3knoten& k) { return k.grade == 3; });
  const Verborgen verborgen = flaeche ? Verborgen{} : verborgenes_bestimmen(m, knoten, naht);  // however thin, it is no line
  traegheit_ergaenzen(m, verborgen.achsen);

  const Schalennaht schale = naht ? schalennaht_bestimmen(modus, knoten) : Schalennaht{};
  const bool dreht_weit = modus == 1 && geometrisch_nichtlinear() && laenge(hebel) > gerundet * weite;
  const bool dreht_selbst = naht && grade == 6 && (maske == verschiebungen || dreht_weit);
  std::vector<Anteile> anteile;
  for (std::size_t k = 0; k < knoten.size(); ++k)
    anteile.push_back(anteile_bestimmen(knoten, k, m, verborgen, schale, dreht_selbst ? Vektor{0, 0, 0} : hebel));
  if (dreht_selbst) eigenen_hebel_einsetzen(referenz, hebel, knoten, anteile);
  if (!naht && grade <= 3 && maske > verschiebungen) {
    maske &= verschiebungen;
    berechnung_fehler(WARNUNG,
                      formatiert(" In der RBE3-Definition > %s < mit dem Fuehrungsknoten > %i < werden\n die Freiheitsgrade 4, 5 "
                                 "und 6 angebunden, der Fuehrungsknoten hat aber nur drei Freiheitsgrade",
                                 rbe3name(mpc), knotennummer_lesen(referenz)));
  }
  if (!naht && !verborgen.achsen.empty() && verborgen.drehende <= 0) {
    const int vom_element = elementfreiheitsgrade_bestimmen()[referenz];
    const auto verloren = [&, gehalten = maske & gehaltene_grade(referenz, vom_element)](double merklich) {
      return moment_geht_verloren(referenz, hebel, weite, verborgen.achsen, gehalten, merklich);
    };
    // Rounded coordinates give a load a lever, too. Beside the elements it is nothing.
    constexpr double der_linie = 1e-4, des_elements = 5e-3;
    if (verloren(der_linie) && (weite == 0 || verloren(des_elements * feinste_elementkante(knoten) / weite)))
      moment_um_linie_melden(mpc);
    if (verborgen.achsen.size() > 1) maske &= verschiebungen;
    scharnier_einsetzen(referenz, verborgen.achsen[0], hebel, vom_element == 6, maske, knoten, anteile);
  }
  const double arm = weite > 0 ? weite : laenge(hebel) > 0 ? laenge(hebel) : 1;
  for (int i = 0; i < std::min(6, grade); ++i)
    if (maske >> i & 1)
      kopplung_schreiben(referenz, static_cast<std::size_t>(i), arm, knoten, anteile, dreht_selbst && dreht_weit);
}

void freiheitsgrade_markieren() {
  marken_loeschen(speicher[KNOTEN]);
  for (const bool mit_drehung : {false, true})
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int typ = elementtyp_lesen(e);
      if (typ == E_PUNKTMASSE) continue;  // it keeps no node from turning
      if (mit_drehung != (typ == E_BALKEN || elementgestalt(typ).dimension == 2)) continue;
      for (const int k : zaehlinhalt(elementknoten_lesen(e))) knotensatz(k)[0] = mit_drehung ? 6 : 3;
    }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!knoten_markieren(k, 0)) knotensatz(k)[0] = 6;
}

}  // namespace korvex
