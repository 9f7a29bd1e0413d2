#include "graphics/randsymbole.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "graphics/blick.h"
#include "graphics/grobhaut.h"
#include "graphics/grundformen.h"
#include "graphics/haut.h"
#include "graphics/schnittebene.h"
#include "graphics/tiefenbild.h"
#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

// Symbols lie on edges and faces: a little nearer to the eye they are not torn by them.
constexpr Stift symbolstift = {.breite = 3, .vorgezogen = 0.999f};
constexpr Farbe lagerfarbe = farbton(0.9f, 0.3f, 0), lastfarbe = farbton(0.1f, 0.1f, 0.1f);

double pfeillaenge() { return 0.25 * symbolgroesse(); }
float wert(const int* bedingung, int i = 0) { return RW_WERT + i <= bedingung[0] ? integer2float(bedingung[RW_WERT + i]) : 0; }
Vektor vektorwert(const int* bedingung) { return {wert(bedingung, 0), wert(bedingung, 1), wert(bedingung, 2)}; }

bool ist_volumen(int element) { return elementgestalt(std::abs(elementtyp_lesen(element))).dimension == 3; }

// What has symbols: nodes and elements that are shown, and the reference nodes of what they are coupled to, whether couplings are
// drawn or not. Only what the cutting plane leaves. Nodes that are corners of drawn faces are known; the others are looked up at
// the first question.
struct Gezeigte {
  Schnittebene ebene = schnittebene_lesen();
  std::vector<bool> knoten{};

