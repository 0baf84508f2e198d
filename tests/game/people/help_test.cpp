/*
 * Opens the help popup and the popup of received rewards as a player would see them, and checks
 * their titles and pages.
 */
#include "Classes/Base/Screens.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Drops.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

class HelpTest : public HeroesTest {};

TEST_F(HelpTest, TellsAboutATopicAndTheWholeGame) {
  goHome(40);
  Screens::openSharedPopup(Screens::SharedPopup::Help, 10);
  run(0.1f);
  saveGalleryPicture("help_topic.png");
  // Text 1651 is the title that an unknown topic falls back to, so a known topic must show another
  // one.
  EXPECT_NE(text("m_pHelpTitle"), GameString(1651));
  tap("btnClose");
  Screens::openSharedPopup(Screens::SharedPopup::Help, 11);  // no such topic
  run(0.1f);
  EXPECT_EQ(text("m_pHelpTitle"), GameString(1651));
  tap("btnClose");
  Game::OpenInterface(Page::GameHelp);
  run(0.1f);
  saveGalleryPicture("help_guide.png");
}

TEST_F(HelpTest, PagesThroughWhatTheLastAwardBrought) {
  goHome(40);
  Data::g_player.rewardDrops.clear();
  // The ids repeat after three drops, but the counts 100 to 109 differ and so identify each drop.
  for (uint16_t i = 0; i < 10; ++i) {
    Data::g_player.rewardDrops.push_back(
        {.id = static_cast<uint16_t>(500 + i % 3), .count = 100u + i, .kind = 0, .uid = 0});
  }
  Data::g_drops.ChallengeRewardVector = {{Thing::Honour, 120}, {Thing::Silver, 5000000}, {Thing::Ingots, 80}};
  Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
  // The open popup must still show these drops after the player's list is emptied.
  Data::g_player.rewardDrops.clear();  // by the next battle
  run(0.1f);
  saveGalleryPicture("rewards.png");
  // The nine newer drops fill the first page, which leaves the one with count 100 for the second.
  EXPECT_EQ(text("m_pageLabel"), "1/2");
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2");
  EXPECT_EQ(text("m_Num"), "*100") << "the oldest stands alone";
  // On the last page, another tap must not wrap around to the first.
  tap("m_BtnNext");
  EXPECT_EQ(text("m_pageLabel"), "2/2");
}

}  // namespace
}  // namespace Halvorn
