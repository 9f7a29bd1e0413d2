/*
 * Turns the blocks for inertia relief, contact, fluid-structure coupling and optimization into
 * boundary condition records: rows of ints whose first word counts the words behind it. Contact
 * takes the longest path: its line and its two sets are checked, then a joint or a free contact
 * adds pairs and faces to the record. One Kontaktleser is shared by all contacts of a deck, so
 * that a set is worked out once. Names and numbers are looked up in the deck's nodes, sets and
 * properties, which must therefore be read before.
 */
#include "formats/abaqus_kontakt.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "contact/durchgang.h"
#include "contact/gegenueber.h"
#include "contact/kontaktpartner.h"
#include "contact/naht.h"
#include "formats/abaqus_meldungen.h"
#include "formats/abaqus_namen.h"
#include "formats/abaqus_token.h"
#include "mesh/mpcgewichte.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/nummernkarte.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

using Parameterwert = std::optional<std::string_view>;

// For records that grow: the count is filled in last, when nothing more is added. {0, type, slave,
// master, word} gets 4.
void satz_speichern(std::vector<int>& satz) {
  satz[0] = static_cast<int>(satz.size()) - 1;
  randbedingungen_schreiben(satz.data());
}

// ---- *INERTIA RELIEF: {17, 1121, mask, x, y, z, working words of the analysis}

int freigegebene_grade(const Deckzeile& zeile) {
  // One bit for each degree of freedom: "1, 3" gives 1 | 4 = 5. A degree given twice sets the same
  // bit again and does no harm.
  int maske = 0;
  for (const std::string_view feld : zeile.felder) {
    int grad;
    integerwert_lesen(feld, &grad);
    if (grad >= 1 && grad <= 6)
      maske |= 1 << (grad - 1);
    else
      abaqus_fehler(80811, zeile, feld);
  }
  if (!maske) abaqus_fehler(80812, zeile);
  return maske;
}

void inertiarelief_einlesen(Deckzeile& zeile) {
  // The point is optional. The integer -1 in its three words tells that no second data line was
  // there, and the words behind the seventh start at zero.
  constexpr int ohne_punkt = -1, noch_keine_lager = -1;
  std::array<int, 18> satz = {17, R_INERTIARELIEF, 0, ohne_punkt, ohne_punkt, ohne_punkt, noch_keine_lager};
  if (datenzeile_lesen(zeile)) satz[2] = freigegebene_grade(zeile);
  if (datenzeile_lesen(zeile))
    for (std::size_t i = 0; i < 3; ++i) {
      // Once the second line is there, coordinates left out count as zero: "0., 5." is the point
      // (0, 5, 0).
      float wert = 0;
      if (i < zeile.felder.size()) deckzahl_lesen(zeile, zeile.felder[i], &wert);
      satz[3 + i] = float2integer(wert);
    }
  parameter_schreiben(P_INERTIARELIEF, randbedingungen_schreiben(satz.data()));
}

// ---- *CONTACT

struct Kontaktart {
  std::string_view name;
  int typ;
};
// A contact that names none of these stays R_KONTAKT, the one that slides freely.
constexpr Kontaktart kontaktarten[] = {
    {"SMALL SLIDING", R_KONTAKT_KLEINES_GLEITEN}, {"CLOSED", R_KONTAKT_GESCHLOSSEN}, {"FIXED", R_KONTAKT_FEST}};

struct Kontaktzeile {
  Parameterwert name, reibung;
  int typ = R_KONTAKT;
  bool anfangs_offen = false;
};

