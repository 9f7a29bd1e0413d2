/*
 * Checks the formula evaluator against tables of fixed cases and against bc. The tables fix
 * values, refusals, the mistakes that are explained to the user, and variables. For the comparison
 * a generator writes each random formula twice, once in either language; bc computes all of its
 * lines in one run, and the results are matched by position. Each formula is then tried again with
 * a bracket missing, which has to be refused.
 */
#include "toolkit/formel.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <random>
#include <vector>

namespace korvex {
namespace {

// An error returns 1 and sets the value to 0. Max and min with one argument compare it with 0, so
// MIN(3) is 0. A decimal comma directly in such a lone argument is refused, since MIN(2,5) could
// mean two numbers, while max(1,5;0,5) is clear and gives 1.5. The sum with 16777216 gives 1 only
// if it is computed in more than float precision.
TEST(Formel, WerteUndFehler) {
  struct {
    std::string text;
    double wert;
    int ergebnis;
  } faelle[] = {
      {"2+3*4", 14, 0},
      {"(2+3)*4", 20, 0},
      {"10-4-3", 3, 0},
      {"8/2/2", 2, 0},
      {"-2*3", -6, 0},
      {"2*-3", -6, 0},
      {"2--3", 5, 0},
      {"2*(-3)", -6, 0},
      {"-(-2.500000)", 2.5, 0},
      {"1,5+1.5", 3, 0},
      {" 1 2 + 3 ", 15, 0},
      {".", 0, 0},
      {"sin(pi/2)", 1, 0},
      {"PI", 3.1415927f, 0},
      {"quad(-3)", 9, 0},
      {"sign(-1e0)", 0, 1},
      {"sign(-2)+sign(0)", -1, 0},
      {"MAX(1;2)", 2, 0},
      {"MIN(3)", 0, 0},
      {"max(min(1;2);0)", 1, 0},
      {"max(-1)", 0, 0},
      {"16777216+1-16777216", 1, 0},
      {"", 0, 0},
      {"   ", 0, 0},
      {std::string(250, '(') + "1", 0, 1},
      {"1" + std::string(254, ' '), 1, 0},
      {"2(3)*4", 0, 1},
      {"2*(3)4", 0, 1},
      {"2PI", 0, 1},
      {"2*", 0, 1},
      {"1.5.2", 0, 1},
      {"1e5", 0, 1},
      {"SQRT(-1)", 0, 1},
      {"1/0", 0, 1},
      {"1/0.0000000001", 0, 1},
      {"MAX(1;2;3)", 0, 1},
      {"(1+2", 0, 1},
      {"1+2)", 0, 1},
      {"()", 0, 1},
      {"sin 1", 0, 1},
      {"sinh(1)", 0, 1},
      {"x", 0, 1},
      {"1;2", 0, 1},
      {"max(0,800-3)", 0, 1},
      {"MIN(2,5)", 0, 1},
      {"max(1,5;0,5)", 1.5, 0},
      {"max(abs(-1,5))", 1.5, 0},
      {"max(0;min(1,5;3))", 1.5, 0},
      {"max(min(0,5);2)", 0, 1},
      {"2*/3", 0, 1},
  };
  for (const auto& f : faelle) {
    // No case yields 77, so a value that was not written shows up.
    float wert = 77;
    EXPECT_EQ(kwFunktion(f.text, &wert), f.ergebnis) << f.text;
    EXPECT_FLOAT_EQ(wert, static_cast<float>(f.wert)) << f.text;
  }
  float wert = 77;
  // 255 characters are the limit, as the case with 254 blanks shows. A longer text is refused
  // before the value is touched.
  EXPECT_EQ(kwFunktion(std::string(256, '1'), &wert), 1);
  EXPECT_EQ(wert, 77);
}

// What other programs read, and what the user hears about it.
TEST(Formel, Irrtuemer) {
  // Only the two mistakes are looked for, not validity: the unfinished "(1+" gets KEIN_IRRTUM as
  // well. The e in $x1e2 belongs to a name and is no exponent.
  const struct {
    const char* text;
    Formelirrtum irrtum;
  } faelle[] = {
      {"9.81e-6*max(0;800-$z)", MIT_EXPONENT},
      {"2+1E5", MIT_EXPONENT},
      {"0.00000981 * max(0, 800-$z)", KOMMA_STATT_SEMIKOLON},
      {"max(0;min($x,2))", KOMMA_STATT_SEMIKOLON},
      {"0,5*max(0,5;$z)", KEIN_IRRTUM},
      {"2*exp(1)+$x1e2+$txye-5", KEIN_IRRTUM},
      {"e", KEIN_IRRTUM},
      {"(1+", KEIN_IRRTUM},
      {"", KEIN_IRRTUM},
  };
  for (const auto& f : faelle) EXPECT_EQ(kwFormelirrtum(f.text), f.irrtum) << f.text;
}

TEST(Formel, Variablen) {
  // Upper and lower case are the same, in the list and in the formula. A name is read to its end:
  // $s1 is 4 and not $s followed by 1, and $x1 is an error although X exists.
  const Variable variablen[] = {{"X", -2.5f}, {"y", 1.5e-6f}, {"S1", 4}, {"s", 3}, {"TXY", 7}};
  struct {
    const char* text;
    double wert;
    int ergebnis;
  } faelle[] = {
      {"2*$x", -5, 0},  {"2-$X", 4.5, 0}, {"$Y*1000000", 1.5, 0}, {"$s1 + $S", 7, 0}, {"sqrt(quad($txy))", 7, 0},
      {"$ x", -2.5, 0}, {"$z", 0, 1},     {"$x1", 0, 1},          {"$x$y", 0, 1},     {"$", 0, 1},
      {"x", 0, 1},      {"$x2", 0, 1},    {"2$x", 0, 1},          {"$txyz", 0, 1},    {"max($x;$s)", 3, 0},
  };
  for (const auto& f : faelle) {
    float wert = 77;
    EXPECT_EQ(kwFunktion(f.text, &wert, variablen), f.ergebnis) << f.text;
    EXPECT_FLOAT_EQ(wert, static_cast<float>(f.wert)) << f.text;
  }
}

// One random formula in the language of the evaluator and in that of bc.
struct Paar {
  std::string kw, bc;
};
Paar operator+(const Paar& a, const Paar& b) { return {a.kw + b.kw, a.bc + b.bc}; }
Paar gleich(const std::string& text) { return {text, text}; }

// Builds a formula from the top down: a sum of products of terms, where a term may hold a sum
// again. The depth falls with each nesting, and at 0 there are only numbers, which ends the
// recursion.
struct Dichter {
  std::mt19937 zufall{1};
  int wuerfeln(int n) { return static_cast<int>(zufall() % n); }

