#include <algorithm>
#include <charconv>
#include <cmath>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "elements/materialwerte.h"
#include "formats/fremdlastfaelle.h"
#include "formats/fremdquerschnitt.h"
#include "formats/lesemeldungen.h"
#include "formats/nastran.h"
#include "formats/nastran_lasten.h"
#include "formats/nastran_woerter.h"
#include "formats/ungeschriebenes.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/kopplungssatz.h"
#include "model/material.h"
#include "model/mpc.h"
#include "model/property.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"
#include "model/topologie.h"
#include "platform/datei.h"

namespace korvex {

namespace {

// ---- Cards in free field: "GRID, 17,, 0.0, 1.5, 2.0"

constexpr int felder_je_zeile = 8;

struct Kartenausgabe {
  Ausgabedatei datei;
  int felder = 0;                   // data fields of the line
  std::string_view umbruch = "\n";  // before the comma with which the next line begins
  std::set<int> lastsaetze = {};    // that hold a load
};

void text(Kartenausgabe& k, std::string_view t) { datei_schreiben(k.datei, t); }

void karte(Kartenausgabe& k, std::string_view name, std::string_view umbruch = "\n") {
  text(k, name);
  k.felder = 0;
  k.umbruch = umbruch;
}

void platz_schaffen(Kartenausgabe& k) {
  if (k.felder == felder_je_zeile) {
    text(k, k.umbruch);
    k.felder = 0;
  }
  ++k.felder;
}

void feld(Kartenausgabe& k, std::string_view wert) {
  platz_schaffen(k);
  text(k, ", ");
  text(k, wert);
}

void feld(Kartenausgabe& k, int wert) {
  char zahl[16];
  feld(k, std::string_view(zahl, std::to_chars(zahl, zahl + sizeof zahl, wert).ptr));
}

// A number without a point would be an integer.
void feld(Kartenausgabe& k, float wert) {
  char zahl[recordpuffer];
  std::string_view ziffern(zahl, static_cast<std::size_t>(floatwert_genau_ausgeben(wert, zahl)));
  if (ziffern.find('.') != std::string_view::npos) return feld(k, ziffern);
  const std::size_t e = std::min(ziffern.find('e'), ziffern.size());
  feld(k, std::string(ziffern.substr(0, e)) + "." + std::string(ziffern.substr(e)));
}

template <class... T>
void felder(Kartenausgabe& k, const T&... werte) {
  (feld(k, werte), ...);
}

void leere_felder(Kartenausgabe& k, int anzahl) {
  for (int i = 0; i < anzahl; ++i) {
    platz_schaffen(k);
    text(k, ",");
  }
}

void kommentar(Kartenausgabe& k, std::string_view schluessel, std::string_view name) {
  for (std::string_view t : {std::string_view("$ "), schluessel, std::string_view("="), name, std::string_view("\n")}) text(k, t);
}

void nastran_linie(Kartenausgabe& k) { text(k, "$" + std::string(60, '*') + "\n"); }
void nastran_linien(Kartenausgabe& k) {
  nastran_linie(k);
  nastran_linie(k);
}

// 10 becomes "24": the degrees of freedom 2 and 4.
std::string komponenten(int maske) {
  std::string ziffern;
  for (int i = 0; i < 6; ++i)
    if (maske >> i & 1) ziffern += static_cast<char>('1' + i);
  return ziffern;
}

template <class Tun>
void bedingungen(int typ, Tun tun) {
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == typ) tun(randbedingungen_lesen(i));
}

// ---- Executive and case control

void nastranheader_schreiben(Kartenausgabe& k) {
  nastran_linien(k);
  text(k, "$\nSOL SESTATIC\n$\n");
  nastran_linien(k);
}

// How strongly the loads of a curve act in a load set.
struct Lastsatz {
  int nummer;
  float anteil;
};
using Lastsaetze = std::vector<std::vector<Lastsatz>>;  // by the index of the curve

// Case 2 has the set 2; without cases there is the set 1. Loads that act in none get a set that nothing selects.
Lastsaetze lastsaetze_bestimmen() {
  Lastsaetze saetze(static_cast<std::size_t>(randbedingungen_anzahl()) + 1);
  const int faelle = std::max(lastfallanzahl(), 1);
  int letzter = faelle;
  for (int i = 0; i <= randbedingungen_anzahl(); ++i) {
    if (i > 0 && randbedingungstyp_lesen(i) != R_AMPLITUDE) continue;
    for (int k = 1; k <= faelle; ++k)
      if (const float anteil = lastanteil(i, k)) saetze[i].push_back({k, anteil});
    if (saetze[i].empty()) saetze[i].push_back({++letzter, 1});
  }
  return saetze;
}

bool vorhanden(int typ) {
  return ersten_suchen(randbedingungen_anzahl(), [=](int i) { return randbedingungstyp_lesen(i) == typ; }) > 0;
}

int gewaehlte_saetze() { return std::max(lastfallanzahl(), vorhanden(R_PUNKTLAST) || vorhanden(R_FLAECHENLAST) ? 1 : 0); }

// Corners of quadratic faces push back. Not every program takes weights below 0: such a coupling is written as the equations
// that it stands for.
bool drueckt_zurueck(int mpc) {
  if (mpctyp_lesen(mpc) != MPC_RBE3 || ist_naht(mpc)) return false;
  const int* paare = mpcknoten_lesen(mpc);
  bool negativ = false;
  for (int i = 3; i < paare[0]; i += 2) negativ |= i2f(&paare[i + 1]) < 0;
  return negativ;
}

// Without these lines no support, equation or load of the bulk data acts.
void auswahl_schreiben(Kartenausgabe& k) {
  text(k, "CEND\n");
  if (vorhanden(R_VERSCHIEBUNG)) text(k, "SPC = 1\n");
  if (vorhanden(R_GLEICHUNG) || ersten_suchen(mpc_anzahl(), ist_netzrand) || ersten_suchen(mpc_anzahl(), drueckt_zurueck))
    text(k, "MPC = 1\n");
  if (!lastfallanzahl() && gewaehlte_saetze() > 0) text(k, "LOAD = 1\n");
}

void nastranloadcases_schreiben(Kartenausgabe& k) {
  const int anzahl = lastfallanzahl();
  for (int i = 1; i <= anzahl; ++i) text(k, formatiert("SUBCASE %i\n  SUBTITLE = %s\n  LOAD = %i\n", i, lastfallname(i), i));
  if (anzahl) nastran_linien(k);
}

// SET 2 = 17, 18: whether these are nodes or elements is told by whoever asks for the set, or by the comment with its name.
template <class Nummer>
void sets_schreiben(Kartenausgabe& k, const Speicherpaar& sets, std::string_view schluessel, Nummer nummer, int& letzter) {
  constexpr std::size_t je_zeile = 5;  // a line ends at column 72
  for (int s = 1; s <= satz_anzahl(sets); ++s) {
    const std::span<const int> mitglieder = zaehlinhalt(setmitglieder(sets, s));
    if (mitglieder.empty()) continue;  // nobody reads "SET 2 ="
    kommentar(k, schluessel, setname(sets, s));
    text(k, formatiert("SET %i = %i", ++letzter, nummer(mitglieder[0])));
    for (std::size_t i = 1; i < mitglieder.size(); ++i)
      text(k, (i % je_zeile ? ", " : ",\n") + std::to_string(nummer(mitglieder[i])));
    text(k, "\n");
  }
}

void nastranset_schreiben(Kartenausgabe& k) {
  int letzter = 0;
  sets_schreiben(k, speicher[KNOTENSETS], "NSET", knotennummer_lesen, letzter);
  sets_schreiben(k, speicher[ELEMENTSETS], "ELSET", elementnummer_lesen, letzter);
  if (knotenset_anzahl() + elementset_anzahl() > 0) nastran_linien(k);
}

// ---- Mesh

void nastranknoten_schreiben(Kartenausgabe& k) {
  for (int i = 1; i <= knoten_anzahl(); ++i) {
    const float* xyz = knotenkoordinaten(i);
    karte(k, "GRID");
    feld(k, knotennummer_lesen(i));
    leere_felder(k, 1);
    felder(k, xyz[0], xyz[1], xyz[2]);
    text(k, "\n");
  }
}

std::vector<int> kartenknoten(int element) {
  const int* knoten = elementknoten_lesen(element);
  std::vector<int> folge(knoten + 1, knoten + 1 + knoten[0]);
  nastran_kanten_tauschen(elementtyp_lesen(element), folge.data());
  return folge;
}

void nastranelemente_schreiben(Kartenausgabe& k) {
  nastran_linien(k);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const Elementkarte* art = karte_des_elements(elementtyp_lesen(e));
    if (!art) continue;
    karte(k, art->name, ",\n");
    felder(k, elementnummer_lesen(e), elementproperty_lesen(e));
    for (int knoten : kartenknoten(e)) feld(k, knotennummer_lesen(knoten));
    if (elementtyp_lesen(e) == E_BALKEN) {
      const Vektor v = querschnittsrichtung(elementproperty_lesen(e));
      for (const double x : {v.x, v.y, v.z}) feld(k, static_cast<float>(x));
    }
    text(k, "\n");
  }
}