Kontaktzeile kontaktzeile_lesen(const Deckzeile& zeile) {
  Kontaktzeile k;
  // The first entry of a sort wins and further ones are only counted. The messages wait until the
  // loop is over, because NAME may stand behind the entries they complain about. The kinds share
  // one counter: "CLOSED, FIXED" is read as CLOSED and reported as a second kind.
  int namen = 0, reibungen = 0, arten = 0;
  for (const std::string_view feld : parameterfelder(zeile)) {
    const auto art = std::ranges::find_if(kontaktarten, [&](const Kontaktart& a) { return feld.starts_with(a.name); });
    if (feld.starts_with("NAME")) {
      if (namen++ == 0) k.name = parameterwert(feld);
    } else if (feld.starts_with("FRICTION")) {
      if (reibungen++ == 0) k.reibung = parameterwert(feld);
    } else if (art != std::end(kontaktarten)) {
      if (arten++ == 0) k.typ = art->typ;
    } else if (feld.starts_with("INITIAL OPEN")) {
      k.anfangs_offen = true;
    } else {
      abaqus_fehler(EINTRAG_UNBEKANNT, zeile, feld);
    }
  }
  const std::string_view name = k.name.value_or("");
  if (!k.name) abaqus_fehler(80901, zeile);
  if (namen > 1) abaqus_fehler(80902, zeile, name);
  if (reibungen > 1) abaqus_fehler(80903, zeile, name);
  if (arten > 1) abaqus_fehler(80905, zeile, name);
  return k;
}

// The word that means friction in a sliding contact and a gap at the start in one of small sliding.
int kontaktwort_bestimmen(const Kontaktzeile& k, const Deckstelle& stelle) {
  // Friction is read and checked for every type, but kept only for R_KONTAKT. The last line gives
  // 1 or 0 for small sliding, and 0 for the closed and fixed types even with INITIAL OPEN.
  float reibung = 0;
  if (k.reibung) deckzahl_lesen(stelle, *k.reibung, &reibung);
  if (reibung < 0) abaqus_fehler(80904, stelle, k.name.value_or(""));
  if (k.typ == R_KONTAKT) return float2integer(reibung);
  return k.typ == R_KONTAKT_KLEINES_GLEITEN && k.anfangs_offen;
}

// Slave and master, 0 = missing.
std::array<int, 2> kontaktsets_einlesen(Deckzeile& zeile, std::string_view name) {
  std::array<int, 2> sets = {};
  std::size_t i = 0;
  while (datenzeile_lesen(zeile))
    for (const std::string_view feld : zeile.felder) {
      if (i >= 2) {
        abaqus_fehler(-80902, zeile, feld);
        continue;
      }
      sets[i] = abaqusnummer_bestimmen(DECK_KNOTENSET, feld, zeile);
      // `i` moves on even when the set is not found. A missing slave thus leaves its 0 in the
      // first place, and the master does not slip into it.
      if (!sets[i++]) abaqus_fehler(80906, zeile, name, feld);
    }
  return sets;
}

std::span<const int> setknoten(int set) { return zaehlinhalt(knotensetknoten_lesen(set)); }

void markieren(std::span<const int> knoten, int flag) {
  for (const int k : knoten) knoten_markieren(k, flag);
}
// A flag of 0 leaves the mark as it is and only returns it.
bool markiert(int knoten) { return knoten_markieren(knoten, 0) != 0; }

bool gemeinsame_knoten(int set1, int set2) {
  const std::span<const int> knoten = setknoten(set2);
  // Marking one set and looking through the other takes one pass over each instead of comparing
  // all pairs. The -1 takes the marks back over the whole first set, even when the search stopped
  // early; otherwise the next comparison would find them.
  markieren(setknoten(set1), 1);
  const bool gemeinsam = std::any_of(knoten.begin(), knoten.end(), markiert);
  markieren(setknoten(set1), -1);
  return gemeinsam;
}

// What lasts from one *CONTACT to the next.
struct Kontaktleser {
  // Filled once before the first contact, and only with P_STAPELLAUF set.
  Knotenelemente netz = {};
  // References into a map stay valid when further sets are added. freien_kontakt_einlesen relies
  // on this when it holds two partners at once.
  std::map<int, Nahtpartner> alle = {};  // by set
  Nahtteile teile = {};
  std::optional<Koerperhaut> haut = {};
  Angebundene angebundene = {};

