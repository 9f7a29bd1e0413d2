// A random model and its shadow. The shadow knows no indices: each of its records names others by keys that never change.
// After any deletion or renumbering the store must say the same as the shadow, word by word.
#include "model/verweise.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "model/anforderung.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/koordinatensystem.h"
#include "model/material.h"
#include "model/modellpruefung.h"
#include "model/mpc.h"
#include "model/nummerierung.h"
#include "model/property.h"
#include "model/randbedingung.h"
#include "model/sets.h"

using namespace korvex;

namespace {

// What becomes of a reference whose target is deleted.
enum Bindung { HAELT, WIRD_0, PAAR_GEHT, SATZ_GEHT };

// The word stands for faktor * index + wert, worked out by aufgeloest. Factor 10 packs a digit
// behind the index, so index 12 with digit 3 reads 123; factor -1 writes a set as a negative
// number. A plain word has schluessel 0 and is just its wert.
struct Wort {
  int wert = 0;  // what stands there besides the reference
  Speicherart ziel = speicherarten;
  int schluessel = 0;  // 0 = no reference
  int faktor = 1;
  Bindung bindung = HAELT;

  // Not explicit, which lets a braced list mix plain numbers with references.
  Wort(int wert) : wert(wert) {}
  Wort(int ziffer, Speicherart ziel, int schluessel, int faktor, Bindung bindung)
      : wert(ziffer), ziel(ziel), schluessel(schluessel), faktor(faktor), bindung(bindung) {}
};
using Woerter = std::vector<Wort>;

struct Satz {
  int schluessel;
  // woerter[k] is word k + 1 of the stored record; word 0 has no counterpart here.
  Woerter woerter;  // from word 1 of the record on
};

// Each operation changes the store through the model's functions and the shadow by plain
// appending, erasing and looking up by key. After a change to saetze, stellen_bestimmen must run
// for that kind, because aufgeloest reads the indices from stellen; nutzungen_zaehlen must run
// when the naming of nodes has changed.
class Schattenmodell {
 public:
  explicit Schattenmodell(unsigned saat) : zufall(saat) {
    parameter_initialisieren();
    daten_initialisieren();
  }

  void schritt() {
    // Of 100 steps about 80 create, 10 delete, 2 replace a record, 2 renumber nodes, 2 swap set
    // members and 4 change a setting. One deletion can take many records, so creating has to
    // outweigh it to keep the model filled.
    const int wurf = zahl(0, 99);
    if (wurf < 80)
      anlegen(static_cast<Speicherart>(zahl(0, speicherarten - 1)));
    else if (wurf < 90)
      loeschen(loeschbar[zahl(0, std::size(loeschbar) - 1)]);
    else if (wurf < 92)
      abloesen(abloesbar[zahl(0, std::size(abloesbar) - 1)]);
    else if (wurf < 94)
      knoten_umordnen();
    else if (wurf < 96)
      setmitglieder_tauschen();
    else
      einstellung_setzen();
  }

  // The first difference between the store and its shadow.
  std::string unterschied() const {
    for (int art = 0; art < speicherarten; ++art) {
      if (satz_anzahl(speicher[art]) != std::ssize(saetze[art])) return "Anzahl in Speicher " + std::to_string(art);
      for (int i = 1; i <= std::ssize(saetze[art]); ++i) {
        const Woerter& soll = saetze[art][i - 1].woerter;
        const std::span<int> ist = satzwoerter(speicher[art], i);
        const std::string satz = "Speicher " + std::to_string(art) + " Satz " + std::to_string(i);
        if (std::ssize(ist) != std::ssize(soll) + 1) return satz + ": Laenge";
        // Word 5 of a node counts the element and MPC words that name it. The shadow derives it
        // from nutzungen, as it changes with records of other kinds.
        for (int k = 1; k < std::ssize(ist); ++k)
          if (ist[k] != (art == KNOTEN && k == 5 ? nutzung(saetze[art][i - 1].schluessel) : aufgeloest(soll[k - 1])))
            return satz + " Typ " + std::to_string(ist[std::min<std::size_t>(2, ist.size() - 1)]) + ": Wort " + std::to_string(k);
      }
    }
    for (const auto& [slot, wort] : einstellungen)
      if (parameter_lesen(slot) != aufgeloest(wort)) return "Parameter " + std::to_string(slot);
    // Equal words are not enough: the model's own check must find nothing either. An empty string
    // means no difference.
    return modellfehler_bestimmen();
  }

