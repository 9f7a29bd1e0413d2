#include "results/ergebnisanzeige.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <vector>

#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/topologie.h"
#include "results/attribute.h"
#include "results/hauptspannungen.h"
#include "results/spannungsgradient.h"

namespace korvex {

namespace {

constexpr int ergebnis_gezeigt = 3;  // slot 612
constexpr int knotensummen = 2;      // slot 636 while element rows have left sums at the nodes

bool ist_spannung(int schluessel) { return schluessel == EB_ELEMENTSPANNUNG || schluessel == EB_KNOTENSPANNUNG; }

// How many values each node has collected from the rows of element blocks.
std::vector<int> summanden;

float vektorbetrag(const float* v) { return std::sqrt(quadrat(v[0]) + quadrat(v[1]) + quadrat(v[2])); }

// Values without their row's numbers; a component that the row does not have is 0.
struct Zeilenwerte {
  const int* woerter;
  int anzahl;
  float operator[](int i) const { return i >= 0 && i < anzahl ? integer2float(woerter[i]) : 0.f; }
};

float vektorwert(const float* v, int komponente) {
  if (komponente == 0) return vektorbetrag(v);
  return komponente >= 1 && komponente <= 6 ? v[komponente - 1] : 0.f;
}

float spannungswert(const float* s, int komponente) {
  if (komponente >= 1 && komponente <= 6) return s[komponente - 1];
  if (komponente == 0 || komponente == -10 || komponente == 10) return lstdatei_misesspannung_bestimmen(s);
  float haupt[6];
  std::copy_n(s, 6, haupt);
  hauptspannungen_bestimmen(3, haupt);
  if (komponente >= 7 && komponente <= 9) return haupt[komponente - 7];
  return komponente == 17 ? (haupt[0] - haupt[2]) * 0.5f : 0.f;
}

void groesseren_betrag_zeigen(float* anzeige, float wert) {
  if (std::abs(wert) > std::abs(*anzeige)) *anzeige = wert;
}

// For the partner the components 1 to 3 hold the plane state of a shell's first surface, 4 to 6 that of the last one read.
bool schalenebene_zeigen(float* anzeige, const float* s, int komponente) {
  const float ebene[] = {s[0], s[1], s[3]};
  if (komponente < 1 || komponente > 6) return false;
  if (komponente > 3 || *anzeige == 0) *anzeige = ebene[(komponente - 1) % 3];
  return true;
}

// Stresses in the surface, and gradients: both ask for the normals of the nodes, and shells have their stresses in the
// surface already. Gradients need both faces, so they come behind the last block.
constexpr bool in_der_oberflaeche(int komponente) { return komponente >= 11 && komponente <= 16; }

struct Oberflaeche {
  Normalenfeld normalen;
  Knotenspannungen spannungen;
  std::vector<char> schalen;   // nodes of shells alone
  std::vector<char> flaechen;  // of a shell's two how many have been read
} oberflaeche;

void oberflaeche_vorbereiten(int komponente) {
  oberflaeche = {};
  if (!in_der_oberflaeche(komponente) && !ist_gradient(komponente)) return;
  const std::size_t anzahl = static_cast<std::size_t>(knoten_anzahl()) + 1;
  if (in_der_oberflaeche(komponente))
    oberflaeche.normalen = lstdatei_normale_bestimmen();
  else
    oberflaeche.spannungen.resize(anzahl);
  std::vector<char> solid(anzahl);
  oberflaeche.schalen.resize(anzahl);
  oberflaeche.flaechen.resize(anzahl);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int dimension = elementgestalt(elementtyp_lesen(e)).dimension;
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i)
      (dimension == 3 ? solid : oberflaeche.schalen)[static_cast<std::size_t>(knoten[i])] |= dimension > 1 ? 2 : 0;
  }
  for (std::size_t k = 1; k < anzahl; ++k)
    if (solid[k]) oberflaeche.schalen[k] = 0;
}

float oberflaechenspannung(int knoten, const float* s) {
  const std::size_t k = static_cast<std::size_t>(knoten);
  float normale[3], spannung[6], wert = 0;
  constexpr float schon_in_der_flaeche = 100;
  for (std::size_t i = 0; i < 3; ++i)
    normale[i] = oberflaeche.normalen[k][i] * (oberflaeche.schalen[k] ? schon_in_der_flaeche : 1);
  std::copy_n(s, 6, spannung);
  vergleich_oberflaechenspannungen_bestimmen(normale, spannung, &wert);
  return wert;
}

