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

using peer::Body;
using testing::ElementsAre;
using testing::HasSubstr;

namespace texts {
constexpr uint32_t notEnough = 441, tooFewStones = 654, gemPriceAndSilver = 680, vipLevelTooLow = 1098;
constexpr uint32_t hasPieceWithTwoAttributes = 1238, gemsMoved = 1333, wastesExperience = 1469, feedsPrecious = 2034;
constexpr uint32_t skillNotLearnt = 1215, spiritIsFull = 1494, pillsAtOnce = 1552, forPartners = 2219;
constexpr uint32_t cantPutOnAgain = 2033, requiredHeroLevel = 2208;
constexpr uint32_t offersChanged = 2182, pickByHand = 2224, betterPieceInBag = 2237;
}  // namespace texts

// Item ids.
constexpr uint16_t kWine = 500, kOintment = 501, kIron = 502, kWhetstone = 503, kChest = 601, kKey = 602,
                   kTravelBag = 605, kRuby = 700, kBetterRuby = 701, kJade = 710, kAmber = 720, kEmerald = 730,
                   kSwordBook = 800, kBladeBook = 801, kSpiritPill = 10710;

// A player with a bag full of equipment: a piece of each kind and quality. The lead hero wears the plain sword. Three
// heroes are in the lineup, which has no free slot.
//
// The pieces of quality 1 to 6 have the levels 1, 5, 15, 30, 50 and 70. A hero can wear pieces up to ten levels above
// his own.
class EquipmentTest : public HeroesTest {
 protected:
  enum Kind : uint8_t { Weapon = 1, Shield = 2, Coat = 3, Trousers = 4, Hat = 5, Cape = 6, Boots = 10 };
  static constexpr uint16_t kQualities = 6;

  void SetUp() override {
    HeroesTest::SetUp();
    Data::g_player.openLineupSlots = 3;
    for (uint16_t kind = Weapon; kind <= Boots; ++kind) {
      for (uint16_t quality = 1; quality <= kQualities; ++quality) {
        Data::g_player.Put(
            Data::CEquip::CreateEquip(tableId(kind, quality), uidOf(kind, quality), {quality * 3, 0, 7, 0}));
      }
    }
    lead().PutOn(piece(Weapon, 1));
    for (const uint16_t id : {kWine, kOintment, kChest, kTravelBag, kRuby, kSwordBook}) {
      setPile(id, 37);
    }
    setPile(kIron, 30);
  }

  static constexpr uint16_t tableId(int kind, int quality) { return static_cast<uint16_t>(kind * 100 + quality); }
  static constexpr uint64_t uidOf(uint64_t kind, uint64_t quality) { return 1000 + kind * 10 + quality; }
  static Data::CEquip& piece(uint64_t kind, uint64_t quality) { return *Data::g_player.GetEquip(uidOf(kind, quality)); }
  static void removePiece(const Data::CEquip& piece) {
    Data::g_player.DestoryAssignItem(piece.uid, Data::EType::Equip);
  }
  // Changes the number of items in a pile. Adds the pile if the player has none.
  static Data::CItem& setPile(uint16_t id, uint32_t count) {
    Data::CItem* pile = Data::g_player.GetItemById(id);
    if (!pile) return give(id, count);
    pile->SetPileNum(count);
    return *pile;
  }
  static void open(int page) {
    Game::OpenInterface(page);
    skipPendingReplies();
  }
  static void openListFor(uint8_t kind) {
    openPage<CEquipListLayer>(kLead, kind);
    skipPendingReplies();
  }
  static void openInfo(const Data::CGameObject& object) {
    openThingInfo(Thing::of(object));
    run(0.1f);
  }

  // --- Messages of the server ---
  enum EquipmentMessage : uint8_t { Moved = 1, RankedUp = 2, Enhanced = 4, Smelted = 7, Replaced = 16 };
  enum PlayerMessage : uint8_t { Refused = 1, Objects = 9, Values = 15, Drops = 16, ItemUsed = 18 };
  static void receiveTakenOff(const Data::CEquip& piece) {
    constexpr int16_t kTakenOff = -1;
    receive(4, Moved, Body().u8(piece.GetEquipType()).u8(0).i16(kTakenOff).u64(kLead).u64(piece.uid));
  }
  // The lead hero changes his plain sword for the one of quality 3. The ruby in its second gem slot moves with him.
  static void receiveSwordChangeWithRuby() {
    constexpr uint16_t kEmptySlot = 0;
    Body reply = Body().u16(Weapon).u64(0).u64(piece(Weapon, 3).uid).u64(kLead);
    receive(4, Replaced, reply.u8(2).u16(kEmptySlot).u64(0).u16(kRuby).u64(pileUid(kRuby)));
  }
  // A piece becomes another one, but keeps its unique id.
  static void receiveRankUp(uint64_t uid, uint16_t newId) {
    const GameNet::SSCEquip newPiece{.id = newId, .uid = uid};
    receive(4, RankedUp, Body().raw(peer::bytesOf(newPiece)).u8(0).u64(uid));
  }
  static void receiveSmelted(const std::vector<uint64_t>& smelted) {
    constexpr uint16_t kPoints = 10;
    Body reply;
    reply.u8(static_cast<uint8_t>(smelted.size()));
    for (const uint64_t uid : smelted) {
      reply.u64(uid);
    }
    receive(4, Smelted, reply.u16(kPoints).u8(0));
  }
  // The player's objects begin with four counts: items, equipment, skills, heroes.
  static void receiveObject(const GameNet::SSCEquip& piece) {
    receive(2, Objects, Body().u16(0).u16(1).u16(0).u16(0).raw(peer::bytesOf(piece)));
  }
  static void receiveObject(const GameNet::SSCHero& hero) {
    receive(2, Objects, Body().u16(0).u16(0).u16(0).u16(1).raw(peer::bytesOf(hero)));
  }
};
using ItemTest = EquipmentTest;

