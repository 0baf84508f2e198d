#include "Classes/Base/TipsLayer.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "tests/game/NextRequest.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace texts {
constexpr uint32_t tooFewStones = 654, hasPieceWithTwoAttributes = 1238, gemsMoved = 1333, wastesExperience = 1469,
                   cantPutOnAgain = 2033, feedsPrecious = 2034, requiredHeroLevel = 2208, betterPieceInBag = 2237;
}

// --- Putting on, and gems ---

class WearingTest : public EquipmentTest {
 protected:
  // Simulates the server's message that the lead hero has changed his plain sword for the one of quality 3. The ruby in
  // the second gem slot of the plain sword has moved to the new sword.
  static void receiveSwordChangeWithRuby() {
    constexpr uint8_t kGemSlots = 2;
    constexpr size_t kEmptySlot = 10;  // bytes
    Body reply = Body().u16(Weapon).zeros(8).u64(piece(Weapon, 3).uid).u64(kLead);
    reply.u8(kGemSlots).zeros(kEmptySlot).u16(kRuby).u64(pileUid(kRuby));
    receive(message::PutOnAndMoveGems, reply);
  }
};

TEST_F(WearingTest, HeroesPutOnOnlyPiecesForTheirClassAndLevel) {
  constexpr uint16_t kBladeOfAnotherClass = 123;
  const char *putOnBestSword = "row0/m_PeiYang", *putOnNextSword = "row1/m_PeiYang";
  openHub(kPlayerLevel);
  open(Page::Heroes);

  // Divine pieces are at the top of the list, so this one would be the first row.
  addPiece(kBladeOfAnotherClass, 1923).divine[0] = Sturdy2;
  openListFor(Weapon);
  EXPECT_EQ(text("row0/m_pGodName"), "") << "the lead hero can't wear the divine blade, so the list must omit it";
  saveGalleryPicture("equipment_list.png");
  tap(putOnBestSword);
  EXPECT_EQ(shownPage(), Page::EquipList)
      << "the list must stay open, because the best sword needs a higher level and the player must choose another one";
  skipPendingReplies();
  tap(putOnNextSword);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the list closes, because the hero can wear this sword";
}

TEST_F(WearingTest, HeroHasNoWeaponAfterHeHasTakenItOff) {
  receiveTakenOff(piece(Weapon, 1));
  EXPECT_FALSE(lead().GetEquip(Weapon));
  EXPECT_FALSE(piece(Weapon, 1).GetOwner());
}

TEST_F(WearingTest, NewSwordTakesOverTheGemsOfTheFormerOne) {
  Data::CEquip &formerSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  formerSword.openGemSlots = 2;
  formerSword.gems[1] = kRuby;
  newSword.openGemSlots = 4;
  newSword.gems[3] = kJade;
  receiveSwordChangeWithRuby();
  EXPECT_EQ(lead().GetEquip(Weapon), &newSword);
  EXPECT_FALSE(formerSword.HasGems());
  EXPECT_EQ(newSword.gems[1], kRuby);
  EXPECT_EQ(newSword.gems[3], kJade) << "the message has only two gem slots, so the fourth one must not change";
}

TEST_F(WearingTest, GemsMoveOnlyToAPieceWithFourEmptySlots) {
  struct Case {
    const char* name;
    uint8_t openGemSlots;
    uint16_t gemInLastSlot;
    peer::MessageId request;
  };
  constexpr uint16_t kNoGem = 0;
  Server server;
  openHub(kPlayerLevel);
  connectTo(server);
  piece(Weapon, 1).gems[1] = kRuby;
  Data::CEquip& newSword = piece(Weapon, 3);
  for (const Case& test : {Case{"four empty slots", 4, kNoGem, message::PutOnAndMoveGems},
                           {"a gem in one of four slots", 4, kJade, message::PutOnOrTakeOff},
                           {"three slots", 3, kNoGem, message::PutOnOrTakeOff}}) {
    newSword.openGemSlots = test.openGemSlots;
    newSword.gems[3] = test.gemInLastSlot;
    GameNet::requestPutOn(lead(), newSword);
    EXPECT_THAT(nextRequest(server, kAboutEquipment), StartsWith(requestText(test.request))) << test.name;
    skipPendingReplies();
  }
}

