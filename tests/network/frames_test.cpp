#include "Classes/NetWork/Frames.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstring>
#include <random>

#include "Classes/Core/Logger.h"
#include "Classes/NetWork/Reader.h"
#include "Classes/NetWork/Rewards.h"
#include "tests/network/Server.h"
#include "tests/support/TemporaryFolder.h"

namespace Halvorn::Net {
namespace {

// Ids of messages whose meaning isn't important here.
constexpr int kMainId = 2, kSubId = 7, kOtherSubId = 22;

class FramesTest : public testing::Test {
 protected:
  FramesTest() {
    KeyBlock block;
    std::ranges::copy(Server::keyBlock(), block.begin());
    frames_.ReadKey(block, {'1', 'A', '2', 'B', '3', 'C', '4', 0});
  }

  // Returns the frame in which the client sends a message, or "" if it writes none. Stores the result of FormatSend.
  std::string format(int subId, const std::string& body, size_t room = 65536) {
    _SNetPacket* packet = pool_.ExtractFreePacket(static_cast<uint16_t>(body.size()));
    packet->mainId = kMainId;
    packet->subId = static_cast<uint8_t>(subId);
    std::ranges::copy(body, packet->body());

    std::string frame(room, '\0');
    formatResult_ = frames_.FormatSend(*packet, reinterpret_cast<uint8_t*>(frame.data()), room);
    pool_.ReleasUsedPacket(packet);
    return frame.substr(0, std::max(formatResult_, 0));
  }

  // Parses received bytes. Returns the body lengths of the messages that they contain.
  std::vector<int> parse(const std::string& received) {
    std::vector<uint8_t> bytes(received.begin(), received.end());
    parsed_ = frames_.ParseRecv(bytes.data(), bytes.size(), pool_, packets_);

    std::vector<int> bodyLengths;
    for (_SNetPacket* packet : std::exchange(packets_, {})) {
      EXPECT_EQ(packet->mainId, kMainId);
      EXPECT_EQ(packet->subId, kSubId);
      bodyLengths.push_back(packet->bodyLength);
      pool_.ReleasUsedPacket(packet);
    }
    return bodyLengths;
  }

  // Frame of an empty message. Each frame contains its number on the connection. The first one has the number 0.
  const std::string emptyFrameWithNumber1_ = hex("74 56 38 14 77 56 42 44 47 48 3f 44 2b 42");

