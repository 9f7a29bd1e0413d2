/*
 * Finds out which format a model or result file has, has it read, and fits the new records into
 * the model at hand. An import settles the format by extension and keywords, notes counts and
 * highest numbers, and only then runs the reader from the table; the later steps treat what lies
 * behind those counts as new. The functions further down decide whether a file kept beside the
 * source, ".kvx" for a model or ".bof" for results, can replace it. They compare change times and
 * a few words at its head, and return 0 when a test fails.
 */
#include "formats/modellimport.h"

#include <algorithm>
#include <array>
#include <climits>
#include <cmath>
#include <cstdio>
#include <span>
#include <vector>

#include "formats/abaqus.h"
#include "formats/ansys.h"
#include "formats/bof_datei.h"
#include "formats/fremddatei.h"
#include "formats/lesemeldungen.h"
#include "formats/marc.h"
#include "formats/nastran.h"
#include "formats/netzuebergaenge.h"
#include "formats/permas.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/fensternummern.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/modelldatei.h"
#include "model/namen.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/verweise.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// One line for each reader of a foreign format.
struct Leser {
  int format;
  int (*lesen)(const std::string& pfad);
};
// FORMAT_KORVEX has no line here: its reader replaces the model instead of appending to it, so
// modell_importieren calls it directly, without the later adjustments.
constexpr Leser leser[] = {
    {FORMAT_ABAQUS, eingabedatei_lesen}, {FORMAT_NASTRAN, nastrandaten_einlesen}, {FORMAT_ANSYS, ansysdaten_einlesen},
    {FORMAT_MARC, marcdaten_einlesen},   {FORMAT_PERMAS, permasdaten_einlesen},
};

struct Kennzeichen {
  std::string_view text;
  int format;
};
constexpr Kennzeichen modellendungen[] = {
    {"kvx", FORMAT_KORVEX}, {"KVX", FORMAT_KORVEX}, {"op2", FORMAT_NASTRAN}, {"fil", FORMAT_ABAQUS}};
// Lines that only one format has. Where there is none, the ending tells it, and at last a line that may be a comment.
constexpr Kennzeichen erste_zeilen[] = {{"*HEADING", FORMAT_ABAQUS},   {"*NODE", FORMAT_ABAQUS},
                                        {"*INCLUDE", FORMAT_ABAQUS},   {"BEGIN BULK", FORMAT_NASTRAN},
                                        {"CEND", FORMAT_NASTRAN},      {"/PREP7", FORMAT_ANSYS},
                                        {"NBLOCK,", FORMAT_ANSYS},     {"ET,", FORMAT_ANSYS},
                                        {"CONNECTIVITY", FORMAT_MARC}, {"$ENTER COMPONENT", FORMAT_PERMAS}};
constexpr Kennzeichen uebliche_endungen[] = {
    {"inp", FORMAT_ABAQUS}, {"bdf", FORMAT_NASTRAN}, {"nas", FORMAT_NASTRAN}, {"cdb", FORMAT_ANSYS}};
// In a NASTRAN deck a line that begins with $ is a comment, so "$STRUCTURE" in "teil.bdf" still
// gives NASTRAN; in "teil.dat", with no certain keyword, it gives PERMAS.
constexpr Kennzeichen vielleicht_kommentare[] = {{"$STRUCTURE", FORMAT_PERMAS}};
constexpr Kennzeichen ergebnisendungen[] = {{"fil", ERGEBNIS_FIL},   {"op2", ERGEBNIS_OP2}, {"rst", ERGEBNIS_RST},
                                            {"post", ERGEBNIS_POST}, {"srd", ERGEBNIS_SRD}, {"asc", ERGEBNIS_ASC},
                                            {"frd", ERGEBNIS_FRD},   {"bof", ERGEBNIS_BOF}, {"exp", ERGEBNIS_EXP},
                                            {"lst", ERGEBNIS_LST},   {"LST", ERGEBNIS_LST}};

std::string_view endung(std::string_view pfad) {
  const std::size_t punkt = endungspunkt(pfad);
  return punkt == std::string_view::npos ? std::string_view() : pfad.substr(punkt + 1);
}

std::string ohne_endung(const std::string& pfad) { return pfad.substr(0, endungspunkt(pfad)); }

template <std::size_t n>
int format_der_endung(std::string_view pfad, const Kennzeichen (&tabelle)[n]) {
  const auto* treffer = std::ranges::find(tabelle, endung(pfad), &Kennzeichen::text);
  return treffer == std::end(tabelle) ? 0 : treffer->format;
}

