#include "Classes/UI/Heroes/HeroPYBaseLayer.h"
#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using peer::Body;
using testing::HasSubstr;
using testing::StartsWith;

// The pages on which a hero grows, before a server that the test plays.
class Training : public HeroesTest {
 protected:
  enum Tab { Aptitude, Spirit, Evolution, Breakthrough };

  void SetUp() override {
    HeroesTest::SetUp();
    goHome(40);
    connectTo(server_);
  }
  static void open(int tab, uint64_t hero = kPartner) {
    Data::g_Loading = 0;
    Game::OpenInterface(Page::HeroList);
    openPage<CHeroPYBaseLayer>(hero, tab);
    run(0.1f);
  }
  static void openPartner() {
    openPopup<CMercenaryPeiyangLayer>(kPartner);
    run(0.4f);
  }
  // The next request. None, which is "", needs no long wait.
  std::string asked(int milliseconds = 5000) {
    run(0.1f);
    std::string request;
    do {
      request = server_.request(milliseconds);
    } while (request.starts_with("1/") || request.starts_with("2/"));  // of the login
    return request;
  }
  static void answer(uint8_t sub, const Body& body) {
    receive(5, sub, body);
    EXPECT_TRUE(runUntil([] { return Data::g_Loading != 2; }));  // handled, and the next request may leave
  }
  static std::string bytes(const Body& body) { return body.bytes(); }

  Server server_;
};

TEST_F(Training, OfTheAptitudeAsksOnlyForWhatThereIs) {
  static constexpr struct {
    int free, paid, potential, ingots;
    bool ten;
    const char *one, *many;  // the prices shown
    uint32_t refusal;        // 0: the request leaves
  } kCases[] = {
      {3, 4, 100, 1000, false, "免费", "今日次数不足", 0}, {3, 4, 100, 1000, true, "免费", "今日次数不足", 170},
      {0, 0, 100, 1000, false, "今日次数不足", "", 170},   {0, 10, 4, 1000, false, "需2元宝", "需20元宝", 175},
      {4, 10, 100, 11, true, "免费", "需12元宝", 172},     {4, 10, 100, 12, true, "免费", "需12元宝", 0},
      {0, 10, 49, 1000, true, "需2元宝", "需20元宝", 175}, {0, 10, 50, 1000, true, "需2元宝", "需20元宝", 0},
      {0, 999, 100, 0, false, "需0元宝", "需0元宝", 0},
  };
  for (const auto& each : kCases) {
    SCOPED_TRACE(&each - kCases);
    Data::g_player.freeAptitudeTrainingsLeft = static_cast<uint16_t>(each.free);
    Data::g_player.ingotAptitudeTrainingsLeft = static_cast<uint16_t>(each.paid);
    Data::g_player.ingots = static_cast<uint32_t>(each.ingots);
    partnerHero().potential = static_cast<uint16_t>(each.potential);
    open(Aptitude);
    if (each.ten) tap("mBtnYuanBao");
    EXPECT_EQ(text("mTTFPY1"), each.one);
    EXPECT_THAT(text("mTTFPY10"), HasSubstr(each.many));
    run(6);  // until no tip is left
    tap("mBtn2");
    if (each.refusal) {
      EXPECT_TRUE(wasTipShown(each.refusal));
      EXPECT_EQ(asked(100), "");
    } else {
      EXPECT_EQ(asked(), "5/4 " + bytes(Body().u64(kPartner).u8(each.ten ? 2 : 1).u32(0)));
      answer(4, Body().zeros(3));
      EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft + Data::g_player.ingotAptitudeTrainingsLeft,
                each.free + each.paid - (each.ten ? 10 : 1));
    }
  }
}

TEST_F(Training, OfTheAptitudeTakesNoIngotsFromWhoTapsOnAfterTheFreeOnes) {
  Data::g_player.freeAptitudeTrainingsLeft = 2;
  Data::g_player.ingotAptitudeTrainingsLeft = 10;
  Data::g_player.ingots = 1000;
  partnerHero().potential = 100;
  open(Aptitude);
  run(0.4f);
  const engine::Point train = find("mBtn2")->toWorldSpace({20, 20});
  for (int taps = 0; taps < 10; ++taps) {
    tapAtOnce(train);
    run(0.1f);
    if (Data::isWaiting()) receive(5, 4, Body().zeros(3));
    run(0.1f);
  }
  EXPECT_EQ(Data::g_player.freeAptitudeTrainingsLeft, 0);
  EXPECT_EQ(Data::g_player.ingotAptitudeTrainingsLeft, 10);
}

