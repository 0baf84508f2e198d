#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using Data::EType;
using peer::Body;
using testing::ElementsAre;

// Sub ids of messages with main id 2.
enum ObjectMessage : uint8_t { ObjectUpdates = 13, Drops = 16, UsedItem = 18, BagExpansion = 34 };
enum NumberMessage : uint8_t { PlayerValues = 15, RealmStar = 17, SilverTrainings = 54 };

// Messages about the player and the objects that he owns.
class PlayerMessages : public HubTest {
 protected:
  static constexpr uint16_t kWine = 500, kSkill = 100, kPartner = 10;  // ids in their tables
  // Unique ids of the objects in firstDrops(), and the number of wines.
  static constexpr uint64_t kWinePile = 50, kSwordUid = 51, kSkillUid = 52, kPartnerUid = 53;
  static constexpr uint32_t kFirstWines = 2;
  // First byte of the message PlayerValues. It says which of the player's values follow.
  enum Content : uint8_t { Currencies = 0, Points = 4, Level = 5, Unknown = 9 };

  // A drop message has a list for each kind of object. Each list begins with its length, so `body.u16(1)` below begins
  // a list with a single object.

  // Adds the record of an object to a drop message.
  static Body& addDrop(Body& body, EType kind, uint16_t id, uint64_t uid, uint32_t count = 1) {
    return body.u16(id).u32(count).u8(static_cast<uint8_t>(kind)).u64(uid);
  }
  // Adds a sword with the stats 11 to 14 and one open gem slot.
  static Body& addSword(Body& body, uint64_t uid) {
    return addDrop(body, EType::Equip, kPieceId, uid).u32(11).u32(12).u32(13).u32(14).u32(1);
  }
  // Returns a drop message with only these wines. The lists of the other kinds of objects are missing, but a test can
  // append them.
  static Body wineDrop(uint32_t count) {
    Body body;
    return addDrop(body.u16(1), EType::Item, kWine, kWinePile, count);
  }
  // Returns a drop message with two wines, a sword, a skill and a partner.
  static Body firstDrops() {
    Body body = wineDrop(kFirstWines);
    addSword(body.u16(1), kSwordUid);
    addDrop(body.u16(1), EType::Skill, kSkill, kSkillUid);
    constexpr uint64_t kNoInnateSkill = 0;
    addDrop(body.u16(1), EType::Hero, kPartner, kPartnerUid).u64(kNoInnateSkill);
    constexpr size_t kTwoEmptyLists = 4;  // bytes
    return body.zeros(kTwoEmptyLists);
  }

  // Returns the objects in firstDrops() that the player has now.
  static std::vector<std::string> ownedDrops() {
    std::vector<std::string> owned;
    if (player().GetItem(kWinePile)) owned.push_back("wine");
    if (player().GetEquip(kSwordUid)) owned.push_back("sword");
    if (player().GetSkill(kSkillUid)) owned.push_back("skill");
    if (player().GetHero(kPartnerUid)) owned.push_back("partner");
    return owned;
  }

  // Returns the record of a pile that has become smaller, or of an object that the player has lost. `count` is the new
  // size of the pile, or kLost.
  static constexpr uint16_t kLost = 0;
  static Body countLeft(EType kind, uint64_t uid, uint16_t count) {
    return Body().u8(static_cast<uint8_t>(kind)).u64(uid).u16(count).u8(0);
  }
  static void receiveCountLeft(EType kind, uint64_t uid, uint16_t count) {
    receive(2, ObjectUpdates, countLeft(kind, uid, count));
  }
  // Simulates the server's reply after the player has used an item, such as a chest with `foundWines` wines.
  static void receiveUse(uint64_t pileUid, uint16_t itemsLeft, int32_t foundWines = 0) {
    const bool hasContents = foundWines > 0;
    Body reply;
    reply.u64(pileUid).u16(itemsLeft).zeros(2).u8(hasContents);
    if (hasContents) reply.u16(kWine).i32(foundWines).zeros(2);
    receive(2, UsedItem, reply);
  }

  // Simulates the announcement of a battle. The client then keeps all drops until it has played this battle back.
  static void announceBattle() { Data::g_battle.bBattleBeginFlag = true; }

  static Data::CPlayer& player() { return Data::g_player; }
};

