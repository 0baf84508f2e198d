#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using peer::Body;

// What the server tells of the player and of what the player owns.
class PlayerMessages : public HubTest {
 protected:
  static Body& drop(Body& body, uint8_t kind, uint16_t id, uint64_t uid, uint32_t count = 1) {
    return body.u16(id).u32(count).u8(kind).u64(uid);
  }
  // Two wines, a sword, a skill and a partner.
  static Body drops() {
    Body body;
    drop(body.u16(1), 0, 500, 50, 2);
    drop(body.u16(1), 1, 101, 51).u32(11).u32(12).u32(13).u32(14).u32(1);
    drop(body.u16(1), 2, 100, 52);
    drop(body.u16(1), 3, 10, 53).u64(0);
    return body.u16(0).u16(0);
  }
  static Body update(uint8_t kind, uint64_t uid, uint16_t count) { return Body().u8(kind).u64(uid).u16(count).u8(0); }
};

TEST_F(PlayerMessages, NumbersAreRefreshedByType) {
  Data::CPlayer& player = Data::g_player;
  player.glint = 3;
  goHome(1);
  receive(2, 15, Body().u8(0).u32(9).u32(1200).u32(34).u32(5).u32(6).u32(7).zeros(130));
  EXPECT_EQ(text("m_SilverValue") + " " + text("m_YuanBaoValue"), "1200 34");
  EXPECT_EQ(player.exchangeableGlint, 7u);

  receive(2, 15, Body().u8(4).u32(0).u16(5).u16(0).u32(6).u32(7).u32(8).u32(9).u32(10).u32(11).u32(12));
  EXPECT_EQ(player.energy, 5);
  EXPECT_EQ(player.forgePoints + player.realmPoints, 12u);
  EXPECT_EQ(player.bossAttempts, 9);
  EXPECT_EQ(player.skillPoints, 12u);

  const auto level = [](uint16_t reached) { return Body().u8(5).u32(0).u16(reached).u32(20).u8(2); };
  receive(2, 15, level(1));
  EXPECT_FALSE(findOpenScreen<CLevelUpLayer>()) << "no level was gained";
  receive(2, 15, level(10));
  run(0.3f);
  EXPECT_TRUE(findOpenScreen<CLevelUpLayer>());
  EXPECT_EQ(text("m_LevelValueNew"), "10");
  EXPECT_EQ(text("m_ExpText").substr(0, 3), "20/");

  receive(2, 15, Body().u8(9).u32(1));
  EXPECT_EQ(player.silver, 1200u);
  receive(2, 54, Body().u16(600));
  EXPECT_EQ(player.silverTrainingsToday, 500);
}

TEST_F(PlayerMessages, ARealmHasTenStars) {
  for (const uint8_t stars : {10, 11}) {
    receive(2, 17, Body().u8(3).u8(stars).u32(40));
  }
  EXPECT_EQ(Data::g_player.starLevels[3], 10);
}

TEST_F(PlayerMessages, DropsAreAddedAndThoseOfABattleWaitForItsEnd) {
  Data::CPlayer& player = Data::g_player;
  receive(2, 16, drops());
  ASSERT_TRUE(player.GetItem(50) && player.GetEquip(51) && player.GetSkill(52) && player.GetHero(53));
  EXPECT_EQ(player.GetEquip(51)->stats[3], 14);
  EXPECT_EQ(player.GetEquip(51)->openGemSlots, 1);
  EXPECT_EQ(player.lastDrops.size(), 4u);

  // More of the same pile
  Body more;
  drop(more.u16(1), 0, 500, 50, 3);
  receive(2, 16, more);
  EXPECT_EQ(player.GetItem(50)->GetPileNum(), 5u);
  EXPECT_EQ(Data::g_drops.DropItem.at(0).count, 3u);
  EXPECT_TRUE(Data::g_drops.DropEquip.empty());

  // Cut off in the middle of the equipment
  player.ReloadAllData();
  receive(2, 16, Body().raw(std::string_view(drops().bytes()).substr(0, 40)));
  EXPECT_TRUE(player.GetItem(50));
  EXPECT_EQ(player.lastDrops.size(), 1u);

  player.ReloadAllData();
  Data::g_battle.bBattleBeginFlag = true;
  receive(2, 16, drops());
  EXPECT_FALSE(player.GetItem(50) || player.GetEquip(51));
  EXPECT_EQ(player.pendingEquipStats.at(0)[4], 1u);
  const std::vector<LogLine> told = addLootToBag(takePendingDrops());
  ASSERT_EQ(told.size(), 4u);
  EXPECT_THAT(told.back().front().text, testing::HasSubstr("阿九"));
  EXPECT_TRUE(player.GetItem(50) && player.GetEquip(51) && player.GetHero(53));
}

