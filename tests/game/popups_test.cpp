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
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Arena/CrossRealmLayer.h"
#include "Classes/UI/Campaign/ResetMessageBox.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Events/HongbaoResultLayer.h"
#include "Classes/UI/Events/OpenBoardEvent.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Shop/TiliZhanliPaylayer.h"
#include "host/MouseAndKeys.h"
#include "tests/game/HubTest.h"
#include "tests/game/NextRequest.h"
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

  // Returns the middle of the node, or a point outside the screen if the node isn't visible.
  static engine::Point middleOf(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{-1, -1};
  }

 private:
  const UiCallbacks callbacks_ = g_uiCallbacks;
};

TEST_F(Popups, ConfirmationBoxActsOnTheButtonWhereTheFingerIsLifted) {
  constexpr engine::Point kBesideTheBox{240, 790};
  std::vector<std::string> confirmed;
  showConfirmationBox({.text = ""});
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>()) << "there is nothing to confirm";

  const Confirmation secondQuestion{.text = "And once more?", .yes = [&] { confirmed.emplace_back("second"); }};
  const Confirmation firstQuestion{.text = "Expand the bag?", .title = "Bag", .yes = [&] {
                                     confirmed.emplace_back("first");
                                     showConfirmationBox(secondQuestion);
                                   }};
  showConfirmationBox(firstQuestion);
  EXPECT_EQ(text("mTipsInfo"), "Expand the bag?");
  EXPECT_EQ(text("m_lbTitle"), "Bag");
  drag(middleOf("mBtnBuy"), kBesideTheBox);
  EXPECT_TRUE(findOpenScreen<CConvenientUILayer>());
  drag(middleOf("mBtnBuy"), middleOf("mBtnClose"));
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  EXPECT_THAT(confirmed, ElementsAre());

  // A yes can lead to another question.
  showConfirmationBox(firstQuestion);
  tap("mBtnBuy");
  EXPECT_EQ(text("mTipsInfo"), "And once more?");
  tap("mBtnBuy");
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  EXPECT_THAT(confirmed, ElementsAre("first", "second"));

  showConfirmationBox(firstQuestion);
  root()->ReleaseGameInterface();
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>()) << "the player has left the game";
}

TEST_F(Popups, ConfirmationBoxLiesAboveNewerPopupsAndTheGuide) {
  constexpr int kGuideStep = 2001;
  bool isConfirmed = false;
  showConfirmationBox({.text = "Skip it?", .yes = [&] { isConfirmed = true; }});
  openPopup<CLimitTipsLayer>(CLimitTipsLayer::Items);
  openPopup<CGrayBackground>(*tables().freshmanGuideData.getFreshmanGuideInfo(kGuideStep));
  tap("mBtnBuy");
  EXPECT_TRUE(isConfirmed);
  EXPECT_FALSE(findOpenScreen<CConvenientUILayer>());
  g_pGrayBackground->removeFromParent();
  tap("m_BtnClose");
}

TEST_F(Popups, CanCloseDuringATapOnTheirContent) {
  struct Popup : CGameLayer {
    explicit Popup(bool& exists) : exists_(exists) { exists_ = true; }
    ~Popup() override { exists_ = false; }
    bool& exists_;
  };
  bool exists = false;
  auto popup = engine::make<Popup>(exists);
  const auto holder = engine::Node::create();
  holder->setName("item");
  holder->setPosition(240, 400);
  popup->addChild(holder);
  showThing(holder, {Thing::Item, 500}, [&exists, screen = popup.get()] {
    screen->removeFromParent();
    EXPECT_TRUE(exists) << "the popup must exist until its tap is handled";
  });
  showPopup(popup, {});
  popup.reset();
  tap("item");
  EXPECT_FALSE(exists);
}

TEST_F(Popups, MessageAboutAFullBagStaysUntilItsButtonIsTapped) {
  constexpr uint32_t kIsFull = 269, kSkills = 532;
  constexpr engine::Point kPageButton{240, 400};
  int clicksOnPage = 0;
  const auto pageButton = engine::Button::create("", "texture/kit/button_red.png");
  pageButton->setPosition(kPageButton);
  pageButton->onClick([&](engine::Node*) { ++clicksOnPage; });
  root()->popupNode()->addChild(pageButton);

  openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
  EXPECT_EQ(text("m_TipsInfo"), gameText(kIsFull, GameString(kSkills)));
  tap(kPageButton);
  drag(middleOf("m_BtnClose"), {10, 10});
  ASSERT_TRUE(find("m_BtnClose"));
  const size_t nodesBefore = root()->children().size();
  tap("m_BtnClose");
  EXPECT_FALSE(find("m_BtnClose"));
  EXPECT_EQ(root()->children().size(), nodesBefore + 1) << "a picture of the popup fades out";
  EXPECT_EQ(clicksOnPage, 0);
  tap(kPageButton);
  EXPECT_EQ(clicksOnPage, 1) << "the fading picture takes no taps";
  run(0.4f);
  EXPECT_EQ(root()->children().size(), nodesBefore);
  pageButton->removeFromParent();
}