TEST_F(PlayerMessages, HubShowsNewCurrenciesAndIgnoresUnknownContents) {
  constexpr uint32_t kIgnored = 9, kSilver = 1200, kIngots = 34, kRecharged = 5, kGlint = 6, kExchangeableGlint = 7;
  constexpr size_t kRest = 130;  // bytes that the client ignores
  openHub(1);
  Body currencies = Body().u8(Currencies).u32(kIgnored).u32(kSilver).u32(kIngots);
  receive(2, PlayerValues, currencies.u32(kRecharged).u32(kGlint).u32(kExchangeableGlint).zeros(kRest));
  EXPECT_EQ(text("m_SilverValue"), std::to_string(kSilver));
  EXPECT_EQ(text("m_YuanBaoValue"), std::to_string(kIngots));
  EXPECT_EQ(player().exchangeableGlint, kExchangeableGlint);

  receive(2, PlayerValues, Body().u8(Unknown).u32(1));
  EXPECT_EQ(player().silver, kSilver) << "the client ignores unknown contents";
}

TEST_F(PlayerMessages, NewPointsReplaceTheFormerOnes) {
  constexpr uint16_t kEnergy = 5;
  constexpr uint32_t kForgeAndRealmPoints = 6, kHonour = 7, kSmeltingPoints = 8, kBossAttempts = 9, kQuickBattles = 10;
  constexpr uint32_t kGuildContribution = 11, kSkillPoints = 12;
  openHub(1);
  // The message has all points. The checks pick some of them.
  Body points = Body().u8(Points).zeros(4).u16(kEnergy).zeros(2);
  points.u32(kForgeAndRealmPoints).u32(kHonour).u32(kSmeltingPoints);
  points.u32(kBossAttempts).u32(kQuickBattles).u32(kGuildContribution).u32(kSkillPoints);
  receive(2, PlayerValues, points);
  EXPECT_EQ(player().energy, kEnergy);
  EXPECT_EQ(player().forgePoints, kForgeAndRealmPoints) << "the server sends one number for both kinds of points";
  EXPECT_EQ(player().realmPoints, kForgeAndRealmPoints);
  EXPECT_EQ(player().bossAttempts, static_cast<int>(kBossAttempts));
  EXPECT_EQ(player().skillPoints, kSkillPoints);
}

TEST_F(PlayerMessages, OnlyAHigherLevelIsCelebrated) {
  const auto receiveLevel = [](uint16_t level) {
    constexpr uint32_t kExperience = 20;
    constexpr uint8_t kVipLevel = 2;
    receive(2, PlayerValues, Body().u8(Level).zeros(4).u16(level).u32(kExperience).u8(kVipLevel));
  };
  openHub(1);
  receiveLevel(1);
  run(0.3f);  // the celebration begins a moment after the message
  EXPECT_FALSE(findOpenScreen<CLevelUpLayer>()) << "the player has this level already";

  receiveLevel(10);
  run(0.3f);
  EXPECT_TRUE(findOpenScreen<CLevelUpLayer>());
  EXPECT_EQ(text("m_LevelValueNew"), "10");
  EXPECT_THAT(text("m_ExpText"), testing::StartsWith("20/")) << "the hub shows the new experience, too";
}

TEST_F(PlayerMessages, NumberOfSilverTrainingsHasALimit) {
  constexpr uint16_t kMostTrainings = 500;
  receive(2, SilverTrainings, Body().u16(kMostTrainings + 100));
  EXPECT_EQ(player().silverTrainingsToday, kMostTrainings);
}

TEST_F(PlayerMessages, MoreThanTenRealmStarsAreIgnored) {
  constexpr uint8_t kSlot = 3, kMostStars = 10;
  constexpr uint32_t kPointsLeft = 40;
  for (const uint8_t stars : {kMostStars, uint8_t{kMostStars + 1}}) {
    receive(2, RealmStar, Body().u8(kSlot).u8(stars).u32(kPointsLeft));
  }
  EXPECT_EQ(player().starLevels[kSlot], kMostStars) << "the second message changes nothing";
}

TEST_F(PlayerMessages, DropsJoinTheBag) {
  receive(2, Drops, firstDrops());
  ASSERT_THAT(ownedDrops(), ElementsAre("wine", "sword", "skill", "partner"));
  EXPECT_EQ(player().GetEquip(kSwordUid)->stats[3], 14) << "the last of the four stats";
  EXPECT_EQ(player().GetEquip(kSwordUid)->openGemSlots, 1);
  EXPECT_EQ(player().lastDrops.size(), 4u) << "the wines, the sword, the skill and the partner";

  receive(2, Drops, wineDrop(3));
  EXPECT_EQ(player().GetItem(kWinePile)->GetPileNum(), kFirstWines + 3);
  EXPECT_EQ(Data::g_drops.DropItem.at(0).count, 3u) << "only the newest message counts";
  EXPECT_TRUE(Data::g_drops.DropEquip.empty()) << "the sword belongs to an earlier message";
}

