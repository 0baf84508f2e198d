#include <array>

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
  static constexpr uint16_t kWine = 500, kSkill = 100, kPartner = 10;                          // ids in their tables
  static constexpr uint64_t kWinePile = 50, kSwordUid = 51, kSkillUid = 52, kPartnerUid = 53;  // unique ids
  static constexpr std::array kSwordStats = {11, 12, 13, 14};
  static constexpr uint8_t kGemSlotsOfSword = 1;

  // --- Messages with numbers. Their first byte says which group of the player's values follows. ---

  enum ValueGroup : uint8_t { Currencies = 0, Points = 4, Level = 5 };
  struct NewCurrencies {
    uint32_t silver = 0, ingots = 0, exchangeableGlint = 0;
  };
  static void receiveCurrencies(const NewCurrencies& currencies) {
    constexpr uint32_t kRecharged = 5, kGlint = 6;
    constexpr size_t kRest = 130;  // bytes that the client ignores
    Body body;
    body.u8(Currencies).zeros(4).u32(currencies.silver).u32(currencies.ingots).u32(kRecharged).u32(kGlint);
    receive(2, PlayerValues, body.u32(currencies.exchangeableGlint).zeros(kRest));
  }
  static void receiveLevelAndExperience(uint16_t level, uint32_t experience) {
    constexpr uint8_t kVipLevel = 2;
    receive(2, PlayerValues, Body().u8(Level).zeros(4).u16(level).u32(experience).u8(kVipLevel));
  }
  struct NewPoints {
    uint16_t energy;
    uint32_t forgeAndRealmPoints, bossAttempts, skillPoints;
  };
  static void receivePoints(const NewPoints& points) {
    constexpr uint32_t kHonour = 91, kSmeltingPoints = 92, kQuickBattles = 93, kGuildContribution = 94;
    Body body;
    body.u8(Points).zeros(4).u16(points.energy).zeros(2).u32(points.forgeAndRealmPoints).u32(kHonour);
    body.u32(kSmeltingPoints).u32(points.bossAttempts).u32(kQuickBattles).u32(kGuildContribution);
    receive(2, PlayerValues, body.u32(points.skillPoints));
  }

  // --- Drops ---

  // The objects in a drop message: a number of wines, and the unique ids of the others. 0 means that the message has no
  // such object.
  struct Loot {
    uint32_t wines = 0;
    uint64_t sword = 0, skill = 0, partner = 0;
  };
  // The message has a list for each kind of object. Each list begins with its length.
  static Body dropMessage(const Loot& loot) {
    constexpr uint32_t kOne = 1;
    constexpr uint64_t kNoInnateSkill = 0;
    constexpr size_t kTwoEmptyLists = 4;  // bytes
    Body body;
    const auto addObject = [&body](EType kind, uint16_t id, uint64_t uid, uint32_t count) {
      body.u16(id).u32(count).u8(static_cast<uint8_t>(kind)).u64(uid);
    };
    body.u16(loot.wines > 0);
    if (loot.wines > 0) addObject(EType::Item, kWine, kWinePile, loot.wines);
    body.u16(loot.sword != 0);
    if (loot.sword != 0) {
      addObject(EType::Equip, kPieceId, loot.sword, kOne);
      for (const int stat : kSwordStats) {
        body.i32(stat);
      }
      body.u32(kGemSlotsOfSword);
    }
    body.u16(loot.skill != 0);
    if (loot.skill != 0) addObject(EType::Skill, kSkill, loot.skill, kOne);
    body.u16(loot.partner != 0);
    if (loot.partner != 0) {
      addObject(EType::Hero, kPartner, loot.partner, kOne);
      body.u64(kNoInnateSkill);
    }
    return body.zeros(kTwoEmptyLists);
  }
  // Returns a drop message that ends in the middle of the sword's record.
  static Body messageWithWinesAndHalfASword() {
    constexpr size_t kBytes = 40;
    const Body complete = dropMessage({.wines = 2, .sword = kSwordUid});
    return Body().raw(std::string_view(complete.bytes()).substr(0, kBytes));
  }
  static void receiveDrops(const Loot& loot) { receive(2, Drops, dropMessage(loot)); }

  // Returns which of the objects with the unique ids above the player has now.
  static std::vector<std::string> ownedObjects() {
    std::vector<std::string> owned;
    if (player().GetItem(kWinePile)) owned.push_back("wine");
    if (player().GetEquip(kSwordUid)) owned.push_back("sword");
    if (player().GetSkill(kSkillUid)) owned.push_back("skill");
    if (player().GetHero(kPartnerUid)) owned.push_back("partner");
    return owned;
  }

  // --- Used and sold objects ---

  // Simulates the server's message about a pile that has become smaller, or about another object that is used up.
  static void receiveCountLeft(EType kind, uint64_t uid, uint16_t countLeft) {
    receive(2, ObjectUpdates, Body().u8(static_cast<uint8_t>(kind)).u64(uid).u16(countLeft).zeros(1));
  }
  static void receiveSoldEquipment(std::initializer_list<uint64_t> uids) {
    Body sale;
    for (const uint64_t uid : uids) {
      sale.u8(static_cast<uint8_t>(EType::Equip)).u64(uid).zeros(3);
    }
    receive(2, ObjectUpdates, sale);
  }
  static void sell(uint64_t pieceUid) {
    const GameNet::Sale sales[] = {{.kind = EType::Equip, .uid = pieceUid, .count = 1}};
    GameNet::requestSale(sales);
    receiveSoldEquipment({pieceUid});
  }
  // Sets the bonus for sales and the player's day. The bonus only applies if this day is in his first week.
  static void startSaleBonusOnDay(int32_t day) {
    Data::g_events.ServerBufId = SaleBonus;
    Data::g_events.NewCharDays = day;
    Data::g_events.OpenVipDays = day;
  }

  // The server's reply after the player has used items of a pile, such as chests with some wines.
  struct Use {
    uint64_t pile;
    uint16_t itemsLeft;
    int32_t foundWines = 0;
  };
  static void receiveUse(const Use& use) {
    const bool hasContents = use.foundWines > 0;
    Body reply;
    reply.u64(use.pile).u16(use.itemsLeft).zeros(2).u8(hasContents);
    if (hasContents) reply.u16(kWine).i32(use.foundWines).zeros(2);
    receive(2, UsedItem, reply);
  }

  // Simulates the announcement of a battle. The client then keeps all drops until it has played this battle back.
  static void announceBattle() { Data::g_battle.bBattleBeginFlag = true; }
  static void endBattle() { endBattleAndReadLog(); }
  // Adds the drops of the battle to the bag. Returns the lines about them in the battle log.
  static std::vector<std::string> endBattleAndReadLog() {
    std::vector<std::string> lines;
    for (const LogLine& line : addLootToBag(takePendingDrops())) {
      lines.push_back(line.front().text);
    }
    return lines;
  }

  static void addReward(uint8_t kind, uint16_t id, uint64_t uid, uint32_t count) {
    GameNet::Reward reward{};
    reward.kind = kind;
    reward.id = id;
    reward.uid = uid;
    reward.count = count;
    GameNet::addRewardWithTip(reward);
  }

  static Data::CPlayer& player() { return Data::g_player; }
};

