/*
 * Turns the display faces of the model into arrays of corners, triangles and line ends.
 * haut_bestimmen reads settings, faces, places and values, compares them with the copies held
 * here, and returns early when nothing differs. Otherwise flaechen_aufnehmen hands out corners if
 * the faces have changed, Faerbung makes the triangles face by face, and linien_bilden makes the
 * lines. These steps share the variables of the unnamed namespace, so their order matters and
 * there is one skin at a time. Corners of nodes stand first in `haut.ecken`; those of cut or
 * divided faces are appended behind them and made anew with each rebuild.
 */
#include "graphics/haut.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "graphics/farbskala.h"
#include "graphics/grundformen.h"
#include "graphics/schnittebene.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "results/ergebnisanzeige.h"

namespace korvex {

namespace {

// The corners of a face, its own one first; a triangle has no fourth.
struct Hautflaeche {
  int nummer;  // of the display face
  std::array<unsigned, 4> ecken;
  std::size_t anzahl() const { return ecken[3] == ohne_ecke ? 3 : 4; }
};

// What decides on colours and cuts, besides the stores.
struct Vorgaben {
  bool ergebnis = false, elementweise = false, verformt = false;
  float flaechenwinkel = 0;
  Farbskala skala;
  Schnittebene ebene;
  std::array<Farbe, 16> farben{};
  bool operator==(const Vorgaben&) const = default;
  // A plane whose normal has no length means that nothing is cut.
  bool schnitt() const { return laenge(ebene.normale) > 0; }
  bool ueber_mitten() const { return ergebnis && !elementweise; }
};

// What the arrays were made from.
std::vector<int> gesehen;  // display faces
std::vector<int> schluss;  // the last node of each one's element: a quadratic one has the same faces as a linear one
// These two show when the model has shrunk. Growth alone does not count as long as the face
// records stay equal.
int knotenzahl = 0, elementzahl = 0;
Vorgaben vorgaben;
std::vector<float> werte;  // of the corners, or of the faces when the result has one for each element

Haut haut;
std::vector<Hautflaeche> flaechen;
std::size_t eckknoten = 0;                     // the corners of the display faces stand first in `knoten`
std::vector<int> knoten;                       // of each corner, but for those of cut faces, which follow them
std::vector<std::array<int, 2>> kantenenden;   // of each mid-side node, while there are faces over them
std::vector<std::array<unsigned, 2>> uebrige;  // corners that belong to no face alone, with one from a face at them
Netzkanten netz;
std::uint64_t netzsumme = 0;       // of the nodes it was made from
std::vector<double> ueberstaende;  // of the corners beyond the cutting plane

template <class T>
std::size_t stelle(T i) {
  return static_cast<std::size_t>(i);
}

Vorgaben vorgaben_lesen() {
  Vorgaben v;
  v.ergebnis = Ergebnis_lesen() != 0;
  v.elementweise = v.ergebnis && elementweises_ergebnis(Ergebniskey_lesen());
  v.verformt = verformt_gezeichnet();
  v.flaechenwinkel = Absolutwert_Flaechenwinkel_lesen();
  // Without a result the scale keeps its default, so a change to it then makes nothing anew.
  if (v.ergebnis) v.skala = farbskala_lesen();
  v.ebene = schnittebene_lesen();
  for (std::size_t i = 0; i < v.farben.size(); ++i) v.farben[i] = elementfarbe(static_cast<int>(i));
  return v;
}

// A node gets its corner on the first request, and later faces at that node share it. The place in
// `knoten` is also the place in `haut.ecken`. `knotenecke` must already reach up to k.
unsigned ecke_zu(int k) {
  unsigned& ecke = haut.knotenecke[stelle(k)];
  if (ecke == ohne_ecke) {
    ecke = static_cast<unsigned>(knoten.size());
    knoten.push_back(k);
  }
  return ecke;
}

// Turns the corners until the first is free to belong to this face alone. A quadrilateral keeps the line between its corners 1
// and 3 as the one that parts it.
void flaeche_aufnehmen(int nummer, std::span<const int> ecken, std::vector<bool>& vergeben) {
  Hautflaeche& f = flaechen.emplace_back(Hautflaeche{nummer, {ohne_ecke, ohne_ecke, ohne_ecke, ohne_ecke}});
  // This may append corners for mid-side nodes, so `vergeben` is lengthened only afterwards. A
  // triangle leaves its fourth place at ohne_ecke.
  std::ranges::transform(ecken, f.ecken.begin(), ecke_zu);
  // A step of 2 tries only corners 1 and 3 of a quadrilateral. Starting at 3 gives the triangles
  // (4 1 3) and (1 2 3), which meet in the same diagonal.
  const std::size_t schritt = ecken.size() == 4 ? 2 : 1;
  vergeben.resize(knoten.size());
  for (std::size_t i = 0; i < ecken.size(); i += schritt)
    if (!vergeben[f.ecken[i]]) {
      vergeben[f.ecken[i]] = true;
      // Only the used places turn, which keeps the turning sense and the empty fourth place. With
      // corners 4, 7, 9, of which 4 is taken, the face becomes 7, 9, 4.
      std::rotate(f.ecken.begin(), f.ecken.begin() + static_cast<std::ptrdiff_t>(i), f.ecken.begin() + std::ssize(ecken));
      return;
    }
  // No corner was free, so a second one for the same node goes to the end. `knotenecke` still
  // points to the shared one, which the edges use.
  const int k = knoten[f.ecken[0]];
  f.ecken[0] = static_cast<unsigned>(knoten.size());
  knoten.push_back(k);
  vergeben.push_back(true);
}

void kantenenden_merken(std::span<const int> ecken, const std::array<int, 4>& mitten) {
  // mitten[i] lies between corner i and the next, the last one between the last corner and the
  // first. A 0 ends the loop, so a face without mid-side nodes records nothing.
  for (std::size_t i = 0; i < ecken.size() && mitten[i]; ++i)
    kantenenden[stelle(mitten[i])] = {ecken[i], ecken[(i + 1) % ecken.size()]};
}

// liste[0] is the number of nodes, so the entry at that place is the last of them. An element
// beyond the end of the model gives 0, since face records may still name it.
int letzter_knoten(int element) {
  if (element > element_anzahl()) return 0;
  const int* liste = elementknoten_lesen(element);
  return liste[liste[0]];
}

// True when the model has other faces than before.
bool flaechen_vergleichen(bool ueber_mitten) {
  const std::size_t anzahl = stelle(oberflaechen_anzahl());
  const int* feld = oberflaechenfeld ? oberflaechenfeld + 1 : nullptr;
  // A record has 6 numbers. The lengths are compared first because std::equal below reads as many
  // numbers from `feld` as `gesehen` has.
  bool anders = knoten_anzahl() < knotenzahl || element_anzahl() < elementzahl || 6 * anzahl != gesehen.size();
  knotenzahl = knoten_anzahl();
  elementzahl = element_anzahl();
  anders = anders || !std::equal(gesehen.begin(), gesehen.end(), feld);
  if (anders) gesehen.assign(feld, feld + 6 * anzahl);
  // The walk over the elements is spared when the records are equal and mid-side nodes are not
  // used.
  if (!anders && !ueber_mitten) return false;
  schluss.resize(anzahl);
  // Goes on after the first difference, so that all of `schluss` is up to date for the next call.
  for (std::size_t i = 0; i < anzahl; ++i) {
    const int letzter = letzter_knoten(gesehen[6 * i]);
    anders |= letzter != schluss[i];
    schluss[i] = letzter;
  }
  return anders;
}

void flaechen_aufnehmen(bool ueber_mitten) {
  flaechen.clear();
  knoten.clear();
  haut.staebe.clear();
  haut.punkte.clear();
  // Nodes count from 1, hence one place more.
  haut.knotenecke.assign(stelle(knoten_anzahl()) + 1, ohne_ecke);
  kantenenden.assign(ueber_mitten ? haut.knotenecke.size() : 0, {});
  std::vector<int> gueltige;
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* f = oberflaechen_lesen(i);
    if (!flaeche_gilt(f)) continue;
    const std::span<const int> ecken = oberflaechenecken(f);
    // In this first round the corner nodes of all valid faces get their corners, before any
    // mid-side node or extra corner. That is what makes `eckknoten` a usable border.
    std::ranges::for_each(ecken, ecke_zu);
    (!ecken.empty() ? gueltige : f[3] ? haut.staebe : haut.punkte).push_back(i);
  }
  eckknoten = knoten.size();
  std::vector<bool> vergeben;
  for (const int i : gueltige) {
    // The pieces of a divided face keep its number i, and with it the element and the colour
    // index.
    const Flaechenstuecke f = oberflaechenstuecke(oberflaechen_lesen(i), ueber_mitten);
    kantenenden_merken(oberflaechenecken(oberflaechen_lesen(i)), f.mitten);
    for (const auto& stueck : f.alle()) flaeche_aufnehmen(i, oberflaechenecken(stueck.data()), vergeben);
  }
  uebrige.clear();
  // Faces can share a corner that none of them has as its own. It is listed once, with the own
  // corner of the first face found there. Place 0 is skipped because it is always taken.
  for (const Hautflaeche& f : flaechen)
    for (std::size_t i = 1; i < f.anzahl(); ++i)
      if (!vergeben[f.ecken[i]]) {
        vergeben[f.ecken[i]] = true;
        uebrige.push_back({f.ecken[i], f.ecken[0]});
      }
}

// Copies what the stores say; true when something differs.
bool orte_lesen() {
  bool anders = false;
  // Not shortened here: corners of cut faces may stand behind those of the nodes, and they must
  // survive if haut_bestimmen finds nothing to do.
  haut.ecken.resize(std::max(haut.ecken.size(), knoten.size()));
  for (std::size_t i = 0; i < knoten.size(); ++i) {
    const float* ort = zeichnen_knotenkoordinaten(knoten[i]);
    if (std::equal(ort, ort + 3, haut.ecken[i].ort)) continue;
    std::copy_n(ort, 3, haut.ecken[i].ort);
    anders = true;
  }
  return anders;
}

float knotenwert(int k) {
  // `kantenenden` is filled only when faces run over mid-side nodes, so flaechen_aufnehmen has to
  // come before werte_lesen.
  const bool mitte = kantenenden[stelle(k)][0] > 0;
  return mitte ? mittenwert(k, kantenenden[stelle(k)]) : *knotenprepostergebnis(k);
}

bool werte_lesen(const Vorgaben& v) {
  const std::size_t anzahl = !v.ergebnis ? 0 : v.elementweise ? flaechen.size() : knoten.size();
  // A new length counts as a difference by itself: added places hold 0, so a real value of 0 would
  // not show as new.
  bool anders = werte.size() != anzahl;
  werte.resize(anzahl);
  for (std::size_t i = 0; i < anzahl; ++i) {
    const float wert =
        v.elementweise ? *elementprepostergebnis(oberflaechen_lesen(flaechen[i].nummer)[0]) : knotenwert(knoten[i]);
    if (float2integer(wert) == float2integer(werte[i])) continue;
    werte[i] = wert;
    anders = true;
  }
  return anders;
}

// Of the places in the model, whatever is drawn: results that come and go leave the mesh as it is.
std::uint64_t modellsumme() {
  std::uint64_t summe = 0;
  for (const int k : std::span(knoten).first(eckknoten))
    for (int i = 0; i < 3; ++i) {
      // Each coordinate is mixed into the sum so far, so the order of the nodes counts. A
      // multiplication carries bits only upwards; the shift after it brings the upper half back
      // down.
      summe = (summe ^ static_cast<unsigned>(float2integer(knotenkoordinaten(k)[i]))) * 0x9E3779B97F4A7C15u;
      summe ^= summe >> 32;
    }
  return summe;
}

void ueberstaende_messen() {
  // Stays empty without a cut, and later steps ask for that before they look up a corner. The
  // overhang is measured at the places in the model, while the remaining pieces are laid out at
  // the places drawn.
  ueberstaende.resize(vorgaben.schnitt() ? knoten.size() : 0);
  for (std::size_t i = 0; i < ueberstaende.size(); ++i)
    ueberstaende[i] = ueberstand(vorgaben.ebene, knotenkoordinaten(knoten[i]));
}

Vektor eckort(unsigned ecke) { return vektor(haut.ecken[ecke].ort); }

Schnittecke schnittecke(unsigned ecke) {
  // With one value for each element, `werte` is indexed by face, so a corner must not look itself
  // up there.
  const float wert = ecke < werte.size() && !vorgaben.elementweise ? werte[ecke] : 0;
  return {{eckort(ecke), wert}, ueberstaende.empty() ? 0 : ueberstaende[ecke]};
}

Vektor normale(const Hautflaeche& f) {
  std::array<Vektor, 4> orte;
  for (std::size_t i = 0; i < f.anzahl(); ++i) orte[i] = eckort(f.ecken[i]);
  return flaechennormale({orte.data(), f.anzahl()});
}

void dreieck_anfuegen(unsigned a, unsigned b, unsigned eigene) { haut.dreiecke.insert(haut.dreiecke.end(), {a, b, eigene}); }

// A convex piece with corners of its own.
void stueck_anfuegen(std::span<const Wertpunkt> ecken, Farbe farbe, const float* normale) {
  // A fan around the first corner, which is right only for convex pieces. Four corners from place
  // 20 on give (21 22 20) and (22 23 20).
  const unsigned erste = static_cast<unsigned>(haut.ecken.size());
  for (const Wertpunkt& p : ecken) {
    Ecke e{{}, farbe, {normale[0], normale[1], normale[2]}};
    ablegen(p.ort, e.ort);
    haut.ecken.push_back(e);
  }
  for (unsigned i = 2; i < ecken.size(); ++i) dreieck_anfuegen(erste + i - 1, erste + i, erste);
}

void linie_anfuegen(const Vektor& a, const Vektor& b) {
  for (const Vektor& p : {a, b}) {
    haut.linien.push_back(static_cast<unsigned>(haut.ecken.size()));
    ablegen(p, haut.ecken.emplace_back().ort);
  }
}

void kasten_messen() {
  // The box starts inside out, so the first corner sets both ends; without corners it stays that
  // way. Corners of nodes beyond the cutting plane are counted too.
  haut.unten.fill(INFINITY);
  haut.oben.fill(-INFINITY);
  for (const Ecke& e : haut.ecken)
    for (std::size_t i = 0; i < 3; ++i) {
      haut.unten[i] = std::min(haut.unten[i], e.ort[i]);
      haut.oben[i] = std::max(haut.oben[i], e.ort[i]);
    }
}

// Colours and triangles of one face after the other.
struct Faerbung {
  std::vector<signed char> baender;  // of the corners
  std::vector<std::array<Vektor, 2>> schnittlinien;