  bool mit_komma = true;
  // The whole part is 1 to 99, so a number is never 0 and can serve as a divisor. Only the
  // evaluator's text may get the comma: 12,7 stands beside 12.7.
  Paar zahl() {
    const std::string vor = std::to_string(1 + wuerfeln(99)), nach = std::to_string(wuerfeln(1000));
    return wuerfeln(2) ? gleich(vor) : Paar{vor + (wuerfeln(2) && mit_komma ? "," : ".") + nach, vor + "." + nach};
  }
  // Restores the earlier state instead of simply switching commas on, because calls can be nested.
  Paar ohne_komma(int tiefe) {
    const bool vorher = std::exchange(mit_komma, false);
    const Paar p = summe(tiefe);
    mit_komma = vorher;
    return p;
  }
  // Arguments stay where the function is defined, and small where its value would hang on their last digits.
  Paar funktion(int tiefe) {
    // The logarithm of 1 + x² exists for every x and grows slowly: x = 3 gives about 2.3, x = 1000
    // only about 13.8.
    const Paar x = summe(tiefe - 1), klein = Paar{"log(1+quad(", "l(1+q("} + x + gleich("))");
    switch (wuerfeln(11)) {
      case 0: return Paar{"sin(", "s("} + klein + gleich(")");
      case 1: return Paar{"COS(", "c("} + klein + gleich(")");
      // The cosine lies between -1 and 1, where the tangent has no pole.
      case 2: return Paar{"tan(cos(", "t(c("} + klein + gleich("))");
      case 3: return Paar{"Exp(sin(", "e(s("} + klein + gleich("))");
      case 4: return klein;
      case 5: return Paar{"sqrt(abs(", "sqrt(b("} + x + gleich("))");
      case 6: return Paar{"sign(", "v("} + x + gleich(")");
      case 7: return Paar{"PI", "(4*a(1))"};
      case 8: return Paar{"max(", "m("} + x + Paar{";", ","} + summe(tiefe - 1) + gleich(")");
      case 9: return Paar{"min(", "n("} + x + Paar{";", ","} + summe(tiefe - 1) + gleich(")");
      // The evaluator adds the 0 itself, bc has to be given it. Commas are kept out because a lone
      // argument with one is refused.
      default: return Paar{"max(", "m("} + ohne_komma(tiefe - 1) + Paar{")", ",0)"};
    }
  }
  Paar glied(int tiefe) {
    const int art = tiefe > 0 ? wuerfeln(5) : 0;
    // bc takes two minus signs in a row for its decrement operator, so 2--3 is handed to it as
    // 2-(-3).
    if (art == 4) return Paar{"-", "(-"} + glied(tiefe - 1) + Paar{"", ")"};
    return art < 2 ? zahl() : art == 2 ? gleich("(") + summe(tiefe - 1) + gleich(")") : funktion(tiefe);
  }
  Paar produkt(int tiefe) {
    Paar p = glied(tiefe);
    // Divides by plain numbers only, as a bracket or function might come to 0.
    for (int i = wuerfeln(3); i > 0; --i) p = wuerfeln(2) ? p + gleich("*") + glied(tiefe) : p + gleich("/") + zahl();
    return p;
  }
  Paar summe(int tiefe) {
    Paar p = produkt(tiefe);
    for (int i = wuerfeln(3); i > 0; --i) p = p + gleich(wuerfeln(2) ? "+" : "-") + produkt(tiefe);
    return p;
  }
};

// What bc makes of the lines, one value each.
std::vector<double> bc_werte(const std::string& zeilen) {
  const std::string datei = std::filesystem::temp_directory_path() / ("korvex_formel_" + std::to_string(std::random_device()()));
  // The stream is a temporary, so the file is written and closed before bc opens it. The final
  // quit keeps bc from waiting for standard input.
  std::ofstream(datei) << "scale=20\ndefine t(x){return s(x)/c(x)}\ndefine q(x){return x*x}\n"
                          "define b(x){if(x<0)return -x;return x}\n"
                          "define v(x){if(x>10^-9)return 1;if(x<-(10^-9))return -1;return 0}\n"
                          "define m(x,y){if(x>y)return x;return y}\ndefine n(x,y){if(x<y)return x;return y}\n"
                       << zeilen << "quit\n";
  std::vector<double> werte;
  // Length 0 stops bc from breaking long numbers over several lines, which would spoil the count.
  // Its error messages come in as lines too.
  FILE* bc = popen(("BC_LINE_LENGTH=0 bc -l " + datei + " 2>&1").c_str(), "r");
  for (char zeile[1000]; bc && std::fgets(zeile, sizeof zeile, bc);) werte.push_back(std::strtod(zeile, nullptr));
  if (bc) pclose(bc);
  std::filesystem::remove(datei);
  return werte;
}

TEST(Formel, ZufaelligeFormelnWieBc) {
  Dichter dichter;
  std::vector<std::string> formeln;
  std::string zeilen;
  while (formeln.size() < 10000) {
    const Paar p = dichter.summe(4);
    // The evaluator would refuse it for its length alone.
    if (p.kw.size() > 255) continue;
    formeln.push_back(p.kw);
    zeilen += p.bc + "\n";
  }
  const std::vector<double> soll = bc_werte(zeilen);
  ASSERT_EQ(soll.size(), formeln.size()) << "is bc installed?";
  for (std::size_t i = 0; i < formeln.size(); ++i) {
    float wert;
    ASSERT_EQ(kwFunktion(formeln[i], &wert), 0) << formeln[i];
    // The relative part allows for float precision, the small constant for results near 0.
    ASSERT_NEAR(wert, soll[i], 1e-6 * std::abs(soll[i]) + 1e-12) << formeln[i];
    // Without one of its brackets it is no formula any more.
    const std::size_t klammer = formeln[i].find_last_of("()");
    if (klammer == std::string::npos) continue;
    formeln[i].erase(klammer, 1);
    ASSERT_EQ(kwFunktion(formeln[i], &wert), 1) << formeln[i];
  }
}

}  // namespace
}  // namespace korvex
