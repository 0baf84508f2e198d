#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// --- Pieces that are worth keeping, because one of the player's heroes should wear them ---

class WorthKeepingTest : public EquipmentTest {
 protected:
  static std::vector<uint64_t> keptQualities(uint64_t kind) {
    std::vector<uint64_t> qualities;
    for (uint64_t quality = 1; quality <= kQualities; ++quality) {
      if (isWorthKeeping(piece(kind, quality))) qualities.push_back(quality);
    }
    return qualities;
  }
  // Ids of weapons.
  static constexpr uint16_t kSword = 113, kBlade = 123, kBestWeaponForAllClasses = 105;

  // Adds equal pieces to the bag.
  using Copies = std::vector<Data::CEquip*>;
  static Copies addCopies(uint16_t id, uint64_t count) {
    Copies copies;
    for (uint64_t copy = 0; copy < count; ++copy) {
      copies.push_back(&addPiece(id, id * 100u + copy));
    }
    return copies;
  }
  // Adds equal trousers that all heroes can use. They are enhanced, because the reserve needs no others.
  static Copies addTrousersForAll(uint64_t count) {
    Copies trousers = addCopies(tableId(Trousers, 2), count);
    for (Data::CEquip* pair : trousers) {
      pair->enhanceLevel = 5;
    }
    return trousers;
  }
  static int64_t countKept(const Copies& copies) {
    return std::ranges::count_if(copies, [](const Data::CEquip* copy) { return isWorthKeeping(*copy); });
  }
  // Removes the pieces of all qualities.
  static void removeAll(uint64_t kind) {
    for (uint64_t quality = 1; quality <= kQualities; ++quality) {
      removePiece(piece(kind, quality));
    }
  }

  // Puts trousers on the three heroes of the lineup: the best three pairs that heroes of level 40 can wear.
  static void equipLineup() {
    partnerHero(0).PutOn(piece(Trousers, 5));
    lead().PutOn(piece(Trousers, 4));
    partnerHero(1).PutOn(piece(Trousers, 3));
  }
};

// The player has a piece of each kind in six qualities, but his heroes can't wear the highest quality yet. All three
// heroes of the lineup can wear trousers, but only the lead hero can wear boots.
TEST_F(WorthKeepingTest, EachHeroOfTheLineupNeedsAPiece) {
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4, 5)) << "each of the three heroes needs a pair";
  EXPECT_THAT(keptQualities(Boots), ElementsAre(5)) << "the lead hero needs a pair";

  partnerHero().PutOn(piece(Trousers, 5));
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4)) << "the two other heroes still need a pair";
  equipLineup();
  EXPECT_THAT(keptQualities(Trousers), testing::IsEmpty()) << "all three heroes wear good trousers now";
}

// The player has five pairs of trousers that his heroes can wear. The best three are for the heroes of the lineup.
TEST_F(WorthKeepingTest, ReserveGetsThePiecesThatTheLineupLeaves) {
  const Data::CHero &heroInLineup = partnerHero(0), &heroInReserve = partnerHero(2);
  EXPECT_TRUE(Data::findRecommendedPiece(heroInReserve, Trousers)) << "the two worst pairs are left for the reserve";

  // Two other heroes of the reserve put on these pairs.
  partnerHero(3).PutOn(piece(Trousers, 1));
  partnerHero(4).PutOn(piece(Trousers, 2));
  EXPECT_FALSE(Data::findRecommendedPiece(heroInReserve, Trousers)) << "only the pairs for the lineup are left";
  EXPECT_TRUE(Data::findRecommendedPiece(heroInLineup, Trousers));
}

TEST_F(WorthKeepingTest, ReserveNeedsOnlyPiecesWithEnhancementLevel5OrMore) {
  constexpr uint16_t kNeededEnhancement = 5;
  equipLineup();  // so only the reserve needs trousers
  piece(Trousers, 2).enhanceLevel = kNeededEnhancement - 1;
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2)));
  piece(Trousers, 2).enhanceLevel = kNeededEnhancement;
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));
}

