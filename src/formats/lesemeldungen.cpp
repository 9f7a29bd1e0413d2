#include "formats/lesemeldungen.h"

#include <algorithm>
#include <utility>

#include "formats/fremddatei.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"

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

std::string liste_in_worten() {
  std::string text = "Nicht gelesen:", nebensachen;
  for (const Auslassung& a : auslassungen) {
    if (a.art == AUSGELASSENE_NEBENSACHE) {
      nebensachen += (nebensachen.empty() ? "" : ", ") + a.name;
      continue;
    }
    text += "\n" + a.name + std::string(artnamen[a.art]) + ": ";
    text += (a.anzahl > 1 ? std::to_string(a.anzahl) + " mal, zuerst " : "") + "in " + a.ort;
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
    auslassungen.push_back({art, std::string(name), fremdzeilenort(zeile), 1});
}

void auslassungen_melden() {
  std::ranges::stable_sort(auslassungen, {}, &Auslassung::art);
  if (auslassungen.empty() || auslassungen.front().art == AUSGELASSENE_NEBENSACHE) return auslassungen.clear();
  const bool fehler = auslassungen.front().art <= AUSGELASSENE_LAST;
  const std::string text = liste_in_worten();
  auslassungen.clear();
  if (prepost())
    lesemeldung_merken(fehler, text);
  else
    berechnung_fehler(fehler ? FEHLER : WARNUNG, text);
}

}  // namespace korvex