 private:
  static constexpr Speicherart loeschbar[] = {KNOTEN,     ELEMENTE,        KNOTENSETS,   ELEMENTSETS,
                                              PROPERTIES, RANDBEDINGUNGEN, BERECHNUNGEN, MATERIALIEN};
  static constexpr Speicherart abloesbar[] = {MATERIALIEN, PROPERTIES, RANDBEDINGUNGEN};
  // A kind at 40 records takes no more until some are deleted. Coordinate systems are not deleted
  // here, so they stay at 40 once there.
  static constexpr int satzgrenze = 40;

  std::mt19937 zufall;
  std::vector<Satz> saetze[speicherarten];
  std::vector<int> stellen[speicherarten];  // by key: the index, 0 = deleted
  std::vector<int> nutzungen;               // by key of a node
  std::vector<std::pair<int, Wort>> einstellungen = {
      {P_INERTIARELIEF, 0}, {P_MODALE_DAEMPFUNG, 0}, {P_ROTATION, 0}, {P_WANDDRUCKKRAFT, 0}};
  // One counter serves all kinds, so a key alone identifies a record and vergessen can do with one
  // list of deleted keys.
  int letzter_schluessel = 0;

  int zahl(int von, int bis) { return std::uniform_int_distribution(von, bis)(zufall); }
  int nutzung(int knoten) const { return knoten < std::ssize(nutzungen) ? nutzungen[knoten] : 0; }

  int aufgeloest(const Wort& w) const { return w.schluessel ? w.faktor * stellen[w.ziel][w.schluessel] + w.wert : w.wert; }

  // A reference to any record of a kind, or the bare digit when there is none.
  Wort zu(Speicherart ziel, int faktor = 1, int ziffer = 0, Bindung bindung = HAELT) {
    if (saetze[ziel].empty()) return ziffer;
    return {ziffer, ziel, saetze[ziel][zahl(0, std::ssize(saetze[ziel]) - 1)].schluessel, faktor, bindung};
  }
  Wort zu_oder_set(Speicherart ziel, Speicherart set) { return zahl(0, 1) ? zu(ziel) : zu(set, -1); }

  Wort zu_typ(Speicherart art, int typ) {
    // woerter[0] is the count, so the type is in woerter[1]. The first record of the type is
    // taken; without one the word is a plain 0.
    for (const Satz& satz : saetze[art])
      if (satz.woerter[1].wert == typ) return {0, art, satz.schluessel, 1, WIRD_0};
    return 0;
  }

  void stellen_bestimmen(Speicherart art) {
    stellen[art].assign(letzter_schluessel + 1, 0);
    for (int i = 0; i < std::ssize(saetze[art]); ++i) stellen[art][saetze[art][i].schluessel] = i + 1;
  }

  void nutzungen_zaehlen() {
    nutzungen.assign(letzter_schluessel + 1, 0);
    // A node counts once per word that names it, not once per record: an element with corners 5,
    // 5, 6, 7 gives node 5 two uses. The calls of element_am_knoten made when creating count the
    // same way.
    for (const Speicherart art : {ELEMENTE, MPCS})
      for (const Satz& satz : saetze[art])
        for (const Wort& w : satz.woerter)
          if (w.ziel == KNOTEN) ++nutzungen[w.schluessel];
  }

