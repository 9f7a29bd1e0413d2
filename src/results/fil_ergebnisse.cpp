// Results of Abaqus (.fil), a binary file of words of eight bytes, in blocks between two copies of their length. Records run
// on across blocks: {words, key, attributes ...}
//
//   2000 an increment begins    101 a node's displacements     1900 an element
//   1    whose stresses follow  11  stresses                   1901 a node
#include <algorithm>
#include <array>
#include <optional>

#include "formats/abaqus_token.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/fremdformate.h"
#include "results/integrationspunkte.h"

namespace korvex {

namespace {

enum Satzart {
  KOPF = 1,
  SPANNUNGEN = 11,
  VERSCHIEBUNGEN = 101,
  ELEMENTDEFINITION = 1900,
  KNOTENDEFINITION = 1901,
  INKREMENT = 2000
};

struct Filsatz {
  Datenleser& datei;
  std::string block = {};  // words not yet read, from `stelle` on
  std::size_t stelle = 0;

  int art = 0;
  std::vector<std::array<char, 8>> attribute = {};

  int anzahl() const { return static_cast<int>(attribute.size()); }
  int ganz(int i) const { return i <= anzahl() ? wert_im_speicher<int>(attribute[i - 1].data()) : 0; }
  double gleit(int i) const { return i <= anzahl() ? wert_im_speicher<double>(attribute[i - 1].data()) : 0; }
};

bool wort_lesen(Filsatz& s, std::array<char, 8>& wort) {
  while (s.stelle == s.block.size()) {
    int laenge, ende;
    if (!wert_lesen(s.datei, laenge) || laenge % 8 != 0) return false;
    const char* bytes = daten_lesen(s.datei, laenge);
    if (!bytes) return false;
    s.block.assign(bytes, static_cast<std::size_t>(laenge));
    s.stelle = 0;
    if (!wert_lesen(s.datei, ende) || ende != laenge) return false;
  }
  std::copy_n(&s.block[s.stelle], 8, wort.data());
  s.stelle += 8;
  return true;
}

enum Leseergebnis { GELESEN, ZU_ENDE, BESCHAEDIGT };
Leseergebnis filsatz_lesen(Filsatz& s) {
  std::array<char, 8> laenge, art;
  const bool am_ende = s.stelle == s.block.size() && s.datei.ort == s.datei.laenge;
  if (!wort_lesen(s, laenge)) return am_ende ? ZU_ENDE : BESCHAEDIGT;
  const int woerter = wert_im_speicher<int>(laenge.data());
  if (woerter < 2 || 8LL * (woerter - 2) > s.datei.laenge || !wort_lesen(s, art)) return BESCHAEDIGT;
  s.art = wert_im_speicher<int>(art.data());
  s.attribute.resize(static_cast<std::size_t>(woerter) - 2);
  for (auto& a : s.attribute)
    if (!wort_lesen(s, a)) return BESCHAEDIGT;
  return GELESEN;
}

// ---- Results

// The sum at a node, an element or an integration point. A shell has an upper and a lower face with three values each; of the
// points through its thickness the highest and the lowest count.
struct Spannungssumme {
  std::array<float, 6> summe = {};
  std::array<int, 2> anzahl = {};
  int oberster = 0;

  float mittel(std::size_t i) const { return anzahl[i / 3] > 0 ? summe[i] / static_cast<float>(anzahl[i / 3]) : 0; }
};

// Others belong to reinforcement and to whole elements, and hold no stress of the element.
enum Ort { AM_INTEGRATIONSPUNKT = 0, IN_DER_MITTE = 1, IM_ELEMENT_AM_KNOTEN = 2, AM_KNOTEN = 4, OHNE_ORT = -1 };
constexpr int orte[] = {AM_INTEGRATIONSPUNKT, IN_DER_MITTE, IM_ELEMENT_AM_KNOTEN, AM_KNOTEN};

struct Spannungspunkt : Spannungssumme {
  int nummer = 0;  // of an integration point, or the index of a node; 0 in the middle
  std::array<float, 6> werte() const { return {mittel(0), mittel(1), mittel(2), mittel(3), mittel(4), mittel(5)}; }
};

struct Filergebnisse {
  Umwandlung& u;  // its rows hold the stresses at the nodes
  std::vector<float> verschiebungen = {};
  std::vector<int> verschobene = {};          // by node
  std::vector<Spannungspunkt> elemente = {};  // their middles
  std::vector<Spannungspunkt> punkte = {};    // of the element or node at hand
  bool hat_verschiebungen = false, hat_spannungen = false;

