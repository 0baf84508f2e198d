#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace texts {
constexpr uint32_t tooFewStones = 654, hasPieceWithTwoAttributes = 1238, gemsMoved = 1333, wastesExperience = 1469,
                   gemSlots = 1551, cantPutOnAgain = 2033, feedsPrecious = 2034, requiredHeroLevel = 2208,
                   betterPieceInBag = 2237;
}

// --- Putting on, and gems ---

class WearingTest : public EquipmentTest {
 protected:
  // Simulates the server's message that the lead hero has changed his plain sword for the one of quality 3. The ruby in
  // the second gem slot of the plain sword has moved to the new sword.
  static void receiveNewSwordAndMovedRuby() {
    constexpr uint8_t kGemSlots = 2;
    constexpr size_t kEmptySlot = 10;  // bytes
    Body reply = Body().u16(Weapon).zeros(8).u64(piece(Weapon, 3).uid).u64(kLead);
    reply.u8(kGemSlots).zeros(kEmptySlot).u16(kRuby).u64(pileUid(kRuby));
    receive(message::PutOnAndMoveGems, reply);
  }
  // Sends the request to which receiveNewSwordAndMovedRuby simulates the reply.
  static void requestNewSwordAndMoveRuby() {
    piece(Weapon, 1).gems[1] = kRuby;
    piece(Weapon, 3).openGemSlots = 4;  // gems only move to a piece with four empty slots
    GameNet::requestPutOn(lead(), piece(Weapon, 3));
  }
  static void openGemPopup(const Data::CEquip& piece) {
    openPopup<CEquipXiangqianLayer>(piece.uid);
    run(0.1f);
  }
  // Returns whether a tip says that the gems of the former piece are in the new one.
  static bool isTipAboutGemsShown() {
    run(1);
    return std::ranges::any_of(g_pTipsMulLayer->find("m_TipNode")->children(), [](const auto& line) {
      return line->isVisible() && text(line.get()) == GameString(texts::gemsMoved);
    });
  }
};

TEST_F(WearingTest, ListOmitsPiecesForOtherClasses) {
  constexpr uint16_t kBladeForAnotherClass = 123;
  constexpr uint64_t kAnyUid = 1;
  const char* const nameInFirstRow = "row0/m_Name";
  openHub(kPlayerLevel);
  addPiece(kBladeForAnotherClass, kAnyUid).divine[0] = Sturdy2;  // lists begin with the divine pieces
  openListFor(Weapon);
  EXPECT_EQ(text(nameInFirstRow), piece(Weapon, 6).GetItemName())
      << "the list must begin with the best sword, because the lead hero can't wear the divine blade";
  saveGalleryPicture("equipment_list.png");
}

TEST_F(WearingTest, ListClosesOnlyIfTheHeroCanPutOnTheChosenPiece) {
  const char *putOnBestSword = "row0/m_PeiYang", *putOnSecondBestSword = "row1/m_PeiYang";
  openHub(kPlayerLevel);
  open(Page::Heroes);
  openListFor(Weapon);
  tap(putOnBestSword);
  EXPECT_EQ(shownPage(), Page::EquipList)
      << "the hero's level is too low for this sword, so the player must be able to choose another one";
  allowNextTap();
  tap(putOnSecondBestSword);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the hero can wear this sword, so the list must close";
}

TEST_F(WearingTest, HeroHasNoWeaponAfterHeHasTakenItOff) {
  receiveTakenOff(piece(Weapon, 1));
  EXPECT_FALSE(lead().GetEquip(Weapon));
  EXPECT_FALSE(piece(Weapon, 1).GetOwner());
}

TEST_F(WearingTest, NewSwordTakesOverTheGemsOfTheFormerOne) {
  constexpr size_t kSecondSlot = 1, kFourthSlot = 3;
  Data::CEquip &formerSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  formerSword.openGemSlots = 2;
  formerSword.gems[kSecondSlot] = kRuby;
  newSword.openGemSlots = 4;
  newSword.gems[kFourthSlot] = kJade;
  receiveNewSwordAndMovedRuby();
  EXPECT_EQ(lead().GetEquip(Weapon), &newSword);
  EXPECT_FALSE(formerSword.HasGems());
  EXPECT_EQ(newSword.gems[kSecondSlot], kRuby);
  EXPECT_EQ(newSword.gems[kFourthSlot], kJade) << "this gem must stay, because the former sword has only two slots";
}