  // Takes over the record just appended; `verweise` are its words from `ab` on.
  void merken(Speicherart art, int ab, const Woerter& verweise) {
    // Plain words are copied from the store as written, then the references replace their numbers.
    // Word ab lies at woerter[ab - 1], so the nodes of an element, from word 7 on, go to
    // woerter[6] and after.
    const std::span<int> ist = satzwoerter(speicher[art], satz_anzahl(speicher[art]));
    Satz satz{letzter_schluessel, Woerter(ist.begin() + 1, ist.end())};
    std::copy(verweise.begin(), verweise.end(), satz.woerter.begin() + ab - 1);
    saetze[art].push_back(std::move(satz));
    stellen_bestimmen(art);
    nutzungen_zaehlen();
  }

  std::vector<int> aufgeloest(const Woerter& woerter) const {
    std::vector<int> ergebnis;
    for (const Wort& w : woerter) ergebnis.push_back(aufgeloest(w));
    return ergebnis;
  }

  void anlegen(Speicherart art) {
    // The other kinds need nodes and elements to refer to. Below 8 nodes or 4 elements the request
    // turns into one of these two, also after a large deletion.
    if (saetze[KNOTEN].size() < 8 || saetze[ELEMENTE].size() < 4) art = zahl(0, 1) ? KNOTEN : ELEMENTE;
    if (std::ssize(saetze[art]) >= satzgrenze || (art != KNOTEN && saetze[KNOTEN].empty())) return;
    ++letzter_schluessel;
    const std::string name = "N" + std::to_string(letzter_schluessel);
    switch (art) {
      case KOORDINATENSYSTEME: {
        const int werte[10] = {9, 1, 2, 3};
        koordinatensystem_schreiben(name, werte);
        return merken(art, 1, {});
      }
      case MATERIALIEN: {
        const int werte[] = {2, 1, 2};
        material_schreiben(name);
        for (int block = zahl(1, 7); block <= 7; ++block) materialwerte_schreiben(block, werte);
        return merken(art, 1, {});
      }
      case PROPERTIES: return property_anlegen(name);
      case KNOTEN: {
        const float xyz[] = {1, 2, 3};
        knoten_schreiben(letzter_schluessel, xyz);
        return merken(art, 1, {});
      }
      case KNOTENSETS:
      case ELEMENTSETS: {
        set_schreiben(speicher[art], name);
        const Woerter mitglieder = ziehen(art == KNOTENSETS ? KNOTEN : ELEMENTE);
        for (const Wort& w : mitglieder) setmitglied_schreiben(speicher[art], aufgeloest(w));
        // Word 1 of a set gives the place of its member count, and the members follow the count:
        // with 6 in word 1 they begin at word 7.
        return merken(art, satz_lesen(speicher[art], satz_anzahl(speicher[art]))[1] + 1, mitglieder);
      }
      case ELEMENTE: {
        const Woerter satz = {104, letzter_schluessel, zu(PROPERTIES), 4, zu(KNOTEN), zu(KNOTEN), zu(KNOTEN), zu(KNOTEN)};
        const int e = element_schreiben(aufgeloest(satz).data());
        // Counting the uses is a step of its own after element_schreiben. Without it word 5 of the
        // nodes would fall behind nutzungen.
        for (int k = 1; k <= 4; ++k) element_am_knoten(elementknoten_lesen(e)[k]);
        merken(art, 7, {satz.begin() + 4, satz.end()});
        saetze[art].back().woerter[2] = satz[2];
        return;
      }
      case MPCS: return mpc_anlegen(name);
      case KOPPLUNGEN: {
        Woerter satz = {7, 105, zu(KNOTEN, 10, 1), 5, zu(KNOTEN, 10, 2), 6, zu(KNOTEN, 10, 3), 7};
        // The smaller of the two node words stands first, and the word behind it moves along: 122,
        // 6, 73, 7 becomes 73, 7, 122, 6. Renumbering the nodes has to keep to the same order.
        if (aufgeloest(satz[4]) > aufgeloest(satz[6])) std::swap(satz[4], satz[6]), std::swap(satz[5], satz[7]);
        return zaehlsatz_anlegen(art, satz);
      }
      case RANDBEDINGUNGEN: return zaehlsatz_anlegen(art, mit_anzahl(bedingung()));
      case BERECHNUNGEN: return zaehlsatz_anlegen(art, mit_anzahl(berechnung()));
      case TEXTURES: return zaehlsatz_anlegen(art, mit_anzahl(textur()));
      default: return zaehlsatz_anlegen(art, {2, 1, 2});
    }
  }