TEST_F(PlayerMessages, ServersCountWhatABattleHasYetToBring) {
  const auto wines = [] { return Data::g_player.CountOf(500); };
  receive(2, 16, drops());
  Data::g_battle.bBattleBeginFlag = true;
  Body more;
  drop(more.u16(1), 0, 500, 50, 3);
  receive(2, 16, more);
  receive(2, 18, Body().u64(50).u16(4).u16(0).u8(0));
  EXPECT_EQ(wines(), 1u) << "of two one has been drunk";
  addLootToBag(takePendingDrops());
  EXPECT_EQ(wines(), 4u);
}

TEST_F(PlayerMessages, ABetterPieceLightsTheHeroesTab) {
  addLead(100);
  goHome(1);
  receive(2, 16, drops());
  EXPECT_TRUE(isMarked("m_pBtnZhuangbei"));
  tap("m_pBtnZhuangbei");
  EXPECT_FALSE(isMarked("m_pBtnZhuangbei"));

  Data::CPlayer& player = Data::g_player;
  player.GetHeroFromDisplayList(0)->PutOn(*player.GetEquip(51));
  Body same;
  drop(same.u16(0).u16(1), 1, 101, 60).u32(11).u32(12).u32(13).u32(14).u32(1);
  receive(2, 16, same);
  EXPECT_FALSE(isMarked("m_pBtnZhuangbei")) << "it is as good as the one that is worn";
}

TEST_F(PlayerMessages, SoldEquipmentIsGoneAndOneTipTellsThePrice) {
  Data::CPlayer& player = Data::g_player;
  receive(2, 16, drops());
  addEquipment(1);
  addLead(1);
  player.GetHeroFromDisplayList(0)->PutOn(*player.GetEquip(51));
  const int price = player.GetEquip(51)->GetSellPrice() + player.GetEquip(kFirstUid)->GetSellPrice();
  ASSERT_GT(price, 0);
  const Body sale = update(1, 51, 0).raw(update(1, kFirstUid, 0).bytes()).raw(update(1, 999, 0).bytes());

  receive(2, 13, sale);
  EXPECT_TRUE(player.GetObjects(Data::EType::Equip).empty());
  EXPECT_FALSE(player.GetHeroFromDisplayList(0)->GetEquip(1));
  EXPECT_TRUE(wasTipShown(gameText(190, price)));

  receive(2, 13, update(0, 50, 1));
  EXPECT_EQ(player.GetItem(50)->GetPileNum(), 1u);
  receive(2, 13, update(0, 50, 0));
  EXPECT_FALSE(player.GetItem(50));
  receive(2, 13, update(3, 53, 0));
  EXPECT_FALSE(player.GetHero(53));

  // With a bonus on sales, whose row may be missing.
  Data::g_events.ServerBufId = 5;
  Data::g_events.NewCharDays = 2;
  run(6);
  addEquipment(2);
  GameNet::requestSale({{{.kind = Data::EType::Equip, .uid = kFirstUid, .count = 1}}});
  receive(2, 13, update(1, kFirstUid, 0));
  EXPECT_TRUE(wasTipShown(gameText(1108, price / 4, 2)));
  Data::g_events.NewCharDays = Data::g_events.OpenVipDays = 99;
  receive(2, 13, update(1, kFirstUid + 1, 0));
  EXPECT_TRUE(wasTipShown(gameText(190, price / 2)));
}

