/*
 * Writes the course of requested node quantities and of the pressure force on marked walls into
 * text files beside the result file. The initialising functions must run first: they claim each
 * file for this run and write its head, and the writing functions then append one row per call.
 * The requests are read anew from the store each time, so both sides arrive at the same file names
 * without keeping a list. What lasts between the calls is the set of claimed files in the run
 * state.
 */
#include "results/beobachtung.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <functional>
#include <deque>
#include <string>
#include <vector>

#include "model/anforderung.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"
#include "platform/datei.h"
#include "results/antwortfelder.h"
#include "results/hauptspannungen.h"
#include "results/knotenergebnisse.h"
#include "results/knotenspannungen.h"
#include "results/spannungsgradient.h"

namespace korvex {

// Locked until the run ends: their names tell the node and not the deck, and another one may lie beside it.
struct Beobachtungen {
  // A deque grows at its end without moving the elements it already has, so an opened file stays
  // where it is.
  std::deque<Ausgabedatei> dateien;
};

namespace {

constexpr std::string_view sternzeile = " ***********************************************************************\n";

// Each returns how many of the (at most six) values it has set. Stresses are those of one field (results/antwortfelder.h).
int verschiebungen(int knoten, int, float* werte) {
  knotenverschiebung_zuweisen(knoten, werte);
  return 3;
}
int spannungen(int knoten, int feld, float* werte) {
  std::copy_n(knotenspannungen_lesen(knoten, feld), 6, werte);
  return 6;
}
int misesspannung(int knoten, int feld, float* werte) {
  werte[0] = lstdatei_misesspannung_bestimmen(knotenspannungen_lesen(knoten, feld));
  return 1;
}
int hauptspannungen(int knoten, int feld, float* werte) {
  lstdatei_hauptspannungen_bestimmen(3, werte, knotenspannungen_lesen(knoten, feld));
  return 3;
}
int misesspannungen_der_flaechen(int knoten, int feld, float* werte) {
  // The six stresses are two plane tensors of three values here, one per face, at offsets 0 and 3.
  for (int flaeche : {0, 1}) werte[flaeche] = ebene_vergleichsspannung(knotenspannungen_lesen(knoten, feld) + 3 * flaeche);
  return 2;
}
int hauptspannungen_der_flaechen(int knoten, int feld, float* werte) {
  // Each face gets three places, of which the first two are taken: places 0, 1, 3 and 4 become the
  // four columns.
  float haupt[6];
  lstdatei_hauptspannungen_bestimmen(2, haupt, knotenspannungen_lesen(knoten, feld));
  std::copy_n(haupt, 2, werte);
  std::copy_n(haupt + 3, 2, werte + 2);
  return 4;
}

struct Groesse {
  int nummer;  // word 3 of the request; from 11 on at shells
  const char *datei, *titel, *spalten;
  int (*werte)(int knoten, int feld, float* werte);
  int hauptspannungen = 0;  // so many belong together, the largest first
};
// The number of names in the columns has to agree with what the function returns, or head and rows
// drift apart.
constexpr Groesse groessen[] = {
    {1, "_Verschiebung", "Knotennummer: %i, Verschiebungen", "u v w", verschiebungen},
    {2, "_Spannungen", "Nummer des Volumenknoten: %i, Spannungstensor", "sx sy sz txy txz tyz", spannungen},
    {3, "_Misesspannung", "Nummer des Volumenknoten: %i, Misesspannung", "Mises", misesspannung},
    {4, "_Hauptspannung", "Nummer des Volumenknoten: %i, Hauptspannungen", "s1 s2 s3", hauptspannungen, 3},
    {12, "_Spannungen", "Nummer des Volumenknoten: %i, Spannungstensor", "sxu syu txyu sxo syo txyo", spannungen},
    {13, "_Misesspannung", "Nummer des Flaechenknoten: %i, Misesspannung", "Misesu Miseso", misesspannungen_der_flaechen},
    {14, "_Hauptspannung", "Nummer des Flaechenknoten: %i, Hauptspannungen", "s1u s2u s1o s2o", hauptspannungen_der_flaechen, 2},
};

int stroemungswerte(int knoten, int, float* werte) {
  knotenstroemungsgroessen_zuweisen(knoten, werte);
  return 4 + turbulenz();
}
constexpr Groesse stroemung = {0, "", "Stroemungsknoten: %i", "u v w p", stroemungswerte};
constexpr Groesse turbulente_stroemung = {0, "", "Stroemungsknoten: %i", "u v w p k e", stroemungswerte};

struct Beobachtung {
  int knoten;
  const Groesse* groesse;
};

// A node of the flow gets the flow row whatever quantity was asked for; only structural nodes look
// at the number, and an unknown one yields no entry. The pointers lead into the constant tables
// above and stay valid.
std::vector<Beobachtung> beobachtungen_bestimmen() {
  std::vector<Beobachtung> liste;
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    if (berechnungstyp_lesen(i) != B_KNOTENBEOBACHTUNG) continue;
    const int knoten = berechnungen_lesen(i)[2];
    const auto* g = std::ranges::find(groessen, berechnungen_lesen(i)[3], &Groesse::nummer);
    if (fluidknoten(knoten))
      liste.push_back({knoten, turbulenz() ? &turbulente_stroemung : &stroemung});
    else if (strukturknoten(knoten) && g != std::end(groessen))
      liste.push_back({knoten, g});
  }
  return liste;
}

std::string ordner() {
  const std::string ergebnisdatei = korvex_ergebnisdatei();
  // Without a separator find_last_of returns npos, and npos + 1 is 0, which leaves an empty
  // folder. "a/b.bof" gives "a/".
  return ergebnisdatei.substr(0, ergebnisdatei.find_last_of("/\\") + 1);
}

std::string dateiname(const Beobachtung& b) {
  return ordner() + formatiert("OBSERVATION_NODE%i%s.dat", knotennummer_lesen(b.knoten), prepost() ? "" : b.groesse->datei);
}

void schreiben(const std::string& pfad, const char* art, const std::string& text) {
  std::FILE* datei = std::fopen(pfad.c_str(), art);
  const bool geschrieben = datei && std::fwrite(text.data(), 1, text.size(), datei) == text.size();
  // Buffered text may fail to reach the disk only at closing, so the result of fclose counts too.
  // It stands first in the condition so that an opened file is closed even after a short write.
  if ((datei && std::fclose(datei) != 0) || !geschrieben)
    berechnung_fehler(WARNUNG, " Die Datei > " + pfad + " < kann nicht geschrieben werden");
}

void beginnen(const std::string& pfad, const std::string& kopf) {
  auto& beobachtungen = laufzustand.beobachtungen;
  if (!beobachtungen) beobachtungen = std::make_shared<Beobachtungen>();
  // A file this run has already claimed is not opened a second time; only its head is written
  // anew.
  if (std::ranges::find(beobachtungen->dateien, pfad, &Ausgabedatei::pfad) == beobachtungen->dateien.end()) {
    Ausgabedatei& datei = beobachtungen->dateien.emplace_back();
    // Only a file held by another run ends here, before "we" below would empty it. If opening
    // fails for another reason, the attempt to write the head reports it.
    if (!datei_an_ort_oeffnen(datei, pfad) && datei.vergeben)
      return berechnung_fehler(FEHLER, " In > " + pfad +
                                           " < schreibt eine andere Berechnung,\n"
                                           " die noch laeuft: jede braucht einen Ordner fuer sich");
  }
  schreiben(pfad, "we", kopf);
}

// Right-aligned names over the columns, with the time in front.
std::string kopf(const std::string& titel, std::string_view spalten) {
  std::string text = std::string(sternzeile) + " **** " + titel + "\n" + std::string(sternzeile) + "\n";
  text += stationaer() ? "    Iteration" : "         Zeit";
  while (!spalten.empty()) {
    // The last name has no blank behind it: min turns npos into the remaining length, and the
    // second min keeps remove_prefix within the text.
    const std::size_t ende = std::min(spalten.find(' '), spalten.size());
    text += formatiert(", %12s", spalten.substr(0, ende));
    spalten.remove_prefix(std::min(ende + 1, spalten.size()));
  }
  return text + "\n" + std::string(sternzeile);
}

// As many digits as it takes to tell two steps apart.
std::string zeitfeld() {
  constexpr int wenigstens = 4, hoechstens = 8;
  const double schritte = schrittweite() > 0 ? static_cast<double>(berechnungsdauer() / schrittweite()) : 1;
  // The decimals are the power of ten that covers the number of steps: 250000 steps have a
  // logarithm of 5.4 and get 6 decimals, 100 steps get the minimum of 4. Without a step width one
  // step is assumed, which also gives 4.
  const int stellen = std::clamp(static_cast<int>(std::ceil(std::log10(std::max(schritte, 1.)))), wenigstens, hoechstens);
  return formatiert(" %12." + std::to_string(stellen) + "e", zeit_lesen());
}

std::string zeile(const float* werte, int anzahl) {
  std::string text = zeitfeld();
  for (int i = 0; i < anzahl; ++i) text += formatiert(", %12.4e", werte[i]);
  return text + "\n";
}

// ---- Pressure on walls

std::string wanddatei() { return ordner() + "OBSERVATION_WALL_PRESSURE_FORCE.dat"; }

// The face's area times its outward normal. That of a plane element is an edge; faces of solids look inwards.
Vektor flaechenvektor(int element, const int* knoten) {
  const Vektor a = knotenort(knoten[1]), b = knotenort(knoten[2]);
  // Half the cross product of two edges is the triangle's area vector; the minus sign turns it
  // outwards.
  if (knoten[0] == 3) return -0.5 * kreuzprodukt(b - a, knotenort(knoten[3]) - a);
  if (knoten[0] == 4) {
    const Vektor c = knotenort(knoten[3]), d = knotenort(knoten[4]);
    // The two factors are twice the lines joining the middles of opposite edges, hence the
    // quarter. In a unit square they are (2,0) and (0,2), their product is 4 and the area 1. This
    // also holds for a warped face.
    return -0.25 * kreuzprodukt(b + c - a - d, c + d - a - b);
  }
  const int* alle = elementknoten_lesen(element);
  Vektor mitte{0, 0, 0};
  for (int i = 1; i <= alle[0]; ++i) mitte = mitte + 1. / alle[0] * knotenort(alle[i]);
  // The double cross product lies in the element's plane, at right angles to the edge and away
  // from the element's middle, whatever the order of the nodes. For an edge from (0,0) to (1,0)
  // and a middle at (0.5,0.5) it is (0,-0.5).
  const Vektor kante = b - a, normale = kreuzprodukt(kante, kreuzprodukt(kante, mitte - a));
  const int* werte = propertywerte_lesen(elementproperty_lesen(element));
  const double dicke = werte && werte[0] > 0 ? static_cast<double>(i2f(werte + 1)) : 1;
  // Scaled to edge length times thickness. If the middle lies on the edge there is no direction,
  // and the zero vector is returned instead of dividing by zero.
  return laenge(normale) > 0 ? laenge(kante) * dicke / laenge(normale) * normale : normale;
}

}  // namespace

