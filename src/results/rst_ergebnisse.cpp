// Results of ANSYS (.rst), a binary file of records {words, kind, data ..., words}. Places count in words of four bytes:
//
//   header ─► index of the sets ─► set ─► displacements of all nodes
//                                      └► index of the elements ─► element: table of its records ─► stresses at its corners
//
// Newer releases may leave out an element's table; its stresses are then the first record that is long enough for them.
#include <algorithm>
#include <cmath>
#include <optional>

#include "formats/modellimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/topologie.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

enum Satzkennung : unsigned { GANZZAHLEN = 0x80000000u, EINFACH_GENAU = 0x40000000u, GEPACKT = 0x38000000u };

struct Rstsatz {
  long long ort = 0;  // of its first word
  int laenge = 0;
  unsigned kennung = 0;
  long long naechster() const { return ort + laenge + 3; }
};

bool satzkopf_lesen(Datenleser& datei, long long ort, Rstsatz& satz) {
  satz.ort = ort;
  return ort <= datei.laenge / 4 && ort_setzen(datei, 4 * ort) && wert_lesen(datei, satz.laenge) &&
         wert_lesen(datei, satz.kennung) && satz.laenge >= 0 && 4LL * satz.laenge <= datei.laenge - datei.ort;
}

std::vector<int> ganzzahlen_lesen(Datenleser& datei, long long ort) {
  Rstsatz satz;
  if (!satzkopf_lesen(datei, ort, satz)) return {};
  std::vector<int> woerter(static_cast<std::size_t>(satz.laenge));
  const char* bytes = daten_lesen(datei, 4LL * satz.laenge);
  std::copy_n(bytes, 4 * woerter.size(), reinterpret_cast<char*>(woerter.data()));
  return woerter;
}

// `wenigstens`: values that the record has at least. Where its kind does not say so, that tells doubles from floats.
std::vector<float> gleitzahlen_lesen(Datenleser& datei, const Rstsatz& satz, std::size_t wenigstens) {
  if (satz.kennung & (GEPACKT | GANZZAHLEN) || !ort_setzen(datei, 4 * (satz.ort + 2))) return {};
  const char* bytes = daten_lesen(datei, 4LL * satz.laenge);
  if (!bytes) return {};
  const std::size_t woerter = static_cast<std::size_t>(satz.laenge);
  const bool doppelt = !(satz.kennung & EINFACH_GENAU) && woerter >= 2 * wenigstens;
  std::vector<float> werte(doppelt ? woerter / 2 : woerter);
  for (std::size_t i = 0; i < werte.size(); ++i)
    werte[i] = doppelt ? static_cast<float>(wert_im_speicher<double>(bytes + 8 * i)) : wert_im_speicher<float>(bytes + 4 * i);
  return werte;
}

// Words of the result header and of a set's header, from 0.
enum Kopfwort {
  ANALYSE = 7,
  SAETZE = 8,
  DATEIENDE = 9,
  ORT_INDEX = 10,
  ORT_ZEITEN = 11,
  ORT_LASTSCHRITTE = 12,
  ORT_ELEMENTE = 13,
  ORT_KNOTEN = 14
};
enum Setwort { ORT_VERSCHIEBUNGEN = 10, ORT_ELEMENTERGEBNISSE = 11, FREIHEITSGRADE = 19 };
constexpr int modalanalyse = 2;

struct Rstdatei {
  Umwandlung& u;
  std::vector<int> kopf = {}, knoten = {}, elemente = {};  // the numbers that its nodes and elements have in the model
  int wort(int i) const { return kopf[static_cast<std::size_t>(i)]; }
};

bool kopf_lesen(Rstdatei& d) {
  Rstsatz erster;
  if (!satzkopf_lesen(d.u.datei, 0, erster)) return false;
  d.kopf = ganzzahlen_lesen(d.u.datei, erster.naechster());
  if (d.kopf.size() <= ORT_KNOTEN) return false;
  d.knoten = ganzzahlen_lesen(d.u.datei, d.wort(ORT_KNOTEN));
  d.elemente = ganzzahlen_lesen(d.u.datei, d.wort(ORT_ELEMENTE));
  return !d.knoten.empty();
}

