#include "formats/abaqus_token.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>

#include "formats/abaqus_fremdwoerter.h"
#include "formats/abaqus_meldungen.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

constexpr int dateigrenze = 10;  // a line code has one digit for the file

struct Deckdatei {
  std::string name, inhalt;
};

// Consecutive lines of one file that belong to the same block. Among them may stand comments and *INCLUDE lines.
struct Abschnitt {
  const char* anfang;
  const char* ende;
  int code;  // of the first line
};

struct Block {
  std::string_view keyword, zeile;
  int code;
  std::size_t abschnitt;  // the first one behind the keyword line
  int datenzeilen;
};

std::array<Deckdatei, dateigrenze> dateien;  // the names outlive the read: messages of the later checks may need them
int dateianzahl = 0;
std::vector<Abschnitt> abschnitte;
std::vector<Block> bloecke;

void deck_beginnen(std::string_view name) {
  abaqusdaten_loeschen();
  dateien[0].name = name;
  dateianzahl = 1;
}

// "*Node, nset=Top" -> "*NODE, NSET=Top"
void parameternamen_vergroessern(char* text, const char* ende) {
  bool name = true;
  for (; text < ende; ++text) {
    if (*text == '=') name = false;
    if (*text == ',') name = true;
    if (name) *text = grossbuchstabe(*text);
  }
}

// Appends the fields of a line. A comma at its end opens no field, one at its start continues the line before.
void felder_anhaengen(std::string_view zeile, std::vector<std::string_view>& felder) {
  const char* anfang = zeile.data();
  const char* ende = anfang + zeile.size();
  if (*anfang == ',') ++anfang;
  while (anfang < ende) {
    const char* komma = anfang;
    while (komma < ende && *komma != ',') ++komma;
    felder.push_back(gekuerzt({anfang, static_cast<std::size_t>(komma - anfang)}));
    anfang = komma + 1;
  }
}

// Where the division of a file into blocks stands.
struct Zerlegung {
  int datei;
  const char* schluss;                     // of the file's text
  bool offen = false;                      // the last section still grows
  bool im_keyword = false;                 // the last line taken was a keyword line: its continuation holds parameters
  std::vector<std::string> includes = {};  // to be read before the next line is taken
};

void datei_zerlegen(int datei);

void include_lesen(const std::string& pfad) {
  if (dateianzahl == dateigrenze) return abaqus_fehler(1, {}, pfad);
  const int datei = dateianzahl++;
  dateien[datei].name = pfad;
  if (!datei_einlesen(pfad, dateien[datei].inhalt)) return abaqus_fehler(1, {}, pfad);
  datei_zerlegen(datei);
}

// The files wait for the next line, so that a continuation line behind *INCLUDE still joins the line before it.
void includes_lesen(Zerlegung& z, const char* hier) {
  if (z.includes.empty()) return;
  if (z.offen) abschnitte.back().ende = hier;
  z.offen = false;
  for (const std::string& pfad : z.includes) include_lesen(pfad);
  z.includes.clear();
}

std::string_view ohne_anfuehrungszeichen(std::string_view text) {
  return text.size() > 1 && text.front() == '"' && text.back() == '"' ? text.substr(1, text.size() - 2) : text;
}

// The paths that an *INCLUDE line names, as FILE= or, in decks of other programs, as INPUT=. Include files include nothing
// themselves.
void includes_vormerken(Zerlegung& z, std::string_view zeile, int code) {
  std::vector<std::string_view> felder;
  felder_anhaengen(zeile, felder);
  std::erase_if(felder, [](std::string_view feld) { return !feld.starts_with("FILE") && !feld.starts_with("INPUT"); });
  if (felder.empty()) abaqus_fehler(1, {code}, zeile);
  for (const std::string_view feld : felder) {
    const std::string pfad = pfad_neben_datei(dateien[0].name, ohne_anfuehrungszeichen(parameterwert(feld)));
    if (z.datei == 0)
      z.includes.push_back(pfad);
    else
      abaqus_fehler(1, {}, pfad);
  }
}

