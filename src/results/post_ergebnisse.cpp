// Results of PERMAS (.post), a text file of blocks:
//
//   $DATA X_ELSTRESS
//   & LPAT = 1                      load pattern, or TIME or FREQUENCY
//   & NCOL = 48
//   & ELTYPE = HEXE8
//   17  1.2  0.4 ...                element or node, and its values
//   &   3.1 ...                     more of them
//   ! a comment
//
// The blocks are listed first; then every load case reads its own.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <utility>

#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/nummernkarte.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

enum Blockart { VERSCHIEBUNG, KNOTENSPANNUNG, ELEMENTSPANNUNG };
struct Blockname {
  std::string_view anfang;
  Blockart art;
};
constexpr Blockname blocknamen[] = {
    {"$DATA DISP", VERSCHIEBUNG}, {"$DATA NPSTRESS", KNOTENSPANNUNG}, {"$DATA X_ELSTRESS", ELEMENTSPANNUNG}};

// Load cases are told apart by their number, however it is written: "TIME = 1.001" is "TIME = 1.0010E+00". Modes of one frequency
// come one after the other.
enum Fallart { OHNE_FALL, LASTMUSTER, ZEIT, FREQUENZ };
struct Fallzeichen {
  Fallart art = OHNE_FALL;
  double zahl = 0;
  int mode = 0;  // of this frequency, from 0
  bool operator==(const Fallzeichen&) const = default;
};

struct Block {
  Blockart art;
  Fallzeichen fall = {};
  std::string name = {};
  std::optional<float> zeit = {};
  std::size_t spalten = 0;
  long long ort = 0;  // of its first data line
  int erster = 0;     // node or element there
};

// Comments are passed over.
bool postzeile_lesen(Datenleser& datei, std::string_view& zeile) {
  while (zeile_lesen(datei, zeile)) {
    zeile = gekuerzt(zeile);
    if (!zeile.starts_with('!')) return true;
  }
  return false;
}

std::string zahlname(const char* muster, float zahl) {
  char text[64];
  std::snprintf(text, sizeof text, muster, static_cast<double>(zahl));
  std::replace(text, text + sizeof text, '.', 'd');
  return text;
}

void kopfzeile_lesen(std::string_view zeile, Block& block) {
  const std::string_view name = gekuerzt(zeile.substr(1)),
                         wert = gekuerzt(zeile.substr(std::min(zeile.find('='), zeile.size() - 1) + 1));
  const float zahl = fremdzahl(wert);
  double genau;  // long runs have times that a float can't tell apart
  doublewert_lesen(wert.substr(wert.starts_with('+')), &genau);
  if (name.starts_with("LPAT")) {
    block.fall = {LASTMUSTER, double(fremdganzzahl(wert))};
    block.name = formatiert("LPAT=%i", fremdganzzahl(wert));
  }
  if (name.starts_with("TIME")) {
    block.fall = {ZEIT, genau};
    block.name = zahlname("TIME=%.2e", zahl);
  }
  if (name.starts_with("FREQUENCY")) {
    block.fall = {FREQUENZ, genau};
    block.name = zahlname("%.4e", zahl);
  }
  if (name.starts_with("TIME") || name.starts_with("FREQUENCY")) block.zeit = zahl;
  if (name.starts_with("NCOL")) block.spalten = static_cast<std::size_t>(std::max(fremdganzzahl(wert), 0));
}

// Stresses may tell a time with fewer digits than the displacements: 0.333333 and 3.3333E-01. Then no displacements have exactly
// theirs, and no stresses that of the nearest ones.
void zahlen_angleichen(std::vector<Block>& bloecke) {
  constexpr double rundung = 0.5e-4;  // of five digits
  std::set<std::pair<Fallart, double>> wege, spannungen;
  const auto zeichen = [](const Block& b) { return std::pair(b.fall.art, b.fall.zahl); };
  for (const Block& b : bloecke) (b.art == VERSCHIEBUNG ? wege : spannungen).insert(zeichen(b));
  for (Block& b : bloecke) {
    const auto [art, zahl] = zeichen(b);
    if ((art != ZEIT && art != FREQUENZ) || b.art == VERSCHIEBUNG || wege.contains({art, zahl})) continue;
    double abstand = rundung * std::abs(zahl);
    const auto bis = wege.upper_bound({art, zahl + abstand});
    for (auto w = wege.lower_bound({art, zahl - abstand}); w != bis; ++w) {
      if (std::abs(w->second - zahl) > abstand || spannungen.contains(*w)) continue;
      b.fall.zahl = w->second;
      abstand = std::abs(w->second - zahl);
    }
  }
}

