#include "analysis/modalanalyse.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <map>
#include <numbers>
#include <optional>
#include <string>
#include <utility>

#include "analysis/anfangswerte.h"
#include "analysis/augenblick.h"
#include "analysis/eigenwerte.h"
#include "analysis/lasten.h"
#include "analysis/loesung.h"
#include "analysis/modalprotokoll.h"
#include "analysis/newmark.h"
#include "couplings/abhaengige.h"
#include "elements/direktor.h"
#include "elements/schale_normalen.h"
#include "formats/bof_datei.h"
#include "model/anforderung.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "results/beobachtung.h"
#include "results/ergebnisausgabe.h"
#include "results/gleichungslager.h"
#include "results/reaktionskraefte.h"
#include "solver/gradientenverfahren.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

using Werte = std::vector<double>;

Werte freiheitsgradwerte() { return Werte(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1); }

struct Mode {
  double eigenwert = 0, masse = 0, daempfung = 0;  // of the equation above
  double q = 0, v = 0, a = 0;
};

// A damping ratio for all modes, a curve of it over their numbers, or Rayleigh damping.
double daempfung_bestimmen(double eigenwert, int nummer) {
  const int angabe = amplitude_der_modalen_daempfung();
  if (angabe == 0)
    return static_cast<double>(rayleigh_daempfung_lesen(1)) + static_cast<double>(rayleigh_daempfung_lesen(2)) * eigenwert;
  const float grad = angabe > 0 ? amplitudenwert_bestimmen(static_cast<float>(nummer), angabe) : integer2float(-angabe);
  return 2 * static_cast<double>(grad) * std::sqrt(std::max(0., eigenwert));
}

std::vector<Mode> moden_bilden(const Eigenformen& formen) {
  std::vector<Mode> moden;
  for (const Eigenform& f : formen.werte) {
    const int nummer = static_cast<int>(moden.size()) + 1;
    moden.push_back({f.eigenwert, f.masse, daempfung_bestimmen(f.eigenwert, nummer)});
  }
  const auto schwingt = [](const Mode& m) { return m.daempfung < 2 * std::sqrt(std::max(0., m.eigenwert)); };
  if (amplitude_der_modalen_daempfung() && !moden.empty() && std::ranges::none_of(moden, schwingt))
    berechnung_fehler(WARNUNG, std::string(keine_eigenform_schwingt));
  return moden;
}

// How loads drive each mode.
Werte modale_kraefte(const Eigenformen& formen, const double* lasten) {
  const int n = gesamtfreiheitsgrade_lesen(), moden = static_cast<int>(formen.werte.size());
  Werte f(formen.werte.size());
  cblas_dgemv(CblasColMajor, CblasTrans, n, moden, 1, formen.form(0) + 1, n, lasten + 1, 1, 0, f.data(), 1);
  return f;
}

// x += what the modes make of it
void ueberlagern(const Eigenformen& formen, const Werte& anteile, Werte& x) {
  const int n = gesamtfreiheitsgrade_lesen(), moden = static_cast<int>(anteile.size());
  cblas_dgemv(CblasColMajor, CblasNoTrans, n, moden, 1, formen.form(0) + 1, n, anteile.data(), 1, 1, x.data() + 1, 1);
}

void hinzufuegen(double faktor, const Werte& werte, Werte& summe) {
  cblas_daxpy(static_cast<int>(summe.size()), faktor, werte.data(), 1, summe.data(), 1);
}

// ---- Loads

// Those of one amplitude, or what all of them add up to. A load at rest gives the part a shape that takes every mode to build up.
// The slow ones are known, and swing. The others would be there sooner than anybody could see them swing: they follow at once.
//
//   u = rest g(t) + modes      K rest = f - M x,   x: what the known modes make of f
struct Lastfall {
  int amplitude;
  Werte kraefte, rest;  // f
  Werte ganze;          // f before the dependent nodes have handed theirs on
  Werte an_moden;       // how they drive each mode
  std::vector<Vektor> balkenschwerkraft = {};
};

