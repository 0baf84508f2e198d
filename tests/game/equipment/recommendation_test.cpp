#include "Classes/GameLogic/Gear.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// --- Pieces that are worth keeping, because one of the player's heroes should wear them ---

class WorthKeepingTest : public EquipmentTest {
 protected:
  // The reserve only needs pieces with at least this enhancement level. A partner may have worn them when he was in the
  // lineup.
  static constexpr uint16_t kEnoughForReserve = 5;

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
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4, 5))
      << "three heroes need trousers, and the sixth are too good";
  EXPECT_THAT(keptQualities(Boots), ElementsAre(5)) << "one hero needs boots, and the sixth are too good";

  partnerHero().PutOn(piece(Trousers, 5));
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4)) << "two heroes of the lineup still need trousers";
  equipLineup();
  EXPECT_THAT(keptQualities(Trousers), testing::IsEmpty()) << "no hero of the lineup needs trousers any more";
}

TEST_F(WorthKeepingTest, ReserveGetsThePiecesThatTheLineupLeaves) {
  const Data::CHero &inLineup = partnerHero(0), &inReserve = partnerHero(2);
  EXPECT_TRUE(Data::findRecommendedPiece(inReserve, Trousers)) << "the lineup leaves the two worst pairs";

  partnerHero(3).PutOn(piece(Trousers, 1));
  partnerHero(4).PutOn(piece(Trousers, 2));
  EXPECT_FALSE(Data::findRecommendedPiece(inReserve, Trousers)) << "two other partners now wear these pairs";
  EXPECT_TRUE(Data::findRecommendedPiece(inLineup, Trousers)) << "the three best pairs are for the lineup";
}

TEST_F(WorthKeepingTest, ReserveNeedsOnlyEnhancedPieces) {
  equipLineup();  // so only the reserve needs trousers
  partnerHero(3).PutOn(piece(Trousers, 1));
  piece(Trousers, 2).enhanceLevel = kEnoughForReserve - 1;
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2))) << "the enhancement level is too low";
  piece(Trousers, 2).enhanceLevel = kEnoughForReserve;
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));
}

TEST_F(WorthKeepingTest, ReserveNeedsOnePieceForEachUnlockedPartner) {
  constexpr uint16_t kLevelWithLockedPartners = 24;
  equipLineup();
  partnerHero(3).PutOn(piece(Trousers, 1));

  // The bag has one pair that the lineup needs, and five worse pairs for the four partners of the reserve.
  partnerHero(1).TakeOff(piece(Trousers, 3));
  piece(Trousers, 3).enhanceLevel = kEnoughForReserve;
  piece(Trousers, 2).enhanceLevel = kEnoughForReserve;
  for (uint64_t uid = 1; uid <= 4; ++uid) {
    addPiece(tableId(Trousers, 2), uid).enhanceLevel = kEnoughForReserve;
  }

  // The pairs of the reserve are piece(Trousers, 2), and then those with the unique ids 1 to 4.
  const Data::CEquip &fourthPair = *Data::g_player.GetEquip(3), &fifthPair = *Data::g_player.GetEquip(4);
  EXPECT_TRUE(isWorthKeeping(fourthPair)) << "the reserve has four partners";

  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, 500, kPlayerLevel));
  EXPECT_FALSE(isWorthKeeping(fifthPair)) << "the fifth hero in the reserve is a duplicate, who needs no equipment";

  Data::g_player.level = kLevelWithLockedPartners;
  EXPECT_FALSE(isWorthKeeping(fourthPair)) << "partners who are still locked need no equipment";
}