// Square plates and round shafts have their modes in pairs. Each of these writes the same blocks: whether the file goes mode by
// mode or has all displacements first, the second block that begins with this node belongs to the second one. Stresses of two
// parts may begin with a node that they share: then there are more of these blocks than modes with displacements.
void moden_zaehlen(std::vector<Block>& bloecke) {
  std::map<std::tuple<double, Blockart, int>, int> anzahl, bisher;
  std::map<double, int> moden;  // of each frequency, where they have displacements
  const auto beginn = [](const Block& b) { return std::tuple(b.fall.zahl, b.art, b.erster); };
  for (const Block& b : bloecke)
    if (b.fall.art == FREQUENZ) ++anzahl[beginn(b)];
  for (const auto& [b, n] : anzahl) {
    const auto& [frequenz, art, erster] = b;
    if (art == VERSCHIEBUNG) moden[frequenz] = std::min(n, moden.try_emplace(frequenz, n).first->second);
  }
  for (Block& b : bloecke) {
    if (b.fall.art != FREQUENZ) continue;
    const int n = anzahl[beginn(b)], i = bisher[beginn(b)]++;
    const auto m = moden.find(b.fall.zahl);
    b.fall.mode = m != moden.end() && m->second < n ? i * m->second / n : i;
  }
}

std::vector<Block> bloecke_auflisten(Umwandlung& u) {
  Datenleser& datei = u.datei;
  std::vector<Block> bloecke;
  std::string_view zeile;
  bool kopf = false, im_block = false;
  for (long long ort = datei.ort; postzeile_lesen(datei, zeile); ort = datei.ort) {
    if (kopf && zeile.starts_with('&')) {
      kopfzeile_lesen(zeile, bloecke.back());
      continue;
    }
    if (kopf) {
      bloecke.back().ort = ort;
      bloecke.back().erster = fremdganzzahl(zeile.substr(0, zeile.find_first_of(" \t")));
    }
    const auto* b = std::ranges::find_if(blocknamen, [&](const Blockname& n) { return zeile.starts_with(n.anfang); });
    kopf = b != std::end(blocknamen);
    if (kopf) bloecke.push_back({b->art});
    const std::string_view beginn = "$DATA";  // which the end of a cut file may have in part
    im_block = zeile.starts_with('$') ? zeile.starts_with(beginn) || beginn.starts_with(zeile) : im_block;
  }
  char letztes = '\n';  // a block may end with the file, but a line of its own ends before
  if (im_block && ort_setzen(datei, datei.laenge - 1) && wert_lesen(datei, letztes) && letztes != '\n')
    u.schaden = "ihr Ende fehlt";
  if (kopf) bloecke.pop_back();  // without data
  zahlen_angleichen(bloecke);
  moden_zaehlen(bloecke);
  return bloecke;
}

// Calls f(number, values) for every entry of a block, however many lines it has.
template <class Funktion>
void eintraege_besuchen(Umwandlung& u, const Block& block, Funktion f) {
  Datenleser& datei = u.datei;
  std::vector<float> werte;
  std::vector<std::string_view> felder;
  std::string_view zeile;
  int nummer = 0;
  const auto abschliessen = [&] {
    if (nummer) f(nummer, werte);
  };
  ort_setzen(datei, block.ort);
  while (postzeile_lesen(datei, zeile) && !zeile.starts_with('$')) {
    const bool weiter = zeile.starts_with('&');
    wortfelder_lesen(weiter ? zeile.substr(1) : zeile, felder);
    if (!weiter) {
      abschliessen();
      werte.clear();
      nummer = fremdganzzahl(felder[0]);
      felder.erase(felder.begin());
    }
    for (const std::string_view feld : felder) {
      if (feld.empty()) continue;
      const int fehler = floatwert_lesen(feld.substr(feld.starts_with('+')), &werte.emplace_back());
      if (fehler) u.schaden = formatiert("%i hat einen Wert, der keine Zahl ist: %s", nummer, feld);
    }
  }
  abschliessen();
}

// s: xx, yy, zz, xy, yz, xz. A shell has the same for its lower face.
void addieren(float* zeile, const float* s, const float* unten) {
  const float solid[] = {s[0], s[1], s[2], s[3], s[5], s[4]};
  for (int i = 0; i < 3; ++i) {
    constexpr int ebene[] = {0, 1, 3};
    zeile[i] += unten ? s[ebene[i]] : solid[i];
    zeile[i + 3] += unten ? unten[ebene[i]] : solid[i + 3];
  }
}