TEST_F(PlayerMessages, OnlyCompleteDropsJoinTheBag) {
  constexpr size_t kWithinSword = 40;  // bytes; the record of the wines ends before
  receive(2, Drops, Body().raw(std::string_view(firstDrops().bytes()).substr(0, kWithinSword)));
  EXPECT_TRUE(player().GetItem(kWinePile)) << "the record of the wines is complete";
  EXPECT_EQ(player().lastDrops.size(), 1u) << "the message ends in the middle of the sword";
}

TEST_F(PlayerMessages, DropsOfABattleJoinTheBagAfterIt) {
  announceBattle();
  receive(2, Drops, firstDrops());
  EXPECT_THAT(ownedDrops(), ElementsAre("skill", "partner")) << "items and equipment must wait for the battle's end";
  constexpr size_t kOpenGemSlots = 4;  // index after the four stats
  EXPECT_EQ(player().pendingEquipStats.at(0)[kOpenGemSlots], 1u) << "the sword's values wait, too";

  // The battle ends.
  const std::vector<LogLine> lootLines = addLootToBag(takePendingDrops());
  ASSERT_EQ(lootLines.size(), 4u) << "there must be a line for each object";
  EXPECT_THAT(lootLines.back().front().text, testing::HasSubstr("阿九")) << "the partner's name";
  EXPECT_THAT(ownedDrops(), ElementsAre("wine", "sword", "skill", "partner"));
}

// The server counts the drops of a battle at once, but the client adds them only after the battle.
TEST_F(PlayerMessages, PileSizesDoNotIncludeTheDropsOfARunningBattle) {
  const auto wines = [] { return player().CountOf(kWine); };
  receive(2, Drops, firstDrops());
  announceBattle();
  receive(2, Drops, wineDrop(3));
  constexpr uint16_t kCountOfServer = kFirstWines + 3 - 1;  // the player has drunk one
  receiveUse(kWinePile, kCountOfServer);
  EXPECT_EQ(wines(), kFirstWines - 1) << "the wines from the battle are still missing";
  addLootToBag(takePendingDrops());  // the battle ends
  EXPECT_EQ(wines(), kCountOfServer);
}

TEST_F(PlayerMessages, OnlyABetterPieceMarksTheHeroesTab) {
  constexpr const char* kHeroesTab = "m_pBtnZhuangbei";
  addLeadHero(100);
  openHub(1);
  receive(2, Drops, firstDrops());
  EXPECT_TRUE(isMarked(kHeroesTab)) << "the lead hero has no sword";
  tap(kHeroesTab);
  EXPECT_FALSE(isMarked(kHeroesTab)) << "the player has seen the new sword";

  player().FindLeadHero()->PutOn(*player().GetEquip(kSwordUid));
  constexpr uint16_t kItems = 0, kPieces = 1;
  constexpr uint64_t kOtherSword = 60;
  Body equalSword;
  addSword(equalSword.u16(kItems).u16(kPieces), kOtherSword);
  receive(2, Drops, equalSword);
  EXPECT_FALSE(isMarked(kHeroesTab)) << "the lead hero wears an equal sword";
}

constexpr uint32_t kSoldForSilver = 190, kSoldWithBonus = 1108;  // text ids

TEST_F(PlayerMessages, SoldEquipmentIsGoneAndOneTipShowsTheSilver) {
  constexpr uint64_t kUnknownUid = 999;
  receive(2, Drops, firstDrops());
  addEquipment(1);
  addLeadHero(1);
  player().FindLeadHero()->PutOn(*player().GetEquip(kSwordUid));
  const int price = player().GetEquip(kSwordUid)->GetSellPrice() + player().GetEquip(kFirstPieceUid)->GetSellPrice();
  ASSERT_GT(price, 0);

  Body sale;
  for (const uint64_t uid : {kSwordUid, kFirstPieceUid, kUnknownUid}) {
    sale.raw(countLeft(EType::Equip, uid, kLost).bytes());
  }
  receive(2, ObjectUpdates, sale);
  EXPECT_TRUE(player().GetObjects(EType::Equip).empty());
  constexpr uint8_t kWeapon = 1;  // kind of equipment
  EXPECT_FALSE(player().FindLeadHero()->GetEquip(kWeapon)) << "the lead hero must lose the sold sword";
  EXPECT_TRUE(wasTipShown(gameText(kSoldForSilver, price))) << "the tip shows the sum of both prices";
}