TEST_F(WorthKeepingTest, PartnerWhoJoinsTheLineupNextNeedsAPiece) {
  // The three heroes of the lineup should wear better trousers.
  const Data::CEquip &pairForFourthHero = piece(Trousers, 2), &worstPair = piece(Trousers, 1);
  constexpr uint16_t kLevelOfNextSlot = 35, kLevelsSoon = 3;
  EXPECT_FALSE(isWorthKeeping(pairForFourthHero)) << "the lineup has no free slot, so nobody can join it";

  Data::g_player.level = kLevelOfNextSlot - kLevelsSoon - 1;
  EXPECT_FALSE(isWorthKeeping(pairForFourthHero)) << "the next slot opens in four levels, which isn't soon";
  Data::g_player.level = kLevelOfNextSlot - kLevelsSoon;
  EXPECT_TRUE(isWorthKeeping(pairForFourthHero)) << "the next slot opens soon";

  Data::g_player.level = kPlayerLevel;
  Data::g_player.openLineupSlots = 4;
  EXPECT_TRUE(isWorthKeeping(pairForFourthHero)) << "the lineup has a free slot";
  EXPECT_FALSE(isWorthKeeping(worstPair)) << "only one partner can join, and he needs only one pair";
}

// The player's only weapons are five equal swords and five equal blades. In the lineup, only the lead hero can wear the
// swords, and only the two partners can wear the blades.
TEST_F(WorthKeepingTest, OnlyHeroesOfTheRightClassNeedAPiece) {
  constexpr uint16_t kSword = 113, kBlade = 123, kSwordForAllClasses = 105;
  using Copies = std::vector<const Data::CEquip*>;
  const auto addCopies = [](uint16_t id) {
    Copies copies;
    for (uint64_t copy = 0; copy < 5; ++copy) {
      copies.push_back(&addPiece(id, id * 10u + copy));
    }
    return copies;
  };
  const auto countKept = [](const Copies& copies) {
    return std::ranges::count_if(copies, [](const Data::CEquip* copy) { return isWorthKeeping(*copy); });
  };
  for (uint64_t quality = 1; quality <= kQualities; ++quality) {
    removePiece(piece(Weapon, quality));
  }
  const Copies swords = addCopies(kSword), blades = addCopies(kBlade);
  EXPECT_EQ(countKept(swords), 1) << "one for the lead hero";
  EXPECT_EQ(countKept(blades), 2) << "one for each partner in the lineup";
  addPiece(kSwordForAllClasses, 1);
  EXPECT_EQ(countKept(blades), 2) << "both partners still need one, because the lead hero may take the new sword";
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

TEST_F(RecommendationTest, ListHasARedPointOnThePieceThatTheHeroShouldWear) {
  const auto hasRedPoint = [](int row) { return find(formatText("row%d/m_PeiYang/redPoint", row)) != nullptr; };
  piece(Weapon, 2).divine[0] = Sturdy1;
  lead().PutOn(piece(Weapon, 3));
  openHub(kPlayerLevel);
  openListFor(Weapon);
  ASSERT_LT(piece(Weapon, 2).GetScore(), piece(Weapon, 3).GetScore());
  EXPECT_FALSE(hasRedPoint(0)) << "the divine sword comes first, but the hero wears a better one";
  EXPECT_FALSE(hasRedPoint(1)) << "the sword of quality 6 needs a higher level";
  EXPECT_TRUE(hasRedPoint(2)) << "the sword of quality 5 is the best one for his level";
}

TEST_F(RecommendationTest, PieceIsNotRecommendedIfItCostsAGreaterSetBonus) {
  putOnSet(partnerHero(), {Weapon, Shield, Trousers});
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), Trousers))
      << "better trousers would add 140 points of life, but the set's bonus of 400 would be lost";
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 5))) << "the partner may give up the set later";

  putOnSet(partnerHero(), {Coat});
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers))
      << "the partner wouldn't lose the bonus, because three pieces of the set would be left";
}