  Frames frames_;
  CNetMemoryPool pool_{1, 65536};
  int formatResult_ = 0;
  Frames::Parsed parsed_{};
  std::vector<_SNetPacket*> packets_;
};

// The frames in this test were computed by hand.
TEST_F(FramesTest, SentMessagesHaveKnownFrames) {
  EXPECT_EQ(format(kOtherSubId, hex("01")), hex("75 56 39 14 77 56 53 44 46 48 48 38 a0 e7 c9"));
  EXPECT_EQ(format(kSubId, ""), emptyFrameWithNumber1_);
}

// Somebody has encrypted these frames by hand. So the test also notices a fault that client and test servers share.
TEST_F(FramesTest, ReceivedFramesAreDecrypted) {
  const std::string message7WithoutBody = hex("04 00 46 40 43 44");
  const std::string message54WithNumber600 = hex("06 00 77 40 41 44 19 40");
  const std::string frames = message7WithoutBody + message54WithNumber600;
  std::vector<uint8_t> received(frames.begin(), frames.end());
  EXPECT_EQ(frames_.ParseRecv(received.data(), received.size(), pool_, packets_).bytes, received.size());

  ASSERT_EQ(packets_.size(), 2u);
  EXPECT_EQ(packets_[0]->mainId, kMainId);
  EXPECT_EQ(packets_[0]->subId, 7);
  EXPECT_EQ(packets_[0]->bodyLength, 0);

  EXPECT_EQ(packets_[1]->subId, 54);
  EXPECT_EQ(Reader(*packets_[1]).U16(), 600);
}

TEST_F(FramesTest, AFrameIsOnlyWrittenIfThereIsRoomForIt) {
  const size_t frameSize = format(kSubId, "body").size();
  EXPECT_EQ(format(kSubId, "body", /*room=*/frameSize).size(), frameSize);
  EXPECT_EQ(format(kSubId, "body", /*room=*/frameSize - 1), "");
  EXPECT_EQ(formatResult_, Frames::kNoRoom);
}

TEST_F(FramesTest, ASentBodyHasAtMost4095Bytes) {
  constexpr size_t kBytesAroundBody = 14;  // length and number of the frame, ids, length of the body, checksum
  EXPECT_EQ(format(kSubId, std::string(4095, 'x')).size(), 4095 + kBytesAroundBody);
  EXPECT_EQ(format(kSubId, std::string(4096, 'x')), "");
  EXPECT_EQ(formatResult_, Frames::kBodyTooLong);
}

// Each frame contains its number. The first one has the number 0.
TEST_F(FramesTest, OnlyWrittenFramesAreNumbered) {
  format(kSubId, "this frame has the number 0");
  format(kSubId, "this frame isn't written, because there is no room for it", /*room=*/0);
  format(kSubId, std::string(5000, 'x'));  // isn't written either, because it is too long
  EXPECT_EQ(format(kSubId, ""), emptyFrameWithNumber1_);
}

TEST_F(FramesTest, InvalidFramesAreSkippedAndLoggedOnce) {
  const TemporaryFolder folder;
  Logger::setFolder(folder.path / "");
  Logger::initializeLogger();
  constexpr int kLongestBody = 4096;
  const std::string valid = Server::frame(kMainId, kSubId, "abc"), longestBody(kLongestBody, 'x');
  const auto frameWithBodyLength = [](int bodyLength, const std::string& body) {
    return Server::frame(kMainId, kSubId, body, bodyLength);
  };
  const struct {
    const char* label;
    std::string received;
    std::vector<int> bodyLengths;
    size_t unparsedBytes;
  } kCases[] = {
      {"two frames", valid + valid, {3, 3}, 0},
      {"half of a length", valid + valid.substr(0, 1), {3}, 1},
      {"an incomplete frame", valid + valid.substr(0, 8), {3}, 8},
      {"the longest body", frameWithBodyLength(kLongestBody, longestBody) + valid, {kLongestBody, 3}, 0},
      {"a body that is too long", frameWithBodyLength(kLongestBody + 1, longestBody) + valid, {3}, 0},
      {"a body longer than its frame", frameWithBodyLength(4, "abc") + valid, {3}, 0},
      {"a body shorter than its frame", frameWithBodyLength(2, "abc") + valid, {2, 3}, 0},
      {"frames without a header", Server::rawFrame("abc") + Server::rawFrame("") + valid, {3}, 0},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(parse(c.received), c.bodyLengths) << c.label;
    EXPECT_EQ(parsed_.stopReason, Frames::Parsed::FrameIncomplete) << c.label;
    EXPECT_EQ(c.received.size() - parsed_.bytes, c.unparsedBytes) << c.label;
  }

  constexpr int kImpossibleLength = 4101;
  EXPECT_EQ(parse(valid + Server::rawFrame("", kImpossibleLength) + valid), std::vector{3});
  EXPECT_EQ(parsed_.stopReason, Frames::Parsed::Broken) << "nothing after this length can be read";

  Logger::uninitializeLogger();
  Logger::setFolder("");
  const std::string byteOrderMark = "[^[]*", error = "\\[E\\][^\n]*\n", warning = "\\[W\\][^\n]*\n";
  const std::string errorAboutLongestBody = "\\[E\\]Assert failed: PacketSize[^\n]*\n" + error;
  const std::string errorAboutImpossibleLength = error;
  EXPECT_THAT(folder.read("game.log"),
              testing::MatchesRegex(byteOrderMark + errorAboutLongestBody + warning + errorAboutImpossibleLength))
      << "of the invalid frames, only the first one of a connection is logged, as a warning";
}

// Creates random frames, and reads random fields from the bodies of received packets.
class RandomFramesTest : public FramesTest {
 protected:
  RandomFramesTest() {
    std::ranges::generate(noise_, [this] { return static_cast<char>(random_()); });
  }
  ~RandomFramesTest() override { EXPECT_NE(sumOfReadNumbers_, 0u) << "the bodies must contain other numbers than 0"; }

  // Returns a random number below the limit.
  uint32_t below(uint32_t limit) { return random_() % limit; }

