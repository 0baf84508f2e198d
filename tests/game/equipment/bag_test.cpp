#include "Classes/Base/Pictures.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "engine/Sprite.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

// A player with a piece of each quality and kind, some of them worn, and items.
class BagTest : public HeroesTest {
 protected:
  static constexpr uint64_t kPiece = 1000;  // the first; ids go up by kind, and within it by quality
  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.openLineupSlots = 3;  // and each has its hero
    for (uint16_t kind = 1; kind <= 10; ++kind) {
      for (uint16_t quality = 1; quality <= 6; ++quality) {
        const uint64_t uid = kPiece + kind * 10u + quality;
        Data::g_player.Put(
            Data::CEquip::CreateEquip(static_cast<uint16_t>(kind * 100 + quality), uid, {quality * 3, 0, 7, 0}));
      }
    }
    lead().PutOn(piece(1, 1));
    for (const uint16_t id : {500, 501, 502, 601, 605, 700, 800}) {
      give(id, 37);
    }
    give(502, 37).SetPileNum(30);
  }
  static Data::CItem& give(uint16_t id, uint32_t count) {
    Data::CItem* had = Data::g_player.GetItemById(id);
    return had ? *had : HeroesTest::give(id, count);
  }
  static Data::CEquip& piece(uint64_t kind, uint64_t quality) {
    return *Data::g_player.GetEquip(kPiece + kind * 10 + quality);
  }
  static void open(int id) {
    Game::OpenInterface(id);
    skipPendingReplies();
  }
  static void openSlots(uint8_t kind) {
    openPage<CEquipListLayer>(kLead, kind);
    skipPendingReplies();
  }
};

TEST_F(BagTest, ShowsFiltersAndSellsEquipment) {
  goHome(40);
  open(Page::Bag);
  EXPECT_EQ(text("m_PPackageSize"), "60/50");
  saveGalleryPicture("bag_equipment.png");
  tap("m_BtnItem");
  saveGalleryPicture("bag_items.png");
  tap("m_BtnEquipt");
  tap(engine::Point{150, 140});
  saveGalleryPicture("bag_filter.png");
  tap("m_pBtnSelect");
  EXPECT_THAT(text("m_pBtnAll"), testing::HasSubstr("60")) << "with the worn one";
  EXPECT_THAT(text("m_pBtnQuality5"), testing::HasSubstr("神兵")) << "whatever their frames are like";
  tap("m_pBtnQuality5");
  run(0.2f);
  saveGalleryPicture("bag_filtered.png");
  piece(2, 1).gems[1] = 700;  // in the second hole alone
  piece(3, 1).divine[0] = 1;
  piece(4, 1).enhanceLevel = 10;
  piece(5, 1).openGemSlots = 4;
  piece(6, 1).stats[0] = 9000;
  tap(engine::Point{330, 140});
  EXPECT_THAT(text("m_pTtfWhite"), testing::HasSubstr("x4")) << "nothing that somebody would miss";
  saveGalleryPicture("bag_sale.png");
}

TEST_F(BagTest, ShowsAndEnhancesAPiece) {
  goHome(40);
  Data::CEquip& sword = piece(1, 1);
  openThingInfo(Thing::of(sword));
  run(0.1f);
  saveGalleryPicture("equipment_detail.png");
  tap("m_btnQiangHua");
  run(0.1f);
  saveGalleryPicture("equipment_enhance.png");
  tap("m_pBtnStreng");
  EXPECT_EQ(Data::g_Loading, 1) << "asked";

  const uint32_t growth = enhancementGain(sword);
  const int32_t before = sword.properties[0].value;
  receive(4, 4, peer::Body().u64(sword.uid).u16(3).u64(5502).u32(0));
  EXPECT_EQ(sword.enhanceLevel, 3);
  EXPECT_EQ(sword.properties[0].value, before + static_cast<int32_t>(growth)) << "once, however many levels";
  EXPECT_FALSE(Data::g_player.GetItemById(502));
  skipPendingReplies();
  tap("m_pBtnStreng");
  EXPECT_TRUE(wasTipShown(GameString(654)));
}

TEST_F(BagTest, EnhancementCosts) {
  struct Case {
    uint16_t kind, quality, level;
    int64_t cost;
  };
  // By quality: levels from 1, 5, 15, 30, 50 and 70.
  for (const Case& c : {Case{1, 1, 0, 512}, {1, 5, 0, 10400}, {3, 4, 7, 14880}, {3, 4, 4, 5280}}) {
    piece(c.kind, c.quality).enhanceLevel = c.level;
    EXPECT_EQ(enhancementPrice(piece(c.kind, c.quality)), c.cost) << c.kind << c.quality << c.level;
  }
  EXPECT_EQ(enhancementStones(piece(1, 1)), 1u);
  EXPECT_EQ(enhancementStones(piece(1, 5)), 51u);

  goHome(40);
  receive(2, 46, peer::Body().i32(5));  // the day on which it costs half as much
  openPopup<CEquipQhLayer>(piece(1, 1).uid);
  for (const uint32_t silver : {512 / 2 - 1, 512 / 2}) {
    Data::g_player.silver = silver;
    tap("m_pBtnStreng");
    EXPECT_EQ(Data::g_Loading != 0, silver == 512 / 2);
    skipPendingReplies();
  }
  Data::g_player.vipLevel = 5;
  receive(2, 49, peer::Body().i32(5));  // and half of that on the same day of a VIP
  Data::g_player.silver = 512 / 4;
  tap("m_pBtnStreng");
  EXPECT_NE(Data::g_Loading, 0);
}

