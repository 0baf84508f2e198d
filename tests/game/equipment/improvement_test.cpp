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
  // Simulates the message that the lead hero has changed his plain sword for the one of quality 3. The ruby in the
  // second gem slot of the plain sword has moved to the new sword.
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
  const char *putOnFirst = "row0/m_PeiYang", *putOnSecond = "row1/m_PeiYang";
  openHub(kPlayerLevel);
  open(Page::Heroes);
  // Divine pieces are at the top of the list, so this one would be the first row.
  addPiece(kBladeOfAnotherClass, 1923).divine[0] = Sturdy2;
  openListFor(Weapon);
  EXPECT_EQ(text("row0/m_pGodName"), "") << "the lead hero can't wear the divine blade";
  saveGalleryPicture("equipment_list.png");
  tap(putOnFirst);
  EXPECT_EQ(shownPage(), Page::EquipList)
      << "the best sword needs a higher level, so the player must choose another one";
  skipPendingReplies();
  tap(putOnSecond);
  EXPECT_EQ(shownPage(), Page::Heroes);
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
  EXPECT_EQ(newSword.gems[3], kJade) << "the reply doesn't contain this gem slot";
  receiveTakenOff(newSword);
  EXPECT_FALSE(lead().GetEquip(Weapon));
  EXPECT_FALSE(newSword.GetOwner());
}