TEST_F(EquipmentTest, IsFilteredAndSoldInTheBag) {
  constexpr engine::Point kFilter{150, 140}, kSale{330, 140};
  goHome(kPlayerLevel);
  open(Page::Bag);
  EXPECT_EQ(text("m_PPackageSize"), "60/50");
  saveGalleryPicture("bag_equipment.png");
  tap("m_BtnItem");
  saveGalleryPicture("bag_items.png");
  tap("m_BtnEquipt");
  tap(kFilter);
  saveGalleryPicture("bag_filter.png");
  tap("m_pBtnSelect");
  EXPECT_THAT(text("m_pBtnAll"), HasSubstr("60")) << "the worn sword counts, too";
  EXPECT_THAT(text("m_pBtnQuality5"), HasSubstr("神兵")) << "the filter has the names of equipment qualities";
  tap("m_pBtnQuality5");
  run(0.2f);
  saveGalleryPicture("bag_filtered.png");
  piece(Shield, 1).gems[1] = kRuby;  // the only gem is in the second slot
  piece(Coat, 1).divine[0] = 1;
  piece(Trousers, 1).enhanceLevel = 10;
  piece(Hat, 1).openGemSlots = 4;
  piece(Cape, 1).stats[0] = 9000;
  tap(kSale);
  EXPECT_THAT(text("m_pTtfWhite"), HasSubstr("x4")) << "of ten white pieces, one is worn and five are improved";
  saveGalleryPicture("bag_sale.png");
}

TEST_F(EquipmentTest, OfAnyNumberCanBeSoldAtOnce) {
  constexpr uint16_t kMostInAMessage = 300;
  Server server;
  goHome(kPlayerLevel);
  connectTo(server);
  GameNet::requestSale(std::vector<GameNet::Sale>(kMostInAMessage + 1, {Data::EType::Equip, 7, 1}));
  for (const uint16_t count : {kMostInAMessage, uint16_t{1}}) {
    EXPECT_THAT(nextRequest(server, "2/12 "), testing::StartsWith("2/12 " + Body().u16(count).bytes()));
  }
}