  void zaehlsatz_anlegen(Speicherart art, const Woerter& satz) {
    if (art == GEOMETRIEN) return;
    zaehlsatz_schreiben(speicher[art], aufgeloest(satz).data());
    merken(art, 1, satz);
  }

  static Woerter mit_anzahl(Woerter satz) {
    satz.insert(satz.begin(), static_cast<int>(satz.size()));
    return satz;
  }

  Woerter ziehen(Speicherart ziel) {
    Woerter verweise;
    for (int n = saetze[ziel].empty() ? 0 : zahl(0, 5); n > 0; --n) verweise.push_back(zu(ziel));
    return verweise;
  }

  void property_anlegen(const std::string& name) {
    const bool schichten = zahl(0, 1) && !saetze[MATERIALIEN].empty();
    // -1 in place of the material says that the layers carry their own: 8 words are two layers of
    // four, with the material in the third word of each. Without layers the 4 values are plain.
    const Wort material = schichten ? Wort(-1) : zu(MATERIALIEN);
    const Woerter werte = schichten ? Woerter{8, 1, 2, zu(MATERIALIEN), 3, 1, 2, zu(MATERIALIEN), 3} : Woerter{4, 1, 2, 3, 4};
    const int p = property_schreiben(name, PROPERTY_SCHALE, aufgeloest(material));
    propertywerte_schreiben(aufgeloest(werte).data());
    const Wort system = zu(KOORDINATENSYSTEME);
    propertykoordinatensystem_schreiben(p, aufgeloest(system));
    // Word 5 of the property says where its values begin. Material and system sit in words 3 and 7
    // of the head and are entered separately.
    merken(PROPERTIES, propertysatz(p)[5], werte);
    saetze[PROPERTIES].back().woerter[2] = material;
    saetze[PROPERTIES].back().woerter[6] = system;
  }

  void mpc_anlegen(const std::string& name) {
    const int typ = zahl(0, 1) ? MPC_RBE3 : MPC_ROTATION;
    // The same word names a coordinate system for MPC_RBE3 and is a plain 3 for MPC_ROTATION,
    // which must not be taken for a reference.
    const Wort system = typ == MPC_RBE3 ? zu(KOORDINATENSYSTEME) : Wort(3);
    const Woerter satz = {typ, 63, system, letzter_schluessel, 4, zu(KNOTEN), 1, zu(KNOTEN), 2};
    const int m = mpc_schreiben(aufgeloest(satz).data());
    mpcnamen_schreiben(name, "F");
    for (const int k : {1, 3}) element_am_knoten(mpcknoten_lesen(m)[k]);
    merken(MPCS, 9, {satz.begin() + 5, satz.end()});
    saetze[MPCS].back().woerter[2] = system;
  }

