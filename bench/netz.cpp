// Dialogs that change the mesh, on a cube of hexahedra or a plate of quadrilaterals.
//
//   bench_netz [edge]     edge^3 elements; default 100
//
// Seconds, the best of three, and the ratio to a limit of the same run: reading all words of nodes and elements once, finding the
// display faces, writing the same mesh by hand, evaluating a formula as often, reading a block of results.
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <numeric>

#include "editing/elementumbau.h"
#include "editing/elementzerlegung.h"
#include "editing/lagerung.h"
#include "formats/bof_datei.h"
#include "formats/ergebnisverzeichnis.h"
#include "graphics/eintragsbilder.h"
#include "graphics/eintragszuwachs.h"
#include "mesh/oberflaechen.h"
#include "messung.h"
#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/geometrie.h"
#include "model/nummerierung.h"
#include "model/property.h"
#include "model/verweise.h"
#include "platform/fenster.h"
#include "results/infotexte.h"
#include "toolkit/eingabe.h"
#include "toolkit/formel.h"
#include "viewer/dialog.h"
#include "viewer/hauptfenster.h"

using namespace korvex;

namespace {

// What is written next needs fresh memory, so that tools and limits start alike.
void speicher_leeren() {
  datenfelder_loeschen();
  daten_initialisieren();
}

void modell_anlegen(int typ, int n) {
  const Wuerfel w{n};
  speicher_leeren();
  prepost_definieren();
  const int spalten = n * n;
  typ == E_HEXAEDER8 ? gitterknoten_anlegen(w.m, w.m, w.m) : gitterknoten_anlegen(spalten + 1, w.m, 1);
  for (int i = 1; i <= w.elemente(); ++i) {
    const int k = 1 + (i - 1) % spalten + (i - 1) / spalten * (spalten + 1);
    if (typ == E_HEXAEDER8)
      element_anlegen(typ, i, 0, w.ecken(i));
    else
      element_anlegen(typ, i, 0, std::array{k, k + 1, k + spalten + 2, k + spalten + 1});
  }
}

long long woerter_lesen() {
  long long summe = 0;
  for (const Speicherart art : {KNOTEN, ELEMENTE})
    for (const int wort : zaehlinhalt(speicher[art].feld.woerter)) summe += wort;
  return summe;
}

// A dialog with what is typed into it. Its tool runs when elements are picked, and OK appends what it has made.
struct Eingabe {
  Text feld, text;
};
void dialog_ausfuellen(int schluessel, std::initializer_list<Eingabe> eingaben) {
  dialog_oeffnen(schluessel);
  key_schreiben(schluessel);  // uses behind one menu item open in the one that was chosen last
  for (const Eingabe& e : eingaben) kwEntry_Text_setzen(e.feld, e.text);
}
void auswaehlen(int erstes, int letztes) {
  for (int e = erstes; e <= letztes; ++e) element_markieren(e, GEWAEHLT);
  offener_dialog()->auswerten(AUSWAHL);
}

// The mesh at hand, written once more into an empty model.
double abschreiben() {
  std::vector<float> orte;
  std::vector<int> elemente;
  for (int k = 1; k <= knoten_anzahl(); ++k) orte.insert(orte.end(), knotenkoordinaten(k), knotenkoordinaten(k) + 3);
  for (int e = 1; e <= element_anzahl(); ++e) {
    const std::span<const int> knoten = zaehlfeld(elementknoten_lesen(e));
    elemente.insert(elemente.end(), knoten.begin(), knoten.end());
  }
  return dauer(
      [&] {
        speicher_leeren();
        for (std::size_t i = 0; i < orte.size(); i += 3) knoten_schreiben(static_cast<int>(i / 3) + 1, &orte[i]);
        for (std::size_t i = 0; i < elemente.size(); i += static_cast<std::size_t>(elemente[i]) + 1)
          element_anlegen(E_HEXAEDER8, element_anzahl() + 1, 0, zaehlinhalt(&elemente[i]));
      },
      3);
}

void ausgeben(const char* was, double sekunden, double grenze, double hoechstens) {
  std::printf("%-44s %8.3f %8.3f %8.2f   (at most %.1f)\n", was, sekunden, grenze, sekunden / grenze, hoechstens);
}

void einzelnes_element() {
  volatile long long summe = 0;
  const double lesen = dauer([&] { summe = woerter_lesen(); }, 3), flaechen = dauer(oberflaechen_bestimmen, 3);
  dialog_ausfuellen(30420, {{"EY_ElementverschiebenVerschieben", "0 0 500"}});
  const double auswahl = dauer(
      [] {
        prepost_schliessen();
        auswaehlen(element_anzahl() / 2, element_anzahl() / 2);
      },
      3);
  ausgeben("pick one element to copy", auswahl, lesen, 4);
  const double ok = dauer([] { zuwachs_anfuegen(journalzuwachs()), oberflaechen_bestimmen(); }, 3);
  ausgeben("OK for one copy", ok, flaechen, 1.3);
  dialog_schliessen();
  const double halbierungswahl = dauer(
      [] {
        element_markieren(element_anzahl() / 2, GEWAEHLT);
        const std::vector<int> gewaehlt = elemente_uebernehmen();
        if (!elemente_in_gebrauch(gewaehlt)) journal_eintragen(32130, gewaehlt);
      },
      3);
  ausgeben("pick one element to halve", halbierungswahl, lesen, 4);
  const auto einzeln = [=](const char* was, const std::function<void(int)>& aendern) {
    ausgeben(was, dauer([&] { aendern(element_anzahl() / 2), oberflaechen_bestimmen(); }, 3), flaechen, 1.3);
  };
  einzeln("OK for one halved element", [](int e) {
    Zerlegung zerlegung = zerlegung_beginnen();
    element_zerlegen(zerlegung, e, 2, 1, ALLE_KANTEN);
    zerlegung_abschliessen(zerlegung);
  });
  einzeln("OK for one quadratic element", [](int e) {
    prepost_schliessen();
    journal_eintragen(ZU_QUADRATISCH, {&e, 1});
    element_typ_modifizieren_speichern(ZU_QUADRATISCH);
  });
}

// All elements picked: the first picture finds out which of them are seen, the next ones only draw.
void auswahlbild() {
  constexpr int loeschen = 34100;
  dialog_oeffnen(loeschen);
  std::vector<int> alle(static_cast<std::size_t>(element_anzahl()));
  std::iota(alle.begin(), alle.end(), 1);
  const auto zeichnen = [] {
    zeichenliste_leeren();
    viewer_info_zeichnen(0);
  };
  double erstes = 1e9;
  for (int versuch = 0; versuch < 3; ++versuch) {
    prepost_schliessen();
    journal_eintragen(loeschen, alle);
    erstes = std::min(erstes, dauer(zeichnen));
  }
  const double naechstes = dauer(zeichnen, 3), flaechen = dauer(oberflaechen_bestimmen, 3);
  ausgeben("first picture of a pick of all", erstes, flaechen, 2);
  ausgeben("the next ones", naechstes, flaechen, 0.2);
  dialog_schliessen();
}

// A tool on the whole model: from the pick to the new elements in the store.
void ganzes_modell(const char* was, int typ, int n, int schluessel, std::initializer_list<Eingabe> eingaben) {
  double sekunden = 1e9;
  for (int versuch = 0; versuch < 3; ++versuch) {
    modell_anlegen(typ, n);
    property_schreiben("KLOTZ", PROPERTY_SOLID, 0);
    dialog_ausfuellen(schluessel, eingaben);
    const int vorhandene = element_anzahl();
    sekunden = std::min(sekunden, dauer([&] { auswaehlen(1, vorhandene), zuwachs_anfuegen(journalzuwachs()); }));
    if (element_anzahl() != 2 * vorhandene) std::puts("no new elements");
    dialog_schliessen();
  }
  ausgeben(was, sekunden, abschreiben(), 3);
}

// One half of the cube halved, and the same without a look at what hangs on the other half.
void haelfte_halbieren(int n) {
  const auto messen = [n](const std::function<void(const Zerlegung&)>& abschliessen) {
    double sekunden = 1e9;
    for (int versuch = 0; versuch < 3; ++versuch) {
      modell_anlegen(E_HEXAEDER8, n);
      const int elemente = element_anzahl() / 2;
      sekunden = std::min(sekunden, dauer([&] {
                            Zerlegung zerlegung = zerlegung_beginnen();
                            for (int e = 1; e <= elemente; ++e) element_zerlegen(zerlegung, e, 2, 1, ALLE_KANTEN);
                            abschliessen(zerlegung);
                          }));
    }
    return sekunden;
  };
  const double ohne = messen([](const Zerlegung& zerlegung) {
    schurfeld_loeschen();
    schurzeiger_loeschen();
    markierte_elemente_und_mpc_loeschen();
    zwischenknoten_lagern(zerlegung.zwischen);
  });
  ausgeben("one half of all elements halved", messen(zerlegung_abschliessen), ohne, 1.2);
}

// All nodes get new coordinates by one formula, as its dialog does it.
void knotenformel(int n) {
  modell_anlegen(E_HEXAEDER8, n);
  dialog_ausfuellen(12000, {{"EY_KnotenmodifizierenXWert", "=$x+quad($z)"}});
  double auswahl = 1e9;
  for (int versuch = 0; versuch < 3; ++versuch) {
    for (int k = 1; k <= knoten_anzahl(); ++k) knoten_markieren(k, GEWAEHLT);
    auswahl = std::min(auswahl, dauer([] { offener_dialog()->auswerten(AUSWAHL); }));
    prepost_schliessen();
  }
  const double aufrufe = dauer(
      [] {
        for (int k = 1; k <= knoten_anzahl(); ++k) {
          const float* p = knotenkoordinaten(k);
          const Variable ort[] = {{"X", p[0]}, {"Y", p[1]}, {"Z", p[2]}};
          float wert;
          kwFunktion("$x+quad($z)", &wert, ort);
        }
      },
      3);
  ausgeben("a formula for all nodes", auswahl, aufrufe, 2);
  dialog_schliessen();
}

// A block with the stresses of every node or element.
void spannungen_schreiben(const std::string& pfad, int schluessel, int zeilen) {
  const int vorspann = schluessel == EB_ELEMENTSPANNUNG ? 2 : 1, woerter = vorspann + 6;
  bof_block_schreiben(pfad, {.schluessel = schluessel, .zeilen = zeilen, .woerter = woerter, .zeit = 1},
                      [&](long long erste, int anzahl, int* w) {
                        std::fill_n(w, static_cast<std::size_t>(anzahl) * static_cast<std::size_t>(woerter), 0);
                        for (int i = 0; i < anzahl; ++i) w[i * woerter] = static_cast<int>(erste) + i + 1;
                      });
}

// Asked for 1,000 that are spread over the whole block. Nodes of a model with shells and solids cost a look at every element.
void spannungszeilen() {
  property_schreiben("KLOTZ", PROPERTY_SOLID, 0);
  const std::string pfad = std::filesystem::temp_directory_path() / "bench_netz.bof";
  ergebnisdatei_initialisieren(1, pfad);
  spannungen_schreiben(pfad, EB_KNOTENSPANNUNG, knoten_anzahl());
  spannungen_schreiben(pfad, EB_ELEMENTSPANNUNG, element_anzahl());
  ergebnisdatei_schliessen(pfad);
  ergebniskopf_einlesen(pfad);
  Ergebnis_schreiben(1);
  for (const int block : {1, 2}) {
    ergebnis_markieren(block, 1);
    const int anzahl = block == 1 ? knoten_anzahl() : element_anzahl();
    std::vector<int> gefragt;
    for (int i = 1; i <= 1000; ++i) gefragt.push_back(static_cast<int>(static_cast<long long>(anzahl) * i / 1000));
    const double lesen = dauer(
        [&] {
          Bofleser leser;
          bof_block_oeffnen(leser, pfad, ergebnisanfang(block));
          while (bof_zeile_lesen(leser)) {
          }
        },
        3);
    std::vector<std::string> texte;
    const double zeilen = dauer([&] { texte = block == 1 ? knotenspannungstexte(gefragt) : elementspannungstexte(gefragt); }, 3);
    if (std::ranges::count(texte, "") > 0) std::puts("no stresses");
    ausgeben(block == 1 ? "stress lines of 1000 nodes" : "stress lines of 1000 elements", zeilen, lesen, 1.5);
  }
  std::filesystem::remove(pfad);
}

}  // namespace

