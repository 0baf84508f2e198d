#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "Classes/NetWork/Checksum.h"
#include "Classes/NetWork/Ciphers.h"
#include "Classes/NetWork/Des.h"
#include "Classes/NetWork/Locks.h"
#include "tests/network/Server.h"

namespace Halvorn::Net {
namespace {

uint8_t* bytes(std::string& text) { return reinterpret_cast<uint8_t*>(text.data()); }
const uint8_t* bytes(const char* text) { return reinterpret_cast<const uint8_t*>(text); }

// The examples are the published test of the substitution tables (NBS special publication 500-20). Together, they use
// every entry of the tables.
constexpr const char* kDesExamples[][3] = {
    // key, plain block, encrypted block
    {"7ca110454a1a6e57", "01a1d6d039776742", "690f5b0d9a26939b"},
    {"0131d9619dc1376e", "5cd54ca83def57da", "7a389d10354bd271"},
    {"07a1133e4a0b2686", "0248d43806f67172", "868ebb51cab4599a"},
    {"3849674c2602319e", "51454b582ddf440a", "7178876e01f19b2a"},
    {"04b915ba43feb5b6", "42fd443059577fa2", "af37fb421f8c4095"},
    {"0113b970fd34f2ce", "059b5e0851cf143a", "86a560f10ec6d85b"},
    {"0170f175468fb5e6", "0756d8e0774761d2", "0cd3da020021dc09"},
    {"43297fad38e373fe", "762514b829bf486a", "ea676b2cb7db2b7a"},
    {"07a7137045da2a16", "3bdd119049372802", "dfd64a815caf1a0f"},
    {"04689104c2fd3b2f", "26955f6835af609a", "5c513c9c4886c088"},
    {"37d06bb516cb7546", "164d5e404f275232", "0a2aeeae3ff4ab77"},
    {"1f08260d1ac2465e", "6b056e18759f5cca", "ef1bf03e5dfa575a"},
    {"584023641aba6176", "004bd6ef09176062", "88bf0db6d70dee56"},
    {"025816164629b007", "480d39006ee762f2", "a1f9915541020b56"},
    {"49793ebc79b3258f", "437540c8698f3cfa", "6fbf1cafcffd0556"},
    {"4fb05e1515ab73a7", "072d43a077075292", "2f22e49bab7ca1ac"},
    {"49e95d6d4ca229bf", "02fe55778117f12a", "5a6b612cc26cce4a"},
    {"018310dc409b26d6", "1d9d5c5018f728c2", "5f4c038ed12b2e41"},
    {"1c587f1c13924fef", "305532286d6f295a", "63fac0d034d9f793"},
};

TEST(Des, PublishedExamplesAreEncryptedAndDecrypted) {
  for (const auto& [key, plain, encrypted] : kDesExamples) {
    std::string keyBytes = hex(key), block = hex(plain);
    ecb_crypt(bytes(keyBytes), bytes(block), 8, DES_ENCRYPT);
    EXPECT_EQ(block, hex(encrypted)) << key;
    ecb_crypt(bytes(keyBytes), bytes(block), 8, DES_DECRYPT);
    EXPECT_EQ(block, hex(plain)) << key;
  }
}

TEST(Des, ParityBitsOfTheKeyHaveNoEffect) {
  for (const auto& [key, plain, encrypted] : kDesExamples) {
    std::string keyBytes = hex(key), block = hex(encrypted);
    for (char& byte : keyBytes) {
      byte ^= 1;  // the lowest bit is for parity
    }
    ecb_crypt(bytes(keyBytes), bytes(block), 8, DES_DECRYPT);
    EXPECT_EQ(block, hex(plain)) << key;
  }
}

// DES_HW asks for a hardware device, which never exists.
TEST(Des, BlocksAreDecryptedWithoutTheRequestedHardwareDevice) {
  constexpr int kSuccess = 1, kDeviceMissing = 0;
  const std::string plain = "a block!";
  std::string key = "any key!", block = plain;
  EXPECT_EQ(ecb_crypt(bytes(key), bytes(block), 8, DES_ENCRYPT), kSuccess);
  EXPECT_EQ(ecb_crypt(bytes(key), bytes(block), 8, DES_DECRYPT | DES_HW), kDeviceMissing);
  EXPECT_EQ(block, plain);
}

// Each block is combined with the encrypted block before it. cbc_crypt stores the last encrypted block in its last
// argument, so that the next call can continue. The text and its encrypted form are the example of FIPS 81.
TEST(Des, BlocksOfSeveralCallsAreChained) {
  constexpr size_t kBlockSize = 8;
  const std::string plain = "Now is the time for all ", initialVector = hex("1234567890abcdef");
  std::string key = hex("0123456789abcdef"), text = plain;
  std::string previousBlock = initialVector;
  cbc_crypt(bytes(key), bytes(text), kBlockSize, DES_ENCRYPT, bytes(previousBlock));
  cbc_crypt(bytes(key), bytes(text) + kBlockSize, 2 * kBlockSize, DES_ENCRYPT, bytes(previousBlock));
  EXPECT_EQ(text, hex("e5c7cdde872bf27c 43e934008c389c0f 683788499a7c05f6"));
  const std::string lastBlock = text.substr(2 * kBlockSize);
  EXPECT_EQ(previousBlock, lastBlock) << "a further call would continue after the last block";

  previousBlock = initialVector;
  cbc_crypt(bytes(key), bytes(text), text.size(), DES_DECRYPT, bytes(previousBlock));
  EXPECT_EQ(text, plain);
}

TEST(Des, KeysGetAnOddParity) {
  std::string key = hex("0022fe7f0103aaab");
  des_setparity(bytes(key));
  EXPECT_EQ(key, hex("0123fe7f0102abab"));
}

// Returns the checksum of messages. In spite of its function's name, it isn't the usual CRC-32.
uint32_t checksumOf(std::string_view message) { return GenerateCRC32(bytes(message.data()), message.size()); }

// The test servers compute the checksum with a function of their own.
TEST(Checksum, ClientComputesTheSameChecksumAsTheServers) {
  constexpr uint32_t kResultOfServers = 0x4D3A139E;  // peer::checksum("123456789")
  EXPECT_EQ(checksumOf("123456789"), kResultOfServers);
}

TEST(Checksum, UpToFourBytesAreTheirOwnChecksum) {
  EXPECT_EQ(checksumOf("abc"), uint32_t{'a' << 16 | 'b' << 8 | 'c'});
  EXPECT_EQ(checksumOf(std::string_view()), 0u);
}

TEST(Checksum, AMessageEndsWithItsChecksum) {
  std::string message = "123456789" + hex("9e 13 3a 4d");  // 0x4D3A139E, lowest byte first
  EXPECT_TRUE(CheckCRC32(bytes(message), message.size()));
  message[3] ^= 1;
  EXPECT_FALSE(CheckCRC32(bytes(message), message.size())) << "the message has changed";
  EXPECT_FALSE(CheckCRC32(bytes(message), 3)) << "three bytes are too short for a checksum";
}

// Returns the bytes of the key with which a text of this length is encrypted.
std::string usedKeyBytes(size_t textLength, const std::string& key) {
  std::string text(textLength, '\0');  // an encrypted zero is the used byte of the key
  XORCrypt(bytes(text), text.size(), bytes(key.c_str()));
  return text;
}

TEST(XorCipher, KeyBeginsAnewForTheBytesAfterTheLastGroupOfFour) {
  const std::string key = "ABCDEFGHIJKLMNOP";
  EXPECT_EQ(usedKeyBytes(/*textLength=*/4 + 4 + 3, key), "ABCDEFGHABC") << "the last three bytes don't use IJK";
  EXPECT_EQ(usedKeyBytes(/*textLength=*/16 + 16 + 4 + 3, key), key + key + "ABCDABC") << "a long text repeats the key";
}

TEST(XorCipher, EncryptedTextsCanBeDecrypted) {
  const std::string key = "ABCDEFGHIJKLMNOP", plain = "a text longer than two keys of 16 bytes";
  std::string text = plain;
  XORCrypt(bytes(text), text.size(), bytes(key.c_str()));
  XORDecrypt(bytes(text), text.size(), bytes(key.c_str()));
  EXPECT_EQ(text, plain);
}

TEST(XorCipher, GeneratedKeysConsistOfLettersAndDigits) {
  generateXORKey();
  EXPECT_EQ(randXORKey().find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"),
            std::string_view::npos);
}

bool isValidSwapKey(std::string_view key) {
  uint8_t digits[4];  // receives the digits of a valid key
  return CheckSwapKey(key, digits, 4);
}

TEST(SwapCipher, AKeyConsistsOfFourDigitsFrom1To4) {
  for (const char* invalidKey : {"1235", "123", "12a4", "12341"}) {
    EXPECT_FALSE(isValidSwapKey(invalidKey)) << invalidKey;
  }
  EXPECT_TRUE(isValidSwapKey("4444")) << "repeated digits are allowed, although such a key loses bytes";
}

// The digits of a key are the former positions of the bytes. So "2413" puts the second byte first.
TEST(SwapCipher, BytesAreReorderedInEachGroupOfFour) {
  std::string text = "abcdefghij";
  EXPECT_TRUE(SWAPCrypt(bytes(text), text.size(), "2413"));
  EXPECT_EQ(text,
            "bdac"
            "fheg"
            "ij")
      << "the last two bytes aren't a whole group";

  EXPECT_TRUE(SWAPDecrypt(bytes(text), text.size(), "2413"));
  EXPECT_EQ(text, "abcdefghij");
  EXPECT_FALSE(SWAPCrypt(bytes(text), text.size(), "12")) << "a key needs four digits";
}

TEST(SwapCipher, RandomKeysAreValidAndReorderTheBytes) {
  constexpr const char* kUnchangedOrder = "1234";
  for (int i = 0; i < 100; ++i) {
    const std::string key = randSWAPKey();
    EXPECT_TRUE(isValidSwapKey(key)) << key;
    EXPECT_NE(key, kUnchangedOrder);
  }
}

TEST(AutoLock, GuardUnlocksOnlyALockThatItHasLocked) {
  struct : ILock {
    int lock() override { return isAvailable; }
    void unlock() override { ++unlocked; }
    bool isAvailable = true;
    int unlocked = 0;
  } lock;
  {
    const CAutoLock guard(lock);
  }
  EXPECT_EQ(lock.unlocked, 1);

  lock.isAvailable = false;
  {
    const CAutoLock guard(lock);
  }
  EXPECT_EQ(lock.unlocked, 1) << "the second guard couldn't lock it";
}

}  // namespace
}  // namespace Halvorn::Net
