#include "mesh/mpcgewichte.h"

#include <algorithm>
#include <cmath>

#include "mesh/elementmass.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// The node list of a constraint that mpc_schreiben is to get; entry 0 is the reference node.
struct Knotenliste {
  int* satz;
  int abhaengige() const { return satz[4] / 2 - 1; }
  int knoten(int i) const { return satz[5 + 2 * i]; }
  float gewicht(int i) const { return integer2float(satz[6 + 2 * i]); }
  void gewichten(int i, float wert) const { satz[6 + 2 * i] = float2integer(wert); }
};

void gleich_gewichten(const Knotenliste& liste) {
  for (int i = 1; i <= liste.abhaengige(); ++i) liste.gewichten(i, 1);
}

void nach_abstand_gewichten(const Knotenliste& liste) {
  const auto abstand = [&](int i) -> double { return knotenabstand(liste.knoten(0), liste.knoten(i)); };
  double summe = 0;
  for (int i = 1; i <= liste.abhaengige(); ++i) summe += abstand(i);
  if (liste.abhaengige() == 1 || !(summe > 0)) return gleich_gewichten(liste);
  for (int i = 1; i <= liste.abhaengige(); ++i) liste.gewichten(i, static_cast<float>(1 - abstand(i) / summe));
}

// Four nodes may come in any order: that with the shortest way round has no crossing edges.
constexpr int reihenfolgen[][5] = {{0, 1, 2, 3, 4}, {0, 1, 2, 4, 3}, {0, 1, 3, 2, 4}};

Formpunkte formpunkte_lesen(const Knotenliste& liste, const int* reihenfolge) {
  Formpunkte form;
  form.ecken = std::min(liste.abhaengige(), 4);
  for (int i = 0; i <= form.ecken; ++i) formpunkt_setzen(form, i, liste.knoten(reihenfolge[i]));
  return form;
}

const int* reihenfolge_bestimmen(const Knotenliste& liste) {
  if (liste.abhaengige() < 4) return reihenfolgen[0];
  const auto umfang = [&](const int* reihenfolge) {
    const Formpunkte f = formpunkte_lesen(liste, reihenfolge);
    return vierecksumfang_berechnen(f.x, f.y, f.z);
  };
  return *std::min_element(std::begin(reihenfolgen), std::end(reihenfolgen),
                           [&](const int* a, const int* b) { return umfang(a) < umfang(b); });
}

void interpolieren(const Knotenliste& liste) {
  const int* reihenfolge = reihenfolge_bestimmen(liste);
  const Formpunkte form = formpunkte_lesen(liste, reihenfolge);
  float gewichte[groesste_seite];
  if (!formgewichte_bestimmen(form, gewichte)) return nach_abstand_gewichten(liste);
  for (int i = 1; i <= form.ecken; ++i) liste.gewichten(reihenfolge[i], gewichte[i - 1]);
}

// No node loses its weight altogether.
void auf_summe_eins_bringen(const Knotenliste& liste) {
  constexpr double kleinstes = 1e-4;
  double summe = 0;
  for (int i = 1; i <= liste.abhaengige(); ++i) summe += liste.gewicht(i);
  for (int i = 1; i <= liste.abhaengige(); ++i)
    liste.gewichten(i, static_cast<float>(std::max(liste.gewicht(i) / summe, kleinstes)));
}

// mpcwerte_berechnen cuts a quadrilateral into two triangles. From the place found there Newton steps lead to that of the
// bilinear face; on its edges the two agree.
//
//   x(s, t) = P1 + s (P2 - P1) + t (P4 - P1) + s t (P1 - P2 + P3 - P4)
void bilinear_nachrechnen(const Formpunkte& f, float* lokal) {
  const Vektor a = f.punkt(2) - f.punkt(1), b = f.punkt(4) - f.punkt(1), c = (f.punkt(3) - f.punkt(4)) - a;
  const auto rest = [&](double s, double t) { return f.punkt(0) - f.punkt(1) - s * a - t * b - s * t * c; };
  double s = lokal[0], t = lokal[1];
  const double anfangsabstand = laenge(rest(s, t));
  for (int i = 0; i < 10; ++i) {
    const Vektor r = rest(s, t), xs = a + t * c, xt = b + s * c;
    const double ss = punktprodukt(xs, xs), st = punktprodukt(xs, xt), tt = punktprodukt(xt, xt), det = ss * tt - st * st;
    const double rs = punktprodukt(r, xs), rt = punktprodukt(r, xt);
    if (!(det > 0)) return;
    s += (rs * tt - rt * st) / det;
    t += (rt * ss - rs * st) / det;
  }
  if (!(laenge(rest(s, t)) < anfangsabstand)) return;
  lokal[0] = static_cast<float>(s);
  lokal[1] = static_cast<float>(t);
}

float eckenkoordinaten_bestimmen(const Formpunkte& form, float* lokal) {
  float abstand;
  mpcwerte_berechnen(form.ecken, form.x, form.y, form.z, lokal, &abstand);
  const auto innen = [&](int i) { return lokal[i] > 0 && lokal[i] < 1; };
  if (form.ecken == 4 && abstand < kein_abstand && innen(0) && innen(1)) bilinear_nachrechnen(form, lokal);
  return abstand;
}

