// The element types of ANSYS, and what their node lists mean here.
//
//          M                 A brick with repeated nodes is a lower shape:
//         /|\                  I J K K  M M M M   a tetrahedron   I J K M
//        / | \                 I J K K  M N O O   a wedge         I J K M N O
//       I--|--K                I J K L  M M M M   a pyramid       I J K L M
//        \ | /
//          J                 SOLID186 has its mid-side nodes behind the eight corners.
#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace korvex {

enum Ansysform {
  ANSYS_VIERECK,
  ANSYS_VIERECK_8,
  ANSYS_TETRAEDER,
  ANSYS_HEXAEDER,
  ANSYS_HEXAEDER_20,
  ANSYS_EBENE,
  ANSYS_LINIE,
  ANSYS_STAB
};

// Where the thickness of a shell stands: in its section, if it has one, or always in its real constants. A plane element has
// the thickness 1 when it has none there.
enum Dickenquelle { DICKE_REALWERTE, DICKE_QUERSCHNITT, DICKE_ODER_EINS };

struct Ansyselementart {
  int nummer;  // that of the name: 185 for SOLID185
  int knoten;
  int propertytyp;
  Ansysform form;
  Dickenquelle dicke = DICKE_REALWERTE;
};

constexpr int PLANE182 = 182, PLANE183 = 183;
constexpr int PLANE183_ROTATIONSSYMMETRISCH = 1830;  // becomes a solid without thickness
constexpr int PLANE182_ROTATIONSSYMMETRISCH = 1820;  // is not read
constexpr int MASS21 = 21;                           // nor is this

const Ansyselementart* ansyselementart(int nummer);  // null: elements of this type are not read
constexpr bool ist_ebenes_element(int nummer) { return nummer == PLANE183 || nummer == PLANE183_ROTATIONSSYMMETRISCH; }

// The corners {n, nodes} of face 1 to 6, without repeated ones. There are eight corners I to P, or four of a tetrahedron.
void ansysseite_lesen(std::span<const int> ecken, int seite, int* liste);

// Fills {type, number 0, property 0, count, nodes} from the nodes of ANSYS, 20 internal indices with 0 for none. Solids come
// out with positive volume; without all its mid-side nodes an element is linear. Returns what makes it none: a corner is
// missing, or there twice. Empty: it is one.
std::string_view ansys_elementknoten_anpassen(const Ansyselementart& art, std::span<const int> knoten, std::vector<int>& satz);

}  // namespace korvex