void fuer_gradienten_sammeln(int knoten, const float* s) {
  const std::size_t k = static_cast<std::size_t>(knoten);
  float* ziel = oberflaeche.spannungen[k].data();
  char& flaechen = oberflaeche.flaechen[k];
  if (oberflaeche.schalen[k]) {
    const float ebene[] = {s[0], s[1], s[3]};
    if (flaechen < 2) std::copy_n(ebene, 3, ziel + 3 * flaechen++);
  } else {
    for (int i = 0; i < 6; ++i) groesseren_betrag_zeigen(ziel + i, s[i]);
  }
}

void knotenspannung_zeigen(int knoten, const float* s, int komponente) {
  if (ist_gradient(komponente)) return fuer_gradienten_sammeln(knoten, s);
  if (in_der_oberflaeche(komponente))
    return groesseren_betrag_zeigen(knotenprepostergebnis(knoten), oberflaechenspannung(knoten, s));
  float* anzeige = knotenprepostergebnis(knoten);
  const bool schale = knoten_markieren(knoten, 0) == MARKE_SCHALE;
  if (!ergebnisse_zu_tolVARE_umwandeln_lesen() || !schale || !schalenebene_zeigen(anzeige, s, komponente))
    groesseren_betrag_zeigen(anzeige, spannungswert(s, komponente));
}

void elementspannung_zeigen(int element, int knotennummer, const float* s, int komponente) {
  float* anzeige = elementprepostergebnis(element);
  const bool schale = elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 2;
  const float wert = spannungswert(s, komponente);
  if (!ergebnisse_zu_tolVARE_umwandeln_lesen() || !schale || !schalenebene_zeigen(anzeige, s, komponente))
    groesseren_betrag_zeigen(anzeige, wert);
  const int knoten = interne_knotennummer[knotennummer];
  if (knoten == 0 || !stetige_Elementergebnisse_lesen()) return;
  int& anzahl = summanden[static_cast<std::size_t>(knoten)];
  float* summe = knotenprepostergebnis(knoten);
  *summe = anzahl++ == 0 ? wert : *summe + wert;
  stetige_Elementergebnisse_schreiben(knotensummen);
}

void stroemung_spiegeln(int knoten, float* werte, int komponente) {
  const int partner = Ergebnis_spiegelbar_lesen() ? spiegelknoten_lesen(knoten) : 0;
  if (!partner) return;
  ergebnisse_spiegeln(werte);
  *knotenprepostergebnis(partner) = vektorwert(werte, komponente);
}

void knotenzeile_zeigen(int knoten, const Bofblock& block, const Zeilenwerte& zeile) {
  const int komponente = Ergebniskomponente_lesen();
  float werte[6];
  for (int i = 0; i < 6; ++i) werte[i] = zeile[i];
  float* anzeige = knotenprepostergebnis(knoten);
  switch (block.schluessel) {
    case EB_VERSCHIEBUNG:
    case EB_GESCHWINDIGKEIT:
    case EB_BESCHLEUNIGUNG:
    case EB_REAKTIONSKRAFT:
    case EB_KONTAKTKRAFT: *anzeige = vektorwert(werte, komponente); break;
    case EB_STROEMUNG:
      *anzeige = vektorwert(werte, komponente);
      stroemung_spiegeln(knoten, werte, komponente);
      break;
    case EB_TEMPERATUR:
    case EB_OPTIMIERUNGSDICHTE:
    case EB_PROZESSOR: *anzeige = werte[0]; break;
    case EB_KNOTENSPANNUNG: knotenspannung_zeigen(knoten, werte, komponente); break;
    default: *anzeige = zeile[komponente]; break;
  }
  // Fatigue results that came with a surface frame keep it where the drawing looks for it.
  const int werte_ohne_rahmen = block.schluessel == EB_SCHWEISSNAHT        ? 7
                                : block.schluessel == EB_SCHWEISSAMPLITUDE ? 5
                                : block.schluessel == EB_FKM               ? 2
                                                                           : 8;
  if (block.schluessel > EB_LEBENSDAUER && block.schluessel <= EB_SCHWEISSNAHT_ERWEITERT && zeile.anzahl == werte_ohne_rahmen + 3)
    for (int i = 0; i < 3; ++i) knotenprepostverformung(knoten)[i] = zeile[werte_ohne_rahmen + i];
}