  // Words from the type on; the plain ones could be mistaken for indices.
  Woerter bedingung() {
    const Wort amplitude = zu_typ(RANDBEDINGUNGEN, R_AMPLITUDE);
    const auto kontakt = [&](int typ) {
      // A head, two pairs of four words, then two words for sides. The pairs carry seiten and
      // seiten + 1, plain numbers that must survive while the nodes and elements around them are
      // renumbered. The second pair has a plain 0 where the first names an element and a digit.
      const int seiten = KONTAKT_PAARE + 2 * KONTAKT_PAARWORTE;
      return Woerter{typ,
                     zu(KNOTENSETS),
                     zu(KNOTENSETS),
                     1,
                     seiten,
                     zu(KNOTEN),
                     0,
                     seiten,
                     zu(ELEMENTE, 10, 2),
                     zu(KNOTEN),
                     0,
                     seiten + 1,
                     0,
                     zu(ELEMENTE, 10, 3),
                     zu(ELEMENTE, 10, 1)};
    };
    const auto paare = [&](int typ, Speicherart ziel) {
      Woerter satz = {typ};
      for (int n = zahl(0, 5); n > 0; --n) satz.insert(satz.end(), {zu(ziel, 1, 0, PAAR_GEHT), 7});
      return satz;
    };
    const Wort am_knoten = zu_oder_set(KNOTEN, KNOTENSETS), am_element = zu_oder_set(ELEMENTE, ELEMENTSETS);
    switch (zahl(0, 27)) {
      case 0: return {R_VERSCHIEBUNG, am_knoten, 7, amplitude, 2};
      case 1: return {R_ZYLINDERLAGERUNG, am_knoten, 3, amplitude, 1, 2, 3};
      case 2: return {R_PUNKTLAST, am_knoten, 3, amplitude, 2};
      case 3: return {R_FLAECHENLAST, am_element, 3, amplitude, 2};
      case 4: return {R_SCHWERKRAFT, am_element, 1, amplitude, 1, 2, 3};
      case 5: return {R_FSI_KNOTEN, zu(KNOTEN), 1, 2, 3, zu(KNOTEN), 1, zu(KNOTEN), 2};
      case 6: return {R_FSI_DRUCKKRAFT, zu(KNOTEN), 1, 2, 3, zu(KNOTEN), 1, zu(KNOTEN), 2, zu(KNOTEN), 3};
      case 7: return {R_FLUID, am_knoten, 7, amplitude, 2};
      case 8: return {R_GLEITFLAECHE_TRANSLATION, am_knoten, 3, zu(ELEMENTSETS), 1, 2, 0};
      case 9: return {R_GLEITFLAECHE_ROTATION, am_knoten, 3, zu(ELEMENTSETS), 1, 2, 0};
      case 10: return {R_WAND, am_element, 1, 3, 2};
      case 11: return {R_PROPERTYSYSTEM, zu(KOORDINATENSYSTEME), 1, zu(PROPERTIES), amplitude};
      case 12: return {R_FSI_KNOTENSET, zu(KNOTENSETS, -1)};
      case 13: return {R_TEMPERATUR, am_knoten, 1, amplitude, 20};
      case 14: return kontakt(R_KONTAKT);
      case 15: return kontakt(R_KONTAKT_KLEINES_GLEITEN);
      case 16: return kontakt(R_KONTAKT_GESCHLOSSEN);
      case 17: return kontakt(R_KONTAKT_FEST);
      case 18: return {R_KONTAKT, zu(KNOTENSETS), zu(KNOTENSETS), 1, 0, 1, 'K'};  // as the interface keeps it: with a name
      case 19: return {R_TOPOLOGIEOPTIMIERUNG, 10, 1, zu(PROPERTIES), 1, 2, 3, zu(ELEMENTSETS)};
      case 20: return {R_RADIUSOPTIMIERUNG, 10, zu(PROPERTIES)};
      case 21: return {R_AMPLITUDE, 1, 4, 1, 2, 3, 4, 1, 'A'};
      case 22: return {R_LEBENSDAUERERGEBNIS, zu(RANDBEDINGUNGEN, 10, 1, WIRD_0)};
      case 23: return {R_GLEICHUNG, zu(KNOTEN), 1, 2, zu(KNOTEN), 3, 4, zu(KNOTEN), 2, 2};
      case 24: return {R_INERTIARELIEF, 7, -1, -1, -1, -1, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11};
      case 25: return paare(R_KNOTENATTRIBUT + zahl(1, 100), KNOTEN);
      case 26: return paare(R_ELEMENTATTRIBUT + zahl(1, 100), ELEMENTE);
      default: return {R_AMPLITUDE, 1, 2, 1, 2, 1, 'B'};
    }
  }