double skalarprodukt(const Werte& a, const Werte& b) { return cblas_ddot(static_cast<int>(a.size()), a.data(), 1, b.data(), 1); }
double laenge(const Werte& f) { return cblas_dnrm2(static_cast<int>(f.size()), f.data(), 1); }

// x of K x = f, of which what is shorter than `gerundet` is none. The factor that the eigenvalues left is that of K - shift M: a
// few steps more make up for it. There is no x where f pushes at something that K doesn't hold.
std::optional<Werte> ruhelage_bestimmen(Werte f, double gerundet) {
  constexpr int hoechstens = 30;
  constexpr double genau = 1e-10;  // of the work
  Werte x = freiheitsgradwerte(), p = x;
  double anfang = 0, zuvor = 1;
  for (int i = 0; i < hoechstens; ++i) {
    Werte z = f;
    ldlt_einsetzen(1, z.data());
    const double arbeit = skalarprodukt(f, z);
    if (i == 0) anfang = arbeit;
    if (arbeit <= genau * anfang || laenge(f) <= gerundet) return x;
    hinzufuegen(arbeit / std::exchange(zuvor, arbeit), p, z);
    p = std::move(z);
    Werte q = freiheitsgradwerte();  // - K p
    bvek_minus_Amat_mal_xvek(Amat_lesen(), q.data(), p.data());
    feste_entlasten(q.data());
    const double schritt = -arbeit / skalarprodukt(p, q);
    hinzufuegen(schritt, p, x), hinzufuegen(schritt, q, f);
  }
  return std::nullopt;
}

// f -= M x
void bekannte_moden_abziehen(const Eigenformen& formen, Werte anteile, Werte& f) {
  for (std::size_t m = 0; m < anteile.size(); ++m) anteile[m] /= formen.werte[m].masse;
  Werte x = freiheitsgradwerte();
  ueberlagern(formen, anteile, x);
  bvek_minus_Amat_mal_xvek(Mmat_lesen(), f.data(), x.data());
}

// What the modes lack of the shape that forces give the part at rest. None where slow modes may be missing: they don't follow at
// once.
std::optional<Werte> rest_bestimmen(const Eigenformen& formen, const Werte& kraefte, const Werte& an_moden) {
  constexpr double gerundet = 1e-7;
  if (shiftwert_lesen() != 0) return std::nullopt;
  Werte uebrige = kraefte;
  bekannte_moden_abziehen(formen, an_moden, uebrige);
  feste_entlasten(uebrige.data());
  std::optional<Werte> rest = ruhelage_bestimmen(std::move(uebrige), gerundet * laenge(kraefte));
  if (rest) abhaengige_werte_bestimmen(rest->data());
  return rest;
}

std::vector<Lastfall> lastfaelle_bestimmen(const Eigenformen& formen) {
  std::vector<Lastfall> faelle;
  bool vollstaendig = true;
  for (const int amplitude : lastamplituden()) {
    std::fill_n(bvek_lesen(), gesamtfreiheitsgrade_lesen() + 1, 0.);
    randbedingungen_einbauen(amplitude);
    Lastfall& fall = faelle.emplace_back(amplitude, Werte(bvek_lesen(), bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1));
    fall.ganze = fall.kraefte;
    fall.balkenschwerkraft = laufzustand.balkenschwerkraft;
    abhaengige_entlasten(fall.kraefte.data());
    fall.an_moden = modale_kraefte(formen, fall.kraefte.data());
    const std::optional<Werte> rest = rest_bestimmen(formen, fall.kraefte, fall.an_moden);
    vollstaendig &= rest.has_value();
    fall.rest = rest.value_or(freiheitsgradwerte());
  }
  if (shiftwert_lesen() == 0 && !vollstaendig)
    berechnung_fehler(WARNUNG, std::string(lasten_ohne_eigenformen) + "\n es braucht mehr Eigenformen");
  return faelle;
}

