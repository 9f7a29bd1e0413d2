// Node stresses of RecurDyn (.srd), a binary file: 36 bytes, then one record for each component of a load case:
//
//   16 bytes | name, 256 characters of two bytes | length, 2 bytes | description | length of the data | one value per node
//
// The description tells load case and node count: ..."3"..."4711"... The values stand in the order of the model's nodes.
#include <algorithm>
#include <charconv>
#include <cmath>

#include "elements/formfunktionen.h"
#include "formats/modellimport.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/fremdformate.h"
#include "results/oberflaechennormalen.h"

namespace korvex {

namespace {

struct Komponente {
  std::string_view name;
  int stelle;  // in a row
};
constexpr Komponente komponenten[] = {{"FE_POST_STRESS_SXY", 3}, {"FE_POST_STRESS_SYZ", 5}, {"FE_POST_STRESS_SZX", 4},
                                      {"FE_POST_STRESS_SX", 0},  {"FE_POST_STRESS_SY", 1},  {"FE_POST_STRESS_SZ", 2}};

bool breiter_text_lesen(Datenleser& datei, int zeichen, std::string& text) {
  const char* bytes = daten_lesen(datei, 2LL * zeichen);
  if (!bytes) return false;
  text.clear();
  for (int i = 0; i < zeichen; ++i) text += bytes[2 * i];
  return true;
}

// The number in the first quotes behind `ab`, and where they end.
int zahl_in_anfuehrungszeichen(std::string_view text, std::size_t& ab) {
  const std::size_t anfang = text.find('"', ab), ende = text.find('"', anfang + 1);
  int zahl = 0;
  if (anfang == std::string_view::npos || ende == std::string_view::npos) return 0;
  std::from_chars(text.data() + anfang + 1, text.data() + ende, zahl);
  ab = ende + 1;
  return zahl;
}

struct Srdsatz {
  std::string name = {};
  int lastfall = 0, werte = 0, bytes = 0;
};

bool satzkopf_lesen(Datenleser& datei, Srdsatz& satz) {
  constexpr int vorspann = 16, namenslaenge = 256;
  std::uint16_t laenge, unbenutzt;
  std::string beschreibung;
  if (!daten_ueberspringen(datei, vorspann) || !breiter_text_lesen(datei, namenslaenge, satz.name) ||
      !wert_lesen(datei, laenge) || !wert_lesen(datei, unbenutzt) || !breiter_text_lesen(datei, laenge / 2, beschreibung) ||
      !wert_lesen(datei, satz.bytes))
    return false;
  std::size_t stelle = 0;
  satz.lastfall = zahl_in_anfuehrungszeichen(beschreibung, stelle);
  satz.werte = zahl_in_anfuehrungszeichen(beschreibung, stelle);
  return true;
}

// Without numbers of nodes nobody can tell whose values they are. Those of a model that ends in nodes of no sheet or solid, as
// references of couplings are, may lack these.
constexpr std::string_view andere_knotenzahl =
    "die Ergebnisdatei hat keine Knotennummern und eine andere Knotenzahl als das Modell, Spannungen stehen vielleicht an "
    "falschen Knoten: ";
void knotenzahl_pruefen(Umwandlung& u, int werte) {
  int letzter = knoten_anzahl();
  while (letzter > 0 && knotenklasse(u, letzter) == KLASSE_OHNE) --letzter;
  if ((werte >= letzter && werte <= knoten_anzahl()) || !u.hinweis.empty()) return;
  u.hinweis = andere_knotenzahl;
  debug(formatiert("  Die Ergebnisdatei hat %i Knoten, das Modell %i", werte, knoten_anzahl()));
}

// Returns the bit of the component; 0: it is another quantity.
int komponente_eintragen(Umwandlung& u, const Srdsatz& satz, const char* bytes) {
  constexpr double keine_spannung = 1e-6;
  const auto* k =
      std::ranges::find_if(komponenten, [&](const Komponente& kandidat) { return satz.name.starts_with(kandidat.name); });
  if (k == std::end(komponenten)) return 0;
  const bool doppelt = satz.bytes == 8LL * satz.werte;
  const int anzahl = satz.bytes / (doppelt ? 8 : 4);
  if (satz.werte > 0 && anzahl != satz.werte)
    u.schaden = formatiert("Lastfall %i hat %i Werte fuer %i Knoten", satz.lastfall, anzahl, satz.werte);
  knotenzahl_pruefen(u, anzahl);
  for (int i = 0; i < std::min(anzahl, knoten_anzahl()); ++i) {
    const double wert = doppelt ? wert_im_speicher<double>(bytes + 8 * i) : wert_im_speicher<float>(bytes + 4 * i);
    if (std::abs(wert) > keine_spannung) wertezeile(u, i + 1)[k->stelle] = static_cast<float>(wert);
  }
  u.getroffen = true;
  return 1 << k->stelle;
}

// A tensor in the frame of a surface: its third axis is the normal.
void recurdyn_spannungstransformation(const float* normale, float* s) {
  const Vektor n = vektor(normale), e1 = flaechenachse(n);
  tensor_drehen({e1, kreuzprodukt(n, e1), n}, s);
}

// One value for both faces of a shell.
void lastfall_schreiben(Umwandlung& u, int lastfall, const Normalenfeld& normalen) {
  for (int k = 1; k <= knoten_anzahl() && !u.nur_namen; ++k) {
    if (knotenklasse(u, k) != KLASSE_SCHALE) continue;
    float* s = wertezeile(u, k);
    const auto& normale = normalen[k];
    if (normale[0] != 0 || normale[1] != 0 || normale[2] != 0) recurdyn_spannungstransformation(normale.data(), s);
    const float flaechen[] = {s[0], s[1], s[3], s[0], s[1], s[3]};
    std::copy_n(flaechen, 6, s);
  }
  knotenspannungen_ablegen(u, lastfall, std::to_string(lastfall));
  werte_leeren(u);
}

void srd_lesen(Umwandlung& u) {
  constexpr int kopflaenge = 36, alle_komponenten = 0b111111;
  const Normalenfeld normalen = u.nur_namen ? Normalenfeld{} : lstdatei_normale_bestimmen();
  Srdsatz satz;
  int lastfall = 0, gelesen = 0;  // its components
  const auto abschliessen = [&](int fertiger) {
    if (gelesen && gelesen != alle_komponenten) u.schaden = formatiert("Lastfall %i hat nicht alle Spannungen", fertiger);
    gelesen = 0;
    lastfall_schreiben(u, fertiger, normalen);
  };
  bool heil = daten_ueberspringen(u.datei, kopflaenge);
  while (heil && u.datei.ort < u.datei.laenge) {
    const int vorher = lastfall;
    heil = satzkopf_lesen(u.datei, satz) && satz.bytes <= u.datei.laenge - u.datei.ort;
    const char* bytes = heil ? daten_lesen(u.datei, satz.bytes) : nullptr;
    heil = bytes;
    if (!heil) break;
    if (vorher && satz.lastfall != vorher) abschliessen(vorher);
    lastfall = satz.lastfall;
    gelesen |= komponente_eintragen(u, satz, bytes);
  }
  if (!heil) u.schaden = "sie endet in einem Lastfall";
  if (heil && lastfall && u.getroffen) abschliessen(lastfall);
}

constexpr Fremdformat recurdyn{.nummer = ERGEBNIS_SRD, .wort = "Recurdyn", .fortschritt = ZEILEN_MIT_NUMMER, .lesen = srd_lesen};

}  // namespace

int recurdyn_ergebnisdatei_in_bof_datei(int, std::string& pfad) {
  return ergebnisdatei_umwandeln(recurdyn, UM_KNOTENSPANNUNGEN, pfad);
}

int recurdyn_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(recurdyn, pfad); }

}  // namespace korvex
