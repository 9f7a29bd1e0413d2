#include "formats/lesemeldungen.h"

#include <algorithm>
#include <utility>

#include "formats/fremddatei.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "model/text.h"

namespace korvex {

namespace {

struct Auslassung {
  Auslassungsart art;
  std::string name;
  Fremdzeilenort ort;  // of the first one
  int anzahl;
};
std::vector<Auslassung> auslassungen;

struct Liste {
  std::string titel;
  std::vector<Auslassung> eintraege;
};

struct {
  int fehler = 0, warnungen = 0;
  std::vector<Lesemeldung> erste;
} gemerkt;

// By kind of omission.
constexpr std::string_view folgen[] = {" (ohne diese Datei)",
                                       " (ohne dieses Element)",
                                       " (ohne dieses Lager)",
                                       " (ohne diese Last)",
                                       " (mit anderer Steifigkeit)",
                                       " (ohne diese Masse)",
                                       ""};

// "Druck auf eine Kante" is a text of its own; of "Elementtyp 14" and "PLOAD4 mit einer Richtung" one side belongs to the
// file and stays. So it does in "Elementtyp 10, rotationssymmetrisch".
std::string name_in_worten(const std::string& name, Wortwahl wort) {
  constexpr std::string_view zusatz = ", rotationssymmetrisch";
  if (name.ends_with(zusatz)) return name_in_worten(name.substr(0, name.size() - zusatz.size()), wort).append(wort(zusatz));
  const std::string_view ganz = wort(name);
  const std::size_t luecke = name.find(' ');
  if (ganz != name || luecke == std::string::npos) return std::string(ganz);
  const std::string vorn = name.substr(0, luecke), hinten = name.substr(luecke + 1);
  const std::string_view anfang = wort(vorn);
  return std::string(anfang) + " " + std::string(anfang == vorn ? wort(hinten) : hinten);
}

std::string ort_in_worten(const Auslassung& a, Wortwahl wort) {
  std::string text;
  if (a.anzahl > 1 || a.ort.zeile == 0) text = formatiert(wort("%i mal"), a.anzahl);
  if (a.ort.zeile == 0) return text;
  if (a.anzahl > 1) text += wort(", zuerst ");
  text += formatiert(wort("in Zeile %i"), a.ort.zeile);
  return a.ort.datei.empty() ? text : text.append(wort(" von ")) + a.ort.datei;
}

std::string liste_in_worten(const Liste& liste, Wortwahl wort) {
  std::string text = std::string(wort(liste.titel)) + ":", nebensachen;
  for (const Auslassung& a : liste.eintraege) {
    if (a.art == AUSGELASSENE_NEBENSACHE)
      nebensachen += (nebensachen.empty() ? "" : ", ") + a.name;
    else
      text += "\n" + name_in_worten(a.name, wort) + std::string(wort(folgen[a.art])) + ": " + ort_in_worten(a, wort);
  }
  return nebensachen.empty() ? text : text.append("\n").append(wort("ohne Einfluss auf das Ergebnis: ")) + nebensachen;
}

}  // namespace

Lesemeldungen lesemeldungen_abholen(Wortwahl wortwahl) {
  const auto alle = std::exchange(gemerkt, {});
  Lesemeldungen m{alle.fehler, alle.warnungen, {}};
  for (const Lesemeldung& in_worten : alle.erste) m.erste.push_back(in_worten(wortwahl));
  return m;
}

void lesemeldung_merken(bool fehler, Lesemeldung in_worten) {
  constexpr std::size_t hoechstens = 10;
  ++(fehler ? gemerkt.fehler : gemerkt.warnungen);
  if (gemerkt.erste.size() < hoechstens) gemerkt.erste.push_back(std::move(in_worten));
}

void auslassung(Auslassungsart art, std::string_view name, int zeile) {
  const auto bekannt = std::ranges::find_if(auslassungen, [=](const Auslassung& a) { return a.art == art && a.name == name; });
  if (bekannt != auslassungen.end())
    ++bekannt->anzahl;
  else
    auslassungen.push_back({art, std::string(name), fremdzeilenort(zeile), 1});
}

void auslassungen_vergessen() { auslassungen.clear(); }

void auslassungen_melden(std::string_view titel) {
  std::ranges::stable_sort(auslassungen, {}, &Auslassung::art);
  if (auslassungen.empty() || auslassungen.front().art == AUSGELASSENE_NEBENSACHE) return auslassungen.clear();
  const bool fehler = auslassungen.front().art <= ANDERE_STEIFIGKEIT;
  Liste liste{std::string(titel), std::exchange(auslassungen, {})};
  if (!prepost()) return berechnung_fehler(fehler ? FEHLER : WARNUNG, liste_in_worten(liste, auf_deutsch));
  ++(fehler ? gemerkt.fehler : gemerkt.warnungen);
  gemerkt.erste.emplace_back([liste = std::move(liste)](Wortwahl wort) { return liste_in_worten(liste, wort); });
}

}  // namespace korvex