  int schritt = 0, inkrement = 0, lastfall = 0;  // of the increment at hand
  double zeit = 0, letzte_zeit = 0;              // of the load case before
  int filter = OHNE_ORT;                         // the first kind of place with stresses in an increment is the one that counts
  std::vector<char> elementmarken = {}, knotenmarken = {};  // where their stresses stand: bits HIER and ANDERNORTS

  int ort = OHNE_ORT, element = 0, am_knoten = 0, integrationspunkt = 0, punkt = 0;  // of the stresses that follow
  char* andernorts = nullptr;                                                        // the mark, where they don't count
};
enum Marke { HIER = 1, ANDERNORTS = 2 };

void inkrement_leeren(Filergebnisse& f) {
  f.verschiebungen.assign(6 * static_cast<std::size_t>(knoten_anzahl()), 0);
  f.verschobene.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, 0);
  f.elemente.assign(static_cast<std::size_t>(element_anzahl()) + 1, {});
  f.punkte.clear();
  f.elementmarken.assign(static_cast<std::size_t>(element_anzahl()) + 1, 0);
  f.knotenmarken.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, 0);
  f.hat_verschiebungen = f.hat_spannungen = false;
  f.filter = f.ort = OHNE_ORT;
  f.andernorts = nullptr;
  werte_leeren(f.u);
}

// Numbers that are not 1, 2, 3 ... say nothing about the place: then the mean counts, as for the partner always.
void integrationspunkte_uebertragen(Filergebnisse& f) {
  std::ranges::sort(f.punkte, {}, &Spannungspunkt::nummer);
  const int* knoten = elementknoten_lesen(f.element);
  const std::size_t punkte = f.punkte.size();
  const int anzahl = static_cast<int>(punkte);
  const bool mitteln = viewer4tolvare() || f.punkte.front().nummer != 1 || f.punkte.back().nummer != anzahl;
  const std::vector<double>& gewichte = punktgewichte(elementtyp_lesen(f.element), anzahl);
  for (std::size_t k = 0; k < static_cast<std::size_t>(knoten[0]); ++k) {
    std::array<float, 6> werte{};
    for (std::size_t p = 0; p < punkte; ++p)
      for (std::size_t j = 0; j < 6; ++j)
        werte[j] +=
            f.punkte[p].mittel(j) * (mitteln ? 1 / static_cast<float>(anzahl) : static_cast<float>(gewichte[punkte * k + p]));
    knotenwerte_addieren(f.u, f.element, knoten[k + 1], werte, anzahl);
  }
}

// What the element or node at hand has collected, whose faces come one by one.
void punkte_uebertragen(Filergebnisse& f) {
  if (f.punkte.empty()) return;
  if (f.filter == AM_INTEGRATIONSPUNKT) integrationspunkte_uebertragen(f);
  if (f.filter == IN_DER_MITTE) {
    f.elemente[f.element] = f.punkte[0];
    for (const int k : zaehlinhalt(elementknoten_lesen(f.element))) knotenwerte_addieren(f.u, f.element, k, f.punkte[0].werte());
  }
  for (const Spannungspunkt& p : f.punkte) {
    if (f.filter == IM_ELEMENT_AM_KNOTEN) knotenwerte_addieren(f.u, f.element, p.nummer, p.werte());
    if (f.filter != AM_KNOTEN) continue;  // means already
    for (std::size_t i = 0; i < 6; ++i) wertezeile(f.u, p.nummer)[i] += p.mittel(i);
    ++beitragszahl(f.u, p.nummer);
  }
  f.punkte.clear();
}