TEST_F(PlayerMessages, HubShowsNewSilverAndIngots) {
  openHub(1);
  receiveCurrencies({.silver = 1200, .ingots = 34});
  EXPECT_EQ(text("m_SilverValue"), "1200");
  EXPECT_EQ(text("m_YuanBaoValue"), "34");
}

TEST_F(PlayerMessages, ExchangeableGlintIsStored) {
  receiveCurrencies({.exchangeableGlint = 7});
  EXPECT_EQ(player().exchangeableGlint, 7u);
}

// The first byte of the message says which group of the player's values follows.
TEST_F(PlayerMessages, UnknownGroupOfValuesIsIgnored) {
  constexpr uint8_t kUnknownGroup = 9;
  player().silver = 1200;
  receive(2, PlayerValues, Body().u8(kUnknownGroup).u32(1));
  EXPECT_EQ(player().silver, 1200u);
}

TEST_F(PlayerMessages, NewPointsReplaceTheFormerOnes) {
  receivePoints({.energy = 1, .forgeAndRealmPoints = 2, .bossAttempts = 3, .skillPoints = 4});
  receivePoints({.energy = 11, .forgeAndRealmPoints = 12, .bossAttempts = 13, .skillPoints = 14});
  EXPECT_EQ(player().energy, 11);
  EXPECT_EQ(player().forgePoints, 12u) << "the server sends one number for both kinds of points";
  EXPECT_EQ(player().realmPoints, 12u);
  EXPECT_EQ(player().bossAttempts, 13);
  EXPECT_EQ(player().skillPoints, 14u);
}