// All loads at the current time. What else depends on it is brought up to date.
Lastfall lasten_bestimmen(const std::vector<Lastfall>& faelle, std::size_t moden) {
  randbedingungen_einbauen(KEINE_LASTEN);
  Lastfall summe = {ALLE_LASTEN, freiheitsgradwerte(), freiheitsgradwerte(), freiheitsgradwerte(), Werte(moden)};
  std::vector<Vektor>& schwerkraft = laufzustand.balkenschwerkraft;
  for (const Lastfall& fall : faelle) {
    const double faktor = static_cast<double>(amplitudenwert_bestimmen(zeit_lesen(), fall.amplitude));
    hinzufuegen(faktor, fall.kraefte, summe.kraefte);
    hinzufuegen(faktor, fall.rest, summe.rest);
    hinzufuegen(faktor, fall.ganze, summe.ganze);
    hinzufuegen(faktor, fall.an_moden, summe.an_moden);
    schwerkraft.resize(std::max(schwerkraft.size(), fall.balkenschwerkraft.size()));
    for (std::size_t e = 0; e < fall.balkenschwerkraft.size(); ++e)
      schwerkraft[e] = schwerkraft[e] + faktor * fall.balkenschwerkraft[e];
  }
  return summe;
}

// Modes of a loaded part are small motions about its loaded shape: that is the one at rest from now on, and what they strain is
// measured on it. The node values still hold the way to it.
void geladene_gestalt_uebernehmen() {
  std::vector<Vektor>& drehungen = laufzustand.ausgangsdrehungen;
  drehungen.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!strukturknoten(k)) continue;
    const float* u = knotenberechnungsgroessen(k);
    for (int i = 0; i < std::min(3, knotenfreiheitsgradanzahl(k)); ++i) knotenkoordinaten(k)[i] += u[i];
    if (bewegungsfreiheitsgrade(k) == 6) drehungen[k] = vektor(u + 3);
  }
  schalennormalen_bestimmen();
}

// Into set `satz` of the node values: displacements in 0, velocities in 2, accelerations in 3. Or the fields of a random
// response. Modes know how rotation vectors change, the elements how the nodes turn.
void knotenwerte_setzen(const double* x, int satz = 0) {
  const std::vector<Vektor>& drehungen = laufzustand.ausgangsdrehungen;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    const int anzahl = knotenfreiheitsgradanzahl(k);
    const double* werte = x + ersterknotenfreiheitsgrad(k);
    float* ziel = std::copy_n(werte, anzahl, knotenberechnungsgroessen(k) + satz * anzahl) - anzahl;
    if (drehungen.empty() || bewegungsfreiheitsgrade(k) != 6) continue;
    const Vektor w = drehung_im_raum(vektor(werte + 3), drehungen[k]);
    ziel[3] = static_cast<float>(w.x), ziel[4] = static_cast<float>(w.y), ziel[5] = static_cast<float>(w.z);
  }
}

template <class F>
void verschiebungen_besuchen(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < std::min(3, knotenfreiheitsgradanzahl(k)); ++i)
      f(k, static_cast<std::size_t>(i), knotenberechnungsgroessen(k)[i]);
}

// ---- The modes themselves. The frequency takes the place of the time.

