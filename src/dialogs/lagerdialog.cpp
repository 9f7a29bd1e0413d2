// Supports, and forces and moments: one panel whose six entries mean displacements or loads.
//
//   journal   {2300, 4n, node, degrees of freedom, curve, value, ...}    supports
//             {2301, 5n, node, axis, x, y, z, ...}                       cylindrical supports: a point of the axis
//             {2400, 4n, node, degree of freedom, curve, value, ...}     forces and moments
#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "dialogs/bedingungseingabe.h"
#include "dialogs/eingabewert.h"
#include "dialogs/funktionswahl.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/topologie.h"
#include "toolkit/button.h"
#include "toolkit/eingabe.h"
#include "toolkit/label.h"
#include "toolkit/tastenfilter.h"
#include "toolkit/tooltip.h"
#include "viewer/dialog.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Puts supports or loads on the picked nodes. A pick goes through auswerten to aufnehmen, which
// reads the entries and writes them to the journal in groups of four or five numbers. bedingungen
// turns such groups into the records the model works with, and speichern hands them over.
// key_lesen() tells which of the three uses is on, so one set of entries serves displacements and
// loads alike. Once cylindrical supports are saved, zylinder_vervollstaendigen has to run over the
// same records, since it adds the ordinary supports that go with them.
constexpr int lager = 2300, zylinderlager = 2301, kraefte = 2400, benutzung_gewechselt = 11;

// The strings in modi spell some of these names out again, so a renamed container must be changed
// there too.
constexpr Text typ = "CO_LagerungTyp", typbox = "CX_LagerungTyp", translation = "CO_LagerungTranslation",
               funktion = "CX_LagerungFunktion", zylinder = "CO_LagerungZylinder", stuetzpunkt = "EY_LagerungAchsenstuetzpunkt";
constexpr Text hinweise = "CO_LagerungSumme";
constexpr Text achsen[] = {"RB_LagerungXAchse", "RB_LagerungYAchse", "RB_LagerungZAchse"};

// The six entries, with what they are called in both uses.
struct Eingabefeld {
  Text eingabe, beschriftung;
  // Top of the label inside its container; the entry goes 25 below. The last row, 300, puts its
  // entry at 325 to 345, which is just the height of the container.
  int y;
  struct {
    Text beschriftung, tooltip;
  } lager, kraft;
};
// The order is a rule: three translations first, then three rotations. oeffnen parts them at
// felder + 3 and werte_aufnehmen at subspan(3), so a row moved across that border would get the
// wrong default and the wrong check.
constexpr Eingabefeld felder[] = {
    {"EY_LagerungXVerschiebung",
     "LB_LagerungXVerschiebung",
     50,
     {"Verschiebung in x-Richtung:",
      "bei eingetragenem Wert wird den ausgewaehlten Knoten die angegebene Verschiebung in x-Richtung zugewiesen, 0.0 stellt ein "
      "Lager in x-Richtung dar"},
     {"Kraft in x-Richtung:", "jedem ausgewaehlten Knoten wird die Kraft in x-Richtung zugewiesen"}},
    {"EY_LagerungYVerschiebung",
     "LB_LagerungYVerschiebung",
     100,
     {"Verschiebung in y-Richtung:",
      "bei eingetragenem Wert wird den ausgewaehlten Knoten die angegebene Verschiebung in y-Richtung zugewiesen, 0.0 stellt ein "
      "Lager in y-Richtung dar"},
     {"Kraft in y-Richtung:", "jedem ausgewaehlten Knoten wird die Kraft in y-Richtung zugewiesen"}},
    {"EY_LagerungZVerschiebung",
     "LB_LagerungZVerschiebung",
     150,
     {"Verschiebung in z-Richtung:",
      "bei eingetragenem Wert wird den ausgewaehlten Knoten die angegebene Verschiebung in z-Richtung zugewiesen, 0.0 stellt ein "
      "Lager in z-Richtung dar"},
     {"Kraft in z-Richtung:", "jedem ausgewaehlten Knoten wird die Kraft in z-Richtung zugewiesen"}},
    {"EY_LagerungXDrehung",
     "LB_LagerungXDrehung",
     200,
     {"Drehung um x-Achse:",
      "den ausgewaehlten Knoten wird die angegebene Drehung um die x-Achse zugewiesen;Drehungen sind im Bogenmass: 5 Grad sind =5*pi/180"},
     {"Moment um x-Achse:", "jedem ausgewaehlten Knoten wird das Moment um die x-Achse zugewiesen"}},
    {"EY_LagerungYDrehung",
     "LB_LagerungYDrehung",
     250,
     {"Drehung um y-Achse:",
      "den ausgewaehlten Knoten wird die angegebene Drehung um die y-Achse zugewiesen;Drehungen sind im Bogenmass: 5 Grad sind =5*pi/180"},
     {"Moment um y-Achse:", "jedem ausgewaehlten Knoten wird das Moment um die y-Achse zugewiesen"}},
    {"EY_LagerungZDrehung",
     "LB_LagerungZDrehung",
     300,
     {"Drehung um z-Achse:",
      "den ausgewaehlten Knoten wird die angegebene Drehung um die z-Achse zugewiesen;Drehungen sind im Bogenmass: 5 Grad sind =5*pi/180"},
     {"Moment um z-Achse:", "jedem ausgewaehlten Knoten wird das Moment um die z-Achse zugewiesen"}},
};
constexpr auto werteingaben = [] {
  std::array<Text, std::size(felder)> namen;
  std::ranges::transform(felder, namen.begin(), &Eingabefeld::eingabe);
  return namen;
}();