  const Nahtpartner& partner(int set) {
    // try_emplace adds an empty partner only for a set not seen yet, and `neu` tells that it still
    // has to be worked out.
    const auto [s, neu] = alle.try_emplace(set);
    if (neu) s->second = nahtpartner_bestimmen(set, netz);
    return s->second;
  }
};

// Completes {0, type, slave set, master set, kind} by the pairs:
//
//   word 5 s, the place of the first face · from 6 on the pairs, one for each surface of a node · from s on the faces
//
// `master`: the faces that have all their corners in the master set. Where there are none: false, and nothing is added.
bool kontaktdaten_einlesen(std::vector<int>& satz, std::span<const int> slave, const std::vector<int>& master,
                           const Knotenelemente& netz) {
  // Tested before anything is added, so that `satz` is unchanged when the answer is false.
  const std::vector<int> flaechen = aussenseiten(master);
  if (flaechen.empty()) return false;
  const std::vector<Blick> blicke = blicke_bestimmen(slave, netz);
  // `satz` must have exactly five words here, or the place would be wrong. With the pairs from 6
  // on and four words for each, three pairs put the first face at 6 + 3 * 4 = 18.
  satz.push_back(KONTAKT_PAARE + KONTAKT_PAARWORTE * static_cast<int>(blicke.size()));
  for (const auto& [knoten, flaeche] : blicke) satz.insert(satz.end(), {knoten, 0, 0, flaeche});
  satz.insert(satz.end(), flaechen.begin(), flaechen.end());
  return true;
}

// A contact that may open anywhere, and the other records that it has, empty where it needs none: see `kontaktsatz_davor`. A
// coarse face ends between two nodes of the finer mesh, and would sink in there.
struct Nebensaetze {
  // `feinere` is stored before the main record and `rand` behind it; both have slave and master
  // exchanged.
  std::vector<int> feinere, rand;
};
Nebensaetze freien_kontakt_einlesen(std::vector<int>& satz, const Deckstelle& kopf, std::string_view name, Kontaktleser& leser) {
  auto [fein, grob] = kontaktpartner_bestimmen(leser.partner(satz[KONTAKT_SLAVE]), leser.partner(satz[KONTAKT_MASTER]));
  // The sets in the record and the two partners are exchanged together, so that `fein` keeps
  // describing the slave. The references below are fetched only after this, by the final order.
  if (gibt_die_knoten(grob, fein)) std::swap(satz[KONTAKT_SLAVE], satz[KONTAKT_MASTER]), std::swap(fein, grob);
  const Nahtpartner &slave = leser.partner(satz[KONTAKT_SLAVE]), &master = leser.partner(satz[KONTAKT_MASTER]);
  // Taken while the record still has its five words, since the next call adds pairs and faces to
  // it. Each further record starts from a copy of this one.
  const std::vector<int> getauscht = {0, satz[1], satz[3], satz[2], satz[4]};
  if (!kontaktdaten_einlesen(satz, slave.knoten, master.seiten, leser.netz)) {
    abaqus_fehler(80910, kopf, name, knotensetname(satz[3]));
    return {};
  }
  const auto nebensatz = [&](const std::vector<int>& knoten) {
    std::vector<int> neu = getauscht;
    return kontaktdaten_einlesen(neu, knoten, slave.seiten, leser.netz) ? neu : std::vector<int>();
  };
  // Nodes at the rim call for the `rand` record alone. Where the coarse side is finer in places
  // both records are tried, `rand` even if there are no such nodes. A record stays empty when the
  // slave side has no faces.
  const std::vector<int> knoten = kontaktrand_bestimmen(grob);
  const bool auch_feiner = ist_stellenweise_feiner(grob, fein);
  return {auch_feiner ? nebensatz(master.knoten) : std::vector<int>(),
          auch_feiner || !knoten.empty() ? nebensatz(knoten) : std::vector<int>()};
}

