/*
 * Checks how the game's bag, sales, item popups and mount page react to taps and to simulated
 * server messages. A test changes the global player state, opens a page or popup, taps a control
 * by name or position, and then looks at texts, tips or sent requests. Replies come from helpers
 * that build the bytes of a message and pass them to receive(), which updates the same global
 * state. Pieces and piles are therefore changed before the popup that shows them opens, except
 * where a change under an open popup is the point of the test.
 */
#include "Classes/Base/Pictures.h"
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
// Ids of the game's own texts. The tests build the expected wording from these ids, with the same
// arguments as the game, instead of repeating the sentences here.
constexpr uint32_t notEnough = 441, gemPriceAndSilver = 680, vipLevelTooLow = 1098, skillNotLearnt = 1215,
                   spiritIsFull = 1494, swallowedPills = 1552, canBeLearned = 2216, isLearned = 2217,
                   forPartners = 2219;
}

// --- Equipment in the bag ---

class BagTest : public EquipmentTest {
 protected:
  // Opens the bag, and the popup in which the player chooses which equipment the bag lists.
  static void openFilter() {
    // This button is tapped by its position, so a change to the layout of the bag page must be
    // followed here.
    constexpr engine::Point kFilterButton{150, 140};
    openHub(kPlayerLevel);
    open(Page::Bag);
    tap(kFilterButton);
  }
};

// SetUp creates ten kinds in six qualities, which makes 60 pieces. The sword that the lead hero
// wears is included in this number, unlike in the filter, which leaves it out until its box is
// checked.
TEST_F(BagTest, OverfullBagShowsTheNumberOfPiecesAndItsCapacity) {
  const char *piecesAndCapacity = "m_PPackageSize", *itemsTab = "m_BtnItem";
  openHub(kPlayerLevel);
  open(Page::Bag);
  EXPECT_EQ(text(piecesAndCapacity), "60/50") << "the player has 60 pieces, but there is only room for 50";
  saveGalleryPicture("bag_equipment.png");
  tap(itemsTab);  // only for the second picture
  saveGalleryPicture("bag_items.png");
}

TEST_F(BagTest, FilterAlsoCountsWornPiecesIfTheBoxForThemIsChecked) {
  const char *checkBoxForWornPieces = "m_pBtnSelect", *buttonForAllPieces = "m_pBtnAll";
  openFilter();
  saveGalleryPicture("bag_filter.png");
  // The box is off when the popup opens, so one tap checks it. A second tap would leave the worn
  // sword out again.
  tap(checkBoxForWornPieces);
  EXPECT_THAT(text(buttonForAllPieces), HasSubstr("x60")) << "59 pieces in the bag, and the sword of the lead hero";
}

TEST_F(BagTest, FilterForTheHighestQualityAlsoNamesDivinePieces) {
  const char *buttonForHighestQuality = "m_pBtnQuality5", *divinePieces = "神兵";
  openFilter();
  EXPECT_THAT(text(buttonForHighestQuality), HasSubstr(divinePieces))
      << "a tap on this button also lists divine pieces";
  tap(buttonForHighestQuality);
  run(0.2f);
  saveGalleryPicture("bag_filtered.png");
}

// Each of the five changes below makes a different piece valuable for one reason alone, so a rule
// that stops working raises the count above 4. The kinds 7 to 10 stay as SetUp made them and are
// the four pieces for sale.
TEST_F(BagTest, SaleOfAllWhitePiecesOmitsWornAndValuableOnes) {
  constexpr engine::Point kOpenSale{330, 140};
  const char* const numberOfWhitePieces = "m_pTtfWhite";
  openHub(kPlayerLevel);
  open(Page::Bag);

  // The player has ten white pieces, which are those of quality 1. The lead hero wears the sword. These five are
  // valuable, each for another reason.
  piece(Shield, 1).gems[1] = kRuby;  // the only gem is in the second slot
  // The ids of divine stages begin at 1, so this differs from a piece without a divine attribute.
  piece(Coat, 1).divine[0] = Sturdy1;
  piece(Trousers, 1).enhanceLevel = 10;
  piece(Hat, 1).openGemSlots = 4;
  // SetUp gives the six capes 3, 6, 9, 12, 15 and 18 in this stat, so 9000 lifts the cape of the
  // lowest quality above the better ones.
  piece(Cape, 1).stats[0] = 9000;  // the best cape
  tap(kOpenSale);
  EXPECT_THAT(text(numberOfWhitePieces), HasSubstr("x4")) << "one of the ten is worn, and five are valuable";
  saveGalleryPicture("bag_sale.png");
}

