// Meshes that a run takes as they are, though nobody can have meant them so.
#include <gtest/gtest.h>

#include <array>
#include <map>
#include <sstream>

#include "laeufe/lauf.h"
#include "laeufe/quader.h"
#include "model/fensterwarnungen.h"

namespace {

using Ort = std::array<int, 3>;

// Elements by the places of their corners. Parts share the nodes where they meet, unless `getrennt` keeps them apart there.
struct Netz {
  // The key is the place together with the part, so two parts can each have a node of their own at
  // one place. The value is the node number, from 1 upwards in the order of first use.
  std::map<std::pair<Ort, int>, int> nummern;
  std::ostringstream knoten, elemente;
  int element = 0;

  int nummer(const Ort& o, int teil) {
    // size() is read before the insertion, so the first node gets 1 and the numbers have no gaps.
    // A known key keeps its number, and `neu` lets its line be written only once.
    const auto [eintrag, neu] = nummern.try_emplace({o, teil}, static_cast<int>(nummern.size()) + 1);
    if (neu) knoten << eintrag->second << ", " << o[0] << ", " << o[1] << ", " << o[2] << "\n";
    return eintrag->second;
  }
  // `teil` is asked corner by corner, so one element can have corners of different parts, as a
  // merged joint needs. The order of `ecken` becomes the node order of the element, which decides
  // its faces and where the normal of a shell points.
  void anfuegen(const std::vector<Ort>& ecken, const std::function<int(const Ort&)>& teil) {
    elemente << ++element;
    for (const Ort& o : ecken) elemente << ", " << nummer(o, teil(o));
    elemente << "\n";
  }
  // `dabei` gets the part as well as the place, so that a set can take just one of two nodes at
  // the same place.
  std::string set(const std::string& name, const std::function<bool(const Ort&, int)>& dabei) const {
    std::string text = "*NSET, NSET=" + name + "\n";
    for (const auto& [wo, nummer] : nummern)
      if (dabei(wo.first, wo.second)) text += std::to_string(nummer) + "\n";
    return text;
  }
  // `section` is the bare card name and gets its parameters here. The 2. below it is the thickness
  // of shells, the one BlechAlsHaut measures its heights against.
  std::string deck(const std::string& typ, const std::string& section) const {
    return "*NODE\n" + knoten.str() + "*ELEMENT, ELSET=TEIL, TYPE=" + typ + "\n" + elemente.str() + section +
           ", ELSET=TEIL, MATERIAL=STAHL\n2.\n*MATERIAL, NAME=STAHL\n*ELASTIC\n210000., 0.3\n";
  }
};

// Names the node sets FEST and ENDE, so a deck has to define both before this is appended.
constexpr char schritt[] = "*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3, 0.\n*CLOAD\nENDE, 3, 1.\n*NODE FILE\nU\n*END STEP\n";

}  // namespace

// What 'Inkompatible Netze' writes at x = 12: each node of one part hangs on the face of the other one that it lies on, with
// edges h, and all corners of this are named. `bis`: only those up to this z.
std::string angehaengt(const Netz& netz, int teil, int h, int bis = 12) {
  std::string text;
  for (const auto& [wo, knoten] : netz.nummern) {
    const auto [x, y, z] = wo.first;
    // Only nodes of `teil` on the joint hang. With bis = 0 just those on the edge z = 0 are left.
    if (x != 12 || z > bis || wo.second != teil) continue;
    text += korvex::formatiert(
        "*COUPLING, REF NODE=%i, CONSTRAINT NAME=RBE3_TIE_%i, SURFACE NAME=RBE3_TIE_%i\n*DISTRIBUTING\n1, 3\n"
        "*SURFACE, NAME=RBE3_TIE_%i, TYPE=NODE\n",
        knoten, knoten, knoten, knoten);
    // Lower corner of the face that holds the node. The integer division rounds down to a multiple
    // of h. At the rim, y = 12, this would start a face beyond the block, so it is capped: at 9
    // for h = 3, at 6 for h = 6.
    const int unten = std::min(y / h * h, 12 - h), links = std::min(z / h * h, 12 - h);
    // Bilinear weights, which add up to 1. With h = 6 a node at y = 3, z = 3 gets 0.25 from each
    // corner. With h = 3 one at y = 6, z = 0 gets 1 from the corner it lies on, and the three
    // zeros are written too. at() throws unless the other part has nodes of its own on a grid of
    // h, so the parts must be apart and both meshed before.
    for (const int i : {unten, unten + h})
      for (const int j : {links, links + h})
        text +=
            korvex::formatiert("%i, %f\n", netz.nummern.at({{x, i, j}, 1 - teil}),
                               (1 - std::abs(y - i) / static_cast<double>(h)) * (1 - std::abs(z - j) / static_cast<double>(h)));
  }
  return text;
}

