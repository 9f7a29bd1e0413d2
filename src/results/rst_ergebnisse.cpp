// Results of ANSYS (.rst), a binary file of records {words, kind, data ..., words}. Places count in words of four bytes:
//
//   header ─► geometry ─► nodes: number, place, angles of their axes
//      └► index of the sets ─► set ─► displacements of all nodes
//                                └► index of the elements ─► element: table of its records ─► stresses at its corners
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <type_traits>

#include "formats/ansys_netz.h"
#include "formats/fremddatei.h"
#include "formats/modellimport.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/property.h"
#include "model/text.h"
#include "model/topologie.h"
#include "results/fremdformate.h"

namespace korvex {

namespace {

// ---- Records

// The kind of a record. KURZ: floats in place of doubles, and whole numbers of two bytes where they are packed.
enum Satzkennung : unsigned {
  GANZZAHLEN = 0x80000000u,
  KURZ = 0x40000000u,
  KOMPRIMIERT = 0x20000000u,
  IN_FENSTERN = 0x10000000u,  // {count, windows}, of each {place, value}, {-place, n, n values} or {-place, -n, n times this}
  MIT_LUECKEN = 0x08000000u,  // {count, a bit for each value that is not 0, these values}
};

// What is left of a record. Behind its end there are zeros, and it is damaged.
struct Satzrest {
  const char *stelle, *ende;
  unsigned kennung;
  bool heil = true;

