#include "Classes/Base/Popups.h"
#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/LimitTipsLayer.h"
#include "Classes/Base/Screens.h"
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
#include "tests/game/events/NewDay.h"
#include "tests/peer/Messages.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// Popup that says that the bag is full.
using FullBagMessage = CLimitTipsLayer;

class Popups : public GameTest {
 protected:
  void TearDown() override {
    g_RemoveGrayLayer();
    GameTest::TearDown();
  }

  // Returns the middle of the visible node with this name. Returns a point outside the screen if there is none.
  static engine::Point middleOf(const std::string& name) {
    const engine::Node* node = find(name);
    return node ? engine::middleOf(*node) : engine::Point{-1, -1};
  }
  static bool isConfirmationBoxOpen() { return findOpenScreen<CConvenientUILayer>() != nullptr; }
  static void openGuide() {
    constexpr int kAnyStep = 2001;
    openPopup<CGrayBackground>(*tables().freshmanGuideData.getFreshmanGuideInfo(kAnyStep));
  }
};

TEST_F(Popups, ConfirmationBoxShowsItsTextAndTitle) {
  constexpr const char* kTitle = "m_lbTitle";
  showConfirmationBox({.text = "Expand the bag?", .title = "Bag"});
  EXPECT_EQ(text(kQuestion), "Expand the bag?");
  EXPECT_EQ(text(kTitle), "Bag");
}

// A player who has touched the wrong button can still move the finger to the right one.
TEST_F(Popups, ConfirmationBoxActsOnTheButtonWhereTheFingerIsLifted) {
  constexpr engine::Point kBesideTheBox{240, 790};
  bool isConfirmed = false;
  showConfirmationBox({.text = "Expand the bag?", .yes = [&] { isConfirmed = true; }});
  drag(middleOf(kYesButton), kBesideTheBox);
  EXPECT_TRUE(isConfirmationBoxOpen()) << "the player has chosen neither button yet";
  drag(middleOf(kYesButton), middleOf(kNoButton));
  EXPECT_FALSE(isConfirmationBoxOpen());
  EXPECT_FALSE(isConfirmed);
}

TEST_F(Popups, YesCanLeadToAnotherConfirmationBox) {
  std::vector<std::string> confirmed;
  const Confirmation secondQuestion{.text = "And once more?", .yes = [&] { confirmed.emplace_back("second"); }};
  showConfirmationBox({.text = "Expand the bag?", .yes = [&] {
                         confirmed.emplace_back("first");
                         showConfirmationBox(secondQuestion);
                       }});
  tap(kYesButton);
  EXPECT_EQ(text(kQuestion), "And once more?");
  tap(kYesButton);
  EXPECT_FALSE(isConfirmationBoxOpen());
  EXPECT_THAT(confirmed, ElementsAre("first", "second"));
}

TEST_F(Popups, ConfirmationBoxWithoutATextDoesntOpen) {
  showConfirmationBox({.text = ""});
  EXPECT_FALSE(isConfirmationBoxOpen());
}

TEST_F(Popups, ConfirmationBoxClosesWhenThePlayerLeavesTheGame) {
  showConfirmationBox({.text = "Expand the bag?"});
  root()->ReleaseGameInterface();
  EXPECT_FALSE(isConfirmationBoxOpen());
}

TEST_F(Popups, ConfirmationBoxStaysAboveNewerPopupsAndTheGuide) {
  bool isConfirmed = false;
  showConfirmationBox({.text = "Expand the bag?", .yes = [&] { isConfirmed = true; }});
  openPopup<FullBagMessage>(FullBagMessage::Items);
  openGuide();
  tap(kYesButton);
  EXPECT_TRUE(isConfirmed) << "the newer screens must not take the tap";
  EXPECT_FALSE(isConfirmationBoxOpen());
}

// Popup with an item in its middle.
class PopupWithItem : public CGameLayer {
 public:
  static inline bool isDeleted = false;