TEST_F(Training, OfTheSpiritGoesOnUntilItIsAtItsLimit) {
  give(508, 12);
  Data::CHero& hero = partnerHero();
  hero.spiritLevel = 1;  // of two that his aptitude allows
  open(Spirit);
  tap("mBtnTenTimes");
  tap("mBtnPY");
  for (int i = 1; i <= 2; ++i) {
    EXPECT_EQ(asked(), "5/7 " + bytes(Body().u64(kPartner).u64(5508).u16(4))) << i;
    root()->updateScreens();  // a battle has ended
    answer(7, Body().u64(kPartner).u64(5508).u16(static_cast<uint16_t>(12 - 4 * i)).u8(static_cast<uint8_t>(i)).u32(3));
  }
  EXPECT_TRUE(wasTipShown(173));
  EXPECT_EQ(asked(100), "");
  EXPECT_EQ(hero.spiritLevel, 2);
  EXPECT_EQ(text("mTTFExpVal"), "MAX");

  hero.evolvedSpiritLimit = 5;
  tap("mBtnPY");
  EXPECT_TRUE(wasTipShown(169)) << "four are left, and it takes six";
  EXPECT_TRUE(find("mBtnBuy")) << "the way to the mall";
  tap("mBtnClose");
  Data::g_player.SetSJMBParam({{.goodsId = 1, .id = 508, .stock = 0}});
  tap("mBtnPY");
  EXPECT_FALSE(find("mBtnBuy")) << "where all are sold";
}

TEST_F(Training, EvolutionMakesUpForMissingItemsWithIngots) {
  give(508, 1);
  give(509, 5);
  Data::CHero& hero = partnerHero();
  const int potential = hero.potential;
  open(Evolution);
  EXPECT_EQ(text("mCell2"), "1/2");
  tap(engine::Point{240, 138});
  EXPECT_TRUE(wasTipShown(176));
  tap("mPBtnYuanBao");
  Data::g_player.ingots = 0;
  tap(engine::Point{240, 138});
  EXPECT_TRUE(wasTipShown(gameText(267, 5))) << "before he buys any";
  Data::g_player.ingots = 1000;
  EXPECT_EQ(asked(100), "");

  Data::g_player.vipLevel = 5;
  tap(engine::Point{240, 138});
  EXPECT_EQ(asked(), "5/1 " + bytes(Body().u8(2).u64(kPartner).u8(0).u64(5508).u16(1).u64(5509).u16(5)));
  answer(1, Body().u8(2).u64(kPartner).u8(1).u64(5508).u16(0).u64(5509).u16(4));
  EXPECT_EQ(hero.evolutions, 1);
  EXPECT_EQ(hero.potential, potential + 10);
  EXPECT_FALSE(Data::g_player.GetItem(5508));
  EXPECT_EQ(text("mCell2"), "0/4");

  tap("mBtnYuanShen");
  tap("mBtnJinHua");
  tap(engine::Point{240, 138});
  EXPECT_EQ(asked(100), "") << "ingots are chosen for one visit";
}

TEST_F(Training, BreakthroughTakesNobodyFromTheLineup) {
  constexpr uint64_t kCopy = 100, kNext = 200, kSkill = 201;
  give(6001, 20);
  for (uint64_t i = 0; i < 3; ++i) {
    Data::CHero* copy = Data::g_player.Put(Data::CHero::CreateDropHero(10, kCopy + i));
    if (i == 0) copy->position = 3;
  }
  Data::CHero& hero = partnerHero();
  const int16_t position = hero.position;
  open(Breakthrough);
  EXPECT_EQ(text("mHeroCountHave"), "2/2");
  tap("btnTupo");
  const std::string request = "5/8 " + bytes(Body().u64(kPartner).u64(0).u16(10).u8(2).u64(kCopy + 1).u64(kCopy + 2));
  EXPECT_EQ(asked(), request);
  answer(8, Body().u16(1).padTo(18).u16(10).u8(1).u64(kCopy + 2));
  EXPECT_TRUE(wasTipShown(403));
  EXPECT_EQ(text("mHeroCountHave"), "1/2");

  Data::g_player.Put(Data::CHero::CreateDropHero(10, kCopy + 2));
  root()->updateScreens();
  tap("btnTupo");
  EXPECT_EQ(asked(), request);
  Game::OpenInterface(Page::Hub);  // the answer comes late, and counts
  answer(8, Body().u16(0).padTo(18).u16(0).u64(kNext).u16(0).u64(kSkill));
  const Data::CHero* next = Data::g_player.GetHero(kNext);
  ASSERT_TRUE(next);
  EXPECT_EQ(next->GetID(), 16);
  EXPECT_EQ(next->position, position);
  EXPECT_EQ(Data::g_player.GetBag().getHero(1), next) << "the first partner still";
  ASSERT_EQ(CHeroPYBaseLayer::findHero(), next) << "the page that was left is about him now";
  open(Breakthrough, kNext);
  EXPECT_EQ(text("nowName"), next->GetItemName());
  saveGalleryPicture("training_breakthrough_limit.png");
}