// Two blocks of 12 x 12 x 12 that meet at x = 12, of elements with these edges.
TEST(Netzwarnungen, HalbOffeneNaht) {
  // The order counts: `teil` below takes everything from ERSTES_HAENGT on as apart.
  enum Naht { VERSCHMOLZEN, GETRENNT, RISS, ERSTES_HAENGT, ZWEITES_HAENGT, KANTE_HAENGT };
  // Merged blocks of 6 and 3 share only the nodes on the grid of 6; the finer ones between, as at
  // y = 3, have no partner. With 4 and 3 only the places 0 and 12 coincide. Hanging the coarse
  // nodes on the finer faces leaves those same nodes between free, so a warning is due as well;
  // hanging the finer ones on the coarse faces holds them all.
  const struct {
    int kante1, kante2;
    Naht naht;
    std::string verbindung;
    bool warnung;
  } faelle[] = {{6, 3, VERSCHMOLZEN, "", true},
                {4, 3, VERSCHMOLZEN, "", true},
                {6, 3, VERSCHMOLZEN, "*CONTACT, NAME=NAHT, FIXED\nERSTES, ZWEITES\n", false},
                {6, 3, GETRENNT, "", false},
                {6, 3, GETRENNT, "*CONTACT, NAME=NAHT\nERSTES, ZWEITES\n", false},
                {6, 3, ERSTES_HAENGT, "", true},
                {6, 2, ERSTES_HAENGT, "", true},
                {6, 3, ZWEITES_HAENGT, "", false},
                {4, 4, ZWEITES_HAENGT, "", false},
                {6, 3, KANTE_HAENGT, "", false},
                {3, 3, VERSCHMOLZEN, "", false},
                {3, 3, RISS, "", false}};
  for (const auto& f : faelle) {
    Netz netz;
    for (const int block : {0, 1}) {
      const int h = block ? f.kante2 : f.kante1;
      const auto teil = [&](const Ort& o) {
        // At x = 12 the block number keeps the nodes apart and 0 merges them. With RISS and edges
        // of 3 the nodes at z = 0, 3 and 6 are shared, those at 9 and 12 are doubled.
        return o[0] != 12 ? block : f.naht == GETRENNT || f.naht >= ERSTES_HAENGT || (f.naht == RISS && o[2] > 6) ? block : 0;
      };
      for (int x = 12 * block; x < 12 * block + 12; x += h)
        for (int y = 0; y < 12; y += h)
          for (int z = 0; z < 12; z += h)
            netz.anfuegen({{x, y, z},
                           {x + h, y, z},
                           {x + h, y + h, z},
                           {x, y + h, z},
                           {x, y, z + h},
                           {x + h, y, z + h},
                           {x + h, y + h, z + h},
                           {x, y + h, z + h}},
                          teil);
    }
    // Has to wait until both blocks are meshed, since angehaengt looks up nodes of both. The edge
    // passed is that of the block that holds, not of the one that hangs.
    const std::string naht = f.naht == ERSTES_HAENGT    ? angehaengt(netz, 0, f.kante2)
                             : f.naht == ZWEITES_HAENGT ? angehaengt(netz, 1, f.kante1)
                             : f.naht == KANTE_HAENGT   ? angehaengt(netz, 0, f.kante2, 0)
                                                        : f.verbindung;
    Lauf lauf;
    // FEST takes both outer faces, x = 0 and x = 24, so neither block can drift away when the
    // joint is open. ENDE is inside the first block, x = 6 for edges of 6. In a merged mesh all
    // nodes at x = 12 count as part 0, even those that only the second block has, and so they fall
    // into ERSTES.
    lauf.rechnen(netz.deck("C3D8R", "*SOLID SECTION") + netz.set("FEST", [](const Ort& o, int) { return o[0] % 24 == 0; }) +
                 netz.set("ENDE", [](const Ort& o, int) { return o[0] > 0 && o[0] < 12; }) +
                 netz.set("ERSTES", [](const Ort& o, int t) { return o[0] < 12 || (o[0] == 12 && t == 0); }) +
                 netz.set("ZWEITES", [](const Ort& o, int t) { return o[0] > 12 || (o[0] == 12 && t == 1); }) + naht + schritt);
    // Without this, a run that broke off early would pass the cases that expect no warning.
    EXPECT_NE(lauf.protokoll.find("erfolgreich"), std::string::npos) << lauf.protokoll;
    EXPECT_EQ(lauf.protokoll.find(korvex::naht_halb_offen) != std::string::npos, f.warnung)
        << f.kante1 << " " << f.kante2 << " " << f.naht << " " << f.verbindung << lauf.protokoll;
  }
}

