#include "flow/stroemungsloesung.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "couplings/abhaengige.h"
#include "elements/fluidwerte.h"
#include "flow/knotensummen.h"
#include "flow/stroemungswaende.h"
#include "model/arbeitsfelder.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

Vektor druckgradient(const Stroemungselement& e, const Stroemungspunkt& p) {
  Vektor g{};
  for (int k = 0; k < e.anzahl; ++k) g = g + e.druckfaktor * e.p[k] * p.dn[k];
  return g;
}

// The fastest that moves, or that the pressures can bring about; and the size of the whole.
void groessenordnung_bestimmen() {
  auto& s = laufzustand.stroemung;
  Kasten kasten;
  double hoechste = 0, tief = 1e30, hoch = -1e30;
  for (int k = 1; k <= knoten_anzahl(); ++k) {
    if (!fluidknoten(k)) continue;
    const float* u = knotenstroemungsgroessen(k);
    kasten.aufnehmen(knotenort(k));
    hoechste = std::max(hoechste, laenge(vektor(u)));
    tief = std::min<double>(tief, u[DRUCK]);
    hoch = std::max<double>(hoch, u[DRUCK]);
  }
  s.groesse = kasten.diagonale() / static_cast<double>(charakteristische_laenge());
  constexpr double rundung = 1e-9;  // of what the pressures could bring about, where they hold a weight
  const double druckfaktor = groesster_druckfaktor();
  const auto schnellste = [&](double druck) { return std::sqrt(std::max(0., 2 * druckfaktor * druck)); };
  s.geschwindigkeit = std::max(hoechste, schnellste(hoch - tief));
  s.rauschen = rundung * schnellste(std::max(hoch, -tief));
}

void flaechennormalen_bestimmen() {
  auto& normalen = laufzustand.stroemung.normalen;
  normalen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (!stroemungselement(e)) continue;
    const int *k = elementknoten_lesen(e), letzter = k[0];
    const Vektor n = kreuzprodukt(knotenort(k[2]) - knotenort(k[1]), knotenort(k[letzter]) - knotenort(k[1]));
    for (int i = 1; i <= letzter; ++i) normalen[k[i]] = normalen[k[i]] + n;
  }
  for (Vektor& n : normalen)
    if (const double l = laenge(n); l > 0) n = 1 / l * n;
}

// A sum of each node into a vector by degree of freedom, at the place of the pressure.
template <std::size_t breite>
void eintragen(const std::vector<std::array<double, breite>>& summen, std::size_t welche, int stelle, std::vector<double>& ziel) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (fluidknoten(k)) ziel[ersterknotenfreiheitsgrad(k) + stelle] = summen[k][welche];
}

// Edges that are joined see both sides.
void mittel_ueber_kopplungen(const std::vector<std::array<double, 8>>& summen) {
  std::vector<double> volumen(vektorlaenge()), konvektion(vektorlaenge()), druck(vektorlaenge());
  for (int c = 0; c < 3; ++c) {
    eintragen(summen, 0, c, volumen);
    eintragen(summen, static_cast<std::size_t>(c) + 1, c, konvektion);
    eintragen(summen, static_cast<std::size_t>(c) + 4, c, druck);
  }
  abhaengige_verteilen(volumen.data());
  for (std::vector<double>* werte : {&konvektion, &druck}) {
    abhaengige_entlasten(werte->data());
    for (std::size_t g = 0; g < werte->size(); ++g)
      if (volumen[g] > 0) (*werte)[g] /= volumen[g];
    abhaengige_werte_bestimmen(werte->data());
  }
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (fluidknoten(k)) {
      auto& m = laufzustand.stroemung.mittel[k];
      m.konvektion = vektor(&konvektion[ersterknotenfreiheitsgrad(k)]);
      m.druck = vektor(&druck[ersterknotenfreiheitsgrad(k)]);
    }
}