struct Lastschritt {
  int nummer;
  long long ort;
  std::optional<float> zeit;  // of a mode its frequency
};

// Of each load step the last set counts; every mode is a step of its own. Places above 2^32 have lost their upper half.
std::vector<Lastschritt> lastschritte_bestimmen(Rstdatei& d) {
  const std::vector<int> orte = ganzzahlen_lesen(d.u.datei, d.wort(ORT_INDEX));
  const std::vector<int> schritte = ganzzahlen_lesen(d.u.datei, d.wort(ORT_LASTSCHRITTE));
  const std::size_t saetze = std::min({static_cast<std::size_t>(std::max(d.wort(SAETZE), 0)), orte.size(), schritte.size() / 3});
  Rstsatz zeitsatz;
  std::vector<float> zeiten;
  if (d.wort(ORT_ZEITEN) > 0 && satzkopf_lesen(d.u.datei, d.wort(ORT_ZEITEN), zeitsatz))
    zeiten = gleitzahlen_lesen(d.u.datei, zeitsatz, saetze);
  zeiten.resize(std::max(zeiten.size(), saetze));
  const bool mit_zeiten = std::ranges::any_of(zeiten, [](float t) { return t != 0; });
  std::vector<Lastschritt> liste;
  long long ort = 0;
  for (std::size_t i = 0; i < saetze; ++i) {
    const long long vorher = ort;
    ort = static_cast<unsigned>(orte[i]);
    while (ort < vorher) ort += 1LL << 32;
    const bool moden = d.wort(ANALYSE) == modalanalyse;
    const int nummer = moden ? static_cast<int>(i) + 1 : schritte[3 * i];
    if (!moden && !liste.empty() && liste.back().nummer == nummer) liste.pop_back();
    liste.push_back({nummer, ort, mit_zeiten ? std::optional(zeiten[i]) : std::nullopt});
  }
  return liste;
}

bool verschiebungen_lesen(Rstdatei& d, long long ort, int freiheitsgrade) {
  constexpr float unbestimmt = 1e6f;  // what is not defined at a node is a very large number
  Rstsatz satz;
  werte_leeren(d.u);
  if (freiheitsgrade < 1 || !satzkopf_lesen(d.u.datei, ort, satz)) return false;
  const std::size_t breite = static_cast<std::size_t>(freiheitsgrade);
  const std::vector<float> werte = gleitzahlen_lesen(d.u.datei, satz, 0);
  bool gefunden = false;
  for (std::size_t i = 0; i < std::min(d.knoten.size(), werte.size() / breite); ++i) {
    const int knoten = zuordnen(d.u, interne_knotennummer, d.knoten[i]);
    if (knoten == 0) continue;
    gefunden = true;
    beitragszahl(d.u, knoten) = 1;
    for (std::size_t j = 0; j < std::min<std::size_t>(breite, 6); ++j) {
      const float wert = werte[i * breite + j];
      wertezeile(d.u, knoten)[j] = std::abs(wert) <= unbestimmt ? wert : 0;
    }
  }
  return gefunden;
}

// ---- Stresses

// The record of an element's stresses at its corners, with so many values at least.
bool spannungssatz_suchen(Datenleser& datei, long long element, std::size_t wenigstens, Rstsatz& satz) {
  constexpr int tabellenlaenge = 25;
  constexpr long long ort_in_der_tabelle = 2;
  if (!satzkopf_lesen(datei, element, satz)) return false;
  if (satz.laenge == tabellenlaenge && satz.kennung & GANZZAHLEN) {
    int abstand;
    return ort_setzen(datei, 4 * (element + 2 + ort_in_der_tabelle)) && wert_lesen(datei, abstand) && abstand > 0 &&
           satzkopf_lesen(datei, element + abstand, satz);
  }
  for (int i = 0; i < 4; ++i) {
    if (!(satz.kennung & GANZZAHLEN) && static_cast<std::size_t>(satz.laenge) >= wenigstens) return true;
    if (!satzkopf_lesen(datei, satz.naechster(), satz)) return false;
  }
  return false;
}