  bool bleibt(int k) const { return !(ueberstand(ebene, knotenkoordinaten(k)) > 0); }
  bool element(std::span<const int> ecken) const {
    double summe = 0;
    for (const int k : ecken) summe += ueberstand(ebene, knotenkoordinaten(k));
    return summe <= 0;
  }
  void weggeschnittene_streichen() {
    for (int e = 1; laenge(ebene.normale) > 0 && e <= element_anzahl(); ++e)
      if (elementshow_lesen(e) == 1)
        for (const int k : zaehlinhalt(elementknoten_lesen(e)))
          if (!bleibt(k)) knoten[k] = false;
  }
  void referenzknoten_aufnehmen() {
    for (int m = 1; m <= mpc_anzahl(); ++m) {
      const int* paare = mpcknoten_lesen(m);
      bool gekoppelt = false;
      for (int i = 3; i < paare[0] && !gekoppelt; i += 2) gekoppelt = knoten[paare[i]];
      if (gekoppelt && bleibt(paare[1])) knoten[paare[1]] = true;
    }
  }
  bool operator()(int k) {
    if (k < 1 || k > knoten_anzahl()) return false;
    const std::vector<unsigned>& ecken = haut_lesen().knotenecke;
    const std::size_t i = static_cast<std::size_t>(k);
    if (i < ecken.size() && ecken[i] != ohne_ecke && bleibt(k)) return true;
    if (knoten.empty()) {
      knoten.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
      showknoten_besuchen([this](int gezeigter) { knoten[gezeigter] = true; });
      weggeschnittene_streichen();
      referenzknoten_aufnehmen();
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

// A node that has symbols. `aussen` points out of the solids whose faces meet there, and of sheets alone to the viewer; no
// length: there are none.
struct Traeger {
  int knoten;
  Vektor aussen;
};

// Where an arrow from the node begins. One that would run into a solid or behind a sheet ends at the node.
//
//      ^        |
//      |        v
//   ---o--------o--- surface
Vektor fuss_ausserhalb(const Vektor& knoten, const Vektor& pfeil, const Vektor& aussen) {
  constexpr double streifend = -1e-3;  // along the surface it stays where it is
  return punktprodukt(pfeil, aussen) < streifend * laenge(pfeil) ? knoten - pfeil : knoten;
}
void achspfeil_zeichnen(const Traeger& t, const Vektor& pfeil, int farbcode) {
  const Vektor fuss = fuss_ausserhalb(ort(t.knoten), pfeil, t.aussen);
  pfeil_zeichnen(fuss, fuss + pfeil, farbcode);
}

// The degrees of freedom 0 to 5: along x, y, z, about x, y, z. The arrows about the axes become smaller, so that none hides
// another.
void freiheitsgrad_zeichnen(const Traeger& t, int freiheitsgrad, double richtung) {
  constexpr double anteile[] = {1, 1, 1, 1 / 3., 0.9 / 3, 0.81 / 3};
  const int achse = freiheitsgrad % 3;
  const Vektor pfeil = richtung * anteile[freiheitsgrad] * pfeillaenge() * modellachsen[achse];
  if (freiheitsgrad < 3)
    achspfeil_zeichnen(t, pfeil, achse + 1);
  else
    kreispfeil_zeichnen(ort(t.knoten), ort(t.knoten) + pfeil, achse + 1);
}

void lager_zeichnen(const int* b, const Traeger& t) {
  for (int k = 0; k < 6; ++k)
    if (b[RW_STELLE] >> k & 1) freiheitsgrad_zeichnen(t, k, wert(b) < 0 ? -1 : 1);
}

void zylinderlager_zeichnen(const int* b, const Traeger& t) {
  constexpr int cyan = 4;
  const Vektor& achse = modellachsen[std::clamp(b[RW_STELLE], 1, 3) - 1];
  const Vektor zur_achse = ort(t.knoten) - vektorwert(b), quer = zur_achse - punktprodukt(zur_achse, achse) * achse;
  if (laenge(quer) > 0) achspfeil_zeichnen(t, pfeillaenge() / laenge(quer) * quer, cyan);
}

void punktlast_zeichnen(const int* b, const Traeger& t) {
  if (b[RW_STELLE] >= 1 && b[RW_STELLE] <= 6) freiheitsgrad_zeichnen(t, b[RW_STELLE] - 1, wert(b) < 0 ? -1 : 1);
}

void temperatur_zeichnen(const int*, const Traeger& t) { punkt(ort(t.knoten)); }

// Velocities, then pressure and the turbulence quantities.
void stroemung_zeichnen(const int* b, const Traeger& t) {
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
      freiheitsgrad_zeichnen(t, k, geschwindigkeit < 0 ? -1 : 1);
    else
      punkt(ort(t.knoten));
  }
}

Vektor knotenmitte(std::span<const int> knoten) {
  Vektor summe{0, 0, 0};
  for (const int k : knoten) summe = summe + ort(k);
  return 1. / static_cast<double>(knoten.size()) * summe;
}

// Away from the side, unit length: from the upper side of a shell, out of a solid, and at the edge of a shell within its plane.
Vektor weg_von_der_seite(int element, std::span<const Vektor> ecken) {
  if (ecken.size() > 2) return (ist_volumen(element) ? -1 : 1) * flaechennormale(ecken);
  const std::span<const int> knoten = zaehlinhalt(elementknoten_lesen(element));
  const Vektor kante = ecken[1] - ecken[0], heraus = ecken[0] - knotenmitte(knoten),
               quer = heraus - punktprodukt(heraus, kante) / punktprodukt(kante, kante) * kante;
  return normiert(quer);
}

// The arrow points the way the pressure pushes.
void druck_zeichnen(const int* b, int element) {
  const std::vector<Vektor> ecken = info_elementseite(1, element, b[RW_STELLE]);
  if (ecken.size() < 2) return;
  const Vektor mitte = mittelpunkt(ecken), abseits = mitte + 0.4 * pfeillaenge() * weg_von_der_seite(element, ecken);
  if (wert(b) > 0)
    pfeil_zeichnen(abseits, mitte);
  else
    pfeil_zeichnen(mitte, abseits);
}

// The arrow begins inside the body, so it is drawn over it. The outline of a beam would hide its colours.
void schwerkraft_zeichnen(const int* b, int element) {
  const Vektor g = vektorwert(b), mitte = info_elementmittelpunkt(element);
  if (elementgestalt(std::abs(elementtyp_lesen(element))).dimension > 1) viewer_info_element(element, 0);
  const Tiefe vorher = std::exchange(stift().tiefe, IMMER);
  if (laenge(g) > 0) pfeil_zeichnen(mitte, mitte + 0.4 * pfeillaenge() / laenge(g) * g);
  stift().tiefe = vorher;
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

// Where at an element a symbol stands. The latter two are the modes of a side, see model/topologie.h: the side of a shell is one
// of its edges, or all of it.
enum Symbolort { ELEMENTMITTE = -1, KANTENMITTE = 0, SEITENMITTE = 1 };

struct Symbol {
  int typ;
  Farbe farbe;
  void (*am_knoten)(const int* bedingung, const Traeger& traeger) = nullptr;
  void (*am_element)(const int* bedingung, int element) = nullptr;
  bool setpunkte = false;       // the members of a set get a dot as well
  double abstand = 10;          // points on the screen between two of them
  int erstes = 0, schritt = 0;  // words of the nodes that a line leads to
  Symbolort ort = ELEMENTMITTE;
};
constexpr Symbol symbole[] = {
    {.typ = R_VERSCHIEBUNG, .farbe = lagerfarbe, .am_knoten = lager_zeichnen, .setpunkte = true},
    {.typ = R_ZYLINDERLAGERUNG, .farbe = lagerfarbe, .am_knoten = zylinderlager_zeichnen, .setpunkte = true},
    {.typ = R_PUNKTLAST, .farbe = lastfarbe, .am_knoten = punktlast_zeichnen, .setpunkte = true},
    {.typ = R_FLAECHENLAST, .farbe = farbton(0.5f, 0.1f, 0.5f), .am_element = druck_zeichnen, .ort = SEITENMITTE},
    {.typ = R_SCHWERKRAFT, .farbe = farbton(0.3f, 0.1f, 0.9f), .am_element = schwerkraft_zeichnen, .abstand = 20},
    {.typ = R_GLEICHUNG, .farbe = farbton(0.3f, 0.3f, 0), .erstes = 5, .schritt = 3},
    {.typ = R_TEMPERATUR, .farbe = farbton(0.7f, 0.7f, 0.4f), .am_knoten = temperatur_zeichnen, .abstand = 20},
    {.typ = R_FLUID, .farbe = lagerfarbe, .am_knoten = stroemung_zeichnen},
    {.typ = R_WAND, .farbe = farbton(0.6f, 0.4f, 0.2f), .am_element = wand_zeichnen, .ort = KANTENMITTE},
    {.typ = R_FSI_KNOTEN, .farbe = farbton(0.6f, 0.2f, 0.6f), .erstes = 6, .schritt = 2},
    {.typ = R_FSI_DRUCKKRAFT, .farbe = farbton(0.6f, 0.2f, 0.6f), .erstes = 6, .schritt = 2},
};

// The nodes around the place at an element where its symbol stands.
std::vector<int> ecken_am_ort(const Symbol& s, const int* b, int element) {
  const std::span<const int> alle = zaehlinhalt(elementknoten_lesen(element));
  if (s.ort == ELEMENTMITTE) return {alle.begin(), alle.end()};
  const std::array<int, 5> seite = seitenecken(s.ort, element, b[RW_STELLE]);
  return {seite.begin() + 1, seite.begin() + 1 + seite[0]};
}

struct Gewaehltes {
  const Symbol* symbol;
  int bedingung, traeger;  // node or element, 0 where the condition names its nodes itself
  bool genuegt;            // stays when thousands of symbols have to move
  Vektor aussen{0, 0, 0};  // of a node
};

void ziele_waehlen(const Symbol& s, int bedingung, Gezeigte& gezeigt, Raster& raster, Raster& weites,
                   std::vector<Gewaehltes>& wahl) {
  const int* b = randbedingungen_lesen(bedingung);
  const auto waehlen = [&](int traeger, const Vektor& p) {
    if (raster.zeigt(b, traeger, p)) wahl.push_back({&s, bedingung, traeger, weites.zeigt(b, traeger, p)});
  };
  if (s.schritt) return wahl.push_back({&s, bedingung, 0, true});
  if (s.am_element) {
    for (const int e : zielelemente(b)) {
      if (e < 1 || e > element_anzahl() || elementshow_lesen(e) != 1) continue;
      const std::vector<int> ecken = ecken_am_ort(s, b, e);
      if (ecken.empty() || !gezeigt.element(ecken) || !raster.im_bild(ecken)) continue;
      waehlen(e, knotenmitte(ecken));
    }
    return;
  }
  for (const int k : zielknoten(b))
    if (gezeigt(k) && raster.im_bild({&k, 1})) waehlen(k, ort(k));
}

// By node the sum of the outward normals of the faces of solids around it, those around a mid-side node included. Made anew when
// the faces have changed.
const std::vector<Vektor>& aussennormalen() {
  static std::vector<Vektor> normalen;
  static int stand = -1;
  if (stand == haut_lesen().eckenstand && normalen.size() == static_cast<std::size_t>(knoten_anzahl()) + 1) return normalen;
  stand = haut_lesen().eckenstand;
  normalen.assign(static_cast<std::size_t>(knoten_anzahl()) + 1, {0, 0, 0});
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    if (!flaeche[4] || !flaeche_gilt(flaeche) || !ist_volumen(flaeche[0])) continue;
    flaechennormalen_besuchen(flaeche, [&](int k, const Vektor& nach_innen) { normalen[k] = normalen[k] - nach_innen; });
  }
  return normalen;
}

// At nodes without a solid the sum of the normals of all sheets around them, each towards the viewer.
void blechnormalen_eintragen(std::vector<Gewaehltes>& wahl) {
  std::unordered_map<int, Vektor> normalen;
  std::vector<unsigned char> gefragt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (const Gewaehltes& g : wahl)
    if (g.symbol->am_knoten && laenge(g.aussen) == 0) normalen[g.traeger] = g.aussen, gefragt[g.traeger] = 1;
  if (normalen.empty()) return;
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const auto an_gefragten = [&](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    return flaeche[4] && flaeche_gilt(flaeche) && !ist_volumen(flaeche[0]) &&
           std::ranges::any_of(zaehlinhalt(elementknoten_lesen(flaeche[0])), [&](int k) { return gefragt[k]; });
  };
  for (const int i : passende(oberflaechen_anzahl(), an_gefragten))
    flaechennormalen_besuchen(oberflaechen_lesen(i), [&](int k, const Vektor& normale) {
      if (gefragt[k]) normalen[k] = normalen[k] + (zugewandt(blick, ort(k), normale) < 0 ? -1 : 1) * normale;
    });
  for (Gewaehltes& g : wahl)
    if (const auto n = normalen.find(g.traeger); g.symbol->am_knoten && n != normalen.end()) g.aussen = n->second;
}

std::vector<Gewaehltes> symbole_waehlen() {
  std::vector<Gewaehltes> wahl;
  Gezeigte gezeigt;
  for (const Symbol& s : symbole) {
    if (!(Randbedingungen_lesen() & randbedingungsart(s.typ).anzeige)) continue;
    Raster raster(s.abstand), weites(4 * s.abstand);
    for (int i = 1; i <= randbedingungen_anzahl(); ++i)
      if (randbedingungstyp_lesen(i) == s.typ) ziele_waehlen(s, i, gezeigt, raster, weites, wahl);
  }
  for (Gewaehltes& g : wahl)
    if (g.symbol->am_knoten) g.aussen = aussennormalen()[g.traeger];
  blechnormalen_eintragen(wahl);
  return wahl;
}

void symbol_zeichnen(const Gewaehltes& g) {
  const Symbol& s = *g.symbol;
  const int* b = randbedingungen_lesen(g.bedingung);
  if (randbedingungstyp_lesen(g.bedingung) != s.typ) return;  // another one has taken its place since it was chosen
  if (s.schritt) return stern_zeichnen(b, s.erstes, s.schritt);
  if (s.am_element) return s.am_element(b, g.traeger);
  if (s.setpunkte && b[RW_ZIEL] < 0) punkt(ort(g.traeger));
  s.am_knoten(b, {g.traeger, g.aussen});
}

// While it is the same, every record of the choice still exists.
std::array<int, 4> auswahlstand() {
  return {Randbedingungen_lesen(), randbedingungen_anzahl(), element_anzahl(), knoten_anzahl()};
}

}  // namespace

// While something moves, the choice of the last exact frame stays, since to choose takes longest. Of thousands of symbols only
// those are drawn that stand far apart.
void randbedingungen_zeichnen() {
  static std::vector<Gewaehltes> wahl;
  static std::array<int, 4> stand{};
  if (!grobes_bild || stand != auswahlstand()) {
    wahl = symbole_waehlen();
    stand = auswahlstand();
  }
  constexpr std::size_t viele = 2000;
  const bool ausduennen = grobes_bild && wahl.size() > viele;
  const Symbol* vorher = nullptr;
  for (const Gewaehltes& g : wahl) {
    if (ausduennen && !g.genuegt) continue;
    if (g.symbol != vorher) {
      stift(symbolstift);
      stift().farbe = g.symbol->farbe;
      vorher = g.symbol;
    }
    symbol_zeichnen(g);
  }
}

}  // namespace korvex
