#include "couplings/kopplungen.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "couplings/abhaengige.h"
#include "couplings/balkenreihen.h"
#include "couplings/hebelarme.h"
#include "couplings/kopplungen_mpc.h"
#include "couplings/kopplungen_randbedingungen.h"
#include "couplings/mittelbewegung.h"
#include "couplings/naehte.h"
#include "elements/schale_drehung.h"
#include "elements/schale_normalen.h"
#include "mesh/fuehrungsknoten.h"
#include "mesh/netzrand.h"
#include "mesh/rbe3.h"
#include "model/arbeitsfelder.h"
#include "model/fensterwarnungen.h"
#include "model/kopplungssatz.h"
#include "model/mathe.h"
#include "model/protokoll.h"
#include "model/randbedingungsziele.h"

namespace korvex {

namespace {

// A distributing coupling whose reference node is held or moved: the mean of its nodes is.
bool haelt_die_mitte(const std::vector<int>& vorgegeben, int mpc) {
  return mpctyp_lesen(mpc) == MPC_RBE3 && vorgegeben[mpcknoten_lesen(mpc)[1]] & mpcfreiheitsgrad_lesen(mpc);
}

// By node: a rigid coupling leads it.
std::vector<char> starr_gefuehrte() {
  std::vector<char> gefuehrt(static_cast<std::size_t>(knoten_anzahl()) + 1);
  for (int m = 1; m <= mpc_anzahl(); ++m)
    for (int i = 3; mpctyp_lesen(m) == MPC_RBE2 && i < mpcknoten_lesen(m)[0]; i += 2) gefuehrt[mpcknoten_lesen(m)[i]] = 1;
  return gefuehrt;
}

// The degrees of freedom, as bits, in which a rigid coupling is led by the only node that it would lead. That one is held, and
// the reference node is not; or it belongs to a beam that turns far, and nothing but the coupling holds the reference node: what
// loads the arm is known there.
int vom_anderen_gefuehrt(const std::vector<int>& vorgegeben, const std::vector<char>& gefuehrt,
                         const std::vector<int>& elementgrade, int mpc) {
  constexpr int mit_einem = 4, alle = 63;
  const int *liste = mpcknoten_lesen(mpc), maske = mpcfreiheitsgrad_lesen(mpc);
  if (liste[0] != mit_einem || gefuehrt[liste[1]]) return 0;
  const int referenz = liste[1], anderer = liste[3];
  const bool am_balken = elementgrade[anderer] == 6 && elementgrade[referenz] < 6 && bewegungsfreiheitsgrade(referenz) == 6;
  if (geometrisch_nichtlinear() && maske == alle && !vorgegeben[referenz] && am_balken) return alle;
  return vorgegeben[anderer] & ~vorgegeben[referenz] & maske;
}

// Those whose followers are given. The others are told: their nodes come to terms with whatever holds them already.
struct Mpcliste {
  std::vector<int> naehte, gehaltene;
};

Mpcliste mpcs_umwandeln() {
  if (mpc_anzahl() == 0) return {};
  std::vector<int> vorgegeben = vorgegebene_freiheitsgrade();
  const std::vector<char> gefuehrt = starr_gefuehrte();
  const std::vector<int> elementgrade = elementfreiheitsgrade_bestimmen();
  const Knotenelemente netz = knotenelemente_bestimmen();
  std::vector<int> getauschte(static_cast<std::size_t>(mpc_anzahl()) + 1);
  for (int i = 1; i <= mpc_anzahl(); ++i)
    if (mpctyp_lesen(i) == MPC_RBE2)
      vorgegeben[mpcknoten_lesen(i)[1]] |= getauschte[i] = vom_anderen_gefuehrt(vorgegeben, gefuehrt, elementgrade, i);
  Mpcliste spaeter;
  for (int i = 1; i <= mpc_anzahl(); ++i) switch (mpctyp_lesen(i)) {
      case MPC_RBE2:
        rbe2_zu_kopplungen_umwandeln(i, getauschte[i]);
        temperaturen_der_mpc_koppeln(i);
        break;
      case MPC_RBE3:
        if (ist_netzrand(i)) break;
        if (ist_naht(i)) {
          spaeter.naehte.push_back(i);
        } else if (haelt_die_mitte(vorgegeben, i)) {
          spaeter.gehaltene.push_back(i);
        } else {
          const int davor = kopplungs_anzahl();
          rbe3_zu_kopplungen_umwandeln(1, i, netz);
          if (geometrisch_nichtlinear()) mittelbewegung_merken(i, davor, nullptr, &netz);
          temperaturen_der_mpc_koppeln(i);
        }
        break;
      case MPC_TRANSLATION: rbef_translation_zu_kopplungen_umwandeln(i); break;
      case MPC_ROTATION: rbef_rotation_zu_kopplungen_umwandeln(i); break;
    }
  return spaeter;
}

// The pairs of a contact name their couplings. Where it alone stops a part, a little that is left of one counts.
void kontakt_einbauen(Naehte& naehte, int randbedingung, bool stoppt) {
  const int davor = naehte.bekannte;
  const int* kontakt = randbedingungen_lesen(randbedingung);
  const std::string name = formatiert("%s, %s", knotensetname(kontakt[KONTAKT_SLAVE]), knotensetname(kontakt[KONTAKT_MASTER]));
  const std::vector<int> neue = einbauen(naehte, name, stoppt);
  for (Kontaktpaar& p : kontaktpaare(randbedingung))
    if (p.flaeche > davor) p.flaeche = neue[p.flaeche - davor - 1];
}

Halteart halteart(const int* gleichung) { return gleichung[3] > 3 ? HAELT_DREHUNGEN : HAELT_WEGE; }

// What an equation of a single node holds; 0: it has others.
Vektor gehaltene_richtung(const int* gleichung) {
  Vektor richtung{};
  for (int i = 2; i + 2 <= gleichung[0]; i += 3) {
    const int j = gleichung[i + 1] - 1 - halteart(gleichung);
    if (gleichung[i] != gleichung[2] || j < 0 || j > 2) return {};
    richtung = richtung + static_cast<double>(integer2float(gleichung[i + 2])) * modellachsen[j];
  }
  return richtung;
}

using Gehaltene = std::map<Halteart, std::vector<Halteachsen>>;

// Also by equations that ask nothing new, as of a node that a held one leads. Those of tied nodes are yet to be judged.
Gehaltene gehaltene_bestimmen(const std::vector<int>& naht) {
  Gehaltene gehalten;
  for (const Halteart art : {HAELT_WEGE, HAELT_DREHUNGEN}) gehalten[art] = gehaltene_achsen(art);
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    const int* b = randbedingungen_lesen(i);
    if (b[RW_TYP] != R_GLEICHUNG || naht[b[2]]) continue;
    if (const Vektor r = gehaltene_richtung(b); r != Vektor{}) achse_hinzufuegen(gehalten[halteart(b)][b[2]], r);
  }
  return gehalten;
}

// A support of one node that hangs on a face: where all nodes of this are held in the same way, it says nothing new. That is so
// in a plane of symmetry that lies askew. Rounding would tell the two apart, and hold the face by what is left. Only the spin of
// a sheet, as of a web on its flange, holds nobody.
bool naht_haelt_ebenso(const int* gleichung, int mpc, const Gehaltene& gehalten) {
  constexpr double kleiner_anteil = 0.05, schraeg = 1e-3, spin = 0.5;
  const Halteart art = halteart(gleichung);
  if ((mpcfreiheitsgrad_lesen(mpc) >> art & 7) != 7) return false;  // it leaves the node its own rotations
  const Vektor richtung = gehaltene_richtung(gleichung);
  if (richtung == Vektor{}) return false;
  const auto haelt = [&](int knoten) {
    if (art == HAELT_DREHUNGEN && std::abs(punktprodukt(spinachse(knoten), richtung)) > spin * laenge(richtung)) return false;
    return laenge(rest_bestimmen(gehalten.at(art)[knoten], richtung)) <= schraeg * laenge(richtung);
  };
  const int* liste = mpcknoten_lesen(mpc);
  for (int i = 3; i < liste[0]; i += 2)
    if (std::abs(integer2float(liste[i + 1])) > kleiner_anteil && !haelt(liste[i])) return false;
  return true;
}

void gleichung_einbauen(Naehte& naehte, int randbedingung) {
  equation_zu_kopplung_umwandeln(randbedingung);
  einbauen(naehte, "*EQUATION");
}

// `folge`: the conditions in the order in which they are built in.
void randbedingungen_umwandeln(Naehte& naehte, const std::vector<int>& naht_mpcs, const std::vector<int>& folge) {
  std::vector<int> naht(static_cast<std::size_t>(knoten_anzahl()) + 1), geklebte;
  for (const int m : naht_mpcs) naht[mpcknoten_lesen(m)[1]] = m;
  for (const int i : folge) switch (const int* b = randbedingungen_lesen(i); b[RW_TYP]) {
      case R_ZYLINDERLAGERUNG:
        zylinderlagerung_zu_kopplung_umwandeln(i);
        einbauen(naehte, "*BOUNDARY, TYPE=ROTATION");
        break;
      case R_GLEICHUNG:
        if (naht[b[2]])
          geklebte.push_back(i);
        else
          gleichung_einbauen(naehte, i);
        break;
      case R_KONTAKT_KLEINES_GLEITEN:
      case R_KONTAKT_GESCHLOSSEN: kontakt_einbauen(naehte, i, smallkontakt_zu_kopplung_umwandeln(i)); break;
    }
  if (geklebte.empty()) return;
  const Gehaltene gehalten = gehaltene_bestimmen(naht);
  for (const int i : geklebte)
    if (!naht_haelt_ebenso(randbedingungen_lesen(i), naht[randbedingungen_lesen(i)[2]], gehalten)) gleichung_einbauen(naehte, i);
}

void gehaltene_mitten_umwandeln(Naehte& naehte, const std::vector<int>& mpcs) {
  if (mpcs.empty()) return;
  const Knotenelemente netz = knotenelemente_bestimmen();
  for (const int i : mpcs) {
    char name[recordpuffer] = "", flaeche[recordpuffer] = "";
    mpcnamen_lesen(i, name, flaeche);
    const int davor = kopplungs_anzahl();
    rbe3_zu_kopplungen_umwandeln(1, i, netz);
    if (geometrisch_nichtlinear()) mittelbewegung_merken(i, davor, &naehte, &netz);
    temperaturen_der_mpc_koppeln(i);
    einbauen(naehte, name);
  }
}

// Nodes that hang in their mesh: what is left to their ties when all others have had their turn.
void netzraender_umwandeln(Naehte& naehte) {
  std::vector<int> vergeben = abhaengige_freiheitsgrade();
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (const int temperatur = temperaturknoten(k) ? zwei_hoch(knotenfreiheitsgradanzahl(k) - 1) : 0; vergeben[k] & temperatur)
      vergeben[k] ^= temperatur | RANDTEMPERATUR;
  for (const auto& [mpc, freiheitsgrade] : wirksame_raender(std::move(vergeben))) {
    rbe3_zu_kopplungen_umwandeln(1, mpc, freiheitsgrade);
    if (freiheitsgrade & RANDTEMPERATUR) temperaturen_der_mpc_koppeln(mpc);
  }
  einbauen(naehte, "NETZRAND");
}

// ---- Who depends on whom

int abhaengiger(int kopplung) { return kopplungen_lesen(kopplung)[2]; }

void vormerken(std::vector<int>& masken, int term) { masken[term / 10] |= 1 << (term % 10 - 1); }

void masken_melden(const std::vector<int>& masken, const char* text) {
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (masken[k]) berechnung_fehler(FEHLER, formatiert(text, komponenten(masken[k]), knotennummer_lesen(k)));
}

// The coupling of each degree of freedom, 0 = free. One that has two is an error.
std::vector<int> kopplung_je_freiheitsgrad() {
  std::vector<int> kopplung(ersterknotenfreiheitsgrad(knoten_anzahl() + 1));
  std::vector<int> doppelte(knoten_anzahl() + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (std::exchange(kopplung[termfreiheitsgrad(abhaengiger(i))], i)) vormerken(doppelte, abhaengiger(i));
  masken_melden(doppelte, " Die Freiheitsgrade > %s < des Knotens > %i < sind\n in mehreren RBE als abhhaengig definiert");
  return kopplung;
}

// Calls tat(i, used) for every dependent value that the couplings i = von to bis have as a term.
template <class Tat>
void verwendungen_besuchen(const std::vector<int>& kopplung, int von, int bis, Tat tat) {
  for (int i = von; i <= bis; ++i) {
    for (const Kopplungsterm& t : kopplungsterme(kopplungen_lesen(i)))
      if (const int verwendet = kopplung[t.freiheitsgrad()]) tat(i, verwendet);
  }
}

// Neighbouring couplings of one node move together, unless one of them needs another. The result names the first of each.
std::vector<int> laeufe_bestimmen(const std::vector<int>& kopplung) {
  const int anzahl = kopplungs_anzahl();
  std::vector<int> lauf(anzahl + 1);
  for (int i = 1; i <= anzahl; ++i) lauf[i] = i > 1 && abhaengiger(i) / 10 == abhaengiger(i - 1) / 10 ? lauf[i - 1] : i;
  std::vector<char> verkettet(anzahl + 1);
  verwendungen_besuchen(kopplung, 1, anzahl, [&](int i, int verwendet) {
    if (lauf[i] == lauf[verwendet]) verkettet[lauf[i]] = 1;
  });
  for (int i = 1; i <= anzahl; ++i)
    if (verkettet[lauf[i]]) lauf[i] = i;
  return lauf;
}

// How many others in a row build on each coupling, at most; -1: they lead back to it. `lauf`: who moves together.
std::vector<int> stufen_bestimmen(const std::vector<int>& kopplung, const std::vector<int>& lauf) {
  const int anzahl = kopplungs_anzahl();
  std::vector<int> verwender(anzahl + 1), stufe(anzahl + 1), bereit;
  verwendungen_besuchen(kopplung, 1, anzahl, [&](int, int verwendet) { ++verwender[lauf[verwendet]]; });
  for (int i = 1; i <= anzahl; ++i)
    if (lauf[i] == i && verwender[i] == 0) bereit.push_back(i);
  for (std::size_t n = 0; n < bereit.size(); ++n) {
    const int erste = bereit[n];
    int letzte = erste;
    while (letzte < anzahl && lauf[letzte + 1] == erste) ++letzte;
    verwendungen_besuchen(kopplung, erste, letzte, [&](int, int verwendet) {
      const int naechste = lauf[verwendet];
      stufe[naechste] = std::max(stufe[naechste], stufe[erste] + 1);
      if (--verwender[naechste] == 0) bereit.push_back(naechste);
    });
  }
  for (int i = 1; i <= anzahl; ++i) stufe[i] = verwender[lauf[i]] ? -1 : stufe[lauf[i]];
  return stufe;
}

// Who leads is held first. In half of a part that lies askew equations hold the led nodes, too: behind him they ask nothing new.
// Before him the rounding of their levers would hold his whole way.
std::vector<int> fuehrende_zuerst(const Naehte& naehte) {
  std::vector<int> lauf(static_cast<std::size_t>(kopplungs_anzahl()) + 1), folge(randbedingungen_anzahl());
  std::iota(lauf.begin(), lauf.end(), 0);
  std::iota(folge.begin(), folge.end(), 1);
  const std::vector<int> stufe = stufen_bestimmen(naehte.kopplung, lauf);
  const auto rang = [&](int randbedingung) {
    const int* b = randbedingungen_lesen(randbedingung);
    int niedrigste = kopplungs_anzahl();  // nobody leads its nodes
    for (int i = 2; b[RW_TYP] == R_GLEICHUNG && i + 2 <= b[0]; i += 3)
      for (int d = 1; d <= knotenfreiheitsgradanzahl(b[i]); ++d)
        if (const int k = naehte.kopplung[termfreiheitsgrad(10 * b[i] + d)]) niedrigste = std::min(niedrigste, stufe[k]);
    return niedrigste;
  };
  std::ranges::stable_sort(folge, std::greater{}, rang);
  return folge;
}

// Whoever depends on others comes before those. Among equals the order stays.
void kopplungen_ordnen(const std::vector<int>& kopplung) {
  std::vector<int> lauf = laeufe_bestimmen(kopplung), stufe = stufen_bestimmen(kopplung, lauf);
  if (std::ranges::find(stufe, -1) != stufe.end()) {  // two nodes may lead each other in different directions
    std::iota(lauf.begin(), lauf.end(), 0);
    stufe = stufen_bestimmen(kopplung, lauf);
  }
  std::vector<int> ring(knoten_anzahl() + 1), folge(kopplungs_anzahl());
  for (int i = 1; i <= kopplungs_anzahl(); ++i)
    if (stufe[i] < 0) vormerken(ring, abhaengiger(i));
  masken_melden(ring,
                " Die Freiheitsgrade > %s < des Knotens > %i < sind\n in mehreren COUPLING/CONTACT-Definitionen in einem "
                "Abhaengigkeitsring\n definiert (A abhaengig von B, B abhaengig von C, C abhaengig von A)");
  if (fehler_anzahl()) return;

  std::iota(folge.begin(), folge.end(), 1);
  std::stable_sort(folge.begin(), folge.end(), [&](int a, int b) { return stufe[a] < stufe[b]; });
  for (int i = 1; i <= kopplungs_anzahl(); ++i) kopplungen_markieren(i, folge[i - 1]);
  kopplungen_sortieren();
}

// Nothing is lost where all that a node follows is held at 0 as it is itself.
void ersetzte_vorgaben_melden(const Naehte& naehte) {
  const std::vector<int> vorgegeben = vorgegebene_freiheitsgrade();
  std::vector<int> ersetzt(vorgegeben.size());
  const auto ist_null = [&](int stelle) {
    return vorgegeben[stelle / 10] >> (stelle % 10 - 1) & 1 && !naehte.vorgaben.contains(stelle);
  };
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int* k = kopplungen_lesen(i);
    if (!std::ranges::all_of(gleichungsterme(k), ist_null, &Kopplungsterm::stelle)) vormerken(ersetzt, k[2]);
  }
  std::string text;
  for (int k = 1; k <= knoten_anzahl(); ++k)
    if (const int beides = ersetzt[k] & vorgegeben[k])
      text += formatiert("\n Knoten %i, Freiheitsgrade %s", knotennummer_lesen(k), komponenten(beides));
  if (!text.empty())
    berechnung_fehler(WARNUNG, std::string(lager_durch_kopplung_ersetzt) +
                                   "\n (in einem halben Bauteil braucht der gekoppelte Knoten die Lager des Schnitts)" + text);
}

void ersetzte_temperaturen_melden() {
  std::vector<char> gekoppelt(knoten_anzahl() + 1);
  for (int i = 1; i <= kopplungs_anzahl(); ++i) {
    const int knoten = abhaengiger(i) / 10;
    gekoppelt[knoten] |= temperaturknoten(knoten) && abhaengiger(i) % 10 == knotenfreiheitsgradanzahl(knoten);
  }
  std::string text;
  for (int i = 1; i <= randbedingungen_anzahl(); ++i) {
    if (randbedingungstyp_lesen(i) != R_TEMPERATUR) continue;
    for (const int k : zielknoten(randbedingungen_lesen(i)))
      if (std::exchange(gekoppelt[k], 0)) text += formatiert("\n Knoten %i", knotennummer_lesen(k));
  }
  if (!text.empty()) berechnung_fehler(WARNUNG, std::string(temperatur_durch_kopplung_ersetzt) + text);
}

}  // namespace

