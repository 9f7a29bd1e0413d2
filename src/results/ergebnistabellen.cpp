/*
 * Prints results as text tables for the run log. asci_knotenergebnisse goes through the requested
 * quantities and finds heading, columns and value function of each in a fixed list;
 * asci_elementergebnisse prints stresses layer by layer and then beam radii. Both build one string
 * and return it empty if the set has nothing to print. Forces get a sum line, and reactions also
 * their moment. Where results consist of two fields, the values of both are combined before they
 * are printed.
 */
#include "results/ergebnistabellen.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "elements/aufbauart.h"
#include "mesh/seiten.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/property.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/antwortfelder.h"
#include "results/elementergebnisse.h"
#include "results/knotenergebnisse.h"
#include "results/reaktionskraefte.h"

namespace korvex {

namespace {

const std::string knotenstrich = " " + std::string(71, '-') + "\n";
const std::string elementstrich = " " + std::string(80, '-') + "\n";
constexpr double kleinste_spannung = 1e-6;  // what is smaller is printed as 0

using Knotenwerte = std::array<float, 6>;

// Ten characters each, or as many as the number takes.
void zahlen_anhaengen(std::string& text, const float* werte, int anzahl, int stellen = 2) {
  char zahl[40];
  for (int i = 0; i < anzahl; ++i) {
    // The field is 11 wide with its gap. A number of 8 characters gets 3 blanks in front; one of
    // 11 or more still gets one, so that columns may shift but numbers do not run together.
    const int laenge = exponentzahl_ausgeben(werte[i], stellen, zahl);
    text.append(static_cast<std::size_t>(std::max(1, 11 - laenge)), ' ').append(zahl, static_cast<std::size_t>(laenge));
  }
}

std::string zeittext(float zeit) { return formatiert("Zeit: %.3e\n\n", zeit); }

// One line of the table list. zuweisen may fill up to six values, of which the first anzahl are
// printed with the given digits.
struct Knotentabelle {
  int bit;
  const char* titel;
  const char* spalten;
  int anzahl, stellen;
  void (*zuweisen)(int knoten, float* werte);
};

constexpr const char* wegspalten = "       dx         dy         dz";
// The order here has no effect on the output, which follows the bits. Processes have 0 columns
// because their number is printed separately as an integer.
constexpr Knotentabelle knotentabellen[] = {
    {KG_VERSCHIEBUNG, "Verschiebungsergebnisse", wegspalten, 3, 2, knotenverschiebung_zuweisen},
    {KG_TEMPERATUR, "Temperaturen", "        T", 1, 2, knotentemperaturen_zuweisen},
    {KG_STROEMUNG, "Stroemungsergebnisse", "       du         dv         dw         dp         dk         de", 6, 2,
     knotenstroemungsgroessen_zuweisen},
    {KG_PROZESS, "Knotenprozesse", "  Prozess", 0, 0, knotenprozessor_zuweisen},
    {KG_REAKTION, "Reaktionskraefte", "       Fx         Fy         Fz         Mx         My         Mz", 6, 3,
     knotenreaktionskraefte_zuweisen},
    {KG_GESCHWINDIGKEIT, "Geschwindigkeitsergebnisse", wegspalten, 3, 2, knotengeschwindigkeit_zuweisen},
    {KG_BESCHLEUNIGUNG, "Beschleunigungsergebnisse", wegspalten, 3, 2, knotenbeschleunigung_zuweisen},
    {KG_ROTATION, "Knotenrotationen", "       da         db         dg", 3, 2, knotenrotation_zuweisen},
    {KG_KONTAKT, "Kontaktkraefte", "       Fx         Fy         Fz", 3, 2, knotenkontaktkraefte_zuweisen},
};

// Amplitudes don't add up, but the forces of each field do.
std::array<double, 6> groesste_reaktionssumme(const std::vector<Ausgabepaar>& liste) {
  std::array<double, 6> summe{};
  for (std::size_t i = 0; i < summe.size(); ++i)
    for (const int feld : {0, 1}) {
      // Added with its sign within one field, over nodes that have this freedom. Two nodes with 3
      // and -3 cancel out, whereas their printed amplitudes would give 6.
      double kraft = 0;
      for (const Ausgabepaar& paar : liste)
        if (strukturknoten(paar.index) && static_cast<int>(i) < bewegungsfreiheitsgrade(paar.index))
          kraft += reaktionskraft(ersterknotenfreiheitsgrad(paar.index) + static_cast<int>(i), feld);
      // The two field sums join as the sides of a right angle: 3 and 4 give 5.
      summe[i] = std::hypot(summe[i], kraft);
    }
  return summe;
}

struct Reaktion {
  Vektor ort, kraft, moment;
};

// The sum adds what stands in the rows. What the forces do about each other takes their levers: about the middle of the nodes
// that carry something, where a part that moves far has them.
void reaktionsmoment_anhaengen(std::string& text, const std::vector<Reaktion>& reaktionen) {
  constexpr double winzig = 1e-5;  // beside the levers: coordinates have few digits
  // A single force has no lever about its own place. With two fields the rows hold amplitudes
  // without a sign, from which no moment can be formed.
  if (reaktionen.size() < 2 || zwei_felder()) return;
  Vektor mitte{}, summe{};
  double weite = 0;
  for (const Reaktion& r : reaktionen) mitte = mitte + 1. / static_cast<double>(reaktionen.size()) * r.ort;
  // The largest distance from the middle is the measure for what counts as zero in its
  // coordinates. At 200 anything below 0.002 is written as 0.
  for (const Reaktion& r : reaktionen) weite = std::max(weite, laenge(r.ort - mitte));
  std::string ort;
  for (double* x : {&mitte.x, &mitte.y, &mitte.z}) {  // the moment is that about the point as it is written
    float wert = 0;
    // The coordinate is turned into text and read back, so the levers below use the rounded point
    // that the reader sees.
    const std::string zahl = zahltext(std::abs(*x) < winzig * weite ? 0.f : static_cast<float>(*x));
    floatwert_lesen(zahl, &wert);
    *x = wert;
    ort += (ort.empty() ? "" : ", ") + zahl;
  }
  // Each node adds its own moment and lever times force. Forces of -5 and 5 in y at x = 0 and x =
  // 10 have the middle 5 and give 25 + 25 = 50 about z.
  for (const Reaktion& r : reaktionen) summe = summe + r.moment + kreuzprodukt(r.ort - mitte, r.kraft);
  const float werte[] = {static_cast<float>(summe.x), static_cast<float>(summe.y), static_cast<float>(summe.z)};
  // The label is as wide as a node number, and three empty columns follow, so the moment stands
  // under Mx, My and Mz.
  text += "     Moment" + std::string(3 * 11, ' ');
  zahlen_anhaengen(text, werte, 3);
  text += " um (" + ort + ")\n";
}

// Forces are followed by their sum; a contact table lists only the nodes in contact.
void knotentabelle_anhaengen(std::string& text, const Knotentabelle& tabelle, const std::vector<Ausgabepaar>& liste) {
  const bool mit_summe = tabelle.bit == KG_REAKTION || tabelle.bit == KG_KONTAKT;
  const bool verformt = aufbau_mit_grossen_wegen();
  std::array<double, 6> summe{};
  std::vector<Reaktion> reaktionen;
  for (const Ausgabepaar& paar : liste) {
    // Starts at zero, so columns that the quantity does not fill add nothing to the sum.
    Knotenwerte werte{};
    tabelle.zuweisen(paar.index, werte.data());
    // Nodes out of contact are recognised by six zeros.
    if (tabelle.bit == KG_KONTAKT && werte == Knotenwerte{}) continue;
    text += formatiert("   %8i", paar.nummer);
    if (tabelle.bit == KG_PROZESS) text += formatiert(" %10i", static_cast<int>(werte[0]));
    zahlen_anhaengen(text, werte.data(), tabelle.anzahl, tabelle.stellen);
    text += '\n';
    // Summed in double, so that many small forces are not lost beside a large one.
    for (std::size_t i = 0; i < summe.size(); ++i) summe[i] += werte[i];
    // Nodes without any reaction would only pull the middle of the levers away from the supports.
    if (tabelle.bit == KG_REAKTION && werte != Knotenwerte{})
      reaktionen.push_back({knotenort(paar.index, verformt), vektor(werte.data()), vektor(werte.data() + 3)});
  }
  if (!mit_summe) return;
  // Replaces the sum of the rows, which hold amplitudes here.
  if (tabelle.bit == KG_REAKTION && zwei_felder()) summe = groesste_reaktionssumme(liste);
  Knotenwerte gesamt;
  std::ranges::transform(summe, gesamt.begin(), [](double s) { return static_cast<float>(s); });
  text += knotenstrich + "      Summe";
  zahlen_anhaengen(text, gesamt.data(), tabelle.anzahl);
  text += '\n';
  reaktionsmoment_anhaengen(text, reaktionen);
}

// Set number 0 stands for the whole model and gets no name.
std::string elementsetzusatz(int elementset) {
  return elementset ? " des Elementsets > " + std::string(elementsetname(elementset)) + " <" : "";
}

// zeittext ends with an empty line, so the column heads that follow it start on a line of their
// own.
void spannungskopf_anhaengen(std::string& text, int elementset, int art, int schicht, float zeit) {
  const std::string komma = elementset ? ", " : " ";
  text += "\n Spannungsergebnisse" + elementsetzusatz(elementset);
  switch (art) {
    case AP_ELEMENTKNOTEN:
      text += " an den Elementknoten, Schicht: " + std::to_string(schicht) + komma + zeittext(zeit) +
              " Elementnummer          sigmax     sigmay     sigmaz      tauxy      tauxz      tauyz\n (Knotennummer)\n";
      break;
    case AP_INTEGRATIONSPUNKT:
      text += " an den Integrationspunkten, Schicht: " + std::to_string(schicht) + komma + zeittext(zeit) +
              " Elementnummer    sigmax     sigmay     sigmaz      tauxy      tauxz      tauyz\n (Integrationspunkt)\n";
      break;
    default:
      text += " am Elementmittelpunkt, Schicht " + std::to_string(schicht) + ", " + zeittext(zeit) +
              " Elementnummer    sigmax     sigmay     sigmaz     tauxy      tauxz      tauyz\n";
  }
  text += elementstrich;
}

// "      1201 " at the centre, "     1201 (17)    " with the number of the point's node or of the point itself
void punktbezeichnung_anhaengen(std::string& text, const Ausgabepaar& paar, int art, int punkt) {
  if (art == AP_MITTELPUNKT) {
    text += formatiert("      %8i ", paar.nummer);
    return;
  }
  const bool am_knoten = art == AP_ELEMENTKNOTEN;
  // Place 0 of the node list is its length, so point 1 is the first node.
  const int nummer = am_knoten ? knotennummer_lesen(elementknoten_lesen(paar.index)[punkt]) : punkt;
  std::string bezeichnung = formatiert(" %8i (%i)", paar.nummer, nummer);
  // Only pads and never cuts: the size is the larger of text and column. Element 1201 with point 3
  // has exactly 13 characters, with node 17 it has 14 and is filled up to 19.
  bezeichnung.resize(std::max<std::size_t>(bezeichnung.size(), am_knoten ? 19 : 13), ' ');
  text += bezeichnung;
}

// All points of all elements, one after the other.
std::vector<std::array<float, 6>> punktspannungen(int art, int schicht, const std::vector<Ausgabepaar>& liste) {
  std::vector<std::array<float, 6>> spannungen;
  jedes_feld([&](int feld) {
    // Starts again for each field, so the second field meets the rows of the first and is combined
    // with them.
    std::size_t stelle = 0;
    for (const Ausgabepaar& paar : liste) {
      float werte[groesste_punktzahl][elementergebnis_woerter];
      const int punkte = ausgabepunkt_anzahl(art, paar.index);
      elementspannungen_bestimmen(art, schicht, 1, paar.index, werte[0], punkte);
      // Only the first field makes room. The new rows are zero until feldwert fills them.
      if (feld == 0) spannungen.resize(stelle + static_cast<std::size_t>(punkte));
      for (int p = 0; p < punkte; ++p, ++stelle)
        for (std::size_t i = 0; i < 6; ++i) spannungen[stelle][i] = feldwert(feld, spannungen[stelle][i], werte[p][i]);
    }
  });
  return spannungen;
}

void spannungstabelle_anhaengen(std::string& text, int art, int schicht, const std::vector<Ausgabepaar>& liste) {
  std::vector<std::array<float, 6>> spannungen = punktspannungen(art, schicht, liste);
  // Runs along with the two loops below, one step per point. They must visit elements and points
  // in the same order and number as punktspannungen, otherwise stresses land beside the wrong
  // element.
  auto s = spannungen.begin();
  for (const Ausgabepaar& paar : liste)
    for (int punkt = 1; punkt <= ausgabepunkt_anzahl(art, paar.index); ++punkt, ++s) {
      // Hides rounding noise: 3e-9 is printed as 0. This happens after the fields are combined, so
      // no small part of an amplitude is lost.
      for (float& wert : *s)
        if (std::abs(wert) < kleinste_spannung) wert = 0;
      punktbezeichnung_anhaengen(text, paar, art, punkt);
      zahlen_anhaengen(text, s->data(), 6);
      text += '\n';
    }
}

void radientabelle_anhaengen(std::string& text, int elementset, const std::vector<Ausgabepaar>& liste, float zeit) {
  text += "\n Balkenradius" + elementsetzusatz(elementset) + ", " + zeittext(zeit) +
          " Elementnummer  Balkenradius Ausgangsradius\n" + elementstrich;
  for (const Ausgabepaar& paar : liste) {
    // The set may hold other elements too; they get no row.
    if (std::abs(elementtyp_lesen(paar.index)) != E_BALKEN) continue;
    float radius;
    balkenradien_zuweisen(paar.index, &radius);
    // The first column shows the radius as it is now, this one the radius of the property.
    const float ausgangsradius = static_cast<float>(querschnitt_lesen(elementproperty_lesen(paar.index)).radius);
    text += formatiert("      %8i", paar.nummer);
    zahlen_anhaengen(text, &radius, 1, 3);
    text += "  ";
    zahlen_anhaengen(text, &ausgangsradius, 1, 3);
    text += '\n';
  }
}

}  // namespace

std::string asci_knotenergebnisse(int knotenset, int groessen, float zeit) {
  std::string text;
  const std::vector<Ausgabepaar> liste = ausgabeknoten(knotenset);
  if (liste.empty()) return text;
  const std::string zusatz = knotenset ? " des Knotensets > " + std::string(knotensetname(knotenset)) + " <" : "";
  for (int bit = KG_VERSCHIEBUNG; bit < KG_ENDE; ++bit) {
    // These two bits leave no trace in the log, not even a line.
    if (!(groessen >> bit & 1) || bit == KG_FLUIDANTEIL || bit == KG_SCHALENSPANNUNG) continue;
    text += '\n';
    // Bits are compared with the bit member of each entry; a miss returns the end of the list.
    const auto* tabelle = std::ranges::find(knotentabellen, bit, &Knotentabelle::bit);
    if (tabelle == std::end(knotentabellen)) {  // the log has no table for node stresses and densities
      text += knotenstrich;
      continue;
    }
    text += " " + std::string(tabelle->titel) + zusatz + ", " + zeittext(zeit);
    text += " Knotennummer" + std::string(tabelle->spalten) + "\n" + knotenstrich;
    knotentabelle_anhaengen(text, *tabelle, liste);
  }
  return text;
}

std::string asci_elementergebnisse(int elementset, int art, int groessen, float zeit) {
  std::string text;
  const std::vector<Ausgabepaar> alle = ausgabeelemente(elementset);
  if (alle.empty()) return text;
  // The layer loop works on a copy. The beam radii below take the full selection, whatever has
  // become of that copy.
  std::vector<Ausgabepaar> liste = alle;
  // Without a request for stresses there are 0 layers and the loop does not run.
  const int schichten = groessen >> EG_SPANNUNG & 1 ? schicht_anzahl(liste) : 0;
  // The first layer without results ends the table, and higher layers are not tried. The check has
  // to run before the heading, or an empty layer would leave a heading without rows.
  for (int schicht = 1; schicht <= schichten && dimension_der_elementergebnisse_bestimmen(schicht, art, liste) > 0; ++schicht) {
    spannungskopf_anhaengen(text, elementset, art, schicht, zeit);
    spannungstabelle_anhaengen(text, art, schicht, liste);
  }
  if (groessen >> EG_BALKENRADIUS & 1) radientabelle_anhaengen(text, elementset, alle, zeit);
  return text;
}

}  // namespace korvex