// Given in both directions, each place would be there twice, and nothing tells which of the two touches.
bool schon_im_kontakt(int typ, int set1, int set2) {
  return ersten_suchen(randbedingungen_anzahl(), [&](int i) {
           const int* rb = randbedingungen_lesen(i);
           // minmax puts the two sets in order, so that 3 and 7 equal 7 and 3. Only contacts of
           // the same type are compared.
           return rb[RW_TYP] == typ && std::minmax(rb[2], rb[3]) == std::minmax(set1, set2);
         }) != 0;
}

// Pairs and faces, as kontaktdaten_einlesen has them, but each pair has a face of its own: that of the first one comes first.
// Behind them stand all that have a node in common with these. The normals of round surfaces come from them.
void paare_eintragen(std::vector<int>& satz, const std::vector<Auflage>& auflagen, std::vector<int> seiten) {
  // The third word of a pair is the place of its face within the record. With two pairs the faces
  // start at 6 + 2 * 4 = 14, and the pairs point to 14 and 15. Both loops must therefore run
  // through `auflagen` in the same order.
  const int erste_seite = KONTAKT_PAARE + KONTAKT_PAARWORTE * static_cast<int>(auflagen.size());
  satz.push_back(erste_seite);
  for (int i = 0; const Auflage& a : auflagen) satz.insert(satz.end(), {a.knoten(), 0, erste_seite + i++, 0});
  std::set<int> traeger;
  for (const Auflage& a : auflagen) {
    satz.push_back(a.seite);
    // The corners begin at 1; place 0 of `knoten` belongs to the node that the face carries.
    traeger.insert(a.form.knoten + 1, a.form.knoten + 1 + a.form.ecken);
  }
  for (const int seite : aussenseiten(std::move(seiten))) {
    const Formpunkte f = seite_lesen(seite);
    if (std::any_of(f.knoten + 1, f.knoten + 1 + f.ecken, [&](int k) { return traeger.contains(k); })) satz.push_back(seite);
  }
}

// A joint whose nodes keep their places. One that starts open may close any gap; else a gap counts as closed, and only what lies
// on the other part belongs to it. False where neither side has a face.
bool verbinden(std::vector<int>& satz, const Deckstelle& kopf, std::string_view name, Kontaktleser& leser) {
  // Copies, unlike in freien_kontakt_einlesen: what is done to them here must not reach the
  // partners kept for later contacts.
  Nahtpartner erste = leser.partner(satz[KONTAKT_SLAVE]), zweite = leser.partner(satz[KONTAKT_MASTER]);
  if (erste.seiten.empty() && zweite.seiten.empty()) return false;
  const bool anfangs_offen = satz[RW_TYP] == R_KONTAKT_KLEINES_GLEITEN && satz[KONTAKT_OPTION];
  const bool fest = satz[RW_TYP] == R_KONTAKT_FEST;
  if (fest && !balken_teilen(erste, zweite, leser.netz, leser.teile, leser.haut))
    abaqus_fehler(BALKEN_OHNE_HALT, {0, kopf.definition}, name);
  // Fetched anew for each fixed joint and before the seam is determined, as the joints before may
  // have added to it. Other types pass a null pointer instead.
  if (fest) angebundene_lesen(leser.angebundene);
  const Naht naht = naht_bestimmen(erste, zweite, leser.netz, leser.teile, anfangs_offen ? kein_abstand : -1,
                                   fest ? &leser.angebundene : nullptr);
  naht_melden(naht, kopf, name);
  if (fest) {
    // A fixed joint is written piece by piece under the name of the contact, with numbers above
    // the highest one in use, so none collides with an element. Its own record gets no pairs and
    // keeps five words.
    for (int nummer = maximale_elementnummer_bestimmen(); const Auflage& a : naht.auflagen)
      naht_schreiben(std::string(name), ++nummer, a);
    return true;
  }
  // Either side may carry nodes of the other, so the faces of both are offered.
  std::vector<int> seiten = erste.seiten;
  seiten.insert(seiten.end(), zweite.seiten.begin(), zweite.seiten.end());
  paare_eintragen(satz, naht.auflagen, std::move(seiten));
  return true;
}