float brauchbar(float wert) { return std::abs(wert) >= 1e-9f && std::abs(wert) <= 1e9f ? wert : 0; }

constexpr std::size_t spannungswerte = 6;  // xx, yy, zz, xy, yz, xz; others may follow

// The lower face comes first. A single layer stands for both.
void schale_eintragen(Umwandlung& u, int element, int ecken, bool eben, const std::vector<float>& werte) {
  const std::size_t n = werte.size() >= spannungswerte * static_cast<std::size_t>(ecken) ? spannungswerte : 3;
  const std::size_t schicht = n * static_cast<std::size_t>(ecken), obere = eben || werte.size() < 2 * schicht ? 0 : schicht;
  const float winkel = eben ? 0 : schalenwinkel_bestimmen(ACHSE_ANSYS, element);
  for (int i = 0; i < ecken; ++i) {
    const int knoten = elementknoten_lesen(element)[i + 1];
    if (knotenklasse(u, knoten) != KLASSE_SCHALE) continue;
    for (const std::size_t anfang : {obere, std::size_t{0}}) {
      const float* s = &werte[anfang + static_cast<std::size_t>(i) * n];
      float ebene[] = {brauchbar(s[0]), brauchbar(s[1]), brauchbar(s[n == 3 ? 2 : 3])};
      nastran_und_ansys_schalenspannungen_umrechnen(winkel, ebene);
      float* zeile = wertezeile(u, knoten) + (anfang == obere ? 0 : 3);
      for (int j = 0; j < 3; ++j) {
        zeile[j] += ebene[j];
        if (obere == 0) zeile[j + 3] += ebene[j];
      }
      if (obere == 0) break;
    }
    ++beitragszahl(u, knoten);
  }
}

// Where the corners of our element stand in the record: in that of a hexahedron with edges of no length, or in its own.
struct Eckenfolge {
  int ecken;
  int im_hexaeder[8], eigene[8];
};
constexpr Eckenfolge eckenfolgen[] = {{4, {1, 2, 3, 5}, {1, 2, 3, 4}},
                                      {5, {1, 2, 3, 4, 5}, {1, 2, 3, 4, 5}},
                                      {6, {1, 2, 3, 5, 6, 7}, {1, 2, 3, 5, 6, 4}},
                                      {8, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 2, 3, 4, 5, 6, 7, 8}}};

void solid_eintragen(Umwandlung& u, int element, int ecken, bool eben, const std::vector<float>& werte) {
  constexpr std::size_t mit_hauptspannungen = 11;
  const bool hexaeder = werte.size() == 8 * spannungswerte || werte.size() == 8 * mit_hauptspannungen;
  const std::size_t knotenzahl = static_cast<std::size_t>(eben ? ecken / 2 : hexaeder ? 8 : ecken);
  const std::size_t n = werte.size() / knotenzahl, vorspann = werte.size() - n * knotenzahl;
  const Eckenfolge& folge = *std::ranges::find(eckenfolgen, ecken, &Eckenfolge::ecken);
  for (int i = 0; i < (eben ? ecken / 2 : ecken); ++i) {
    const int stelle = (eben ? i + 1 : hexaeder ? folge.im_hexaeder[i] : folge.eigene[i]) - 1;
    const float* s = &werte[vorspann + static_cast<std::size_t>(stelle) * n];
    const int knoten = elementknoten_lesen(element)[i + 1];
    const float tensor[] = {s[0], s[1], s[2], s[3], s[5], s[4]};
    for (int j = 0; j < 6; ++j) wertezeile(u, knoten)[j] += brauchbar(tensor[j]);
    ++beitragszahl(u, knoten);
  }
}