// ---- Rigid elements and equations

void rbe2_schreiben(Kartenausgabe& k, int mpc) {
  const int* paare = mpcknoten_lesen(mpc);
  karte(k, "RBE2");
  felder(k, mpcnummer_lesen(mpc), knotennummer_lesen(paare[1]), komponenten(mpcfreiheitsgrad_lesen(mpc)));
  for (int i = 3; i < paare[0]; i += 2) feld(k, knotennummer_lesen(paare[i]));
}

// The displacements of the nodes alone tell how the reference node moves and turns, whichever of its degrees follow.
void rbe3_schreiben(Kartenausgabe& k, int mpc) {
  constexpr std::string_view verschiebungen = "123";
  const int* paare = mpcknoten_lesen(mpc);
  karte(k, "RBE3");
  feld(k, mpcnummer_lesen(mpc));
  leere_felder(k, 1);
  felder(k, knotennummer_lesen(paare[1]), komponenten(mpcfreiheitsgrad_lesen(mpc)));
  for (int i = 3; i < paare[0]; i += 2)
    if (i2f(&paare[i + 1]) != 0 || ist_naht(mpc)) felder(k, i2f(&paare[i + 1]), verschiebungen, knotennummer_lesen(paare[i]));
}

// Two terms to a line, from its second field on.
void gleichung_schreiben(Kartenausgabe& k, const int* r) {
  karte(k, "MPC");
  feld(k, 1);
  int terme = 0;
  for (int i = 2; i + 2 <= r[0]; i += 3) {
    if (i2f(&r[i + 2]) == 0) continue;
    if (terme > 0 && terme % 2 == 0) karte(k, "\n,");
    felder(k, knotennummer_lesen(r[i]), r[i + 1], i2f(&r[i + 2]));
    ++terme;
  }
  text(k, "\n");
}

