/*
 * Checks the parameter block that all settings share: first its defaults slot by slot, then access
 * functions that compute on the way in or out. Several of these keep more than one fact in a slot,
 * so the tests compare both the function's answer and the raw slot.
 */
#include <gtest/gtest.h>

#include <map>

#include "model/einstellungen.h"

using namespace korvex;

// The block is part of the model file: every slot after the start, as bits.
TEST(Parameter, VorgabenStehenBitgenau) {
  // Floats stand here as their bit pattern, 0x3F800000 being 1. A slot that is not listed must be
  // 0, since the map creates a zero for a missing key.
  std::map<int, unsigned> soll = {
      {10, 0x1},         {11, 0x1},         {90, 0x2},         {101, 0x1},        {102, 0x3F800000}, {103, 0x3F800000},
      {104, 0xA},        {107, 0x1},        {119, 0xA},        {120, 0x3F800000}, {303, 0xA},        {306, 0x1},
      {308, 0x38D1B717}, {311, 0x3F800000}, {312, 0x3F800000}, {313, 0x3F800000}, {314, 0x3F800000}, {315, 0x3F800000},
      {316, 0x3F800000}, {317, 0x3F800000}, {318, 0x447A0000}, {327, 0x3F000000}, {509, 0x3F800000}, {531, 0x41A00000},
      {532, 0x3F800000}, {533, 0x3DCCCCCD}, {534, 0x43480000}, {542, 0x2},        {543, 0x1},        {550, 0xFFFFFF},
      {591, 0x9899A0},   {600, 0x1},        {606, 0x3F350481}, {607, 0x1},        {610, 0x1},        {611, 0x3},
      {613, 0x1},        {614, 0x2},        {615, 0xC1200000}, {634, 0x3F800000}, {635, 0xF},        {637, 0x7},
      {638, 0x2},        {641, 0x1},        {643, 0x1},        {650, 0x1},        {651, 0x3A83126F}, {664, 0x3F800000},
      {815, 0x3F7FBE77}, {817, 0x3F800000}, {818, 0x3F800000}, {819, 0x3DCCCCCD},
  };
  constexpr unsigned farben[] = {0x7FFF7F, 0xE5FF00, 0xE5CCCC, 0xB299CC, 0xFF6633, 0xB233E5, 0xB2E5E5, 0x6633E5,
                                 0x99E54C, 0xB29999, 0x007F00, 0xB2B2B2, 0x00B2FF, 0xE5E57F, 0xB2B219};
  for (int i = 0; i < 15; ++i) soll[551 + i] = farben[i];

  parameter_initialisieren();
  // Both slots are spoiled on purpose: initialising again must restore the default of 551 and the
  // zero of 905.
  parameter_schreiben(905, 7);
  parameter_schreiben(551, 7);
  parameter_initialisieren();
  for (int i = 0; i < parameteranzahl; ++i) EXPECT_EQ(static_cast<unsigned>(parameter_lesen(i)), soll[i]) << "slot " << i;
}

TEST(Parameter, RechnendeZugriffe) {
  parameter_initialisieren();
  // The sign carries the switch. A new angle is stored as -30 and reads as 0 until activating it
  // makes it 30.
  Flaechenwinkel_schreiben(30);
  EXPECT_EQ(Flaechenwinkel_lesen(), 0);
  EXPECT_EQ(Absolutwert_Flaechenwinkel_lesen(), -30);
  Flaechenwinkel_aktivieren(1);
  EXPECT_EQ(Flaechenwinkel_lesen(), 30);

  // Slot 611 holds switches as bits and starts at 3. Clearing bit 1 leaves 2; setting bit 4 and
  // clearing bit 2 leaves 4.
  FreieKnoten_schreiben(0);
  EXPECT_EQ(parameter_lesen(611), 2);
  AlleKnoten_schreiben(4);
  RBE_schreiben(0);
  EXPECT_EQ(parameter_lesen(611), 4);

  rotierendes_koordinatensystem_schreiben(3, 2, 1.5f);
  // Two arguments share this slot as decimal digits: 10 * 2 + 3.
  EXPECT_EQ(parameter_lesen(341), 23);
  gleitparameter_schreiben(314, 0.5f);
  EXPECT_EQ(relaxation_lesen(6), 0.5f);
  EXPECT_EQ(relaxation_lesen(-5), 1);
  EXPECT_EQ(relaxation_lesen(8), 0);
  nicht_gespeicherter_Eintrag_entfernen();
  EXPECT_EQ(nicht_gespeicherte_Eintraege_lesen(), 0);
  EXPECT_EQ(JpgBildgroesse_lesen(1), 1000);
  EXPECT_EQ(JpgBildgroesse_lesen(2), 800);
  *rechendauer_lesen(ZEIT_SCHUR) = 2.5f;
  // rechendauer_lesen gives a pointer into the block itself, so a time written through it shows up
  // in slot 134.
  EXPECT_EQ(gleitparameter(134), 2.5f);

  Tolvarefarben_initialisieren();  // must not touch the switches that stand in the 900s
  EXPECT_EQ(globus(), 0);
  EXPECT_EQ(Texture_lesen(), 0);
  EXPECT_EQ(Tolvarefarbe_lesen(6), 0x808000);
}