// What a better piece would make useless isn't paid for by habit.
TEST_F(BagTest, EnhancementTellsOfABetterPieceInTheBag) {
  constexpr uint32_t kTakeTheBetterOne = 2237;
  goHome(40);
  openPopup<CEquipQhLayer>(piece(1, 1).uid);
  EXPECT_EQ(text("afterwards"), GameString(kTakeTheBetterOne));
  for (const uint64_t quality : {4, 5}) {
    lead().PutOn(piece(1, quality));
    root()->updateScreens();
    openPopup<CEquipQhLayer>(piece(1, quality).uid);
    EXPECT_NE(text("afterwards"), GameString(kTakeTheBetterOne)) << quality << ": it can become that one";
  }
}

TEST_F(BagTest, MergingGemsCostsByTheirLevel) {
  struct Case {
    uint16_t gem;
    int times, cost;
  };
  goHome(40);
  for (const Case& c : {Case{700, 1, 10000}, {700, 10, 100000}, {701, 1, 40000}}) {
    openPopup<CBaoshiHechengLayer>(give(c.gem, 37).uid, c.times);
    run(0.1f);
    EXPECT_EQ(text("m_pCostCoin"), gameText(680, c.cost, Data::g_player.silver));
    root()->ClosePopups();
  }
}

TEST_F(BagTest, GemsMoveOnlyToAPieceWithHolesForThemAndNoneOfItsOwn) {
  Server server;
  goHome(40);
  connectTo(server);
  piece(1, 1).gems[1] = 700;
  Data::CEquip& next = piece(1, 3);
  struct Case {
    uint8_t holes;
    uint16_t gem;
    const char* request;
  };
  for (const Case& c : {Case{4, 0, "4/16 "}, {4, 710, "4/1 "}, {3, 0, "4/1 "}}) {
    next.openGemSlots = c.holes;
    next.gems[3] = c.gem;
    GameNet::requestPutOn(lead(), next);
    EXPECT_THAT(nextRequest(server, "4/"), testing::StartsWith(c.request));
    skipPendingReplies();
  }
}

// More than a message holds.
TEST_F(BagTest, SellsAnyNumberAtOnce) {
  Server server;
  goHome(40);
  connectTo(server);
  GameNet::requestSale(std::vector<GameNet::Sale>(301, {Data::EType::Equip, 7, 1}));
  for (const uint16_t count : {300, 1}) {
    EXPECT_THAT(nextRequest(server, "2/12 "), testing::StartsWith("2/12 " + peer::Body().u16(count).bytes()));
  }
}

TEST_F(BagTest, ClothesAHeroAndMovesGems) {
  goHome(40);
  open(Page::Heroes);
  constexpr uint16_t kOfAnotherRace = 123;
  Data::g_player.Put(Data::CEquip::CreateEquip(kOfAnotherRace, 1923))->divine[0] = 2;  // or it would lie on top
  openSlots(1);
  EXPECT_EQ(text("row0/m_pGodName"), "");
  saveGalleryPicture("equipment_list.png");
  tap("row0/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::EquipList) << "the server will refuse a piece for level 70";
  skipPendingReplies();
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Heroes);

  piece(1, 1).openGemSlots = 2;
  piece(1, 1).gems[1] = 700;
  piece(1, 3).openGemSlots = 4;
  piece(1, 3).gems[3] = 710;
  receive(4, 16, peer::Body().u16(1).u64(0).u64(piece(1, 3).uid).u64(kLead).u8(2).u16(0).u64(0).u16(700).u64(5700));
  EXPECT_EQ(lead().GetEquip(1), &piece(1, 3));
  EXPECT_FALSE(piece(1, 1).HasGems());
  EXPECT_EQ(piece(1, 3).gems[1], 700);
  EXPECT_EQ(piece(1, 3).gems[3], 710) << "the server has not named this hole";

  receive(4, 1, peer::Body().u8(1).u8(0).i16(-1).u64(kLead).u64(piece(1, 3).uid));
  EXPECT_FALSE(lead().GetEquip(1));
  EXPECT_FALSE(piece(1, 3).GetOwner());
}

TEST_F(BagTest, APieceMayKeepItsNumberWhenItRises) {
  const uint64_t uid = piece(1, 1).uid;
  GameNet::SSCEquip next{};
  next.uid = uid;
  next.id = 102;
  receive(4, 2, peer::Body().raw({reinterpret_cast<const char*>(&next), sizeof next}).u8(0).u64(uid));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), 102);
  EXPECT_EQ(lead().GetEquip(1), Data::g_player.GetEquip(uid));
}

TEST_F(BagTest, TellsThatGemsHaveMovedOnlyWhenTheyHave) {
  const auto isTold = [] {
    run(1);
    return std::ranges::any_of(g_pTipsMulLayer->find("m_TipNode")->children(), [](const auto& line) {
      return line->isVisible() && text(line.get()) == GameString(1333);
    });
  };
  goHome(40);
  g_InitTipsMulLayer();
  piece(1, 1).openGemSlots = piece(1, 3).openGemSlots = 4;
  piece(1, 1).gems[1] = 700;
  lead().PutOn(piece(1, 1));
  GameNet::requestPutOn(lead(), piece(1, 3));
  receive(2, 1, peer::Body().i32(1));
  receive(4, 1, peer::Body().u8(2).u8(0).i16(2).u64(kLead).u64(piece(2, 1).uid));
  EXPECT_FALSE(isTold()) << "that was refused, and this is another piece";

  GameNet::requestPutOn(lead(), piece(1, 3));
  receive(4, 16, peer::Body().u16(1).u64(0).u64(piece(1, 3).uid).u64(kLead).u8(2).u16(0).u64(0).u16(700).u64(5700));
  EXPECT_TRUE(isTold());
}

