/*
 * Splits the lines of the loaded file into blocks and reads their headers, options and numbers. A
 * single pass matches header lines against tables: section borders switch bits on and off, known
 * headers open a block while their section is on, and unknown ones are reported as left out. A
 * block holds only line numbers, so the file has to stay loaded while blocks are in use. Its text
 * is fetched later through permassatz_lesen, which joins continued lines and drops comments; words
 * are then taken off the front one at a time.
 */
#include "formats/permas_bloecke.h"

#include <algorithm>

#include "formats/fremddatei.h"
#include "formats/lesemeldungen.h"
#include "model/text.h"

namespace korvex {

namespace {

// Single bits, since several sections can be open at once: STRUKTUR and SYSTEM together are 5, and
// closing the first leaves 4.
enum Abschnitt { STRUKTUR = 1, MATERIALDATEN = 2, SYSTEM = 4 };

struct Abschnittsgrenze {
  std::string_view text;
  Abschnitt abschnitt;
  bool beginn;
} constexpr abschnittsgrenzen[] = {
    {"$STRUCTURE", STRUKTUR, true},           {"$END STRUCTURE", STRUKTUR, false}, {"$ENTER MATERIAL", MATERIALDATEN, true},
    {"$EXIT MATERIAL", MATERIALDATEN, false}, {"$SYSTEM", SYSTEM, true},           {"$END SYSTEM", SYSTEM, false},
};

struct Blockkopf {
  std::string_view text;
  Permasblockart art;
  Abschnitt abschnitt;
} constexpr blockkoepfe[] = {
    {"$COOR", P_COOR, STRUKTUR},
    {"$ELEMENT", P_ELEMENT, STRUKTUR},
    {"$NSET", P_NSET, STRUKTUR},
    {"$ESET", P_ESET, STRUKTUR},
    {"$MATERIAL", P_MATERIAL, MATERIALDATEN},
    {"$ELASTIC", P_ELASTIC, MATERIALDATEN},
    {"$DENSITY", P_DENSITY, MATERIALDATEN},
    {"$THERMEXP", P_THERMEXP, MATERIALDATEN},
    {"$END MATERIAL", P_ENDE_MATERIAL, MATERIALDATEN},
    {"$GEODAT SHELL", P_GEODAT_SHELL, SYSTEM},
    {"$GEODAT SOLID", P_GEODAT_SOLID, SYSTEM},
    {"$ELPROP", P_ELPROP, SYSTEM},
};

// Headers that are not read; the first row that fits. What stands in none of them is told as well.
struct Auslassungskopf {
  std::string_view text;
  Auslassungsart art;
} constexpr auslassungskoepfe[] = {
    {"$SUPPRESS", AUSGELASSENES_LAGER},    {"$CONSTRAINTS", AUSGELASSENES_LAGER},
    {"$PREVAL", AUSGELASSENES_LAGER},      {"$CONLOAD", AUSGELASSENE_LAST},
    {"$DISLOAD", AUSGELASSENE_LAST},       {"$INERTIA", AUSGELASSENE_LAST},
    {"$TEMP", AUSGELASSENE_LAST},          {"$MPC", AUSGELASSENES_ELEMENT},
    {"$CONTACT", AUSGELASSENES_ELEMENT},   {"$ENTER", AUSGELASSENE_NEBENSACHE},
    {"$EXIT", AUSGELASSENE_NEBENSACHE},    {"$FIN", AUSGELASSENE_NEBENSACHE},
    {"$END", AUSGELASSENE_NEBENSACHE},     {"$INFO", AUSGELASSENE_NEBENSACHE},
    {"$TITLE", AUSGELASSENE_NEBENSACHE},   {"$SITUATION", AUSGELASSENE_NEBENSACHE},
    {"$LOADING", AUSGELASSENE_NEBENSACHE}, {"$RESULTS", AUSGELASSENE_NEBENSACHE},
    {"$DISP", AUSGELASSENE_NEBENSACHE},    {"$STRESS", AUSGELASSENE_NEBENSACHE},
};

std::string_view ohne_kommentar(int zeile) {
  const std::string_view text = fremdzeile(zeile);
  return gekuerzt(text.substr(0, text.find('!')));
}

// The first two words of a header; any blanks may stand between them.
std::string schluesselwoerter(std::string_view zeile) {
  // The first call shortens `zeile`, so the next one finds the second word. A lone "$COOR" becomes
  // "$COOR " with a blank, which still begins with the text in the table.
  const std::string_view erstes = wort_abtrennen(zeile);
  return std::string(erstes).append(" ").append(wort_abtrennen(zeile));
}

template <class Tabelle>
const auto* eintrag_suchen(const Tabelle& tabelle, const std::string& woerter) {
  // The first row that fits wins, so a longer text has to stand before a shorter one that begins
  // it.
  const auto* eintrag = std::ranges::find_if(tabelle, [&](const auto& e) { return beginnt_mit(woerter, e.text); });
  return eintrag == std::end(tabelle) ? nullptr : eintrag;
}

void ungelesenen_kopf_nennen(const std::string& woerter, int zeile) {
  const auto* kopf = eintrag_suchen(auslassungskoepfe, woerter);
  auslassung(kopf ? kopf->art : AUSGELASSENE_ANGABE, woerter.substr(0, woerter.find(' ')), zeile);
}

std::string_view letztes_wort(std::string_view text) {
  text = gekuerzt(text);
  // Counted from the front, this is the place behind the last blank: 5 in "Rand oben", which
  // leaves "oben". Without a blank it is 0, and the whole text is the word.
  const auto anfang = std::find_if(text.rbegin(), text.rend(), ist_leerzeichen);
  return text.substr(static_cast<std::size_t>(text.rend() - anfang));
}

// `werte` needs room for permas_zahlen values. Of 25 words 20 are read; the other 5 come back, so
// a caller can go on from there.
template <class Wert>
std::string_view zahlen_lesen(std::string_view text, int* anzahl, Wert* werte, Wert (*lesen)(std::string_view)) {
  *anzahl = 0;
  while (*anzahl < permas_zahlen) {
    const std::string_view wort = wort_abtrennen(text);
    if (wort.empty()) break;
    werte[(*anzahl)++] = lesen(wort);
  }
  return text;
}

}  // namespace

std::vector<Permasblock> permasbloecke_bestimmen() {
  std::vector<Permasblock> bloecke;
  int abschnitte = 0;
  bool offen = false;
  for (int z = 1; z <= fremdzeilen_anzahl(); ++z) {
    const std::string_view zeile = gekuerzt(fremdzeile(z));
    if (!zeile.starts_with('$')) continue;
    if (offen) bloecke.back().ende = z;
    const std::string woerter = schluesselwoerter(zeile);
    const auto* grenze = eintrag_suchen(abschnittsgrenzen, woerter);
    if (grenze) abschnitte = grenze->beginn ? abschnitte | grenze->abschnitt : abschnitte & ~grenze->abschnitt;
    const auto* kopf = eintrag_suchen(blockkoepfe, woerter);
    // A known header outside its section still ends the block before it, but opens none: its data
    // lines are passed over without a message.
    offen = kopf && (abschnitte & kopf->abschnitt);
    if (offen) bloecke.push_back({kopf->art, z, fremdzeilen_anzahl() + 1});
    if (!kopf && !grenze) ungelesenen_kopf_nennen(woerter, z);
  }
  return bloecke;
}

std::string permaskopf(const Permasblock& block) {
  std::string kopf;
  permassatz_lesen(block.kopf, kopf);
  return kopf;
}

std::string_view permas_option(std::string_view kopf, std::string_view name) {
  for (std::size_t gleich = kopf.find('='); gleich != std::string_view::npos;) {
    const std::size_t naechstes = kopf.find('=', gleich + 1);
    // The value reaches to the next "=", less the word before that, which names the next option:
    // "Rand oben DESCRIPTION" loses its last word. The result points into `kopf`, which has to
    // outlive it.
    std::string_view wert = gekuerzt(kopf.substr(gleich + 1, naechstes - gleich - 1));
    if (naechstes != std::string_view::npos) wert.remove_suffix(letztes_wort(wert).size());
    if (gleiches_wort(letztes_wort(kopf.substr(0, gleich)), name)) return gekuerzt(wert);
    gleich = naechstes;
  }
  return {};
}

int permassatz_lesen(int zeile, std::string& satz) {
  satz = ohne_kommentar(zeile);
  // Empty lines don't end a record, so a "&" behind one still continues it. A header does, as it
  // begins with "$": a record never runs past the end of its block.
  while (++zeile <= fremdzeilen_anzahl()) {
    const std::string_view naechste = ohne_kommentar(zeile);
    if (naechste.empty()) continue;
    if (naechste[0] != '&') break;
    satz.append(" ").append(naechste.substr(1));
  }
  return zeile;
}

std::string_view permas_integerzeile_einlesen(std::string_view text, int* anzahl, int* werte) {
  return zahlen_lesen(text, anzahl, werte, fremdganzzahl);
}

std::string_view permas_floatzeile_einlesen(std::string_view text, int* anzahl, float* werte) {
  return zahlen_lesen(text, anzahl, werte, fremdzahl);
}

// `text` keeps the blanks behind the word. An empty word means that nothing but blanks was left;
// zahlen_lesen stops there.
std::string_view wort_abtrennen(std::string_view& text) {
  const auto anfang = std::ranges::find_if_not(text, ist_leerzeichen);
  const auto ende = std::find_if(anfang, text.end(), ist_leerzeichen);
  const std::string_view wort(anfang, ende);
  text = {ende, text.end()};
  return wort;
}

}  // namespace korvex