TEST_F(Training, BreakthroughTakesWhoIsMissedLeastAndAsksBeforeItTakesTheTrained) {
  constexpr uint64_t kTrained = 100, kPlain = 101;
  give(6001, 20);
  for (uint64_t i = 0; i < 3; ++i) {
    Data::g_player.Put(Data::CHero::CreateDropHero(10, kTrained + i, i == 0 ? 39 : 1))->evolutions = i == 0 ? 6 : 0;
  }
  open(Breakthrough);
  tap("btnTupo");
  const auto request = [](uint64_t one, uint64_t other) {
    return "5/8 " + bytes(Body().u64(kPartner).u64(0).u16(10).u8(2).u64(one).u64(other));
  };
  EXPECT_EQ(asked(), request(kPlain, kPlain + 1));
  answer(8, Body().u16(1).padTo(18).u16(10).u8(1).u64(kPlain));

  tap("btnTupo");
  EXPECT_EQ(asked(100), "") << "now only he and another one are left";
  saveGalleryPicture("training_breakthrough_question.png");
  tap("mBtnBuy");
  EXPECT_EQ(asked(), request(kPlain + 1, kTrained));
}

TEST_F(Training, EveryTabShowsThatNobodyIsChosenAndLeadsBackFromWhoIsGone) {
  constexpr uint64_t kGone = kPartner + 3;
  Data::g_player.DestoryAssignItem(kGone, Data::EType::Hero);
  for (const auto& [tab, button] : {std::pair{Aptitude, "mBtn2"}, {Spirit, "mBtnPY"}, {Breakthrough, "btnTupo"}}) {
    open(tab, kGone);
    EXPECT_EQ(shownPage(), Page::HeroList);
    open(tab, 0);
    EXPECT_EQ(text("mTTFName"), GameString(146));
    tap(button);
    EXPECT_EQ(asked(100), "");
  }
  Data::g_player.level = 23;
  tap("mBtnYuanShen");
  EXPECT_TRUE(wasTipShown(gameText(224, 24)));
  EXPECT_TRUE(find("btnTupo")) << "the page before is still there";
}

TEST_F(Training, SpecialTrainingLeavesLockedValuesAndIsTakenOrNot) {
  constexpr std::array<uint8_t, 5> kBefore{45, 10, 20, 30, 40};
  Data::CHero& hero = partnerHero();
  hero.specialTraining = kBefore;
  openPartner();
  tap("m_pBtnSpecialPY");
  tap("row1/m_pBtnSelect");
  tap("row3/m_pBtnSelect");
  EXPECT_EQ(text("m_pIngots"), "40");

  root()->ClosePopups();
  openPartner();
  tap("m_pBtnSpecialPY");
  EXPECT_EQ(text("m_pIngots"), "40") << "the locks are remembered";

  const auto offer = [&](uint64_t to) { answer(11, Body().u64(to).u8(50).u8(10).u8(5).u8(30).u8(90)); };
  for (const bool taken : {false, true}) {
    tap("m_pBtnPY");
    EXPECT_EQ(asked(), "5/11 " + bytes(Body().u64(kPartner).u8(2).u8(1).u8(3)));
    offer(kPartner);
    EXPECT_THAT(text("row0/value"), HasSubstr("0.45 → 0.50"));
    saveGalleryPicture("training_special_offer.png");
    tap(taken ? "m_pBtnSave" : "m_pBtnCancle");
    EXPECT_EQ(hero.specialTraining, kBefore);
  }
  EXPECT_EQ(asked(), "5/12 " + bytes(Body().u64(kPartner)));
  answer(12, {});
  EXPECT_EQ(hero.specialTraining[0], 50);
  EXPECT_TRUE(find("m_pBtnPY"));

  offer(kPartner + 1);
  EXPECT_FALSE(find("m_pBtnSave")) << "that was for another hero";
  offer(kPartner);
  offer(kPartner + 1);
  EXPECT_TRUE(find("m_pBtnSave")) << "each has his own";
  tap("m_pBtnCancle");
  offer(kPartner);
  EXPECT_FALSE(find("m_pBtnSave")) << "each login tells of it again";
  for (const char* row : {"row0", "row2", "row4"}) {
    tap(row + std::string("/m_pBtnSelect"));
  }
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(1186));
  hero.specialTraining.fill(90);
  tap("row0/m_pBtnSelect");
  tap("m_pBtnPY");
  EXPECT_TRUE(wasTipShown(2213));
  EXPECT_EQ(asked(100), "");
}

