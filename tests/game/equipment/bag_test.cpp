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
#include "Classes/UI/Equipment/PickedPieces.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "engine/Sprite.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/PlayerMessages.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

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
        const Data::CEquip::Stats stats{quality * 3, 0, 7, 0};
        Data::g_player.Put(Data::CEquip::CreateEquip(tableId(kind, quality), uidOf(kind, quality), stats));
      }
    }
    lead().PutOn(piece(Weapon, 1));
    for (const uint16_t id : {kWine, kOintment, kChest, kTravelBag, kRuby, kSwordBook}) {
      setPile(id, 37);
    }
    setPile(kIron, 30);
  }

  // --- Pieces and piles ---

  static constexpr uint16_t tableId(int kind, int quality) { return static_cast<uint16_t>(kind * 100 + quality); }
  static constexpr uint64_t uidOf(uint64_t kind, uint64_t quality) { return 1000 + kind * 10 + quality; }
  // Returns the piece of this kind and quality. Quality 1 is the lowest one.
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

  // --- Pages and popups ---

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
  static void openRankUp(const Data::CEquip& piece) {
    openPage<CEquipJinjieLayer>(piece.uid);
    run(0.1f);
  }

  // --- Messages of the server ---

  // The lead hero puts a piece on, or takes it off.
  static void receivePutOn(const Data::CEquip& piece) { receiveMove(piece, piece.GetEquipType()); }
  static void receiveTakenOff(const Data::CEquip& piece) { receiveMove(piece, -1); }
  static void receiveMove(const Data::CEquip& piece, int16_t slot) {
    receive(message::PutOnOrTakeOff, Body().u8(piece.GetEquipType()).zeros(1).i16(slot).u64(kLead).u64(piece.uid));
  }
  // The lead hero changes his plain sword for the one of quality 3. The ruby in its second gem slot moves with him.
  static void receiveSwordChangeWithRuby() {
    constexpr uint8_t kGemSlots = 2;
    constexpr size_t kEmptySlot = 10;  // bytes
    Body reply = Body().u16(Weapon).zeros(8).u64(piece(Weapon, 3).uid).u64(kLead);
    reply.u8(kGemSlots).zeros(kEmptySlot).u16(kRuby).u64(pileUid(kRuby));
    receive(message::PutOnAndMoveGems, reply);
  }
  // A piece becomes another one, but keeps its unique id.
  static void receiveRankUp(uint64_t uid, uint16_t newId) {
    constexpr uint8_t kMaterials = 0;
    const GameNet::SSCEquip newPiece{.id = newId, .uid = uid};
    receive(message::RankUp, Body().raw(peer::bytesOf(newPiece)).u8(kMaterials).u64(uid));
  }
  static void receiveSmelted(const std::vector<uint64_t>& smelted) {
    constexpr uint16_t kPoints = 10;
    Body reply = Body().u8(static_cast<uint8_t>(smelted.size()));
    for (const uint64_t uid : smelted) {
      reply.u64(uid);
    }
    receive(message::Smelt, reply.u16(kPoints).zeros(1));
  }
  // The message begins with the numbers of items, pieces of equipment, skills and heroes.
  static void receiveObject(const GameNet::SSCEquip& piece) {
    receive(message::Bag, Body().u16(0).u16(1).u16(0).u16(0).raw(peer::bytesOf(piece)));
  }
  static void receiveObject(const GameNet::SSCHero& hero) {
    receive(message::Bag, Body().u16(0).u16(0).u16(0).u16(1).raw(peer::bytesOf(hero)));
  }
};
using ItemTest = EquipmentTest;

TEST_F(EquipmentTest, BagIsFilteredByQuality) {
  constexpr engine::Point kFilter{150, 140};
  goHome(kPlayerLevel);
  open(Page::Bag);
  EXPECT_EQ(text("m_PPackageSize"), "60/50") << "ten kinds in six qualities, but there is room for fifty pieces";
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
}

TEST_F(EquipmentTest, BagOffersNoImprovedPiecesForSale) {
  constexpr engine::Point kSale{330, 140};
  goHome(kPlayerLevel);
  open(Page::Bag);
  piece(Shield, 1).gems[1] = kRuby;  // the only gem is in the second slot
  piece(Coat, 1).divine[0] = 1;
  piece(Trousers, 1).enhanceLevel = 10;
  piece(Hat, 1).openGemSlots = 4;
  piece(Cape, 1).stats[0] = 9000;
  tap(kSale);
  EXPECT_THAT(text("m_pTtfWhite"), HasSubstr("x4")) << "of ten white pieces, one is worn and five are improved";
  saveGalleryPicture("bag_sale.png");
}

