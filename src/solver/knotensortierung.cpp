#include "solver/knotensortierung.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <numeric>
#include <string>
#include <vector>

#include "couplings/abhaengige.h"
#include "mesh/netzrand.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/fensterwarnungen.h"
#include "model/mpc.h"
#include "model/nummerierung.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "platform/prozess.h"
#include "solver/dissektion.h"
#include "solver/faktorschaetzung.h"
#include "solver/grobraum.h"
#include "solver/teile.h"

namespace korvex {

namespace {

constexpr int genug_iterationen = 100;  // a good mesh needs some fifty

enum Sortierung { CUTHILL_MCKEE = 1, METIS = 2, PROGRAMM = 3 };

int grafknoten() { return grafzeiger_lesen()[0]; }
int grad(int i) { return grafzeiger_lesen()[i + 1] - grafzeiger_lesen()[i]; }

void marke_setzen(int knoten, int wert) { knotensatz(knoten)[0] = wert; }

// Parts of the model that no element or coupling connects. A node that is linked with nothing is none, nor is a beam between two
// nodes that only follow others.
int teile_zaehlen() {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const std::vector<int> abhaengige = abhaengige_freiheitsgrade();
  const auto folgt_anderen = [&](int k) { return abhaengige[k] == (1 << knotenfreiheitsgradanzahl(k)) - 1; };
  std::vector<char> erreicht(grafknoten() + 1);
  std::vector<int> offen;
  int teile = 0;
  for (int start = 1; start <= grafknoten(); ++start) {
    if (erreicht[start] || grad(start) < 2 || folgt_anderen(start)) continue;
    ++teile;
    erreicht[start] = 1;
    for (offen.push_back(start); !offen.empty();) {
      const int i = offen.back();
      offen.pop_back();
      for (int e = zeiger[i]; e < zeiger[i + 1]; ++e)
        if (!erreicht[feld[e]]) {
          erreicht[feld[e]] = 1;
          offen.push_back(feld[e]);
        }
    }
  }
  return teile;
}

// Whoever has given his model contacts, joints or a flow that presses on a structure knows that it has several parts.
bool sind_verbunden() {
  constexpr int arten[] = {R_KONTAKT,    R_KONTAKT_KLEINES_GLEITEN, R_KONTAKT_GESCHLOSSEN, R_KONTAKT_FEST, R_GLEICHUNG,
                           R_FSI_KNOTEN, R_FSI_DRUCKKRAFT,          R_FSI_KNOTENSET};
  return ersten_suchen(mpc_anzahl(), [](int m) { return !ist_netzrand(m); }) ||
         ersten_suchen(randbedingungen_anzahl(),
                       [&](int i) { return std::ranges::count(arten, randbedingungstyp_lesen(i)) > 0; });
}

// Nodes without degrees of freedom leave the graph; the marks tell which node a position stands for. Returns who left.
std::vector<int> graf_verdichten() {
  int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  const int knoten = grafknoten();
  std::vector<int> freie, stelle(knoten + 1);
  int anzahl = 0;
  for (int k = 1; k <= knoten; ++k) {
    if (knotenfreiheitsgradanzahl(k) > 0)
      stelle[k] = ++anzahl;
    else
      freie.push_back(k);
  }
  int eintraege = 0, von = zeiger[1];
  for (int k = 1; k <= knoten; ++k) {
    const int bis = zeiger[k + 1];
    if (stelle[k]) {
      for (int e = von; e < bis; ++e)
        if (stelle[feld[e]]) feld[++eintraege] = stelle[feld[e]];
      zeiger[stelle[k] + 1] = eintraege + 1;
      marke_setzen(stelle[k], k);
    }
    von = bis;
  }
  zeiger[0] = anzahl;
  feld[0] = eintraege;
  return freie;
}

void freie_knoten_melden(const std::vector<int>& freie) {
  if (freie.empty()) return;
  berechnung_fehler(WARNUNG, "\n Die Berechnungsgeometrie besitzt " + std::to_string(freie.size()) + " freie Knoten");
  std::string zeilen;
  for (std::size_t i = 0; i < freie.size(); ++i) {
    char text[16];
    std::snprintf(text, sizeof text, i % 7 ? ", %8i" : " %8i", knotennummer_lesen(freie[i]));
    if (i && i % 7 == 0) zeilen += '\n';
    zeilen += text;
  }
  berechnung_fehler(TEXT, zeilen);
}

// folge[i]: graph position, from 1, of the node that becomes number i + 1. The marks then hold the new number of each node.
void folge_markieren(const std::vector<int>& folge) {
  std::vector<int> knoten(folge.size());
  std::transform(folge.begin(), folge.end(), knoten.begin(), [](int p) { return knotensatz(p)[0]; });
  for (int k = 1; k <= knoten_anzahl(); ++k) marke_setzen(k, 0);
  int nummer = 0;
  for (const int k : knoten) marke_setzen(k, ++nummer);
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (!knotensatz(k)[0]) marke_setzen(k, ++nummer);
}

Nachbarn nachbarn_auflisten() {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  Nachbarn n;
  n.feld.reserve(feld[0]);
  for (int i = 1; i <= grafknoten(); ++i) {
    for (int e = zeiger[i]; e < zeiger[i + 1]; ++e)
      if (feld[e] != i && feld[e] <= grafknoten()) n.feld.push_back(feld[e] - 1);
    n.zeiger.push_back(static_cast<int>(n.feld.size()));
  }
  return n;
}

// By node: the middles of edges.
std::vector<char> kantenmitten_bestimmen() {
  std::vector<char> mitte(knoten_anzahl() + 1);
  for (const bool mitten : {true, false})  // whoever is a corner somewhere counts as one
    for (int e = 1; e <= element_anzahl(); ++e) {
      const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(e));
      const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(e));
      for (std::size_t i = 0; i < knoten.size(); ++i)
        if ((static_cast<int>(i) >= gestalt.ecken) == mitten) mitte[knoten[i]] = mitten;
    }
  return mitte;
}

