/*
 * Plays through what a player can do with equipment, gems and upgrades, and compares the replies
 * with known numbers. Each test starts from a role in JSON, which a fixture's SetUp or the test
 * itself hands to play(). After that, request() sends a message, received() gives the last message
 * of a kind, and FieldAt constants read values at fixed byte offsets. Constants repeat uids and
 * amounts from the JSON, so both must change together. Requests build on one another, because worn
 * pieces, silver and stones carry over.
 */
#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::ElementsAre;

constexpr uint64_t kPartner = 2;  // uid in the prepared roles

// Signed, because the same field holds a slot number after a piece is put on and -1 after it is
// taken off.
constexpr FieldAt<int16_t> kNewSlot{2};  // field of the reply to PutOnOrTakeOff
constexpr int16_t kNoSlot = -1;          // value of kNewSlot for a piece that nobody wears

// Returns the body of ExpandBag.
Body bagExpansion(uint8_t expansionsSeen) { return Body().u8(1).u8(expansionsSeen); }

// --- A beginner's equipment ---

class Equipment : public PreparedPlayer {
 protected:
  // These amounts repeat those of the role below. Tests calculate the expected balances from them,
  // such as 60 - 25 = 35 ingots after a bag expansion.
  static constexpr uint32_t kSilverAtFirst = 3000, kIngotsAtFirst = 60, kStonesAtFirst = 15;
  // This is the first number in the old sword's stats. The new sword has no stats in the role, so
  // a swap must cost the hero exactly this much strength.
  static constexpr int kStrengthOfOldSword = 3;
  enum Uid : uint64_t { OldSword = 201, NewSword = 202, TooGoodSword = 203, PlainShield = 204, Stones = 301 };

  // The role is tuned to the tests: level 20 is too low for sword 203, and the new sword has
  // enough holes to take the old one's gem in the same second slot.
  void SetUp() override {
    play(R"({"level": 20, "silver": 3000, "ingots": 60,
      "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 201, "id": 101, "stats": [3, 0, 0, 0], "gems": [0, 700, 0, 0, 0, 0], "holes": 2},
                    {"uid": 202, "id": 103, "holes": 4}, {"uid": 203, "id": 105}, {"uid": 204, "id": 201}],
      "items": [{"uid": 301, "id": 502, "count": 15}]})");
  }
  // Returns the lead hero's strength from the last message about his properties.
  float strength() { return propertyIn(received(HeroProperties), Properties::Strength); }
};

TEST_F(Equipment, SwordsCanBePutOnReplacedAndTakenOff) {
  EXPECT_EQ(refusalOf(PutOnOrTakeOff, putOn(Weapon, TooGoodSword)), LevelTooLow);

  request(PutOnOrTakeOff, putOn(Weapon, OldSword));
  // The value must be kept now, because strength() reads the last message, and the swap below
  // brings a newer one.
  const float strengthWithOldSword = strength();
  EXPECT_EQ(kNewSlot.in(received(PutOnOrTakeOff)), Weapon) << "The sword must be in the hero's slot for weapons.";

  request(PutOnAndMoveGems, putOn(Weapon, NewSword));
  EXPECT_EQ(strength(), strengthWithOldSword - kStrengthOfOldSword)
      << "The old sword gave the hero strength, and the new one gives him none.";
  EXPECT_EQ(refusalOf(PutOnOrTakeOff, takeOff(Weapon, OldSword)), NotPossible) << "The hero doesn't wear it any more.";

  request(PutOnOrTakeOff, takeOff(Weapon, NewSword));
  EXPECT_EQ(kNewSlot.in(received(PutOnOrTakeOff)), kNoSlot) << "The hero must not wear the sword any more.";
}

TEST_F(Equipment, GemsMoveToTheSameSlotsOfTheNewSword) {
  request(PutOnOrTakeOff, putOn(Weapon, OldSword));
  request(PutOnAndMoveGems, putOn(Weapon, NewSword));
  constexpr uint16_t kGem = 700;  // id of the gem in the second slot of the former sword
  // The gem's id takes two bytes, so its uid begins at 37 + 2 = 39.
  constexpr FieldAt<uint16_t> kGemIdInSecondSlot{37};
  constexpr FieldAt<uint64_t> kGemUidInSecondSlot{39};
  const std::string& reply = received(PutOnAndMoveGems);
  EXPECT_EQ(kGemIdInSecondSlot.in(reply), kGem);
  EXPECT_NE(kGemUidInSecondSlot.in(reply), 0u) << "Clients take 0 to mean an empty slot.";
}

