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
  // Puts trousers on the three heroes of the lineup: the best three pairs that heroes of level 40 can wear.
  static void equipLineup() {
    partnerHero(0).PutOn(piece(Trousers, 5));
    lead().PutOn(piece(Trousers, 4));
    partnerHero(1).PutOn(piece(Trousers, 3));
  }
};

// All heroes can wear trousers, but only the lead hero can wear boots.
TEST_F(WorthKeepingTest, EachHeroOfTheLineupNeedsAPiece) {
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4, 5)) << "the sixth trousers need level 60";
  EXPECT_THAT(keptQualities(Boots), ElementsAre(5));
  partnerHero().PutOn(piece(Trousers, 5));
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4)) << "two heroes of the lineup still need trousers";
  equipLineup();
  EXPECT_THAT(keptQualities(Trousers), testing::IsEmpty());
}

TEST_F(WorthKeepingTest, ReserveGetsThePiecesThatTheLineupLeaves) {
  const Data::CHero &inLineup = partnerHero(0), &inReserve = partnerHero(2);
  EXPECT_TRUE(Data::findRecommendedPiece(inReserve, Trousers)) << "the lineup leaves two pairs";
  partnerHero(3).PutOn(piece(Trousers, 1));
  partnerHero(4).PutOn(piece(Trousers, 2));
  EXPECT_FALSE(Data::findRecommendedPiece(inReserve, Trousers)) << "two other partners now wear these pairs";
  EXPECT_TRUE(Data::findRecommendedPiece(inLineup, Trousers)) << "the three best pairs are for the lineup";
}

// A partner in the reserve may have worn an enhanced piece when he was in the lineup.
TEST_F(WorthKeepingTest, ReserveNeedsOnlyEnhancedPieces) {
  constexpr uint16_t kEnoughForReserve = 5;
  equipLineup();
  partnerHero(3).PutOn(piece(Trousers, 1));
  piece(Trousers, 2).enhanceLevel = kEnoughForReserve - 1;
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2)));
  piece(Trousers, 2).enhanceLevel = kEnoughForReserve;
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));

  // Now the bag has a pair for the lineup, and five equal pairs for the four partners of the reserve.
  partnerHero(1).TakeOff(piece(Trousers, 3));
  piece(Trousers, 3).enhanceLevel = kEnoughForReserve;
  for (uint64_t uid = 1; uid <= 4; ++uid) {
    addPiece(tableId(Trousers, 2), uid).enhanceLevel = kEnoughForReserve;
  }
  const Data::CEquip &thirdCopy = *Data::g_player.GetEquip(3), &fourthCopy = *Data::g_player.GetEquip(4);
  EXPECT_TRUE(isWorthKeeping(thirdCopy)) << "this is the fourth pair for the reserve";
  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, 500, kPlayerLevel));
  EXPECT_FALSE(isWorthKeeping(fourthCopy)) << "the new hero is spare, so he needs no equipment";
  constexpr uint16_t kLevelWithLockedPartners = 24;
  Data::g_player.level = kLevelWithLockedPartners;
  EXPECT_FALSE(isWorthKeeping(thirdCopy)) << "partners who are still locked need no equipment";
}

TEST_F(WorthKeepingTest, PartnerWhoJoinsTheLineupNextNeedsAPiece) {
  // The three heroes of the lineup should wear better trousers.
  const Data::CEquip &pairForFourthHero = piece(Trousers, 2), &worstPair = piece(Trousers, 1);
  constexpr uint16_t kLevelOfNextSlot = 35, kLevelsSoon = 3;
  EXPECT_FALSE(isWorthKeeping(pairForFourthHero)) << "the lineup has no free slot";
  Data::g_player.level = kLevelOfNextSlot - kLevelsSoon - 1;
  EXPECT_FALSE(isWorthKeeping(pairForFourthHero)) << "the next slot doesn't open soon";
  Data::g_player.level = kLevelOfNextSlot - kLevelsSoon;
  EXPECT_TRUE(isWorthKeeping(pairForFourthHero)) << "the next slot opens soon";
  Data::g_player.level = kPlayerLevel;
  Data::g_player.openLineupSlots = 4;
  EXPECT_TRUE(isWorthKeeping(pairForFourthHero)) << "the lineup has a free slot";
  EXPECT_FALSE(isWorthKeeping(worstPair)) << "the partner needs only one pair";
}

