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

class FramesTest : public testing::Test {
 protected:
  FramesTest() {
    KeyBlock block;
    std::ranges::copy(Server::keyBlock(), block.begin());
    frames_.ReadKey(block, {'1', 'A', '2', 'B', '3', 'C', '4', 0});
  }

  std::string sent(int mainId, int subId, const std::string& body, size_t room = 65536) {
    _SNetPacket* packet = pool_.ExtractFreePacket(static_cast<uint16_t>(body.size()));
    packet->mainId = static_cast<uint8_t>(mainId);
    packet->subId = static_cast<uint8_t>(subId);
    std::ranges::copy(body, packet->body());
    std::string frame(room, '\0');
    result_ = frames_.FormatSend(*packet, reinterpret_cast<uint8_t*>(frame.data()), room);
    pool_.ReleasUsedPacket(packet);
    return frame.substr(0, std::max(result_, 0));
  }

  // What stands in a stream: main id, sub id and size of every packet.
  std::string received(const std::string& stream) {
    std::vector<uint8_t> bytes(stream.begin(), stream.end());
    parsed_ = frames_.ParseRecv(bytes.data(), bytes.size(), pool_, packets_);
    std::string summary;
    for (_SNetPacket* packet : std::exchange(packets_, {})) {
      summary += std::to_string(packet->mainId) + '/' + std::to_string(packet->subId) + ':' +
                 std::to_string(packet->bodyLength) + ' ';
      pool_.ReleasUsedPacket(packet);
    }
    return summary;
  }

  Frames frames_;
  CNetMemoryPool pool_{1, 65536};
  int result_ = 0;
  Frames::Parsed parsed_{};
  std::vector<_SNetPacket*> packets_;
};

TEST_F(FramesTest, AgreeWithWhatWasWorkedOutByHand) {
  EXPECT_EQ(sent(2, 22, hex("01")), hex("75 56 39 14 77 56 53 44 46 48 48 38 a0 e7 c9"));
  EXPECT_EQ(sent(2, 7, ""), hex("74 56 38 14 77 56 42 44 47 48 3f 44 2b 42"));

  std::vector<uint8_t> stream;
  std::ranges::copy(hex("04 00 46 40 43 44  06 00 77 40 41 44 19 40"), std::back_inserter(stream));
  EXPECT_EQ(frames_.ParseRecv(stream.data(), stream.size(), pool_, packets_).bytes, stream.size());
  ASSERT_EQ(packets_.size(), 2u);
  EXPECT_EQ(packets_[0]->mainId, 2);
  EXPECT_EQ(packets_[0]->subId, 7);
  EXPECT_EQ(packets_[0]->bodyLength, 0);
  EXPECT_EQ(packets_[1]->subId, 54);
  EXPECT_EQ(Reader(*packets_[1]).U16(), 600);
}

TEST_F(FramesTest, AreWrittenWholeOrNotAtAll) {
  sent(2, 7, std::string(4095, 'x'), 4109);
  EXPECT_EQ(result_, 4109);
  sent(2, 7, std::string(4095, 'x'), 4108);
  EXPECT_EQ(result_, -2);
  sent(2, 7, std::string(4096, 'x'));
  EXPECT_EQ(result_, -1);
  // Only the first of them was counted.
  EXPECT_EQ(sent(2, 7, ""), hex("74 56 38 14 77 56 42 44 47 48 3f 44 2b 42"));
}