TEST_F(WorthKeepingTest, EachUnlockedHeroNeedsOnePiece) {
  constexpr uint64_t kUidOfDuplicate = 500;
  constexpr uint16_t kLevelWithLockedHeroes = 24;
  removeAll(Trousers);
  const Copies trousers = addTrousersForAll(10);
  EXPECT_EQ(countKept(trousers), 3 + 4) << "the lineup has three heroes, and the reserve has four";

  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, kUidOfDuplicate, kPlayerLevel));
  EXPECT_EQ(countKept(trousers), 3 + 4) << "the player already has this hero, so the duplicate needs no equipment";

  Data::g_player.level = kLevelWithLockedHeroes;
  EXPECT_EQ(countKept(trousers), 3 + 1) << "at this level, three heroes of the reserve are still locked";
}

// The three heroes of the lineup should wear better trousers than the pair of quality 2. So this pair is only worth
// keeping for the next hero who joins the lineup.
TEST_F(WorthKeepingTest, NextHeroOfTheLineupNeedsAPieceIfThereIsAFreeSlot) {
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2))) << "the lineup has only three slots";
  setLineupSize(4);
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 1))) << "only one hero can join, and he needs only one pair";
}

// The bag has better trousers than those of quality 2 for the three heroes of the lineup. So only the next hero who
// joins the lineup can need these.
TEST_F(WorthKeepingTest, NextHeroOfTheLineupNeedsAPieceThreeLevelsBeforeHisSlotOpens) {
  constexpr uint16_t kLevelOfNextSlot = 35;
  Data::g_player.level = kLevelOfNextSlot - 4;
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2)));
  Data::g_player.level = kLevelOfNextSlot - 3;
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));
}

// In the lineup, only the lead hero can wear swords, and only the two partners can wear blades.
TEST_F(WorthKeepingTest, OnlyHeroesOfTheRightClassNeedAPiece) {
  removeAll(Weapon);
  const Copies swords = addCopies(kSword, 5), blades = addCopies(kBlade, 5);
  EXPECT_EQ(countKept(swords), 1) << "the lead hero needs one";
  EXPECT_EQ(countKept(blades), 2) << "each partner needs one";
}

// All three heroes could wear the best weapon, but only one of them gets it. If the lead hero takes it, both partners
// need blades.
TEST_F(WorthKeepingTest, BladesForBothPartnersAreKeptDespiteABetterWeaponForOneHero) {
  constexpr uint64_t kAnyUid = 1;
  removeAll(Weapon);
  const Copies blades = addCopies(kBlade, 5);
  addPiece(kBestWeaponForAllClasses, kAnyUid);
  EXPECT_EQ(countKept(blades), 2);
}

// --- Recommendations and their markers ---

class RecommendationTest : public EquipmentTest {
 protected:
  // Puts pieces of the same equipment set on a hero. Three of them give him a bonus.
  static void putOnSet(Data::CHero& hero, const std::vector<uint64_t>& kinds) {
    constexpr uint64_t kQualityOfSet = 4;
    for (const uint64_t kind : kinds) {
      hero.PutOn(piece(kind, kQualityOfSet));
    }
  }

  // The marker on a slot says that the lead hero should wear another piece of this kind. It disappears when the player
  // looks at the slot.
  static bool isSlotMarked(uint8_t kind) { return Data::hasBetterEquip(kind); }
  static void lookAtSlot(uint8_t kind) { Data::forgetBetterEquip(kind); }

