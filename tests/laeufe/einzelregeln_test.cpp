// Small models that one rule alone makes right. Without it each of them is wrong by the part that stands beside it, and no other
// test notices.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "laeufe/lauf.h"

namespace {

constexpr int weg = 231, reaktion = 251, spannung = 599;

struct Fall {
  const char* deck;
  int schluessel;
  double soll;  // the largest value
  int meldungen;
};

int zeitpunkte(const Lauf& lauf, int schluessel) {
  return static_cast<int>(std::ranges::count(lauf.bloecke, schluessel, &korvex::Bofblock::schluessel));
}

// Of all nodes and directions, in the n-th block with this key.
double groesster_wert(const Lauf& lauf, int schluessel, int n) {
  double groesster = 0;
  for (const Lauf::Zeile& zeile : lauf.zeilen(schluessel, n))
    for (std::size_t i = 0; i < 3; ++i) groesster = std::max(groesster, std::abs(zeile.werte[i]));
  return groesster;
}

std::string beispiel(const std::string& name) {
  return dateiinhalt(std::string(KORVEX_QUELLE) + "/tests/laeufe/einzelregeln/" + name + ".inp");
}

}  // namespace

TEST(Einzelregeln, GroessterWegOderGroessteReaktion) {
  const Fall faelle[] = {
      {"stumpf_ab", weg, 0.0103, 0},          // two blocks end to end, flush, whole parts as sets: 30 %
      {"fuss_versetzt", weg, 0.00455, 0},     // a coarse foot on a fine plate: as one mesh 0.00525
      {"feder_im_schlitz", weg, 0.0209, 1},   // a tongue with play in its slot stands on the floor alone: 79 %
      {"ringspalt_12_17", weg, 0.000200, 0},  // a shaft with 17 faces around, glued into a ring with 12 across a gap: 13 %
      {"ring_gleitet", weg, 0.000321, 2},  // a fine ring on a coarse one, 13 and 17 faces around, slides on it: 150 times as much
      {"fuss_hoch_ab", reaktion, 105, 1},  // a coarse block stands on a plate, free contact: 6 %
      {"fuss_dreht", reaktion, 1561, 0},   // a rigid foot turns by 0.6 on a soft block: 28 %
      // an upright sheet reaches into a block between two rows of its nodes, finely meshed 0.246
      {"blech_im_block_aussen", weg, 0.194, 0},      // the row above the face is the nearer one: 0.470
      {"blech_im_block_dazwischen", weg, 0.242, 0},  // both are far from it: 0.298
      {"balken_ganz_innen", weg, 0.00473, 0},        // a row of beams lies whole in a solid: 1 %, and a false warning
      {"viertel_kontakt", weg, 0.00925, 0},          // a quarter of two blocks in contact, turned by 45 degrees: refused
      {"drehstab_duenn", weg, 1.75e-5, 0},           // a thin rod on a small face of a solid: refused as loose
      {"kasten_ecke_nl_schief", reaktion, 2320, 0},  // glued sheets, clamped where they meet, bend far: 150 times as much
      {"keilspalt_gewaehlt", weg, 6.81e-5, 0},  // picked faces under a steep slope, any gap counts: refused, or twice as much
      {"bruecke_teils_gewaehlt", weg, 2.658e-4, 0},  // nodes of a region, with some inside, whole parts the same: 49 %
      {"balken_liegt_auf", weg, 0.0367, 0},          // beams along a solid, the last one reaches out, by theory 0.0365: 0.0717
      {"duebel_in_einem_satz", weg, 8.78e-4, 0},     // dowels between two blocks that are one set, two joints the same: refused
      {"stift_durch_rohr", weg, 0.01865, 0},         // a pin through a coarse pipe, with nodes in its wall the same: 13 %
      {"ring_um_rohr", weg, 0.00704, 0},             // a ring of beams lies around a coarse pipe, in its nodes 0.0076: 0.0051
      {"schraube_freier_schaft", weg, 0.1773, 2},    // one beam from outer face to outer face: glued between the plates, 0.024
      {"pfahl_steht_weich", weg, 0.0549, 0},     // a pile in soft ground, meshed as a solid 0.055: 0.43, or with rotations 0.045
      {"stab_dreht_im_block", weg, 0.00171, 0},  // a bar inside a block is turned about itself, theory 0.0015: refused
      {"welle_geht_weiter", weg, 0.04196, 0},    // with nodes in outer faces, in all faces the same: 3 %, a false warning
      {"zwei_schmale_streifen", weg, 5.12e-4, 0},  // a plate hangs on the rims of two blocks, two joints the same: 34 %
      {"nur_ecken_satz", weg, 1.002e-4, 0},        // a set names the corners of quadratic faces, all nodes the same: 29 %
      {"nur_ecken_flaeche", weg, 1.296e-4, 1},     // a surface of nodes has just these, and a warning tells it: 23 %
      {"zweimal_geklebt", weg, 0.10435, 0},        // a joint is named twice, once the same: 11 %
      {"mitte_haelt_beide", weg, 8.44e-4, 0},      // a sheet between two others in one joint, fine meshes the same: refused
      {"stapel_feine_mitte", weg, 0.01001, 0},     // three sheets, the outer ones coarse, fine meshes 0.01006: 52 %
      {"stapel_grobe_mitte", weg, 2.659e-4, 0},    // three sheets, the middle one coarse, fine meshes 2.66e-4: 50 %
      {"spalt_waechst", weg, 6.19e-5, 0},          // whole parts with a slight slope between them, picked faces the same: refused
      {"stab_auf_gewendetem_blech", weg, 0.037, 0},  // a rod stands where two sheets meet, the other way round 0.037: 0.060
      {"blech_auf_schmalem_rand", weg, 0.02229, 0},  // a sheet laps over a block by less than an element: refused
      {"blech_schraeg_hinaus", weg, 0.01498, 0},     // a sheet leans outwards from the rim of a block: refused
      {"stift_buendig", weg, 3.632e-5, 0},           // a coarse pin ends flush with its plate, picked faces 3.6e-5: 2.0e-4
      {"kanten_gerundet", weg, 4.41e-5, 0},  // flat quadratic faces, two digits after the point, all digits the same: 6.7e-5
      {"lasche_gerundet", weg, 0.7005, 0},   // sheets lap, askew, three digits after the point, along the axes the same: 17 %
      {"leiste_steht_schraeg", weg, 1.622e-4, 0},  // a flat bar stands askew to its axes, along them 1.57e-4: 27 %
      {"platten_versetzt", weg, 0.005132, 0},  // two plates 0.5 out of line and 0.01 apart, picked faces the same: twice as much
      {"untere_haelfte_gewaehlt", weg, 0.002324, 0},    // nodes below the middle of tetrahedra, the bottom alone 0.0030: 0.11
      {"ineinander_gezeichnet", weg, 1.021e-4, 0},      // a block drawn 3 deep into a plate, fine mesh 1.3e-4: refused as loose
      {"spalt_waechst_quadratisch", weg, 4.724e-5, 0},  // a slight slope between quadratic faces, picked ones the same: 53 %
      {"blech_beginnt_vor_linie", weg, 0.1927, 0},  // a sheet begins 0.01 before a line of the other mesh, on it the same: 15 %
      {"stapel_andersherum", weg, 3.234e-4, 0},     // sheets on each other, sets exchanged the same, fine mesh 3.05e-4: 4.4e-4
      {"kantenmitten_stehen", weg, 3.037e-4, 0},    // a quadratic sheet on a fine block, 2.5e-4 with three times as many: 3.9e-4
      {"keil_in_nut", weg, 1.158e-5, 0},            // a key shares edges between floor and walls, fine mesh 1.24e-5: 1.73e-5
      {"rundstab_auf_leiste", weg, 0.0099, 0},      // a rod is glued along a flat bar, both bend, theory 0.0099: 10 %
      {"klotz_auf_schraegem_blech", weg, 0.00831, 0},  // two digits after the point, all digits the same: three times as much
      {"lasche_ueber_blechstoss", weg, 0.001874, 0},   // a solid strap joins two sheets, finer meshes 0.0019 to 0.0021: 0.0031
      {"halbes_element_ueberlappt", weg, 0.0373, 0},   // half of an element laps over another sheet, fine mesh 0.0395: 0.019
      {"blech_fast_ganz_auf_blech", weg, 0.002, 0},    // a fifth of one element hangs over, fine mesh 0.0020: 30 %
      {"blech_haelt_an_einer_ecke", weg, 0.04134, 0},  // one corner of a sheet lies on a narrower solid, fine mesh 0.0420: 64 %
      {"steg_ragt_ueber_blech", weg, 0.009, 0},        // a web stands on a sheet and begins before it, fine mesh 0.0089: 0.031
      {"blech_unter_breitem", weg, 0.4923, 0},         // a sheet of one element ends below a wider one, fine mesh 0.4956: 0.043
      {"halber_streifen_geklebt", weg, 0.05215, 0},  // half of a sheet on a solid, the whole one the same, fine mesh 0.0529: 12 %
      {"sohle_geklebt", weg, 0.001016, 0},     // a sole of one element between coarse roundings, picked faces the same: 25 %
      {"bolzen_ohne_fase", weg, 0.006003, 1},  // unlike triangles on a bolt are no chamfer, picked faces 0.00606: 52 %
      {"stab_mit_kugeln", weg, 0.00616, 1},    // a rod between two sockets, its balls have an axis in common: 10 %
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_wert(lauf, f.schluessel, zeitpunkte(lauf, f.schluessel) - 1), f.soll, 0.01 * f.soll) << f.deck;
    EXPECT_EQ(lauf.anzahl("WARNING"), f.meldungen) << lauf.protokoll;
  }
}