TEST_F(BagTest, TakesWhatGameMastersGrant) {
  const uint64_t pile = give(500, 37).uid;
  receive(3, 1, peer::Body().u16(2).u8(0).u16(500).u64(pile).u16(9).u8(0).u16(720).u64(900).u16(3));
  EXPECT_EQ(Data::g_player.CountOf(500), 9u) << "all there are now";
  EXPECT_EQ(Data::g_player.CountOf(720), 3u);
  receive(3, 4, peer::Body().u16(1).u8(0).u16(15).u64(901).u16(12).u16(0).u64(0));
  ASSERT_TRUE(Data::g_player.GetHero(901));
  EXPECT_EQ(Data::g_player.GetHero(901)->GetLevel(), 12);
}

TEST_F(BagTest, FeedsADivinePieceNoMoreThanItTakes) {
  goHome(40);
  Data::CEquip& sword = piece(1, 1);
  sword.divine = {2, 4};
  for (const uint64_t kind : {2, 3, 4}) {
    piece(kind, 1).divine[0] = 1;
  }
  piece(2, 1).divineExperience = 2;  // exactly as much as it takes
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  EXPECT_EQ(text("m_pGodExp"), "0/3") << "with two attributes the stages have prices of their own";
  EXPECT_THAT(text("next"), testing::HasSubstr("+20")) << "the enhancement without which the next one is worth nothing";
  Data::g_equipment.pSmeltEquip = {piece(2, 1).uid, piece(3, 1).uid, piece(4, 1).uid};
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(Data::g_equipment.pSmeltEquip, testing::ElementsAre(piece(2, 1).uid)) << "the others are kept";
  EXPECT_EQ(text("m_pCostCoin"), "300");
}

TEST_F(BagTest, AsksBeforeADivinePieceIsFedInVain) {
  constexpr uint32_t kTooMuch = 1469, kHasTwo = 1238, kPrecious = 2034;
  struct Case {
    uint64_t quality;
    std::array<uint16_t, 2> divine;
    uint32_t question;  // 0 when there is none
  };
  goHome(40);
  Data::g_player.silver = 900000000;
  piece(1, 1).divine = {1, 0};  // it takes 15 more
  openPopup<CEquipGodFeedLayer>(piece(1, 1).uid);
  run(0.1f);
  for (const Case& test : {Case{5, {3, 0}, kTooMuch}, {1, {3, 5}, kHasTwo}, {5, {2, 0}, kPrecious}, {1, {2, 0}, 0}}) {
    SCOPED_TRACE(test.question);
    piece(2, test.quality).divine = test.divine;
    Data::g_equipment.pSmeltEquip = {piece(2, test.quality).uid};
    tap("m_pBtnFeed");
    if (test.question) {
      EXPECT_EQ(text("mTipsInfo"), GameString(test.question));
    } else {
      EXPECT_FALSE(find("mTipsInfo"));
    }
    EXPECT_EQ(Data::g_Loading, test.question ? 0 : 1);
    if (test.question) tap("mBtnBuy");
    EXPECT_EQ(Data::g_Loading, 1);
    skipPendingReplies();
  }
}

TEST_F(BagTest, PicturesOfGemsAndPickedPiecesAnswerTaps) {
  goHome(40);
  Data::CEquip& sword = piece(1, 1);
  sword.openGemSlots = 2;
  sword.divine = {1, 0};
  openPopup<CEquipXiangqianLayer>(sword.uid);
  run(0.1f);
  tap("m_BtnBaoshi0");
  run(0.1f);
  tap("row0/icon");
  EXPECT_EQ(Data::g_Loading, 1) << "the gem is to be set";
  skipPendingReplies();
  sword.gems[0] = 700;
  root()->updateScreens();
  tap("m_pNodeIcon0");
  EXPECT_TRUE(find("m_BtnHecheng")) << "it can be raised";
  root()->ClosePopups();

  // Another one is chosen instead.
  piece(2, 1).divine = {2, 0};
  for (const auto purpose : {Picking::Feeding, Picking::Transfer}) {
    purpose == Picking::Feeding ? static_cast<void>(openPopup<CEquipGodFeedLayer>(sword.uid))
                                : static_cast<void>(openPopup<CEquipGodTransformLayer>(sword.uid));
    Data::g_equipment.pSmeltEquip = {purpose == Picking::Feeding ? piece(2, 1).uid : piece(1, 2).uid};
    root()->updateScreens();
    run(0.1f);
    tap(purpose == Picking::Feeding ? "m_pNode0" : "m_pNode");
    EXPECT_EQ(shownPage(), Page::EquipList);
    EXPECT_TRUE(isPicking());
    open(Page::Heroes);
  }
}

