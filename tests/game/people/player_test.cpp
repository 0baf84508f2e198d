#include "Classes/Base/GuideMask.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Requests/People.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "Classes/UI/Campaign/SweepResult.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "tests/game/heroes/HeroesTest.h"
#include "tests/peer/Messages.h"

namespace Halvorn {
namespace {

using LevelReport = CPlayerShengJiLayer;  // report of a new level

class People : public HeroesTest {
 protected:
  static constexpr uint16_t kAnyLevel = 5;
  static constexpr const char *kSwordSlot = "m_pWipe", *kRankingButton = "m_pBtnRank";
  static constexpr uint16_t kBoots = 1001;
  static constexpr uint32_t kInvalidTextTip = 286;

  // The same button opens the input for the signature and saves the signature.
  static constexpr const char *kEditSignature = "m_BtnChangeSign", *kSaveSignature = kEditSignature;
  static constexpr const char *kSignatureInput = "m_pInputSign", *kNameInput = "m_pInputName";
  static constexpr const char *kChangeNameButton = "m_pBtnChangeName", *kSaveNameButton = "m_pBtnMakeSure";

  // Title of the popup that announces a new feature, and its levels.
  static constexpr const char *kFeatureTitle = "mTitle", *kGoToFeatureButton = "mBtnGo";
  static constexpr const char* kCloseAnnouncementButton = "mBtnClose";
  static constexpr const char *kArena = "论剑", *kLineupSlot = "布阵", *kAdventures = "奇遇";
  static constexpr uint16_t kLevelOfArena = 8, kLevelOfLineupSlot = 10, kLevelOfAdventures = 20, kLevelOfAcupoints = 30;

  // Receives an announcement of the server. `kind` decides where it appears.
  enum AnnouncementKind : int32_t { FromGameMaster = 1, Repeated = 2, ShownOnce = 4, Unknown = 5 };
  static void receiveAnnouncement(AnnouncementKind kind, const std::string& text) {
    receive(message::Announcement, peer::Body().i32(kind).raw(text).u8(0));
  }
  // The game announces only the features of levels above this one. The hub reads the level from the saved file.
  static void setLastAnnouncedLevel(uint16_t level) {
    guideFlags[LastAnnouncedLevel] = level;
    guideFlags[AnnouncedRole] = static_cast<uint16_t>(Data::g_player.roleId);
    g_WriteGuideNum();
  }
  static void announceNewFeature() { announceNewFunction(); }
  static void openAnnouncementOfAcupoints() {
    openPopup<COpenFunctionLayer>(*tables().openFunctionData.find(kLevelOfAcupoints));
  }

  // Makes the beginner's guide active. It opens when the next report of a new level closes.
  static void beginGuide() { g_guide.GuideId = 2010; }  // a step of its first sequence
  static bool isGuideOpen() { return g_pGrayBackground != nullptr; }
  static void skipGuide() { CGrayBackground::confirmClose(); }