  // Simulates the server's message that the player has reached a new level.
  static void receiveLevel(uint16_t level) {
    constexpr uint32_t kExperience = 20;
    constexpr uint8_t kVipLevel = 2;
    receive(message::Balances, Body().u8(message::Level).zeros(4).u16(level).u32(kExperience).u8(kVipLevel));
  }
  // These functions simulate the server's message with a single object of the player.
  static void receiveObject(const GameNet::SSCEquip& piece) {
    constexpr uint16_t kItems = 0, kPieces = 1, kSkills = 0, kHeroes = 0;
    receive(message::Bag, Body().u16(kItems).u16(kPieces).u16(kSkills).u16(kHeroes).raw(peer::bytesOf(piece)));
  }
  static void receiveObject(const GameNet::SSCHero& hero) {
    constexpr uint16_t kItems = 0, kPieces = 0, kSkills = 0, kHeroes = 1;
    receive(message::Bag, Body().u16(kItems).u16(kPieces).u16(kSkills).u16(kHeroes).raw(peer::bytesOf(hero)));
  }
};

// The list begins with the divine pieces. The others follow, the best one first.
TEST_F(RecommendationTest, ListHasARedPointOnThePieceThatTheHeroShouldWear) {
  const auto hasRedPoint = [](int row) { return find(formatText("row%d/m_PeiYang/redPoint", row)) != nullptr; };
  Data::CEquip &divineSword = piece(Weapon, 2), &wornSword = piece(Weapon, 3);
  divineSword.divine[0] = Sturdy1;
  lead().PutOn(wornSword);
  ASSERT_LT(divineSword.GetScore(), wornSword.GetScore()) << "the divine sword must be the worse one in this test";
  openHub(kPlayerLevel);
  openListFor(Weapon);
  EXPECT_FALSE(hasRedPoint(0)) << "the hero wears a better sword than the divine one";
  EXPECT_FALSE(hasRedPoint(1)) << "the sword of quality 6 needs a higher level";
  EXPECT_TRUE(hasRedPoint(2)) << "the sword of quality 5 is the best one for his level";
}

TEST_F(RecommendationTest, PieceIsNotRecommendedIfItCostsAGreaterSetBonus) {
  putOnSet(partnerHero(), {Weapon, Shield, Trousers});
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), Trousers))
      << "better trousers would add 140 points of life, but the set's bonus of 400 would be lost";

  putOnSet(partnerHero(), {Coat});  // now he wears four pieces of the set, and needs only three for the bonus
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers)) << "other trousers no longer cost the bonus";
}

TEST_F(RecommendationTest, PieceIsWorthKeepingEvenIfItWouldCostASetBonusNow) {
  putOnSet(partnerHero(), {Weapon, Shield, Trousers});
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 5))) << "the partner may give up the set later";
}

TEST_F(RecommendationTest, ReplaceButtonIsMarkedIfTheBagHasABetterPiece) {
  const char* const replaceButton = "m_btnGenhuan";
  partnerHero().PutOn(piece(Trousers, 4));
  openHub(kPlayerLevel);
  open(Page::Partners);
  openInfo(piece(Trousers, 4));
  EXPECT_TRUE(isMarked(replaceButton, Marker::RedPoint)) << "the bag has the trousers of quality 5";
}

// Up to level 29, the enhance button glows to recommend an enhancement.
TEST_F(RecommendationTest, EnhancementIsRecommendedOnlyForPiecesThatAHeroWillWear) {
  const auto isEnhancementRecommended = [](const Data::CEquip& piece) {
    const char* const enhanceButton = "m_btnQiangHua";
    openInfo(piece);
    const bool isRecommended = isMarked(enhanceButton, Marker::Glow);
    root()->ClosePopups();
    return isRecommended;
  };
  Data::CEquip &wornTrousers = piece(Trousers, 4), &worstBoots = piece(Boots, 1), &bestBoots = piece(Boots, 5);
  partnerHero().PutOn(wornTrousers);
  setPile(kIron, 999);  // pays for the enhancement
  openHub(29);
  EXPECT_FALSE(isEnhancementRecommended(wornTrousers)) << "the partner should replace them by better trousers";
  EXPECT_FALSE(isEnhancementRecommended(worstBoots)) << "the bag has better boots";
  EXPECT_TRUE(isEnhancementRecommended(bestBoots)) << "the lead hero should wear these boots";
}