TEST_F(BagTest, ForgesOnlyWhatWasAgreedTo) {
  goHome(39);
  Data::g_player.level = 39;
  Data::g_player.smeltingPoints = 5000;
  Data::g_player.forgePoints = 5000;
  openPopup<CEquipFastForgeLayer>();
  run(0.1f);
  tap("row0/m_pBtnForge");
  Data::g_player.level = 40;
  root()->updateScreens();
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 0) << "the number stands for a dearer piece now";
  EXPECT_TRUE(wasTipShown(2182));
  EXPECT_EQ(text("row0/m_pTtfCostSmelt"), "460");
  tap("row0/m_pBtnForge");
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(BagTest, LeadsBackToWhereThePlayerCameFrom) {
  goHome(40);
  Data::CEquip& sword = piece(1, 1);
  sword.divine = {1, 0};
  const auto picture = [] { tap("row0/m_pSpriteEquipNode"); };

  // From what can be worn to what can be fed, and back. What is picked there is not worked on meanwhile.
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), 2);
  skipPendingReplies();
  const std::string wearable = text("row0/m_Name");
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  piece(3, 1).divine = {2, 0};
  tap("m_pNode0");
  run(0.1f);
  EXPECT_EQ(text("row0/m_Name"), piece(3, 1).GetItemName());
  picture();
  EXPECT_TRUE(find("m_pEquipName"));
  EXPECT_FALSE(find("m_btnXiangQian"));
  tap("btnClose");
  tap(engine::Point{40, 676});
  EXPECT_TRUE(find("m_pBtnFeed"));
  tap("btnClose");
  EXPECT_EQ(text("row0/m_Name"), wearable);

  // The rank-up page closes what it was opened from, and leads back to the partner.
  openPopup<CEquipSmeltLayer>();
  openThingInfo(Thing::of(piece(1, 5)));
  run(0.1f);
  tap("m_btnJinjie");
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find("m_pBtnSmelt"));
  tap("m_pBtnEquipBack");
  EXPECT_EQ(shownPage(), Page::Partners);

  onEquipSlotTapped(&partnerHero(), 2);
  run(0.1f);
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Partners);
}

TEST_F(BagTest, FindsTheWayBackWhateverHappens) {
  const auto rankUp = [](const Data::CEquip& piece) { openPage<CEquipJinjieLayer>(piece.uid); };
  const auto back = [] { tap("m_pBtnEquipBack"); };
  const auto lose = [](const Data::CEquip& piece) {
    Data::g_player.DestoryAssignItem(piece.uid, Data::EType::Equip);
    root()->updateScreens();
  };
  goHome(40);
  open(Page::Heroes);
  open(Page::Bag);
  rankUp(piece(1, 5));
  EXPECT_GT(find("m_pBtnBaoguo")->scale(), 1) << "it stands over the bag";
  rankUp(piece(2, 5));
  EXPECT_EQ(text("m_pNowNameLeft"), piece(2, 5).GetItemName()) << "another piece, while it is shown";
  openPage<CEquipListLayer>(0, 1);
  EXPECT_GT(find("m_pBtnBaoguo")->scale(), 1);
  rankUp(piece(1, 5));
  back();
  EXPECT_EQ(shownPage(), Page::Bag) << "not in circles";

  rankUp(piece(1, 5));
  lose(piece(1, 5));
  EXPECT_EQ(shownPage(), Page::Bag);
  rankUp(piece(2, 5));
  openPage<CEquipListLayer>(0, 2);
  lose(piece(2, 5));
  EXPECT_EQ(shownPage(), Page::EquipList);
  tap(engine::Point{40, 676});
  EXPECT_EQ(shownPage(), Page::Bag) << "past the page whose piece is gone";

  rankUp(piece(3, 5));
  root()->requestDataOfOpenScreens();  // as after a lost connection, and at midnight
  back();
  EXPECT_EQ(shownPage(), Page::Bag);

  rankUp(piece(3, 5));
  root()->ReleaseGameInterface();  // as a logout does
  EXPECT_EQ(shownPage(), 0);
  goHome(40);
  open(Page::RankUp);
  EXPECT_EQ(text("m_pNowNameLeft"), "") << "nothing of the former login";
  back();
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(BagTest, MeltsNothingThatThePlayerHasNotSeen) {
  goHome(40);
  openPopup<CEquipSmeltLayer>();
  run(0.1f);
  tap("m_pBtnAutoSelect");
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(4, 7, peer::Body().u8(1).u64(piece(2, 1).uid).u16(10).u8(0));
  EXPECT_TRUE(Data::g_equipment.equipSmeltTips) << "nobody has been asked about a precious one yet";
  skipPendingReplies();
  tapAtOnce(find("m_pBtnSmelt")->toWorldSpace({20, 20}));
  EXPECT_EQ(Data::g_Loading, 0) << "the second tap of a hasty finger";
  run(0.6f);
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 1);
  skipPendingReplies();

  piece(3, 1).enhanceLevel = 10;
  Data::g_equipment.pSmeltEquip = {piece(3, 1).uid};
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 0) << "what has been enhanced is asked about, too";
  tap("mBtnClose");
  Data::g_equipment.equipSmeltTips = false;
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 0) << "also after a precious one was melted";
  tap("mBtnClose");
  Data::g_equipment.pSmeltEquip = {piece(3, 6).uid};
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 1);
}