// The lineup has no weapons. The swords are only for the lead hero, and the blades only for his two partners.
TEST_F(WorthKeepingTest, OnlyHeroesOfTheRightClassNeedAPiece) {
  constexpr uint16_t kSword = 113, kBlade = 123, kSwordForAllClasses = 105;
  constexpr uint64_t kCopies = 5;
  const auto uidOfCopy = [](uint16_t id, uint64_t copy) { return id * 10u + copy; };
  for (uint64_t quality = 1; quality <= kQualities; ++quality) {
    removePiece(piece(Weapon, quality));
  }
  for (const uint16_t id : {kSword, kBlade}) {
    for (uint64_t copy = 0; copy < kCopies; ++copy) {
      addPiece(id, uidOfCopy(id, copy));
    }
  }
  const auto countKeptCopies = [&uidOfCopy](uint16_t id) {
    int count = 0;
    for (uint64_t copy = 0; copy < kCopies; ++copy) {
      if (isWorthKeeping(*Data::g_player.GetEquip(uidOfCopy(id, copy)))) ++count;
    }
    return count;
  };
  EXPECT_EQ(countKeptCopies(kSword), 1);
  EXPECT_EQ(countKeptCopies(kBlade), 2);
  addPiece(kSwordForAllClasses, 1);
  EXPECT_EQ(countKeptCopies(kBlade), 2) << "the lead hero may take the sword for all classes";
}

// --- Recommendations and their markers ---

class RecommendationTest : public EquipmentTest {
 protected:
  // Puts pieces of the same equipment set on a hero. Three of them give him a bonus.
  static void putOnSet(Data::CHero& hero, const std::vector<uint64_t>& kinds) {
    for (const uint64_t kind : kinds) {
      hero.PutOn(piece(kind, 4));
    }
  }

  // These functions pass a message with a single object of the player to the game. The message begins with the numbers
  // of items, pieces of equipment, skills and heroes.
  static void receiveObject(const GameNet::SSCEquip& piece) {
    receive(message::Bag, Body().u16(0).u16(1).u16(0).u16(0).raw(peer::bytesOf(piece)));
  }
  static void receiveObject(const GameNet::SSCHero& hero) {
    receive(message::Bag, Body().u16(0).u16(0).u16(0).u16(1).raw(peer::bytesOf(hero)));
  }
};

TEST_F(RecommendationTest, ListHasARedPointOnThePieceThatTheHeroShouldWear) {
  piece(Weapon, 2).divine[0] = Sturdy1;
  lead().PutOn(piece(Weapon, 3));
  openHub(kPlayerLevel);
  openListFor(Weapon);
  ASSERT_LT(piece(Weapon, 2).GetScore(), piece(Weapon, 3).GetScore());
  EXPECT_FALSE(find("row0/m_PeiYang/redPoint")) << "the divine sword comes first, but the worn one is better";
  EXPECT_FALSE(find("row1/m_PeiYang/redPoint")) << "this sword needs level 60";
  EXPECT_TRUE(find("row2/m_PeiYang/redPoint"));
}

TEST_F(RecommendationTest, PieceIsNotRecommendedIfItCostsAGreaterSetBonus) {
  putOnSet(partnerHero(), {Weapon, Shield, Trousers});
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), Trousers))
      << "better trousers add 140 points of life, but the set's bonus is 400";
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 5))) << "the partner may give up the set later";
  putOnSet(partnerHero(), {Coat});
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers)) << "three pieces of the set would be left";
}