TEST_F(BagTest, SaleOfMoreThan300PiecesNeedsSeveralRequests) {
  constexpr uint16_t kMostInARequest = 300, kRest = 1;
  // The same sale is repeated 301 times. Its uid belongs to no piece from SetUp, whose uids run
  // from 1011 to 1106, because this test looks at how the list is split and not at what is sold.
  constexpr GameNet::Sale kSale{.kind = Data::EType::Equip, .uid = 7, .count = 1};
  Server server;
  openHub(kPlayerLevel);
  connectTo(server);
  GameNet::requestSale(std::vector<GameNet::Sale>(kMostInARequest + kRest, kSale));
  for (const uint16_t sales : {kMostInARequest, kRest}) {
    // A request begins with the number of its sales, so comparing the beginning is enough to tell
    // the full request of 300 from the rest of 1. The order matters, too: the full one must come
    // first.
    const std::string beginOfRequest = requestText(message::SellThings, Body().u16(sales));
    EXPECT_THAT(nextRequest(server, message::SellThings), StartsWith(beginOfRequest));
  }
}

// The three popups cover both sides of the rule: a gem in a piece of quality 1, then quality 4
// without a gem, then quality 5 without a gem. The coat has the lowest quality so that its gem is
// the sole reason for the question.
TEST_F(BagTest, PlayerConfirmsTheSaleOfPiecesWithGemsOrOfHighQuality) {
  constexpr uint64_t kLowQuality = 1, kHighQuality = 5;
  const char* const sell = "m_btnSell";
  openHub(kPlayerLevel);
  Data::CEquip& coatWithGem = piece(Coat, kLowQuality);
  coatWithGem.gems[0] = kRuby;
  openInfo(coatWithGem);
  tap(sell);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because the gem would be lost";
  root()->ClosePopups();

  openInfo(piece(Boots, kHighQuality - 1));
  tap(sell);
  EXPECT_TRUE(hasSentRequest()) << "the game must sell these boots without a question";
  allowNextTap();  // as if the server had replied

  openInfo(piece(Boots, kHighQuality));
  tap(sell);
  EXPECT_TRUE(hasSentNothing()) << "the game must ask first, because these boots have a high quality";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(BagTest, PicturesOfItemsSkillsAndEquipmentAreAsWideAsTheirFrame) {
  constexpr float kFrameWidth = 77;
  // The file is a format string, which the icon number of a table row completes to the name of a
  // picture.
  const auto widthOfPicture = [](const char* file, int32_t icon) {
    return engine::Sprite::create(formatText(file, icon))->size().width;
  };
  for (const auto& row : tables().equipBaseDataList) {
    EXPECT_EQ(widthOfPicture(g_szTemplateEquipIconFile, row.icon), kFrameWidth) << row.name;
  }
  for (const auto& row : tables().itemBaseDataList) {
    EXPECT_EQ(widthOfPicture(g_szTemplateItemIconFile, row.icon), kFrameWidth) << row.name;
  }
  for (const auto& row : tables().skillBaseData) {
    EXPECT_EQ(widthOfPicture(g_szTemplateSkillIconFile, row.icon), kFrameWidth) << row.name;
  }
}

// --- Items ---

class ItemTest : public EquipmentTest {
 protected:
  static constexpr const char* kUse = "m_pBtnUse";

  // Simulates the server's reply after the player has used items of a pile and found nothing in them. Returns when the
  // player can tap again.
  static void receiveUsed(uint16_t itemId, uint16_t itemsLeft) {
    // With zero kinds, the message ends after this byte. Otherwise, an entry with id and count
    // would have to follow for each kind.
    constexpr uint8_t kFoundKinds = 0;
    receive(message::UseItem, Body().u64(pileUid(itemId)).u16(itemsLeft).zeros(2).u8(kFoundKinds));
    allowNextTap();
  }
  // Simulates the server's reply after the player has opened one package of a pile and found items of one kind in it.
  static void receiveFoundItems(uint16_t packageId, uint16_t foundId, uint32_t count) {
    constexpr uint8_t kFoundKinds = 1;
    // The message carries the number that is left, not the number used: 37 travel bags become 36.
    // The player must have at least one package, since 0 - 1 would become 65535 in 16 bits.
    const auto packagesLeft = static_cast<uint16_t>(Data::g_player.CountOf(packageId) - 1);
    Body reply = Body().u64(pileUid(packageId)).u16(packagesLeft).zeros(2);
    receive(message::UseItem, reply.u8(kFoundKinds).u16(foundId).u32(count).zeros(2));
  }
  // The new size is the total after the gift, not the number of items added. The uid decides
  // whether an existing pile grows or a new one appears.
  struct Pile {
    uint16_t itemId;
    uint64_t uid;
    uint16_t newSize;
  };
  // These functions simulate the server's messages about gifts of a game master.
  static void receiveItemsFromGameMaster(const std::vector<Pile>& piles) {
    // The number of piles comes first and must match the entries that follow it.
    Body body = Body().u16(static_cast<uint16_t>(piles.size()));
    for (const auto& [itemId, uid, newSize] : piles) {
      body.zeros(1).u16(itemId).u64(uid).u16(newSize);
    }
    receive(message::NewItems, body);
  }
  static void receiveHeroFromGameMaster(uint16_t heroId, uint64_t uid, uint16_t level) {
    constexpr peer::MessageId kNewHeroes{3, 4};
    constexpr uint16_t kHeroes = 1;
    receive(kNewHeroes, Body().u16(kHeroes).zeros(1).u16(heroId).u64(uid).u16(level).zeros(10));
  }
  // Simulates the server's message that the player has more silver now.
  static void receiveSilver(uint32_t gain) {
    // The message has a fixed layout, so the balances after the silver are filled with zeros. It
    // carries the new total and not the gain; the game has to work out the gain from the silver
    // that the player had before.
    constexpr size_t kOtherBalances = 146;  // bytes
    const uint32_t newBalance = Data::g_player.silver + gain;
    receive(message::Balances, Body().u8(message::Money).zeros(4).u32(newBalance).zeros(kOtherBalances));
  }
  // Sets the pile to 37 gems first, so that the popup has a uid to refer to and enough gems for
  // ten merges.
  static void openMergeOfGems(uint16_t gem, int merges) {
    openPopup<CBaoshiHechengLayer>(setPile(gem, kPlenty).uid, merges);
    run(0.1f);
  }
  static std::string tipAboutMissing(uint16_t itemId) {
    return lookOf({Thing::Item, itemId}).name + GameString(texts::notEnough);
  }
  // Returns the text of the list that shows the player's gains.
  static std::string listedGains() { return text(g_pTipsMulLayer); }
};

TEST_F(ItemTest, PlayerReceivesItemsAndHeroesFromGameMasters) {
  constexpr uint64_t kNewPile = 900, kNewHero = 901;
  constexpr uint16_t kHeroLevel = 12;
  // SetUp has put 37 items into this pile. With 5, a total of 9 can be told from a sum, which
  // would be 14.
  setPile(kWine, 5);
  receiveItemsFromGameMaster(
      {{.itemId = kWine, .uid = pileUid(kWine), .newSize = 9}, {.itemId = kAmber, .uid = kNewPile, .newSize = 3}});
  EXPECT_EQ(Data::g_player.CountOf(kWine), 9u) << "the pile of 5 items must grow to 9, not by 9";
  EXPECT_EQ(Data::g_player.CountOf(kAmber), 3u);

  receiveHeroFromGameMaster(kAscetic, kNewHero, kHeroLevel);
  // The test must stop here if the hero is missing, because the next line dereferences the
  // pointer.
  ASSERT_TRUE(Data::g_player.GetHero(kNewHero));
  EXPECT_EQ(Data::g_player.GetHero(kNewHero)->GetLevel(), kHeroLevel);
}

// The price grows with the number of merges, from 10000 for one to 100000 for ten, and with the
// gem, from 10000 for a ruby to 40000 for the better one.
TEST_F(ItemTest, PriceOfAMergeDependsOnTheGemsLevelAndTheNumberOfMerges) {
  struct Case {
    uint16_t gem;
    int merges, price;
  };
  openHub(kPlayerLevel);
  for (const Case& test : {Case{.gem = kRuby, .merges = 1, .price = 10000},
                           {.gem = kRuby, .merges = 10, .price = 10 * 10000},
                           {.gem = kBetterRuby, .merges = 1, .price = 40000}}) {
    openMergeOfGems(test.gem, test.merges);
    EXPECT_EQ(text("m_pCostCoin"), gameText(texts::gemPriceAndSilver, test.price, Data::g_player.silver));
    // The label is looked up by its name, so the popup of this case must be gone before the next
    // one opens.
    root()->ClosePopups();
  }
}

// The gains are read once, after the last message, so a message that replaced the lines of an
// earlier one would make the test fail.
TEST_F(ItemTest, TravelBagShowsAllItsContents) {
  constexpr uint16_t kStrawShoes = 1001;
  constexpr uint64_t kNewPieceUid = 70;
  openHub(kPlayerLevel);
  openInfo(setPile(kTravelBag, kPlenty));
  tap(kUse);

  // The server sends the contents in three messages: a piece of equipment, silver, and items.
  receiveDrop(kEquipmentDrop, kStrawShoes, kNewPieceUid);
  receiveSilver(2000);
  receiveFoundItems(kTravelBag, kOintment, 3);
  const char *strawShoes = "草鞋", *silver = "银两 +2000", *ointments = "金疮药 +3";
  for (const char* line : {strawShoes, silver, ointments}) {
    EXPECT_THAT(listedGains(), HasSubstr(line));
  }
}

TEST_F(ItemTest, ChestNeedsAKey) {
  openHub(kPlayerLevel);
  // SetUp gives the player no keys. The empty pile is added now so that its reference can be used
  // to supply a key later, while the popup stays open.
  Data::CItem& keys = setPile(kKey, 0);
  openInfo(setPile(kChest, kPlenty));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_detail.png");
  tap(kUse);
  EXPECT_TRUE(hasSentNothing()) << "the player has no key";
  EXPECT_TRUE(wasTipShown(tipAboutMissing(kKey)));

  // The popup isn't opened again, so the game has to count the keys at the time of the tap.
  keys.SetPileNum(1);
  tap(kUse);
  EXPECT_TRUE(hasSentRequest());
}

// The key is needed for the tap to be accepted, and the pile is cut from 37 chests to one so that
// the reply with zero left fits it.
TEST_F(ItemTest, PopupOfAChestClosesAfterThePlayerHasOpenedTheLastOne) {
  constexpr uint16_t kChestsLeft = 0;
  openHub(kPlayerLevel);
  setPile(kKey, 1);
  openInfo(setPile(kChest, 1));
  tap(kUse);
  receiveUsed(kChest, kChestsLeft);
  EXPECT_FALSE(find(kUse)) << "this button must be gone with its popup";
}

// Both books are refused, but with different tips: the first skill is one that he could still
// learn, whereas the second belongs to other heroes.
TEST_F(ItemTest, TipSaysWhyTheLeadHeroCannotLearnFromASkillBook) {
  openHub(kPlayerLevel);
  openInfo(setPile(kSwordBook, kPlenty));
  run(0.4f);  // the popup fades in
  saveGalleryPicture("item_book.png");
  tap(kUse);
  EXPECT_TRUE(wasTipShown(texts::skillNotLearnt)) << "the book only raises the sword skill, which he doesn't have yet";
  root()->ClosePopups();

  openInfo(setPile(kBladeBook, kPlenty));
  tap(kUse);
  EXPECT_TRUE(wasTipShown(texts::forPartners)) << "the lead hero is a swordsman, who can't learn the blade skill";
}

// The book teaches level 2, so the test puts the hero first below it, at level 1, and then above
// it, at level 3. A check for exactly level 2 would fail in the second step.
TEST_F(ItemTest, SkillBookSaysWhetherTheLeadHeroHasLearnedItsLevel) {
  constexpr uint16_t kSwordSkillOfLevel1 = 100, kSwordSkillOfLevel3 = 102;
  constexpr uint64_t kFirstSkill = 8100, kSecondSkill = 8102;  // unique ids
  constexpr int kLevelOfBook = 2;
  const char *description = "mGoodsInfo", *nameOfSwordSkill = "秋水剑";
  openHub(kPlayerLevel);
  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkillOfLevel1, kFirstSkill));
  openInfo(*Data::g_player.GetItemById(kSwordBook));
  EXPECT_THAT(text(description), HasSubstr(gameText(texts::canBeLearned, nameOfSwordSkill, kLevelOfBook)));

  Data::g_player.Put(Data::CSkill::CreateSkill(kSwordSkillOfLevel3, kSecondSkill));
  // The popup is still open and shows the old text, so it must be refreshed before the description
  // is read again.
  root()->updateScreens();
  EXPECT_THAT(text(description), HasSubstr(gameText(texts::isLearned, nameOfSwordSkill, kLevelOfBook)))
      << "a hero who has learned level 3 no longer needs the book for level 2";
}

