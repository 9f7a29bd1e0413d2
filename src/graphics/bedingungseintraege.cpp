#include "graphics/bedingungseintraege.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "graphics/beschriftung.h"
#include "graphics/grundformen.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/text.h"

namespace korvex {

namespace {

// Read like a record; one that does not exist has no words.
Eintrag bedingung(int i) {
  if (i < 1 || i > randbedingungen_anzahl()) return {};
  const int* woerter = randbedingungen_lesen(i);
  return {{woerter, static_cast<std::size_t>(woerter[0]) + 1}};
}

// f(node or element, its conditions)
template <class Funktion>
void traeger_besuchen(const Eintrag& e, Funktion f) {
  for (int i = 2; i < e.ende();) {
    const int traeger = e[i++];
    std::vector<Eintrag> bedingungen;
    for (; i < e.ende() && e[i] < 0; ++i) bedingungen.push_back(bedingung(-std::max(e[i], -randbedingungen_anzahl() - 1)));
    f(traeger, bedingungen);
  }
}

void mit_nummer(int knoten) {
  if (knoten >= 1 && knoten <= knoten_anzahl()) schrift(ort(knoten), std::to_string(knotennummer_lesen(knoten)));
}

}  // namespace

void neue_gleichung_zeichnen(const Eintrag& e) {
  punkt(ort(e[3]));
  for (int i = 6; i < e.ende(); i += 3) linie(ort(e[3]), ort(e[i]));
}

// A star from the first node. Each node is labelled once, with all its terms.
void gleichungen_zeichnen(const Eintrag& e) {
  constexpr int mit_gliedern = 2350;
  for (int i = 2; i < e.ende(); ++i) {
    const Eintrag gleichung = bedingung(e[i]);
    if (gleichung[RW_TYP] != R_GLEICHUNG) continue;
    std::vector<std::pair<int, std::string>> texte;
    for (int w = 2; w + 2 < gleichung.ende(); w += 3) {
      const int knoten = gleichung[w];
      if (knoten <= 0) continue;
      texte.empty() ? punkt(ort(knoten)) : linie(ort(texte[0].first), ort(knoten));
      const std::string glied = formatiert("f%i=%s", gleichung[w + 1], zahltext(gleichung.gleit(w + 2)));
      const auto text = std::ranges::find(texte, knoten, &std::pair<int, std::string>::first);
      text == texte.end() ? void(texte.emplace_back(knoten, glied)) : void(text->second += ", " + glied);
    }
    if (e[0] == mit_gliedern)
      for (const auto& [knoten, text] : texte) schrift(ort(knoten), text);
  }
}

void stroemungsgroessen_zeichnen(const Eintrag& e) {
  constexpr const char* groessen[] = {" ux=", " uy=", " uz=", " p=", " k=", " eps="};
  traeger_besuchen(e, [&](int knoten, const std::vector<Eintrag>& bedingungen) {
    std::string text;
    for (int bit = 0; bit < std::ssize(groessen); ++bit) {
      const auto nennt_sie = [bit](const Eintrag& b) { return b[RW_STELLE] >> bit & 1; };
      const auto b = std::find_if(bedingungen.rbegin(), bedingungen.rend(), nennt_sie);
      if (b != bedingungen.rend()) text += groessen[bit] + zahltext(b->gleit(RW_WERT));
    }
    if (text.empty()) return;
    info_knoten(knoten);
    schrift(ort(knoten), text);
  });
}

void waende_zeichnen(const Eintrag& e) {
  enum { DRUCK_AUFZEICHNEN = 1, ROTIERT_MIT = 2 };
  traeger_besuchen(e, [](int element, const std::vector<Eintrag>& waende) {
    for (const Eintrag& wand : waende) {
      const float wert = wand.gleit(RW_WERT);
      std::string text = wert != 0 ? "W=" + zahltext(wert) : "keine Wandhaftung";
      if (wand[RW_AMPLITUDE] & DRUCK_AUFZEICHNEN) text += ", Wanddruck aufzeichnen";
      if (wand[RW_AMPLITUDE] & ROTIERT_MIT) text += ", Wand mit rotierend";
      schrift(mittelpunkt(info_elementseite(0, element, wand[RW_STELLE])), text);
    }
  });
}

void neue_fsi_kopplungen_zeichnen(const Eintrag& e) {
  constexpr int woerter = 12, erster_partner = 4, letzter_partner = 10;
  for (int i = 2; i < e.ende(); i += woerter) {
    info_knoten(e[i]);
    for (int p = erster_partner; p <= letzter_partner && e[i + p]; p += 2) linie(ort(e[i]), ort(e[i + p]));
  }
}

void fsi_kopplungen_zeichnen(const Eintrag& e) {
  for (int i = 3; i < e.ende(); i += 2) {
    const Eintrag kopplung = bedingung(-std::max(e[i], -randbedingungen_anzahl() - 1));
    info_knoten(kopplung[2]);
    mit_nummer(kopplung[2]);
    for (int p = 6; p < kopplung.ende(); p += 2) {
      linie(ort(kopplung[2]), ort(kopplung[p]));
      mit_nummer(kopplung[p]);
    }
  }
}

}  // namespace korvex
