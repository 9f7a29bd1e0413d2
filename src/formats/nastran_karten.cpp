#include "formats/nastran_karten.h"

#include <algorithm>

#include "formats/fremddatei.h"
#include "model/protokoll.h"
#include "model/speicher.h"
#include "model/text.h"
#include "platform/datei.h"

namespace korvex {

namespace {

constexpr std::size_t kartenspalten = 72, feldbreite = 8;
constexpr std::string_view namensschluessel[] = {"MAT1", "PSHELL", "PCOMP", "PSOLID", "PBAR", "PBEAM",
                                                 "PROD", "ELSET",  "NSET",  "RBE2",   "RBE3"};

std::vector<Karte> karten, steuerung;

// A line without the comment behind it. Leading blanks are columns of a fixed field.
std::string_view kartenzeile(int z) {
  std::string_view zeile = fremdzeile(z);
  zeile = zeile.substr(0, zeile.find('$'));
  while (!zeile.empty() && ist_leerzeichen(zeile.back())) zeile.remove_suffix(1);
  return zeile;
}

bool ist_frei(std::string_view zeile) { return zeile.find(',') != std::string_view::npos; }

// Takes the next field off the line: up to the comma, or so many columns, which a tab may cut short.
std::string_view feld_abtrennen(std::string_view& rest, bool frei, std::size_t breite) {
  std::size_t ende = frei ? rest.find(',') : rest.substr(0, breite).find('\t');
  const bool trenner = ende != std::string_view::npos;
  if (!trenner) ende = frei ? rest.size() : std::min(breite, rest.size());
  const std::string_view feld = gekuerzt(rest.substr(0, ende));
  rest.remove_prefix(ende + trenner);
  return feld;
}

std::string_view erstes_feld(std::string_view zeile) { return feld_abtrennen(zeile, ist_frei(zeile), feldbreite); }

// Behind its last data field a line with commas names the one that continues it:
//
//   SPC1,1,123456,1,2,3,4,5,6,+A
//   +A,7,8                            Or it goes on by itself, with a whole entry in one line:
//   SPC1,1,123456,1,2,3,4,5,6,7,8
//
// `naechste` is the first field of the next line: "+A".
bool geht_weiter(std::string_view rest, std::string_view naechste) {
  const std::string_view marke = feld_abtrennen(rest, true, 0);
  if (marke.starts_with('+') || marke.starts_with('*')) return false;
  if (rest.find_first_not_of(", \t") != std::string_view::npos) return true;
  float zahl;
  return naechste.size() < 2 && !marke.empty() && floatwert_lesen(marke, &zahl) == 0;
}

// Field 10 names the line that continues this one.
std::string_view fortsetzungsmarke(std::string_view zeile, std::string_view naechste) {
  const bool frei = ist_frei(zeile);
  if (!frei) return zeile.size() > kartenspalten ? gekuerzt(zeile.substr(kartenspalten, feldbreite)) : std::string_view();
  for (int i = 0; i < 9 && !zeile.empty(); ++i) feld_abtrennen(zeile, frei, 0);
  return geht_weiter(zeile, naechste) ? std::string_view() : feld_abtrennen(zeile, frei, 0);
}

struct Zeile {
  std::string_view text;
  bool frei;
};

// A superelement numbers its cards for itself: they are no part of the model.
enum Abschnitt { STEUERUNG, BULK, SUPERELEMENT, HINTER_BULK };

// Where the division of the files into cards stands.
struct Zerlegung {
  std::string deck;
  std::vector<std::string> offen = {};  // files being read: none includes itself
  Abschnitt abschnitt = STEUERUNG;
  std::vector<Karte>* liste = nullptr;  // whose last card may go on
  std::string_view vorige = {};
};

void zeilen_einordnen(Zerlegung& z, int von, int bis);

// INCLUDE 'netz.bdf'
void include_lesen(Zerlegung& z, std::string_view name, int zeile) {
  while (!name.empty() && (name.front() == '\'' || name.front() == '"' || ist_leerzeichen(name.front()))) name.remove_prefix(1);
  const std::string pfad = pfad_neben_datei(z.deck, name.substr(0, name.find_first_of("'\"")));
  const int erste = std::ranges::find(z.offen, pfad) == z.offen.end() ? fremddatei_anhaengen(pfad) : 0;
  if (!erste) return auslassung(AUSGELASSENE_DATEI, "INCLUDE " + pfad, zeile);
  z.offen.push_back(pfad);
  zeilen_einordnen(z, erste, fremdzeilen_anzahl());
  z.offen.pop_back();
}

// "SPC = 2" is a statement, "SPC,2,17,123" a card, even where no card should stand yet.
bool ist_anweisung(const Zerlegung& z, const Zeile& zeile) {
  return z.abschnitt == STEUERUNG && (!zeile.frei || zeile.text.find('=') < zeile.text.find(','));
}

// A line with a field 10 goes on only where a line begins with the same text.
bool setzt_fort(const Zerlegung& z, const Zeile& zeile) {
  if (!z.liste || (z.liste == &karten && z.abschnitt != BULK && !zeile.frei)) return false;
  const std::string_view feld = erstes_feld(zeile.text);
  if (z.liste == &steuerung) return z.vorige.ends_with(',') || (feld.empty() && zeile.frei);
  if (feld.empty() || feld.front() == '*') return true;
  if (feld.front() != '+') return false;
  // The first character of field 10 does not count: "CORD1" goes on in "+ORD1". Some programs leave the plus out of it.
  const std::string_view marke = fortsetzungsmarke(z.vorige, feld), rest_der_marke = marke.substr(marke.empty() ? 0 : 1);
  return feld.substr(1).starts_with(marke) || feld.substr(1).starts_with(rest_der_marke);
}

void karte_beginnen(Zerlegung& z, int nummer, const Zeile& zeile) {
  const bool anweisung = ist_anweisung(z, zeile);
  z.liste = anweisung ? &steuerung : z.abschnitt == BULK || zeile.frei ? &karten : nullptr;
  if (!z.liste) return;
  std::string_view rest = anweisung ? gekuerzt(zeile.text) : zeile.text;
  std::string_view name = anweisung ? rest.substr(0, rest.find_first_of(" =(")) : feld_abtrennen(rest, zeile.frei, feldbreite);
  while (name.ends_with('*') || name.ends_with('_') || name.ends_with(' ')) name.remove_suffix(1);  // also "CTETRA_*"
  z.liste->push_back({kartenname(name), nummer, 1});
}

bool beginnt_abschnitt(std::string_view text) { return gleiches_wort(text.substr(0, text.find_first_of(" \t")), "BEGIN"); }

// "BEGIN BULK" with any blanks between the words, or "BEGIN SUPER = 1", which may have BULK in it too.
void abschnitt_beginnen(Zerlegung& z, std::string_view text, int nummer) {
  constexpr std::string_view anfang = "BEGIN", bulk = "BULK";
  std::string_view rest = gekuerzt(text.substr(anfang.size()));
  if (beginnt_mit(rest, bulk)) rest = gekuerzt(rest.substr(bulk.size()));
  z.abschnitt = rest.empty() ? BULK : SUPERELEMENT;
  if (!rest.empty()) auslassung(AUSGELASSENES_ELEMENT, "BEGIN " + std::string(rest.substr(0, rest.find_first_of(" ="))), nummer);
}

// Lines that are no card themselves. They end the card before them.
bool abschnitt_beachten(Zerlegung& z, std::string_view zeile, int nummer) {
  constexpr std::string_view einschluss = "INCLUDE";
  const std::string_view text = gekuerzt(zeile);
  if (beginnt_mit(text, einschluss)) {
    z.liste = nullptr;
    include_lesen(z, text.substr(einschluss.size()), nummer);
  } else if (beginnt_abschnitt(text)) {
    abschnitt_beginnen(z, text, nummer);
  } else if (gleiches_wort(text, "CEND")) {
    z.abschnitt = STEUERUNG;
  } else if (beginnt_mit(text, "ENDDATA")) {
    z.abschnitt = HINTER_BULK;
  } else {
    return z.abschnitt == SUPERELEMENT;
  }
  z.liste = nullptr;
  return true;
}

// What a mesher writes is bulk data from its first line: nothing comes before it that would have to end.
bool nur_bulk() {
  return !ersten_suchen(fremdzeilen_anzahl(), [](int z) {
    const std::string_view text = gekuerzt(kartenzeile(z));
    return beginnt_abschnitt(text) || gleiches_wort(text, "CEND");
  });
}

void zeilen_einordnen(Zerlegung& z, int von, int bis) {
  for (int i = von; i <= bis; ++i) {
    const std::string_view text = kartenzeile(i);
    if (text.empty() || abschnitt_beachten(z, text, i)) continue;
    const Zeile zeile = {text, ist_frei(text)};
    if (setzt_fort(z, zeile))
      z.liste->back().zeilen = i - z.liste->back().zeile + 1;
    else
      karte_beginnen(z, i, zeile);
    z.vorige = text;
  }
}

// The key word that stands before the "=", if it is one that gives a name.
std::string_view schluessel_im_kommentar(std::string_view vor_gleich) {
  for (std::string_view s : namensschluessel)
    if (vor_gleich.size() > s.size() && gleiches_wort(vor_gleich.substr(vor_gleich.size() - s.size()), s)) return s;
  return {};
}

}  // namespace

bool nastrandaten_lesen(const std::string& pfad) {
  debug("  Beginn NASTRAN-Datei " + pfad + " einlesen");
  nastrandaten_loeschen();
  if (!fremddatei_lesen(pfad)) return false;
  karten.reserve(static_cast<std::size_t>(fremdzeilen_anzahl()));
  Zerlegung z{pfad, {pfad}, nur_bulk() ? BULK : STEUERUNG};
  zeilen_einordnen(z, 1, fremdzeilen_anzahl());
  debug("  Ende NASTRAN-Datei " + pfad + " einlesen");
  return true;
}

void nastrandaten_loeschen() {
  std::vector<Karte>().swap(karten);
  std::vector<Karte>().swap(steuerung);
  fremddatei_loeschen();
}

std::span<const Karte> nastrankarten() { return karten; }
std::span<const Karte> nastransteuerung() { return steuerung; }

void karte_lesen(const Karte& karte, Kartenfelder& felder) {
  felder.texte.assign(1, {});
  std::size_t platz = 1;
  const int ende = karte.zeile + karte.zeilen;
  for (int z = karte.zeile, naechste; z < ende; z = naechste) {
    for (naechste = z + 1; naechste < ende && kartenzeile(naechste).empty();) ++naechste;
    std::string_view rest = kartenzeile(z);
    const bool frei = ist_frei(rest);
    const std::string_view name = feld_abtrennen(rest, frei, feldbreite);
    const bool gross = name.starts_with('*') || name.ends_with('*');
    const std::size_t anzahl = gross ? 4 : 8, breite = gross ? 2 * feldbreite : feldbreite;
    felder.texte.resize(platz);
    for (std::size_t i = 0; i < anzahl && !rest.empty(); ++i) felder.texte.push_back(feld_abtrennen(rest, frei, breite));
    platz += anzahl;
    if (!frei || !geht_weiter(rest, naechste < ende ? erstes_feld(kartenzeile(naechste)) : std::string_view())) continue;
    while (!rest.empty()) {
      const std::string_view feld = feld_abtrennen(rest, frei, breite);
      float zahl;
      if (rest.empty() && feld.starts_with('+') && floatwert_lesen(feld, &zahl) != 0) break;  // names the next line
      felder.texte.push_back(feld);
    }
    while (platz < felder.ende()) platz += anzahl;
  }
}

void auslassung(Auslassungsart art, const Karte& karte, std::string_view was) {
  auslassung(art, kartentext(karte.name).append(" ").append(was), karte.zeile);
}

void anweisung_lesen(const Karte& anweisung, std::vector<std::string_view>& felder) {
  felder.clear();
  std::vector<std::string_view> teil;
  for (int z = anweisung.zeile; z < anweisung.zeile + anweisung.zeilen; ++z) {
    kommafelder_lesen(kartenzeile(z), teil);
    std::ranges::copy_if(teil, std::back_inserter(felder), [](std::string_view feld) { return !feld.empty(); });
  }
}

std::string_view anweisungswert(const Karte& anweisung) {
  const std::string_view text = gekuerzt(kartenzeile(anweisung.zeile));
  const std::size_t gleich = text.find('='), trenner = gleich == std::string_view::npos ? text.find_first_of(" \t") : gleich;
  return trenner == std::string_view::npos ? std::string_view() : gekuerzt(text.substr(trenner + 1));
}

std::string_view name_im_kommentar_suchen(const Karte& karte, std::initializer_list<std::string_view> schluessel) {
  for (int z = karte.zeile - 1; z > 0; --z) {
    const std::string_view zeile = gekuerzt(fremdzeile(z));
    if (!zeile.empty() && zeile.front() != '$') break;
    const std::size_t gleich = zeile.find('=');
    const std::string_view gefunden = schluessel_im_kommentar(zeile.substr(0, gleich));
    if (gleich == std::string_view::npos || gefunden.empty()) continue;
    const std::string_view name = gekuerzt(zeile.substr(gleich + 1));
    if (name.empty() || std::ranges::find(schluessel, gefunden) == schluessel.end()) break;
    return name;
  }
  return {};
}

std::string name_im_kommentar_lesen(const Karte& karte, std::initializer_list<std::string_view> schluessel,
                                    std::string_view standard, int nummer) {
  const std::string_view name = name_im_kommentar_suchen(karte, schluessel);
  return name.empty() ? std::string(standard) + std::to_string(nummer) : std::string(name);
}

int freiheitsgradmaske(std::string_view ziffern) {
  int maske = 0;
  for (char c : ziffern)
    if (c >= '1' && c <= '6') maske |= 1 << (c - '1');
  return maske;
}

std::vector<int> nummernliste(const Kartenfelder& felder, std::size_t ab, const Nummernkarte& karte, bool* vollstaendig) {
  std::vector<int> liste;
  int vorige = 0;
  for (std::size_t i = ab; i < felder.ende(); ++i) {
    const std::string_view feld = felder[i];
    if (feld.empty()) continue;
    if (feld.find('.') != std::string_view::npos) break;
    if (gleiches_wort(feld, "THRU")) {
      nummern_besuchen(karte, vorige + 1LL, fremdganzzahl(felder[++i]), 1, [&](int index) { liste.push_back(index); });
      continue;
    }
    vorige = fremdganzzahl(feld);
    if (const int index = karte[vorige])
      liste.push_back(index);
    else if (vollstaendig)
      *vollstaendig = false;
  }
  return liste;
}

}  // namespace korvex