void kontakt_einlesen(int block, Kontaktleser& leser) {
  Deckzeile zeile = keywordzeile(block);
  // `zeile` moves on to the data lines, while messages about the whole contact still have to point
  // to the keyword.
  const Deckstelle kopf = zeile;
  const Kontaktzeile k = kontaktzeile_lesen(zeile);
  const int wort = kontaktwort_bestimmen(k, kopf);
  const std::string_view name = k.name.value_or("");
  const auto [slave, master] = kontaktsets_einlesen(zeile, name);
  if (!slave || !master) abaqus_fehler(80909, kopf, name);
  if (!slave || !master || !k.name) return;
  // This must come before the record is stored, or the contact would find itself.
  if (parameter_lesen(P_STAPELLAUF) && schon_im_kontakt(k.typ, slave, master)) return abaqus_fehler(-80903, kopf, name);

  std::vector<int> satz = {0, k.typ, slave, master, wort};
  Nebensaetze neben;
  if (!parameter_lesen(P_STAPELLAUF)) {
    const std::vector<int> packtext = packname(name);
    // Without P_STAPELLAUF no geometry is worked out and the record keeps the name instead. The 0
    // stands where a record with pairs has the place of its first face, which is at least 6.
    satz.push_back(0);
    satz.insert(satz.end(), packtext.begin(), packtext.end());
  } else if (slave == master) {
    abaqus_fehler(80907, kopf, name);
  } else if (gemeinsame_knoten(slave, master)) {
    abaqus_fehler(80908, kopf, name);
  } else if (k.typ != R_KONTAKT) {
    if (!verbinden(satz, kopf, name, leser)) abaqus_fehler(80910, kopf, name, knotensetname(master));
  } else {
    neben = freien_kontakt_einlesen(satz, kopf, name, leser);
  }
  // The order matters: the record for finer places goes before the main one and that for the rim
  // behind it. Empty ones are left out.
  for (std::vector<int>* s : {&neben.feinere, &satz, &neben.rand})
    if (!s->empty()) satz_speichern(*s);
  // A default for sliding contacts only, which leaves a number set earlier as it is.
  if (k.typ == R_KONTAKT && kontaktiterationen_lesen() == 0) kontaktiterationen_setzen(5);
}

// ---- *CFSI: {n, 81, node, area vector, pairs of partner and weight}

int cfsi_knoten_bestimmen(const Deckzeile& zeile, std::string_view feld) {
  int nummer = 0;
  deckganzzahl_lesen(zeile, feld, &nummer);
  const int knoten = interne_knotennummer[nummer];
  // The 0 for an unknown node is also the answer to the caller, which has to test for it.
  if (!knoten) abaqus_fehler(KNOTEN_FEHLT, zeile, feld);
  return knoten;
}

// Fields 2 to 4. False when the vector is zero.
bool flaechenvektor_lesen(const Deckzeile& zeile, int* woerter) {
  bool vorhanden = false;
  // Stops after three components, the room that `woerter` must offer. Those left out keep the
  // zeros of the caller.
  for (std::size_t i = 1; i < std::min<std::size_t>(zeile.felder.size(), 4); ++i) {
    float wert = 0;
    deckzahl_lesen(zeile, zeile.felder[i], &wert);
    *woerter++ = float2integer(wert);
    vorhanden = vorhanden || wert != 0;
  }
  if (!vorhanden) abaqus_fehler(80512, zeile);
  return vorhanden;
}

// Fields 5 to 8: the corners of the line or face that carries the node. False when one comes twice.
bool partner_lesen(const Deckzeile& zeile, Formpunkte& form) {
  bool gueltig = true;
  for (std::size_t i = 4; i < zeile.felder.size(); ++i) {
    // Four corners are the most, which is also the size of the weights in cfsi_einlesen.
    if (i >= 8) {
      abaqus_fehler(EINTRAG_UEBERZAEHLIG, zeile, zeile.felder[i]);
      continue;
    }
    const int partner = cfsi_knoten_bestimmen(zeile, zeile.felder[i]);
    // The corners read so far, from 1 to `ecken`. An unknown partner is reported and left out, and
    // only a repeated one makes the result false.
    const std::span<const int> bisherige(form.knoten + 1, form.ecken);
    if (partner && std::ranges::find(bisherige, partner) != bisherige.end()) {
      abaqus_fehler(KNOTEN_DOPPELT, zeile, zeile.felder[i]);
      gueltig = false;
    } else if (partner) {
      formpunkt_setzen(form, ++form.ecken, partner);
    }
  }
  return gueltig;
}