TEST_F(PlayerMessages, OnlyAHigherLevelIsCelebrated) {
  openHub(1);
  receiveLevelAndExperience(1, 0);
  run(0.3f);  // the celebration begins a moment after the message
  EXPECT_FALSE(findOpenScreen<CLevelUpLayer>()) << "the player has this level already";

  receiveLevelAndExperience(10, 0);
  run(0.3f);
  EXPECT_TRUE(findOpenScreen<CLevelUpLayer>());
  EXPECT_EQ(text("m_LevelValueNew"), "10");
}

TEST_F(PlayerMessages, HubShowsNewExperience) {
  openHub(1);
  receiveLevelAndExperience(1, 20);
  EXPECT_THAT(text("m_ExpText"), testing::StartsWith("20/"));
}

TEST_F(PlayerMessages, NumberOfSilverTrainingsHasALimit) {
  constexpr uint16_t kMostTrainings = 500;
  receive(2, SilverTrainings, Body().u16(kMostTrainings + 100));
  EXPECT_EQ(player().silverTrainingsToday, kMostTrainings);
}

TEST_F(PlayerMessages, MoreThanTenRealmStarsAreIgnored) {
  constexpr uint8_t kSlot = 3, kMostStars = 10;
  constexpr uint32_t kPoints = 40;  // left
  const auto receiveStars = [](uint8_t stars) { receive(2, RealmStar, Body().u8(kSlot).u8(stars).u32(kPoints)); };
  receiveStars(kMostStars);
  receiveStars(kMostStars + 1);
  EXPECT_EQ(player().starLevels[kSlot], kMostStars) << "the second message changes nothing";
}

TEST_F(PlayerMessages, DropsJoinTheBagAndTheListForPopups) {
  receiveDrops({.wines = 2, .sword = kSwordUid, .skill = kSkillUid, .partner = kPartnerUid});
  ASSERT_THAT(ownedObjects(), ElementsAre("wine", "sword", "skill", "partner"));
  EXPECT_THAT(player().GetEquip(kSwordUid)->stats, testing::ElementsAreArray(kSwordStats));
  EXPECT_EQ(player().GetEquip(kSwordUid)->openGemSlots, kGemSlotsOfSword);
  EXPECT_EQ(player().lastDrops.size(), 4u) << "popups must list all four kinds of drops";
}

TEST_F(PlayerMessages, OnlyTheNewestDropsAreListedForPopups) {
  receiveDrops({.wines = 2, .sword = kSwordUid});
  receiveDrops({.wines = 3});
  EXPECT_EQ(player().CountOf(kWine), 2u + 3u);
  EXPECT_EQ(Data::g_drops.DropItem.at(0).count, 3u);
  EXPECT_TRUE(Data::g_drops.DropEquip.empty()) << "the sword isn't new any more";
}

TEST_F(PlayerMessages, OnlyCompleteDropsJoinTheBag) {
  receive(2, Drops, messageWithWinesAndHalfASword());
  EXPECT_THAT(ownedObjects(), ElementsAre("wine"));
  EXPECT_EQ(player().lastDrops.size(), 1u) << "the list of the last drops must lack the sword, too";
}

TEST_F(PlayerMessages, ItemsAndEquipmentOfABattleJoinTheBagOnlyAfterIt) {
  announceBattle();
  receiveDrops({.wines = 2, .sword = kSwordUid, .skill = kSkillUid, .partner = kPartnerUid});
  EXPECT_THAT(ownedObjects(), ElementsAre("skill", "partner")) << "only skills and partners needn't wait";

  endBattle();
  EXPECT_THAT(ownedObjects(), ElementsAre("wine", "sword", "skill", "partner"));
  EXPECT_EQ(player().GetEquip(kSwordUid)->openGemSlots, kGemSlotsOfSword) << "the sword must keep its gem slots";
}

