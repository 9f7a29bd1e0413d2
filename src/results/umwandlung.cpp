/*
 * Turns a result file of another program into one of this program's own, load case by load case.
 * The two entry points, ergebnisdatei_umwandeln and lastfallnamen_auflisten, set up one Umwandlung
 * and hand it to the reader of the format. The reader fills u.werte and, if it counts,
 * u.beitraege, and calls the ..._ablegen functions, which write blocks or, for names alone, lines
 * of a list. Rows count from 1 and serve nodes first, then elements once the node values have been
 * projected, so node stresses must be filed before element stresses and the rows emptied before
 * the next case. At the end uebernehmen keeps or drops the new file.
 */
#include "results/umwandlung.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <limits>

#include "elements/formfunktionen.h"
#include "formats/bof_datei.h"
#include "formats/lastfaelle.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "platform/datei.h"
#include "results/abschnitte.h"
#include "results/fremdergebnisse.h"

namespace korvex {

namespace {

// Messages of the latest run, emptied at the start of the next. These are only views, so a text
// put in here must outlive the run, as literals do. Text composed on the way, such as u.schaden,
// goes to the log alone.
std::vector<std::string_view> meldungen;

// The log also hears what exactly is wrong, and with which file.
void melden(std::string_view text, const std::string& pfad, const std::string& genauer = {}) {
  meldungen.push_back(text);
  debug("  " + std::string(text) + pfad + (genauer.empty() ? "" : ", " + genauer));
}

// Beside the foreign file. What this program has computed there, or is about to, stays: the new file has another name then.
std::string zielname(int format, const std::string& pfad) {
  const std::string ziel = korvexdateiname_mit_ergebnisdatei_erzeugen(format, pfad);
  std::vector<Bofblock> bloecke;
  bof_bloecke_lesen(ziel, bloecke);
  // Blocks of these names mark results of a computation, which a conversion must not overwrite.
  const bool gerechnet = std::ranges::any_of(
      bloecke, [](const Bofblock& b) { return b.name.starts_with("Zeitpunkt_") || b.titel.starts_with("Spannungstensor"); });
  const bool eines_laufs = gerechnet || datei_wird_geschrieben(ziel) || datei_vorhanden(alte_ergebnisse(ziel));
  const std::size_t punkt = endungspunkt(pfad);
  // For teil.srd the other name is teil_srd.bof, so that the old extension keeps it apart from the
  // usual one.
  return eines_laufs ? pfad.substr(0, punkt) + "_" + pfad.substr(punkt + 1) + ".bof" : ziel;
}

// Must run before the reader: it sizes the rows and builds the number maps, which the entry points
// delete again after reading.
void groessen_anlegen(Umwandlung& u) {
  const std::size_t anzahl = static_cast<std::size_t>(std::max(knoten_anzahl(), element_anzahl()));
  // The same rows hold nodes first and elements later, so the larger count decides. The counts and
  // classes have one entry more because they are indexed from 1, while row i of the values starts
  // at 6 * (i - 1).
  u.werte.resize(6 * anzahl);
  u.beitraege.resize(anzahl + 1);
  u.klassen.assign(anzahl + 1, KLASSE_OHNE);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) {
      char& klasse = u.klassen[knoten[i]];
      // The greater class wins whatever the order of the elements, so a node shared by a shell and
      // a solid counts as solid.
      klasse = std::max(klasse, static_cast<char>(elementklasse(e)));
    }
  }
  if (u.format->abschnitte && u.anforderung & UM_SPANNUNGEN && !u.nur_namen) abschnittszeilen_anlegen(u);
  knotennummern_anlegen();
  elementnummern_anlegen();
}

// Decides both the name and the time of a block, so the two agree. A missing or infinite time
// falls back to the name and number of the load case.
bool mit_zeit(const Umwandlung& u) { return u.zeit && std::isfinite(*u.zeit) && !viewer4tolvare(); }  // the partner counts