TEST_F(WearingTest, TipAboutGemsAppearsOnlyIfTheyHaveMoved) {
  const auto isTipShown = [] {
    run(1);
    return std::ranges::any_of(g_pTipsMulLayer->find("m_TipNode")->children(), [](const auto& line) {
      return line->isVisible() && text(line.get()) == GameString(texts::gemsMoved);
    });
  };
  constexpr int32_t kReason = 1;
  Data::CEquip &formerSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  openHub(kPlayerLevel);
  g_InitTipsMulLayer();  // creates the list of lines that shows the tip
  formerSword.openGemSlots = 4;
  newSword.openGemSlots = 4;
  formerSword.gems[1] = kRuby;
  lead().PutOn(formerSword);

  GameNet::requestPutOn(lead(), newSword);
  receive(message::Refused, Body().i32(kReason));
  receivePutOn(piece(Shield, 1));
  EXPECT_FALSE(isTipShown()) << "the server has refused the sword with the gems, and the shield has none";

  GameNet::requestPutOn(lead(), newSword);
  receiveSwordChangeWithRuby();
  EXPECT_TRUE(isTipShown());
}

TEST_F(WearingTest, TapOnAGemInTheListPutsItIntoTheSlot) {
  const char *firstSlot = "m_BtnBaoshi0", *firstGemInList = "row0/icon";
  openHub(kPlayerLevel);
  piece(Weapon, 1).openGemSlots = 2;
  openPopup<CEquipXiangqianLayer>(piece(Weapon, 1).uid);
  run(0.1f);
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
  openPopup<CEquipXiangqianLayer>(piece(Weapon, 1).uid);
  run(0.1f);
  tap(gemInFirstSlot);
  EXPECT_TRUE(find(mergeButton));
}

// --- Enhancement ---

class EnhancementTest : public EquipmentTest {
 protected:
  static constexpr const char* kEnhance = "m_pBtnStreng";
  static constexpr const char* kAdvice = "afterwards";

  // Prices of the first enhancement, in silver.
  static constexpr uint32_t kPriceForPlainSword = 512, kPriceForFifthSword = 10400;

  static void openEnhancement(const Data::CEquip& piece) { openPopup<CEquipQhLayer>(piece.uid); }
};

TEST_F(EnhancementTest, StonesRaiseTheMainPropertyOfAPiece) {
  const char* const enhanceInInfo = "m_btnQiangHua";
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  openInfo(sword);
  saveGalleryPicture("equipment_detail.png");
  tap(enhanceInInfo);  // opens the popup for the enhancement
  run(0.1f);
  saveGalleryPicture("equipment_enhance.png");
  tap(kEnhance);
  EXPECT_TRUE(hasSentRequest());

  constexpr uint16_t kNewLevel = 3;
  constexpr uint32_t kStonesLeft = 0;
  const auto gain = static_cast<int32_t>(enhancementGain(sword));
  const int32_t formerValue = sword.properties[0].value;
  receive(message::Enhance, Body().u64(sword.uid).u16(kNewLevel).u64(pileUid(kIron)).u32(kStonesLeft));
  EXPECT_EQ(sword.enhanceLevel, kNewLevel);
  EXPECT_EQ(sword.properties[0].value, formerValue + gain)
      << "each message adds the gain once, even for several levels";
  EXPECT_FALSE(Data::g_player.GetItemById(kIron)) << "the player has no stones left";
  skipPendingReplies();
  tap(kEnhance);
  EXPECT_TRUE(wasTipShown(texts::tooFewStones));
}

// The server computes the same prices, so they must not change.
TEST_F(EnhancementTest, PriceDependsOnKindQualityAndLevel) {
  struct Case {
    Kind kind;
    uint16_t quality, enhanceLevel;
    int64_t price;
  };
  for (const Case& test : {Case{.kind = Weapon, .quality = 1, .enhanceLevel = 0, .price = kPriceForPlainSword},
                           {.kind = Weapon, .quality = 5, .enhanceLevel = 0, .price = kPriceForFifthSword},
                           {.kind = Coat, .quality = 4, .enhanceLevel = 7, .price = 14880},
                           {.kind = Coat, .quality = 4, .enhanceLevel = 4, .price = 5280}}) {
    Data::CEquip& enhanced = piece(test.kind, test.quality);
    enhanced.enhanceLevel = test.enhanceLevel;
    EXPECT_EQ(enhancementPrice(enhanced), test.price) << enhanced.GetItemName() << " +" << test.enhanceLevel;
  }
}

