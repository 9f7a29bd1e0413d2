#include "geometry/tetgen.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <utility>

#include "geometry/tetraederpflege.h"
#include "model/text.h"
#include "platform/datei.h"
#include "platform/hilfsordner.h"
#include "platform/prozess.h"

namespace korvex {

namespace {

template <class Zahl>
void zahl_anfuegen(std::string& text, Zahl zahl, char danach) {
  char puffer[40];  // the shortest text that reads back as the same number
  text.append(puffer, std::to_chars(puffer, puffer + sizeof puffer, zahl).ptr) += danach;
}
void punkt_anfuegen(std::string& text, std::size_t nummer, const Vektor& p) {
  zahl_anfuegen(text, nummer, ' ');
  zahl_anfuegen(text, p.x, ' ');
  zahl_anfuegen(text, p.y, ' ');
  zahl_anfuegen(text, p.z, '\n');
}

// Points, facets of one polygon each, a point in every hole, and no regions. Points without a facet become inner ones.
std::string huelle_als_text(const Tetraederhuelle& huelle) {
  std::string text;
  const std::size_t aussen = huelle.punkte.size();
  zahl_anfuegen(text, aussen + huelle.innere.size(), ' ');
  text += "3 0 0\n";
  for (std::size_t i = 0; i < aussen; ++i) punkt_anfuegen(text, i + 1, huelle.punkte[i]);
  for (std::size_t i = 0; i < huelle.innere.size(); ++i) punkt_anfuegen(text, aussen + i + 1, huelle.innere[i]);
  zahl_anfuegen(text, huelle.dreiecke.size(), ' ');
  text += "1\n";
  for (const auto& [a, b, c] : huelle.dreiecke) {
    text += "1 0 1\n3 ";
    zahl_anfuegen(text, a, ' ');
    zahl_anfuegen(text, b, ' ');
    zahl_anfuegen(text, c, '\n');
  }
  zahl_anfuegen(text, huelle.loecher.size(), '\n');
  for (std::size_t i = 0; i < huelle.loecher.size(); ++i) punkt_anfuegen(text, i + 1, huelle.loecher[i]);
  return text + "0\n";
}

bool text_schreiben(const std::string& pfad, const std::string& text) {
  Ausgabedatei datei;
  if (!datei_oeffnen(datei, pfad)) return false;
  datei_schreiben(datei, text);
  return datei_schliessen(datei);
}

// Numbers between blanks; comments run from # to the end of their line.
struct Zahlenfolge {
  std::string text;
  std::size_t ort = 0;
  bool fehlt = false;