TEST_F(WearingTest, GemsMoveOnlyToAPieceWithFourEmptySlots) {
  constexpr uint16_t kNoGem = 0;
  constexpr peer::MessageId kPutOnWithoutGems = message::PutOnOrTakeOff;
  struct Case {
    const char* name;
    uint8_t gemSlots;  // open slots of the new sword
    uint16_t gem;      // in its fourth slot
    peer::MessageId request;
  };
  Server server;
  openHub(kPlayerLevel);
  connectTo(server);
  Data::CEquip &wornSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  wornSword.gems[1] = kRuby;
  for (const Case& test :
       {Case{.name = "four empty slots", .gemSlots = 4, .gem = kNoGem, .request = message::PutOnAndMoveGems},
        {.name = "a gem in one of four slots", .gemSlots = 4, .gem = kJade, .request = kPutOnWithoutGems},
        {.name = "only three slots", .gemSlots = 3, .gem = kNoGem, .request = kPutOnWithoutGems}}) {
    newSword.openGemSlots = test.gemSlots;
    newSword.gems[3] = test.gem;
    GameNet::requestPutOn(lead(), newSword);
    EXPECT_THAT(nextRequestAboutEquipment(server), StartsWith(requestText(test.request)))
        << "the new sword has " << test.name;
    allowNextTap();
  }
}

TEST_F(WearingTest, TipSaysThatGemsHaveMovedToTheNewSword) {
  openHub(kPlayerLevel);
  requestNewSwordAndMoveRuby();
  receiveNewSwordAndMovedRuby();
  EXPECT_TRUE(isTipAboutGemsShown());
}

// When a new sword replaces one with a ruby, the ruby moves, and a tip says so. Here, the server refuses the new sword.
TEST_F(WearingTest, NoTipAboutGemsAppearsAfterTheServerHasRefusedASword) {
  constexpr int32_t kAnyReason = 1;
  openHub(kPlayerLevel);
  requestNewSwordAndMoveRuby();
  receive(message::Refused, Body().i32(kAnyReason));
  receivePutOn(piece(Shield, 1));
  EXPECT_FALSE(isTipAboutGemsShown()) << "the tip must not appear later, when the hero puts on another piece";
}