TEST_F(FramesTest, ThatMakeNoSenseAreLeftOut) {
  const TemporaryFolder folder;
  Logger::setFolder(folder.path / "");
  Logger::initializeLogger();
  const std::string good = Server::frame(2, 7, "abc");
  const std::string longest = hex("0702 0010") + std::string(4096, 'x');
  const struct {
    std::string stream;
    const char* received;
    size_t left;
  } kCases[] = {
      {good + good, "2/7:3 2/7:3 ", 0},
      {good + good.substr(0, 1), "2/7:3 ", 1},
      {good + good.substr(0, 8), "2/7:3 ", 8},
      {Server::scrambled(longest) + good, "2/7:4096 2/7:3 ", 0},
      {Server::scrambled(hex("0702 0110") + std::string(4096, 'x')) + good, "2/7:3 ", 0},  // a body of 4,097 bytes
      {Server::scrambled(hex("0702 0400 616263")) + good, "2/7:3 ", 0},                    // longer than its frame
      {Server::scrambled(hex("0702 0200 616263")) + good, "2/7:2 2/7:3 ", 0},              // shorter
      {Server::scrambled("abc") + Server::scrambled("") + good, "2/7:3 ", 0},
  };
  for (const auto& c : kCases) {
    EXPECT_EQ(received(c.stream), c.received);
    EXPECT_EQ(parsed_.stopReason, Frames::Parsed::FrameIncomplete);
    EXPECT_EQ(c.stream.size() - parsed_.bytes, c.left);
  }
  EXPECT_EQ(received(good + Server::scrambled("", 4101) + good), "2/7:3 ");
  EXPECT_EQ(parsed_.stopReason, Frames::Parsed::Broken);
  Logger::uninitializeLogger();
  Logger::setFolder("");
  EXPECT_THAT(folder.read("game.log"),
              testing::MatchesRegex("[^[]*\\[E\\]Assert failed: PacketSize[^\n]*\n\\[E\\][^\n]*\n"
                                    "\\[W\\][^\n]*\n\\[E\\][^\n]*\n"))
      << "besides the longest body of all, one line a connection, however many there are";
}

// Whatever a server sends, the parser and the reader stay inside it. The address sanitizer watches.
TEST_F(FramesTest, SurviveAMillionRandomOnes) {
  std::mt19937 random(20);
  const auto below = [&](uint32_t limit) { return random() % limit; };
  std::string noise(100000, '\0'), stream;
  std::ranges::generate(noise, [&] { return static_cast<char>(random()); });
  uint64_t packets = 0, checksum = 0;
  for (int frames = 0; frames < 1000000;) {
    for (uint32_t i = 1 + below(40); i > 0; --i, ++frames) {
      std::string content = noise.substr(below(90000), 4 + (below(100) ? below(64) : below(4097)));
      const size_t size = content.size() - 4 + (below(8) ? 0 : below(5) - 2);  // now and then a lie
      content[2] = static_cast<char>(size);
      content[3] = static_cast<char>(size >> 8);
      stream += Server::scrambled(content, below(1000) ? -1 : static_cast<int>(below(4200)));
      if (below(50) == 0) stream[below(static_cast<uint32_t>(stream.size()))] ^= 1 << below(8);
    }
    // A block of just the size of the bytes, so that one more would be noticed.
    std::vector<uint8_t> bytes(stream.begin(), stream.end() - below(std::min<uint32_t>(stream.size(), 8)));
    const auto parsed = frames_.ParseRecv(bytes.data(), bytes.size(), pool_, packets_);
    ASSERT_LE(parsed.bytes, bytes.size());
    stream.erase(0, parsed.stopReason == Frames::Parsed::Broken ? std::string::npos : parsed.bytes);

    for (_SNetPacket* packet : std::exchange(packets_, {})) {
      ++packets;
      const std::vector<uint8_t> body(packet->body(), packet->body() + packet->bodyLength);
      pool_.ReleasUsedPacket(packet);
      Reader in(body.data(), body.size());
      while (in.BytesLeft()) {
        switch (below(8)) {
          case 0:
            checksum += in.U8();
            break;
          case 1:
            checksum += in.U16();
            break;
          case 2:
            checksum += in.U64();
            break;
          case 3:
            checksum += in.Text(below(40)).size();
            break;
          case 4:
            checksum += in.Records<GameNet::_RewardBase>(in.U8()).size();
            break;
          case 5:
            checksum += GameNet::ReadRewards(in, in.U16(), GameNet::RewardStats::AfterEachEquipment).size();
            break;
          case 6:
            in.Skip(below(1 << 20));
            break;
          default:
            checksum += in.Read<GameNet::Reward>().kind;
        }
        ASSERT_LE(in.Position(), in.Size());
      }
      ASSERT_EQ(in.U32(), 0u);
    }
  }
  EXPECT_GT(packets, 500000u);
  EXPECT_NE(checksum, 0u);
}

}  // namespace
}  // namespace Halvorn::Net