TEST_F(EquipmentTest, IsNotSoldWithoutAQuestionIfItIsPrecious) {
  goHome(kPlayerLevel);
  piece(Coat, 1).gems[0] = kRuby;
  openInfo(piece(Coat, 1));
  tap("m_btnSell");
  EXPECT_TRUE(hasSentNothing()) << "the gem would be lost";
  root()->ClosePopups();
  for (const uint64_t quality : {4, 5}) {
    openInfo(piece(Boots, quality));
    tap("m_btnSell");
    EXPECT_TRUE(quality == 4 ? hasSentRequest() : hasSentNothing()) << "only boots of quality 5 are worth a question";
    skipPendingReplies();
  }
  tap("mBtnBuy");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(ItemTest, PilesArriveFromGameMastersLikeHeroes) {
  enum GameMasterMessage : uint8_t { Items = 1, Heroes = 4 };
  constexpr uint64_t kNewPile = 900, kNewHero = 901;
  constexpr uint16_t kAscetic = 15, kHeroLevel = 12;
  const Body items = Body().u16(2).u8(0).u16(kWine).u64(pileUid(kWine)).u16(9).u8(0).u16(kAmber).u64(kNewPile).u16(3);
  receive(3, Items, items);
  EXPECT_EQ(Data::g_player.CountOf(kWine), 9u) << "the message contains the new size of the pile";
  EXPECT_EQ(Data::g_player.CountOf(kAmber), 3u);
  receive(3, Heroes, Body().u16(1).u8(0).u16(kAscetic).u64(kNewHero).u16(kHeroLevel).u16(0).u64(0));
  ASSERT_TRUE(Data::g_player.GetHero(kNewHero));
  EXPECT_EQ(Data::g_player.GetHero(kNewHero)->GetLevel(), kHeroLevel);
}

TEST_F(EquipmentTest, HasIconsOfTheSameSizeAsItemsAndSkills) {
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

TEST_F(EquipmentTest, CanBePutOnOnlyByHeroesOfItsClassAndLevel) {
  constexpr uint16_t kBladeOfAnotherClass = 123;
  goHome(kPlayerLevel);
  open(Page::Heroes);
  // Divine pieces are at the top of the list, so this one would be the first row.
  Data::g_player.Put(Data::CEquip::CreateEquip(kBladeOfAnotherClass, 1923))->divine[0] = 2;
  openListFor(Weapon);
  EXPECT_EQ(text("row0/m_pGodName"), "") << "the lead hero can't wear the divine blade";
  saveGalleryPicture("equipment_list.png");
  tap("row0/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::EquipList) << "the best sword needs a higher level";
  skipPendingReplies();
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Heroes);
}

TEST_F(EquipmentTest, GetsTheGemsOfThePieceThatItReplaces) {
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

TEST_F(EquipmentTest, GetsGemsOnlyIfItHasFourGemSlotsAndNoGems) {
  struct Case {
    const char* name;
    uint8_t openGemSlots;
    uint16_t gem;
    const char* request;
  };
  constexpr const char *kPutOn = "4/1 ", *kPutOnAndMoveGems = "4/16 ";
  Server server;
  goHome(kPlayerLevel);
  connectTo(server);
  piece(Weapon, 1).gems[1] = kRuby;
  Data::CEquip& newSword = piece(Weapon, 3);
  for (const Case& test : {Case{"four empty slots", 4, 0, kPutOnAndMoveGems},
                           {"it has a gem", 4, kJade, kPutOn},
                           {"three slots", 3, 0, kPutOn}}) {
    newSword.openGemSlots = test.openGemSlots;
    newSword.gems[3] = test.gem;
    GameNet::requestPutOn(lead(), newSword);
    EXPECT_THAT(nextRequest(server, "4/"), testing::StartsWith(test.request)) << test.name;
    skipPendingReplies();
  }
}

TEST_F(EquipmentTest, ShowsATipOnlyIfGemsHaveMoved) {
  const auto isTipShown = [] {
    run(1);
    return std::ranges::any_of(g_pTipsMulLayer->find("m_TipNode")->children(), [](const auto& line) {
      return line->isVisible() && text(line.get()) == GameString(texts::gemsMoved);
    });
  };
  Data::CEquip &formerSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  goHome(kPlayerLevel);
  g_InitTipsMulLayer();
  formerSword.openGemSlots = newSword.openGemSlots = 4;
  formerSword.gems[1] = kRuby;
  lead().PutOn(formerSword);
  GameNet::requestPutOn(lead(), newSword);
  receive(2, Refused, Body().i32(1));
  receive(4, Moved, Body().u8(Shield).u8(0).i16(2).u64(kLead).u64(piece(Shield, 1).uid));
  EXPECT_FALSE(isTipShown()) << "the sword was refused, and the shield has no gems";

  GameNet::requestPutOn(lead(), newSword);
  receiveSwordChangeWithRuby();
  EXPECT_TRUE(isTipShown());
}

TEST_F(EquipmentTest, IsEnhancedForStones) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  openInfo(sword);
  saveGalleryPicture("equipment_detail.png");
  tap("m_btnQiangHua");
  run(0.1f);
  saveGalleryPicture("equipment_enhance.png");
  tap("m_pBtnStreng");
  EXPECT_TRUE(hasSentRequest());
  constexpr uint16_t kNewLevel = 3;
  constexpr uint32_t kStonesLeft = 0;
  const auto gain = static_cast<int32_t>(enhancementGain(sword));
  const int32_t formerValue = sword.properties[0].value;
  receive(4, Enhanced, Body().u64(sword.uid).u16(kNewLevel).u64(pileUid(kIron)).u32(kStonesLeft));
  EXPECT_EQ(sword.enhanceLevel, kNewLevel);
  EXPECT_EQ(sword.properties[0].value, formerValue + gain) << "the gain is added once for any number of levels";
  EXPECT_FALSE(Data::g_player.GetItemById(kIron));
  skipPendingReplies();
  tap("m_pBtnStreng");
  EXPECT_TRUE(wasTipShown(GameString(texts::tooFewStones)));
}

TEST_F(EquipmentTest, CostsSilverForEachEnhancement) {
  struct Case {
    Kind kind;
    uint16_t quality, enhanceLevel;
    int64_t price;
  };
  constexpr uint32_t kPrice = 512;  // price of the plain sword's first enhancement
  for (const Case& test :
       {Case{Weapon, 1, 0, kPrice}, {Weapon, 5, 0, 10400}, {Coat, 4, 7, 14880}, {Coat, 4, 4, 5280}}) {
    Data::CEquip& enhanced = piece(test.kind, test.quality);
    enhanced.enhanceLevel = test.enhanceLevel;
    EXPECT_EQ(enhancementPrice(enhanced), test.price) << enhanced.GetItemName() << " +" << test.enhanceLevel;
  }
  EXPECT_EQ(enhancementStones(piece(Weapon, 1)), 1u);
  EXPECT_EQ(enhancementStones(piece(Weapon, 5)), 51u);

  enum BonusMessage : uint8_t { FirstDays = 46, FirstVipDays = 49 };
  constexpr int32_t kDayOfHalfPrice = 5;
  goHome(kPlayerLevel);
  receive(2, FirstDays, Body().i32(kDayOfHalfPrice));
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  for (const uint32_t silver : {kPrice / 2 - 1, kPrice / 2}) {
    Data::g_player.silver = silver;
    tap("m_pBtnStreng");
    EXPECT_EQ(Data::g_Loading != Data::WaitPhase::None, silver == kPrice / 2);
    skipPendingReplies();
  }
  Data::g_player.vipLevel = 5;
  receive(2, FirstVipDays, Body().i32(kDayOfHalfPrice));
  Data::g_player.silver = kPrice / 4;
  tap("m_pBtnStreng");
  EXPECT_NE(Data::g_Loading, Data::WaitPhase::None) << "both bonuses count";
}

TEST_F(EquipmentTest, ShowsBeforeAnEnhancementThatTheBagHasABetterPiece) {
  goHome(kPlayerLevel);
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  EXPECT_EQ(text("afterwards"), GameString(texts::betterPieceInBag));
  for (const uint64_t quality : {4, 5}) {
    lead().PutOn(piece(Weapon, quality));
    root()->updateScreens();
    openPopup<CEquipQhLayer>(piece(Weapon, quality).uid);
    EXPECT_NE(text("afterwards"), GameString(texts::betterPieceInBag)) << "a rank-up gives the better one";
  }
}

TEST_F(ItemTest, GemsOfHigherLevelsCostMoreToMerge) {
  struct Case {
    uint16_t gem;
    int merges, price;
  };
  goHome(kPlayerLevel);
  for (const Case& test : {Case{kRuby, 1, 10000}, {kRuby, 10, 100000}, {kBetterRuby, 1, 40000}}) {
    openPopup<CBaoshiHechengLayer>(setPile(test.gem, 37).uid, test.merges);
    run(0.1f);
    EXPECT_EQ(text("m_pCostCoin"), gameText(texts::gemPriceAndSilver, test.price, Data::g_player.silver));
    root()->ClosePopups();
  }
}

TEST_F(EquipmentTest, OpensGemsAndPickedPiecesWhenTheirPicturesAreTapped) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.openGemSlots = 2;
  sword.divine = {1, 0};
  openPopup<CEquipXiangqianLayer>(sword.uid);
  run(0.1f);
  tap("m_BtnBaoshi0");
  run(0.1f);
  tap("row0/icon");
  EXPECT_TRUE(hasSentRequest()) << "a tap on a gem in the list puts it into the slot";
  skipPendingReplies();
  sword.gems[0] = kRuby;
  root()->updateScreens();
  tap("m_pNodeIcon0");
  EXPECT_TRUE(find("m_BtnHecheng")) << "a tap on a gem in a slot offers to merge it";
  root()->ClosePopups();

  // A tap on a picked piece lets the player pick another one.
  piece(Shield, 1).divine = {2, 0};
  const auto expectPickingAfterTap = [](const Data::CEquip& picked, const char* picture) {
    Data::g_equipment.pSmeltEquip = {picked.uid};
    root()->updateScreens();
    run(0.1f);
    tap(picture);
    EXPECT_EQ(shownPage(), Page::EquipList);
    EXPECT_TRUE(isPicking());
    open(Page::Heroes);
  };
  openPopup<CEquipGodFeedLayer>(sword.uid);
  expectPickingAfterTap(piece(Shield, 1), "m_pNode0");
  openPopup<CEquipGodTransformLayer>(sword.uid);
  expectPickingAfterTap(piece(Weapon, 2), "m_pNode");
}

TEST_F(EquipmentTest, IsFedOnlyUpToTheHighestDivineStage) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {2, 4};
  for (const uint64_t kind : {Shield, Coat, Trousers}) {
    piece(kind, 1).divine[0] = 1;
  }
  piece(Shield, 1).divineExperience = 2;  // now the shield gives exactly the missing experience
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  EXPECT_EQ(text("m_pGodExp"), "0/3") << "with two attributes, the stages need other amounts";
  EXPECT_THAT(text("next"), HasSubstr("+20")) << "the next stage only counts with this enhancement";
  Data::g_equipment.pSmeltEquip = {piece(Shield, 1).uid, piece(Coat, 1).uid, piece(Trousers, 1).uid};
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(Data::g_equipment.pSmeltEquip, ElementsAre(piece(Shield, 1).uid)) << "the others would be wasted";
  EXPECT_EQ(text("m_pCostCoin"), "300");
}