TEST_F(WearingTest, TapOnAGemInTheListPutsItIntoTheSlot) {
  const char *firstSlot = "m_BtnBaoshi0", *firstGemInList = "row0/icon";
  openHub(kPlayerLevel);
  piece(Weapon, 1).openGemSlots = 2;
  openGemPopup(piece(Weapon, 1));
  tap(firstSlot);  // opens the list
  run(0.1f);
  tap(firstGemInList);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(WearingTest, TapOnAGemInASlotOffersToMergeIt) {
  const char *gemInFirstSlot = "m_pNodeIcon0", *mergeButton = "m_BtnHecheng";
  openHub(kPlayerLevel);
  piece(Weapon, 1).openGemSlots = 2;
  piece(Weapon, 1).gems[0] = kRuby;
  openGemPopup(piece(Weapon, 1));
  tap(gemInFirstSlot);
  EXPECT_TRUE(find(mergeButton));
}

// --- Enhancement ---

class EnhancementTest : public EquipmentTest {
 protected:
  static constexpr const char* kEnhance = "m_pBtnStreng";
  static constexpr const char* kAdvice = "afterwards";
  static constexpr uint16_t kStones = kIron;

  static constexpr uint32_t kPriceForPlainSword = 512;  // silver for its first enhancement

  static void openEnhancement(const Data::CEquip& piece) { openPopup<CEquipQhLayer>(piece.uid); }
};

TEST_F(EnhancementTest, PlayerEnhancesAPieceFromItsInformation) {
  const char* const openEnhancementFromInfo = "m_btnQiangHua";
  openHub(kPlayerLevel);
  openInfo(piece(Weapon, 1));
  saveGalleryPicture("equipment_detail.png");
  tap(openEnhancementFromInfo);
  run(0.1f);
  saveGalleryPicture("equipment_enhance.png");
  tap(kEnhance);
  EXPECT_TRUE(hasSentRequest());
}

// By the rules of the game, an enhancement counts as one step even if the piece rises several levels at once. So its
// main property grows only once.
TEST_F(EnhancementTest, EachEnhancementRaisesTheMainPropertyOnceAndCostsStones) {
  constexpr uint16_t kNewLevel = 3;
  constexpr uint32_t kStonesLeft = 0;
  Data::CEquip& sword = piece(Weapon, 1);
  const auto gainPerEnhancement = static_cast<int32_t>(enhancementGain(sword));
  const auto mainProperty = [&] { return sword.properties[0].value; };
  const auto formerValue = mainProperty();
  receive(message::Enhance, Body().u64(sword.uid).u16(kNewLevel).u64(pileUid(kStones)).u32(kStonesLeft));
  EXPECT_EQ(sword.enhanceLevel, kNewLevel);
  EXPECT_EQ(mainProperty(), formerValue + gainPerEnhancement);
  EXPECT_FALSE(Data::g_player.GetItemById(kStones)) << "the empty pile must disappear";
}

TEST_F(EnhancementTest, EnhancementNeedsStones) {
  openHub(kPlayerLevel);
  openEnhancement(piece(Weapon, 1));
  setPile(kStones, 0);
  tap(kEnhance);
  EXPECT_TRUE(wasTipShown(texts::tooFewStones));
}

// The server computes the same prices, so they must not change. They include one stone, and ten further ones for each
// full 2000 silver.
TEST_F(EnhancementTest, PriceDependsOnKindQualityAndLevel) {
  struct Case {
    Kind kind;
    uint16_t quality, enhanceLevel;
    int64_t price;
  };
  for (const Case& test : {Case{.kind = Weapon, .quality = 1, .enhanceLevel = 0, .price = kPriceForPlainSword},
                           {.kind = Weapon, .quality = 5, .enhanceLevel = 0, .price = 10400},
                           {.kind = Coat, .quality = 4, .enhanceLevel = 7, .price = 14880},
                           {.kind = Coat, .quality = 4, .enhanceLevel = 4, .price = 5280}}) {
    Data::CEquip& enhanced = piece(test.kind, test.quality);
    enhanced.enhanceLevel = test.enhanceLevel;
    SCOPED_TRACE(formatText("%s +%d", enhanced.GetItemName(), test.enhanceLevel));
    EXPECT_EQ(enhancementPrice(enhanced), test.price);
    EXPECT_EQ(enhancementStones(enhanced), 1 + 10 * (test.price / 2000));
  }
}

// An enhancement costs half on the fifth day of a player's first week, and on the fifth day of his first week as a VIP.
// If both are today, it costs a quarter.
TEST_F(EnhancementTest, FifthDayOfTheFirstWeekAndOfTheFirstVipWeekHalvesThePrice) {
  constexpr int32_t kFifthDay = 5;
  const auto tryToEnhanceFor = [](uint32_t silver) {
    Data::g_player.silver = silver;
    tap(kEnhance);
  };
  openHub(kPlayerLevel);
  receive(message::DayOfFirstWeek, Body().i32(kFifthDay));
  openEnhancement(piece(Weapon, 1));
  tryToEnhanceFor(kPriceForPlainSword / 2 - 1);
  EXPECT_TRUE(hasSentNothing()) << "the player has less than half the price";
  tryToEnhanceFor(kPriceForPlainSword / 2);
  EXPECT_TRUE(hasSentRequest());
  allowNextTap();

  Data::g_player.vipLevel = 5;  // the fifth day has no bonus for lower levels
  receive(message::DayOfFirstVipWeek, Body().i32(kFifthDay));
  tryToEnhanceFor(kPriceForPlainSword / 4);
  EXPECT_TRUE(hasSentRequest());
}

// The bag has a better sword than the one that the hero wears, and his level is high enough for it. But a rank-up can
// make the worn sword better, too, and keeps its enhancement.
TEST_F(EnhancementTest, PopupWarnsOfABetterSwordInTheBagUnlessTheWornOneCanRankUp) {
  constexpr uint16_t kLevelForBestSword = 60;
  openHub(kLevelForBestSword);
  lead().SetLevel(kLevelForBestSword);
  openEnhancement(piece(Weapon, 1));
  EXPECT_EQ(text(kAdvice), GameString(texts::betterPieceInBag)) << "the plain sword can't rank up";

  for (const uint64_t quality : {3, 4, 5}) {  // swords that can rank up
    Data::CEquip& sword = piece(Weapon, quality);
    lead().PutOn(sword);
    root()->updateScreens();
    openEnhancement(sword);
    EXPECT_NE(text(kAdvice), GameString(texts::betterPieceInBag)) << "sword of quality " << quality;
  }
}

// --- Divine pieces: they get experience when the player feeds other divine pieces to them ---

class DivineTest : public EquipmentTest {
 protected:
  static constexpr const char *kFeed = "m_pBtnFeed", *kFirstFood = "m_pNode0";

  static void openFeeding(const Data::CEquip& fedPiece) {
    openPopup<CEquipGodFeedLayer>(fedPiece.uid);
    run(0.1f);
  }
  // Makes the piece divine, so that it gives this much experience if it is fed to another one.
  static void makeFoodWorth(Data::CEquip& piece, int32_t experience) {
    constexpr int32_t kExperienceOfFirstStage = 1;
    piece.divine = {Sturdy1};
    piece.divineExperience = experience - kExperienceOfFirstStage;
  }
  // Picks a piece for the open popup, and shows it there.
  static void showPicked(const Data::CEquip& piece) {
    pick({piece.uid});
    root()->updateScreens();
    run(0.1f);
  }
  // Returns whether the player sees a list from which he can pick pieces.
  static bool isPickingListShown() { return shownPage() == Page::EquipList && isPicking(); }
};

TEST_F(DivineTest, ListNamesBothAttributesOfAPiece) {
  openHub(kPlayerLevel);
  piece(Weapon, 2).divine = {Sturdy2, Sharp2};
  const char *sturdy = "不坏 Lv.2", *sharp = "锋芒 Lv.2";
  open(Page::Heroes);
  openListFor(Weapon);
  EXPECT_THAT(text("row0/m_pGodName"), testing::AllOf(HasSubstr(sturdy), HasSubstr(sharp)));
  saveGalleryPicture("equipment_list_divine.png");
}

TEST_F(DivineTest, TapOnPickedFoodLetsThePlayerPickOtherFood) {
  openHub(kPlayerLevel);
  // Only divine pieces can be fed to each other.
  piece(Weapon, 1).divine = {Sturdy1};
  piece(Shield, 1).divine = {Sturdy1};

  openFeeding(piece(Weapon, 1));
  showPicked(piece(Shield, 1));
  tap(kFirstFood);
  EXPECT_TRUE(isPickingListShown());
}

// The player can transfer the divine attributes of a sword to another weapon, which he picks in a list.
TEST_F(DivineTest, TapOnThePickedReceiverOfAttributesLetsThePlayerPickAnotherOne) {
  const char* const pickedReceiver = "m_pNode";
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy1};
  openPopup<CEquipGodTransformLayer>(piece(Weapon, 1).uid);
  showPicked(piece(Weapon, 2));
  tap(pickedReceiver);
  EXPECT_TRUE(isPickingListShown());
}