TEST_F(WearingTest, GemsMoveOnlyToAPieceWithFourEmptySlots) {
  struct Case {
    const char* name;
    uint8_t openGemSlots;
    uint16_t gem;  // in the last slot; 0 for none
    peer::MessageId request;
  };
  Server server;
  openHub(kPlayerLevel);
  connectTo(server);
  piece(Weapon, 1).gems[1] = kRuby;
  Data::CEquip& newSword = piece(Weapon, 3);
  for (const Case& test : {Case{"four empty slots", 4, 0, message::PutOnAndMoveGems},
                           {"a gem in one of four slots", 4, kJade, message::PutOnOrTakeOff},
                           {"three slots", 3, 0, message::PutOnOrTakeOff}}) {
    newSword.openGemSlots = test.openGemSlots;
    newSword.gems[3] = test.gem;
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
  g_InitTipsMulLayer();
  formerSword.openGemSlots = 4;
  newSword.openGemSlots = 4;
  formerSword.gems[1] = kRuby;
  lead().PutOn(formerSword);
  GameNet::requestPutOn(lead(), newSword);
  receive(message::Refused, Body().i32(kReason));
  receivePutOn(piece(Shield, 1));
  EXPECT_FALSE(isTipShown()) << "the server has refused the sword, and the shield has no gems";

  GameNet::requestPutOn(lead(), newSword);
  receiveSwordChangeWithRuby();
  EXPECT_TRUE(isTipShown());
}

TEST_F(WearingTest, TapsOnGemsPutThemIntoASlotOrOfferToMergeThem) {
  const char *firstSlot = "m_BtnBaoshi0", *gemInFirstSlot = "m_pNodeIcon0", *mergeButton = "m_BtnHecheng";
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.openGemSlots = 2;
  openPopup<CEquipXiangqianLayer>(sword.uid);
  run(0.1f);
  tap(firstSlot);  // opens a list of gems
  run(0.1f);
  tap("row0/icon");
  EXPECT_TRUE(hasSentRequest()) << "a tap on a gem in the list puts it into the slot";
  skipPendingReplies();
  sword.gems[0] = kRuby;
  root()->updateScreens();
  tap(gemInFirstSlot);
  EXPECT_TRUE(find(mergeButton)) << "a tap on a gem in a slot offers to merge it";
}

// --- Enhancement ---

class EnhancementTest : public EquipmentTest {
 protected:
  static constexpr const char* kEnhance = "m_pBtnStreng";
  static constexpr const char* kAdvice = "afterwards";
  static constexpr uint32_t kFirstPriceOfPlainSword = 512;  // silver
};

TEST_F(EnhancementTest, StonesRaiseTheMainPropertyOfAPiece) {
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  openInfo(sword);
  saveGalleryPicture("equipment_detail.png");
  tap("m_btnQiangHua");  // opens the popup for the enhancement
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
  EXPECT_EQ(sword.properties[0].value, formerValue + gain) << "the gain is added once for any number of levels";
  EXPECT_FALSE(Data::g_player.GetItemById(kIron));
  skipPendingReplies();
  tap(kEnhance);
  EXPECT_TRUE(wasTipShown(texts::tooFewStones));
}

TEST_F(EnhancementTest, PriceDependsOnKindQualityAndLevel) {
  struct Case {
    Kind kind;
    uint16_t quality, enhanceLevel;
    int64_t price;
  };
  for (const Case& test :
       {Case{Weapon, 1, 0, kFirstPriceOfPlainSword}, {Weapon, 5, 0, 10400}, {Coat, 4, 7, 14880}, {Coat, 4, 4, 5280}}) {
    Data::CEquip& enhanced = piece(test.kind, test.quality);
    enhanced.enhanceLevel = test.enhanceLevel;
    EXPECT_EQ(enhancementPrice(enhanced), test.price) << enhanced.GetItemName() << " +" << test.enhanceLevel;
  }
  EXPECT_EQ(enhancementStones(piece(Weapon, 1)), 1u) << "the number of stones depends on the price in silver";
  EXPECT_EQ(enhancementStones(piece(Weapon, 5)), 51u);
}

TEST_F(EnhancementTest, BonusesOfTheFirstDaysReduceThePrice) {
  constexpr peer::MessageId kDayOfFirstWeek{2, 46};
  constexpr int32_t kDayOfHalfPrice = 5;
  const auto tapWithSilver = [](uint32_t silver) {
    Data::g_player.silver = silver;
    tap(kEnhance);
  };
  openHub(kPlayerLevel);
  receive(kDayOfFirstWeek, Body().i32(kDayOfHalfPrice));
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  tapWithSilver(kFirstPriceOfPlainSword / 2 - 1);
  EXPECT_TRUE(hasSentNothing());
  tapWithSilver(kFirstPriceOfPlainSword / 2);
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();
  Data::g_player.vipLevel = 5;
  receive(message::DayOfFirstVipWeek, Body().i32(kDayOfHalfPrice));
  tapWithSilver(kFirstPriceOfPlainSword / 4);
  EXPECT_TRUE(hasSentRequest()) << "the bonuses of a new player and of a new VIP count together";
}

TEST_F(EnhancementTest, PopupWarnsIfTheBagHasABetterPiece) {
  openHub(kPlayerLevel);
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  EXPECT_EQ(text(kAdvice), GameString(texts::betterPieceInBag));
  for (const uint64_t quality : {4, 5}) {
    lead().PutOn(piece(Weapon, quality));
    root()->updateScreens();
    openPopup<CEquipQhLayer>(piece(Weapon, quality).uid);
    EXPECT_NE(text(kAdvice), GameString(texts::betterPieceInBag))
        << "the player can improve this sword by a rank-up, which keeps the enhancement";
  }
}

// --- Divine pieces: they get experience when the player feeds other divine pieces to them ---

class DivineTest : public EquipmentTest {
 protected:
  static constexpr const char *kFeed = "m_pBtnFeed", *kFirstFood = "m_pNode0";
};

TEST_F(DivineTest, ListNamesBothAttributesOfAPiece) {
  openHub(kPlayerLevel);
  piece(Weapon, 2).divine = {Sturdy2, Sharp2};
  open(Page::Heroes);
  openListFor(Weapon);
  EXPECT_THAT(text("row0/m_pGodName"), testing::AllOf(HasSubstr("不坏 Lv.2"), HasSubstr("锋芒 Lv.2")));
  saveGalleryPicture("equipment_list_divine.png");
}

TEST_F(DivineTest, TapOnAPickedPieceLetsThePlayerPickAnotherOne) {
  const auto expectPickingAfterTap = [](const Data::CEquip& picked, const char* icon) {
    pick({picked.uid});
    root()->updateScreens();
    run(0.1f);
    tap(icon);
    EXPECT_EQ(shownPage(), Page::EquipList);
    EXPECT_TRUE(isPicking());
    open(Page::Heroes);
  };
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy1};
  piece(Shield, 1).divine = {Sturdy2};
  openPopup<CEquipGodFeedLayer>(sword.uid);
  expectPickingAfterTap(piece(Shield, 1), kFirstFood);
  openPopup<CEquipGodTransformLayer>(sword.uid);
  expectPickingAfterTap(piece(Weapon, 2), "m_pNode");
}

