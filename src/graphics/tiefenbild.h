// What the faces hide, point by point of a part of the window.
//
//   const Bildorte orte(blick);
//   const Tiefenbild bild = tiefenbild_malen(blick, orte, {x - 12, y - 12, 25, 25});
//   verdeckt(bild, orte.an(k));
//
//   eye                o  hidden         Each point of the picture keeps the plane of its nearest face. What a node is
//     >-----------|----|---              compared with is that plane at the node's own place: so no face hides its own
//                 |    o  seen           nodes, however askew it is, and the rear of a thin sheet is hidden.
//
// Faces hide as they are drawn: what the cutting plane leaves of them, and the sections; none where one sees through. They run
// over their mid-side nodes, else a bore would hide its own.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>
#include <vector>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/schnittebene.h"
#include "mesh/oberflaechen.h"
#include "model/knoten.h"
#include "platform/bild.h"
#include "platform/faeden.h"

namespace korvex {

// A place of the window, and how near to the eye it is: 1 / distance, which is linear on the screen.
struct Bildort {
  float x, y, naehe;  // not numbers for what is not before the eye
  bool vorhanden() const { return !std::isnan(x); }
};

Bildort bildort(const Transformationsmatrix& blick, const Vektor& p);

constexpr int je_stueck = 20000;  // of what all cores look at together

// Every node on the screen, projected once.
struct Bildorte {
  std::unique_ptr<Bildort[]> ort;
  Schnittebene ebene = schnittebene_lesen();

  explicit Bildorte(const Transformationsmatrix& blick);
  Bildort& an(int knoten) const { return ort[knoten]; }
  bool bleibt(int knoten) const { return !(ueberstand(ebene, knotenkoordinaten(knoten)) > 0); }
  // Whether the face can reach into this part of the window, if it bulges by such a share of its size. Of one that reaches behind
  // the eye nobody knows.
  bool kann_reichen(const int* flaeche, double links, double oben, double rechts, double unten, double wulst = 0) const;
};

inline Vektor richtung_im_auge(const Transformationsmatrix& blick, const Vektor& r) {
  return normiert(augpunkt(blick, r) - augpunkt(blick, {0, 0, 0}));
}
// How far a face with this normal is turned towards the eye: 1 straight, 0 is seen as a line, below 0 from behind.
inline double zugewandt(const Transformationsmatrix& blick, const Vektor& ort, const Vektor& normale) {
  return -punktprodukt(richtung_im_auge(blick, normale), normiert(augpunkt(blick, ort)));
}

// f(node, normal) for each corner of a face and of its pieces over mid-side nodes. The normal looks into a solid.
template <class Funktion>
void flaechennormalen_besuchen(const int* flaeche, Funktion f) {
  const Flaechenstuecke stuecke = oberflaechenstuecke(flaeche, true);
  for (const auto& stueck : stuecke.alle()) {
    const std::span<const int> ecken = oberflaechenecken(stueck.data());
    std::array<Vektor, 4> orte;
    std::ranges::transform(ecken, orte.begin(), [](int k) { return ort(k); });
    const Vektor normale = flaechennormale({orte.data(), ecken.size()});
    for (const int k : ecken) f(k, normale);
  }
}

struct Tiefenbild {
  struct Punkt {
    float naehe = 0, nach_rechts, hinunter;  // of the nearest face, and how they change from point to point; 0: there is none
  };
  Transformationsmatrix blick;
  Rechteck teil;  // of the window
  std::vector<Punkt> punkte = {};
  float naechste = 0;
};
// What a selection doesn't let through hides nothing from it.
Tiefenbild tiefenbild_malen(const Transformationsmatrix& blick, const Bildorte& orte, const Rechteck& teil, int filter = ~0);

// At all nine points around the place a face comes before it: at the edge of a part a node is seen.
bool verdeckt(const Tiefenbild& bild, const Bildort& ort);

// Where all lines of one direction meet on the screen: of those that run straight towards the viewer, or as straight as they can
// along a face with this normal.
struct Fluchtpunkt {
  float x, y;
};
Fluchtpunkt fluchtpunkt(const Transformationsmatrix& blick, const Vektor& normale = {0, 0, 0});

// Where the line from a place towards the viewer is seen last: where a face comes before it, or it meets one. Not a number when
// that is beside the picture.
//
//   front      +-F-+--------      The perspective draws the hidden N further to the middle of the window than the face
//                |                before it: for who draws a frame there it belongs to F.
//   rear         N----------
Bildort davor_gesehen(const Tiefenbild& bild, const Bildort& ort, const Fluchtpunkt& flucht);
// Of this line a place so far outwards that no face is before it.
Bildort sichtanfang(const Tiefenbild& bild, const Bildort& ort, const Fluchtpunkt& flucht);

// Those of 1 to n that fit, ascending.
template <class Bedingung>
std::vector<int> passende(int anzahl, Bedingung passt) {
  std::vector<std::vector<int>> stuecke(static_cast<std::size_t>(anzahl / je_stueck + 1));
  parallel_schleife(1, anzahl, je_stueck, [&](long long von, long long bis) {
    std::vector<int>& stueck = stuecke[(von - 1) / je_stueck];
    for (int i = static_cast<int>(von); i <= bis; ++i)
      if (passt(i)) stueck.push_back(i);
  });
  std::vector<int> alle;
  for (const std::vector<int>& stueck : stuecke) alle.insert(alle.end(), stueck.begin(), stueck.end());
  return alle;
}

}  // namespace korvex
