#include "contact/kontaktpartner.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <span>
#include <utility>

#include "contact/maschenweite.h"
#include "mesh/seiten.h"
#include "model/element.h"
#include "model/knoten.h"
#include "model/mathe.h"
#include "model/property.h"
#include "model/topologie.h"

namespace korvex {

namespace {

std::pair<int, int> kante(const Formpunkte& f, int i) { return std::minmax({f.knoten[i], f.knoten[naechste_ecke(f, i)]}); }

double gleiche_richtung(const Vektor& a, const Vektor& b) { return punktprodukt(a, b) / (laenge(a) * laenge(b)); }

Kontaktpartner partner_bilden(const Nahtpartner& naht) {
  Kontaktpartner s;
  s.flaechen = aussenseiten(naht.seiten);
  for (const int flaeche : s.flaechen) s.formen.push_back(seite_lesen(flaeche));
  s.suche = seitensuche_bilden(s.flaechen);
  s.knoten = naht.knoten;
  return s;
}

// ---- Who looks at whom

// Marks the faces on both sides that look at each other. Those of coarse meshes may lie over each other with their corners alone.
void blicke_suchen(const Kontaktpartner& von, const Kontaktpartner& nach, std::vector<char>& sehende,
                   std::vector<char>& gesehene) {
  constexpr double schraeg = 0.1;
  const auto suchen = [&](std::size_t i, const Vektor& punkt) {
    const int gegenueber = nach.flaeche_unter(punkt);
    if (gegenueber < 0) return;
    const auto j = static_cast<std::size_t>(gegenueber);
    const double gleich = gleiche_richtung(flaechenvektor(von.formen[i]), flaechenvektor(nach.formen[j]));
    if ((ist_blech(von.flaechen[i]) || ist_blech(nach.flaechen[j]) ? -std::abs(gleich) : gleich) < -schraeg)
      sehende[i] = gesehene[j] = 1;
  };
  for (std::size_t i = 0; i < von.formen.size(); ++i) {
    suchen(i, seitenmitte(von.formen[i]));
    for (int k = 1; !sehende[i] && k <= von.formen[i].ecken; ++k) suchen(i, von.formen[i].punkt(k));
  }
}

// Far from the other side a mesh may be as fine as it likes.
double maschenweite_bestimmen(const Kontaktpartner& s, const std::vector<char>& dabei) {
  const bool alle = std::ranges::count(dabei, 1) == 0;
  double summe = 0, anzahl = 0;
  for (std::size_t f = 0; f < s.formen.size(); ++f)
    if (alle || dabei[f]) summe += laenge(flaechenvektor(s.formen[f])), ++anzahl;
  return summe / std::max(anzahl, 1.);
}

bool parallel(const Vektor& a, const Vektor& b) {
  constexpr double genau = 1e-3;
  return laenge(kreuzprodukt(a, b)) < genau * laenge(a) * laenge(b);
}

// The normal of a side that is flat where it looks at the other one, else 0.
Vektor ebene_bestimmen(const Kontaktpartner& s, const std::vector<char>& dabei) {
  Vektor eben{0, 0, 0};
  for (std::size_t f = 0; f < s.formen.size(); ++f) {
    if (!dabei[f]) continue;
    if (laenge(eben) == 0) eben = flaechenvektor(s.formen[f]);
    if (!parallel(eben, flaechenvektor(s.formen[f]))) return {0, 0, 0};
  }
  return eben;
}

// Of the faces that lie along this plane the area for each of their nodes, 0 = there are none. Flat on flat only forces count,
// and nodes in the middle of edges carry more than corners: pressed at its corners alone, a face of eight nodes gives way too
// easily. Sheets bend over each other's edges, which count for more.
double knotenweite_bestimmen(const Kontaktpartner& s, const std::vector<char>& dabei, const Vektor& eben) {
  double summe = 0, anzahl = 0;
  for (std::size_t f = 0; f < s.formen.size(); ++f)
    if (const Vektor n = flaechenvektor(s.formen[f]); dabei[f] && !ist_blech(s.flaechen[f]) && parallel(eben, n))
      summe += laenge(n), anzahl += s.formen[f].anzahl();
  return summe / std::max(anzahl, 1.);
}

bool ist_feiner(const Kontaktpartner& seite, const Kontaktpartner& andere) {  // one without faces gives the nodes, too
  constexpr double deutlich = 0.9;
  return seite.maschenweite < deutlich * andere.maschenweite;
}

bool liegt_darueber(const Kontaktpartner& s, const Kontaktpartner& flaechen) {
  return std::ranges::any_of(s.knoten, [&](int k) { return flaechen.flaeche_unter(knotenort(k)) >= 0; });
}

// ---- Whose nodes can hand on an even pressure

// What a node of a face with four edges bears of it.
double druckanteil(const Formpunkte& f, int i) {
  if (!f.mitten) return 1. / 4;
  return i > f.ecken ? 1. / 3 : -1. / 12;
}

// On the faces that lie along a plane, or on all where it is 0. Sheets have none, as they bend over each other's edges, nor have
// triangles, whose nodes don't stand in rows.
void druck_verteilen(Kontaktpartner& s, const std::vector<char>& dabei, const Vektor& eben) {
  double weiten = 0, anzahl = 0;
  for (std::size_t f = 0; f < s.formen.size(); ++f) {
    const Formpunkte& form = s.formen[f];
    if (!dabei[f] || (laenge(eben) > 0 && !parallel(eben, flaechenvektor(form)))) continue;
    if (ist_blech(s.flaechen[f]) || form.ecken == 3) {
      s.druck.clear();
      return;
    }
    const double flaeche = laenge(flaechenvektor(form));
    for (int i = 1; i <= form.anzahl(); ++i) s.druck[form.knoten[i]] += flaeche * druckanteil(form, i);
    weiten += seitengroesse(form) / (form.mitten ? 2 : 1), ++anzahl;
  }
  s.knotenabstand = weiten / std::max(anzahl, 1.);
}

// What of an even pressure comes to the wrong nodes of the master, as a part of all. 0: there is nothing to compare.
double fehlverteilung(const Kontaktpartner& slave, const Kontaktpartner& master) {
  std::map<int, double> kommt_an;
  for (const auto& [k, kraft] : slave.druck) {
    const int flaeche = master.flaeche_unter(knotenort(k));
    if (flaeche < 0) continue;
    Formpunkte form = master.formen[static_cast<std::size_t>(flaeche)];
    formpunkt_setzen(form, 0, k);
    float gewichte[groesste_seite];
    if (!formgewichte_bestimmen(form, gewichte)) continue;
    for (int i = 1; i <= form.anzahl(); ++i) kommt_an[form.knoten[i]] += kraft * static_cast<double>(gewichte[i - 1]);
  }
  double falsch = 0, summe = 0;
  for (const auto& [k, kraft] : master.druck)
    if (slave.flaeche_unter(knotenort(k)) >= 0) falsch += std::abs(kommt_an[k] - kraft), summe += std::abs(kraft);
  return summe > 0 ? falsch / summe : 0;
}

// Where rows of nodes lie over each other, those between them get no force, and bulge into the other part. They do so the more,
// the wider apart the rows are.
//
//   slave    o-----------o-----------o
//   master   o-----x-----o-----x-----o       x  gets through
//
// The other way round each node has a force. A little is always amiss, and doesn't change who gives the nodes.
bool laesst_knoten_aus(const Kontaktpartner& slave, const Kontaktpartner& master) {
  constexpr double spuerbar = 0.6, weiter = 1.5, deutlich = 0.6;
  if (slave.knotenabstand <= weiter * master.knotenabstand) return false;
  const double so = fehlverteilung(slave, master);
  if (so < spuerbar) return false;
  const double umgekehrt = fehlverteilung(master, slave);
  return umgekehrt > 0 && umgekehrt * master.knotenabstand < deutlich * so * slave.knotenabstand;
}

}  // namespace

int Kontaktpartner::flaeche_unter(const Vektor& punkt) const {
  float xyz[3];
  ablegen(punkt, xyz);
  const Flaechentreffer t = naechste_flaeche(suche, xyz);
  return t.flaeche && ueber_der_seite(formen[static_cast<std::size_t>(t.flaeche) - 1].ecken, t.lokal) ? t.flaeche - 1 : -1;
}

std::array<Kontaktpartner, 2> kontaktpartner_bestimmen(const Nahtpartner& erste, const Nahtpartner& zweite) {
  std::array<Kontaktpartner, 2> s = {partner_bilden(erste), partner_bilden(zweite)};
  std::vector<char> dabei[] = {std::vector<char>(s[0].formen.size()), std::vector<char>(s[1].formen.size())};
  blicke_suchen(s[0], s[1], dabei[0], dabei[1]);
  blicke_suchen(s[1], s[0], dabei[1], dabei[0]);
  // One flat side is enough: of the other one, those faces count that lie along it.
  const Vektor erste_ebene = ebene_bestimmen(s[0], dabei[0]),
               eben = laenge(erste_ebene) > 0 ? erste_ebene : ebene_bestimmen(s[1], dabei[1]);
  const double weiten[] = {knotenweite_bestimmen(s[0], dabei[0], eben), knotenweite_bestimmen(s[1], dabei[1], eben)};
  const bool flach = weiten[0] > 0 && weiten[1] > 0;
  for (std::size_t i = 0; i < s.size(); ++i) {
    s[i].maschenweite = flach ? weiten[i] : maschenweite_bestimmen(s[i], dabei[i]);
    druck_verteilen(s[i], dabei[i], flach ? eben : Vektor{});
    if (std::ranges::count(dabei[i], 1) > 0) s[i].knoten.clear();
    for (std::size_t f = 0; f < dabei[i].size(); ++f)
      if (const Formpunkte& form = s[i].formen[f]; dabei[i][f])
        s[i].knoten.insert(s[i].knoten.end(), form.knoten + 1, form.knoten + 1 + form.anzahl());
  }
  return s;
}

bool gibt_die_knoten(const Kontaktpartner& seite, const Kontaktpartner& andere) {
  const bool feiner = ist_feiner(seite, andere);
  const Kontaktpartner &slave = feiner ? seite : andere, &master = feiner ? andere : seite;
  const bool daneben = !liegt_darueber(slave, master) && liegt_darueber(master, slave);
  return feiner != (daneben || laesst_knoten_aus(slave, master));
}

bool ist_stellenweise_feiner(const Kontaktpartner& master, const Kontaktpartner& slave) {
  if (ist_feiner(master, slave)) return false;
  std::map<int, int> am_knoten;  // one of its faces
  for (std::size_t f = 0; f < master.formen.size(); ++f)
    for (int i = 1; i <= master.formen[f].ecken; ++i) am_knoten.emplace(master.formen[f].knoten[i], master.flaechen[f]);
  const Maschenweiten hier = maschenweiten_bestimmen(master.flaechen), dort = maschenweiten_bestimmen(slave.flaechen);
  return std::ranges::any_of(am_knoten, [&](const auto& k) {
    const auto& [knoten, flaeche] = k;
    const int gegenueber = slave.flaeche_unter(knotenort(knoten));
    if (gegenueber < 0) return false;
    Formpunkte unten = slave.formen[static_cast<std::size_t>(gegenueber)];
    formpunkt_setzen(unten, 0, knoten);
    float gewichte[groesste_seite];
    return formgewichte_bestimmen(unten, gewichte) &&
           hier.am_knoten(flaeche, knoten)
               .feiner_als(
                   dort.an_stelle(slave.flaechen[static_cast<std::size_t>(gegenueber)], std::span(gewichte, unten.anzahl())));
  });
}

std::vector<int> kontaktrand_bestimmen(const Kontaktpartner& s) {
  constexpr double eben = 1e-3;
  std::map<std::pair<int, int>, std::vector<std::size_t>> an_kante;  // by its ends the faces
  for (std::size_t f = 0; f < s.formen.size(); ++f)
    for (int i = 1; i <= s.formen[f].ecken; ++i) an_kante[kante(s.formen[f], i)].push_back(f);
  std::set<int> knoten;
  for (std::size_t n = 0; n < s.formen.size(); ++n) {
    const Formpunkte& f = s.formen[n];
    const bool blech = ist_blech(s.flaechen[n]);
    const Vektor hinein = flaechenvektor(f);  // a sheet may have it to either side
    for (int i = 1; i <= f.ecken; ++i) {
      const auto geht_weiter = [&](std::size_t andere) {
        const double gleich = gleiche_richtung(hinein, flaechenvektor(s.formen[andere]));
        if (andere == n || blech) return andere != n && std::abs(gleich) > glatt_weiter;
        return gleich > glatt_weiter && gleiche_richtung(hinein, seitenmitte(s.formen[andere]) - f.punkt(i)) < eben;
      };
      if (std::ranges::any_of(an_kante.at(kante(f, i)), geht_weiter)) continue;
      knoten.insert({f.knoten[i], f.knoten[naechste_ecke(f, i)]});
      if (f.mitten) knoten.insert(f.knoten[f.ecken + i]);
    }
  }
  return {knoten.begin(), knoten.end()};
}

bool ist_halbe_blechdicke(double spalt, int knoten, int flaeche, const Knotenelemente& netz) {
  constexpr double genau = 0.01;
  const auto halbe_dicke = [](int element) { return schalendicke(elementproperty_lesen(element)) / 2; };
  const double unten = halbe_dicke(flaeche / 10);
  double oben = 0;
  for (const int e : netz.am_knoten(knoten)) oben = std::max(oben, halbe_dicke(e));
  return std::ranges::any_of(std::array{oben, unten, oben + unten},
                             [&](double dicke) { return dicke > 0 && std::abs(spalt - dicke) < genau * dicke; });
}

}  // namespace korvex
