#include <random>

#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// Sends messages with random bodies, as a faulty or hostile server could do.
class RandomMessages : public HubTest {
 protected:
  // Replaces the player by a new one, who has some equipment and items. Opens a page, because many messages change the
  // open screens.
  void beginNewGameOn(int page) {
    constexpr uint16_t kPieces = 5, kPiles = 5, kFirstItem = 500;
    constexpr uint32_t kItemsInPile = 9;
    constexpr uint64_t kFirstPileUid = kFirstPieceUid + 100;
    root()->ReleaseGameInterface();
    Data::g_player.ReloadAllData();
    Data::ReInitializeData();
    addLeadHero(100);
    addEquipment(kPieces);
    for (uint16_t i = 0; i < kPiles; ++i) {
      Data::g_player.AddToPile(kFirstPileUid + i, static_cast<uint16_t>(kFirstItem + i), kItemsInPile);
    }
    openHub(60);
    Game::OpenInterface(page);
    run(0.1f);
  }

  // Passes each possible message to the game, with a random body. Their order is random, too.
  void receiveAllMessages() {
    constexpr size_t kMessagesPerFrame = 50;
    std::ranges::shuffle(messages_, random_);
    for (size_t i = 0; i < messages_.size(); ++i) {
      const auto [mainId, subId] = messages_[i];
      process(mainId, subId, randomBody());
      if (i % kMessagesPerFrame != 0) continue;
      engine::director().stepWithoutDrawing(1.0f / 60);
      root()->ClosePopups();  // some messages open popups
    }
  }

 private:
  static std::vector<peer::MessageId> allMessages() {
    constexpr uint8_t kLastMainId = 25, kPlayerMainId = 2;
    constexpr uint8_t kPlayerSubIds = 97, kOtherSubIds = 35;  // higher than all existing sub ids
    std::vector<peer::MessageId> messages;
    for (uint8_t mainId = 1; mainId <= kLastMainId; ++mainId) {
      const uint8_t subIds = mainId == kPlayerMainId ? kPlayerSubIds : kOtherSubIds;
      for (uint8_t subId = 0; subId < subIds; ++subId) {
        messages.push_back({mainId, subId});
      }
    }
    return messages;
  }

  // Returns a body that consists of numbers with 1 to 8 bytes. Three of four numbers are in the list below: small
  // counts, ids that exist in the tables, unique ids of the player's things, and extreme values. Handlers reject most
  // other numbers early.
  peer::Body randomBody() {
    constexpr int64_t kLikelyNumbers[] = {0,    1,    2,         3,         5,         10,        101,
                                          105,  500,  504,       2200,      100,       1000,      1001,
                                          1004, 1100, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, UINT16_MAX};
    constexpr size_t kSizes[] = {1, 1, 2, 2, 4, 4, 4, 8};  // sizes that are common in messages appear more often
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

  std::vector<peer::MessageId> messages_ = allMessages();
  // The seed is always the same, unless the tests run with --gtest_shuffle.
  std::mt19937 random_{static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed())};
};

// If the game crashes, the stack trace shows the handler of the message.
TEST_F(RandomMessages, GameDoesntCrashOnAnyPage) {
  constexpr size_t kRounds = 50;
  constexpr int kPages[] = {Page::Hub,       Page::Heroes,      Page::Mall,    Page::Arena,      Page::Bag,
                            Page::Skills,    Page::HeroList,    Page::Lineup,  Page::Activities, Page::Vitality,
                            Page::GuildHall, Page::Recruitment, Page::StoryMap};
  for (size_t round = 0; round < kRounds; ++round) {
    beginNewGameOn(kPages[round % std::size(kPages)]);
    receiveAllMessages();
  }
}

}  // namespace
}  // namespace Halvorn