void elementzeile_zeigen(int element, const Bofblock& block, const int* woerter, const Zeilenwerte& zeile) {
  const int komponente = Ergebniskomponente_lesen();
  if (block.schluessel == EB_ELEMENTSPANNUNG) {
    float werte[6];
    for (int i = 0; i < 6; ++i) werte[i] = zeile[i];
    elementspannung_zeigen(element, woerter[1], werte, komponente);
  } else {
    *elementprepostergebnis(element) = zeile[block.schluessel == EB_BALKENRADIUS ? 0 : komponente];
  }
}

void verformen(int knoten, const Zeilenwerte& weg) {
  for (int i = 0; i < 3; ++i) knotenprepostverformung(knoten)[i] = knotenkoordinaten(knoten)[i] + Ueberhoehung_lesen() * weg[i];
}

struct Auswahl {
  int verformung = 0, ergebnis = 0;  // index records, 0 = none
};

// The last displacement block gives the shape; any other block goes before displacements for the colours.
Auswahl bloecke_auswaehlen(int bits) {
  Auswahl auswahl;
  for (int i = 1; i < ergebnis_anzahl(); ++i) {
    if (!(ergebnis_markieren(i, 0) & bits)) continue;
    const bool verschiebung = ergebnis_lesen(i)[2] == EB_VERSCHIEBUNG;
    if (verschiebung) auswahl.verformung = i;
    if (!verschiebung || auswahl.ergebnis == 0) auswahl.ergebnis = i;
  }
  return auswahl;
}

void elementwerte_auf_knoten_mitteln() {
  if (stetige_Elementergebnisse_lesen() != knotensummen) {
    for (int k = 1; k <= knoten_anzahl(); ++k) *knotenprepostergebnis(k) = 0;
    for (int e = 1; e <= element_anzahl(); ++e) {
      const int* knoten = elementknoten_lesen(e);
      for (int i = 1; i <= knoten[0]; ++i) {
        *knotenprepostergebnis(knoten[i]) += *elementprepostergebnis(e);
        ++summanden[static_cast<std::size_t>(knoten[i])];
      }
    }
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (const int anzahl = summanden[static_cast<std::size_t>(k)]) *knotenprepostergebnis(k) /= static_cast<float>(anzahl);
  stetige_Elementergebnisse_schreiben(1);
  const int schluessel = Ergebniskey_lesen();
  Ergebniskey_schreiben(schluessel == EB_ELEMENTSPANNUNG ? EB_KNOTENSPANNUNG : schluessel - 1);  // the same result at the nodes
}

void ergebnisbloecke_einlesen(int ergebnis, int bits, const std::string& pfad) {
  const int schluessel = ergebnis_lesen(ergebnis)[2];
  Ergebniskey_schreiben(schluessel);
  const int komponente = schluessel == EB_KNOTENSPANNUNG ? Ergebniskomponente_lesen() : 0;
  oberflaeche_vorbereiten(komponente);
  prepost_ergebnis_einlesen(0, pfad, ergebnisanfang(ergebnis));
  for (int i = ergebnis - 1; i > 0 && ist_spannung(schluessel); --i)
    if (ergebnis_markieren(i, 0) & bits && ist_spannung(ergebnis_lesen(i)[2]))
      prepost_ergebnis_einlesen(0, pfad, ergebnisanfang(i));
  if (ist_gradient(komponente)) standard_und_fkm_spannungsgradient_bestimmen(oberflaeche.spannungen);
  if (in_der_oberflaeche(komponente)) vergleich_oberflaechenspannungen_zwischenknoten();
  oberflaeche = {};
  Ergebnis_schreiben(ergebnis_gezeigt);
  Ergebniszeit_schreiben(integer2float(ergebnis_lesen(ergebnis)[5]));
}

}  // namespace

void ergebnis_einlesen(int bits) {
  debug("  Beginn Ergebnisse einlesen");
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenprepostergebnis(k) = 0;
  for (int e = 1; e <= element_anzahl(); ++e) *elementprepostergebnis(e) = 0;
  summanden.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, 0);

  const int gewaehlt = Ergebniskey_lesen();
  const Auswahl auswahl = bloecke_auswaehlen(bits);
  const std::string pfad(ergebnis_anzahl() ? packtext(ergebnis_lesen(ergebnis_anzahl()) + 1) : "");
  for (int k = 1; k <= knoten_anzahl(); ++k) std::copy_n(knotenkoordinaten(k), 3, knotenprepostverformung(k));
  if (auswahl.verformung) prepost_ergebnis_einlesen(1, pfad, ergebnisanfang(auswahl.verformung));
  if (auswahl.ergebnis) {
    ergebnisbloecke_einlesen(auswahl.ergebnis, bits, pfad);
    const int schluessel = Ergebniskey_lesen();
    const bool mittelbar = bof_schluesselart(schluessel) == BOF_ELEMENT && schluessel != EB_BALKENRADIUS;
    if (mittelbar && stetige_Elementergebnisse_lesen()) elementwerte_auf_knoten_mitteln();
  }
  if (attributnummer(gewaehlt)) attribut_einlesen(gewaehlt);  // no block has it
  summanden = {};
  debug(formatiert("  Ende Ergebnisse einlesen, Ergebniskey: %i, Ergebniskomponente: %i", Ergebniskey_lesen(),
                   Ergebniskomponente_lesen()));
}