TEST_F(PlayerMessages, BattleLogHasALineForEachDrop) {
  announceBattle();
  receiveDrops({.wines = 2, .sword = kSwordUid, .skill = kSkillUid, .partner = kPartnerUid});
  const std::vector<std::string> linesAboutDrops = endBattleAndReadLog();
  ASSERT_EQ(linesAboutDrops.size(), 4u);
  EXPECT_THAT(linesAboutDrops.back(), testing::HasSubstr("阿九")) << "the last line must name the partner";
}

// The server's number of wines includes those from the running battle. But the client adds them only after the battle.
TEST_F(PlayerMessages, PileSizesDoNotIncludeTheDropsOfARunningBattle) {
  constexpr uint16_t kInBag = 5, kFromBattle = 3, kDrunk = 1;
  receiveDrops({.wines = kInBag});
  announceBattle();
  receiveDrops({.wines = kFromBattle});
  receiveUse({.pile = kWinePile, .itemsLeft = kInBag + kFromBattle - kDrunk});
  EXPECT_EQ(player().CountOf(kWine), uint32_t{kInBag - kDrunk});
  endBattle();
  EXPECT_EQ(player().CountOf(kWine), uint32_t{kInBag + kFromBattle - kDrunk});
}

TEST_F(PlayerMessages, OnlyABetterPieceMarksTheHeroesTab) {
  constexpr const char* kHeroesTab = "m_pBtnZhuangbei";
  constexpr uint64_t kEqualSword = 60;
  addLeadHero();
  openHub(1);
  receiveDrops({.sword = kSwordUid});
  EXPECT_TRUE(isMarked(kHeroesTab)) << "the lead hero has no sword";
  tap(kHeroesTab);
  EXPECT_FALSE(isMarked(kHeroesTab)) << "the player has seen the new sword";

  player().FindLeadHero()->PutOn(*player().GetEquip(kSwordUid));
  receiveDrops({.sword = kEqualSword});
  EXPECT_FALSE(isMarked(kHeroesTab)) << "the lead hero wears an equal sword";
}

constexpr uint32_t kSoldForSilver = 190, kSoldWithBonus = 1108;  // text ids

TEST_F(PlayerMessages, SoldPieceIsGoneEvenIfAHeroWearsIt) {
  constexpr uint8_t kWeapon = 1;  // kind of equipment
  receiveDrops({.sword = kSwordUid});
  addLeadHero();
  player().FindLeadHero()->PutOn(*player().GetEquip(kSwordUid));
  receiveSoldEquipment({kSwordUid});
  EXPECT_TRUE(player().GetObjects(EType::Equip).empty());
  EXPECT_FALSE(player().FindLeadHero()->GetEquip(kWeapon));
}

TEST_F(PlayerMessages, TipShowsTheSilverForAllSoldPiecesTogether) {
  constexpr uint64_t kPieceOfNobody = 999;  // the client must ignore it
  addEquipment(2);                          // two pieces of the same kind
  const int price = player().GetEquip(kFirstPieceUid)->GetSellPrice();
  ASSERT_GT(price, 0);
  receiveSoldEquipment({kFirstPieceUid, kFirstPieceUid + 1, kPieceOfNobody});
  EXPECT_TRUE(wasTipShown(gameText(kSoldForSilver, 2 * price)));
}

// On some days of a player's first week, or of his first week as a VIP, the tip about a sale splits the price: it shows
// half of the silver, and then a bonus that doubles it. On other days, the tip shows the whole price.
TEST_F(PlayerMessages, TipAboutASaleMentionsTheBonusOnlyOnDaysThatHaveIt) {
  constexpr int kDayWithBonus = 2, kMultiplier = 2, kDayAfterFirstWeek = 8;
  addEquipment(2);  // two pieces of the same kind
  const int price = player().GetEquip(kFirstPieceUid)->GetSellPrice();
  startSaleBonusOnDay(kDayAfterFirstWeek);
  sell(kFirstPieceUid);
  EXPECT_TRUE(wasTipShown(gameText(kSoldForSilver, price)));

  startSaleBonusOnDay(kDayWithBonus);
  sell(kFirstPieceUid + 1);
  EXPECT_TRUE(wasTipShown(gameText(kSoldWithBonus, price / kMultiplier, kMultiplier)));
}

