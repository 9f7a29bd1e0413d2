// What the tree deletes: a material, a property or a curve, or all of a kind that nothing uses.
#include <string>

#include "model/einstellungen.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/verweise.h"
#include "toolkit/baum.h"
#include "viewer/befehle.h"
#include "viewer/dialog.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

struct Loeschbares {
  Baumgruppe gruppe;
  Speicherart art;
  Text (*name)(int);
  void (*markierte_loeschen)();
  Text in_gebrauch;
};
constexpr Loeschbares loeschbares[] = {
    {BAUM_MATERIAL, MATERIALIEN, materialname, [] { markierte_materialien_loeschen(); },
     "das Material kann nicht geloescht werden, da eine Property es besitzt"},
    {BAUM_PROPERTY, PROPERTIES, propertyname, [] { markierte_properties_loeschen(); },
     "die Property kann nicht geloescht werden, da ein Element sie besitzt"},
    {BAUM_FUNKTION, RANDBEDINGUNGEN, amplitudenname, markierte_randbedingungen_loeschen,
     "die Funktion kann nicht geloescht werden, da sie in einer Randbedingung verwendet wird"},
};
enum { MATERIAL, PROPERTY, FUNKTION };

std::vector<int> saetze_im_baum(const Loeschbares& l) {
  std::vector<int> saetze;
  for (int i = 1; i <= satz_anzahl(speicher[l.art]); ++i)
    if (l.art != RANDBEDINGUNGEN || ist_funktion(i)) saetze.push_back(i);
  return saetze;
}

void loeschen(const Loeschbares& l, const std::vector<int>& saetze) {
  for (const int i : saetze) {
    baumeintrag_loeschen(l.gruppe, l.name(i));
    satz_markieren(speicher[l.art], i, GEWAEHLT);
  }
  l.markierte_loeschen();
  kwTreeview_Update("TV_Strukturbaum");
}

void freie_loeschen(int was) {
  const Loeschbares& l = loeschbares[was];
  const std::vector<bool> benannt = benannte_saetze(l.art);
  std::vector<int> freie = saetze_im_baum(l);
  std::erase_if(freie, [&](int i) { return benannt[static_cast<std::size_t>(i)]; });
  loeschen(l, freie);
}

void eines_loeschen(int was) {
  const Loeschbares& l = loeschbares[was];
  const std::vector<bool> benannt = benannte_saetze(l.art);
  for (const int i : saetze_im_baum(l)) {
    if (l.name(i) != menueobjekt()) continue;
    if (!benannt[static_cast<std::size_t>(i)]) return loeschen(l, {i});
    const bool daempfung = was == FUNKTION && parameter_lesen(P_MODALE_DAEMPFUNG) == i;
    ablehnen(physik_sprache(
        daempfung ? "die Funktion kann nicht geloescht werden, da sie zur Defintion der modalen Daempfung verwendet wird"
                  : l.in_gebrauch));
    return;
  }
}

constexpr Befehl tabelle[] = {
    {"MI_Material1FreieLoeschen", freie_loeschen, MATERIAL}, {"MI_Material2Loeschen", eines_loeschen, MATERIAL},
    {"MI_Property1FreieLoeschen", freie_loeschen, PROPERTY}, {"MI_Property2Loeschen", eines_loeschen, PROPERTY},
    {"MI_Funktion1FreieLoeschen", freie_loeschen, FUNKTION}, {"MI_Funktion2Loeschen", eines_loeschen, FUNKTION},
};

}  // namespace

extern const std::span<const Befehl> befehle_baum = tabelle;

}  // namespace korvex
