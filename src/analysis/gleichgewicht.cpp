#include "analysis/gleichgewicht.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>
#include <vector>

#include "analysis/aufbau.h"
#include "analysis/inertia_relief.h"
#include "analysis/lasten.h"
#include "analysis/newmark.h"
#include "analysis/physik.h"
#include "checks/lastpruefung.h"
#include "contactforces/kontakt.h"
#include "couplings/schurkomplement.h"
#include "elements/balken.h"
#include "elements/formfunktionen.h"
#include "elements/materialwerte.h"
#include "elements/plastizitaet.h"
#include "elements/stroemung.h"
#include "elements/volumen.h"
#include "flow/stroemungsloesung.h"
#include "mesh/elementmass.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/topologie.h"
#include "results/hauptspannungen.h"
#include "results/reaktionskraefte.h"
#include "solver/gradientenverfahren.h"

namespace korvex {

namespace {

template <class F>
void jeder_freiheitsgrad(F f) {
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    for (int i = 0; strukturknoten(k) && i < strukturphysik.am_knoten(k).anzahl; ++i) f(k, i, ersterknotenfreiheitsgrad(k) + i);
}

// A moment counts as the pair of forces that it is across the whole body.
struct Kraftsumme {
  double frei = 0, fest = 0;  // at free degrees of freedom, and where something is prescribed
};
Kraftsumme kraefte_messen(const double* b, double groesse) {
  Kraftsumme s;
  jeder_freiheitsgrad([&](int k, int i, int d) {
    const double kraft = b[d] / (i < 3 ? 1 : groesse);
    (*knotenfixierung(k) >> i & 1 ? s.fest : s.frei) += kraft * kraft;
  });
  return {std::sqrt(s.frei), std::sqrt(s.fest)};
}

// The forces that displacements of these lengths make, pointing one way or the other.
template <class Weg>  // by node and component
double kraefte_schaetzen(double groesse, const Weg& weg) {
  std::vector<double> b(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1), x(b.size());
  jeder_freiheitsgrad([&](int k, int i, int d) { x[d] = weg(k, i) * (static_cast<unsigned>(d) * 2654435761u >> 31 ? 1 : -1); });
  bvek_minus_Amat_mal_xvek(Amat_lesen(), b.data(), x.data());
  return kraefte_messen(b.data(), groesse).frei;
}

// Displacements are floats: forces that a change of their last digits makes say nothing.
double rauschen_messen(double groesse) {
  return kraefte_schaetzen(groesse, [](int k, int i) { return std::ldexp(knotenberechnungsgroessen(k)[i], -24); });
}

// Nor do those that a part has at rest, since its own measures are rounded. They are all that is left behind a load that has
// gone.
double ruherauschen_messen(double groesse) {
  constexpr double gerundet = 1e-14;
  return kraefte_schaetzen(groesse, [=](int, int i) { return gerundet * (i < 3 ? groesse : 1); });
}

double groesster_weg() {
  double weg = 0;
  jeder_freiheitsgrad([&](int k, int i, int) {
    if (i < 3) weg = std::max<double>(weg, std::abs(knotenberechnungsgroessen(k)[i]));
  });
  return weg;
}

// Of the last iteration.
double groesster_zuwachs() {
  double zuwachs = 0;
  jeder_freiheitsgrad([&](int, int i, int d) {
    if (i < 3) zuwachs = std::max(zuwachs, std::abs(laufzustand.reaktionen.loesung[d]));
  });
  return zuwachs;
}

// Without the elements.
double last_messen(double groesse) {
  std::fill_n(bvek_lesen(), gesamtfreiheitsgrade_lesen() + 1, 0.);
  randbedingungen_einbauen();
  schurkomplement(Amat_lesen(), bvek_lesen());
  return kraefte_messen(bvek_lesen(), groesse).frei;
}

// Residual of the same state without its temperatures: what they push with is the difference.
std::vector<double> kalt_rechnen() {
  if (!temperatur_definiert()) return {};
  system_aufbauen({.kalt = true});
  return {bvek_lesen(), bvek_lesen() + gesamtfreiheitsgrade_lesen() + 1};
}

double waermelast_messen(std::vector<double> kalt, double groesse) {
  for (std::size_t d = 1; d < kalt.size(); ++d) kalt[d] = bvek_lesen()[d] - kalt[d];
  return kalt.empty() ? 0 : kraefte_messen(kalt.data(), groesse).frei;
}

// After the last solve, whose reactions stay.
double waermelast_nachmessen(double groesse) {
  if (!temperatur_definiert()) return 0;
  const auto reaktionen = laufzustand.reaktionen;
  const auto gleichungslager = laufzustand.gleichungslager;
  const std::vector<double> kalt = kalt_rechnen();
  system_aufbauen();
  laufzustand.reaktionen = reaktionen, laufzustand.gleichungslager = gleichungslager;
  return waermelast_messen(kalt, groesse);
}

// However many steps there are: without an amplitude the whole load acts from the first one on.
bool last_ohne_amplitude() {
  constexpr int lasten[] = {R_VERSCHIEBUNG, R_PUNKTLAST, R_FLAECHENLAST, R_SCHWERKRAFT, R_TEMPERATUR};
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
    const int* b = randbedingungen_lesen(i);
    return std::ranges::count(lasten, b[RW_TYP]) && b[RW_AMPLITUDE] == 0 &&
           std::any_of(b + RW_WERT, b + b[0] + 1, [](int wort) { return integer2float(wort) != 0; });
  });
}