TEST_F(Popups, EscapeClosesPopupsWithoutButtons) {
  openPopup<CHongbaoResultLayer>("Ingots", 60u);
  run(1);  // the game ignores a tap that follows at once, if an earlier test has tapped the same place
  pressEscape();
  EXPECT_FALSE(findOpenScreen<CHongbaoResultLayer>());

  openPopup<CPlayerShengJiLayer>();
  run(2);  // the report of a new level can't be closed at once
  pressEscape();
  EXPECT_FALSE(findOpenScreen<CPlayerShengJiLayer>());
}

// Screens that show a confirmation box before they send a request.
class ConfirmedRequests : public HubTest {
 protected:
  using Body = peer::Body;
  static constexpr uint16_t kLevel = 40;
  static constexpr uint64_t kTicketUid = 5600;
  static constexpr int32_t kWorldBoss = 9;
  static constexpr uint8_t kBossAttemptsBought = 3;

  void SetUp() override {
    HubTest::SetUp();
    addLead(100);
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    Data::g_player.smeltingPoints = 1000000;
    Data::g_player.forgePoints = 1000000;
    Data::g_player.highestOpenChapter = 3;
    Data::g_campaign.LastSelectChapter = 2;
    Data::g_player.bossAttemptsBought = kBossAttemptsBought;
    Data::g_player.vipLevel = 8;
    goHome(kLevel);
    connectTo(server_);
  }

  static void give(uint16_t itemId, uint64_t uid, uint32_t count) {
    auto pile = Data::CItem::CreateItem(itemId, uid);
    pile->SetPileNum(count);
    Data::g_player.Put(std::move(pile));
  }
  static void giveBossTickets() { give(GameNet::kBossTicket, kTicketUid, 2); }

  // Taps the boss of a chapter on the map. The player has already beaten the bosses of chapters 1 and 2.
  static void tapBoss(int chapter) {
    Game::OpenInterface(Page::Hub);
    Game::OpenInterface(Page::StoryMap);
    Data::g_Loading = Data::WaitPhase::None;
    tap(formatText("m_pMission%d", chapter - 1));
    tap("m_pBtnBoss");
  }
  static void openWorldBoss(int secondsUntilNextAttack) {
    constexpr int32_t kRemainingHp = 500;
    receive(19, 3, Body().zeros(8).i32(kRemainingHp).i32(secondsUntilNextAttack).zeros(12));
    Game::OpenInterface(Page::WorldBoss);
    Data::g_events.iBossId = kWorldBoss;
  }
  static void openMerchant() {
    constexpr uint16_t kEvent = 115, kOfferedItem = 500;
    constexpr uint32_t kSecondsLeft = 90000, kProgress = 9;
    constexpr int32_t kClaimed = 10;
    give(kOfferedItem, 5500, 5);
    receive(12, 18, Body().u16(1).u16(kEvent).u32(kSecondsLeft).u32(kProgress).i32(kClaimed).zeros(8));
    openBoardEvent(kEvent);
  }
  // On a new day, the servers count the daily tasks from 0 again.
  static void beginDay() {
    constexpr uint16_t kTask = 2;
    constexpr uint8_t kTasks = 21;
    receive(2, 80, Body().u16(kTask).i32(10).u8(0));
    receive(2, 65, Body().u8(kTasks).zeros(kTasks * 5));
  }

  Server server_;
};