// Rules of contact. An even mesh, the same parts with picked faces, or theory tell about the same.
TEST(Einzelregeln, KontaktGroessterWertImVerlauf) {
  const Fall faelle[] = {
      {"dach_zwischen_reihen", weg, 0.00175, 1},  // a ridge between two rows of its plate, on one 0.0019: 0.0040, and no rest
      {"kugel_auf_lochrand", weg, 0.0188, 1},     // a ball on the sharp rim of a hole, even mesh 0.0187: 0.16
      {"kegel_buendig", weg, 0.01053, 1},         // a cone in its seat, flush with it, even mesh 0.0106: 0.31, and no rest
      {"keil_in_kerbe", weg, 0.001416, 1},        // flat flanks of one element each, in a groove that fits: a false warning
      {"kante_auf_kante", weg, 0.000879, 1},  // a bolt with a head on the rim of its hole, picked faces 0.00087: 14, and no rest
      {"fuss_gerundet", weg, 0.000759, 1},    // a sole between roundings, picked faces 0.00076: 13 %
      {"stift_halb_mit_spiel", weg, 0.00325, 1},  // glued, tight in one half of its hole, picked faces the same: 0.00044
      {"blattfeder_treibt", reaktion, 3.094, 3},  // a loose leaf spring is pressed flat, with a hair of noise 3.094: refused
      {"hebel_auf_welle", reaktion, 88.8, 2},     // meshes that hardly differ take turns with their nodes, one side alone: 8312
      {"weiche_matte", weg, 0.1849, 1},           // a rubber mat between plates, NONLINEAR STRAIN, glued the same: refused
      {"stab_wieder_kalt", reaktion, 359.5, 1},   // a rod with play gets warm, 2900 N in all by theory: refused when cold again

      {"kegel_auf_lochrand", weg, 0.001226, 1},     // a cone on the sharp rim of a hole, even mesh 0.00121: refused
      {"sechs_ecken_versetzt", weg, 0.01468, 1},    // pin and hole of six faces each, turned by half of one, twelve 0.0132: 1.15
      {"stift_liegt_einseitig", weg, 0.000495, 1},  // glued where it touches one side of its hole, fine mesh 0.000494: 0.00084
      {"platten_lange_elemente", weg, 0.00992, 1},  // long faces on square ones, 100 MPa, theory 0.00952: 0.0151
      {"blattfeder_auf_blattfeder", weg, 0.4708, 1},         // one bends the other one, theory 0.476: no rest
      {"draht_auf_block", weg, 0.3356, 1},                   // a beam lies on a solid, theory 0.3356: 3.36
      {"blech_auf_schmalem", weg, 0.03174, 1},               // on a strip between two rows of its nodes, fine mesh 0.035: 0.18
      {"klotz_auf_gewendetem_blech", reaktion, 8.547, 1},    // elements of a sheet look to either side, all to one 8.547: 15.6
      {"rohr_in_gewendetem_rohr", weg, 0.001129, 1},         // the same: 0.0083, and a false warning
      {"gewendetes_blech_am_block", weg, 0.05368, 1},        // the same: 1.54
      {"gewendetes_blech_ueber_block", reaktion, 13.93, 1},  // the same: 37.5
      {"spalt_duennes_blech", weg, 2.203, 2},  // two sheets half of one's thickness apart: a gap that nobody is told of
      {"spalt_dickes_blech", weg, 2.259, 2},   // half of the other one's
      {"spalt_beider_bleche", weg, 2.315, 2},  // half of both
      {"kugelscheibe", weg, 0.02506, 1},       // a ball as wide as its cylinder in its dish, picked faces the same: twice as much
      {"blech_gewendet", weg, 0.007823, 1},  // a pin turns in a sleeve whose sheets lie either way round, as in an even one: 0.13
      {"acht_in_sechs", reaktion, 711.3, 2},   // a pin of eight faces turns in a hole of six, 711 at rest: 192000, and no rest
      {"sechs_gebogene", reaktion, 844.3, 2},  // six bent faces turn in six, and are no key, 844 at rest: 1748
      {"welle_mit_fase", reaktion, 126,
       1},  // a shaft with a chamfer turns in its hub, 126 at rest: 1150, and with flat ends 2500
      {"walze_gleiche_netze", spannung, 711, 1},       // a roller, its nodes over those of the plate, finer mesh 725: 631
      {"ecke_ueber_gefaelle", spannung, 393, 2},       // one element, a corner of it over ground that falls, finer mesh 392: 966
      {"fuss_aus_einem_element", spannung, 234, 1},    // one element on a finer plate, in a finer mesh 245: 299
      {"ueber_scharfen_grat", reaktion, 87.4, 1},      // a block is led over a folded sheet and touches nothing: 17500
      {"neben_dem_steg", reaktion, 74.6, 1},           // a block is led from web to flange and touches nothing: 30150
      {"streifen_uneben", reaktion, 333.3, 1},         // a strip lies in its plate but for rounding, without that 333.3: 500
      {"streifen_fern", reaktion, 33.33, 1},           // the same far from the origin, evenly off by a rounding: 50
      {"streifen_hochgebogen", weg, 10.09, 1},         // a strip in its plate, its end above, is lifted, alone 10.09: 2
      {"rippe_hebt_ab", weg, 0.1674, 1},               // a rib stands on its plate and is lifted, alone 0.1674: 0.0018
      {"presssitz_neben_klotz", weg, 0.01841, 1},      // on springs, a block in the same set, without it 0.01841: 0.43, no rest
      {"angeklebter_fuss_landet", reaktion, 25.8, 1},  // it hangs on a block that slides off, and lands on a lower table: 100
      {"walze_auf_walze", reaktion, 2985, 2},          // their circles touch, their flats don't: no force, and no warning
      {"dach_auf_blech", weg, 0.0073, 1},  // a ridge between two rows of a sheet that looks to either side, on one 0.0069: 0.47
      {"blechfalz_auf_platte", weg, 0.01678, 1},  // a folded sheet stands between two rows of its plate, on one the same: 0.069
      {"halbe_walze", weg, 0.01513, 1},  // half of a coarse roller, cut at its plane of symmetry, the whole one the same: 0.0188
      {"sohle_mit_flachen_fasen", weg, 0.0369, 1},     // a coarse sole, flat between two shallow chamfers, finer 0.0365: 0.0314
      {"klotz_auf_keil", reaktion, 2049, 1},           // the end of a wedge is a single triangle, three times as steep 2034: 3042
      {"walze_auf_feinem_streifen", weg, 0.02046, 2},  // a plate is finer below a roller, fine everywhere 0.0207: 0.0279
      {"dach_aus_blech", weg, 0.01, 1},  // a roof of sheet stands on its ridge, 0.01 above another sheet that is clamped: 0.052
      {"vierkant", weg, 0.0317, 1},      // a square bar turns in its socket with play, finer mesh 0.0301: 0.0334
      {"matte_wird_breiter", weg, 0.669, 1},      // rubber between plates that overhang, theory 0.67: 1.37, and no rest
      {"matte_quadratisch", weg, 1.092, 1},       // the same, held at a corner, theory 1.08: 1.27
      {"matte_stark_gedrueckt", weg, 4.336, 1},   // a mat is strained by 16 %, 4.34 in finer meshes: refused
      {"klotz_neben_matte", weg, 7.08, 1},        // a block on a table that leans, 28 N on its spring by statics: 20 N
      {"kegel_zwischen_sitzen", weg, 10.66, 1},   // a lever on a shaft, 10.5 and its play by moments: 1.4, and 3.5 of it
      {"blechlasche", weg, 5.02, 1},              // a sheet hangs on its pin, a spring holds 100 N, by statics 5: 90
      {"rampe_ueber_kante", reaktion, 104.9, 1},  // a ramp is pushed onto a block, lifts its spring by 1 mm, 105 N: 3719
      {"absatz_mit_spiel", weg, 0.01, 2},         // a coarse stepped shaft turns in its play by 0.001, without force: 4650 N
      {"sechskant_neben_welle", weg, 0.01, 1},    // a coarse pin turns by 0.001, no key as the hexagon beside it: 7 %, or refused
      {"fase_zwischen_sitzen", weg, 11, 1},       // the same lever beside a chamfer, by moments: 1.1, and no rest
      {"kugel_an_federn", weg, 12.66, 1},    // springs end within a ball, which tilts by 12.5 and its play, by moments: 70000
      {"lasche_dreht_weit", weg, 20.31, 1},  // a strap with play turns far, 100 N on a spring of 5 N/mm: refused
      {"lasche_dreht_weit", reaktion, 256.3, 1},  // its largest force on the pin, with a stiff spring the same: 420
      {"schraube_ueber_zeit", weg, 0.008179, 1},  // a bolt clamps two plates, over time as at rest: refused
      {"sechskant_grob", weg, 0.01067, 1},        // one element on each flat of a hexagon carries a torque: refused as loose
      {"steg_auf_blech", weg, 0.04008, 1},        // a sheet stands on another one with its edge, theory 0.0402: refused
      {"blech_in_der_ecke", weg, 0.003514, 1},    // it stands on a floor and leans on a wall, 0.0031 with its top held: refused
      {"blech_an_wand", weg, 0.000644, 1},        // its floor ends at it, picked edges the same: 0.00087
      {"schraube_mit_kopf", weg, 0.000676, 2},    // a coarse bolt with play rests on its head: 0.055, and forces of 11220 N
      {"leicht_zum_anschlag", weg, 1, 1},         // 0.0008 N push a loose block 1 mm to its stop, no farther: refused
      {"rohr_in_siebeneck", weg, 0.1009, 1},      // a sheet tube, 0.1 too wide for a coarse hole, finer mesh 0.0992: 130
      {"falz_auf_blech", weg, 0.03001, 1},        // a folded sheet stands on its ridge on another one, finer mesh 0.0314: 0.0715
      {"stift_neun_flaechen", weg, 0.05002, 1},   // a coarse quadratic pin goes through its play of 0.05 in a tube: refused
      {"klotz_am_grund", weg, 1.988, 1},          // on ground that hardly leans, slides to and fro, by statics 2: 1.006
      {"rampe_in_stufen", reaktion, 104.9, 2},    // a steeper one in ten steps, the same by geometry: 7859 on its way
      {"rampe_auf_breitem_block", reaktion, 52.5, 2},  // no node of the block is below it, one of its own stands on the edge: 0
      {"abgerundet_in_mulde", reaktion, 100, 3},       // a bar with rounded corners rests in its recess with 100 N: 8770
      {"blech_lehnt_steil", reaktion, 1.223, 1},       // a sheet leans inwards from the rim of a block, 1 mm inside 1.222: 0.21
      {"blech_lehnt_flach", reaktion, 1.363, 1},       // a flatter one, 1 mm inside the same: 0.56
      {"hebel_schwingt", weg, 1.2, 2},                 // over time, a lever on its pin swings to twice its way at rest: 4.37
      {"nabe_mit_spiel", weg, 3.216, 1},               // a hub turns by 15 degrees until its tooth meets the groove, at 12 mm: 90
      {"blechlasche_mit_spiel", weg, 0.1055, 1},       // a strap of sheet hangs on its pin, play 0.1 and its stretch: 0.27
      {"walze_aus_dreiecken", weg, 0.979, 3},          // a roller drawn by its circle stands off by 0.979: nobody is told of it
      {"matte_duenn_gedrueckt", weg, 0.10677, 1},      // half a millimetre thick, strained by 15 %, glued the same: refused
      {"matte_zwischen_platten", weg, 0.001387, 1},    // in metres, strained by 8 %, glued the same: refused
      {"fuss_neben_rampe", weg, 1, 1},       // a foot stands 1 mm above flat ground, a slope reaches up to it: a false warning
      {"rohr_in_sechseck", weg, 0.9032, 2},  // a sheet tube is pushed 0.9 to the wall of its coarse bore, finer mesh 0.9037: 1.55
      {"exzenterwelle", weg, 0.0401, 2},  // a coarse shaft with an eccentric step is held by it, NONLINEAR STRAIN 0.0394: 0.0638
      {"blattfeder_liegt_fest", weg, 2, 3},       // supports hold a leaf spring sideways, it is pressed by 2: a false warning
      {"eine_kante_gerundet", weg, 0.001077, 1},  // a bar with one round edge fits its hole, even mesh 0.00099: 0.029
      {"feder_kippt_in_nut", reaktion, 96.9, 1},  // a tight key and its slot tip over by 1 together, 98.3 at rest: 874
      {"stift_mit_kleinen_enden", spannung, 24.23, 1},  // a coarse pin with small faces at its ends, picked faces the same: 30.8
      {"kurze_blattfeder_darunter", weg, 3.225, 1},     // a sheet bends over the end of a shorter one, theory 3.246: 3.46
      {"bund_steht_quer", weg, 0.006454, 1},     // a collar looks at no wall of the hole below it, picked faces the same: 0.0072
      {"bundkante_ist_rand", weg, 0.004639, 1},  // a sharp edge ends a face, picked faces 0.00458: 0.0052
      {"wellenabsatz_auf_lochrand", weg, 0.002247, 1},  // coarse tetrahedra, whole parts 0.0021, finer mesh 0.0020: refused
      {"wuerfel_steif", spannung, 50, 1},               // a quadratic cube stands within a larger one, 50 MPa press it: 45
      {"wuerfel_weich", spannung, 100, 1},              // the same of plastic, which gets wider, 100 MPa press it: 93
      {"verschraubt_ueberlappt", weg, 0.0119, 0},       // *KINEMATIC leads both sides, these out of the sets the same: refused
      {"starrer_klotz", weg, 0.002263, 0},         // *KINEMATIC leads all of a block, as if it were 1000 times as stiff: refused
      {"starr_auf_starr", reaktion, 1000, 0},      // *KINEMATIC leads a block and the plate below it: refused
      {"klotz_auf_gummifuss", weg, 0.5, 1},        // steel glued on rubber, which stands on a table, by theory: refused
      {"block_steckt_tief", reaktion, 25, 1},      // drawn 0.01 deep, pressed by 100 N at once, at rest 25 N a node: 39.4
      {"blech_rundum_gehalten", weg, 0.00246, 1},  // in the sheet that bears it, 0.0001 above the same: a false warning
      {"topf_wird_warm", reaktion, 34093, 2},  // a pot stands on a plate that gets warm over time, as when it is warm: refused
      {"schub_waechst", weg, 1, 1},            // pushed a little harder in each step, a block slides to its stop: 0.0007
      {"fuss_rutscht_in_nut", weg, 0.5, 1},    // a foot stands 0.5 beside its groove, and slides into it: refused
      // Over time, with NONLINEAR STRAIN and as without it.
      {"klotz_gedrueckt_ueber_zeit", weg, 1.19e-4, 1},        // 100 N press a block on another one: goes through it by 1
      {"blech_gedrueckt_ueber_zeit", weg, 7.53e-4, 1},        // a sheet stands on a block, 500 N from above: refused
      {"hebel_drueckt_ueber_zeit", weg, 0.01425, 1},          // a lever presses a loose block, harder in each step: refused
      {"klotz_faellt_neben_gedruecktem", spannung, 10.0, 1},  // beside one that 1000 N press: refused
      {"schraube_mit_spiel", weg, 1.019, 2},  // a bolt with heads joins two plates, play 0.5 in each, and a little tilt: refused
      {"schraube_ungleiches_spiel", weg, 1.225, 2},  // the same, 1 and 0.2, its head hides that it has a shaft: refused
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << f.deck << lauf.protokoll;
    double groesster = 0;
    for (int n = 0; n < zeitpunkte(lauf, f.schluessel); ++n)
      groesster = std::max(groesster, groesster_wert(lauf, f.schluessel, n));
    EXPECT_NEAR(groesster, f.soll, 0.01 * f.soll) << f.deck;
    EXPECT_EQ(lauf.anzahl("WARNING"), f.meldungen) << f.deck << lauf.protokoll;
  }
}

