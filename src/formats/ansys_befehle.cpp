/*
 * Splits an archive into commands and hands them to the readers. One pass over the lines puts the
 * known commands into a list, each with the range of number lines that follow it; unknown ones
 * that change the model are reported. Readers then take a command apart at its commas, or walk
 * through its number lines with the column format that stands in front of them. lasten_besuchen
 * hides the difference between the two for loads. ansysdaten_lesen must have filled the list
 * before, and ansysdaten_loeschen ends its use.
 */
#include "formats/ansys_befehle.h"

#include <algorithm>
#include <ranges>

#include "formats/fremddatei.h"
#include "model/protokoll.h"
#include "model/text.h"

namespace korvex {

namespace {

// In file order, on which the search for the last TREF relies. A span from ansysbefehle is valid
// only until the list is filled anew or deleted.
std::vector<Ansysbefehl> befehle;

// clang-format off
struct Befehlswort {
  // Several words can share a kind. The first one of a kind is the name that auslassung reports,
  // so D has to stay before DBLOCK and KEYOPT before KEYOP.
  std::string_view wort;
  Befehlsart art;
} constexpr befehlswoerter[] = {
    {"N", A_N},             {"NBLOCK", A_NBLOCK},     {"EN", A_EN},           {"EMORE", A_EMORE},
    {"EBLOCK", A_EBLOCK},   {"TYPE", A_TYPE},         {"MAT", A_MAT},         {"REAL", A_REAL},
    {"SECNUM", A_SECNUM},   {"CM", A_CM},             {"ESEL", A_AUSWAHL},    {"ALLSEL", A_AUSWAHL},
    {"CMSEL", A_AUSWAHL},   {"ESLN", A_AUSWAHL},      {"ET", A_ET},           {"ETBLOCK", A_ETBLOCK},
    {"KEYOPT", A_KEYOPT},   {"KEYOP", A_KEYOPT},      {"KEYO", A_KEYOPT},     {"R", A_R},
    {"RLBLOCK", A_RLBLOCK}, {"SECTYPE", A_SECTYPE},   {"SECDATA", A_SECDATA}, {"SECBLOCK", A_SECBLOCK},
    {"MP", A_MP},           {"MPDATA", A_MPDATA},     {"EX", A_MATERIALWERT}, {"NUXY", A_MATERIALWERT},
    {"DENS", A_MATERIALWERT}, {"ALPX", A_MATERIALWERT}, {"CMBLOCK", A_CMBLOCK}, {"CERIG", A_CERIG},
    {"RBE3", A_RBE3},       {"*DIM", A_DIM},          {"CP", A_CP},           {"CE", A_CE},
    {"D", A_D},             {"F", A_F},             {"SFE", A_SFE},       {"BF", A_BF},
    {"DBLOCK", A_D},        {"FBLOCK", A_F},        {"SFEBLOCK", A_SFE},
    {"FDELE", A_FDELE},     {"LSWRITE", A_LSWRITE},   {"TREF", A_TREF},
};
// clang-format on

// What changes a model and is not read. All other commands control the other program.
// clang-format off
struct Auslassungswort {
  std::string_view wort;
  Auslassungsart art;
  // Field 0 is the command word itself. ENDRELEASE therefore has no effect as long as its fields
  // from 3 on are empty, zero, MID or CENT.
  std::size_t ab = 1;  // the first field that makes a difference
} constexpr auslassungswoerter[] = {
    {"E", AUSGELASSENES_ELEMENT},        {"EGEN", AUSGELASSENES_ELEMENT},   {"EINTF", AUSGELASSENES_ELEMENT},
    {"CEINTF", AUSGELASSENES_ELEMENT},   {"CPINTF", AUSGELASSENES_ELEMENT}, {"DJ", AUSGELASSENES_LAGER},
    {"DSYM", AUSGELASSENES_LAGER},       {"SF", AUSGELASSENE_LAST},         {"SFBEAM", AUSGELASSENE_LAST},
    {"BFE", AUSGELASSENE_LAST},          {"BFBLOCK", AUSGELASSENE_LAST},    {"BFEBLOCK", AUSGELASSENE_LAST},
    {"BFUNIF", AUSGELASSENE_LAST},       {"TUNIF", AUSGELASSENE_LAST},      {"ACEL", AUSGELASSENE_LAST},
    {"OMEGA", AUSGELASSENE_LAST},        {"CMOMEGA", AUSGELASSENE_LAST},    {"DOMEGA", AUSGELASSENE_LAST},
    {"IC", AUSGELASSENE_LAST},           {"INISTATE", AUSGELASSENE_LAST},   {"TB", AUSGELASSENE_ANGABE},
    {"LOCAL", AUSGELASSENE_ANGABE},      {"CS", AUSGELASSENE_ANGABE},       {"NROTAT", AUSGELASSENE_ANGABE},
    {"NGEN", AUSGELASSENE_ANGABE},       {"FILL", AUSGELASSENE_ANGABE},     {"SECOFFSET", ANDERE_STEIFIGKEIT},
    {"SECCONTROL", ANDERE_STEIFIGKEIT},  {"ENDRELEASE", ANDERE_STEIFIGKEIT, 3},
};
// clang-format on

bool beginnt_zahl(char c) { return (c >= '0' && c <= '9') || c == '-' || c == '+' || c == '.'; }

// "ACEL, 0.000, 0.000, 0.000" is no load, nor is "BFUNIF,TEMP,_TINY", and "SECOFFSET,MID" no offset.
bool hat_wirkung(const Auslassungswort& a, std::string_view text) {
  // A number counts unless it is 0. A word counts only for stiffness commands, so the TEMP of a
  // BFUNIF does not make it a load.
  const auto zaehlt = [&](std::string_view feld) {
    const bool wort = !feld.empty() && !beginnt_zahl(feld.front()) && !gleiches_wort(feld, "MID") && !gleiches_wort(feld, "CENT");
    return fremdzahl(feld) != 0 || (wort && a.art == ANDERE_STEIFIGKEIT);
  };
  std::vector<std::string_view> f;
  kommafelder_lesen(text, f);
  // Elements, supports and other model data have an effect whatever their fields hold; only loads
  // and stiffness commands are looked at field by field.
  return (a.art != ANDERE_STEIFIGKEIT && a.art != AUSGELASSENE_LAST) || std::ranges::any_of(f | std::views::drop(a.ab), zaehlt);
}

bool ist_blockwort(std::string_view wort) {
  constexpr std::string_view ende = "BLOCK";
  // The length is tested first, because a shorter word would make the start of substr wrap around.
  return wort.size() >= ende.size() && gleiches_wort(wort.substr(wort.size() - ende.size()), ende);
}

// A block that is in no table holds a part of the model: newer releases write more and more of it that way.
void ungelesenen_befehl_nennen(std::string_view wort, std::string_view text, int zeile) {
  const auto* a = std::ranges::find_if(auslassungswoerter, [=](const Auslassungswort& w) { return gleiches_wort(wort, w.wort); });
  if (a == std::end(auslassungswoerter)) {
    if (ist_blockwort(wort)) auslassung(AUSGELASSENE_ANGABE, wort, zeile);
  } else if (hat_wirkung(*a, text)) {
    auslassung(a->art, a->wort, zeile);
  }
}

void befehl_aufnehmen(std::string_view text, int zeile) {
  const std::string_view wort = gekuerzt(text.substr(0, text.find(',')));
  const auto* eintrag = std::ranges::find_if(befehlswoerter, [=](const Befehlswort& w) { return gleiches_wort(wort, w.wort); });
  // First and last line are the same for now; befehle_suchen moves the last one on when number
  // lines follow. In the test for array values a failed find gives npos, the largest value, so a
  // word without a parenthesis never passes.
  if (eintrag != std::end(befehlswoerter))
    befehle.push_back({eintrag->art, zeile, zeile, text});
  else if (wort.find('(') < wort.find('='))  // WEIGHTS(11)=1.0,2.0
    befehle.push_back({A_FELDWERTE, zeile, zeile, text});
  else
    ungelesenen_befehl_nennen(wort, text, zeile);
}

// TYPE, 1  $ MAT, 1  ! two commands and a comment
void befehlszeile_aufnehmen(std::string_view text, int zeile) {
  // The comment goes first, so that a $ inside it starts no command.
  text = text.substr(0, text.find('!'));
  // Each step also removes the $. "TYPE,1$MAT,1" has it at 6, so 7 characters go and "MAT,1"
  // stays; there ende is 5, and min limits the step to these 5 instead of 6.
  for (std::size_t ende; !text.empty(); text.remove_prefix(std::min(ende + 1, text.size()))) {
    ende = std::min(text.find('$'), text.size());
    befehl_aufnehmen(gekuerzt(text.substr(0, ende)), zeile);
  }
}

void befehle_suchen() {
  int offen = -1;  // the command whose numbers come now
  for (int z = 1; z <= fremdzeilen_anzahl(); ++z) {
    const std::string_view zeile = fremdzeile(z);
    const auto anfang = std::ranges::find_if_not(zeile, ist_leerzeichen);
    // These lines leave the open command open: numbers behind a comment still belong to the block
    // before it.
    if (anfang == zeile.end() || *anfang == '!' || *anfang == '/') continue;
    if (beginnt_zahl(*anfang) || *anfang == '(') {
      if (offen >= 0) befehle[offen].letzte = z;
      continue;
    }
    const std::size_t vorher = befehle.size();
    befehlszeile_aufnehmen(zeile, z);
    // Of several commands in a line the last one gets the numbers. If the line added none, -1
    // keeps the numbers of an unread block from going to the command before it.
    offen = befehle.size() > vorher ? static_cast<int>(befehle.size()) - 1 : -1;
  }
}

std::size_t zahl_abtrennen(std::string_view& text) {
  std::size_t laenge = 0;
  while (laenge < text.size() && text[laenge] >= '0' && text[laenge] <= '9') ++laenge;
  const int zahl = fremdganzzahl(text.substr(0, laenge));
  text.remove_prefix(laenge);
  return static_cast<std::size_t>(zahl);
}

// Leaves "e20.13" of "6e20.13", "2(pg16.9" and "1p6e20.13". The number before p moves the point only when something is written.
std::size_t spaltenanzahl_abtrennen(std::string_view& gruppe) {
  // "1p6e20.13": the 1 stands before p and is passed over, the 6 counts, and e ends the loop with
  // 6. "2(pg16.9": 2 counts, the parenthesis and p are removed, and g without a number of its own
  // leaves it at 2.
  for (std::size_t anzahl = 1;; gruppe.remove_prefix(1)) {
    const std::size_t zahl = zahl_abtrennen(gruppe);
    const bool punkt = beginnt_mit(gruppe, "P");
    if (!punkt) anzahl *= std::max<std::size_t>(zahl, 1);
    if (!punkt && !gruppe.starts_with('(')) return anzahl;
  }
}

}  // namespace

bool ansysdaten_lesen(const std::string& pfad) {
  debug("  Beginn Ansys-Datei " + pfad + " einlesen");
  // Also empties the list when the new file cannot be read, so that no commands of an earlier one
  // remain.
  ansysdaten_loeschen();
  if (!fremddatei_lesen(pfad)) return false;
  befehle_suchen();
  debug("  Ende Ansys-Datei " + pfad + " einlesen");
  return true;
}

void ansysdaten_loeschen() {
  // The swap gives the memory back, which clear would keep.
  std::vector<Ansysbefehl>().swap(befehle);
  fremddatei_loeschen();
}

std::span<const Ansysbefehl> ansysbefehle() { return befehle; }

void befehl_lesen(const Ansysbefehl& befehl, std::vector<std::string_view>& f) {
  kommafelder_lesen(befehl.text, f);
  // Short commands are filled up with empty fields, so that readers can use an index below
  // befehlsfelder without asking for the size. Longer ones keep all their fields.
  if (f.size() < befehlsfelder) f.resize(befehlsfelder);
}

bool ist_archivform(std::string_view feld) {
  constexpr std::string_view formen[] = {"R5.0", "R5.3", "UNBL"};
  return std::ranges::any_of(formen, [=](std::string_view form) { return gleiches_wort(feld, form); });
}

float ansysbezugstemperatur() {
  // Searched from the end, since a later TREF replaces an earlier one. Without one the temperature
  // is 0.
  const auto letzte = std::find_if(befehle.rbegin(), befehle.rend(), [](const Ansysbefehl& b) { return b.art == A_TREF; });
  if (letzte == befehle.rend()) return 0;
  std::vector<std::string_view> f;
  befehl_lesen(*letzte, f);
  return fremdzahl(f[1]);
}

void auslassung(Auslassungsart art, const Ansysbefehl& befehl, std::string_view was) {
  const auto* eintrag = std::ranges::find(befehlswoerter, befehl.art, &Befehlswort::art);
  auslassung(art, std::string(eintrag->wort).append(" ").append(was), befehl.zeile);
}

// "(3i9,6e21.13e3)" gives three integer columns that begin at 0, 9 and 18, and six real ones, 21
// wide, from 27 on. The digits behind the point are not needed for reading.
std::vector<Spalte> ansysblockformat_einlesen(std::string_view zeile) {
  // Limits the list whatever count the file gives; columns beyond it are dropped.
  constexpr std::size_t meiste_spalten = 64;
  std::vector<Spalte> spalten;
  std::vector<std::string_view> gruppen;
  kommafelder_lesen(zeile, gruppen);
  std::size_t anfang = 0;
  for (std::string_view gruppe : gruppen) {
    const std::size_t anzahl = spaltenanzahl_abtrennen(gruppe);
    // front needs a character, and a group that is empty or only a count has none left here.
    if (gruppe.empty()) continue;
    const bool reell = std::string_view("EeGgFf").find(gruppe.front()) != std::string_view::npos;
    gruppe.remove_prefix(1);
    const std::size_t breite = zahl_abtrennen(gruppe);
    for (std::size_t i = 0; i < anzahl && spalten.size() < meiste_spalten; ++i, anfang += breite)
      spalten.push_back({anfang, breite, reell});
  }
  return spalten;
}

// Stands on the line of the command, so the first zahlenzeile_lesen goes to the one behind it.
// Without number lines both ends are equal and it returns false at once.
Zahlenblock zahlenblock(const Ansysbefehl& befehl) { return {befehl.zeile, befehl.letzte, {}, {}}; }

bool zahlenzeile_lesen(Zahlenblock& block) {
  while (block.zeile < block.letzte) {
    block.text = fremdzeile(++block.zeile);
    const auto anfang = std::ranges::find_if_not(block.text, ist_leerzeichen);
    if (anfang == block.text.end()) continue;
    if (beginnt_zahl(*anfang)) return true;
    // The format is taken on the way to the first numbers and then holds for the whole block, as
    // it is read only while there are no columns.
    if (*anfang == '(' && block.spalten.empty()) block.spalten = ansysblockformat_einlesen(block.text);
  }
  return false;
}

std::string_view spaltentext(const Zahlenblock& block, std::size_t spalte) {
  // Columns count from 1. One that the format does not have gives an empty text, so a reader can
  // ask for columns that not every archive has.
  if (spalte < 1 || spalte > block.spalten.size()) return {};
  return spaltenfeld(block.text, block.spalten[spalte - 1].anfang, block.spalten[spalte - 1].breite);
}

int spaltenganzzahl(const Zahlenblock& block, std::size_t spalte) { return fremdganzzahl(spaltentext(block, spalte)); }
float spaltenzahl(const Zahlenblock& block, std::size_t spalte) { return fremdzahl(spaltentext(block, spalte)); }

// Calls tun once for a plain command, and once per number line for a block. Both times f is laid
// out like the fields of the plain command, so a reader of loads needs no second way for blocks.
// As tun gets no argument, it has to look into this same f.
void lasten_besuchen(const Ansysbefehl& befehl, std::vector<std::string_view>& f, const std::function<void()>& tun) {
  befehl_lesen(befehl, f);
  if (!ist_blockwort(f[0])) return tun();
  // Taken out before the loop, which overwrites f.
  const std::string_view groesse = f[2];  // SFEBLOCK,4,PRES
  Zahlenblock block = zahlenblock(befehl);
  // Ends at the end mark in column 1 or behind the last number line, whichever comes first.
  while (zahlenzeile_lesen(block) && spaltenganzzahl(block, 1) != blockende) {
    // The empty field takes the place of the command word, so column 1 becomes f[1].
    f.assign(1, {});
    for (std::size_t i = 1; i <= block.spalten.size(); ++i) f.push_back(spaltentext(block, i));
    f.resize(std::max(f.size(), befehlsfelder));
    // A line with 12, 3 and 0.5 under SFEBLOCK,4,PRES first gives {"", "12", "3", "0.5"}; now PRES
    // becomes f[3] and 0.5 moves on to f[4].
    if (befehl.art == A_SFE) f.insert(f.begin() + 3, groesse);  // behind element and face
    tun();
  }
}

}  // namespace korvex