// u1 = 0.5 u2 + 0.5 u3, by node x 10 + component. What depends on others may stand on the left only: it is replaced.
struct Glied {
  double summe = 0, groesster = 0;  // of the shares that it was added up from
};
using Glieder = std::map<int, Glied>;
void einsetzen(const std::map<int, int>& abhaengige, int kopplung, double faktor, Glieder& glieder) {
  for (const Kopplungsterm& t : kopplungsterme(kopplungen_lesen(kopplung))) {
    const double anteil = faktor * t.anteil();
    if (const auto a = abhaengige.find(t.stelle); a != abhaengige.end()) {
      einsetzen(abhaengige, a->second, anteil, glieder);
    } else {
      Glied& g = glieder[t.stelle];
      g = {g.summe + anteil, std::max(g.groesster, std::abs(anteil))};
    }
  }
}

// Nodes that hang in their own mesh often do so between two others. An RBE3 on a line would have no rotation.
void mittel_als_gleichungen_schreiben(Kartenausgabe& k) {
  constexpr double gerundet = 1e-6;  // what is left where shares cancel out
  const Knotenelemente netz = knotenelemente_bestimmen();
  freiheitsgrade_markieren();
  for (int m = 1; m <= mpc_anzahl(); ++m)
    if (drueckt_zurueck(m)) rbe3_zu_kopplungen_umwandeln(0, m, netz);
  for (const auto& [mpc, freiheitsgrade] : wirksame_raender()) rbe3_zu_kopplungen_umwandeln(0, mpc, freiheitsgrade);
  marken_loeschen(speicher[KNOTEN]);
  std::map<int, int> abhaengige;
  for (int i = 1; i <= kopplungs_anzahl(); ++i) abhaengige[kopplungen_lesen(i)[2]] = i;
  for (const auto& [grad, kopplung] : abhaengige) {
    Glieder glieder;
    einsetzen(abhaengige, kopplung, 1, glieder);
    std::vector<int> gleichung = {0, R_GLEICHUNG, grad / 10, grad % 10, float2integer(1)};
    for (const auto& [anderer, glied] : glieder)
      if (std::abs(glied.summe) > gerundet * glied.groesster)
        gleichung.insert(gleichung.end(), {anderer / 10, anderer % 10, float2integer(static_cast<float>(-glied.summe))});
    gleichung[0] = static_cast<int>(gleichung.size()) - 1;
    gleichung_schreiben(k, gleichung.data());
  }
  alle_kopplungen_loeschen();
}

