// Results of CalculiX (.frd), a text file:
//
//     3C                             2                                     1      elements, as the solver has computed them
//  -1         1    1    0    1
//  -2         7        10        19        16         9        12        21        18
//  -3
//     1PSTEP                         1           1           1                    one table
//   100CL  101 1.000000000          12                     0    1           1
//  -4  DISP        4    1
//  -5  D1          1    2    1    0
//  -1        10 7.86899E-03 2.29952E-04 7.89375E-02
//  -3
//
// Shells and beams are computed as solids with nodes of their own, which have no number in the model. The list of elements
// tells where they belong: a shell's first corners are those of its lower face.
#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <span>

#include "elements/formfunktionen.h"
#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/abschnitte.h"
#include "results/fremdformate.h"
#include "results/hauptspannungen.h"

namespace korvex {

namespace {

// Where a node of the file lies at its node of the model. With plane output a shell has one value for both faces. What beams
// and shells inside of solids have there is no stress to show.
enum Lage { EINZIG = 0, UNTEN = 1, OBEN = 2, OHNE_SPANNUNG = 3 };
constexpr int lagen = 4;

struct Frddatei {
  Umwandlung& u;
  Nummernkarte knoten = {};  // node number of the file: lagen * index + Lage
  std::vector<Vektor> normalen = {};
  std::map<int, std::array<float, 6>> bleche = {};  // the largest tensor of the shells that leave a solid, by node
  std::string_view zeile = {};
  std::size_t breite = 10;  // of a number; 5 in the short form

  std::string satz = {}, name = {};  // number of the output moment and its value
  int lastfall = 0, gelesen = 0;     // what the load case has already
};

constexpr std::size_t spaltenanfang = 3, wertbreite = 12;

int ganzzahl(const Frddatei& d, std::size_t spalte) {
  return fremdganzzahl(spaltenfeld(d.zeile, spaltenanfang + spalte * d.breite, d.breite));
}

// The last number of a headline: 0 short, 1 long, above that binary.
bool form_bestimmen(Frddatei& d) {
  const std::string_view zeile = gekuerzt(d.zeile);
  const char form = zeile.empty() ? '1' : zeile.back();
  d.breite = form == '0' ? 5 : 10;
  if (form <= '1') return true;
  d.u.schaden = "binaere Tabellen werden nicht gelesen";
  return false;
}

// Solids in place of shells and beams. First and last place in their node lists (from 1), by the number of corners:
//
//   8---7     5 to 8 above 1 to 4; then the middles of the edges: below, upright, above
//   5---6
//   4---3     a beam runs from 1, 4, 5, 8 to 2, 3, 6, 7
//   1---2
void schalenknoten_eintragen(Frddatei& d, int element, int ecken, const std::vector<int>& nummern) {
  const int* schale = elementknoten_lesen(element);
  const auto gruppe = [&](std::size_t anfang, int erster, Lage lage) {
    for (int i = 0; i < ecken && erster + i <= schale[0]; ++i) {
      const int nummer = nummern[anfang + static_cast<std::size_t>(i)], knoten = schale[erster + i];
      const bool zaehlt = hat_anteil(d.u, element, knoten);
      if (zaehlt || d.knoten[nummer] == 0) nummer_eintragen(d.knoten, nummer, lagen * knoten + (zaehlt ? lage : OHNE_SPANNUNG));
    }
  };
  const std::size_t b = static_cast<std::size_t>(ecken);
  gruppe(0, 1, UNTEN);
  gruppe(b, 1, OBEN);
  gruppe(2 * b, ecken + 1, UNTEN);
  gruppe(4 * b, ecken + 1, OBEN);
}

void balkenknoten_eintragen(Frddatei& d, const int* balken, const std::vector<int>& nummern) {
  constexpr int enden[] = {1, 2, 2, 1, 1, 2, 2, 1};
  for (std::size_t i = 0; i < std::size(enden) && nummern.size() >= std::size(enden); ++i)
    nummer_eintragen(d.knoten, nummern[i], lagen * balken[enden[i]] + OHNE_SPANNUNG);
}

void element_eintragen(Frddatei& d, int nummer, const std::vector<int>& nummern) {
  const int element = interne_elementnummer[nummer];
  if (element == 0) return;
  const int* knoten = elementknoten_lesen(element);
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  constexpr std::size_t knoten_des_koerpers[] = {0, 0, 0, 6, 8, 0, 15, 0, 20};  // that a shell of so many becomes
  if (gestalt.dimension == 2 && nummern.size() == knoten_des_koerpers[gestalt.knoten])
    schalenknoten_eintragen(d, element, gestalt.ecken, nummern);
  if (gestalt.dimension == 1) balkenknoten_eintragen(d, knoten, nummern);
}

void elemente_lesen(Frddatei& d) {
  std::vector<int> nummern;
  int element = 0;
  while (zeile_lesen(d.u.datei, d.zeile)) {
    if (d.zeile.starts_with(" -2")) {
      const std::size_t anzahl = (d.zeile.size() - spaltenanfang) / d.breite;
      for (std::size_t i = 0; i < anzahl; ++i) nummern.push_back(ganzzahl(d, i));
      continue;
    }
    element_eintragen(d, element, nummern);
    nummern.clear();
    if (!d.zeile.starts_with(" -1")) return;
    element = ganzzahl(d, 0);
  }
}

void normalen_bestimmen(Frddatei& d) {
  d.normalen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {});
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (elementklasse(e) != KLASSE_SCHALE) continue;
    const int* knoten = elementknoten_lesen(e);
    const int letzte = elementgestalt(elementtyp_lesen(e)).ecken;
    const auto ort = [&](int i) { return knotenort(knoten[i]); };
    const Vektor flaeche =
        letzte == 3 ? kreuzprodukt(ort(2) - ort(1), ort(3) - ort(1)) : kreuzprodukt(ort(3) - ort(1), ort(4) - ort(2));
    if (laenge(flaeche) == 0) continue;
    for (int i = 1; i <= knoten[0]; ++i) {
      Vektor& n = d.normalen[knoten[i]];
      n = n + normiert(flaeche);
    }
  }
  for (Vektor& n : d.normalen)
    if (laenge(n) > 0) n = normiert(n);
}