void kopplungen_erzeugen() {
  if (fehler_anzahl()) return;
  debug("  Kopplungen erzeugen");
  const Mpcliste spaeter = mpcs_umwandeln();
  Naehte naehte = naehte_beginnen();
  schalennormalen_bestimmen();
  randbedingungen_umwandeln(naehte, spaeter.naehte, fuehrende_zuerst(naehte));
  schnitte_halten(naehte);
  const std::vector<Balkenfuss> fuesse = balkenfuesse_bestimmen();  // joints count with the rotations of a row, and hold none
  const std::vector<int> mitgehende = geometrisch_nichtlinear() ? mitgehende_naehte() : std::vector<int>{};
  for (const int mpc : spaeter.naehte)
    naht_einbauen(naehte, mpc, !mitgehende.empty() && mitgehende[mpcknoten_lesen(mpc)[1]] == mpc);
  gehaltene_mitten_umwandeln(naehte, spaeter.gehaltene);
  netzraender_umwandeln(naehte);
  solid_als_schalen_verwenden();
  einbauen(naehte, "*SOLID SECTION");
  balkenfuesse_halten(fuesse);
  einbauen(naehte, "*BEAM SECTION");
  offene_nahtstellen_melden(naehte);
  if (kopplungs_anzahl() == 0) return;

  const std::vector<int> kopplung = kopplung_je_freiheitsgrad();
  if (fehler_anzahl()) return;
  kopplungen_ordnen(kopplung);
  if (fehler_anzahl()) return;
  ersetzte_vorgaben_melden(naehte);
  ersetzte_temperaturen_melden();
  hebelarme_neu_lesen();
  abhaengige_freiheitsgrade_bestimmen(false);
}

}  // namespace korvex