// The price includes one stone, and ten further ones for each full 2000 silver.
TEST_F(EnhancementTest, HigherPricesIncludeMoreStones) {
  EXPECT_EQ(enhancementStones(piece(Weapon, 1)), 1u);
  EXPECT_EQ(enhancementStones(piece(Weapon, 5)), 1 + 10 * (kPriceForFifthSword / 2000));
}

TEST_F(EnhancementTest, BonusesOfTheFirstDaysReduceThePrice) {
  constexpr peer::MessageId kDayOfFirstWeek{2, 46};
  constexpr int32_t kDayOfHalfPrice = 5;
  const auto tryToEnhanceFor = [](uint32_t silver) {
    Data::g_player.silver = silver;
    tap(kEnhance);
  };
  openHub(kPlayerLevel);
  receive(kDayOfFirstWeek, Body().i32(kDayOfHalfPrice));
  openEnhancement(piece(Weapon, 1));
  tryToEnhanceFor(kPriceForPlainSword / 2 - 1);
  EXPECT_TRUE(hasSentNothing()) << "the player has less than half the price";
  tryToEnhanceFor(kPriceForPlainSword / 2);
  EXPECT_TRUE(hasSentRequest()) << "half the price must be enough in the player's first week";
  skipPendingReplies();

  Data::g_player.vipLevel = 5;
  receive(message::DayOfFirstVipWeek, Body().i32(kDayOfHalfPrice));
  tryToEnhanceFor(kPriceForPlainSword / 4);
  EXPECT_TRUE(hasSentRequest()) << "it is also his first week as a VIP, which halves the price a second time";
}

TEST_F(EnhancementTest, PopupWarnsIfTheBagHasABetterPiece) {
  openHub(kPlayerLevel);
  openEnhancement(piece(Weapon, 1));
  EXPECT_EQ(text(kAdvice), GameString(texts::betterPieceInBag)) << "this is the worst sword";
  for (const uint64_t quality : {4, 5}) {
    lead().PutOn(piece(Weapon, quality));
    root()->updateScreens();
    openEnhancement(piece(Weapon, quality));
    EXPECT_NE(text(kAdvice), GameString(texts::betterPieceInBag))
        << "no warning is needed, because a rank-up can improve this sword and keeps its enhancement";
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

TEST_F(DivineTest, TapOnAPickedPieceLetsThePlayerPickAnotherOne) {
  const char* const receiverOfAttributes = "m_pNode";
  const auto expectListAfterTapOn = [](const char* icon, const Data::CEquip& picked) {
    pick({picked.uid});
    root()->updateScreens();
    run(0.1f);
    tap(icon);
    EXPECT_EQ(shownPage(), Page::EquipList);
    EXPECT_TRUE(isPicking()) << "the list must be open for picking";
    open(Page::Heroes);  // closes the list
  };
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy1};
  piece(Shield, 1).divine = {Sturdy2};
  openFeeding(sword);
  expectListAfterTapOn(kFirstFood, piece(Shield, 1));

  openPopup<CEquipGodTransformLayer>(sword.uid);  // transfers the sword's attributes to another weapon
  expectListAfterTapOn(receiverOfAttributes, piece(Weapon, 2));
}

TEST_F(DivineTest, PopupShowsWhatTheNextStageNeeds) {
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy2, Sharp1};
  openFeeding(piece(Weapon, 1));
  EXPECT_EQ(text("m_pGodExp"), "0/3") << "with a second attribute, the sword needs 3 instead of 12 points";
  EXPECT_THAT(text("next"), HasSubstr("+20")) << "the next stage only has an effect from this enhancement level on";
}

TEST_F(DivineTest, PiecesAreFedOnlyUpToTheHighestStage) {
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy2, Sharp1};  // needs three points for the highest stage
  for (const uint64_t kind : {Shield, Coat, Trousers}) {
    piece(kind, 1).divine = {Sturdy1};  // gives one point
  }
  piece(Shield, 1).divineExperience = 2;  // so the shield gives three points
  openFeeding(sword);
  pick({piece(Shield, 1).uid, piece(Coat, 1).uid, piece(Trousers, 1).uid});
  root()->updateScreens();
  EXPECT_THAT(pickedUids(), ElementsAre(piece(Shield, 1).uid))
      << "the shield is enough, and the others would be wasted";
  EXPECT_EQ(text("m_pCostCoin"), "300") << "each of the three points costs 100 silver";
}

