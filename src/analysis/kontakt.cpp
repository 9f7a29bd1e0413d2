#include "analysis/kontakt.h"

#include <cblas.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "analysis/koerperhalt.h"
#include "analysis/loesung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/flaechensuche.h"
#include "model/kopplungssatz.h"
#include "model/mathe.h"
#include "model/matrizen.h"
#include "model/mpcgewichte.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "solver/gradientenverfahren.h"
#include "solver/kopplungen.h"
#include "solver/ldlt.h"

namespace korvex {

namespace {

constexpr int erstes_paar = 6;        // {slave, force, place of its face}, up to the place in word 5
constexpr double geschlossen = 1e-5;  // gaps up to this part of the face's size are none: coordinates are floats

bool kann_sich_oeffnen(int typ) { return typ == R_KONTAKT || typ == R_KONTAKT_KLEINES_GLEITEN; }

// ---- Geometry: small sliding keeps that of the undeformed bodies

// In a transient run with what the float lacks: a gap that rounding opens and closes would shake the part.
Vektor verschiebung(int knoten) {
  Vektor u = vektor(knotenverschiebungen(knoten));
  if (stationaer()) return u;
  const Bewegung* b = &laufzustand.bewegungen[ersterknotenfreiheitsgrad(knoten)];
  return u + Vektor{b[0].rest, b[1].rest, b[2].rest};
}

Vektor ort(int knoten, bool verformt) {
  const Vektor p = knotenort(knoten);
  return verformt ? p + verschiebung(knoten) : p;
}

void punkt_setzen(Formpunkte& seite, int i, int knoten, bool verformt) {
  const Vektor p = ort(knoten, verformt);
  seite.knoten[i] = knoten;
  seite.x[i] = static_cast<float>(p.x), seite.y[i] = static_cast<float>(p.y), seite.z[i] = static_cast<float>(p.z);
}

Formpunkte seite_lesen(int flaeche, bool verformt) {
  Formpunkte seite = elementseite_lesen(flaeche / 10, flaeche % 10);
  for (int i = 1; i <= seite.anzahl(); ++i) punkt_setzen(seite, i, seite.knoten[i], verformt);
  return seite;
}

Vektor mitte(int element, bool verformt) {
  Vektor summe{0, 0, 0};
  const int *knoten = elementknoten_lesen(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  for (int i = 1; i <= ecken; ++i) summe = summe + ort(knoten[i], verformt);
  return 1. / ecken * summe;
}

Vektor seitennormale(const Formpunkte& s, bool verformt) {
  const auto p = [&](int i) { return ort(s.knoten[i], verformt); };
  const Vektor n = s.ecken == 3 ? kreuzprodukt(p(2) - p(1), p(3) - p(1)) : kreuzprodukt(p(3) - p(1), p(4) - p(2));
  return 1 / std::max(laenge(n), 1e-300) * n;
}

bool ueber_der_seite(int ecken, const float* lokal) {
  constexpr float rand = 0.01f;
  if (lokal[0] < -rand || lokal[1] < -rand) return false;
  return ecken == 3 ? lokal[0] + lokal[1] < 1 + rand : lokal[0] < 1 + rand && lokal[1] < 1 + rand;
}

// On which side of a shell a node belongs that lies in its face: where its own body is.
double seite_des_koerpers(int slave, const Vektor& fuss, const Vektor& n, const Knotenelemente& netz, bool verformt) {
  double summe = 0;
  const int* elemente = netz.am_knoten(slave);
  for (int i = 1; i <= elemente[0]; ++i) summe += punktprodukt(n, mitte(elemente[i], verformt) - fuss);
  return summe;
}

// A normal that points to the side where the slave belongs.
double vorzeichen_bestimmen(int slave, int element, const Vektor& fuss, const Vektor& n, double abstand, double groesse,
                            const Knotenelemente& netz, bool verformt) {
  constexpr double beruehrt = 1e-3;
  if (!ist_schale(elementtyp_lesen(element))) return punktprodukt(n, fuss - mitte(element, verformt)) < 0 ? -1 : 1;
  const double seite = std::abs(abstand) > beruehrt * groesse ? abstand : seite_des_koerpers(slave, fuss, n, netz, verformt);
  return seite < 0 ? -1 : 1;
}

// Adds what the slave has to keep to, unless it is beside the face or came from behind.
void stelle_anfuegen(int satz, int paar, int ort_der_flaeche, const Knotenelemente& netz) {
  const int* rb = randbedingungen_lesen(satz);
  const bool klein = rb[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN, verformt = !klein;
  const int slave = rb[paar], flaeche = rb[ort_der_flaeche];
  if (!flaeche || !strukturknoten(slave)) return;
  Formpunkte seite = seite_lesen(flaeche, verformt);
  punkt_setzen(seite, 0, slave, verformt);
  float lokal[3], gewichte[groesste_seite];
  if (formkoordinaten_bestimmen(seite, lokal) >= kein_abstand || !ueber_der_seite(seite.ecken, lokal)) return;
  formgewichte_berechnen(seite, lokal, gewichte);

  // Differences to the slave: a sum of places would lose the last digits, which are the gap.
  Vektor zum_slave{0, 0, 0}, bewegung{0, 0, 0};
  for (int i = 1; i <= seite.anzahl(); ++i) {
    const double w = gewichte[i - 1];
    const int k = seite.knoten[i];
    zum_slave = zum_slave + w * (ort(slave, verformt) - ort(k, verformt));
    bewegung = bewegung + w * (verschiebung(slave) - verschiebung(k));
  }
  const Vektor roh = seitennormale(seite, verformt), fuss = ort(slave, verformt) - zum_slave;
  const double groesse = laenge(ort(seite.knoten[1], verformt) - ort(seite.knoten[3], verformt));
  const double abstand = punktprodukt(roh, zum_slave);
  const double s = vorzeichen_bestimmen(slave, flaeche / 10, fuss, roh, abstand, groesse, netz, verformt);
  Kontaktstelle stelle{.satz = satz, .paar = paar, .flaeche = s < 0 ? -ort_der_flaeche : ort_der_flaeche};
  stelle.abstand = s * abstand;
  if (klein) stelle.abstand = (rb[4] ? stelle.abstand : 0) + s * punktprodukt(roh, bewegung);
  if (stelle.abstand < -groesse) return;
  stelle.beruehrt = stelle.abstand < geschlossen * groesse;

  const auto anteil = [&](int knoten, double faktor) {
    const double n[] = {faktor * roh.x, faktor * roh.y, faktor * roh.z};
    for (int i = 0; i < 3; ++i) stelle.richtung.push_back({ersterknotenfreiheitsgrad(knoten) + i, n[i]});
  };
  anteil(slave, s);
  for (int i = 1; i <= seite.anzahl(); ++i) anteil(seite.knoten[i], -s * static_cast<double>(gewichte[i - 1]));
  laufzustand.kontakt.stellen.push_back(std::move(stelle));
}

void gleitende_stellen_suchen(int satz, const Knotenelemente& netz) {
  const int *rb = randbedingungen_lesen(satz), seiten = rb[5];
  Flaechensuche suche;
  for (int i = seiten; i <= rb[0]; ++i) {
    const Formpunkte s = seite_lesen(rb[i], true);
    flaeche_anfuegen(suche, s.ecken, s.x, s.y, s.z);
  }
  flaechensuche_aufbauen(suche);
  for (int paar = erstes_paar; paar < seiten; paar += 3) {
    Formpunkte punkt;
    punkt_setzen(punkt, 0, rb[paar], true);
    const float p[] = {punkt.x[0], punkt.y[0], punkt.z[0]};
    if (const int flaeche = naechste_flaeche(suche, p).flaeche) stelle_anfuegen(satz, paar, seiten + flaeche - 1, netz);
  }
}

void stellen_suchen() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  laufzustand.kontakt.stellen.clear();
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* rb = randbedingungen_lesen(i);
    if (rb[RW_TYP] == R_KONTAKT) gleitende_stellen_suchen(i, netz);
    if (rb[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN)
      for (int paar = erstes_paar, seite = rb[5]; paar < rb[5]; paar += 3) stelle_anfuegen(i, paar, seite++, netz);
  }
}

// ---- Forces as vectors

// Dependent degrees of freedom hand on what pushes them.
void abhaengige_entlasten(double* f) {
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    const double kraft = std::exchange(f[termfreiheitsgrad(k[2])], 0.);
    for (int j = 4; kraft != 0 && j < k[0]; j += 2)
      f[termfreiheitsgrad(k[j])] -= static_cast<double>(integer2float(k[j + 1])) * kraft;
  }
}

double produkt(const std::vector<Kontaktanteil>& g, const double* x) {
  double summe = 0;
  for (const auto& [d, wert] : g) summe += wert * x[d];
  return summe;
}

// Only free degrees of freedom are left in the directions: x is 0 at the others.
void richtungen_verdichten() {
  std::vector<double> f(vektorlaenge()), frei(vektorlaenge(), 1.);
  feste_entlasten(frei.data());
  std::vector<int> beruehrt;
  for (Kontaktstelle& s : laufzustand.kontakt.stellen) {
    s.frei.clear();
    if (kopplungs_anzahl() == 0) {
      for (const Kontaktanteil& a : s.richtung)
        if (frei[static_cast<std::size_t>(a.freiheitsgrad)] != 0) s.frei.push_back(a);
      continue;
    }
    std::fill(f.begin(), f.end(), 0.);
    for (const auto& [d, wert] : s.richtung) f[static_cast<std::size_t>(d)] += wert;
    abhaengige_entlasten(f.data());
    for (std::size_t d = 1; d < f.size(); ++d)
      if (f[d] != 0 && frei[d] != 0) s.frei.push_back({static_cast<int>(d), f[d]});
  }
}

// ---- Which places touch

// Gaps at all places from a force of 1 at some of them, a column for each.
struct Nachgiebigkeit {
  std::vector<std::size_t> stellen;        // of the columns
  std::vector<std::vector<double>> werte;  // by column and place
};

void spalten_berechnen(Nachgiebigkeit& A, const std::vector<std::size_t>& neue) {
  constexpr std::size_t stapel = 32;
  const auto& stellen = laufzustand.kontakt.stellen;
  const std::size_t n = vektorlaenge() - 1;
  for (std::size_t von = 0; von < neue.size(); von += stapel) {
    const std::size_t anzahl = std::min(stapel, neue.size() - von);
    std::vector<double> t(anzahl * n + 1);
    for (std::size_t i = 0; i < anzahl; ++i)
      for (const auto& [d, wert] : stellen[neue[von + i]].frei) t[i * n + static_cast<std::size_t>(d)] += wert;
    kontaktberechnung_tvek_bestimmen(1, static_cast<int>(anzahl), t.data());
    for (std::size_t i = 0; i < anzahl; ++i) {
      A.stellen.push_back(neue[von + i]);
      std::vector<double>& spalte = A.werte.emplace_back();
      for (const Kontaktstelle& s : stellen) spalte.push_back(produkt(s.frei, t.data() + i * n));
    }
  }
}

// Forces that close the gaps of some columns, 0 at the others. Where a rigid part touches in more places than it has ways to
// move, a trace of softness shares the force out.
std::vector<double> schliesskraefte(const Nachgiebigkeit& A, const std::vector<double>& abstand, const std::vector<char>& zu) {
  constexpr double spur = 1e-11;
  std::vector<std::size_t> aktiv;
  double diagonale = 0;
  for (std::size_t i = 0; i < zu.size(); ++i)
    if (zu[i]) aktiv.push_back(i), diagonale += A.werte[i][A.stellen[i]];
  std::vector<double> M, F, kraft(zu.size());
  for (const std::size_t i : aktiv) {
    for (const std::size_t j : aktiv) M.push_back((A.werte[i][A.stellen[j]] + A.werte[j][A.stellen[i]]) / 2);
    F.push_back(-abstand[A.stellen[i]]);
  }
  const std::size_t n = aktiv.size();
  for (std::size_t i = 0; i < n; ++i) M[i * n + i] += spur * diagonale / static_cast<double>(n);
  if (!symmetrisches_gleichungssystem_loesen(static_cast<int>(n), M.data(), F.data()))
    berechnung_fehler(FEHLER, " Die Kontaktkraefte sind nicht eindeutig bestimmt");
  for (std::size_t i = 0; i < n; ++i) kraft[aktiv[i]] = F[i];
  return kraft;
}

// The gaps at all places under these forces.
std::vector<double> abstand_unter_kraft(const Nachgiebigkeit& A, std::vector<double> abstand, const std::vector<double>& kraft) {
  for (std::size_t i = 0; i < kraft.size(); ++i)
    if (kraft[i] != 0) cblas_daxpy(static_cast<int>(abstand.size()), kraft[i], A.werte[i].data(), 1, abstand.data(), 1);
  return abstand;
}

double groesster_betrag(const std::vector<double>& werte) {
  return werte.empty() ? 0 : std::abs(werte[cblas_idamax(static_cast<int>(werte.size()), werte.data(), 1)]);
}

// Closed columns that pull, and open ones that get through.
std::vector<std::size_t> falsche_spalten(const Nachgiebigkeit& A, const std::vector<double>& abstand,
                                         const std::vector<double>& kraft, const std::vector<char>& zu) {
  const std::vector<double> luft = abstand_unter_kraft(A, abstand, kraft);
  const double zug = -1e-9 * groesster_betrag(kraft), durchdringung = -1e-12 * groesster_betrag(abstand);
  std::vector<std::size_t> falsch;
  for (std::size_t i = 0; i < zu.size(); ++i)
    if (zu[i] ? kraft[i] < zug : luft[A.stellen[i]] < durchdringung) falsch.push_back(i);
  return falsch;
}

// Forces F >= 0 with gaps q + A F >= 0, and one of both 0 at each place. All columns that are wrong change sides at once; when
// that stops to help, only the last one does, which always ends.
std::vector<double> kraefte_bestimmen(const Nachgiebigkeit& A, const std::vector<double>& abstand) {
  constexpr int versuche = 1000, langmut = 10;
  std::vector<char> zu(A.stellen.size(), 1);
  std::size_t wenigste = zu.size() + 1;
  for (int versuch = 0, geduld = langmut; versuch < versuche && !fehler_anzahl(); ++versuch) {
    std::vector<double> kraft = schliesskraefte(A, abstand, zu);
    std::vector<std::size_t> falsch = falsche_spalten(A, abstand, kraft, zu);
    if (falsch.empty()) {
      for (double& k : kraft) k = std::max(k, 0.);
      return kraft;
    }
    geduld = falsch.size() < wenigste ? langmut : geduld - 1;
    wenigste = std::min(wenigste, falsch.size());
    if (geduld < 0) falsch = {falsch.back()};
    for (const std::size_t i : falsch) zu[i] = !zu[i];
  }
  if (!fehler_anzahl()) berechnung_fehler(FEHLER, " Es ist nicht zu bestimmen, welche Kontaktpunkte sich beruehren");
  return std::vector<double>(zu.size());
}

// Finds the forces for gaps that the solution without contact leaves. Places that stay open are never solved for; each round
// adds those that the forces of the last one have closed, until there are none.
void stellen_schliessen(Nachgiebigkeit& A, const std::vector<double>& abstand) {
  auto& stellen = laufzustand.kontakt.stellen;
  std::vector<char> dabei(stellen.size());
  for (const std::size_t s : A.stellen) dabei[s] = 1;
  std::vector<double> luft = abstand;
  for (int iteration = 1; !fehler_anzahl(); ++iteration) {
    debug(formatiert("    %i. Kontaktiteration, Bestimmung der Kontaktpunkte", iteration));
    std::vector<std::size_t> neue;
    for (std::size_t s = 0; s < stellen.size(); ++s)
      if (!dabei[s] && luft[s] < 0 && !stellen[s].frei.empty()) neue.push_back(s), dabei[s] = 1;
    if (neue.empty() && iteration > 1) break;
    spalten_berechnen(A, neue);
    const std::vector<double> kraft = kraefte_bestimmen(A, abstand);
    for (std::size_t i = 0; i < kraft.size(); ++i) stellen[A.stellen[i]].kraft = kraft[i];
    luft = abstand_unter_kraft(A, abstand, kraft);
  }
}

std::vector<double> kraftvektor() {
  std::vector<double> f(vektorlaenge());
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    for (const auto& [d, wert] : s.richtung) f[static_cast<std::size_t>(d)] += s.kraft * wert;
  abhaengige_entlasten(f.data());
  return f;
}

void kraefte_ablegen() {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    int* rb = randbedingungen_lesen(i);
    for (int paar = erstes_paar; kann_sich_oeffnen(rb[RW_TYP]) && paar < rb[5]; paar += 3) rb[paar + 1] = 0;
  }
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    int* rb = randbedingungen_lesen(s.satz);
    const bool klein = rb[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN;  // its faces have a fixed place, so the force has the sign
    rb[s.paar + 1] = s.kraft > 0 ? float2integer(static_cast<float>(klein && s.flaeche < 0 ? -s.kraft : s.kraft)) : 0;
    if (!klein) rb[s.paar + 2] = s.flaeche;
  }
}

double norm(const std::vector<double>& f) { return cblas_dnrm2(static_cast<int>(f.size()), f.data(), 1); }

// a + faktor x b; b may be empty.
std::vector<double> summe(std::vector<double> a, double faktor, const std::vector<double>& b) {
  cblas_daxpy(static_cast<int>(b.size()), faktor, b.data(), 1, a.data(), 1);
  return a;
}

std::vector<double> loesen(std::vector<double> f) {
  kontaktberechnung_tvek_bestimmen(2, 1, f.data());
  return f;
}

// The springs must not carry anything: what they do is given back as a load, until nothing is left of it. A body that has yet
// to reach the other one takes longer and longer steps. False when it never gets there.
bool ohne_federn_loesen(double* x) {
  constexpr int hoechstens = 40;
  constexpr double genau = 1e-7;
  auto& [stellen, kraefte, federn, paare] = laufzustand.kontakt;
  std::vector<double> last = laufzustand.reaktionen.rechte_seite;  // the solve has used up its own
  feste_entlasten(last.data());
  std::vector<double> ausgleich(last.size()), fehlend(last.size()), loesung(x, x + last.size());
  Nachgiebigkeit A;
  double schritt = 1;
  for (int i = 0; i < hoechstens && !fehler_anzahl(); ++i) {
    std::vector<double> abstand;
    for (const Kontaktstelle& s : stellen) abstand.push_back(s.abstand + produkt(s.frei, loesung.data()));
    stellen_schliessen(A, abstand);
    std::vector<double> druck = kraefte = kraftvektor();
    feste_entlasten(druck.data());
    loesung = loesen(summe(summe(last, 1, ausgleich), 1, druck));
    std::copy(loesung.begin() + 1, loesung.end(), x + 1);

    const std::vector<double> vorher = fehlend;
    for (std::size_t d = 1; d < last.size(); ++d) fehlend[d] = federn[d] * x[d] - ausgleich[d];
    if (norm(fehlend) <= genau * (norm(last) + norm(druck))) return true;
    const double gleich = cblas_ddot(static_cast<int>(last.size()), fehlend.data(), 1, vorher.data(), 1);
    schritt = gleich > 0.5 * norm(vorher) * norm(vorher) && i > 0 ? 4 * schritt : 1;
    ausgleich = summe(ausgleich, schritt, fehlend);
    loesung = loesen(summe(last, 1, ausgleich));
  }
  return false;
}

}  // namespace

