/*
 * Writes a model's sets, multi-point couplings, supports and loads as ANSYS commands. In the mode
 * ANSYS_BEFEHLE, RBE2 and RBE3 elements become CERIG and RBE3 commands; otherwise rigid ones
 * become CP sets or CERIG, and distributing ones are turned into couplings of the model and
 * written as CE equations. That second way depends on node marks and couplings which it sets up
 * first and clears when done. Supports and temperatures are written once, then point and surface
 * loads case by case, each value multiplied by the factor of its curve.
 */
#include "formats/ansys_schreiben_lasten.h"

#include <algorithm>
#include <span>

#include "formats/ansys_elementart.h"
#include "formats/fremdlastfaelle.h"
#include "formats/lesemeldungen.h"
#include "formats/ungeschriebenes.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"

namespace korvex {

namespace {

constexpr std::string_view verschiebungen[] = {"  UX", "  UY", "  UZ", "ROTX", "ROTY", "ROTZ"};
constexpr std::string_view kraefte[] = {"  FX", "  FY", "  FZ", "  MX", "  MY", "  MZ"};
// Bit i of a mask belongs to entry i of the label tables: 1 + 2 + 4 = 7 for the translations, 8 +
// 16 + 32 = 56 for the rotations.
constexpr int translationen = 7, rotationen = 56, alle_grade = 63;

// "UXYZ", or each direction by itself: "UX,ROTY".
std::string richtungen(int maske) {
  // The short labels stand for exactly their three directions. Mask 17 = 1 + 16 matches none of
  // them and is spelled out as "UX,ROTY"; mask 0 gives an empty text.
  if (maske == translationen) return "UXYZ";
  if (maske == rotationen) return "RXYZ";
  if ((maske & alle_grade) == alle_grade) return "ALL";
  std::string text;
  for (std::size_t i = 0; i < 6; ++i)
    if (maske >> i & 1) text.append(text.empty() ? "" : ",").append(gekuerzt(verschiebungen[i]));
  return text;
}

// ---- Components

// A comma, an exclamation mark or a dollar would end the name.
std::string komponentenname(std::string_view name) {
  std::string text(name);
  std::ranges::replace_if(
      text, [](char c) { return c == ',' || c == '!' || c == '$'; }, '_');
  return text;
}

template <class Nummer>
void sets_schreiben(Ansysausgabe& a, const Speicherpaar& sets, std::string_view art, Nummer nummer) {
  for (int s = 1; s <= satz_anzahl(sets); ++s) {
    const std::span<const int> mitglieder = zaehlinhalt(setmitglieder(sets, s));
    const int anzahl = static_cast<int>(mitglieder.size());
    // The header announces the count and the layout, so both must agree with the call below: eight
    // numbers to a line, ten columns each, nothing in front.
    schreiben(a, "CMBLOCK, ", komponentenname(setname(sets, s)), ", ", art, ", ", anzahl, "\n(8i10)\n");
    zeilenweise(
        a, anzahl, 8, [](int) {},
        [&](int i) {
          schreiben(a, Ganz{nummer(mitglieder[i]), 10});
        });
  }
}

// ---- Rigid regions and couplings

void cerig_schreiben(Ansysausgabe& a, int mpc) {
  // The first word counts itself; pairs of words follow. The node of the first pair is the
  // reference node, the others stand at 3, 5 and so on. A count of 7 thus gives two commands, for
  // the nodes at 3 and 5.
  const int* paare = mpcknoten_lesen(mpc);
  const std::string grade = richtungen(mpcfreiheitsgrad_lesen(mpc));
  for (int i = 3; i < paare[0]; i += 2)
    schreiben(a, "CERIG,", knotennummer_lesen(paare[1]), ",", knotennummer_lesen(paare[i]), ",", grade, "\n");
}

// One coupled set for each direction.
void cp_schreiben(Ansysausgabe& a, int mpc, int& nummer) {
  const int* paare = mpcknoten_lesen(mpc);
  const int anzahl = paare[0] / 2;
  for (std::size_t grad = 0; grad < 6; ++grad) {
    if (!(mpcfreiheitsgrad_lesen(mpc) >> grad & 1)) continue;
    ++nummer;
    // The head is repeated on every line with the total count, not that of the line. Eight nodes
    // give a line with seven and a second one, under the same set number, with the last.
    zeilenweise(
        a, anzahl, 7, [&](int) { schreiben(a, "CP,R5.0, ", Ganz{anzahl}, ", ", Ganz{nummer}, ", ", verschiebungen[grad]); },
        [&](int i) { schreiben(a, ", ", Ganz{knotennummer_lesen(paare[1 + 2 * i])}); });
  }
}

// A coupled set makes displacements equal. Where the reference node can turn, the others must move around it.
bool dreht_sich(int mpc) {
  // If only rotations are coupled, equal values are all that a rigid region asks for, so a coupled
  // set will do. The marks come from freiheitsgrade_markieren(), which must have run before and
  // must not have been undone yet.
  return (mpcfreiheitsgrad_lesen(mpc) & translationen) && knoten_markieren(mpcknoten_lesen(mpc)[1], 0) == 6;
}

// Ten values to a line: RBE_NODESET7(1)=17,18
template <class Wert>
void feld_schreiben(Ansysausgabe& a, std::string_view name, int mpc, Wert wert) {
  const int nummer = mpcnummer_lesen(mpc), anzahl = mpcknoten_lesen(mpc)[0] / 2 - 1;
  schreiben(a, "*DIM,", name, nummer, ",,", anzahl, "\n");
  // The opening function gets the index of the line's first value, so the second line starts at
  // array position 10 + 1 = 11.
  zeilenweise(
      a, anzahl, 10, [&](int i) { schreiben(a, name, nummer, "(", i + 1, ")="); },
      [&](int i) { schreiben(a, i % 10 ? "," : "", wert(mpcknoten_lesen(mpc) + 3 + 2 * i)); });
}

void rbe3_schreiben(Ansysausgabe& a, int mpc) {
  const int nummer = mpcnummer_lesen(mpc);
  feld_schreiben(a, "RBE_NODESET", mpc, [](const int* paar) { return knotennummer_lesen(paar[0]); });
  feld_schreiben(a, "RBE_WEIGHTINGSET", mpc, [](const int* paar) { return i2f(&paar[1]); });
  const std::string grade = richtungen(mpcfreiheitsgrad_lesen(mpc));
  const bool ein_label = grade.find(',') == std::string::npos;  // there is room for one only
  schreiben(a, "RBE3,", knotennummer_lesen(mpcknoten_lesen(mpc)[1]), ",", ein_label ? std::string_view(grade) : "ALL",
            ",RBE_NODESET", nummer, ",RBE_WEIGHTINGSET", nummer, "\n");
}

// The node is the model's own index and gets its outside number only when written. The degree of
// freedom counts from 1, one more than its place in the label table.
struct Term {
  int knoten, grad;
  float koeffizient;
};

void gleichung_schreiben(Ansysausgabe& a, int nummer, std::span<const Term> terme) {
  const int anzahl = static_cast<int>(terme.size());
  schreiben(a, "CE,R5.0, DEFI, ", Ganz{anzahl}, ", ", Ganz{nummer}, ", 0.0\n");
  zeilenweise(
      a, anzahl, 2, [&](int) { schreiben(a, "CE,R5.0, NODE"); },
      [&](int i) {
        const Term& t = terme[i];
        schreiben(a, ", ", Ganz{knotennummer_lesen(t.knoten)}, ", ", verschiebungen[t.grad - 1], ", ", t.koeffizient);
      });
}

// Distributing couplings become the equations that the solver would make of them.
void gleichungen_schreiben(Ansysausgabe& a) {
  std::vector<Term> terme;
  const Knotenelemente netz = knotenelemente_bestimmen();
  int nummer = 0;
  // This loop and the next only collect couplings; writing starts when all are there. Mesh
  // boundaries are left out here because wirksame_raender() supplies them with degrees of freedom
  // of their own.
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (mpctyp_lesen(m) == MPC_RBE3 && !ist_netzrand(m)) rbe3_zu_kopplungen_umwandeln(0, m, netz);
  for (const auto& [mpc, freiheitsgrade] : wirksame_raender()) rbe3_zu_kopplungen_umwandeln(0, mpc, freiheitsgrade);
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    terme.clear();
    for (const Kopplungsterm& t : gleichungsterme(kopplungen_lesen(i)))
      terme.push_back({t.knoten(), t.komponente(), integer2float(t.koeffizient)});
    gleichung_schreiben(a, ++nummer, terme);
  }
  // Clears every coupling in the model, not just those added above, so nothing may rely on
  // couplings from before this call.
  alle_kopplungen_loeschen();
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[1] != R_GLEICHUNG) continue;
    terme.clear();
    for (int j = 2; j + 1 < r[0]; j += 3) terme.push_back({r[j], r[j + 1], i2f(&r[j + 2])});
    // One term outside 1 to 6 would reach past the label table, and dropping that term alone would
    // change the equation. So such an equation is left out whole.
    const bool der_struktur = std::ranges::all_of(terme, [](const Term& t) { return t.grad >= 1 && t.grad <= 6; });
    if (der_struktur) gleichung_schreiben(a, ++nummer, terme);
  }
}

