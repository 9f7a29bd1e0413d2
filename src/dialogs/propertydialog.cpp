// Properties: the dialog that changes the section of one, and the commands that hide its elements and colour them.
//
// What nobody touched stays word by word: integration points, the material of each layer. Only a general section, which never
// yields, becomes an ordinary shell with the first change.
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

#include "graphics/ansichtsbild.h"
#include "mesh/elementmass.h"
#include "mesh/oberflaechen.h"
#include "model/element.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/vektor.h"
#include "model/verweise.h"
#include "toolkit/auswahlliste.h"
#include "toolkit/button.h"
#include "toolkit/container.h"
#include "toolkit/eingabe.h"
#include "toolkit/tastenfilter.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/ergebnisparameter.h"
#include "viewer/rueckfragen.h"
#include "viewer/teile.h"

namespace korvex {

namespace {

// Fills a dialog from one property record and turns its fields back into a new record. Static
// tables describe the widgets; oeffnen resets them, shows the panel for the property's type and
// fills it, and anordnen stacks what is unfolded. On OK, speichern copies the record into a
// Fassung, lets the input functions change only what beruehrt reports, and writes nothing until
// the checks have passed and something differs. The new record then takes over from the old one.
// The tree commands at the end work apart from this, on element visibility and property colours.
constexpr int anordnung = 11;
// What may be typed: so many numbers, without or with a sign.

constexpr Text name = "EY_PropertyName", material = "CX_PropertyMaterial", kopf = "CO_PropertyNameMaterial",
               stab = "CO_PropertyZugstab", stabflaeche = "EY_PropertyZugstabQuerschnitt", balken = "CO_PropertyBalken",
               allgemein = "RB_PropertyBalkenAllgemein", allgemein_tafel = "CO_PropertyBalkenAllgemein",
               balkenflaeche = "EY_PropertyBalkenQuerschnitt", biegung = "EY_PropertyBalkenBiegung",
               torsion = "EY_PropertyBalkenTorsion", vollkreis = "RB_PropertyBalkenVollkreis",
               vollkreis_tafel = "CO_PropertyBalkenVollkreis", radius = "EY_PropertyBalkenVollkreis",
               hohlkreis = "RB_PropertyBalkenHohlkreis", hohlkreis_tafel = "CO_PropertyBalkenHohlkreis",
               rohr = "EY_PropertyBalkenHohlkreis", richtung_tafel = "CO_PropertyBalkenRichtungsvektor",
               richtung = "EY_PropertyBalkenRichtungsvektor", schale = "CO_PropertySchale",
               einlagig = "RB_PropertySchaleEinlagig", einlagig_tafel = "CO_PropertySchaleEinlagig",
               wandstaerke = "EY_PropertySchaleEinlagig", mehrlagig = "RB_PropertySchaleMehrlagig",
               mehrlagig_tafel = "CO_PropertySchaleMehrlagig", lagen = "TB_PropertySchaleMehrlagig", solid = "CO_PropertySolid",
               ohne_richtung = "RB_PropertySolidNichtOrientiert", mit_richtung = "RB_PropertySolidOrientiert",
               achsen_tafel = "CO_PropertySolidOrientiert", x_achse = "EY_PropertySolidXAchse",
               y_achse = "EY_PropertySolidYAchse", als_schale = "RB_PropertySolidalsSchale", masse_tafel = "CO_PropertyMasse",
               masse = "EY_PropertyMasse";

constexpr Dialogmodus modi[] = {
    {.schluessel = 2210, .menue = "MI_Property2Bearbeiten", .titel = "Property", .speichern = "Property speichern"}};
// Each row names a widget, its parent, then x, y, width and height inside that parent; a parent
// stands before its children. Radio buttons and panels that fold share provisional positions here,
// because anordnen places them. An entry needs the prefix EY_ in its name, since oeffnen clears
// the fields by it.
constexpr Dialogteil teile[] = {
    {kopf, "", 0, 0, 215, 100},
    {"LB_PropertyName", kopf, 10, 0, 204, 20, "Propertyname:"},
    {name, kopf, 90, 25, 124, 20, "", "", 0, NUR_LESEN},
    {"LB_PropertyMaterial", kopf, 10, 50, 204, 20, "Materialname:"},
    {material, kopf, 90, 75, 124, 20},
    {stab, "", 0, 0, 215, 45},
    {"LB_PropertyZugstabQuerschnitt", stab, 10, 0, 204, 20, "Querschnitt:"},
    {stabflaeche, stab, 90, 25, 124, 20, "", "bei Zugstaeben muss eine Querschnittsflaeche definiert werden", EINGABE_GROESSE},
    {balken, "", 0, 0, 215, 270},
    {allgemein, balken, 10, 0, 204, 20, "allgemein",
     "der Querschnitteinfluss wird mit Querschnittsflaeche, Flaechentraegeheitsmomente und Torsionsflaechentraegheitsmoment "
     "beschrieben"},
    {vollkreis, balken, 10, 0, 204, 20, "Vollkreis", "der Querschnitteinfluss wird mit dem Radius bestimmt"},
    {hohlkreis, balken, 10, 0, 204, 20, "Hohlkreis", "der Querschnitteinfluss wird mit Radius und Wandstaerke bestimmt"},
    {allgemein_tafel, balken, 0, 25, 215, 145},
    {"LB_PropertyBalkenQuerschnitt", allgemein_tafel, 30, 0, 184, 20, "Querschnitt:"},
    {balkenflaeche, allgemein_tafel, 90, 25, 124, 20, "",
     "fuer die Zugstabeigenschaften benoetigt der Balken eine Querschnittsflaeche", EINGABE_GROESSE},
    {"LB_PropertyBalkenBiegung", allgemein_tafel, 30, 50, 184, 20, "B-Traegheit Iyy Iyz Izz:"},
    {biegung, allgemein_tafel, 90, 75, 124, 20, "",
     "fuer die Biegeeigenschaften benoetigt der Balken zwei Flaechentraegeheitsmomente Iyy und Izz sowie das "
     "Deviationsmoment Iyz;Der Vektor ist die y-Achse des Querschnitts: Izz zaehlt fuer Lasten in seiner Richtung, Iyy fuer Lasten quer dazu",
     EINGABE_DREI_ZAHLEN},
    {"LB_PropertyBalkenTorsion", allgemein_tafel, 30, 100, 184, 20, "T-Traegheit It:"},
    {torsion, allgemein_tafel, 90, 125, 124, 20, "",
     "fuer die Torsioneigenschaften benoetigt der Balken ein Torsionsflaechentraegeheitsmoment It", EINGABE_GROESSE},
    {vollkreis_tafel, balken, 0, 0, 215, 45},
    {"LB_PropertyBalkenVollkreis", vollkreis_tafel, 30, 0, 184, 20, "Radius:"},
    {radius, vollkreis_tafel, 90, 25, 124, 20, "", "", EINGABE_GROESSE},
    {hohlkreis_tafel, balken, 0, 0, 215, 45},
    {"LB_PropertyBalkenHohlkreis", hohlkreis_tafel, 30, 0, 184, 20, "Radius und Wandstaerke:"},
    {rohr, hohlkreis_tafel, 90, 25, 124, 20, "", "", EINGABE_ZWEI_GROESSEN},
    {richtung_tafel, balken, 0, 0, 215, 45},
    {"LB_PropertyBalkenRichtungsvektor", richtung_tafel, 10, 0, 204, 20, "Querrichtungsvektor:"},
    {richtung, richtung_tafel, 90, 25, 124, 20, "",
     "um die Lage des balkenspezifischen Koordinatensystem festzulegen, wird ein dreidimensionaler Vektor benoetigt, der "
     "nicht in Richtung der Balken zeigen darf;Er ist die y-Achse des Querschnitts: Izz zaehlt fuer Lasten in seiner Richtung, Iyy quer dazu",
     EINGABE_DREI_ZAHLEN},
    {schale, "", 0, 0, 215, 100},
    {einlagig, schale, 10, 0, 204, 20, "einlagig", "der Materialaufbau ist ueber der Wandstaerke konstant"},
    {mehrlagig, schale, 10, 0, 204, 20, "mehrlagig (Composite)",
     "der Materialaufbau in Wandstaerkenrichtung besteht aus mehreren Schichten"},
    {einlagig_tafel, schale, 0, 25, 215, 50},
    {"LB_PropertySchaleEinlagig", einlagig_tafel, 30, 0, 184, 20, "Wandstaerke:"},
    {wandstaerke, einlagig_tafel, 90, 25, 124, 20, "", "bei Flaechenelementen muss eine Wandstaerke definiert werden",
     EINGABE_GROESSE},
    {mehrlagig_tafel, schale, 0, 50, 215, 105},
    {"LB_PropertySchaleMehrlagig", mehrlagig_tafel, 30, 0, 184, 20, "Lagenstaerke und Winkel:"},
    {lagen, mehrlagig_tafel, 90, 25, 124, 80, "",
     "jede Zeile definiert mit einer Lagenstaerke und einem Faserwinkel eine Materialschicht, zum Beispiel:;1.0  45.0;1.0  "
     "-45.0",
     EINGABE_ZWEI_ZAHLEN},
    {solid, "", 0, 0, 215, 75},
    {ohne_richtung, solid, 10, 0, 204, 20, "keine Orientierung",
     "das Material ist isotrop, oder in Richtung des globalen Koordinatensystems orientiert"},
    {mit_richtung, solid, 10, 25, 204, 20, "mit Orientierung",
     "die Orientierung eines orthotropen Materials kann angegeben werden"},
    {als_schale, solid, 10, 50, 204, 20, "als Schale verwenden",
     "Prismen und Hexaeder werden bei der Berechnung zu Flaechenelementen umgewandelt"},
    {achsen_tafel, solid, 0, 50, 215, 100},
    {"LB_PropertySolidXAchse", achsen_tafel, 30, 0, 184, 20, "lokale x-Achse:"},
    {x_achse, achsen_tafel, 90, 25, 124, 20, "", "Definition der lokalen x-Achse, in welcher der erste Emodul wirksam ist",
     EINGABE_DREI_ZAHLEN},
    {"LB_PropertySolidYAchse", achsen_tafel, 30, 50, 184, 20, "Querrichtungsvektor:"},
    {y_achse, achsen_tafel, 90, 75, 124, 20, "",
     "Quervektor zur Definition des lokalen Koordinatensystem, bevorzugt die lokale y-Achse", EINGABE_DREI_ZAHLEN},
    {masse_tafel, "", 0, 0, 215, 45},
    {"LB_PropertyMasse", masse_tafel, 10, 0, 204, 20, "Masse:"},
    {masse, masse_tafel, 90, 25, 124, 20, "",
     "den Massenelementen muss eine Masse zugeordnet werden. In mm und N ist sie in t anzugeben: 12 kg sind 0.012",
     EINGABE_GROESSE},
    {"CO_Property_OkAbbrechen", "", 0, 0, 215, 40},
};
// Each radio button raises the event anordnung, which auswerten answers with a new layout, so the
// panel of the chosen kind unfolds at once.
constexpr Steuerung steuerungen[] = {{allgemein, anordnung},    {vollkreis, anordnung}, {hohlkreis, anordnung},
                                     {einlagig, anordnung},     {mehrlagig, anordnung}, {ohne_richtung, anordnung},
                                     {mit_richtung, anordnung}, {als_schale, anordnung}};

// In the order of Balkenquerschnitt.
constexpr Klappzeile querschnitte[] = {{allgemein, allgemein_tafel}, {vollkreis, vollkreis_tafel}, {hohlkreis, hohlkreis_tafel}};
constexpr Klappzeile schalenarten[] = {{einlagig, einlagig_tafel}, {mehrlagig, mehrlagig_tafel}};
// Two of the three kinds have no panel: only the oriented solid asks for further input.
constexpr Klappzeile solidarten[] = {{ohne_richtung}, {mit_richtung, achsen_tafel}, {als_schale}};

// Works from the inside out: aufklappen yields the height used up by the radio buttons and the
// open panel, the containers get their heights from it, and dialog_anordnen comes last because it
// needs them. With y = 120 the direction vector sits at 120 and the beam container becomes 165
// high.
void anordnen() {
  const int y = aufklappen(querschnitte);
  kwContainer_Abmessungen_setzen(richtung_tafel, 0, y, 215, 45);
  kwContainer_Abmessungen_setzen(balken, 0, 0, 215, y + 45);
  kwContainer_Abmessungen_setzen(schale, 0, 0, 215, aufklappen(schalenarten));
  kwContainer_Abmessungen_setzen(solid, 0, 0, 215, aufklappen(solidarten));
  dialog_anordnen();
}

// ---- Opening

struct Propertytafel {
  int typ;
  Text container;
};
// Both shell types share one container, so a container may occur in more than one row.
constexpr Propertytafel tafeln[] = {{PROPERTY_STAB, stab},     {PROPERTY_BALKEN, balken},
                                    {PROPERTY_SCHALE, schale}, {PROPERTY_ALLGEMEINE_SCHALE, schale},
                                    {PROPERTY_SOLID, solid},   {PROPERTY_MASSE, masse_tafel}};

// The record begins with the number of its values; the copy leaves that count out, so {2, a, b}
// becomes {a, b}. A property without values gives an empty vector. speichern puts the count back
// before writing.
std::vector<int> propertywerte(int property) {
  const int* werte = propertywerte_lesen(property);
  return werte ? std::vector(werte + 1, werte + 1 + werte[0]) : std::vector<int>{};
}

// A layered property has a negative material number and its real materials in the layers, so the
// first layer speaks for all. Without layers a negative number becomes 0, which
// materialien_eintragen takes as no choice.
int material_der_property(int property) {
  const std::span<const Laminatlage> lagen = lagen_lesen(property);
  return lagen.empty() ? std::max(propertymaterial_lesen(property), 0) : lagen[0].material;
}

// The list is emptied first because the dialog can be opened repeatedly and the rows would pile
// up. Material numbers start at 1, which leaves 0 free for the prompt; material_eingeben refuses a
// text that yields no material number.
void materialien_eintragen(int gewaehlt) {
  kwElementtoechter_loeschen(material);
  for (int m = 1; m <= material_anzahl(); ++m) boxzeile_anlegen(material, materialname(m));
  kwCombobox_Text_setzen(material, gewaehlt ? materialname(gewaehlt) : physik_sprache("Material waehlen"));
}

// The kind counts from 1 in the record and from 0 in querschnitte, hence the minus one. Kind 0
// means no section yet: the general one stays marked and the fields stay empty, as oeffnen left
// them.
void balken_zeigen(int property) {
  const Querschnitt q = querschnitt_lesen(property);
  if (!q.art) return;
  kwRadiobutton_Markierung_setzen(querschnitte[q.art - 1].radio);
  if (q.art == QUERSCHNITT_KREIS) zahlen_zeigen(radius, q.werte);
  if (q.art == QUERSCHNITT_ROHR) zahlen_zeigen(rohr, q.werte);
  // The five values lie in the order area, Iyy, Iyz, Izz, It; allgemein_eingeben reads them back
  // into the same places.
  if (q.art == QUERSCHNITT_ALLGEMEIN) {
    zahlen_zeigen(balkenflaeche, q.werte.first(1));
    zahlen_zeigen(biegung, q.werte.subspan(1, 3));
    zahlen_zeigen(torsion, q.werte.subspan(4, 1));
  }
  float vektor[3];
  ablegen(q.orientierung, vektor);
  zahlen_zeigen(richtung, vektor);
}

void schale_zeigen(int property) {
  // The sign of the material number decides: negative means the values are layers, otherwise they
  // describe a single wall.
  const bool geschichtet = propertymaterial_lesen(property) < 0;
  kwRadiobutton_Markierung_setzen(geschichtet ? mehrlagig : einlagig);
  if (!geschichtet) return zahl_zeigen(wandstaerke, static_cast<float>(schalendicke(property)));
  // Thickness and angle are laid out flat, two numbers to a row: layers of 1.0 at 45 and 1.0 at
  // -45 give {1, 45, 1, -45}.
  std::vector<float> paare;
  for (const Laminatlage& l : lagen_lesen(property)) paare.insert(paare.end(), {l.dicke, l.winkel});
  tabelle_zeigen(lagen, 2, paare);
}

// The record may have points on the axes and an origin, the fields have directions.
void solid_zeigen(int property) {
  const int system = propertykoordinatensystem_lesen(property);
  const bool schale = propertyphysik_lesen(property) & PHYSIK_ALS_SCHALE;
  // A coordinate system takes precedence over the shell flag, so a property with both is shown as
  // oriented.
  kwRadiobutton_Markierung_setzen(system ? mit_richtung : schale ? als_schale : ohne_richtung);
  if (!system) return;
  const float* a = koordinatensystemachsen_lesen(system);
  // The nine numbers are a point on x, a point for y and the origin. With the origin at (10, 0, 0)
  // and the x point at (11, 0, 0) the field shows 1 0 0. Systems written by system_schreiben have
  // a zero origin, so the numbers come back as typed.
  const float x[] = {a[0] - a[6], a[1] - a[7], a[2] - a[8]}, y[] = {a[3] - a[6], a[4] - a[7], a[5] - a[8]};
  zahlen_zeigen(x_achse, x);
  zahlen_zeigen(y_achse, y);
}

// Everything is reset before the type is looked at, because the widgets still hold the previous
// property and the functions below fill only the fields their record has values for.
bool oeffnen(Text objekt) {
  const int property = propertynummer_bestimmen(objekt);
  if (!property) return false;
  const int typ = propertytyp_lesen(property);
  for (const Dialogteil& t : teile)
    if (t.name.starts_with("EY_")) kwEntry_Text_setzen(t.name, "");
  // The layer table does not carry the EY_ prefix, so the loop above passes it by.
  tabelle_zeigen(lagen, 2, {});
  // One button in each group has to be marked even if the record names no kind, since marke_suchen
  // relies on it.
  for (const Text radio : {allgemein, einlagig, ohne_richtung}) kwRadiobutton_Markierung_setzen(radio);
  // Hiding and showing need two passes. In a single one the row of the general shell would hide
  // the container that the row of the ordinary shell had just shown.
  for (const Propertytafel& t : tafeln) kwContainer_Sichtbarkeit_setzen(t.container, 0);
  for (const Propertytafel& t : tafeln)
    if (t.typ == typ) kwContainer_Sichtbarkeit_setzen(t.container, 1);
  kwContainer_Sichtbarkeit_setzen(kopf, typ != PROPERTY_MASSE);
  // Filled even for a mass, whose head is hidden: speichern finds the property through this field.
  kwEntry_Text_setzen(name, objekt);
  materialien_eintragen(material_der_property(property));

  const std::vector<int> werte = propertywerte(property);
  switch (typ) {
    case PROPERTY_STAB:
    case PROPERTY_MASSE:
      // Values are stored as integers that carry the bits of a float, so they are converted back
      // and not cast.
      if (!werte.empty()) zahl_zeigen(typ == PROPERTY_STAB ? stabflaeche : masse, integer2float(werte[0]));
      break;
    case PROPERTY_BALKEN: balken_zeigen(property); break;
    case PROPERTY_SCHALE:
    case PROPERTY_ALLGEMEINE_SCHALE: schale_zeigen(property); break;
    case PROPERTY_SOLID: solid_zeigen(property); break;
    default: break;
  }
  // Has to follow the filling, because the layout depends on which radio buttons are marked.
  anordnen();
  return true;
}

// ---- OK. What the fields make of the record; `false` after a message

struct Fassung {
  // The state of a record while it is being edited. speichern keeps one untouched as a reference
  // and compares the two; floats are compared by their bits here, as they sit in integers. Axes
  // that were entered always count as a change, because the reference has none.
  int typ = 0, material = 0, physik = 0, system = 0;
  // Without the leading count, floats as bits. Rod and mass: the value first. Beam: kind,
  // dimensions, three components of the vector. Plain shell: thickness, integration points.
  // Layers: four numbers each.
  std::vector<int> werte;
  std::optional<std::array<float, 6>> achsen = {};  // of a system that is still to be written
  bool operator==(const Fassung&) const = default;
};

// Only a mass needs none.
bool material_eingeben(Fassung& p) {
  if (p.typ == PROPERTY_MASSE) return true;
  // Checked even if nobody touched the field, so a property without a material cannot be saved
  // with another change.
  const int gewaehlt = materialnummer_bestimmen(text_lesen(material));
  if (!gewaehlt) return ablehnen("es muss ein Material ausgewaehlt werden");
  if (p.material >= 0 && beruehrt({material})) p.material = gewaehlt;  // layers have theirs in their rows
  return true;
}

// One value that may be 0.
bool wert_eingeben(Fassung& p, Text entry, Text meldung) {
  float wert = 0;
  if (!beruehrt({entry})) return true;
  if (!werte_lesen(entry, {&wert, 1})) return false;
  if (wert < 0) return ablehnen(meldung);
  // Makes room in an empty record, but keeps whatever follows the first value in a longer one.
  p.werte.resize(std::max<std::size_t>(p.werte.size(), 1));
  p.werte[0] = float2integer(wert);
  return true;
}

// Reading stops at the first field that yields no numbers. After that each check runs and richtig
// only collects, so several wrong values are reported in one go.
bool allgemein_eingeben(std::span<float> m) {
  if (!werte_lesen(balkenflaeche, m.first(1)) || !werte_lesen(biegung, m.subspan(1, 3)) || !werte_lesen(torsion, m.last(1)))
    return false;
  // In double, since the products below can leave the range of a float: 1e20 squared is 1e40. With
  // Iyy 4, Izz 9 and Iyz 7 the test finds 49 > 36 and refuses.
  const double iyy = m[1], iyz = m[2], izz = m[3];
  bool richtig = true;
  if (m[0] <= 0) richtig = ablehnen("der Querschnitt muss groesser null sein");
  if (iyy <= 0 || izz <= 0) richtig = ablehnen("die Flaechentraegheitsmomente Iyy und Izz muessen groesser null sein");
  if (iyz * iyz > iyy * izz)
    richtig = ablehnen("das Produkt Iyy * Izz muss groesser als das Quadrat des Deviationsmoment Iyz sein");
  if (m[4] <= 0) richtig = ablehnen("das Torsionsflaechentraegheitsmoment It muss groesser null sein");
  return richtig;
}

bool vollkreis_eingeben(std::span<float> masse) {
  if (!werte_lesen(radius, masse)) return false;
  return masse[0] > 0 || ablehnen("der Radius muss groesser null sein");
}

// masse[0] is the radius, masse[1] the wall: radius 10 with wall 12 is refused.
bool hohlkreis_eingeben(std::span<float> masse) {
  if (!werte_lesen(rohr, masse)) return false;
  if (masse[0] <= 0 || masse[1] <= 0) return ablehnen("der Radius und die Wandstaerke muessen groesser null sein");
  return masse[1] <= masse[0] || ablehnen("der Radius muss groesser wie die Wandstaerke sein");
}

// Indexed by the kind minus one, so its order must match querschnitte. A new kind needs a row in
// both.
constexpr bool (*querschnitt_eingeben[])(std::span<float> masse) = {allgemein_eingeben, vollkreis_eingeben, hohlkreis_eingeben};

// Gives the index of the first marked row. With none marked it would be the number of rows, one
// past the end, and balken_eingeben uses the result as an index; oeffnen therefore marks one
// beforehand.
int marke_suchen(std::span<const Klappzeile> zeilen) {
  const auto z = std::ranges::find_if(zeilen, [](const Klappzeile& z) { return kwRadiobutton_Markierung_lesen(z.radio); });
  return static_cast<int>(z - zeilen.begin());
}

// Takes the vector off the end, renews the section if one of its widgets was touched, and puts the
// vector back. A general section ends up with nine values: kind, five dimensions, three
// components. Faults in section and vector can both be reported before it returns.
bool balken_eingeben(Fassung& p) {
  bool richtig = true;
  std::vector<int> vektor = p.werte.size() >= 3 ? std::vector(p.werte.end() - 3, p.werte.end()) : std::vector<int>(3);
  if (beruehrt({allgemein, vollkreis, hohlkreis, balkenflaeche, biegung, torsion, radius, rohr})) {
    const int art = marke_suchen(querschnitte) + 1;
    std::vector<float> masse(querschnittswerte(art));
    richtig = querschnitt_eingeben[art - 1](masse);
    p.werte = {art};
    for (const float mass : masse) p.werte.push_back(float2integer(mass));
  } else if (p.werte.size() >= 3) {
    // An untouched section keeps its values bit for bit; only the vector goes, as it is appended
    // again below and would otherwise stand there twice.
    p.werte.resize(p.werte.size() - 3);
  }
  if (beruehrt({richtung})) {
    std::array<float, 3> v{};
    if (!werte_lesen(richtung, v))
      richtig = false;
    else if (v == std::array<float, 3>{})
      richtig = ablehnen("der Querrichtungsvektor muss ungleich null sein");
    for (std::size_t i = 0; i < 3; ++i) vektor[i] = float2integer(v[i]);
  }
  p.werte.insert(p.werte.end(), vektor.begin(), vektor.end());
  return richtig;
}

constexpr int stuetzstellen = 5;  // through the thickness of a new shell or layer

// A wall that was made of layers becomes a plain shell with the chosen material, and the other way round.
bool wand_eingeben(Fassung& p) {
  if (!beruehrt({einlagig, mehrlagig, wandstaerke})) return true;
  float t = 0;
  if (!werte_lesen(wandstaerke, {&t, 1})) return false;
  if (t <= 0) return ablehnen("die Wandstaerke muss groesser null sein");
  // Values of former layers mean something else, so the wall starts afresh with five integration
  // points. For a wall that already was one, only the thickness is replaced and its points stay.
  if (p.material < 0 || p.werte.empty()) p.werte = {0, stuetzstellen};
  p.werte[0] = float2integer(t);
  // material_eingeben leaves layered properties alone, so the chosen material is taken over here.
  // The line above still needs the old negative number, hence the order.
  if (p.material < 0) p.material = materialnummer_bestimmen(text_lesen(material));
  return true;
}

// Brings an angle into -180 to 180 by whole turns: 270 becomes -90, -200 becomes 160, and 540
// leaves a rest of 180, which stays.
float in_halbkreisen(float winkel) {
  const float rest = std::fmod(winkel, 360.f);
  return rest > 180 ? rest - 360 : rest < -180 ? rest + 360 : rest;
}

// Rows of thickness and angle.
bool lagen_pruefen(std::span<const float> paare) {
  // Two numbers make a layer, so the limit is 50 numbers. Of 30 rows the first 25 still have their
  // thickness checked, and the loop complains about each bad one.
  constexpr std::size_t hoechstens = 25;
  if (paare.empty()) return ablehnen("bei Mehrlagigkeit muss mindestens eine Zeilen angegeben werden");
  bool richtig = paare.size() <= 2 * hoechstens || ablehnen("die Anzahl der Lagen darf maximal 25 betragen");
  for (std::size_t i = 0; i < std::min(paare.size(), 2 * hoechstens); i += 2)
    if (paare[i] <= 0) richtig = ablehnen("die Lagenstaerke muss groesser null sein");
  return richtig;
}

// Layers keep their materials and integration points as long as their number and the chosen material stay.
bool lagen_eingeben(Fassung& p) {
  if (!beruehrt({einlagig, mehrlagig, lagen, material})) return true;
  std::vector<float> paare;
  if (!tabelle_lesen(lagen, 2, paare, 1) || !lagen_pruefen(paare)) return false;
  const int gewaehlt = materialnummer_bestimmen(text_lesen(material));
  // A copy, because alt looks into it while p.werte is cleared and refilled below. The values of a
  // plain wall are no layers and count as none.
  const std::vector<int> werte = p.material < 0 ? p.werte : std::vector<int>{};
  const std::span<const Laminatlage> alt = lagenzeilen(werte);
  // bleiben implies that alt has as many rows as were typed, and lagen_pruefen has ruled out zero,
  // so alt can be indexed below.
  const bool gleich_viele = alt.size() == paare.size() / 2, bleiben = gleich_viele && !beruehrt({material});
  // Asks only when something would be lost: differing materials, or differing integration points
  // once the number of layers changes. With materials 1 and 2, a new angle passes silently, while
  // a third row brings up the question; declining it ends the saving.
  const bool verschieden = std::ranges::any_of(
      alt, [&](const Laminatlage& l) { return l.material != alt[0].material || (l.punkte != alt[0].punkte && !gleich_viele); });
  if (verschieden && !bleiben && !bestaetigen("alle Lagen erhalten das gewaehlte Material")) return false;

  p.material = -1;
  p.werte.clear();
  for (std::size_t i = 0; i < paare.size(); i += 2) {
    // With the same number each layer keeps its own points, even under a new material. With
    // another number all take those of the first old layer, and without old layers five.
    const int punkte = alt.empty() ? stuetzstellen : alt[gleich_viele ? i / 2 : 0].punkte;
    p.werte.insert(p.werte.end(), {float2integer(paare[i]), punkte, bleiben ? alt[i / 2].material : gewaehlt,
                                   float2integer(in_halbkreisen(paare[i + 1]))});
  }
  return true;
}

// An empty field gets its own message before werte_lesen looks at it; a vector of three zeros gets
// another.
bool richtung_eingeben(Text entry, std::span<float> vektor, Text fehlt, Text null) {
  if (gekuerzt(text_lesen(entry)).empty()) return ablehnen(fehlt);
  if (!werte_lesen(entry, vektor)) return false;
  return std::ranges::any_of(vektor, [](float x) { return x != 0; }) || ablehnen(null);
}

bool achsen_eingeben(Fassung& p) {
  std::array<float, 6> achsen{};
  const std::span a = achsen;
  if (!richtung_eingeben(x_achse, a.first(3), "es muss ein Vektor der x-Achse angegeben werden",
                         "der Vektor der x-Achse muss ungleich null sein") ||
      !richtung_eingeben(y_achse, a.last(3), "es muss ein Querrichtungsvektor angegeben werden",
                         "der Querrichtungsvektor muss ungleich null sein"))
    return false;
  // The cross product is as long as both lengths times the sine of the angle, so the limit applies
  // to the sine and not to the lengths. For (1, 0, 0) and (1000, 0.0001, 0) it is 0.0001 against
  // 0.001: parallel.
  const Vektor x = vektor(&achsen[0]), y = vektor(&achsen[3]);
  if (laenge(kreuzprodukt(x, y)) < 1e-6 * laenge(x) * laenge(y))
    return ablehnen("x-Achse und Querrichtungsvektor duerfen nicht parallel sein");
  p.achsen = achsen;
  return true;
}

// Only the shell bit of the physics flags changes, the others stay. Leaving the orientation drops
// the reference to the system. The axes are read only if they or their button were touched, so an
// untouched system keeps its points and origin.
bool solid_eingeben(Fassung& p) {
  if (beruehrt({ohne_richtung, mit_richtung, als_schale})) {
    p.physik = (p.physik & ~PHYSIK_ALS_SCHALE) | (kwRadiobutton_Markierung_lesen(als_schale) ? PHYSIK_ALS_SCHALE : 0);
    if (!kwRadiobutton_Markierung_lesen(mit_richtung)) p.system = 0;
  }
  const bool neue_achsen = kwRadiobutton_Markierung_lesen(mit_richtung) && beruehrt({mit_richtung, x_achse, y_achse});
  return !neue_achsen || achsen_eingeben(p);
}

// For shells the marked button decides, not the old record, which is how a wall can turn into
// layers and back. Types without a case can still change their material.
bool eingeben(Fassung& p) {
  switch (p.typ) {
    case PROPERTY_STAB: return wert_eingeben(p, stabflaeche, "der Querschnitt muss groesser null sein");
    case PROPERTY_MASSE: return wert_eingeben(p, masse, "die Masse muss groesser null sein");
    case PROPERTY_BALKEN: return balken_eingeben(p);
    case PROPERTY_SCHALE:
    case PROPERTY_ALLGEMEINE_SCHALE: return kwRadiobutton_Markierung_lesen(mehrlagig) ? lagen_eingeben(p) : wand_eingeben(p);
    case PROPERTY_SOLID: return solid_eingeben(p);
    default: return true;
  }
}

// A general section has a thickness only.
void gewoehnliche_schale(Fassung& p) {
  if (p.typ != PROPERTY_ALLGEMEINE_SCHALE) return;
  p.typ = PROPERTY_SCHALE;
  // An ordinary shell stores integration points behind the thickness: {t} becomes {t, 5}.
  if (p.werte.size() == 1) p.werte.push_back(stuetzstellen);
}

// The present system is turned when nobody else uses it; else the property gets one of its own, under a name that is free.
int system_schreiben(const Fassung& p, int property) {
  // The count 9 and nine values, of which the last three, the origin, stay 0. Zero bits are also
  // the float 0, so the axes are plain directions.
  int werte[10] = {9};
  for (std::size_t i = 0; i < 6; ++i) werte[1 + i] = float2integer((*p.achsen)[i]);
  if (p.system) {
    // The property lets go of its system for a moment, else its own reference would count as a
    // use. It is put back before anything else happens.
    propertykoordinatensystem_schreiben(property, 0);
    const bool benutzt = benannte_saetze(KOORDINATENSYSTEME)[p.system];
    propertykoordinatensystem_schreiben(property, p.system);
    if (!benutzt) {
      // Overwrites the nine floats in place and skips the count, which the record does not hold at
      // this point. The origin becomes zero along with it.
      std::copy_n(reinterpret_cast<const float*>(werte + 1), 9, koordinatensystemachsen_lesen(p.system));
      return p.system;
    }
  }
  // Tries the property's name first, then adds a number until no system bears it: P, P(1), P(2).
  std::string name(propertyname(property));
  for (int i = 1; koordinatensystemnummer_genau_bestimmen(name); ++i)
    name = std::string(propertyname(property)) + "(" + std::to_string(i) + ")";
  return koordinatensystem_schreiben(name, werte);
}

// A new property has a vertical vector, and a frame has columns: the run would refuse them.
bool querrichtung_gilt(const Fassung& p, int property) {
  // Runs while the elements still refer to the old property number. The vector is the last three
  // values; the first beam lying along it ends the search, so there is one message and not one per
  // element.
  if (p.typ != PROPERTY_BALKEN || p.werte.size() < 3) return true;
  const int* v = &*(p.werte.end() - 3);
  const Vektor richtung{integer2float(v[0]), integer2float(v[1]), integer2float(v[2])};
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementtyp_lesen(e) == E_BALKEN && elementproperty_lesen(e) == property &&
        balken_zeigt_in_richtung(elementknoten_lesen(e), richtung))
      return ablehnen("der Querrichtungsvektor darf nicht in Richtung der Balken zeigen");
  return true;
}

// Returns 1 once the property is written and 0 if there was a message or nothing changed. Until
// the checks are through, only the copy p is altered.
int speichern() {
  const int alt = propertynummer_bestimmen(text_lesen(name));
  const Fassung vorher = {propertytyp_lesen(alt), propertymaterial_lesen(alt), propertyphysik_lesen(alt),
                          propertykoordinatensystem_lesen(alt), propertywerte(alt)};
  Fassung p = vorher;
  // The comparison has to come before gewoehnliche_schale, which changes the type and would make
  // an untouched general shell look edited.
  if (!material_eingeben(p) || !eingeben(p) || !querrichtung_gilt(p, alt) || p == vorher) return 0;
  gewoehnliche_schale(p);
  if (p.achsen) p.system = system_schreiben(p, alt);

  // The old record remains beside the new one until satz_abloesen, so its name and colour can
  // still be read. propertywerte_schreiben gets no property number and therefore has to follow
  // this call.
  const int neu = property_schreiben(propertyname(alt), p.typ, p.material);
  // Puts the count back in front: {t, 5} becomes {2, t, 5}.
  p.werte.insert(p.werte.begin(), static_cast<int>(p.werte.size()));
  propertywerte_schreiben(p.werte.data());
  propertyfarbe_schreiben(neu, propertyfarbe_lesen(alt));
  propertyphysik_schreiben(neu, p.physik);
  propertykoordinatensystem_schreiben(neu, p.system);
  satz_abloesen(PROPERTIES, alt);
  return 1;
}

int auswerten(int ereignis) {
  if (ereignis == anordnung) return anordnen(), 0;
  return ereignis == OK ? speichern() : -1;
}

// ---- Commands of the tree

enum Anzeige { EINBLENDEN, AUSBLENDEN, REST_AUSBLENDEN };

// The comparison picks the elements of the property, and for REST_AUSBLENDEN all the others. That
// command only hides: elements of the property that were hidden before stay so.
void elemente_zeigen(int wie) {
  const int property = propertynummer_bestimmen(menueobjekt());
  for (int e = 1; e <= element_anzahl(); ++e)
    if ((elementproperty_lesen(e) == property) != (wie == REST_AUSBLENDEN)) elementshow_setzen(e, wie == EINBLENDEN ? 1 : -1);
  // Hiding the rest takes every MPC along, without looking at the property. The surfaces are
  // determined afterwards, when the visibility is settled.
  for (int m = 1; m <= mpc_anzahl() && wie == REST_AUSBLENDEN; ++m) mpcshow_setzen(m, -1);
  oberflaechen_bestimmen();
  if (wie == EINBLENDEN) ergebnisgrenzen_erweitern();
  viewer_zeichnen(1);
}

// Colours 1 to 15 in turn, for everything that has faces.
void einfaerben(int) {
  // The counter moves on only for properties that take a colour, so none is skipped: the sixteenth
  // of them gets colour 1 again.
  constexpr int farben = 15;
  int farbe = 0;
  for (int p = 1; p <= property_anzahl(); ++p)
    if (property_hat_farbe(p)) propertyfarbe_schreiben(p, farbe++ % farben + 1);
  oberflaechen_bestimmen();
  viewer_zeichnen(1);
}

// The number in a row reaches the function as its argument, which lets one function serve three
// menu entries.
constexpr Befehl tabelle[] = {{"MI_Property2Einblenden", elemente_zeigen, EINBLENDEN},
                              {"MI_Property2Ausblenden", elemente_zeigen, AUSBLENDEN},
                              {"MI_Property2RestAusblenden", elemente_zeigen, REST_AUSBLENDEN},
                              {"MI_Property1Einfaerben", einfaerben}};

}  // namespace

// Constants at namespace level are local to their source file in C++; extern makes these two
// visible to the rest of the program.
extern const std::span<const Befehl> befehle_property = tabelle;
extern const Dialog dialog_property = {.name = "Property",
                                       .auswerten = auswerten,
                                       .oeffnen = oeffnen,
                                       .modi = modi,
                                       .teile = teile,
                                       .steuerungen = steuerungen,
                                       .sprache = physik_sprache,
                                       .hilfe = "physik/PropertyBearbeiten"};

}  // namespace korvex