// Six values for each node of a solid; for each corner of a shell those of its upper and of its lower face.
void element_eintragen(Umwandlung& u, const Block& block, bool an_knoten, int element, const std::vector<float>& werte) {
  const int klasse = elementklasse(element);
  const int* knoten = elementknoten_lesen(element);
  const bool schale = klasse == KLASSE_SCHALE;
  const std::size_t anzahl = static_cast<std::size_t>(schale ? elementgestalt(elementtyp_lesen(element)).ecken : knoten[0]);
  const std::size_t breite = schale ? 12 : 6;
  if (klasse == KLASSE_OHNE) return;
  for (const std::size_t soll : {anzahl * breite, schale ? anzahl * breite : block.spalten}) {
    if (werte.size() == soll) continue;
    u.schaden = formatiert("Element %i hat %i Spannungswerte statt %i", elementnummer_lesen(element),
                           static_cast<int>(werte.size()), static_cast<int>(soll));
    return;
  }
  for (std::size_t i = 0; i < anzahl; ++i) {
    const float* s = &werte[i * breite];
    std::array<float, 6> zeile{};
    addieren(an_knoten ? zeile.data() : wertezeile(u, element), s, schale ? s + 6 : nullptr);
    if (an_knoten)
      knotenwerte_addieren(u, element, knoten[i + 1], zeile);
    else
      ++beitragszahl(u, element);
  }
}

enum Ziel { KNOTENWEGE, KNOTENWERTE, KNOTEN_AUS_ELEMENTEN, ELEMENTWERTE };

// All blocks of a load case that serve the purpose.
bool fall_lesen(Umwandlung& u, const std::vector<Block>& bloecke, const Fallzeichen& fall, Ziel ziel) {
  constexpr Blockart arten[] = {VERSCHIEBUNG, KNOTENSPANNUNG, ELEMENTSPANNUNG, ELEMENTSPANNUNG};
  werte_leeren(u);
  for (const Block& block : bloecke) {
    if (block.art != arten[ziel] || block.fall != fall) continue;
    eintraege_besuchen(u, block, [&](int nummer, std::vector<float>& werte) {
      if (block.art == ELEMENTSPANNUNG) {
        if (const int element = zuordnen(u, interne_elementnummer, nummer))
          element_eintragen(u, block, ziel != ELEMENTWERTE, element, werte);
        return;
      }
      const int knoten = zuordnen(u, interne_knotennummer, nummer);
      if (knoten == 0) return;
      werte.resize(6);
      std::fill_n(wertezeile(u, knoten), 6, 0.f);  // another block may have it as well: the last one counts
      if (ziel == KNOTENWEGE)
        std::ranges::copy(werte, wertezeile(u, knoten));
      else
        addieren(wertezeile(u, knoten), werte.data(), knotenklasse(u, knoten) == KLASSE_SCHALE ? werte.data() : nullptr);
      beitragszahl(u, knoten) = 1;
    });
  }
  if (std::ranges::all_of(u.beitraege, [](int anzahl) { return anzahl == 0; })) return false;
  werte_mitteln(u);
  if (ziel == KNOTEN_AUS_ELEMENTEN) knotenspannungen_zwischenknoten(u, KLASSE_SCHALE);
  return true;
}

void post_lesen(Umwandlung& u) {
  const std::vector<Block> bloecke = bloecke_auflisten(u);
  const bool an_knoten = std::ranges::find(bloecke, KNOTENSPANNUNG, &Block::art) != bloecke.end();
  const Blockart gelistet = an_knoten ? KNOTENSPANNUNG : ELEMENTSPANNUNG;
  std::vector<Block> faelle;  // the first one of each
  for (const Block& b : bloecke)
    if (std::ranges::find(faelle, b.fall, &Block::fall) == faelle.end() && (!u.nur_namen || b.art == gelistet))
      faelle.push_back(b);
  for (std::size_t i = 0; i < faelle.size(); ++i) {
    const int nummer = static_cast<int>(i) + 1;
    const std::string& name = faelle[i].name;
    u.zeit = faelle[i].zeit;
    const auto gelesen = [&](int bit, Ziel ziel) {
      return u.anforderung & bit && (u.nur_namen || fall_lesen(u, bloecke, faelle[i].fall, ziel));
    };
    if (gelesen(UM_VERSCHIEBUNGEN, KNOTENWEGE)) verschiebungen_ablegen(u, nummer, name);
    if (gelesen(UM_KNOTENSPANNUNGEN, an_knoten ? KNOTENWERTE : KNOTEN_AUS_ELEMENTEN)) knotenspannungen_ablegen(u, nummer, name);
    if (gelesen(UM_ELEMENTSPANNUNGEN, ELEMENTWERTE)) elementspannungen_ablegen(u, nummer, name);
  }
}

constexpr Fremdformat permas{
    .nummer = ERGEBNIS_POST, .wort = "Permas", .fortschritt = ZEILEN_MIT_NAME, .lesen = post_lesen, .abschnitte = true};

}  // namespace

int permas_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) {
  return ergebnisdatei_umwandeln(permas, anforderung, pfad);
}

int permas_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(permas, pfad); }

}  // namespace korvex