// Volume, and what a node sees of a grad u and cp grad p + R u around it. In pores little moves: they count as little.
void mittel_bestimmen() {
  const auto summen = knotensummen<8>([](const Stroemungselement& e, std::array<double, 8>* beitrag) {
    double volumen = 0;
    Vektor konvektion{}, druck{};
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      Vektor u{}, a{}, strom{};
      for (int k = 0; k < e.anzahl; ++k) u = u + p.n[k] * e.u[k], a = a + p.n[k] * e.a[k];
      for (int k = 0; k < e.anzahl; ++k) strom = strom + punktprodukt(a, p.dn[k]) * e.u[k];
      const double dv = p.dv * porendurchlass(e);
      volumen += dv;
      konvektion = konvektion + dv * strom;
      druck = druck + dv * (druckgradient(e, p) + porenwiderstand(e, u));
    }
    std::fill_n(
        beitrag, e.anzahl,
        std::array<double, 8>{volumen, konvektion.x, konvektion.y, konvektion.z, druck.x, druck.y, druck.z, volumen * e.schritt});
  });
  auto& mittel = laufzustand.stroemung.mittel;
  mittel.assign(summen.size(), {});
  for (std::size_t k = 1; k < summen.size(); ++k)
    if (const auto& s = summen[k]; s[0] > 0) mittel[k] = {1 / s[0] * vektor(&s[1]), 1 / s[0] * vektor(&s[4]), s[7] / s[0]};
  if (kopplungs_anzahl() > 0) mittel_ueber_kopplungen(summen);
}

// In a region that turns, the force on a velocity is across it, and goes round with it: (1 + dt W x) du' = du. Else each
// iteration would drive it further out.
void drehung_einrechnen(std::vector<double>& du) {
  if (laufzustand.stroemung.drehung == Vektor{}) return;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!rotierenderknoten(k) || *knotenfixierung(k) & 7) continue;
    double* x = &du[ersterknotenfreiheitsgrad(k)];
    const Vektor u = vektor(x), t = laufzustand.stroemung.mittel[k].schritt * laufzustand.stroemung.drehung;
    const Vektor neu = 1 / (1 + punktprodukt(t, t)) * (u - kreuzprodukt(t, u) + punktprodukt(t, u) * t);
    x[0] = neu.x, x[1] = neu.y, x[2] = neu.z;
  }
}

// What is missing from continuity at the velocities u + du, by degree of freedom, at the pressure.
std::vector<double> volumenfehler_bestimmen(const std::vector<double>& du) {
  const auto summen = knotensummen<1>([&](const Stroemungselement& e, std::array<double, 1>* beitrag) {
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      double divergenz = 0;
      Vektor u{}, rau = druckgradient(e, p);
      for (int k = 0; k < e.anzahl; ++k) {
        const int knoten = e.knoten[k + 1];
        const Vektor neu = e.u[k] + vektor(&du[ersterknotenfreiheitsgrad(knoten)]);
        divergenz += punktprodukt(neu, p.dn[k]);
        u = u + p.n[k] * neu;
        rau = rau - p.n[k] * laufzustand.stroemung.mittel[knoten].druck;
      }
      rau = rau + porenwiderstand(e, u);
      for (int k = 0; k < e.anzahl; ++k) beitrag[k][0] += p.dv * (p.n[k] * divergenz + e.glaettung * punktprodukt(p.dn[k], rau));
    }
  });
  std::vector<double> fehler(vektorlaenge());
  eintragen(summen, 0, DRUCK, fehler);
  abhaengige_entlasten(fehler.data());
  return fehler;
}

// The node of a wall that alone holds the pressure of a closed vessel, else 0. It says where zero is, and no more: what its own
// pressure would gain, the others lose.
int drucknagel(const std::vector<double>& volumen) {
  int nagel = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!fluidknoten(k) || !(*knotenfixierung(k) >> DRUCK & 1) || volumen[ersterknotenfreiheitsgrad(k) + DRUCK] == 0)
      continue;  // follows another node
    if (nagel || (*knotenfixierung(k) & 7) != 7) return 0;
    nagel = k;
  }
  return nagel;
}

// Nothing flows across a mesh of faces in space; what is prescribed stays.
void in_die_flaechen_legen(std::vector<double>& du) {
  constexpr double quer = 1e-6;  // else only prescribed directions lead out of the face
  for (int k = 1; fluid_3d_flaechen() && k <= grafzeiger_lesen()[0]; ++k) {
    if (!fluidknoten(k)) continue;
    const Vektor normale = laufzustand.stroemung.normalen[k];
    const int fest = *knotenfixierung(k);
    const Vektor n = {fest & 1 ? 0 : normale.x, fest & 2 ? 0 : normale.y, fest & 4 ? 0 : normale.z};
    if (punktprodukt(n, n) < quer) continue;
    double* x = &du[ersterknotenfreiheitsgrad(k)];
    const Vektor laengs = vektor(x) - punktprodukt(vektor(x), n) / punktprodukt(n, n) * n;
    x[0] = laengs.x, x[1] = laengs.y, x[2] = laengs.z;
  }
}

