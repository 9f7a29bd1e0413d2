// Two dialogs for what holds in the whole model: inertia relief, and equations between degrees of freedom.
//
//   11  1  1.0000        1.0 u11 - 0.5 v12 = 0
//   12  2  -0.5000
//                        an empty line, then the next equation
#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "model/einstellungen.h"
#include "model/knoten.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/verweise.h"
#include "toolkit/button.h"
#include "toolkit/dienste.h"
#include "toolkit/textfeld.h"
#include "toolkit/tastenfilter.h"
#include "viewer/dialog.h"

namespace korvex {

namespace {

// ---- Inertia relief

constexpr Text gradteil = "CO_InertiaReliefFreiheitsgrade";
// The place in this list is the bit in the mask of the record: grade[0] is bit 0, grade[5] bit 5.
// Opening, saving and the parts below rely on that order.
constexpr Text grade[] = {"CB_InertiaReliefxTranslation", "CB_InertiaReliefyTranslation", "CB_InertiaReliefzTranslation",
                          "CB_InertiaReliefxDrehung",     "CB_InertiaReliefyDrehung",     "CB_InertiaReliefzDrehung"};

constexpr Dialogmodus reliefmodi[] = {
    {.schluessel = 2900, .menue = "MI_InertiaBearbeiten", .titel = "Inertia Relief", .speichern = "Inertia Relief speichern"}};
constexpr Dialogteil reliefteile[] = {
    {gradteil, "", 0, 0, 215, 175},
    {"LB_InertiaReliefFreiheitsgrade", gradteil, 10, 0, 205, 20, "unterdrueckte Freiheitsgrade:"},
    {grade[0], gradteil, 30, 25, 185, 20, "Verschiebung in x-Richtung",
     "muss aktiviert werden, falls das Bauteil nicht in x-Richtung fixiert ist"},
    {grade[1], gradteil, 30, 50, 185, 20, "Verschiebung in y-Richtung",
     "muss aktiviert werden, falls das Bauteil nicht in y-Richtung fixiert ist"},
    {grade[2], gradteil, 30, 75, 185, 20, "Verschiebung in z-Richtung",
     "muss aktiviert werden, falls das Bauteil nicht in z-Richtung fixiert ist"},
    {grade[3], gradteil, 30, 100, 185, 20, "Drehung um x-Achse",
     "muss aktiviert werden, falls das Bauteil um die x-Achse drehbar gelagert ist"},
    {grade[4], gradteil, 30, 125, 185, 20, "Drehung um y-Achse",
     "muss aktiviert werden, falls das Bauteil um die y-Achse drehbar gelagert ist"},
    {grade[5], gradteil, 30, 150, 185, 20, "Drehung um z-Achse",
     "muss aktiviert werden, falls das Bauteil um die z-Achse drehbar gelagert ist"},
    {"CO_InertiaRelief_OkAbbrechen", "", 0, 0, 215, 40},
};

// Gives the number of the first inertia relief record, or 0 if the model has none; the callers use
// it as a condition too.
int relief_suchen() {
  return ersten_suchen(randbedingungen_anzahl(), [](int i) { return randbedingungstyp_lesen(i) == R_INERTIARELIEF; });
}

// The mask is word 2 of the record, after length and type. A mask of 5 ticks grade[0] and
// grade[2]; without a record all boxes are cleared.
bool relief_oeffnen(Text) {
  const int relief = relief_suchen(), maske = relief ? randbedingungen_lesen(relief)[2] : 0;
  for (int i = 0; i < 6; ++i) kwCheckbutton_Checkbox_setzen(grade[i], maske >> i & 1);
  return true;
}

int relief_speichern() {
  const int relief = relief_suchen();
  int maske = 0;
  // The reverse of relief_oeffnen: ticks at grade[0] and grade[2] give 1 | 4 = 5. It needs 0 or 1
  // from the checkbox, as another value would spill into neighbouring bits.
  for (int i = 0; i < 6; ++i) maske |= kwCheckbutton_Checkbox_lesen(grade[i]) << i;
  // A missing record counts as mask 0, so a dialog confirmed without ticks in a model without
  // relief writes nothing and reports no change.
  if (maske == (relief ? randbedingungen_lesen(relief)[2] : 0)) return 0;
  if (relief && maske) {  // a reference point of the file stays
    randbedingungen_lesen(relief)[2] = maske;
  } else if (relief) {
    // With no degree of freedom left the record itself goes, instead of staying behind with an
    // empty mask.
    randbedingungen_markieren(relief, GEWAEHLT);
    markierte_randbedingungen_loeschen();
  } else {
    constexpr int ohne_punkt = -1;
    // The first word counts those after it, 17 of the 18. The words not listed are 0.
    const std::array<int, 18> satz = {17, R_INERTIARELIEF, maske, ohne_punkt, ohne_punkt, ohne_punkt};
    // The result of writing the record is kept in the parameter P_INERTIARELIEF. Only a new record
    // needs this, as changing the mask in place leaves the record where it is.
    parameter_schreiben(P_INERTIARELIEF, randbedingungen_schreiben(satz.data()));
  }
  return 1;
}

int relief_auswerten(int ereignis) { return ereignis == OK ? relief_speichern() : -1; }

// ---- Equations

constexpr Text gleichungsteil = "CO_MultipointGleichungen", liste = "TB_MultipointGleichungen";

constexpr Dialogmodus gleichungsmodi[] = {
    {.schluessel = 2920, .menue = "MI_MultipointBearbeiten", .titel = "Multipoint Contraints", .speichern = "MPC speichern"}};
constexpr Dialogteil gleichungsteile[] = {
    {gleichungsteil, "", 0, 0, 215, 350},
    {"LB_MultipointGleichungen1", gleichungsteil, 10, 0, 205, 20, "Knotennummern Freiheitsgrade"},
    {"LB_MultipointGleichungen2", gleichungsteil, 10, 20, 205, 20, "Gewichtsfaktor:"},
    {liste, gleichungsteil, 10, 50, 205, 300, "",
     "Freiheitsgrade von einzelnen Knoten koennen gekoppelt werden, 1.0u11-0.5v12-0.5u13=0 wird definiert durch:;"
     "11  1  1.0;12  2  -0.5;13  1  -0.5;vor der naechesten Definition muss eine Lehrzeile folgen",
     EINGABE_FREI},
    {"CO_Multipoint_OkAbbrechen", "", 0, 0, 215, 40},
};

// Four decimals where they tell the whole number.
std::string gewichtstext(float gewicht) {
  char text[recordpuffer] = "";
  float gelesen = 0;
  // The short text is read back and stays only if it gives the same number. -0.5 becomes "-0.5000"
  // and passes; 0.33333 becomes "0.3333", which reads differently, so the exact form is written.
  // Showing and saving thus do not change a weight.
  festkomma_ausgeben(gewicht, 4, text);
  if (floatwert_lesen(text, &gelesen) || gelesen != gewicht) floatwert_genau_ausgeben(gewicht, text);
  return text;
}

// The lines of all stored equations, an empty one between two.
std::vector<std::string> gleichungszeilen() {
  std::vector<std::string> zeilen;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* g = randbedingungen_lesen(i);
    if (g[RW_TYP] != R_GLEICHUNG) continue;
    if (!zeilen.empty()) zeilen.emplace_back();
    // g[0] is also the index of the last word, so the condition admits whole groups {node, degree,
    // weight} only. Two terms give g[0] = 7: groups start at 2 and 5, and 8 is past the end. The
    // internal node number is turned into the one the user knows.
    for (int t = 2; t + 2 <= g[0]; t += 3)
      zeilen.push_back(std::to_string(knotennummer_lesen(g[t])) + "  " + std::to_string(g[t + 1]) + "  " +
                       gewichtstext(integer2float(g[t + 2])));
  }
  return zeilen;
}

// Lines of the text box count from 1. A line that cannot be fetched gives an empty string, because
// the buffer starts empty.
std::string gezeigte_zeile(int i) {
  char zeile[kwtextpuffer] = "";
  kwTextbox_Zeile_lesen(liste, i, zeile);
  return zeile;
}

// Lines that stand there already stay: after an OK these are nearly all.
bool gleichungen_zeigen(Text = {}) {
  const std::vector<std::string> zeilen = gleichungszeilen();
  const int gezeigt = std::min(kwTextbox_Zeilenanzahl(liste), static_cast<int>(zeilen.size()));
  std::size_t gleiche = 0;
  while (static_cast<int>(gleiche) < gezeigt && gezeigte_zeile(static_cast<int>(gleiche) + 1) == zeilen[gleiche]) ++gleiche;
  kwTextbox_Zeilen_loeschen(liste, static_cast<int>(gleiche) + 1, textende);
  for (; gleiche < zeilen.size(); ++gleiche) kwTextbox_Zeile_einfuegen(liste, textende, zeilen[gleiche]);
  kwTextbox_Update(liste);
  return true;
}

// For messages put together at run time. The fixed false lets a check report and refuse in one
// return statement.
bool verweigern(const std::string& text) {
  kwNachricht(1, text);
  return false;
}

// nummer is the node number as the user typed it, not yet the internal one that goes into the
// record.
struct Term {
  int nummer, grad;
  float gewicht;
};

// "11  2  -0,5"; what is missing is 0.
bool term_lesen(std::string zeile, Term& term) {
  // Works on a copy of the line. gleichungen_lesen still needs the original afterwards, to compare
  // it with the stored lines.
  std::ranges::replace(zeile, ',', '.');
  std::array<Text, 3> worte;
  Text rest = gekuerzt(zeile);
  for (Text& wort : worte) {
    wort = rest.substr(0, static_cast<std::size_t>(std::ranges::find_if(rest, ist_leerzeichen) - rest.begin()));
    rest = gekuerzt(rest.substr(wort.size()));
  }
  // The reading functions give 0 on success. An empty word counts as read and leaves the 0 set by
  // clearing term, so "11" alone yields degree 0 and weight 0, which term_pruefen then judges.
  const auto gelesen = [](Text wort, auto lesen, auto* wert) { return wort.empty() || lesen(wort, wert) == 0; };
  term = {};
  // Something left after three words makes the line invalid, so a fourth word is refused rather
  // than dropped.
  return rest.empty() && gelesen(worte[0], integerwert_lesen, &term.nummer) && gelesen(worte[1], integerwert_lesen, &term.grad) &&
         gelesen(worte[2], floatwert_lesen, &term.gewicht);
}

// What a file brought is not questioned.
bool ist_gespeichert(Text zeile) {
  // Compares the whole text, blanks and decimals included, with what gleichungszeilen writes. A
  // line is exempt only while it reads exactly as shown: a stored "11  0  1.0000" passes, "11 0
  // 1.0" is questioned. The old records have to be still in place for this.
  const std::vector<std::string> zeilen = gleichungszeilen();
  return std::ranges::find(zeilen, zeile) != zeilen.end();
}

// A node that does not exist is refused even in a stored line, since no record could be written
// for it. Only degree and weight have the exemption.
bool term_pruefen(const Term& term, int knoten, Text zeile) {
  constexpr float kleinstes_gewicht = 1e-4f;
  if (!knoten)
    return verweigern(formatiert("%s%i%s", physik_sprache("der Knoten "), term.nummer, physik_sprache(" existiert nicht")));
  if ((term.grad < 1 || term.grad > 6) && !ist_gespeichert(zeile))
    return ablehnen("es muessen die Freiheitsgrade eins bis sechs gewaehlt werden");
  // Written as a negated comparison so that a weight that is not a number is refused as well; a
  // plain "less than" would let it through.
  if (!(std::abs(term.gewicht) >= kleinstes_gewicht) && !ist_gespeichert(zeile))
    return ablehnen("der Gewichtsfaktor muss einen Betrag groesser 1.0e-4 besitzen");
  return true;
}

// Words 0 and 1 are length and type, so groups start at 2. Node and degree must both agree: the
// same node may appear again with another degree.
bool doppelt(const std::vector<int>& gleichung, int knoten, int grad) {
  for (std::size_t t = 2; t < gleichung.size(); t += 3)
    if (gleichung[t] == knoten && gleichung[t + 1] == grad) return true;
  return false;
}

// The records of all equations in the text. False: one line is refused, and the user knows why.
bool gleichungen_lesen(std::vector<int>& saetze) {
  std::vector<int> gleichung = {0, R_GLEICHUNG};
  const int zeilen = kwTextbox_Zeilenanzahl(liste);
  // Runs one step beyond the last line. That step acts as an empty line and closes the last
  // equation, which would be lost if the text did not end with one.
  for (int i = 1; i <= zeilen + 1; ++i) {
    const std::string zeile = i <= zeilen ? gezeigte_zeile(i) : std::string();
    if (gekuerzt(zeile).empty()) {
      // Two words of heading plus one group of three make 5, an equation with a single term. Size
      // 2 means no term at all, as after several empty lines in a row, and is skipped below
      // without a message.
      if (gleichung.size() == 5) return ablehnen("eine Multipoint Constraint muss mindestens zwei Knoten beinhalten");
      // The length does not count itself: two terms make 8 words and a first word of 7.
      gleichung[0] = static_cast<int>(gleichung.size()) - 1;
      if (gleichung.size() > 2) saetze.insert(saetze.end(), gleichung.begin(), gleichung.end());
      // Keeps the heading for the next equation; its length is set anew when that one is closed.
      gleichung.resize(2);
      continue;
    }
    Term term;
    if (!term_lesen(zeile, term)) return ablehnen("eine Eingabe ist keine Zahl");
    // Works only between knotennummern_anlegen and nummernkarten_loeschen in
    // gleichungen_speichern. A 0 stands for an unknown number and is refused in the next step.
    const int knoten = interne_knotennummer[term.nummer];
    if (!term_pruefen(term, knoten, zeile)) return false;
    if (doppelt(gleichung, knoten, term.grad))
      return verweigern(formatiert("%s%i %i%s", physik_sprache("der Eintrag (Knotennummer Freiheitsgrad) "), term.nummer,
                                   term.grad, physik_sprache(" ist doppelt")));
    gleichung.insert(gleichung.end(), {knoten, term.grad, float2integer(term.gewicht)});
  }
  return true;
}

int gleichungen_speichern() {
  // If the text was not touched, the stored equations are not rewritten.
  if (!beruehrt({liste})) return 0;
  std::vector<int> saetze;
  knotennummern_anlegen();
  const bool gelesen = gleichungen_lesen(saetze);
  // The number maps go before the result is looked at, so a refusal does not leave them behind.
  nummernkarten_loeschen();
  // Nothing stored has changed up to here. A refused line leaves the old equations in the model
  // and the text in the box for correction.
  if (!gelesen) return 0;
  // The old equations are marked first and deleted together afterwards, so the loop runs over an
  // unchanged list. The new text replaces them all.
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_GLEICHUNG) randbedingungen_markieren(i, GEWAEHLT);
  markierte_randbedingungen_loeschen();
  // A record takes satz[0] + 1 words, so after one with two terms the next begins 8 words further
  // on.
  for (const int* satz = saetze.data(); satz < saetze.data() + saetze.size(); satz += satz[0] + 1)
    randbedingungen_schreiben(satz);
  // Brings the text into the written form, "11 1 1" to "11  1  1.0000", in which ist_gespeichert
  // will recognise the lines at the next save.
  gleichungen_zeigen();
  return 1;
}

int gleichungen_auswerten(int ereignis) { return ereignis == OK ? gleichungen_speichern() : -1; }

}  // namespace

extern const Dialog dialog_inertiarelief = {.name = "InertiaRelief",
                                            .auswerten = relief_auswerten,
                                            .oeffnen = relief_oeffnen,
                                            .modi = reliefmodi,
                                            .teile = reliefteile,
                                            .merkmale = NUR_ANSICHT,
                                            .sprache = physik_sprache,
                                            .hilfe = "physik/FestigkeitsberechnungInertiaRelief"};
// gleichungen_zeigen serves as the opening function as well. It ignores its argument, whose
// default lets gleichungen_speichern call it without one.
extern const Dialog dialog_multipoint = {.name = "Multipoint",
                                         .auswerten = gleichungen_auswerten,
                                         .oeffnen = gleichungen_zeigen,
                                         .modi = gleichungsmodi,
                                         .teile = gleichungsteile,
                                         .merkmale = NUR_ANSICHT,
                                         .sprache = physik_sprache,
                                         .hilfe = "physik/FestigkeitsberechnungMultipointConstraints"};

}  // namespace korvex
