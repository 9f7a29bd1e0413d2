#include "analysis/lasten.h"

#include <cmath>

#include "elements/materialwerte.h"
#include "elements/strukturelement.h"
#include "model/arbeitsfelder.h"
#include "model/element.h"
#include "model/elementmass.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

float gleitwert(const int* satz, int wort) { return integer2float(satz[wort]); }

// First interval that holds t; outside the table its first or last value.
float tabellenwert(const int* satz, float t) {
  const int ende = satz[3] + 3;
  if (t <= gleitwert(satz, 4)) return gleitwert(satz, 5);
  for (int i = 4; i + 3 <= ende; i += 2) {
    const float ta = gleitwert(satz, i), tb = gleitwert(satz, i + 2);
    if (t > tb) continue;
    const float s = (t - ta) / (tb - ta);
    return gleitwert(satz, i + 1) * (1.f - s) + gleitwert(satz, i + 3) * s;
  }
  return gleitwert(satz, ende);
}

float fourierwert(const int* satz, float t) {
  const float omega = gleitwert(satz, 4), start = gleitwert(satz, 5);
  float summe = gleitwert(satz, 6);
  if (t < start) return summe;
  for (int i = 1; i <= (satz[3] - 6) / 2; ++i) {
    const float phase = static_cast<float>(i) * omega * (t - start);
    summe += gleitwert(satz, 5 + 2 * i) * std::cos(phase) + gleitwert(satz, 6 + 2 * i) * std::sin(phase);
  }
  return summe;
}

void knotenkraft_addieren(int knoten, const float* kraft, float faktor) {
  if (!strukturknoten(knoten)) return;
  double* b = bvek_lesen() + ersterknotenfreiheitsgrad(knoten);
  for (int i = 0; i < 3; ++i) b[i] += static_cast<double>(faktor * kraft[i]);
}

void verschiebung_fixieren(const int* b, float) {
  for (int k : zielknoten(b))
    if (strukturknoten(k)) *knotenfixierung(k) |= b[3] & (zwei_hoch(knotenfreiheitsgradanzahl(k)) - 1);
}

void punktlast_einbauen(const int* b, float faktor) {
  for (int k : zielknoten(b))
    if (strukturknoten(k) && b[3] >= 1 && b[3] <= knotenfreiheitsgradanzahl(k))
      bvek_lesen()[ersterknotenfreiheitsgrad(k) + b[3] - 1] += static_cast<double>(gleitwert(b, 5) * faktor);
}

void flaechenlast_einbauen(const int* b, float faktor) {
  for (int e : zielelemente(b)) {
    int seite[5] = {0};
    float kraft[3];
    seitenknoten_bestimmen(e, b[3], seite);
    if (seite[0] < 2) continue;
    flaechenlast_auf_knoten_projizieren(e, seite, gleitwert(b, 5), kraft);
    for (int k : setinhalt(seite)) knotenkraft_addieren(k, kraft, faktor);
  }
}

void schwerkraft_einbauen(const int* b, float faktor) {
  for (int e : zielelemente(b)) {
    const int* knoten = elementknoten_lesen(e);
    if (!strukturknoten(knoten[1]) || elementtyp_lesen(e) < 0) continue;
    float kraft[3];
    schwerkraft_auf_knoten_projizieren(e, knoten, b, kraft);
    for (int k : setinhalt(knoten)) knotenkraft_addieren(k, kraft, faktor);
  }
}

void temperatur_einbauen(const int* b, float faktor) {
  for (int k : zielknoten(b)) *knotentemperatur(k) = gleitwert(b, 5) * faktor;
}

struct Bedingungsart {
  int typ;
  void (*einbauen)(const int* bedingung, float amplitude);
};
constexpr Bedingungsart bedingungsarten[] = {
    {R_VERSCHIEBUNG, verschiebung_fixieren}, {R_PUNKTLAST, punktlast_einbauen},  {R_FLAECHENLAST, flaechenlast_einbauen},
    {R_SCHWERKRAFT, schwerkraft_einbauen},   {R_TEMPERATUR, temperatur_einbauen},
};

// Layers of a shell: thickness and material of each; a single material is one layer.
struct Schicht {
  float dicke;
  int material;
};
Schicht schicht_lesen(int property, int i) {
  const int* werte = propertywerte_lesen(property);
  const int material = propertymaterial_lesen(property);
  if (!werte || werte[0] < 1) return {0, material};
  return material >= 0 ? Schicht{gleitwert(werte, 1), material} : Schicht{gleitwert(werte, 1 + 4 * i), werte[3 + 4 * i]};
}
int schichten_anzahl(int property) {
  const int* werte = propertywerte_lesen(property);
  return propertymaterial_lesen(property) < 0 && werte ? werte[0] / 4 : 1;
}

