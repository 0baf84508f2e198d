#include <random>

#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// Messages with random bodies, such as a damaged or hostile server may send.
class RandomMessages : public HubTest {
 protected:
  // Starts with a new player who owns some things, and opens a page, because many messages change the open screens.
  void begin(int page) {
    constexpr uint16_t kKinds = 5, kFirstItem = 500;
    constexpr uint32_t kItemsInPile = 9;
    root()->ReleaseGameInterface();
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    addLead(100);
    addEquipment(kKinds);
    for (uint16_t i = 0; i < kKinds; ++i) {
      Data::g_player.AddToPile(kFirstUid + 100 + i, static_cast<uint16_t>(kFirstItem + i), kItemsInPile);
    }
    goHome(60);
    Game::OpenInterface(page);
    run(0.1f);
  }

  // Returns a body of numbers of all sizes. Most of them are counts, extreme values, or ids of things that the tables
  // contain or the player owns.
  peer::Body randomBody() {
    constexpr int64_t kLikelyNumbers[] = {0,    1,    2,         3,         5,         10,        101,
                                          105,  500,  504,       2200,      100,       1000,      1001,
                                          1004, 1100, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, UINT16_MAX};
    constexpr size_t kSizes[] = {1, 1, 2, 2, 4, 4, 4, 8};
    const bool isLong = random_() % 3 == 0;
    const size_t length = random_() % (isLong ? 4000 : 100);

    peer::Body body;
    while (body.bytes().size() < length) {
      const bool isAnyNumber = random_() % 4 == 0;
      const int64_t number =
          isAnyNumber ? static_cast<int64_t>(random_()) : kLikelyNumbers[random_() % std::size(kLikelyNumbers)];
      const size_t size = kSizes[random_() % std::size(kSizes)];
      body.raw(peer::bytesOf(number).substr(0, size));
    }
    return body;
  }

  // The seed is always the same, unless the tests run with --gtest_shuffle.
  std::mt19937 random_{static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed())};
};

TEST_F(RandomMessages, DontCrashTheGame) {
  constexpr size_t kRounds = 50;
  constexpr uint8_t kMainIds = 25, kLoginMainId = 2;
  constexpr int kPages[] = {Page::Hub,       Page::Heroes,      Page::Mall,    Page::Arena,      Page::Bag,
                            Page::Skills,    Page::HeroList,    Page::Lineup,  Page::Activities, Page::Vitality,
                            Page::GuildHall, Page::Recruitment, Page::StoryMap};
  struct MessageIds {
    uint8_t mainId, subId;
  };
  std::vector<MessageIds> messages;
  for (uint8_t mainId = 1; mainId <= kMainIds; ++mainId) {
    const uint8_t subIds = mainId == kLoginMainId ? 97 : 35;
    for (uint8_t subId = 0; subId < subIds; ++subId) {
      messages.push_back({mainId, subId});
    }
  }

  for (size_t round = 0; round < kRounds; ++round) {
    begin(kPages[round % std::size(kPages)]);
    std::ranges::shuffle(messages, random_);
    for (size_t i = 0; i < messages.size(); ++i) {
      process(messages[i].mainId, messages[i].subId, randomBody());
      if (i % 50 != 0) continue;
      engine::director().stepWithoutDrawing(1.0f / 60);
      root()->ClosePopups();  // some messages open popups
    }
  }
}

}  // namespace
}  // namespace Halvorn
