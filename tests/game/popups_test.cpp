#include "Classes/Base/Popups.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/Screens.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Events/HongbaoResultLayer.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Shop/TiliZhanliPaylayer.h"
#include "host/MouseAndKeys.h"
#include "tests/game/NextRequest.h"
#include "tests/game/events/EventsTest.h"
#include "tests/support/Statistics.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

class Popups : public GameTest {
 protected:
  void TearDown() override {
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    g_uiCallbacks = callbacks_;
    GameTest::TearDown();
  }

  static engine::Point middle(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{-1, -1};
  }

 private:
  const UiCallbacks callbacks_ = g_uiCallbacks;
};

TEST_F(Popups, TheConfirmBoxAsksAndActsOnTheButtonWhereTheFingerIsLifted) {
  std::vector<std::string> confirmed;
  showConfirmationBox({.text = ""});
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());

  const Confirmation last{.text = "And once more?", .yes = [&] { confirmed.emplace_back("last"); }};
  const Confirmation question{.text = "Expand the bag?", .title = "Bag", .yes = [&] {
                                confirmed.emplace_back("first");
                                showConfirmationBox(last);
                              }};
  showConfirmationBox(question);
  EXPECT_EQ(text("mTipsInfo"), "Expand the bag?");
  EXPECT_EQ(text("m_lbTitle"), "Bag");
  drag(middle("mBtnBuy"), {240, 790});
  EXPECT_TRUE(findOpenScreen<CConvenientUILayer>());
  drag(middle("mBtnBuy"), middle("mBtnClose"));
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  EXPECT_THAT(confirmed, ElementsAre());

  // The answer may be the next question.
  showConfirmationBox(question);
  tap("mBtnBuy");
  EXPECT_EQ(text("mTipsInfo"), "And once more?");
  tap("mBtnBuy");
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  EXPECT_THAT(confirmed, ElementsAre("first", "last"));

  showConfirmationBox(question);
  root()->ReleaseGameInterface();
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
}

TEST_F(Popups, AQuestionIsAnsweredAboveEverythingElse) {
  bool confirmed = false;
  showConfirmationBox({.text = "Skip it?", .yes = [&] { confirmed = true; }});
  openPopup<CLimitTipsLayer>(CLimitTipsLayer::Items);
  openPopup<CGrayBackground>(*tables().freshmanGuideData.getFreshmanGuideInfo(2001));
  tap("mBtnBuy");
  EXPECT_TRUE(confirmed);
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  g_pGrayBackground->removeFromParent();
  tap("m_BtnClose");
}

TEST_F(Popups, ATapInsideMayCloseThem) {
  struct Popup : CGameLayer {
    explicit Popup(bool& lives) : lives_(lives) { lives_ = true; }
    ~Popup() override { lives_ = false; }
    bool& lives_;
  };
  bool lives = false;
  auto popup = engine::make<Popup>(lives);
  const auto holder = engine::Node::create();
  holder->setName("thing");
  holder->setPosition(240, 400);
  popup->addChild(holder);
  showThing(holder, {Thing::Item, 500}, [&lives, screen = popup.get()] {
    screen->removeFromParent();
    EXPECT_TRUE(lives) << "who answers the tap is still busy with it";
  });
  showPopup(popup, {});
  popup.reset();
  tap("thing");
  EXPECT_FALSE(lives);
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
  const size_t standing = root()->children().size();
  tap("m_BtnClose");
  EXPECT_FALSE(find("m_BtnClose"));
  EXPECT_EQ(root()->children().size(), standing + 1) << "its picture fades";
  EXPECT_EQ(below, 0);
  tap(engine::Point{240, 400});
  EXPECT_EQ(below, 1) << "under the picture, too";
  run(0.4f);
  EXPECT_EQ(root()->children().size(), standing);
  button->removeFromParent();
}

TEST_F(Popups, EscapeClosesThoseWithoutAnyButton) {
  openPopup<CHongbaoResultLayer>("Ingots", 60u);
  pressEscape();
  EXPECT_FALSE(findOpenScreen<CHongbaoResultLayer>());

  openPopup<CPlayerShengJiLayer>();
  run(2);  // the report can be read
  pressEscape();
  EXPECT_FALSE(findOpenScreen<CPlayerShengJiLayer>());
}

// Screens that ask before they send something.
class Questions : public EventsTest {
 protected:
  void SetUp() override {
    EventsTest::SetUp();
    Data::g_player.highestOpenChapter = 3;
    Data::g_campaign.LastSelectChapter = 2;
    Data::g_player.smeltingPoints = 1000000;
    Data::g_player.forgePoints = 1000000;
    Data::g_player.bossAttemptsBought = 3;
    Data::g_player.vipLevel = 8;
    goHome(40);
    connectTo(server_);
  }

  static void askForBoss(int chapter) {
    Game::OpenInterface(Page::Hub);
    Game::OpenInterface(Page::StoryMap);
    Data::g_Loading = 0;
    tap(formatText("m_pMission%d", chapter - 1));
    tap("m_pBtnBoss");
  }
  static void meetWorldBoss(int restsFor) {
    receive(19, 3, peer::Body().i32(0).i32(0).i32(500).i32(restsFor).i32(0).i32(0).i32(0));
    Game::OpenInterface(Page::WorldBoss);
    Data::g_events.iBossId = 9;
  }
  // The servers count daily tasks from none again.
  static void beginDay() {
    receive(2, 80, peer::Body().u16(2).i32(10).u8(0));
    receive(2, 65, peer::Body().u8(21).zeros(21 * 5));
  }