TEST_F(DivineTest, PopupShowsWhatTheNextStageNeeds) {
  const char *experience = "m_pGodExp", *nextStage = "next", *needsEnhancementLevel20 = "强化 +20";
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy2, Sharp1};  // only the first attribute rises, which is at stage 2
  openFeeding(piece(Weapon, 1));
  EXPECT_EQ(text(experience), "0/3") << "a sword with two attributes needs three points from stage 2 to stage 3";
  EXPECT_THAT(text(nextStage), HasSubstr(needsEnhancementLevel20))
      << "stage 3 only has an effect while all pieces of the lead hero have this level";
}

TEST_F(DivineTest, PopupUnpicksFoodThatThePieceDoesNotNeed) {
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy2, Sharp1};  // three points of experience are missing to the highest stage
  makeFoodWorth(piece(Shield, 1), 3);
  makeFoodWorth(piece(Coat, 1), 1);
  makeFoodWorth(piece(Trousers, 1), 1);
  openFeeding(sword);
  pick({piece(Shield, 1).uid, piece(Coat, 1).uid, piece(Trousers, 1).uid});
  root()->updateScreens();  // removes the surplus food
  EXPECT_THAT(pickedUids(), ElementsAre(piece(Shield, 1).uid)) << "the shield alone gives the missing three points";
}