void befehle_schreiben(Ansysausgabe& a) {
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    if (mpctyp_lesen(m) == MPC_RBE2) cerig_schreiben(a, m);
    if (mpctyp_lesen(m) == MPC_RBE3) rbe3_schreiben(a, m);
  }
}

// ---- Supports and loads

template <class Schreiben>
void bedingungen_schreiben(int typ, std::span<const float> anteile, Schreiben zeile) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] != typ) continue;
    for (int k : zielknoten(r)) zeile(Ganz{knotennummer_lesen(k)}, r[RW_STELLE], anteile[r[RW_AMPLITUDE]] * i2f(&r[RW_WERT]));
  }
}

// The face of the written element that has the corners of our face; 0 = none.
int ansysseite_bestimmen(int element, int seite, const std::vector<int>& nummern) {
  int eigene[5], fremde[5];
  seitenknoten_ohne_physik_bestimmen(0, element, seite, eigene);
  for (int i = 1; i <= eigene[0]; ++i) eigene[i] = knotennummer_lesen(eigene[i]);
  // Four or ten nodes mean a tetrahedron, whose first four are the corners; anything else is
  // compared by its first eight. A shorter list never enters the loop, which keeps first() within
  // bounds, and gives 0.
  const std::size_t ecken = nummern.size() == 4 || nummern.size() == 10 ? 4 : 8;
  for (int s = 1; s <= 6 && nummern.size() >= ecken; ++s) {
    ansysseite_lesen(std::span(nummern).first(ecken), s, fremde);
    // Order and starting corner may differ: 11, 12, 13, 14 matches 13, 14, 11, 12. The counts come
    // first, so that only entries which both faces have are compared.
    if (fremde[0] == eigene[0] && std::is_permutation(eigene + 1, eigene + 1 + eigene[0], fremde + 1)) return s;
  }
  return 0;
}