// Three fight. All of them wear trousers, and only the lead hero wears boots.
TEST_F(BagTest, KeepsWhatThoseWhoFightWouldWear) {
  constexpr uint64_t kTrousers = 4, kBoots = 10;
  const auto kept = [](uint64_t kind) {
    std::vector<uint64_t> qualities;
    for (uint64_t quality = 1; quality <= 6; ++quality) {
      if (isWorthKeeping(piece(kind, quality))) qualities.push_back(quality);
    }
    return qualities;
  };
  EXPECT_THAT(kept(kTrousers), testing::ElementsAre(3, 4, 5)) << "the sixth are for level 60";
  EXPECT_THAT(kept(kBoots), testing::ElementsAre(5));
  Data::CHero& resting = partnerHero(2);
  EXPECT_TRUE(Data::findRecommendedPiece(resting, kTrousers)) << "what they leave";
  for (const uint64_t quality : {1, 2}) {
    partnerHero(2 + static_cast<int>(quality)).PutOn(piece(kTrousers, quality));
  }
  EXPECT_FALSE(Data::findRecommendedPiece(resting, kTrousers));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), kTrousers));

  partnerHero().PutOn(piece(kTrousers, 5));
  EXPECT_THAT(kept(kTrousers), testing::ElementsAre(3, 4)) << "two look for some";
  lead().PutOn(piece(kTrousers, 4));
  partnerHero(1).PutOn(piece(kTrousers, 3));
  EXPECT_THAT(kept(kTrousers), testing::IsEmpty());

  partnerHero(4).TakeOff(piece(kTrousers, 2));
  for (const int enhancement : {4, 5}) {
    piece(kTrousers, 2).enhanceLevel = static_cast<uint16_t>(enhancement);
    EXPECT_EQ(isWorthKeeping(piece(kTrousers, 2)), enhancement == 5) << "who rests may have fought in them";
  }
  partnerHero(1).TakeOff(piece(kTrousers, 3));
  piece(kTrousers, 3).enhanceLevel = 5;
  for (uint64_t uid = 1; uid <= 4; ++uid) {
    Data::g_player.Put(Data::CEquip::CreateEquip(402, uid))->enhanceLevel = 5;
  }
  EXPECT_TRUE(isWorthKeeping(*Data::g_player.GetEquip(3)))
      << "four rest, and the best ones are for somebody who fights";
  Data::g_player.Put(Data::CHero::CreateDropHero(10, 500, 40));
  EXPECT_FALSE(isWorthKeeping(*Data::g_player.GetEquip(4))) << "a spare hero is never dressed";
  Data::g_player.level = 24;
  EXPECT_FALSE(isWorthKeeping(*Data::g_player.GetEquip(3))) << "nor are partners who are still locked";
}

// What those who fight leave.
TEST_F(BagTest, KeepsOneOfEachKindForThePartnerWhoJoinsThemNext) {
  constexpr uint64_t kTrousers = 4;
  const auto keeps = [](uint64_t quality) { return isWorthKeeping(piece(kTrousers, quality)); };
  EXPECT_FALSE(keeps(2)) << "all places are taken";
  for (const auto& [level, isNear] : {std::pair{31, false}, {32, true}}) {
    Data::g_player.level = static_cast<uint16_t>(level);
    EXPECT_EQ(keeps(2), isNear) << "the next place opens at level 35";
  }
  Data::g_player.level = 40;
  Data::g_player.openLineupSlots = 4;
  EXPECT_TRUE(keeps(2));
  EXPECT_FALSE(keeps(1));
}

// All three look for a weapon. Nobody else can use the lead hero's swords, or the blades of his two partners.
TEST_F(BagTest, KeepsNoMoreWeaponsThanSomebodyCanUse) {
  constexpr uint16_t kSword = 113, kBlade = 123;
  for (uint64_t quality = 1; quality <= 6; ++quality) {
    Data::g_player.DestoryAssignItem(piece(1, quality).uid, Data::EType::Equip);
  }
  for (const uint16_t id : {kSword, kBlade}) {
    for (uint64_t i = 0; i < 5; ++i) {
      Data::g_player.Put(Data::CEquip::CreateEquip(id, id * 10u + i));
    }
  }
  const auto kept = [](uint16_t id) {
    int count = 0;
    for (uint64_t i = 0; i < 5; ++i) {
      count += isWorthKeeping(*Data::g_player.GetEquip(id * 10u + i));
    }
    return count;
  };
  EXPECT_EQ(kept(kSword), 1);
  EXPECT_EQ(kept(kBlade), 2);
  Data::g_player.Put(Data::CEquip::CreateEquip(105, 1));
  EXPECT_EQ(kept(kBlade), 2) << "the lead hero may take the one that is for everybody";
}

