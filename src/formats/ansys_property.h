// What the attributes of an element stand for: its type, material, real constants and section.
//
//   Ansysmerkmale m = ansysmerkmale_einlesen();              // "ET,2,SOLID186", "MP,EX,1,70000", ...
//   ansyselementtyp_bestimmen(m, 2)->nummer == 186;
//   ansys_property_bestimmen(m, {.typ = 2, .material = 1}, 17);  // PSOLID_2 of MP_1, made when there is none yet
//
// Other attributes make another property, with the material behind its name: PSOLID_2_3.
#pragma once

#include <array>
#include <map>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "formats/ansys_elementart.h"
#include "model/vektor.h"

namespace korvex {

// Numbers of the file, not indices.
struct Elementattribute {
  int typ = 0, material = 0, real = 0, querschnitt = 0;
  auto operator<=>(const Elementattribute&) const = default;
};

// SECTYPE with its data, a row for each layer of a shell. What a row does not have is 0.
struct Ansysquerschnitt {
  std::string_view art, form;  // "BEAM", "RECT"
  std::vector<std::vector<float>> daten;
};

struct Ansysmaterial {
  int reihenfolge;
  std::array<float, 6> werte = {0, 0.3f};  // E, Poisson's ratio, density, expansion, E along y and z; 0 = missing
  int zeile = 0;                           // of EY or EZ
};

struct Ansysmerkmale {
  std::unordered_map<int, Ansysmaterial> materialwerte;
  std::unordered_map<int, int> materialien;   // to the index
  std::unordered_map<int, int> elementtypen;  // to the number of the name
  std::unordered_set<int> ebene_dehnung;      // element types whose thickness can't shrink; here it does
  std::unordered_map<int, float> realwerte;   // to the first value of the set
  std::unordered_set<int> belegte_realwerte;  // sets with a value other than 0
  std::unordered_set<int> ungleiche_dicken;   // sets whose values 2 to 4 differ from the first, as thicknesses at the corners
  std::unordered_map<int, Ansysquerschnitt> querschnitte;
  std::map<Elementattribute, std::vector<int>> properties;  // several, where beams of one section are turned differently
  std::unordered_map<std::string, int> namen;               // how many properties share a name and differ by a number
};

Ansysmerkmale ansysmerkmale_einlesen();
const Ansyselementart* ansyselementtyp_bestimmen(const Ansysmerkmale& merkmale, int typ);  // null: not defined, or not read

//     z   K        The orientation node K of a beam from I to J lies in the plane of its axes x and z. Both have length 1;
//     |            without such a node they are 0.
//     I-----J x
struct Balkenachsen {
  Vektor x{}, z{};
};
int ansys_property_bestimmen(Ansysmerkmale& merkmale, const Elementattribute& attribute, int zeile,
                             const Balkenachsen& achsen = {});  // the line is that of the element

}  // namespace korvex