// The middle of an edge has the product of its ends, four times: 1 there, 0 on the other edges. Its corners give half of that.
//
//          _.--o--._
//      o.-'         '-.o          Beside the face it goes on as bent as it is, so that round parts may turn in each other. Far
//                       ' x       away its parabolas would lead anywhere: from a tenth of the face on they go on straight.
//
void mitten_gewichten(const Formpunkte& form, const float* lokal, float* gewichte) {
  constexpr float nahe = 0.1f;  // of the face
  if (!form.mitten) return;
  float ort[2] = {lokal[0], lokal[1]}, ecke[4];
  mpcwerte_begrenzen(form.ecken, ort);
  for (int i = 0; i < 2; ++i) ort[i] += std::clamp(lokal[i] - ort[i], -nahe, nahe);
  mpcwerte_gewichten(form.ecken, ort, ecke);
  for (int i = 0; i < form.mitten; ++i) {
    const int naechste = (i + 1) % form.ecken;
    // In a quadrilateral the product falls along the edge and across it, and must do so only once across.
    const float quer = form.ecken == 4 ? ecke[i] + ecke[naechste] : 1;
    const float mitte = quer != 0 ? 4 * ecke[i] * ecke[naechste] / quer : 0;
    gewichte[form.ecken + i] = mitte;
    gewichte[i] -= mitte / 2;
    gewichte[naechste] -= mitte / 2;
  }
}

// How far the middles of the edges lift the face at a place from that of the corners alone.
void woelbung_bestimmen(const Formpunkte& form, const float* lokal, float* weg) {
  float gewichte[groesste_seite] = {};
  mitten_gewichten(form, lokal, gewichte);
  std::fill_n(weg, 3, 0.f);
  for (int i = 1; i <= form.anzahl(); ++i) {
    weg[0] += gewichte[i - 1] * form.x[i];
    weg[1] += gewichte[i - 1] * form.y[i];
    weg[2] += gewichte[i - 1] * form.z[i];
  }
}

}  // namespace

void mpc_gewichtung(int modus, int* satz) {
  const Knotenliste liste = {satz};
  if (liste.abhaengige() < 1) return;
  if (modus >= GEWICHT_EINS && modus <= GEWICHT_ABSTAND) liste.gewichten(0, -1);  // whatever the mesh gave
  if (modus == GEWICHT_EINS) gleich_gewichten(liste);
  if (modus == GEWICHT_INTERPOLIERT) interpolieren(liste);
  if (modus == GEWICHT_ABSTAND) nach_abstand_gewichten(liste);
  if (modus == GEWICHT_INTERPOLIERT || modus == GEWICHT_ABSTAND) auf_summe_eins_bringen(liste);
}

void formpunkt_setzen(Formpunkte& form, int i, int knoten) {
  const float* ort = knotenkoordinaten(knoten);
  form.knoten[i] = knoten;
  form.x[i] = ort[0], form.y[i] = ort[1], form.z[i] = ort[2];
}

Formpunkte elementseite_lesen(int element, int seite) {
  int knoten[groesste_seite + 1] = {0};
  seitenknoten_ohne_physik_bestimmen(1, element, seite, knoten);
  Formpunkte form;
  form.ecken = knoten[0];
  if (form.ecken > 2) form.mitten = seitenmitten_anfuegen(element, knoten);
  for (int i = 1; i <= form.anzahl(); ++i) formpunkt_setzen(form, i, knoten[i]);
  return form;
}

// In a curved face the corners' coordinates of the point, less the bulge there, are looked for until they stay.
float formkoordinaten_bestimmen(const Formpunkte& form, float* lokal) {
  constexpr int hoechstens = 30;
  constexpr float genau = 1e-7f;
  const float abstand = eckenkoordinaten_bestimmen(form, lokal);
  Formpunkte verschoben = form;
  for (int i = 0; i < hoechstens && form.mitten && abstand < kein_abstand; ++i) {
    float weg[3], neu[2];
    woelbung_bestimmen(form, lokal, weg);
    verschoben.x[0] = form.x[0] - weg[0], verschoben.y[0] = form.y[0] - weg[1], verschoben.z[0] = form.z[0] - weg[2];
    eckenkoordinaten_bestimmen(verschoben, neu);
    const float schritt = std::max(std::abs(neu[0] - lokal[0]), std::abs(neu[1] - lokal[1]));
    std::copy_n(neu, 2, lokal);
    if (schritt < genau) break;
  }
  return abstand;
}

void formgewichte_berechnen(const Formpunkte& form, const float* lokal, float* gewichte) {
  mpcwerte_gewichten(form.ecken, lokal, gewichte);
  mitten_gewichten(form, lokal, gewichte);
}

bool formgewichte_bestimmen(const Formpunkte& form, float* gewichte) {
  if (form.ecken == 1) gewichte[0] = 1;
  if (form.ecken < 2) return form.ecken == 1;
  float lokal[2];
  if (formkoordinaten_bestimmen(form, lokal) >= kein_abstand) return false;
  mpcwerte_begrenzen(form.ecken, lokal);
  formgewichte_berechnen(form, lokal, gewichte);
  return true;
}

bool ueber_der_seite(int ecken, const float* lokal, float rand) {
  if (lokal[0] < -rand || lokal[1] < -rand) return false;
  return ecken == 3 ? lokal[0] + lokal[1] < 1 + rand : lokal[0] < 1 + rand && lokal[1] < 1 + rand;
}

}  // namespace korvex
