// The frame of every conversion: a result file of another program becomes the own one.
//
//   foreign file ─► reader of its format ─► rows of six values ─► verschiebungen_ablegen, knotenspannungen_ablegen ... ─► .bof
//
//   void format_lesen(Umwandlung& u) {
//     werte_leeren(u);
//     wertezeile(u, zuordnen(u, interne_knotennummer, 4711))[2] = 0.5f;   // both number maps stand
//     verschiebungen_ablegen(u, 1, "Volllast");
//   }
//
// Rows hold what results/fremdergebnisse.h writes: three displacements and rotations, or the stresses xx, yy, zz, xy, xz, yz
// of a solid. A shell has xx, yy, xy of its upper face and then those of its lower one, in the frame of its surface.
// The new file replaces an older one only when it is complete and holds something of this model.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "formats/bof_datei.h"
#include "formats/datenleser.h"
#include "model/nummernkarte.h"
#include "model/vektor.h"
#include "platform/datei.h"

namespace korvex {

enum Umwandlungsbits { UM_VERSCHIEBUNGEN = 1, UM_KNOTENSPANNUNGEN = 2, UM_ELEMENTSPANNUNGEN = 4 };
constexpr int UM_SPANNUNGEN = UM_KNOTENSPANNUNGEN | UM_ELEMENTSPANNUNGEN;

enum Fortschritt { OHNE_ZEILEN, ZEILEN_MIT_NUMMER, ZEILEN_MIT_NAME };

struct Umwandlung;
struct Fremdformat {
  int nummer;             // of enum Ergebnisformat
  std::string_view wort;  // in the log: "Beginn Nastranergebnisdatei in ..."
  Fortschritt fortschritt;
  void (*lesen)(Umwandlung& u);
  bool partnerziel = true;  // the partner says where the new file goes
  std::string_view datei = "ergebnisdatei";
  bool bleibt_offen = false;  // the caller appends blocks of his own and ends the file
  bool abschnitte = false;    // it tells which element has a stress: the sections of a node compete (results/abschnitte.h)
};

struct Abschnittszeilen;
struct Umwandlung {
  const Fremdformat* format;
  std::string quelle;
  int anforderung;
  bool nur_namen;  // load cases are listed; values need not be read

  Datenleser datei = {};
  std::vector<float> werte = {};
  std::vector<int> beitraege = {};  // of node or element i how many values its row holds the sum of; all 0: nobody has counted
  std::vector<char> klassen = {};   // of node i
  std::shared_ptr<Abschnittszeilen> abschnitte = {};  // their rows stand behind those of the nodes and elements
  bool nach_abschnitten = false;                      // what is in the rows came by `abschnittszeile`
  std::string ziel = {};
  Ausgabedatei ausgabe{};  // the new file; its blocks are appended under the name that it has while it grows
  int bloecke = 0;
  std::optional<float> zeit = {};          // of the load case at hand, or its frequency, where the format tells it: its name, too
  Bofschritt schritt = SCHRITT_UNBEKANNT;  // likewise
  bool getroffen = false;                  // a number of the file is one of the model
  bool fremd = false;                      // ... is none of the model
  bool schreibbar = true;
  std::string schaden = {};       // what the file lacks: said once in the log
  std::string_view hinweis = {};  // what somebody has to know who reads these results: also said in the window
  std::string_view absage = {};   // why there is nothing to show, where the usual texts do not say it
};

// A hint of every format that has forced vibrations.
constexpr std::string_view real_und_imaginaer =
    "jede Frequenz hat zwei Lastfaelle, Real- und Imaginaerteil. Die Amplitude ist die Wurzel aus der Summe ihrer Quadrate: ";

// 1 = written, and `pfad` has its name. Else a good file of before still stands.
int ergebnisdatei_umwandeln(const Fremdformat& format, int anforderung, std::string& pfad);
int lastfallnamen_auflisten(const Fremdformat& format, std::string& pfad);

// What the last conversion had to tell the user, each before the name of the file; none: all is well.
std::span<const std::string_view> umwandlungsmeldungen();
std::string_view umwandlungsmeldung();  // the last one: why there are no results, where there are none

// The index of a node or element that a result belongs to; 0 = none of this model.
int zuordnen(Umwandlung& u, const Nummernkarte& karte, int nummer);

void werte_leeren(Umwandlung& u);
inline float* wertezeile(Umwandlung& u, int index) { return &u.werte[6 * (static_cast<std::size_t>(index) - 1)]; }
inline int& beitragszahl(Umwandlung& u, int index) { return u.beitraege[index]; }
// What an element has at one of its nodes counts for its section there (results/abschnitte.h). `anzahl`: values that it is the
// mean of.
void knotenwerte_addieren(Umwandlung& u, int element, int knoten, std::array<float, 6> werte, int anzahl = 1);
void werte_mitteln(Umwandlung& u);  // sums become means

void verschiebungen_ablegen(Umwandlung& u, int lastfall, std::string_view name);
void knotenspannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name);
void elementspannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name);
// What was asked for of rows at the nodes: both, the elements with the mean of their nodes.
void spannungen_ablegen(Umwandlung& u, int lastfall, std::string_view name);
void elemente_aus_knoten_ablegen(Umwandlung& u, int lastfall, std::string_view name);  // the second half of it

// A node of shells and solids counts as solid: it shows a tensor.
enum Ergebnisklasse { KLASSE_OHNE = 0, KLASSE_SCHALE = 1, KLASSE_SOLID = 2 };
inline int knotenklasse(const Umwandlung& u, int knoten) { return u.klassen[knoten]; }
int elementklasse(int element);

// Marks nodes (1) or elements (2) with their class and counts the shells; returns the element count.
int schalen_und_volumen_markieren(int modus, int* schalen);

// Direction of the x axis in which another program gives the stresses of a shell, as an angle in our frame of it.
enum Schalenachse { ACHSE_NASTRAN = 1, ACHSE_ANSYS = 11 };
float schalenwinkel_bestimmen(Schalenachse art, int element);
void nastran_und_ansys_schalenspannungen_umrechnen(float winkel, float* xx_yy_xy);

// A tensor {xx, yy, zz, xy, xz, yz} along three other axes.
void tensor_drehen(const Vektor (&achsen)[3], float* s);

// Mid-side nodes take the mean of their corners, where asked so only those of shells or of solids.
void knotenspannungen_zwischenknoten(Umwandlung& u, int klasse = KLASSE_OHNE);
void ansysergebnisse_von_knoten_auf_elemente_projizieren(Umwandlung& u);

// Appends one load case to the list that the partner has asked for.
void kwview_lastfallname_schreiben(int nummer, std::string_view name);

}  // namespace korvex