void eigenformen_schreiben(const Eigenformen& formen) {
  for (int m = 0; m < static_cast<int>(formen.werte.size()); ++m) {
    const Eigenform& form = formen.werte[m];
    Werte beschleunigung = freiheitsgradwerte();
    cblas_daxpy(gesamtfreiheitsgrade_lesen(), -form.eigenwert, formen.form(m) + 1, 1, beschleunigung.data() + 1, 1);
    gleichungslager_belasten(nullptr, beschleunigung.data());
    knotenwerte_setzen(formen.form(m));
    zeit_setzen(m + 1, static_cast<float>(eigenfrequenz(form)));
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
}

// ---- In time

// Supports that are moved by one amplitude. The modes know them at rest, and would have to build up how the part
// goes along with its foot. So the support takes it along, as far as it would go at rest: the modes only have to swing about
// that.
//
//   u = form g(t) + modes      form = s - K^-1 K s     s: the way of the supports alone
//
// What the inertia of the form does beyond the known modes is a shape that swings as one more of them. It mustn't follow at once:
// the curve of a support may have kinks, and there its acceleration is as high as the time step is short.
struct Stuetze {
  int amplitude;
  Werte form;
  Werte durch_K = {}, durch_M = {};  // by mode: what form and its acceleration pull at
  Werte mitnahme = {};               // by mode: what it lacks of the form, without the supports themselves
  Werte restform = {};
  Mode rest = {};
  double rest_mitnahme = 0;
  double u = 0, v = 0, a = 0;
};

// The last condition at a degree of freedom is the one that holds.
std::vector<Stuetze> bewegte_lager_lesen() {
  std::map<int, Werte> wege;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_VERSCHIEBUNG) continue;
    const double wert = static_cast<double>(integer2float(b[RW_WERT]));
    if (wert != 0) wege.emplace(b[RW_AMPLITUDE], freiheitsgradwerte());
    for (const int k : zielknoten(b))
      for (int j = 0; strukturknoten(k) && j < knotenfreiheitsgradanzahl(k); ++j) {
        if (!(b[RW_STELLE] >> j & 1)) continue;
        const std::size_t g = static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + j);
        for (auto& [amplitude, weg] : wege) weg[g] = wert != 0 && amplitude == b[RW_AMPLITUDE] ? wert : 0;
      }
  }
  std::vector<Stuetze> stuetzen;
  for (auto& [amplitude, weg] : wege) stuetzen.push_back({.amplitude = amplitude, .form = std::move(weg)});
  return stuetzen;
}

// Solves with the factor that the eigenvalues left: that of K - shift M. Beside the forces that would bend the part as far as it
// is moved, those of its inertia are small: what the first solve leaves of them is solved for once more.
std::vector<Stuetze> stuetzen_bestimmen(const Eigenformen& formen) {
  constexpr int durchgaenge = 2;
  const auto kraft = [](const double* matrix, const Werte& x) {
    Werte f = freiheitsgradwerte();
    bvek_minus_Amat_mal_xvek(matrix, f.data(), x.data());
    return f;
  };
  std::vector<Stuetze> stuetzen = bewegte_lager_lesen();
  for (Stuetze& s : stuetzen) {
    Werte mitgenommen = freiheitsgradwerte();
    for (int i = 0; i < durchgaenge; ++i) {
      Werte x = kraft(Amat_lesen(), s.form);
      feste_entlasten(x.data());
      ldlt_einsetzen(1, x.data());
      hinzufuegen(1, x, s.form), hinzufuegen(1, x, mitgenommen);
    }
    const auto an_moden = [&](const double* matrix, const Werte& x) { return modale_kraefte(formen, kraft(matrix, x).data()); };
    s.durch_K = an_moden(Amat_lesen(), s.form), s.durch_M = an_moden(Mmat_lesen(), s.form);
    s.mitnahme = an_moden(Mmat_lesen(), mitgenommen);
    for (std::size_t m = 0; m < s.mitnahme.size(); ++m) s.mitnahme[m] /= formen.werte[m].masse;

    const Werte traegheit = kraft(Mmat_lesen(), s.form);
    s.restform = rest_bestimmen(formen, traegheit, s.durch_M).value_or(freiheitsgradwerte());
    const double masse = -skalarprodukt(s.restform, kraft(Mmat_lesen(), s.restform)),
                 eigenwert = masse > 0 ? skalarprodukt(s.restform, traegheit) / masse : 0;
    if (eigenwert <= 0) continue;
    s.rest = {eigenwert, masse, daempfung_bestimmen(eigenwert, static_cast<int>(formen.werte.size()) + 1)};
    s.rest_mitnahme = skalarprodukt(s.restform, kraft(Mmat_lesen(), mitgenommen)) / masse;
  }
  return stuetzen;
}