TEST_F(Equipment, WornPiecesCannotBeSold) {
  request(PutOnOrTakeOff, putOn(Shield, PlainShield));
  EXPECT_EQ(refusalOf(SellThings, sale({{PlainShield}})), NotPossible);
}

TEST_F(Equipment, EnhancementCostsSilverAndStones) {
  constexpr uint32_t kPriceAtLevel1 = 128, kFactorOfShields = 2;  // silver
  // A shield costs 128 * 2 = 256 silver, which leaves 3000 - 256 = 2744.
  request(Enhance, enhancement(PlainShield, Stones));
  EXPECT_EQ(kSilver.in(received(Balances)), kSilverAtFirst - kPriceAtLevel1 * kFactorOfShields);

  constexpr FieldAt<uint16_t> kNewEnhancement{8};
  constexpr FieldAt<uint32_t> kStonesLeft{18};
  EXPECT_EQ(kNewEnhancement.in(received(Enhance)), 1);
  EXPECT_EQ(kStonesLeft.in(received(Enhance)), kStonesAtFirst - 1);

  // The first enhancement has left 2744 silver, so the expected reason shows that sword 203 costs
  // more than that.
  EXPECT_EQ(refusalOf(Enhance, enhancement(TooGoodSword, Stones)), TooLittleSilver)
      << "The better a piece is, the more its enhancement costs.";
}

// An enhancement only raises the main property of a piece. That of a shield is blocking.
TEST_F(Equipment, EnhancedShieldGivesNoStrength) {
  request(PutOnOrTakeOff, putOn(Shield, PlainShield));
  // Measured with the shield already worn, so that the enhancement is the only change between the
  // two values. On a shield in the bag, it could not reach the hero.
  const float strengthBefore = strength();
  request(Enhance, enhancement(PlainShield, Stones));
  EXPECT_EQ(strength(), strengthBefore);
}

TEST_F(Equipment, EachBagExpansionCostsMoreIngots) {
  constexpr uint32_t kFirstPrice = 25;
  const Body firstExpansion = bagExpansion(0), secondExpansion = bagExpansion(1);  // with the number of earlier ones
  // The second request depends on this one: it leaves 60 - 25 = 35 ingots, whereas the first 60
  // would have been enough for a price of 50.
  request(ExpandBag, firstExpansion);
  EXPECT_EQ(kIngots.in(received(Balances)), kIngotsAtFirst - kFirstPrice);
  constexpr uint8_t kIsDone = 1, kExpansions = 1;
  EXPECT_EQ(received(ExpandBag), Body().u8(kIsDone).u8(kExpansions).bytes()) << "The reply must confirm the expansion.";
  EXPECT_EQ(refusalOf(ExpandBag, secondExpansion), TooFewIngots)
      << "The second expansion costs 50 ingots, and the player has only 35 left.";
}

// --- Purchases and gems ---

// The player has made each of these purchases before, and the next one costs more. The requests contain the number on
// which the price depends, such as the mount's level.
TEST_F(PreparedPlayer, PurchasesAtAnOutdatedPriceAreRefused) {
  struct Purchase {
    const char* name;
    MessageId id;
    // Both bodies ask for the same kind of purchase and differ only in one number: the first has
    // one that the player has already passed, the second the present one.
    Body requestAtOutdatedPrice, requestAtPresentPrice;
  };
  const auto earlierPurchases = [](uint8_t count) { return Body().u8(count); };
  const auto sweepForIngots = [](uint8_t attemptsBought) {
    constexpr uint16_t kChapter = 1;
    return bossSweep(kChapter, SweepPayment::Ingots, attemptsBought);
  };
  const auto gemSlot = [](uint8_t slot) {
    constexpr uint64_t kSword = 9, kTool = 8;  // uids
    return Body().u64(kSword).u64(kTool).u8(slot);
  };
  // Each value marks an earlier step as made: one bag expansion, mount level 1, one evolution, one
  // hole, one boss attempt and acupoint 10, because 11 is next. Silver and ingots are plentiful,
  // so a lack of them can't cause the refusals.
  play(R"({"level": 60, "vip": 15, "ingots": 900000, "silver": 90000000, "bagExpansions": 1, "mount": {"level": 1},
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "evolutions": 1}],
      "equipment": [{"uid": 9, "id": 101, "holes": 1}],
      "items": [{"uid": 8, "id": 504, "count": 1}, {"uid": 7, "id": 6010, "count": 10}],
      "battles": {"bossesBought": 1}, "highestChapter": 2, "acupoints": {"next": 11}})");
  // The order matters. The role starts with one boss attempt bought, and the entry before the
  // sweep makes it two, so the sweep treats 1 as outdated. The meridian must be opened before
  // acupoint 11.
  for (const Purchase& purchase : std::initializer_list<Purchase>{
           {"second bag expansion", ExpandBag, bagExpansion(0), bagExpansion(1)},
           {"second level of the mount", RaiseMount, earlierPurchases(0), earlierPurchases(1)},
           {"second boss attempt", BuyBossAttempt, earlierPurchases(0), earlierPurchases(1)},
           // The player has bought the second attempt just before.
           {"third boss attempt, for a sweep", SweepBoss, sweepForIngots(1), sweepForIngots(2)},
           {"second evolution", Evolve, evolution(kPartner, 0), evolution(kPartner, 1)},
           {"second gem slot", OpenGemSlot, gemSlot(1), gemSlot(2)},
           {"meridian, needed for acupoint 11", OpenMeridian, meridianOpening(10), meridianOpening(11)},
           {"acupoint 11", OpenAcupoint, acupointOpening(10), acupointOpening(11)}}) {
    // The outdated request must go first and may change nothing, or the present number would be
    // wrong in the next line. In the reverse order, the purchase would make both numbers outdated.
    EXPECT_TRUE(isRefused(purchase.id, purchase.requestAtOutdatedPrice)) << purchase.name;
    EXPECT_FALSE(isRefused(purchase.id, purchase.requestAtPresentPrice)) << purchase.name;
  }
}