int main(int argc, char** argv) {
  const int n = argc > 1 ? std::atoi(argv[1]) : 100;
  parameter_initialisieren();
  parameter_schreiben(P_PREPOST, 1);
  ausschnitt_definieren();
  std::printf("%i elements\n%-44s %8s %8s %8s\n", n * n * n, "", "s", "limit", "ratio");
  modell_anlegen(E_HEXAEDER8, n);
  fenster_ohne_anzeige();
  hauptfenster_erzeugen(1000, 800);
  einzelnes_element();
  spannungszeilen();
  auswahlbild();
  ganzes_modell("copy all elements", E_HEXAEDER8, n, 30420, {{"EY_ElementverschiebenVerschieben", "0 0 500"}});
  ganzes_modell("mirror all elements", E_HEXAEDER8, n, 30440, {{"EY_ElementverschiebenSpiegeln", "0 0 1 -5"}});
  ganzes_modell("one layer of solids on all shells", E_VIERECK4, n, 30460, {{"EY_ElementparallelHoehe", "1"}});
  ganzes_modell("copy all elements by formulas", E_HEXAEDER8, n, 30450,
                {{"EY_ElementverschiebenXKoordinate", "=$x+5"},
                 {"EY_ElementverschiebenYKoordinate", "=2*$y"},
                 {"EY_ElementverschiebenZKoordinate", "=$z-quad($x)"}});
  knotenformel(n);
  haelfte_halbieren(n);
}