// Loads use the container of the translations but not the one for the type, so no switch to a
// support is offered there. The texts in .auswahl repeat the labels of the two items in kopf word
// for word.
constexpr Dialogmodus modi[] = {
    {.schluessel = lager,
     .menue = "MI_LagerungBearbeiten",
     .auswahl = "translatorische Lagerung",
     .titel = "Lagerungen",
     .speichern = "Lagerung speichern",
     .zeigen = "CO_LagerungTyp CO_LagerungTranslation",
     .knotenmodi = 255},
    {.schluessel = zylinderlager,
     .auswahl = "zylindrische Lagerung",
     .titel = "Lagerungen",
     .speichern = "Lagerung speichern",
     .zeigen = "CO_LagerungTyp CO_LagerungZylinder",
     .knotenmodi = 255},
    {.schluessel = kraefte,
     .menue = "MI_KraftBearbeiten",
     .titel = "Kraefte und Momente",
     .speichern = "Kraefte speichern",
     .zeigen = "CO_LagerungTranslation",
     .knotenmodi = 255,
     .hilfe = "physik/FestigkeitsberechnungKraefteErzeugen"},
};
// The step is the length of one journal group, which begins with its node: 4 numbers for 2300 and
// 2400, 5 for 2301. If a group grows, the step must follow, or other numbers would be taken for
// nodes.
constexpr Vorschau vorschauen[] = {{.key = lager, .liste = knoten_zeigen, .schritt = 4},
                                   {.key = zylinderlager, .liste = knoten_zeigen, .schritt = 5},
                                   {.key = kraefte, .liste = knoten_zeigen, .schritt = 4}};

constexpr Dialogteil kopf[] = {
    {typ, "", 0, 0, 215, 50},
    {typbox, typ, 10, 20, 205, 20},
    {"CI_LagerungTranslation", typbox, 0, 0, 0, 0, "translatorische Lagerung"},
    {"CI_LagerungZylinder", typbox, 0, 0, 0, 0, "zylindrische Lagerung"},
    {translation, "", 0, 0, 215, 345},
    {"LB_LagerungFunktion", translation, 10, 0, 180, 20, "Funktionsverlauf:"},
    {funktion, translation, 90, 25, 125, 20},
};
constexpr Dialogteil fuss[] = {
    {zylinder, "", 0, 0, 215, 120},
    {"LB_LagerungAchsenstuetzpunkt", zylinder, 10, 0, 205, 20, "Stuetzpunkt der Drehachse:"},
    {stuetzpunkt, zylinder, 90, 25, 125, 20, "", "Stuetzpunkt der Drehachse, diese zeigt in x-, y- oder z-Richtung",
     EINGABE_DREI_ZAHLEN},
    {achsen[0], zylinder, 10, 50, 205, 20, "Drehung um x-Achse", "nur die Drehung um die x-Achse wird nicht unterdrueckt", 0,
     ANGEKREUZT},
    {achsen[1], zylinder, 10, 75, 205, 20, "Drehung um y-Achse", "nur die Drehung um die y-Achse wird nicht unterdrueckt"},
    {achsen[2], zylinder, 10, 100, 205, 20, "Drehung um z-Achse", "nur die Drehung um die z-Achse wird nicht unterdrueckt"},
    {hinweise, "", 0, 0, 215, 20},
    {"CO_Lagerung_OkAbbrechen", "", 0, 0, 215, 40},
    {"CO_Lagerung_Knotenauswahl", "", 0, 120, 215, 180},
};
// Joins 7 parts, a label and an entry for each of the 6 fields, and 9 parts, 28 in all. The size
// is worked out from the tables, so a new row needs no change here. Containers stand before the
// parts that lie in them.
constexpr auto teile = [] {
  std::array<Dialogteil, std::size(kopf) + 2 * std::size(felder) + std::size(fuss)> alle;
  auto t = std::ranges::copy(kopf, alle.begin()).out;
  for (const Eingabefeld& f : felder) {
    *t++ = {f.beschriftung, translation, 10, f.y, 205, 20, f.lager.beschriftung};
    *t++ = {f.eingabe, translation, 90, f.y + 25, 125, 20, "", f.lager.tooltip, 1};
  }
  std::ranges::copy(fuss, t);
  return alle;
}();