TEST_F(DivineTest, FeedingCosts100SilverForEachPointOfExperience) {
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy1};
  makeFoodWorth(piece(Shield, 1), 3);
  openFeeding(piece(Weapon, 1));
  showPicked(piece(Shield, 1));
  EXPECT_EQ(text("m_pCostCoin"), "300") << "the shield gives three points";
}

TEST_F(DivineTest, PlayerConfirmsTheFeedingOfValuablePieces) {
  constexpr uint32_t kNoQuestion = 0;
  struct Case {
    const char* food;
    uint64_t quality;
    std::array<uint16_t, 2> attributes;
    uint32_t question;
  };
  openHub(kPlayerLevel);
  Data::g_player.silver = 900000000;
  piece(Weapon, 1).divine = {Sturdy1};
  openFeeding(piece(Weapon, 1));
  for (const Case& test :
       {Case{.food = "a shield that isn't valuable", .quality = 1, .attributes = {Sturdy1}, .question = kNoQuestion},
        {.food = "a shield with more experience than the sword needs",
         .quality = 1,
         .attributes = {Sturdy3},
         .question = texts::wastesExperience},
        {.food = "a shield with two attributes",
         .quality = 1,
         .attributes = {Sturdy1, Sharp1},
         .question = texts::hasPieceWithTwoAttributes},
        {.food = "the best shield for one of the heroes",
         .quality = 5,
         .attributes = {Sturdy1},
         .question = texts::feedsPrecious}}) {
    SCOPED_TRACE(test.food);
    Data::CEquip& shield = piece(Shield, test.quality);
    shield.divine = test.attributes;
    pick({shield.uid});
    tap(kFeed);
    if (test.question == kNoQuestion) {
      EXPECT_FALSE(find(kQuestion));
    } else {
      EXPECT_EQ(text(kQuestion), GameString(test.question));
      EXPECT_TRUE(hasSentNothing());
      tap(kYesButton);
    }
    EXPECT_TRUE(hasSentRequest());
    allowNextTap();
  }
}

// The same page lists the shields that a partner can wear, and the divine pieces that can be food for another one.
// Here, the player opens the second list while the first one is shown.
TEST_F(DivineTest, ListOfShieldsReturnsAfterThePlayerHasLeftTheListOfFood) {
  const char *nameInFirstRow = "row0/m_Name", *closePopup = "btnClose";
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy1};
  piece(Coat, 1).divine = {Sturdy2};
  open(Page::Partners);
  openListOfShields();
  const std::string firstShield = text(nameInFirstRow);

  openFeeding(piece(Weapon, 1));
  tap(kFirstFood);
  run(0.1f);
  EXPECT_EQ(text(nameInFirstRow), piece(Coat, 1).GetItemName()) << "the page must now list the food";

  tap(kBackButton);
  EXPECT_TRUE(find(kFeed)) << "the popup for the feeding must open again";
  tap(closePopup);
  EXPECT_EQ(text(nameInFirstRow), firstShield) << "the page must list the shields again";
}

// Checks nothing, but saves a picture for people to look at.
TEST_F(DivineTest, PictureOfAPieceWithTwoAttributesAndFourGems) {
  Data::CEquip& sword = piece(Weapon, 5);
  sword.divine = {Sturdy2, Sharp1};
  sword.openGemSlots = 4;
  sword.gems = {kRuby, kJade, kAmber, kEmerald};
  sword.enhanceLevel = 7;
  openHub(kPlayerLevel);
  openInfo(sword);
  saveGalleryPicture("equipment_detail_full.png");
}

// --- Rank-ups ---