// The answers take 0.8 seconds. Behind each the player taps once more, before he can have seen what it brings.
TEST_F(Training, TakesNothingFromWhoTapsOnBehindALateAnswer) {
  const auto tapsOn = [](engine::Point at, uint8_t sub, const Body& late) {
    run(1);
    tapAtOnce(at);
    ASSERT_TRUE(Data::isWaiting());
    run(0.8f);
    receive(5, sub, late);
    run(0.2f);
    tapAtOnce(at);
    EXPECT_FALSE(Data::isWaiting()) << +sub;
  };
  openPartner();
  tap("m_pBtnSpecialPY");
  const engine::Point both = find("m_pBtnPY")->toWorldSpace({find("m_pBtnPY")->size().width - 5, 10});
  tapsOn(both, 11, Body().u64(kPartner).u8(50).u8(10).u8(5).u8(30).u8(90));
  tapsOn(both, 12, {});
  root()->ClosePopups();

  give(508, 12);
  partnerHero().spiritLevel = 1;
  partnerHero().evolvedSpiritLimit = 5;
  open(Spirit);
  const engine::Point train = find("mBtnPY")->toWorldSpace({20, 20});
  tapsOn(train, 7, Body().u64(kPartner).u64(5508).u16(8).u8(2).u32(3));  // the next one takes six
}

TEST_F(Training, CultivationTellsWhatEachAttemptHasDone) {
  give(1500, 3);
  Data::g_player.vipLevel = 5;
  Data::g_player.ingots = 30;
  openPartner();
  tap("m_pBtnExtremeOpt");
  EXPECT_TRUE(wasTipShown(gameText(1316, 8)));
  tap("m_pBtnGoldOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(78));
  for (const char* option : {"m_pItemNode_2", "m_pItemNode_3", "m_pItemNode_1", "m_pItemNode_3"}) {
    tap(option);  // the first one cannot stay with only one of the others
  }
  tap("m_pBtnOnePY");
  EXPECT_EQ(asked(), "5/4 " + bytes(Body().u64(kPartner).u8(3).u8(1).u8(0).u16(2)));

  Body body;
  body.u8(3).u8(3);
  for (const int change : {5, -2, 8}) {
    body.u64(0).i16(static_cast<int16_t>(change)).i16(1).i16(0).i16(-1).u8(change > 0);
  }
  answer(4, body.u8(1).u64(6500).u8(0).u32(0));
  saveGalleryPicture("training_results.png");
  EXPECT_THAT(text("row1/status"), StartsWith(GameString(1313)));
  EXPECT_EQ(text("m_pResultNode/change0"), "+13") << "only what was taken over";

  Data::g_player.silverTrainingsToday = 491;
  root()->ClosePopups();
  openPartner();
  tap("m_pBtnSliverOpt");
  tap("m_pBtnTenPY");
  EXPECT_TRUE(wasTipShown(60));
}

// To look at: with the largest numbers.
TEST_F(Training, ShowsLargeNumbers) {
  Data::CHero& hero = partnerHero(5);
  hero.potential = UINT16_MAX;
  hero.spiritLevel = 9;
  hero.evolvedSpiritLimit = 10;
  hero.properties.fill(9999999);
  hero.attributes.fill(999999);
  hero.specialTraining.fill(250);
  hero.SetLevel(100);
  Data::g_player.level = 100;
  Data::g_player.silver = Data::g_player.ingots = 2000000000;
  give(508, 99999);
  give(509, 99999);
  const char* names[] = {"aptitude", "spirit", "evolution", "breakthrough"};
  for (int tab = Aptitude; tab <= Breakthrough; ++tab) {
    open(tab, hero.uid);
    saveGalleryPicture(std::string("training_") + names[tab] + ".png");
  }
  openPopup<CMercenaryPeiyangLayer>(hero.uid);
  saveGalleryPicture("training_partner.png");
  tap("m_pBtnSpecialPY");
  run(0.5f);
  saveGalleryPicture("training_special.png");
}

}  // namespace
}  // namespace Halvorn