TEST_F(EquipmentTest, AsksBeforeValuableDivinePiecesAreFed) {
  struct Case {
    uint64_t quality;
    std::array<uint16_t, 2> divine;
    uint32_t question;  // text id; 0 if there is no question
  };
  goHome(kPlayerLevel);
  Data::g_player.silver = 900000000;
  piece(Weapon, 1).divine = {1, 0};  // needs 15 more experience for the highest stage
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  run(0.1f);
  for (const Case& test : {Case{5, {3, 0}, texts::wastesExperience},
                           {1, {3, 5}, texts::hasPieceWithTwoAttributes},
                           {5, {2, 0}, texts::feedsPrecious},
                           {1, {2, 0}, 0}}) {
    SCOPED_TRACE(test.question ? GameString(test.question) : "no question");
    Data::CEquip& food = piece(Shield, test.quality);
    food.divine = test.divine;
    Data::g_equipment.pSmeltEquip = {food.uid};
    tap("m_pBtnFeed");
    if (test.question) {
      EXPECT_EQ(text("mTipsInfo"), GameString(test.question));
      EXPECT_TRUE(hasSentNothing());
      tap("mBtnBuy");
    } else {
      EXPECT_FALSE(find("mTipsInfo"));
    }
    EXPECT_TRUE(hasSentRequest());
    skipPendingReplies();
  }
}

TEST_F(EquipmentTest, IsForgedOnlyForTheConfirmedPrice) {
  goHome(39);
  Data::g_player.smeltingPoints = 5000;
  Data::g_player.forgePoints = 5000;
  openPopup<CEquipFastForgeLayer>();
  run(0.1f);
  tap("row0/m_pBtnForge");
  Data::g_player.level = 40;  // the forge now offers better pieces at the same places
  root()->updateScreens();
  tap("mBtnBuy");
  EXPECT_TRUE(hasSentNothing()) << "the player has agreed to another piece";
  EXPECT_TRUE(wasTipShown(texts::offersChanged));
  EXPECT_EQ(text("row0/m_pTtfCostSmelt"), "460");
  tap("row0/m_pBtnForge");
  tap("mBtnBuy");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(EquipmentTest, IsSmeltedOnlyAfterThePlayerHasSeenIt) {
  goHome(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  run(0.1f);
  tap("m_pBtnAutoSelect");
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest());
  receiveSmelted({piece(Shield, 1).uid});
  EXPECT_TRUE(Data::g_equipment.equipSmeltTips) << "no precious piece has been confirmed yet";
  skipPendingReplies();
  tapAtOnce(find("m_pBtnSmelt")->toWorldSpace({20, 20}));
  EXPECT_TRUE(hasSentNothing()) << "a quick second tap doesn't mean the next pieces";
  run(0.6f);
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();
  piece(Coat, 1).enhanceLevel = 10;
  Data::g_equipment.pSmeltEquip = {piece(Coat, 1).uid};
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentNothing()) << "the player must confirm enhanced pieces";
  tap("mBtnClose");
  Data::g_equipment.equipSmeltTips = false;
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentNothing()) << "enhanced pieces need a confirmation even after a precious one was confirmed";
  tap("mBtnClose");
  Data::g_equipment.pSmeltEquip = {piece(Coat, 6).uid};
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(EquipmentTest, GivesHalfMoreSmeltingPointsFromVipLevel5) {
  Data::g_player.vipLevel = 4;
  const int points = smeltingPointsOf(piece(Weapon, 4));
  Data::g_player.vipLevel = 5;
  EXPECT_EQ(smeltingPointsOf(piece(Weapon, 4)), points * 3 / 2);
}

