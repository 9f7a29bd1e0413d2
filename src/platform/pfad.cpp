#include "platform/pfad.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <numbers>

namespace korvex {

namespace {

constexpr int teilzeilen = 8;  // a pixel row is cut into this many lines

struct Kante {
  Bildpunkt a, b;  // x in points, y in pixels
};

struct Schnitt {
  float x;
  int richtung;  // +1 where the outline runs down, -1 where it runs up
};

// Adds what the span from a to b covers of each pixel of a row.
void abdecken(std::vector<float>& deckung, int links, float a, float b) {
  a = std::max(a - links, 0.f);
  b = std::min(b - links, static_cast<float>(deckung.size()));
  if (b <= a) return;
  const int erstes = static_cast<int>(a), letztes = std::min(static_cast<int>(b), static_cast<int>(deckung.size()) - 1);
  if (erstes == letztes) {
    deckung[erstes] += b - a;
    return;
  }
  deckung[erstes] += erstes + 1 - a;
  for (int i = erstes + 1; i < letztes; ++i) deckung[i] += 1;
  deckung[letztes] += b - letztes;
}

std::vector<Kante> kanten_sammeln(const std::vector<Linienzug>& zuege, float massstab) {
  std::vector<Kante> kanten;
  for (const Linienzug& zug : zuege) {
    for (std::size_t i = 0; i < zug.size(); ++i) {
      const Bildpunkt& a = zug[i];
      const Bildpunkt& b = zug[i + 1 < zug.size() ? i + 1 : 0];
      if (a.y != b.y) kanten.push_back({{a.x, a.y * massstab}, {b.x, b.y * massstab}});
    }
  }
  return kanten;
}

void schnitte_suchen(const std::vector<Kante>& kanten, float massstab, float y, std::vector<Schnitt>& schnitte) {
  schnitte.clear();
  for (const auto& [a, b] : kanten) {
    if ((a.y <= y) == (b.y <= y)) continue;
    schnitte.push_back({(a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y)) * massstab, b.y > a.y ? 1 : -1});
  }
  std::sort(schnitte.begin(), schnitte.end(), [](const Schnitt& a, const Schnitt& b) { return a.x < b.x; });
}

Rechteck umgebung(const Bild& bild, const std::vector<Linienzug>& zuege) {
  float links = 1e9f, rechts = -1e9f, oben = 1e9f, unten = -1e9f;
  for (const Linienzug& zug : zuege) {
    for (const Bildpunkt& p : zug) {
      links = std::min(links, p.x), rechts = std::max(rechts, p.x);
      oben = std::min(oben, p.y), unten = std::max(unten, p.y);
    }
  }
  if (!(rechts > links && unten > oben)) return {};
  const auto pixel = [&](float v, int grenze) {  // clamped first: an int cannot hold every float
    return static_cast<int>(std::floor(std::clamp(v * bild.massstab, 0.f, static_cast<float>(grenze * bild.massstab))));
  };
  const int x = pixel(links, bild.breite), y = pixel(oben, bild.hoehe);
  const Rechteck r{x, y, pixel(rechts, bild.breite) + 1 - x, pixel(unten, bild.hoehe) + 1 - y};
  return schnittmenge(r, in_pixeln(bild.ausschnitt, bild.massstab));
}

struct Leser {
  std::string_view rest;

  bool zahl(float& x) {
    while (!rest.empty() && (rest[0] == ' ' || rest[0] == ',')) rest.remove_prefix(1);
    const auto [ende, fehler] = std::from_chars(rest.data(), rest.data() + rest.size(), x);
    if (fehler != std::errc()) return false;
    rest.remove_prefix(ende - rest.data());
    return true;
  }
  char befehl() {
    while (!rest.empty() && rest[0] == ' ') rest.remove_prefix(1);
    if (rest.empty() || rest[0] < 'A') return 0;
    const char c = rest[0];
    rest.remove_prefix(1);
    return c;
  }
};

void kreis(Linienzug& zug, Bildpunkt mitte, float radius, int ecken) {
  for (int i = 0; i < ecken; ++i) {
    const float w = 2 * std::numbers::pi_v<float> * i / ecken;
    zug.push_back({mitte.x + radius * std::cos(w), mitte.y + radius * std::sin(w)});
  }
}

void kurve(Linienzug& zug, Bildpunkt b, Bildpunkt c, Bildpunkt d) {
  constexpr int stuecke = 16;
  const Bildpunkt a = zug.back();
  for (int i = 1; i <= stuecke; ++i) {
    const float t = static_cast<float>(i) / stuecke, s = 1 - t;
    const float fa = s * s * s, fb = 3 * s * s * t, fc = 3 * s * t * t, fd = t * t * t;
    zug.push_back({fa * a.x + fb * b.x + fc * c.x + fd * d.x, fa * a.y + fb * b.y + fc * c.y + fd * d.y});
  }
}

}  // namespace

