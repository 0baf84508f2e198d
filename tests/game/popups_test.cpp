#include "Classes/Base/Popups.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/Screens.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/Upward.h"
#include "tests/game/GameTest.h"
#include "tests/support/Statistics.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

class Popups : public GameTest {
 protected:
  void TearDown() override {
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    Data::g_Upward = upward_;
    GameTest::TearDown();
  }

  static engine::Point middle(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? node->toWorldSpace({node->size().width / 2, node->size().height / 2}) : engine::Point{-1, -1};
  }
  static void drag(engine::Point from, engine::Point to) {
    engine::director().touches().began(0, from);
    engine::director().touches().moved(0, to);
    engine::director().touches().ended(0, to);
  }

 private:
  const Data::Upward upward_ = Data::g_Upward;
};

TEST_F(Popups, TheConfirmBoxAsksAndActsOnTheButtonWhereTheFingerIsLifted) {
  std::vector<int> confirmed;
  Screens::addConfirmAction(ExpandBag, [&](int number) {
    confirmed.push_back(number);
    if (number == 7) QuickBuyTips({.action = ExpandBag, .text = "And once more?", .number = 8});
  });

  QuickBuyTips({.action = ExpandBag, .text = ""});
  EXPECT_FALSE(g_pConvenientUILayer);

  const Question question{.action = ExpandBag, .text = "Expand the bag?", .title = "Bag", .number = 7};
  QuickBuyTips(question);
  EXPECT_EQ(text("mTipsInfo"), "Expand the bag?");
  EXPECT_EQ(text("m_lbTitle"), "Bag");
  drag(middle("mBtnBuy"), {240, 790});
  EXPECT_TRUE(g_pConvenientUILayer);
  drag(middle("mBtnBuy"), middle("mBtnClose"));
  EXPECT_FALSE(g_pConvenientUILayer);
  EXPECT_THAT(confirmed, ElementsAre());

  // An action may ask the next question.
  QuickBuyTips(question);
  tap("mBtnBuy");
  EXPECT_EQ(text("mTipsInfo"), "And once more?");
  tap("mBtnBuy");
  EXPECT_FALSE(g_pConvenientUILayer);
  EXPECT_THAT(confirmed, ElementsAre(7, 8));

  QuickBuyTips(question);
  root()->ReleaseGameInterface();
  EXPECT_FALSE(g_pConvenientUILayer);
  Screens::addConfirmAction(ExpandBag, [](int) {});
}

TEST_F(Popups, TheQuestionAboutTheGuideIsAnsweredAboveEveryOtherPopup) {
  Screens::addConfirmAction(SkipGuide, [](int) {});
  QuickBuyTips({.action = SkipGuide, .text = "Skip it?"});
  openPopup<CLimitTipsLayer>(CLimitTipsLayer::Items);
  EXPECT_EQ(g_pConvenientUILayer->parent(), root());
  tap("mBtnBuy");
  EXPECT_FALSE(g_pConvenientUILayer);
  tap("m_BtnClose");
}

TEST_F(Popups, ALimitIsToldUntilItsButtonIsTapped) {
  int below = 0;
  const auto button = engine::Button::create("", "texture/kit/button_red.png");
  button->setPosition(240, 400);
  button->onClick([&](engine::Node*) { ++below; });
  root()->popupNode()->addChild(button);

  openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
  EXPECT_EQ(text("m_TipsInfo"), gameText(269, GameString(532)));
  tap(engine::Point{240, 400});
  drag(middle("m_BtnClose"), {10, 10});
  ASSERT_TRUE(find("m_BtnClose"));
  tap("m_BtnClose");
  EXPECT_FALSE(find("m_BtnClose"));
  EXPECT_EQ(below, 0);
  tap(engine::Point{240, 400});
  EXPECT_EQ(below, 1);
  button->removeFromParent();
}

TEST_F(Popups, QuestionsWithoutAScreenSendTheirRequest) {
  Server server;
  connectTo(server);

  Statistics told;
  Data::g_player.name = "Li";
  Data::g_player.level = 30;
  Data::g_player.race = 2;
  Data::g_player.bossAttemptsBought = 3;
  Data::g_events.iBossId = 9;

  const struct {
    ConfirmAction action;
    uint16_t number;
    std::string request;
    float clock;  // of the wait state; -1 when nothing is waited for
    std::vector<std::string> told;
  } cases[] = {
      {QuickForge, 7, "4/10 " + hex("02 1e 0700"), 0, {"快速打造 name=Li level=30 race=2"}},
      {SweepBossWithTicket, 5, "", -1, {}},  // there is no ticket
      {SweepBossAsVip,
       5,
       "8/13 " + hex("0500 0300 0300000000000000"),
       0,
       {"VIP购买boss挑战次数 name=Li level=30", "BOSS战扫荡 1 x 40"}},
      {InspireAgainstWorldBoss,
       50,
       "19/5 " + hex("09000000 01000000"),
       0,
       {"BOSS战鼓舞1次 name=Li level=30", "BOSS战鼓舞 1 x 50"}},
      {ReviveAgainstWorldBoss,
       20,
       "19/4 " + hex("09000000"),
       -1,
       {"BOSS战复活1次 name=Li level=30", "BOSS战复活 1 x 20"}},
      {LeaveGuild, 0, "21/4 ", 1, {}},
      {ShakeMoneyTree, 10, "12/1 " + hex("0a000000"), 0, {"连续摇钱 name=Li level=30", "连续摇钱 1 x 10"}},
      {ExchangeWithMerchant, 4, "12/33 " + hex("0400"), 1, {}},
      {RefreshCrossRealmOpponents, 0, "2/83 ", 0, {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.action);
    Data::g_Loading = 0;
    told.lines.clear();
    QuickBuyTips({.action = c.action, .text = "?", .number = c.number});
    tap("mBtnBuy");
    EXPECT_EQ(Data::g_Loading, c.clock >= 0);
    if (c.clock >= 0) {
      EXPECT_EQ(Data::g_Allsec, c.clock);
    }
    if (!c.request.empty()) {
      EXPECT_EQ(server.request(), c.request);
    }
    EXPECT_EQ(told.lines, c.told);
  }
}

}  // namespace
}  // namespace Halvorn
