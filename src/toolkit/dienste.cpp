/*
 * Connects the toolkit with the platform: file dialogs, messages, pictures as PNG or TIFF, the
 * clipboard and clocks. The picture functions first fetch the 3D view as a Bild, then turn it into
 * bytes in memory, and speichern writes these in one go. Functions that write a file return 0 on
 * success and 1 on failure, whereas kwDateiname_bestimmen returns 1 when a file was chosen.
 */
#include "toolkit/dienste.h"

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "platform/ablage.h"
#include "platform/datei.h"
#include "platform/dialoge.h"
#include "platform/png.h"
#include "platform/uhr.h"
#include "toolkit/element.h"
#include "toolkit/opengl.h"

namespace korvex {

namespace {

constexpr std::size_t pfadlaenge = 255;

struct Filterzeile {
  std::string_view endung;
  const char* beschreibung;
  const char* muster;
  bool nur_oeffnen = false;
};
// Several lines of one extension are offered in this order; "All Files" follows where it is not left out.
constexpr Filterzeile filterzeilen[] = {
    {".dat", "*.dat Files", "*.dat"},
    // whatever can be read, parts from CAD systems included
    {".inp", "Model Files", "*.inp;*.kvx;*.bdf;*.nas;*.dat;*.cdb;*.op2;*.fil;*.stp;*.step;*.stl;*.vda", true},
    {".inp", "*.inp *.kvx Files", "*.inp;*.kvx"},
    {".inp", "*.dat *.cdb Files", "*.dat;*.cdb"},
    {".in2", "*.inp Files", "*.inp"},
    {".kvx", "*.kvx Files", "*.kvx"},
    {".op2", "*.op2 Files", "*.op2"},
    {".bof", "*.bof Files", "*.bof"},
    {".bof", "*.op2 *.rst Files", "*.op2;*.rst"},
    {".bof", "*.frd *.fil Files", "*.frd;*.fil"},
    {".png", "*.png *.tif Files", "*.png;*.tif"},
    {".tif", "*.tif Files", "*.tif"},
    {".lak", "*.lak Files", "*.lak"},
    {".kol", "*.kol Files", "*.kol"},
    {".par", "*.par Files", "*.par"},
    {".stl", "*.stl Files", "*.stl"},
    {".vda", "*.vda *.stp *.step Files", "*.vda;*.stp;*.step"},
    {".kno", "*.kno Files", "*.kno"},
    {".ele", "*.ele Files", "*.ele"},
    {".osm", "*.osm Files", "*.osm"},
    {".kwm", "*.kwm Files", "*.kwm"},
    {".prt", "*.prt Files", "*.prt"},
    {".lst", "*.lst Files", "*.lst"},
};
constexpr std::string_view nur_diese = ".in2";  // the deck that is written when a computation starts

Dateifilter filter_bestimmen(std::string_view endung, bool oeffnen) {
  Dateifilter filter;
  // Four characters are compared, the dot included, so whatever follows them in endung is ignored.
  endung = endung.substr(0, 4);
  for (const Filterzeile& z : filterzeilen)
    if (z.endung == endung && (oeffnen || !z.nur_oeffnen)) filter.emplace_back(z.beschreibung, z.muster);
  // An unknown extension gives an empty list, without "All Files" either.
  if (!filter.empty() && endung != nur_diese) filter.emplace_back("All Files (*.*)", "*.*");
  return filter;
}

int speichern(std::string_view pfad, const std::string& inhalt) {
  Ausgabedatei datei;
  // Empty content counts as a failure and is caught before the file is opened, so an existing file
  // is not emptied.
  if (!inhalt.empty() && datei_oeffnen(datei, std::string(pfad))) {
    datei_schreiben(datei, inhalt);
    if (datei_schliessen(datei)) return 0;
  }
  std::fprintf(stderr, "Could not open file %.*s for writing\n", static_cast<int>(pfad.size()), pfad.data());
  return 1;
}

// Little-endian, whatever the machine.
void zahl_anhaengen(std::string& inhalt, std::uint32_t wert, int bytes) {
  // The lowest byte goes first: 42 in two bytes becomes 2A 00.
  for (int i = 0; i < bytes; ++i) inhalt += static_cast<char>(wert >> 8 * i);
}

struct Tifeintrag {
  int nummer, typ, anzahl;
  std::uint32_t wert;
};
enum Tiftyp { ASCII = 2, SHORT = 3, LONG = 4, RATIONAL = 5 };

// Header, pixels, directory, and behind it the values that do not fit into their entry.
std::string tif_inhalt(const Bild& bild) {
  // o is where the directory starts, behind 8 bytes of header and 4 bytes per pixel. With its 17
  // entries it takes 2 + 17 * 12 + 4 = 210 bytes, so the outside values begin at o + 210. Another
  // entry shifts all these offsets by 12.
  const std::uint32_t breite = bild.breite, hoehe = bild.hoehe, daten = breite * hoehe * 4, o = daten + 8;
  // TIFF wants the entries in ascending order of their numbers.
  const Tifeintrag eintraege[] = {
      {256, SHORT, 1, breite},  {257, SHORT, 1, hoehe},   {258, SHORT, 4, o + 226},    {259, SHORT, 1, 1},
      {262, SHORT, 1, 2},       {273, LONG, 1, 8},        {274, SHORT, 1, 1},          {277, SHORT, 1, 4},
      {278, SHORT, 1, hoehe},   {279, LONG, 1, daten},    {282, RATIONAL, 1, o + 210}, {283, RATIONAL, 1, o + 218},
      {284, SHORT, 1, 1},       {285, ASCII, 8, o + 242}, {296, SHORT, 1, 2},          {338, SHORT, 1, 1},
      {339, SHORT, 4, o + 234},
  };
  std::string inhalt = "II";
  inhalt.reserve(o + 250);
  zahl_anhaengen(inhalt, 42, 2);
  zahl_anhaengen(inhalt, o, 4);
  for (const std::uint32_t p : bild.rgb) {
    const char rgba[] = {static_cast<char>(p >> 16), static_cast<char>(p >> 8), static_cast<char>(p), '\xFF'};
    inhalt.append(rgba, 4);
  }
  zahl_anhaengen(inhalt, std::size(eintraege), 2);
  for (const Tifeintrag& e : eintraege) {
    zahl_anhaengen(inhalt, e.nummer, 2);
    zahl_anhaengen(inhalt, e.typ, 2);
    zahl_anhaengen(inhalt, e.anzahl, 4);
    zahl_anhaengen(inhalt, e.wert, 4);
  }
  zahl_anhaengen(inhalt, 0, 4);
  // From here on the order must match the offsets above: two fractions of 72 / 1 at 210 and 218,
  // four numbers each at 226 and 234, and the text at 242.
  for (const std::uint32_t aufloesung : {72, 1, 72, 1}) zahl_anhaengen(inhalt, aufloesung, 4);
  for (const int bits : {8, 8, 8, 8, 1, 1, 1, 1}) zahl_anhaengen(inhalt, bits, 2);
  // The 8 takes in the closing zero, which the text entry counts too.
  return inhalt.append("KORVEX3", 8);
}

}  // namespace

int kwDateiname_bestimmen(int oeffnen, char* pfad, int, std::string_view endung, std::string_view titel) {
  // The suggestion is copied before pfad is cleared, so that pfad stays empty if the user cancels.
  std::string auswahl = pfad;
  kwText_ausgeben("", pfad);
  // The button counts as released, or a scroll thumb could go on being dragged after the dialog.
  kw.maustaste = 0;
  while (
      dateiauswahl(oeffnen ? DATEI_OEFFNEN : DATEI_SPEICHERN, std::string(titel), filter_bestimmen(endung, oeffnen), auswahl)) {
    if (auswahl.size() <= pfadlaenge) {
      kwText_ausgeben(auswahl, pfad);
      return 1;
    }
    // The loop then opens the dialog again with the rejected choice.
    kwNachricht(1, "Der Dateiname mit Pfad ist laenger als 255 Zeichen");
  }
  return 0;
}

// Any other value of art opens no dialog and returns the last answer, 0 before the first one.
int kwNachricht(int art, std::string_view text) {
  static int antwort = 0;
  if (art == MELDUNG_HINWEIS || art == MELDUNG_FRAGE) {
    antwort = meldung(art, "Nachricht", std::string(text));
    kw.maustaste = 0;
  }
  return antwort;
}

int kwOpenGL_in_png(std::string_view pfad) {
  Bild bild;
  return kwOpenGL_in_bild(bild) ? 1 : speichern(pfad, png_inhalt(bild));
}

int kwOpenGL_in_tif(std::string_view pfad) {
  Bild bild;
  return kwOpenGL_in_bild(bild) ? 1 : speichern(pfad, tif_inhalt(bild));
}

void kwPixmap_in_Zwischenablage() {
  Bild bild;
  if (!kwOpenGL_in_bild(bild)) ablage_bild_setzen(bild);
}

void kwRecord_in_Zwischenablage(std::string_view text) { ablage_text_setzen(std::string(text)); }

std::string kwRecord_aus_Zwischenablage() {
  std::string text;
  ablage_text_lesen(text);
  return text;
}

// Codes below 20 use the first clock, 20 to 29 the second. 11 and 21 start it, 12 and 22 read
// whole seconds, others milliseconds: after 2.5 seconds 12 gives 2 and 13 gives 2500.
int kwZeitdifferenz(int code) {
  static double start[2];
  if (code >= 30) return 0;
  double& s = start[code >= 20];
  if (code == 11 || code == 21) {
    s = uhr_sekunden();
    return 0;
  }
  const double sekunden = uhr_sekunden() - s;
  return static_cast<int>(code % 10 == 2 && code > 10 ? sekunden : sekunden * 1000);
}

// zeit needs room for two numbers: the seconds since 1970 and the microseconds beyond them.
void kwGetTime(long long* zeit) {
  const auto jetzt = std::chrono::system_clock::now().time_since_epoch();
  const long long mikrosekunden = std::chrono::duration_cast<std::chrono::microseconds>(jetzt).count();
  zeit[0] = mikrosekunden / 1000000;
  zeit[1] = mikrosekunden % 1000000;
}

// Only the low eight bits are kept, so 256 becomes 0.
void setRGB(unsigned char* farbe, int rot, int gruen, int blau) {
  farbe[0] = static_cast<unsigned char>(rot);
  farbe[1] = static_cast<unsigned char>(gruen);
  farbe[2] = static_cast<unsigned char>(blau);
}

}  // namespace korvex