// A pin is pulled to the end of a slot, 3 mm on. A linear run may lose it on its way, and tells so: it doesn't hold the whole
// load without anything that bears it.
TEST(Einzelregeln, VerlorenerStiftTraegtNichts) {
  Lauf lauf;
  if (lauf.rechnen(beispiel("stift_im_langloch")) != 0) {
    EXPECT_EQ(lauf.anzahl("weder durch Lager noch durch seinen Kontakt gehalten"), 1) << lauf.protokoll;
    return;
  }
  EXPECT_NEAR(groesster_wert(lauf, weg, 0), 3, 0.1);
  EXPECT_NEAR(lauf.summe(reaktion, 0), -100, 1);
}

// Each would take about three times as many iterations.
TEST(Einzelregeln, KommtBaldZurRuhe) {
  const struct {
    const char* deck;
    int schluessel;
    double soll;
    int iterationen;
  } faelle[] = {
      {"kugel_in_pfanne", reaktion, 200, 6},      // a ball turns far, by moments its springs bear 200 N: forces beside its middle
      {"dach_zwischen_reihen", weg, 0.00175, 8},  // the second iteration goes much farther back than the first one came
      {"stift_im_sackloch", weg, 0.00795, 6},     // its own node is no corner behind the wall, way as in a linear run
      {"passfeder_dreiecke", reaktion, 100, 6},   // a key of tetrahedra rests in its seat with 100 N: its flats are cut in two
      {"klotz_wird_warm", weg, 0.04413, 10},      // between two plates, which it dents, finer mesh 0.042: flat faces stay flat
      {"matte_kippt", weg, 0.68, 10},             // a plate tilts on a soft mat, theory 0.67: its forces turn with their face
      {"schublade_in_ecke", weg, 1.703e-4, 20},   // a block is pushed into a corner over time: what its springs keep is held
  };
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << f.deck << lauf.protokoll;
    EXPECT_NEAR(groesster_wert(lauf, f.schluessel, 0), f.soll, 0.01 * f.soll) << f.deck;
    EXPECT_LE(lauf.anzahl(" Iteration: "), f.iterationen) << f.deck << lauf.protokoll;
  }
}