  Server server_;
};

TEST_F(Questions, SendTheirRequestsOnAYesAndTellTheStatistics) {
  Statistics told;
  const struct {
    std::function<void()> ask;
    std::string ids, body;
    float clock;  // of the wait state; -1 when nothing is waited for
    std::vector<std::string> told;
  } cases[] = {
      {[] {
         openPopup<CEquipFastForgeLayer>();
         tap("row1/m_pBtnForge");
       },
       "4/10 ",
       hex("01 28 0100"),
       0,
       {"快速打造 name=Li level=40 race=1"}},
      {[] {
         openPopup<CEquipNormalForgeLayer>();
         Data::g_player.forgeRefreshes = 2;  // as many as are free
         Data::g_Loading = 0;
         tap("m_BtnRefresh");
       },
       "4/11 ",
       hex("2802"),
       0,
       {"普通打造刷新 name=Li level=40", "普通打造刷新 1 x 20"}},
      {[] { askForBoss(2); },
       "8/13 ",
       hex("0200 0300 0300000000000000"),
       0,
       {"VIP购买boss挑战次数 name=Li level=40", "BOSS战扫荡 1 x 40"}},
      {[] {
         give(GameNet::kBossTicket, 2);
         askForBoss(2);
       },
       "8/13 ",
       hex("0200 0200 e015000000000000"),
       0,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {[] { askForBoss(3); },
       "2/18 ",
       hex("e015000000000000 01000000"),
       0,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {[] {
         meetWorldBoss(0);
         tap(engine::Point{82, 142});
       },
       "19/5 ",
       hex("09000000 01000000"),
       0,
       {"BOSS战鼓舞1次 name=Li level=40", "BOSS战鼓舞 1 x 10"}},
      {[] {
         meetWorldBoss(30);
         tap("m_pBtnRevive");
       },
       "19/4 ",
       hex("09000000"),
       -1,
       {"BOSS战复活1次 name=Li level=40", "BOSS战复活 1 x 10"}},
      {[] {
         openPopup<CGHMemberListLayer>();
         tap("m_pBtnQuit");
       },
       "21/4 ",
       "",
       1,
       {}},
      {[] {
         Game::OpenInterface(Page::Mall);
         g_ShoppingMallLayer->switchTo(CShoppingMallLayer::MoneyTree);
         Data::g_Loading = 0;
         tap("m_BtnAll_s");
       },
       "12/1 ",
       hex("05000000"),
       0,
       {"连续摇钱 name=Li level=40", "连续摇钱 1 x 5"}},
      {[] {
         give(500, 5);
         tell({{.id = 115, .progress = 9, .claimed = 10}});
         openBoardEvent(115);
         tap("row0/m_pBtn_Exchange");
       },
       "12/33 ",
       hex("0100"),
       1,
       {}},
      {[] {
         Data::g_arena.PVPInfo.open = Data::g_arena.PVPInfo.joined = 1;
         Data::g_arena.PVPInfo.phase = 2;
         CCrossRealmLayer::open();
         tap("m_pBtnRefreshRole");
       },
       "2/83 ",
       "",
       0,
       {}},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.ids);
    root()->ClosePopups();
    Data::g_Loading = 0;
    c.ask();
    root()->updateScreens();  // the screen that has asked may look different by now
    Data::g_Loading = 0;
    told.lines.clear();
    tap("mBtnBuy");
    EXPECT_EQ(Data::g_Loading, c.clock >= 0);
    if (c.clock >= 0) {
      EXPECT_EQ(Data::g_Allsec, c.clock);
    }
    EXPECT_EQ(nextRequest(server_, c.ids), c.ids + c.body);
    EXPECT_EQ(told.lines, c.told);
  }
}

// What was to be paid for may be free then.
TEST_F(Questions, BuyNothingOnceADayHasBegun) {
  constexpr engine::Point kOkay{240, 394};
  give(GameNet::kBossTicket, 2);
  const struct {
    const char* what;
    std::function<void()> ask, agree;
  } cases[] = {
      {"a fight for a ticket", [] { askForBoss(3); }, [] { tap("mBtnBuy"); }},
      {"stamina",
       [] {
         Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
         tap("left");  // some, please: for how much?
       },
       [] { tap("left"); }},
      {"another run through a dungeon",
       [] { openPopup<CResetMessageBox>(*Data::EventDungeons::of(Data::PVE_VALLEY), 0); }, [=] { tap(kOkay); }}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    for (const bool dayBegins : {false, true}) {
      root()->ClosePopups();
      skipPendingReplies();
      c.ask();
      if (dayBegins) beginDay();
      skipPendingReplies();
      c.agree();
      EXPECT_EQ(Data::g_Loading != 0, !dayBegins);
      EXPECT_FALSE(findOpenScreen<CConvenientUILayer>() || findOpenScreen<CTiliZhanliPaylayer>() ||
                   findOpenScreen<CResetMessageBox>());
    }
  }
}

}  // namespace
}  // namespace Halvorn