constexpr Steuerung steuerungen[] = {{typbox, benutzung_gewechselt}};

constexpr Knotengroessen verschiebungen = {lager, R_VERSCHIEBUNG, werteingaben,
                                           "mindestens ein Eingabefeld muss einen Verschiebungs- oder Drehungswert beinhalten"};
constexpr Knotengroessen lasten = {kraefte, R_PUNKTLAST, werteingaben,
                                   "mindestens ein Eingabefeld muss einen Kraft- oder Momentenwert beinhalten"};

// Expects whole groups. A cylinder group {12, 3, x, y, z} becomes {7, type, 12, 3, 0, x, y, z}:
// the leading 7 counts the numbers behind it, and the 0 stands where other records have their
// curve.
std::vector<int> bedingungen(int schluessel, std::span<const int> w) {
  if (schluessel != zylinderlager) return bedingungen_bilden(schluessel == lager ? R_VERSCHIEBUNG : R_PUNKTLAST, w);
  std::vector<int> neu;
  for (std::size_t k = 0; k < w.size(); k += 5)
    neu.insert(neu.end(), {7, R_ZYLINDERLAGERUNG, w[k], w[k + 1], 0, w[k + 2], w[k + 3], w[k + 4]});
  return neu;
}
constexpr Text zylindereingaben[] = {stuetzpunkt, achsen[0], achsen[1], achsen[2]};
// The curve is at index 2 of a group of four: node, direction, curve, value.
constexpr Bedingungstafel tafel = {
    .bedingungen = bedingungen, .eingaben = werteingaben, .funktion = funktion, .kurve = 2, .schritt = 4, .hinweise = hinweise};
constexpr Bedingungstafel zylindertafel = {.bedingungen = bedingungen, .eingaben = zylindereingaben, .hinweise = hinweise};
const Bedingungstafel& gezeigte_tafel() { return key_lesen() == zylinderlager ? zylindertafel : tafel; }

// Forces by curve: the nodes that bear them, and the sum in each direction.
struct Summe {
  // A set, so that a node with forces in x and in y counts once.
  std::set<int> knoten;
  std::map<int, double> werte;
};
using Summen = std::map<int, Summe>;

void summen_zeigen(std::vector<Hinweis>& hinweise, Text text, const Summen& summen) {
  constexpr Text richtungen[] = {"x", "y", "z", "Mx", "My", "Mz"};
  for (const auto& [kurve, summe] : summen) {
    Hinweis& h = hinweise.emplace_back(formatiert(physik_sprache(text), static_cast<int>(summe.knoten.size())));
    if (kurve) h.text += std::string(amplitudenname(kurve)) + " ";
    for (const auto& [richtung, wert] : summe.werte)
      h.werte.push_back(formatiert("%s: %s", richtungen[richtung - 1], kurze_zahl(static_cast<float>(wert), 6)));
  }
}

// A force goes to each node of a face, and few have as many in mind as there are.
void summe_zeigen() {
  const Abgleich a = offener_abgleich(tafel);
  const std::span<const int> neu = a.neue;
  // Adds one force at one node. With 2.5 in x on four nodes the line tells 4 nodes and x: 10. A
  // curve has its own sum, as loads with different curves do not act together at all times.
  const auto dazu = [](Summen& summen, const int* last, int knoten) {
    Summe& s = summen[last[RW_AMPLITUDE]];
    s.knoten.insert(knoten);
    s.werte[last[RW_STELLE]] += static_cast<double>(integer2float(last[RW_WERT]));
  };
  Summen kommende, weichende, bleibende;
  // Force records are 6 numbers long, the count included. The fixed step holds only because
  // hinweise_erneuern calls this for loads alone; cylinder records have 8.
  for (std::size_t i = 0; i < neu.size(); i += 6) dazu(kommende, &neu[i], neu[i + RW_ZIEL]);
  // One condition may stand for several nodes, so the node comes from the part and not from the
  // record.
  for (const Bedingungsteil& t : a.weichen) dazu(weichende, randbedingungen_lesen(t.bedingung), t.ziel);
  for (const Bedingungsteil& t : a.bleiben) dazu(bleibende, randbedingungen_lesen(t.bedingung), t.ziel);
  std::vector<Hinweis> hinweise;
  summen_zeigen(hinweise, "%i Knoten, zusammen ", kommende);
  summen_zeigen(hinweise, "ersetzt ", weichende);
  summen_zeigen(hinweise, "dazu bleibt ", bleibende);
  hinweise_zeigen(tafel, hinweise);
}