// A keyword line begins a block, and behind it the section with its data; a data line lengthens the section.
void zeile_einordnen(Zerlegung& z, std::string_view zeile, const char* dahinter, int code) {
  includes_lesen(z, zeile.data());
  z.im_keyword = zeile.front() == '*';
  if (z.im_keyword) {
    if (z.offen) abschnitte.back().ende = zeile.data();
    bloecke.push_back({gekuerzt(zeile.substr(0, zeile.find(','))), zeile, code, abschnitte.size(), 0});
    abschnitte.push_back({dahinter, z.schluss, code + 10});
  } else {
    if (!z.offen) abschnitte.push_back({zeile.data(), z.schluss, code});
    if (!bloecke.empty()) ++bloecke.back().datenzeilen;
  }
  z.offen = true;
}

void datei_zerlegen(int datei) {
  std::string& inhalt = dateien[datei].inhalt;
  char* ort = inhalt.data();
  char* const schluss = ort + inhalt.size();
  if (inhalt.starts_with("\xEF\xBB\xBF")) ort += 3;

  Zerlegung z = {datei, schluss};
  for (int code = 10 + datei; ort < schluss; code += 10) {
    char* const anfang = ort;
    char* ende = static_cast<char*>(std::memchr(ort, '\n', static_cast<std::size_t>(schluss - ort)));
    if (!ende) ende = schluss;
    ort = std::min(ende + 1, schluss);
    const std::string_view zeile = gekuerzt({anfang, static_cast<std::size_t>(ende - anfang)});
    if (zeile.empty() || zeile.starts_with("**")) continue;

    const bool fortsetzung = zeile.front() == ',';
    if (zeile.front() == '*' || (fortsetzung && z.im_keyword)) parameternamen_vergroessern(anfang, ende);
    if (zeile.starts_with("*INCLUDE"))
      includes_vormerken(z, zeile, code);
    else if (!fortsetzung)
      zeile_einordnen(z, zeile, ort, code);
  }
  includes_lesen(z, schluss);
}

// Finds the next line that is no comment and no *INCLUDE.
void weiterruecken(Deckzeile& z) {
  for (;;) {
    while (z.rest.empty()) {
      if (z.abschnitt == z.letzter_abschnitt) {
        z.folgend = {};
        return;
      }
      const Abschnitt& a = abschnitte[z.abschnitt++];
      z.rest = {a.anfang, static_cast<std::size_t>(a.ende - a.anfang)};
      z.restcode = a.code;
    }
    const std::size_t laenge = std::min(z.rest.find('\n'), z.rest.size());
    z.folgend = gekuerzt(z.rest.substr(0, laenge));
    z.folgecode = z.restcode;
    z.restcode += 10;
    z.rest.remove_prefix(std::min(laenge + 1, z.rest.size()));
    if (!z.folgend.empty() && z.folgend.front() != '*') return;
  }
}

// Takes the line that was found and the lines that continue it.
void zeile_uebernehmen(Deckzeile& z) {
  z.code = z.folgecode;
  z.felder.clear();
  do {
    felder_anhaengen(z.folgend, z.felder);
    weiterruecken(z);
  } while (!z.folgend.empty() && z.folgend.front() == ',');
}

// A number fills its field. In "1. 0." a comma is missing, and the values behind it would move up.
bool zahl_gelesen(int fehler, const Deckstelle& stelle, std::string_view feld) {
  if (fehler == 0 && std::ranges::none_of(feld, ist_leerzeichen)) return true;
  abaqus_fehler(2, stelle, feld);
  return false;
}

}  // namespace

void abaqusdaten_lesen(const std::string& pfad) {
  debug("  Beginn ABAQUS-Eingabedatei " + pfad + " einlesen");
  deck_beginnen(pfad);
  if (datei_einlesen(pfad, dateien[0].inhalt))
    datei_zerlegen(0);
  else
    abaqus_fehler(1, {}, pfad);
  debug("  Ende ABAQUS-Eingabedatei " + pfad + " einlesen");
}

void abaqusdaten_loeschen() {
  std::vector<Block>().swap(bloecke);  // an assignment would keep the memory
  std::vector<Abschnitt>().swap(abschnitte);
  for (Deckdatei& datei : dateien) std::string().swap(datei.inhalt);
}

void abaqus_filzeile_lesen(int art, std::string_view text) {
  if (art == 0) deck_beginnen(text);
  if (art == 1) dateien[0].inhalt.append(text).append("\n");
  if (art == 2) datei_zerlegen(0);
}