bool element_lesen(Rstdatei& d, int element, long long ort) {
  const int klasse = elementklasse(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  const int property = elementproperty_lesen(element);
  const bool eben = property > 0 && propertyphysik_lesen(property) & PHYSIK_EBENES_ELEMENT;
  const std::size_t wenigstens = klasse == KLASSE_SCHALE ? 3 * static_cast<std::size_t>(ecken)
                                 : eben                  ? spannungswerte * static_cast<std::size_t>(ecken / 2)
                                                         : spannungswerte * static_cast<std::size_t>(ecken);
  Rstsatz satz;
  if (klasse == KLASSE_OHNE || !spannungssatz_suchen(d.u.datei, ort, wenigstens, satz)) return false;
  if (satz.kennung & GEPACKT) d.u.schaden = "gepackte Spannungen werden nicht gelesen";
  const std::vector<float> werte = gleitzahlen_lesen(d.u.datei, satz, wenigstens);
  if (werte.size() < wenigstens) return false;
  (klasse == KLASSE_SCHALE ? schale_eintragen : solid_eintragen)(d.u, element, ecken, eben, werte);
  return true;
}

bool spannungen_lesen(Rstdatei& d, long long ort) {
  werte_leeren(d.u);
  const std::vector<int> abstaende = ganzzahlen_lesen(d.u.datei, ort);
  bool gefunden = false;
  for (std::size_t i = 0; i < std::min(d.elemente.size(), abstaende.size() / 2); ++i) {
    const int element = zuordnen(d.u, interne_elementnummer, d.elemente[i]);
    const long long abstand = static_cast<unsigned>(abstaende[2 * i]) | static_cast<long long>(abstaende[2 * i + 1]) << 32;
    if (element == 0 || abstand <= 0) continue;
    gefunden |= element_lesen(d, element, ort + abstand);
  }
  werte_mitteln(d.u);
  knotenspannungen_zwischenknoten(d.u);
  return gefunden;
}

void lastschritt_lesen(Rstdatei& d, const Lastschritt& schritt) {
  const std::vector<int> set = ganzzahlen_lesen(d.u.datei, schritt.ort);
  if (set.size() <= FREIHEITSGRADE) {
    d.u.schaden = "ein Lastschritt ist nicht lesbar";
    return;
  }
  const std::string name = std::to_string(schritt.nummer);
  d.u.zeit = schritt.zeit;
  const int verschiebungen = set[ORT_VERSCHIEBUNGEN], elemente = set[ORT_ELEMENTERGEBNISSE];
  if (d.u.anforderung & UM_VERSCHIEBUNGEN && verschiebungen &&
      verschiebungen_lesen(d, schritt.ort + static_cast<unsigned>(verschiebungen), set[FREIHEITSGRADE]))
    verschiebungen_ablegen(d.u, schritt.nummer, name);
  if (d.u.nur_namen) return knotenspannungen_ablegen(d.u, schritt.nummer, name);
  if (d.u.anforderung & UM_SPANNUNGEN && elemente && spannungen_lesen(d, schritt.ort + static_cast<unsigned>(elemente)))
    spannungen_ablegen(d.u, schritt.nummer, name);
}

void rst_lesen(Umwandlung& u) {
  Rstdatei d{u};
  if (!kopf_lesen(d)) {
    u.schaden = "ihr Kopf ist nicht lesbar";
    return;
  }
  if (4LL * static_cast<unsigned>(d.wort(DATEIENDE)) > u.datei.laenge) u.schaden = "ihr Ende fehlt";
  for (const Lastschritt& schritt : lastschritte_bestimmen(d)) lastschritt_lesen(d, schritt);
}

constexpr Fremdformat ansys{.nummer = ERGEBNIS_RST, .wort = "Ansys", .fortschritt = ZEILEN_MIT_NAME, .lesen = rst_lesen};

}  // namespace

int ansys_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) {
  return ergebnisdatei_umwandeln(ansys, anforderung, pfad);
}

int ansys_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(ansys, pfad); }

}  // namespace korvex