// du loses what phi takes away, and gets the pressure's increment.
void korrigieren(std::vector<double>& du, const double* phi, const std::vector<double>& volumenfehler) {
  const auto summen = knotensummen<5>([&](const Stroemungselement& e, std::array<double, 5>* beitrag) {
    const double zaehigkeit = e.glaettung > e.tau ? 0 : e.viskositaet;  // what is smoothed more would drive itself on
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      Vektor g{};
      for (int k = 0; k < e.anzahl; ++k) g = g + phi[ersterknotenfreiheitsgrad(e.knoten[k + 1]) + DRUCK] * p.dn[k];
      g = e.anschub * e.druckfaktor * g;
      for (int k = 0; k < e.anzahl; ++k) {
        const double dv = p.dv * p.n[k];
        const double teile[] = {dv, dv * zaehigkeit / e.druckfaktor, dv * g.x, dv * g.y, dv * g.z};
        for (std::size_t j = 0; j < 5; ++j) beitrag[k][j] += teile[j];
      }
    }
  });
  std::vector<double> volumen(vektorlaenge()), schub(vektorlaenge());
  for (int c = 0; c <= DRUCK; ++c) {
    eintragen(summen, 0, c, volumen);
    eintragen(summen, c == DRUCK ? 1 : static_cast<std::size_t>(c) + 2, c, schub);
  }
  abhaengige_verteilen(volumen.data());
  abhaengige_entlasten(schub.data());
  const auto zaeher_druck = [&](int knoten) {
    const auto p = static_cast<std::size_t>(ersterknotenfreiheitsgrad(knoten) + DRUCK);
    return schub[p] / volumen[p] * volumenfehler[p] / volumen[p];
  };
  const int nagel = drucknagel(volumen);
  const double am_nagel = nagel ? zaeher_druck(nagel) : 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!fluidknoten(k) || !(summen[k][0] > 0)) continue;
    const auto erster = static_cast<std::size_t>(ersterknotenfreiheitsgrad(k));
    const int fest = *knotenfixierung(k);
    double* x = &du[erster];
    for (std::size_t c = 0; c < 3; ++c)
      if (!(fest >> c & 1)) x[c] -= schub[erster + c] / volumen[erster + c];
    if (!(fest >> DRUCK & 1)) x[DRUCK] = phi[erster + DRUCK] - zaeher_druck(k) + am_nagel;
  }
}

// What pulls at the fluid and presses on it at the edges, as the pressure's equation sees it.
struct Belastung {
  std::vector<Vektor> schwerkraft;  // by element
  std::vector<double> druck;        // by node
};
Belastung belastung_lesen() {
  Belastung b{laufzustand.stroemung.schwerkraft, std::vector<double>(static_cast<std::size_t>(knoten_anzahl()) + 1)};
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fluidknoten(k)) b.druck[k] = stroemungsdruck(k);
  return b;
}

// By how much the pressure has fallen short of it since.
std::vector<double> ungehaltene_kraefte(const Belastung& zuvor) {
  const auto summen = knotensummen<1>([&](const Stroemungselement& e, std::array<double, 1>* beitrag) {
    const Vektor schwere = zuvor.schwerkraft.empty() ? e.schwere : e.schwere - zuvor.schwerkraft[e.element];
    for (int i = 0; i < e.punktzahl; ++i) {
      const Stroemungspunkt& p = e.punkte[i];
      Vektor kraft = schwere;
      for (int k = 0; k < e.anzahl; ++k) kraft = kraft - e.druckfaktor * (e.p[k] - zuvor.druck[e.knoten[k + 1]]) * p.dn[k];
      const Vektor schub = {p.schub.x * kraft.x, p.schub.y * kraft.y, p.schub.z * kraft.z};
      for (int k = 0; k < e.anzahl; ++k) beitrag[k][0] += p.dv * punktprodukt(p.dn[k], schub);
    }
  });
  std::vector<double> kraefte(vektorlaenge());
  eintragen(summen, 0, DRUCK, kraefte);
  abhaengige_entlasten(kraefte.data());
  feste_entlasten(kraefte.data());
  return kraefte;
}

}  // namespace