// Graph positions from 0 in the order that keeps the factor sparse; `knoten` tells who stands there.
template <class Knoten>
std::vector<int> folge_fuer_faktor(Knoten knoten) {
  const std::vector<char> mitte = kantenmitten_bestimmen();
  std::vector<char> mitten;
  for (int i = 1; i <= grafknoten(); ++i) mitten.push_back(mitte[knoten(i)]);
  if (!std::ranges::count(mitten, 1)) mitten.clear();
  return dissektionsfolge(nachbarn_auflisten(), std::move(mitten));
}

// The order from the program `nummerierung`: it reads the graph from a file and answers in the same file, first -9999.
std::vector<int> folge_vom_programm(const Nachbarn& n, const std::string& programm) {
  const std::string pfad = arbeitsverzeichnis() + "/nummerierung.dat";
  std::string text = std::to_string(grafknoten()) + " " + std::to_string(n.feld.size()) + "\n";
  for (const int z : n.zeiger) text += std::to_string(z) + "\n";
  for (const int k : n.feld) text += std::to_string(k) + "\n";
  Ausgabedatei datei;
  datei_oeffnen(datei, pfad);
  datei_schreiben(datei, text);

  std::string antwort;
  if (datei_schliessen(datei) && prozess_ausfuehren({programm, pfad}) == 0) datei_einlesen(pfad, antwort);
  datei_loeschen(pfad);
  std::vector<int> folge;
  std::vector<char> belegt(grafknoten());
  char* ort = antwort.data();
  if (std::strtol(ort, &ort, 10) == -9999)
    for (int i = 0; i < grafknoten(); ++i) {
      const long k = std::strtol(ort, &ort, 10);
      if (k >= 0 && k < grafknoten() && !belegt[k]) belegt[k] = 1, folge.push_back(static_cast<int>(k));
    }
  return folge;
}

// By node: it may touch another body.
std::vector<char> kontaktknoten_bestimmen() {
  std::vector<char> kontakt(knoten_anzahl() + 1);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* rb = randbedingungen_lesen(i);
    if (rb[RW_TYP] != R_KONTAKT && rb[RW_TYP] != R_KONTAKT_KLEINES_GLEITEN) continue;
    for (const Kontaktpaar& p : kontaktpaare(i)) kontakt[p.knoten] = 1;
    for (int seite = rb[KONTAKT_SEITEN]; seite <= rb[0]; ++seite) {
      if (!rb[seite]) continue;
      const Formpunkte s = seite_lesen(rb[seite]);
      for (int p = 1; p <= s.anzahl(); ++p) kontakt[s.knoten[p]] = 1;
    }
  }
  return kontakt;
}

// Who touches is found by solving for the contact forces again and again. With their nodes last, these solves need the end
// of the factor alone. Faces that are large beside the part would make that end larger than all the rest.
void kontakt_ans_ende(std::vector<int>& folge) {
  const std::vector<char> kontakt = kontaktknoten_bestimmen();
  const double anzahl = static_cast<double>(std::ranges::count(kontakt, 1));
  if (anzahl > 2 * std::pow(static_cast<double>(folge.size()), 2. / 3)) return;
  std::ranges::stable_partition(folge, [&](int p) { return !kontakt[knotensatz(p + 1)[0]]; });
}