  Faerbung() {
    // An empty `baender` means one colour for the whole face; ein_band and rest_anfuegen rely on
    // it.
    if (!vorgaben.ergebnis || vorgaben.elementweise) return;
    baender.resize(werte.size());
    std::ranges::transform(werte, baender.begin(),
                           [](float wert) { return static_cast<signed char>(farbband(vorgaben.skala, wert)); });
  }

  bool ein_band(const Hautflaeche& f) const {
    // For a triangle the range ends one place earlier, or ohne_ecke would be used as an index.
    return baender.empty() || std::all_of(f.ecken.begin(), f.ecken.begin() + std::ssize(f.ecken) - (f.anzahl() == 3),
                                          [&](unsigned e) { return baender[e] == baender[f.ecken[0]]; });
  }

  Farbe farbe(std::size_t i) const {
    const Hautflaeche& f = flaechen[i];
    if (!vorgaben.ergebnis) {
      // The last two digits choose the colour: 203 takes colour 3, while 117 gives 17, which lies
      // beyond the 16 colours, and falls back to 0.
      const std::size_t index = stelle(oberflaechen_lesen(f.nummer)[1] % 100);
      return vorgaben.farben[index < vorgaben.farben.size() ? index : 0];
    }
    // Values of elements run parallel to `flaechen`, hence the index i. Otherwise the band of the
    // face's own corner speaks for the whole face.
    return bandfarbe(vorgaben.skala, vorgaben.elementweise ? farbband(vorgaben.skala, werte[i]) : baender[f.ecken[0]]);
  }