// An element may have its stresses in the middle, where the others have theirs at their points: then it is left without any.
void fehlende_nennen(Filergebnisse& f) {
  for (int e = 1; e <= element_anzahl(); ++e)
    for (const int k : zaehlinhalt(elementknoten_lesen(e)))
      if (f.elementmarken[e] & HIER) f.knotenmarken[k] |= HIER;
  const auto fehlt = [](int marken) { return marken == ANDERNORTS; };
  for (int e = 1; e <= element_anzahl(); ++e) {
    const auto versorgt = [&f](int k) { return f.knotenmarken[k] & HIER; };
    const bool an_knoten = f.filter == AM_KNOTEN && std::ranges::all_of(zaehlinhalt(elementknoten_lesen(e)), versorgt);
    if (fehlt(f.elementmarken[e]) && !an_knoten && elementklasse(e) != KLASSE_OHNE)
      f.u.schaden = formatiert("Element %i hat keine Spannungen, denn seine stehen an anderen Stellen", elementnummer_lesen(e));
  }
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (fehlt(f.knotenmarken[k]) && knotenklasse(f.u, k) != KLASSE_OHNE)
      f.u.schaden = formatiert("Knoten %i hat keine Spannungen, denn seine stehen an anderen Stellen", knotennummer_lesen(k));
}

// Modes and steps that disturb a state do not go on in time: they are counted. Increment 0 is the beginning.
void inkrement_schreiben(Filergebnisse& f) {
  punkte_uebertragen(f);
  if (!f.hat_verschiebungen && !f.hat_spannungen) return;
  const std::string name = formatiert("LASTFALL_%i", ++f.lastfall);
  f.u.zeit = f.zeit > f.letzte_zeit || f.inkrement == 0 ? std::optional(static_cast<float>(f.zeit)) : std::nullopt;
  f.letzte_zeit = std::max(f.zeit, f.letzte_zeit);
  const auto tauschen = [&f] { f.u.werte.swap(f.verschiebungen), f.u.beitraege.swap(f.verschobene); };
  tauschen();
  if (f.hat_verschiebungen) verschiebungen_ablegen(f.u, f.lastfall, name);
  tauschen();
  if (!f.hat_spannungen) return;
  fehlende_nennen(f);
  werte_mitteln(f.u);
  if (f.filter != IN_DER_MITTE) return spannungen_ablegen(f.u, f.lastfall, name);
  knotenspannungen_ablegen(f.u, f.lastfall, name);
  werte_leeren(f.u);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Spannungspunkt& mitte = f.elemente[e];
    std::ranges::copy(mitte.werte(), wertezeile(f.u, e));
    beitragszahl(f.u, e) = std::max(mitte.anzahl[0], mitte.anzahl[1]);
  }
  elementspannungen_ablegen(f.u, f.lastfall, name);
}

// A second beginning of the same increment replaces what the first one had.
void inkrement_beginnen(Filergebnisse& f, const Filsatz& s) {
  const int schritt = s.ganz(6), inkrement = s.ganz(7);
  const double zeit = s.gleit(1);
  if (schritt != f.schritt || inkrement != f.inkrement || zeit > f.zeit + 1e-6) inkrement_schreiben(f);
  f.schritt = schritt;
  f.inkrement = inkrement;
  f.zeit = zeit;
  inkrement_leeren(f);
}

void kopf_lesen(Filergebnisse& f, const Filsatz& s) {
  const int ort = s.ganz(4);
  f.ort = OHNE_ORT;
  f.andernorts = nullptr;
  if (std::ranges::find(orte, ort) == std::end(orte)) return;
  if (f.filter != OHNE_ORT && f.filter != ort) {
    f.andernorts =
        ort == AM_KNOTEN ? &f.knotenmarken[interne_knotennummer[s.ganz(1)]] : &f.elementmarken[interne_elementnummer[s.ganz(1)]];
    return;
  }
  f.punkt = s.ganz(3);
  f.integrationspunkt = s.ganz(2);
  const int element = ort == AM_KNOTEN ? 0 : zuordnen(f.u, interne_elementnummer, s.ganz(1));
  const int am_knoten = interne_knotennummer[s.ganz(ort == AM_KNOTEN ? 1 : 2)];
  if (element != f.element || (ort == AM_KNOTEN && am_knoten != f.am_knoten)) punkte_uebertragen(f);
  f.element = element;
  f.am_knoten = am_knoten;
  if (ort == AM_KNOTEN ? f.am_knoten > 0 : f.element > 0 && elementklasse(f.element) != KLASSE_OHNE) f.ort = ort;
}