// A shell is pushed along its normal by its face 1, which is a negative pressure here.
void druck_schreiben(Ansysausgabe& a, const int* r, float anteil, const Elementknoten& elementknoten) {
  for (const int e : zielelemente(r)) {
    const bool schale = ist_schale(elementtyp_lesen(e));
    // A shell accepts place 1 only; its other places give 0 and are reported. With a factor of
    // 0.4, a pressure of 2.5 is written as -1 for a shell and as 1 for a solid.
    const int seite = !schale ? ansysseite_bestimmen(e, r[RW_STELLE], elementknoten(e)) : r[RW_STELLE] == 1 ? 1 : 0;
    if (seite)
      schreiben(a, "SFE, ", Ganz{elementnummer_lesen(e)}, ", ", seite, ", PRES, 1, ",
                (schale ? -1 : 1) * anteil * i2f(&r[RW_WERT]), "\n");
    else
      auslassung(AUSGELASSENE_LAST, "Druck auf eine Kante");
  }
}

void lasten_schreiben(Ansysausgabe& a, int fall, const Elementknoten& elementknoten) {
  std::vector<float> anteile(static_cast<std::size_t>(randbedingungen_anzahl()) + 1);  // by the index of the curve
  // Curves are conditions themselves and are looked up by their own index, counted from 1; entry 0
  // serves loads that name no curve.
  for (int i = 0; i <= randbedingungen_anzahl(); ++i)
    if (i == 0 || randbedingungstyp_lesen(i) == R_AMPLITUDE) anteile[i] = lastanteil(i, fall);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if (r[RW_TYP] != R_PUNKTLAST && r[RW_TYP] != R_FLAECHENLAST) continue;
    const float anteil = anteile[r[RW_AMPLITUDE]];
    if (anteil == 0) continue;
    if (r[RW_TYP] == R_FLAECHENLAST) druck_schreiben(a, r, anteil, elementknoten);
    // The table of force labels has six entries, so a point load with any other place must not get
    // to the loop below.
    if (r[RW_TYP] != R_PUNKTLAST || r[RW_STELLE] < 1 || r[RW_STELLE] > 6) continue;
    for (const int k : zielknoten(r))
      schreiben(a, "F, ", Ganz{knotennummer_lesen(k)}, ", ", kraefte[r[RW_STELLE] - 1], ", ", anteil * i2f(&r[RW_WERT]), "\n");
  }
}

