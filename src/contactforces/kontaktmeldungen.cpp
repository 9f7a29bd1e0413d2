#include "contactforces/kontaktmeldungen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <span>
#include <string>
#include <vector>

#include "checks/lastpruefung.h"
#include "contact/kontaktpartner.h"
#include "contact/rundflaeche.h"
#include "contact/schmiegung.h"
#include "contactforces/beruehrung.h"
#include "contactforces/kontaktstellen.h"
#include "mesh/mpcgewichte.h"
#include "mesh/seiten.h"
#include "model/fensterwarnungen.h"
#include "model/knoten.h"
#include "model/protokoll.h"
#include "model/randbedingung.h"
#include "model/sets.h"
#include "model/text.h"
#include "model/topologie.h"
#include "model/vektor.h"

namespace korvex {

namespace {

// With the middles of its edges the face follows the arc, up to the little that a parabola lacks of it.
bool folgt_dem_bogen(const Formpunkte& seite, double rundung) {
  constexpr double rest = 0.1;
  return ersten_suchen(seite.mitten, [&](int i) {
           const Vektor sehnenmitte = 0.5 * (seite.punkt(i) + seite.punkt(naechste_ecke(seite, i)));
           return rundung < rest * laenge(seite.punkt(seite.ecken + i) - sehnenmitte);
         }) != 0;
}

// The next three tell one thing each of the places of a condition. True if they had to.

// Of two circles, flat triangles leave some nodes that overlap beside others with a gap. What was drawn to overlap does so at
// most of them, and about as much: that presses rightly. Only where the middles of edges lie on chords every overlap is told.
bool eckige_flaechen_melden(std::span<const Kontaktstelle> stellen, const Knotenelemente&) {
  constexpr double halb = 0.5;                    // of the deepest overlap: gaps up to so much count, too
  constexpr double kaum = 0.02;                   // of it: where no arc stands out more, it was drawn
  constexpr double eckig = 1e-4, gebogen = 5e-4;  // of the face
  const Kontaktstelle* tiefste = nullptr;
  for (const Kontaktstelle& s : stellen)
    if (s.rundung > 0 && s.abstand < (tiefste ? tiefste->abstand : 0)) tiefste = &s;
  if (!tiefste) return false;

  const double ueberschneidung = -tiefste->abstand;
  std::vector<double> abstaende;
  double rundung = 0;
  for (const Kontaktstelle& s : stellen)
    if (s.rundung > 0 && s.abstand < halb * ueberschneidung)
      abstaende.push_back(s.abstand), rundung = std::max(rundung, s.rundung);
  if (rundung < kaum * ueberschneidung) return false;
  const auto mittlerer = abstaende.begin() + std::ssize(abstaende) / 2;
  std::ranges::nth_element(abstaende, mittlerer);

  const Formpunkte seite = seite_lesen(kontaktflaeche_lesen(*tiefste));
  const bool sehnen = seite.mitten && !folgt_dem_bogen(seite, rundung);
  if (ueberschneidung < (sehnen ? eckig : gebogen) * seitengroesse(seite)) return false;
  if (!sehnen && *mittlerer < -halb * ueberschneidung) return false;
  berechnung_fehler(
      WARNUNG, std::string(kontakt_eckig) +
                   formatiert("\n sie ueberschneiden sich am Knoten > %i < um > %.2e <, ihre Ecken stehen um > %.2e < ab\n"
                              " (eine gleiche Teilung beider Netze oder quadratische Elemente mit gebogenen Kanten vermeiden es)",
                              knotennummer_lesen(slave_lesen(*tiefste)), ueberschneidung, rundung));
  return true;
}

bool halbe_blechdicke_melden(std::span<const Kontaktstelle> stellen, const Knotenelemente& netz) {
  const auto abstand = [](const Kontaktstelle& s) { return std::abs(s.abstand); };
  const Kontaktstelle& naechste = *std::ranges::min_element(stellen, {}, abstand);
  const double spalt = abstand(naechste);
  const int flaeche = kontaktflaeche_lesen(naechste);
  if (!ist_halbe_blechdicke(spalt, slave_lesen(naechste), flaeche, netz)) return false;
  berechnung_fehler(WARNUNG,
                    std::string(blech_ueber_kontakt) +
                        formatiert("\n am Knoten > %i < ist ein Spalt von > %.2e <, denn Bleche beruehren mit ihren Knoten\n"
                                   " (mit SMALL SLIDING gilt er als geschlossen)",
                                   knotennummer_lesen(slave_lesen(naechste)), spalt));
  return true;
}

// Of a round side: how near a face and those beside it come to a flat one, which goes on beyond its edges, and how near their
// arcs do. `hin` leads to them.
//
//      .  o-------o  .      What was drawn by its circle touches in the middle of a chord, or anywhere on it.
//       ' .  _  . '
//   -----------------
//
struct Kreisabstand {
  double eckig = 1e300, rund = 1e300;
};

Kreisabstand kreisabstand_bestimmen(int flaeche, std::vector<int> seite, const Formpunkte& ebene, const Vektor& hin) {
  constexpr int schritte = 8;  // over the face
  const Formpunkte mitte = seite_lesen(flaeche);
  const std::vector<int> oberflaechen = oberflaechen_bestimmen(seite, knotennormalen_bestimmen(seite, {.beidseitig = true}));
  const int diese = oberflaechen[std::ranges::find(seite, flaeche) - seite.begin()];
  std::size_t i = 0;
  std::erase_if(seite, [&](int) { return oberflaechen[i++] != diese; });
  const Knotennormalen normalen = knotennormalen_bestimmen(seite, {.beidseitig = true});
  const auto ecken = [](const Formpunkte& f) { return std::span(f.knoten + 1, f.ecken); };
  Kreisabstand naechster;
  for (const int andere : seite) {
    const Formpunkte f = seite_lesen(andere);
    if (std::ranges::find_first_of(ecken(f), ecken(mitte)) == ecken(f).end()) continue;
    const double sinn = punktprodukt(seitennormale(f, false), hin) < 0 ? -1 : 1;
    for (int s = 0; s < (schritte + 1) * (schritte + 1); ++s) {
      const auto ort = [](int schritt) { return static_cast<float>(schritt) / schritte; };
      const float lokal[] = {ort(s % (schritte + 1)), ort(s / (schritte + 1)), 0};
      if (!ueber_der_seite(f.ecken, lokal, 1e-5f)) continue;
      float gewichte[groesste_seite];
      formgewichte_berechnen(f, lokal, gewichte);
      Vektor weg{0, 0, 0};
      for (int k = 1; k <= f.anzahl(); ++k)
        weg = weg + static_cast<double>(gewichte[k - 1]) * (knotenort(f.knoten[k]) - knotenort(ebene.knoten[1]));
      const double eckig = punktprodukt(weg, hin), rund = eckig + sinn * rundung_bestimmen(f, normalen, gewichte);
      naechster.eckig = std::min(naechster.eckig, eckig);
      naechster.rund = std::min(naechster.rund, rund);
    }
  }
  return naechster;
}

// A roller that was drawn by its circle stands on its plate with a gap, as wide as the circle stands out over the mesh. True if
// it was told.
bool flachen_bogen_melden(std::span<const Kontaktstelle> stellen, const Knotenelemente& netz) {
  constexpr double genau = 0.1, merklich = 1e-4;
  const Kontaktstelle& naechste = *std::ranges::min_element(stellen, {}, &Kontaktstelle::abstand);
  const int *rb = randbedingungen_lesen(naechste.satz), flaeche = rb[std::abs(naechste.flaeche)], slave = slave_lesen(naechste);
  const Formpunkte seite = seite_lesen(flaeche);
  const double kleinster = merklich * seitengroesse(seite);
  if (naechste.abstand < kleinster) return false;
  const std::vector<int> flaechen(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  const auto [ganze, eigene, beide_rund] = schmiegung_bestimmen(naechste.satz, slave, flaeche, netz);
  if (!eigene || beide_rund) return false;  // a shaft has as much play as its circle
  const auto abstand = [](int runde, const std::vector<int>& ihre, const Formpunkte& ebene, const Vektor& hin) {
    const Vektor n = seitennormale(ebene, false);
    return kreisabstand_bestimmen(runde, ihre, ebene, (punktprodukt(n, hin) < 0 ? -1. : 1.) * n);
  };
  const Kreisabstand dieser = abstand(eigene, ganze, seite, schub(naechste)),
                     anderer = abstand(flaeche, flaechen, seite_lesen(eigene), -1 * schub(naechste));
  const double boegen = dieser.eckig - dieser.rund + anderer.eckig - anderer.rund;  // two rollers have one each
  for (const Kreisabstand& a : {dieser, anderer}) {
    if (a.eckig < kleinster || std::abs(a.eckig - boegen) > genau * a.eckig) continue;
    berechnung_fehler(
        WARNUNG,
        std::string(kreis_ueber_kontakt) +
            formatiert("\n am Knoten > %i < ist ein Spalt von > %.2e <, so weit stehen runde Flaechen ueber ihr Netz hinaus\n"
                       " (quadratische Elemente mit gebogenen Kanten beruehren mit ihrem Kreis)",
                       knotennummer_lesen(slave), a.eckig));
    return true;
  }
  return false;
}

}  // namespace

void anfangslage_melden() {
  const Knotenelemente netz = knotenelemente_bestimmen();
  constexpr std::array arten = {eckige_flaechen_melden, halbe_blechdicke_melden, flachen_bogen_melden};
  std::array<int, arten.size()> gemeldet = {};  // the last contact that it was told of: its other records say the same
  for (std::size_t i = 0; i < laufzustand.kontakt.stellen.size();) {
    const Beruehrung b = beruehrung_ab(i);
    const int kontakt = erster_kontaktsatz(b.stellen[0].satz);
    for (std::size_t art = 0; art < arten.size(); ++art)
      if (gemeldet[art] != kontakt && arten[art](b.stellen, netz)) gemeldet[art] = kontakt;
    i += b.stellen.size();
  }
  const std::vector<Kontaktstelle>& stellen = laufzustand.kontakt.stellen;
  if (std::ranges::any_of(stellen, [](const Kontaktstelle& s) { return ueberschneidet(s, s.abstand); })) return;
  // Far from the origin a press fit is no larger than what coordinates are rounded by, and the run computes with either.
  constexpr double nichts = 1e-12;
  const bool gerundet = std::ranges::any_of(
      stellen, [](const Kontaktstelle& s) { return s.abstand < -nichts * laenge(knotenort(slave_lesen(s))); });
  fehlende_wirkung_melden(gerundet ? nur_gerundetes_wirkt : nichts_wirkt);
}

void wirkungslose_kontakte_melden() {
  for (const int i : wirkungslose_kontakte()) {
    const int* rb = randbedingungen_lesen(i);
    const bool zu_tief = laufzustand.gefundene_kontakte[i] == ZU_TIEF;
    berechnung_fehler(WARNUNG, std::string(zu_tief ? kontakt_zu_tief : kontakt_ohne_gegenueber) +
                                   formatiert("\n die Knotensets > %s < und > %s <\n (%s)", knotensetname(rb[KONTAKT_SLAVE]),
                                              knotensetname(rb[KONTAKT_MASTER]),
                                              zu_tief ? "getrennt gezeichnet und zusammengeschoben druecken sie aufeinander"
                                                      : "sie brauchen die Flaechen, die sich beruehren sollen"));
  }
}

}  // namespace korvex