  explicit PopupWithItem(const std::function<void(CGameLayer& popup)>& onItemTapped) {
    constexpr int32_t kAnyItemId = 500;
    const auto item = engine::Node::create();
    item->setName("item");
    item->setPosition(240, 400);
    addChild(item);
    showThing(item, {Thing::Item, kAnyItemId}, [this, onItemTapped] { onItemTapped(*this); });
    isDeleted = false;
  }
  ~PopupWithItem() override { isDeleted = true; }
};

TEST_F(Popups, PopupThatClosesDuringATapIsDeletedOnlyAfterTheTap) {
  bool isDeletedDuringTap = true;
  const auto onItemTapped = [&](CGameLayer& popup) {
    popup.removeFromParent();
    isDeletedDuringTap = PopupWithItem::isDeleted;
  };
  showPopup(engine::make<PopupWithItem>(onItemTapped), PopupPlace{});
  tap("item");
  EXPECT_FALSE(isDeletedDuringTap) << "the popup may still have to handle the tap";
  EXPECT_TRUE(PopupWithItem::isDeleted);
}

// Tests of the message about a full bag. It is open above a page with a button.
class FullBag : public Popups {
 protected:
  static constexpr engine::Point kPageButton{240, 400};
  static constexpr const char* kCloseButton = "m_BtnClose";  // button that closes the message

  void SetUp() override {
    Popups::SetUp();
    pageButton_->setPosition(kPageButton);
    pageButton_->onClick([this](engine::Node*) { ++clicksOnPage_; });
    root()->popupNode()->addChild(pageButton_);
    openPopup<FullBagMessage>(FullBagMessage::Skills);
    nodesWithoutPictures_ = root()->children().size();
  }
  void TearDown() override {
    pageButton_->removeFromParent();
    Popups::TearDown();
  }

  // Returns the number of fading pictures. Nothing else adds children to the root node during these tests.
  size_t fadingPictures() const { return root()->children().size() - nodesWithoutPictures_; }

  int clicksOnPage_ = 0;

 private:
  size_t nodesWithoutPictures_ = 0;
  const engine::Ref<engine::Button> pageButton_ = engine::Button::create("", "texture/kit/button_red.png");
};

TEST_F(FullBag, MessageNamesTheThingsForWhichThereIsNoRoom) {
  constexpr uint32_t kNoRoomFor = 269, kSkills = 532;  // text ids
  EXPECT_EQ(text("m_TipsInfo"), gameText(kNoRoomFor, GameString(kSkills)));
}

TEST_F(FullBag, MessageStaysUntilItsButtonIsTapped) {
  constexpr engine::Point kBesideMessage{10, 10};
  tap(kPageButton);
  EXPECT_EQ(clicksOnPage_, 0) << "the message must take all taps on the page below";
  drag(middleOf(kCloseButton), kBesideMessage);
  ASSERT_TRUE(find(kCloseButton)) << "the finger was lifted beside the button";
  tap(kCloseButton);
  EXPECT_FALSE(find(kCloseButton));
}

// A closed popup leaves a picture of itself on the screen, which fades out.
TEST_F(FullBag, PictureOfTheClosedMessageFadesOutAndTakesNoTaps) {
  tap(kCloseButton);
  EXPECT_EQ(fadingPictures(), 1u);
  tap(kPageButton);
  EXPECT_EQ(clicksOnPage_, 1) << "the button below the picture must react";
  run(0.4f);
  EXPECT_EQ(fadingPictures(), 0u);
}

TEST_F(Popups, EscapeClosesPopupsWithoutButtons) {
  using RedPacketShare = CHongbaoResultLayer;
  using LevelReport = CPlayerShengJiLayer;
  constexpr uint32_t kAnyShare = 60;
  openPopup<RedPacketShare>("Ingots", kAnyShare);
  run(1);  // like a player who looks at the popup first
  pressEscape();
  EXPECT_FALSE(findOpenScreen<RedPacketShare>());

  openPopup<LevelReport>();
  run(2);  // the report of a new level can't be closed at once
  pressEscape();
  EXPECT_FALSE(findOpenScreen<LevelReport>());
}