void prepost_ergebnis_einlesen(int art, const std::string& pfad, long long blockanfang) {
  Bofleser leser;
  if (!bof_block_oeffnen(leser, pfad, blockanfang)) return;
  knotennummern_anlegen();
  elementnummern_anlegen();
  summanden.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
  const Bofblock& block = leser.block;
  const bool elemente = bof_schluesselart(block.schluessel) == BOF_ELEMENT;
  const int vorspann = elemente ? 2 : 1;
  while (const int* woerter = bof_zeile_lesen(leser)) {
    const int index = (elemente ? interne_elementnummer : interne_knotennummer)[woerter[0]];
    const Zeilenwerte zeile{woerter + vorspann, block.woerter - vorspann};
    if (index == 0) continue;
    if (elemente)
      elementzeile_zeigen(index, block, woerter, zeile);
    else if (art == 1 && block.schluessel >= EB_VERSCHIEBUNG && block.schluessel <= EB_BESCHLEUNIGUNG)
      verformen(index, zeile);
    else
      knotenzeile_zeigen(index, block, zeile);
  }
  nummernkarten_loeschen();
}

int ergebnis_darstellen(int ereignis, std::string_view text) {
  constexpr int darstellungseintrag = 70001, aufgezeichnet = 11, angezeigt = 12, abgefragt = 4;
  if (ereignis == abgefragt) return 2;
  if (ereignis != aufgezeichnet && ereignis != angezeigt) return -1;
  if (ereignis == aufgezeichnet) {
    prepost_eintrag(darstellungseintrag, float2integer(Ueberhoehung_lesen()));
    prepost_eintrag(0, float2integer(Ergebnisminimum_lesen()));
    prepost_eintrag(0, float2integer(Ergebnismaximum_lesen()));
  }
  ergebnis_einlesen(1);
  if (text.starts_with('1')) ergebnis_defaultminmax_bestimmen();
  return 1;
}

bool elementweises_ergebnis(int schluessel) {
  return bof_schluesselart(schluessel) == BOF_ELEMENT ||
         (schluessel > EB_ELEMENTATTRIBUT && schluessel < EB_ELEMENTATTRIBUT + 100);
}

void ergebnis_defaultminmax_bestimmen() {
  const bool elemente = elementweises_ergebnis(Ergebniskey_lesen());
  float minimum = std::numeric_limits<float>::infinity(), maximum = -minimum;
  for (int i = 1; i <= (elemente ? element_anzahl() : knoten_anzahl()); ++i) {
    const float wert = elemente ? *elementprepostergebnis(i) : *knotenprepostergebnis(i);
    if (!std::isfinite(wert)) continue;
    minimum = std::min(minimum, wert);
    maximum = std::max(maximum, wert);
  }
  if (minimum > maximum) minimum = maximum = 0;
  minimum *= minimum < 0 ? 1.000001f : 0.999999f;
  maximum *= maximum > 0 ? 1.000001f : 0.999999f;
  if (Ergebnisskalierung_lesen() == 1) {
    minimum = 0;
    if (maximum < 0) maximum = 1;
  }
  Ergebnisminimum_schreiben(minimum);
  Ergebnismaximum_schreiben(maximum);
}

void ergebnisse_spiegeln(float* punkt) {
  const float* ebene = spiegelwerte_lesen();
  const float laenge = vektorbetrag(ebene);
  const float n[] = {ebene[0] / laenge, ebene[1] / laenge, ebene[2] / laenge};
  const float abstand = n[0] * punkt[0] + n[1] * punkt[1] + n[2] * punkt[2] - ebene[3];
  for (int i = 0; i < 3; ++i) punkt[i] -= 2 * abstand * n[i];
}

}  // namespace korvex
