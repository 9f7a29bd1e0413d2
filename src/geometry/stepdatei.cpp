/*
 * Reads a file of numbered records into memory and notes only where each record lies; its values
 * are taken apart when somebody asks for them, and anew each time. The text, the list of places
 * and the index by number are shared by the functions here, and stepdatei_lesen replaces all
 * three. What stepsatz_lesen returns holds its own copies and stays usable after
 * stepdatei_schliessen. Missing parts and fields lead to one shared empty value, so lookups can be
 * chained without checks.
 */
#include "geometry/stepdatei.h"

#include <algorithm>
#include <charconv>
#include <cctype>
#include <unordered_map>
#include <utility>

#include "model/text.h"
#include "platform/buchstaben.h"
#include "platform/datei.h"

namespace korvex {

namespace {

struct Stelle {
  int nummer;
  std::size_t anfang, ende;  // the text behind "=" up to the semicolon
};
std::string inhalt;
std::vector<Stelle> stellen;
std::unordered_map<int, std::size_t> verzeichnis;  // the last record of a number counts

const Stepwert leer;

// Behind the string or the comment that begins there; the same place when none does.
std::size_t ueberspringen(std::string_view text, std::size_t i) {
  // An unclosed string reaches to the end of the text. A doubled apostrophe looks like two strings
  // side by side, which comes to the same for whoever only skips.
  if (text[i] == '\'') return std::min(text.find('\'', i + 1), text.size() - 1) + 1;
  if (text.substr(i, 2) == "/*") return std::min(text.find("*/", i + 2), text.size() - 2) + 2;
  return i;
}

// Skips strings and comments, so the semicolon within 'a;b' ends no record. Returns the size of
// the text when the character isn't there.
std::size_t zeichen_suchen(std::string_view text, std::size_t i, char zeichen) {
  while (i < text.size() && text[i] != zeichen) {
    const std::size_t weiter = ueberspringen(text, i);
    i = weiter > i ? weiter : i + 1;
  }
  return std::min(i, text.size());
}

bool wortzeichen(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Takes letters of this many hexadecimal digits off the front of the text.
std::string hexbuchstaben(std::string_view& text, std::size_t stellen, int hoechstens) {
  std::string buchstaben;
  // With -1 the count moves away from zero and sets no limit: the letters end where a group isn't
  // all digits, as at the backslash of \X0\.
  for (unsigned zeichen; hoechstens-- && text.size() >= stellen; text.remove_prefix(stellen)) {
    const char* ende = text.data() + stellen;
    if (std::from_chars(text.data(), ende, zeichen, 16).ptr != ende) break;
    buchstaben += buchstabe_schreiben(zeichen);
  }
  return buchstaben;
}

// Letters that aren't ASCII stand behind a backslash. The ä is \X2\00E4\X0\, \X4\000000E4\X0\, \X\E4 or \S\d: 128 behind the d.
std::string entschluesselt(std::string_view text) {
  constexpr int alle = -1;
  std::string klartext;
  const auto nehmen = [&](std::string_view anfang) {
    const bool da = text.starts_with(anfang);
    if (da) text.remove_prefix(anfang.size());
    return da;
  };
  while (!text.empty()) {
    if (nehmen("\\X2\\")) {
      klartext += hexbuchstaben(text, 4, alle);
    } else if (nehmen("\\X4\\")) {
      klartext += hexbuchstaben(text, 8, alle);
    } else if (nehmen("\\X\\")) {
      klartext += hexbuchstaben(text, 2, 1);
    } else if (text.size() > 3 && nehmen("\\S\\")) {
      klartext += buchstabe_schreiben(static_cast<unsigned char>(text[0]) | 0x80);
      text.remove_prefix(1);
    } else if (!nehmen("\\X0\\")) {
      if (text.starts_with("\\\\")) text.remove_prefix(1);
      klartext += text[0];
      text.remove_prefix(1);
    }
  }
  return klartext;
}

// Takes one value after the other off the front of the text.
struct Zerleger {
  std::string_view rest;

  char naechstes() {
    while (!rest.empty()) {
      if (ist_leerzeichen(rest[0]))
        rest.remove_prefix(1);
      else if (rest.starts_with("/*"))
        rest.remove_prefix(ueberspringen(rest, 0));
      else
        return rest[0];
    }
    return 0;
  }
  std::string_view nehmen(auto gehoert_dazu) {
    std::size_t n = 0;
    while (n < rest.size() && gehoert_dazu(rest[n])) ++n;
    const std::string_view wort = rest.substr(0, n);
    rest.remove_prefix(n);
    return wort;
  }
  // A doubled apostrophe stands for one.
  std::string zeichenkette() {
    // 'it''s' takes two rounds: it, then an apostrophe, then s. Codes are resolved last, when the
    // string is whole.
    std::string text;
    while (true) {
      rest.remove_prefix(1);
      text += nehmen([](char c) { return c != '\''; });
      if (!rest.empty()) rest.remove_prefix(1);
      if (!rest.starts_with('\'')) return entschluesselt(text);
      text += '\'';
    }
  }
  // Begins at the opening parenthesis and takes the closing one, too. Commas are merely skipped; a
  // field left out with $ keeps its place, as wert makes an empty value of it.
  std::vector<Stepwert> liste(int tiefe) {
    // Lists within lists come back here through wert. Beyond this depth the rest of the record is
    // dropped, which ends the loops of the outer lists as well.
    constexpr int groesste_tiefe = 50;
    std::vector<Stepwert> werte;
    rest.remove_prefix(1);
    while (const char c = naechstes()) {
      if (c == ')') {
        rest.remove_prefix(1);
        break;
      }
      if (c == ',')
        rest.remove_prefix(1);
      else if (tiefe < groesste_tiefe)
        werte.push_back(wert(tiefe + 1));
      else
        rest = {};
    }
    return werte;
  }
  // The first character decides: #13 gives verweis 13, .T. the text T, .5 a number, and
  // PARAMETER_VALUE(0.5) a text with a list of one number. At least one character is taken while
  // there is any, or the loop in liste would not end.
  Stepwert wert(int tiefe) {
    Stepwert w;
    const char c = naechstes();
    if (c == '(') {
      w.liste = liste(tiefe);
    } else if (c == '\'') {
      w.text = zeichenkette();
    } else if (c == '#') {
      rest.remove_prefix(1);
      integerwert_lesen(nehmen(wortzeichen), &w.verweis);
    } else if (c == '.' && rest.size() > 1 && std::isalpha(static_cast<unsigned char>(rest[1]))) {
      rest.remove_prefix(1);
      w.text = nehmen(wortzeichen);
      if (rest.starts_with('.')) rest.remove_prefix(1);
    } else if (std::isalpha(static_cast<unsigned char>(c))) {
      w.text = nehmen(wortzeichen);
      if (naechstes() == '(') w.liste = liste(tiefe);
    } else {
      std::string_view zahl = nehmen([](char z) { return wortzeichen(z) || z == '.' || z == '+' || z == '-'; });
      if (zahl.empty()) rest.remove_prefix(std::min<std::size_t>(1, rest.size()));  // $ and *
      if (zahl.starts_with('+')) zahl.remove_prefix(1);
      if (!zahl.empty()) doublewert_lesen(zahl, &w.zahl);
    }
    return w;
  }
};

std::string_view text_von(const Stelle& s) { return std::string_view(inhalt).substr(s.anfang, s.ende - s.anfang); }

void satz_verzeichnen(std::size_t anfang, std::size_t ende) {
  // Cut off at the semicolon, so that an equals sign of a later record isn't found. A record
  // without the sign, or with no positive number before it, is left out.
  const std::size_t gleich = zeichen_suchen(std::string_view(inhalt).substr(0, ende), anfang, '=');
  int nummer = 0;
  if (gleich == ende || integerwert_lesen(gekuerzt(std::string_view(inhalt).substr(anfang + 1, gleich - anfang - 1)), &nummer) ||
      nummer <= 0)
    return;
  verzeichnis[nummer] = stellen.size();
  stellen.push_back({nummer, gleich + 1, ende});
}

}  // namespace

const Stepwert& Stepwert::operator[](std::size_t i) const { return i < liste.size() ? liste[i] : leer; }

bool Stepsatz::hat(std::string_view name) const {
  return std::ranges::any_of(teile, [=](const Stepwert& t) { return t.text == name; });
}
const Stepwert& Stepsatz::teil(std::string_view name) const {
  const auto ort = std::ranges::find(teile, name, &Stepwert::text);
  return ort == teile.end() ? leer : *ort;
}
const std::string& Stepsatz::art() const { return teile.size() == 1 ? teile[0].text : leer.text; }

int stepdatei_lesen(const std::string& pfad) {
  stepdatei_schliessen();
  if (!datei_einlesen(pfad, inhalt)) return 0;
  for (std::size_t i = 0; i < inhalt.size();) {
    if (const std::size_t weiter = ueberspringen(inhalt, i); weiter > i || ist_leerzeichen(inhalt[i])) {
      i = std::max(weiter, i + 1);
      continue;
    }
    const std::size_t ende = zeichen_suchen(inhalt, i, ';');
    // Statements without a number, such as those of the header, are passed over, and a last one
    // without a semicolon isn't kept.
    if (inhalt[i] == '#' && ende < inhalt.size()) satz_verzeichnen(i, ende);
    i = ende + 1;
  }
  return static_cast<int>(stellen.size());
}

void stepdatei_schliessen() {
  inhalt = {};
  stellen.clear();
  verzeichnis.clear();
}

std::vector<int> stepsaetze_suchen(std::string_view name) {
  std::vector<int> nummern;
  for (const Stelle& s : stellen) {
    const std::string_view text = text_von(s);
    // The quick search saves taking apart records that can't match, but it also finds the name
    // inside strings and longer names: the exact comparison follows.
    if (text.find(name) == std::string_view::npos) continue;
    Zerleger z = {text};
    const bool mehrteilig = z.naechstes() == '(';
    if (mehrteilig ? stepsatz_lesen(s.nummer).hat(name) : z.nehmen(wortzeichen) == name) nummern.push_back(s.nummer);
  }
  return nummern;
}

Stepsatz stepsatz_lesen(int nummer) {
  const auto ort = verzeichnis.find(nummer);
  if (ort == verzeichnis.end()) return {};
  Zerleger z = {text_von(stellen[ort->second])};
  // A record with several parts reads like a list of named values, any other as a single one.
  if (z.naechstes() == '(') return {nummer, z.liste(0)};
  return {nummer, {z.wert(0)}};
}

}  // namespace korvex