// The time where the format tells it, in the same digits for all of them: "0.01". Else what the format calls the case.
std::string fallname(const Umwandlung& u, std::string_view name) {
  return mit_zeit(u) ? zeitziffern(*u.zeit) : std::string(name);
}

void fortschritt_melden(const Umwandlung& u, std::string_view was, int lastfall, std::string_view name) {
  if (u.format->fortschritt == OHNE_ZEILEN) return;
  const std::string fall =
      u.format->fortschritt == ZEILEN_MIT_NAME ? formatiert("%i (%s)", lastfall, fallname(u, name)) : std::to_string(lastfall);
  debug(formatiert("  %s des Lastfalls %s eingelesen und in %s geschrieben", was, fall, namensende(u.ziel)));
}

// What the reader has found decides whether the new file takes the place of the old one.
bool uebernehmen(Umwandlung& u) {
  // The order of the conditions matters: the new file is only closed as a result file if it has
  // blocks and no write has failed, and it only takes its place after that.
  const bool vollstaendig =
      u.bloecke > 0 && u.schreibbar && (u.format->bleibt_offen || ergebnisdatei_schliessen(u.ausgabe.neu) == 1);
  if (vollstaendig && datei_schliessen(u.ausgabe)) {
    // The note comes before the damage, because umwandlungsmeldung returns the last message and
    // the damage weighs more.
    if (!u.hinweis.empty()) melden(u.hinweis, u.quelle);
    if (!u.schaden.empty()) melden("die Ergebnisdatei ist nicht ganz lesbar, gezeigt wird der Rest: ", u.quelle, u.schaden);
    return true;
  }
  // A failed write goes first, since the source is not to blame then. Otherwise the most specific
  // reason wins: the reader's own refusal, damage, numbers of which none is in the model, and last
  // an empty file.
  if (!u.schreibbar || u.bloecke > 0)
    melden("die Ergebnisse koennen nicht geschrieben werden: ", u.ziel);
  else
    melden(!u.absage.empty()         ? u.absage
           : !u.schaden.empty()      ? "die Ergebnisdatei ist nicht lesbar: "
           : u.fremd && !u.getroffen ? "die Ergebnisse gehoeren nicht zu diesem Modell: "
                                     : "die Datei enthaelt keine Ergebnisse: ",
           u.quelle, u.schaden);
  return false;
}

// All zeros mean that the reader does not count, as when it writes its values straight into the
// rows. They do not mean that the rows are empty.
bool gezaehlt(const Umwandlung& u) {
  return std::ranges::any_of(u.beitraege, [](int anzahl) { return anzahl > 0; });
}

// The partner wants a row for each node.
std::span<const int> gezaehlte_beitraege(const Umwandlung& u) {
  return gezaehlt(u) && !viewer4tolvare() ? std::span<const int>(u.beitraege) : std::span<const int>();
}

bool schreiber_aufrufen(Umwandlung& u, int schluessel, int lastfall, std::string_view name) {
  const float zeit = mit_zeit(u) ? *u.zeit : static_cast<float>(lastfall);
  // One failed block leaves this false for good, even if later ones succeed, and uebernehmen then
  // rejects the whole file.
  u.schreibbar &= fremdblock_schreiben(schluessel, lastfall, u.werte.data(), u.ausgabe.neu, fallname(u, name), zeit,
                                       gezaehlte_beitraege(u), u.schritt) != 0;
  ++u.bloecke;
  return u.schreibbar;
}