// From the full bag's own one on.
TEST_F(BagTest, WhoeverFollowsRedPointsMeltsAllThatNobodyMisses) {
  goHome(40);
  open(Page::Bag);
  const auto follow = [](const char* button) {
    run(0.1f);
    ASSERT_TRUE(isMarked(button, Marker::RedPoint)) << button;
    tap(button);
  };
  follow("m_BtnSmelt");
  follow("m_pBtnAutoSelect");
  while (isMarked("m_pBtnSmelt", Marker::RedPoint)) {
    follow("m_pBtnSmelt");
    if (find("mBtnBuy")) tap("mBtnBuy");
    ASSERT_EQ(Data::g_Loading, 1);
    const std::vector<uint64_t> melted = Data::g_equipment.pSmeltEquip;
    peer::Body reply;
    reply.u8(static_cast<uint8_t>(melted.size()));
    for (const uint64_t uid : melted) {
      reply.u64(uid);
    }
    receive(4, 7, reply.u16(10).u8(0));
    skipPendingReplies();
    run(0.6f);
  }
  EXPECT_FALSE(isMarked("m_pBtnAutoSelect", Marker::RedPoint));
  for (const Data::CEquip* left : Data::g_player.GetBag().getEquipInBag()) {
    EXPECT_TRUE(left->GetOwner() || isWorthKeeping(*left)) << left->GetItemName();
  }
  root()->ClosePopups();
  run(0.1f);
  EXPECT_FALSE(isMarked("m_BtnSmelt", Marker::RedPoint));

  for (uint64_t uid = 1; uid <= 50; ++uid) {
    Data::g_player.Put(Data::CEquip::CreateEquip(101, uid))->enhanceLevel = 10;
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnSmelt", Marker::RedPoint)) << "the furnace would take none of them by itself";
  EXPECT_TRUE(isMarked("expand", Marker::RedPoint));
  run(0.1f);
  saveGalleryPicture("bag_full.png");
}

// Whoever follows the red points need not compare.
TEST_F(BagTest, TheListPointsOutTheBestPieceBelowTheDivineOnes) {
  piece(1, 2).divine[0] = 1;
  lead().PutOn(piece(1, 3));
  goHome(40);
  openSlots(1);
  ASSERT_LT(piece(1, 2).GetScore(), piece(1, 3).GetScore());
  EXPECT_FALSE(find("row0/m_PeiYang/redPoint"));
  EXPECT_FALSE(find("row1/m_PeiYang/redPoint")) << "for level 60";
  EXPECT_TRUE(find("row2/m_PeiYang/redPoint"));
}

TEST_F(BagTest, RecommendsNoPieceThatTakesMoreFromASuitThanItGives) {
  constexpr uint8_t kTrousers = 4;
  for (const uint64_t kind : {1, 2, 4}) {
    partnerHero().PutOn(piece(kind, 4));
  }
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), kTrousers)) << "400 life for 140";
  EXPECT_TRUE(isWorthKeeping(piece(kTrousers, 5))) << "he may wear others, too, some day";
  partnerHero().PutOn(piece(3, 4));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), kTrousers)) << "three are left";
  goHome(40);
  open(Page::Partners);
  openThingInfo(Thing::of(piece(kTrousers, 4)));
  run(0.1f);
  EXPECT_TRUE(isMarked("m_btnGenhuan", Marker::RedPoint));
  Data::g_player.level = 29;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_btnQiangHua", Marker::Glow)) << "it would be lost with what he takes off";
  give(502, 37).SetPileNum(999);
  for (const auto& [quality, isWanted] : {std::pair{1, false}, {5, true}}) {
    root()->ClosePopups();
    openThingInfo(Thing::of(piece(10, quality)));
    run(0.1f);
    EXPECT_EQ(isMarked("m_btnQiangHua", Marker::Glow), isWanted) << "boots in the bag";
  }
}

TEST_F(BagTest, TakesNothingByItselfThatThoseWhoFightWouldWear) {
  constexpr uint32_t kByHand = 2224;
  for (uint64_t kind = 2; kind <= 10; ++kind) {
    for (uint64_t quality = 1; quality <= 6; ++quality) {
      if (kind != 4) Data::g_player.DestoryAssignItem(piece(kind, quality).uid, Data::EType::Equip);
    }
  }
  for (uint64_t quality = 2; quality <= 6; ++quality) {
    Data::g_player.DestoryAssignItem(piece(1, quality).uid, Data::EType::Equip);
  }
  goHome(40);
  const auto picks = [](const char* button) {
    run(0.1f);
    tap(button);
    return Data::g_equipment.pSmeltEquip;
  };
  openPopup<CEquipSmeltLayer>();
  EXPECT_THAT(picks("m_pBtnAutoSelect"), testing::ElementsAre(piece(4, 1).uid, piece(4, 2).uid, piece(4, 6).uid));
  Data::g_equipment.pSmeltEquip = {piece(4, 5).uid};
  Data::g_equipment.equipSmeltTips = false;
  tap("m_pBtnSmelt");
  EXPECT_EQ(Data::g_Loading, 0) << "by hand it is asked about";
  root()->ClosePopups();

  piece(1, 1).divine = {1, 0};
  for (const uint64_t quality : {1, 5}) {
    piece(4, quality).divine = {1, 0};
  }
  openPopup<CEquipGodFeedLayer>(piece(1, 1).uid);
  EXPECT_THAT(picks("m_pBtnAutoSelect"), testing::ElementsAre(piece(4, 1).uid));
  piece(4, 1).divine = {};
  EXPECT_THAT(picks("m_pBtnAutoSelect"), testing::IsEmpty());
  EXPECT_TRUE(wasTipShown(kByHand));
}

TEST_F(BagTest, AsksBeforeARankUpEndsTheBonusOfASuit) {
  goHome(60);
  lead().SetLevel(60);
  give(502, 30).SetPileNum(9999);
  give(503, 10).SetPileNum(9999);
  for (const uint64_t kind : {1, 2, 3}) {
    lead().PutOn(piece(kind, 4));
  }
  openPage<CEquipJinjieLayer>(piece(3, 4).uid);
  run(0.1f);
  tap("m_BtnJinjie");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("生命 +400"));
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap("mBtnClose");
  lead().PutOn(piece(4, 4));
  tap("m_BtnJinjie");
  EXPECT_EQ(Data::g_Loading, 1) << "three are left";
}

TEST_F(BagTest, PointsOutWhatTheLeadHeroCanWearWithProfit) {
  const auto risesTo = [](uint16_t level) { receive(2, 15, peer::Body().u8(5).u32(0).u16(level).u32(20).u8(2)); };
  goHome(19);
  Data::g_player.level = 19;
  for (const uint16_t level : {20, 21}) {
    risesTo(level);
    EXPECT_TRUE(Data::hasBetterEquip(1)) << "whatever he has seen on the level before";
    Data::forgetBetterEquip(1);
  }

  GameNet::SSCEquip record{};
  record.uid = piece(1, 2).uid;
  record.id = 102;
  const auto tell = [&record] {
    receive(2, 9, peer::Body().u16(0).u16(1).u32(0).raw({reinterpret_cast<const char*>(&record), sizeof record}));
  };
  record.stats[0] = 900;
  tell();
  EXPECT_TRUE(Data::hasBetterEquip(1)) << "it has got its attributes";
  Data::forgetBetterEquip(1);
  tell();
  EXPECT_FALSE(Data::hasBetterEquip(1)) << "that is no news";
}