  void stufen_anfuegen(std::span<const Wertpunkt> ecken, const float* normale) const {
    Farbstueck stuecke[groesste_stueckzahl];
    const int anzahl = diskrete_farbstufen(vorgaben.skala, ecken, stuecke);
    for (int k = 0; k < anzahl; ++k) stueck_anfuegen(stuecke[k].ecken(), bandfarbe(vorgaben.skala, stuecke[k].band), normale);
  }

  void rest_anfuegen(std::size_t i, std::span<const Wertpunkt> ecken, const float* normale) const {
    if (baender.empty())
      stueck_anfuegen(ecken, farbe(i), normale);
    else
      stufen_anfuegen(ecken, normale);
  }

  // What the cutting plane leaves of it. The line of the cut is drawn, the other edges come with the mesh.
  void geschnitten_anfuegen(std::size_t i, std::span<const Schnittecke> ecken, const float* normale) {
    Schnittstueck reste[groesste_restezahl];
    const int anzahl = flaeche_schneiden(ecken, 0, reste);
    for (int r = 0; r < anzahl; ++r) {
      rest_anfuegen(i, reste[r].ecken(), normale);
      // Bit k of `kanten` marks the edge from corner k to the next one as part of the cut; the
      // remainder closes the ring.
      for (int k = 0; k < reste[r].anzahl; ++k)
        if (reste[r].kanten >> k & 1)
          schnittlinien.push_back({reste[r].ecke[k].ort, reste[r].ecke[(k + 1) % reste[r].anzahl].ort});
    }
  }