TEST_F(EquipmentTest, IsSmeltedByFollowingRedPointsUntilOnlyUsefulPiecesAreLeft) {
  goHome(kPlayerLevel);
  open(Page::Bag);
  const auto tapMarked = [](const char* button) {
    run(0.1f);
    ASSERT_TRUE(isMarked(button, Marker::RedPoint)) << button;
    tap(button);
  };
  tapMarked("m_BtnSmelt");
  tapMarked("m_pBtnAutoSelect");
  while (isMarked("m_pBtnSmelt", Marker::RedPoint)) {
    tapMarked("m_pBtnSmelt");
    if (find("mBtnBuy")) tap("mBtnBuy");
    ASSERT_TRUE(hasSentRequest());
    const std::vector<uint64_t> smelted = Data::g_equipment.pSmeltEquip;
    receiveSmelted(smelted);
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
    Data::g_player.Put(Data::CEquip::CreateEquip(tableId(Weapon, 1), uid))->enhanceLevel = 10;
  }
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnSmelt", Marker::RedPoint)) << "the furnace never picks enhanced pieces by itself";
  EXPECT_TRUE(isMarked("expand", Marker::RedPoint)) << "the full bag needs more room instead";
  run(0.1f);
  saveGalleryPicture("bag_full.png");
}

TEST_F(EquipmentTest, IsNotPickedAutomaticallyIfTheLineupShouldWearIt) {
  for (uint64_t kind = Weapon; kind <= Boots; ++kind) {
    for (uint64_t quality = 1; quality <= kQualities; ++quality) {
      const bool isPlainSword = kind == Weapon && quality == 1;
      if (kind != Trousers && !isPlainSword) removePiece(piece(kind, quality));
    }
  }
  const auto trousers = [](uint64_t quality) { return piece(Trousers, quality).uid; };
  const auto pickedAfterTap = [] {
    run(0.1f);
    tap("m_pBtnAutoSelect");
    return Data::g_equipment.pSmeltEquip;
  };
  goHome(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  EXPECT_THAT(pickedAfterTap(), ElementsAre(trousers(1), trousers(2), trousers(6)));
  Data::g_equipment.pSmeltEquip = {trousers(5)};
  Data::g_equipment.equipSmeltTips = false;
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentNothing()) << "the player can pick them by hand, but must confirm";
  root()->ClosePopups();

  piece(Weapon, 1).divine = {1, 0};
  for (const uint64_t quality : {1, 5}) {
    piece(Trousers, quality).divine = {1, 0};
  }
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  EXPECT_THAT(pickedAfterTap(), ElementsAre(trousers(1)));
  piece(Trousers, 1).divine = {};
  EXPECT_THAT(pickedAfterTap(), testing::IsEmpty());
  EXPECT_TRUE(wasTipShown(texts::pickByHand));
}

TEST_F(EquipmentTest, IsListedWithoutCheckBoxesOnceSixPiecesArePicked) {
  goHome(kPlayerLevel);
  piece(Weapon, 2).divine = {2, 5};
  openPickingList(Picking::Furnace);
  run(0.1f);
  auto& picked = Data::g_equipment.pSmeltEquip = pickablePieces({.purpose = Picking::Furnace});
  EXPECT_THAT(picked, testing::Not(testing::Contains(piece(Weapon, 2).uid))) << "the furnace takes no divine pieces";
  picked.erase(picked.begin(), picked.end() - 6);  // keeps the best, so that the first row isn't picked
  root()->updateScreens();
  EXPECT_FALSE(find("row0/m_pBtnSelect"));
  picked.pop_back();
  root()->updateScreens();
  EXPECT_TRUE(find("row0/m_pBtnSelect"));
  open(Page::Heroes);
  openListFor(Weapon);
  EXPECT_THAT(text("row0/m_pGodName"), testing::AllOf(HasSubstr("锋芒 Lv.2"), HasSubstr("不坏 Lv.2")));
  saveGalleryPicture("equipment_list_divine.png");
}

TEST_F(EquipmentTest, CanKeepItsUniqueIdAfterARankUp) {
  const uint64_t uid = piece(Weapon, 1).uid;
  receiveRankUp(uid, tableId(Weapon, 2));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), tableId(Weapon, 2));
  EXPECT_EQ(lead().GetEquip(Weapon), Data::g_player.GetEquip(uid));
}

TEST_F(EquipmentTest, IsShownAsItWillBeAfterARankUp) {
  constexpr uint16_t kNeededLevel = 60;
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  sword.openGemSlots = 3;
  sword.gems[0] = kRuby;
  goHome(kPlayerLevel + 1);
  openPage<CEquipJinjieLayer>(sword.uid);
  run(0.1f);
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text("m_pXQNumRight"), text("m_pXQNumLeft")) << "the sword keeps its gem slots";
  EXPECT_EQ(text("levelRight"), "Lv.70");
  const engine::Color color = dynamic_cast<engine::Label*>(find("levelRight"))->color();
  EXPECT_GT(color.r, color.g) << "the level is red, because the wearer's level is too low";
  setPile(kIron, 100);
  setPile(kWhetstone, 10);
  root()->updateScreens();
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentNothing()) << "the player must confirm, because the hero couldn't put the sword on again";
  EXPECT_THAT(text("mTipsInfo"), HasSubstr(gameText(texts::cantPutOnAgain, kNeededLevel)));
  tap("mBtnClose");
  lead().SetLevel(kNeededLevel);
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentRequest()) << "the hero's level is high enough now";
  skipPendingReplies();
  lead().TakeOff(sword);
  lead().SetLevel(kPlayerLevel + 1);
  tap("m_BtnJinjie");
  EXPECT_THAT(text("mTipsInfo"), HasSubstr(gameText(texts::requiredHeroLevel, kNeededLevel)));
  tap("mBtnClose");
  sword.enhanceLevel = 7;
  root()->updateScreens();
  tap("next");
  run(0.1f);
  EXPECT_EQ(text("m_PLevel"), "Lv 70");
  EXPECT_THAT(text("m_pSpriteEquipNode"), HasSubstr("+7")) << "the sword keeps its enhancement";
  root()->ClosePopups();
  sword.divine = {2, 4};
  sword.openGemSlots = 4;
  sword.gems = {kRuby, kJade, kAmber, kEmerald};
  openInfo(sword);
  saveGalleryPicture("equipment_detail_full.png");
}