void mode_weiterrechnen(Mode& m, const Newmark& nm, double kraft) {
  const auto [dt, gamma, beta] = nm;
  const double d = m.daempfung, a0 = 1 / (beta * dt * dt) + gamma * d / (beta * dt),
               a1 = 1 / (beta * dt) - (1 - gamma / beta) * d, a2 = (0.5 - beta) / beta - d * dt * (1 - gamma / (2 * beta));
  const double q = (kraft / m.masse + a0 * m.q + a1 * m.v + a2 * m.a) / (a0 + m.eigenwert);
  const double a = newmark_beschleunigung(nm, q - m.q, m.v, m.a);
  m.v += dt * ((1 - gamma) * m.a + gamma * a);
  m.q = q, m.a = a;
}

// By the implicit method of Euler: what swings faster than the steps goes where it is pulled, and doesn't ring between them.
void mode_nachfuehren(Mode& m, double dt, double kraft) {
  m.a = (kraft / m.masse - m.eigenwert * (m.q + dt * m.v) - m.daempfung * m.v) / (1 + dt * (m.daempfung + dt * m.eigenwert));
  m.v += dt * m.a;
  m.q += dt * m.v;
}

// Adds what a moved support does to the modes. Where its motion changes between two steps the part goes on as it did, so theirs
// changes too. With Rayleigh damping its velocity pulls at them as well.
void stuetze_bewegen(Stuetze& s, const Newmark& nm, std::vector<Mode>& moden, Werte& kraefte) {
  const Lagerziel ziel = lagerziel_bestimmen(nm.dt, s.amplitude);
  const auto [v, a] = lager_bewegen(nm.dt, s.u, s.a, ziel);
  const double ruck_v = v - nm.dt * a - s.v, ruck_a = a - s.a;
  const auto weitergehen = [&](Mode& m, double mitnahme) { m.v += mitnahme * ruck_v, m.a += mitnahme * ruck_a; };
  for (std::size_t m = 0; m < moden.size(); ++m) weitergehen(moden[m], s.mitnahme[m]);
  weitergehen(s.rest, s.rest_mitnahme);
  s.u = ziel.nach, s.v = v, s.a = a;
  const bool rayleigh = amplitude_der_modalen_daempfung() == 0;
  const double an_K = s.u + (rayleigh ? static_cast<double>(rayleigh_daempfung_lesen(2)) * s.v : 0),
               an_M = s.a + (rayleigh ? static_cast<double>(rayleigh_daempfung_lesen(1)) * s.v : 0);
  for (std::size_t m = 0; m < kraefte.size(); ++m) kraefte[m] += an_K * s.durch_K[m] + an_M * s.durch_M[m];
  if (s.rest.masse > 0) mode_nachfuehren(s.rest, nm.dt, an_M * s.rest.eigenwert * s.rest.masse);
}

void bewegung_zuweisen(const Eigenformen& formen, const std::vector<Mode>& moden, const std::vector<Stuetze>& stuetzen,
                       Lastfall lasten) {
  struct Satz {
    int nummer;
    double Mode::*anteil;
    double Stuetze::*stuetze;
  };
  for (const Satz& s : {Satz{3, &Mode::a, &Stuetze::a}, Satz{2, &Mode::v, &Stuetze::v}, Satz{0, &Mode::q, &Stuetze::u}}) {
    Werte x = s.nummer ? freiheitsgradwerte() : std::move(lasten.rest), anteile;
    for (const Stuetze& t : stuetzen) {
      hinzufuegen(t.*s.stuetze, t.form, x);
      hinzufuegen(t.rest.*s.anteil, t.restform, x);
    }
    for (const Mode& m : moden) anteile.push_back(m.*s.anteil);
    ueberlagern(formen, anteile, x);
    abhaengige_werte_bestimmen(x.data());
    knotenwerte_setzen(x.data(), s.nummer);
    if (s.nummer != 3) continue;
    gleichungslager_belasten(lasten.ganze.data(), x.data());
    bvek_minus_Amat_mal_xvek(Mmat_lesen(), lasten.kraefte.data(), x.data());
  }
  reaktion_rechte_seite_merken(lasten.kraefte.data());
}