TEST_F(DivineTest, PiecesAreFedOnlyUpToTheHighestStage) {
  openHub(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {Sturdy2, Sharp1};
  for (const uint64_t kind : {Shield, Coat, Trousers}) {
    piece(kind, 1).divine = {Sturdy1};  // gives one point of experience
  }
  piece(Shield, 1).divineExperience = 2;  // now the shield gives exactly the missing three points
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  EXPECT_EQ(text("m_pGodExp"), "0/3") << "a piece with two attributes needs other amounts of experience";
  EXPECT_THAT(text("next"), HasSubstr("+20")) << "the next stage only has an effect with this enhancement";
  pick({piece(Shield, 1).uid, piece(Coat, 1).uid, piece(Trousers, 1).uid});
  root()->updateScreens();
  EXPECT_THAT(pickedUids(), ElementsAre(piece(Shield, 1).uid)) << "the other pieces would be wasted";
  EXPECT_EQ(text("m_pCostCoin"), "300") << "each of the three points costs 100 silver";
}

TEST_F(DivineTest, PlayerConfirmsTheFeedingOfValuablePieces) {
  struct Case {
    const char* name;
    uint64_t quality;  // quality of the shield that is fed
    std::array<uint16_t, 2> divine;
    uint32_t question;  // text id, or 0 if there is no question
  };
  openHub(kPlayerLevel);
  Data::g_player.silver = 900000000;
  piece(Weapon, 1).divine = {Sturdy1};  // needs 15 more experience for the highest stage
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  run(0.1f);
  for (const Case& test : {Case{"gives too much experience", 5, {Sturdy3}, texts::wastesExperience},
                           {"has two divine attributes", 1, {Sturdy3, Sharp2}, texts::hasPieceWithTwoAttributes},
                           {"a hero should wear it", 5, {Sturdy2}, texts::feedsPrecious},
                           {"isn't valuable", 1, {Sturdy2}, 0}}) {
    SCOPED_TRACE(test.name);
    Data::CEquip& food = piece(Shield, test.quality);
    food.divine = test.divine;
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
  const char* const nameInFirstRow = "row0/m_Name";
  const char *closePopup = "btnClose", *gemButton = "m_btnXiangQian";
  openHub(kPlayerLevel);
  piece(Weapon, 1).divine = {Sturdy1};
  piece(Coat, 1).divine = {Sturdy2};
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  skipPendingReplies();
  const std::string firstShield = text(nameInFirstRow);
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  run(0.1f);
  tap(kFirstFood);
  run(0.1f);
  EXPECT_EQ(text(nameInFirstRow), piece(Coat, 1).GetItemName());
  tap("row0/m_pSpriteEquipNode");  // opens the information about the coat
  EXPECT_TRUE(find("m_pEquipName"));
  EXPECT_FALSE(find(gemButton)) << "while the player picks pieces, he can't change them";
  tap(closePopup);
  tap(kBackButton);
  EXPECT_TRUE(find(kFeed)) << "the popup for the feeding opens again";
  tap(closePopup);
  EXPECT_EQ(text(nameInFirstRow), firstShield);
}

// --- Rank-ups ---

class RankUpTest : public EquipmentTest {
 protected:
  static constexpr const char *kRankUp = "m_BtnJinjie", *kBackFromRankUp = "m_pBtnEquipBack";
  static constexpr const char* kNameOfPiece = "m_pNowNameLeft";
};

TEST_F(RankUpTest, PieceCanKeepItsUniqueId) {
  const uint64_t uid = piece(Weapon, 1).uid;
  receiveRankUp(uid, tableId(Weapon, 2));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), tableId(Weapon, 2));
  EXPECT_EQ(lead().GetEquip(Weapon), Data::g_player.GetEquip(uid));
}