// Solids that are pulled more than pressed can't buckle. Beams and sheets are pressed on one side wherever they bend.
bool alles_gezogen() {
  return ersten_suchen(element_anzahl(), [](int e) {
           if (elementtyp_lesen(e) == E_PUNKTMASSE) return false;
           if (elementgestalt(elementtyp_lesen(e)).dimension != 3 || ist_solid_als_schale(e)) return true;
           float s[12];
           solid_elementergebnisse(1, 1, e, s);
           hauptspannungen_bestimmen(3, s);
           const auto [kleinste, groesste] = std::minmax({s[0], s[1], s[2]});
           return kleinste < -groesste / 2;
         }) == 0;
}

// There the matrix has negative pivots. So it has while a material yields, and where only contact holds a part.
bool auf_einem_gipfel() {
  constexpr double rundung = 1e-9;  // of a part that floats
  if (laufzustand.felder.Dmat.anzahl == 0) return false;
  if (parameter_lesen(P_PLASTISCH_KONVERGIERT) || parameter_lesen(P_PLASTISCH_NICHT_KONVERGIERT) || kontakt_vorhanden())
    return false;
  bool gipfel = false;
  jeder_freiheitsgrad([&](int k, int i, int d) {
    const double eigener = Amat_lesen()[grafdiagonaladresse(k) + i * (i + 3) / 2];
    gipfel |= Dmat_lesen()[d - 1] < -rundung * std::abs(eigener);
  });
  return gipfel;
}

// The beam that is pressed most, 0 = none by too much. Between two stiff nodes it can't bend out, so no pivot gets negative.
int balken_ueber_knicklast_suchen() {
  double groesster = 1;
  int balken = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (const double anteil = elementtyp_lesen(e) == E_BALKEN ? balken_knicklastanteil(e) : 0; anteil > groesster)
      groesster = anteil, balken = e;
  return balken;
}

// Cylindrical supports, and equations by whose factors some of a force goes into the ground: a line of symmetry at an angle. What
// a joint hands on to one of them isn't among the reactions.
bool nimmt_kraefte_auf(const int* bedingung) {
  constexpr double gerundet = 1e-3;
  if (bedingung[RW_TYP] != R_GLEICHUNG) return bedingung[RW_TYP] == R_ZYLINDERLAGERUNG;
  double summen[3] = {}, teile[3] = {};
  for (int j = 2; j + 2 <= bedingung[0]; j += 3) {
    const int i = bedingung[j + 1] - 1;
    if (i > 2) continue;
    summen[i] += integer2float(bedingung[j + 2]), teile[i] += std::abs(integer2float(bedingung[j + 2]));
  }
  return std::ranges::any_of(std::array{0, 1, 2}, [&](int i) { return std::abs(summen[i]) > gerundet * teile[i]; });
}

constexpr const char* mit_amplitude =
    ".\n Lasten ohne *AMPLITUDE wirken ganz ab dem ersten Zeitschritt: mit einer\n wachsen sie in kleinen Schritten";
constexpr const char* mit_hyperelastic = ".\n Gummi braucht *HYPERELASTIC: um 40 Prozent gestaucht gibt *ELASTIC nach";
constexpr const char* ohne_relaxation =
    ".\n RELAXATION DISPLACEMENT laesst von jeder Iteration etwas uebrig: es sind mehr\n Iterationen noetig, oder der Wert 1";

bool ausser_fliessen_nichtlinear() {
  return geometrisch_nichtlinear() || relaxation_lesen(6) != 1 || ersten_suchen(material_anzahl(), hyperelastisch) ||
         ersten_suchen(property_anzahl(), [](int p) { return (propertyphysik_lesen(p) & PHYSIK_NUR_DRUCK) != 0; });
}