void cfsi_einlesen(const Deckzeile& zeile) {
  std::vector<int> satz = {0, R_FSI_KNOTEN, cfsi_knoten_bestimmen(zeile, zeile.felder[0]), 0, 0, 0};
  Formpunkte form;
  // Both are read before anything is decided, so that one pass reports the errors of the whole
  // line.
  const bool mit_flaeche = flaechenvektor_lesen(zeile, &satz[3]), mit_partnern = partner_lesen(zeile, form);
  if (!satz[2] || !mit_flaeche || !mit_partnern || form.ecken < 2) return;

  float gewichte[4];
  // Place 0 takes the carried node, for which the weights of the corners are sought.
  formpunkt_setzen(form, 0, satz[2]);
  while (!formgewichte_bestimmen(form, gewichte)) --form.ecken;  // corners on a line: the first two are enough
  // Corners count from 1 and weights from 0. Three corners add six words to the first six, so the
  // count becomes 11.
  for (int i = 1; i <= form.ecken; ++i) satz.insert(satz.end(), {form.knoten[i], float2integer(gewichte[i - 1])});
  satz_speichern(satz);
}

// ---- *TOPOLOGY OPTIMIZATION, *RADIUS OPTIMIZATION

int iterationen_bestimmen(const Parameterwert& angabe, const Deckstelle& stelle) {
  int iterationen = 10;
  if (angabe) deckganzzahl_lesen(stelle, *angabe, &iterationen);
  // The default of 10 passes this test, so `angabe` is surely set where it is read.
  if (iterationen < 1) abaqus_fehler(ITERATIONEN_FEHLEN, stelle, *angabe);
  return iterationen;
}

// 0 means not given or not found. Only the second is reported here; whether a name may be left out
// is for the caller to decide.
int nummer_bestimmen(Decknamen art, const Parameterwert& name, int fehler, const Deckstelle& stelle) {
  const int nummer = name ? abaqusnummer_bestimmen(art, *name, stelle) : 0;
  if (name && !nummer) abaqus_fehler(fehler, stelle, *name);
  return nummer;
}

void optimierung_speichern(const int* satz, int slot) {
  randbedingungen_schreiben(satz);
  // The slot keeps the largest number of iterations: 10 and then 25 leave 25, in either order.
  // Word 2 must therefore be the iterations in every record passed here.
  parameter_schreiben(slot, std::max(parameter_lesen(slot), satz[2]));
}

// {8, 801, iterations, filling, property, casting direction, set of fixed elements}
void topologie_einlesen(const Deckzeile& zeile) {
  const auto [iteration, fuellung, section, richtung, fest] = parameter_einlesen(
      zeile, {"ITERATION", "FILLING", "SECTION", "CASTING DIRECTION", "FIXED"}, EINTRAG_DOPPELT, ANGABE_UNBEKANNT);
  const int iterationen = iterationen_bestimmen(iteration, zeile);
  float fuellgrad = 0.5f, r[3] = {};
  if (fuellung) deckzahl_lesen(zeile, *fuellung, &fuellgrad);
  // Written as a negation so that a value that is not a number fails too. The default passes, so
  // `fuellung` is set where it is read.
  if (!(fuellgrad > 0)) abaqus_fehler(80703, zeile, *fuellung);
  if (richtung) floatfeld_einlesen(3, std::string(*richtung).c_str(), r);
  if (richtung && r[0] == 0 && r[1] == 0 && r[2] == 0) abaqus_fehler(80705, zeile, *richtung);
  const int property = nummer_bestimmen(DECK_PROPERTY, section, 80704, zeile);
  const int elementset = nummer_bestimmen(DECK_ELEMENTSET, fest, ELEMENTSET_FEHLT, zeile);
  if (!property) return abaqus_fehler(80706, zeile);
  // Fixed elements are accepted only together with a casting direction. Without one the three
  // words of the direction are zero.
  if (elementset && !richtung) return abaqus_fehler(80708, zeile);
  const int satz[] = {8,         R_TOPOLOGIEOPTIMIERUNG, iterationen,         float2integer(fuellgrad),
                      property,  float2integer(r[0]),    float2integer(r[1]), float2integer(r[2]),
                      elementset};
  optimierung_speichern(satz, P_TOPOLOGIEOPTIMIERUNG);
}