int format_der_zeile(std::string_view zeile, std::span<const Kennzeichen> tabelle) {
  const auto treffer = std::ranges::find_if(tabelle, [=](const Kennzeichen& k) { return beginnt_mit(zeile, k.text); });
  return treffer == tabelle.end() ? FORMAT_UNBEKANNT : treffer->format;
}

// "  BEGIN   BULK" reads "BEGIN BULK". Only the beginning of a line matters.
std::string mit_einfachen_leerzeichen(std::string_view zeile) {
  constexpr std::size_t laengstes_kennzeichen = 80;
  std::string text;
  for (const char c : gekuerzt(zeile).substr(0, laengstes_kennzeichen))
    if (!ist_leerzeichen(c) || (!text.empty() && text.back() != ' ')) text += ist_leerzeichen(c) ? ' ' : c;
  return text;
}

// Nodes and elements behind `vorher` take numbers above all old ones, unless each of theirs is above them already.
template <class Lesen, class Aendern>
void nummern_anheben(int groesste, int vorher, int anzahl, Lesen lesen, Aendern aendern) {
  bool belegt = false;
  for (int i = vorher + 1; i <= anzahl; ++i) belegt |= lesen(i) <= groesste;
  // Nothing old to clash with, no clash, or a sum beyond INT_MAX: the numbers stay as they were
  // read.
  if (groesste == 0 || !belegt || groesste > INT_MAX - anzahl) return;
  // The index itself is added, which keeps the new numbers distinct: with 100 as highest old
  // number and 50 old nodes, three new ones with 1, 2, 3 become 151, 152, 153.
  for (int i = vorher + 1; i <= anzahl; ++i) aendern(i, groesste + i);
}

// Two equal requests would write each of their blocks twice.
void doppelte_anforderungen_loeschen() {
  // The later one of an equal pair is marked, so of three equal requests the first stays. Deleting
  // waits until the loops, which run over the indices, are done.
  for (int i = 2; i <= berechnungen_anzahl(); ++i)
    for (int k = 1; k < i; ++k)
      if (std::ranges::equal(zaehlfeld(berechnungen_lesen(i)), zaehlfeld(berechnungen_lesen(k))))
        berechnungen_markieren(i, GEWAEHLT);
  markierte_berechnungen_loeschen();
}

// Colours run from 1 to 15 and round again, continuing from the coloured property before: behind
// an old one with 14 the new ones get 15, 1, 2. Properties without a colour use none up.
void neue_properties_faerben(int vorher) {
  int farbe = 0;
  for (int p = 1; p <= property_anzahl(); ++p) {
    if (!property_hat_farbe(p)) continue;
    if (p > vorher) propertyfarbe_schreiben(p, farbe % 15 + 1);
    farbe = propertyfarbe_lesen(p);
  }
}

// The first words of a binary file; what it does not have reads as 0.
std::array<int, parameteranzahl> erste_woerter(const std::string& pfad, std::size_t anzahl) {
  std::array<int, parameteranzahl> woerter{};
  if (std::FILE* datei = std::fopen(pfad.c_str(), "rbe")) {
    // A file that is too short counts like one that is missing: a half-filled header must not pass
    // for a real one. `anzahl` may not exceed parameteranzahl, the size of the array.
    if (std::fread(woerter.data(), 4, anzahl, datei) < anzahl) woerter = {};
    std::fclose(datei);
  }
  return woerter;
}

// When the cached result file was written; 0 when it can't be used at all.
long long ergebnisstand(const std::string& pfad, int format, bool nur_alter) {
  const auto kopf = erste_woerter(pfad, nur_alter ? 2 : 4);
  if (kopf[0] == 0 || kopf[1] < aktuelle_bof_version()) return 0;
  if (!nur_alter && kopf[3] != parameter_lesen(817)) return 0;
  if (format == ERGEBNIS_SRD && parameter_lesen(823) != 0) return 0;
  return datei_aenderungszeit(pfad);
}

// Bit 2 asks for node stresses, bit 4 for element stresses, and 6 needs both blocks in the file.
// Bit 1, the displacements, is not looked up, so a request for them alone gives true.
bool spannungen_vorhanden(const std::string& pfad, int gewuenscht) {
  std::vector<Bofblock> bloecke;
  bof_bloecke_lesen(pfad, bloecke);
  const auto fehlt = [&](int bit, int schluessel) {
    return (gewuenscht & bit) && std::ranges::find(bloecke, schluessel, &Bofblock::schluessel) == bloecke.end();
  };
  return !fehlt(2, EB_KNOTENSPANNUNG) && !fehlt(4, EB_ELEMENTSPANNUNG);
}

}  // namespace