// NONLINEAR STRAIN: a bush turns by 0.1 on its pin, both with the same faces, and presses nothing. As a joint of a linear run it
// would stay behind, and press by 28000 N.
TEST(Einzelregeln, BuchseDrehtSichOhneKraft) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("buchse_dreht_weit")), 0) << lauf.protokoll;
  EXPECT_LT(groesster_wert(lauf, reaktion, 0), 1000);
}

double groesster_weg(const Lauf& lauf) {
  double groesster = 0;
  for (const Lauf::Zeile& z : lauf.zeilen(weg)) groesster = std::max(groesster, std::hypot(z.werte[0], z.werte[1], z.werte[2]));
  return groesster;
}

// Halves and quarters that lie askew, their cuts held by equations, with a load on a coupled node. Coordinates are rounded. Ways,
// and the force and moment that the supports bear, are those of the same part along the axes.
TEST(Einzelregeln, SchiefeSchnitteHaltenNurQuer) {
  const struct {
    const char* deck;
    double weg, kraft, moment;
  } faelle[] = {{"schief_halb", 0.02702, 85.69, 563.9},
                {"schief_viertel", 1.268e-4, 16.81, 96.70},
                {"schief_viertelring", 1.137e-4, 300, 2886.6},
                {"schief_kette", 7.075e-5, 100, 0}};  // the coupled node hangs on another one by its ways alone
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_weg(lauf), f.weg, 0.005 * f.weg);
    EXPECT_NEAR(std::hypot(lauf.summe(reaktion, 0), lauf.summe(reaktion, 1), lauf.summe(reaktion, 2)), f.kraft, 1e-3 * f.kraft);
    const std::vector<double> gekoppelter = lauf.zeilen(reaktion).back().werte;
    EXPECT_NEAR(std::hypot(gekoppelter[3], gekoppelter[4], gekoppelter[5]), f.moment, 1e-3 * f.moment + 0.01);
  }
}