// A closed box of shells with a thickness of 2. Only where it is no higher than this it is a sheet.
TEST(Netzwarnungen, BlechAlsHaut) {
  for (const int hoehe : {2, 4, 20}) {
    Netz netz;
    // Elements of 4 x 4 on the large faces, and one over the height. The divisions below come out
    // whole, which integer places need.
    const Ort teile = {10, 6, 1}, laenge = {40, 24, hoehe};
    // `a` is the axis across the face, the other two follow it in a circle. Faces that meet ask
    // for the same places in the same part, so they share nodes and the box is closed.
    for (int a = 0; a < 3; ++a)
      for (const int seite : {0, 1})
        for (int i = 0; i < teile[(a + 1) % 3]; ++i)
          for (int j = 0; j < teile[(a + 2) % 3]; ++j) {
            std::vector<Ort> ecken;
            for (const auto& [u, v] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
              Ort& o = ecken.emplace_back();
              o[a] = seite * laenge[a];
              o[(a + 1) % 3] = (i + u) * laenge[(a + 1) % 3] / teile[(a + 1) % 3];
              o[(a + 2) % 3] = (j + v) * laenge[(a + 2) % 3] / teile[(a + 2) % 3];
            }
            // Swapping the second and fourth corner walks round the element the other way and
            // turns its normal, so neighbours within a face point to opposite sides.
            if ((i + j) % 2) std::swap(ecken[1], ecken[3]);  // whoever numbers them has no order in mind
            netz.anfuegen(ecken, [](const Ort&) { return 0; });
          }
    Lauf lauf;
    lauf.rechnen(netz.deck("S4", "*SHELL SECTION") + netz.set("FEST", [](const Ort& o, int) { return o[0] == 0; }) +
                 netz.set("ENDE", [](const Ort& o, int) { return o[0] == 40; }) + schritt);
    EXPECT_NE(lauf.protokoll.find("erfolgreich"), std::string::npos) << lauf.protokoll;
    EXPECT_EQ(lauf.protokoll.find(korvex::blech_als_haut) != std::string::npos, hoehe == 2) << hoehe << lauf.protokoll;
  }
}