// A player with some equal gems, another gem, and a sword with two free gem slots.
class Gems : public PreparedPlayer {
 protected:
  static constexpr uint64_t kGems = 60, kGemOfOtherFamily = 61, kSword = 201;
  static constexpr uint32_t kSilverAtFirst = 100000, kGemsAtFirst = 11;
  static constexpr uint8_t kFirstSlot = 0, kSecondSlot = 1;

  void SetUp() override {
    play(R"({"silver": 100000, "equipment": [{"uid": 201, "id": 101, "holes": 2}],
      "items": [{"uid": 60, "id": 700, "count": 11}, {"uid": 61, "id": 710, "count": 1}]})");
  }
  // Returns the body of InsertGem.
  static Body insertion(uint64_t gem, uint8_t slot) { return Body().u64(kSword).u64(gem).u8(slot); }
  uint32_t gemsLeft() { return FieldAt<uint32_t>{8}.in(received(MergeGems)); }
};

TEST_F(Gems, MergesTakeThreeEqualGemsAndSilver) {
  constexpr uint32_t kPricePerMerge = 10000;
  // The body ends with the piece and the slot of a gem that is already inserted. The piece's uid
  // takes eight bytes and the slot one, which makes nine.
  const auto merge = [](uint32_t count) {
    constexpr size_t kPieceAndSlotSize = 9;  // empty, because all of the gems are in the bag
    return Body().u64(kGems).u32(count).zeros(kPieceAndSlotSize);
  };
  // The bag holds 11 gems, so a lack of gems can't be the reason here.
  EXPECT_TRUE(isRefused(MergeGems, merge(4))) << "Four gems can't be divided into groups of three.";
  // The new balance must arrive before the reply to the merge, because ElementsAre also compares
  // the order. Two merges leave 100000 - 20000 = 80000 silver and 11 - 6 = 5 gems.
  EXPECT_THAT(request(MergeGems, merge(6)), ElementsAre(Balances, MergeGems));
  EXPECT_EQ(kSilver.in(received(Balances)), kSilverAtFirst - 2 * kPricePerMerge) << "Six gems make two merges.";
  EXPECT_EQ(gemsLeft(), kGemsAtFirst - 6);
}

TEST_F(Gems, PieceTakesOneGemOfEachFamily) {
  EXPECT_THAT(request(InsertGem, insertion(kGems, kFirstSlot)), ElementsAre(InsertGem));
  // The second slot is free, so the refusal must come from the equal family. The next request
  // confirms it by filling that very slot with a gem of another family.
  EXPECT_TRUE(isRefused(InsertGem, insertion(kGems, kSecondSlot)));
  EXPECT_THAT(request(InsertGem, insertion(kGemOfOtherFamily, kSecondSlot)), ElementsAre(InsertGem));
}

TEST_F(Gems, GemInAPieceCanBeMergedWithTwoFromTheBag) {
  request(InsertGem, insertion(kGems, kFirstSlot));
  // The number 3 includes the gem in the sword. The insertion has left ten in the bag, and the
  // merge takes two of them, so eight remain, which is 11 - 3.
  const Body merge = Body().u64(kGems).u32(3).u64(kSword).u8(kFirstSlot);
  EXPECT_THAT(request(MergeGems, merge), ElementsAre(Balances, MergeGems));
  EXPECT_EQ(gemsLeft(), kGemsAtFirst - 3) << "The gem in the sword counts as one of the three.";
}