// What the factor costs, in steps of the iterative solver: one takes as long as some hundred of its multiplications for each
// value of the matrix. Finding a block costs as much as half a value, which counts where it has but one.
template <class Aufwand>
int iterationen_statt_faktor(Aufwand aufwand) {
  constexpr double schrittaufwand = 95, blocksuche = 0.5;
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  std::vector<int> freiheitsgrad = {0, 1};
  for (int i = 1; i <= grafknoten(); ++i)
    freiheitsgrad.push_back(freiheitsgrad.back() + knotenfreiheitsgradanzahl(knotensatz(i)[0]));
  const Knotengraf graf{grafknoten(), zeiger, feld, freiheitsgrad.data()};
  double werte = 0;
  for (int i = 1; i <= graf.knoten; ++i)
    for (int e = zeiger[i]; e < zeiger[i + 1]; ++e) werte += graf.breite(i) * graf.breite(feld[e]) + blocksuche;
  return static_cast<int>(std::min(aufwand(graf) / werte / schrittaufwand, 1e8));
}

double planen_und_zaehlen(const Knotengraf& graf, const std::vector<int>& folge) {
  Matrixzerlegung z;
  zerlegung_planen(z, graf, folge);
  return gesamtaufwand(z);
}

// The direct solver may have to take over, and then needs the order that was meant for it. Where it is empty nobody has looked
// for one yet.
void fuer_iterationen_ordnen(std::vector<int> folge, int iterationen) {
  for (int& k : folge) k = knotensatz(k)[0];
  laufzustand.loeserwahl.iteriert = true;
  parameter_schreiben(P_GLEICHUNGSLOESER, 1);
  parameter_schreiben(P_CG_ITERATIONEN, iterationen);
  teile_optimierung();
  for (int& k : folge) k = knotensatz(k)[0];  // its new number
  laufzustand.loeserwahl.eliminationsfolge = std::move(folge);
}

// An order tells best what the factor costs, but the search for it takes as long as many iterations. Who solves but once spares
// it where rough cuts already say enough.
bool einmal_iterieren() {
  const int iterationen = iterationen_statt_faktor(faktoraufwand_schaetzen);
  if (iterationen <= genug_iterationen) return false;
  fuer_iterationen_ordnen({}, iterationen);
  return true;
}

// Levels from a start node outwards, each in ascending degree. Returns the width of the widest level; the order is
// complete only when the graph hangs together.
int ebenen_bilden(int start, std::vector<int>& folge, std::vector<int>& besucht, int durchgang) {
  const int *zeiger = grafzeiger_lesen(), *feld = graffeld_lesen();
  std::size_t anfang = folge.size();
  int breite = 0;
  folge.push_back(start);
  besucht[start] = durchgang;
  while (anfang < folge.size()) {
    const std::size_t ende = folge.size();
    for (; anfang < ende; ++anfang)
      for (int e = zeiger[folge[anfang]]; e < zeiger[folge[anfang] + 1]; ++e)
        if (besucht[feld[e]] != durchgang) {
          besucht[feld[e]] = durchgang;
          folge.push_back(feld[e]);
        }
    std::stable_sort(folge.begin() + static_cast<std::ptrdiff_t>(ende), folge.end(),
                     [](int a, int b) { return grad(a) < grad(b); });
    breite = std::max(breite, static_cast<int>(folge.size() - ende));
  }
  return breite;
}

}  // namespace

void knotennummerierung_optimieren(int loesungen_je_faktor, bool einmal) {
  if (fehler_anzahl()) return;
  debug("Beginn Knotennummerierung optimieren");
  zusammenhang_pruefen();
  if (vorkonditionierung() == 1)
    teile_optimierung();
  else if (knotensortierung() == CUTHILL_MCKEE)
    cuthill_mckee_optimierung();
  else if (!einmal || knotensortierung() != METIS || !einmal_iterieren())
    metis_optimierung(loesungen_je_faktor);
  grafzeiger_loeschen();
  graffeld_loeschen();
  knoten_nummerieren();
  debug("Ende Knotennummerierung optimieren");
}

void zusammenhang_pruefen() {
  debug("  Zusammenhang pruefen");
  if (const int teile = teile_zaehlen(); teile > 1) {
    const std::string anzahl = std::to_string(teile);
    berechnung_fehler(WARNUNG, sind_verbunden() ? "\n Die Berechnungsgeometrie besteht aus " + anzahl + " Teilgebieten"
                                                : std::string(getrennte_teile) + "\n es sind " + anzahl +
                                                      ". Deckungsgleiche Netze verbindet 'Knoten verschmelzen',"
                                                      "\n andere 'Inkompatible Netze' oder ein Kontakt 'fixiert'");
  }
  freie_knoten_melden(graf_verdichten());
}

