#include "graphics/blick.h"

#include <algorithm>
#include <array>
#include <numbers>

#include "graphics/eintragszuwachs.h"
#include "graphics/grundformen.h"
#include "graphics/legende.h"
#include "mesh/oberflaechen.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/matrizen.h"
#include "model/mpc.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

constexpr double grad = std::numbers::pi / 180;
constexpr float blickabstand = -11;  // after every fit

struct Drehung {
  double q[3][3];
};

Drehung drehung_lesen() {
  const double ca = std::cos(alpha_lesen() * grad), sa = std::sin(alpha_lesen() * grad);
  const double cb = std::cos(beta_lesen() * grad), sb = std::sin(beta_lesen() * grad);
  const double cg = std::cos(gamma_lesen() * grad), sg = std::sin(gamma_lesen() * grad);
  return {{{ca * cb, ca * sb * sg - sa * cg, ca * sb * cg + sa * sg},
           {sa * cb, sa * sb * sg + ca * cg, sa * sb * cg - ca * sg},
           {-sb, cb * sg, cb * cg}}};
}

// The angles of a rotation. Of the two sets that give it, the one with beta beyond 90 degrees is taken when the model's z
// axis points away from the eye. At beta = 90 degrees alpha and gamma turn about the same axis: alpha is 0 there.
void drehung_schreiben(const Drehung& d) {
  const auto& q = d.q;
  const double h = std::hypot(q[0][0], q[1][0]), s = q[2][2] >= 0 ? 1 : -1;
  const bool senkrecht = h < 1e-7;
  alpha_schreiben(static_cast<float>(senkrecht ? 0 : std::atan2(s * q[1][0], s * q[0][0]) / grad));
  beta_schreiben(static_cast<float>(std::atan2(-q[2][0], senkrecht ? 0 : s * h) / grad));
  gamma_schreiben(static_cast<float>((senkrecht ? std::atan2(-q[1][2], q[1][1]) : std::atan2(s * q[2][1], s * q[2][2])) / grad));
}

void zeilen_drehen(Drehung& d, int i, int j, double winkel) {
  const double c = std::cos(winkel), s = std::sin(winkel);
  for (int k = 0; k < 3; ++k) {
    const double a = d.q[i][k], b = d.q[j][k];
    d.q[i][k] = c * a - s * b;
    d.q[j][k] = s * a + c * b;
  }
}

double halber_blickwinkel() { return Ansichtsperspektive_lesen(1) * grad / 2; }

void mitte_schreiben(const Vektor& p) {
  xgmit_schreiben(static_cast<float>(-p.x));
  ygmit_schreiben(static_cast<float>(-p.y));
  zgmit_schreiben(static_cast<float>(-p.z));
}

// The last fit: what the user changes of it stays as it is.
struct Einpassung {
  std::array<float, 7> lage{};  // zoom, offset and centre
  int legende = 0;              // points that were left free for it
  int symbole = 0;              // the conditions that were shown
};
Einpassung letzte;

std::array<float, 7> lage_lesen() {
  return {zoom_lesen(), xbmit_lesen(), ybmit_lesen(), zbmit_lesen(), xgmit_lesen(), ygmit_lesen(), zgmit_lesen()};
}

// Loads and supports at couplings stand beside the part, maybe far away, and are seen while it is (graphics/randsymbole).
template <class Funktion>
void gekoppelte_symbole_besuchen(Funktion f) {
  if (!(Randbedingungen_lesen() & ZEIGE_SYMBOLE) || mpc_anzahl() == 0) return;
  std::vector<bool> gezeigt(static_cast<std::size_t>(knoten_anzahl()) + 1), belegt = gezeigt;
  const auto merken = [](std::vector<bool>& liste, int k) {
    if (k > 0 && k <= knoten_anzahl()) liste[k] = true;
  };
  for (int i = 1; i <= oberflaechen_anzahl(); ++i)
    for (int k = 2; k < 6; ++k) merken(gezeigt, oberflaechen_lesen(i)[k]);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const Randbedingungsart& art = randbedingungsart(randbedingungstyp_lesen(i));
    if (art.ziel != ZIEL_KNOTEN || !(art.anzeige & Randbedingungen_lesen())) continue;
    for (const int k : zielknoten(randbedingungen_lesen(i))) merken(belegt, k);
  }
  for (int i = 1; i <= mpc_anzahl(); ++i) {
    const int* paare = mpcknoten_lesen(i);
    bool gekoppelt = false;
    for (int k = 3; k < paare[0] && !gekoppelt; k += 2) gekoppelt = gezeigt[paare[k]];
    if (gekoppelt && belegt[paare[1]]) f(ort(paare[1]));
  }
}