TEST_F(EquipmentTest, AsksBeforeARankUpEndsTheBonusOfAnEquipmentSet) {
  goHome(60);
  lead().SetLevel(60);
  setPile(kIron, 9999);
  setPile(kWhetstone, 9999);
  for (const uint64_t kind : {Weapon, Shield, Coat}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  openPage<CEquipJinjieLayer>(piece(Coat, 4).uid);
  run(0.1f);
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentNothing());
  EXPECT_THAT(text("mTipsInfo"), HasSubstr("生命 +400"));
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap("mBtnClose");
  lead().PutOn(piece(Trousers, 4));
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentRequest()) << "three pieces of the set are left";
}

TEST_F(EquipmentTest, LeadsBackToThePageWhereThePlayerWas) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {1, 0};

  // From the list of shields for a partner to the list of food for a divine piece, and back.
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  skipPendingReplies();
  const std::string firstShield = text("row0/m_Name");
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  piece(Coat, 1).divine = {2, 0};
  tap("m_pNode0");
  run(0.1f);
  EXPECT_EQ(text("row0/m_Name"), piece(Coat, 1).GetItemName());
  tap("row0/m_pSpriteEquipNode");
  EXPECT_TRUE(find("m_pEquipName"));
  EXPECT_FALSE(find("m_btnXiangQian")) << "while the player picks pieces, he can't change them";
  tap("btnClose");
  tap(kBackButton);
  EXPECT_TRUE(find("m_pBtnFeed"));
  tap("btnClose");
  EXPECT_EQ(text("row0/m_Name"), firstShield);

  // The rank-up page closes the popups from which it was opened, and leads back to the partner.
  openPopup<CEquipSmeltLayer>();
  openInfo(piece(Weapon, 5));
  tap("m_btnJinjie");
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find("m_pBtnSmelt"));
  tap("m_pBtnEquipBack");
  EXPECT_EQ(shownPage(), Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  run(0.1f);
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Partners);
}

TEST_F(EquipmentTest, LeadsBackFromRankUpsEvenIfThePieceIsLost) {
  const auto openRankUp = [](const Data::CEquip& piece) { openPage<CEquipJinjieLayer>(piece.uid); };
  const auto goBack = [] { tap("m_pBtnEquipBack"); };
  const auto losePiece = [](const Data::CEquip& piece) {
    removePiece(piece);
    root()->updateScreens();
  };
  goHome(kPlayerLevel);
  open(Page::Heroes);
  open(Page::Bag);
  openRankUp(piece(Weapon, 5));
  EXPECT_GT(find("m_pBtnBaoguo")->scale(), 1) << "the tab of the bag is highlighted";
  openRankUp(piece(Shield, 5));
  EXPECT_EQ(text("m_pNowNameLeft"), piece(Shield, 5).GetItemName()) << "the open page shows another piece";
  openPage<CEquipListLayer>(0, Weapon);
  EXPECT_GT(find("m_pBtnBaoguo")->scale(), 1);
  openRankUp(piece(Weapon, 5));
  goBack();
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back doesn't lead in circles";

  openRankUp(piece(Weapon, 5));
  losePiece(piece(Weapon, 5));
  EXPECT_EQ(shownPage(), Page::Bag);
  openRankUp(piece(Shield, 5));
  openPage<CEquipListLayer>(0, Shield);
  losePiece(piece(Shield, 5));
  EXPECT_EQ(shownPage(), Page::EquipList);
  tap(kBackButton);
  EXPECT_EQ(shownPage(), Page::Bag) << "the way back skips the page of the lost piece";
  openRankUp(piece(Coat, 5));
  root()->requestDataOfOpenScreens();  // happens after a lost connection, and at midnight
  goBack();
  EXPECT_EQ(shownPage(), Page::Bag);
  openRankUp(piece(Coat, 5));
  root()->ReleaseGameInterface();  // happens at a logout
  EXPECT_EQ(shownPage(), 0);
  goHome(kPlayerLevel);
  open(Page::RankUp);
  EXPECT_EQ(text("m_pNowNameLeft"), "") << "the piece of the former login isn't shown";
  goBack();
  EXPECT_EQ(shownPage(), Page::Hub);
}