void nastranrbe_schreiben(Kartenausgabe& k) {
  nastran_linien(k);
  for (int m = 1; m <= mpc_anzahl(); ++m) {
    const int typ = mpctyp_lesen(m);
    if ((typ != MPC_RBE2 && typ != MPC_RBE3) || mpcknoten_lesen(m)[0] < 2 || ist_netzrand(m) || drueckt_zurueck(m)) continue;
    char name[recordpuffer], flaeche[recordpuffer];
    mpcnamen_lesen(m, name, flaeche);
    kommentar(k, typ == MPC_RBE2 ? "RBE2" : "RBE3", name);
    (typ == MPC_RBE2 ? rbe2_schreiben : rbe3_schreiben)(k, m);
    text(k, "\n");
  }
  mittel_als_gleichungen_schreiben(k);
  bedingungen(R_GLEICHUNG, [&](const int* r) { gleichung_schreiben(k, r); });
}

// ---- Properties and materials

void stabflaeche_schreiben(Kartenausgabe& k, int property) {
  const int* werte = propertywerte_lesen(property);
  feld(k, werte && werte[0] > 0 ? i2f(&werte[1]) : 1.f);
}

// The first moment resists bending in the plane of the section's direction: that is I22. I12 has the 19th place, in the third
// line. The second one has four points of the section: without them the stress of a bent beam would be 0 there.
void querschnitt_schreiben(Kartenausgabe& k, int property) {
  const Querschnitt q = querschnitt_lesen(property);
  for (const double wert : {q.A, q.I22, q.I11, q.J}) feld(k, static_cast<float>(wert));
  if (const float r = static_cast<float>(q.radius); r > 0) {
    leere_felder(k, 2);
    felder(k, r, 0.f, 0.f, r, -r, 0.f, 0.f, -r);
  }
  if (q.I12 == 0) return;
  karte(k, "\n,\n,,");
  feld(k, static_cast<float>(q.I12));
}