  void anfuegen(std::size_t i) {
    const Hautflaeche& f = flaechen[i];
    Ecke& eigene = haut.ecken[f.ecken[0]];
    // Set before any face is left out, because even one that lies wholly beyond the plane passes
    // its colour and normal on to corners in `uebrige`.
    ablegen(normale(f), eigene.normale);
    eigene.farbe = farbe(i);
    std::array<Schnittecke, 4> ecken;
    // A corner exactly in the plane stays.
    const auto geht = [](unsigned e) { return ueberstaende[e] > 0; };
    const auto anfang = f.ecken.begin(), ende = anfang + static_cast<std::ptrdiff_t>(f.anzahl());
    const bool geschnitten = !ueberstaende.empty() && std::any_of(anfang, ende, geht);
    if (geschnitten && std::all_of(anfang, ende, geht)) return;
    // An uncut face within one colour band uses the corners of its nodes and appends none.
    if (!geschnitten && ein_band(f)) {
      dreieck_anfuegen(f.ecken[1], f.ecken[2], f.ecken[0]);
      if (f.anzahl() == 4) dreieck_anfuegen(f.ecken[2], f.ecken[3], f.ecken[0]);
      return;
    }
    // This must be a copy: the pieces are appended to `haut.ecken`, which may then move and leave
    // `eigene` pointing nowhere.
    const float n[] = {eigene.normale[0], eigene.normale[1], eigene.normale[2]};
    std::transform(anfang, ende, ecken.begin(), schnittecke);
    if (geschnitten) return geschnitten_anfuegen(i, {ecken.data(), f.anzahl()}, n);
    // Drops the overhang of each corner. For a triangle an unused fourth is copied along, which
    // the span leaves out.
    const std::array<Wertpunkt, 4> ganze = {ecken[0], ecken[1], ecken[2], ecken[3]};
    stufen_anfuegen({ganze.data(), f.anzahl()}, n);
  }
};

// Between two corners that stay; where one is taken away, the edge ends at the plane.
void kante_anfuegen(unsigned a, unsigned b) {
  const bool a_geht = !ueberstaende.empty() && ueberstaende[a] > 0, b_geht = !ueberstaende.empty() && ueberstaende[b] > 0;
  if (!a_geht && !b_geht) haut.linien.insert(haut.linien.end(), {a, b});
  // If both ends stay or both go, the edge is done. Past this line one overhang is above 0 and the
  // other is not, so the divisor below cannot be 0.
  if (a_geht == b_geht) return;
  // Overhangs of 3 at a and -1 at b give t = 3/4: the plane is met three quarters of the way from
  // a to b.
  const double t = ueberstaende[a] / (ueberstaende[a] - ueberstaende[b]);
  linie_anfuegen(eckort(a_geht ? b : a), eckort(a) + t * (eckort(b) - eckort(a)));
}

void linien_bilden(const std::vector<std::array<Vektor, 2>>& schnittlinien) {
  haut.linien.clear();
  haut.klassen.clear();
  for (const Kantenklasse& k : netz.klassen) {
    const int anfang = static_cast<int>(haut.linien.size());
    // The lines of the cut stand in front of the first class and count as part of it, so they fade
    // together with it.
    if (&k == &netz.klassen[0])
      for (const auto& [a, b] : schnittlinien) linie_anfuegen(a, b);
    for (int i = k.anfang; i < k.anfang + k.anzahl; ++i) {
      const auto& [ende1, ende2, mitte] = netz.kanten[stelle(i)];
      const unsigned a = haut.knotenecke[stelle(ende1)], b = haut.knotenecke[stelle(ende2)];
      // Without a corner for the mid-side node the edge runs straight from end to end.
      const unsigned m = mitte && vorgaben.ueber_mitten() ? haut.knotenecke[stelle(mitte)] : ohne_ecke;
      if (m == ohne_ecke) {
        kante_anfuegen(a, b);
      } else {
        kante_anfuegen(a, m);
        kante_anfuegen(m, b);
      }
    }
    // Counts ends of lines, not edges: ten straight, uncut edges make 20.
    haut.klassen.push_back({anfang, static_cast<int>(haut.linien.size()) - anfang, k.abstand});
  }
}

}  // namespace