TEST_F(PlayerMessages, UsedUpObjectsDisappear) {
  receiveDrops({.wines = 2, .partner = kPartnerUid});
  receiveCountLeft(EType::Item, kWinePile, 1);
  EXPECT_EQ(player().GetItem(kWinePile)->GetPileNum(), 1u);
  receiveCountLeft(EType::Item, kWinePile, 0);
  receiveCountLeft(EType::Hero, kPartnerUid, 0);  // for example, a breakthrough uses up a partner
  EXPECT_THAT(ownedObjects(), testing::IsEmpty());
}

// Each chest needs a key. The server can open a chest with a key that the client doesn't have yet.
TEST_F(PlayerMessages, OpenedChestsUseUpKeysButNotMoreThanThePlayerHas) {
  constexpr uint16_t kChest = 601, kKey = 602;
  constexpr uint64_t kChestPile = 70, kKeyPile = 71;
  const auto receiveChestsLeft = [](uint16_t left) { receiveUse({.pile = kChestPile, .itemsLeft = left}); };
  player().AddToPile(kChestPile, kChest, 3);
  player().AddToPile(kKeyPile, kKey, 2);
  receiveChestsLeft(2);
  EXPECT_EQ(player().CountOf(kChest), 2u);
  EXPECT_EQ(player().CountOf(kKey), 1u) << "the player has opened one of three chests";

  receiveChestsLeft(0);
  EXPECT_EQ(player().CountOf(kChest), 0u);
  EXPECT_EQ(player().CountOf(kKey), 0u) << "the player has opened two further chests, but had only one key left";
}

TEST_F(PlayerMessages, UseOfAMissingPileIsIgnored) {
  constexpr uint64_t kMissingPile = 999;
  receiveUse({.pile = kMissingPile, .itemsLeft = 0, .foundWines = 4});
  EXPECT_TRUE(player().GetObjects(EType::Item).empty());
}

TEST_F(PlayerMessages, BagGrowsOnlyIfTheServerAccepts) {
  constexpr uint8_t kRefused = 0, kAccepted = 1, kExpansions = 4;
  receive(2, BagExpansion, Body().u8(kRefused).u8(kExpansions));
  EXPECT_EQ(player().bagExpansions, 0) << "the server has refused";
  receive(2, BagExpansion, Body().u8(kAccepted).u8(kExpansions));
  EXPECT_EQ(player().bagExpansions, kExpansions);
}

TEST_F(PlayerMessages, ItemsOfARewardJoinTheirPileAndATipNamesThem) {
  addReward(Thing::Item, kWine, kWinePile, 2);
  addReward(Thing::Item, kWine, kWinePile, 3);
  EXPECT_EQ(player().GetItem(kWinePile)->GetPileNum(), 2u + 3u);
  EXPECT_TRUE(wasTipShown("桂花酿*3")) << "the tip names the wine";
}

TEST_F(PlayerMessages, PlayerGetsEquipmentSkillsAndPartnersFromRewards) {
  addReward(Thing::Equip, kPieceId, kSwordUid, 1);
  addReward(Thing::Skill, kSkill, kSkillUid, 1);
  addReward(Thing::Hero, kPartner, kPartnerUid, 1);
  EXPECT_THAT(ownedObjects(), ElementsAre("sword", "skill", "partner"));
}

TEST_F(PlayerMessages, IngotsOfARewardOnlyCauseATip) {
  constexpr uint16_t kNoId = 0;
  constexpr uint64_t kNoUid = 0;
  addReward(Thing::Ingots, kNoId, kNoUid, 70);
  EXPECT_TRUE(wasTipShown("元宝 +70")) << "the tip names the ingots";
  EXPECT_EQ(player().ingots, 0u) << "the server sends the new balance in another message";
}

TEST_F(PlayerMessages, RewardThatTheTablesLackIsIgnored) {
  constexpr uint16_t kUnknownItem = 9999;
  constexpr uint64_t kUnknownPile = 60;
  addReward(Thing::Item, kUnknownItem, kUnknownPile, 1);
  EXPECT_FALSE(player().GetItem(kUnknownPile));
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
