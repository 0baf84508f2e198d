#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "host/MouseAndKeys.h"
#include "tests/game/events/EventsTest.h"

namespace Halvorn {
namespace {

using Board = EventsTest;

// A gift of one piece is claimed once, by those who have recharged enough, as long as the event runs.
TEST_F(Board, GivesForRecharging) {
  goHome(40);
  tell({{.id = 101, .progress = 60}});
  openBoardEvent(101);
  openBoardEvent(102);
  saveGalleryPicture("event_daily_recharge.png");
  EXPECT_FALSE(asks("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(1138));
  tell({{.id = 101, .progress = 100}});
  EXPECT_TRUE(asks("m_pBtnBuy"));
  receive(12, 20, peer::Body().u8(1).raw(reward(1, 1500, 2, 77).bytes()));
  EXPECT_EQ(Data::g_player.GetItem(77)->GetPileNum(), 2u);
  tell({{.id = 101, .progress = 100, .claimed = 1}});
  EXPECT_FALSE(asks("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(413));

  tell({{.id = 102, .progress = 500}});  // another event stands in its place, and this one is over
  EXPECT_FALSE(asks("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(1134));
}

TEST_F(Board, SaysThatNothingIsOnOnceItKnows) {
  goHome(40);
  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
  EXPECT_FALSE(find("empty"));
  tell({});
  EXPECT_TRUE(find("empty"));
}

TEST_F(Board, GivesInSteps) {
  goHome(40);
  for (const uint16_t id : {102, 104, 106}) {
    tell({{.id = id, .progress = id == 104 ? 300u : 30u, .claimed = 1}});  // ingots or money
    openBoardEvent(id);
    run(0.1f);
    saveGalleryPicture("event_steps_" + std::to_string(id) + ".png");
    EXPECT_TRUE(find("row0/claimed"));
    EXPECT_EQ(find("row1/m_pBtnGet") != nullptr, id != 104) << "for 500 ingots";
    EXPECT_EQ(find("m_pBtnCharge") != nullptr, id == 106) << "elsewhere the next step stands in its place";
    tap("btnClose");
  }
}

TEST_F(Board, SellsPacksThatAreLimited) {
  goHome(40);
  tell({{.id = 2, .progress = 2, .claimed = 5}});
  openBoardEvent(2);
  saveGalleryPicture("event_pack.png");
  Data::g_player.ingots = 67;
  EXPECT_FALSE(asks("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(434));
  Data::g_player.ingots = 68;
  EXPECT_TRUE(asks("m_pBtnBuy"));
  tell({{.id = 2, .progress = 1, .claimed = 0}});
  EXPECT_FALSE(asks("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(1136));
  tap("btnClose");

  tell({{.id = 1000}});
  openBoardEvent(1000);
  saveGalleryPicture("event_recharge_offer.png");
}

TEST_F(Board, PaysCardsAndTheFund) {
  goHome(40);
  Data::g_player.vipCards[0] = 30;
  tell({{.id = 107, .claimed = 1}, {.id = 108}});
  openBoardEvent(107);
  saveGalleryPicture("event_month_card.png");
  EXPECT_TRUE(asks("m_pBtnGet"));
  tap("btnClose");

  openBoardEvent(108);
  Data::g_player.vipLevel = 4;
  saveGalleryPicture("event_fund.png");
  EXPECT_FALSE(find("row0/m_pBtnGet"));
  EXPECT_TRUE(asks("m_pBtnCharge"));
  tell({{.id = 108, .progress = 1, .claimed = 1}});
  run(0.1f);
  saveGalleryPicture("event_fund_bought.png");
  EXPECT_TRUE(asks("row1/m_pBtnGet"));
  Data::g_player.level = 20;
  EXPECT_TRUE(asks("row1/m_pBtnGet")) << "from this level on";
  Data::g_player.level = 19;
  EXPECT_FALSE(asks("row1/m_pBtnGet"));
  EXPECT_TRUE(wasTipShown(311));
}

TEST_F(Board, TurnsTheNeedleToThePrizeOfTheServer) {
  goHome(40);
  tell({{.id = 1}});
  openBoardEvent(1);
  saveGalleryPicture("event_turntable.png");
  for (const uint8_t sector : {0, 3, 5}) {
    tap("m_pBtnChoujiang");
    run(0.5f);
    receive(12, 25, peer::Body().u8(0).u8(sector).raw(reward(1, 501, 3, 90).bytes()));
    tap("btnClose");
    EXPECT_TRUE(find("m_pBtnChoujiang")) << "it stays until the needle rests";
    run(13);
    const float turned = find("m_pNodeNeedle")->rotation();
    const float off = std::remainder(turned - 60.0f * sector, 360.0f);
    EXPECT_LT(std::abs(off), 30) << "sector " << +sector;
  }
  saveGalleryPicture("event_turntable_prize.png");

  // A refusal, and an answer that never comes.
  tap("m_pBtnChoujiang");
  receive(2, 1, peer::Body().i32(205));
  tap("btnClose");
  EXPECT_FALSE(find("m_pBtnChoujiang"));
  openBoardEvent(1);
  tap("m_pBtnChoujiang");
  run(12.5f);
  tap("btnClose");
  EXPECT_FALSE(find("m_pBtnChoujiang"));
  receive(12, 25, peer::Body().u8(0).u8(3).raw(reward(1, 501, 3, 90).bytes()));
  EXPECT_TRUE(wasTipShown(gameText(1328, lookOf({Thing::Item, 501}).name, 3))) << "it has come after all";
}

TEST_F(Board, Barters) {
  goHome(40);
  give(500, 5);
  tell({{.id = 115, .progress = 9, .claimed = 10}});
  openBoardEvent(115);
  run(0.1f);
  saveGalleryPicture("event_merchant.png");
  tap("row3/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(74));
  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(asks("mBtnBuy"));
  receive(12, 33, peer::Body().u8(115).u16(10).u8(1).u64(5500).u8(1).u32(0).raw(reward(1, 501, 5, 91).bytes()));
  EXPECT_FALSE(Data::g_player.GetItemById(500));
  EXPECT_EQ(Data::g_player.GetItemById(501)->GetPileNum(), 5u);
  skipPendingReplies();
  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(1819)) << "not before next week";
  tell({{.id = 115, .progress = 9, .claimed = 10, .seconds = 0}});
  run(1.1f);
  EXPECT_EQ(text("m_pRetainTime"), GameString(1134));
}

TEST_F(Board, HuntsForTreasure) {
  constexpr engine::Point kBeside{20, 240};
  goHome(40);
  tell({{.id = 109}});
  openBoardEvent(109);
  receive(23, 1, peer::Body().u8(109).u16(2).u16(0).u32(120).u16(1).u16(7));
  peer::Body best;
  best.u16(2);
  for (const char* name : {"林澈", "武岑"}) {
    best.zeros(6).text(name, 24).u32(800).u8(3);
  }
  receive(23, 5, best);
  run(0.1f);
  saveGalleryPicture("event_hunt.png");
  EXPECT_TRUE(find("m_pRedPoint")) << "the second step waits";
  EXPECT_TRUE(asks("m_pBtnOne"));
  receive(23, 2, reward(1, 1500, 1, 95));
  run(1.2f);
  saveGalleryPicture("event_hunt_one.png");
  EXPECT_EQ(text("m_pTtfCostContinue"), GameString(1342));
  for (const uint16_t free : {0, 3}) {  // they have been used up, and a day begins
    receive(23, 1, peer::Body().u8(109).u16(free).u16(0).u32(130).u16(1).u16(7));
    run(0.1f);
    EXPECT_EQ(text("m_pTtfCostContinue") == GameString(1342), free > 0);
  }
  tap(kBeside);
  EXPECT_FALSE(find("m_pBtnContinue"));
  receive(23, 1, peer::Body().u8(109).u16(0).u16(0).u32(130).u16(1).u16(7));
  Data::g_player.ingots = 269;
  EXPECT_FALSE(asks("m_pBtnTen"));
  EXPECT_TRUE(wasTipShown(434));

  // More than there is room for.
  peer::Body many;
  many.u8(14);
  for (int i = 0; i < 14; ++i) {
    many.raw(reward(1, 501, 1, 96).bytes());
  }
  receive(23, 3, many);
  run(4);
  saveGalleryPicture("event_hunt_ten.png");
  EXPECT_EQ(Data::g_player.GetItem(96)->GetPileNum(), 14u);
  pressEscape();
  EXPECT_FALSE(find("m_pBtnContinue"));

  tap("m_pBtnScoreReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_score.png");
  EXPECT_TRUE(asks("row1/m_pBtnGet"));
  tap("btnClose");
  tap("m_pBtnRankReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_ranks.png");
}

}  // namespace
}  // namespace Halvorn
