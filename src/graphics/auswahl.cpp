#include "graphics/auswahl.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "graphics/blick.h"
#include "graphics/grundformen.h"
#include "graphics/schnittebene.h"
#include "graphics/tiefenbild.h"
#include "mesh/elementauswahl.h"
#include "mesh/knotenauswahl.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/mpc.h"

namespace korvex {

namespace {

constexpr double fangweite = 10.5;  // ten points, rounded
constexpr double trefferweite = 3;  // so near a line before a face is what is pointed at

// The pointer, and the line of sight through it.
struct Zeiger {
  Transformationsmatrix blick;
  double x, y;
  Vektor richtung;
};
Zeiger zeiger_an(double x, double y) {
  Zeiger z{{}, x, y, {}};
  transformationsmatrix_berechnen(z.blick);
  z.richtung = {(x - z.blick.mitte_x) / z.blick.masstab, (z.blick.mitte_y - y) / z.blick.masstab, -1};
  return z;
}
bool am_zeiger(const Zeiger& z, const Vektor& bild) {
  return std::abs(bild.x - z.x) <= fangweite && std::abs(bild.y - z.y) <= fangweite;
}

// What has been found nearest to the eye so far; of two at the same depth the first one stays.
struct Fund {
  int teil = 0;
  double tiefe = -INFINITY;  // z of the eye: the larger the nearer
  Vektor ort{0, 0, 0};
  const int* flaeche = nullptr;