// {3, 802, iterations, property}
void radius_einlesen(const Deckzeile& zeile) {
  const auto [iteration, section] = parameter_einlesen(zeile, {"ITERATION", "SECTION"}, EINTRAG_DOPPELT, ANGABE_UNBEKANNT);
  const int iterationen = iterationen_bestimmen(iteration, zeile);
  const int property = nummer_bestimmen(DECK_PROPERTY, section, 80722, zeile);
  if (!property) return abaqus_fehler(80706, zeile);
  const int satz[] = {3, R_RADIUSOPTIMIERUNG, iterationen, property};
  optimierung_speichern(satz, P_RADIUSOPTIMIERUNG);
}

}  // namespace

void naht_melden(const Naht& naht, const Deckstelle& kopf, std::string_view name) {
  const Deckstelle ohne_zeile{0, kopf.definition};
  if (naht.auflagen.empty()) abaqus_fehler(NAHT_OHNE_KNOTEN, ohne_zeile, name);
  if (naht.ausgelassen > 0) abaqus_fehler(NAHT_MIT_LUECKE, ohne_zeile, name, zahltext(static_cast<float>(naht.ausgelassen)));
  if (naht.in_bohrung) abaqus_fehler(BALKEN_IN_BOHRUNG, kopf, name);
}

void abaqusinertiarelief_einlesen() {
  bool gelesen = false;
  for (const int block : abaqusbloecke("*INERTIA RELIEF")) {
    Deckzeile zeile = keywordzeile(block);
    // exchange returns the old value, so only the first block is read. Further ones are reported,
    // yet still count as done.
    if (std::exchange(gelesen, true))
      abaqus_fehler(80813, zeile);
    else
      inertiarelief_einlesen(zeile);
    abaqusblock_erledigt(block);
  }
}

void abaquskontakt_einlesen() {
  const std::vector<int> bloecke = abaqusbloecke("*CONTACT");
  if (bloecke.empty()) return;
  Kontaktleser leser;
  // Worked out once for all contacts, and not at all for a deck without any.
  if (parameter_lesen(P_STAPELLAUF)) leser.netz = knotenelemente_bestimmen();
  for (const int block : bloecke) {
    kontakt_einlesen(block, leser);
    abaqusblock_erledigt(block);
  }
}

void abaqusfluidstrukturkopplung_einlesen() {
  for (const int block : abaqusbloecke("*CFSI")) {
    // Each data line is a coupling of its own, and one that is left out does not stop the next.
    for (Deckzeile zeile = keywordzeile(block); datenzeile_lesen(zeile);) cfsi_einlesen(zeile);
    abaqusblock_erledigt(block);
  }
}

void abaqusoptimierung_einlesen() {
  constexpr struct {
    std::string_view keyword;
    void (*einlesen)(const Deckzeile& zeile);
  } arten[] = {{"*TOPOLOGY OPTIMIZATION", topologie_einlesen}, {"*RADIUS OPTIMIZATION", radius_einlesen}};
  // All topology records are stored before the radius records, whatever their order in the deck.
  for (const auto& [keyword, einlesen] : arten)
    for (const int block : abaqusbloecke(keyword)) {
      einlesen(keywordzeile(block));
      abaqusblock_erledigt(block);
    }
}

}  // namespace korvex
