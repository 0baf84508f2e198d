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

// Returns the bytes that hexadecimal digits stand for. Ignores spaces.
std::string bytes(std::string hex) {
  std::erase(hex, ' ');
  std::string result;
  for (size_t i = 0; i < hex.size(); i += 2) {
    result += static_cast<char>(std::stoi(hex.substr(i, 2), nullptr, 16));
  }
  return result;
}

// Ids for frames in which the kind of message doesn't matter.
constexpr uint8_t kMainId = 5, kSubId = 2;

constexpr uint32_t kFirstFrame = 0;  // number of the first frame in a connection

// Keys of a connection. The server sends them in the encrypted key block.
const Keys kKeys{.mask = 0x12345678, .scramble = "ABCDEFGHIJKLMNOP", .swap = "1234"};

// The expected bytes in the next four tests were computed by hand.

const std::string kHandshakeKey("1A2B3C4\0", 8);  // always eight bytes
// The block with kKeys, before and after its encryption. It begins with an unused number, and ends with four zeros.
const std::string kPlainKeyBlock = bytes("01020304 78563412 4142434445464748494a4b4c4d4e4f50 31323334 00000000");
const std::string kEncryptedKeyBlock = bytes("dc62c848cddc1e22 75c424036c6991c5 9c3e794e2ee300e8 3f2824d405cf2dda");

TEST(Wire, DesEncryptsAndDecryptsTheKeyBlock) {
  EXPECT_EQ(peer::des(kPlainKeyBlock, kHandshakeKey, peer::DesMode::Encrypt), kEncryptedKeyBlock);
  EXPECT_EQ(peer::des(kEncryptedKeyBlock, kHandshakeKey, peer::DesMode::Decrypt), kPlainKeyBlock);
}

TEST(Wire, KeyBlockIsEncryptedWithTheHandshakeKey) {
  constexpr size_t kUnusedSize = 8;  // encrypted bytes that depend on an unused number, which can have any value
  EXPECT_EQ(peer::keyBlock(kKeys, kHandshakeKey).substr(kUnusedSize), kEncryptedKeyBlock.substr(kUnusedSize));
}

TEST(Wire, ServerFramesFollowTheProtocol) {
  // The length comes first. The sub id, the main id, the size of the body and the body itself are scrambled.
  EXPECT_EQ(peer::serverFrame({2, 7, ""}, kKeys), bytes("0400 46404344"));
  EXPECT_EQ(peer::serverFrame({2, 54, bytes("5802")}, kKeys), bytes("0600 774041441940"));
}

TEST(Wire, ChecksumFollowsTheProtocol) {
  EXPECT_EQ(peer::checksum("123456789"), 0x4D3A139E);
  EXPECT_EQ(peer::checksum("abc"), 0x00616263);
}

TEST(Wire, EncryptedFramesOfAClientAreRead) {
  // Message 2/22 with the body 01, and message 2/7 without a body, both encrypted with kKeys.
  const std::string firstFrame = bytes("75 56 39 14 77 56 53 44 46 48 48 38 a0 e7 c9");
  const std::string secondFrame = bytes("74 56 38 14 77 56 42 44 47 48 3f 44 2b 42");
  const std::string frames = firstFrame + secondFrame;
  std::string_view rest = frames;
  ClientFrames client(kKeys);

  const auto first = client.takePacket(rest);
  ASSERT_TRUE(first);
  EXPECT_THAT(*first, AllOf(Field(&Packet::main, 2), Field(&Packet::sub, 22), Field(&Packet::body, "\1")));

  const auto second = client.takePacket(rest);
  ASSERT_TRUE(second);
  EXPECT_THAT(*second, AllOf(Field(&Packet::main, 2), Field(&Packet::sub, 7), Field(&Packet::body, "")));
  EXPECT_EQ(rest, "") << "The frames that were read must be gone.";
}

TEST(Wire, FramesAreReadOnlyWhenTheyAreComplete) {
  constexpr size_t kLengthFieldSize = 2, kSizeWithoutBody = 14;
  const std::string longestBody(peer::kLongestBody, 'x');
  const std::string frame = Client::clientFrame({kMainId, kSubId, longestBody}, kKeys, kFirstFrame);
  ClientFrames client(kKeys);
  for (const size_t size : {size_t{0}, size_t{1}, kLengthFieldSize, kSizeWithoutBody, frame.size() - 1}) {
    std::string_view part = std::string_view(frame).substr(0, size);
    EXPECT_FALSE(client.takePacket(part)) << size << " bytes";
    EXPECT_EQ(part.size(), size) << "The bytes must stay until the others have arrived.";
  }
  std::string_view whole = frame;
  EXPECT_TRUE(client.takePacket(whole));
}

TEST(Wire, FramesWithAnyWrongPartAreRefused) {
  constexpr size_t kHighByteOfLength = 1, kSecondByteOfBody = 11;
  const std::string good = Client::clientFrame({kMainId, kSubId, "body"}, kKeys, kFirstFrame);

  std::string withOtherBody = good;
  withOtherBody[kSecondByteOfBody] ^= 1;
  std::string withOtherLength = good;
  withOtherLength[kHighByteOfLength] ^= 0x40;
  const std::string withOtherNumber = Client::clientFrame({kMainId, kSubId, "body"}, kKeys, kFirstFrame + 1);

  for (const auto& [change, frame] :
       {std::pair{"body", withOtherBody}, {"length", withOtherLength}, {"running number", withOtherNumber}}) {
    std::string_view rest = frame;
    EXPECT_THROW(ClientFrames(kKeys).takePacket(rest), ClientFrames::Damaged)
        << "A frame with a wrong " << change << " must be refused.";
  }
}

}  // namespace