// The lower faces with everything that has only one row, and the upper faces of the shells.
void spannungsbloecke_schreiben(Umwandlung& u, int modus, int schluessel, int lastfall, std::string_view name) {
  // Both blocks come from the same rows: for a shell the first three values belong to the lower
  // face, the next three to the upper. The marks choose the rows, and the negative key stands for
  // the upper faces.
  const Speicherpaar& paar = speicher[modus == 1 ? KNOTEN : ELEMENTE];
  int schalen;
  schalen_und_volumen_markieren(modus, &schalen);
  schreiber_aufrufen(u, schluessel, lastfall, name);
  // Solids have no second face, so their marks go before the second block. Without shells there is
  // no second block.
  for (int i = 1; i <= satz_anzahl(paar) && schalen > 0; ++i)
    if (satz_markieren(paar, i, 0) == KLASSE_SOLID) satz_markieren(paar, i, -1);
  if (schalen > 0) schreiber_aufrufen(u, -schluessel, lastfall, name);
  // The marks are shared with the rest of the program and must not stay behind.
  marken_loeschen(paar);
}

// The mean of what an element has at some of its nodes. Those of another class hold other values.
struct Elementmittel {
  std::array<float, 6> werte = {};
  int knoten = 0, beitraege = std::numeric_limits<int>::max();  // the fewest of any node
};
// Divides by the nodes that had a row, not by all that were asked for: with values 10 and 30 and a
// third node of another class the mean is 20. If no node has a row, knoten is 0 and beitraege
// stays at its huge start value, so callers check knoten first.
Elementmittel elementmittel_bestimmen(Umwandlung& u, int element, std::span<const int> knoten) {
  Elementmittel m;
  for (const int k : knoten) {
    float werte[6];
    const int zeile = abschnittswerte_lesen(u, element, k, werte);
    if (!zeile) continue;
    for (std::size_t j = 0; j < 6; ++j) m.werte[j] += werte[j];
    m.beitraege = std::min(m.beitraege, beitragszahl(u, zeile));
    ++m.knoten;
  }
  for (float& w : m.werte)
    if (m.knoten > 0) w /= static_cast<float>(m.knoten);
  return m;
}

}  // namespace

// Returns whether the new file is in place. Only then does pfad change to its name; after a
// failure it still names the foreign file.
int ergebnisdatei_umwandeln(const Fremdformat& format, int anforderung, std::string& pfad) {
  const std::string zweck = std::string(format.wort) + std::string(format.datei) + " in Korvexergebnisdatei umwandeln";
  debug("Beginn " + zweck);
  meldungen.clear();
  bool geschrieben = false;
  Umwandlung u{.format = &format, .quelle = pfad, .anforderung = anforderung, .nur_namen = false};
  const bool genannt = viewer4tolvare() && format.partnerziel && *korvex_kommentar();  // by the partner
  u.ziel = genannt ? korvex_kommentar() : zielname(format.nummer, pfad);
  if (!daten_oeffnen(u.datei, pfad)) {
    melden("die Datei kann nicht gelesen werden: ", pfad);
  } else if (!datei_oeffnen(u.ausgabe, u.ziel) || !ergebnisdatei_initialisieren(1, u.ausgabe.neu, u.ziel)) {
    melden("die Ergebnisse koennen nicht geschrieben werden: ", u.ziel);
  } else {
    groessen_anlegen(u);
    format.lesen(u);
    nummernkarten_loeschen();
    geschrieben = uebernehmen(u);
    if (geschrieben) pfad = u.ziel;
  }
  debug("Ende " + zweck);
  return geschrieben;
}

// Runs the same reader without opening an output file. Asking for node stresses alone makes the
// functions for displacements and element stresses return before they write. The result only says
// whether the source could be opened, not whether it has load cases.
int lastfallnamen_auflisten(const Fremdformat& format, std::string& pfad) {
  const std::string zweck = std::string(format.wort) + "lastfallanzahl und -name bestimmen";
  debug("Beginn " + zweck);
  meldungen.clear();
  Umwandlung u{.format = &format, .quelle = pfad, .anforderung = UM_KNOTENSPANNUNGEN, .nur_namen = true};
  const bool offen = daten_oeffnen(u.datei, pfad);
  if (offen) {
    groessen_anlegen(u);
    format.lesen(u);
    nummernkarten_loeschen();
    pfad = zielname(format.nummer, pfad);
  }
  debug("Ende " + zweck);
  return offen;
}