// A *KINEMATIC node leads nodes of a joint. Half of a part that lies askew is held by equations there, and does what it does
// along the axes, or as one piece. A block that is rigid altogether hangs on its glue alone: 1.43e-4 if that is 1000 times as
// stiff.
TEST(Einzelregeln, KleberHaeltStarreTeile) {
  const struct {
    const char* deck;
    double weg, genau;
  } faelle[] = {
      {"geklebt_seite_schief", 3.502e-4, 0.005}, {"geklebt_fuge_schief", 2.884e-5, 0.005}, {"geklebt_ganz_starr", 1.43e-4, 0.2}};
  for (const auto& f : faelle) {
    SCOPED_TRACE(f.deck);
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(groesster_weg(lauf), f.weg, f.genau * f.weg);
  }
}

// Half of a plate with a pad, cut across y, with large ways: a corner of the pad at the cut, whose way across it is held, follows
// the plate in the others. Glued in all three it has 52 MPa along y.
TEST(Einzelregeln, EckeAmSchnittFolgtGenau) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("symmetrie_doppler_weit")), 0) << lauf.protokoll;
  EXPECT_NEAR(lauf.werte(599)[194][1], 76.6, 0.8);
}

// A bar lies in a block of uneven elements, which is warm and free to grow: 6 MPa if its places there are only near the right
// ones.
TEST(Einzelregeln, WarmerBlockDruecktSeinenStabNicht) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("stab_warm_im_block")), 0) << lauf.protokoll;
  for (const Lauf::Zeile& zeile : lauf.zeilen(spannung))
    for (std::size_t i = 1; i < 7; ++i) EXPECT_LT(std::abs(zeile.werte[i]), 0.01) << zeile.nummer;
}