// Tests of screens that show a confirmation box before they send a request. The player has enough of everything, and
// can use all of these screens.
class ConfirmedRequests : public HubTest {
 protected:
  using Body = peer::Body;
  using Wait = GameNet::Wait;
  static constexpr uint16_t kLevel = 40;
  static constexpr uint64_t kTicketUid = 5600;
  static constexpr int32_t kWorldBoss = 9;
  static constexpr uint8_t kBossAttemptsBought = 3;

  void SetUp() override {
    HubTest::SetUp();
    addLeadHero(100);
    Data::g_player.silver = 5000000;
    Data::g_player.ingots = 100000;
    Data::g_player.smeltingPoints = 1000000;
    Data::g_player.forgePoints = 1000000;
    Data::g_player.highestOpenChapter = 3;
    Data::g_campaign.LastSelectChapter = 2;
    Data::g_player.bossAttemptsBought = kBossAttemptsBought;
    Data::g_player.vipLevel = 8;
    openHub(kLevel);
    connectTo(server_);
  }

  // Adds a pile of items to the bag.
  static void give(uint16_t itemId, uint64_t pileUid, uint32_t count) {
    auto pile = Data::CItem::CreateItem(itemId, pileUid);
    pile->SetPileNum(count);
    Data::g_player.Put(std::move(pile));
  }
  static void giveBossTickets() { give(GameNet::kBossTicket, kTicketUid, 2); }

  // Chooses a chapter on the map and taps its boss. Chapter 3 is the player's highest open one, so he has already
  // beaten the bosses of chapters 1 and 2, and can sweep them.
  static void tapBoss(int chapter) {
    Game::OpenInterface(Page::Hub);
    Game::OpenInterface(Page::StoryMap);
    endWait();
    tap(formatText("m_pMission%d", chapter - 1));
    tap("m_pBtnBoss");
  }
  // Opens the page of the world boss. If the next attack isn't possible yet, the page offers a revival.
  static void openWorldBoss(int secondsUntilNextAttack) {
    constexpr int32_t kRemainingHp = 500;
    receive(message::WorldBossState, Body().zeros(8).i32(kRemainingHp).i32(secondsUntilNextAttack).zeros(12));
    Game::OpenInterface(Page::WorldBoss);
    Data::g_events.iBossId = kWorldBoss;
  }
  // Opens the board event of the merchant, who exchanges an item of the player for other goods.
  static void openMerchant() {
    constexpr uint16_t kEvents = 1, kMerchantEvent = 115, kPriceItem = 500;
    constexpr uint32_t kSecondsLeft = 90000, kExchangesMade = 9;
    constexpr int32_t kMostExchanges = 10;
    constexpr uint64_t kPileUid = 5500;
    constexpr uint32_t kPriceItems = 5;
    give(kPriceItem, kPileUid, kPriceItems);
    const Body event = Body().u16(kMerchantEvent).u32(kSecondsLeft).u32(kExchangesMade).i32(kMostExchanges).zeros(8);
    receive(message::ListEvents, Body().u16(kEvents).raw(event.bytes()));
    openBoardEvent(kMerchantEvent);
  }

  // Lets the player tap again at once, although replies are pending.
  static void endWait() { Data::g_Loading = Data::WaitPhase::None; }
  // Returns the argument with which Request::Send was called for the request that the game has just sent.
  static Wait waitForLastRequest() {
    if (isWaitOver()) return Wait::None;
    EXPECT_EQ(Data::g_Loading, Data::WaitPhase::RequestSent);

    // To show the spinner at once, a request starts the stopwatch at the time when the spinner appears.
    const float stopwatch = Data::g_Allsec;
    if (stopwatch == Data::kSecondsBeforeSpinner) return Wait::SpinnerAtOnce;
    EXPECT_EQ(stopwatch, 0);
    return Wait::SpinnerAfterSecond;
  }
  // Returns the text of a request, as nextRequest returns it.
  static std::string requestText(peer::MessageId id, const Body& body = {}) {
    return formatText("%d/%d ", id.first, id.second) + body.bytes();
  }