// All three heroes of the lineup can wear trousers, but only the lead hero can wear boots.
TEST_F(EquipmentTest, IsWorthKeepingIfAHeroOfThePlayerShouldWearIt) {
  const auto keptQualities = [](uint64_t kind) {
    std::vector<uint64_t> qualities;
    for (uint64_t quality = 1; quality <= kQualities; ++quality) {
      if (isWorthKeeping(piece(kind, quality))) qualities.push_back(quality);
    }
    return qualities;
  };
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4, 5)) << "the sixth trousers need level 60";
  EXPECT_THAT(keptQualities(Boots), ElementsAre(5));
  Data::CHero& reservePartner = partnerHero(2);
  EXPECT_TRUE(Data::findRecommendedPiece(reservePartner, Trousers)) << "the lineup leaves two pairs to the reserve";
  partnerHero(3).PutOn(piece(Trousers, 1));
  partnerHero(4).PutOn(piece(Trousers, 2));
  EXPECT_FALSE(Data::findRecommendedPiece(reservePartner, Trousers));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers));

  partnerHero().PutOn(piece(Trousers, 5));
  EXPECT_THAT(keptQualities(Trousers), ElementsAre(3, 4)) << "two heroes of the lineup still need trousers";
  lead().PutOn(piece(Trousers, 4));
  partnerHero(1).PutOn(piece(Trousers, 3));
  EXPECT_THAT(keptQualities(Trousers), testing::IsEmpty());
  partnerHero(4).TakeOff(piece(Trousers, 2));
  for (const uint16_t enhancement : {4, 5}) {
    piece(Trousers, 2).enhanceLevel = enhancement;
    EXPECT_EQ(isWorthKeeping(piece(Trousers, 2)), enhancement == 5) << "the reserve only gets enhanced pieces";
  }

  // Now the bag has a pair for the lineup, and five equal pairs for the four partners of the reserve.
  partnerHero(1).TakeOff(piece(Trousers, 3));
  piece(Trousers, 3).enhanceLevel = 5;
  for (uint64_t uid = 1; uid <= 4; ++uid) {
    Data::g_player.Put(Data::CEquip::CreateEquip(tableId(Trousers, 2), uid))->enhanceLevel = 5;
  }
  EXPECT_TRUE(isWorthKeeping(*Data::g_player.GetEquip(3))) << "this is the fourth pair for the reserve";
  Data::g_player.Put(Data::CHero::CreateDropHero(10, 500, kPlayerLevel));
  EXPECT_FALSE(isWorthKeeping(*Data::g_player.GetEquip(4))) << "the new hero is spare, so he needs no equipment";
  Data::g_player.level = 24;
  EXPECT_FALSE(isWorthKeeping(*Data::g_player.GetEquip(3))) << "partners who are still locked need no equipment";
}

TEST_F(EquipmentTest, IsWorthKeepingForThePartnerWhoJoinsTheLineupNext) {
  const auto isKept = [](uint64_t quality) { return isWorthKeeping(piece(Trousers, quality)); };
  EXPECT_FALSE(isKept(2)) << "the lineup has no free slot";
  for (const auto& [level, isSlotNear] : {std::pair{31, false}, {32, true}}) {
    Data::g_player.level = static_cast<uint16_t>(level);
    EXPECT_EQ(isKept(2), isSlotNear) << "the next slot opens at level 35";
  }
  Data::g_player.level = kPlayerLevel;
  Data::g_player.openLineupSlots = 4;
  EXPECT_TRUE(isKept(2));
  EXPECT_FALSE(isKept(1)) << "the partner needs only one pair";
}

// The lineup has no weapons. The swords are only for the lead hero, and the blades only for his two partners.
TEST_F(EquipmentTest, IsWorthKeepingOnlyForHeroesOfItsClass) {
  constexpr uint16_t kSword = 113, kBlade = 123, kSwordForAllClasses = 105;
  constexpr uint64_t kCopies = 5;
  for (uint64_t quality = 1; quality <= kQualities; ++quality) {
    removePiece(piece(Weapon, quality));
  }
  for (const uint16_t id : {kSword, kBlade}) {
    for (uint64_t i = 0; i < kCopies; ++i) {
      Data::g_player.Put(Data::CEquip::CreateEquip(id, id * 10u + i));
    }
  }
  const auto keptCopies = [](uint16_t id) {
    int count = 0;
    for (uint64_t i = 0; i < kCopies; ++i) {
      count += isWorthKeeping(*Data::g_player.GetEquip(id * 10u + i));
    }
    return count;
  };
  EXPECT_EQ(keptCopies(kSword), 1);
  EXPECT_EQ(keptCopies(kBlade), 2);
  Data::g_player.Put(Data::CEquip::CreateEquip(kSwordForAllClasses, 1));
  EXPECT_EQ(keptCopies(kBlade), 2) << "the lead hero may take the sword for all classes";
}

TEST_F(EquipmentTest, HasARedPointOnTheBestPieceInTheList) {
  piece(Weapon, 2).divine[0] = 1;
  lead().PutOn(piece(Weapon, 3));
  goHome(kPlayerLevel);
  openListFor(Weapon);
  ASSERT_LT(piece(Weapon, 2).GetScore(), piece(Weapon, 3).GetScore());
  EXPECT_FALSE(find("row0/m_PeiYang/redPoint")) << "the divine sword comes first, but the worn one is better";
  EXPECT_FALSE(find("row1/m_PeiYang/redPoint")) << "this sword needs level 60";
  EXPECT_TRUE(find("row2/m_PeiYang/redPoint"));
}

TEST_F(EquipmentTest, IsNotRecommendedIfTheLossOfASetBonusIsGreater) {
  for (const uint64_t kind : {Weapon, Shield, Trousers}) {
    partnerHero().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), Trousers)) << "better trousers add 140 life, but cost 400";
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 5))) << "the partner may give up the set later";
  partnerHero().PutOn(piece(Coat, 4));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers)) << "three pieces of the set would be left";

  goHome(kPlayerLevel);
  open(Page::Partners);
  openInfo(piece(Trousers, 4));
  EXPECT_TRUE(isMarked("m_btnGenhuan", Marker::RedPoint));
  Data::g_player.level = 29;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_btnQiangHua", Marker::Glow)) << "an enhancement would be lost with the replaced trousers";
  setPile(kIron, 999);
  for (const auto& [quality, isRecommended] : {std::pair{1, false}, {5, true}}) {
    root()->ClosePopups();
    openInfo(piece(Boots, quality));
    EXPECT_EQ(isMarked("m_btnQiangHua", Marker::Glow), isRecommended) << "boots in the bag of quality " << quality;
  }
}