void metis_optimierung(int loesungen_je_faktor) {
  debug("  METIS-Grafoptimierung");
  const std::string eigenes = programmdatei(), programm = eigenes.substr(0, eigenes.rfind('/')) + "/EXTERN/nummerierung";
  std::vector<int> folge = knotensortierung() == PROGRAMM && datei_vorhanden(programm)
                               ? folge_vom_programm(nachbarn_auflisten(), programm)
                               : folge_fuer_faktor([](int stelle) { return knotensatz(stelle)[0]; });
  if (static_cast<int>(folge.size()) != grafknoten()) {
    berechnung_fehler(FEHLER, " Es kann keine Zerlegung mit METIS vorgenommen werden");
    return;
  }
  kontakt_ans_ende(folge);
  for (int& p : folge) ++p;
  const bool wahl = loesungen_je_faktor > 0 && knotensortierung() == METIS;
  const auto aufwand = [&](const Knotengraf& graf) { return planen_und_zaehlen(graf, folge); };
  const int iterationen = wahl ? iterationen_statt_faktor(aufwand) / loesungen_je_faktor : 0;
  laufzustand.loeserwahl.loesungen = loesungen_je_faktor;
  if (iterationen > genug_iterationen)
    fuer_iterationen_ordnen(std::move(folge), iterationen);
  else
    folge_markieren(folge);
}

void cuthill_mckee_optimierung() {
  debug("  Cuthill-McKee-Grafoptimierung");
  const int knoten = grafknoten();
  std::vector<int> nach_grad(knoten), besucht(knoten + 1), folge;
  std::iota(nach_grad.begin(), nach_grad.end(), 1);
  std::stable_sort(nach_grad.begin(), nach_grad.end(), [](int a, int b) { return grad(a) < grad(b); });

  int bester = 0, kleinste = 0, durchgang = 0;
  for (int i = std::min(10, knoten) - 1; i >= 0; --i) {
    folge.clear();
    const int breite = ebenen_bilden(nach_grad[i], folge, besucht, ++durchgang);
    if (!bester || breite < kleinste) bester = nach_grad[i], kleinste = breite;
  }
  folge.clear();
  ++durchgang;
  if (bester) ebenen_bilden(bester, folge, besucht, durchgang);
  for (const int k : nach_grad)  // parts that the start node does not reach
    if (besucht[k] != durchgang) ebenen_bilden(k, folge, besucht, durchgang);
  std::reverse(folge.begin(), folge.end());
  folge_markieren(folge);
}

// Small parts spare iterations, but the factor of their common motions grows.
void teile_optimierung() {
  debug("  Knoten in Teile ordnen");
  constexpr int kleinste_teile = 15;
  const int knoten = grafknoten();
  const Knotengraf graf{knoten, grafzeiger_lesen(), graffeld_lesen(), nullptr};
  std::vector<Vektor> ort(knoten + 1);
  long long matrixspeicher = 0;
  const Grobbreite breite = grobbreite_bestimmen(knoten_anzahl());
  for (int i = 1; i <= knoten; ++i) {
    const int k = knotensatz(i)[0];
    ort[i] = knotenort(k);
    matrixspeicher += 4ll * grad(i) * knotenfreiheitsgradanzahl(k) * knotenfreiheitsgradanzahl(k);  // half of its blocks
  }
  Teilefolge t;
  if (breite.summe() == 0) {
    t = in_teile_ordnen(graf, ort, knoten);
  } else {
    for (int hoechstens = 2 * kleinste_teile;; hoechstens *= 2) {
      t = in_teile_ordnen(graf, ort, hoechstens);
      Grobraum g;
      grobraum_planen(g, graf, t, breite);
      if (faktorspeicher(g.zerlegung) <= matrixspeicher / 2 || hoechstens >= knoten) break;
    }
  }
  laufzustand.teile = std::make_shared<Teile>(t.teile);
  folge_markieren(t.folge);
}

std::vector<int> eliminationsfolge_suchen() {
  debug("  METIS-Grafoptimierung");
  std::vector<int> folge = folge_fuer_faktor([](int knoten) { return knoten; });
  for (int& k : folge) ++k;
  return folge;
}

void knoten_nummerieren() {
  if (fehler_anzahl()) return;
  debug("  Knoten nummerieren");
  knotennummern_zuweisen();
}

}  // namespace korvex