  Server server_;
};

TEST_F(ConfirmedRequests, YesSendsTheRequestAndReportsItToAnalytics) {
  using GameNet::BossPayment;
  constexpr uint8_t kSwordsman = 1;
  constexpr uint16_t kBeatenChapter = 2, kOpenChapter = 3, kSecondOffer = 1, kMerchantsOffer = 1;
  constexpr peer::MessageId kBuyInspiration{19, 5};
  constexpr engine::Point kInspirationButton{82, 142};
  AnalyticsRecorder statistics;
  const struct {
    const char* name;
    std::function<void()> openConfirmationBox;
    peer::MessageId request;
    Body requestBody;
    Wait wait;
    std::vector<std::string> reports;  // as AnalyticsRecorder records them
  } cases[] = {
      {"forge a divine piece",
       [] {
         openPopup<CEquipFastForgeLayer>();
         tap("row1/m_pBtnForge");
       },
       message::ForgeDivine,
       Body().u8(kSwordsman).u8(kLevel).u16(kSecondOffer),
       Wait::SpinnerAfterSecond,
       {"快速打造 name=Li level=40 race=1"}},
      {"pay for another offer of the forge",
       [] {
         openPopup<CEquipNormalForgeLayer>();
         Data::g_player.forgeRefreshes = 2;  // further refreshes aren't free
         endWait();
         tap("m_BtnRefresh");
       },
       message::UseForge,
       Body().u8(kLevel).u8(static_cast<uint8_t>(GameNet::ForgeAction::Refresh)),
       Wait::SpinnerAfterSecond,
       {"普通打造刷新 name=Li level=40", "普通打造刷新 1 x 20"}},
      {"sweep a boss for ingots",
       [] { tapBoss(kBeatenChapter); },
       message::SweepBoss,
       Body().u16(kBeatenChapter).u16(static_cast<uint16_t>(BossPayment::Purchase)).u64(kBossAttemptsBought),
       Wait::SpinnerAfterSecond,
       {"VIP购买boss挑战次数 name=Li level=40", "BOSS战扫荡 1 x 40"}},
      {"sweep a boss for a ticket",
       [] {
         giveBossTickets();
         tapBoss(kBeatenChapter);
       },
       message::SweepBoss,
       Body().u16(kBeatenChapter).u16(static_cast<uint16_t>(BossPayment::Ticket)).u64(kTicketUid),
       Wait::SpinnerAfterSecond,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {"use a ticket for another battle against a boss",
       [] { tapBoss(kOpenChapter); },  // the player still has the tickets of the previous case
       message::UseItem,
       Body().u64(kTicketUid).u32(1),
       Wait::SpinnerAfterSecond,
       {"使用道具 name=Li level=40 goodsName=BOSS挑战券 number=1"}},
      {"buy an inspiration against the world boss",
       [=] {
         openWorldBoss(0);
         tap(kInspirationButton);
       },
       kBuyInspiration,
       Body().i32(kWorldBoss).i32(1),
       Wait::SpinnerAfterSecond,
       {"BOSS战鼓舞1次 name=Li level=40", "BOSS战鼓舞 1 x 10"}},
      {"attack the world boss again at once",
       [] {
         openWorldBoss(30);
         tap("m_pBtnRevive");
       },
       message::Revive,
       Body().i32(kWorldBoss),
       Wait::None,
       {"BOSS战复活1次 name=Li level=40", "BOSS战复活 1 x 10"}},
      {"leave the guild",
       [] {
         openPopup<CGHMemberListLayer>();
         tap("m_pBtnQuit");
       },
       message::LeaveGuild,
       Body(),
       Wait::SpinnerAtOnce,
       {}},
      {"shake the money tree five times",
       [] {
         Game::OpenInterface(Page::Mall);
         g_ShoppingMallLayer->switchTo(CShoppingMallLayer::MoneyTree);
         endWait();
         tap("m_BtnAll_s");
       },
       message::ShakeMoneyTree,
       Body().u32(5),
       Wait::SpinnerAfterSecond,
       {"连续摇钱 name=Li level=40", "连续摇钱 1 x 5"}},
      {"exchange goods with the merchant",
       [] {
         openMerchant();
         tap("row0/m_pBtn_Exchange");
       },
       message::ExchangeWithMerchant,
       Body().u16(kMerchantsOffer),
       Wait::SpinnerAtOnce,
       {}},
      {"change the opponent of the season",
       [] {
         Data::g_arena.PVPInfo.open = Data::g_arena.PVPInfo.joined = 1;
         Data::g_arena.PVPInfo.phase = 2;
         CCrossRealmLayer::open();
         tap("m_pBtnRefreshRole");
       },
       message::ChangeOpponent,
       Body(),
       Wait::SpinnerAfterSecond,
       {}},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    root()->ClosePopups();
    endWait();
    each.openConfirmationBox();
    root()->updateScreens();  // the confirmation box must also work after a refresh of the screen below
    endWait();
    statistics.lines.clear();
    tap(kYesButton);
    EXPECT_EQ(waitForLastRequest(), each.wait);
    EXPECT_EQ(nextRequest(server_, requestText(each.request)), requestText(each.request, each.requestBody));
    EXPECT_EQ(statistics.lines, each.reports);
  }
}

// Tests of popups that offer the player another attempt for a price.
class PaidAttempts : public ConfirmedRequests {
 protected:
  void SetUp() override {
    ConfirmedRequests::SetUp();
    giveBossTickets();
  }

  struct Offer {
    const char* name;
    std::function<void()> open, tapYes;
  };
  static std::vector<Offer> offers() {
    constexpr engine::Point kYesButtonOfDungeon{240, 394};
    constexpr const char* kYesButtonOfStamina = "left";
    constexpr int kOpenChapter = 3;
    static constexpr size_t kFirstDungeon = 0;
    return {{"a ticket for another battle against a boss", [] { tapBoss(kOpenChapter); }, [] { tap(kYesButton); }},
            {"stamina",
             [] {
               Screens::openSharedPopup(Screens::SharedPopup::StaminaBox);
               tap(kYesButtonOfStamina);  // leads to a second question, which names the price
             },
             [] { tap(kYesButtonOfStamina); }},
            {"another run through a dungeon",
             [] { openPopup<CResetMessageBox>(*Data::EventDungeons::of(Data::PVE_VALLEY), kFirstDungeon); },
             [] { tap(kYesButtonOfDungeon); }}};
  }

  enum Midnight { NotPassed, Passed };
  // Opens the offer and accepts it, before or after midnight. Returns whether the client sends the payment.
  static bool paysForAcceptedOffer(const Offer& offer, Midnight midnight) {
    root()->ClosePopups();
    allowNextTap();
    offer.open();
    if (midnight == Passed) NewDay::begin();
    allowNextTap();
    offer.tapYes();
    EXPECT_FALSE(findOpenScreen<CConvenientUILayer>() || findOpenScreen<CTiliZhanliPaylayer>() ||
                 findOpenScreen<CResetMessageBox>())
        << "the offer must close";
    return !isWaitOver();
  }
};

// At midnight, the player gets new free attempts, so he mustn't pay for an offer from the day before.
TEST_F(PaidAttempts, PlayerPaysForAnotherAttemptOnlyIfHeAcceptsTheOfferBeforeMidnight) {
  for (const Offer& offer : offers()) {
    EXPECT_TRUE(paysForAcceptedOffer(offer, Midnight::NotPassed)) << offer.name;
    EXPECT_FALSE(paysForAcceptedOffer(offer, Midnight::Passed)) << offer.name;
  }
}

}  // namespace
}  // namespace Halvorn