  template <class T>
  T wort() {
    heil = heil && ende - stelle >= static_cast<std::ptrdiff_t>(sizeof(T));
    if (!heil) return 0;
    stelle += sizeof(T);
    return wert_im_speicher<T>(stelle - sizeof(T));
  }
  template <class Zahl>
  Zahl zahl() {
    const bool kurz = kennung & KURZ;
    if constexpr (std::is_integral_v<Zahl>)
      return kurz && kennung & (IN_FENSTERN | MIT_LUECKEN) ? wort<short>() : wort<int>();
    else
      return kurz ? static_cast<Zahl>(wort<float>()) : static_cast<Zahl>(wort<double>());
  }
};

template <class Zahl>
void fenster_entpacken(Satzrest& rest, std::vector<Zahl>& werte) {
  int fenster = rest.wort<int>();
  for (rest.heil = rest.heil && fenster >= 0; fenster > 0 && rest.heil; --fenster) {
    const long long ort = rest.wort<int>(), anzahl = ort > 0 ? 1 : rest.wort<int>();
    rest.heil = rest.heil && std::abs(ort) + std::abs(anzahl) <= static_cast<long long>(werte.size());
    if (!rest.heil) return;
    const auto anfang = werte.begin() + std::abs(ort);
    if (anzahl < 0)
      std::fill_n(anfang, -anzahl, rest.zahl<Zahl>());
    else
      std::generate_n(anfang, anzahl, [&] { return rest.zahl<Zahl>(); });
  }
}

template <class Zahl>
void luecken_entpacken(Satzrest& rest, std::vector<Zahl>& werte) {
  std::vector<unsigned> belegt((werte.size() + 31) / 32);
  for (unsigned& bits : belegt) bits = rest.wort<unsigned>();
  for (std::size_t i = 0; i < werte.size(); ++i)
    if (belegt[i / 32] >> i % 32 & 1) werte[i] = rest.zahl<Zahl>();
}

// The numbers of the next record, packed or not; none where it is damaged or holds numbers of another kind.
template <class Zahl>
std::vector<Zahl> satz_lesen(Umwandlung& u) {
  int laenge = 0;
  unsigned kennung = 0;
  const bool kopf = wert_lesen(u.datei, laenge) && wert_lesen(u.datei, kennung);
  const char* bytes = kopf && laenge >= 0 ? daten_lesen(u.datei, 4LL * laenge + 4) : nullptr;
  if (bytes && kennung & KOMPRIMIERT) {
    u.schaden = "komprimierte Werte werden nicht gelesen";
    return {};
  }
  std::vector<Zahl> werte;
  Satzrest rest{bytes, bytes ? bytes + 4LL * laenge : nullptr, kennung};
  rest.heil = bytes && std::is_integral_v<Zahl> == ((kennung & GANZZAHLEN) != 0);
  if (rest.heil && kennung & (IN_FENSTERN | MIT_LUECKEN)) {
    const int anzahl = rest.wort<int>();
    rest.heil = anzahl >= 0 && anzahl <= u.datei.laenge;  // however well it is packed: each node has a record of its own
    werte.resize(rest.heil ? static_cast<std::size_t>(anzahl) : 0);
    (kennung & IN_FENSTERN ? fenster_entpacken<Zahl> : luecken_entpacken<Zahl>)(rest, werte);
  } else if (rest.heil) {
    werte.resize(static_cast<std::size_t>(laenge) / (std::is_integral_v<Zahl> || kennung & KURZ ? 1 : 2));
    for (Zahl& wert : werte) wert = rest.zahl<Zahl>();
  }
  if (rest.heil) return werte;
  u.schaden = "ein Datensatz ist nicht lesbar";
  return {};
}

template <class Zahl>
std::vector<Zahl> satz_lesen(Umwandlung& u, long long ort) {
  ort_setzen(u.datei, ort >= 0 && ort <= u.datei.laenge / 4 ? 4 * ort : u.datei.laenge);
  return satz_lesen<Zahl>(u);
}

// ---- The file

// Words of the result header, of the geometry's and of a set's header, from 0.
enum Kopfwort {
  ANALYSE = 7,
  SAETZE = 8,
  DATEIENDE = 9,
  ORT_INDEX = 10,
  ORT_ZEITEN = 11,
  ORT_LASTSCHRITTE = 12,
  ORT_ELEMENTE = 13,
  ORT_KNOTEN = 14,
  ORT_GEOMETRIE = 15
};
enum Geometriewort { ELEMENTARTEN = 20, ERSTER_KNOTEN = 26 };
enum Elementartwort { ARTNUMMER = 0, ROUTINE = 1, SPEICHERUNG = 9 };
enum Setwort { ORT_VERSCHIEBUNGEN = 10, ORT_ELEMENTERGEBNISSE = 11, FREIHEITSGRADE = 19, ERSTER_FREIHEITSGRAD = 20 };
enum Analyse { KNICKEN = 1, MODEN = 2, FREQUENZGANG = 3, ZEITVERLAUF = 4 };

enum Schichtmitten { MITTEN_UNBEKANNT, OHNE_MITTEN, MIT_MITTEN };

struct Rstdatei {
  Umwandlung& u;
  std::vector<int> kopf = {}, geometrie = {};
  std::vector<int> knoten = {}, elemente = {};  // the numbers that its nodes and elements have in the model
  Ansysknotenachsen achsen = {};
  Schichtmitten mitten = MITTEN_UNBEKANNT;  // whether shells have stresses in the middle of each layer, too
  int wort(int i) const { return kopf[i]; }
};

bool kopf_lesen(Rstdatei& d) {
  satz_lesen<int>(d.u, 0);
  d.kopf = satz_lesen<int>(d.u);
  if (d.kopf.size() <= ORT_GEOMETRIE) return false;
  d.knoten = satz_lesen<int>(d.u, d.wort(ORT_KNOTEN));
  d.elemente = satz_lesen<int>(d.u, d.wort(ORT_ELEMENTE));
  if (d.wort(ORT_GEOMETRIE) > 0) d.geometrie = satz_lesen<int>(d.u, d.wort(ORT_GEOMETRIE));
  d.geometrie.resize(std::max<std::size_t>(d.geometrie.size(), ERSTER_KNOTEN + 1));
  return !d.knoten.empty();
}

// Displacements count along the axes of their node.
void achsen_lesen(Rstdatei& d) {
  constexpr std::size_t knotenwerte = 7;  // number, x, y, z, three angles
  if (d.geometrie[ERSTER_KNOTEN] <= 0) return;
  for (std::size_t i = 0; i < d.knoten.size(); ++i) {
    const std::vector<double> k = i == 0 ? satz_lesen<double>(d.u, d.geometrie[ERSTER_KNOTEN]) : satz_lesen<double>(d.u);
    if (k.size() < knotenwerte) return;
    const std::array winkel = {static_cast<float>(k[4]), static_cast<float>(k[5]), static_cast<float>(k[6])};
    if (winkel != std::array<float, 3>{}) d.achsen[interne_knotennummer[abgeschnitten(k[0])]] = ansysachsen_bestimmen(winkel);
  }
}

// An option of the elements tells it. Where some have all layers with their middles, and others all without, it remains unknown.
void mitten_erfragen(Rstdatei& d) {
  constexpr int schalen[] = {181, 281}, aussen = 0, mit_mitten = 2;  // the outer faces alone are two blocks in any case
  const int ort = d.geometrie[ELEMENTARTEN];
  if (ort <= 0) return;
  std::string schaden = d.u.schaden;  // older releases have something else here, which is no damage
  bool ohne = false, mit = false;
  int nummer = 0;
  for (const int abstand : satz_lesen<int>(d.u, ort)) {
    ++nummer;
    if (abstand <= 0) continue;  // there is no such kind
    const std::vector<int> art = satz_lesen<int>(d.u, static_cast<long long>(ort) + abstand);
    if (art.size() <= SPEICHERUNG || art[ARTNUMMER] != nummer) break;  // of millions of other numbers each would be looked up
    if (std::ranges::find(schalen, art[ROUTINE]) == std::end(schalen)) continue;
    if (art[SPEICHERUNG] != aussen) (art[SPEICHERUNG] == mit_mitten ? mit : ohne) = true;
  }
  d.u.schaden = std::move(schaden);
  d.mitten = mit == ohne ? MITTEN_UNBEKANNT : mit ? MIT_MITTEN : OHNE_MITTEN;
}

struct Lastschritt {
  int nummer;
  long long ort;
  std::optional<float> zeit;  // of a mode its frequency
};

// Every mode is a load case. So is every buckling shape, every frequency and every moment of a motion, though not for the
// partner. At rest the last set of each load step counts, which bears the whole load. Places above 2^32 have lost their upper
// half.
std::vector<Lastschritt> lastschritte_bestimmen(Rstdatei& d) {
  const std::vector<int> orte = satz_lesen<int>(d.u, d.wort(ORT_INDEX));
  const std::vector<int> schritte = satz_lesen<int>(d.u, d.wort(ORT_LASTSCHRITTE));
  const std::size_t saetze = std::min({static_cast<std::size_t>(std::max(d.wort(SAETZE), 0)), orte.size(), schritte.size() / 3});
  std::vector<float> zeiten;
  if (d.wort(ORT_ZEITEN) > 0) zeiten = satz_lesen<float>(d.u, d.wort(ORT_ZEITEN));
  zeiten.resize(std::max(zeiten.size(), saetze));
  const bool mit_zeiten = std::ranges::any_of(zeiten, [](float t) { return t != 0; });
  const int analyse = d.wort(ANALYSE);
  const bool mehrere = analyse == KNICKEN || analyse == FREQUENZGANG || analyse == ZEITVERLAUF;
  const bool alle = analyse == MODEN || (mehrere && !viewer4tolvare());
  std::vector<Lastschritt> liste;
  long long ort = 0;
  for (std::size_t i = 0; i < saetze; ++i) {
    const long long vorher = ort;
    ort = static_cast<unsigned>(orte[i]);
    while (ort < vorher) ort += 1LL << 32;
    const int nummer = alle ? static_cast<int>(i) + 1 : schritte[3 * i];
    if (!alle && !liste.empty() && liste.back().nummer == nummer) liste.pop_back();
    if (alle && analyse == FREQUENZGANG && i > 0 && mit_zeiten && zeiten[i] == zeiten[i - 1]) d.u.hinweis = real_und_imaginaer;
    liste.push_back({nummer, ort, mit_zeiten ? std::optional(zeiten[i]) : std::nullopt});
  }
  return liste;
}

// What is not defined at a node or in an element is 2^100.
float definiert(float wert) { return std::abs(wert) < 0x1p100f ? wert : 0; }

// Three displacements and three rotations are numbered from 1 to 6. A node may have some of them alone, and a temperature.
std::vector<int> freiheitsgrade_lesen(const std::vector<int>& set) {
  std::vector<int> grade;
  for (std::size_t i = 0; i < static_cast<std::size_t>(std::clamp(set[FREIHEITSGRADE], 0, 100)); ++i) {
    const std::size_t wort = ERSTER_FREIHEITSGRAD + i;
    grade.push_back(wort < set.size() && set[wort] > 0 ? set[wort] : static_cast<int>(i) + 1);
  }
  return grade;
}

bool verschiebungen_lesen(Rstdatei& d, long long ort, const std::vector<int>& grade) {
  werte_leeren(d.u);
  if (std::ranges::none_of(grade, [](int g) { return g <= 6; })) return false;
  const std::vector<float> werte = satz_lesen<float>(d.u, ort);
  bool gefunden = false;
  for (std::size_t i = 0; i < std::min(d.knoten.size(), werte.size() / grade.size()); ++i) {
    const int knoten = zuordnen(d.u, interne_knotennummer, d.knoten[i]);
    if (knoten == 0) continue;
    gefunden = true;
    beitragszahl(d.u, knoten) = 1;
    float* zeile = wertezeile(d.u, knoten);
    for (std::size_t j = 0; j < grade.size(); ++j)
      if (grade[j] <= 6) zeile[grade[j] - 1] = definiert(werte[i * grade.size() + j]);
    if (const auto achsen = d.achsen.find(knoten); achsen != d.achsen.end())
      for (float* drei : {zeile, zeile + 3}) ablegen(aus_knotenachsen(achsen->second, vektor(drei)), drei);
  }
  return gefunden;
}

// ---- Stresses

constexpr std::size_t spannungswerte = 6;  // xx, yy, zz, xy, yz, xz; others may follow
constexpr std::size_t in_der_ebene[] = {0, 1, 3};
constexpr std::size_t mit_hauptspannungen = 11;  // of older releases

// The record of a shell, from below: a block for the lower and for the upper face of each layer, in some files one more for its
// middle, or a single block that stands for both faces. Each has so many values for each corner. A triangle may be written as a
// quadrilateral whose last corners are one.
struct Schalensatz {
  std::size_t ecken = 0, werte = 0, bloecke = 0;
  std::size_t ort(std::size_t block) const { return block * ecken * werte; }
};
Schalensatz schalensatz_mit_ecken(std::size_t laenge, std::size_t ecken) {
  const std::size_t je_ecke = laenge / ecken;
  if (laenge % ecken) return {};
  if (je_ecke == 3) return {ecken, 3, 1};
  if (je_ecke % mit_hauptspannungen == 0 && je_ecke / mit_hauptspannungen <= 3)
    return {ecken, mit_hauptspannungen, je_ecke / mit_hauptspannungen};
  return je_ecke % spannungswerte == 0 ? Schalensatz{ecken, spannungswerte, je_ecke / spannungswerte} : Schalensatz{};
}
// 72 values are four blocks of a triangle, or three of a quadrilateral, one of them the middle.
Schalensatz schalensatz_bestimmen(std::size_t laenge, std::size_t ecken, Schichtmitten mitten) {
  const Schalensatz eigene = schalensatz_mit_ecken(laenge, ecken), vier = schalensatz_mit_ecken(laenge, 4);
  const bool als_viereck = eigene.bloecke == 0 || (mitten == MIT_MITTEN && eigene.bloecke % 3 != 0 && vier.bloecke % 3 == 0);
  return als_viereck ? vier : eigene;
}

// Whether the last block is the middle of its layer. Six blocks are three layers without their middles, or two with them. Where
// the file doesn't tell, it is one if it is the mean of the two before.
bool endet_in_der_mitte(const Schalensatz& s, const std::vector<float>& werte, Schichtmitten mitten) {
  if (s.bloecke % 3 != 0) return false;
  if (s.bloecke % 2 != 0) return true;
  if (mitten != MITTEN_UNBEKANNT) return mitten == MIT_MITTEN;
  constexpr float rundung = 1e-4f;
  const float *unten = &werte[s.ort(s.bloecke - 3)], *oben = unten + s.ort(1), *mitte = oben + s.ort(1);
  float groesster = 0, abstand = 0;
  for (std::size_t ecke = 0; ecke < s.ecken; ++ecke)
    for (const std::size_t j : in_der_ebene) {  // shear across the sheet is largest in the middle
      const std::size_t i = ecke * s.werte + j;
      groesster = std::max({groesster, std::abs(definiert(unten[i])), std::abs(definiert(oben[i]))});
      abstand = std::max(abstand, std::abs(definiert(mitte[i]) - (definiert(unten[i]) + definiert(oben[i])) / 2));
    }
  return abstand <= rundung * groesster;
}

// False: the record doesn't fit the element.
bool schale_eintragen(Rstdatei& d, int element, int ecken, bool eben, const std::vector<float>& werte) {
  const Schalensatz satz = schalensatz_bestimmen(werte.size(), static_cast<std::size_t>(ecken), d.mitten);
  if (satz.bloecke == 0) {
    d.u.schaden = formatiert("Element %i hat %i Spannungswerte", elementnummer_lesen(element), static_cast<int>(werte.size()));
    return false;
  }
  const std::size_t n = satz.werte,
                    obere = eben ? 0 : satz.ort(satz.bloecke - (endet_in_der_mitte(satz, werte, d.mitten) ? 2 : 1));
  const float winkel = eben ? 0 : schalenwinkel_bestimmen(ACHSE_ANSYS, element);
  for (std::size_t i = 0; i < static_cast<std::size_t>(ecken); ++i) {
    const auto ebene = [&](std::size_t anfang, float* ziel) {
      const float* s = &werte[anfang + i * n];
      ziel[0] = definiert(s[0]), ziel[1] = definiert(s[1]), ziel[2] = definiert(s[n == 3 ? 2 : 3]);
      nastran_und_ansys_schalenspannungen_umrechnen(winkel, ziel);
    };
    std::array<float, 6> flaechen;
    ebene(obere, &flaechen[0]);
    ebene(0, &flaechen[3]);
    knotenwerte_addieren(d.u, element, elementknoten_lesen(element)[i + 1], flaechen);
  }
  return true;
}

// Where the corners of our element stand in the record: in that of a hexahedron with edges of no length, or in its own.
struct Eckenfolge {
  int ecken;
  int im_hexaeder[8], eigene[8];
};
constexpr Eckenfolge eckenfolgen[] = {{4, {1, 2, 3, 5}, {1, 2, 3, 4}},
                                      {5, {1, 2, 3, 4, 5}, {1, 2, 3, 4, 5}},
                                      {6, {1, 2, 3, 5, 6, 7}, {1, 2, 3, 5, 6, 4}},
                                      {8, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 2, 3, 4, 5, 6, 7, 8}}};

bool solid_eintragen(Rstdatei& d, int element, int ecken, bool eben, const std::vector<float>& werte) {
  const bool hexaeder = werte.size() == 8 * spannungswerte || werte.size() == 8 * mit_hauptspannungen;
  const std::size_t knotenzahl = static_cast<std::size_t>(eben ? ecken / 2 : hexaeder ? 8 : ecken);
  const std::size_t n = werte.size() / knotenzahl, vorspann = werte.size() - n * knotenzahl;
  const Eckenfolge& folge = *std::ranges::find(eckenfolgen, ecken, &Eckenfolge::ecken);
  for (int i = 0; i < (eben ? ecken / 2 : ecken); ++i) {
    const int stelle = (eben ? i + 1 : hexaeder ? folge.im_hexaeder[i] : folge.eigene[i]) - 1;
    const float* s = &werte[vorspann + static_cast<std::size_t>(stelle) * n];
    std::array tensor = {s[0], s[1], s[2], s[3], s[5], s[4]};
    std::ranges::transform(tensor, tensor.begin(), definiert);
    knotenwerte_addieren(d.u, element, elementknoten_lesen(element)[i + 1], tensor);
  }
  return true;
}

bool element_lesen(Rstdatei& d, int element, long long ort) {
  const int klasse = elementklasse(element), ecken = elementgestalt(elementtyp_lesen(element)).ecken;
  const int property = elementproperty_lesen(element);
  const bool eben = property > 0 && propertyphysik_lesen(property) & PHYSIK_EBENES_ELEMENT;
  const std::size_t wenigstens = klasse == KLASSE_SCHALE ? 3 * static_cast<std::size_t>(ecken)
                                 : eben                  ? spannungswerte * static_cast<std::size_t>(ecken / 2)
                                                         : spannungswerte * static_cast<std::size_t>(ecken);
  if (klasse == KLASSE_OHNE) return false;
  // The third word of its table: how far away the stresses are. 0 = there are none, below 0 = all are 0.
  const std::vector<int> tabelle = satz_lesen<int>(d.u, ort);
  if (tabelle.size() < 3 || tabelle[2] == 0) return false;
  std::vector<float> werte(wenigstens);
  if (tabelle[2] > 0) werte = satz_lesen<float>(d.u, ort + tabelle[2]);
  if (werte.size() < wenigstens) return false;
  return (klasse == KLASSE_SCHALE ? schale_eintragen : solid_eintragen)(d, element, ecken, eben, werte);
}

bool spannungen_lesen(Rstdatei& d, long long ort) {
  werte_leeren(d.u);
  const std::vector<int> abstaende = satz_lesen<int>(d.u, ort);
  bool gefunden = false;
  for (std::size_t i = 0; i < std::min(d.elemente.size(), abstaende.size() / 2); ++i) {
    const int element = zuordnen(d.u, interne_elementnummer, d.elemente[i]);
    const long long abstand = static_cast<unsigned>(abstaende[2 * i]) | static_cast<long long>(abstaende[2 * i + 1]) << 32;
    if (element == 0 || abstand <= 0) continue;
    gefunden |= element_lesen(d, element, ort + abstand);
  }
  werte_mitteln(d.u);
  knotenspannungen_zwischenknoten(d.u);
  return gefunden;
}

void lastschritt_lesen(Rstdatei& d, const Lastschritt& schritt) {
  const std::vector<int> set = satz_lesen<int>(d.u, schritt.ort);
  if (set.size() <= ERSTER_FREIHEITSGRAD) return;
  const std::string name = std::to_string(schritt.nummer);
  d.u.zeit = schritt.zeit;
  const int verschiebungen = set[ORT_VERSCHIEBUNGEN], elemente = set[ORT_ELEMENTERGEBNISSE];
  if (d.u.anforderung & UM_VERSCHIEBUNGEN && verschiebungen &&
      verschiebungen_lesen(d, schritt.ort + static_cast<unsigned>(verschiebungen), freiheitsgrade_lesen(set)))
    verschiebungen_ablegen(d.u, schritt.nummer, name);
  if (d.u.nur_namen) return knotenspannungen_ablegen(d.u, schritt.nummer, name);
  if (d.u.anforderung & UM_SPANNUNGEN && elemente && spannungen_lesen(d, schritt.ort + static_cast<unsigned>(elemente)))
    spannungen_ablegen(d.u, schritt.nummer, name);
}

void rst_lesen(Umwandlung& u) {
  Rstdatei d{u};
  if (!kopf_lesen(d)) {
    u.schaden = "ihr Kopf ist nicht lesbar";
    return;
  }
  if (4LL * static_cast<unsigned>(d.wort(DATEIENDE)) > u.datei.laenge) u.schaden = "ihr Ende fehlt";
  if (u.anforderung & UM_VERSCHIEBUNGEN) achsen_lesen(d);
  if (u.anforderung & UM_SPANNUNGEN) mitten_erfragen(d);
  for (const Lastschritt& schritt : lastschritte_bestimmen(d)) lastschritt_lesen(d, schritt);
}

constexpr Fremdformat ansys{
    .nummer = ERGEBNIS_RST, .wort = "Ansys", .fortschritt = ZEILEN_MIT_NAME, .lesen = rst_lesen, .abschnitte = true};

}  // namespace

int ansys_ergebnisdatei_in_bof_datei(int anforderung, std::string& pfad) {
  return ergebnisdatei_umwandeln(ansys, anforderung, pfad);
}

int ansys_ergebnislastfallname_in_bof_datei(std::string& pfad) { return lastfallnamen_auflisten(ansys, pfad); }

}  // namespace korvex
