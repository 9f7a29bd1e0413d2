#include "formats/abaqus_sets.h"

#include <algorithm>
#include <string>

#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_token.h"

namespace korvex {

namespace {

// Messages, counted from the first code of the keyword. As a warning it says that a member comes twice.
enum Setmeldung { OHNE_NAMEN, MITGLIED_FEHLT, SCHRITT_FALSCH, MITGLIEDER_FEHLEN };

// The mark of a record tells that the set has it already.
bool aufnehmen(const Setkeyword& art, int index) {
  if (satz_markieren(art.mitglieder, index, 0)) return false;
  satz_markieren(art.mitglieder, index, 1);
  setmitglied_schreiben(art.sets, index);
  if (const int begleiter = art.begleiter ? art.begleiter(index) : 0) aufnehmen(art, begleiter);
  return true;
}

// The first one tells of all: where a mesher has groups of faces that nobody reads, a set has thousands.
struct Fehlende {
  int anzahl = 0;
  std::string erstes = {};
  Deckstelle stelle = {};

  void merken(const Deckzeile& zeile, std::string_view feld) {
    if (!anzahl++) erstes = feld, stelle = zeile;
  }
};

void liste_einlesen(const Setkeyword& art, const Deckzeile& zeile, Fehlende& fehlende) {
  for (std::string_view feld : zeile.felder) {
    int nummer;
    decknummer_lesen(zeile, feld, &nummer);
    const int index = art.nummern[nummer];
    if (!index)
      fehlende.merken(zeile, feld);
    else if (!aufnehmen(art, index))
      abaqus_fehler(-art.meldung, zeile, feld);
  }
}

// "10, 2, 4": 2, 6, 10. Numbers within the range that nothing has are left out.
void bereich_einlesen(const Setkeyword& art, const Deckzeile& zeile, Fehlende& fehlende) {
  int werte[3] = {0, 0, 1};
  bool gueltig = true;
  const std::size_t anzahl = std::clamp<std::size_t>(zeile.felder.size(), 2, 3);
  for (std::size_t i = 0; i < anzahl; ++i) {
    const std::string_view feld = i < zeile.felder.size() ? zeile.felder[i] : std::string_view();
    decknummer_lesen(zeile, feld, &werte[i]);
    const bool richtig = i < 2 ? art.nummern[werte[i]] != 0 : werte[i] > 0;
    if (!richtig && i < 2 && !fehlende.anzahl) fehlende.merken(zeile, feld);  // nobody knows how many were meant
    if (!richtig && i == 2) abaqus_fehler(art.meldung + SCHRITT_FALSCH, zeile, feld);
    gueltig = gueltig && richtig;
  }
  if (!gueltig) return;
  const auto [erstes, letztes] = std::minmax(werte[0], werte[1]);
  nummern_besuchen(art.nummern, erstes, letztes, werte[2], [&](int index) { aufnehmen(art, index); });
}

void set_einlesen(const Setkeyword& art, int block, void (*gelesen)(int set, std::string_view name)) {
  Deckzeile zeile = keywordzeile(block);
  const auto [name, bereich] = parameter_einlesen(zeile, {art.parameter, "GENERATE"});
  if (!name || name->empty()) return abaqus_fehler(art.meldung + OHNE_NAMEN, zeile);

  const int set = set_schreiben(art.sets, *name);
  Fehlende fehlende;
  while (datenzeile_lesen(zeile)) (bereich ? bereich_einlesen : liste_einlesen)(art, zeile, fehlende);
  if (fehlende.anzahl)
    abaqus_fehler(art.meldung + (fehlende.anzahl > 1 ? MITGLIEDER_FEHLEN : MITGLIED_FEHLT), fehlende.stelle, fehlende.erstes,
                  std::to_string(fehlende.anzahl));

  const int* mitglieder = setmitglieder(art.sets, set);
  for (int i = 1; i <= mitglieder[0]; ++i) satz_markieren(art.mitglieder, mitglieder[i], -1);
  if (gelesen) gelesen(set, *name);
}

}  // namespace

void abaqussets_einlesen(const Setkeyword& art, void (*gelesen)(int set, std::string_view name)) {
  for (int block : abaqusbloecke(art.keyword)) {
    set_einlesen(art, block, gelesen);
    abaqusblock_erledigt(block);
  }
}

}  // namespace korvex
