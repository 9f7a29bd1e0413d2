// What the tree deletes: a material, a property or a curve, or all of a kind that nothing uses.
#include <string>

#include "model/einstellungen.h"
#include "model/element.h"
#include "model/material.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/verweise.h"
#include "toolkit/baum.h"
#include "viewer/befehle.h"
#include "viewer/dateien.h"
#include "viewer/dialog.h"
#include "viewer/strukturbaum.h"

namespace korvex {

namespace {

// What differs between the kinds that the tree can delete; the functions below work on any row.
struct Loeschbares {
  Baumgruppe gruppe;
  Speicherart art;
  Text (*name)(int);
  // Deletes all marked records of the kind at once; loeschen sets the marks.
  void (*markierte_loeschen)();
  Text in_gebrauch;
};
// The rows are indexed by the enum below and must keep its order.
constexpr Loeschbares loeschbares[] = {
    {BAUM_MATERIAL, MATERIALIEN, materialname, [] { markierte_materialien_loeschen(); },
     "das Material kann nicht geloescht werden, da eine Property es besitzt"},
    {BAUM_PROPERTY, PROPERTIES, propertyname, [] { markierte_properties_loeschen(); },
     "die Property kann nicht geloescht werden, da ein Element sie besitzt"},
    {BAUM_FUNKTION, RANDBEDINGUNGEN, amplitudenname, markierte_randbedingungen_loeschen,
     "die Funktion kann nicht geloescht werden, da sie in einer Randbedingung verwendet wird"},
};
enum { MATERIAL, PROPERTY, FUNKTION };

// Curves are stored among the boundary conditions, so records there have to be checked one by one.
bool steht_im_baum(const Loeschbares& l, int i) { return l.art != RANDBEDINGUNGEN || ist_funktion(i); }

// Also the periodic curves, which the tree does not show: nothing else in the window could remove them.
bool ist_loeschbar(const Loeschbares& l, int i) {
  return l.art != RANDBEDINGUNGEN ||
         (randbedingungstyp_lesen(i) == R_AMPLITUDE && randbedingungen_lesen(i)[2] < AMPLITUDE_LEBENSDAUER);
}

void loeschen(const Loeschbares& l, const std::vector<int>& saetze) {
  for (const int i : saetze) {
    // The tree finds its entry by name, and the name can be read only while the record exists.
    if (steht_im_baum(l, i)) baumeintrag_loeschen(l.gruppe, l.name(i));
    // Records are marked first and deleted together afterwards, so the numbers in saetze hold
    // throughout the loop.
    satz_markieren(speicher[l.art], i, GEWAEHLT);
  }
  // Without a record nothing changes, and the model isn't noted as changed.
  if (!saetze.empty()) aenderung_merken();
  l.markierte_loeschen();
  kwTreeview_Update("TV_Strukturbaum");
}

void freie_loeschen(int was) {
  const Loeschbares& l = loeschbares[was];
  // Indexed by record number, which starts at 1.
  const std::vector<bool> benannt = benannte_saetze(l.art);
  std::vector<int> freie;
  for (int i = 1; i <= satz_anzahl(speicher[l.art]); ++i)
    if (ist_loeschbar(l, i) && !benannt[i]) freie.push_back(i);
  loeschen(l, freie);
}

// Why a record stays that something names.
Text hindernis(int was, int i) {
  // The special reasons are checked before the general text, which would name the wrong user of
  // the record.
  if (was == FUNKTION && parameter_lesen(P_MODALE_DAEMPFUNG) == i)
    return "die Funktion kann nicht geloescht werden, da sie zur Defintion der modalen Daempfung verwendet wird";
  // No element has this property, so whatever names it must be another definition.
  if (was == PROPERTY && !ersten_suchen(element_anzahl(), [i](int e) { return elementproperty_lesen(e) == i; }))
    return "die Property kann nicht geloescht werden, da eine andere Definition sie verwendet";
  return loeschbares[was].in_gebrauch;
}

void eines_loeschen(int was) {
  const Loeschbares& l = loeschbares[was];
  const std::vector<bool> benannt = benannte_saetze(l.art);
  // The menu knows only the name, so the first record with it that the tree shows is taken.
  const int i =
      ersten_suchen(satz_anzahl(speicher[l.art]), [&](int i) { return steht_im_baum(l, i) && l.name(i) == menueobjekt(); });
  if (!i) return;
  if (!benannt[i]) return loeschen(l, {i});
  ablehnen(physik_sprache(hindernis(was, i)));
}

constexpr Befehl tabelle[] = {
    {"MI_Material1FreieLoeschen", freie_loeschen, MATERIAL}, {"MI_Material2Loeschen", eines_loeschen, MATERIAL},
    {"MI_Property1FreieLoeschen", freie_loeschen, PROPERTY}, {"MI_Property2Loeschen", eines_loeschen, PROPERTY},
    {"MI_Funktion1FreieLoeschen", freie_loeschen, FUNKTION}, {"MI_Funktion2Loeschen", eines_loeschen, FUNKTION},
};

}  // namespace

// A const object is local to its file by default; extern makes it visible to the list in
// bausteine.cpp.
extern const std::span<const Befehl> befehle_baum = tabelle;

}  // namespace korvex