// Every point that the window is to show.
template <class Funktion>
void gezeigte_punkte_besuchen(Funktion f) {
  if (FEM_lesen())
    for (int i = 1; i <= oberflaechen_anzahl(); ++i)
      for (int k = 2; k < 6 && oberflaechen_lesen(i)[k]; ++k) f(ort(oberflaechen_lesen(i)[k]));
  for (int i = 1; RBE_lesen() && i <= mpc_anzahl(); ++i)
    for (int k = 1; mpcshow_lesen(i) == 1 && k < mpcknoten_lesen(i)[0]; k += 2) f(ort(mpcknoten_lesen(i)[k]));
  gekoppelte_symbole_besuchen(f);
  for (int i = 1; FreieKnoten_lesen() && i <= knoten_anzahl(); ++i)
    if (elementanzahl_am_knoten(i) == 0) f(knotenort(i));
  for (int i = 1; Geometriedarstellung_lesen() && i <= geometrie_anzahl(); ++i) {
    const int typ = geometrietyp_lesen(i);
    if (geometrieshow_lesen(i) != 1 || (typ != GEOMETRIE_KURVE && typ != GEOMETRIE_FLAECHE)) continue;
    for (int k = 1; k <= geometriepunkt_anzahl(i); ++k) f(vektor(geometriepunkt(i, k)));
  }
}

// The view centre goes to the middle of the points' box; then the zoom is such that the last of them still fits in. A legend
// keeps its place at the right edge: the model's middle lies to the left of the window's.
//
//      |<---- links ---->|<- rechts ->|legend|
template <class Besuchen>
void einpassen(Besuchen besuchen) {
  Kasten kasten;
  besuchen([&](const Vektor& p) {
    if (ist_irgendwo(p)) kasten.aufnehmen(p);
  });
  xbmit_schreiben(0);
  ybmit_schreiben(0);
  zbmit_schreiben(0);
  zoom_schreiben(1);
  mitte_schreiben(kasten.leer() ? Vektor{0, 0, 0} : kasten.mitte());
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const double b = eW_lesen(), h = eH_lesen(), masstab = 0.5 * std::max(b, h) / std::tan(halber_blickwinkel());
  const double legende = std::min<double>(legendenplatz(), b / 2);
  const double links = b / 2, rechts = links - legende, frei = (links + rechts) / 2;
  double abstand = 1e-6;
  besuchen([&](const Vektor& p) {
    if (!ist_irgendwo(p)) return;
    const Vektor e = augpunkt(m, p);
    abstand = std::max({abstand, (e.z * rechts + e.x * masstab) / frei, (e.z * links - e.x * masstab) / frei,
                        e.z + std::abs(e.y) * masstab / (h / 2)});
  });
  if (legende > 0) xbmit_schreiben(static_cast<float>(legende / 2 * blickabstand / masstab));
  zbmit_schreiben(blickabstand);
  zoom_schreiben(static_cast<float>(10 / abstand));
  letzte = {lage_lesen(), legendenplatz(), Randbedingungen_lesen()};
}

bool fenster_hat_groesse() { return eW_lesen() > 0 && eH_lesen() > 0; }

int ganzzahlig(double wert) {  // to the nearest, a half goes down
  return static_cast<int>(std::clamp(std::ceil(wert - 0.5), -1e9, 1e9));
}

}  // namespace

void transformationsmatrix_berechnen(Transformationsmatrix& m) {
  const Drehung d = drehung_lesen();
  const double zoom = zoom_lesen(), versatz[] = {xbmit_lesen(), ybmit_lesen(), zbmit_lesen()};
  const Vektor g{xgmit_lesen(), ygmit_lesen(), zgmit_lesen()};
  for (int i = 0; i < 3; ++i) {
    for (int k = 0; k < 3; ++k) m.zeile[i][k] = zoom * d.q[i][k];
    m.zeile[i][3] = punktprodukt(vektor(m.zeile[i]), g) + versatz[i];
  }
  m.mitte_x = vX_lesen() + 0.5 * vW_lesen();
  m.mitte_y = eH_lesen() - vY_lesen() - 0.5 * vH_lesen();
  m.masstab = 0.5 * vW_lesen() / std::tan(halber_blickwinkel());
  m.nah = Ansichtsperspektive_lesen(3);
}