std::span<const std::string_view> umwandlungsmeldungen() { return meldungen; }
std::string_view umwandlungsmeldung() { return meldungen.empty() ? std::string_view() : meldungen.back(); }

// Index 0 means that the model lacks the number. Both flags are gathered over the whole file:
// foreign numbers beside matching ones are accepted, and only a file without any match is said to
// belong to another model.
int zuordnen(Umwandlung& u, const Nummernkarte& karte, int nummer) {
  const int index = karte[nummer];
  u.getroffen |= index > 0;
  u.fremd |= index == 0 && nummer > 0;
  return index;
}

// Needed between load cases, or knotenwerte_addieren would add the next case to the last one.
void werte_leeren(Umwandlung& u) {
  std::ranges::fill(u.werte, 0.f);
  std::ranges::fill(u.beitraege, 0);
  u.nach_abschnitten = false;
}

// Adds a mean over `anzahl` contributions with that weight: 10 from two and 40 from one give the
// sum 60 and the count 3, from which werte_mitteln makes 20. Values without a row are dropped.
void knotenwerte_addieren(Umwandlung& u, int element, int knoten, std::array<float, 6> werte, int anzahl) {
  const int zeile = abschnittszeile(u, element, knoten, werte.data());
  if (!zeile) return;
  for (std::size_t i = 0; i < 6; ++i) wertezeile(u, zeile)[i] += static_cast<float>(anzahl) * werte[i];
  beitragszahl(u, zeile) += anzahl;
}

// Call it once for each load case, after the last addition: the counts stay, so a second call
// would divide again. Rows with a count of 0 or 1 need no division.
void werte_mitteln(Umwandlung& u) {
  for (int i = 1; i < static_cast<int>(u.beitraege.size()); ++i)
    if (const int anzahl = beitragszahl(u, i); anzahl > 1)
      for (int j = 0; j < 6; ++j) wertezeile(u, i)[j] /= static_cast<float>(anzahl);
}

void verschiebungen_ablegen(Umwandlung& u, int lastfall, std::string_view name) {
  if (!(u.anforderung & UM_VERSCHIEBUNGEN) || !schreiber_aufrufen(u, EB_VERSCHIEBUNG, lastfall, name)) return;
  fortschritt_melden(u, "Verschiebungen", lastfall, name);
}

void knotenspannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name) {
  // Comes before the check of the request, because no output file is open in this mode.
  if (u.nur_namen) return kwview_lastfallname_schreiben(lastfall, name);
  if (!(u.anforderung & UM_KNOTENSPANNUNGEN)) return;
  groesste_abschnitte_waehlen(u);
  spannungsbloecke_schreiben(u, 1, EB_KNOTENSPANNUNG, lastfall, name);
  fortschritt_melden(u, "Knotenspannungen", lastfall, name);
}

void elementspannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name) {
  if (!(u.anforderung & UM_ELEMENTSPANNUNGEN)) return;
  spannungsbloecke_schreiben(u, 2, EB_ELEMENTSPANNUNG, lastfall, name);
  fortschritt_melden(u, "Elementspannungen", lastfall, name);
}

// The order is fixed: the second call replaces the node values in u.werte by element values.
void spannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name) {
  knotenspannungen_ablegen(u, lastfall, name);
  elemente_aus_knoten_ablegen(u, lastfall, name);
}

void elemente_aus_knoten_ablegen(Umwandlung& u, int lastfall, std::string_view name) {
  if (!(u.anforderung & UM_ELEMENTSPANNUNGEN)) return;
  const bool knoten_gezaehlt = gezaehlt(u) && !viewer4tolvare();
  ansysergebnisse_von_knoten_auf_elemente_projizieren(u);
  // If the nodes were counted but no element got a complete set, there is nothing to file.
  // Uncounted values are filed in any case, since their counts say nothing.
  if (!knoten_gezaehlt || gezaehlt(u)) elementspannungen_ablegen(u, lastfall, name);
}

