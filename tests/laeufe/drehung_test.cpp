// The same model at many angles in space: nothing in nature knows where the global axes point. What leans on them, a frame, a
// material matrix or a support, shows here.
#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <numbers>

#include "laeufe/lauf.h"
#include "model/vektor.h"

using korvex::Vektor;

namespace {

constexpr double grad = std::numbers::pi / 180;

// Turns a vector about an axis of length 1.
struct Drehung {
  Vektor achse;
  double winkel;

  Vektor operator()(const Vektor& v) const {
    const Vektor quer = korvex::kreuzprodukt(achse, v);
    return v + std::sin(winkel) * quer + (1 - std::cos(winkel)) * korvex::kreuzprodukt(achse, quer);
  }
  Vektor zurueck(const Vektor& v) const { return Drehung{achse, -winkel}(v); }
};

std::string text(const Vektor& v, const char* trenner = ", ") {
  std::ostringstream s;
  s.precision(9);
  s << v.x << trenner << v.y << trenner << v.z;
  return s.str();
}

// The angle of the turned x axis in the surface with the turned z axis as its normal, as layers count it.
double faserwinkel(const Drehung& r) {
  const Vektor n = r({0, 0, 1}), x = std::abs(n.x) < 0.99999 ? Vektor{1, 0, 0} : Vektor{0, 0, 1};
  const Vektor e1 = x - korvex::punktprodukt(x, n) * n, faser = r({1, 0, 0});
  const double winkel =
      std::atan2(korvex::punktprodukt(korvex::kreuzprodukt(e1, faser), n), korvex::punktprodukt(e1, faser)) / grad;
  return winkel > 90 ? winkel - 180 : winkel < -90 ? winkel + 180 : winkel;
}

// A strip of three elements, 3 x 1 x 0.5, clamped at its beginning and pulled, bent and twisted at its end.
struct Form {
  const char *name, *typ;
  std::vector<Vektor> knoten;  // of an element, in units of its own lengths
  std::function<std::string(const Drehung&)> section;
};

const std::vector<Vektor> flaeche = {{0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {.5, 0, 0}, {1, .5, 0}, {.5, 1, 0}, {0, .5, 0}};
std::vector<Vektor> ecken(const std::vector<double>& hoehen) {
  std::vector<Vektor> liste;
  for (const double z : hoehen)
    for (int i = 0; i < 4; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, z});
  return liste;
}
std::vector<Vektor> zwanzig() {
  std::vector<Vektor> liste = ecken({0, .5});
  for (const double z : {0., .5})
    for (int i = 4; i < 8; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, z});
  for (int i = 0; i < 4; ++i) liste.push_back({flaeche[i].x, flaeche[i].y, .25});
  return liste;
}

const std::string
    stahl = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n",
    holz = "*MATERIAL, NAME=M\n*ELASTIC, TYPE=ENGINEERING CONSTANTS\n11000., 900., 500., 0.4, 0.4, 0.3, 700., 650.\n60.\n";

std::string gleich(const std::string& section, const Drehung&) { return stahl + section; }
auto immer(const char* section) { return std::bind_front(gleich, std::string(section)); }

std::string faserkoerper(const Drehung& r) {
  return holz + "*ORIENTATION, NAME=F\n" + text(r({0.8, 0.6, 0})) + ", " + text(r({-0.6, 0.8, 0})) +
         "\n*SOLID SECTION, ELSET=V, MATERIAL=M, ORIENTATION=F\n";
}
std::string faserblech(const Drehung& r) {
  return holz + "*ORIENTATION, NAME=F\n" + text(r({0.8, 0.6, 0})) + ", " + text(r({-0.6, 0.8, 0})) +
         "\n*SHELL SECTION, ELSET=V, MATERIAL=M, ORIENTATION=F\n0.5\n";
}
std::string lagen(const Drehung& r) {
  std::ostringstream s;
  s.precision(9);
  s << holz << "*MATERIAL, NAME=S\n*ELASTIC\n210000., 0.3\n*SHELL SECTION, ELSET=V, COMPOSITE\n0.1, 3, M, " << faserwinkel(r)
    << "\n0.3, 3, S, 0.\n0.1, 3, M, " << faserwinkel(r) << "\n";
  return s.str();
}
std::string winkelprofil(const Drehung& r) {
  return stahl + "*BEAM SECTION, ELSET=V, MATERIAL=M, SECTION=GENERAL\n0.5, 0.02, 0.01, 0.04, 0.03\n" + text(r({0, 1, 0})) + "\n";
}