// However small the steps, *ELASTIC bears no more than 0.19 E: its force on a bar that is pressed to l times its length,
// E (l - l³) / 2, is greatest at l = 0.58. A load by volume, times the size of the part, is its mean stress or more, and what
// bears a hundredth of its modulus is rubber.
bool gummi_mit_elastic() {
  constexpr double fest = 0.01;
  if (!geometrisch_nichtlinear()) return false;
  double modul = HUGE_VAL, volumen = 0, last = 0;  // the softest one counts
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int typ = elementtyp_lesen(e), p = elementproperty_lesen(e);
    if (elementgestalt(typ).dimension != 3 || !(propertyphysik_lesen(p) & PHYSIK_STRUKTUR)) continue;
    volumen += elementvolumen_bestimmen(typ, elementknoten_lesen(e));
    if (const int m = propertymaterial_lesen(p); lineares_material(m)) modul = std::min(modul, isotroper_ersatz(m).e);
  }
  laufzustand.aufbauart.ruhend = true;  // pressures act on the part as it was
  const Aussenlasten aussen = aeussere_lasten();
  laufzustand.aufbauart.ruhend = false;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k)
    if (const int d = ersterknotenfreiheitsgrad(k); strukturknoten(k))
      last += laenge(vektor(&aussen.kraefte[d]) + vektor(&aussen.druck[d]));
  return volumen > 0 && last * bauteilgroesse() > fest * modul * volumen;
}

// What helps a part that has not come to its balance; `sonst` where nothing else is known to.
std::string abhilfe(const char* sonst) {
  constexpr double gedaempft = 0.55;  // without damping the fastest swings of what turns far grow, with steps of any length
  if (gesamtiterationen() < 2)
    return ".\n Nichtlineares Verhalten braucht mehr als eine Iteration: *PARAMETER, ITERATION=20" +
           std::string(iterationen_im_fenster);
  if (!stationaer())
    return std::string(". Es sind kleinere Zeitschritte noetig") +
           (geometrisch_nichtlinear() && newmark_lesen().gamma < gedaempft
                ? ",\n oder *PARAMETER, NUMERICAL DAMPING=0.55, wo sich Teile weit drehen"
                : "") +
           (kontakt_vorhanden() ? ",\n oder Lager quer zu den Kontakten: sie haben keine Reibung" : "");
  if (relaxation_lesen(6) < 1) return ohne_relaxation;
  const std::string gummi = gummihinweis();
  return gummi + (last_ohne_amplitude() ? mit_amplitude : gummi.empty() ? sonst : "");
}

// What a solid holds now, with its bent edges: all of it, and the least of its integration points.
struct Raum {
  double volumen = 0, kleinster = HUGE_VAL;
};
Raum raum_bestimmen(int element) {
  const int *knoten = elementknoten_lesen(element), typ = elementtyp_lesen(element);
  const Punkttabelle& t = solid_punkttabelle(knoten[0], elementgestalt(typ).punkte);
  Vektor orte[20];
  for (int k = 0; k < knoten[0]; ++k) orte[k] = knotenort(knoten[k + 1], true);
  Raum raum;
  for (int p = 0; p < t.punkte; ++p) {
    Vektor j[3] = {};
    for (int k = 0; k < knoten[0]; ++k)
      for (int a = 0; a < 3; ++a) j[a] = j[a] + t.dn[p][k][a] * orte[k];
    const double volumen = t.gewicht[p] * spatprodukt(j[0], j[1], j[2]);
    raum.volumen += volumen, raum.kleinster = std::min(raum.kleinster, volumen);
  }
  return raum;
}

// Its corners may be folded where the middles of its edges hold the room: between stiff plates those of rubber are. And a flat
// tetrahedron may go through its plane, as free meshes have them: its neighbours take up the room.
bool ist_umgestuelpt(int element, const Raum& raum) {
  constexpr double flach = 0.01;  // of the longest edge, cubed: a regular one has 0.12
  if (raum.kleinster > 0) return false;
  const int typ = elementtyp_lesen(element), anzahl = elementgestalt(typ).ecken;
  Vektor ecken[8];
  double laengste = 0;
  for (int i = 0; i < anzahl; ++i) {
    ecken[i] = knotenort(elementknoten_lesen(element)[i + 1], true);
    for (int k = 0; k < i; ++k) laengste = std::max(laengste, laenge(ecken[i] - ecken[k]));
  }
  return solidvolumen(typ, ecken) < (anzahl == 4 ? -flach * std::pow(laengste, 3) : 0);
}

}  // namespace