  Woerter berechnung() {
    // An output request goes when its set is deleted. The -1 of B_ELEMENTMATRIZEN is plain, so
    // that record stays, and the node in B_KNOTENBEOBACHTUNG is held against deletion instead.
    switch (zahl(0, 7)) {
      case 0: return {B_KNOTENDATEI, zu(KNOTENSETS, 1, 0, SATZ_GEHT), 0, 1, 2};
      case 1: return {B_KNOTENPROTOKOLL, zu(KNOTENSETS, 1, 0, SATZ_GEHT), 0, 1, 2};
      case 2: return {B_ELEMENTDATEI, zu(ELEMENTSETS, 1, 0, SATZ_GEHT), 1, 1, 2};
      case 3: return {B_ELEMENTPROTOKOLL, zu(ELEMENTSETS, 1, 0, SATZ_GEHT), 1, 1, 2};
      case 4: return {B_KNOTENBEOBACHTUNG, zu(KNOTEN), 3};
      case 5: return {B_DRUCKKRAFT, 1};
      case 6: return {B_RESTART, 3, 0};
      default: return {B_ELEMENTMATRIZEN, 2, 1, zahl(0, 1) ? zu(ELEMENTSETS, 1, 0, SATZ_GEHT) : Wort(-1)};
    }
  }

  Woerter textur() {
    const auto am_ziel = [&] { return zahl(0, 1) ? zu(ELEMENTE, 1, 0, SATZ_GEHT) : zu(ELEMENTSETS, -1, 0, SATZ_GEHT); };
    if (zahl(0, 1) || saetze[PROPERTIES].empty()) return {TEXTURE_AUSSCHNITT, am_ziel(), 1, 2, 3, 4};
    return {TEXTURE_BILD, 13, 1, 1, 'N', 2, 2, 'F', 3, 3, 2, zu(PROPERTIES), 0, 0};
  }

  void einstellung_setzen() {
    auto& [slot, wort] = einstellungen[zahl(0, 3)];
    if (slot == P_WANDDRUCKKRAFT)
      wort = zu_typ(BERECHNUNGEN, B_DRUCKKRAFT);
    else if (slot == P_ROTATION)
      wort = zu(RANDBEDINGUNGEN, 10, zahl(1, 3), WIRD_0);
    else
      wort = zu(RANDBEDINGUNGEN, 1, 0, WIRD_0);
    parameter_schreiben(slot, aufgeloest(wort));
  }

  void loeschen(Speicherart art) {
    // A record is held if a HAELT word names it. The marks below are set without regard to this,
    // so the deletion functions have to find the held records themselves and spare them.
    std::vector<bool> gehalten(letzter_schluessel + 1);
    for (const auto& liste : saetze)
      for (const Satz& satz : liste)
        for (const Wort& w : satz.woerter)
          if (w.ziel == art && w.bindung == HAELT) gehalten[w.schluessel] = true;

    std::vector<bool> geloescht(letzter_schluessel + 1);
    const auto waehlen = [&](Speicherart welche) {
      marken_loeschen(speicher[welche]);
      for (int i = 1; i <= std::ssize(saetze[welche]); ++i) {
        const int marke = zahl(0, 3) == 0 ? zahl(0, 3) == 0 ? 1 | 8 : 1 : 0;  // only exactly 1 means deletion
        satz_markieren(speicher[welche], i, marke);
        const int schluessel = saetze[welche][i - 1].schluessel;
        if (marke == 1 && !(welche == art && gehalten[schluessel])) geloescht[schluessel] = true;
      }
    };
    waehlen(art);
    // markierte_elemente_und_mpc_loeschen works on both kinds, so the MPCs need fresh marks too.
    // No word refers to an MPC, so none of them is held.
    if (art == ELEMENTE) waehlen(MPCS);
    switch (art) {
      case KNOTEN: markierte_knoten_loeschen(); break;
      case ELEMENTE: markierte_elemente_und_mpc_loeschen(); break;
      case KNOTENSETS: markierte_knotenset_loeschen(0); break;
      case ELEMENTSETS: markierte_elementset_loeschen(0); break;
      case PROPERTIES: markierte_properties_loeschen(0); break;
      case MATERIALIEN: markierte_materialien_loeschen(0); break;
      case BERECHNUNGEN: markierte_berechnungen_loeschen(); break;
      default: markierte_randbedingungen_loeschen();
    }
    vergessen(geloescht);
  }

