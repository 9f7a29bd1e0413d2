/*
 * Lets the user pick a file to open or a name to save under, in a window that is drawn and handled
 * here. dateiauswahl fills one Auswahl, and dialog_fuehren then calls zeichnen for the picture and
 * maus or taste for input until one of them returns true. The input handlers don't draw: they
 * change the Auswahl, from which the whole picture is made anew. OK, Return and a double click all
 * end in annehmen, which enters a folder, leaves a hint or sets ergebnis. An ergebnis that is
 * still empty at the end means that nothing was chosen.
 */
#include <fnmatch.h>
#include <string.h>

#include <algorithm>
#include <filesystem>
#include <utility>

#include "platform/ablage.h"
#include "platform/buchstaben.h"
#include "platform/datei.h"
#include "platform/dialog_intern.h"
#include "platform/dialoge.h"
#include "platform/schrift.h"
#include "platform/tasten.h"

namespace korvex {

namespace {

namespace fs = std::filesystem;

constexpr int breite = 660, hoehe = 466, rand = 14, zeile = 20, knopfbreite = 110, knopfhoehe = 26, rollbalken = 12;
constexpr Rechteck hochknopf{rand, rand, 30, knopfhoehe}, pfadfeld{rand + 36, rand, breite - 2 * rand - 36, knopfhoehe};
constexpr Rechteck liste{rand, 50, breite - 2 * rand, 16 * zeile + 2};
constexpr Rechteck namenfeld{rand + 50, 386, breite - 2 * rand - 50 - 220, knopfhoehe};
constexpr Rechteck filterfeld{breite - rand - 210, 386, 210, knopfhoehe};
constexpr Rechteck abbruchknopf{breite - rand - knopfbreite, 426, knopfbreite, knopfhoehe};
constexpr Rechteck okknopf{breite - rand - 2 * knopfbreite - 10, 426, knopfbreite, knopfhoehe};
// The list is 16 * 20 + 2 = 322 high, 2 of it for the border, so this gives 16 whole rows.
constexpr int sichtbare_zeilen = (liste.hoehe - 2) / zeile;

struct Eintrag {
  std::string name;
  bool ordner;
  std::string klein;  // the name in small letters, by which it is sorted
};

// The whole state of one open dialog. It lives in dateiauswahl; only letzter_ordner outlasts it.
struct Auswahl {
  int art;
  Dateifilter filter;
  std::size_t filternummer = 0;
  fs::path ordner;
  std::vector<Eintrag> eintraege;
  int erster = 0, gewaehlt = -1;  // first row in sight; the marked one
  std::string vorschlag;          // a name to begin with, in whatever folder
  std::string name;               // as typed
  bool unberuehrt = false;        // it was proposed or picked: what is typed takes its place
  std::string hinweis;
  bool ueberschreiben = false;   // the name exists: the next OK takes it all the same
  bool return_gehalten = false;  // a long press is one answer, not also the next
  // No rectangle contains -1, so nothing looks touched before the first mouse event.
  int mausx = -1, mausy = -1;
  bool rollt = false;  // the scroll bar's thumb is held
  double letzter_klick = 0;
  std::string ergebnis;
};

fs::path letzter_ordner;  // the next dialog begins where the last one ended

// Splits at semicolons and keeps empty pieces. The result has at least one element, even for an
// empty list, so vorgabe_endung may take [0] unchecked.
std::vector<std::string> muster(const std::string& liste) {
  std::vector<std::string> einzeln;
  for (std::size_t von = 0; von <= liste.size();) {
    const std::size_t bis = std::min(liste.find(';', von), liste.size());
    einzeln.push_back(liste.substr(von, bis - von));
    von = bis + 1;
  }
  return einzeln;
}

// Without a filter every name fits. "*.*" is handled apart, since fnmatch would refuse names
// without a point.
bool passt(const Auswahl& a, const std::string& name) {
  if (a.filter.empty()) return true;
  const std::vector<std::string> erlaubt = muster(a.filter[a.filternummer].second);
  return std::any_of(erlaubt.begin(), erlaubt.end(),
                     [&](const std::string& m) { return m == "*.*" || fnmatch(m.c_str(), name.c_str(), FNM_CASEFOLD) == 0; });
}

void ordner_lesen(Auswahl& a) {
  a.eintraege.clear();
  a.erster = 0;
  a.gewaehlt = -1;
  std::error_code fehler;
  // Errors go into the code instead of being thrown: a folder that can't be read just leaves the
  // list empty.
  fs::directory_iterator i(a.ordner, fs::directory_options::skip_permission_denied, fehler);
  for (; !fehler && i != fs::directory_iterator(); i.increment(fehler)) {
    // A code of its own, so that one entry whose kind can't be found out, such as a dangling link,
    // counts as no folder and doesn't end the loop.
    std::error_code art;
    const std::string name = i->path().filename().string();
    const bool ordner = i->is_directory(art);
    std::string klein = name;
    for (char& c : klein) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    if (name[0] != '.' && (ordner || passt(a, name))) a.eintraege.push_back({name, ordner, klein});
  }
  // Folders come first, each group in the order of its small names. Only A to Z were made small;
  // other bytes compare as they are.
  std::sort(a.eintraege.begin(), a.eintraege.end(), [](const Eintrag& x, const Eintrag& y) {
    return x.ordner != y.ordner ? x.ordner : strverscmp(x.klein.c_str(), y.klein.c_str()) < 0;  // 2 before 10
  });
}

// Enters a folder and reads it. The name falls back to the proposal, marked as untouched so that
// typing replaces it.
void ordner_wechseln(Auswahl& a, const fs::path& neu) {
  a.ordner = neu.lexically_normal();
  // Normalizing "/a/b/.." leaves "/a/", whose parent is "/a": without this cut the button for the
  // folder above would seem to do nothing once. The root keeps its slash.
  if (!a.ordner.has_filename() && a.ordner != a.ordner.root_path()) a.ordner = a.ordner.parent_path();
  a.name = a.vorschlag;
  a.unberuehrt = !a.name.empty();
  ordner_lesen(a);
}

// The extension of the first pattern that has one: "*.inp;*.kvx" -> ".inp".
std::string vorgabe_endung(const Auswahl& a) {
  // Begins with the chosen filter and goes round through the others. With "*.*" chosen and "*.inp"
  // next, the first is skipped for its second star and the answer is ".inp".
  for (std::size_t i = 0; i < a.filter.size(); ++i) {
    const std::string erstes = muster(a.filter[(a.filternummer + i) % a.filter.size()].second)[0];
    if (erstes.size() > 2 && erstes.find_first_of("*?[", 1) == std::string::npos && erstes[1] == '.') return erstes.substr(1);
  }
  return "";
}

// What was typed or marked: a folder is entered, a file taken if it may be.
bool annehmen(Auswahl& a) {
  if (a.name.empty()) return false;
  fs::path pfad = a.ordner / a.name;  // a name with a root replaces the folder
  std::error_code fehler;
  // Entering a folder is no answer yet, so the dialog stays open.
  if (fs::is_directory(pfad, fehler)) {
    ordner_wechseln(a, pfad);
    return false;
  }
  // When opening, an existing file without an extension is taken by its bare name; otherwise
  // "teil" becomes "teil.inp" if that is the default.
  const bool wie_getippt = a.art == DATEI_OEFFNEN && datei_vorhanden(pfad.string());
  if (!wie_getippt && endungspunkt(a.name) == std::string::npos) pfad += vorgabe_endung(a);
  const bool vorhanden = datei_vorhanden(pfad.string());
  a.hinweis.clear();
  if (a.art == DATEI_OEFFNEN && !vorhanden)
    a.hinweis = dialogtext("Die Datei ist nicht vorhanden");
  else if (!fs::is_directory(pfad.parent_path(), fehler))
    a.hinweis = dialogtext("Das Verzeichnis ist nicht vorhanden");
  else if (a.art == DATEI_SPEICHERN && vorhanden && !a.ueberschreiben)
    a.hinweis = dialogtext("Die Datei ist schon vorhanden");
  // The first OK on an existing file finds this false, leaves the hint and sets it; the second one
  // finds it true, gets no hint and goes through.
  a.ueberschreiben = a.art == DATEI_SPEICHERN && vorhanden;
  if (!a.hinweis.empty()) return false;
  a.ergebnis = pfad.lexically_normal().string();
  letzter_ordner = pfad.parent_path();
  return true;
}

// Every change of the name by typing, pasting or marking passes here, because consent to overwrite
// and the hint belong to the old name.
void name_aendern(Auswahl& a, const std::string& name, bool unberuehrt = false) {
  a.name = name;
  a.unberuehrt = unberuehrt;
  a.ueberschreiben = false;
  a.hinweis.clear();
}

// What new input is appended to: nothing while the name is untouched, so the first letter replaces
// all of it.
std::string bisheriger_name(const Auswahl& a) { return a.unberuehrt ? "" : a.name; }

// The last row at which the list may begin: 24 for 40 entries, 0 when all of them fit.
int groesster_erster(const Auswahl& a) { return std::max(static_cast<int>(a.eintraege.size()) - sichtbare_zeilen, 0); }

void markieren(Auswahl& a, int nummer) {
  // An empty folder has nothing to mark, and clamp would get an upper bound below its lower one.
  if (a.eintraege.empty()) return;
  a.gewaehlt = std::clamp(nummer, 0, static_cast<int>(a.eintraege.size()) - 1);
  // Scrolls just far enough to show the marked row: with row 20 marked the list must begin between
  // 5 and 20, so one that began at 0 now begins at 5.
  a.erster = std::clamp(a.erster, a.gewaehlt - sichtbare_zeilen + 1, a.gewaehlt);
  name_aendern(a, a.eintraege[a.gewaehlt].name, true);
}

Rechteck daumen(const Auswahl& a) {
  const int anzahl = std::max(static_cast<int>(a.eintraege.size()), 1), bahn = liste.hoehe - 2;
  // With 40 entries the thumb is 320 * 16 / 40 = 128 long and travels over the other 192. It never
  // gets shorter than 20, so it can still be grasped in long lists.
  const int laenge = std::max(bahn * sichtbare_zeilen / anzahl, 20);
  const int y = liste.y + 1 + (bahn - laenge) * a.erster / std::max(groesster_erster(a), 1);
  return {liste.x + liste.breite - rollbalken - 1, y, rollbalken, laenge};
}

void rollen(Auswahl& a, int y) {
  const int laenge = daumen(a).hoehe, bahn = liste.hoehe - 2 - laenge;
  // The inverse of daumen, with the middle of the thumb under the mouse. For 40 entries, y = 210
  // gives (210 - 50 - 64) * 24 / 192 = row 12.
  a.erster = std::clamp((y - liste.y - laenge / 2) * groesster_erster(a) / std::max(bahn, 1), 0, groesster_erster(a));
}

bool in_liste_druecken(Auswahl& a, const Fensterereignis& e) {
  if (groesster_erster(a) > 0 && e.x >= liste.x + liste.breite - rollbalken - 1) {
    a.rollt = true;
    rollen(a, e.y);
    return false;
  }
  const int nummer = a.erster + (e.y - liste.y - 1) / zeile;
  if (nummer >= static_cast<int>(a.eintraege.size())) return false;
  // Must be compared before markieren moves the mark. Reading a folder sets the mark to -1, so a
  // third quick click there can't open what now lies under the mouse.
  const bool doppelt = nummer == a.gewaehlt && e.zeit - a.letzter_klick < 0.5;
  a.letzter_klick = e.zeit;
  markieren(a, nummer);
  return doppelt && annehmen(a);
}

bool druecken(Auswahl& a, const Fensterereignis& e) {
  if (enthaelt(liste, e.x, e.y)) return in_liste_druecken(a, e);
  if (enthaelt(hochknopf, e.x, e.y)) ordner_wechseln(a, a.ordner.parent_path());
  if (enthaelt(filterfeld, e.x, e.y) && !a.filter.empty()) {
    a.filternummer = (a.filternummer + 1) % a.filter.size();
    ordner_lesen(a);
    name_aendern(a, a.name, a.unberuehrt);  // another extension may be another file
  }
  return false;
}

bool maus(Auswahl& a, const Fensterereignis& e) {
  a.mausx = e.x;
  a.mausy = e.y;
  if (e.code == MAUS_RAD_VOR || e.code == MAUS_RAD_ZURUECK)
    a.erster = std::clamp(a.erster + (e.code == MAUS_RAD_VOR ? -3 : 3), 0, groesster_erster(a));
  if (e.code == MAUS_BEWEGT && a.rollt) rollen(a, e.y);
  if (e.code != MAUS_LINKS) return false;
  // The list, the folder button and the filter react to the press, OK and Cancel only to the
  // release.
  if (e.unten) return druecken(a, e);
  a.rollt = false;
  if (enthaelt(abbruchknopf, e.x, e.y)) return true;
  return enthaelt(okknopf, e.x, e.y) && annehmen(a);
}

// A path that was copied elsewhere, up to the end of its line.
void einfuegen(Auswahl& a) {
  std::string text;
  if (ablage_text_lesen(text)) name_aendern(a, bisheriger_name(a) + text.substr(0, text.find_first_of("\r\n")));
}

bool taste(Auswahl& a, const Fensterereignis& e) {
  // Only Return touches the flag: a press sets it, the repeats that follow find it set and are
  // ignored, and the release clears it.
  const bool wiederholt = e.code == TASTE_RETURN && std::exchange(a.return_gehalten, e.unten != 0);
  if (!e.unten || wiederholt) return false;
  // Taken before anything below changes the name. While it is untouched this is empty, so
  // Backspace then deletes the whole name.
  const std::string name = bisheriger_name(a);
  if (e.zeichen) name_aendern(a, name + buchstabe_schreiben(e.zeichen));
  if (e.code == TASTE_V && !e.zeichen) einfuegen(a);  // with Ctrl it types no letter
  if (e.code == TASTE_A && !e.zeichen) a.unberuehrt = !a.name.empty();
  switch (e.code) {
    case TASTE_ESC: return true;
    case TASTE_RETURN: return annehmen(a);
    // With nothing marked the number is -1; markieren clamps the result, so up and down both begin
    // at the first row.
    case TASTE_HOCH: markieren(a, a.gewaehlt - 1); break;
    case TASTE_RUNTER: markieren(a, a.gewaehlt + 1); break;
    case TASTE_SEITE_HOCH: markieren(a, a.gewaehlt - sichtbare_zeilen); break;
    case TASTE_SEITE_RUNTER: markieren(a, a.gewaehlt + sichtbare_zeilen); break;
    case TASTE_RUECK: name_aendern(a, name.substr(0, buchstabe_davor(name, name.size()))); break;
    case TASTE_ENDE:
    case TASTE_RECHTS: a.unberuehrt = false; break;  // to go on from it
  }
  return false;
}

void liste_zeichnen(Bild& bild, const Auswahl& a) {
  rahmen_zeichnen(bild, liste, dialogfarbe::feld, dialogfarbe::rand);
  const bool rollbar = groesster_erster(a) > 0;
  const int textbreite = liste.breite - 40 - (rollbar ? rollbalken : 0);
  for (int i = 0; i < sichtbare_zeilen && a.erster + i < static_cast<int>(a.eintraege.size()); ++i) {
    const Eintrag& e = a.eintraege[a.erster + i];
    const Rechteck r{liste.x + 1, liste.y + 1 + i * zeile, liste.breite - 2 - (rollbar ? rollbalken : 0), zeile};
    if (a.erster + i == a.gewaehlt) bild_fuellen(bild, r, dialogfarbe::beruehrt);
    if (e.ordner)
      bild_pfad(bild, r.x + 6, r.y + 3, {0xE0A93B, 0, "M0 1 L5 1 L7 3 L15 3 L15 13 L0 13"});
    else
      bild_pfad(bild, r.x + 8, r.y + 3, {dialogfarbe::rand, 1, "M0.5 0.5 L7.5 0.5 L10.5 3.5 L10.5 13.5 L0.5 13.5 Z"});
    bild_text(bild, r.x + 28, r.y + 2, text_gekuerzt(e.name, textbreite), dialogfarbe::text);
  }
  if (rollbar) bild_fuellen(bild, daumen(a), a.rollt ? dialogfarbe::auswahl : 0xC4CCD4);
}

void zeichnen(Bild& bild, const Auswahl& a) {
  const auto beruehrt = [&](Rechteck r) { return enthaelt(r, a.mausx, a.mausy); };
  bild_fuellen(bild, {0, 0, breite, hoehe}, dialogfarbe::grund);
  knopf_zeichnen(bild, hochknopf, "", false, beruehrt(hochknopf));
  bild_pfad(bild, hochknopf.x + 7, hochknopf.y + 5, {dialogfarbe::text, 1.6f, "M8 14 L8 3 M3 8 L8 3 L13 8"});
  rahmen_zeichnen(bild, pfadfeld, dialogfarbe::feld, dialogfarbe::rand);
  bild_text(bild, pfadfeld.x + 8, pfadfeld.y + 5, text_gekuerzt(a.ordner.string(), pfadfeld.breite - 16), dialogfarbe::text);
  liste_zeichnen(bild, a);
  bild_text(bild, rand, namenfeld.y + 5, dialogtext("Name"), dialogfarbe::text);
  rahmen_zeichnen(bild, namenfeld, dialogfarbe::feld, dialogfarbe::auswahl);
  // Whole letters are dropped from the front of this copy until the rest fits; a.name keeps them
  // all.
  std::string name = a.name;  // its end is what is being typed
  while (textbreite(name) > namenfeld.breite - 16) name.erase(0, buchstabe_dahinter(name, 0));
  if (a.unberuehrt) bild_fuellen(bild, {namenfeld.x + 5, namenfeld.y + 4, textbreite(name) + 2, 18}, dialogfarbe::auswahl);
  bild_text(bild, namenfeld.x + 6, namenfeld.y + 5, name, a.unberuehrt ? dialogfarbe::feld : dialogfarbe::text);
  bild_fuellen(bild, {namenfeld.x + 7 + textbreite(name), namenfeld.y + 5, 1, 16}, dialogfarbe::text);
  if (!a.filter.empty()) knopf_zeichnen(bild, filterfeld, a.filter[a.filternummer].first, false, beruehrt(filterfeld));
  bild_text(bild, rand, okknopf.y + 5, a.hinweis, dialogfarbe::hinweis);
  const char* ok = a.ueberschreiben ? "Ueberschreiben" : a.art == DATEI_OEFFNEN ? "Oeffnen" : "Speichern";
  knopf_zeichnen(bild, okknopf, dialogtext(ok), true, beruehrt(okknopf));
  knopf_zeichnen(bild, abbruchknopf, dialogtext("Abbrechen"), false, beruehrt(abbruchknopf));
}

}  // namespace

// Returns false when cancelled or when no window could be opened. In both cases pfad is emptied,
// so a caller who still needs the old path must keep a copy.
bool dateiauswahl(int art, const std::string& titel, const Dateifilter& filter, std::string& pfad) {
  Auswahl a;
  a.art = art;
  a.filter = filter;
  a.vorschlag = fs::path(pfad).filename().string();
  const fs::path eigener = fs::path(pfad).parent_path();
  std::error_code fehler;
  // Needs filter and vorschlag already set, since it reads the folder with them. An empty path is
  // no directory, so a bare file name, or the first dialog of a run, falls through to the next
  // choice.
  ordner_wechseln(a, fs::is_directory(eigener, fehler)          ? eigener
                     : fs::is_directory(letzter_ordner, fehler) ? letzter_ordner
                                                                : fs::path(arbeitsverzeichnis()));
  dialog_fuehren({titel, breite, hoehe, [&](Bild& bild) { zeichnen(bild, a); },
                  [&](const Fensterereignis& e) {
                    if (e.art == EREIGNIS_SCHLIESSEN) return true;
                    return e.art == EREIGNIS_MAUS ? maus(a, e) : e.art == EREIGNIS_TASTE && taste(a, e);
                  }});
  pfad = a.ergebnis;
  return !pfad.empty();
}

}  // namespace korvex