// Two shells on the same nodes close on each other at every edge. Nobody has drawn them as a body.
TEST(Netzwarnungen, DoppelteSchaleHatEineWarnung) {
  Netz netz;
  // The second list walks the same corners the other way round. nummer() gives known places their
  // old numbers, so both elements have the same four nodes.
  for (const std::vector<Ort>& ecken :
       {std::vector<Ort>{{0, 0, 0}, {40, 0, 0}, {40, 20, 0}, {0, 20, 0}}, {{0, 0, 0}, {0, 20, 0}, {40, 20, 0}, {40, 0, 0}}})
    netz.anfuegen(ecken, [](const Ort&) { return 0; });
  Lauf lauf;
  lauf.rechnen(netz.deck("S4", "*SHELL SECTION") + netz.set("FEST", [](const Ort& o, int) { return o[0] == 0; }) +
               netz.set("ENDE", [](const Ort& o, int) { return o[0] == 40; }) + schritt);
  EXPECT_NE(lauf.protokoll.find(korvex::doppelte_elemente), std::string::npos) << lauf.protokoll;
  // With two elements at each edge and no height this looks like a thin closed skin, too. Only the
  // warning about the doubled elements may come.
  EXPECT_EQ(lauf.protokoll.find(korvex::blech_als_haut), std::string::npos) << lauf.protokoll;
}

// A part in two meshes bears twice. Beside its neighbour it is there once.
TEST(Netzwarnungen, TeilInZweiNetzen) {
  // Steps of 5 along x here and of 6 in the other mesh, so the same block is cut differently and
  // few nodes coincide.
  const Quader altes{.typ = "C3D8R", .teile = {6, 2, 2}, .laenge = {30, 10, 10}};
  for (const bool daneben : {false, true}) {
    // Moved by 10 in z it touches the first block and shares no volume with it. Its numbers start
    // at 2001, away from those of the first.
    const Quader neues{
        .typ = "C3D10", .teile = {5, 3, 3}, .laenge = {30, 10, 10}, .ecke = {0, 0, daneben ? 10. : 0.}, .erster = 2001};
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(altes.netz("ALT") + neues.netz("NEU") + "*NSET, NSET=FEST\n" + altes.ebene(0, 0) + neues.ebene(0, 0) +
                           "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=ALT, MATERIAL=M\n"
                           "*SOLID SECTION, ELSET=NEU, MATERIAL=M\n*STEP\n*STATIC\n*BOUNDARY\nFEST, 1, 3\n*DLOAD\n1, P2, 1.\n"
                           "*NODE FILE\nU\n*END STEP\n"),
              0)
        << lauf.protokoll;
    // The searched text holds both section names in this order. `!daneben` counts as 1 or 0.
    EXPECT_EQ(lauf.anzahl(std::string(korvex::teil_zweimal) + "\n die Properties > ALT < und > NEU <"), !daneben)
        << lauf.protokoll;
  }
}

