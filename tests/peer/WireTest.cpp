#include "peer/Wire.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "tests/peer/Client.h"

namespace {

using peer::ClientFrames;
using peer::Keys;
using peer::Packet;
using testing::AllOf;
using testing::Field;

std::string bytes(std::string_view hex) {
  std::string result;
  int high = -1;
  for (const char letter : hex) {
    if (letter == ' ') continue;
    const int digit = letter <= '9' ? letter - '0' : letter - 'a' + 10;
    if (high >= 0) result += static_cast<char>(high << 4 | digit);
    high = high >= 0 ? -1 : digit;
  }
  return result;
}

const Keys kKeys{.mask = 0x12345678, .scramble = "ABCDEFGHIJKLMNOP", .swap = "1234"};

// Worked out by hand.
TEST(Wire, SpeaksAsAgreed) {
  const std::string key("1A2B3C4\0", 8);
  const std::string plain = bytes("01020304 78563412 4142434445464748494a4b4c4d4e4f50 31323334 00000000");
  const std::string sent = bytes("dc62c848cddc1e22 75c424036c6991c5 9c3e794e2ee300e8 3f2824d405cf2dda");
  EXPECT_EQ(peer::des(plain, key, peer::DesMode::Encrypt), sent);
  EXPECT_EQ(peer::des(sent, key, peer::DesMode::Decrypt), plain);
  // All but the first block, of which the first half has no meaning.
  EXPECT_EQ(peer::keyBlock(kKeys, key).substr(8), sent.substr(8));

  EXPECT_EQ(peer::checksum("123456789"), 0x4D3A139E);
  EXPECT_EQ(peer::checksum("abc"), 0x00616263);

  EXPECT_EQ(peer::serverFrame({2, 7, ""}, kKeys), bytes("0400 46404344"));
  EXPECT_EQ(peer::serverFrame({2, 54, bytes("5802")}, kKeys), bytes("0600 774041441940"));

  const std::string frames = bytes("75 56 39 14 77 56 53 44 46 48 48 38 a0 e7 c9") +  //
                             bytes("74 56 38 14 77 56 42 44 47 48 3f 44 2b 42");
  std::string_view rest = frames;
  ClientFrames client(kKeys);
  const auto first = client.takePacket(rest);
  ASSERT_TRUE(first);
  EXPECT_THAT(*first, AllOf(Field(&Packet::main, 2), Field(&Packet::sub, 22), Field(&Packet::body, "\1")));
  const auto second = client.takePacket(rest);
  ASSERT_TRUE(second);
  EXPECT_THAT(*second, AllOf(Field(&Packet::main, 2), Field(&Packet::sub, 7), Field(&Packet::body, "")));
  EXPECT_EQ(rest, "");
}

TEST(Wire, TakesAFrameOnlyWhole) {
  const std::string frame = Client::clientFrame({5, 2, std::string(4095, 'x')}, kKeys, 0);
  ClientFrames client(kKeys);
  for (const size_t size : {size_t{0}, size_t{1}, size_t{2}, size_t{14}, frame.size() - 1}) {
    std::string_view part = std::string_view(frame).substr(0, size);
    EXPECT_FALSE(client.takePacket(part)) << size;
    EXPECT_EQ(part.size(), size);
  }
  std::string_view whole = frame;
  EXPECT_TRUE(client.takePacket(whole));
}

TEST(Wire, RefusesDamagedFrames) {
  const std::string good = Client::clientFrame({5, 2, "body"}, kKeys, 0);
  std::string changed = good;
  changed[11] ^= 1;
  std::string lengthened = good;
  lengthened[1] ^= 0x40;
  for (const std::string& frame : {changed, lengthened, Client::clientFrame({5, 2, "body"}, kKeys, 1)}) {
    std::string_view rest = frame;
    EXPECT_THROW(ClientFrames(kKeys).takePacket(rest), ClientFrames::Damaged);
  }
}

}  // namespace
