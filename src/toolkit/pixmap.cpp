/*
 * Makes pixmaps from XPM text or from vector paths and draws them onto the screen image. An XPM,
 * from an array in the program or a file, is decoded once into one colour number per pixel in
 * daten; a pixmap made of paths keeps daten empty and is painted from its paths. Both are elements
 * of type KW_PIXMAP, found by name and drawn through kwPixmap_zeichnen. The standard pictures at
 * the end have to be created before widgets look them up.
 */
#include "toolkit/pixmap.h"

#include <algorithm>
#include <unordered_map>

#include "platform/datei.h"
#include "platform/fenster.h"

namespace korvex {

namespace {

// Negative, so it cannot be mistaken for a colour from 0 to 0xFFFFFF.
constexpr int durchsichtig = -1;
constexpr Elementart pixmapart = {.typ = KW_PIXMAP};

// Everything but digits separates, so "16 12 3 1" gives 16, 12, 3, 1 and no value is negative.
// Digits are dropped once a value has six places, which keeps it from overflowing: 12345678
// becomes 123456.
std::vector<int> zahlen(std::string_view text) {
  std::vector<int> werte;
  bool in_zahl = false;
  for (const char c : text) {
    const bool ziffer = c >= '0' && c <= '9';
    if (ziffer && !in_zahl) werte.push_back(0);
    if (ziffer && werte.back() < 100000) werte.back() = werte.back() * 10 + c - '0';
    in_zahl = ziffer;
  }
  return werte;
}

int hexziffer(char c) { return c >= '0' && c <= '9' ? c - '0' : c >= 'A' && c <= 'F' ? c - 'A' + 10 : 0; }

// "<code> c #RRGGBB" or "<code> c None"; false for any other colour.
bool farbe_lesen(std::string_view zeile, std::size_t stellen, int& farbe) {
  farbe = 0;
  // The search starts behind the code, which may itself contain a c. For "a c #0000FF" with one
  // place the c is at 2, the value begins at 4 and the colour is 255. A line without c counts as
  // black.
  const std::size_t c = zeile.find('c', stellen);
  if (c == std::string_view::npos) return true;
  const std::string_view wert = zeile.substr(std::min(c + 2, zeile.size()));
  if (wert.empty() || (wert[0] != 'N' && wert[0] != '#')) return false;
  if (wert[0] == 'N')
    farbe = durchsichtig;
  else
    for (std::size_t i = 1; i <= 6 && i < wert.size(); ++i) farbe = farbe * 16 + hexziffer(wert[i]);
  return true;
}

// What stands between quotes.
std::vector<std::string> texte_der_quelle(std::string_view quelle) {
  std::vector<std::string> texte;
  for (std::size_t anfang = quelle.find('"'), ende; anfang != std::string_view::npos; anfang = quelle.find('"', ende + 1)) {
    ende = quelle.find('"', anfang + 1);
    // An opening quote without its partner ends the reading; the texts before it are kept.
    if (ende == std::string_view::npos) break;
    texte.emplace_back(quelle.substr(anfang + 1, ende - anfang - 1));
  }
  return texte;
}

// An array in the program has all its lines; a file may not.
bool vollstaendig(const std::vector<std::string>& xpm) {
  const std::vector<int> kopf = xpm.empty() ? std::vector<int>() : zahlen(xpm[0]);
  if (kopf.size() < 4) return false;
  const std::size_t breite = kopf[0], hoehe = kopf[1], farben = kopf[2], stellen = kopf[3];
  // One header, then the colours, then the rows: "16 12 3 1" needs 1 + 3 + 12 = 16 lines, the last
  // 12 with at least 16 characters each. Colour lines may be short, farbe_lesen copes with that.
  if (xpm.size() < 1 + farben + hoehe) return false;
  const auto pixel = xpm.begin() + 1 + static_cast<std::ptrdiff_t>(farben);
  return std::all_of(pixel, pixel + static_cast<std::ptrdiff_t>(hoehe),
                     [=](const std::string& zeile) { return zeile.size() >= breite * stellen; });
}

int anlegen(std::string_view name, int breite, int hoehe) {
  const int n = kwElement_einfuegen(pixmapart, name, 0);
  kwElementposition_schreiben(n, 0, 0, breite, hoehe);
  return n;
}

// Pixels of one colour beside each other are one rectangle.
void pixel_zeichnen(const Element& p, int x, int y) {
  // A farbe of 0 stands for no transparent colour, so black cannot be made transparent this way.
  const auto leeres = [&](int farbe) { return farbe == durchsichtig || (p.farbe && farbe == p.farbe); };
  for (int j = 0; j < p.hoehe; ++j) {
    // daten holds the rows one after the other from the top, breite entries each.
    const int* zeile = p.daten.data() + static_cast<std::size_t>(j) * p.breite;
    for (int i = 0, ende; i < p.breite; i = ende) {
      // Moves ende to the first pixel of another colour: 7 7 7 2 becomes a rectangle of width 3
      // and one of width 1.
      for (ende = i + 1; ende < p.breite && zeile[ende] == zeile[i]; ++ende) {
      }
      if (!leeres(zeile[i])) bild_fuellen(schirm(), {x + i, y + j, ende - i, 1}, static_cast<std::uint32_t>(zeile[i]));
    }
  }
}

// The standard pictures.
constexpr int grau = 0x8A8F98, dunkel = 0x454B55, blau = 0x1F5FA8, hell = 0x3399FF, weiss = 0xFFFFFF, schimmer = 0xE5F1FD;

// The inner shape is painted over the outer one and leaves a frame: here a box from 0 to 13 with
// its inside from 1 to 12.
constexpr std::string_view kasten = "M0 0 L13 0 L13 13 L0 13", kasten_innen = "M1 1 L12 1 L12 12 L1 12";
constexpr std::string_view haken = "M3.3 6.8 L5.6 9.2 L9.8 3.9";
constexpr std::string_view kreis = "O6.5 6.5 6.3", kreis_innen = "O6.5 6.5 5.3", punkt = "O6.5 6.5 2.9";
constexpr std::string_view kaestchen = "M0 0 L9 0 L9 9 L0 9", kaestchen_innen = "M1 1 L8 1 L8 8 L1 8";
constexpr std::string_view waagrecht = "M2 4 L7 4 L7 5 L2 5", senkrecht = "M4 2 L5 2 L5 7 L4 7";
constexpr std::string_view knopf =
    "M2.5 0 L8.5 0 C10 0 11 1 11 2.5 L11 16.5 C11 18 10 19 8.5 19 L2.5 19 C1 19 0 18 0 16.5 L0 2.5 C0 1 1 0 2.5 0";
constexpr std::string_view knopf_innen =
    "M2.7 1 L8.3 1 C9.4 1 10 1.6 10 2.7 L10 16.3 C10 17.4 9.4 18 8.3 18 L2.7 18 C1.6 18 1 17.4 1 16.3 L1 2.7 C1 1.6 1.6 1 2.7 1";
constexpr std::string_view griff = "M4 6 L5 6 L5 13 L4 13 M6 6 L7 6 L7 13 L6 13";
constexpr std::string_view scheibe = "O9 9 8.5", scheibe_innen = "O9 9 7.5";
constexpr std::string_view strich = "M5 8 L13 8 L13 10 L5 10", kreuz = "M8 5 L10 5 L10 13 L8 13";

// The order in each array is the order of painting; an inside placed before its outer shape would
// be covered by it.
constexpr Pfad checkbutton_ohne_inaktiv[] = {{grau, 0, kasten}, {weiss, 0, kasten_innen}};
constexpr Pfad checkbutton_mit_inaktiv[] = {{grau, 0, kasten}, {weiss, 0, kasten_innen}, {dunkel, 1.7f, haken}};
constexpr Pfad checkbutton_ohne_aktiv[] = {{hell, 0, kasten}, {schimmer, 0, kasten_innen}};
constexpr Pfad checkbutton_mit_aktiv[] = {{hell, 0, kasten}, {schimmer, 0, kasten_innen}, {blau, 1.7f, haken}};
constexpr Pfad checkbox_ohne[] = {{blau, 0, kasten}, {weiss, 0, kasten_innen}};
constexpr Pfad checkbox_mit[] = {{blau, 0, kasten}, {weiss, 0, kasten_innen}, {blau, 1.7f, haken}};
constexpr Pfad radiobutton_ohne_inaktiv[] = {{grau, 0, kreis}, {weiss, 0, kreis_innen}};
constexpr Pfad radiobutton_mit_inaktiv[] = {{grau, 0, kreis}, {weiss, 0, kreis_innen}, {dunkel, 0, punkt}};
constexpr Pfad radiobutton_ohne_aktiv[] = {{hell, 0, kreis}, {schimmer, 0, kreis_innen}};
constexpr Pfad radiobutton_mit_aktiv[] = {{hell, 0, kreis}, {schimmer, 0, kreis_innen}, {blau, 0, punkt}};
constexpr Pfad plus[] = {{grau, 0, kaestchen}, {weiss, 0, kaestchen_innen}, {dunkel, 0, waagrecht}, {dunkel, 0, senkrecht}};
constexpr Pfad minus[] = {{grau, 0, kaestchen}, {weiss, 0, kaestchen_innen}, {dunkel, 0, waagrecht}};
constexpr Pfad slider_inaktiv[] = {{grau, 0, knopf}, {0xF4F6F8, 0, knopf_innen}, {0xB9BFC7, 0, griff}};
constexpr Pfad slider_aktiv[] = {{hell, 0, knopf}, {0xCFE6FF, 0, knopf_innen}, {hell, 0, griff}};
constexpr Pfad slider_minus_inaktiv[] = {{grau, 0, scheibe}, {0xF4F6F8, 0, scheibe_innen}, {dunkel, 0, strich}};
constexpr Pfad slider_minus_aktiv[] = {{hell, 0, scheibe}, {0xCFE6FF, 0, scheibe_innen}, {blau, 0, strich}};
constexpr Pfad slider_plus_inaktiv[] = {
    {grau, 0, scheibe}, {0xF4F6F8, 0, scheibe_innen}, {dunkel, 0, strich}, {dunkel, 0, kreuz}};
constexpr Pfad slider_plus_aktiv[] = {{hell, 0, scheibe}, {0xCFE6FF, 0, scheibe_innen}, {blau, 0, strich}, {blau, 0, kreuz}};

// Widgets find these by name, and the radio and check buttons put the name together from parts, so
// renaming one here loses them the picture.
constexpr Pixmapzeile standardpixmaps[] = {
    {"Checkbutton_ohne_inaktiv", 13, 13, checkbutton_ohne_inaktiv},
    {"Checkbutton_mit_inaktiv", 13, 13, checkbutton_mit_inaktiv},
    {"Checkbutton_ohne_aktiv", 13, 13, checkbutton_ohne_aktiv},
    {"Checkbutton_mit_aktiv", 13, 13, checkbutton_mit_aktiv},
    {"Checkbox_ohne", 13, 13, checkbox_ohne},
    {"Checkbox_mit", 13, 13, checkbox_mit},
    {"Radiobutton_ohne_inaktiv", 13, 13, radiobutton_ohne_inaktiv},
    {"Radiobutton_mit_inaktiv", 13, 13, radiobutton_mit_inaktiv},
    {"Radiobutton_ohne_aktiv", 13, 13, radiobutton_ohne_aktiv},
    {"Radiobutton_mit_aktiv", 13, 13, radiobutton_mit_aktiv},
    {"Plus", 9, 9, plus},
    {"Minus", 9, 9, minus},
    {"Slider_inaktiv", 11, 19, slider_inaktiv},
    {"Slider_aktiv", 11, 19, slider_aktiv},
    {"Slider_Minus_inaktiv", 18, 18, slider_minus_inaktiv},
    {"Slider_Minus_aktiv", 18, 18, slider_minus_aktiv},
    {"Slider_Plus_inaktiv", 18, 18, slider_plus_inaktiv},
    {"Slider_Plus_aktiv", 18, 18, slider_plus_aktiv},
};

}  // namespace

int kwPixmap_erzeugen_mit_char(std::string_view name, const char* const* xpm) {
  // The array carries no length, so the caller must supply 1 + colours + height lines, as
  // vollstaendig checks for files.
  const std::vector<int> kopf = zahlen(xpm[0]);
  if (kopf.size() < 4 || kopf[0] < 1 || kopf[1] < 1 || kopf[3] < 1) return 0;
  const int breite = kopf[0], hoehe = kopf[1], farben = kopf[2];
  const std::size_t stellen = kopf[3];
  // The keys point into the lines of xpm, which therefore must stay unchanged during this call;
  // afterwards only numbers are kept.
  std::unordered_map<std::string_view, int> palette;
  for (int i = 1; i <= farben; ++i) {
    int farbe;
    // All colours are read before the element is made, so a failure here leaves no half-finished
    // pixmap behind.
    if (!farbe_lesen(xpm[i], stellen, farbe)) return 0;
    palette.emplace(std::string_view(xpm[i]).substr(0, stellen), farbe);
  }
  const int n = anlegen(name, breite, hoehe);
  for (int y = 0; y < hoehe; ++y) {
    const std::string_view zeile = xpm[1 + farben + y];
    for (int x = 0; x < breite; ++x) {
      // With two places per pixel, x = 3 reads the characters 6 and 7. The minimum keeps substr
      // from throwing when a row is too short; a code that is not in the palette becomes
      // transparent.
      const auto farbe = palette.find(zeile.substr(std::min(x * stellen, zeile.size()), stellen));
      element(n).daten.push_back(farbe == palette.end() ? durchsichtig : farbe->second);
    }
  }
  return n;
}

int kwPixmap_erzeugen_mit_Datei(std::string_view name, const std::string& pfad) {
  std::string quelle;
  if (!datei_einlesen(pfad, quelle)) return 0;
  const std::vector<std::string> xpm = texte_der_quelle(quelle);
  if (!vollstaendig(xpm)) return 0;
  // The pointers refer to the strings in xpm, which live until the pixmap has been made.
  std::vector<const char*> zeilen;
  for (const std::string& zeile : xpm) zeilen.push_back(zeile.c_str());
  return kwPixmap_erzeugen_mit_char(name, zeilen.data());
}

int kwPixmap_erzeugen_mit_Pfaden(std::string_view name, int breite, int hoehe, std::span<const Pfad> pfade) {
  const int n = anlegen(name, breite, hoehe);
  element(n).pfade = pfade;
  return n;
}

// Affects pixmaps with pixel data only; paths are drawn in their own colours regardless.
void kwPixmap_Transparenzfarbe_setzen(std::string_view name, int rot, int gruen, int blau) {
  kwElement_Farbe_setzen(KW_PIXMAP, name, rot, gruen, blau);
}

// A missing picture, number 0, measures 0 and so takes no room.
int kwPixmapbreite_lesen(int pixmap) { return pixmap ? element(pixmap).breite : 0; }
int kwPixmaphoehe_lesen(int pixmap) { return pixmap ? element(pixmap).hoehe : 0; }

void kwPixmap_zeichnen(int pixmap, int x, int y) {
  // Lets callers pass on a picture that was not found without testing it.
  if (!pixmap) return;
  const Element& p = element(pixmap);
  if (!p.daten.empty()) pixel_zeichnen(p, x, y);
  for (const Pfad& pfad : p.pfade) bild_pfad(schirm(), x, y, pfad);
  // Announces the whole field once, after all parts are painted.
  schirm_zeigen({x, y, p.breite, p.hoehe});
}

void kwPixmaps_erzeugen(std::span<const Pixmapzeile> zeilen) {
  for (const Pixmapzeile& p : zeilen) kwPixmap_erzeugen_mit_Pfaden(p.name, p.breite, p.hoehe, p.pfade);
}

// Has to run before the first radio or check button is drawn, since they look their pictures up
// while drawing.
void kwView_StandardPixmap_erzeugen() { kwPixmaps_erzeugen(standardpixmaps); }

}  // namespace korvex