void bildschirmkoordinaten_bestimmen(const float* p, const Transformationsmatrix& m, Bildschirmpunkt& bild) {
  const Vektor b = bildpunkt(m, augpunkt(m, vektor(p)));
  bild = {ganzzahlig(b.x), ganzzahlig(b.y), static_cast<int>(std::clamp(b.z * 1e6, -2e9, 2e9))};
}

int jenseits(const Transformationsmatrix& m, const Vektor& p, double reichweite) {
  const Vektor auge = augpunkt(m, p), bild = bildpunkt(m, auge);
  if (auge.z > -m.nah) return 16;
  const double rand = reichweite > 0 ? reichweite * zoom_lesen() * m.masstab / -auge.z : 0;
  return (bild.x < -rand) | (bild.x > eW_lesen() + rand) << 1 | (bild.y < -rand) << 2 | (bild.y > eH_lesen() + rand) << 3;
}

double punkte_je_laenge() {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  return zoom_lesen() * m.masstab / std::abs(zbmit_lesen());
}

Vektor nearkoordinaten_bestimmen(double x, double y) {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  return {(x - m.mitte_x) / m.masstab * m.nah, (m.mitte_y - y) / m.masstab * m.nah, -m.nah * 1.0001};
}

Vektor ebenekoordinaten_bestimmen(int x, int y) {
  const int mitte_x = eW_lesen() / 2, mitte_y = eH_lesen() / 2;
  return {1. * (x - mitte_x) * eW_lesen() / vW_lesen() + mitte_x, 1. * (y - mitte_y) * eH_lesen() / vH_lesen() + mitte_y, 0};
}

float blickwinkel_beruecksichtigen() { return Ansichtsperspektive_lesen(1) * 0.05f; }

void bildschirm_zentrieren() {
  if (fenster_hat_groesse()) einpassen([](auto f) { gezeigte_punkte_besuchen(f); });
}

void anfangsbildschirm_zentrieren() {
  if (!fenster_hat_groesse()) return;
  einpassen([](auto f) {
    for (const Zuwachs& neu : journalzuwachs()) std::ranges::for_each(neu.knoten, f);
  });
}

bool blick_ist_eingepasst() { return lage_lesen() == letzte.lage; }

void erschienenes_einpassen() {
  if (!blick_ist_eingepasst()) return;
  bool fehlt = legendenplatz() > letzte.legende;
  if (Randbedingungen_lesen() != letzte.symbole) {
    Transformationsmatrix m;
    transformationsmatrix_berechnen(m);
    gekoppelte_symbole_besuchen([&](const Vektor& p) { fehlt |= jenseits(m, p) != 0; });
    letzte.symbole = Randbedingungen_lesen();
  }
  if (fehlt) bildschirm_zentrieren();
}

void drehwinkel_berechnen(int hinunter, int nach_rechts) {
  Drehung d = drehung_lesen();
  zeilen_drehen(d, 1, 2, hinunter / 5.0 * grad);
  zeilen_drehen(d, 2, 0, nach_rechts / 5.0 * grad);
  drehung_schreiben(d);
}

// The stroke pulls the model round the centre of the window.
void zwinkel_berechnen(int x1, int y1, int x2, int y2) {
  const int mitte_x = eW_lesen() / 2, mitte_y = eH_lesen() / 2;
  const double im_uhrzeigersinn = 1. * (x1 - mitte_x) * (y2 - mitte_y) - 1. * (y1 - mitte_y) * (x2 - mitte_x);
  const double winkel = std::hypot(x2 - x1, y2 - y1) / 10;
  alpha_schreiben(static_cast<float>(std::remainder(alpha_lesen() + (im_uhrzeigersinn > 0 ? -winkel : winkel), 360.)));
}

