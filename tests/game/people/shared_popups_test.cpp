#include "Classes/Base/Screens.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Drops.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

// Tests of popups that many pages open.
class SharedPopups : public HeroesTest {
 protected:
  // Gives the player this number of rewards. The last three are currencies, and the others are items.
  static void receiveRewards(uint32_t rewards, uint32_t amountInOldest) {
    constexpr uint16_t kItems[] = {500, 501, 502};
    auto& drops = Data::g_player.rewardDrops;
    drops.clear();
    for (uint32_t i = 0; i < rewards - 3; ++i) {
      drops.push_back({.id = kItems[i % 3], .count = amountInOldest + i, .kind = 0, .uid = 0});
    }
    Data::g_drops.ChallengeRewardVector = {{Thing::Honour, 120}, {Thing::Silver, 5000000}, {Thing::Ingots, 80}};
  }
};

TEST_F(SharedPopups, HelpHasTheTitleOfItsTopicOrAGeneralOne) {
  constexpr uint32_t kGeneralTitleId = 1651;
  constexpr uint64_t kDuelsBetweenServers = 10, kUnknownTopic = 11;
  openHub(kPlayerLevel);
  Screens::openSharedPopup(Screens::SharedPopup::Help, kDuelsBetweenServers);
  run(0.1f);
  saveGalleryPicture("help_topic.png");
  EXPECT_EQ(text("m_pHelpTitle"), "跨服决斗") << "the title must say \"duels between servers\"";
  tap("btnClose");
  Screens::openSharedPopup(Screens::SharedPopup::Help, kUnknownTopic);
  run(0.1f);
  EXPECT_EQ(text("m_pHelpTitle"), GameString(kGeneralTitleId));
}

TEST_F(SharedPopups, HelpAboutTheWholeGameHasAPage) {
  openHub(kPlayerLevel);
  Game::OpenInterface(Page::GameHelp);
  run(0.1f);
  saveGalleryPicture("help_guide.png");
  EXPECT_NE(text("m_pContainer"), "") << "the page must show a text";
}

// A page has room for twelve rewards. The newest ones come first.
TEST_F(SharedPopups, ReceivedRewardsAreShownOnSeveralPagesEvenIfABattleDeletesThem) {
  openHub(kPlayerLevel);
  receiveRewards(/*rewards=*/13, /*amountInOldest=*/100);
  Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
  Data::g_player.rewardDrops.clear();  // as the next battle does
  run(0.1f);
  saveGalleryPicture("rewards.png");
  EXPECT_EQ(text("m_pageLabel"), "1/2");
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2");
  EXPECT_EQ(text("m_Num"), "*100") << "this page must show the amount of the oldest reward";
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2") << "there is no third page";
}

}  // namespace
}  // namespace Halvorn