// s: xx, yy, zz, xy, yz, zx in the axes of the model. Result: xx, yy, xy in the frame of the surface.
std::array<float, 3> flaechenspannung(const Vektor& normale, const float* s) {
  const Vektor e1 = flaechenachse(normale), e2 = kreuzprodukt(normale, e1);
  const auto mal = [s](const Vektor& v) {
    return Vektor{s[0] * v.x + s[3] * v.y + s[5] * v.z, s[3] * v.x + s[1] * v.y + s[4] * v.z,
                  s[5] * v.x + s[4] * v.y + s[2] * v.z};
  };
  return {static_cast<float>(punktprodukt(e1, mal(e1))), static_cast<float>(punktprodukt(e2, mal(e2))),
          static_cast<float>(punktprodukt(e1, mal(e2)))};
}

// The file has no rotations.
bool verschiebung_eintragen(Frddatei& d, int knoten, Lage, const float* werte) {
  for (int i = 0; i < 3; ++i) wertezeile(d.u, knoten)[i] += werte[i];
  std::fill_n(wertezeile(d.u, knoten) + 3, 3, std::numeric_limits<float>::quiet_NaN());
  ++beitragszahl(d.u, knoten);
  return true;
}

bool spannung_eintragen(Frddatei& d, int knoten, Lage lage, const float* s) {
  float* zeile = wertezeile(d.u, knoten);
  const int klasse = knotenklasse(d.u, knoten);
  if (lage == OHNE_SPANNUNG || klasse == KLASSE_OHNE) return false;
  if (klasse == KLASSE_SOLID) {
    const std::array tensor = {s[0], s[1], s[2], s[3], s[5], s[4]};
    if (lage != EINZIG) {
      std::array<float, 6>& blech = d.bleche[knoten];
      if (ist_groesser(lstdatei_misesspannung_bestimmen(tensor.data()), lstdatei_misesspannung_bestimmen(blech.data())))
        blech = tensor;
      return true;
    }
    for (std::size_t i = 0; i < 6; ++i) zeile[i] += tensor[i];
  } else {
    const auto ebene = flaechenspannung(d.normalen[knoten], s);
    for (std::size_t i = 0; i < 3; ++i) {
      if (lage != UNTEN) zeile[i] += ebene[i];
      if (lage != OBEN) zeile[3 + i] += ebene[i];
    }
    if (lage == UNTEN) return true;  // its upper face counts
  }
  ++beitragszahl(d.u, knoten);
  return true;
}

struct Tabelle {
  std::string_view name;
  int bit, werte;
  bool (*eintragen)(Frddatei& d, int knoten, Lage lage, const float* werte);  // true = taken
};
constexpr Tabelle tabellen[] = {{"DISP", UM_VERSCHIEBUNGEN, 3, verschiebung_eintragen},
                                {"STRESS", UM_SPANNUNGEN, 6, spannung_eintragen}};