int elementklasse(int element) {
  const int dimension = elementgestalt(elementtyp_lesen(element)).dimension;
  return dimension == 3 ? KLASSE_SOLID : dimension == 2 ? KLASSE_SCHALE : KLASSE_OHNE;
}

// Mode 1 marks nodes, any other mode elements, with their class as the mark. The caller has to
// delete the marks, and `schalen` receives the number of shell elements.
int schalen_und_volumen_markieren(int modus, int* schalen) {
  *schalen = 0;
  marken_loeschen(speicher[modus == 1 ? KNOTEN : ELEMENTE]);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const int klasse = elementklasse(e);
    if (klasse == KLASSE_SCHALE) ++*schalen;
    if (klasse == KLASSE_OHNE) continue;
    if (modus != 1) {
      element_markieren(e, klasse);
      continue;
    }
    const int* knoten = elementknoten_lesen(e);
    for (int i = 1; i <= knoten[0]; ++i) {
      // The mark is read with 0 and replaced only by a greater class, so solids win over shells
      // here as well.
      if (knoten_markieren(knoten[i], 0) >= klasse) continue;
      knoten_markieren(knoten[i], -1);
      knoten_markieren(knoten[i], klasse);
    }
  }
  return element_anzahl();
}

// The angle in radians from the x axis of this program's element frame to the axis in which the
// other program gives its stresses. It is the one that
// nastran_und_ansys_schalenspannungen_umrechnen expects. Triangles use edge 1-2 for either kind of
// axis.
float schalenwinkel_bestimmen(Schalenachse art, int element) {
  const int* knoten = elementknoten_lesen(element);
  const int ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  double x[8], y[8], z[8];
  Vektor p[4];
  for (int i = 0; i < std::min(knoten[0], 8); ++i) {
    const float* ort = knotenkoordinaten(knoten[i + 1]);
    x[i] = ort[0], y[i] = ort[1], z[i] = ort[2];
    if (i < ecken) p[i] = vektor(ort);
  }
  const double mitte = ecken == 3 ? 0.3333 : 0.5;
  double x0, y0, z0, rahmen[9];
  schale_transformationsmatrix_bestimmen(knoten, mitte, mitte, x, y, z, &x0, &y0, &z0, rahmen);

  Vektor achse = p[1] - p[0];
  if (ecken == 4 && art == ACHSE_ANSYS) {  // from the middle of edge 4-1 to that of 2-3
    achse = p[1] + p[2] - p[0] - p[3];
  } else if (ecken == 4) {  // halfway between the diagonals
    const Vektor d13 = p[2] - p[0], d42 = p[1] - p[3];
    // Unit vectors keep the longer diagonal from pulling the axis to its side. In a square the sum
    // points along edge 1-2; if a diagonal has no length, that edge stays the axis.
    if (laenge(d13) > 0 && laenge(d42) > 0) achse = normiert(d13) + normiert(d42);
  }
  return static_cast<float>(std::atan2(punktprodukt(vektor(rahmen + 3), achse), punktprodukt(vektor(rahmen), achse)));
}

// Turns {x, y, xy} from axes that lie at `winkel` back into the frame from which the angle is
// measured. A pull of 100 along an axis at 45 degrees becomes {50, 50, 50}.
void nastran_und_ansys_schalenspannungen_umrechnen(float winkel, float* s) {
  const float c = std::cos(winkel), t = std::sin(winkel);
  const float xx = s[0], yy = s[1], xy = s[2];
  s[0] = c * c * xx + t * t * yy - 2 * t * c * xy;
  s[1] = t * t * xx + c * c * yy + 2 * t * c * xy;
  s[2] = t * c * (xx - yy) + (c * c - t * t) * xy;
}