TEST_F(ConfirmedRequests, AreSentAndReportedToTheStatisticsAfterAYes) {
  using GameNet::Wait, GameNet::BossPayment;
  constexpr uint8_t kSwordsman = 1;
  constexpr uint16_t kBeatenChapter = 2, kOpenChapter = 3;
  constexpr engine::Point kInspirationButton{82, 142};
  Statistics statistics;
  const struct {
    const char* name;
    std::function<void()> tapButton;
    std::string requestIds;
    Body requestBody;
    Wait wait;
    std::vector<std::string> reports;
  } cases[] = {
      {"forge a divine piece",
       [] {
         openPopup<CEquipFastForgeLayer>();
         tap("row1/m_pBtnForge");
       },
       "4/10 ",
       Body().u8(kSwordsman).u8(kLevel).u16(1),
       Wait::SpinnerAfterSecond,
       {"快速打造 name=Li level=40 race=1"}},
      {"pay for another offer of the forge",
       [] {
         openPopup<CEquipNormalForgeLayer>();
         Data::g_player.forgeRefreshes = 2;  // further ones aren't free
         Data::g_Loading = Data::WaitPhase::None;
         tap("m_BtnRefresh");
       },
       "4/11 ",
       Body().u8(kLevel).u8(static_cast<uint8_t>(GameNet::ForgeAction::Refresh)),
       Wait::SpinnerAfterSecond,
       {"普通打造刷新 name=Li level=40", "普通打造刷新 1 x 20"}},
      {"sweep a boss for ingots",
       [] { tapBoss(kBeatenChapter); },
       "8/13 ",
       Body().u16(kBeatenChapter).u16(static_cast<uint16_t>(BossPayment::Purchase)).u64(kBossAttemptsBought),
       Wait::SpinnerAfterSecond,
       {"VIP购买boss挑战次数 name=Li level=40", "BOSS战扫荡 1 x 40"}},
      {"sweep a boss for a ticket",
       [] {
         giveBossTickets();
         tapBoss(kBeatenChapter);
       },
       "8/13 ",
       Body().u16(kBeatenChapter).u16(static_cast<uint16_t>(BossPayment::Ticket)).u64(kTicketUid),
       Wait::SpinnerAfterSecond,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {"use a ticket for another battle against a boss",
       [] { tapBoss(kOpenChapter); },
       "2/18 ",
       Body().u64(kTicketUid).u32(1),
       Wait::SpinnerAfterSecond,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {"buy an inspiration against the world boss",
       [=] {
         openWorldBoss(0);
         tap(kInspirationButton);
       },
       "19/5 ",
       Body().i32(kWorldBoss).i32(1),
       Wait::SpinnerAfterSecond,
       {"BOSS战鼓舞1次 name=Li level=40", "BOSS战鼓舞 1 x 10"}},
      {"attack the world boss again at once",
       [] {
         openWorldBoss(30);
         tap("m_pBtnRevive");
       },
       "19/4 ",
       Body().i32(kWorldBoss),
       Wait::None,
       {"BOSS战复活1次 name=Li level=40", "BOSS战复活 1 x 10"}},
      {"leave the guild",
       [] {
         openPopup<CGHMemberListLayer>();
         tap("m_pBtnQuit");
       },
       "21/4 ",
       Body(),
       Wait::SpinnerAtOnce,
       {}},
      {"shake the money tree five times",
       [] {
         Game::OpenInterface(Page::Mall);
         g_ShoppingMallLayer->switchTo(CShoppingMallLayer::MoneyTree);
         Data::g_Loading = Data::WaitPhase::None;
         tap("m_BtnAll_s");
       },
       "12/1 ",
       Body().u32(5),
       Wait::SpinnerAfterSecond,
       {"连续摇钱 name=Li level=40", "连续摇钱 1 x 5"}},
      {"exchange goods with the merchant",
       [] {
         openMerchant();
         tap("row0/m_pBtn_Exchange");
       },
       "12/33 ",
       Body().u16(1),
       Wait::SpinnerAtOnce,
       {}},
      {"change the opponent of the season",
       [] {
         Data::g_arena.PVPInfo.open = Data::g_arena.PVPInfo.joined = 1;
         Data::g_arena.PVPInfo.phase = 2;
         CCrossRealmLayer::open();
         tap("m_pBtnRefreshRole");
       },
       "2/83 ",
       Body(),
       Wait::SpinnerAfterSecond,
       {}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    root()->ClosePopups();
    Data::g_Loading = Data::WaitPhase::None;
    each.tapButton();
    root()->updateScreens();  // the confirmation box must also work after a refresh of the screen below
    Data::g_Loading = Data::WaitPhase::None;
    statistics.lines.clear();
    tap("mBtnBuy");

    const bool isWaitExpected = each.wait != Wait::None;
    EXPECT_EQ(Data::g_Loading, isWaitExpected ? Data::WaitPhase::RequestSent : Data::WaitPhase::None);
    if (isWaitExpected) {
      EXPECT_EQ(Data::g_Allsec, each.wait == Wait::SpinnerAtOnce ? Data::kSecondsBeforeSpinner : 0);
    }
    EXPECT_EQ(nextRequest(server_, each.requestIds), each.requestIds + each.requestBody.bytes());
    EXPECT_EQ(statistics.lines, each.reports);
  }
}

// On the new day, the player may get for free what he was going to pay for.
TEST_F(ConfirmedRequests, AreNotSentIfANewDayHasBegun) {
  constexpr engine::Point kYesButtonOfDungeon{240, 394};
  giveBossTickets();
  const struct {
    const char* name;
    std::function<void()> tapButton, confirm;
  } cases[] = {{"another battle against a boss, for a ticket", [] { tapBoss(3); }, [] { tap("mBtnBuy"); }},
               {"stamina",
                [] {
                  Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
                  tap("left");  // shows the price
                },
                [] { tap("left"); }},
               {"another run through a dungeon",
                [] { openPopup<CResetMessageBox>(*Data::EventDungeons::of(Data::PVE_VALLEY), 0); },
                [=] { tap(kYesButtonOfDungeon); }}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    for (const bool dayBegins : {false, true}) {
      root()->ClosePopups();
      skipPendingReplies();
      each.tapButton();
      if (dayBegins) beginDay();
      skipPendingReplies();
      each.confirm();
      EXPECT_EQ(Data::g_Loading != Data::WaitPhase::None, !dayBegins) << "only a sent request begins a wait";
      EXPECT_FALSE(findOpenScreen<CConvenientUILayer>() || findOpenScreen<CTiliZhanliPaylayer>() ||
                   findOpenScreen<CResetMessageBox>());
    }
  }
}

}  // namespace
}  // namespace Halvorn