// Flow rows have number 0 and displacements 1, so neither asks for stresses. A node requested for
// several stress quantities appears several times.
std::vector<int> beobachtete_spannungsknoten() {
  std::vector<int> knoten;
  for (const Beobachtung& b : beobachtungen_bestimmen())
    if (b.groesse->nummer > 1) knoten.push_back(b.knoten);
  return knoten;
}

int beobachtungsknoten_initialisieren() {
  for (int i = 1; i <= berechnungen_anzahl(); ++i) {
    if (berechnungstyp_lesen(i) != B_KNOTENBEOBACHTUNG) continue;
    const int knoten = berechnungen_lesen(i)[2];
    // Such nodes are passed over by beobachtungen_bestimmen as well, so this warning is all the
    // user hears of them.
    if (strukturknoten(knoten) || fluidknoten(knoten)) continue;
    berechnung_fehler(WARNUNG, formatiert(" Der Knoten > %i < %s: zu ihm gibt es\n"
                                          " keine OBSERVATION-Datei. %s",
                                          knotennummer_lesen(knoten),
                                          temperaturknoten(knoten) ? "leitet nur Waerme" : "gehoert zu keinem Element",
                                          temperaturknoten(knoten) ? "Seine Temperatur schreibt *NODE FILE mit NT" : ""));
  }
  for (const Beobachtung& b : beobachtungen_bestimmen())
    beginnen(dateiname(b), kopf(formatiert(b.groesse->titel, knotennummer_lesen(b.knoten)), b.groesse->spalten));
  return berechnungen_anzahl();
}