bool kontakt_vorhanden() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) { return kann_sich_oeffnen(randbedingungstyp_lesen(i)); }) != 0;
}

void kontaktkraefte_einbauen(double* b) {
  const std::vector<double>& f = laufzustand.kontakt.kraefte;
  for (std::size_t d = 1; d < f.size(); ++d) b[d] += f[d];
}

void kontakt_vorbereiten() {
  if (!kontakt_vorhanden()) return;
  auto& [stellen, kraefte, federn, paare] = laufzustand.kontakt;
  for (std::size_t d = 1; d < kraefte.size(); ++d) bvek_lesen()[d] -= kraefte[d];  // they are found anew
  stellen_suchen();
  richtungen_verdichten();

  federn.assign(vektorlaenge(), 0.);
  if (!stationaer()) return;  // inertia holds every body
  constexpr double weich = 1e-4;
  const std::vector<char> lose = knoten_ohne_halt();
  for (const Kontaktstelle& s : stellen)
    for (const Kontaktanteil& a : s.richtung) federn[static_cast<std::size_t>(a.freiheitsgrad)] = weich;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {  // whoever leads a contact node gets its springs
    const int* k = kopplungen_lesen(i);
    for (int j = 4; federn[termfreiheitsgrad(k[2])] != 0 && j < k[0]; j += 2) federn[termfreiheitsgrad(k[j])] = weich;
  }
  feste_entlasten(federn.data());
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < knotenfreiheitsgradanzahl(k); ++i) {
      double& feder = federn[static_cast<std::size_t>(ersterknotenfreiheitsgrad(k) + i)];
      if (!lose[static_cast<std::size_t>(k)]) feder = 0;
      if (feder == 0) continue;
      double& diagonale = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
      feder *= diagonale;
      diagonale += feder;
    }
}