std::uint32_t gemischt(std::uint32_t unten, std::uint32_t oben, int anteil) {
  if (anteil >= 256) return oben;
  // Red and blue are mixed in one go: between them is room for the carry.
  const std::uint32_t rb = ((oben & 0xFF00FF) * anteil + (unten & 0xFF00FF) * (256 - anteil)) >> 8;
  const std::uint32_t g = ((oben & 0x00FF00) * anteil + (unten & 0x00FF00) * (256 - anteil)) >> 8;
  return (rb & 0xFF00FF) | (g & 0x00FF00);
}

std::vector<Linienzug> pfad_lesen(std::string_view verlauf, float x, float y) {
  std::vector<Linienzug> zuege;
  Leser leser{verlauf};
  char befehl = 0;
  for (;;) {
    if (const char c = leser.befehl()) befehl = c;
    if (befehl == 'Z') {
      if (!zuege.empty() && !zuege.back().empty()) zuege.back().push_back(zuege.back().front());
      befehl = 0;
      continue;
    }
    const int anzahl = befehl == 'C' ? 6 : befehl == 'O' ? 3 : befehl == 'M' || befehl == 'L' ? 2 : 0;
    float w[6];
    for (int i = 0; i < anzahl; ++i)
      if (!leser.zahl(w[i])) return zuege;
    if (anzahl == 0 || (befehl != 'M' && befehl != 'O' && zuege.empty())) return zuege;
    if (befehl == 'M' || befehl == 'O') zuege.emplace_back();
    Linienzug& zug = zuege.back();
    if (befehl == 'C') {
      kurve(zug, {w[0] + x, w[1] + y}, {w[2] + x, w[3] + y}, {w[4] + x, w[5] + y});
    } else if (befehl == 'O') {
      kreis(zug, {w[0] + x, w[1] + y}, w[2], 32);
      zug.push_back(zug.front());
    } else {
      zug.push_back({w[0] + x, w[1] + y});
      befehl = 'L';
    }
  }
}

void flaeche_fuellen(Bild& bild, const std::vector<Linienzug>& zuege, std::uint32_t farbe) {
  const Rechteck r = umgebung(bild, zuege);
  if (leer(r)) return;
  const std::vector<Kante> kanten = kanten_sammeln(zuege, static_cast<float>(bild.massstab));
  std::vector<Kante> hier;  // those that reach into the pixel row
  std::vector<Schnitt> schnitte;
  std::vector<float> deckung;
  for (int y = r.y; y < r.y + r.hoehe; ++y) {
    hier.clear();
    std::copy_if(kanten.begin(), kanten.end(), std::back_inserter(hier),
                 [y](const Kante& k) { return std::min(k.a.y, k.b.y) < y + 1 && std::max(k.a.y, k.b.y) > y; });
    deckung.assign(r.breite, 0);
    for (int t = 0; t < teilzeilen; ++t) {
      schnitte_suchen(hier, static_cast<float>(bild.massstab), y + (t + 0.5f) / teilzeilen, schnitte);
      int umlaeufe = 0;
      for (std::size_t i = 0; i + 1 < schnitte.size(); ++i) {
        umlaeufe += schnitte[i].richtung;
        if (umlaeufe != 0) abdecken(deckung, r.x, schnitte[i].x, schnitte[i + 1].x);
      }
    }
    std::uint32_t* p = bild.rgb.data() + static_cast<std::size_t>(y) * bild.breite * bild.massstab + r.x;
    for (int i = 0; i < r.breite; ++i)
      if (deckung[i] > 0) p[i] = gemischt(p[i], farbe, static_cast<int>(std::lround(deckung[i] * 256 / teilzeilen)));
  }
}

// Every piece becomes a rectangle and every corner a circle. All run the same way round, so that what they share
// counts once.
void linienzug_zeichnen(Bild& bild, const Linienzug& zug, float dicke, std::uint32_t farbe) {
  std::vector<Linienzug> teile;
  const float radius = dicke / 2;
  for (std::size_t i = 0; i < zug.size(); ++i) {
    if (dicke * bild.massstab > 1.5f) kreis(teile.emplace_back(), zug[i], radius, 16);
    if (i + 1 == zug.size()) break;
    const Bildpunkt a = zug[i], b = zug[i + 1];
    const float laenge = std::hypot(b.x - a.x, b.y - a.y);
    if (laenge <= 0) continue;
    const float nx = -(b.y - a.y) / laenge * radius, ny = (b.x - a.x) / laenge * radius;
    teile.push_back({{a.x - nx, a.y - ny}, {b.x - nx, b.y - ny}, {b.x + nx, b.y + ny}, {a.x + nx, a.y + ny}});
  }
  flaeche_fuellen(bild, teile, farbe);
}

}  // namespace korvex