void hinweise_erneuern() { key_lesen() == kraefte ? summe_zeigen() : abgleich_zeigen(gezeigte_tafel()); }

bool oeffnen(Text) {
  const bool kraft = key_lesen() == kraefte;
  funktionen_eintragen(funktion);
  for (const Eingabefeld& f : felder) {
    const auto& texte = kraft ? f.kraft : f.lager;
    // A new support starts with all three translations held at 0.0 and the rotations left empty.
    // Loads start with six empty entries.
    kwEntry_Text_setzen(f.eingabe, !kraft && &f < felder + 3 ? "0.0" : "");
    kwLabel_Text_setzen(f.beschriftung, physik_sprache(texte.beschriftung));
    // The tooltip has the name of its entry with another prefix: EY_LagerungXDrehung gives
    // TP_LagerungXDrehung.
    kwTooltip_Text_setzen("TP_" + std::string(f.eingabe.substr(3)), physik_sprache(texte.tooltip));
  }
  hinweise_erneuern();
  return true;
}

// Nodes that turn: of shells, beams and constraints.
std::vector<char> drehbare_knoten() {
  // One longer than the number of nodes, because nodes count from 1 and are used as the index.
  std::vector<char> drehbar(static_cast<std::size_t>(knoten_anzahl()) + 1);
  // The first number is the length of the list. Elements name a node in each place, constraints
  // only in places 1, 3, 5 and so on, hence the step of 2.
  const auto merken = [&](const int* knoten, int schritt) {
    for (int i = 1; i <= knoten[0]; i += schritt) drehbar[knoten[i]] = 1;
  };
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementgestalt(elementtyp_lesen(e)).freiheitsgrade == 6) merken(elementknoten_lesen(e), 1);
  for (int m = 1; m <= mpc_anzahl(); ++m) merken(mpcknoten_lesen(m), 2);
  return drehbar;
}

// A node without an element may still become the reference node of a constraint.
bool einer_dreht_sich(std::span<const int> knoten) {
  const std::vector<char> drehbar = drehbare_knoten();
  return std::ranges::any_of(knoten, [&](int k) { return drehbar[k] || elementanzahl_am_knoten(k) == 0; });
}

// Solids have no rotations: what turns them would be lost. To hold all six directions is the custom.
int werte_aufnehmen(std::span<const int> knoten) {
  const bool kraft = key_lesen() == kraefte;
  // Looks at the three rotations only. For a support, 0 does not count as turning, so holding all
  // six directions passes on solids too, while 0.1 does count. A moment counts even when it is 0,
  // and so does a negative result of the reading.
  const bool drehung = std::ranges::any_of(std::span(werteingaben).subspan(3), [&](Text e) {
    float wert = 0;
    const int zahlen = zahlen_lesen(e, {&wert, 1});
    return zahlen < 0 || (zahlen > 0 && (kraft || wert != 0));
  });
  // One node that can turn is enough to let the whole pick through.
  if (drehung && !einer_dreht_sich(knoten))
    return ablehnen(kraft ? "keiner der ausgewaehlten Knoten kann ein Moment aufnehmen"
                          : "keiner der ausgewaehlten Knoten kann sich drehen");
  return knotengroessen_aufnehmen(tafel, kraft ? lasten : verschiebungen, knoten);
}

int zylinder_aufnehmen(std::span<const int> knoten) {
  float punkt[3];
  if (!werte_lesen(stuetzpunkt, punkt)) return 0;
  // Any count below three is refused, since the axis needs a full point.
  if (zahlen_lesen(stuetzpunkt, punkt) < 3) return ablehnen("es ist kein Stuetzpunkt angegeben");
  // Gives 1, 2 or 3 for x, y or z. The search relies on one button being marked, as the first is
  // from the start.
  const int achse = static_cast<int>(std::ranges::find_if(achsen, kwRadiobutton_Markierung_lesen) - achsen) + 1;
  std::vector<int> eintrag;
  for (const int k : knoten)
    eintrag.insert(eintrag.end(), {k, achse, float2integer(punkt[0]), float2integer(punkt[1]), float2integer(punkt[2])});
  return auswahl_eintragen(zylindertafel, zylinderlager, std::move(eintrag));
}