void stroemung_vorbereiten() {
  if (!stroemung_vorhanden()) return;
  laufzustand.stroemung.elemente.assign(static_cast<std::size_t>(element_anzahl()) + 1, {});
  laufzustand.stroemung.druckrest.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  if (fluid_3d_flaechen() && laufzustand.stroemung.normalen.empty()) flaechennormalen_bestimmen();
  laufzustand.stroemung.drehung = omega_bestimmen();
  groessenordnung_bestimmen();
  mittel_bestimmen();
}

void druck_nachfuehren(void (*lasten_einbauen)(), void (*system_zerlegen)()) {
  if (!stroemung_vorhanden()) return;
  const bool am_anfang = laufzustand.stroemung.druckrest.empty();
  Belastung zuvor = belastung_lesen();
  lasten_einbauen();
  const bool neustart = am_anfang && std::ranges::any_of(zuvor.druck, [](double p) { return p != 0; });
  if (neustart || (!am_anfang && zuvor.schwerkraft == laufzustand.stroemung.schwerkraft)) return;
  system_zerlegen();
  if (fehler_anzahl()) return;
  constexpr int durchgaenge = 4;  // the solver leaves a share of the forces
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  for (int i = 0; i < durchgaenge; ++i) {
    std::ranges::copy(ungehaltene_kraefte(zuvor), b);
    if (std::all_of(b + 1, x, [](double f) { return f == 0; })) return;
    druckgleichung_loesen(Amat_lesen());
    abhaengige_werte_bestimmen(x, true);
    for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
      if (fluidknoten(k)) stroemungsdruck_erhoehen(k, x[ersterknotenfreiheitsgrad(k) + DRUCK]);
  }
}

void stroemungsgleichungen_loesen() {
  double *b = bvek_lesen(), *x = b + gesamtfreiheitsgrade_lesen() + 1;
  // Structures wait for the second solve. A temperature is carried along, also where the solid next to the flow has it.
  std::vector<double> uebrige(vektorlaenge());
  std::vector<char> mitgefuehrt(vektorlaenge());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int von = ersterknotenfreiheitsgrad(k), bis = von + knotenfreiheitsgradanzahl(k);
    for (int g = von; g < bis; ++g) {
      const auto i = static_cast<std::size_t>(g);
      mitgefuehrt[i] = (fluidknoten(k) && g != von + DRUCK) || (temperaturknoten(k) && g == bis - 1);
      if (!mitgefuehrt[i]) uebrige[i] = std::exchange(b[g], 0.);
    }
  }
  transportgleichungen_loesen(Amat_lesen(), Smat_lesen());
  auto& loesung = laufzustand.gleichungsloesung;
  const int transportschritte = loesung.iterationen;
  const double transport_verfehlt = loesung.letzte;
  abhaengige_werte_bestimmen(x, true);
  std::vector<double> du(x, x + vektorlaenge());

  drehung_einrechnen(du);
  in_die_flaechen_legen(du);
  const auto volumenfehler = volumenfehler_bestimmen(du);
  std::copy(uebrige.begin(), uebrige.end(), b);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (const int p = ersterknotenfreiheitsgrad(k) + DRUCK; fluidknoten(k)) b[p] = -volumenfehler[p];
  feste_entlasten(b);
  druckgleichung_loesen(Amat_lesen());
  if (transport_verfehlt > loesung.letzte) loesung.iterationen = transportschritte, loesung.letzte = transport_verfehlt;
  abhaengige_werte_bestimmen(x, true);

  korrigieren(du, x, volumenfehler);
  in_die_flaechen_legen(du);
  for (std::size_t g = 1; g < mitgefuehrt.size(); ++g)
    if (mitgefuehrt[g]) x[g] = du[g];
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (fluidknoten(k)) x[ersterknotenfreiheitsgrad(k) + DRUCK] = du[ersterknotenfreiheitsgrad(k) + DRUCK];
  abhaengige_werte_bestimmen(x, true);
}

}  // namespace korvex