// Two layers to a line: material, thickness, angle and an empty output flag.
void lagen_schreiben(Kartenausgabe& k, int property) {
  leere_felder(k, 7);
  bool erste = false;
  for (const Laminatlage& l : lagen_lesen(property)) {
    if (erste = !erste; erste)
      karte(k, "\n");
    else
      leere_felder(k, 1);
    felder(k, l.material, l.dicke, l.winkel);
  }
}

// By Kartenwerte.
constexpr void (*werte_schreiben[])(Kartenausgabe&, int) = {stabflaeche_schreiben, querschnitt_schreiben, nullptr, nullptr,
                                                            stabflaeche_schreiben, lagen_schreiben,       nullptr};

const Propertykarte* karte_der_property(int p) {
  const int typ = propertytyp_lesen(p) == PROPERTY_ALLGEMEINE_SCHALE ? PROPERTY_SCHALE : propertytyp_lesen(p);
  const bool lagen = typ == PROPERTY_SCHALE && propertymaterial_lesen(p) < 0;
  const auto* karte = std::ranges::find_if(
      propertykarten, [=](const Propertykarte& art) { return art.typ == typ && (art.werte == LAGEN) == lagen; });
  return karte == std::end(propertykarten) ? nullptr : karte;
}

void nastranproperty_schreiben(Kartenausgabe& k) {
  nastran_linien(k);
  for (int p = 1; p <= property_anzahl(); ++p) {
    const Propertykarte* art = karte_der_property(p);
    if (!art || (art->typ == PROPERTY_BALKEN && !querschnitt_lesen(p).art)) continue;
    kommentar(k, art->name, propertyname(p));
    karte(k, art->name);
    const int material = propertymaterial_lesen(p);
    feld(k, p);
    if (art->werte != LAGEN) feld(k, material);
    if (werte_schreiben[art->werte]) werte_schreiben[art->werte](k, p);
    if (art->werte == SCHALENDICKE) {  // left out, it would be a membrane that no moment bends
      feld(k, material);
      leere_felder(k, 1);
      feld(k, material);  // and this one is for shear across the shell
    }
    text(k, "\n");
  }
}

// The first row of each table.
float materialwert(int material, int block, int platz) {
  const int* werte = materialwerte_lesen(material, block);
  return werte && werte[0] >= platz ? i2f(&werte[platz]) : 0;
}

void nastranmaterial_schreiben(Kartenausgabe& k) {
  nastran_linien(k);
  for (int m = 1; m <= material_anzahl(); ++m) {
    const Isotroper_ersatz elastizitaet = isotroper_ersatz(m);
    const float e = static_cast<float>(elastizitaet.e), nu = static_cast<float>(elastizitaet.nu);
    kommentar(k, "MAT1", materialname(m));
    karte(k, "MAT1");
    felder(k, m, e, 0.5f * e / (nu + 1), nu, materialwert(m, MATERIAL_DICHTE, 2), materialwert(m, MATERIAL_AUSDEHNUNG, 2));
    text(k, "\n");
  }
}

// ---- Supports and loads

void lager_schreiben(Kartenausgabe& k, const int* r, float anteil) {
  const std::string grade = komponenten(r[RW_STELLE]);
  if (grade.empty()) return;
  for (int knoten : zielknoten(r)) {
    karte(k, "SPC");
    felder(k, 1, knotennummer_lesen(knoten), grade, anteil * i2f(&r[RW_WERT]));
    text(k, "\n");
  }
}

void lastkarte(Kartenausgabe& k, std::string_view name, int satz) {
  karte(k, name);
  feld(k, satz);
  k.lastsaetze.insert(satz);
}

void punktlast_schreiben(Kartenausgabe& k, const int* r, const Lastsatz& satz) {
  float vektor[3] = {};
  if (r[RW_STELLE] < 1 || r[RW_STELLE] > 6) return;
  vektor[(r[RW_STELLE] - 1) % 3] = satz.anteil * i2f(&r[RW_WERT]);
  for (int knoten : zielknoten(r)) {
    lastkarte(k, r[RW_STELLE] <= 3 ? "FORCE" : "MOMENT", satz.nummer);
    felder(k, knotennummer_lesen(knoten), 0, 1.f, vektor[0], vektor[1], vektor[2]);
    text(k, "\n");
  }
}