int aufnehmen() {
  const std::vector<int> knoten = knoten_uebernehmen();
  return key_lesen() == zylinderlager ? zylinder_aufnehmen(knoten) : werte_aufnehmen(knoten);
}

// The solver keeps a cylindrical support from moving towards or away from its axis, and knows no such direction on the axis
// itself. The rest of what must not move is held by ordinary supports.
int uebrige_richtungen(const int* zylinder, bool drehbar) {
  // Directions are bits: 1, 2, 4 for moving along x, y, z and 8, 16, 32 for turning about them. An
  // axis along z, number 3, gives 4.
  const int achse = 1 << (zylinder[RW_STELLE] - 1);
  const float* ort = knotenkoordinaten(zylinder[RW_ZIEL]);
  bool auf_der_achse = true;
  // Compares only the two coordinates across the axis, and exactly: a node a tiny bit beside it
  // counts as off the axis.
  for (int i = 0; i < 3; ++i)
    if (!(achse >> i & 1)) auf_der_achse &= ort[i] == integer2float(zylinder[RW_WERT + i]);
  // For an axis along z, a node off the axis is held in 4, one on the axis in 7. If the node can
  // turn, 3 << 3 = 24 is added, which makes 28 or 31. Bit 32, the turn about the axis itself,
  // stays free.
  return (auf_der_achse ? 7 : achse) | (drehbar ? (7 & ~achse) << 3 : 0);
}

void zylinder_vervollstaendigen(std::span<const int> neu) {
  std::vector<const int*> letzte(static_cast<std::size_t>(knoten_anzahl()) + 1);  // of each node
  // Records differ in length, so the step is the leading count plus one. A later record overwrites
  // an earlier one: if an ordinary support follows the cylinder at a node, that node gets no
  // addition. The pointers reach into neu, which must stay unchanged meanwhile.
  for (const int* b = neu.data(); b < neu.data() + neu.size(); b += b[0] + 1) letzte[b[RW_ZIEL]] = b;
  const std::vector<char> drehbar = drehbare_knoten();
  std::vector<int> dazu;
  for (const int* b : letzte)
    if (b && b[RW_TYP] == R_ZYLINDERLAGERUNG)
      dazu.insert(dazu.end(), {5, R_VERSCHIEBUNG, b[RW_ZIEL], uebrige_richtungen(b, drehbar[b[RW_ZIEL]]), 0, float2integer(0)});
  randbedingungen_anwenden(dazu);
}

int speichern() {
  if (!speichern_erlaubt(gezeigte_tafel())) return 0;
  // The records and the question about cylinders are both settled before saving, so neither
  // depends on what saving leaves in the journal. The additions come last, on top of the supports
  // they complete.
  const std::vector<int> neu = offene_bedingungen(tafel);
  const bool mit_zylindern = !journal_lesen(zylinderlager).empty();
  bedingungen_speichern(neu);
  if (mit_zylindern) zylinder_vervollstaendigen(neu);
  return 1;
}

// A change of type only renews the hints, which then belong to the other set of entries. The rest
// is left to the common handling, which gets the three methods of this panel.
int auswerten(int ereignis) {
  if (ereignis == benutzung_gewechselt) return hinweise_erneuern(), 0;
  return bedingungen_auswerten(gezeigte_tafel(), ereignis, aufnehmen, speichern, hinweise_erneuern);
}

}  // namespace

// The extern is needed: a const at namespace level would otherwise be visible in this file only.
// The help named here is that of the supports; the mode for loads brings its own.
extern const Dialog dialog_lagerung = {.name = "Lagerung",
                                       .auswerten = auswerten,
                                       .oeffnen = oeffnen,
                                       .modi = modi,
                                       .teile = teile,
                                       .steuerungen = steuerungen,
                                       .modusbox = typbox,
                                       .merkmale = NUR_ANSICHT | MIT_ZWISCHENKNOTEN | EINGABEN_VERFOLGEN,
                                       .sprache = physik_sprache,
                                       .vorschauen = vorschauen,
                                       .hilfe = "physik/FestigkeitsberechnungLagerungenErzeugen"};

}  // namespace korvex