TEST_F(RecommendationTest, EnhancementIsRecommendedOnlyForPiecesThatAHeroWillWear) {
  constexpr uint16_t kBeginnersLevel = 29;  // above it, no enhancement is recommended
  const char *replaceButton = "m_btnGenhuan", *enhanceButton = "m_btnQiangHua";
  partnerHero().PutOn(piece(Trousers, 4));
  setPile(kIron, 999);
  openHub(kPlayerLevel);
  open(Page::Partners);
  openInfo(piece(Trousers, 4));
  EXPECT_TRUE(isMarked(replaceButton, Marker::RedPoint)) << "the bag has better trousers";
  Data::g_player.level = kBeginnersLevel;
  root()->updateScreens();
  EXPECT_FALSE(isMarked(enhanceButton, Marker::Glow)) << "an enhancement would be lost with the replaced trousers";
  root()->ClosePopups();
  openInfo(piece(Boots, 1));
  EXPECT_FALSE(isMarked(enhanceButton, Marker::Glow)) << "the bag has better boots";
  root()->ClosePopups();
  openInfo(piece(Boots, 5));
  EXPECT_TRUE(isMarked(enhanceButton, Marker::Glow)) << "the lead hero should wear these boots";
}

// While the lead hero should wear another weapon, a marker is on the slot for weapons. It disappears when the player
// has looked there, which forgetBetterEquip simulates.
TEST_F(RecommendationTest, PieceIsRecommendedAgainAtEachNewLevelAndWithNewStats) {
  const auto receiveLevel = [](uint16_t level) {
    constexpr uint8_t kLevelFollows = 5, kVipLevel = 2;
    constexpr uint32_t kExperience = 20;
    receive(message::Balances, Body().u8(kLevelFollows).zeros(4).u16(level).u32(kExperience).u8(kVipLevel));
  };
  openHub(19);
  for (const uint16_t level : {20, 21}) {
    receiveLevel(level);
    EXPECT_TRUE(Data::hasBetterEquip(Weapon)) << "the player has seen the marker only on the former level";
    Data::forgetBetterEquip(Weapon);
  }
  const GameNet::SSCEquip sword{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2), .stats = {900}};
  receiveObject(sword);
  EXPECT_TRUE(Data::hasBetterEquip(Weapon)) << "the sword has new stats";
  Data::forgetBetterEquip(Weapon);
  receiveObject(sword);
  EXPECT_FALSE(Data::hasBetterEquip(Weapon)) << "the sword hasn't changed";
}

TEST_F(RecommendationTest, PiecesAreRecommendedOnceTheLeadHeroLosesASetBonus) {
  putOnSet(lead(), {Weapon, Shield, Trousers});
  openHub(kPlayerLevel);
  Data::UpdateBlink(piece(Trousers, 5));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "better trousers would cost the bonus";
  receiveTakenOff(piece(Weapon, 4));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers));
  EXPECT_FALSE(Data::hasBetterEquip(Weapon)) << "the player has just taken the weapon off";

  Data::forgetBetterEquip(Trousers);
  receiveTakenOff(piece(Shield, 4));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "the player has seen the marker, and loses no further bonus";
  putOnSet(lead(), {Weapon, Shield});
  receiveRankUp(piece(Weapon, 4).uid, tableId(Weapon, 5));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers)) << "after its rank-up, the weapon belongs to another set";
}

// The server sends a large bag in several messages, and the heroes last.
TEST_F(RecommendationTest, PieceIsRecommendedEvenIfItArrivesBeforeTheLeadHero) {
  openHub(kPlayerLevel);
  Data::g_player.ReloadAllData();  // deletes all objects
  Data::g_player.level = kPlayerLevel;
  receiveObject(GameNet::SSCEquip{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2)});
  receiveObject(GameNet::SSCHero{.id = kLeadId, .uid = kLead, .level = kPlayerLevel});
  EXPECT_TRUE(Data::hasBetterEquip(Weapon));
}

}  // namespace
}  // namespace Halvorn
