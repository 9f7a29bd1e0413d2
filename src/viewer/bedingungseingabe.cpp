#include "viewer/bedingungseingabe.h"

#include <algorithm>
#include <bit>

#include "graphics/eintragsbilder.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/geometrie.h"
#include "model/knoten.h"
#include "model/randbedingungseingabe.h"
#include "viewer/auswahltafel.h"
#include "viewer/dialog.h"
#include "viewer/eingabewert.h"
#include "viewer/funktionswahl.h"
#include "viewer/rueckfragen.h"

namespace korvex {

namespace {

// The values at one node, in the order of their first degree of freedom.
struct Gruppe {
  int maske;
  float wert;
};

bool werte_gruppieren(std::span<const Eingabewert> werte, const float* xyz, bool gemeinsam, std::vector<Gruppe>& gruppen) {
  gruppen.clear();
  for (std::size_t i = 0; i < werte.size(); ++i) {
    float wert;
    if (werte[i].leer) continue;
    if (!wert_an(werte[i], xyz, &wert)) return false;
    const auto gleiche = gemeinsam ? std::ranges::find(gruppen, wert, &Gruppe::wert) : gruppen.end();
    if (gleiche == gruppen.end())
      gruppen.push_back({1 << i, wert});
    else
      gleiche->maske |= 1 << i;
  }
  return true;
}

// With the entries of now. False: refused, and the old pick stays.
bool letzte_auswahl_wiederholen() {
  const int letzter = prepost_anzahl();
  const Vorschau& v = *vorschau_zu(letzter);
  const Eintrag e = eintrag_lesen(letzter);
  liste_besuchen(e, v, [&](int i) {
    if (v.liste == knoten_zeigen)
      knoten_markieren(e[i], GEWAEHLT);
    else  // a side is marked by its bit
      element_markieren(e[i], v.liste == seiten_zeigen ? 1 << (e[i + 1] - 1) : +GEWAEHLT);
  });
  offener_dialog()->auswerten(AUSWAHL);
  if (prepost_anzahl() == letzter) return false;
  vorletzter_preposteintrag_loeschen();
  return true;
}

}  // namespace

int knotengroessen_aufnehmen(const Knotengroessen& g, std::span<const int> knoten) {
  std::vector<Eingabewert> werte(g.eingaben.size());
  for (std::size_t i = 0; i < werte.size(); ++i)
    if (!wert_lesen(g.eingaben[i], werte[i])) return 0;
  if (std::ranges::all_of(werte, &Eingabewert::leer)) return ablehnen(g.leer);

  const bool maske = randbedingungsart(g.typ).stelle == STELLENMASKE;
  const int funktion = funktion_lesen(g.funktion);
  std::vector<int> eintrag;
  std::vector<Gruppe> gruppen;
  for (const int k : knoten) {
    if (!werte_gruppieren(werte, knotenkoordinaten(k), maske, gruppen))
      return ablehnen("ein analytischer Funktionsverlauf kann nicht ausgewertet werden");
    for (const Gruppe& gruppe : gruppen) {
      const int nummer = std::bit_width(static_cast<unsigned>(gruppe.maske));
      eintrag.insert(eintrag.end(), {k, maske ? gruppe.maske : nummer, funktion, float2integer(gruppe.wert)});
    }
  }
  journal_eintragen(g.schluessel, eintrag);
  return 0;
}

void bedingungen_anhaengen(std::vector<int>& bedingungen, int typ, std::span<const int> gruppen) {
  bedingungen.reserve(bedingungen.size() + gruppen.size() / 4 * 6);
  for (std::size_t i = 0; i < gruppen.size(); i += 4)
    bedingungen.insert(bedingungen.end(), {5, typ, gruppen[i], gruppen[i + 1], gruppen[i + 2], gruppen[i + 3]});
}

bool speichern_erlaubt(std::span<const Text> eingaben) {
  if (!prepost_anzahl())
    return ablehnen(knotenauswahltyp ? "es sind keine Knoten ausgewaehlt" : "es sind keine Elemente ausgewaehlt");
  if (std::ranges::none_of(eingaben, [](Text eingabe) { return beruehrt({eingabe}); })) return true;
  return bestaetigen("eine Eingabe wurde nach der letzten Auswahl geaendert. Soll sie auch fuer diese Auswahl gelten?") &&
         letzte_auswahl_wiederholen();
}

void symbole_zeigen(std::span<const int> neu) {
  const int gezeigt = Randbedingungen_lesen() & ZEIGE_SYMBOLE ? Randbedingungen_lesen() : ZEIGE_SYMBOLE;
  if (!neu.empty()) Randbedingungen_schreiben(gezeigt | randbedingungsart(neu[1]).anzeige);
}

int bedingungen_speichern(std::span<const int> neu) {
  symbole_zeigen(neu);
  prepost_schliessen();
  randbedingungen_anwenden(neu);
  return 1;
}

}  // namespace korvex
