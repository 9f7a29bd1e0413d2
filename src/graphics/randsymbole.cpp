#include "graphics/randsymbole.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knotenauswahl.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Symbols lie on edges and faces: a little nearer to the eye they are not torn by them.
constexpr Stift symbolstift = {.breite = 3, .vorgezogen = 0.999f};
constexpr Farbe lagerfarbe = farbton(0.9f, 0.3f, 0), lastfarbe = farbton(0.1f, 0.1f, 0.1f);
constexpr std::array<Vektor, 3> achsen = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

double pfeillaenge() { return 0.25 * symbolgroesse(); }
float wert(const int* bedingung, int i = 0) { return RW_WERT + i <= bedingung[0] ? integer2float(bedingung[RW_WERT + i]) : 0; }
Vektor vektorwert(const int* bedingung) { return {wert(bedingung, 0), wert(bedingung, 1), wert(bedingung, 2)}; }

// Nodes of shown elements. Those that are corners of drawn faces are known; the others are looked up at the first question.
struct Gezeigte {
  std::vector<bool> knoten;
  bool operator()(int k) {
    if (k < 1 || k > knoten_anzahl()) return false;
    const std::vector<unsigned>& ecken = haut_lesen().knotenecke;
    const std::size_t i = static_cast<std::size_t>(k);
    if (i < ecken.size() && ecken[i] != ohne_ecke) return true;
    if (knoten.empty()) {
      knoten.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
      showknoten_besuchen([this](int gezeigter) { knoten[static_cast<std::size_t>(gezeigter)] = true; });
    }
    return knoten[i];
  }
};

// Symbols of a fine mesh would cover it. Where several that say the same stand closer than can be told apart, the first one
// shows. The cells lie in the model and change only with every doubling of the zoom, so nothing moves while the view does.
struct Raster {
  double zelle;
  std::unordered_map<std::uint64_t, int> erste;  // node or element in each cell
  Transformationsmatrix blick;

  explicit Raster(double punkte) : zelle(std::exp2(std::round(std::log2(punkte / punkte_je_laenge())))) {
    transformationsmatrix_berechnen(blick);
  }
  bool im_bild(std::span<const int> knoten) const {
    int daneben = ~0;
    for (const int k : knoten) daneben &= jenseits(blick, ort(k), pfeillaenge());
    return !daneben;
  }
  bool zeigt(const int* b, int traeger, const Vektor& p) {
    std::uint64_t summe = 0;
    for (const double x : {p.x / zelle, p.y / zelle, p.z / zelle, 1. * b[RW_STELLE], wert(b) < 0 ? 1. : 0.})
      summe = std::rotl((summe ^ std::bit_cast<std::uint64_t>(std::floor(x + 0.37))) * 0x9E3779B97F4A7C15u, 31);
    constexpr std::size_t meiste = 50000;  // no screen has room for more
    if (erste.size() == meiste && !erste.contains(summe)) return false;
    return erste.try_emplace(summe, traeger).first->second == traeger;
  }
};

// The degrees of freedom 0 to 5: along x, y, z, about x, y, z. The arrows about the axes become smaller, so that none hides
// another.
void freiheitsgrad_zeichnen(const Vektor& p, int freiheitsgrad, double richtung) {
  constexpr double anteile[] = {1, 1, 1, 1 / 3., 0.9 / 3, 0.81 / 3};
  const int achse = freiheitsgrad % 3;
  const Vektor spitze = p + richtung * anteile[freiheitsgrad] * pfeillaenge() * achsen[static_cast<std::size_t>(achse)];
  (freiheitsgrad < 3 ? pfeil_zeichnen : kreispfeil_zeichnen)(p, spitze, achse + 1);
}

void lager_zeichnen(const int* b, int knoten) {
  for (int k = 0; k < 6; ++k)
    if (b[RW_STELLE] >> k & 1) freiheitsgrad_zeichnen(ort(knoten), k, wert(b) < 0 ? -1 : 1);
}

void zylinderlager_zeichnen(const int* b, int knoten) {
  constexpr int cyan = 4;
  const Vektor p = ort(knoten), &achse = achsen[static_cast<std::size_t>(std::clamp(b[RW_STELLE], 1, 3) - 1)];
  const Vektor zur_achse = p - vektorwert(b), quer = zur_achse - punktprodukt(zur_achse, achse) * achse;
  if (laenge(quer) > 0) pfeil_zeichnen(p, p + pfeillaenge() / laenge(quer) * quer, cyan);
}

void punktlast_zeichnen(const int* b, int knoten) {
  if (b[RW_STELLE] >= 1 && b[RW_STELLE] <= 6) freiheitsgrad_zeichnen(ort(knoten), b[RW_STELLE] - 1, wert(b) < 0 ? -1 : 1);
}

void temperatur_zeichnen(const int*, int knoten) { punkt(ort(knoten)); }

// Velocities, then pressure and the turbulence quantities.
void stroemung_zeichnen(const int* b, int knoten) {
  struct Punktart {
    float groesse;
    Farbe farbe;
  };
  constexpr Punktart ruht = {9, lagerfarbe}, groessen[] = {{12, farbton(0.7f, 0.3f, 0.5f)}, {12, blau}, {15, rot}};
  const float geschwindigkeit = wert(b);
  for (int k = 0; k < 6; ++k) {
    if (!(b[RW_STELLE] >> k & 1)) continue;
    const Punktart& art = k < 3 ? ruht : groessen[k - 3];
    stift().farbe = art.farbe;
    stift().punkt = art.groesse;
    if (k < 3 && geschwindigkeit != 0)
      freiheitsgrad_zeichnen(ort(knoten), k, geschwindigkeit < 0 ? -1 : 1);
    else
      punkt(ort(knoten));
  }
}