// A cube on which another one stands, or tetrahedra, or a pyramid.
TEST(Netzwarnungen, DruckImInnern) {
  // `wuerfel` is a mere data line that goes on under the C3D8R card of element 1; the other two
  // bring a card of their own. The six tetrahedra lie round the diagonal from node 5 to 11 and
  // fill the cube, with 2 and 3 standing on the joint.
  const char *wuerfel = "2, 5, 6, 7, 8, 9, 10, 11, 12\n", *pyramide = "*ELEMENT, TYPE=C3D5, ELSET=V\n2, 5, 6, 7, 8, 11\n",
             *tetraeder =
                 "*ELEMENT, TYPE=C3D4, ELSET=V\n2, 5, 6, 7, 11\n3, 5, 7, 8, 11\n4, 5, 8, 12, 11\n5, 5, 12, 9, 11\n"
                 "6, 5, 9, 10, 11\n7, 5, 10, 6, 11\n";
  // P2 of element 1 is the joint 5, 6, 7, 8, and P1 of an upper cube or pyramid is the same face
  // from above. Equal pressures cancel there, while 5 and -5 push the same way. A and B both reach
  // 1 at time 1 but differ before, so loads under them do not cancel. In the second case with
  // tetrahedra, P1 of 2 and 3 cover the joint together; what remains is P2 of element 2, the inner
  // face 5, 6, 11 that it shares with element 7.
  const struct {
    const char *was, *oben;
    std::string lasten;
    const char* seiten;  // null: no warning
  } faelle[] = {
      {"on the top", wuerfel, "*DLOAD\n2, P2, 5.\n", nullptr},
      {"on all tops", wuerfel, "*DLOAD\n1, P2, 5.\n2, P2, 5.\n", "> 1 <, insgesamt an 1 von 2 Seiten"},
      {"on both sides of the joint", wuerfel, "*DLOAD\n1, P2, 5.\n2, P1, 5.\n2, P2, 5.\n", nullptr},
      {"through the joint", wuerfel, "*DLOAD\n1, P2, 5.\n2, P1, -5.\n", "insgesamt an 2 von 2"},
      {"it was taken back", wuerfel, "*DLOAD\n1, P2, 5.\n1, P2, -5.\n2, P2, 5.\n", nullptr},
      {"at the same time", wuerfel, "*DLOAD, AMPLITUDE=A\n1, P2, 5.\n2, P1, 5.\n*DLOAD\n2, P2, 5.\n", nullptr},
      {"at other times", wuerfel, "*DLOAD, AMPLITUDE=A\n1, P2, 5.\n*DLOAD, AMPLITUDE=B\n2, P1, 5.\n", "insgesamt an 2 von 2"},
      {"under tetrahedra", tetraeder, "*DLOAD\n1, P2, 5.\n", "insgesamt an 1 von 1"},
      {"over one, too", tetraeder, "*DLOAD\n1, P2, 5.\n2, P1, 5.\n3, P1, 5.\n2, P2, 5.\n", "> 2 <, insgesamt an 1 von 4"},
      {"under a pyramid", pyramide, "*DLOAD\n1, P2, 5.\n", "> 1 <, insgesamt an 1 von 1"},
      {"its base", pyramide, "*DLOAD\n2, P1, 5.\n", "> 2 <"},
      {"both", pyramide, "*DLOAD\n1, P2, 5.\n2, P1, 5.\n2, P2, 5.\n", nullptr},
  };
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.was);
    std::string deck = "*MATERIAL, NAME=M\n*ELASTIC\n210000., 0.3\n*SOLID SECTION, ELSET=V, MATERIAL=M\n*NODE\n";
    // Four nodes round a square, then the next layer: k = 0 to 3 give (0, 0), (1, 0), (1, 1), (0,
    // 1) at z = 0. Node 11, k = 10, lies at (1, 1, 2).
    for (int k = 0; k < 12; ++k) deck += korvex::formatiert("%i, %i, %i, %i\n", k + 1, (k + 1) / 2 % 2, k / 2 % 2, k / 4);
    Lauf lauf;
    EXPECT_EQ(lauf.rechnen(deck + "*ELEMENT, TYPE=C3D8R, ELSET=V\n1, 1, 2, 3, 4, 5, 6, 7, 8\n" + f.oben +
                           "*AMPLITUDE, NAME=A\n0., 1., 1., 1.\n*AMPLITUDE, NAME=B\n0., 0., 1., 1.\n*STEP\n*STATIC\n"
                           "*BOUNDARY\n1, 1, 3\n2, 1, 3\n3, 1, 3\n4, 1, 3\n" +
                           f.lasten + "*NODE FILE\nU\n*END STEP\n"),
              0);
    // One warning for the run, however many sides it counts.
    EXPECT_EQ(lauf.anzahl(std::string(korvex::druck_im_bauteil)), f.seiten ? 1 : 0) << lauf.protokoll;
    if (f.seiten) {
      // The text gives the element or the number of sides, so faces paired wrongly show here even
      // though the warning itself came.
      EXPECT_EQ(lauf.anzahl(f.seiten), 1) << lauf.protokoll;
    }
  }
}