// Spirit pills give experience to the reincarnation spirit, which must rise before the lead hero can be reborn.
TEST_F(ItemTest, PlayerSwallowsOnlyAsManySpiritPillsAsTheSpiritCanTake) {
  // The popup of the pills has the same button as other items, but here one tap stands for up to
  // ten pills.
  const char* const swallowTenPills = kUse;
  openHub(kPlayerLevel);
  openInfo(setPile(kSpiritPill, 10));
  tap(swallowTenPills);
  // The number is rounded down: 1600 / 500 is 3.2, so three pills give 1500 points. A fourth would
  // make 2000, of which 400 would be lost.
  EXPECT_TRUE(wasTipShown(gameText(texts::swallowedPills, 3)))
      << "the spirit can only take 1600 points, so a fourth pill of 500 points would be partly wasted";
}

TEST_F(ItemTest, SpiritPillsAreUselessAfterTheLastRebirth) {
  constexpr int8_t kAllRebirths = 3;
  openHub(kPlayerLevel);
  openInfo(setPile(kSpiritPill, kPlenty));
  // Set after the popup has opened, so the game must look at the rebirths when the player taps.
  Data::g_skills.pReincarnationInfo.level = kAllRebirths;
  tap(kUse);
  EXPECT_TRUE(hasSentNothing()) << "the game must keep the pills, because the spirit can't rise any more";
  EXPECT_TRUE(wasTipShown(texts::spiritIsFull));
}