// --- Effects of worn pieces ---

// Partners wear weapons, shields, coats and trousers. All other kinds of equipment are only for the lead hero.
TEST_F(PreparedPlayer, PartnersWearTrousersButNoHats) {
  constexpr uint64_t kTrousers = 204, kHat = 205;
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}],
    "equipment": [{"uid": 204, "id": 401}, {"uid": 205, "id": 501}]})");
  request(PutOnOrTakeOff, putOn(Trousers, kTrousers, kPartner));
  EXPECT_EQ(kNewSlot.in(received(PutOnOrTakeOff)), Trousers);
  EXPECT_EQ(refusalOf(PutOnOrTakeOff, putOn(Hat, kHat, kPartner)), LevelTooLow)
      << "The server gives this reason for every piece that a hero can't wear.";
}

// The hero already wears a sword and a coat of the set. Apart from the set, its shield has no effect on his life.
TEST_F(PreparedPlayer, ThreePiecesOfAnEquipmentSetRaiseTheLife) {
  constexpr uint64_t kShield = 202;
  constexpr float kBonusForThreePieces = 300;
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}],
    "equipment": [{"uid": 201, "id": 103, "wearer": 1}, {"uid": 203, "id": 303, "wearer": 1}, {"uid": 202, "id": 203}]})");
  // Returns the life from the message that follows the change. The calls below must keep their
  // order, because the shield must be worn before it can be taken off.
  const auto lifeAfter = [&](const Body& change) {
    request(PutOnOrTakeOff, change);
    return propertyIn(received(HeroProperties), Properties::Life);
  };
  const float lifeWithThreePieces = lifeAfter(putOn(Shield, kShield));
  const float lifeWithTwoPieces = lifeAfter(takeOff(Shield, kShield));
  EXPECT_NEAR(lifeWithThreePieces, lifeWithTwoPieces + kBonusForThreePieces, 0.01);
}

// Each hero has an affinity for certain pieces, which are worth more to him than to others.
TEST_F(PreparedPlayer, AffinityForASwordRaisesItsAttackByTenPercent) {
  constexpr uint64_t kSword = 201;
  constexpr float kAttackOfSword = 38;
  play(R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [{"uid": 201, "id": 103}]})");
  const auto attackAfter = [&](const Body& change) {
    request(PutOnOrTakeOff, change);
    return propertyIn(received(HeroProperties), Properties::LowAttack);
  };
  const float attackWithSword = attackAfter(putOn(Weapon, kSword));
  const float attackWithoutSword = attackAfter(takeOff(Weapon, kSword));
  // The difference removes the hero's own attack and leaves the sword's share: 1.1 * 38 = 41.8.
  EXPECT_NEAR(attackWithSword - attackWithoutSword, 1.1 * kAttackOfSword, 0.01);
}

// --- Divine attributes ---

constexpr const char* kWearerOfTenEnhancedPieces = R"({"level": 40, "heroes": [{"uid": 1, "id": 1, "position": 0}],
  "equipment": [
    {"uid": 201, "id": 101, "wearer": 1, "enhancement": 1, "divine": [1, 0]},
    {"uid": 202, "id": 201, "wearer": 1, "enhancement": 1}, {"uid": 203, "id": 301, "wearer": 1, "enhancement": 1},
    {"uid": 204, "id": 401, "wearer": 1, "enhancement": 1}, {"uid": 205, "id": 501, "wearer": 1, "enhancement": 1},
    {"uid": 206, "id": 601, "wearer": 1, "enhancement": 1}, {"uid": 207, "id": 701, "wearer": 1, "enhancement": 1},
    {"uid": 208, "id": 801, "wearer": 1, "enhancement": 1}, {"uid": 209, "id": 901, "wearer": 1, "enhancement": 1},
    {"uid": 210, "id": 1001, "wearer": 1, "enhancement": 1}]})";

