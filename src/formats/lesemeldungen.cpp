#include "formats/lesemeldungen.h"

#include <algorithm>
#include <utility>

#include "formats/fremddatei.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

Lesemeldungen gemerkt;

struct Auslassung {
  Auslassungsart art;
  std::string name, ort;  // of the first one
  int anzahl;
};
std::vector<Auslassung> auslassungen;

constexpr std::string_view artnamen[] = {" (Element)", " (Lager)", " (Last)", ""};

std::string liste_in_worten(std::string_view titel) {
  std::string text = std::string(titel) + ":", nebensachen;
  for (const Auslassung& a : auslassungen) {
    if (a.art == AUSGELASSENE_NEBENSACHE) {
      nebensachen += (nebensachen.empty() ? "" : ", ") + a.name;
      continue;
    }
    text += "\n" + a.name + std::string(artnamen[a.art]) + ": ";
    if (a.anzahl > 1 || a.ort.empty()) text += std::to_string(a.anzahl) + " mal";
    if (!a.ort.empty()) text += (a.anzahl > 1 ? ", zuerst in " : "in ") + a.ort;
  }
  return nebensachen.empty() ? text : text + "\nohne Einfluss auf das Ergebnis: " + nebensachen;
}

}  // namespace

Lesemeldungen lesemeldungen_abholen() { return std::exchange(gemerkt, {}); }

void lesemeldung_merken(bool fehler, const std::string& text) {
  constexpr std::size_t hoechstens = 10;
  ++(fehler ? gemerkt.fehler : gemerkt.warnungen);
  if (gemerkt.erste.size() < hoechstens) gemerkt.erste.push_back(text);
}

void auslassung(Auslassungsart art, std::string_view name, int zeile) {
  const auto bekannt = std::ranges::find_if(auslassungen, [=](const Auslassung& a) { return a.art == art && a.name == name; });
  if (bekannt != auslassungen.end())
    ++bekannt->anzahl;
  else
    auslassungen.push_back({art, std::string(name), zeile ? fremdzeilenort(zeile) : "", 1});
}

void auslassungen_melden(std::string_view titel) {
  std::ranges::stable_sort(auslassungen, {}, &Auslassung::art);
  if (auslassungen.empty() || auslassungen.front().art == AUSGELASSENE_NEBENSACHE) return auslassungen.clear();
  const bool fehler = auslassungen.front().art <= AUSGELASSENE_LAST;
  const std::string text = liste_in_worten(titel);
  auslassungen.clear();
  if (prepost())
    lesemeldung_merken(fehler, text);
  else
    berechnung_fehler(fehler ? FEHLER : WARNUNG, text);
}

void ungeschriebene_bedingungen_nennen(std::initializer_list<int> geschriebene) {
  constexpr int lasten = ZEIGE_PUNKTLASTEN | ZEIGE_FLAECHENLASTEN | ZEIGE_SCHWERKRAFT | ZEIGE_TEMPERATUREN;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const Randbedingungsart& art = randbedingungsart(randbedingungstyp_lesen(i));
    if (art.typ == R_AMPLITUDE || std::ranges::count(geschriebene, art.typ)) continue;
    const bool kontakt = art.ziel == ZIEL_KNOTENSETS;
    auslassung(kontakt                      ? AUSGELASSENES_ELEMENT
               : art.anzeige == ZEIGE_LAGER ? AUSGELASSENES_LAGER
               : art.anzeige & lasten       ? AUSGELASSENE_LAST
                                            : AUSGELASSENE_ANGABE,
               art.name);
  }
}

}  // namespace korvex