std::string namensende(const std::string& pfad) { return pfad.substr(pfad.size() - std::min<std::size_t>(pfad.size(), 170)); }

int datenformat_bestimmen(const std::string& pfad) {
  if (const int format = format_der_endung(pfad, modellendungen)) return format;
  Zeilenleser datei;
  std::string_view zeile;
  if (!zeilen_oeffnen(datei, pfad)) return FORMAT_UNBEKANNT;
  int vielleicht = FORMAT_UNBEKANNT;
  while (zeile_lesen(datei, zeile)) {
    const std::string text = mit_einfachen_leerzeichen(zeile);
    if (const int format = format_der_zeile(text, erste_zeilen)) return format;
    // The search goes on after such a line, because a certain keyword further down outweighs it.
    if (!vielleicht) vielleicht = format_der_zeile(text, vielleicht_kommentare);
  }
  const int format = format_der_endung(pfad, uebliche_endungen);
  return format ? format : vielleicht;
}

int ergebnisformat_bestimmen(const std::string& pfad) { return format_der_endung(pfad, ergebnisendungen); }

int modell_importieren(const std::string& pfad) {
  const int format = datenformat_bestimmen(pfad);
  if (format == FORMAT_KORVEX) return korvexdaten_einlesen(pfad) ? format : FORMAT_UNBEKANNT;
  const auto* zeile = std::ranges::find(leser, format, &Leser::format);
  if (zeile == std::end(leser)) return FORMAT_UNBEKANNT;
  // Both lines must come before the reader: afterwards nothing tells old records from new ones,
  // and the highest numbers would include those just read.
  const Datenanzahlen vorher = datenanzahlen_bestimmen();
  const int knotennummer = maximale_knotennummer_bestimmen(), elementnummer = maximale_elementnummer_bestimmen();
  zeile->lesen(pfad);
  auslassungen_melden();
  einlesen_daten_anpassen(knotennummer, elementnummer, vorher);
  netzuebergaenge_binden();
  return format;
}

Datenanzahlen datenanzahlen_bestimmen() {
  // The values are assigned by position and are all int, so their order must follow the members of
  // Datenanzahlen; the compiler would not notice two that are swapped.
  return {koordinatensystem_anzahl(), knoten_anzahl(),     knotenset_anzahl(),
          element_anzahl(),           elementset_anzahl(), mpc_anzahl(),
          material_anzahl(),          property_anzahl(),   randbedingungen_anzahl()};
}

void einlesen_daten_anpassen(int groesste_knotennummer, int groesste_elementnummer, const Datenanzahlen& vorher) {
  if (randbedingungen_anzahl() > 0) Randbedingungen_schreiben(1);
  nummern_anheben(groesste_knotennummer, vorher.knoten, knoten_anzahl(), knotennummer_lesen, knotennummer_modifizieren);
  nummern_anheben(groesste_elementnummer, vorher.elemente, element_anzahl(), elementnummer_lesen, elementnummer_modifizieren);
  for (int e = vorher.elemente + 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) element_am_knoten(knoten[i]);
    elementshow_setzen(e, 1);
  }
  for (int m = vorher.mpcs + 1; m <= mpc_anzahl(); ++m) {
    const int* paare = mpcknoten_lesen(m);
    // Word 0 counts words, not nodes: each node is followed by its factor, so 4 means two nodes,
    // at 1 and 3.
    for (int i = 1; i <= paare[0]; i += 2) element_am_knoten(paare[i]);
    mpcshow_setzen(m, 1);
  }
  doppelte_anforderungen_loeschen();
  neue_properties_faerben(vorher.properties);
  gleiche_namen_aendern(MATERIALIEN, vorher.materialien);
  gleiche_namen_aendern(PROPERTIES, vorher.properties);
  gleiche_namen_aendern(KNOTENSETS, vorher.knotensets);
  gleiche_namen_aendern(ELEMENTSETS, vorher.elementsets);
  gleiche_namen_aendern(RANDBEDINGUNGEN, vorher.randbedingungen);
}

int dateiname_enthaelt_keinen_punkt(const std::string& pfad) { return endungspunkt(pfad) == std::string::npos; }