TEST_F(EquipmentTest, LargeSalesNeedSeveralRequests) {
  constexpr uint16_t kMostInARequest = 300;
  constexpr GameNet::Sale kSale{.kind = Data::EType::Equip, .uid = 7, .count = 1};
  Server server;
  goHome(kPlayerLevel);
  connectTo(server);
  GameNet::requestSale(std::vector<GameNet::Sale>(kMostInARequest + 1, kSale));
  for (const uint16_t count : {kMostInARequest, uint16_t{1}}) {
    EXPECT_THAT(nextRequest(server, requestText(message::SellThings)),
                StartsWith(requestText(message::SellThings, Body().u16(count))));
  }
}

TEST_F(EquipmentTest, PlayerConfirmsTheSaleOfPreciousPieces) {
  goHome(kPlayerLevel);
  piece(Coat, 1).gems[0] = kRuby;
  openInfo(piece(Coat, 1));
  tap("m_btnSell");
  EXPECT_TRUE(hasSentNothing()) << "the gem would be lost";
  root()->ClosePopups();
  openInfo(piece(Boots, 4));
  tap("m_btnSell");
  EXPECT_TRUE(hasSentRequest()) << "boots of quality 4 are no loss";
  skipPendingReplies();
  openInfo(piece(Boots, 5));
  tap("m_btnSell");
  EXPECT_TRUE(hasSentNothing()) << "boots of quality 5 are precious";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(ItemTest, GameMastersCanCreateItemsAndHeroes) {
  constexpr peer::MessageId kNewHeroes{3, 4};
  constexpr uint64_t kNewPile = 900, kNewHero = 901;
  constexpr uint16_t kHeroLevel = 12;
  Body items = Body().u16(2);
  items.zeros(1).u16(kWine).u64(pileUid(kWine)).u16(9);
  items.zeros(1).u16(kAmber).u64(kNewPile).u16(3);
  receive(message::NewItems, items);
  EXPECT_EQ(Data::g_player.CountOf(kWine), 9u) << "the message contains the new size of the pile";
  EXPECT_EQ(Data::g_player.CountOf(kAmber), 3u);
  receive(kNewHeroes, Body().u16(1).zeros(1).u16(kAscetic).u64(kNewHero).u16(kHeroLevel).zeros(10));
  ASSERT_TRUE(Data::g_player.GetHero(kNewHero));
  EXPECT_EQ(Data::g_player.GetHero(kNewHero)->GetLevel(), kHeroLevel);
}

TEST_F(EquipmentTest, IconsOfEquipmentItemsAndSkillsHaveTheSameSize) {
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

TEST_F(EquipmentTest, HeroesPutOnOnlyPiecesForTheirClassAndLevel) {
  constexpr uint16_t kBladeOfAnotherClass = 123;
  goHome(kPlayerLevel);
  open(Page::Heroes);
  // Divine pieces are at the top of the list, so this one would be the first row.
  Data::g_player.Put(Data::CEquip::CreateEquip(kBladeOfAnotherClass, 1923))->divine[0] = 2;
  openListFor(Weapon);
  EXPECT_EQ(text("row0/m_pGodName"), "") << "the lead hero can't wear the divine blade";
  saveGalleryPicture("equipment_list.png");
  tap("row0/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::EquipList)
      << "the best sword needs a higher level, so the player must choose another one";
  skipPendingReplies();
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Heroes);
}

TEST_F(EquipmentTest, NewSwordTakesOverTheGemsOfTheFormerOne) {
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

TEST_F(EquipmentTest, GemsMoveOnlyToAPieceWithFourEmptySlots) {
  struct Case {
    const char* name;
    uint8_t openGemSlots;
    uint16_t gem;
    peer::MessageId request;
  };
  Server server;
  goHome(kPlayerLevel);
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

TEST_F(EquipmentTest, TipAboutGemsAppearsOnlyIfTheyHaveMoved) {
  const auto isTipShown = [] {
    run(1);
    return std::ranges::any_of(g_pTipsMulLayer->find("m_TipNode")->children(), [](const auto& line) {
      return line->isVisible() && text(line.get()) == GameString(texts::gemsMoved);
    });
  };
  constexpr int32_t kReason = 1;
  Data::CEquip &formerSword = piece(Weapon, 1), &newSword = piece(Weapon, 3);
  goHome(kPlayerLevel);
  g_InitTipsMulLayer();
  formerSword.openGemSlots = 4;
  newSword.openGemSlots = 4;
  formerSword.gems[1] = kRuby;
  lead().PutOn(formerSword);
  GameNet::requestPutOn(lead(), newSword);
  receive(message::Refused, Body().i32(kReason));
  receivePutOn(piece(Shield, 1));
  EXPECT_FALSE(isTipShown()) << "the sword was refused, and the shield has no gems";

  GameNet::requestPutOn(lead(), newSword);
  receiveSwordChangeWithRuby();
  EXPECT_TRUE(isTipShown());
}

TEST_F(EquipmentTest, TapsOnGemsPutThemIntoASlotOrOfferToMergeThem) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.openGemSlots = 2;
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

TEST_F(EquipmentTest, EnhancementRaisesTheMainPropertyForStones) {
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
  receive(message::Enhance, Body().u64(sword.uid).u16(kNewLevel).u64(pileUid(kIron)).u32(kStonesLeft));
  EXPECT_EQ(sword.enhanceLevel, kNewLevel);
  EXPECT_EQ(sword.properties[0].value, formerValue + gain) << "the gain is added once for any number of levels";
  EXPECT_FALSE(Data::g_player.GetItemById(kIron));
  skipPendingReplies();
  tap("m_pBtnStreng");
  EXPECT_TRUE(wasTipShown(texts::tooFewStones));
}

constexpr uint32_t kFirstEnhancementPrice = 512;  // silver for the plain sword

TEST_F(EquipmentTest, EnhancementPriceDependsOnKindQualityAndLevel) {
  struct Case {
    Kind kind;
    uint16_t quality, enhanceLevel;
    int64_t price;
  };
  for (const Case& test :
       {Case{Weapon, 1, 0, kFirstEnhancementPrice}, {Weapon, 5, 0, 10400}, {Coat, 4, 7, 14880}, {Coat, 4, 4, 5280}}) {
    Data::CEquip& enhanced = piece(test.kind, test.quality);
    enhanced.enhanceLevel = test.enhanceLevel;
    EXPECT_EQ(enhancementPrice(enhanced), test.price) << enhanced.GetItemName() << " +" << test.enhanceLevel;
  }
  EXPECT_EQ(enhancementStones(piece(Weapon, 1)), 1u);
  EXPECT_EQ(enhancementStones(piece(Weapon, 5)), 51u);
}

TEST_F(EquipmentTest, BonusesOfTheFirstDaysReduceTheEnhancementPrice) {
  constexpr peer::MessageId kDayOfFirstWeek{2, 46};
  constexpr int32_t kDayOfHalfPrice = 5;
  const auto tapWithSilver = [](uint32_t silver) {
    Data::g_player.silver = silver;
    tap("m_pBtnStreng");
  };
  goHome(kPlayerLevel);
  receive(kDayOfFirstWeek, Body().i32(kDayOfHalfPrice));
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  tapWithSilver(kFirstEnhancementPrice / 2 - 1);
  EXPECT_TRUE(hasSentNothing());
  tapWithSilver(kFirstEnhancementPrice / 2);
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();
  Data::g_player.vipLevel = 5;
  receive(message::DayOfFirstVipWeek, Body().i32(kDayOfHalfPrice));
  tapWithSilver(kFirstEnhancementPrice / 4);
  EXPECT_TRUE(hasSentRequest()) << "the bonuses of a new player and of a new VIP count together";
}

TEST_F(EquipmentTest, EnhancementWarnsIfTheBagHasABetterPiece) {
  goHome(kPlayerLevel);
  openPopup<CEquipQhLayer>(piece(Weapon, 1).uid);
  EXPECT_EQ(text("afterwards"), GameString(texts::betterPieceInBag));
  for (const uint64_t quality : {4, 5}) {
    lead().PutOn(piece(Weapon, quality));
    root()->updateScreens();
    openPopup<CEquipQhLayer>(piece(Weapon, quality).uid);
    EXPECT_NE(text("afterwards"), GameString(texts::betterPieceInBag))
        << "a rank-up turns this sword into a better one";
  }
}

TEST_F(EquipmentTest, TapOnAPickedPieceLetsThePlayerPickAnotherOne) {
  const auto expectPickingAfterTap = [](const Data::CEquip& picked, const char* picture) {
    pickedUids() = {picked.uid};
    root()->updateScreens();
    run(0.1f);
    tap(picture);
    EXPECT_EQ(shownPage(), Page::EquipList);
    EXPECT_TRUE(isPicking());
    open(Page::Heroes);
  };
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {1, 0};
  piece(Shield, 1).divine = {2, 0};
  openPopup<CEquipGodFeedLayer>(sword.uid);
  expectPickingAfterTap(piece(Shield, 1), "m_pNode0");
  openPopup<CEquipGodTransformLayer>(sword.uid);
  expectPickingAfterTap(piece(Weapon, 2), "m_pNode");
}

TEST_F(EquipmentTest, DivinePiecesAreFedOnlyUpToTheHighestStage) {
  goHome(kPlayerLevel);
  Data::CEquip& sword = piece(Weapon, 1);
  sword.divine = {2, 4};
  for (const uint64_t kind : {Shield, Coat, Trousers}) {
    piece(kind, 1).divine[0] = 1;
  }
  piece(Shield, 1).divineExperience = 2;  // now the shield gives exactly the missing experience
  openPopup<CEquipGodFeedLayer>(sword.uid);
  run(0.1f);
  EXPECT_EQ(text("m_pGodExp"), "0/3") << "a piece with two attributes needs other amounts of experience";
  EXPECT_THAT(text("next"), HasSubstr("+20")) << "the next stage only counts with this enhancement";
  pickedUids() = {piece(Shield, 1).uid, piece(Coat, 1).uid, piece(Trousers, 1).uid};
  root()->updateScreens();
  EXPECT_THAT(pickedUids(), ElementsAre(piece(Shield, 1).uid)) << "the other pieces would be wasted";
  EXPECT_EQ(text("m_pCostCoin"), "300") << "each of the three points costs 100 silver";
}

TEST_F(EquipmentTest, PlayerConfirmsTheFeedingOfValuablePieces) {
  struct Case {
    const char* name;
    uint64_t quality;
    std::array<uint16_t, 2> divine;
    uint32_t question;  // text id; 0 if there is no question
  };
  goHome(kPlayerLevel);
  Data::g_player.silver = 900000000;
  piece(Weapon, 1).divine = {1, 0};  // needs 15 more experience for the highest stage
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  run(0.1f);
  for (const Case& test : {Case{"gives too much experience", 5, {3, 0}, texts::wastesExperience},
                           {"has two divine attributes", 1, {3, 5}, texts::hasPieceWithTwoAttributes},
                           {"a hero should wear it", 5, {2, 0}, texts::feedsPrecious},
                           {"isn't valuable", 1, {2, 0}, 0}}) {
    SCOPED_TRACE(test.name);
    Data::CEquip& food = piece(Shield, test.quality);
    food.divine = test.divine;
    pickedUids() = {food.uid};
    tap("m_pBtnFeed");
    if (test.question) {
      EXPECT_EQ(text("mTipsInfo"), GameString(test.question));
      EXPECT_TRUE(hasSentNothing());
      tap(kYesButton);
    } else {
      EXPECT_FALSE(find("mTipsInfo"));
    }
    EXPECT_TRUE(hasSentRequest());
    skipPendingReplies();
  }
}

TEST_F(EquipmentTest, ForgeMakesOnlyThePieceThatThePlayerHasConfirmed) {
  goHome(39);
  Data::g_player.smeltingPoints = 5000;
  Data::g_player.forgePoints = 5000;
  openPopup<CEquipFastForgeLayer>();
  run(0.1f);
  tap("row0/m_pBtnForge");
  Data::g_player.level = 40;  // the forge now offers better pieces at the same places
  root()->updateScreens();
  tap(kYesButton);
  EXPECT_TRUE(hasSentNothing()) << "the player has agreed to another piece";
  EXPECT_TRUE(wasTipShown(texts::offersChanged));
  EXPECT_EQ(text("row0/m_pTtfCostSmelt"), "460") << "the list shows the price of the new offer";
  tap("row0/m_pBtnForge");
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(EquipmentTest, QuickSecondTapDoesNotSmeltTheNextPieces) {
  goHome(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  run(0.1f);
  tap("m_pBtnAutoSelect");
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest());
  receiveSmelted({piece(Shield, 1).uid});
  EXPECT_TRUE(Data::g_equipment.equipSmeltTips)
      << "no smelted piece had a high quality, so the furnace still asks about it";
  skipPendingReplies();
  tapAtOnce(pointOn("m_pBtnSmelt"));
  EXPECT_TRUE(hasSentNothing()) << "the player hasn't seen the next pieces yet";
  run(0.6f);
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(EquipmentTest, PlayerAlwaysConfirmsTheSmeltingOfEnhancedPieces) {
  goHome(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  run(0.1f);
  piece(Coat, 1).enhanceLevel = 10;
  pickedUids() = {piece(Coat, 1).uid};
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentNothing());
  tap(kNoButton);
  Data::g_equipment.equipSmeltTips = false;  // the player has confirmed a piece of high quality
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentNothing());
  tap(kNoButton);
  pickedUids() = {piece(Coat, 6).uid};
  tap("m_pBtnSmelt");
  EXPECT_TRUE(hasSentRequest()) << "the furnace doesn't ask about quality again";
}

TEST_F(EquipmentTest, VipLevel5GivesHalfMoreSmeltingPoints) {
  Data::g_player.vipLevel = 4;
  const int points = smeltingPointsOf(piece(Weapon, 4));
  Data::g_player.vipLevel = 5;
  EXPECT_EQ(smeltingPointsOf(piece(Weapon, 4)), points * 3 / 2);
}

TEST_F(EquipmentTest, RedPointsLeadToTheFurnaceOnlyForUselessPieces) {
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
    if (find(kYesButton)) tap(kYesButton);
    ASSERT_TRUE(hasSentRequest());
    const std::vector<uint64_t> smelted = pickedUids();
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

TEST_F(EquipmentTest, AutomaticPickingSparesPiecesThatTheLineupShouldWear) {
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
    return pickedUids();
  };
  goHome(kPlayerLevel);
  openPopup<CEquipSmeltLayer>();
  EXPECT_THAT(pickedAfterTap(), ElementsAre(trousers(1), trousers(2), trousers(6)))
      << "the three heroes should wear the others, and the sixth pair needs a higher level";
  pickedUids() = {trousers(5)};
  Data::g_equipment.equipSmeltTips = false;  // the furnace doesn't ask about quality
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

TEST_F(EquipmentTest, PickingListHidesItsCheckBoxesOnceSixPiecesArePicked) {
  goHome(kPlayerLevel);
  piece(Weapon, 2).divine = {2, 5};
  openPickingList(Picking::Furnace);
  run(0.1f);
  std::vector<uint64_t> pieces = pickableUids({.purpose = Picking::Furnace});
  EXPECT_THAT(pieces, testing::Not(testing::Contains(piece(Weapon, 2).uid))) << "the furnace takes no divine pieces";
  pickedUids().assign(pieces.end() - 6, pieces.end());  // the best pieces, so that the first row isn't picked
  root()->updateScreens();
  EXPECT_FALSE(find("row0/m_pBtnSelect"));
  pickedUids().pop_back();
  root()->updateScreens();
  EXPECT_TRUE(find("row0/m_pBtnSelect"));
}

TEST_F(EquipmentTest, ListNamesBothAttributesOfADivinePiece) {
  goHome(kPlayerLevel);
  piece(Weapon, 2).divine = {2, 5};
  open(Page::Heroes);
  openListFor(Weapon);
  EXPECT_THAT(text("row0/m_pGodName"), testing::AllOf(HasSubstr("锋芒 Lv.2"), HasSubstr("不坏 Lv.2")));
  saveGalleryPicture("equipment_list_divine.png");
}

TEST_F(EquipmentTest, PieceCanKeepItsUniqueIdAfterARankUp) {
  const uint64_t uid = piece(Weapon, 1).uid;
  receiveRankUp(uid, tableId(Weapon, 2));
  ASSERT_TRUE(Data::g_player.GetEquip(uid));
  EXPECT_EQ(Data::g_player.GetEquip(uid)->GetID(), tableId(Weapon, 2));
  EXPECT_EQ(lead().GetEquip(Weapon), Data::g_player.GetEquip(uid));
}

TEST_F(EquipmentTest, RankUpPageShowsWhatThePieceWillBecome) {
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  sword.openGemSlots = 3;
  sword.gems[0] = kRuby;
  sword.enhanceLevel = 7;
  goHome(kPlayerLevel + 1);
  openRankUp(sword);
  saveGalleryPicture("equipment_rank_up.png");
  EXPECT_EQ(text("m_pXQNumRight"), text("m_pXQNumLeft")) << "the sword keeps its gem slots";
  EXPECT_EQ(text("levelRight"), "Lv.70");
  const engine::Color color = dynamic_cast<engine::Label*>(find("levelRight"))->color();
  EXPECT_GT(color.r, color.g) << "the level is red, because the wearer's level is too low";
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

TEST_F(EquipmentTest, PlayerConfirmsARankUpThatNeedsAHigherLevel) {
  constexpr uint16_t kNeededLevel = 60;
  Data::CEquip& sword = piece(Weapon, 5);
  lead().PutOn(sword);
  setPile(kIron, 100);
  setPile(kWhetstone, 10);
  goHome(kPlayerLevel + 1);
  openRankUp(sword);
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentNothing()) << "if the hero takes the new sword off, he can't put it on again";
  EXPECT_THAT(text("mTipsInfo"), HasSubstr(gameText(texts::cantPutOnAgain, kNeededLevel)));
  tap(kNoButton);
  lead().SetLevel(kNeededLevel);
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentRequest()) << "the hero's level is high enough now";
  skipPendingReplies();
  lead().TakeOff(sword);
  lead().SetLevel(kPlayerLevel + 1);
  tap("m_BtnJinjie");
  EXPECT_THAT(text("mTipsInfo"), HasSubstr(gameText(texts::requiredHeroLevel, kNeededLevel)));
}

TEST_F(EquipmentTest, PlayerConfirmsARankUpThatEndsTheBonusOfAnEquipmentSet) {
  goHome(60);
  lead().SetLevel(60);
  setPile(kIron, 9999);
  setPile(kWhetstone, 9999);
  for (const uint64_t kind : {Weapon, Shield, Coat}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  openRankUp(piece(Coat, 4));
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentNothing());
  EXPECT_THAT(text("mTipsInfo"), HasSubstr("生命 +400")) << "the question names the lost bonus";
  saveGalleryPicture("equipment_rank_up_suit.png");
  tap(kNoButton);
  lead().PutOn(piece(Trousers, 4));
  tap("m_BtnJinjie");
  EXPECT_TRUE(hasSentRequest()) << "three pieces of the set are left";
}

TEST_F(EquipmentTest, ListOfShieldsReturnsAfterThePlayerHasPickedFood) {
  goHome(kPlayerLevel);
  piece(Weapon, 1).divine = {1, 0};
  piece(Coat, 1).divine = {2, 0};
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  skipPendingReplies();
  const std::string firstShield = text("row0/m_Name");
  openPopup<CEquipGodFeedLayer>(piece(Weapon, 1).uid);
  run(0.1f);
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
}

TEST_F(EquipmentTest, RankUpPageClosesPopupsAndLeadsBackToThePartner) {
  goHome(kPlayerLevel);
  open(Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  skipPendingReplies();
  openPopup<CEquipSmeltLayer>();
  openInfo(piece(Weapon, 5));
  tap("m_btnJinjie");
  EXPECT_EQ(shownPage(), Page::RankUp);
  EXPECT_FALSE(find("m_pBtnSmelt")) << "the furnace has closed";
  tap("m_pBtnEquipBack");
  EXPECT_EQ(shownPage(), Page::Partners);
  onEquipSlotTapped(&partnerHero(), Shield);
  run(0.1f);
  tap("row1/m_PeiYang");
  EXPECT_EQ(shownPage(), Page::Partners);
}

TEST_F(EquipmentTest, WayBackFromRankUpsLeadsToTheBagEvenIfThePieceIsLost) {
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
  tap("m_pBtnEquipBack");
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
  tap("m_pBtnEquipBack");
  EXPECT_EQ(shownPage(), Page::Bag);
}

TEST_F(EquipmentTest, RankUpPageForgetsItsPieceAtTheLogout) {
  goHome(kPlayerLevel);
  openRankUp(piece(Coat, 5));
  root()->ReleaseGameInterface();  // happens at a logout
  EXPECT_EQ(shownPage(), 0);
  goHome(kPlayerLevel);
  open(Page::RankUp);
  EXPECT_EQ(text("m_pNowNameLeft"), "");
  tap("m_pBtnEquipBack");
  EXPECT_EQ(shownPage(), Page::Hub);
}

// All three heroes of the lineup can wear trousers, but only the lead hero can wear boots.
TEST_F(EquipmentTest, PiecesAreWorthKeepingForEachHeroWhoShouldWearThem) {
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
  piece(Trousers, 2).enhanceLevel = 4;
  EXPECT_FALSE(isWorthKeeping(piece(Trousers, 2))) << "the reserve only gets pieces with five enhancements";
  piece(Trousers, 2).enhanceLevel = 5;
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 2)));

  // Now the bag has a pair for the lineup, and five equal pairs for the four partners of the reserve.
  partnerHero(1).TakeOff(piece(Trousers, 3));
  piece(Trousers, 3).enhanceLevel = 5;
  for (uint64_t uid = 1; uid <= 4; ++uid) {
    Data::g_player.Put(Data::CEquip::CreateEquip(tableId(Trousers, 2), uid))->enhanceLevel = 5;
  }
  const Data::CEquip &thirdCopy = *Data::g_player.GetEquip(3), &fourthCopy = *Data::g_player.GetEquip(4);
  EXPECT_TRUE(isWorthKeeping(thirdCopy)) << "this is the fourth pair for the reserve";
  Data::g_player.Put(Data::CHero::CreateDropHero(kBeggar, 500, kPlayerLevel));
  EXPECT_FALSE(isWorthKeeping(fourthCopy)) << "the new hero is spare, so he needs no equipment";
  Data::g_player.level = 24;
  EXPECT_FALSE(isWorthKeeping(thirdCopy)) << "partners who are still locked need no equipment";
}

TEST_F(EquipmentTest, PiecesAreWorthKeepingForThePartnerWhoJoinsTheLineupNext) {
  const auto isKept = [](uint64_t quality) { return isWorthKeeping(piece(Trousers, quality)); };
  constexpr uint16_t kLevelOfNextSlot = 35;
  EXPECT_FALSE(isKept(2)) << "the lineup has no free slot";
  Data::g_player.level = kLevelOfNextSlot - 4;
  EXPECT_FALSE(isKept(2));
  Data::g_player.level = kLevelOfNextSlot - 3;
  EXPECT_TRUE(isKept(2)) << "the next slot opens soon";
  Data::g_player.level = kPlayerLevel;
  Data::g_player.openLineupSlots = 4;
  EXPECT_TRUE(isKept(2));
  EXPECT_FALSE(isKept(1)) << "the partner needs only one pair";
}

// The lineup has no weapons. The swords are only for the lead hero, and the blades only for his two partners.
TEST_F(EquipmentTest, PiecesAreWorthKeepingOnlyForHeroesOfTheirClass) {
  constexpr uint16_t kSword = 113, kBlade = 123, kSwordForAllClasses = 105;
  constexpr uint64_t kCopies = 5;
  const auto uidOfCopy = [](uint16_t id, uint64_t copy) { return id * 10u + copy; };
  for (uint64_t quality = 1; quality <= kQualities; ++quality) {
    removePiece(piece(Weapon, quality));
  }
  for (const uint16_t id : {kSword, kBlade}) {
    for (uint64_t copy = 0; copy < kCopies; ++copy) {
      Data::g_player.Put(Data::CEquip::CreateEquip(id, uidOfCopy(id, copy)));
    }
  }
  const auto keptCopies = [&uidOfCopy](uint16_t id) {
    int count = 0;
    for (uint64_t copy = 0; copy < kCopies; ++copy) {
      if (isWorthKeeping(*Data::g_player.GetEquip(uidOfCopy(id, copy)))) ++count;
    }
    return count;
  };
  EXPECT_EQ(keptCopies(kSword), 1);
  EXPECT_EQ(keptCopies(kBlade), 2);
  Data::g_player.Put(Data::CEquip::CreateEquip(kSwordForAllClasses, 1));
  EXPECT_EQ(keptCopies(kBlade), 2) << "the lead hero may take the sword for all classes";
}

TEST_F(EquipmentTest, ListHasARedPointOnThePieceThatTheHeroShouldWear) {
  piece(Weapon, 2).divine[0] = 1;
  lead().PutOn(piece(Weapon, 3));
  goHome(kPlayerLevel);
  openListFor(Weapon);
  ASSERT_LT(piece(Weapon, 2).GetScore(), piece(Weapon, 3).GetScore());
  EXPECT_FALSE(find("row0/m_PeiYang/redPoint")) << "the divine sword comes first, but the worn one is better";
  EXPECT_FALSE(find("row1/m_PeiYang/redPoint")) << "this sword needs level 60";
  EXPECT_TRUE(find("row2/m_PeiYang/redPoint"));
}

TEST_F(EquipmentTest, PieceIsNotRecommendedIfItCostsAGreaterSetBonus) {
  for (const uint64_t kind : {Weapon, Shield, Trousers}) {
    partnerHero().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  EXPECT_FALSE(Data::findRecommendedPiece(partnerHero(), Trousers))
      << "better trousers add 140 points of life, but the set's bonus is 400";
  EXPECT_TRUE(isWorthKeeping(piece(Trousers, 5))) << "the partner may give up the set later";
  partnerHero().PutOn(piece(Coat, 4));
  EXPECT_TRUE(Data::findRecommendedPiece(partnerHero(), Trousers)) << "three pieces of the set would be left";
}

TEST_F(EquipmentTest, EnhancementIsRecommendedOnlyForPiecesThatAHeroWillWear) {
  constexpr uint16_t kBeginnersLevel = 29;  // above it, no enhancement is recommended
  partnerHero().PutOn(piece(Trousers, 4));
  setPile(kIron, 999);
  goHome(kPlayerLevel);
  open(Page::Partners);
  openInfo(piece(Trousers, 4));
  EXPECT_TRUE(isMarked("m_btnGenhuan", Marker::RedPoint)) << "the bag has better trousers";
  Data::g_player.level = kBeginnersLevel;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_btnQiangHua", Marker::Glow)) << "an enhancement would be lost with the replaced trousers";
  root()->ClosePopups();
  openInfo(piece(Boots, 1));
  EXPECT_FALSE(isMarked("m_btnQiangHua", Marker::Glow)) << "the bag has better boots";
  root()->ClosePopups();
  openInfo(piece(Boots, 5));
  EXPECT_TRUE(isMarked("m_btnQiangHua", Marker::Glow)) << "the lead hero should wear these boots";
}

TEST_F(EquipmentTest, PieceIsRecommendedAgainAtEachNewLevelAndWithNewStats) {
  const auto receiveLevel = [](uint16_t level) {
    constexpr uint8_t kLevelFollows = 5, kVipLevel = 2;
    constexpr uint32_t kExperience = 20;
    receive(message::Balances, Body().u8(kLevelFollows).zeros(4).u16(level).u32(kExperience).u8(kVipLevel));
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

TEST_F(EquipmentTest, PiecesAreRecommendedOnceTheLeadHeroLosesASetBonus) {
  for (const uint64_t kind : {Weapon, Shield, Trousers}) {
    lead().PutOn(piece(kind, 4));  // three pieces of a set give the bonus
  }
  goHome(kPlayerLevel);
  Data::UpdateBlink(piece(Trousers, 5));
  EXPECT_FALSE(Data::hasBetterEquip(Trousers)) << "better trousers would cost the bonus";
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
TEST_F(EquipmentTest, PieceIsRecommendedEvenIfItArrivesBeforeTheLeadHero) {
  goHome(kPlayerLevel);
  Data::g_player.ReloadAllData();  // deletes all objects
  Data::g_player.level = kPlayerLevel;
  receiveObject(GameNet::SSCEquip{.id = tableId(Weapon, 2), .uid = uidOf(Weapon, 2)});
  receiveObject(GameNet::SSCHero{.id = kLeadId, .uid = kLead, .level = kPlayerLevel});
  EXPECT_TRUE(Data::hasBetterEquip(Weapon));
}

TEST_F(ItemTest, TravelBagShowsAllItsContents) {
  constexpr uint16_t kStrawShoes = 1001, kBagsLeft = 36;
  constexpr uint32_t kSilver = 2000, kOintments = 3;
  constexpr uint8_t kCurrenciesFollow = 0, kKindsOfItems = 1;
  goHome(kPlayerLevel);
  g_InitTipsMulLayer();
  openInfo(setPile(kTravelBag, kBagsLeft + 1));
  tap("m_pBtnUse");
  receiveDrop(kEquipmentDrop, kStrawShoes, 70);
  receive(message::Balances, Body().u8(kCurrenciesFollow).zeros(4).u32(Data::g_player.silver + kSilver).zeros(146));
  Body use = Body().u64(pileUid(kTravelBag)).u16(kBagsLeft).zeros(2);
  receive(message::UseItem, use.u8(kKindsOfItems).u16(kOintment).u32(kOintments).zeros(2));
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
  receive(message::UseItem, Body().u64(pileUid(kChest)).u16(kChestsLeft).zeros(3));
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
  EXPECT_TRUE(wasTipShown(texts::skillNotLearnt));
  openInfo(setPile(kBladeBook, 38));
  tap("m_pBtnUse");
  EXPECT_TRUE(wasTipShown(texts::forPartners)) << "the lead hero can't learn skills of another class";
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
  EXPECT_TRUE(wasTipShown(gameText(texts::pillsAtOnce, 3)))
      << "the spirit needs 1600 points of experience, and a pill gives 500";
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
  for (const Case& test : {Case{0, 0, true}, {8, 0, false}, {8, 1, true}, {8, 2, true}}) {
    SCOPED_TRACE(formatText("mount of level %d, VIP level %d", test.mountLevel, test.vipLevel));
    goHome(60);
    Data::g_player.mountLevel = test.mountLevel;
    Data::g_player.vipLevel = test.vipLevel;
    open(Page::Mount);
    tap(kRaiseMount);
    EXPECT_EQ(find(kYesButton) != nullptr, test.canRise);
    EXPECT_EQ(wasTipShown(texts::vipLevelTooLow), !test.canRise);
    root()->ClosePopups();
    run(6);  // the tip disappears
  }
}

}  // namespace
}  // namespace Halvorn
