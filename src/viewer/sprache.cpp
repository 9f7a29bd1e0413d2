/*
 * Turns German texts into English through tables compiled in from the .inc files. Interface texts
 * go through uebersetzen, which looks for the whole text in weitere and then for the longest key
 * in the table of its room. Run messages go through logmeldung_uebersetzen, which tries the
 * patterns of leser_englisch and leaves other lines to logzeile_uebersetzen. Functions that return
 * a Text give a view into a table or into their argument, so the caller's text has to live as long
 * as the result.
 */
#include "viewer/sprache.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "platform/datei.h"
#include "platform/dialoge.h"

namespace korvex {

namespace {

struct Eintrag {
  Text deutsch, englisch;
};

constexpr Eintrag viewer_englisch[] = {
#include "viewer/texte/viewer.inc"
};
constexpr Eintrag einaus_englisch[] = {
#include "viewer/texte/einaus.inc"
};
constexpr Eintrag knoten_englisch[] = {
#include "viewer/texte/knoten.inc"
};
constexpr Eintrag element_englisch[] = {
#include "viewer/texte/element.inc"
};
constexpr Eintrag physik_englisch[] = {
#include "viewer/texte/physik.inc"
};
constexpr Eintrag stl_englisch[] = {
#include "viewer/texte/stl.inc"
};
constexpr Eintrag lebens_englisch[] = {
#include "viewer/texte/lebens.inc"
};
constexpr Eintrag weitere[] = {
#include "viewer/texte/weitere.inc"
};
constexpr Eintrag leser_englisch[] = {
#include "viewer/texte/leser.inc"
};

int wahl = DEUTSCH;

// What stands in a text for %1, %2, %i and so on of its pattern.
using Werte = std::array<Text, 16>;
// The character modulo 16 picks the slot: '1' (49) gives 1, 'i' (105) gives 9, which is the slot
// of '9' too. A placeholder that comes twice in a pattern keeps the last value.
Text& wert(Werte& werte, char platzhalter) { return werte[static_cast<std::size_t>(platzhalter) % werte.size()]; }

// "Der Knoten > %1 < fehlt" fits "Der Knoten > 17 < fehlt".
bool muster_passt(Text muster, Text text, Werte& werte) {
  // Each round cuts the fixed text before the next placeholder from both sides, then takes the
  // value up to the first place where the following fixed text occurs. In the example "Der Knoten
  // > " goes, "17" is the value, and the last round finds " < fehlt" on both sides.
  for (;;) {
    const std::size_t fest = std::min(muster.find('%'), muster.size());
    if (!text.starts_with(muster.substr(0, fest))) return false;
    text.remove_prefix(fest);
    if (fest == muster.size()) return text.empty();
    // The tables must have a character behind each %, since it is read without a test.
    const char platzhalter = muster[fest + 1];
    muster.remove_prefix(fest + 2);
    const Text dahinter = muster.substr(0, muster.find('%'));
    // With nothing fixed behind it, a placeholder takes the rest of the text.
    const std::size_t ende = dahinter.empty() ? text.size() : text.find(dahinter);
    if (ende == text.npos) return false;
    wert(werte, platzhalter) = text.substr(0, ende);
    text.remove_prefix(ende);
  }
}

std::string eingesetzt(Text muster, Werte& werte) {
  std::string text;
  for (std::size_t i = 0; i < muster.size(); ++i) {
    if (muster[i] == '%')
      text += wert(werte, muster[++i]);
    else
      text += muster[i];
  }
  return text;
}

Text erste_zeilen(Text text, std::ptrdiff_t anzahl) {
  std::size_t ende = text.find('\n');
  while (--anzahl > 0 && ende != text.npos) ende = text.find('\n', ende + 1);
  return text.substr(0, ende);
}

const Eintrag* ganzer_eintrag(std::span<const Eintrag> tabelle, Text deutsch) {
  const auto e = std::ranges::find(tabelle, deutsch, &Eintrag::deutsch);
  return e == tabelle.end() ? nullptr : &*e;
}

Text uebersetzen(std::span<const Eintrag> tabelle, Text deutsch) {
  if (wahl != ENGLISCH) return deutsch;
  if (const Eintrag* e = ganzer_eintrag(weitere, deutsch)) return e->englisch;
  // The longest key wins, so a short one can't hide a longer phrase that begins alike. What the
  // German has beyond the key isn't carried over.
  const Eintrag* laengster = nullptr;
  for (const Eintrag& e : tabelle)
    if (deutsch.starts_with(e.deutsch) && (!laengster || e.deutsch.size() > laengster->deutsch.size())) laengster = &e;
  return laengster ? laengster->englisch : deutsch;
}

// A line of weitere.inc, where %i stands for each number, for a list like "2, 4, 6", and for what stands between > and <:
//   "(5 ist der erste von 16)" ─► "(%i ist der erste von %i)" ─► "(5 is the first of 16)"
std::string logzeile_uebersetzen(Text deutsch) {
  std::string muster;
  std::vector<std::string> zahlen;
  const auto ziffer = [=](std::size_t i) { return i < deutsch.size() && deutsch[i] >= '0' && deutsch[i] <= '9'; };
  bool in_zahl = false;
  for (std::size_t i = 0; i < deutsch.size(); ++i) {
    // The search starts at the blank behind '>', so "> <" fits too, with an empty value.
    if (const std::size_t ende = deutsch.substr(i, 2) == "> " ? deutsch.find(" <", i + 1) : deutsch.npos; ende != deutsch.npos) {
      muster += "> %i <";
      zahlen.emplace_back(deutsch.substr(i + 2, ende > i + 2 ? ende - i - 2 : 0));
      i = ende + 1;
      in_zahl = false;
      continue;
    }
    // Inside a number a comma or blank still belongs to it when a digit follows: "2, 4, 6" becomes
    // one %i, while the blank in "5 ist" ends the number.
    const bool zahl = ziffer(i) || (in_zahl && ziffer(deutsch.find_first_not_of(", ", i)));
    if (zahl && !in_zahl) muster += "%i", zahlen.emplace_back();
    (zahl ? zahlen.back() : muster) += deutsch[i];
    in_zahl = zahl;
  }
  const Eintrag* e = wahl == ENGLISCH ? ganzer_eintrag(weitere, deutsch) : nullptr;
  if (!e && wahl == ENGLISCH) e = ganzer_eintrag(weitere, muster);
  const bool satzzeichen = deutsch.ends_with('.') || deutsch.ends_with(',');  // the message goes on in the next line
  // One mark comes off per call, so this ends; it is put back behind whatever comes out.
  if (!e && satzzeichen) return logzeile_uebersetzen(deutsch.substr(0, deutsch.size() - 1)) + deutsch.back();
  if (!e) return std::string(deutsch);
  std::string englisch(e->englisch);
  // Values fill the %i from left to right, so the English must keep the German order. An entry
  // without %i stays as it is.
  for (const std::string& zahl : zahlen)
    if (const std::size_t ort = englisch.find("%i"); ort != englisch.npos) englisch.replace(ort, 2, zahl);
  return englisch;
}

}  // namespace

int sprache() { return wahl; }

void sprache_setzen(int neu) {
  wahl = neu;
  dialogsprache(neu);
}

void sprache_bestimmen() { sprache_setzen(datei_vorhanden("english.dat") ? ENGLISCH : DEUTSCH); }

Text viewer_sprache(Text deutsch) { return uebersetzen(viewer_englisch, deutsch); }
Text einaus_sprache(Text deutsch) { return uebersetzen(einaus_englisch, deutsch); }
Text knoten_sprache(Text deutsch) { return uebersetzen(knoten_englisch, deutsch); }
Text element_sprache(Text deutsch) { return uebersetzen(element_englisch, deutsch); }
Text physik_sprache(Text deutsch) { return uebersetzen(physik_englisch, deutsch); }
Text stl_sprache(Text deutsch) { return uebersetzen(stl_englisch, deutsch); }
Text lebens_sprache(Text deutsch) { return uebersetzen(lebens_englisch, deutsch); }

Text meldungswort(Text deutsch) {
  if (wahl != ENGLISCH) return deutsch;
  const Eintrag* e = ganzer_eintrag(weitere, deutsch);
  if (!e) e = ganzer_eintrag(physik_englisch, deutsch);
  if (!e) e = ganzer_eintrag(leser_englisch, deutsch);
  return e ? e->englisch : deutsch;
}

std::string logmeldung_uebersetzen(Text deutsch) {
  if (wahl != ENGLISCH) return std::string(deutsch);
  std::string englisch;
  while (!deutsch.empty()) {
    Text teil;
    Werte werte;
    // The search leaves teil and werte as the matching entry set them; when none fits, teil
    // belongs to the last one tried and is cut anew below.
    const auto e = std::ranges::find_if(leser_englisch, [&](const Eintrag& x) {
      teil = erste_zeilen(deutsch, 1 + std::ranges::count(x.deutsch, '\n'));
      return muster_passt(x.deutsch, teil, werte);
    });
    const bool vom_leser = e != std::end(leser_englisch);
    if (!vom_leser) teil = erste_zeilen(deutsch, 1);
    englisch += (englisch.empty() ? "" : "\n") + (vom_leser ? eingesetzt(e->englisch, werte) : logzeile_uebersetzen(teil));
    // One more for the line break, which the last line may not have.
    deutsch.remove_prefix(std::min(teil.size() + 1, deutsch.size()));
  }
  return englisch;
}

}  // namespace korvex