void beobachtungsknoten_schreiben() {
  for (const Beobachtung& b : beobachtungen_bestimmen()) {
    float werte[6] = {}, spaet[6] = {};
    const int anzahl = b.groesse->werte(b.knoten, 0, werte);
    // With two fields a stress row holds the sum of the squares of both, 3 and 4 giving 25;
    // displacements and flow values come from field 0 alone. Principal stresses are first sorted
    // by magnitude, in groups of n: {30, 10, -5} and {5, -10, -30} pair 30 with -30. Quantities
    // with n = 0 skip that loop, which could not advance otherwise.
    if (zwei_felder() && b.groesse->nummer > 1) {
      b.groesse->werte(b.knoten, 1, spaet);
      // Half a swing later the largest stress is the smallest one: what belongs together has the same rank in both fields.
      for (int i = 0, n = b.groesse->hauptspannungen; n && i < anzahl; i += n)
        for (float* feld : {werte, spaet})
          std::ranges::sort(feld + i, feld + i + n, std::greater(), [](float s) { return std::abs(s); });
      std::transform(werte, werte + anzahl, spaet, werte, [](float a, float s) { return a * a + s * s; });
    }
    schreiben(dateiname(b), "ae", zeile(werte, anzahl));
  }
}

void stroemung_wanddruckkraft_initialisieren() {
  // The same condition guards the writing below, so no row is appended to a file that has no head.
  if (wanddruckkraft()) beginnen(wanddatei(), kopf("Druckkraft auf markierte Stroemungsberandung:", "Fx Fy Fz"));
}