void moden_anstossen(const std::vector<Lastfall>& lastfaelle, std::vector<Mode>& moden) {
  zeit_setzen(0, 0);
  const Werte kraefte = lasten_bestimmen(lastfaelle, moden.size()).an_moden;
  Newmark nm = newmark_lesen();
  nm.dt *= anlauf;
  for (std::size_t m = 0; m < moden.size(); ++m) {
    Mode angelaufen = moden[m];
    mode_weiterrechnen(angelaufen, nm, kraefte[m]);
    moden[m].a = angelaufen.a;
  }
}

void dynamische_berechnung(const Eigenformen& formen) {
  debug("Beginn Dynamikberechnung im Modalraum");
  modalabschnitt_protokollieren("Start der dynamischen Berechnung im Modalraum");
  std::vector<Mode> moden = moden_bilden(formen);
  const std::vector<Lastfall> lastfaelle = lastfaelle_bestimmen(formen);
  moden_anstossen(lastfaelle, moden);
  std::vector<Stuetze> stuetzen = stuetzen_bestimmen(formen);
  Werte zuvor = freiheitsgradwerte();
  double zeit = 0;
  for (int schritt = 1; berechnungsdauer() - zeit > schrittweite() / 10 && !fehler_anzahl(); ++schritt) {
    Newmark nm = newmark_lesen();
    nm.dt = std::min(wie_geschrieben(schrittweite()), berechnungsdauer() - zeit);
    zeit += nm.dt;
    zeit_setzen(schritt, static_cast<float>(zeit));
    Lastfall lasten = lasten_bestimmen(lastfaelle, moden.size());
    for (Stuetze& s : stuetzen) stuetze_bewegen(s, nm, moden, lasten.an_moden);
    for (std::size_t m = 0; m < moden.size(); ++m) mode_weiterrechnen(moden[m], nm, lasten.an_moden[m]);
    bewegung_zuweisen(formen, moden, stuetzen, std::move(lasten));

    Groesstwerte aenderung;
    verschiebungen_besuchen([&](int k, std::size_t i, double u) {
      double& alt = zuvor[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k)) + i];
      aenderung.vergleichen(i, u - alt, knotennummer_lesen(k));
      alt = u;
    });
    modalantwort_protokollieren("Zeit", zeit, aenderung);
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
  debug("Ende Dynamikberechnung im Modalraum");
}

// ---- At the frequencies of a range (results/antwortfelder.h)

// The part that swings with the load, and the one a quarter of a swing behind it. A body that nothing holds has no answer to a
// load at rest.
std::complex<double> antwort(const Mode& m, double kraft, double omega) {
  const std::complex<double> nenner(m.eigenwert - omega * omega, m.daempfung * omega);
  return std::abs(nenner) > 1e-9 ? kraft / m.masse / nenner : 0;
}