  void melden(const Fund& anderer) {
    if (anderer.tiefe > tiefe) *this = anderer;
  }
};

Fund punkt_pruefen(const Zeiger& z, const Vektor& p, int teil) {
  const Vektor auge = augpunkt(z.blick, p);
  return auge.z < -z.blick.nah && am_zeiger(z, bildpunkt(z.blick, auge)) ? Fund{teil, auge.z, p} : Fund{};
}

// Only what lies beyond the near plane has a place on the screen: the line is cut there first. A step along it is shorter on
// the screen the farther away it is.
Fund linie_pruefen(const Zeiger& z, const Vektor& a, const Vektor& b, int teil) {
  const Vektor p = augpunkt(z.blick, a), q = augpunkt(z.blick, b);
  const double grenze = -z.blick.nah;
  if (!(std::min(p.z, q.z) < grenze)) return {};
  const double schnitt = (grenze - p.z) / (q.z - p.z);
  const double von = p.z > grenze ? schnitt : 0, bis = q.z > grenze ? schnitt : 1;
  const Vektor anfang = p + von * (q - p), ende = p + bis * (q - p);
  const Vektor s = bildpunkt(z.blick, anfang), e = bildpunkt(z.blick, ende);
  const double dx = e.x - s.x, dy = e.y - s.y, quadrat = dx * dx + dy * dy;
  const double t = quadrat > 0 ? std::clamp(((z.x - s.x) * dx + (z.y - s.y) * dy) / quadrat, 0., 1.) : 0;
  if (!am_zeiger(z, {s.x + t * dx, s.y + t * dy, 0})) return {};
  const double anteil = t * anfang.z / (ende.z + t * (anfang.z - ende.z));
  return {teil, anfang.z + anteil * (ende.z - anfang.z), a + (von + anteil * (bis - von)) * (b - a)};
}

// The line of sight meets a triangle where its corners, weighted with the volumes over the opposite edges, add up to a point
// on it: also when the triangle reaches past the eye.
void dreieck_pruefen(const Zeiger& z, const Vektor& a, const Vektor& b, const Vektor& c, int teil, const int* flaeche,
                     Fund& fund) {
  const Vektor p = augpunkt(z.blick, a), q = augpunkt(z.blick, b), r = augpunkt(z.blick, c);
  const double u = spatprodukt(z.richtung, q, r), v = spatprodukt(z.richtung, r, p), w = spatprodukt(z.richtung, p, q);
  const double summe = u + v + w;
  if (summe == 0 || std::min({u / summe, v / summe, w / summe}) < 0) return;
  const double tiefe = (u * p.z + v * q.z + w * r.z) / summe;
  if (tiefe < -z.blick.nah) fund.melden({teil, tiefe, 1 / summe * (u * a + v * b + w * c), flaeche});
}
void vieleck_pruefen(const Zeiger& z, std::span<const Wertpunkt> ecken, int teil, const int* flaeche, Fund& fund) {
  for (std::size_t i = 2; i < ecken.size(); ++i)
    dreieck_pruefen(z, ecken[0].ort, ecken[i - 1].ort, ecken[i].ort, teil, flaeche, fund);
}

// Of lines and points all that are near the pointer.
using Funde = std::vector<Fund>;
void aufnehmen(Funde& funde, const Fund& neuer) {
  if (neuer.teil) funde.push_back(neuer);
}

void oberflaeche_pruefen(const Zeiger& z, const Bildorte& orte, const int* flaeche, Fund& fund, Funde& linien) {
  std::array<Schnittecke, 4> ecken;
  std::size_t n = 0;
  for (const int k : oberflaechenecken(flaeche)) ecken[n++] = {{ort(k), 0}, ueberstand(orte.ebene, knotenkoordinaten(k))};
  if (n >= 3) {
    Schnittstueck reste[groesste_restezahl];
    const int anzahl = flaeche_schneiden({ecken.data(), n}, 0, reste);
    for (int i = 0; i < anzahl; ++i) vieleck_pruefen(z, reste[i].ecken(), flaeche[0], flaeche, fund);
  } else if (orte.bleibt(flaeche[2]) && (!flaeche[3] || orte.bleibt(flaeche[3]))) {
    aufnehmen(linien, flaeche[3] ? linie_pruefen(z, ort(flaeche[2]), ort(flaeche[3]), flaeche[0])
                                 : punkt_pruefen(z, ort(flaeche[2]), flaeche[0]));
  }
}

constexpr int alles = ~0;

// The face under the pointer, and the lines and points around it. True when a section is that face.
bool elemente_pruefen(const Zeiger& z, const Bildorte& orte, int filter, Fund& fund, Funde& linien) {
  const auto getroffen = [&](int i) {
    const int* flaeche = oberflaechen_lesen(i);
    const double rand = flaeche[4] ? 0.5 : fangweite;
    return orte.kann_reichen(flaeche, z.x - rand, z.y - rand, z.x + rand, z.y + rand) &&
           (filter == alles || elementtypfiltervergleich(flaeche[0], filter));
  };
  for (const int i : passende(oberflaechen_anzahl(), getroffen))
    oberflaeche_pruefen(z, orte, oberflaechen_lesen(i), fund, linien);
  const double flaechen = fund.tiefe;
  for (const Schnittflaeche& f : schnittflaechen_bestimmen(orte.ebene, false))
    if (filter == alles || elementtypfiltervergleich(f.element, filter)) vieleck_pruefen(z, f.ecken(), f.element, nullptr, fund);
  return fund.tiefe > flaechen;
}

// As they are drawn: from the reference node to the others, or the line or arc to their centre.
void mpcs_pruefen(const Zeiger& z, const Bildorte& orte, int filter, Funde& linien) {
  for (int m = 1; RBE_lesen() && m <= mpc_anzahl(); ++m) {
    const int* paare = mpcknoten_lesen(m);
    if (mpcshow_lesen(m) != 1 || !orte.bleibt(paare[1]) || !(filter == alles || mpctypfiltervergleich(m, filter))) continue;
    if (mpctyp_lesen(m) < MPC_TRANSLATION) {
      for (int i = 3; i < paare[0]; i += 2) aufnehmen(linien, linie_pruefen(z, ort(paare[1]), ort(paare[i]), -m));
      continue;
    }
    const std::vector<Vektor> bogen = kopplungslinie(mpctyp_lesen(m), mpcachse_lesen(m), paare);
    for (std::size_t i = 1; i < bogen.size(); ++i) aufnehmen(linien, linie_pruefen(z, bogen[i - 1], bogen[i], -m));
  }
}

Funde knoten_am_zeiger(const Zeiger& z, const Bildorte& orte) {
  Funde alle;
  showknoten_besuchen([&](int k) {
    const Bildort& p = orte.an(k);
    if (am_zeiger(z, {p.x, p.y, 0}) && orte.bleibt(k)) alle.push_back({k, -1 / p.naehe, ort(k)});
  });
  return alle;
}

double abstand(const Zeiger& z, const Fund& fund) {
  const Vektor bild = bildpunkt(z.blick, augpunkt(z.blick, fund.ort));
  return std::hypot(bild.x - z.x, bild.y - z.y);
}

Funde gesehene(const Zeiger& z, const Bildorte& orte, int filter, Funde funde) {
  constexpr int weite = 12;  // what hides a place shows in the points around it
  if (funde.empty()) return funde;
  const Rechteck umgebung{static_cast<int>(z.x) - weite, static_cast<int>(z.y) - weite, 2 * weite + 1, 2 * weite + 1};
  const Tiefenbild bild = tiefenbild_malen(z.blick, orte, umgebung, filter);
  std::erase_if(funde, [&](const Fund& f) { return verdeckt(bild, bildort(z.blick, f.ort)); });
  return funde;
}

Fund vorderster(const Funde& funde) {
  Fund fund;
  for (const Fund& f : funde) fund.melden(f);
  return fund;
}

// The nearest to the pointer; where others are less than a point farther from it, the nearest of them to the eye.
int naechster(const Zeiger& z, Funde funde) {
  double kleinster = INFINITY;
  for (const Fund& f : funde) kleinster = std::min(kleinster, abstand(z, f));
  std::erase_if(funde, [&](const Fund& f) { return abstand(z, f) >= kleinster + 1; });
  return vorderster(funde).teil;
}

void geometrie_pruefen(const Zeiger& z, int filter, Fund& fund) {
  const auto punkt = [](int i, int k) { return vektor(geometriepunkt(i, k)); };
  for (int i = 1; Geometriedarstellung_lesen() && i <= geometrie_anzahl(); ++i) {
    if (geometrieshow_lesen(i) != 1 || !geometrietypfiltervergleich(i, filter)) continue;
    for (int k = 1; geometrietyp_lesen(i) == GEOMETRIE_KURVE && k < geometriepunkt_anzahl(i); ++k)
      fund.melden(linie_pruefen(z, punkt(i, k), punkt(i, k + 1), i));
    for (int d = 1; geometrietyp_lesen(i) == GEOMETRIE_FLAECHE && d <= geometriedreieck_anzahl(i); ++d) {
      const int* dreieck = geometriedreieck(i, d);
      dreieck_pruefen(z, punkt(i, dreieck[1]), punkt(i, dreieck[2]), punkt(i, dreieck[3]), i, nullptr, fund);
    }
  }
}

// ---- The selection outline

struct Umriss {
  const int* punkt;  // x, y, x, y, ...
  int anzahl;
  float links = INFINITY, oben = INFINITY, rechts = -INFINITY, unten = -INFINITY;  // to the nearest point
};
Umriss umriss_lesen() {
  const int* ausschnitt = ausschnitt_lesen();
  Umriss u{ausschnitt + 2, ausschnitt[0] == AUSSCHNITT_FERTIG ? ausschnitt[1] / 2 : 0};
  for (int i = 0; i < u.anzahl; ++i) {
    const float x = static_cast<float>(u.punkt[2 * i]), y = static_cast<float>(u.punkt[2 * i + 1]);
    u.links = std::min(u.links, x - 0.5f), u.rechts = std::max(u.rechts, x + 0.5f);
    u.oben = std::min(u.oben, y - 0.5f), u.unten = std::max(u.unten, y + 0.5f);
  }
  return u;
}

// Two points are corners of a box; more of them a polygon, whose edges a ray to the right crosses an odd number of times.
bool im_umriss(const Umriss& u, float x, float y) {
  if (u.anzahl < 2 || !(x >= u.links && x <= u.rechts && y >= u.oben && y <= u.unten)) return false;
  if (u.anzahl == 2) return true;
  const int* p = u.punkt;
  bool innen = false;
  for (int i = 0, j = u.anzahl - 1; i < u.anzahl; j = i++) {
    const double ax = p[2 * i], ay = p[2 * i + 1], bx = p[2 * j], by = p[2 * j + 1];
    if ((ay > y) != (by > y) && x < ax + (y - ay) * (bx - ax) / (by - ay)) innen = !innen;
  }
  return innen;
}

// How the faces around a node are seen. Where all of them are turned away, or seen as a line or nearly so, the node counts at the
// end of that line.
struct Knotensicht {
  bool zugewandt = false, abgewandt = false;
  float neigung = 0;  // of the face that the line runs along
  Fluchtpunkt flucht;
};
std::vector<Knotensicht> knotensichten(const Transformationsmatrix& blick) {
  constexpr double fast_als_linie = 0.02;
  std::vector<Knotensicht> sichten(static_cast<std::size_t>(knoten_anzahl()) + 1, {.flucht = fluchtpunkt(blick)});
  for (int i = 1; i <= oberflaechen_anzahl(); ++i) {
    const int* flaeche = oberflaechen_lesen(i);
    if (!flaeche[4]) continue;
    const bool beidseitig = ist_schale(elementtyp_lesen(flaeche[0]));
    flaechennormalen_besuchen(flaeche, [&](int k, const Vektor& nach_innen) {
      const double lage = -zugewandt(blick, ort(k), nach_innen);
      Knotensicht& sicht = sichten[k];
      ((beidseitig ? std::abs(lage) : lage) < fast_als_linie ? sicht.abgewandt : sicht.zugewandt) = true;
      const float neigung = static_cast<float>(std::abs(richtung_im_auge(blick, nach_innen).z));
      if (std::abs(lage) < fast_als_linie && neigung > sicht.neigung)
        sicht.neigung = neigung, sicht.flucht = fluchtpunkt(blick, nach_innen);
    });
  }
  return sichten;
}

// A hidden node counts where the faces before it are seen. That place lies on a line, which is only followed where it crosses the
// outline.
bool verdeckter_im_umriss(const Umriss& u, const Tiefenbild& bild, const Bildort& p, const Fluchtpunkt& flucht) {
  const Bildort anfang = sichtanfang(bild, p, flucht);
  if (std::max(p.x, anfang.x) < u.links || std::min(p.x, anfang.x) > u.rechts || std::max(p.y, anfang.y) < u.oben ||
      std::min(p.y, anfang.y) > u.unten)
    return false;
  if (u.anzahl == 2 && im_umriss(u, p.x, p.y) && im_umriss(u, anfang.x, anfang.y)) return true;
  const Bildort davor = davor_gesehen(bild, p, flucht);
  return im_umriss(u, davor.x, davor.y);
}

// Every node by its number. One that is seen counts where it is drawn, and so does one that the cutting plane takes away. What is
// seen from the side is a line, and counts as one however deep it is.
std::vector<unsigned char> knoten_im_umriss() {
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const Bildorte orte(blick);
  const Tiefenbild bild = tiefenbild_malen(blick, orte, {0, 0, eW_lesen(), eH_lesen()});
  const std::vector<Knotensicht> sichten = knotensichten(blick);
  const Fluchtpunkt geradeaus = fluchtpunkt(blick);
  const Umriss umriss = umriss_lesen();
  std::vector<unsigned char> innen(static_cast<std::size_t>(knoten_anzahl()) + 1);
  parallel_schleife(1, knoten_anzahl(), je_stueck, [&](long long von, long long bis) {
    for (int k = static_cast<int>(von); k <= bis; ++k) {
      const Bildort& p = orte.an(k);
      const bool von_der_seite = sichten[k].abgewandt && !sichten[k].zugewandt;
      const bool hinten = p.vorhanden() && orte.bleibt(k) && (von_der_seite || verdeckt(bild, p));
      innen[k] = hinten ? verdeckter_im_umriss(umriss, bild, p, von_der_seite ? sichten[k].flucht : geradeaus)
                        : im_umriss(umriss, p.x, p.y);
    }
  });
  return innen;
}

void umrisspunkt_anfuegen(int x, int y) {
  int* ausschnitt = ausschnitt_lesen();
  if (ausschnitt[1] + 2 > 2 * ausschnittpunkte) return;
  ausschnitt[2 + ausschnitt[1]] = x;
  ausschnitt[3 + ausschnitt[1]] = y;
  ausschnitt[1] += 2;
}

// ---- Zoom to a place

struct Fenster {
  int x, y, breite, hoehe;
};
Fenster lupenfenster(int x, int y) {
  if (Ausschnitt_lesen() != LUPE && Ausschnitt_lesen() != PROPERTY_AUSBLENDEN) return {x, y, 10, 10};
  Fenster f{0, 0, 0, 0};
  int* ausschnitt = ausschnitt_lesen();
  if (ausschnitt[0] != AUSSCHNITT_OFFEN) return f;
  fenstermittelpunkt(&f.x, &f.y, &f.breite, &f.hoehe);
  ausschnitt_schliessen();
  if (Box_lesen()) ausschnitt[0] = AUSSCHNITT_FERTIG;
  return f;
}

// Without anything under the middle of the window: the middle of the nodes that are seen in it.
void knoten_im_fenster_pruefen(const Fenster& f, const Bildorte& orte, Fund& fund) {
  Kasten kasten;
  showknoten_besuchen([&](int k) {
    const auto [x, y, naehe] = orte.an(k);
    if (!(std::abs(x - static_cast<float>(f.x)) * 2 < static_cast<float>(f.breite)) ||
        !(std::abs(y - static_cast<float>(f.y)) * 2 < static_cast<float>(f.hoehe)))
      return;
    kasten.aufnehmen(ort(k));
  });
  if (!kasten.leer()) fund = {1, -1e30, kasten.mitte(), nullptr};
}

void heranholen(const Fenster& f) {
  const Zeiger z = zeiger_an(f.x, f.y);
  Fund fund;
  if (FEM_lesen()) {
    const Bildorte orte(z.blick);
    Funde linien;
    elemente_pruefen(z, orte, alles, fund, linien);
    mpcs_pruefen(z, orte, alles, linien);
    fund.melden(vorderster(linien));
    fund.melden(vorderster(knoten_am_zeiger(z, orte)));
    if (!fund.teil) knoten_im_fenster_pruefen(f, orte, fund);
  }
  geometrie_pruefen(z, alles, fund);
  if (!fund.teil) return;
  xgmit_schreiben(static_cast<float>(-fund.ort.x));
  ygmit_schreiben(static_cast<float>(-fund.ort.y));
  zgmit_schreiben(static_cast<float>(-fund.ort.z));
  xbmit_schreiben(0);
  ybmit_schreiben(0);
  if (f.breite <= 10 || f.hoehe <= 10) return;
  const float breit = static_cast<float>(eW_lesen()) / static_cast<float>(f.breite);
  const float hoch = static_cast<float>(eH_lesen()) / static_cast<float>(f.hoehe);
  zoom_schreiben(zoom_lesen() * std::min(breit, hoch));
}

// The node that is seen nearest to a place of the window.
void naechsten_knoten_pruefen(const Zeiger& z, const Bildorte& orte, Fund& fund) {
  const Tiefenbild bild = tiefenbild_malen(z.blick, orte, {0, 0, eW_lesen(), eH_lesen()});
  double naechster = INFINITY;
  showknoten_besuchen([&](int k) {
    const Bildort& p = orte.an(k);
    const double abstand = std::hypot(p.x - z.x, p.y - z.y);
    const bool im_fenster =
        p.x >= 0 && p.x <= static_cast<float>(eW_lesen()) && p.y >= 0 && p.y <= static_cast<float>(eH_lesen());
    if (!im_fenster || !(abstand < naechster) || !orte.bleibt(k) || verdeckt(bild, p)) return;
    naechster = abstand;
    fund = {k, -1 / p.naehe, ort(k), nullptr};
  });
}

}  // namespace

// A face counts before lines and points beside the middle: what they hide is farther away.
void mitte_zum_zentrum() {
  Transformationsmatrix blick;
  transformationsmatrix_berechnen(blick);
  const Zeiger z = zeiger_an(blick.mitte_x, blick.mitte_y);
  Fund fund;
  geometrie_pruefen(z, FILTER_FLAECHEN, fund);
  if (FEM_lesen()) {
    const Bildorte orte(blick);
    Funde linien;
    elemente_pruefen(z, orte, alles, fund, linien);
    if (linien.empty()) mpcs_pruefen(z, orte, alles, linien);
    if (!fund.teil) fund = vorderster(linien);
    if (!fund.teil) naechsten_knoten_pruefen(z, orte, fund);
  }
  if (!fund.teil) geometrie_pruefen(z, alles, fund);
  if (fund.teil) zentrum_verlegen(fund.ort);
}

int knotennummer_bestimmen(int x, int y) {
  const Zeiger z = zeiger_an(x, y);
  const Bildorte orte(z.blick);
  return naechster(z, gesehene(z, orte, alles, knoten_am_zeiger(z, orte)));
}

// Lines are hard to hit, so they are found from beside them, but a face under the pointer leaves only those that run there before
// it.
Elementfund elementnummer_bestimmen(int x, int y, int filter) {
  const Zeiger z = zeiger_an(x, y);
  const Bildorte orte(z.blick);
  Fund flaeche;
  Funde linien;
  const bool schnitt = elemente_pruefen(z, orte, filter, flaeche, linien);
  mpcs_pruefen(z, orte, filter, linien);
  Funde vorn = gesehene(z, orte, filter, linien);
  if (flaeche.teil)
    std::erase_if(vorn, [&](const Fund& f) { return abstand(z, f) > trefferweite; });
  else if (vorn.empty())
    vorn = linien;
  if (const int linie = naechster(z, vorn)) return {linie, 1, false};
  return {flaeche.teil, flaeche.flaeche ? oberflaeche_ist_elementseite(flaeche.flaeche) : 1, schnitt};
}

int geometrienummer_bestimmen(int x, int y, int filter) {
  Fund fund;
  geometrie_pruefen(zeiger_an(x, y), filter, fund);
  return fund.teil;
}

bool geometriepunkt_in_box(const float* punkt, const Transformationsmatrix& blick) {
  const Vektor auge = augpunkt(blick, vektor(punkt)), bild = bildpunkt(blick, auge);
  return auge.z < -blick.nah && im_umriss(umriss_lesen(), static_cast<float>(bild.x), static_cast<float>(bild.y));
}

int knoten_ueber_box_markieren(int flag) {
  if (flag) return 0;
  const std::vector<unsigned char> innen = knoten_im_umriss();
  int anzahl = 0;
  showknoten_besuchen([&](int k) {
    if (!innen[k]) return;
    knoten_markieren(k, GEWAEHLT);
    ++anzahl;
  });
  return anzahl;
}

int elemente_ueber_box_markieren(int flag, int filter) {
  std::vector<unsigned char> innen;
  if (flag) {
    innen.resize(static_cast<std::size_t>(knoten_anzahl()) + 1);
    for (int k = 1; k <= knoten_anzahl(); ++k) innen[k] = knoten_markieren(k, 0) != 0;
  } else {
    innen = knoten_im_umriss();
  }
  const auto alle_innen = [&](const int* liste, int schritt) {
    for (int i = 1; i <= liste[0]; i += schritt)
      if (!innen[liste[i]]) return false;
    return true;
  };
  int anzahl = 0;
  for (int e = 1; e <= element_anzahl(); ++e)
    if (elementshow_lesen(e) == 1 && alle_innen(elementknoten_lesen(e), 1) && elementtypfiltervergleich(e, filter))
      element_markieren(e, GEWAEHLT), ++anzahl;
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpcshow_lesen(m) == 1 && alle_innen(mpcknoten_lesen(m), 2) && mpctypfiltervergleich(m, filter))
      mpc_markieren(m, GEWAEHLT), ++anzahl;
  for (int k = 1; flag && k <= knoten_anzahl(); ++k) knoten_markieren(k, -1);
  return anzahl;
}

