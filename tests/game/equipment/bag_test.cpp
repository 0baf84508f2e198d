#include "Classes/Base/Pictures.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "engine/Sprite.h"
#include "tests/game/NextRequest.h"
#include "tests/game/equipment/EquipmentTest.h"

namespace Halvorn {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

namespace texts {
constexpr uint32_t notEnough = 441, gemPriceAndSilver = 680, vipLevelTooLow = 1098, skillNotLearnt = 1215,
                   spiritIsFull = 1494, pillsAtOnce = 1552, forPartners = 2219;
}

// --- Equipment in the bag ---

using BagTest = EquipmentTest;

TEST_F(BagTest, EquipmentIsFilteredByQuality) {
  constexpr engine::Point kFilter{150, 140};
  const char *equipmentTab = "m_BtnEquipt", *itemTab = "m_BtnItem";
  const char *allQualities = "m_pBtnAll", *quality5 = "m_pBtnQuality5";
  openHub(kPlayerLevel);
  open(Page::Bag);
  EXPECT_EQ(text("m_PPackageSize"), "60/50") << "ten kinds in six qualities, but there is room for fifty pieces";
  saveGalleryPicture("bag_equipment.png");
  tap(itemTab);
  saveGalleryPicture("bag_items.png");
  tap(equipmentTab);
  tap(kFilter);
  saveGalleryPicture("bag_filter.png");
  tap("m_pBtnSelect");
  EXPECT_THAT(text(allQualities), HasSubstr("60")) << "the worn sword counts, too";
  EXPECT_THAT(text(quality5), HasSubstr("神兵")) << "the filter has the names of equipment qualities";
  tap(quality5);
  run(0.2f);
  saveGalleryPicture("bag_filtered.png");
}

TEST_F(BagTest, SaleOfAQualityOmitsImprovedPieces) {
  constexpr engine::Point kSale{330, 140};
  openHub(kPlayerLevel);
  open(Page::Bag);
  piece(Shield, 1).gems[1] = kRuby;  // the only gem is in the second slot
  piece(Coat, 1).divine[0] = Sturdy1;
  piece(Trousers, 1).enhanceLevel = 10;
  piece(Hat, 1).openGemSlots = 4;
  piece(Cape, 1).stats[0] = 9000;
  tap(kSale);
  EXPECT_THAT(text("m_pTtfWhite"), HasSubstr("x4")) << "of ten white pieces, one is worn and five are improved";
  saveGalleryPicture("bag_sale.png");
}

TEST_F(BagTest, LargeSalesNeedSeveralRequests) {
  constexpr uint16_t kMostInARequest = 300;
  constexpr GameNet::Sale kSale{.kind = Data::EType::Equip, .uid = 7, .count = 1};
  Server server;
  openHub(kPlayerLevel);
  connectTo(server);
  GameNet::requestSale(std::vector<GameNet::Sale>(kMostInARequest + 1, kSale));
  for (const uint16_t count : {kMostInARequest, uint16_t{1}}) {
    EXPECT_THAT(nextRequest(server, requestText(message::SellThings)),
                StartsWith(requestText(message::SellThings, Body().u16(count))));
  }
}

TEST_F(BagTest, PlayerConfirmsTheSaleOfPreciousPieces) {
  const char* const sell = "m_btnSell";
  openHub(kPlayerLevel);
  piece(Coat, 1).gems[0] = kRuby;
  openInfo(piece(Coat, 1));
  tap(sell);
  EXPECT_TRUE(hasSentNothing()) << "the gem would be lost";
  root()->ClosePopups();
  openInfo(piece(Boots, 4));
  tap(sell);
  EXPECT_TRUE(hasSentRequest()) << "boots of quality 4 are no loss";
  skipPendingReplies();
  openInfo(piece(Boots, 5));
  tap(sell);
  EXPECT_TRUE(hasSentNothing()) << "boots of quality 5 are precious";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(BagTest, IconsOfEquipmentItemsAndSkillsHaveTheSameSize) {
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

// --- Items ---

class ItemTest : public EquipmentTest {
 protected:
  static constexpr const char* kUse = "m_pBtnUse";

  // Simulates the reply after the player has used items of a pile. `content` is the list of the items that he has found
  // in the used ones. The list begins with its length.
  static void receiveUsed(uint16_t itemId, uint16_t itemsLeft, const Body& content = Body().u8(0)) {
    Body reply = Body().u64(pileUid(itemId)).u16(itemsLeft).zeros(2);
    receive(message::UseItem, reply.raw(content.bytes()));
  }
};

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

  const Body heroes = Body().u16(1).zeros(1).u16(kAscetic).u64(kNewHero).u16(kHeroLevel).zeros(10);
  receive(kNewHeroes, heroes);
  ASSERT_TRUE(Data::g_player.GetHero(kNewHero));
  EXPECT_EQ(Data::g_player.GetHero(kNewHero)->GetLevel(), kHeroLevel);
}

TEST_F(ItemTest, GemsOfHigherLevelsCostMoreToMerge) {
  struct Case {
    uint16_t gem;
    int merges, price;
  };
  openHub(kPlayerLevel);
  for (const Case& test : {Case{kRuby, 1, 10000}, {kRuby, 10, 100000}, {kBetterRuby, 1, 40000}}) {
    openPopup<CBaoshiHechengLayer>(setPile(test.gem, 37).uid, test.merges);
    run(0.1f);
    EXPECT_EQ(text("m_pCostCoin"), gameText(texts::gemPriceAndSilver, test.price, Data::g_player.silver));
    root()->ClosePopups();
  }
}

TEST_F(ItemTest, TravelBagShowsAllItsContents) {
  constexpr uint16_t kStrawShoes = 1001, kBagsLeft = 36;
  constexpr uint32_t kSilver = 2000, kOintments = 3;
  openHub(kPlayerLevel);
  g_InitTipsMulLayer();
  openInfo(setPile(kTravelBag, kBagsLeft + 1));
  tap(kUse);

  // The contents arrive in three messages: the piece of equipment, the new balance, and the items.
  constexpr uint8_t kCurrenciesFollow = 0, kKindsOfItems = 1;
  receiveDrop(kEquipmentDrop, kStrawShoes, 70);
  receive(message::Balances, Body().u8(kCurrenciesFollow).zeros(4).u32(Data::g_player.silver + kSilver).zeros(146));
  receiveUsed(kTravelBag, kBagsLeft, Body().u8(kKindsOfItems).u16(kOintment).u32(kOintments).zeros(2));
  for (const char* line : {"金疮药 +3", "银两 +2000", "草鞋"}) {
    EXPECT_THAT(text(g_pTipsMulLayer), HasSubstr(line));
  }
}

TEST_F(ItemTest, ChestNeedsAKey) {
  openHub(kPlayerLevel);
  Data::CItem& keys = setPile(kKey, 0);
  openThingInfo(Thing::of(setPile(kChest, 37)));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_detail.png");
  tap(kUse);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(lookOf({Thing::Item, kKey}).name + GameString(texts::notEnough)));
  keys.SetPileNum(9);
  tap(kUse);
  EXPECT_TRUE(hasSentRequest());
  constexpr uint16_t kChestsLeft = 0;
  receiveUsed(kChest, kChestsLeft);
  skipPendingReplies();
  EXPECT_FALSE(find(kUse)) << "the popup closes after the last chest";
}

TEST_F(ItemTest, SkillBookSaysWhoCanUseIt) {
  constexpr uint16_t kSwordSkill = 100, kSwordSkillOfLevel3 = 102;
  const char* const description = "mGoodsInfo";
  openHub(kPlayerLevel);
  openThingInfo(Thing::of(setPile(kSwordBook, 37)));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_book.png");
  tap(kUse);
  EXPECT_TRUE(wasTipShown(texts::skillNotLearnt)) << "the book only raises a skill that the lead hero has";
  openInfo(setPile(kBladeBook, 38));
  tap(kUse);
  EXPECT_TRUE(wasTipShown(texts::forPartners)) << "the lead hero can't learn skills of another class";

  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkill, 8100));
  openInfo(*Data::g_player.GetItemById(kSwordBook));
  const std::string formerDescription = text(description);
  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkillOfLevel3, 8102));
  root()->updateScreens();
  EXPECT_NE(text(description), formerDescription) << "the lead hero has learned the level that the book teaches";
}

// The pills raise the reincarnation spirit, until the lead hero can be reborn.
TEST_F(ItemTest, SpiritPillsAreNotWasted) {
  constexpr int8_t kAllRebirths = 3;
  openHub(kPlayerLevel);
  openInfo(setPile(kSpiritPill, 37));
  tap(kUse);
  EXPECT_TRUE(wasTipShown(gameText(texts::pillsAtOnce, 3)))
      << "the spirit needs 1600 points of experience, and a pill gives 500";
  skipPendingReplies();
  Data::g_skills.pReincarnationInfo.level = kAllRebirths;
  tap(kUse);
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
    openHub(60);
    Data::g_player.mountLevel = test.mountLevel;
    Data::g_player.vipLevel = test.vipLevel;
    open(Page::Mount);
    tap(kRaiseMount);
    const bool isPurchaseOffered = find(kYesButton) != nullptr;
    EXPECT_EQ(isPurchaseOffered, test.canRise);
    EXPECT_EQ(wasTipShown(texts::vipLevelTooLow), !test.canRise);
    root()->ClosePopups();
    run(6);  // the tip disappears
  }
}

}  // namespace
}  // namespace Halvorn