// The first stage of the sword's divine attribute raises the life by one percent.
TEST_F(PreparedPlayer, DivineAttributeNeedsTenEnhancedPieces) {
  constexpr uint64_t kBoots = 210;
  constexpr size_t kLifeBonus = Properties::FirstBonus;
  play(kWearerOfTenEnhancedPieces);
  // The hero starts with all ten pieces on. Taking off the boots and putting them on again brings
  // one message for each state.
  request(PutOnOrTakeOff, takeOff(Boots, kBoots));
  // Both results are copies, because the next request brings a newer message of the same kind.
  const std::string withNinePieces = received(HeroProperties);
  request(PutOnOrTakeOff, putOn(Boots, kBoots));
  const std::string withTenPieces = received(HeroProperties);

  EXPECT_FLOAT_EQ(propertyIn(withNinePieces, kLifeBonus), 0);
  EXPECT_FLOAT_EQ(propertyIn(withTenPieces, kLifeBonus), 0.01f);
  // This holds only if the boots add no life of their own, so that the one percent is the whole
  // difference.
  EXPECT_NEAR(propertyIn(withTenPieces, Properties::Life), 1.01 * propertyIn(withNinePieces, Properties::Life), 0.01);
}

class DivinePieces : public PreparedPlayer {
 protected:
  enum Uid : uint64_t {
    DivineSword = 201,
    DivineShield = 202,
    OtherSword = 203,
    OrdinaryShield = 204,
    DivineShieldWithGem = 205,
    Stones = 301,
    Crystals = 302
  };
  static constexpr int kEnhancementOfDivineSword = 2;

  // Shield 204 lacks the divine attribute, and 205 has a gem in addition to it, so each refusal in
  // the feeding test has its own cause. The 80 stones are just what one rank-up costs.
  void SetUp() override {
    play(R"({"level": 60, "silver": 2000000,
      "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 201, "id": 104, "wearer": 1, "enhancement": 2, "stats": [3, 0, 0, 0], "divine": [1, 0]},
                    {"uid": 202, "id": 201, "divine": [2, 0]}, {"uid": 203, "id": 105}, {"uid": 204, "id": 201},
                    {"uid": 205, "id": 201, "divine": [2, 0], "gems": [700, 0, 0, 0, 0, 0], "holes": 1}],
      "items": [{"uid": 301, "id": 502, "count": 80}, {"uid": 302, "id": 503, "count": 8}]})");
  }
};

TEST_F(DivinePieces, FeedingADivinePieceToASwordRaisesItsDivineAttribute) {
  const auto feedWith = [](uint64_t food) { return Body().u64(DivineSword).raw(uidList({food}).bytes()); };
  constexpr FieldAt<uint16_t> kNewStage{8};
  constexpr FieldAt<uint64_t> kFood{17};
  // Both refusals come before the real feeding, and neither may raise the stage: the sword must go
  // from 1 to 2 by the one accepted piece.
  EXPECT_EQ(refusalOf(FeedDivine, feedWith(OrdinaryShield)), NotPossible) << "Only divine pieces can be food.";
  EXPECT_EQ(refusalOf(FeedDivine, feedWith(DivineShieldWithGem)), NotPossible) << "The gem would be lost.";
  request(FeedDivine, feedWith(DivineShield));
  EXPECT_EQ(kNewStage.in(received(FeedDivine)), 2) << "The sword's attribute was at stage 1.";
  EXPECT_EQ(kFood.in(received(FeedDivine)), DivineShield);
}

TEST_F(DivinePieces, RankUpTurnsASwordIntoTheNextBetterOne) {
  constexpr FieldAt<uint64_t> kFormerUid{77};
  constexpr FieldAt<uint16_t> kStonesLeft{93};
  constexpr uint16_t kNextSwordId = 105;
  request(RankUp, rankUp(DivineSword, {Stones, Crystals}));
  const std::string& newSword = received(RankUp);
  EXPECT_EQ(kPieceId.in(newSword), kNextSwordId);
  EXPECT_EQ(kFormerUid.in(newSword), DivineSword);
  EXPECT_EQ(kEnhancement.in(newSword), kEnhancementOfDivineSword) << "The sword must keep its enhancement.";
  EXPECT_EQ(kStonesLeft.in(newSword), 0) << "The rank-up costs all 80 stones.";
}

TEST_F(DivinePieces, DivineAttributeCanBeTransferredAfterARankUp) {
  constexpr FieldAt<uint64_t> kReceiver{8};
  request(RankUp, rankUp(DivineSword, {Stones, Crystals}));
  const uint64_t swordAfterRankUp = kUid.in(received(RankUp));  // a rank-up gives the sword a new uid
  // This body is sent twice below. The second time, the source sword has no attribute left to
  // give.
  const Body transfer = Body().u64(swordAfterRankUp).u64(OtherSword);
  request(TransferDivine, transfer);
  EXPECT_EQ(kReceiver.in(received(TransferDivine)), OtherSword);
  EXPECT_EQ(refusalOf(TransferDivine, transfer), NotPossible) << "The attribute is transferred already.";
}

}  // namespace
