#include "formats/ansys_lasten.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "formats/ansys_befehle.h"
#include "formats/fremddatei.h"
#include "formats/fremdlastfaelle.h"
#include "mesh/fuehrungsknoten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mpc.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/topologie.h"
#include "model/verweise.h"

namespace korvex {

namespace {

using Felder = std::vector<std::string_view>;

// UX to ROTZ are the degrees of freedom 1 to 6; 0 = another label.
int freiheitsgrad(std::string_view label) {
  constexpr std::string_view labels[] = {"UX", "UY", "UZ", "ROTX", "ROTY", "ROTZ"};
  const auto* l = std::ranges::find_if(labels, [=](std::string_view wort) { return gleiches_wort(label, wort); });
  return l == std::end(labels) ? 0 : static_cast<int>(l - labels) + 1;
}

constexpr int alle_freiheitsgrade = 63, verschiebungen = 7, verdrehungen = 56;

int freiheitsgradbits(std::string_view label) {
  if (gleiches_wort(label, "ALL")) return alle_freiheitsgrade;
  return freiheitsgrad(label) ? 1 << (freiheitsgrad(label) - 1) : 0;
}

// Of a coupling; without a known label it holds in all directions.
int richtungsmaske(std::string_view label) {
  if (gleiches_wort(label, "UXYZ")) return verschiebungen;
  if (gleiches_wort(label, "RXYZ")) return verdrehungen;
  return freiheitsgradbits(label) ? freiheitsgradbits(label) : alle_freiheitsgrade;
}

// ---- Components

// The entries 5 and -9 are the members 5 to 9.
void komponente_einlesen(const Ansysbefehl& befehl, const Felder& f) {
  const bool knoten = beginnt_mit(f[2], "NODE");
  if (!knoten && !beginnt_mit(f[2], "ELEM")) return;
  Speicherpaar& sets = speicher[knoten ? KNOTENSETS : ELEMENTSETS];
  const Nummernkarte& karte = knoten ? interne_knotennummer : interne_elementnummer;
  set_schreiben(sets, f[1]);
  int eintraege = fremdganzzahl(f[3]);
  long long anfang = 1;
  for (Zahlenblock block = zahlenblock(befehl); eintraege > 0 && zahlenzeile_lesen(block);)
    for (std::size_t i = 1; i <= block.spalten.size() && eintraege > 0; ++i, --eintraege) {
      const long long eintrag = spaltenganzzahl(block, i), ende = std::abs(eintrag);
      nummern_besuchen(karte, eintrag > 0 ? eintrag : anfang, ende, 1, [&](int k) { setmitglied_schreiben(sets, k); });
      anfang = ende + 1;
    }
}

// ---- Rigid regions and couplings

// The reference node first, as numbers of the file.
struct Kopplung {
  int typ, maske;
  std::vector<int> knoten;
  std::vector<float> gewichte = {};  // of the others, where they are not 1
};

bool alle_vorhanden(const std::vector<int>& knoten) {
  return std::ranges::all_of(knoten, [](int nummer) { return interne_knotennummer[nummer] != 0; });
}

// Nothing when a node is missing: the rest would tie other things together than the file does.
void kopplung_schreiben(const Kopplung& k, int nummer, const std::string& name) {
  if (k.knoten.size() < 2 || k.maske == 0 || !alle_vorhanden(k.knoten)) return;
  std::vector<int> satz = {k.typ, k.maske, 0, nummer, static_cast<int>(2 * k.knoten.size())};
  for (std::size_t i = 0; i < k.knoten.size(); ++i) {
    const float gewicht = i == 0 ? -1 : i <= k.gewichte.size() ? k.gewichte[i - 1] : 1;
    satz.insert(satz.end(), {interne_knotennummer[k.knoten[i]], float2integer(gewicht)});
  }
  mpc_schreiben(satz.data());
  mpcnamen_schreiben(name, name);
}

// One label, or up to five directions in fields 3 to 7, or their digits: "123".
int cerig_maske(const Felder& f) {
  int maske = 0;
  for (char c : f[3])
    if (c >= '1' && c <= '6') maske |= 1 << (c - '1');
  if (!maske) maske = richtungsmaske(f[3]);
  for (std::size_t i = 4; i <= 7; ++i) maske |= freiheitsgradbits(f[i]);
  return maske;
}

// A file may add terms to an equation later on.
struct Gleichung {
  std::vector<int> satz = {0, R_GLEICHUNG};
  std::string_view fehler = {};  // a term that can't be read: the others would tie something else
  Ansysbefehl befehl;            // the first one
  bool gedreht = false;          // one of its nodes has axes of its own
};

// Where the readers stand. Records that belong together follow each other.
struct Befehlsfolge {
  std::span<const Ansysbefehl> befehle = ansysbefehle();
  std::size_t platz = 0;
  Felder f = {};
  int nummer = maximale_elementnummer_bestimmen();  // of the last constraint
  int erste_mpc = mpc_anzahl() + 1, erste_bedingung = randbedingungen_anzahl() + 1;
  std::unordered_map<std::string, std::vector<std::string_view>> werte = {};  // arrays by name
  const Ansysknotenachsen* achsen = nullptr;
  std::vector<Gleichung> gleichungen = {};
  std::unordered_map<int, std::size_t> gleichungsplaetze = {};  // by their number
  const Ansysbefehl& befehl() const { return befehle[platz]; }
};

const Knotenachsen* achsen_am_knoten(const Ansysknotenachsen& achsen, int knoten) {
  const auto eigene = achsen.find(knoten);
  return eigene == achsen.end() ? nullptr : &eigene->second;
}

// Goes on to the next command when it is of this kind and belongs to the one before.
template <class Gehoert_dazu>
bool folgebefehl_lesen(Befehlsfolge& folge, Befehlsart art, Gehoert_dazu gehoert_dazu) {
  if (folge.platz + 1 >= folge.befehle.size() || folge.befehle[folge.platz + 1].art != art) return false;
  befehl_lesen(folge.befehle[folge.platz + 1], folge.f);
  if (!gehoert_dazu(folge.f)) return false;
  ++folge.platz;
  return true;
}

// CERIG,17,18,UXYZ ties one node. All that hang on the same reference node in a row make one region, but for turned nodes
// whose own axes count.
void cerig_einlesen(Befehlsfolge& folge) {
  const int referenz = fremdganzzahl(folge.f[1]), maske = cerig_maske(folge.f);
  const auto selber_bereich = [=](const Felder& f) { return fremdganzzahl(f[1]) == referenz && cerig_maske(f) == maske; };
  Kopplung k{MPC_RBE2, maske, {referenz}};
  do {
    const int knoten = fremdganzzahl(folge.f[2]);
    const int eigener = interne_knotennummer[knoten], fuehrung = interne_knotennummer[referenz];
    if (!eigener || !fuehrung)
      auslassung(AUSGELASSENES_ELEMENT, folge.befehl(), ohne_knoten);
    else if (!starre_bindung_vormerken(achsen_am_knoten(*folge.achsen, eigener), eigener, fuehrung, maske, folge.befehl().zeile))
      k.knoten.push_back(knoten);
  } while (folgebefehl_lesen(folge, A_CERIG, selber_bereich));
  ++folge.nummer;
  kopplung_schreiben(k, folge.nummer, "RBE2_" + std::to_string(folge.nummer));
}

std::string grossgeschrieben(std::string_view text) {
  char record[recordpuffer];
  record_setzen(record, text);
  record_grossbuchstaben(record);
  return record;
}

// *DIM,GEWICHTE,,12 makes the array empty; GEWICHTE(1)=1.0,2.0 adds to it.
void feldwerte_einlesen(Befehlsfolge& folge) {
  const std::string_view kopf = folge.f[0];
  const auto feld = folge.werte.find(grossgeschrieben(gekuerzt(kopf.substr(0, kopf.find('(')))));
  if (feld == folge.werte.end()) return;
  feld->second.push_back(gekuerzt(kopf.substr(kopf.find('=') + 1)));
  for (std::size_t i = 1; i < folge.f.size() && !folge.f[i].empty(); ++i) feld->second.push_back(folge.f[i]);
}

void rbe3_einlesen(Befehlsfolge& folge) {
  const Felder& f = folge.f;
  Kopplung k{MPC_RBE3, richtungsmaske(f[2]), {fremdganzzahl(f[1])}};
  for (std::string_view knoten : folge.werte[grossgeschrieben(f[3])]) k.knoten.push_back(fremdganzzahl(knoten));
  for (std::string_view gewicht : folge.werte[grossgeschrieben(f[4])]) k.gewichte.push_back(fremdzahl(gewicht));
  ++folge.nummer;
  if (k.knoten.size() < 2 || !alle_vorhanden(k.knoten)) auslassung(AUSGELASSENES_ELEMENT, folge.befehl(), ohne_knoten);
  const auto gedreht = [&](int nummer) { return folge.achsen->contains(interne_knotennummer[nummer]); };
  if (k.maske != alle_freiheitsgrade && k.maske != verschiebungen && std::ranges::any_of(k.knoten, gedreht))
    auslassung(AUSGELASSENE_ANGABE, folge.befehl(), "in Knotensystemen");
  kopplung_schreiben(k, folge.nummer, "RBE3_" + std::string(f[3]) + "_" + std::to_string(folge.nummer));
}

// Sets of the same nodes in several directions are one rigid region.
bool mit_letzter_vereint(const Befehlsfolge& folge, const Kopplung& k) {
  const int letzte = mpc_anzahl();
  if (letzte < folge.erste_mpc || mpctyp_lesen(letzte) != MPC_RBE2) return false;
  const int* paare = mpcknoten_lesen(letzte);
  if (paare[0] != static_cast<int>(2 * k.knoten.size())) return false;
  for (std::size_t i = 0; i < k.knoten.size(); ++i)
    if (paare[1 + 2 * i] != interne_knotennummer[k.knoten[i]]) return false;
  mpcfreiheitsgrad_schreiben(letzte, mpcfreiheitsgrad_lesen(letzte) | k.maske);
  return true;
}

constexpr std::string_view kopplungssatzname = "CP_2_RBE2_";

// CP,R5.0,9,4,UX, and seven nodes, or CP,4,UX, and some nodes: the others follow in further records of the same set.
void cp_einlesen(Befehlsfolge& folge) {
  const Felder& f = folge.f;
  const bool block = ist_archivform(f[1]);
  const std::size_t satzfeld = block ? 3 : 1, labelfeld = satzfeld + 1;
  const std::size_t anzahl = block ? static_cast<std::size_t>(std::max(fremdganzzahl(f[2]), 0)) : SIZE_MAX;
  const int satz = fremdganzzahl(f[satzfeld]);
  const std::string_view label = f[labelfeld];
  const Ansysbefehl& erster = folge.befehl();
  const auto selber_satz = [=](const Felder& g) {
    return satz > 0 && ist_archivform(g[1]) == block && fremdganzzahl(g[satzfeld]) == satz && g[labelfeld] == label;
  };
  Kopplung k{MPC_RBE2, freiheitsgradbits(label), {}};
  do {
    for (std::size_t i = labelfeld + 1; i < f.size() && k.knoten.size() < anzahl; ++i)
      if (!f[i].empty()) k.knoten.push_back(fremdganzzahl(f[i]));
  } while (k.knoten.size() < anzahl && folgebefehl_lesen(folge, A_CP, selber_satz));
  if (!k.maske) return auslassung(AUSGELASSENES_ELEMENT, erster, label);
  if ((block && k.knoten.size() < anzahl) || k.knoten.empty() || !alle_vorhanden(k.knoten))
    return auslassung(AUSGELASSENES_ELEMENT, erster, ohne_knoten);
  if (mit_letzter_vereint(folge, k)) return;
  ++folge.nummer;
  kopplung_schreiben(k, folge.nummer, std::string(kopplungssatzname) + std::to_string(folge.nummer));
}

// A coupled set makes its nodes move alike, each along its own axes. Where the first one can turn, a rigid region would take
// the others around with it. So there, and where a node is turned, each of them has its equations.
void kopplungssaetze_aufloesen(const Befehlsfolge& folge) {
  if (mpc_anzahl() < folge.erste_mpc) return;
  bool aufgeloest = false;
  const std::vector<int> freiheitsgrade = elementfreiheitsgrade_bestimmen();
  for (int m = folge.erste_mpc; m <= mpc_anzahl(); ++m) {
    const std::vector<int> paare(mpcknoten_lesen(m) + 1, mpcknoten_lesen(m) + 1 + mpcknoten_lesen(m)[0]);
    const int maske = mpcfreiheitsgrad_lesen(m), grade = freiheitsgrade[paare[0]];
    const Knotenachsen* achsen = achsen_am_knoten(*folge.achsen, paare[0]);
    bool gedreht = false;
    for (std::size_t i = 0; i < paare.size(); i += 2) gedreht |= achsen_am_knoten(*folge.achsen, paare[i]) != nullptr;
    char name[recordpuffer], flaeche[recordpuffer];
    mpcnamen_lesen(m, name, flaeche);
    const bool dreht_sich = maske & verschiebungen && (grade == 6 || (grade == 0 && maske >= verschiebungen));
    if (!std::string_view(name).starts_with(kopplungssatzname) || !(gedreht || dreht_sich)) continue;
    for (std::size_t i = 2; i < paare.size(); i += 2) {
      const bool ohne_drehungen = grade == 3 || freiheitsgrade[paare[i]] == 3;
      for (int grad = 1; grad <= (ohne_drehungen ? 3 : 6); ++grad) {
        if (!(maske >> (grad - 1) & 1)) continue;
        std::vector<int> satz = {0, R_GLEICHUNG};
        term_in_achsen_anfuegen(satz, achsen_am_knoten(*folge.achsen, paare[i]), paare[i], grad, 1);
        term_in_achsen_anfuegen(satz, achsen, paare[0], grad, -1);
        gleichung_schreiben(std::move(satz), gedreht, 0);
      }
    }
    mpc_markieren(m, GEWAEHLT);
    aufgeloest = true;
  }
  if (aufgeloest) markierte_elemente_und_mpc_loeschen();
}

// Terms of node, label and coefficient from field 3 on, one or several in a record. Returns how many there are.
int terme_anfuegen(const Befehlsfolge& folge, Gleichung& gleichung) {
  const Felder& f = folge.f;
  int terme = 0;
  for (std::size_t i = 3; i + 2 < f.size() && !f[i].empty(); i += 3, ++terme) {
    const int knoten = interne_knotennummer[fremdganzzahl(f[i])], grad = freiheitsgrad(f[i + 1]);
    if (!knoten || !grad) {
      gleichung.fehler = knoten ? f[i + 1] : ohne_knoten;
    } else {
      const Knotenachsen* achsen = achsen_am_knoten(*folge.achsen, knoten);
      term_in_achsen_anfuegen(gleichung.satz, achsen, knoten, grad, fremdzahl(f[i + 2]));
      gleichung.gedreht |= achsen != nullptr;
    }
  }
  return terme;
}

// The sum is 0 here: what it should be instead is a load that is missing.
Gleichung& gleichung_beginnen(Befehlsfolge& folge, int nummer, std::string_view konstante) {
  if (fremdzahl(konstante) != 0) auslassung(AUSGELASSENE_LAST, folge.befehl(), "mit einer Konstanten");
  folge.gleichungsplaetze[nummer] = folge.gleichungen.size();
  return folge.gleichungen.emplace_back(Gleichung{.befehl = folge.befehl()});
}

// CE,R5.0,DEFI,3,1,0.5 tells the count of the terms, the number and the constant. The terms follow in records of their own.
void gleichungsblock_einlesen(Befehlsfolge& folge) {
  if (!gleiches_wort(folge.f[2], "DEFI")) return;
  int terme = fremdganzzahl(folge.f[3]);
  Gleichung& gleichung = gleichung_beginnen(folge, fremdganzzahl(folge.f[4]), folge.f[5]);
  const auto sind_terme = [](const Felder& f) { return ist_archivform(f[1]) && !gleiches_wort(f[2], "DEFI"); };
  while (terme > 0 && folgebefehl_lesen(folge, A_CE, sind_terme)) terme -= terme_anfuegen(folge, gleichung);
  if (terme > 0) gleichung.fehler = ohne_knoten;
}

// CE,1,0.5,17,UX,1.0,18,UX,-1.0 has all in one, with up to three terms. Another command of the same number adds to them, as
// does one without a number to those of the last equation.
void ce_einlesen(Befehlsfolge& folge) {
  if (ist_archivform(folge.f[1])) return gleichungsblock_einlesen(folge);
  const int nummer = fremdganzzahl(folge.f[1]);
  const auto platz = folge.gleichungsplaetze.find(nummer);
  Gleichung* vorhandene = nullptr;
  if (nummer && platz != folge.gleichungsplaetze.end()) vorhandene = &folge.gleichungen[platz->second];
  if (!nummer && !gleiches_wort(folge.f[1], "NEXT") && !folge.gleichungen.empty()) vorhandene = &folge.gleichungen.back();
  terme_anfuegen(folge, vorhandene ? *vorhandene : gleichung_beginnen(folge, nummer, folge.f[2]));
}

// Each once, in their order; the first is the reference node.
std::vector<int> gleichungsknoten(int bedingung) {
  const int* r = randbedingungen_lesen(bedingung);
  std::vector<int> knoten;
  for (int i = 2; i < r[0]; i += 3)
    if (std::ranges::find(knoten, r[i]) == knoten.end()) knoten.push_back(r[i]);
  return knoten;
}

bool gleiche_menge(std::vector<int> a, std::vector<int> b) {
  std::ranges::sort(a);
  std::ranges::sort(b);
  return a == b;
}

std::vector<int> knoten_der_kopplung(int mpc) {
  std::vector<int> knoten;
  for (int i = 1; i < mpcknoten_lesen(mpc)[0]; i += 2) knoten.push_back(mpcknoten_lesen(mpc)[i]);
  return knoten;
}

// The last three equations, when they hold one node in x, y and z, or turn it about these axes: the latter only add to the
// coupling that the former became.
void gleichungen_vereinen(Befehlsfolge& folge) {
  const int letzte = randbedingungen_anzahl(), erste = letzte - 2;
  if (erste < folge.erste_bedingung) return;
  const std::vector<int> knoten = gleichungsknoten(letzte - 1);
  const int grad = randbedingungen_lesen(erste)[3];
  if (grad != 1 && grad != 4) return;
  for (int i = 0; i < 3; ++i) {
    const int* r = randbedingungen_lesen(erste + i);
    if (r[2] != knoten[0] || r[3] != grad + i || !gleiche_menge(gleichungsknoten(erste + i), knoten)) return;
  }
  const int kopplung = mpc_anzahl();
  if (grad == 1) {
    ++folge.nummer;
    Kopplung k{MPC_RBE3, verschiebungen, {}};
    for (int i : knoten) k.knoten.push_back(knotennummer_lesen(i));
    kopplung_schreiben(k, folge.nummer, "CE_2_RBE3_" + std::to_string(folge.nummer));
  } else if (kopplung >= folge.erste_mpc && mpctyp_lesen(kopplung) == MPC_RBE3 &&
             mpcfreiheitsgrad_lesen(kopplung) == verschiebungen && mpcknoten_lesen(kopplung)[1] == knoten[0] &&
             gleiche_menge(knoten_der_kopplung(kopplung), knoten)) {
    mpcfreiheitsgrad_schreiben(kopplung, alle_freiheitsgrade);
  } else {
    return;
  }
  for (int i = erste; i <= letzte; ++i) randbedingungen_markieren(i, GEWAEHLT);
}

// ---- Supports and loads

void bedingung_schreiben(int typ, int knoten, int wort, float wert, int amplitude = 0) {
  const int satz[] = {5, typ, knoten, wort, amplitude, float2integer(wert)};
  randbedingungen_schreiben(satz);
}

// The directions of one node come one after the other; with the same value they are one support.
void verschiebung_schreiben(int erste, int knoten, int maske, float wert) {
  const int letzte = randbedingungen_anzahl();
  int* vorige = letzte >= erste ? randbedingungen_lesen(letzte) : nullptr;
  if (vorige && vorige[1] == R_VERSCHIEBUNG && vorige[2] == knoten && i2f(&vorige[5]) == wert)
    vorige[3] |= maske;
  else
    bedingung_schreiben(R_VERSCHIEBUNG, knoten, maske, wert);
}

void kraft_schreiben(const Knotenachsen* achsen, int knoten, int grad, float wert, int amplitude) {
  std::vector<int> anteile;  // node, degree of freedom and value
  term_in_achsen_anfuegen(anteile, achsen, knoten, grad, wert);
  for (std::size_t i = 0; i < anteile.size(); i += 3)
    bedingung_schreiben(R_PUNKTLAST, knoten, anteile[i + 1], integer2float(anteile[i + 2]), amplitude);
}

struct Lastleser {
  const Ansysknotenachsen& achsen;
  int erste;          // condition of this file
  int amplitude = 0;  // of the load case
  float bezugstemperatur = ansysbezugstemperatur();
};

// What the labels of D and F stand for; all 0 for those that mean nothing here.
struct Lastgroesse {
  int maske = 0, kraft = 0;
  bool temperatur = false;
};

// The first label stands in field 2, further ones of D in 7 to 11.
Lastgroesse lastgroesse_lesen(Befehlsart art, const Felder& f) {
  constexpr std::string_view kraefte[] = {"FX", "FY", "FZ", "MX", "MY", "MZ"};
  Lastgroesse g;
  for (std::size_t i : {2, 7, 8, 9, 10, 11}) {
    if (art == A_D) g.maske |= freiheitsgradbits(f[i]);
    g.temperatur |= gleiches_wort(f[i], "TEMP");
  }
  const auto* kraft = std::ranges::find_if(kraefte, [&](std::string_view wort) { return gleiches_wort(f[2], wort); });
  if (art == A_F && kraft != std::end(kraefte)) g.kraft = static_cast<int>(kraft - kraefte) + 1;
  return g;
}

// A body load BF is what a part has been heated to; here it is free of stress at 0.
//
// D,17,UX,0.5,,25,2,UY,UZ: fields 5 and 6 are the last node and the step, but not in BF,17,TEMP,120. Instead of numbers "ALL"
// means what is selected.
void last_einlesen(Lastleser& leser, const Ansysbefehl& befehl, const Felder& f) {
  const Lastgroesse groesse = lastgroesse_lesen(befehl.art, f);
  const bool bekannt = groesse.temperatur || groesse.maske || groesse.kraft, lager = befehl.art == A_D && !groesse.temperatur;
  const Auslassungsart ohne = lager ? AUSGELASSENES_LAGER : AUSGELASSENE_LAST;
  if (bekannt && ist_fremdwort(f[3])) return auslassung(ohne, befehl, f[3]);
  const float wert = fremdzahl(f[3]) - (befehl.art == A_BF && groesse.temperatur ? leser.bezugstemperatur : 0);
  const int von = fremdganzzahl(f[1]), letzter = befehl.art == A_BF ? 0 : fremdganzzahl(f[5]);
  const int bis = std::max(von, letzter), schritt = std::max(fremdganzzahl(f[6]), 1);
  bool gefunden = false;
  nummern_besuchen(interne_knotennummer, von, bis, schritt, [&](int knoten) {
    gefunden = true;
    if (groesse.temperatur)
      bedingung_schreiben(R_TEMPERATUR, knoten, 1, wert);
    else if (const Knotenachsen* achsen = achsen_am_knoten(leser.achsen, knoten); achsen && groesse.maske)
      lager_in_achsen_schreiben(achsen, knoten, groesse.maske, wert, befehl.zeile);
    else if (groesse.maske)
      verschiebung_schreiben(leser.erste, knoten, groesse.maske, wert);
    else if (groesse.kraft)
      kraft_schreiben(achsen, knoten, groesse.kraft, wert, leser.amplitude);
  });
  if ((gefunden && bekannt) || (!lager && wert == 0)) return;
  auslassung(ohne, befehl, !bekannt ? f[2] : von ? ohne_knoten : f[1]);
}

struct Druckseite {
  int nummer = 0;  // 0 = there is none
  int ecken = 0;
  float vorzeichen = 1;
};

// The faces of a plane element are its edges I-J, J-K, K-L and L-I; of a triangle, whose L is K, the third one is a point. Only
// linear elements know such a pressure.
Druckseite druckkante_bestimmen(std::span<const int> ecken, int element, int seite) {
  constexpr int erste_kante = 11;
  if (seite < 1 || seite > 4 || hat_kantenmitten(elementtyp_lesen(element))) return {};
  const int kante[] = {2, ecken[seite - 1], ecken[seite % 4]};
  const int nummer = seitennummer_bestimmen(element, kante);
  return nummer ? Druckseite{erste_kante + nummer - 1, 2} : Druckseite();
}

// The face 1 of a shell is pushed along its normal, which is a negative pressure here; face 2 against it.
Druckseite druckseite_bestimmen(const Ansyselemente& elemente, int element, int seite) {
  const auto eintrag = elemente.druckecken.find(element);
  if (eintrag == elemente.druckecken.end()) return {};
  const Elementgestalt& gestalt = elementgestalt(elementtyp_lesen(element));
  if (gestalt.dimension == 2 && elemente.ebene.contains(element)) return druckkante_bestimmen(eintrag->second, element, seite);
  if (gestalt.dimension == 2 && (seite == 1 || seite == 2)) return {1, gestalt.ecken, seite == 1 ? -1.f : 1.f};
  if (gestalt.dimension != 3) return {};
  int knoten[5];
  ansysseite_lesen(std::span(eintrag->second).first(eintrag->second[4] ? 8 : 4), seite, knoten);
  return {knoten[0] > 2 ? seitennummer_bestimmen(element, knoten) : 0, knoten[0]};
}

// One for each corner. What is left out is as at the first one.
bool ist_ungleich(std::span<const std::string_view> druecke) {
  return std::ranges::any_of(druecke, [&](std::string_view d) { return !d.empty() && fremdzahl(d) != fremdzahl(druecke[0]); });
}

// SFE,17,3,PRES,0,R5.0 has its values on the next line, SFE,17,3,PRES,1,5.0 on its own.
void druck_einlesen(const Ansyselemente& elemente, const Ansysbefehl& befehl, const Felder& f, int amplitude) {
  constexpr int imaginaerteil = 2;  // in field 4, of a pressure
  const int element = interne_elementnummer[fremdganzzahl(f[1])];
  Felder druecke(f.begin() + 5, f.end());
  if (Zahlenblock block = zahlenblock(befehl); ist_archivform(f[5]) && zahlenzeile_lesen(block))
    wortfelder_lesen(block.text, druecke);
  druecke.resize(4);
  const bool ist_druck = gleiches_wort(f[3], "PRES") && fremdganzzahl(f[4]) != imaginaerteil;
  const Druckseite seite = ist_druck ? druckseite_bestimmen(elemente, element, fremdganzzahl(f[2])) : Druckseite();
  const float druck = fremdzahl(druecke[0]);
  if (const auto wort = std::ranges::find_if(druecke, ist_fremdwort); ist_druck && wort != druecke.end()) {
    auslassung(AUSGELASSENE_LAST, befehl, *wort);
  } else if (!seite.nummer) {
    if (druck != 0 || ist_ungleich(druecke)) auslassung(AUSGELASSENE_LAST, befehl, element ? f[3] : ohne_element);
  } else if (ist_ungleich(std::span(druecke).first(static_cast<std::size_t>(seite.ecken)))) {
    auslassung(AUSGELASSENE_LAST, befehl, "mit ungleichem Druck");
  } else {
    bedingung_schreiben(R_FLAECHENLAST, element, seite.nummer, seite.vorzeichen * druck, amplitude);
  }
}

}  // namespace

void ansysknotenundelementset_einlesen() {
  Felder f;
  for (const Ansysbefehl& befehl : ansysbefehle()) {
    if (befehl.art != A_CMBLOCK) continue;
    befehl_lesen(befehl, f);
    komponente_einlesen(befehl, f);
  }
}

void ansysrbe_einlesen(const Ansysknotenachsen& achsen, Rbemodus modus) {
  Befehlsfolge folge;
  folge.achsen = &achsen;
  for (; folge.platz < folge.befehle.size(); ++folge.platz) {
    const Ansysbefehl& befehl = folge.befehle[folge.platz];
    if (befehl.art < A_CERIG || befehl.art > A_CE) continue;
    befehl_lesen(befehl, folge.f);
    switch (befehl.art) {
      case A_CERIG: cerig_einlesen(folge); break;
      case A_DIM: folge.werte[grossgeschrieben(folge.f[1])].clear(); break;
      case A_FELDWERTE: feldwerte_einlesen(folge); break;
      case A_RBE3: rbe3_einlesen(folge); break;
      case A_CP: cp_einlesen(folge); break;
      default: ce_einlesen(folge);
    }
  }
  kopplungssaetze_aufloesen(folge);
  for (Gleichung& g : folge.gleichungen) {
    if (!g.fehler.empty()) auslassung(AUSGELASSENES_ELEMENT, g.befehl, g.fehler);
    if (!g.fehler.empty() || g.satz.size() <= 2) continue;
    gleichung_schreiben(std::move(g.satz), g.gedreht, g.befehl.zeile);
    if (modus == RBE3_AUS_GLEICHUNGEN) gleichungen_vereinen(folge);
  }
  if (modus == RBE3_AUS_GLEICHUNGEN) markierte_randbedingungen_loeschen();
}

int Ansyslastfaelle::amplitude(const Ansysbefehl& befehl) const {
  const auto fall = std::ranges::lower_bound(enden, befehl.zeile, {}, &std::pair<int, int>::first);
  return fall == enden.end() ? 0 : fall->second;
}

// FDELE, the loads of a case, LSWRITE, and so on: without FDELE the loads of the one before would still act.
Ansyslastfaelle ansyslastfaelle_einlesen() {
  Ansyslastfaelle faelle;
  const auto enden = std::ranges::count(ansysbefehle(), A_LSWRITE, &Ansysbefehl::art);
  const bool einzeln = enden <= std::ranges::count(ansysbefehle(), A_FDELE, &Ansysbefehl::art);
  for (const Ansysbefehl& befehl : ansysbefehle()) {
    if (befehl.art != A_LSWRITE) continue;
    if (!einzeln) auslassung(AUSGELASSENE_LAST, befehl, "ohne FDELE");
    if (!einzeln) continue;
    const std::string_view zeile = fremdzeile(befehl.zeile);
    const std::string_view name = gekuerzt(zeile.substr(std::min(zeile.find('!'), zeile.size() - 1) + 1));
    const int k = static_cast<int>(faelle.enden.size()) + 1;
    faelle.enden.emplace_back(befehl.zeile,
                              lastfallamplitude_schreiben(k, name.empty() ? "Lastfall" + std::to_string(k) : std::string(name)));
  }
  lastfaelle_einstellen(static_cast<int>(faelle.enden.size()));
  return faelle;
}

void ansys_randbedingungen_lesen(const Ansysknotenachsen& achsen, const Ansyslastfaelle& faelle) {
  Lastleser leser{achsen, randbedingungen_anzahl() + 1};
  Felder f;
  for (const Ansysbefehl& befehl : ansysbefehle()) {
    if (befehl.art != A_D && befehl.art != A_F && befehl.art != A_BF) continue;
    leser.amplitude = faelle.amplitude(befehl);
    lasten_besuchen(befehl, f, [&] { last_einlesen(leser, befehl, f); });
  }
}

void ansysdruecke_einlesen(const Ansyselemente& elemente, const Ansyslastfaelle& faelle) {
  Felder f;
  for (const Ansysbefehl& befehl : ansysbefehle())
    if (befehl.art == A_SFE) lasten_besuchen(befehl, f, [&] { druck_einlesen(elemente, befehl, f, faelle.amplitude(befehl)); });
}

}  // namespace korvex