// Beams on the axis of a bore would hang on one side of it, whichever rounding chooses.
TEST(Einzelregeln, WelleInBohrungVerlangtEineKopplung) {
  Lauf lauf;
  EXPECT_NE(lauf.rechnen(beispiel("welle_in_bohrung")), 0);
  EXPECT_EQ(lauf.anzahl("Balken in der Achse einer Bohrung haelt > C0 < nur an einer Seite"), 1) << lauf.protokoll;
}

// More bonds than the coarse side has nodes: the rim of a fine bolt is glued to two plates where these meet, and a fine ring is
// clamped at its bore where it lies on another one.
TEST(Einzelregeln, LagerTragenDieLastAuchWoZuVielesHaelt) {
  const struct {
    const char* deck;
    double x, z;
  } faelle[] = {{"bolzen_in_zwei_platten", -1000, 1000}, {"ring_auf_ring", 0, 10194.86}};
  for (const auto& f : faelle) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(f.deck)), 0) << lauf.protokoll;
    EXPECT_NEAR(lauf.summe(reaktion, 0), f.x, 0.2) << f.deck;
    EXPECT_NEAR(lauf.summe(reaktion, 2), f.z, 0.2) << f.deck;
  }
}

// A strip of one layer is bent and pulled beyond its yield stress, beside a bar that is pulled until it yields. The order of the
// elements says nothing about who is whose neighbour.
TEST(Einzelregeln, WarnungVorElastischerBiegungInJederReihenfolge) {
  for (const char* deck : {"biegung_zugstab_vorn", "biegung_zugstab_hinten"}) {
    Lauf lauf;
    ASSERT_EQ(lauf.rechnen(beispiel(deck)), 0) << lauf.protokoll;
    EXPECT_EQ(lauf.anzahl("Ein Material fliesst nicht, wo sich Elemente mit nur einem Punkt biegen"), 1) << deck;
    EXPECT_EQ(lauf.anzahl("das 1.3-fache der Fliessgrenze"), 1) << deck << lauf.protokoll;
  }
}

// A bar has yielded in bending. The mean of all points would hide how far the middle of an element has come.
TEST(Einzelregeln, MitteEinesElementsNachDemPunktDerSieTrifft) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("mitte_fliesst_c3d20")), 0) << lauf.protokoll;
  const auto ende = std::ranges::count(lauf.bloecke, 599, &korvex::Bofblock::schluessel) - 1;
  auto spannungen = lauf.werte(599, static_cast<int>(ende));
  for (const auto& [element, soll] : {std::pair{1, 267.}, {3, 289.}, {5, 223.}})
    EXPECT_NEAR(std::abs(spannungen[element][0]), soll, 2) << element;
}

// A roller of quadratic elements is moved up a ramp and past its end. More of its nodes touch than it has ways to give way.
TEST(Einzelregeln, RolleKommtUeberDieRampe) {
  Lauf lauf;
  ASSERT_EQ(lauf.rechnen(beispiel("rolle_ueber_rampe")), 0) << lauf.protokoll;
  constexpr int nabe = 289;
  const auto ende = std::ranges::count(lauf.bloecke, weg, &korvex::Bofblock::schluessel) - 1;
  EXPECT_NEAR(lauf.werte(weg, static_cast<int>(ende)).at(nabe)[2], 8, 0.01);
}