int verzeichnis_schreibgeschuetzt(const std::string& pfad) {
  constexpr int versuche = 100;  // a name that is taken is somebody's file
  for (int i = 0; i < versuche; ++i) {
    const std::string name = ohne_endung(pfad) + ".tvx" + (i ? std::to_string(i) : "");
    // The x makes fopen fail when the name exists, so no existing file is emptied, and only a
    // probe created here is deleted. In a protected folder all 100 attempts fail and the answer is
    // 1.
    if (std::FILE* datei = std::fopen(name.c_str(), "wxe")) {
      std::fclose(datei);
      datei_loeschen(name);
      return 0;
    }
  }
  return 1;
}

int dateidatum_lesen(const std::string& pfad) { return static_cast<int>(datei_aenderungszeit(pfad)); }

std::string korvexdateiname_mit_ergebnisdatei_erzeugen(int format, const std::string& quelle) {
  if (format != ERGEBNIS_EXP) return ohne_endung(quelle) + ".bof";
  const int fenster = aktives_fenster_lesen();
  // Adding 1000 and dropping the first digit pads to three places: window 10 gives "1010" and so
  // "010". Outside 1 to 10 the name carries no number.
  const bool mit_nummer = fenster >= 1 && fenster <= 10;
  return ohne_endung(quelle) + "_exp" + (mit_nummer ? std::to_string(1000 + fenster).substr(1) : "") + ".bof";
}

int korvexdatei_format_einlesen(int modus, const std::string& quelle) {
  // Scripts that start an import see on the terminal which of the three steps has begun.
  std::printf(" ############# FLAG: %i\n", modus);
  const std::string ablage = ohne_endung(quelle) + ".kvx";
  // The source is already the own file: there is nothing to keep beside it, and mode 2 must not
  // write over it.
  if (ablage == quelle) return 0;
  if (modus == 2) {
    aktuelle_version_speichern();
    korvexdaten_schreiben(ablage);
    return 0;
  }
  // Mode 1 asks for no stamp. Another mode must equal word 818 of the kept file: with mode 5 and a
  // stamp of 3 `stand` becomes 0, and the next test sends the caller to the source.
  const int stempel = modus == 1 ? 1 : erste_woerter(ablage, 819)[818];  // the displacement scaling it was made with
  const long long stand = modus == stempel ? datei_aenderungszeit(ablage) : 0;
  // Equal times count as outdated, since the source may have changed again within the same tick.
  if (datei_aenderungszeit(quelle) >= stand || veraltete_korvexdateiversion(ablage)) return 0;
  debug("****** Beginn Einlesen der Geometriedatei " + namensende(ablage));
  if (!korvexdaten_einlesen(ablage)) return 0;
  debug("****** Ende Einlesen der Geometriedatei " + namensende(ablage));
  return 1;
}

int korvexergebnis_format_einlesen(int format, int gewuenscht, std::string& pfad) {
  const bool nur_alter = format < 0;
  format = std::abs(format);
  const std::string ablage = korvexdateiname_mit_ergebnisdatei_erzeugen(format, pfad);
  if (ablage == pfad || datei_aenderungszeit(pfad) >= ergebnisstand(ablage, format, nur_alter)) return 0;
  const bool mit_bloecken = (format >= ERGEBNIS_FIL && format <= ERGEBNIS_RST) || format == ERGEBNIS_SRD;
  if (mit_bloecken && !spannungen_vorhanden(ablage, gewuenscht)) return 0;
  // Changed only after the tests have passed; each return of 0 above leaves the caller's path as
  // it was.
  pfad = ablage;
  debug("****** Ergebnisdatei wird nicht neu eingelesen, sondern " + namensende(ablage) + " verwendet");
  return 1;
}

std::string lastfallname_lesen(int ergebniskey, int lastfall) {
  int gezaehlt = 0, letzter_fall = 0;
  for (int i = 1; i < ergebnis_anzahl(); ++i) {
    const int* block = ergebnis_lesen(i);
    if (block[2] != ergebniskey) continue;
    // A load case may have several blocks, so it is counted when its number changes among the
    // blocks with this key: 4, 4, 7, 7 make two cases. Blocks of one case must therefore follow
    // one another.
    if (block[3] != letzter_fall) ++gezaehlt;
    letzter_fall = block[3];
    const int* titel = block + 6;
    // The title is a counted field; its length plus one leads to the next field, so a title of 3
    // words is skipped by 4.
    if (gezaehlt == lastfall) return std::string(gekuerzt(satzname(titel + titel[0] + 1)));
  }
  return {};
}

}  // namespace korvex