TEST_F(PlayerMessages, AnItemThatIsUsedUpIsGoneAndItsKeyToo) {
  Data::CPlayer& player = Data::g_player;
  Body box;
  drop(box.u16(2), 0, 601, 70, 3);
  drop(box, 0, 602, 71, 2);
  receive(2, 16, box);
  const auto use = [](uint16_t left) { return Body().u64(70).u16(left).u16(0).u8(1).u16(500).i32(4).u16(0); };
  receive(2, 18, use(2));
  EXPECT_EQ(player.GetItem(70)->GetPileNum(), 2u);
  EXPECT_EQ(player.GetItem(71)->GetPileNum(), 1u);
  receive(2, 18, use(0));
  EXPECT_FALSE(player.GetItem(70) || player.GetItem(71));
  receive(2, 18, use(0));

  receive(2, 34, Body().u8(0).u8(4));
  EXPECT_EQ(player.bagExpansions, 0);
  receive(2, 34, Body().u8(1).u8(4));
  EXPECT_EQ(player.bagExpansions, 4);
}

TEST_F(PlayerMessages, RewardsAreGivenAndTold) {
  Data::CPlayer& player = Data::g_player;
  const auto grant = [](uint8_t kind, uint16_t id, uint64_t uid, uint32_t count) {
    GameNet::Reward reward{};
    reward.kind = kind;
    reward.id = id;
    reward.uid = uid;
    reward.count = count;
    GameNet::addRewardWithTip(reward);
  };
  grant(1, 500, 50, 2);
  grant(1, 500, 50, 3);
  EXPECT_EQ(player.GetItem(50)->GetPileNum(), 5u);
  EXPECT_TRUE(wasTipShown("桂花酿*3"));
  grant(2, 101, 51, 1);
  grant(3, 100, 52, 1);
  grant(4, 10, 53, 1);
  EXPECT_TRUE(player.GetEquip(51) && player.GetSkill(52) && player.GetHero(53));
  grant(5, 0, 0, 70);
  EXPECT_TRUE(wasTipShown("元宝 +70"));
  EXPECT_EQ(player.ingots, 0u) << "the balance comes by itself";
  grant(1, 9999, 60, 1);
  EXPECT_FALSE(player.GetItem(60));
}

// The player has five wines, and three of another pile come: each pile for itself, but one for all that was bought.
TEST_F(PlayerMessages, TwoPilesOfOneItemStayApartUnlessBought) {
  constexpr uint16_t kWine = 500;
  const auto wines = [](Body head) { return head.u8(1).u16(kWine).u32(3).u64(60).u64(0); };
  struct Case {
    const char* name;
    uint8_t mainId, subId;
    Body body;
    bool joins = false;
  };
  const Case cases[] = {
      {"a mail", 16, 3, wines(Body().u8(1))},
      {"signing in", 2, 64, wines({})},
      {"a VIP gift", 2, 44, wines(Body().u8(1).u8(1))},
      {"the first recharge", 12, 9, Body().u8(1).u16(kWine).u64(60).u16(3).u64(0).zeros(189)},
      {"the wheel", 12, 25, wines(Body().u8(0).u8(1))},
      {"the treasure hunt", 23, 2, wines({})},
      {"a chest of vitality", 14, 2, Body().u8(1).u8(0).u16(kWine).u32(3).u64(60).u64(0)},
      {"the furnace", 4, 7, wines(Body().u8(0).u16(5).u8(1))},
      {"an escort", 25, 7, wines(Body().u32(1).u8(1)).u16(1).u8(0)},
      {"the mall", 12, 3, Body().u8(1).u16(kWine).u16(3).u64(60), true},
      {"a gift for recharging", 12, 5, Body().u8(0).u8(1).u8(0).u16(kWine).u64(60).u64(3), true},
      {"the goods of the day", 12, 13, wines(Body().u16(1).u16(0)).zeros(20), true},
      {"the guild's shop", 21, 14, wines(Body().u16(1).u16(0)).zeros(20), true},
      {"the season's shop", 2, 86, wines(Body().u16(1).u32(0)), true},
  };
  Data::CPlayer& player = Data::g_player;
  for (const Case& message : cases) {
    SCOPED_TRACE(message.name);
    player.ReloadAllData();
    player.AddToPile(50, kWine, 5);
    receive(message.mainId, message.subId, message.body);
    EXPECT_EQ(player.GetItem(50)->GetPileNum(), message.joins ? 8u : 5u);
    const Data::CItem* other = player.GetItem(60);
    EXPECT_EQ(other ? other->GetPileNum() : 0, message.joins ? 0u : 3u);
  }
}

}  // namespace
}  // namespace Halvorn