TEST_F(BagTest, PointsOutWhatIsWorthWearingOnceASuitIsBroken) {
  constexpr uint8_t kWeapon = 1, kShield = 2, kTrousers = 4;
  for (const uint64_t kind : {1, 2, 4}) {
    lead().PutOn(piece(kind, 4));
  }
  goHome(40);
  Data::UpdateBlink(piece(kTrousers, 5));
  EXPECT_FALSE(Data::hasBetterEquip(kTrousers));
  const auto layDown = [](uint8_t kind) {
    receive(4, 1, peer::Body().u8(kind).u8(0).u16(0xFFFF).u64(kLead).u64(piece(kind, 4).uid));
  };
  layDown(kWeapon);
  EXPECT_TRUE(Data::hasBetterEquip(kTrousers));
  EXPECT_FALSE(Data::hasBetterEquip(kWeapon)) << "he has just laid it down";

  Data::forgetBetterEquip(kTrousers);
  layDown(kShield);
  EXPECT_FALSE(Data::hasBetterEquip(kTrousers)) << "he has seen them, and no bonus is lost by this";

  for (const uint8_t kind : {kWeapon, kShield}) {
    lead().PutOn(piece(kind, 4));
  }
  GameNet::SSCEquip next{};
  next.uid = piece(kWeapon, 4).uid;
  next.id = 105;
  receive(4, 2, peer::Body().raw({reinterpret_cast<const char*>(&next), sizeof next}).u8(0).u64(next.uid));
  EXPECT_TRUE(Data::hasBetterEquip(kTrousers)) << "it belongs to another suit now";
}

// A large bag comes in several messages, and the heroes last.
TEST_F(BagTest, PointsOutWhatHasComeBeforeTheLeadHero) {
  const auto add = [](peer::Body& body, const auto& record) {
    body.raw({reinterpret_cast<const char*>(&record), sizeof record});
  };
  goHome(40);
  Data::g_player.ReloadAllData();
  Data::g_player.level = 40;
  GameNet::SSCEquip sword{};
  sword.uid = kPiece;
  sword.id = 102;
  peer::Body pieces, heroes;
  add(pieces.u16(0).u16(1).u32(0), sword);
  receive(2, 9, pieces);
  GameNet::SSCHero hero{};
  hero.uid = kLead;
  hero.id = 1;
  hero.level = 40;
  add(heroes.zeros(6).u16(1), hero);
  receive(2, 9, heroes);
  EXPECT_TRUE(Data::hasBetterEquip(1));
}

TEST_F(BagTest, OffersNoMoreThanSixToPick) {
  goHome(40);
  piece(1, 2).divine = {2, 5};
  openPickingList(Picking::Furnace);
  run(0.1f);
  auto& picked = Data::g_equipment.pSmeltEquip = pickablePieces({.purpose = Picking::Furnace});
  EXPECT_THAT(picked, testing::Not(testing::Contains(piece(1, 2).uid))) << "it is divine";
  picked.erase(picked.begin(), picked.end() - 6);  // the best
  root()->updateScreens();
  EXPECT_FALSE(find("row0/m_pBtnSelect"));
  picked.pop_back();
  root()->updateScreens();
  EXPECT_TRUE(find("row0/m_pBtnSelect"));

  open(Page::Heroes);
  openSlots(1);
  EXPECT_THAT(text("row0/m_pGodName"),
              testing::AllOf(testing::HasSubstr("锋芒 Lv.2"), testing::HasSubstr("不坏 Lv.2")));
  saveGalleryPicture("equipment_list_divine.png");
}

TEST_F(BagTest, TellsAllThatATravelBagHolds) {
  goHome(40);
  g_InitTipsMulLayer();
  openThingInfo(Thing::of(give(605, 1)));
  run(0.1f);
  tap("m_pBtnUse");
  receive(2, 16, peer::Body().u16(0).u16(1).u16(1001).u32(1).u8(1).u64(70).zeros(20).zeros(8));
  receive(2, 15, peer::Body().u8(0).zeros(4).u32(Data::g_player.silver + 2000).u32(0).zeros(142));
  receive(2, 18, peer::Body().u64(5605).u16(36).u16(0).u8(1).u16(501).u32(3).u16(0));
  for (const char* told : {"金疮药 +3", "银两 +2000", "草鞋"}) {
    EXPECT_THAT(text(g_pTipsMulLayer), testing::HasSubstr(told));
  }
}

TEST_F(BagTest, ShowsWhatARankUpLeavesAndAsksFor) {
  Data::CEquip& sword = piece(1, 5);
  lead().PutOn(sword);
  sword.openGemSlots = 3;
  sword.gems[0] = 700;
  goHome(41);
  openPage<CEquipJinjieLayer>(sword.uid);
  run(0.1f);
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text("m_pXQNumRight"), text("m_pXQNumLeft"));
  EXPECT_EQ(text("levelRight"), "Lv.70");
  const engine::Color color = dynamic_cast<engine::Label*>(find("levelRight"))->color();
  EXPECT_GT(color.r, color.g) << "more than the wearer's";
  give(502, 30).SetPileNum(100);
  give(503, 10);
  root()->updateScreens();
  tap("m_BtnJinjie");
  EXPECT_EQ(Data::g_Loading, 0) << "he could not put it on again";
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(gameText(2033, 60)));
  tap("mBtnClose");
  lead().SetLevel(60);
  tap("m_BtnJinjie");
  EXPECT_EQ(Data::g_Loading, 1) << "now he could";
  skipPendingReplies();
  lead().TakeOff(sword);
  lead().SetLevel(41);
  tap("m_BtnJinjie");
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(gameText(2208, 60))) << "nobody could wear it";
  tap("mBtnClose");
  sword.enhanceLevel = 7;
  root()->updateScreens();
  tap("next");
  run(0.1f);
  EXPECT_EQ(text("m_PLevel"), "Lv 70");
  EXPECT_THAT(text("m_pSpriteEquipNode"), testing::HasSubstr("+7")) << "what he will have, not a new one";
  root()->ClosePopups();
  sword.divine = {2, 4};
  sword.openGemSlots = 4;
  sword.gems = {700, 710, 720, 730};
  openThingInfo(Thing::of(sword));
  run(0.1f);
  saveGalleryPicture("equipment_detail_full.png");
}