TEST_F(RankUpTest, PageShowsWhatThePieceWillBecome) {
  const char *gemSlotsNow = "m_pXQNumLeft", *gemSlotsThen = "m_pXQNumRight";
  const char *levelThen = "levelRight", *iconOfNextPiece = "next";
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  sword.openGemSlots = 3;
  sword.gems[0] = kRuby;
  sword.enhanceLevel = 7;
  openHub(kPlayerLevel + 1);
  openRankUp(sword);
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text(gemSlotsThen), text(gemSlotsNow)) << "the sword keeps its gem slots";
  EXPECT_EQ(text(levelThen), "Lv.70");
  const engine::Color color = dynamic_cast<engine::Label*>(find(levelThen))->color();
  EXPECT_GT(color.r, color.g) << "the level is red, because the wearer's level is too low";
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
  constexpr uint16_t kNeededLevel = 60;
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  setPile(kIron, 100);
  setPile(kWhetstone, 10);
  openHub(kPlayerLevel + 1);
  openRankUp(sword);
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing()) << "if the hero takes the new sword off, he can't put it on again";
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::cantPutOnAgain, kNeededLevel)));
  tap(kNoButton);
  lead().SetLevel(kNeededLevel);
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "the hero's level is high enough now";
  skipPendingReplies();
  lead().TakeOff(sword);
  lead().SetLevel(kPlayerLevel + 1);
  tap(kRankUp);
  EXPECT_THAT(text(kQuestion), HasSubstr(gameText(texts::requiredHeroLevel, kNeededLevel)))
      << "nobody wears the sword, so the question only names the level";
}

TEST_F(RankUpTest, PlayerConfirmsTheLossOfASetBonus) {
  openHub(60);
  lead().SetLevel(60);
  setPile(kIron, 9999);
  setPile(kWhetstone, 9999);
  for (const uint64_t kind : {Weapon, Shield, Coat}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  openRankUp(piece(Coat, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_THAT(text(kQuestion), HasSubstr("生命 +400")) << "the question names the lost bonus";
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap(kNoButton);
  lead().PutOn(piece(Trousers, 4));
  tap(kRankUp);
  EXPECT_TRUE(hasSentRequest()) << "three pieces of the set are left";
}

TEST_F(RankUpTest, PageClosesPopupsAndLeadsBackToThePartner) {
  const char *rankUpInInfo = "m_btnJinjie", *smeltButton = "m_pBtnSmelt", *putOnSecond = "row1/m_PeiYang";
  openHub(kPlayerLevel);
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  skipPendingReplies();
  openPopup<CEquipSmeltLayer>();
  openInfo(piece(Weapon, 5));
  tap(rankUpInInfo);
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find(smeltButton)) << "the furnace has closed";
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  run(0.1f);
  tap(putOnSecond);
  EXPECT_EQ(shownPage(), Page::Partners);
}

TEST_F(RankUpTest, WayBackLeadsToTheBagEvenIfThePieceIsLost) {
  const char* const bagTab = "m_pBtnBaoguo";
  const auto losePiece = [](const Data::CEquip& piece) {
    removePiece(piece);
    root()->updateScreens();
  };
  const auto openListOf = [](uint8_t kind) {
    constexpr uint64_t kNoHero = 0;  // the player can only look at the pieces
    openPage<CEquipListLayer>(kNoHero, kind);
  };
  openHub(kPlayerLevel);
  open(Page::Heroes);
  open(Page::Bag);
  openRankUp(piece(Weapon, 5));
  EXPECT_GT(find(bagTab)->scale(), 1) << "the tab of the bag is highlighted, which makes it larger";
  openRankUp(piece(Shield, 5));
  EXPECT_EQ(text(kNameOfPiece), piece(Shield, 5).GetItemName()) << "the open page shows another piece";
  openListOf(Weapon);
  EXPECT_GT(find(bagTab)->scale(), 1);
  openRankUp(piece(Weapon, 5));
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back doesn't lead in circles";

  openRankUp(piece(Weapon, 5));
  losePiece(piece(Weapon, 5));
  EXPECT_EQ(shownPage(), Page::Bag);
  openRankUp(piece(Shield, 5));
  openListOf(Shield);
  losePiece(piece(Shield, 5));
  EXPECT_EQ(shownPage(), Page::EquipList);
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back skips the page of the lost piece";

  openRankUp(piece(Coat, 5));
  root()->requestDataOfOpenScreens();  // happens after a lost connection, and at midnight
  tap(kBackFromRankUp);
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
  EXPECT_EQ(text(kNameOfPiece), "");
  tap(kBackFromRankUp);
  EXPECT_EQ(shownPage(), Page::Hub);
}

}  // namespace
}  // namespace Halvorn