void stochastische_anregung(const Eigenformen& formen) {
  debug("Beginn Random Response");
  modalabschnitt_protokollieren("Start der Berechnung des Leistungsdichtespektrum");
  const std::vector<Mode> moden = moden_bilden(formen);
  const std::vector<Lastfall> lastfaelle = lastfaelle_bestimmen(formen);
  Werte eigenfrequenzen;
  for (const Eigenform& f : formen.werte) eigenfrequenzen.push_back(eigenfrequenz(f));
  int schritt = 0;
  for (const double f : frequenzen_planen(random_response_startfrequenz(), random_response_endfrequenz(), eigenfrequenzen,
                                          static_cast<int>(random_response_iterationen()), random_response_bias())) {
    if (fehler_anzahl()) break;
    zeit_setzen(++schritt, static_cast<float>(f));
    auto [_, kraefte, x, ganze, anteile, schwerkraft] = lasten_bestimmen(lastfaelle, moden.size());
    Werte spaete_anteile, spaet = freiheitsgradwerte();
    for (std::size_t m = 0; m < moden.size(); ++m) {
      const std::complex<double> q = antwort(moden[m], anteile[m], 2 * std::numbers::pi * f);
      anteile[m] = q.real();
      spaete_anteile.push_back(q.imag());
    }
    ueberlagern(formen, anteile, x);
    ueberlagern(formen, spaete_anteile, spaet);
    knotenwerte_setzen(x.data());
    knotenwerte_setzen(spaet.data(), 1);
    reaktion_rechte_seite_merken(kraefte.data());
    gleichungslager_belasten(ganze.data(), nullptr);

    Groesstwerte groesste;
    verschiebungen_besuchen([&](int k, std::size_t i, double u) {
      groesste.vergleichen(i, std::hypot(u, static_cast<double>(knotenaltwerte(k)[i])), knotennummer_lesen(k));
    });
    for (double& w : groesste.wert) w *= w;
    modalantwort_protokollieren("Frequenz", f, groesste);
    ergebnisdatei_schreiben(korvex_ergebnisdatei());
  }
  debug("Ende Random Response");
}

struct Modalverfahren {
  int berechnungsart;
  void (*rechnen)(const Eigenformen& formen);
};
constexpr Modalverfahren modalverfahren[] = {{BERECHNUNG_EIGENWERTE, eigenformen_schreiben},
                                             {BERECHNUNG_MODAL_DYNAMISCH, dynamische_berechnung},
                                             {BERECHNUNG_RANDOM_RESPONSE, stochastische_anregung}};

}  // namespace

std::vector<double> frequenzen_planen(double von, double bis, std::vector<double> eigenfrequenzen, int schritte, double bias) {
  constexpr double gleich = 1e-4;
  if (von > bis) return {};
  std::sort(eigenfrequenzen.begin(), eigenfrequenzen.end());
  eigenfrequenzen.push_back(bis);

  const int n = std::max(1, schritte), mitte = (n - 1) / 2;
  std::vector<double> laengen;
  double summe = 0;
  for (int i = 0; i < n; ++i) {
    const int vom_ende = std::min(i, n - 1 - i);
    laengen.push_back(mitte && bias > 0 ? std::pow(bias, static_cast<double>(vom_ende) / mitte) : 1);
    summe += laengen.back();
  }

  std::vector<double> f = {von};
  for (const double ziel : eigenfrequenzen) {
    const double anfang = f.back(), abstand = ziel - anfang;
    if (ziel > bis || abstand <= gleich || (ziel < bis && bis - ziel <= gleich)) continue;
    double weg = 0;
    for (int i = 0; i < n - 1; ++i) f.push_back(anfang + abstand * (weg += laengen[i]) / summe);
    f.push_back(ziel);
  }
  return f;
}

int modalanalyse() {
  if (fehler_anzahl()) return fehler_anzahl();
  ergebnisdatei_initialisieren(1, korvex_ergebnisdatei());
  beobachtungsknoten_initialisieren();
  const Eigenformen formen = eigenwerte_und_eigenvektoren_bestimmen();
  if (neustartanforderung() && geometrisch_nichtlinear()) geladene_gestalt_uebernehmen();
  for (const Modalverfahren& v : modalverfahren)
    if (v.berechnungsart == berechnungsart() && !fehler_anzahl() && !formen.werte.empty()) v.rechnen(formen);
  ergebnisdatei_schliessen(korvex_ergebnisdatei());
  berechnungsdateien_loeschen();
  return fehler_anzahl();
}

}  // namespace korvex
