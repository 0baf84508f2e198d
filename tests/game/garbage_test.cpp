#include <random>

#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// What a damaged or hostile server may send.
class Garbage : public HubTest {
 protected:
  // The replies look for their screens.
  void begin(int page) {
    root()->ReleaseGameInterface();
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    addLead(100);
    addEquipment(5);
    for (uint16_t i = 0; i < 5; ++i) {
      Data::g_player.AddToPile(kFirstUid + 100 + i, static_cast<uint16_t>(500 + i), 9);
    }
    goHome(60);
    Game::OpenInterface(page);
    run(0.1f);
  }

  // Numbers of all widths: ids of what the tables and the player have, counts, and extremes.
  peer::Body body() {
    constexpr int64_t kKnown[] = {0,    1,    2,         3,         5,         10,        101,
                                  105,  500,  504,       2200,      100,       1000,      1001,
                                  1004, 1100, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, UINT16_MAX};
    peer::Body body;
    for (size_t length = random_() % 3 == 0 ? random_() % 4000 : random_() % 100; body.bytes().size() < length;) {
      const auto value = static_cast<uint64_t>(random_() % 4 == 0 ? static_cast<int64_t>(random_())
                                                                  : kKnown[random_() % std::size(kKnown)]);
      constexpr size_t kWidths[] = {1, 1, 2, 2, 4, 4, 4, 8};
      body.raw(std::string_view(reinterpret_cast<const char*>(&value), kWidths[random_() % std::size(kWidths)]));
    }
    return body;
  }

  // Other bodies with --gtest_shuffle.
  std::mt19937 random_{static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed())};
};

TEST_F(Garbage, NoReplyEndsTheGame) {
  constexpr int kBodies = 50, kAreas = 25;
  std::vector<std::pair<uint8_t, uint8_t>> messages;
  for (uint8_t area = 1; area <= kAreas; ++area) {
    const uint8_t most = area == 2 ? 97 : 35;
    for (uint8_t message = 0; message < most; ++message) {
      messages.emplace_back(area, message);
    }
  }
  for (int i = 0; i < kBodies; ++i) {
    constexpr int kPages[] = {Page::Hub,       Page::Heroes,      Page::Mall,    Page::Arena,      Page::Bag,
                              Page::Skills,    Page::HeroList,    Page::Lineup,  Page::Activities, Page::Vitality,
                              Page::GuildHall, Page::Recruitment, Page::StoryMap};
    begin(kPages[static_cast<size_t>(i) % std::size(kPages)]);
    std::ranges::shuffle(messages, random_);
    for (size_t k = 0; k < messages.size(); ++k) {
      process(messages[k].first, messages[k].second, body());
      if (k % 50 != 0) continue;
      engine::director().stepWithoutDrawing(1.0f / 60);
      root()->ClosePopups();  // they pile up
    }
  }
}

}  // namespace
}  // namespace Halvorn