  // In each kind the records go first, then the words of the survivors are mended, then the
  // indices follow. Words know their targets by key, so it does not matter which kind comes first.
  void vergessen(const std::vector<bool>& geloescht) {
    const auto weg = [&](const Wort& w) { return w.schluessel && geloescht[w.schluessel]; };
    for (int art = 0; art < speicherarten; ++art) {
      std::erase_if(saetze[art], [&](const Satz& satz) {
        return geloescht[satz.schluessel] ||
               std::ranges::any_of(satz.woerter, [&](const Wort& w) { return weg(w) && w.bindung == SATZ_GEHT; });
      });
      for (Satz& satz : saetze[art])
        for (std::size_t k = 0; k < satz.woerter.size();) {
          if (!weg(satz.woerter[k])) {
            ++k;
          } else if (satz.woerter[k].bindung == PAAR_GEHT) {
            // k stays where it is, since the next pair has moved up to it. The count shrinks with
            // the pair, from 7 to 5 for a record that had three.
            satz.woerter.erase(satz.woerter.begin() + k, satz.woerter.begin() + k + 2);
            satz.woerter[0].wert -= 2;
          } else {
            // The plain part is left: 0 for an amplitude, but the digit for a packed word, so 41
            // becomes 1. HAELT words do not get here, because loeschen spares their targets.
            satz.woerter[k] = satz.woerter[k].wert;
          }
        }
      stellen_bestimmen(static_cast<Speicherart>(art));
    }
    for (auto& [slot, wort] : einstellungen)
      if (weg(wort)) wort = wort.wert;
    nutzungen_zaehlen();
  }

  // Renumbers as the solver does, with degrees of freedom in place of the element counters.
  void knoten_umordnen() {
    const int n = knoten_anzahl();
    if (n == 0) return;
    // 0 to 6 degrees of freedom, tied to the key, so that they travel with the node when its
    // number changes.
    const auto freiheitsgrade = [&](int knoten) { return saetze[KNOTEN][knoten - 1].schluessel % 7; };
    // The first degrees of freedom must run on without gaps: nodes with 3, 0 and 6 of them start
    // at 1, 4 and 4, and the end is 10.
    const auto nummeriert = [&] {
      int erster = 1;
      for (int i = 1; i <= n; ++i) {
        if (ersterknotenfreiheitsgrad(i) != erster) return false;
        erster += freiheitsgrade(i);
      }
      return ersterknotenfreiheitsgrad(n + 1) == erster;
    };
    int erster = 1;
    wortsinn_freigeben();
    for (int i = 1; i <= n; ++i) *knotenfreiheitsgrad(i) = std::exchange(erster, erster + freiheitsgrade(i));
    // The extra node n + 1 holds the end of the numbering. Without it the number of degrees of
    // freedom of the last node would be lost.
    zusatzknoten_schreiben(-1, erster);

    std::vector<int> neu(n);
    std::iota(neu.begin(), neu.end(), 1);
    std::ranges::shuffle(neu, zufall);
    std::vector<Satz> umgeordnet(n);
    marken_loeschen(speicher[KNOTEN]);
    for (int i = 1; i <= n; ++i) {
      // The mark of a node carries its new number. neu is a permutation, so no number is given
      // twice and the shadow can move its records to the same places.
      knoten_markieren(i, neu[i - 1]);
      umgeordnet[neu[i - 1] - 1] = std::move(saetze[KNOTEN][i - 1]);
    }
    knotennummern_zuweisen();
    saetze[KNOTEN] = std::move(umgeordnet);
    stellen_bestimmen(KNOTEN);
    // New numbers can turn round the order of the two sorted words, so the shadow sorts again as
    // in anlegen. A deletion needs no such step, as the remaining nodes keep their order.
    for (Satz& satz : saetze[KOPPLUNGEN])
      if (aufgeloest(satz.woerter[4]) > aufgeloest(satz.woerter[6]))
        std::swap(satz.woerter[4], satz.woerter[6]), std::swap(satz.woerter[5], satz.woerter[7]);

    EXPECT_TRUE(nummeriert());
    knotenfeld[0] -= knotenwoerter;  // back to editing: no sentinel, and the counters return
    wortsinn_freigeben();
    // Uses belong to keys, so the counts are still valid. They go back into word 5 at the new
    // indices, where unterschied expects them.
    for (int i = 1; i <= n; ++i) *knotenwort(i, 5, BEARBEITUNG) = nutzung(saetze[KNOTEN][i - 1].schluessel);
  }