TEST_F(PlayerMessages, TipMentionsABonusForSales) {
  constexpr int kDayWithBonus = 2, kDayWithoutBonus = 99, kMultiplier = 2;
  const auto sell = [](uint64_t uid) {
    const GameNet::Sale sales[] = {{.kind = EType::Equip, .uid = uid, .count = 1}};
    GameNet::requestSale(sales);
    receiveCountLeft(EType::Equip, uid, kLost);
  };
  addEquipment(2);
  const int price = player().GetEquip(kFirstPieceUid)->GetSellPrice();

  int32_t& bonusOfDay = Data::g_events.ServerBufId;
  bonusOfDay = SaleBonus;
  int32_t& dayOfFirstWeek = Data::g_events.NewCharDays;
  dayOfFirstWeek = kDayWithBonus;
  sell(kFirstPieceUid);
  // The tip shows the multiplier of the bonus, and the price divided by it.
  EXPECT_TRUE(wasTipShown(gameText(kSoldWithBonus, price / kMultiplier, kMultiplier)));

  dayOfFirstWeek = kDayWithoutBonus;
  Data::g_events.OpenVipDays = kDayWithoutBonus;
  sell(kFirstPieceUid + 1);
  EXPECT_TRUE(wasTipShown(gameText(kSoldForSilver, price)));
}

TEST_F(PlayerMessages, ObjectsAreGoneOnceNothingIsLeft) {
  receive(2, Drops, firstDrops());
  receiveCountLeft(EType::Item, kWinePile, 1);
  EXPECT_EQ(player().GetItem(kWinePile)->GetPileNum(), 1u);
  receiveCountLeft(EType::Item, kWinePile, kLost);
  EXPECT_THAT(ownedDrops(), ElementsAre("sword", "skill", "partner")) << "no wine is left";
  receiveCountLeft(EType::Hero, kPartnerUid, kLost);
  EXPECT_THAT(ownedDrops(), ElementsAre("sword", "skill")) << "the player has lost the partner";
}

TEST_F(PlayerMessages, OpeningAChestUsesUpAKey) {
  constexpr uint16_t kChest = 601, kKey = 602;
  constexpr uint64_t kChestPile = 70, kKeyPile = 71;
  Body chestsAndKeys;
  addDrop(chestsAndKeys.u16(2), EType::Item, kChest, kChestPile, 3);
  addDrop(chestsAndKeys, EType::Item, kKey, kKeyPile, 2);
  receive(2, Drops, chestsAndKeys);

  constexpr int32_t kWinesInChest = 4;
  receiveUse(kChestPile, 2, kWinesInChest);
  EXPECT_EQ(player().GetItem(kChestPile)->GetPileNum(), 2u);
  EXPECT_EQ(player().GetItem(kKeyPile)->GetPileNum(), 1u);
  receiveUse(kChestPile, 0, kWinesInChest);  // two chests, although only one key is left
  EXPECT_FALSE(player().GetItem(kChestPile)) << "the player has opened all chests";
  EXPECT_FALSE(player().GetItem(kKeyPile)) << "the player has used all keys";
  receiveUse(kChestPile, 0, kWinesInChest);  // the client must survive a message about a missing pile
}

TEST_F(PlayerMessages, BagGrowsOnlyIfTheServerAccepts) {
  constexpr uint8_t kRefused = 0, kAccepted = 1, kExpansions = 4;
  receive(2, BagExpansion, Body().u8(kRefused).u8(kExpansions));
  EXPECT_EQ(player().bagExpansions, 0) << "the server has refused";
  receive(2, BagExpansion, Body().u8(kAccepted).u8(kExpansions));
  EXPECT_EQ(player().bagExpansions, kExpansions);
}