// False: the file ends before its table.
bool tabelle_lesen(Frddatei& d, const Tabelle& tabelle) {
  werte_leeren(d.u);
  d.bleche.clear();
  bool getroffen = false;
  while (zeile_lesen(d.u.datei, d.zeile)) {
    if (d.zeile.starts_with(" -5") || d.zeile.starts_with(" -2")) continue;
    if (!d.zeile.starts_with(" -1")) {
      werte_mitteln(d.u);
      return getroffen;
    }
    const int eintrag = zuordnen(d.u, d.knoten, ganzzahl(d, 0));
    if (eintrag == 0) continue;
    float werte[6] = {};
    for (std::size_t i = 0; i < static_cast<std::size_t>(tabelle.werte); ++i)
      werte[i] = fremdzahl(spaltenfeld(d.zeile, spaltenanfang + d.breite + i * wertbreite, wertbreite));
    getroffen |= tabelle.eintragen(d, eintrag / lagen, static_cast<Lage>(eintrag % lagen), werte);
  }
  d.u.schaden = "sie endet in einer Tabelle";
  return false;
}

// Both tensors of a node have the axes of the model: the larger one is shown. Solids have the mean of their own.
void spannungstabelle_ablegen(Frddatei& d) {
  std::erase_if(d.bleche, [&d](const auto& blech) {
    return !ist_groesser(lstdatei_misesspannung_bestimmen(blech.second.data()),
                         lstdatei_misesspannung_bestimmen(wertezeile(d.u, blech.first)));
  });
  const auto tauschen = [&d] {
    for (auto& [knoten, tensor] : d.bleche) std::ranges::swap_ranges(tensor, std::span(wertezeile(d.u, knoten), 6));
  };
  tauschen();
  knotenspannungen_ablegen(d.u, d.lastfall, d.name);
  tauschen();
  elemente_aus_knoten_ablegen(d.u, d.lastfall, d.name);
}

void tabelle_ablegen(Frddatei& d, const Tabelle& tabelle) {
  if (d.gelesen & tabelle.bit) d.gelesen = 0;  // modes may have the same frequency
  if (d.gelesen == 0) ++d.lastfall;
  d.gelesen |= tabelle.bit;
  if (tabelle.bit == UM_VERSCHIEBUNGEN)
    verschiebungen_ablegen(d.u, d.lastfall, d.name);
  else
    spannungstabelle_ablegen(d);
}

void kopfzeile_lesen(Frddatei& d) {
  const std::string satz(spaltenfeld(d.zeile, 7, 5)), name(spaltenfeld(d.zeile, 12, wertbreite));
  if (satz != d.satz || name != d.name) d.gelesen = 0;
  d.satz = satz;
  d.name = name;
  if (!name.empty()) d.u.zeit = fremdzahl(name);
  d.u.schritt = d.zeile.find("MODAL") == d.zeile.npos ? SCHRITT_ZEIT : SCHRITT_EIGENFORM;
}

void frd_lesen(Umwandlung& u) {
  Frddatei d{u};
  for (int k = 1; k <= knoten_anzahl(); ++k) nummer_eintragen(d.knoten, knotennummer_lesen(k), lagen * k + EINZIG);
  normalen_bestimmen(d);
  bool zu_ende = false, temperaturen = false, andere = false;
  while (!zu_ende && zeile_lesen(u.datei, d.zeile)) {
    zu_ende = d.zeile.starts_with(" 9999");
    const bool kopf = d.zeile.starts_with("  100C"), elemente = d.zeile.starts_with("    3C");
    if ((kopf || elemente) && !form_bestimmen(d)) return;
    if (kopf) kopfzeile_lesen(d);
    if (elemente) elemente_lesen(d);
    if (!d.zeile.starts_with(" -4")) continue;
    const std::string_view name = spaltenfeld(d.zeile, 5, 8);
    const auto* tabelle = std::ranges::find(tabellen, name, &Tabelle::name);
    (name == "NDTEMP" ? temperaturen : andere) |= name == "NDTEMP" || tabelle != std::end(tabellen);
    if (tabelle != std::end(tabellen) && (tabelle->bit & u.anforderung) && tabelle_lesen(d, *tabelle))
      tabelle_ablegen(d, *tabelle);
  }
  if (temperaturen && !andere) u.absage = "die Datei enthaelt nur Temperaturen: ";
  if (!zu_ende && u.schaden.empty()) u.schaden = "ihr Ende fehlt";
}

constexpr Fremdformat calculix{.nummer = ERGEBNIS_FRD,
                               .wort = "Calculix",
                               .fortschritt = ZEILEN_MIT_NAME,
                               .lesen = frd_lesen,
                               .partnerziel = false,
                               .abschnitte = true};

}  // namespace

int calculix_in_bof_datei(int anforderung, std::string& pfad) { return ergebnisdatei_umwandeln(calculix, anforderung, pfad); }

}  // namespace korvex
