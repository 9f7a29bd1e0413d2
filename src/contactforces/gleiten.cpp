#include "contactforces/gleiten.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>
#include <vector>

#include "contactforces/beruehrung.h"
#include "contactforces/drehlager.h"
#include "mesh/seiten.h"
#include "model/einstellungen.h"
#include "model/koerper.h"
#include "model/laufzustand.h"
#include "model/randbedingung.h"

namespace korvex {

namespace {

constexpr double weit = 0.02;  // of a face

// What a contact knows of one body: over what it has moved, and how.
struct Gleitkoerper {
  Kasten gebiet, wege;
  double groesse = 1e300;  // of the smallest face that it gives

  void aufnehmen(int knoten) {
    for (const bool verformt : {false, true}) gebiet.aufnehmen(knotenort(knoten, verformt));
    wege.aufnehmen(verschiebung(knoten));
  }
};

// What slides off one part may land on another one: there it is sought before they are within reach. `a` gives the nodes.
bool sind_sich_begegnet(const Gleitkoerper& a, const Gleitkoerper& b, bool gleitet) {
  const Vektor hin = b.wege.oben - a.wege.unten, her = a.wege.oben - b.wege.unten;
  const double weg = std::max({hin.x, hin.y, hin.z, her.x, her.y, her.z});
  const auto reichen = [](const Kasten& k, const Kasten& l) {
    return k.unten.x <= l.oben.x && k.unten.y <= l.oben.y && k.unten.z <= l.oben.z;
  };
  return weg > weit * b.groesse && (gleitet || (reichen(a.gebiet, b.gebiet) && reichen(b.gebiet, a.gebiet)));
}

bool sind_sich_begegnet(int satz, const std::vector<int>& koerper, const std::vector<char>& gleitet) {
  std::set<std::pair<int, int>> bekannte;
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen)
    if (erster_kontaktsatz(s.satz) == satz)
      bekannte.insert(std::minmax(koerper[slave_lesen(s)], koerper[seite_lesen(kontaktflaeche_lesen(s)).knoten[1]]));
  std::map<int, Gleitkoerper> eigene, andere;
  for (const Kontaktpaar& p : kontaktpaare(satz)) eigene[koerper[p.knoten]].aufnehmen(p.knoten);
  const int* rb = randbedingungen_lesen(satz);
  for (int i = rb[KONTAKT_SEITEN]; i <= rb[0]; ++i) {
    const Formpunkte seite = seite_lesen(rb[i]);
    Gleitkoerper& k = andere[koerper[seite.knoten[1]]];
    k.groesse = std::min(k.groesse, seitengroesse(seite));
    for (int e = 1; e <= seite.ecken; ++e) k.aufnehmen(seite.knoten[e]);
  }
  return std::ranges::any_of(eigene, [&](const auto& a) {
    return std::ranges::any_of(andere, [&](const auto& b) {
      return a.first != b.first && !bekannte.contains(std::minmax(a.first, b.first)) &&
             sind_sich_begegnet(a.second, b.second, gleitet[a.first] || gleitet[b.first]);
    });
  });
}

// A pin that turns in its hole finds there what it has left. An open place counts, too: beside the face may stand a higher one.
bool gleitet_weiter(const Kontaktstelle& s) {
  return randbedingungstyp_lesen(s.satz) == R_KONTAKT && laenge(s.geglitten) > weit &&
         laenge(ohne_drehung(s.satz, slave_lesen(s), kontaktflaeche_lesen(s), s.geglitten)) > weit;
}

}  // namespace

bool folgt_den_knoten(int satz) {
  return randbedingungstyp_lesen(satz) == R_KONTAKT &&
         (geometrisch_nichtlinear() || laufzustand.kontakt.gleitende.contains(erster_kontaktsatz(satz)));
}

std::set<int> gleitende_suchen() {
  std::set<int> gleitende;
  if (geometrisch_nichtlinear()) return gleitende;
  const std::vector<int> koerper = elementkoerper_bestimmen(), verbundene = verbundene_koerper_bestimmen();
  std::vector<char> gleitet(verbundene.size());  // by node: its part does, or what hangs on it
  for (const Kontaktstelle& s : laufzustand.kontakt.stellen) {
    if (!gleitet_weiter(s)) continue;
    gleitende.insert(erster_kontaktsatz(s.satz));
    for (const int k : {slave_lesen(s), seite_lesen(kontaktflaeche_lesen(s)).knoten[1]}) gleitet[verbundene[k]] = 1;
  }
  for (std::size_t k = 1; k < gleitet.size(); ++k) gleitet[k] = gleitet[verbundene[k]];
  for (int i = 1; i <= randbedingungen_anzahl(); ++i)
    if (randbedingungstyp_lesen(i) == R_KONTAKT && erster_kontaktsatz(i) == i && !folgt_den_knoten(i) &&
        sind_sich_begegnet(i, koerper, gleitet))
      gleitende.insert(i);
  return gleitende;
}

bool den_knoten_folgen_lassen(std::set<int> kontakte) {
  std::set<int>& gleitende = laufzustand.kontakt.gleitende;
  const std::size_t bisher = gleitende.size();
  gleitende.merge(kontakte);
  return gleitende.size() > bisher;
}

}  // namespace korvex