void stroemung_wanddruckkraft_schreiben() {
  if (!wanddruckkraft()) return;
  constexpr int druck = 3, markiert = 1;
  float skala[6], kraft[3];
  stroemungsskalierung(skala);
  Vektor summe{0, 0, 0};
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    // Word 4 holds flags, of which only the lowest bit matters here.
    if (b[1] != R_WAND || !(b[4] & markiert)) continue;
    int knoten[9] = {};
    seitenknoten_bestimmen(b[2], b[3], knoten);
    // flaechenvektor knows edges, triangles and quadrilaterals; other faces add nothing to the
    // force.
    if (knoten[0] < 2 || knoten[0] > 4) continue;
    double p = 0;
    // The mean of the corner pressures stands for the whole face. Dividing each term keeps p at
    // the right size without a second step.
    for (int k = 1; k <= knoten[0]; ++k) p += static_cast<double>(knotenberechnungsgroessen(knoten[k])[druck]) / knoten[0];
    // Pressure is still in the units of the calculation and is scaled here. With the normal
    // pointing out of the fluid, a positive pressure pushes the wall outwards.
    summe = summe + p * static_cast<double>(skala[druck]) * flaechenvektor(b[2], knoten);
  }
  ablegen(summe, kraft);
  schreiben(wanddatei(), "ae", zeile(kraft, 3));
}

}  // namespace korvex