// A slot for equipment is marked if the bag has a better piece for the lead hero. The marker disappears when the player
// looks at the slot.
TEST_F(RecommendationTest, SlotIsMarkedAgainAtEachNewLevel) {
  openHub(kPlayerLevel);
  for (const uint16_t newLevel : {kPlayerLevel + 1, kPlayerLevel + 2}) {
    receiveLevel(newLevel);
    EXPECT_TRUE(isSlotMarked(Weapon)) << "level " << newLevel;
    lookAtSlot(Weapon);
  }
}

// The player already has this sword. The server sends it again with better stats, and the lead hero should wear it now.
TEST_F(RecommendationTest, SlotIsMarkedOnlyIfAReceivedPieceHasNewStats) {
  const GameNet::SSCEquip swordWithNewStats{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2), .stats = {900}};
  openHub(kPlayerLevel);
  receiveObject(swordWithNewStats);
  EXPECT_TRUE(isSlotMarked(Weapon));

  lookAtSlot(Weapon);  // removes the marker
  receiveObject(swordWithNewStats);
  EXPECT_FALSE(isSlotMarked(Weapon)) << "the sword has the same stats as before";
}

// The bag has better trousers than those of the lead hero, but they don't belong to his equipment set.
TEST_F(RecommendationTest, SlotForTrousersIsMarkedOnlyWhenTheLeadHeroLosesHisSetBonus) {
  putOnSet(lead(), {Weapon, Shield, Trousers});  // three pieces give the bonus
  openHub(kPlayerLevel);
  Data::UpdateBlink(piece(Trousers, 5));  // marks the slot if the lead hero should wear these trousers
  EXPECT_FALSE(isSlotMarked(Trousers)) << "the trousers are better, but they would cost him the bonus";

  receiveTakenOff(*lead().GetEquip(Weapon));
  EXPECT_TRUE(isSlotMarked(Trousers)) << "without the weapon, he has no bonus to lose";
  EXPECT_FALSE(isSlotMarked(Weapon)) << "the player has just taken the weapon off, so he doesn't want one";

  lookAtSlot(Trousers);  // removes the marker
  receiveTakenOff(*lead().GetEquip(Shield));
  EXPECT_FALSE(isSlotMarked(Trousers)) << "the bonus was lost before, so the shield makes no difference";
}

// The bag has better trousers than those of the lead hero, but they don't belong to his equipment set.
TEST_F(RecommendationTest, SlotForTrousersIsMarkedIfARankUpHasCostTheSetBonus) {
  putOnSet(lead(), {Weapon, Shield, Trousers});  // three pieces give the bonus
  openHub(kPlayerLevel);
  const uint16_t weaponOfAnotherSet = tableId(Weapon, 5);
  receiveRankUp(lead().GetEquip(Weapon)->uid, weaponOfAnotherSet);
  EXPECT_TRUE(isSlotMarked(Trousers)) << "the bonus is lost anyway, so he should wear the better trousers";
}

// The server sends a large bag in several messages, and the heroes last.
TEST_F(RecommendationTest, SlotIsMarkedEvenIfThePieceForItArrivesBeforeTheLeadHero) {
  openHub(kPlayerLevel);
  Data::g_player.ReloadAllData();  // deletes all objects
  Data::g_player.level = kPlayerLevel;
  receiveObject(GameNet::SSCEquip{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2)});
  receiveObject(GameNet::SSCHero{.id = kLeadId, .uid = kLead, .level = kPlayerLevel});
  EXPECT_TRUE(isSlotMarked(Weapon)) << "the lead hero has no weapon";
}

}  // namespace
}  // namespace Halvorn
