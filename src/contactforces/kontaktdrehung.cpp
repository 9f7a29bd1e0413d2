#include "contactforces/kontaktdrehung.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <utility>
#include <vector>

#include "contact/knotennormalen.h"
#include "contactforces/beruehrung.h"
#include "couplings/kopplungen.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// The slave and the corners of its face, with the share that each has in the opening of the gap.
struct Lage {
  int ecken = 0, freiheitsgrad[5] = {};
  Vektor ort[5] = {}, anteil[5] = {};
};

Lage lage_bestimmen(const Kontaktstelle& s) {
  const int* rb = randbedingungen_lesen(s.satz);
  const int flaeche = rb[std::abs(s.flaeche)];
  const Formpunkte seite = seite_lesen(flaeche);
  Lage l;
  if (seite.mitten || s.richtung.size() != static_cast<std::size_t>(3 * seite.ecken + 3)) return l;
  for (int i = 0; i <= seite.ecken; ++i) {
    const int knoten = i ? seite.knoten[i] : kontaktpaare(s.satz)[s.paar].knoten;
    const Kontaktanteil* a = &s.richtung[3 * i];
    if (a->freiheitsgrad != ersterknotenfreiheitsgrad(knoten)) return l;  // several places have become one
    l.freiheitsgrad[i] = a->freiheitsgrad;
    l.ort[i] = knotenort(knoten) + vektor(knotenverschiebungen(knoten));
    l.anteil[i] = {a[0].wert, a[1].wert, a[2].wert};
  }
  l.ecken = seite.ecken;
  return l;
}

// How the weights of the corners change along the two edges at the first one.
void ableitungen_bestimmen(int ecken, const double* w, double (*ableitung)[2]) {
  const double a = w[2] + w[3], b = ecken == 4 ? w[3] + w[4] : 0;
  const double dreieck[][2] = {{-1, -1}, {1, 0}, {0, 1}}, viereck[][2] = {{b - 1, a - 1}, {1 - b, -a}, {b, a}, {-b, 1 - a}};
  for (int i = 1; i <= ecken; ++i)
    for (int k = 0; k < 2; ++k) ableitung[i][k] = ecken == 3 ? dreieck[i - 1][k] : viereck[i - 1][k];
}

// ---- Round hollows

// How the push of a face leans back on ways over it, 0 where it is flat or stands out.
struct Mulde {
  Vektor u, v;  // at right angles
  double uu, uv, vv;
};

Mulde mulde_bestimmen(const Formpunkte& seite, const Vektor& schub, const Knotennormalen& normalen) {
  const Vektor eben = seitennormale(seite, false);
  const double sinn = punktprodukt(eben, schub) < 0 ? -1 : 1;
  double mitte[5], ableitung[5][2];
  std::ranges::fill(mitte, 1. / seite.ecken);
  ableitungen_bestimmen(seite.ecken, mitte, ableitung);
  Vektor kante[2] = {}, neigung[2] = {};
  for (int i = 1; i <= seite.ecken; ++i)
    for (int k = 0; k < 2; ++k) {
      kante[k] = kante[k] + ableitung[i][k] * knotenort(seite.knoten[i]);
      neigung[k] = neigung[k] - sinn * ableitung[i][k] * eckennormale(seite, i, eben, normalen);
    }
  if (!(laenge(kreuzprodukt(kante[0], kante[1])) > 0)) return {};
  const Vektor u = normiert(kante[0]), quer = kante[1] - punktprodukt(kante[1], u) * u, v = normiert(quer);
  const Vektor nu = 1 / laenge(kante[0]) * neigung[0], nv = 1 / laenge(quer) * (neigung[1] - punktprodukt(kante[1], u) * nu);
  const double uu = punktprodukt(nu, u), uv = 0.5 * (punktprodukt(nu, v) + punktprodukt(nv, u)), vv = punktprodukt(nv, v);

  // Along one main direction it may be hollow, and stand out along the other: only what is hollow stays.
  const double mittlere = 0.5 * (uu + vv), weite = std::hypot(0.5 * (uu - vv), uv);
  const double hohl = std::max(mittlere + weite, 0.), heraus = std::min(mittlere - weite, 0.);
  const double anteil = heraus < 0 ? hohl / (hohl - heraus) : 1;
  return {u, v, anteil * (uu - heraus), anteil * uv, anteil * (vv - heraus)};
}

void knoten_versteifen(double* matrix, int knoten, double kraft, const Mulde& m, const std::vector<char>& abhaengig) {
  if (diagonalknoten(knoten)) return;
  const double u[] = {m.u.x, m.u.y, m.u.z}, v[] = {m.v.x, m.v.y, m.v.z};
  double* block = matrix + grafdiagonaladresse(knoten);
  const auto beweglich = [&](int i) {
    return !(*knotenfixierung(knoten) >> i & 1) && !abhaengig[ersterknotenfreiheitsgrad(knoten) + i];
  };
  for (int i = 0; i < 3; ++i)
    for (int k = 0; k <= i; ++k)
      if (beweglich(i) && beweglich(k))
        block[i * (i + 1) / 2 + k] += kraft * (m.uu * u[i] * u[k] + m.uv * (u[i] * v[k] + v[i] * u[k]) + m.vv * v[i] * v[k]);
}

// The one that the push goes into, 0: none.
int gedrueckte_seite(const std::vector<int>& seiten, const Vektor& schub) {
  std::pair<double, int> beste = {0, 0};
  for (const int seite : seiten) {
    const double gleich = punktprodukt(seitennormale(seite_lesen(seite), false), schub);
    beste = std::max(beste, {ist_blech(seite) ? std::abs(gleich) : gleich, seite});
  }
  return beste.second;
}