const std::string& abaqusdateiname(int datei) { return dateien[datei].name; }

int abaqusblock_anzahl() { return static_cast<int>(bloecke.size()); }
std::string_view abaquskeyword(int block) { return bloecke[block - 1].keyword; }
void abaqusblock_erledigt(int block) { bloecke[block - 1].keyword = {}; }
int datenzeilen_anzahl(int block) { return bloecke[block - 1].datenzeilen; }

std::vector<int> abaqusbloecke(std::string_view keyword) {
  std::vector<int> gefunden;
  for (int block = 1; block <= abaqusblock_anzahl(); ++block)
    if (abaquskeyword(block) == keyword) gefunden.push_back(block);
  return gefunden;
}

Deckzeile keywordzeile(int block) {
  const Block& b = bloecke[block - 1];
  Deckzeile z;
  z.folgend = b.zeile;
  z.folgecode = b.code;
  z.abschnitt = b.abschnitt;
  z.letzter_abschnitt = block < abaqusblock_anzahl() ? bloecke[block].abschnitt : abschnitte.size();
  zeile_uebernehmen(z);
  z.definition = z.felder[0].substr(1);
  return z;
}

bool datenzeile_lesen(Deckzeile& zeile) {
  if (zeile.folgend.empty()) return false;
  zeile_uebernehmen(zeile);
  return true;
}

std::string_view parameterwert(std::string_view feld) {
  const std::size_t gleich = feld.find('=');
  return gleich == std::string_view::npos ? feld : gekuerzt(feld.substr(gleich + 1));
}

void parameter_einlesen(const Deckzeile& zeile, std::span<const std::string_view> namen, std::optional<std::string_view>* werte,
                        int doppelt, int unbekannt) {
  for (std::string_view feld : parameterfelder(zeile)) {
    const auto name = std::find_if(namen.begin(), namen.end(), [&](std::string_view n) { return feld.starts_with(n); });
    const std::size_t i = static_cast<std::size_t>(name - namen.begin());
    if (name == namen.end())
      abaqus_fehler(fremde_angabe_aendert_das_modell(zeile.felder[0], feld) ? 3 : unbekannt, zeile, feld);
    else if (werte[i])
      abaqus_fehler(doppelt, zeile, feld);
    else
      werte[i] = parameterwert(feld);
  }
}

bool deckzahl_lesen(const Deckstelle& stelle, std::string_view feld, float* wert) {
  return zahl_gelesen(floatwert_lesen(feld, wert), stelle, feld);
}

// By way of a double: as a float, numbers above 16777216 would lose their last digit.
bool deckganzzahl_lesen(const Deckstelle& stelle, std::string_view feld, int* wert) {
  double x;
  const int fehler = doublewert_lesen(feld, &x);
  constexpr double grenze = std::numeric_limits<int>::max();
  *wert = static_cast<int>(std::clamp(x, -grenze, grenze));
  return zahl_gelesen(fehler, stelle, feld);
}

bool decknummer_lesen(const Deckstelle& stelle, std::string_view feld, int* wert) {
  return zahl_gelesen(integerwert_lesen(feld, wert), stelle, feld);
}

bool dezimalkomma(const Deckzeile& zeile, std::size_t feld) {
  if (feld + 1 >= zeile.felder.size()) return false;
  const auto nur_ziffern = [](std::string_view text) {
    return !text.empty() && text.find_first_not_of("0123456789") == std::string_view::npos;
  };
  std::string_view davor = zeile.felder[feld];
  const std::string_view dahinter = zeile.felder[feld + 1];
  const bool ohne_leerzeichen = davor.data() + davor.size() + 1 == dahinter.data();
  if (davor.starts_with('-')) davor.remove_prefix(1);
  const std::size_t ziffern = std::min(dahinter.find_first_of("eE"), dahinter.size());  // "7,85e-9"
  const std::string_view nachkomma = dahinter.substr(0, ziffern);
  return ohne_leerzeichen && nur_ziffern(davor) && nur_ziffern(nachkomma) &&
         nachkomma.find_first_not_of('0') != std::string_view::npos;
}

}  // namespace korvex
