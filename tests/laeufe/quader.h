// Blocks of any solid element, on a grid that has the middles of all edges too: a place in it is counted in half elements.
//
//   const Quader fuss{.typ = "C3D20", .teile = {5, 5, 3}, .laenge = {12, 12, 11}, .erster = 200001};
//   fuss.netz("FUSS") + "*NSET, NSET=SOHLE\n" + fuss.ebene(2, 0)
//
// Of each element the first side is at the bottom and the second one at the top; tetrahedra have no such order.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <set>
#include <sstream>
#include <string>
#include <vector>

using Stelle = std::array<int, 3>;

struct Quader {
  std::string typ;
  std::array<int, 3> teile;
  std::array<double, 3> laenge = {1, 1, 1};
  std::array<double, 3> ecke = {0, 0, 0};
  int erster = 1;                                                 // number of the first node, and of the first element
  std::function<std::array<double, 3>(const Stelle&)> form = {};  // another place for each node

  bool ring = false;  // the second direction ends where it began

  int nummer(const Stelle& s) const {
    return erster + s[0] + (2 * teile[0] + 1) * (s[1] % (ring ? 2 * teile[1] : 1 << 30) + (2 * teile[1] + 1) * s[2]);
  }

  bool aus_tetraedern() const { return typ == "C3D4" || typ == "C3D10"; }

  std::vector<std::vector<Stelle>> elemente() const {
    constexpr Stelle ecken[] = {{0, 0, 0}, {2, 0, 0}, {2, 2, 0}, {0, 2, 0}, {0, 0, 2}, {2, 0, 2}, {2, 2, 2}, {0, 2, 2}};
    static const std::vector<std::vector<int>> hexaeder = {{0, 1, 2, 3, 4, 5, 6, 7}},
                                               tetraeder = {{0, 1, 2, 6}, {0, 2, 3, 6}, {0, 3, 7, 6},
                                                            {0, 7, 4, 6}, {0, 4, 5, 6}, {0, 5, 1, 6}},
                                               keile = {{0, 1, 2, 4, 5, 6}, {0, 2, 3, 4, 6, 7}};
    static const std::vector<std::array<int, 2>> hexaederkanten = {{0, 1}, {1, 2}, {2, 3}, {3, 0}, {4, 5}, {5, 6},
                                                                   {6, 7}, {7, 4}, {0, 4}, {1, 5}, {2, 6}, {3, 7}},
                                                 tetraederkanten = {{0, 1}, {1, 2}, {2, 0}, {0, 3}, {1, 3}, {2, 3}},
                                                 keilkanten = {{0, 1}, {1, 2}, {2, 0}, {3, 4}, {4, 5},
                                                               {5, 3}, {0, 3}, {1, 4}, {2, 5}};
    std::vector<std::vector<Stelle>> alle;
    for (int k = 0; k < teile[2]; ++k)
      for (int j = 0; j < teile[1]; ++j)
        for (int i = 0; i < teile[0]; ++i)
          for (const std::vector<int>& form : aus_tetraedern() ? tetraeder : typ == "C3D15" ? keile : hexaeder) {
            std::vector<Stelle>& e = alle.emplace_back();
            for (const int c : form) e.push_back({2 * i + ecken[c][0], 2 * j + ecken[c][1], 2 * k + ecken[c][2]});
            for (const auto& [p, q] : typ == "C3D10" ? tetraederkanten : typ == "C3D15" ? keilkanten : hexaederkanten)
              if (typ == "C3D10" || typ == "C3D15" || typ == "C3D20")
                e.push_back({(e[p][0] + e[q][0]) / 2, (e[p][1] + e[q][1]) / 2, (e[p][2] + e[q][2]) / 2});
          }
    return alle;
  }

  std::string netz(const std::string& elset) const {
    std::ostringstream text;
    text.precision(9);
    text << "*NODE\n";
    for (const Stelle& s : stellen()) {
      std::array<double, 3> ort = form ? form(s) : ecke;
      for (int a = 0; a < 3 && !form; ++a) ort[a] += laenge[a] * s[a] / (2 * teile[a]);
      text << nummer(s) << ", " << ort[0] << ", " << ort[1] << ", " << ort[2] << "\n";
    }
    text << "*ELEMENT, TYPE=" << typ << ", ELSET=" << elset << "\n";
    int element = erster;
    for (const std::vector<Stelle>& e : elemente()) {
      text << element++;
      for (std::size_t n = 0; n < e.size(); ++n) text << (n == 10 ? ",\n" : ", ") << nummer(e[n]);
      text << "\n";
    }
    return text.str();
  }

  // The lines of a set.
  template <class F>
  std::string knoten(F gehoert_dazu) const {
    std::string text;
    for (const Stelle& s : stellen())
      if (gehoert_dazu(s)) text += std::to_string(nummer(s)) + ",\n";
    return text;
  }

  std::string ebene(int achse, int stelle) const {
    return knoten([=](const Stelle& s) { return s[achse] == stelle; });
  }
  std::string alle() const {
    return knoten([](const Stelle&) { return true; });
  }

  // A pressure on the upper end, as lines of *DLOAD.
  std::string druck_von_oben(double druck) const {
    std::ostringstream text;
    int element = erster;
    for (const std::vector<Stelle>& e : elemente()) {
      const auto oben = [&](int c) { return e[c][2] == 2 * teile[2]; };
      if (aus_tetraedern() ? oben(1) && oben(2) && oben(3) : oben(4))
        text << element << (aus_tetraedern() ? ", P3, " : ", P2, ") << druck << "\n";
      ++element;
    }
    return text.str();
  }

  std::set<Stelle> stellen() const {
    std::set<Stelle> alle;
    for (const std::vector<Stelle>& e : elemente()) alle.insert(e.begin(), e.end());
    std::erase_if(alle, [this](const Stelle& s) { return ring && s[1] == 2 * teile[1]; });
    return alle;
  }
};