// The arrow points the way the pressure pushes. The normal of a shell leads away from its upper side, that of a solid inwards.
void druck_zeichnen(const int* b, int element) {
  const std::vector<Vektor> ecken = info_elementseite(1, element, b[RW_STELLE]);
  if (ecken.size() < 3) return;
  const Vektor mitte = mittelpunkt(ecken);
  const double nach_aussen = elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 3 ? -1 : 1;
  const Vektor abseits = mitte + 0.4 * pfeillaenge() * nach_aussen * flaechennormale(ecken);
  if (wert(b) > 0)
    pfeil_zeichnen(abseits, mitte);
  else
    pfeil_zeichnen(mitte, abseits);
}

void schwerkraft_zeichnen(const int* b, int element) {
  const Vektor g = vektorwert(b), mitte = info_elementmittelpunkt(element);
  viewer_info_element(element, 0);
  if (laenge(g) > 0) pfeil_zeichnen(mitte, mitte + 0.4 * pfeillaenge() / laenge(g) * g);
}

void wand_zeichnen(const int* b, int element) {
  stift().breite = ist_schale(std::abs(elementtyp_lesen(element))) ? 5 : symbolstift.breite;  // an edge, or a face
  info_elementseite(0, element, b[RW_STELLE]);
}

// From the node of word 2 to every second or third word.
void stern_zeichnen(const int* b, int erstes, int schritt) {
  punkt(ort(b[RW_ZIEL]));
  for (int i = erstes; i <= b[0]; i += schritt) linie(ort(b[RW_ZIEL]), ort(b[i]));
}

struct Symbol {
  int typ;
  Farbe farbe;
  void (*am_knoten)(const int* bedingung, int knoten) = nullptr;
  void (*am_element)(const int* bedingung, int element) = nullptr;
  bool setpunkte = false;       // the members of a set get a dot as well
  double abstand = 10;          // points on the screen between two of them
  int erstes = 0, schritt = 0;  // words of the nodes that a line leads to
};
constexpr Symbol symbole[] = {
    {.typ = R_VERSCHIEBUNG, .farbe = lagerfarbe, .am_knoten = lager_zeichnen, .setpunkte = true},
    {.typ = R_ZYLINDERLAGERUNG, .farbe = lagerfarbe, .am_knoten = zylinderlager_zeichnen, .setpunkte = true},
    {.typ = R_PUNKTLAST, .farbe = lastfarbe, .am_knoten = punktlast_zeichnen, .setpunkte = true},
    {.typ = R_FLAECHENLAST, .farbe = farbton(0.5f, 0.1f, 0.5f), .am_element = druck_zeichnen},
    {.typ = R_SCHWERKRAFT, .farbe = farbton(0.3f, 0.1f, 0.9f), .am_element = schwerkraft_zeichnen},
    {.typ = R_GLEICHUNG, .farbe = farbton(0.3f, 0.3f, 0), .erstes = 5, .schritt = 3},
    {.typ = R_TEMPERATUR, .farbe = farbton(0.7f, 0.7f, 0.4f), .am_knoten = temperatur_zeichnen, .abstand = 20},
    {.typ = R_FLUID, .farbe = lagerfarbe, .am_knoten = stroemung_zeichnen},
    {.typ = R_WAND, .farbe = farbton(0.6f, 0.4f, 0.2f), .am_element = wand_zeichnen},
    {.typ = R_FSI_KNOTEN, .farbe = farbton(0.6f, 0.2f, 0.6f), .erstes = 6, .schritt = 2},
    {.typ = R_FSI_DRUCKKRAFT, .farbe = farbton(0.6f, 0.2f, 0.6f), .erstes = 6, .schritt = 2},
};

void ziele_zeichnen(const Symbol& s, const int* b, Gezeigte& gezeigt, Raster& raster) {
  if (s.schritt) return stern_zeichnen(b, s.erstes, s.schritt);
  if (s.am_element) {
    for (const int e : zielelemente(b)) {
      if (e < 1 || e > element_anzahl() || elementshow_lesen(e) != 1) continue;
      const std::span<const int> knoten = zaehlfeld(elementknoten_lesen(e)).subspan(1);
      if (raster.im_bild(knoten) && raster.zeigt(b, e, ort(knoten[0]))) s.am_element(b, e);
    }
    return;
  }
  for (const int k : zielknoten(b)) {
    if (!gezeigt(k) || !raster.im_bild({&k, 1}) || !raster.zeigt(b, k, ort(k))) continue;
    if (s.setpunkte && b[RW_ZIEL] < 0) punkt(ort(k));
    s.am_knoten(b, k);
  }
}

}  // namespace

void randbedingungen_zeichnen() {
  Gezeigte gezeigt;
  for (const Symbol& s : symbole) {
    if (!(Randbedingungen_lesen() & randbedingungsart(s.typ).anzeige)) continue;
    stift(symbolstift);
    stift().farbe = s.farbe;
    Raster raster(s.abstand);
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (randbedingungstyp_lesen(i) == s.typ) ziele_zeichnen(s, randbedingungen_lesen(i), gezeigt, raster);
  }
}

}  // namespace korvex
