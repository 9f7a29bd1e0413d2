#include "contact/schmiegung.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <mutex>
#include <utility>

#include "contact/durchbiegung.h"
#include "contact/gegenueber.h"
#include "mesh/seiten.h"
#include "model/knoten.h"
#include "model/randbedingung.h"
#include "model/vektor.h"
#include "platform/faeden.h"

namespace korvex {

// By face, as far as someone has asked: several threads do.
struct Durchbiegungen {
  std::mutex sperre;
  std::unordered_map<int, double> bekannte;

  double lesen(int flaeche, const Knotenelemente& netz) {
    {
      const std::lock_guard schloss(sperre);
      if (const auto d = bekannte.find(flaeche); d != bekannte.end()) return d->second;
    }
    const double neu = durchbiegung(flaeche, netz);
    const std::lock_guard schloss(sperre);
    return bekannte.emplace(flaeche, neu).first->second;
  }
};

namespace {

// The face of the slave's own body that looks at the other one, 0 = none.
int zugewandte_seite(int slave, const Vektor& eben, bool am_blech, bool bewegt, const Slaveseiten& slaves) {
  std::pair<double, int> beste = {0, 0};
  for (const int flaeche : slaves.am_knoten.at(slave)) {
    if (!std::ranges::binary_search(slaves.ganze, flaeche)) continue;
    const double gleich = punktprodukt(seitennormale(seite_lesen(flaeche, bewegt), bewegt), eben);
    beste = std::min(beste, {am_blech || ist_blech(flaeche) ? -std::abs(gleich) : gleich, flaeche});
  }
  return beste.second;
}

// A coarse pin of six faces needs its rounder hole to show that it is round. Six flats in six flats are a key in its socket,
// where they fit: no end of a flat leans farther in than its middle is away. Two coarse circles whose meshes begin elsewhere
// would pinch each other.
bool ist_schluessel(const Formpunkte& eigene, const Formpunkte& seite, const Seitennormalen& runde) {
  constexpr double genau = 1e-3;
  if (!ist_schluesselseite(eigene, runde.eigene_anfangs) || !ist_schluesselseite(seite, runde.anfangs)) return false;
  const Vektor eben = seitennormale(seite, false), mitte = seitenmitte(eigene);
  const double platz = std::abs(punktprodukt(eben, mitte - knotenort(seite.knoten[1]))) + genau * seitengroesse(eigene);
  return std::all_of(eigene.knoten + 1, eigene.knoten + 1 + eigene.ecken,
                     [&](int k) { return std::abs(punktprodukt(eben, knotenort(k) - mitte)) < platz; });
}

// What the load bends counts as far as its body bends with it: a strip lies on its drum as on a round one, but a soft plate that
// a foot dents doesn't make the flat sole round.
Rundanteil rundung_gegen(const Rundseite& seite, Rundseite andere, int andere_flaeche, bool bewegt, const Kontaktseiten& seiten,
                         const Knotenelemente& netz) {
  if (ist_blech(andere_flaeche)) andere.anfangs = nullptr;
  const Rundanteil jetzt = gemeinsame_rundung(seite, andere, bewegt);
  if (!andere.verformt || !andere.anfangs) return jetzt;
  andere.seither = 0;
  const Rundanteil vorher = gemeinsame_rundung(seite, andere, bewegt);
  const auto gleich = [](const Rundteil& a, const Rundteil& b) { return a.uu == b.uu && a.uv == b.uv && a.vv == b.vv; };
  if (jetzt.ganz == vorher.ganz && gleich(jetzt.beide, vorher.beide)) return jetzt;
  andere.seither = seiten.durchbiegungen->lesen(andere_flaeche, netz);
  return gemeinsame_rundung(seite, andere, bewegt);
}

Rundung rundung_zwischen(int eigene_seite, int flaeche, double schraeg, bool bewegt, const Kontaktseiten& seiten,
                         const Knotenelemente& netz) {
  const Formpunkte seite = seite_lesen(flaeche, bewegt);
  Rundung r{.flaechen = &seiten.runde, .anteil = {}, .eigener = {}, .eigene = eigene_seite};
  if (!r.eigene) return r;
  const Formpunkte eigene = seite_lesen(r.eigene, bewegt);
  if (std::abs(punktprodukt(seitennormale(eigene, bewegt), seitennormale(seite, bewegt))) < schraeg) return r;
  if (seiten.eckige && ist_schluessel(seite_lesen(r.eigene), seite_lesen(flaeche), seiten.runde)) r.flaechen = &*seiten.eckige;
  const auto& [normalen, anfangs, eigene_normalen, eigene_anfangs] = *r.flaechen;
  r.anteil = rundung_gegen({seite, anfangs, false}, {eigene, eigene_normalen, seiten.verformt, &eigene_anfangs}, r.eigene, bewegt,
                           seiten, netz);
  r.eigener =
      rundung_gegen({eigene, eigene_anfangs, false}, {seite, normalen, seiten.verformt, &anfangs}, flaeche, bewegt, seiten, netz);
  return r;
}

}  // namespace

Slaveseiten slaveseiten_bestimmen(int satz, const Knotenelemente& netz) {
  Slaveseiten slaves;
  std::vector<int> knoten;
  for (const Kontaktpaar& p : kontaktpaare(satz)) slaves.am_knoten[p.knoten], knoten.push_back(p.knoten);
  for (const int flaeche : aussenseiten_an(knoten, netz)) {
    const Formpunkte seite = seite_lesen(flaeche);
    int dabei = 0;
    for (int i = 1; i <= seite.anzahl(); ++i)
      if (const auto slave = slaves.am_knoten.find(seite.knoten[i]); slave != slaves.am_knoten.end())
        slave->second.push_back(flaeche), ++dabei;
    if (dabei == seite.anzahl()) slaves.ganze.push_back(flaeche);
  }
  if (const int feiner = kontakt_des_randes(satz)) {
    const int* rb = randbedingungen_lesen(feiner);
    slaves.ganze.assign(rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1);
  }
  return slaves;
}

Kontaktseiten kontaktseiten_bestimmen(const std::vector<int>& flaechen, Slaveseiten slaves, bool verformt) {
  const auto normalen = [&](bool auch_schluessel) {
    constexpr std::size_t viele = 500;  // the normals of fewer faces are there before other threads are
    Seitennormalen n;
    Knotennormalen* const alle[] = {&n.normalen, &n.anfangs, &n.eigene, &n.eigene_anfangs};
    const auto bestimmen = [&](int i, int) {
      *alle[i] =
          knotennormalen_bestimmen(i < 2 ? flaechen : slaves.ganze,
                                   {.verformt = verformt && i % 2 == 0, .beidseitig = true, .auch_schluessel = auch_schluessel});
    };
    if (flaechen.size() + slaves.ganze.size() > viele)
      parallel_aufgaben(static_cast<int>(std::size(alle)), bestimmen);
    else
      for (int i = 0; i < std::ssize(alle); ++i) bestimmen(i, 0);
    return n;
  };
  Kontaktseiten k{normalen(true), {}, {}, std::make_shared<Durchbiegungen>(), verformt};
  if (k.runde.anfangs.schluessel && k.runde.eigene_anfangs.schluessel) k.eckige = normalen(false);
  k.slaves = std::move(slaves);
  return k;
}

// At a sharp edge two surfaces of the slave's body see the face, and the edge is as round as the rounder one:
//
//      \  ball   /
//    ▓▓▓\       /▓▓▓    the rim of a hole bends with the ball, though the flat side looks straighter at it than the wall does
//    ▓▓▓| '---' |▓▓▓
//
Rundung rundung_lesen(int slave, int flaeche, bool bewegt, const Kontaktseiten& seiten, const Knotenelemente& netz) {
  constexpr double schraeg = 0.5;  // the flat side of a sheet looks along the pin in its hole, and says nothing about it
  constexpr double scharf = 0.35, genau = 0.01;  // flats of a circle meet at up to 60 degrees
  const auto normale = [&](int f) { return seitennormale(seite_lesen(f, bewegt), bewegt); };
  const auto gemeinsam = [](const Rundung& r) { return r.anteil.beide.uu + r.anteil.beide.vv; };
  const Vektor eben = normale(flaeche);
  const int eigene = zugewandte_seite(slave, eben, ist_blech(flaeche), bewegt, seiten.slaves);
  Rundung r = rundung_zwischen(eigene, flaeche, schraeg, bewegt, seiten, netz);
  if (!eigene || r.anteil.ganz || ist_blech(eigene) || ist_blech(flaeche)) return r;
  for (const int f : seiten.slaves.am_knoten.at(slave)) {
    if (ist_blech(f) || !std::ranges::binary_search(seiten.slaves.ganze, f)) continue;
    if (punktprodukt(normale(f), normale(eigene)) > scharf) continue;
    const Rundung andere = rundung_zwischen(f, flaeche, 0, bewegt, seiten, netz);
    if (gemeinsam(andere) > gemeinsam(r) + genau) r = andere;
  }
  return r;
}

Schmiegung schmiegung_bestimmen(int satz, int slave, int flaeche, const Knotenelemente& netz) {
  const int* rb = randbedingungen_lesen(satz);
  const Kontaktseiten seiten = kontaktseiten_bestimmen(glatt_ausbreiten({rb + rb[KONTAKT_SEITEN], rb + rb[0] + 1}, {flaeche}),
                                                       slaveseiten_bestimmen(satz, netz), false);
  const Rundung rund = rundung_lesen(slave, flaeche, false, seiten, netz);
  return {seiten.slaves.ganze, rund.eigene, rund.anteil.ganz && rund.eigener.ganz};
}

}  // namespace korvex