float mittenwert(int mitte, const std::array<int, 2>& enden) {
  const float wert = *knotenprepostergebnis(mitte);
  return std::isfinite(wert) ? wert : 0.5f * (*knotenprepostergebnis(enden[0]) + *knotenprepostergebnis(enden[1]));
}

bool flaeche_gilt(const int* f) {
  // The first number is the element and the last four are nodes; an unused place of 0 passes.
  return f[0] <= element_anzahl() && std::all_of(f + 2, f + 6, [](int k) { return k <= knoten_anzahl(); });
}

const Haut& haut_lesen() { return haut; }

const Haut& haut_bestimmen() {
  const Vorgaben neue = vorgaben_lesen();
  const bool neue_flaechen = flaechen_vergleichen(neue.ueber_mitten()),
             neue_stuecke = neue.ueber_mitten() != vorgaben.ueber_mitten();
  if (neue_flaechen || neue_stuecke) flaechen_aufnehmen(neue.ueber_mitten());
  // Both calls also refresh their copies, so they must run even if a difference is already known.
  const bool neue_orte = orte_lesen(), neue_werte = werte_lesen(neue), umgestellt = neue != vorgaben;
  // neue_stuecke needs no test of its own, since it implies that the settings differ.
  if (!neue_flaechen && !neue_orte && !neue_werte && !umgestellt) return haut;
  // The spacing of the edges is that of the undeformed model.
  const bool neues_netz = neue_flaechen || neue.flaechenwinkel != vorgaben.flaechenwinkel ||
                          (neue_orte && !neue.verformt && netzsumme != modellsumme());
  // With a cut, now or last time, lines may end at appended corners, which are dropped below.
  // Without one they end at corners of nodes, whose places stay valid.
  const bool neue_linien = neues_netz || neue_stuecke || neue.schnitt() || vorgaben.schnitt();
  // The comparisons above needed the old settings; from here on the helpers read the new ones.
  vorgaben = neue;
  if (neues_netz) {
    netz = netzkanten_bestimmen();
    // When the deformation is switched off, the corners move back but this sum is the same, so the
    // net can be kept.
    netzsumme = modellsumme();
  }
  ueberstaende_messen();
  haut.ecken.resize(knoten.size());
  haut.dreiecke.clear();
  // The constructor reads `vorgaben` and `werte`, so both must be up to date by now.
  Faerbung faerbung;
  for (std::size_t i = 0; i < flaechen.size(); ++i) faerbung.anfuegen(i);
  for (const auto& [ecke, von] : uebrige) {  // for graphics/grobhaut
    haut.ecken[ecke].farbe = haut.ecken[von].farbe;
    std::copy_n(haut.ecken[von].normale, 3, haut.ecken[ecke].normale);
  }
  if (neue_linien) linien_bilden(faerbung.schnittlinien);
  kasten_messen();
  // graphics/haut_gl sends an array again when its counter differs from the one sent last.
  // linienstand stays as it is when the lines were kept.
  ++haut.eckenstand;
  ++haut.dreiecksstand;
  haut.linienstand += neue_linien;
  return haut;
}

}  // namespace korvex