  // Returns a frame with random contents and usually a short body. Some frames contain a wrong length of the body or of
  // the frame itself.
  std::string randomFrame() {
    constexpr size_t kHeaderSize = 4;  // two ids, and the length of the body
    const bool isShort = below(100) != 0;
    const uint32_t bodyLength = isShort ? below(64) : below(4097);
    const uint32_t start = below(90000);
    std::string content = noise_.substr(start, kHeaderSize + bodyLength);
    const bool isBodyLengthWrong = below(8) == 0;
    const uint32_t announcedLength = isBodyLengthWrong ? bodyLength + below(5) - 2 : bodyLength;
    content[2] = static_cast<char>(announcedLength);
    content[3] = static_cast<char>(announcedLength >> 8);
    const bool isFrameLengthWrong = below(1000) == 0;
    return isFrameLengthWrong ? Server::rawFrame(content, static_cast<int>(below(4200))) : Server::rawFrame(content);
  }

  // Appends random frames to the received bytes. Some of them are damaged. Returns their number.
  uint32_t receiveRandomFrames() {
    const uint32_t count = 1 + below(40);
    for (uint32_t i = 0; i < count; ++i) {
      received_ += randomFrame();
      const bool isDamaged = below(50) == 0;
      if (isDamaged) received_[below(static_cast<uint32_t>(received_.size()))] ^= 1 << below(8);
    }
    return count;
  }

  // Parses the received bytes, and returns the bodies of the valid frames.
  std::vector<std::vector<uint8_t>> parseReceivedFrames() {
    // Up to seven of the last bytes arrive only with the next frames.
    const uint32_t lateBytes = below(std::min<uint32_t>(received_.size(), 8));
    // This vector has exactly the size of its contents, so that the sanitizer notices an access behind them.
    std::vector<uint8_t> bytes(received_.begin(), received_.end() - lateBytes);
    const auto parsed = frames_.ParseRecv(bytes.data(), bytes.size(), pool_, packets_);
    EXPECT_LE(parsed.bytes, bytes.size());
    const bool canContinue = parsed.stopReason != Frames::Parsed::Broken;
    received_.erase(0, canContinue ? parsed.bytes : received_.size());

    std::vector<std::vector<uint8_t>> bodies;
    for (_SNetPacket* packet : std::exchange(packets_, {})) {
      bodies.emplace_back(packet->body(), packet->body() + packet->bodyLength);
      pool_.ReleasUsedPacket(packet);
    }
    return bodies;
  }

  // Reads fields of random types until the end of the body.
  void readRandomFields(const std::vector<uint8_t>& body) {
    Reader in(body.data(), body.size());
    while (in.BytesLeft()) {
      switch (below(8)) {
        case 0:
          sumOfReadNumbers_ += in.U8();
          break;
        case 1:
          sumOfReadNumbers_ += in.U16();
          break;
        case 2:
          sumOfReadNumbers_ += in.U64();
          break;
        case 3:
          sumOfReadNumbers_ += in.Text(below(40)).size();
          break;
        case 4:
          sumOfReadNumbers_ += in.Records<GameNet::_RewardBase>(in.U8()).size();
          break;
        case 5:
          sumOfReadNumbers_ += GameNet::ReadRewards(in, in.U16(), GameNet::RewardStats::AfterEachEquipment).size();
          break;
        case 6:
          in.Skip(below(1 << 20));
          break;
        default:
          sumOfReadNumbers_ += in.Read<GameNet::Reward>().kind;
      }
      ASSERT_LE(in.Position(), in.Size());
    }
    ASSERT_EQ(in.U32(), 0u) << "after the end of the body, each number is 0";
  }

 private:
  // Sum of everything that was read. Without it, the compiler could leave out the reading.
  uint64_t sumOfReadNumbers_ = 0;

  std::mt19937 random_{20};
  std::string noise_ = std::string(100000, '\0');  // random bytes, of which the frames contain parts
  std::string received_;                           // bytes that aren't parsed yet
};

// The address sanitizer reports each access outside the received bytes, so this test only has to read many frames.
TEST_F(RandomFramesTest, FramesAndBodiesAreReadWithinTheirBounds) {
  constexpr uint32_t kFrames = 1'000'000;
  uint32_t frames = 0, validFrames = 0;
  while (frames < kFrames && !HasFailure()) {
    frames += receiveRandomFrames();
    for (const std::vector<uint8_t>& body : parseReceivedFrames()) {
      ++validFrames;
      readRandomFields(body);
    }
  }
  EXPECT_GT(validFrames, kFrames / 2) << "most frames must be valid, because only their bodies are read";
}

}  // namespace
}  // namespace Halvorn::Net