TEST_F(EquipmentTest, IsRecommendedAgainAtEachNewLevelAndWhenItsValuesArrive) {
  const auto receiveLevel = [](uint16_t level) {
    constexpr uint8_t kLevelFollows = 5, kVipLevel = 2;
    constexpr uint32_t kExperience = 20;
    receive(2, Values, Body().u8(kLevelFollows).u32(0).u16(level).u32(kExperience).u8(kVipLevel));
  };
  goHome(19);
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

TEST_F(EquipmentTest, IsRecommendedOnceASetBonusIsLost) {
  for (const uint64_t kind : {Weapon, Shield, Trousers}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  goHome(kPlayerLevel);
  Data::UpdateBlink(piece(Trousers, 5));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers));
  receiveTakenOff(piece(Weapon, 4));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers));
  EXPECT_FALSE(Data::hasBetterEquip(Weapon)) << "the player has just taken the weapon off";

  Data::forgetBetterEquip(Trousers);
  receiveTakenOff(piece(Shield, 4));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "the player has seen the marker, and loses no further bonus";
  for (const uint64_t kind : {Weapon, Shield}) {
    lead().PutOn(piece(kind, 4));
  }
  receiveRankUp(piece(Weapon, 4).uid, tableId(Weapon, 5));
  EXPECT_TRUE(Data::hasBetterEquip(Trousers)) << "after its rank-up, the weapon belongs to another set";
}

// The server sends a large bag in several messages, and the heroes last.
TEST_F(EquipmentTest, IsRecommendedEvenIfItArrivesBeforeTheLeadHero) {
  goHome(kPlayerLevel);
  Data::g_player.ReloadAllData();
  Data::g_player.level = kPlayerLevel;
  receiveObject(GameNet::SSCEquip{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2)});
  receiveObject(GameNet::SSCHero{.id = 1, .uid = kLead, .level = kPlayerLevel});
  EXPECT_TRUE(Data::hasBetterEquip(Weapon));
}

TEST_F(ItemTest, TravelBagShowsAllItsContents) {
  constexpr uint16_t kStrawShoes = 1001;
  constexpr uint32_t kSilver = 2000;
  goHome(kPlayerLevel);
  g_InitTipsMulLayer();
  openInfo(setPile(kTravelBag, 37));
  tap("m_pBtnUse");
  constexpr auto kEquipment = static_cast<uint8_t>(Data::EType::Equip);
  receive(2, Drops, Body().u16(0).u16(1).u16(kStrawShoes).u32(1).u8(kEquipment).u64(70).zeros(28));
  constexpr uint8_t kCurrenciesFollow = 0;
  receive(2, Values, Body().u8(kCurrenciesFollow).zeros(4).u32(Data::g_player.silver + kSilver).zeros(146));
  receive(2, ItemUsed, Body().u64(pileUid(kTravelBag)).u16(36).u16(0).u8(1).u16(kOintment).u32(3).u16(0));
  for (const char* line : {"金疮药 +3", "银两 +2000", "草鞋"}) {
    EXPECT_THAT(text(g_pTipsMulLayer), HasSubstr(line));
  }
}

TEST_F(ItemTest, ChestNeedsAKey) {
  goHome(kPlayerLevel);
  Data::CItem& keys = setPile(kKey, 0);
  openThingInfo(Thing::of(setPile(kChest, 37)));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_detail.png");
  tap("m_pBtnUse");
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(lookOf({Thing::Item, kKey}).name + GameString(texts::notEnough)));
  keys.SetPileNum(9);
  tap("m_pBtnUse");
  EXPECT_TRUE(hasSentRequest());
  constexpr uint16_t kChestsLeft = 0;
  receive(2, ItemUsed, Body().u64(pileUid(kChest)).u16(kChestsLeft).u16(0).u8(0));
  skipPendingReplies();
  EXPECT_FALSE(find("m_pBtnUse")) << "the popup closes after the last chest";
}

TEST_F(ItemTest, SkillBookSaysWhoCanUseIt) {
  constexpr uint16_t kSwordSkill = 100, kSwordSkillOfLevel3 = 102;
  goHome(kPlayerLevel);
  openThingInfo(Thing::of(setPile(kSwordBook, 37)));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_book.png");
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(GameString(texts::skillNotLearnt)));
  openInfo(setPile(kBladeBook, 38));
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(GameString(texts::forPartners))) << "the lead hero can't learn skills of another class";
  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkill, 8100));
  openInfo(*Data::g_player.GetItemById(kSwordBook));
  const std::string formerText = text("mGoodsInfo");
  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkillOfLevel3, 8102));
  root()->updateScreens();
  EXPECT_NE(text("mGoodsInfo"), formerText) << "the lead hero has learned the level that the book teaches";
}

TEST_F(ItemTest, SpiritPillsAreNotWasted) {
  goHome(kPlayerLevel);
  openInfo(setPile(kSpiritPill, 37));
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(gameText(texts::pillsAtOnce, 3))) << "1600 experience is missing, and a pill gives 500";
  skipPendingReplies();
  Data::g_skills.pReincarnationInfo.level = 3;
  tap("m_pBtnUse");
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(texts::spiritIsFull)) << "there is no further rebirth";
}

TEST_F(ItemTest, MountNeedsAVipLevelForItsHighestLevels) {
  constexpr engine::Point kRaiseMount{240, 162};
  struct Case {
    uint8_t mountLevel, vipLevel;
    bool canRise;
  };
  for (const auto& [mountLevel, vipLevel, canRise] : {Case{0, 0, true}, {8, 0, false}, {8, 1, true}, {8, 2, true}}) {
    SCOPED_TRACE(testing::Message() << "mount of level " << +mountLevel << ", VIP level " << +vipLevel);
    goHome(60);
    Data::g_player.mountLevel = mountLevel;
    Data::g_player.vipLevel = vipLevel;
    open(Page::Mount);
    tap(kRaiseMount);
    EXPECT_EQ(find("mBtnBuy") != nullptr, canRise);
    EXPECT_EQ(wasTipShown(texts::vipLevelTooLow), !canRise);
    root()->ClosePopups();
    run(6);  // the tip disappears
  }
}

}  // namespace
}  // namespace Halvorn