TEST_F(PlayerMessages, RewardsJoinTheBagAndATipNamesThem) {
  const auto addReward = [](uint8_t kind, uint16_t id, uint64_t uid, uint32_t count) {
    GameNet::Reward reward{};
    reward.kind = kind;
    reward.id = id;
    reward.uid = uid;
    reward.count = count;
    GameNet::addRewardWithTip(reward);
  };
  addReward(Thing::Item, kWine, kWinePile, 2);
  addReward(Thing::Item, kWine, kWinePile, 3);
  EXPECT_EQ(player().GetItem(kWinePile)->GetPileNum(), 2u + 3u);
  EXPECT_TRUE(wasTipShown("桂花酿*3")) << "the tip names the wine";

  addReward(Thing::Equip, kPieceId, kSwordUid, 1);
  addReward(Thing::Skill, kSkill, kSkillUid, 1);
  addReward(Thing::Hero, kPartner, kPartnerUid, 1);
  EXPECT_THAT(ownedDrops(), ElementsAre("wine", "sword", "skill", "partner"));

  constexpr uint16_t kNoId = 0;
  constexpr uint64_t kNoUid = 0;
  addReward(Thing::Ingots, kNoId, kNoUid, 70);
  EXPECT_TRUE(wasTipShown("元宝 +70"));
  EXPECT_EQ(player().ingots, 0u) << "the server sends the new balance in another message";

  constexpr uint16_t kUnknownItem = 9999;
  constexpr uint64_t kUnknownPile = 60;
  addReward(Thing::Item, kUnknownItem, kUnknownPile, 1);
  EXPECT_FALSE(player().GetItem(kUnknownPile)) << "the tables lack this item";
}

// The player has a pile of five wines. Then a message gives him three more wines, with the unique id of another pile.
TEST_F(PlayerMessages, OnlyBoughtItemsJoinTheExistingPile) {
  constexpr uint64_t kNewPile = 60;
  constexpr uint32_t kOwned = 5, kReceived = 3;
  // Appends the three wines to the first fields of a message, in the usual format of a reward.
  const auto withWines = [](Body fields) {
    return fields.u8(Thing::Item).u16(kWine).u32(kReceived).u64(kNewPile).u64(0);
  };
  constexpr uint8_t kOneReward = 1, kVipLevel = 1, kPrizeWon = 0, kSector = 1, kNoPieces = 0, kTier = 0;
  constexpr uint8_t kItemFromZero = 0;  // Thing::Item where kinds count from 0
  constexpr uint16_t kSmeltingPoints = 5, kGoods = 1, kHero = 1;
  constexpr uint32_t kEscort = 1, kPointsLeft = 0;
  struct Case {
    const char* source;  // of the wines
    uint8_t mainId, subId;
    Body body;
    bool joinsOldPile = false;
  };
  const Case cases[] = {
      {"mail", 16, 3, withWines(Body().u8(kOneReward))},
      {"sign-in", 2, 64, withWines({})},
      {"VIP gift", 2, 44, withWines(Body().u8(kVipLevel).u8(kOneReward))},
      {"gift for the first recharge", 12, 9,
       Body().u8(Thing::Item).u16(kWine).u64(kNewPile).u16(kReceived).u64(0).zeros(189)},
      {"turntable", 12, 25, withWines(Body().u8(kPrizeWon).u8(kSector))},
      {"treasure hunt", 23, 2, withWines({})},
      {"vitality chest", 14, 2, Body().u8(kOneReward).u8(kItemFromZero).u16(kWine).u32(kReceived).u64(kNewPile).u64(0)},
      {"furnace", 4, 7, withWines(Body().u8(kNoPieces).u16(kSmeltingPoints).u8(kOneReward))},
      {"escort", 25, 7, withWines(Body().u32(kEscort).u8(kOneReward)).u16(kHero).u8(0)},
      {"treasure house", 12, 3, Body().u8(Thing::Item).u16(kWine).u16(kReceived).u64(kNewPile), true},
      {"gift for recharges", 12, 5,
       Body().u8(kTier).u8(kOneReward).u8(kItemFromZero).u16(kWine).u64(kNewPile).u64(kReceived), true},
      {"mall", 12, 13, withWines(Body().u16(kGoods).u16(0)).zeros(20), true},
      {"guild's shop", 21, 14, withWines(Body().u16(kGoods).u16(0)).zeros(20), true},
      {"season's shop", 2, 86, withWines(Body().u16(kGoods).u32(kPointsLeft)), true},
  };
  for (const Case& message : cases) {
    SCOPED_TRACE(message.source);
    player().ReloadAllData();
    player().AddToPile(kWinePile, kWine, kOwned);
    receive(message.mainId, message.subId, message.body);
    const uint32_t inOldPile = player().GetItem(kWinePile)->GetPileNum();
    const Data::CItem* newPile = player().GetItem(kNewPile);
    const uint32_t inNewPile = newPile ? newPile->GetPileNum() : 0;
    if (message.joinsOldPile) {
      EXPECT_EQ(inOldPile, kOwned + kReceived);
      EXPECT_EQ(inNewPile, 0u);
    } else {
      EXPECT_EQ(inOldPile, kOwned);
      EXPECT_EQ(inNewPile, kReceived);
    }
  }
}

}  // namespace
}  // namespace Halvorn