class RankUpTest : public EquipmentTest {
 protected:
  static constexpr const char *kRankUp = "m_BtnJinjie", *kBackFromRankUp = "m_pBtnEquipBack";
  static constexpr const char* kNameOfPiece = "m_pNowNameLeft";

  static void openBag() {
    openHub(kPlayerLevel);
    open(Page::Heroes);
    open(Page::Bag);
  }
  // Opens a list of all pieces of a kind, as the button on the rank-up page does.
  static void openListOfAll(uint8_t kind) {
    constexpr uint64_t kNoHero = 0;
    openPage<CEquipListLayer>(kNoHero, kind);
  }
  static bool isBagTabHighlighted() { return find("m_pBtnBaoguo")->scale() > 1; }
  static bool isRed(const char* label) {
    const engine::Color color = dynamic_cast<engine::Label&>(*find(label)).color();
    return color.r > color.g;  // otherwise, it is green
  }
};

TEST_F(RankUpTest, HeroStillWearsAPieceAfterItsRankUp) {
  const uint64_t uid = lead().GetEquip(Weapon)->uid;
  receiveRankUp(uid, tableId(Weapon, 2));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), tableId(Weapon, 2));
  EXPECT_EQ(lead().GetEquip(Weapon), Data::g_player.GetEquip(uid)) << "the lead hero must still wear it";
}

TEST_F(RankUpTest, RankUpKeepsTheGemSlots) {
  const char *gemSlotsNow = "m_pXQNumLeft", *gemSlotsAfterRankUp = "m_pXQNumRight";
  const std::string threeSlots = gameText(texts::gemSlots, 3);
  piece(Weapon, 5).openGemSlots = 3;
  openHub(kPlayerLevel);
  openRankUp(piece(Weapon, 5));
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text(gemSlotsNow), threeSlots);
  EXPECT_EQ(text(gemSlotsAfterRankUp), threeSlots);
}

TEST_F(RankUpTest, LevelOfThePieceAfterItsRankUpIsRedIfItIsTooHighForTheWearer) {
  const char* const levelAfterRankUp = "levelRight";
  lead().PutOn(piece(Weapon, 5));
  openHub(kPlayerLevel);
  openRankUp(piece(Weapon, 5));
  EXPECT_EQ(text(levelAfterRankUp), "Lv.70");
  EXPECT_TRUE(isRed(levelAfterRankUp)) << "the lead hero only has level 40";
}

TEST_F(RankUpTest, TapOnTheResultOfARankUpShowsInformationAboutIt) {
  const char *iconOfResult = "next", *levelInInfo = "m_PLevel", *iconInInfo = "m_pSpriteEquipNode";
  piece(Weapon, 5).enhanceLevel = 7;
  openHub(kPlayerLevel);
  openRankUp(piece(Weapon, 5));
  tap(iconOfResult);
  run(0.1f);
  EXPECT_EQ(text(levelInInfo), "Lv 70") << "the result is the sword of quality 6, which has this level";
  EXPECT_THAT(text(iconInInfo), HasSubstr("+7")) << "a rank-up keeps the enhancement";
}

TEST_F(RankUpTest, PlayerConfirmsARankUpThatRaisesTheNeededLevelAboveTheHerosLevel) {
  constexpr uint16_t kNeededLevel = 60;  // after the rank-up
  setPile(kIron, 100);
  setPile(kWhetstone, 10);
  openHub(kPlayerLevel);
  openRankUp(piece(Weapon, 5));
  tap(kRankUp);
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::requiredHeroLevel, kNeededLevel)));
  tap(kNoButton);

  lead().PutOn(piece(Weapon, 5));
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first";
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::cantPutOnAgain, kNeededLevel)))
      << "the hero will still wear the sword, but once he takes it off, he can't put it on again";
  tap(kNoButton);

  lead().SetLevel(kNeededLevel);
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "the hero's level is high enough, so no question is needed";
}

