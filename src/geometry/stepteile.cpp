/*
 * Works out which faces make up a component and where it stands in the whole. `Baugruppen` turns
 * the references of the file round, so that `stepteile_lesen` can go from a product to its shapes
 * and occurrences. It first collects the bodies of the products, then walks up through the
 * assemblies and makes one part of each body at each place, leaving out what another
 * representation shows already, and doubles. `stepkontexte_lesen` tells which context a record
 * counts in; the units have to be set up from it first, as placements are read in those of their
 * representation.
 */
#include "geometry/stepteile.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <set>

#include "geometry/stepdatei.h"
#include "geometry/stepgeometrie.h"

namespace korvex {

namespace {

using Verzeichnis = std::map<int, std::vector<int>>;

// Records of a kind by one of the numbers they refer to.
Verzeichnis verzeichnis_anlegen(const char* art, std::size_t feld) {
  Verzeichnis verzeichnis;
  for (const int nummer : stepsaetze_suchen(art)) verzeichnis[stepsatz_lesen(nummer).feld(art, feld).verweis].push_back(nummer);
  return verzeichnis;
}

const std::vector<int>& suchen(const Verzeichnis& verzeichnis, int nummer) {
  static const std::vector<int> keine;
  const auto ort = verzeichnis.find(nummer);
  return ort == verzeichnis.end() ? keine : ort->second;
}

// Turns without moving, as a direction needs it: the origin that `in_lage` adds is taken off
// again.
Vektor gedreht(const Achsen& lage, const Vektor& v) { return in_lage(lage, v) - lage.ursprung; }
Vektor zurueckgedreht(const Achsen& lage, const Vektor& v) {
  // Undoes `gedreht`, as long as the axes are perpendicular and of length one.
  return {punktprodukt(v, lage.x), punktprodukt(v, lage.y), punktprodukt(v, lage.z)};
}

// First `innen`, then `aussen`.
Achsen verkettet(const Achsen& innen, const Achsen& aussen) {
  // The order matters. With `innen` at (1, 0, 0) and `aussen` at (5, 0, 0), turned by 90 degrees
  // about z, the origin comes to (5, 1, 0); the other way round it would be (6, 0, 0).
  return {in_lage(aussen, innen.ursprung), gedreht(aussen, innen.x), gedreht(aussen, innen.y), gedreht(aussen, innen.z)};
}
Achsen umgekehrt(const Achsen& lage) {
  // The origin is turned back and negated, so that `lage` followed by its inverse gives
  // `am_ursprung`.
  return {-1. * zurueckgedreht(lage, lage.ursprung), zurueckgedreht(lage, {1, 0, 0}), zurueckgedreht(lage, {0, 1, 0}),
          zurueckgedreht(lage, {0, 0, 1})};
}

// Name, items and context of a representation.
const Stepwert& darstellungsfelder(const Stepsatz& s) { return s.teile.size() == 1 ? s.teile[0] : s.teil("REPRESENTATION"); }

// Placements stand in other representations than what they move, and may count in other units.
Achsen achsen_in_darstellung(int nummer, int darstellung) {
  einheiten_waehlen(darstellung);
  return achsen_lesen(nummer);
}

struct Baugruppen {
  // By the product that is used, not by the assembly that uses it: `plaetze_sammeln` goes from a
  // part upwards.
  Verzeichnis vorkommen = verzeichnis_anlegen("NEXT_ASSEMBLY_USAGE_OCCURRENCE", 4);
  Verzeichnis gestalt = verzeichnis_anlegen("PRODUCT_DEFINITION_SHAPE", 2);
  Verzeichnis lage = verzeichnis_anlegen("CONTEXT_DEPENDENT_SHAPE_REPRESENTATION", 1);
  // By either end, as `koerper_sammeln` follows a relationship in both directions.
  Verzeichnis verwandte[2] = {verzeichnis_anlegen("SHAPE_REPRESENTATION_RELATIONSHIP", 2),
                              verzeichnis_anlegen("SHAPE_REPRESENTATION_RELATIONSHIP", 3)};
  Verzeichnis darstellung = verzeichnis_anlegen("SHAPE_DEFINITION_REPRESENTATION", 1);
  Verzeichnis darstellung_der_gestalt = verzeichnis_anlegen("SHAPE_DEFINITION_REPRESENTATION", 0);
};

std::vector<int> darstellungen_suchen(const Baugruppen& b, int produkt) {
  std::vector<int> darstellungen;
  for (const int gestalt : suchen(b.gestalt, produkt))
    for (const int d : suchen(b.darstellung_der_gestalt, gestalt))
      darstellungen.push_back(stepsatz_lesen(d).feld("SHAPE_DEFINITION_REPRESENTATION", 1).verweis);
  return darstellungen;
}

bool steht_in_darstellung(const std::vector<int>& darstellungen, int lage) {
  return std::ranges::any_of(darstellungen, [=](int d) {
    const Stepsatz s = stepsatz_lesen(d);
    return std::ranges::any_of(darstellungsfelder(s)[1].liste, [=](const Stepwert& w) { return w.verweis == lage; });
  });
}

// Where an occurrence puts its product: the first placement comes to lie on the second one, unless that is the product's own.
Achsen lage_lesen(const Baugruppen& b, int vorkommen) {
  for (const int gestalt : suchen(b.gestalt, vorkommen))
    for (const int lage : suchen(b.lage, gestalt)) {
      const Stepsatz s = stepsatz_lesen(stepsatz_lesen(lage).feld("CONTEXT_DEPENDENT_SHAPE_REPRESENTATION", 0).verweis);
      const Stepsatz t = stepsatz_lesen(s.feld("REPRESENTATION_RELATIONSHIP_WITH_TRANSFORMATION", 0).verweis);
      int von = t.feld("ITEM_DEFINED_TRANSFORMATION", 2).verweis, nach = t.feld("ITEM_DEFINED_TRANSFORMATION", 3).verweis;
      const Stepsatz v = stepsatz_lesen(vorkommen);
      const std::vector<int> aussen = darstellungen_suchen(b, v.feld("NEXT_ASSEMBLY_USAGE_OCCURRENCE", 3).verweis),
                             innen = darstellungen_suchen(b, v.feld("NEXT_ASSEMBLY_USAGE_OCCURRENCE", 4).verweis);
      // If the second placement belongs to the product that is placed and the first doesn't, the
      // two are exchanged. When both or neither are found there, the order of the file stands.
      if (steht_in_darstellung(innen, nach) && !steht_in_darstellung(innen, von)) std::swap(von, nach);
      // With `von` at (0, 0, 10) and `nach` at (100, 0, 0), both unturned, the point (0, 0, 10)
      // goes to the origin and from there to (100, 0, 0). Without a known representation the units
      // are chosen by 0, where `stepkontexte_lesen` keeps the context of the first face.
      if (von && nach)
        return verkettet(umgekehrt(achsen_in_darstellung(von, innen.empty() ? 0 : innen[0])),
                         achsen_in_darstellung(nach, aussen.empty() ? 0 : aussen[0]));
    }
  return am_ursprung;
}

struct Platz {
  Achsen lage;
  std::string name;
};

// All places that a product has in the whole, through all assemblies that hold it.
void plaetze_sammeln(const Baugruppen& b, int produkt, const Platz& bisher, std::vector<int>& weg, std::vector<Platz>& plaetze) {
  // Places multiply from level to level: a bolt used 4 times in a wheel that is used twice has 8.
  // The limit keeps this from running away.
  constexpr std::size_t hoechstens = 100000;
  const std::vector<int>& vorkommen = suchen(b.vorkommen, produkt);
  if (vorkommen.empty() && plaetze.size() < hoechstens) plaetze.push_back(bisher);
  for (const int v : vorkommen) {
    if (std::ranges::find(weg, v) != weg.end() || plaetze.size() >= hoechstens) continue;  // an assembly that holds itself
    const Stepsatz s = stepsatz_lesen(v);
    const Stepwert& felder = s.teil("NEXT_ASSEMBLY_USAGE_OCCURRENCE");
    Platz platz = {verkettet(bisher.lage, lage_lesen(b, v)), bisher.name};
    // The occurrence nearest to the part gives the name; those further up fill it just when it is
    // still empty.
    if (platz.name.empty()) platz.name = felder[2].text.empty() ? felder[1].text : felder[2].text;
    weg.push_back(v);
    plaetze_sammeln(b, felder[3].verweis, platz, weg, plaetze);
    weg.pop_back();
  }
}

std::string produktname(int produktdefinition) {
  const int fassung = stepsatz_lesen(produktdefinition).feld("PRODUCT_DEFINITION", 2).verweis;
  const Stepsatz s = stepsatz_lesen(fassung);
  const Stepsatz produkt = s.teile.empty() ? Stepsatz() : stepsatz_lesen(s.teile[0][2].verweis);
  return produkt.feld("PRODUCT", 1).text;
}

// Shells stand in bodies, some of them turned over: those around a cavity.
void flaechen_sammeln(int nummer, bool umgedreht, int tiefe, std::vector<Steporientierung>& flaechen) {
  // Ends records that refer to each other in a circle. A solid with cavities needs depth 2: body,
  // oriented shell, shell.
  constexpr int groesste_tiefe = 6;
  const Stepsatz s = stepsatz_lesen(nummer);
  const std::string& art = s.art();
  if (tiefe > groesste_tiefe || s.teile.empty()) return;
  const Stepwert& felder = s.teile[0];
  const auto weiter = [&](const Stepwert& w, bool gedreht) { flaechen_sammeln(w.verweis, gedreht, tiefe + 1, flaechen); };
  if (art == "MANIFOLD_SOLID_BREP" || art == "BREP_WITH_VOIDS" || art == "FACETED_BREP") weiter(felder[1], umgedreht);
  if (art == "BREP_WITH_VOIDS" || art == "SHELL_BASED_SURFACE_MODEL")
    for (const Stepwert& schale : felder[art == "BREP_WITH_VOIDS" ? 2 : 1].liste) weiter(schale, umgedreht);
  // Two turns cancel out: a shell marked F in a body that is turned over already comes out
  // unturned.
  if (art == "ORIENTED_CLOSED_SHELL" || art == "ORIENTED_OPEN_SHELL") weiter(felder[2], umgedreht != (felder[3].text == "F"));
  if (art == "CLOSED_SHELL" || art == "OPEN_SHELL")
    for (const Stepwert& flaeche : felder[1].liste) flaechen.push_back({flaeche.verweis, umgedreht});
}

struct Koerper {
  Achsen lage;
  std::string name;  // of the product that is shown here; may be empty
  std::vector<Steporientierung> flaechen;
};
struct Darstellung {
  std::vector<Koerper> koerper;
  std::set<int> besuchte, eingesetzte;  // representations: of this one, and what it shows elsewhere
};

std::string produktname_der_darstellung(const Baugruppen& b, int darstellung) {
  for (const int d : suchen(b.darstellung, darstellung)) {
    const Stepsatz gestalt = stepsatz_lesen(stepsatz_lesen(d).feld("SHAPE_DEFINITION_REPRESENTATION", 0).verweis);
    if (std::string name = produktname(gestalt.feld("PRODUCT_DEFINITION_SHAPE", 2).verweis); !name.empty()) return name;
  }
  return "";
}

Darstellung darstellung_lesen(const Baugruppen& b, int nummer, std::vector<int>& weg);

// Some assemblies show the representations of their parts as pictures: what lies at the origin of the map comes to lie at its
// target.
void bild_einsetzen(const Baugruppen& b, const Stepwert& bild, int darstellung, std::vector<int>& weg, Darstellung& d) {
  constexpr std::size_t hoechstens = 100000;
  // A copy, since the record it stands in is gone at the end of this line.
  const Stepwert karte = stepsatz_lesen(bild[1].verweis).teil("REPRESENTATION_MAP");
  const int nummer = karte[1].verweis;
  // `weg` has the representations that are being read, so one that shows itself, even through
  // others, isn't entered again.
  if (!nummer || std::ranges::find(weg, nummer) != weg.end() || d.koerper.size() >= hoechstens) return;
  const Achsen lage =
      verkettet(umgekehrt(achsen_in_darstellung(karte[0].verweis, nummer)), achsen_in_darstellung(bild[2].verweis, darstellung));
  Darstellung innen = darstellung_lesen(b, nummer, weg);
  const std::string name = produktname_der_darstellung(b, nummer);
  for (Koerper& k : innen.koerper)
    d.koerper.push_back({verkettet(k.lage, lage), k.name.empty() ? name : k.name, std::move(k.flaechen)});
  // What the picture shows, directly or through further pictures, is marked for `stepteile_lesen`,
  // which leaves out the products it belongs to.
  d.eingesetzte.merge(innen.besuchte);
  d.eingesetzte.merge(innen.eingesetzte);
}

// The bodies of a representation, also of those that the file calls the same as it.
void koerper_sammeln(const Baugruppen& b, int nummer, std::vector<int>& weg, Darstellung& d) {
  if (!d.besuchte.insert(nummer).second) return;
  const Stepsatz s = stepsatz_lesen(nummer);
  for (const Stepwert& w : darstellungsfelder(s)[1].liste) {
    if (const Stepsatz bild = stepsatz_lesen(w.verweis); bild.art() == "MAPPED_ITEM") {
      bild_einsetzen(b, bild.teile[0], nummer, weg, d);
      continue;
    }
    std::vector<Steporientierung> flaechen;
    flaechen_sammeln(w.verweis, false, 0, flaechen);
    if (!flaechen.empty()) d.koerper.push_back({am_ursprung, "", std::move(flaechen)});
  }
  for (const int seite : {0, 1})
    for (const int verwandt : suchen(b.verwandte[seite], nummer)) {
      const Stepsatz v = stepsatz_lesen(verwandt);
      // The other end is field 3 - `seite`: a record found by field 2 leads on to field 3, and the
      // reverse. Records of several parts can carry a placement, as in `lage_lesen`, and join a
      // part to its assembly; followed here, they would give the assembly the bodies of its parts.
      if (v.teile.size() == 1) koerper_sammeln(b, v.teile[0][3 - seite].verweis, weg, d);
    }
}

Darstellung darstellung_lesen(const Baugruppen& b, int nummer, std::vector<int>& weg) {
  Darstellung d;
  weg.push_back(nummer);
  koerper_sammeln(b, nummer, weg, d);
  weg.pop_back();
  return d;
}

void verweise_sammeln(const Stepwert& wert, std::vector<int>& verweise) {
  if (wert.verweis) verweise.push_back(wert.verweis);
  for (const Stepwert& w : wert.liste) verweise_sammeln(w, verweise);
}

// Some files give a body as a solid and as a surface model. Both name the same faces in the same place, and would have twice its
// mass.
void doppelte_entfernen(std::vector<Stepteil>& teile) {
  std::set<std::array<double, 10>> vorhandene;  // number and place of a face
  std::erase_if(teile, [&](const Stepteil& teil) {
    const auto& [ursprung, x, y, z] = teil.lage;
    // The axis y is left out, as it follows from the other two.
    std::array<double, 10> schluessel = {0, ursprung.x, ursprung.y, ursprung.z, x.x, x.y, x.z, z.x, z.y, z.z};
    // Rounded to a millionth, so that noise doesn't make two places of one: 12.30000001 and 12.3
    // both become 12300000. The face number is entered afterwards and isn't scaled.
    for (double& wert : schluessel) wert = std::round(1e6 * wert);
    bool neu = false;
    for (const Steporientierung& f : teil.flaechen) schluessel[0] = f.flaeche, neu |= vorhandene.insert(schluessel).second;
    // One new face is enough to keep the whole part; it goes when all its faces are known at this
    // place.
    return !neu;
  });
}

}  // namespace

std::vector<Stepteil> stepteile_lesen() {
  const Baugruppen b;
  std::vector<int> produkte;
  std::vector<Darstellung> darstellungen;
  for (const int nummer : stepsaetze_suchen("SHAPE_DEFINITION_REPRESENTATION")) {
    const Stepsatz s = stepsatz_lesen(nummer);
    const Stepsatz gestalt = stepsatz_lesen(s.feld("SHAPE_DEFINITION_REPRESENTATION", 0).verweis);
    const int produkt = gestalt.feld("PRODUCT_DEFINITION_SHAPE", 2).verweis;
    if (!produkt) continue;  // names a body once more, for properties that are to be checked
    std::vector<int> weg;
    produkte.push_back(produkt);
    darstellungen.push_back(darstellung_lesen(b, s.feld("SHAPE_DEFINITION_REPRESENTATION", 1).verweis, weg));
  }
  // Complete before the first part is made, as an assembly may come later in the file than what it
  // shows.
  std::set<int> eingesetzte;
  for (const Darstellung& d : darstellungen) eingesetzte.insert(d.eingesetzte.begin(), d.eingesetzte.end());
  std::vector<Stepteil> teile;
  for (std::size_t i = 0; i < produkte.size(); ++i) {
    // What an assembly shows stands there, and not once more for itself.
    const std::set<int>& eigene = darstellungen[i].besuchte;
    if (std::ranges::any_of(eigene, [&](int nummer) { return eingesetzte.contains(nummer); })) continue;
    std::vector<int> weg;
    std::vector<Platz> plaetze;
    plaetze_sammeln(b, produkte[i], {am_ursprung, ""}, weg, plaetze);
    for (const Platz& platz : plaetze)
      for (const Koerper& k : darstellungen[i].koerper) {
        // The name of a pictured product comes first, then that of the occurrence, then that of
        // the product itself.
        std::string name = !k.name.empty() ? k.name : platz.name.empty() ? produktname(produkte[i]) : platz.name;
        if (name.empty()) name = TEIL_OHNE_NAMEN;
        // First the place of the body in its representation, then that of the product in the
        // whole. Two bodies at three places make six parts, so the faces are copied.
        teile.push_back({std::move(name), verkettet(k.lage, platz.lage), k.flaechen});
      }
  }
  doppelte_entfernen(teile);
  return teile;
}

std::unordered_map<int, int> stepkontexte_lesen() {
  std::unordered_map<int, int> kontexte;
  // The order counts: a record keeps the context of the first representation that reaches it, and
  // the plain kind comes last.
  for (const char* art :
       {"ADVANCED_BREP_SHAPE_REPRESENTATION", "FACETED_BREP_SHAPE_REPRESENTATION", "MANIFOLD_SURFACE_SHAPE_REPRESENTATION",
        "GEOMETRICALLY_BOUNDED_SURFACE_SHAPE_REPRESENTATION", "GEOMETRICALLY_BOUNDED_WIREFRAME_SHAPE_REPRESENTATION",
        "EDGE_BASED_WIREFRAME_SHAPE_REPRESENTATION", "SHELL_BASED_WIREFRAME_SHAPE_REPRESENTATION", "SHAPE_REPRESENTATION"})
    for (const int nummer : stepsaetze_suchen(art)) {
      const Stepsatz s = stepsatz_lesen(nummer);
      const Stepwert& felder = darstellungsfelder(s);
      const int kontext = felder[2].verweis;
      kontexte[nummer] = kontext;
      std::vector<int> offene;
      verweise_sammeln(felder[1], offene);
      while (!offene.empty()) {
        const int n = offene.back();
        offene.pop_back();
        if (!kontexte.try_emplace(n, kontext).second) continue;
        const Stepsatz teil = stepsatz_lesen(n);
        const bool flaeche = teil.hat("ADVANCED_FACE") || teil.hat("FACE_SURFACE");
        // 0 is no record number; here it keeps the context of the first face that is reached.
        // Nothing below a face is entered, as `flaechen_lesen` chooses the units by the number of
        // the face.
        if (flaeche) kontexte.try_emplace(0, kontext);
        if (flaeche || teil.hat("MAPPED_ITEM")) continue;  // which shows another representation
        for (const Stepwert& t : teil.teile) verweise_sammeln(t, offene);
      }
    }
  return kontexte;
}

}  // namespace korvex