// Order of s: x, y, z, xy, xz, yz. Each new component is a * T * b for two of the axes, which must
// be perpendicular unit vectors. With the axes y, z, x a pull of 100 in x becomes {0, 0, 100, 0,
// 0, 0}.
void tensor_drehen(const Vektor (&achsen)[3], float* s) {
  const Vektor tensor[] = {{s[0], s[3], s[4]}, {s[3], s[1], s[5]}, {s[4], s[5], s[2]}};
  const auto wert = [&](int i, int j) {
    const Vektor &a = achsen[i], &b = achsen[j];
    return static_cast<float>(a.x * punktprodukt(tensor[0], b) + a.y * punktprodukt(tensor[1], b) +
                              a.z * punktprodukt(tensor[2], b));
  };
  const float gedreht[] = {wert(0, 0), wert(1, 1), wert(2, 2), wert(0, 1), wert(0, 2), wert(1, 2)};
  std::copy_n(gedreht, 6, s);
}

// Gives the nodes in the middle of edges the mean of their two corners; KLASSE_OHNE takes elements
// of every class. The corners must be averaged before: from 10 with count 4 and 30 with count 2
// the middle gets 20 with count 2, and a later werte_mitteln would halve it.
void knotenspannungen_zwischenknoten(Umwandlung& u, int klasse) {
  for (int e = 1; e <= element_anzahl(); ++e) {
    if (klasse != KLASSE_OHNE && elementklasse(e) != klasse) continue;
    const int* knoten = elementknoten_lesen(e);
    for (const auto& [mitte, ecke1, ecke2] : kantenmitten(elementtyp_lesen(e))) {
      const Elementmittel mittel = elementmittel_bestimmen(u, e, std::array{knoten[ecke1], knoten[ecke2]});
      std::array<float, 6> werte = mittel.werte;
      const int zeile = mittel.knoten ? abschnittszeile(u, e, knoten[mitte], werte.data()) : 0;
      if (!zeile) continue;
      // Set, not added, so that several elements at one edge do not pile up their values.
      std::ranges::copy(werte, wertezeile(u, zeile));
      beitragszahl(u, zeile) = mittel.beitraege;
    }
  }
}

// An element of which some nodes have no value has none, either.
void ansysergebnisse_von_knoten_auf_elemente_projizieren(Umwandlung& u) {
  // Separate arrays, because the row of an element is also that of a node which later elements may
  // still need.
  std::vector<float> elementwerte(u.werte.size());
  std::vector<int> elementbeitraege(u.beitraege.size());
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementmittel mittel = elementmittel_bestimmen(u, e, zaehlinhalt(elementknoten_lesen(e)));
    std::ranges::copy(mittel.werte, &elementwerte[6 * (static_cast<std::size_t>(e) - 1)]);
    // Uncounted nodes give uncounted elements, so gezaehlt answers alike before and after the
    // projection.
    elementbeitraege[e] = mittel.knoten > 0 && mittel.beitraege > 0;
  }
  u.werte.swap(elementwerte);
  u.beitraege.swap(elementbeitraege);
}

// Adds one line for each load case to the list; an empty name is replaced by the number. If the
// list cannot be opened, only the log hears of it and the reader goes on.
void kwview_lastfallname_schreiben(int nummer, std::string_view name) {
  name = gekuerzt(name);
  std::string text;
  for (const char c : name.empty() ? std::to_string(nummer) : std::string(name)) {
    switch (c) {  // a foreign name must not end the attribute
      case '"': text += "&quot;"; break;
      case '&': text += "&amp;"; break;
      case '<': text += "&lt;"; break;
      default: text += c;
    }
  }
  std::FILE* liste = std::fopen(korvex_geometriedatei(), "ae");
  if (!liste) return debug(std::string("  Die Lastfallliste kann nicht geschrieben werden: ") + korvex_geometriedatei());
  std::fprintf(liste, "   <Lastfall Nummer=\"%i\" Name=\"%s\"/>\n", nummer, text.c_str());
  std::fclose(liste);
}

}  // namespace korvex