void hinzufuegen(Spannungssumme& ziel, int klasse, int punkt, const Filsatz& s) {
  auto& [summe, anzahl, oberster] = ziel;
  const auto addieren = [&](std::size_t erster, int werte) {
    for (int i = 0; i < std::min(werte, s.anzahl()); ++i)
      ziel.summe[erster + static_cast<std::size_t>(i)] += static_cast<float>(s.gleit(i + 1));
  };
  if (klasse == KLASSE_SOLID) {
    addieren(0, 6);
    ++anzahl[0], ++anzahl[1];
  } else if (punkt <= 1) {
    addieren(3, 3);
    ++anzahl[1];
  } else if (punkt >= oberster) {
    if (punkt > oberster) std::fill_n(summe.begin(), 3, 0.f), anzahl[0] = 0;
    oberster = punkt;
    addieren(0, 3);
    ++anzahl[0];
  }
}

void spannungen_lesen(Filergebnisse& f, const Filsatz& s) {
  if (f.andernorts) *f.andernorts |= ANDERNORTS;
  if (f.ort == OHNE_ORT) return;
  const int klasse = f.element ? elementklasse(f.element) : knotenklasse(f.u, f.am_knoten);
  const bool an_knoten = f.ort == IM_ELEMENT_AM_KNOTEN || f.ort == AM_KNOTEN;
  const int nummer = f.ort == IN_DER_MITTE ? 0 : an_knoten ? f.am_knoten : f.integrationspunkt;
  if (klasse == KLASSE_OHNE || (an_knoten && nummer == 0)) return;
  f.hat_spannungen = true;
  f.filter = f.ort;
  (f.element ? f.elementmarken[f.element] : f.knotenmarken[f.am_knoten]) |= HIER;
  auto punkt = std::ranges::find(f.punkte, nummer, &Spannungspunkt::nummer);
  if (punkt == f.punkte.end()) punkt = f.punkte.insert(punkt, Spannungspunkt{{}, nummer});
  hinzufuegen(*punkt, klasse, f.punkt, s);
}

void verschiebung_lesen(Filergebnisse& f, const Filsatz& s) {
  const int knoten = zuordnen(f.u, interne_knotennummer, s.ganz(1));
  if (knoten == 0) return;
  f.hat_verschiebungen = true;
  f.verschobene[knoten] = 1;
  for (int i = 0; i < std::min(6, s.anzahl() - 1); ++i)
    f.verschiebungen[6 * (static_cast<std::size_t>(knoten) - 1) + static_cast<std::size_t>(i)] =
        static_cast<float>(s.gleit(i + 2));
}

struct Satzleser {
  int art;
  void (*lesen)(Filergebnisse& f, const Filsatz& s);
};
constexpr Satzleser satzleser[] = {
    {INKREMENT, inkrement_beginnen}, {KOPF, kopf_lesen}, {SPANNUNGEN, spannungen_lesen}, {VERSCHIEBUNGEN, verschiebung_lesen}};

bool ist_text(Datenleser& datei) {
  const char* anfang = daten_lesen(datei, 2);
  const bool text = anfang && anfang[0] == '*' && anfang[1] == 'I';
  ort_setzen(datei, 0);
  return text;
}