// The steps were found by trying: far out the pointer must still hold the model.
void mittelpunktsverschiebung_berechnen(int nach_rechts, int hinunter) {
  struct Schritt {
    float ab_zoom, weite;
  };
  constexpr Schritt schritte[] = {{0.02f, 3.0e-4f},   {0.006f, 3.3e-4f},  {0.001f, 3.5e-4f},
                                  {0.0006f, 3.3e-4f}, {0.0001f, 2.5e-4f}, {-INFINITY, 3.0e-4f}};
  const Schritt* schritt = std::ranges::find_if(schritte, [](const Schritt& s) { return !(zoom_lesen() <= s.ab_zoom); });
  const float f = schritt->weite * blickwinkel_beruecksichtigen() * std::abs(zbmit_lesen());
  xbmit_schreiben(xbmit_lesen() + f * static_cast<float>(nach_rechts));
  ybmit_schreiben(ybmit_lesen() - f * static_cast<float>(hinunter));
}

void zoom_berechnen(float faktor, int richtung) {
  const float schritt = 1.05f * faktor;
  if (richtung > 0) zoom_schreiben(zoom_lesen() * schritt);
  if (richtung < 0) zoom_schreiben(zoom_lesen() / schritt);
}

// The model as seen is scaled about the eye until the point is as far away as a centre is.
void zentrum_verlegen(const Vektor& p) {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  const Vektor auge = augpunkt(m, p);
  const double faktor = zbmit_lesen() / auge.z;
  if (!(faktor > 0) || !std::isfinite(faktor)) return;
  zoom_schreiben(static_cast<float>(faktor * zoom_lesen()));
  xbmit_schreiben(static_cast<float>(faktor * auge.x));
  ybmit_schreiben(static_cast<float>(faktor * auge.y));
  mitte_schreiben(p);
}

void fenstermittelpunkt(int* x, int* y, int* breite, int* hoehe) {
  const int* ausschnitt = ausschnitt_lesen();
  const int woerter = ausschnitt[1];
  *x = *y = *breite = *hoehe = 0;
  if (woerter < 2) return;
  int links = eW_lesen(), oben = eH_lesen(), rechts = 0, unten = 0;
  for (const int* p = ausschnitt + 2; p + 1 < ausschnitt + 2 + woerter; p += 2) {
    links = std::min(links, p[0]);
    rechts = std::max(rechts, p[0]);
    oben = std::min(oben, p[1]);
    unten = std::max(unten, p[1]);
  }
  *x = (links + rechts) / 2;
  *y = (oben + unten) / 2;
  *breite = rechts - links;
  *hoehe = unten - oben;
}

void matrix_transformation(float* matrix) {
  Transformationsmatrix m;
  transformationsmatrix_berechnen(m);
  for (int i = 0; i < 12; ++i) matrix[i] = static_cast<float>(m.zeile[i / 4][i % 4]);
  std::fill_n(matrix + 12, 3, 0.f);
  matrix[15] = 1;
}

int matrix_zum_nach_vorne_schieben(float* matrizen) {
  matrix_transformation(matrizen);
  double m[16];
  std::copy_n(matrizen, 16, m);
  if (zoom_lesen() == 0) return 1;
  double_matrix_invertieren(4, m);
  std::transform(m, m + 16, matrizen + 16, [](double x) { return static_cast<float>(x); });
  return 0;
}

void blick_berichtigen() {
  const auto begrenzen = [](int i, float unten, float oben, float sonst) {
    const float wert = Ansichtsperspektive_lesen(i);
    Ansichtsperspektive_schreiben(i, std::isfinite(wert) ? std::clamp(wert, unten, oben) : sonst);
  };
  begrenzen(1, 1, 170, 12);
  Ansichtsperspektive_schreiben(2, 1);
  begrenzen(3, 1e-3f, 1, 0.1f);
  begrenzen(4, 100, 1e4f, 200);
  const float werte[] = {xgmit_lesen(), ygmit_lesen(), zgmit_lesen(), xbmit_lesen(), ybmit_lesen(),
                         zbmit_lesen(), alpha_lesen(), beta_lesen(),  gamma_lesen(), zoom_lesen()};
  if (std::ranges::all_of(werte, [](float w) { return std::isfinite(w); }) && zoom_lesen() > 0) return;
  for (const int winkel : {511, 512, 513})
    if (!std::isfinite(gleitparameter(winkel))) gleitparameter_schreiben(winkel, 0);
  bildschirm_zentrieren();
}

}  // namespace korvex