std::string im_lastfall() {
  return lastfaelle_getrennt() ? formatiert("\n im Lastfall %i (ob auch in anderen, steht im Protokoll)", zeitschritt_lesen())
                               : "";
}

std::string gummihinweis() { return gummi_mit_elastic() ? mit_hyperelastic : ""; }

void bewegungsfehler_melden(const std::string& ohne_kopplung) {
  const bool gekoppelt = fsi_kopplung() && (zeitschritt_lesen() > 1 || iteration_lesen() > 1);
  berechnung_fehler(FEHLER, gekoppelt ? std::string(kopplung_laeuft_auseinander) : ohne_kopplung);
}

void knicken_melden() {
  if (!stationaer() || !geometrisch_nichtlinear()) return;
  if (auf_einem_gipfel() && !alles_gezogen())
    berechnung_fehler(WARNUNG, std::string(bauteil_knickt) +
                                   "\n (ein ganz gerades Bauteil braucht dazu eine Kraft quer, etwa ein Hundertstel der Last)");
  else if (const int e = balken_ueber_knicklast_suchen())
    berechnung_fehler(WARNUNG, std::string(balken_ueber_knicklast) +
                                   formatiert("\n am Element > %i <. Ob er ausknickt, zeigen vier Balken an seiner Stelle",
                                              elementnummer_lesen(e)));
}

void gelagerte_last_melden() {
  if (!stationaer() || temperatur_definiert() || groesster_weg() > 0) return;  // a clamped part that gets warm stands still, too
  const auto [frei, fest] = kraefte_messen(laufzustand.reaktionen.rechte_seite.data(), bauteilgroesse());
  if (frei > 0 || fest == 0) return;
  berechnung_fehler(WARNUNG, std::string(last_nur_auf_lagern) + im_lastfall());
}

// Without loads the forces of moved supports, of heat and of press fits are those that count. A part that is free to follow them
// has none, but what its rounded displacements make. A moment counts as the pair of forces that it is across the whole body.
void verfaelschte_kraefte_melden() {
  constexpr double zulaessig = 0.01, der_waerme = 1e-4;  // a part that shrinks on another one hardly pushes its supports
  if (!stationaer() || !kopplungs_anzahl() || stroemung_vorhanden() || inertia_relief_verlangt()) return;
  if (ersten_suchen(randbedingungen_anzahl(), [](int i) { return nimmt_kraefte_auf(randbedingungen_lesen(i)); })) return;
  reaktionskraefte_berechnen();
  const Aussenlasten aussen = aeussere_lasten();
  const double groesse = bauteilgroesse();
  Vektor lasten{}, lager{};
  double kraefte = 0, lagerkraefte = 0;
  for (int k = 1; k <= grafzeiger_lesen()[0]; ++k) {
    if (!strukturknoten(k)) continue;
    const int d = ersterknotenfreiheitsgrad(k);
    const Vektor last = vektor(&aussen.kraefte[d]) + vektor(&aussen.druck[d]),
                 reaktion = {reaktionskraft(d), reaktionskraft(d + 1), reaktionskraft(d + 2)};
    lasten = lasten + last, lager = lager + reaktion;
    kraefte += laenge(last), lagerkraefte += laenge(reaktion);
    if (bewegungsfreiheitsgrade(k) == 6) kraefte += laenge(vektor(&aussen.kraefte[d + 3])) / groesse;
  }
  const double fehlt = laenge(lasten + lager);
  const bool eigene = bewegte_lager() || temperatur_definiert() || kraefte == 0;
  if (fehlt <= zulaessig * (kraefte + (eigene ? lagerkraefte : 0))) return;
  if (fehlt <= ruherauschen_messen(groesse) + (eigene ? 3 * rauschen_messen(groesse) : 0)) return;
  if (fehlt <= der_waerme * waermelast_nachmessen(groesse)) return;
  const auto text = [](const Vektor& v) {
    return zahltext(static_cast<float>(v.x)) + ", " + zahltext(static_cast<float>(v.y)) + ", " +
           zahltext(static_cast<float>(v.z));
  };
  berechnung_fehler(WARNUNG,
                    std::string(kraefte_verfaelscht) +
                        formatiert("\n die Lasten sind zusammen > %s <, die Lagerkraefte > %s <", text(lasten), text(lager)) +
                        im_lastfall());
}