TEST_F(RecommendationTest, EnhancementIsRecommendedOnlyForPiecesThatAHeroWillWear) {
  constexpr uint16_t kBeginnersLevel = 29;  // above it, no enhancement is recommended
  const char *replaceButton = "m_btnGenhuan", *enhanceButton = "m_btnQiangHua";
  partnerHero().PutOn(piece(Trousers, 4));
  setPile(kIron, 999);
  openHub(kPlayerLevel);
  open(Page::Partners);
  openInfo(piece(Trousers, 4));
  EXPECT_TRUE(isMarked(replaceButton, Marker::RedPoint)) << "the partner should wear better trousers from the bag";

  Data::g_player.level = kBeginnersLevel;
  root()->updateScreens();
  EXPECT_FALSE(isMarked(enhanceButton, Marker::Glow)) << "an enhancement would be lost with the replaced trousers";
  root()->ClosePopups();

  openInfo(piece(Boots, 1));
  EXPECT_FALSE(isMarked(enhanceButton, Marker::Glow))
      << "nobody will wear these boots, because the bag has better ones";
  root()->ClosePopups();
  openInfo(piece(Boots, 5));
  EXPECT_TRUE(isMarked(enhanceButton, Marker::Glow)) << "the lead hero should wear these boots";
}

// In the next tests, a marker is on the slot for a kind of equipment, because the lead hero should wear another piece
// of this kind. hasBetterEquip returns whether there is a marker. It disappears when the player has looked at the slot,
// which forgetBetterEquip simulates.

TEST_F(RecommendationTest, MarkerReturnsAtEachNewLevel) {
  const auto receiveLevel = [](uint16_t level) {
    constexpr uint32_t kExperience = 20;
    constexpr uint8_t kVipLevel = 2;
    receive(message::Balances, Body().u8(message::Level).zeros(4).u16(level).u32(kExperience).u8(kVipLevel));
  };
  openHub(19);
  for (const uint16_t level : {20, 21}) {
    receiveLevel(level);
    EXPECT_TRUE(Data::hasBetterEquip(Weapon)) << "level " << level;
    Data::forgetBetterEquip(Weapon);
  }
}

TEST_F(RecommendationTest, MarkerReturnsOnlyIfAPieceHasNewStats) {
  const GameNet::SSCEquip swordWithNewStats{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2), .stats = {900}};
  openHub(kPlayerLevel);
  receiveObject(swordWithNewStats);
  EXPECT_TRUE(Data::hasBetterEquip(Weapon));

  Data::forgetBetterEquip(Weapon);
  receiveObject(swordWithNewStats);
  EXPECT_FALSE(Data::hasBetterEquip(Weapon)) << "the second message changes nothing";
}

TEST_F(RecommendationTest, PieceIsMarkedOnceTheLeadHeroLosesASetBonus) {
  putOnSet(lead(), {Weapon, Shield, Trousers});
  openHub(kPlayerLevel);
  Data::UpdateBlink(piece(Trousers, 5));  // marks them if they are better
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "better trousers would cost the bonus";

  receiveTakenOff(piece(Weapon, 4));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers)) << "the bonus is lost in any case";
  EXPECT_FALSE(Data::hasBetterEquip(Weapon)) << "the player has just taken the weapon off, so he doesn't want one";

  Data::forgetBetterEquip(Trousers);
  receiveTakenOff(piece(Shield, 4));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "the player has seen the marker, and loses no further bonus";
}

TEST_F(RecommendationTest, PieceIsMarkedOnceARankUpCostsASetBonus) {
  putOnSet(lead(), {Weapon, Shield, Trousers});
  openHub(kPlayerLevel);
  receiveRankUp(piece(Weapon, 4).uid, tableId(Weapon, 5));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers))
      << "the new weapon belongs to another set, so better trousers cost nothing";
}

// The server sends a large bag in several messages, and the heroes last.
TEST_F(RecommendationTest, PieceIsMarkedEvenIfItArrivesBeforeTheLeadHero) {
  openHub(kPlayerLevel);
  Data::g_player.ReloadAllData();  // deletes all objects
  Data::g_player.level = kPlayerLevel;
  receiveObject(GameNet::SSCEquip{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2)});
  receiveObject(GameNet::SSCHero{.id = kLeadId, .uid = kLead, .level = kPlayerLevel});
  EXPECT_TRUE(Data::hasBetterEquip(Weapon)) << "the lead hero has no weapon";
}

}  // namespace
}  // namespace Halvorn