// Loads that act in no case. There is no room for them.
void wirkungslose_nennen() {
  // Without load cases lastfaelle_schreiben() still writes the loads of case 1, so that one is
  // tried here too.
  const int faelle = std::max(lastfallanzahl(), 1);
  std::vector<bool> wirkt(static_cast<std::size_t>(randbedingungen_anzahl()) + 1);
  for (int i = 0; i <= randbedingungen_anzahl(); ++i)
    if (i == 0 || randbedingungstyp_lesen(i) == R_AMPLITUDE)
      wirkt[i] = ersten_suchen(faelle, [i](int k) { return lastanteil(i, k) != 0; }) > 0;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* r = randbedingungen_lesen(i);
    if ((r[RW_TYP] == R_PUNKTLAST || r[RW_TYP] == R_FLAECHENLAST) && !wirkt[r[RW_AMPLITUDE]])
      auslassung(AUSGELASSENE_LAST, "Funktionsverlauf " + std::string(amplitudenname(r[RW_AMPLITUDE])));
  }
}

// Several loads on one node or face add up here; there the last one would count. A load case ends with LSWRITE.
void lastfaelle_schreiben(Ansysausgabe& a, const Elementknoten& elementknoten) {
  const int anzahl = lastfallanzahl();
  schreiben(a, "FCUM,ADD\nSFCUM,PRES,ADD\n");
  for (int k = 1; k <= anzahl; ++k) {
    // Because values add up, the loads of the previous case must go first: a force of 100 followed
    // by 50 on the same node would otherwise enter the second case as 150. Supports and
    // temperatures are not deleted and so hold in every case.
    schreiben(a, "FDELE,ALL,ALL\nSFEDELE,ALL,ALL,ALL\n");
    lasten_schreiben(a, k, elementknoten);
    schreiben(a, "LSWRITE,", k, " ! ", lastfallname(k), "\n");
  }
  if (!anzahl) lasten_schreiben(a, 1, elementknoten);
  wirkungslose_nennen();
  schreiben(a, "FCUM\nSFCUM,PRES,REPL\n");
}

}  // namespace

void ansysknotenundelementeset_schreiben(Ansysausgabe& a) {
  sets_schreiben(a, speicher[KNOTENSETS], "NODE", knotennummer_lesen);
  sets_schreiben(a, speicher[ELEMENTSETS], "ELEMENT", elementnummer_lesen);
}

void ansysrbe_schreiben(Ansysausgabe& a) {
  if (a.modus == ANSYS_BEFEHLE) return befehle_schreiben(a);
  int nummer = 0;
  freiheitsgrade_markieren();
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    // A count of 3 is the reference node alone, with nothing to couple to it.
    if (mpctyp_lesen(m) != MPC_RBE2 || mpcknoten_lesen(m)[0] < 4) continue;
    if (dreht_sich(m))
      cerig_schreiben(a, m);
    else
      cp_schreiben(a, m, nummer);
  }
  gleichungen_schreiben(a);
  marken_loeschen(speicher[KNOTEN]);
}

void ansysrandbedingungen_schreiben(Ansysausgabe& a, const Elementknoten& elementknoten) {
  // These factors hold for all load cases, unlike those of the loads, which lasten_schreiben()
  // works out anew for each case.
  const std::vector<float> anteile = lageranteile();
  bedingungen_schreiben(R_VERSCHIEBUNG, anteile, [&](Ganz knoten, int maske, float wert) {
    for (std::size_t i = 0; i < 6; ++i)
      if (maske >> i & 1) schreiben(a, "D, ", knoten, ", ", verschiebungen[i], ", ", wert, "\n");
  });
  // A temperature is a degree of freedom only where heat is conducted. Else it is a load of its own, from which the part expands.
  const auto leitet = [](int p) { return (propertyphysik_lesen(p) & PHYSIK_TEMPERATUR) != 0; };
  // Decided once for the whole model: a single property that conducts heat turns all temperatures
  // into D lines.
  const std::string_view befehl = ersten_suchen(property_anzahl(), leitet) ? "D, " : "BF, ";
  bedingungen_schreiben(R_TEMPERATUR, anteile,
                        [&](Ganz knoten, int, float wert) { schreiben(a, befehl, knoten, ", TEMP, ", wert, "\n"); });
  const auto ist_last = [](int i) {
    return randbedingungstyp_lesen(i) == R_PUNKTLAST || randbedingungstyp_lesen(i) == R_FLAECHENLAST;
  };
  if (ersten_suchen(randbedingungen_anzahl(), ist_last)) lastfaelle_schreiben(a, elementknoten);
  ungeschriebenes_melden({R_VERSCHIEBUNG, R_TEMPERATUR, R_PUNKTLAST, R_FLAECHENLAST, R_GLEICHUNG});
}

}  // namespace korvex