void bildschirmausschnitt(int ereignis, int x, int y) {
  enum { GEDRUECKT = 1, LOSGELASSEN = 2, GEZOGEN = 11 };
  int* ausschnitt = ausschnitt_lesen();
  if (ereignis == GEDRUECKT || ereignis == GEZOGEN) {
    ausschnitt[0] = AUSSCHNITT_OFFEN;
    if (ereignis == GEZOGEN) ausschnitt[1] = std::min(ausschnitt[1], 2);  // a box: its first corner and the pointer
    umrisspunkt_anfuegen(x, y);
  }
  if (ereignis != LOSGELASSEN) return;
  const Fenster fenster = lupenfenster(x, y);
  Ausschnitt_schreiben(0);
  if (fenster.breite > 0) heranholen(fenster);
}

void ausschnitt2_zeichnen(int) {
  const int* ausschnitt = ausschnitt_lesen();
  const int anzahl = ausschnitt[1] / 2;
  const auto ecke = [&](int i) { return Vektor{1. * ausschnitt[2 + 2 * i], 1. * ausschnitt[3 + 2 * i], 0}; };
  stift({.tiefe = IMMER, .raum = BILD});
  if (anzahl == 2) {
    const Vektor a = ecke(0), c = ecke(1), b{c.x, a.y, 0}, d{a.x, c.y, 0};
    linie(a, b), linie(b, c), linie(c, d), linie(d, a);
    return;
  }
  for (int i = 0; i < anzahl; ++i) linie(ecke(i), ecke((i + 1) % anzahl));
  for (int i = 0; i < anzahl; ++i) punkt(ecke(i));
}

}  // namespace korvex