TEST_F(DivineTest, PlayerConfirmsTheFeedingOfValuablePieces) {
  struct Case {
    const char* name;
    uint64_t qualityOfFood;
    std::array<uint16_t, 2> attributesOfFood;
    uint32_t question;  // text id, or 0 if there is no question
  };
  openHub(kPlayerLevel);
  Data::g_player.silver = 900000000;
  piece(Weapon, 1).divine = {Sturdy1};
  openFeeding(piece(Weapon, 1));
  for (const Case& test : {Case{"gives more experience than the sword needs", 5, {Sturdy3}, texts::wastesExperience},
                           {"has two divine attributes", 1, {Sturdy3, Sharp2}, texts::hasPieceWithTwoAttributes},
                           {"is the best shield for one of the heroes", 5, {Sturdy2}, texts::feedsPrecious},
                           {"isn't valuable", 1, {Sturdy2}, 0}}) {
    SCOPED_TRACE(std::string("The food ") + test.name);
    Data::CEquip& food = piece(Shield, test.qualityOfFood);
    food.divine = test.attributesOfFood;
    pick({food.uid});
    tap(kFeed);
    if (test.question) {
      EXPECT_EQ(text(kQuestion), GameString(test.question));
      EXPECT_TRUE(hasSentNothing());
      tap(kYesButton);
    } else {
      EXPECT_FALSE(find(kQuestion));
    }
    EXPECT_TRUE(hasSentRequest());
    skipPendingReplies();
  }
}

// The list of shields is open when the player begins to pick food for his sword. The same page then lists the food, so
// it must list the shields again afterwards.
TEST_F(DivineTest, ListOfShieldsReturnsAfterThePlayerHasPickedFood) {
  const char *nameInFirstRow = "row0/m_Name", *iconInFirstRow = "row0/m_pSpriteEquipNode";
  const char *closePopup = "btnClose", *gemButton = "m_btnXiangQian";
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy1};
  piece(Coat, 1).divine = {Sturdy2};
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);  // opens the list of shields
  skipPendingReplies();
  const std::string firstShield = text(nameInFirstRow);

  openFeeding(piece(Weapon, 1));
  tap(kFirstFood);
  run(0.1f);
  EXPECT_EQ(text(nameInFirstRow), piece(Coat, 1).GetItemName())
      << "the coat is the only divine piece besides the sword";
  tap(iconInFirstRow);
  EXPECT_TRUE(find("m_pEquipName")) << "a popup shows the information about the coat";
  EXPECT_FALSE(find(gemButton)) << "while the player picks pieces, he can't change them";
  tap(closePopup);

  tap(kBackButton);
  EXPECT_TRUE(find(kFeed)) << "the popup for the feeding must open again";
  tap(closePopup);
  EXPECT_EQ(text(nameInFirstRow), firstShield) << "the page must list the shields again";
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
  // Opens a list in which the player can only look at the pieces.
  static void openListWithoutHero(uint8_t kind) {
    constexpr uint64_t kNoHero = 0;
    openPage<CEquipListLayer>(kNoHero, kind);
  }
};

TEST_F(RankUpTest, HeroStillWearsAPieceAfterItsRankUp) {
  const uint64_t uid = piece(Weapon, 1).uid;
  receiveRankUp(uid, tableId(Weapon, 2));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), tableId(Weapon, 2));
  EXPECT_EQ(lead().GetEquip(Weapon), Data::g_player.GetEquip(uid)) << "the lead hero must still wear it";
}

TEST_F(RankUpTest, PageShowsWhatThePieceWillBecome) {
  const char *gemSlotsNow = "m_pXQNumLeft", *gemSlotsThen = "m_pXQNumRight";
  const char *levelThen = "levelRight", *iconOfNextPiece = "next";
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  sword.openGemSlots = 3;
  sword.gems[0] = kRuby;
  sword.enhanceLevel = 7;
  openHub(kPlayerLevel);
  openRankUp(sword);
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text(gemSlotsThen), text(gemSlotsNow)) << "the sword keeps its gem slots";
  EXPECT_EQ(text(levelThen), "Lv.70") << "the sword of quality 6 has this level";
  const engine::Color color = dynamic_cast<engine::Label*>(find(levelThen))->color();
  EXPECT_GT(color.r, color.g) << "the level must be red, because the wearer's level is too low";

  tap(iconOfNextPiece);  // opens the information about this piece
  run(0.1f);
  EXPECT_EQ(text("m_PLevel"), "Lv 70");
  EXPECT_THAT(text("m_pSpriteEquipNode"), HasSubstr("+7")) << "the sword keeps its enhancement";
  root()->ClosePopups();

  // Only saves a picture of a piece with everything that it can have.
  sword.divine = {Sturdy2, Sharp1};
  sword.openGemSlots = 4;
  sword.gems = {kRuby, kJade, kAmber, kEmerald};
  openInfo(sword);
  saveGalleryPicture("equipment_detail_full.png");
}