void unfertige_bewegung_melden() {
  constexpr double zulaessig = 0.01;
  if (stationaer() || gesamtiterationen() < 2) return;  // one solve is all that a linear step needs
  const double zuwachs = groesster_zuwachs();
  if (zuwachs <= zulaessig * bauteilgroesse()) return;
  bewegungsfehler_melden(formatiert(" Der %i. Zeitschritt endet nicht im Gleichgewicht: seine letzte Iteration bewegt das\n"
                                    " Bauteil noch um > %s <",
                                    zeitschritt_lesen(), zahltext(static_cast<float>(zuwachs))) +
                         abhilfe(""));
}

void auseinanderlaufen_melden(double weg) {
  bewegungsfehler_melden(formatiert(" Die Iterationen laufen auseinander, bis zu einer Verschiebung von %e:\n das Bauteil traegt"
                                    " die Last nicht, oder sie waechst in zu grossen Zeitschritten",
                                    weg) +
                         abhilfe(""));
}

// Where every iteration starts from zero, there is nothing that a later one could improve.
bool nichtlinear() { return !topologie_optimierung() && (plastizitaet_anzahl() > 0 || ausser_fliessen_nichtlinear()); }

bool nur_rundung_uebrig() {
  if (!stationaer() || !nichtlinear()) return false;
  const double groesse = bauteilgroesse();
  return kraefte_messen(laufzustand.reaktionen.rechte_seite.data(), groesse).frei <= 3 * rauschen_messen(groesse);
}

bool struktur_im_gleichgewicht() {
  if (!stationaer() || !nichtlinear()) return true;
  constexpr double zulaessig = 0.01;
  const double weg = groesster_weg();
  const bool ruhig = groesster_zuwachs() < 0.01 * weg;  // else it still runs on, and rounding is no excuse for what is left
  const bool linear_geloest = !ausser_fliessen_nichtlinear() && !plastisch_verformt();
  auto reaktionen = laufzustand.reaktionen;
  const std::vector<double> ruhe(static_cast<std::size_t>(gesamtfreiheitsgrade_lesen()) + 1);
  reaktion_loesung_merken(ruhe.data());
  const std::vector<double> kalt = kalt_rechnen();
  system_aufbauen();  // last, as plastic states are those of the last assembly
  if (fehler_anzahl()) return false;
  // Nothing has yielded, neither in the system that was solved nor now: it is as exact as that of an elastic part, whatever
  // forces its rounded displacements make. A part that starts from more load than it has now has yielded before.
  if (linear_geloest && !plastisch_verformt()) return laufzustand.reaktionen = std::move(reaktionen), true;
  reaktion_rechte_seite_merken(bvek_lesen());

  const double groesse = bauteilgroesse(), rauschen = rauschen_messen(groesse), waerme = waermelast_messen(kalt, groesse),
               in_ruhe = ruherauschen_messen(groesse);
  const auto [rest, lager] = kraefte_messen(bvek_lesen(), groesse);
  // Only where supports move they tell what loads the body; far from balance they hold whatever it dreams up.
  const double last = std::max({bewegte_lager() ? lager : 0, waerme, last_messen(groesse)});
  if (rest <= zulaessig * last + in_ruhe + (ruhig ? 3 * rauschen : 0)) return true;
  constexpr double weit = 10;  // lengths of the part: more iterations would only lead it farther away
  if (gesamtiterationen() > 1 && (rest <= zulaessig * last + 3 * rauschen || weg > weit * groesse))
    return auseinanderlaufen_melden(weg), false;
  const std::string text = formatiert(
      " Der %s Zeitschritt endet nicht im Gleichgewicht: mindestens %.0f Prozent der\n"
      " Last sind nicht aufgenommen",
      lastfaelle_getrennt() ? std::to_string(zeitschritt_lesen()) + "." : "letzte",
      std::clamp(std::floor(100 * rest / std::max(last, rauschen)), 1., 100.));
  berechnung_fehler(FEHLER, text + abhilfe(". Es sind mehr Iterationen oder Zeitschritte noetig"));
  return false;
}

bool volumen_sind_heil() {
  if (!geometrisch_nichtlinear()) return true;
  bool heil = true;
  std::vector<double> umgebung(static_cast<std::size_t>(knoten_anzahl()) + 1);  // what the elements around a corner hold together
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
    if (gestalt.dimension != 3 || !(propertyphysik_lesen(elementproperty_lesen(e)) & PHYSIK_STRUKTUR)) continue;
    const Raum raum = raum_bestimmen(e);
    heil &= !ist_umgestuelpt(e, raum);
    for (int i = 1; i <= gestalt.ecken; ++i) umgebung[elementknoten_lesen(e)[i]] += raum.volumen;
  }
  if (heil && std::ranges::none_of(umgebung, [](double v) { return v < 0; })) return true;
  return auseinanderlaufen_melden(groesster_weg()), false;
}

}  // namespace korvex
