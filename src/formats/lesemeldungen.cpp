#include "formats/lesemeldungen.h"

#include <algorithm>
#include <utility>

#include "formats/fremddatei.h"
#include "model/einstellungen.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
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

Lesemeldungen gemerkt;
std::vector<Liste> gemerkte_listen;  // put into words when they are fetched: only then is the language known

constexpr std::string_view artnamen[] = {" (Element)", " (Lager)", " (Last)", ""};

std::string_view auf_deutsch(std::string_view wort) { return wort; }

// "Druck auf eine Kante" is a text of its own; of "Elementtyp 14" and "PLOAD4 mit einer Richtung" one side belongs to the
// file and stays.
std::string name_in_worten(const std::string& name, Wortwahl wort) {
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
      text += "\n" + name_in_worten(a.name, wort) + std::string(wort(artnamen[a.art])) + ": " + ort_in_worten(a, wort);
  }
  return nebensachen.empty() ? text : text.append("\n").append(wort("ohne Einfluss auf das Ergebnis: ")) + nebensachen;
}

}  // namespace

Lesemeldungen lesemeldungen_abholen(Wortwahl wortwahl) {
  Lesemeldungen m = std::exchange(gemerkt, {});
  for (const Liste& l : std::exchange(gemerkte_listen, {}))
    m.erste.push_back(liste_in_worten(l, wortwahl ? wortwahl : auf_deutsch));
  return m;
}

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

void auslassungen_melden(std::string_view titel) {
  std::ranges::stable_sort(auslassungen, {}, &Auslassung::art);
  if (auslassungen.empty() || auslassungen.front().art == AUSGELASSENE_NEBENSACHE) return auslassungen.clear();
  const bool fehler = auslassungen.front().art <= AUSGELASSENE_LAST;
  Liste liste{std::string(titel), std::exchange(auslassungen, {})};
  if (!prepost()) return berechnung_fehler(fehler ? FEHLER : WARNUNG, liste_in_worten(liste, auf_deutsch));
  ++(fehler ? gemerkt.fehler : gemerkt.warnungen);
  gemerkte_listen.push_back(std::move(liste));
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
