#include "Classes/Base/Screens.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Drops.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

// Tests of popups that many pages open.
using SharedPopups = HeroesTest;

TEST_F(SharedPopups, HelpExplainsOneTopicOrTheWholeGame) {
  constexpr uint32_t kGeneralTitle = 1651;
  constexpr uint64_t kTopic = 10, kMissingTopic = 11;
  openHub(40);
  Screens::openSharedPopup(Screens::SharedPopup::Help, kTopic);
  run(0.1f);
  saveGalleryPicture("help_topic.png");
  EXPECT_NE(text("m_pHelpTitle"), GameString(kGeneralTitle)) << "the title must name the topic";
  tap("btnClose");

  Screens::openSharedPopup(Screens::SharedPopup::Help, kMissingTopic);
  run(0.1f);
  EXPECT_EQ(text("m_pHelpTitle"), GameString(kGeneralTitle)) << "without the topic, the popup explains the whole game";
  tap("btnClose");

  // A page explains the whole game, too.
  Game::OpenInterface(Page::GameHelp);
  run(0.1f);
  saveGalleryPicture("help_guide.png");
}

TEST_F(SharedPopups, ReceivedRewardsAreShownOnSeveralPages) {
  constexpr uint16_t kItems[] = {500, 501, 502};
  constexpr uint32_t kCountOfOldest = 100, kDrops = 10;  // with three currencies, one more than fits on a page
  auto& rewards = Data::g_player.rewardDrops;
  openHub(40);
  rewards.clear();
  for (uint32_t i = 0; i < kDrops; ++i) {
    rewards.push_back({.id = kItems[i % 3], .count = kCountOfOldest + i, .kind = 0, .uid = 0});
  }
  Data::g_drops.ChallengeRewardVector = {{Thing::Honour, 120}, {Thing::Silver, 5000000}, {Thing::Ingots, 80}};
  Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
  rewards.clear();  // the next battle does this, but the popup must still show the rewards
  run(0.1f);
  saveGalleryPicture("rewards.png");
  EXPECT_EQ(text("m_pageLabel"), "1/2");
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2");
  EXPECT_EQ(text("m_Num"), "*" + std::to_string(kCountOfOldest)) << "the last page has only the oldest reward";
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2") << "there is no third page";
}

}  // namespace
}  // namespace Halvorn