void fil_lesen(Umwandlung& u) {
  if (ist_text(u.datei)) {
    u.absage = "als Textdatei (ASCII) wird die Ergebnisdatei nicht gelesen: ";
    return;
  }
  Filergebnisse f{u};
  inkrement_leeren(f);
  Filsatz s{u.datei};
  Leseergebnis ergebnis;
  while ((ergebnis = filsatz_lesen(s)) == GELESEN) {
    const auto* leser = std::ranges::find(satzleser, s.art, &Satzleser::art);
    if (leser != std::end(satzleser)) leser->lesen(f, s);
  }
  if (ergebnis == ZU_ENDE)
    inkrement_schreiben(f);
  else
    u.schaden = "sie endet in einem Inkrement";
}

constexpr Fremdformat abaqus{
    .nummer = ERGEBNIS_FIL, .wort = "Abaqus", .fortschritt = OHNE_ZEILEN, .lesen = fil_lesen, .abschnitte = true};

// ---- The model

// The first name that an element's type begins with. The deck reader gets its second one.
struct Typname {
  std::string_view anfang, name;
  int knoten;
};
constexpr Typname typnamen[] = {
    {"S3R", "S3R", 3},      {"S3", "S3", 3},       {"STRI65", "STRI65", 6}, {"S4R", "S4R", 4},      {"S4", "S4", 4},
    {"S8R", "S8R", 8},      {"S8", "S8", 8},       {"C3D4", "C3D4", 4},     {"C3D10", "C3D10", 10}, {"C3D6", "C3D6", 6},
    {"C3D15", "C3D15", 15}, {"C3D8R", "C3D8R", 8}, {"C3D8", "C3D8", 8},     {"C3D20", "C3D20", 20}, {"B31", "B31", 2},
    {"T3D2", "T3D2", 2},    {"T31", "T3D2", 2},
};

using Deckzeilen = void (*)(const std::string& zeile);

void knoten_ausgeben(const Filsatz& s, bool erster, Deckzeilen ausgeben) {
  if (erster) ausgeben("*NODE, NSET=ALL");
  std::string zeile = formatiert("%8i", s.ganz(1));
  for (int i = 2; i <= 4; ++i) {
    char zahl[64];
    zahl[floatwert_genau_ausgeben(static_cast<float>(s.gleit(i)), zahl)] = 0;
    zeile += std::string(", ") + zahl;
  }
  ausgeben(zeile);
}

void element_ausgeben(const Filsatz& s, std::string_view& letzter_typ, Deckzeilen ausgeben) {
  if (s.anzahl() < 2) return;
  const std::string_view text(s.attribute[1].data(), 8);
  const auto* typ = std::ranges::find_if(typnamen, [text](const Typname& t) { return text.starts_with(t.anfang); });
  if (typ == std::end(typnamen) || s.anzahl() < 2 + typ->knoten) return;
  if (typ->name != letzter_typ) ausgeben("*ELEMENT, TYPE=" + std::string(typ->name));
  letzter_typ = typ->name;
  std::string zeile = formatiert("%8i", s.ganz(1));
  for (int i = 1; i <= typ->knoten; ++i) zeile += formatiert(", %8i", s.ganz(2 + i));
  ausgeben(zeile);
}

}  // namespace

int abaqus_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) {
  return ergebnisdatei_umwandeln(abaqus, anforderung, pfad);
}

int abaqus_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(abaqus, pfad); }

void abaqus_geometrie_aus_ergebnisdatei(int, const std::string& pfad) {
  Datenleser datei;
  if (!daten_oeffnen(datei, pfad) || ist_text(datei)) return;
  const Deckzeilen ausgeben = [](const std::string& zeile) { abaqus_filzeile_lesen(1, zeile); };
  Filsatz s{datei};
  int letzte = 0;
  std::string_view letzter_typ;
  while (filsatz_lesen(s) == GELESEN) {
    if (s.art == KNOTENDEFINITION) knoten_ausgeben(s, letzte != KNOTENDEFINITION, ausgeben);
    if (s.art == ELEMENTDEFINITION) {
      if (letzte != ELEMENTDEFINITION) letzter_typ = {};
      element_ausgeben(s, letzter_typ, ausgeben);
    }
    if (s.art == KNOTENDEFINITION || s.art == ELEMENTDEFINITION) letzte = s.art;
  }
}

}  // namespace korvex