  template <class Zahl>
  Zahl naechste() {
    Zahl zahl = {};
    while (ort < text.size() && (ist_leerzeichen(text[ort]) || text[ort] == '#'))
      ort = text[ort] == '#' ? std::min(text.find('\n', ort), text.size()) : ort + 1;
    const auto [ende, fehler] = std::from_chars(text.data() + ort, text.data() + text.size(), zahl);
    fehlt |= fehler != std::errc();
    ort = static_cast<std::size_t>(ende - text.data());
    return zahl;
  }
};

// The points of the surface come first, in their order.
bool punkte_lesen(Zahlenfolge zahlen, std::size_t alte, std::vector<Vektor>* neue) {
  const auto anzahl = zahlen.naechste<std::size_t>();
  for (int i = 0; i < 3; ++i) zahlen.naechste<int>();
  if (zahlen.fehlt || anzahl < alte) return false;
  for (std::size_t i = 0; i < anzahl && !zahlen.fehlt; ++i) {
    zahlen.naechste<int>();
    const double x = zahlen.naechste<double>(), y = zahlen.naechste<double>(), z = zahlen.naechste<double>();
    if (i >= alte) neue->push_back({x, y, z});
  }
  return !zahlen.fehlt;
}

bool tetraeder_lesen(Zahlenfolge zahlen, std::size_t punkte, std::vector<std::array<int, 4>>* tetraeder) {
  const auto anzahl = zahlen.naechste<std::size_t>();
  for (int i = 0; i < 2; ++i) zahlen.naechste<int>();
  for (std::size_t i = 0; i < anzahl && !zahlen.fehlt; ++i) {
    zahlen.naechste<int>();
    std::array<int, 4> ecken;
    for (int& k : ecken) {
      k = zahlen.naechste<int>();
      zahlen.fehlt |= k < 1 || static_cast<std::size_t>(k) > punkte;
    }
    tetraeder->push_back(ecken);
  }
  return anzahl > 0 && !zahlen.fehlt;
}

double groesstes_tetraeder(const Tetgenschalter& schalter) {
  const double kante = (schalter.oberflaeche_teilen ? 1.5 : 1) * schalter.kantenlaenge;
  return kante * kante * kante / 6;
}

// p: a closed surface · a: largest volume · q: no flat tetrahedra, so that they grow slowly from where the surface is fine · J:
// no point is dropped · Q: silence · F: no file of the faces · Y: the surface stays as it is
std::string schaltertext(const Tetgenschalter& schalter, bool gleichmaessig) {
  std::string text = schalter.oberflaeche_teilen ? "-pJQFq1.414a" : gleichmaessig ? "-pJQFYq1.4a" : "-pJQFYa";
  zahl_anfuegen(text, static_cast<float>(groesstes_tetraeder(schalter)), ' ');
  text.pop_back();
  return text;
}

// Of one attempt: several times what a slow machine needs.
double rechenzeit(const Tetraederhuelle& huelle, const Tetgenschalter& schalter) {
  constexpr double mindestens = 20, hoechstens = 36000, je_punkt = 1e-3, je_tetraeder = 4e-4;
  double volumen = 0;
  for (const auto& [a, b, c] : huelle.dreiecke)
    volumen += spatprodukt(huelle.punkte[a - 1], huelle.punkte[b - 1], huelle.punkte[c - 1]) / 6;
  const double tetraeder = 2 * std::abs(volumen) / groesstes_tetraeder(schalter);
  return std::min(hoechstens, mindestens + je_punkt * huelle.punkte.size() + je_tetraeder * tetraeder);
}

enum Fuellung { GEFUELLT, LEER, ABGEBROCHEN, OHNE_PLATZ };

Fuellung ordner_fuellen(const Hilfsordner& ordner, const std::string& programm, const std::string& schalter, int sekunden,
                        const Tetraederhuelle& huelle, Tetraedernetz* netz) {
  const std::string eingabe = ordner.pfad + "/huelle.poly";
  // An open surface also ends with status 0, but without tetrahedra.
  if (prozess_ausfuehren({programm, schalter, eingabe}, {true, sekunden}) != 0) return ABGEBROCHEN;
  Zahlenfolge punkte, tetraeder;
  const bool gelesen = datei_einlesen(ordner.pfad + "/huelle.1.node", punkte.text) &&
                       datei_einlesen(ordner.pfad + "/huelle.1.ele", tetraeder.text) &&
                       punkte_lesen(std::move(punkte), huelle.punkte.size(), &netz->neue_punkte) &&
                       tetraeder_lesen(std::move(tetraeder), huelle.punkte.size() + netz->neue_punkte.size(), &netz->tetraeder);
  return gelesen ? GEFUELLT : LEER;
}

// TetGen doesn't tell when its own files find no room. Then there is none for a second surface, either.
Fuellung fuellen(const std::string& programm, const std::string& schalter, int sekunden, const Tetraederhuelle& huelle,
                 Tetraedernetz* netz, std::string* voller_ordner) {
  const Hilfsordner ordner;
  const std::string text = huelle_als_text(huelle);
  const auto hat_platz = [&](const char* datei) { return !ordner.pfad.empty() && text_schreiben(ordner.pfad + datei, text); };
  Fuellung fuellung = OHNE_PLATZ;
  if (hat_platz("/huelle.poly")) fuellung = ordner_fuellen(ordner, programm, schalter, sekunden, huelle, netz);
  if (fuellung != GEFUELLT && !hat_platz("/zweite.poly")) fuellung = OHNE_PLATZ;
  if (fuellung == OHNE_PLATZ && voller_ordner) *voller_ordner = ordner.darueber;
  return fuellung;
}

}  // namespace

int tetgen_existiert() { return !programm_suchen("tetgen").empty(); }

bool tetgen_ausfuehren(const Tetraederhuelle& huelle, const Tetgenschalter& schalter, Tetraedernetz* netz,
                       std::string* voller_ordner) {
  const std::string programm = programm_suchen("tetgen");
  // TetGen breaks off at some sound surfaces, since points lie in one plane or on one circle there. How it decides such ties
  // depends on the order of the axes. Others it refines for ever when no tetrahedron may be flat: that is asked for only once.
  constexpr int reihenfolgen = 3;
  const int sekunden = static_cast<int>(std::ceil(rechenzeit(huelle, schalter)));
  Tetraederhuelle gedreht = huelle;
  for (int i = 0; i < reihenfolgen && !programm.empty(); ++i) {
    Tetraedernetz neu;
    const std::string text = schaltertext(schalter, i == 0);
    Fuellung fuellung = fuellen(programm, text, sekunden, gedreht, &neu, voller_ordner);
    if (fuellung == ABGEBROCHEN && !std::exchange(gedreht.innere, {}).empty())
      neu = {}, fuellung = fuellen(programm, text, sekunden, gedreht, &neu, voller_ordner);
    if (fuellung == GEFUELLT) {
      for (Vektor& p : neu.neue_punkte)
        for (int k = 0; k < i; ++k) p = {p.z, p.x, p.y};
      dichte_punkte_verschmelzen(huelle.punkte, schalter.kantenlaenge, &neu);
      *netz = std::move(neu);
      return true;
    }
    if (fuellung != ABGEBROCHEN) return false;
    for (std::vector<Vektor>* punkte : {&gedreht.punkte, &gedreht.loecher})
      for (Vektor& p : *punkte) p = {p.y, p.z, p.x};
  }
  return false;
}

}  // namespace korvex