TEST_F(RankUpTest, PlayerConfirmsThatTheNextPieceNeedsAHigherLevel) {
  constexpr uint16_t kNeededLevel = 70 - 10;  // for the sword of quality 6
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  setPile(kIron, 100);
  setPile(kWhetstone, 10);
  openHub(kPlayerLevel);
  openRankUp(sword);
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing())
      << "the game must ask first, because the hero couldn't put the new sword on again after he has taken it off";
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::cantPutOnAgain, kNeededLevel)));
  tap(kNoButton);

  lead().SetLevel(kNeededLevel);
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "the hero's level is high enough now, so no question is needed";
  skipPendingReplies();

  lead().TakeOff(sword);
  lead().SetLevel(kPlayerLevel);
  tap(kRankUp);
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::requiredHeroLevel, kNeededLevel)))
      << "nobody wears the sword, so the question must only name the level";
}

TEST_F(RankUpTest, PlayerConfirmsTheLossOfASetBonus) {
  constexpr uint16_t kHighLevel = 60;  // so that no question is about the level
  openHub(kHighLevel);
  lead().SetLevel(kHighLevel);
  setPile(kIron, 9999);
  setPile(kWhetstone, 9999);
  for (const uint64_t kind : {Weapon, Shield, Coat}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  openRankUp(piece(Coat, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because only two pieces of the set would be left";
  EXPECT_THAT(text(kQuestion), HasSubstr("生命 +400")) << "the question must name the lost bonus";
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap(kNoButton);

  lead().PutOn(piece(Trousers, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "now three pieces would be left, so no question is needed";
}

TEST_F(RankUpTest, PageClosesPopupsAndLeadsBackToThePartner) {
  const char *rankUpInInfo = "m_btnJinjie", *smeltButton = "m_pBtnSmelt", *putOnSecondShield = "row1/m_PeiYang";
  const auto openListOfShields = [] { onEquipSlotTapped(&partnerHero(), Shield); };
  openHub(kPlayerLevel);
  open(Page::Partners);
  openListOfShields();
  skipPendingReplies();
  openPopup<CEquipSmeltLayer>();
  openInfo(piece(Weapon, 5));
  tap(rankUpInInfo);
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find(smeltButton)) << "the furnace must close";
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Partners);

  openListOfShields();
  run(0.1f);
  tap(putOnSecondShield);
  EXPECT_EQ(shownPage(), Page::Partners) << "the list must not lead back to the rank-up page";
}

TEST_F(RankUpTest, PageLeadsBackToTheBag) {
  const auto isBagTabHighlighted = [] { return find("m_pBtnBaoguo")->scale() > 1; };
  openBag();
  openRankUp(piece(Weapon, 5));
  EXPECT_TRUE(isBagTabHighlighted()) << "the player has come from the bag";
  openRankUp(piece(Shield, 5));
  EXPECT_EQ(text(kNameOfPiece), piece(Shield, 5).GetItemName()) << "the open page must show the other piece";

  openListWithoutHero(Weapon);
  EXPECT_TRUE(isBagTabHighlighted());
  openRankUp(piece(Weapon, 5));
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back must not lead in a circle through the list";

  openRankUp(piece(Coat, 5));
  root()->requestDataOfOpenScreens();  // happens after a lost connection, and at midnight
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(RankUpTest, PageClosesIfItsPieceIsLost) {
  const auto losePiece = [](const Data::CEquip& piece) {
    removePiece(piece);
    root()->updateScreens();
  };
  openBag();
  openRankUp(piece(Weapon, 5));
  losePiece(piece(Weapon, 5));
  EXPECT_EQ(shownPage(), Page::Bag) << "the page must close";

  openRankUp(piece(Shield, 5));
  openListWithoutHero(Shield);
  losePiece(piece(Shield, 5));
  EXPECT_EQ(shownPage(), Page::EquipList) << "the list must stay open";
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back must skip the page of the lost piece";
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