TEST_F(BagTest, SellsNothingPreciousUnasked) {
  goHome(40);
  piece(3, 1).gems[0] = 700;
  openThingInfo(Thing::of(piece(3, 1)));
  run(0.1f);
  tap("m_btnSell");
  EXPECT_EQ(Data::g_Loading, 0) << "its gems would go with it";
  root()->ClosePopups();
  for (const uint64_t quality : {4, 5}) {
    openThingInfo(Thing::of(piece(10, quality)));
    run(0.1f);
    tap("m_btnSell");
    EXPECT_EQ(Data::g_Loading, quality == 4);
    skipPendingReplies();
  }
  tap("mBtnBuy");
  EXPECT_EQ(Data::g_Loading, 1);
}

TEST_F(BagTest, MeltsForMoreFromVip5On) {
  Data::g_player.vipLevel = 4;
  const int points = smeltingPointsOf(piece(1, 4));
  Data::g_player.vipLevel = 5;
  EXPECT_EQ(smeltingPointsOf(piece(1, 4)), points * 3 / 2);
}

TEST_F(BagTest, TheMountRisesFromItsVipLevelOn) {
  constexpr uint32_t kLowVip = 1098;
  struct Case {
    uint8_t mount, vip;
    bool mayRise;
  };
  for (const auto& [mount, vip, mayRise] : {Case{0, 0, true}, {8, 0, false}, {8, 1, true}, {8, 2, true}}) {
    SCOPED_TRACE(testing::Message() << "from " << +mount << " with VIP " << +vip);
    goHome(60);
    Data::g_player.mountLevel = mount;
    Data::g_player.vipLevel = vip;
    open(Page::Mount);
    tap(engine::Point{240, 162});
    EXPECT_EQ(find("mBtnBuy") != nullptr, mayRise);
    EXPECT_EQ(wasTipShown(kLowVip), !mayRise);
    root()->ClosePopups();
    run(6);  // until the tip has gone
  }
}

TEST_F(BagTest, HasIconsOfOneSize) {
  constexpr float kSize = 77;
  const auto width = [](const char* file, int32_t icon) {
    return engine::Sprite::create(formatText(file, icon))->size().width;
  };
  for (const auto& row : tables().equipBaseDataList) {
    EXPECT_EQ(width(g_szTemplateEquipIconFile, row.icon), kSize) << row.name;
  }
  for (const auto& row : tables().itemBaseDataList) {
    EXPECT_EQ(width(g_szTemplateItemIconFile, row.icon), kSize) << row.name;
  }
  for (const auto& row : tables().skillBaseData) {
    EXPECT_EQ(width(g_szTemplateSkillIconFile, row.icon), kSize) << row.name;
  }
}

TEST_F(BagTest, UsesItems) {
  goHome(40);
  give(602, 9);
  openThingInfo(Thing::of(give(601, 37)));
  run(0.4f);  // it fades in
  saveGalleryPicture("item_detail.png");
  Data::g_player.GetItemById(602)->SetPileNum(0);
  tap("m_pBtnUse");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_TRUE(wasTipShown(lookOf({Thing::Item, 602}).name + GameString(441))) << "the key";
  Data::g_player.GetItemById(602)->SetPileNum(9);
  tap("m_pBtnUse");
  EXPECT_EQ(Data::g_Loading, 1);
  receive(2, 18, peer::Body().u64(5601).u16(0).u16(0).u8(0));
  skipPendingReplies();
  EXPECT_FALSE(find("m_pBtnUse")) << "it goes with the last one";

  openThingInfo(Thing::of(give(800, 37)));
  run(0.4f);  // it fades in
  saveGalleryPicture("item_book.png");
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(GameString(1215))) << "he doesn't know the skill yet";
  openThingInfo(Thing::of(give(801, 38)));
  run(0.1f);
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(GameString(2219))) << "of another trade";
  Data::g_player.Put(Data::CSkill::CreateSkill(100, 8100));
  openThingInfo(Thing::of(*Data::g_player.GetItemById(800)));
  run(0.1f);
  const std::string before = text("mGoodsInfo");
  Data::g_player.Put(Data::CSkill::CreateSkill(102, 8102));
  root()->updateScreens();
  EXPECT_NE(text("mGoodsInfo"), before) << "he knows it now";

  openThingInfo(Thing::of(give(10710, 37)));
  run(0.1f);
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(gameText(1552, 3))) << "the last level takes 1600, and a pill gives 500";
  skipPendingReplies();
  Data::g_skills.pReincarnationInfo.level = 3;
  tap("m_pBtnUse");
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_TRUE(wasTipShown(1494)) << "there is no further rebirth";
}

}  // namespace
}  // namespace Halvorn