// The two outcomes exclude each other: either the game asks the player to confirm the purchase, or
// it shows the tip about the VIP level. The question is never answered, so no level is bought.
TEST_F(ItemTest, PlayerNeedsAVipLevelToBuyAHighMountLevel) {
  constexpr engine::Point kBuyNextLevel{240, 162};
  constexpr uint16_t kHighPlayerLevel = 60;
  struct Case {
    const char* rule;
    uint8_t mountLevel, vipLevel;
    bool canBuy;
  };
  for (const Case& test :
       {Case{.rule = "a low level needs no VIP level", .mountLevel = 0, .vipLevel = 0, .canBuy = true},
        {.rule = "a high level needs a VIP level", .mountLevel = 8, .vipLevel = 0, .canBuy = false},
        {.rule = "VIP level 1 is enough", .mountLevel = 8, .vipLevel = 1, .canBuy = true},
        {.rule = "a higher VIP level is enough, too", .mountLevel = 8, .vipLevel = 2, .canBuy = true}}) {
    SCOPED_TRACE(test.rule);
    openHub(kHighPlayerLevel);
    // Both levels must be set before the mount page opens, as the cases share one global player
    // and would otherwise start with the values of the case before.
    Data::g_player.mountLevel = test.mountLevel;
    Data::g_player.vipLevel = test.vipLevel;
    open(Page::Mount);
    tap(kBuyNextLevel);
    const bool isPurchaseOffered = find(kYesButton) != nullptr;
    EXPECT_EQ(isPurchaseOffered, test.canBuy);
    EXPECT_EQ(wasTipShown(texts::vipLevelTooLow), !test.canBuy);
    root()->ClosePopups();
    // Without this, the tip from the second case would still count as shown in the third, which
    // expects none.
    forgetTips();
  }
}

}  // namespace
}  // namespace Halvorn