const Form formen[] = {
    {"hexahedra", "C3D8", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"hexahedra with one point", "C3D8R", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"quadratic hexahedra", "C3D20", zwanzig(), immer("*SOLID SECTION, ELSET=V, MATERIAL=M\n")},
    {"wood", "C3D8", ecken({0, .5}), faserkoerper},
    {"solids as shells", "C3D8", ecken({0, .5}), immer("*SOLID SECTION, ELSET=V, MATERIAL=M, INTERNAL SHELL\n")},
    {"shells", "S4", ecken({0}), immer("*SHELL SECTION, ELSET=V, MATERIAL=M\n0.5\n")},
    {"quadratic shells", "S8R", flaeche, immer("*SHELL SECTION, ELSET=V, MATERIAL=M\n0.5\n")},
    {"layers", "S4", ecken({0}), lagen},
    {"sheets of wood", "S4", ecken({0}), faserblech},
    {"beams", "B31", {{0, 0, 0}, {1, 0, 0}}, winkelprofil},
};

struct Ergebnis {
  std::vector<Vektor> wege;        // turned back
  std::vector<double> spannungen;  // what does not depend on axes: of each output point the trace and the square of the tensor
};

Ergebnis rechnen(const Form& form, const Drehung& r) {
  std::map<std::array<double, 3>, int> nummern;
  std::ostringstream knoten, elemente, lager, lasten;
  for (int e = 0; e < 3; ++e) {
    elemente << e + 1;
    for (std::size_t i = 0; i < form.knoten.size(); ++i) {
      const Vektor p = form.knoten[i] + Vektor{1. * e, 0, 0};
      const auto [k, neu] = nummern.try_emplace({p.x, p.y, p.z}, static_cast<int>(nummern.size()) + 1);
      elemente << (i == 10 ? ",\n, " : ", ") << k->second;
      if (!neu) continue;
      knoten << k->second << ", " << text(r(p)) << "\n";
      if (p.x == 0) lager << k->second << ", 1, " << (form.typ[0] == 'C' ? 3 : 6) << "\n";
      const Vektor kraft = r({1 + p.y, 0.2 - p.z, 0.3 + 0.5 * p.y});
      const double komponenten[] = {kraft.x, kraft.y, kraft.z};
      for (int d = 0; d < 3 && p.x == 3; ++d) lasten << k->second << ", " << d + 1 << ", " << komponenten[d] << "\n";
    }
    elemente << "\n";
  }
  Lauf lauf;
  EXPECT_EQ(lauf.rechnen("*NODE\n" + knoten.str() + "*ELEMENT, TYPE=" + form.typ + ", ELSET=V\n" + elemente.str() +
                         form.section(r) + "*STEP\n*STATIC\n*BOUNDARY\n" + lager.str() + "*CLOAD\n" + lasten.str() +
                         "*NODE FILE\nU\n*EL FILE, POSITION=NODES\nS\n*END STEP\n"),
            0)
      << lauf.protokoll;
  Ergebnis ergebnis;
  for (const Lauf::Zeile& z : lauf.zeilen(231)) ergebnis.wege.push_back(r.zurueck(korvex::vektor(z.werte.data())));
  for (const int flaeche : {0, 1})
    for (const Lauf::Zeile& z : lauf.zeilen(599, flaeche)) {
      const std::vector<double>& s = z.werte;
      ergebnis.spannungen.push_back(s[0] + s[1] + s[2]);
      ergebnis.spannungen.push_back(
          std::sqrt(s[0] * s[0] + s[1] * s[1] + s[2] * s[2] + 2 * (s[3] * s[3] + s[4] * s[4] + s[5] * s[5])));
    }
  return ergebnis;
}

}  // namespace

TEST(Drehung, JedesModellRechnetInJederRichtungGleich) {
  const Drehung drehungen[] = {{{0, 0, 1}, 45 * grad},
                               {{0, 1, 0}, 90 * grad},  // the normal of a plate becomes the x axis
                               {{1, 0, 0}, 180 * grad},
                               {{2. / 3, -1. / 3, 2. / 3}, 37 * grad}};
  for (const Form& form : formen) {
    const Ergebnis gerade = rechnen(form, {{0, 0, 1}, 0});
    double weg = 0, spannung = 0;
    for (const Vektor& u : gerade.wege) weg = std::max(weg, korvex::laenge(u));
    for (const double s : gerade.spannungen) spannung = std::max(spannung, std::abs(s));
    ASSERT_GT(weg * spannung, 0) << form.name;
    for (const Drehung& r : drehungen) {
      SCOPED_TRACE(testing::Message() << form.name << " " << &r - drehungen);
      const Ergebnis gedreht = rechnen(form, r);
      ASSERT_EQ(gedreht.wege.size(), gerade.wege.size());
      ASSERT_EQ(gedreht.spannungen.size(), gerade.spannungen.size());
      for (std::size_t i = 0; i < gerade.wege.size(); ++i)
        EXPECT_LT(korvex::laenge(gedreht.wege[i] - gerade.wege[i]), 1e-5 * weg) << i;
      for (std::size_t i = 0; i < gerade.spannungen.size(); ++i)
        EXPECT_NEAR(gedreht.spannungen[i], gerade.spannungen[i], 1e-4 * spannung) << i;
    }
  }
}
