/*
 * Holds the drawings of the icons as constant data and hands them to the toolkit in one call. Each
 * drawing is an array of coloured shapes, painted in the order of the array, so that a later shape
 * covers an earlier one. A table at the end ties each array to the name that widgets ask for and
 * to the size of its picture. The coordinates are written for that size, with y growing downwards,
 * so a row with another size needs other coordinates too.
 */
#include "viewer/bildzeichen.h"

#include "toolkit/pixmap.h"

namespace korvex {

namespace {

// Colours are written as red, green, blue, one byte each: rot = C9 45 3A. The drawings share them,
// so a new value here changes many icons at once.
constexpr std::uint32_t linie = 0x3D4A60, blau = 0x2F7CC0, dunkelblau = 0x1F5A8F, hell = 0xA9CCEA, weiss = 0xFFFFFF;
constexpr std::uint32_t orange = 0xE29A2D, sand = 0xF3C66B, rot = 0xC9453A, gruen = 0x2E8B4E, grau = 0x8A94A6,
                        hellgrau = 0xD3DBE5;
// The colours of the result bands, from cold to warm. Only zeichen_ergebnisse uses them.
constexpr std::uint32_t band1 = 0x4A9CC9, band2 = 0x7FCFA0, band3 = 0xE3E27F, band4 = 0xF1AD5A, band5 = 0xCF5246;

// A shape is colour, line width and path. Width 0 fills the area, which therefore needs no last
// line back to its start; any other width draws the path as a line. M moves the pen and L draws to
// a point. Here the sand front covers the lower part of the orange back.
constexpr Pfad zeichen_oeffnen[] = {{orange, 0, "M3 7 L11 7 L14 10 L26 10 L26 24 L3 24"}, {sand, 0, "M3 24 L7 13 L29 13 L25 24"}};
// The order builds the picture: the white field lies on the blue body, and the small blue slot on
// the white field. Moved to the front, either would vanish under the body.
constexpr Pfad zeichen_speichern[] = {{blau, 0, "M5 5 L22 5 L25 8 L25 25 L5 25"},
                                      {weiss, 0, "M9 5 L20 5 L20 12 L9 12"},
                                      {blau, 0, "M15 6.5 L18 6.5 L18 10.5 L15 10.5"},
                                      {hell, 0, "M9 16 L21 16 L21 25 L9 25"},
                                      {linie, 1, "M11 19 L19 19 M11 22 L19 22"}};
// "O15 15 11" is a circle around (15, 15) with radius 11. C takes two control points and an end
// point; the question mark is two such curves joined at (18.5, 11.8), with a filled circle as its
// dot.
constexpr Pfad zeichen_hilfe[] = {{blau, 0, "O15 15 11"},
                                  {weiss, 2.4f, "M11.5 12 C11.5 6.8 18.5 6.8 18.5 11.8 C18.5 14.6 15 14.8 15 17.6"},
                                  {weiss, 0, "O15 21.3 1.6"}};
constexpr Pfad zeichen_showNoshow[] = {{blau, 0, "M4 4 L17 4 L17 17 L4 17"},
                                       {grau, 1.5f, "M13 20 L13 26 L26 26 L26 13 L20 13"},
                                       {linie, 1.8f, "M20 5 C24 5 25.5 6.5 25.5 10 M23 7.8 L25.5 10.3 L28 7.8"}};
// A line of width 2.4 on radius 8 reaches from 6.8 to 9.2, so the white disc of radius 6.8 fills
// just the inside of the ring. Change width or radius and the disc has to follow.
constexpr Pfad zeichen_lupe[] = {{linie, 2.4f, "O12.5 12.5 8"},
                                 {weiss, 0, "O12.5 12.5 6.8"},
                                 {linie, 3.4f, "M19 19 L25.5 25.5"},
                                 {blau, 2, "M9 12.5 L16 12.5 M12.5 9 L12.5 16"}};
// The same fit as in zeichen_lupe: width 2 on radius 8 has its inner edge at 7, the radius of the
// white disc. The disc leaves the cross lines, which end at 10 and begin at 20, only outside the
// ring.
constexpr Pfad zeichen_drehpunkt[] = {{linie, 1.6f, "M15 3 L15 10 M15 20 L15 27 M3 15 L10 15 M20 15 L27 15"},
                                      {blau, 2, "O15 15 8"},
                                      {weiss, 0, "O15 15 7"},
                                      {orange, 0, "O15 15 3"}};
// The cube has no outline. Its faces are told apart by gaps: the left one ends at x = 14.6 and the
// right one begins at 15.4, which leaves 0.8 of background between them.
constexpr Pfad zeichen_zentrieren[] = {{linie, 2, "M4 9 L4 4 L9 4 M21 4 L26 4 L26 9 M26 21 L26 26 L21 26 M9 26 L4 26 L4 21"},
                                       {hell, 0, "M15 8 L21.5 11.3 L15 14.6 L8.5 11.3"},
                                       {blau, 0, "M8.5 12 L14.6 15.2 L14.6 22.4 L8.5 19.2"},
                                       {dunkelblau, 0, "M21.5 12 L15.4 15.2 L15.4 22.4 L21.5 19.2"}};
// The three coordinate icons have the same plane and axes and differ only in the two blue rows:
// first the letter at the horizontal axis, then the one at the vertical axis. A change to the axes
// has to be made in all three.
constexpr Pfad zeichen_xyKoordinaten[] = {
    {hell, 0, "M8 11 L18 11 L18 21 L8 21"},
    {linie, 1.8f, "M8 21 L8 5 M5.5 8 L8 4.5 L10.5 8 M8 21 L24 21 M21 18.5 L24.5 21 L21 23.5"},
    {blau, 1.7f, "M21 10.5 L26 16.5 M26 10.5 L21 16.5"},
    {blau, 1.7f, "M13 3 L15.5 6.0 M18 3 L14.3 9"}};
constexpr Pfad zeichen_xzKoordinaten[] = {
    {hell, 0, "M8 11 L18 11 L18 21 L8 21"},
    {linie, 1.8f, "M8 21 L8 5 M5.5 8 L8 4.5 L10.5 8 M8 21 L24 21 M21 18.5 L24.5 21 L21 23.5"},
    {blau, 1.7f, "M21 10.5 L26 16.5 M26 10.5 L21 16.5"},
    {blau, 1.7f, "M13 3 L18 3 L13 9 L18 9"}};
constexpr Pfad zeichen_yzKoordinaten[] = {
    {hell, 0, "M8 11 L18 11 L18 21 L8 21"},
    {linie, 1.8f, "M8 21 L8 5 M5.5 8 L8 4.5 L10.5 8 M8 21 L24 21 M21 18.5 L24.5 21 L21 23.5"},
    {blau, 1.7f, "M21 10.5 L23.5 13.5 M26 10.5 L22.3 16.5"},
    {blau, 1.7f, "M13 3 L18 3 L13 9 L18 9"}};
// The frame is a line and not an area, so its path has to return to (5, 5) itself; without that
// the left side would be missing.
constexpr Pfad zeichen_umrandungslinien[] = {{hell, 0, "M5 5 L25 5 L25 25 L5 25"},
                                             {linie, 1.6f, "M5 5 L25 5 L25 25 L5 25 L5 5 M5 15 L25 15 M15 5 L15 25"}};
// The orange inner edges come last and are wider than the outline, 2.2 against 1.6, so they stay
// on top where both meet.
constexpr Pfad zeichen_flaechenkanten[] = {{hell, 0, "M5 10 L15 5 L25 10 L15 15"},
                                           {hellgrau, 0, "M5 10 L15 15 L15 26 L5 21 M25 10 L15 15 L15 26 L25 21"},
                                           {linie, 1.6f, "M5 10 L15 5 L25 10 L25 21 L15 26 L5 21 L5 10"},
                                           {orange, 2.2f, "M5 10 L15 15 L25 10 M15 15 L15 26"}};
// One path may hold several circles. Those of one colour share a row: four dark ones on the
// corners of the square, three orange ones away from it.
constexpr Pfad zeichen_freieKnoten[] = {{grau, 1.4f, "M5 25 L5 13 L17 13 L17 25 L5 25"},
                                        {linie, 0, "O5 25 2 O5 13 2 O17 13 2 O17 25 2"},
                                        {orange, 0, "O24 6 2.8 O13 5 2.8 O25 17 2.8"}};
// The spokes come first, so that the discs cover their ends and the orange centre hides where they
// cross.
constexpr Pfad zeichen_rBE[] = {{linie, 1.5f, "M15 15 L5 6 M15 15 L25 6 M15 15 L4 18 M15 15 L26 18 M15 15 L10 26 M15 15 L20 26"},
                                {linie, 0, "O5 6 2 O25 6 2 O4 18 2 O26 18 2 O10 26 2 O20 26 2"},
                                {orange, 0, "O15 15 3.6"}};
// The beam of width 2 at y = 15 reaches down to 16, where the tip of the support begins; the two
// touch without overlapping.
constexpr Pfad zeichen_randbedingungen[] = {{linie, 2, "M4 15 L26 15"},
                                            {blau, 0, "M8 16 L13 24 L3 24"},
                                            {linie, 1.3f, "M2 26 L14 26"},
                                            {rot, 2, "M23 3 L23 12 M20 9 L23 12.5 L26 9"}};
constexpr Pfad zeichen_propertyAusblenden[] = {{blau, 0, "M4 4 L14 4 L14 14 L4 14"},
                                               {orange, 0, "M4 16 L14 16 L14 26 L4 26"},
                                               {grau, 1.4f, "M17 4.7 L26 4.7 L26 13.3 L17 13.3 L17 4.7"},
                                               {grau, 1.4f, "M17 16.7 L26 16.7 L26 25.3 L17 25.3 L17 16.7"},
                                               {rot, 1.8f, "M19 7 L24 11 M24 7 L19 11"}};
// The dashed frame is made of single strokes, each with its own M, that run around the rectangle
// from (9, 4) to (26, 20).
constexpr Pfad zeichen_ausschnittAusblenden[] = {
    {hell, 0, "M3 12 L16 12 L16 26 L3 26"},
    {linie, 1.5f,
     "M9 4 L13 4 M16 4 L20 4 M23 4 L26 4 L26 7 M26 10 L26 14 M26 17 L26 20 L23 20 M20 20 L16 20 M13 20 L9 20 L9 17 M9 14 L9 10 M9 7 L9 4"},
    {rot, 2, "M14.5 9 L20.5 15 M20.5 9 L14.5 15"}};
// The rim of the eye is what the white shape leaves of the dark one, 2.5 wide at the corners: from
// 2.5 to 5 on the left, from 25 to 27.5 on the right.
constexpr Pfad zeichen_allesEinblenden[] = {{linie, 0, "M2.5 15 C8 5.5 22 5.5 27.5 15 C22 24.5 8 24.5 2.5 15"},
                                            {weiss, 0, "M5 15 C10 8 20 8 25 15 C20 22 10 22 5 15"},
                                            {blau, 0, "O15 15 4.8"},
                                            {linie, 0, "O15 15 2.2"}};
// The orange plane overlaps both blocks by 0.5, from 11.5 to 18.5 over edges at 12 and 18, so no
// background shows between them. It has to come last for that.
constexpr Pfad zeichen_schnittebene[] = {{hell, 0, "M4 11 L12 7 L12 22 L4 26"},
                                         {blau, 0, "M18 9 L26 5 L26 20 L18 24"},
                                         {orange, 0, "M11.5 4 L18.5 2 L18.5 26 L11.5 28"}};
// Each band covers a part of the one before it and leaves only a strip visible. The order from
// band1 to band5 must stay: band1 fills the whole square and would hide the others. The frame
// comes last, over the edges of all.
constexpr Pfad zeichen_ergebnisse[] = {{band1, 0, "M4 4 L26 4 L26 26 L4 26"},
                                       {band2, 0, "M4 4 L26 4 L26 20 C19 22 12 20 8 26 L4 26"},
                                       {band3, 0, "M4 4 L26 4 L26 15 C18 17 10 16 4 24"},
                                       {band4, 0, "M4 4 L24 4 C22 11 13 12 4 17"},
                                       {band5, 0, "M4 4 L16 4 C15 8 9 9 4 11"},
                                       {linie, 1.3f, "M4 4 L26 4 L26 26 L4 26 L4 4"}};
// Three discs around (15, 16) make the lens: 6.2 against 4.6 leaves a white ring of 1.6. The small
// light one is set off to the upper left as a reflection.
constexpr Pfad zeichen_foto[] = {{linie, 0, "M3 9 L9 9 L11 6 L19 6 L21 9 L27 9 L27 24 L3 24"},
                                 {weiss, 0, "O15 16 6.2"},
                                 {blau, 0, "O15 16 4.6"},
                                 {hell, 0, "O13.6 14.6 1.5"}};
// The white discs are larger than the blue ones by 0.9 and cut the lines off before each knob. The
// centres have to stay on the lines at y = 8, 15 and 22.
constexpr Pfad zeichen_einstellungen[] = {{linie, 1.8f, "M4 8 L26 8 M4 15 L26 15 M4 22 L26 22"},
                                          {weiss, 0, "O10 8 3.6 O20 15 3.6 O13 22 3.6"},
                                          {blau, 0, "O10 8 2.7 O20 15 2.7 O13 22 2.7"}};
// The two pieces of the curve meet at (16, 8) with control points at y = 8 on both sides, so there
// is no kink at the top.
constexpr Pfad zeichen_funktion[] = {{linie, 1.7f, "M5 4 L5 25 L26 25"}, {blau, 2, "M5 22 C11 22 10 8 16 8 C20 8 20 16 26 16"}};
// The inner lines divide the width from 4 to 26 into thirds, at 11.3 and 18.7, and their ends
// follow the slope of the upper and lower edge.
constexpr Pfad zeichen_fEM[] = {
    {hell, 0, "M4 8 L26 4 L26 22 L4 26"},
    {linie, 1.5f, "M4 8 L26 4 L26 22 L4 26 L4 8 M4 17 L26 13 M11.3 6.7 L11.3 24.7 M18.7 5.3 L18.7 23.3"}};
// From here on come icons of 22 x 16 too. They have fewer and coarser shapes, as fine detail would
// be lost at that size.
constexpr Pfad zeichen_solid[] = {{hell, 0, "M11 1 L17 4 L11 7 L5 4"},
                                  {blau, 0, "M5 4.6 L10.7 7.5 L10.7 14.5 L5 11.6"},
                                  {dunkelblau, 0, "M17 4.6 L11.3 7.5 L11.3 14.5 L17 11.6"}};
constexpr Pfad zeichen_schale[] = {{blau, 0, "M7 3 L20 3 L15 12 L2 12"}, {hell, 0, "M7.6 4 L18.3 4 L14.4 11 L3.7 11"}};
constexpr Pfad zeichen_zugstab[] = {{blau, 2, "M4 12 L18 4"}, {linie, 0, "O4 12 2.2 O18 4 2.2"}};
constexpr Pfad zeichen_balken[] = {{blau, 0, "M5 2 L17 2 L17 5 L12.5 5 L12.5 11 L17 11 L17 14 L5 14 L5 11 L9.5 11 L9.5 5 L5 5"}};
constexpr Pfad zeichen_masse[] = {{blau, 0, "O11 8 5.5"}, {hell, 0, "O9.3 6.3 1.6"}};
constexpr Pfad zeichen_ok[] = {{gruen, 2.2f, "M1.8 5.2 L4.8 8 L10.2 1.8"}};
constexpr Pfad zeichen_abbrechen[] = {{rot, 2.2f, "M3 3 L11 11 M11 3 L3 11"}};
constexpr Pfad zeichen_undo[] = {{blau, 2.4f, "M6 10 L17 10 C22.5 10 22.5 20 17 20 L9 20"},
                                 {blau, 2.4f, "M10.5 5.5 L5.8 10 L10.5 14.5"}};
constexpr Pfad zeichen_vergleichsspannung[] = {{linie, 2.4f, "M23 9 L13 9 C5 9 5 24 13 24 C21 24 21 12 15 9"},
                                               {blau, 1.6f, "M22 17 L27 24 M27 17 L22 24"}};
// Four bars in one path: each is 4 wide with a gap of 1 and stands on y = 25, just above the axis.
constexpr Pfad zeichen_klassen[] = {
    {blau, 0, "M6 18 L10 18 L10 25 L6 25 M11 11 L15 11 L15 25 L11 25 M16 6 L20 6 L20 25 L16 25 M21 15 L25 15 L25 25 L21 25"},
    {linie, 1.7f, "M4 4 L4 26 L27 26"}};
constexpr Pfad zeichen_protokoll[] = {{linie, 0, "M6 3 L18 3 L24 9 L24 27 L6 27"},
                                      {weiss, 0, "M7.4 4.4 L17.4 4.4 L22.6 9.6 L22.6 25.6 L7.4 25.6"},
                                      {blau, 1.6f, "M10 12 L20 12 M10 16 L20 16 M10 20 L17 20"}};
// Eight white keys and an orange one in the ninth place of the grid, columns 9.8, 14, 18.2 and
// rows 15.5, 19.5, 23.5.
constexpr Pfad zeichen_rechnen[] = {
    {linie, 0, "M5 3 L23 3 L23 27 L5 27"},
    {hell, 0, "M8 6 L20 6 L20 11 L8 11"},
    {weiss, 0, "O9.8 15.5 1.5 O14 15.5 1.5 O18.2 15.5 1.5 O9.8 19.5 1.5 O14 19.5 1.5 O18.2 19.5 1.5 O9.8 23.5 1.5 O14 23.5 1.5"},
    {orange, 0, "O18.2 23.5 1.7"}};
// The blue line repeats the upper edge of the light area. Steps that are moved have to be moved in
// both rows.
constexpr Pfad zeichen_kollektiv[] = {{hell, 0, "M6 7 L11 7 L11 12 L16 12 L16 17 L21 17 L21 22 L26 22 L26 25 L6 25"},
                                      {blau, 1.8f, "M6 7 L11 7 L11 12 L16 12 L16 17 L21 17 L21 22 L26 22"},
                                      {linie, 1.7f, "M5 4 L5 25 L27 25"}};
// Drawn anew for 22 x 16 and not scaled from zeichen_kollektiv: fewer steps, thinner lines, no
// filled area.
constexpr Pfad zeichen_kollektiv16[] = {{blau, 1.6f, "M5 4 L9 4 L9 7 L13 7 L13 10 L18 10"},
                                        {linie, 1.3f, "M4 2 L4 13.5 L19 13.5"}};
constexpr Pfad zeichen_funktion16[] = {{blau, 1.6f, "M4 12 C8 12 8 4 12 4 C15 4 15 9 19 9"},
                                       {linie, 1.3f, "M4 2 L4 13.5 L19 13.5"}};
constexpr Pfad zeichen_kontakt[] = {{blau, 0, "M4 2 L18 2 L18 7 L4 7"}, {orange, 0, "M4 9 L18 9 L18 14 L4 14"}};
constexpr Pfad zeichen_verlassen[] = {{linie, 1.9f, "M7 6 L16 15 M16 6 L7 15"}};
constexpr Pfad zeichen_haken[] = {{blau, 2.2f, "M5 10.5 L8.6 14 L15 6.5"}};

// Name, width, height, shapes. A new picture needs its array above and a row here; an array
// without a row never reaches the toolkit. The names are what widgets ask for, capitals included,
// so a changed name has to be changed there as well.
constexpr Pixmapzeile bildzeichen[] = {
    {"Oeffnen", 30, 30, zeichen_oeffnen},
    {"Speichern", 30, 30, zeichen_speichern},
    {"Hilfe", 30, 30, zeichen_hilfe},
    {"ShowNoshow", 30, 30, zeichen_showNoshow},
    {"Lupe", 30, 30, zeichen_lupe},
    {"Drehpunkt", 30, 30, zeichen_drehpunkt},
    {"Zentrieren", 30, 30, zeichen_zentrieren},
    {"xyKoordinaten", 30, 30, zeichen_xyKoordinaten},
    {"xzKoordinaten", 30, 30, zeichen_xzKoordinaten},
    {"yzKoordinaten", 30, 30, zeichen_yzKoordinaten},
    {"Umrandungslinien", 30, 30, zeichen_umrandungslinien},
    {"Flaechenkanten", 30, 30, zeichen_flaechenkanten},
    {"FreieKnoten", 30, 30, zeichen_freieKnoten},
    {"RBE", 30, 30, zeichen_rBE},
    {"Randbedingungen", 30, 30, zeichen_randbedingungen},
    {"PropertyAusblenden", 30, 30, zeichen_propertyAusblenden},
    {"AusschnittAusblenden", 30, 30, zeichen_ausschnittAusblenden},
    {"AllesEinblenden", 30, 30, zeichen_allesEinblenden},
    {"Schnittebene", 30, 30, zeichen_schnittebene},
    {"Ergebnisse", 30, 30, zeichen_ergebnisse},
    {"Foto", 30, 30, zeichen_foto},
    {"Einstellungen", 30, 30, zeichen_einstellungen},
    {"Funktion", 30, 30, zeichen_funktion},
    {"FEM", 30, 30, zeichen_fEM},
    {"Solid", 22, 16, zeichen_solid},
    {"Schale", 22, 16, zeichen_schale},
    {"Zugstab", 22, 16, zeichen_zugstab},
    {"Balken", 22, 16, zeichen_balken},
    {"Masse", 22, 16, zeichen_masse},
    {"Ok", 12, 10, zeichen_ok},
    {"Abbrechen", 14, 14, zeichen_abbrechen},
    {"Undo", 26, 26, zeichen_undo},
    {"Vergleichsspannung", 30, 30, zeichen_vergleichsspannung},
    {"Klassen", 30, 30, zeichen_klassen},
    {"Protokoll", 30, 30, zeichen_protokoll},
    {"Rechnen", 28, 30, zeichen_rechnen},
    {"Kollektiv", 30, 30, zeichen_kollektiv},
    {"Kollektiv16", 22, 16, zeichen_kollektiv16},
    {"Funktion16", 22, 16, zeichen_funktion16},
    {"Kontakt", 22, 16, zeichen_kontakt},
    {"Verlassen", 23, 21, zeichen_verlassen},
    {"Haken", 20, 20, zeichen_haken},
};

}  // namespace

// The rows and shapes are constants that live as long as the program, so references to them stay
// valid after the call.
void bildzeichen_erzeugen() { kwPixmaps_erzeugen(bildzeichen); }

}  // namespace korvex