bool kontakt_neu_geschlossen() {
  std::vector<std::pair<int, int>> jetzt;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (s.kraft > 0) jetzt.emplace_back(s.satz, s.paar);
  std::swap(jetzt, laufzustand.kontakt.paare);
  return !std::ranges::includes(jetzt, laufzustand.kontakt.paare);
}

void beruehrungen_halten(double* weg) {
  auto& stellen = laufzustand.kontakt.stellen;
  stellen_suchen();
  std::erase_if(stellen, [](const Kontaktstelle& s) { return !s.beruehrt; });
  richtungen_verdichten();
  std::vector<double> naeher;
  for (const Kontaktstelle& s : stellen) naeher.push_back(produkt(s.richtung, weg));
  Nachgiebigkeit A;
  stellen_schliessen(A, naeher);
  std::vector<double> druck = kraftvektor();
  feste_entlasten(druck.data());
  druck = loesen(std::move(druck));
  for (std::size_t d = 1; d < druck.size(); ++d) weg[d] += druck[d];
  abhaengige_werte_bestimmen(weg);
}

float kontakt_verschiebungen_hinzufuegen(double* x) {
  if (!kontakt_vorhanden()) return -1;
  debug("  Beginn der Kontaktberechnung");
  auto& [stellen, kraefte, federn, paare] = laufzustand.kontakt;
  const std::vector<double> zuvor = kraefte;
  if (!ohne_federn_loesen(x)) berechnung_fehler(FEHLER, " Ein Bauteil wird weder durch Lager noch durch seinen Kontakt gehalten");
  for (std::size_t d = 1; d < kraefte.size(); ++d) laufzustand.reaktionen.rechte_seite[d] += kraefte[d];
  kraefte_ablegen();

  const auto zahl = std::ranges::count_if(stellen, [](const Kontaktstelle& s) { return s.kraft > 0; });
  debug(formatiert("  Ende der Kontaktberechnung, Anzahl der aktiven Kontaktpunkte: %i", static_cast<int>(zahl)));
  return zahl ? static_cast<float>(norm(summe(kraefte, -1, zuvor)) / norm(kraefte)) : 0;
}

}  // namespace korvex