struct Druckstelle {
  const Kontaktstelle& stelle;
  int slave, flaeche;
  double kraft;  // of the last iteration: the place itself has none yet
};

std::vector<Druckstelle> druckstellen_bestimmen() {
  std::vector<Druckstelle> druckstellen;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const int* rb = randbedingungen_lesen(s.satz);
    const Kontaktpaar& p = kontaktpaare(s.satz)[s.paar];
    const double kraft = static_cast<double>(integer2float(p.kraft));
    if (kraft > 0 && rb[RW_TYP] == R_KONTAKT) druckstellen.push_back({s, p.knoten, rb[std::abs(s.flaeche)], kraft});
  }
  return druckstellen;
}

// The skin around all places, and its normals. These need the faces of one more row.
struct Umgebung {
  std::unordered_map<int, std::vector<int>> am_knoten;
  Knotennormalen normalen;
};

Umgebung umgebung_bestimmen(const std::vector<Druckstelle>& druckstellen) {
  std::vector<int> knoten;
  for (const Druckstelle& d : druckstellen) {
    const Formpunkte seite = seite_lesen(d.flaeche);
    knoten.push_back(d.slave);
    knoten.insert(knoten.end(), seite.knoten + 1, seite.knoten + 1 + seite.ecken);
  }
  const Knotenelemente netz = knotenelemente_bestimmen();
  Umgebung umgebung;
  for (const int flaeche : aussenseiten_an(knoten, netz)) {
    const Formpunkte seite = seite_lesen(flaeche);
    for (int i = 1; i <= seite.anzahl(); ++i) umgebung.am_knoten[seite.knoten[i]].push_back(flaeche);
  }
  knoten.clear();
  for (const auto& [k, seiten] : umgebung.am_knoten) knoten.push_back(k);
  umgebung.normalen = knotennormalen_bestimmen(aussenseiten_an(knoten, netz));
  return umgebung;
}

}  // namespace

void kontaktdrehung_addieren(const double* weg, double* kraft) {
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    const Lage l = s.kraft > 0 ? lage_bestimmen(s) : Lage();
    if (!l.ecken) continue;
    const Vektor n = l.anteil[0];
    double w[5] = {}, ableitung[5][2];
    for (int i = 1; i <= l.ecken; ++i) w[i] = -punktprodukt(l.anteil[i], n);
    ableitungen_bestimmen(l.ecken, w, ableitung);

    Vektor kante[2] = {}, gleiten = vektor(weg + l.freiheitsgrad[0]);
    double kippen[2] = {};  // of the edges, out of the face
    for (int i = 1; i <= l.ecken; ++i) {
      const Vektor u = vektor(weg + l.freiheitsgrad[i]);
      gleiten = gleiten - w[i] * u;
      for (int k = 0; k < 2; ++k) {
        kante[k] = kante[k] + ableitung[i][k] * l.ort[i];
        kippen[k] += ableitung[i][k] * punktprodukt(n, u);
      }
    }
    const Vektor senkrecht = kreuzprodukt(kante[0], kante[1]);
    const double quadrat = punktprodukt(senkrecht, senkrecht);
    if (!(quadrat > 0)) continue;
    const Vektor dual[] = {(1 / quadrat) * kreuzprodukt(kante[1], senkrecht), (1 / quadrat) * kreuzprodukt(senkrecht, kante[0])};
    const Vektor drehung = -kippen[0] * dual[0] - kippen[1] * dual[1];  // of the normal

    for (int i = 0; i <= l.ecken; ++i) {
      Vektor f = drehung;
      if (i) {
        const double verlagert =
            ableitung[i][0] * punktprodukt(dual[0], gleiten) + ableitung[i][1] * punktprodukt(dual[1], gleiten);
        f = -w[i] * drehung - verlagert * n;
      }
      double* ziel = kraft + l.freiheitsgrad[i];
      ziel[0] += s.kraft * f.x, ziel[1] += s.kraft * f.y, ziel[2] += s.kraft * f.z;
    }
  }
}

void mulden_versteifen(double* matrix) {
  const std::vector<Druckstelle> druckstellen = druckstellen_bestimmen();
  if (druckstellen.empty()) return;
  Umgebung umgebung = umgebung_bestimmen(druckstellen);
  std::vector<char> abhaengig(vektorlaenge());
  for (int i = 1; i <= kopplungs_anzahl(); ++i) abhaengig[termfreiheitsgrad(kopplungen_lesen(i)[2])] = 1;
  for (const auto& [stelle, slave, flaeche, kraft] : druckstellen) {
    const Vektor druck = schub(stelle);
    const Formpunkte seite = seite_lesen(flaeche);
    knoten_versteifen(matrix, slave, kraft, mulde_bestimmen(seite, druck, umgebung.normalen), abhaengig);
    const int eigene = gedrueckte_seite(umgebung.am_knoten[slave], druck);
    if (!eigene) continue;
    // Here the other part is the one that slides.
    const Mulde mulde = mulde_bestimmen(seite_lesen(eigene), -1 * druck, umgebung.normalen);
    for (int i = 1; i <= seite.anzahl(); ++i) {
      const Kontaktanteil* a = &stelle.richtung[3 * i];
      const double anteil = -punktprodukt({a[0].wert, a[1].wert, a[2].wert}, druck);
      if (anteil > 0) knoten_versteifen(matrix, seite.knoten[i], anteil * kraft, mulde, abhaengig);
    }
  }
}

}  // namespace korvex