  void setmitglieder_tauschen() {
    const Speicherart art = zahl(0, 1) ? KNOTENSETS : ELEMENTSETS;
    if (saetze[art].empty()) return;
    const int set = zahl(1, std::ssize(saetze[art]));
    const Woerter mitglieder = ziehen(art == KNOTENSETS ? KNOTEN : ELEMENTE);
    setmitglieder_ersetzen(speicher[art], set, aufgeloest(mitglieder));
    Woerter& woerter = saetze[art][set - 1].woerter;
    // Word 1 gives the place of the count, which is one less in woerter. The resize keeps the head
    // and drops the old count and members.
    const int stelle = woerter[0].wert - 1;
    woerter.resize(stelle, 0);
    woerter.push_back(static_cast<int>(mitglieder.size()));
    woerter.insert(woerter.end(), mitglieder.begin(), mitglieder.end());
  }

  // Puts a new record in the place of an old one, and references to the old one must then mean the
  // new. The new record takes over the old key, so no other word of the shadow has to change.
  void abloesen(Speicherart art) {
    const std::size_t vorher = saetze[art].size();
    if (vorher == 0) return;
    const int alt = zahl(1, std::ssize(saetze[art])), schluessel = saetze[art][alt - 1].schluessel;
    anlegen(art);
    // anlegen may have hit the limit or made a node or an element instead.
    if (saetze[art].size() == vorher) return;
    const auto ist_kurve = [](const Satz& satz) { return satz.woerter[1].wert == R_AMPLITUDE; };
    // Words that name a curve need a curve again. If the new record is none, it just stays as an
    // addition.
    if (art == RANDBEDINGUNGEN && ist_kurve(saetze[art][alt - 1]) && !ist_kurve(saetze[art].back())) return;
    // The new record is last and moves up by one when the old one goes: of 11 records with number
    // 3 replaced, it ends as 10.
    EXPECT_EQ(satz_abloesen(art, alt), std::ssize(saetze[art]) - 1);
    saetze[art].back().schluessel = schluessel;
    saetze[art].erase(saetze[art].begin() + alt - 1);
    stellen_bestimmen(art);
  }
};

TEST(Verweise, EinZufallsmodellBleibtBeiJederLoeschungUndUmnummerierungDasselbe) {
#ifdef KORVEX_PRUEFBAU
  constexpr int schritte = 10000;
#else
  constexpr int schritte = 100000;
#endif
  // The fixed seed repeats the same steps in each run, and the comparison after each step stops at
  // the first one that parts store and shadow.
  Schattenmodell modell(2024);
  for (int i = 0; i < schritte; ++i) {
    modell.schritt();
    ASSERT_EQ(modell.unterschied(), "") << "nach Schritt " << i;
  }
}

}  // namespace