void druck_schreiben(Kartenausgabe& k, const int* r, const Lastsatz& satz) {
  constexpr int erste_schalenkante = 11;
  if (r[RW_STELLE] >= erste_schalenkante) return auslassung(AUSGELASSENE_LAST, "Druck auf eine Kante");
  for (int element : zielelemente(r)) {
    int last[] = {5, R_FLAECHENLAST, element, r[RW_STELLE], r[RW_AMPLITUDE], r[RW_WERT], 0, 0};
    pload4_seite_zuweisen(0, last);
    const int ecke1 = last[6], ecke3 = last[7];  // a triangle of a wedge is named by the first one alone
    if (!ecke1) {
      auslassung(AUSGELASSENE_LAST, randbedingungsart(R_FLAECHENLAST).name);
      continue;
    }
    lastkarte(k, "PLOAD4", satz.nummer);
    felder(k, elementnummer_lesen(element), pload4_vorzeichen(element) * satz.anteil * i2f(&r[RW_WERT]));
    leere_felder(k, 3);
    feld(k, ecke1);
    if (ecke3) feld(k, ecke3);
    text(k, "\n");
  }
}

// A set that is selected has to be there, also that of a case in which only a support moves.
void leere_saetze_schreiben(Kartenausgabe& k) {
  for (int satz = 1; satz <= gewaehlte_saetze() && knoten_anzahl() > 0; ++satz) {
    if (k.lastsaetze.contains(satz)) continue;
    lastkarte(k, "FORCE", satz);
    felder(k, knotennummer_lesen(1), 0, 0.f, 1.f, 0.f, 0.f);
    text(k, "\n");
  }
}

void nastranrandbedingungen_schreiben(Kartenausgabe& k, const Lastsaetze& saetze) {
  const auto lasten = [&](int typ, void (*schreiben)(Kartenausgabe&, const int*, const Lastsatz&)) {
    bedingungen(typ, [&](const int* r) {
      for (const Lastsatz& satz : saetze[r[RW_AMPLITUDE]]) schreiben(k, r, satz);
    });
  };
  nastran_linien(k);
  const std::vector<float> anteile = lageranteile();
  bedingungen(R_VERSCHIEBUNG, [&](const int* r) { lager_schreiben(k, r, anteile[r[RW_AMPLITUDE]]); });
  lasten(R_PUNKTLAST, punktlast_schreiben);
  lasten(R_FLAECHENLAST, druck_schreiben);
  leere_saetze_schreiben(k);
  ungeschriebenes_melden({R_VERSCHIEBUNG, R_PUNKTLAST, R_FLAECHENLAST, R_GLEICHUNG});
}

}  // namespace

int nastrandaten_schreiben(const std::string& pfad) {
  debug("Beginn NASTRAN-Datei schreiben");
  Kartenausgabe k;
  if (!datei_oeffnen(k.datei, pfad)) return 0;
  nastranheader_schreiben(k);
  const Lastsaetze lastsaetze = lastsaetze_bestimmen();
  auswahl_schreiben(k);
  nastranloadcases_schreiben(k);
  nastranset_schreiben(k);
  text(k, "$\nBEGIN BULK\n$\n");
  nastranknoten_schreiben(k);
  nastranelemente_schreiben(k);
  nastranrbe_schreiben(k);
  nastranproperty_schreiben(k);
  nastranmaterial_schreiben(k);
  nastranrandbedingungen_schreiben(k, lastsaetze);
  text(k, "$\nENDDATA\n$\n");
  const bool geschrieben = datei_schliessen(k.datei);
  debug("Ende NASTRAN-Datei schreiben");
  return geschrieben;
}

}  // namespace korvex