  static void returnToHub() {
    Game::OpenInterface(Page::Battle);
    Game::OpenInterface(Page::Hub);
  }
  // Opens the popup about the player, where he can change his name and his signature.
  static void openPlayerInfo() {
    openHub(5);
    tap("portrait");
    run(0.2f);
  }
  enum SignatureReply : uint8_t { Refused = 0, Accepted = 1 };
  static void receiveReplyToSignature(SignatureReply reply) {
    receive(message::SetSignature, peer::Body().u8(reply));
    allowNextTap();
  }
  static void receiveNewName(uint32_t roleId, const char* name) {
    constexpr size_t kNameSize = 24;  // bytes
    receive(message::Rename, peer::Body().u32(roleId).text(name, kNameSize));
  }
  static constexpr const char* kOtherPlayer = "云边鹤";
  static constexpr uint8_t kLevelOfHisSword = 12;
  // Receives the hero of another player, and opens the popup that shows him.
  static void receiveHeroWithSwordAndBoots() {
    constexpr size_t kSword = 0, kLastPiece = 9;  // indexes of equipment
    GameNet::_SDetailPlayerInfo player{.roleId = 7, .mountLevel = 3, .heroId = 2, .level = 60};
    std::strcpy(player.name, kOtherPlayer);
    player.combatPower = 4321;
    player.properties[Data::PROPERTY_LOW_ATTACK] = 103.9f;
    player.properties[Data::PROPERTY_HIGH_ATTACK] = 155.2f;
    player.equips[kSword].id = 103;
    player.equips[kSword].enhanceLevel = kLevelOfHisSword;
    player.equips[kLastPiece].id = kBoots;
    receive(message::ShowPlayer, peer::Body().raw(peer::bytesOf(player)));
    run(0.2f);
  }
  // Opens the page with the rankings. It begins with a list of equipment, in which the player has to choose a kind.
  static void openRankings() {
    tap(kRankingButton);
    run(0.1f);
    tap("m_pBoots");
    allowNextTap();
  }
  // Receives a ranking of boots that contains only the pair of another player.
  static void receiveRankingOfBoots() {
    constexpr uint8_t kIsFirstPart = 1, kIsLastPart = 1;
    constexpr uint16_t kGroups = 1, kKindOfBoots = 10, kPieces = 1;
    GameNet::_t_SDBEquipRankInfo boots{.id = kBoots, .score = 321, .divine = {1}};
    std::strcpy(boots.owner, kOtherPlayer);
    peer::Body ranking;
    ranking.u8(kIsFirstPart).u8(kIsLastPart).zeros(1).u16(kGroups);
    ranking.u16(kKindOfBoots).u16(kPieces).raw(peer::bytesOf(boots));
    receive(message::EquipmentRanking, ranking);
    allowNextTap();
  }
  // Taps a place without a button. This closes the report of a new level.
  static void tapMiddle() { tap(engine::Point{240, 400}); }
  static void openAndCloseLevelReport() {
    openPopup<LevelReport>();
    run(2);  // the report can't be closed at once
    tapMiddle();
  }
  static void openAndCloseIdleReport() {
    constexpr bool kIsSweep = false;
    showIdleResult({}, {}, kIsSweep);
    run(0.5f);
    tap("m_BtnClose");
    run(0.5f);
  }
};

TEST_F(People, OnlyValidSignaturesAreSent) {
  constexpr uint32_t kTooLongTip = 794;
  constexpr std::string_view kLongSignature = "一二三四五六七八九十一二三四五六七八九十一二";
  static_assert(kLongSignature.size() > GameNet::kLongestSignature);
  openPlayerInfo();
  saveGalleryPicture("player_info.png");
  tap(kEditSignature);
  type(kSignatureInput, std::string(kLongSignature));
  tap(kSaveSignature);
  EXPECT_TRUE(wasTipShown(kTooLongTip));

  type(kSignatureInput, "GM");
  tap(kSaveSignature);
  EXPECT_TRUE(wasTipShown(kInvalidTextTip)) << "only game masters may use this word";
  EXPECT_FALSE(hasSentRequest());

  type(kSignatureInput, std::string(GameNet::kLongestSignature, 'a'));
  tap(kSaveSignature);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(People, NameCannotBeChangedWhileThePlayerEditsHisSignature) {
  constexpr uint32_t kSaveSignatureFirst = 1480;
  openPlayerInfo();
  tap(kEditSignature);
  tap(kChangeNameButton);
  EXPECT_TRUE(wasTipShown(kSaveSignatureFirst));
}

TEST_F(People, SignatureChangesOnceTheServerAccepts) {
  openPlayerInfo();
  tap(kEditSignature);
  type(kSignatureInput, "山高水长");
  tap(kSaveSignature);
  receiveReplyToSignature(Refused);
  EXPECT_TRUE(find(kSignatureInput)) << "the input must stay open, so that the player can try again";
  tap(kSaveSignature);
  receiveReplyToSignature(Accepted);
  EXPECT_FALSE(find(kSignatureInput));
  EXPECT_EQ(Data::g_player.signature, "山高水长");
}

TEST_F(People, InvalidNewNameIsRefused) {
  constexpr uint32_t kTooShortTip = 448, kTooLongTip = 122;
  constexpr size_t kFewestBytes = 4, kMostBytes = 18;
  const std::string shortName(kFewestBytes - 1, 'a'), longName(kMostBytes + 1, 'a');
  const std::pair<std::string, uint32_t> namesAndTips[] = {
      {"", kTooShortTip}, {shortName, kTooShortTip}, {longName, kTooLongTip}, {"with spaces", kInvalidTextTip}};
  openPlayerInfo();
  tap(kChangeNameButton);
  run(0.1f);
  saveGalleryPicture("rename.png");
  for (const auto& [name, tip] : namesAndTips) {
    type(kNameInput, name);
    tap(kSaveNameButton);
    EXPECT_TRUE(wasTipShown(tip)) << name;
    forgetTips();
  }
}

TEST_F(People, NewNameIsRefusedIfThePlayerHasTooFewIngots) {
  constexpr uint32_t kNotEnoughIngotsTip = 172, kPrice = 200;
  openPlayerInfo();
  Data::g_player.ingots = kPrice - 1;
  tap(kChangeNameButton);
  run(0.1f);
  type(kNameInput, "慕容晚晴");
  tap(kSaveNameButton);
  EXPECT_TRUE(wasTipShown(kNotEnoughIngotsTip));
}

TEST_F(People, NewNameAppearsOnceTheServerSendsIt) {
  const uint32_t ownRole = Data::g_player.roleId, otherRole = ownRole + 1;
  Data::g_player.name = "旧名";
  openPlayerInfo();
  tap(kChangeNameButton);
  receiveNewName(otherRole, "别人");
  EXPECT_EQ(Data::g_player.name, "旧名") << "another player has changed his name";

  receiveNewName(ownRole, "慕容晚晴");
  EXPECT_EQ(text("m_Name"), "慕容晚晴");
  EXPECT_FALSE(find(kNameInput)) << "the input for the name must close";
}

TEST_F(People, HeroOfAnotherPlayerIsShownWithHisNameAndEquipment) {
  const auto isFilled = [](const std::string& slot) { return find(slot + "/btnInfo") != nullptr; };
  openHub(kAnyLevel);
  receiveHeroWithSwordAndBoots();
  saveGalleryPicture("other_hero.png");
  EXPECT_EQ(text("m_PRoleName"), kOtherPlayer);
  EXPECT_THAT(text(kSwordSlot), testing::HasSubstr("+" + std::to_string(kLevelOfHisSword)));
  EXPECT_TRUE(isFilled("m_pBoots"));
  EXPECT_FALSE(isFilled("m_pHat")) << "the hero wears no hat";
}

TEST_F(People, EquipmentOfAnotherPlayersHeroCannotBeEnhanced) {
  constexpr const char *kScore = "m_pEquipScore", *kEnhanceButton = "m_btnQiangHua";
  openHub(kAnyLevel);
  receiveHeroWithSwordAndBoots();
  tap(std::string(kSwordSlot) + "/btnInfo");
  run(0.1f);
  EXPECT_TRUE(find(kScore)) << "the popup about the sword must open";
  EXPECT_FALSE(find(kEnhanceButton));
}

TEST_F(People, ReportOfANewLevelIsFollowedByItsFeatures) {
  const auto isReportOpen = [] { return findOpenScreen<LevelReport>() != nullptr; };
  const auto reportedLevels = [] { return text("m_pLastLevel") + ">" + text("m_pLevel"); };
  openHub(4);
  setLastAnnouncedLevel(4);
  Data::g_people.lastLevelReport = {.level = 4, .places = 3, .stamina = 100};
  Data::g_player.stamina = 170;  // the player has drunk wine, which is no reason for a report
  Game::OpenInterface(Page::Battle);
  reportNewLevel();
  EXPECT_FALSE(isReportOpen()) << "the level hasn't changed";
  Game::OpenInterface(Page::Heroes);
  Data::g_player.SetLevel(5);
  reportNewLevel();
  EXPECT_FALSE(isReportOpen()) << "the report must wait until the player is on the battle page";

  openPopup<LevelReport>();
  run(0.5f);
  tapMiddle();                  // ignored, because the report has just opened
  Data::g_player.stamina = 60;  // less than in the last report, because a sweep has cost some
  run(2);
  saveGalleryPicture("level_report.png");
  EXPECT_EQ(reportedLevels(), "4>5") << "the report must still be open, because the tap has come too early";
  Data::g_player.level = 10;
  root()->updateScreens();
  EXPECT_EQ(reportedLevels(), "4>10") << "the open report includes further levels";
  EXPECT_FALSE(find("m_pGreenArrow2")) << "the arrow only appears if the stamina has risen";

  // Each feature has its own popup.
  tapMiddle();
  run(0.1f);
  EXPECT_EQ(text("mTitle"), "论剑") << "a popup must announce the arena, which level 8 opens";
  tap("mBtnClose");
  run(0.5f);
  saveGalleryPicture("new_feature.png");
  EXPECT_EQ(text("mTitle"), "布阵") << "a popup must announce the slot of the lineup, which level 10 opens";

  // A short flash also announces a new level. It waits until the popup with the new feature is closed. In this time,
  // the report opens.
  flashNewLevel();
  openAndCloseLevelReport();
  tap("mBtnGo");
  EXPECT_EQ(shownPage(), Page::Lineup);
  run(1);
  EXPECT_FALSE(findOpenScreen<CLevelUpLayer>()) << "the flash must not appear after the report";
}

// A popup reports each new level. Usually, the features of this level are announced as soon as the popup closes.
TEST_F(People, NewFeatureIsAnnouncedAfterTheGuide) {
  setLastAnnouncedLevel(kLevelOfLineupSlot - 1);
  openHub(kLevelOfLineupSlot);
  beginGuide();
  openAndCloseLevelReport();
  EXPECT_TRUE(isGuideOpen()) << "the guide must continue after the report of the new level";
  EXPECT_FALSE(find(kFeatureTitle)) << "the announcement must wait until the guide has closed";
  skipGuide();
  EXPECT_EQ(text(kFeatureTitle), kLineupSlot);
}

// Idle battles can raise the player's level while he is away. So the features of a new level are announced when he
// closes the report of these battles.
TEST_F(People, NewFeatureIsAnnouncedOnceAfterAReportOfIdleBattles) {
  setLastAnnouncedLevel(kLevelOfAdventures - 1);
  openHub(kLevelOfAdventures);
  openAndCloseIdleReport();
  EXPECT_EQ(text(kFeatureTitle), kAdventures);
  tap(kCloseAnnouncementButton);
  openAndCloseIdleReport();
  EXPECT_FALSE(find(kFeatureTitle)) << "the next report must announce nothing";
}

TEST_F(People, SecondRoleGetsAnAnnouncementThatTheFirstOneHasSeen) {
  constexpr uint32_t kSecondRole = 2;
  setLastAnnouncedLevel(kLevelOfArena);  // the first role has seen the announcement of the arena
  openHub(kLevelOfArena);

  // The player leaves the game and logs in with another role. Then this role reaches the level of the arena.
  root()->ReleaseGameInterface();
  Data::g_player.roleId = kSecondRole;
  openHub(kLevelOfArena - 1);
  Data::g_player.level = kLevelOfArena;
  announceNewFeature();
  EXPECT_EQ(text(kFeatureTitle), kArena);
}

// Only the lead hero has acupoints.
TEST_F(People, AnnouncementOfTheAcupointsLeadsToTheLeadHero) {
  constexpr int kFirstPartner = 0;
  constexpr const char* kShownOnlyForLeadHero = "m_equipLayer";
  const auto isLeadHeroShown = [] { return find(kShownOnlyForLeadHero) != nullptr; };
  openHub(kLevelOfAcupoints);
  openPartner(kFirstPartner);
  ASSERT_FALSE(isLeadHeroShown());
  openAnnouncementOfAcupoints();
  tap(kGoToFeatureButton);
  EXPECT_TRUE(isLeadHeroShown());
}

// The hub shows some announcements again and again, and others only once.
TEST_F(People, RepeatedAnnouncementIsStoredApartFromOneThatIsShownOnce) {
  const std::string &repeatedText = Data::g_hub.NormalAnnounce, &textShownOnce = Data::g_hub.PlayerAnnounce;
  receiveAnnouncement(Repeated, "一条消息");
  receiveAnnouncement(ShownOnce, "一位少侠");
  EXPECT_EQ(repeatedText, "一条消息");
  EXPECT_EQ(textShownOnce, "一位少侠");
}

TEST_F(People, AnnouncementOfAnUnknownKindIsIgnored) {
  receiveAnnouncement(Unknown, "无人知晓");
  EXPECT_EQ(Data::g_hub.NormalAnnounce, "");
  EXPECT_EQ(Data::g_hub.PlayerAnnounce, "");
}

TEST_F(People, BannerCutsLongAnnouncements) {
  constexpr size_t kMostBytes = 255;
  openHub(kAnyLevel);
  std::string longText;
  while (longText.size() <= kMostBytes) {
    longText += "Maintenance tonight! ";
  }
  receiveAnnouncement(FromGameMaster, longText);
  run(20);  // until the text fills the banner
  saveGalleryPicture("banner.png");
  EXPECT_EQ(text("m_text"), longText.substr(0, kMostBytes));
}

TEST_F(People, NewAnnouncementInTheBannerReplacesTheFormerOne) {
  constexpr float kSecondsOfOneAnnouncement = 33;
  const auto banner = [] { return root()->find("m_text"); };
  receiveAnnouncement(FromGameMaster, "旧公告");
  receiveAnnouncement(FromGameMaster, "新公告");
  EXPECT_EQ(text(banner()), "新公告");
  run(kSecondsOfOneAnnouncement);
  EXPECT_FALSE(banner()) << "the former announcement must not follow";
}

TEST_F(People, SoundSettingsAreSaved) {
  // The file has a byte for the music, and one for the sound effects.
  const auto savedSettings = [] { return engine::files::read(engine::files::writablePath() + "Music.bin"); };
  openHub(kAnyLevel);
  Game::OpenInterface(Page::Settings);
  run(0.1f);
  saveGalleryPicture("settings.png");
  tap("m_BtnMusic");
  EXPECT_EQ(savedSettings(), (engine::Bytes{0, 1})) << "only the music is off";
  tap("m_BtnMusic");
  tap("m_BtnEffect");
  EXPECT_EQ(savedSettings(), (engine::Bytes{1, 0})) << "only the sound effects are off";
  tap("m_BtnEffect");  // on again, for the other tests
}

TEST_F(People, BoardOpensOnceByItselfAndShowsEventsAndTheNotice) {
  constexpr uint32_t kEnded = 2186, kJoin = 1130;  // text ids
  constexpr uint16_t kUnknownEvent = 999;
  constexpr uint32_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
  openHub(5);
  engine::setClock(1000);
  NoticeParser::inst().enabled = true;
  returnToHub();
  EXPECT_TRUE(find("m_lbFunTitle")) << "the board opens by itself";
  const auto event = [](uint16_t id, uint32_t secondsLeft) {
    return std::string(peer::bytesOf(GameNet::_SActivityConfigInfo{.id = id, .secondsLeft = secondsLeft}));
  };
  const std::string longEvent = event(2, kDay + kHour + kMinute + 1), shortEvent = event(101, 59);
  constexpr uint16_t kEvents = 3;
  receive(message::ListEvents,
          peer::Body().u16(kEvents).raw(event(kUnknownEvent, kMinute)).raw(longEvent).raw(shortEvent));
  run(0.1f);
  saveGalleryPicture("board.png");
  EXPECT_TRUE(text("row0/time").ends_with("1天1小时1分"));
  EXPECT_TRUE(text("row1/time").ends_with("59秒"));
  EXPECT_FALSE(find("row2")) << "the board omits an event that the configuration tables don't contain";

  // The second event ends.
  engine::setClock(1059);
  run(1.1f);
  EXPECT_EQ(text("row1/time"), "");
  EXPECT_EQ(text("row1/join"), GameString(kEnded));
  EXPECT_EQ(text("row0/join"), GameString(kJoin));
  engine::releaseClock();
  allowNextTap();
  tap("btnClose");
  returnToHub();
  EXPECT_FALSE(find("m_lbFunTitle")) << "the board opens by itself only once";
  allowNextTap();

  tap("m_pBtnNotice");
  NoticeParser::inst().lines = {{{.size = 18, .color = {237, 237, 195}, .text = "今晚维护"}}};
  run(0.5f);
  saveGalleryPicture("notice.png");
  EXPECT_EQ(text("notice"), "今晚维护") << "the notice can arrive while the board is open";
  NoticeParser::inst().lines.clear();
}

TEST_F(People, PlayerChoosesTheKindOfEquipmentInTheRanking) {
  constexpr const char *kBootsButton = "m_pBoots", *kSwordsButton = "m_pWipe";  // in the list of kinds
  constexpr const char* kListOfKindsButton = "m_pBtnEquipRank";
  openHub(kAnyLevel);
  tap(kRankingButton);  // opens the ranking with the list of kinds
  run(0.1f);
  saveGalleryPicture("rank_kinds.png");
  tap(kBootsButton);
  EXPECT_FALSE(find(kBootsButton)) << "the list of kinds must close after the choice";
  receiveRankingOfBoots();
  saveGalleryPicture("rank_boots.png");
  EXPECT_THAT(text("row0"), testing::HasSubstr(kOtherPlayer));

  tap(kListOfKindsButton);  // opens the list again
  EXPECT_TRUE(find(kSwordsButton)) << "the player must be able to choose another kind";
  tap(kSwordsButton);
  EXPECT_FALSE(find("row0")) << "the boots must disappear, although the ranking of swords hasn't arrived yet";
}

TEST_F(People, RankingOfGuildsIsClosedBelowLevel18) {
  constexpr uint32_t kOpensAtLevel18 = 876;
  constexpr const char* kGuildsTab = "m_pBtnMemberRank";
  openHub(17);
  openRankings();
  tap(kGuildsTab);
  EXPECT_TRUE(wasTipShown(kOpensAtLevel18));
}

TEST_F(People, AllScreensCloseWhenThePlayerIsKicked) {
  constexpr int32_t kKicked = 4;  // reason of a refusal
  constexpr uint16_t kRedPackets = 1;
  // Returns the nodes of all open screens.
  const auto openNodes = [] {
    std::vector<engine::Node*> nodes;
    for (const engine::Node* parent : {static_cast<engine::Node*>(root()), root()->barNode(), root()->popupNode()}) {
      for (const auto& child : parent->children()) {
        nodes.push_back(child.get());
      }
    }
    return nodes;
  };
  const std::vector<engine::Node*> nodesBefore = openNodes();
  for (const char* button : {"portrait", "mail", "chat", "board", "m_pBtnRank"}) {
    SCOPED_TRACE(button);
    openHub(5);
    tap(button);
    run(0.2f);
    EXPECT_FALSE(root()->popupNode()->children().empty());

    // An announcement, red packets and a new level also add nodes, but not to the popups.
    receiveAnnouncement(FromGameMaster, "维护");
    receive(message::ListRedPackets, peer::Body().u16(kRedPackets).zeros(100));
    flashNewLevel();
    EXPECT_NE(openNodes(), nodesBefore);

    receive(message::Refused, peer::Body().i32(kKicked));
    run(0.1f);
    EXPECT_TRUE(root()->popupNode()->children().empty());
    run(2.5f);
    EXPECT_EQ(openNodes(), nodesBefore) << "all screens must close, and the login page must not open by itself";

    // Ends the kicked player's state, as the next login does.
    root()->setStatus(Game::CRootScene::Idle);
    GameNet::g_bKicked = false;
  }

  openHub(5);
  Data::g_Loading = Data::WaitPhase::None;
  tap("mail");
  EXPECT_TRUE(find("m_pList")) << "after the next login, popups must open again";
}

}  // namespace
}  // namespace Halvorn