TEST_F(RankUpTest, PlayerConfirmsTheLossOfASetBonus) {
  constexpr uint16_t kHighLevel = 60;  // so that no question is about the level
  const char* const bonusOfLife = "生命 +400";
  openHub(kHighLevel);
  lead().SetLevel(kHighLevel);
  setPile(kIron, 9999);       // a rank-up needs iron
  setPile(kWhetstone, 9999);  // and whetstones
  for (const uint64_t kind : {Weapon, Shield, Coat}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  openRankUp(piece(Coat, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the rank-up makes the coat a piece of another set";
  EXPECT_THAT(text(kQuestion), HasSubstr(bonusOfLife)) << "the question must name the lost bonus";
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap(kNoButton);

  lead().PutOn(piece(Trousers, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "now three pieces would be left, so no question is needed";
}

TEST_F(RankUpTest, RankUpPageClosesTheFurnace) {
  const char *rankUpInInfo = "m_btnJinjie", *smeltButton = "m_pBtnSmelt";
  openHub(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  openInfo(piece(Weapon, 5));
  tap(rankUpInInfo);
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find(smeltButton)) << "the popup of the furnace must not cover the page";
}

TEST_F(RankUpTest, WayBackFromTheRankUpPageSkipsAListOfPieces) {
  openHub(kPlayerLevel);
  open(Page::Partners);
  openListOfShields();
  openRankUp(piece(Shield, 5));
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Partners);
}

TEST_F(RankUpTest, ListOfShieldsDoesNotLeadBackToARankUpPageThatWasClosedBefore) {
  const char* const putOnSecondBestShield = "row1/m_PeiYang";  // the best one needs a higher level
  openHub(kPlayerLevel);
  open(Page::Partners);
  openRankUp(piece(Weapon, 5));
  tap(kBackFromRankUp);  // to the partners

  openListOfShields();
  tap(putOnSecondBestShield);
  EXPECT_EQ(shownPage(), Page::Partners) << "the list must close and show the partner with his new shield";
}

TEST_F(RankUpTest, TabOfTheBagStaysHighlightedOnThePagesThatItOpens) {
  openBag();
  openRankUp(piece(Weapon, 5));
  EXPECT_TRUE(isBagTabHighlighted());
  openListOfAll(Weapon);
  EXPECT_TRUE(isBagTabHighlighted());
}

TEST_F(RankUpTest, RankUpPageCanSwitchToAnotherPiece) {
  openHub(kPlayerLevel);
  openRankUp(piece(Weapon, 5));
  openRankUp(piece(Shield, 5));
  EXPECT_EQ(text(kNameOfPiece), piece(Shield, 5).GetItemName());
}

// The rank-up page has a button for a list of pieces, and each piece in the list leads to its own rank-up.
TEST_F(RankUpTest, BackButtonLeadsToTheBagEvenAfterSeveralRankUpPages) {
  openBag();
  openRankUp(piece(Weapon, 4));
  openListOfAll(Weapon);
  openRankUp(piece(Weapon, 5));
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(RankUpTest, BackButtonLeadsToTheBagEvenAfterThePageHasRequestedItsDataAgain) {
  openBag();
  openRankUp(piece(Coat, 5));
  root()->requestDataOfOpenScreens();  // happens after a lost connection, and at midnight
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(RankUpTest, RankUpPageClosesIfThePlayerLosesThePiece) {
  openBag();
  openRankUp(piece(Weapon, 5));
  removePiece(piece(Weapon, 5));
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(RankUpTest, WayBackSkipsTheRankUpPageOfALostPiece) {
  openBag();
  openRankUp(piece(Shield, 5));
  openListOfAll(Shield);
  removePiece(piece(Shield, 5));
  root()->updateScreens();
  EXPECT_EQ(shownPage(), Page::EquipList) << "the list must stay open, because there are other shields";
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(RankUpTest, PageForgetsItsPieceAtTheLogout) {
  constexpr int kNoPage = 0;
  openHub(kPlayerLevel);
  openRankUp(piece(Coat, 5));
  root()->ReleaseGameInterface();  // happens at a logout
  EXPECT_EQ(shownPage(), kNoPage);

  openHub(kPlayerLevel);
  open(Page::RankUp);
  EXPECT_EQ(text(kNameOfPiece), "") << "the page must no longer show the coat";
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Hub) << "the way back must not lead to a page from before the logout";
}

}  // namespace
}  // namespace Halvorn