// By what the size of an element (length, area, volume) is multiplied to give the volume of material.
float querschnitt(int typ, int property, const Schicht& schicht) {
  if (strukturfreiheitsgrade(typ) == 6 && typ != 102) return schicht.dicke;
  const int* werte = propertywerte_lesen(property);
  if (typ == 101) return werte && werte[0] >= 1 ? gleitwert(werte, 1) : 1.f;
  if (typ != 102 || !werte) return 1.f;
  constexpr float pi = 3.14159265f;
  const float a = gleitwert(werte, 2), t = werte[0] > 2 ? gleitwert(werte, 3) : 0;
  switch (werte[1]) {
    case 1: return a;
    case 2: return pi * a * a;
    case 3: return pi * (2 * a * t - t * t);
    default: return 1.f;
  }
}

double mittlere_temperatur(const int* knoten) {
  double summe = 0;
  if (!temperatur_definiert()) return 0;
  for (int k : setinhalt(knoten)) summe += static_cast<double>(*knotentemperatur(k));
  return summe / knoten[0];
}

}  // namespace

float amplitudenwert_bestimmen(float t, int amplitude) {
  if (amplitude == 0) return 1.f;
  const int* satz = randbedingungen_lesen(amplitude);
  return satz[2] == 1 && satz[3] >= 2 ? tabellenwert(satz, t) : satz[2] == 2 ? fourierwert(satz, t) : 1.f;
}

void randbedingungen_einbauen() {
  debug("  Randbedingungen einbauen");
  for (int k = 1; k <= knoten_anzahl(); ++k) *knotenfixierung(k) = 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    for (const Bedingungsart& art : bedingungsarten)
      if (art.typ == b[1]) art.einbauen(b, amplitudenwert_bestimmen(zeit_lesen(), b[4]));
  }
}

void flaechenlast_auf_knoten_projizieren(int element, const int* seite, float druck, float* kraft) {
  float x[4], y[4], z[4], normale[3];
  const int anzahl = seite[0];
  for (int i = 0; i < anzahl; ++i) {
    const float* xyz = knotenkoordinaten(seite[i + 1]);
    x[i] = xyz[0], y[i] = xyz[1], z[i] = xyz[2];
  }
  flaechennormale_bestimmen(0, anzahl, x, y, z, normale);  // as long as the side is large
  float faktor = druck / static_cast<float>(anzahl);
  if (anzahl == 2) {
    const int property = elementproperty_lesen(element);
    float dicke = 0;
    for (int i = 0; i < schichten_anzahl(property); ++i) dicke += schicht_lesen(property, i).dicke;
    faktor *= dicke;
  }
  const int typ = elementtyp_lesen(element);
  if (strukturfreiheitsgrade(typ) == 6 && typ != 102) faktor = -faktor;
  for (int i = 0; i < 3; ++i) kraft[i] = faktor * normale[i];
}

void schwerkraft_auf_knoten_projizieren(int element, const int* knoten, const int* bedingung, float* kraft) {
  float volumen, masse;
  elementvolumen_und_elementmasse(element, knoten, &volumen, &masse);
  for (int i = 0; i < 3; ++i) kraft[i] = masse / static_cast<float>(knoten[0]) * gleitwert(bedingung, 5 + i);
}

void elementvolumen_und_elementmasse(int element, const int* knoten, float* volumen, float* masse) {
  const int typ = std::abs(elementtyp_lesen(element)), property = elementproperty_lesen(element);
  *volumen = *masse = 0;
  if (typ == 199) {
    const int* werte = propertywerte_lesen(property);
    if (werte && werte[0] >= 1) *masse = gleitwert(werte, 1);
    return;
  }
  const float groesse = elementvolumen_bestimmen(typ, knoten);
  const double temperatur = mittlere_temperatur(knoten);
  for (int i = 0; i < schichten_anzahl(property); ++i) {
    const Schicht schicht = schicht_lesen(property, i);
    const float v = groesse * querschnitt(typ, property, schicht);
    double dichte = 0;
    if (schicht.material > 0) strukturdichte(schicht.material, temperatur, &dichte);
    *volumen += v;
    *masse += static_cast<float>(dichte) * v;
  }
}

}  // namespace korvex
