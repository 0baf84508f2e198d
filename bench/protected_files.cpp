// Measures how long the game needs to read 500 protected files, which are compressed and encrypted. The baseline reads
// the same files and restores their contents with the simplest code, without the game's search for files and its
// checks.
#include <fcntl.h>
#include <stdlib.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <limits>
#include <string>
#include <vector>

#include "bench/Baseline.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "vmlib/Protection.h"
#include "vmlib/Util.h"
#include "vmlib/Xxtea.h"

namespace {

using engine::Bytes;

constexpr int kFiles = 500;
constexpr int kRepetitions = 7;
const std::string kKey = "0123456789abcdef";

// Beginning of each protected file: see vmlib/Protection.h.
constexpr char kMark[] = "{vm#ef02}";
constexpr size_t kMarkLength = sizeof kMark - 1;

std::string fileName(int i) { return std::to_string(i) + ".bin"; }

// Returns the size of a file's restored contents: 2 to 100 KiB, like the game's tables and layouts.
size_t plainSize(int i) { return 2048 + static_cast<size_t>(i) * i % 97 * 1024; }

// Writes a file with random characters that are frequent in tables.
void writeProtectedFile(const std::string& path, size_t size) {
  Bytes plain(size);
  uint32_t random = 1;
  for (uint8_t& byte : plain) {
    random = random * 1664525 + 1013904223;
    byte = "0123456789,\n\t +-"[random >> 28];
  }

  uLongf length = compressBound(plain.size());
  Bytes packed(length);
  compress(packed.data(), &length, plain.data(), plain.size());
  packed.resize(length);

  Bytes file = VM::xxtea_encrypt(packed, kKey);
  file.insert(file.begin(), kMark, kMark + kMarkLength);
  engine::files::write(path, file.data(), file.size());
}

// Decrypts `n` words in place: the shortest form of the XXTEA cipher, with its usual variable names.
void decrypt(uint32_t* v, uint32_t n, const uint32_t* k) {
  uint32_t y = v[0];
  for (uint32_t sum = (6 + 52 / n) * 0x9e3779b9; sum != 0; sum -= 0x9e3779b9) {
    const uint32_t e = sum >> 2 & 3;
    for (uint32_t p = n; p-- > 0;) {
      const uint32_t z = v[p > 0 ? p - 1 : n - 1];
      y = v[p] -= ((z >> 5 ^ y << 2) + (y >> 3 ^ z << 4)) ^ ((sum ^ y) + (k[(p & 3) ^ e] ^ z));
    }
  }
}

// Reads, decrypts and decompresses a file. Returns the size of its contents. The caller provides the buffers for the
// encrypted words and for the contents, so that no memory is allocated.
size_t readForBaseline(const std::string& path, std::vector<uint32_t>& words, Bytes& plain) {
  const int file = open(path.c_str(), O_RDONLY);
  char mark[kMarkLength];
  size_t size = 0;
  if (read(file, mark, kMarkLength) == kMarkLength) {
    size = static_cast<size_t>(read(file, words.data(), words.size() * 4));
  }
  close(file);

  uint32_t keyWords[4];
  std::memcpy(keyWords, kKey.data(), sizeof keyWords);
  const auto wordCount = static_cast<uint32_t>(size / 4);
  decrypt(words.data(), wordCount, keyWords);

  const uint32_t packedSize = words[wordCount - 1];  // the last word contains it
  uLongf length = plain.size();
  uncompress(plain.data(), &length, reinterpret_cast<const Bytef*>(words.data()), packedSize);
  return length;
}

double measureSeconds(const auto& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "protected-XXXXXX";
  if (!mkdtemp(folder.data())) return 1;
  folder += "/";
  size_t expectedBytes = 0;
  for (int i = 0; i < kFiles; ++i) {
    writeProtectedFile(folder + fileName(i), plainSize(i));
    expectedBytes += plainSize(i);
  }

  engine::files::setRoots({folder});
  engine::setLogSink([](const std::string&) {});
  VM::Util::installFileHooks();
  VM::Util::setProtectionKeys("", kKey);

  std::vector<uint32_t> words(1 << 20);
  Bytes plain(1 << 20);
  // The fastest repetition counts. Both are measured alternately, so that a busy machine slows down both.
  double gameSeconds = std::numeric_limits<double>::max();
  double baselineSeconds = std::numeric_limits<double>::max();
  bool isRight = true;
  for (int repetition = 0; repetition < kRepetitions; ++repetition) {
    size_t baselineBytes = 0;
    const double baselineTime = measureSeconds([&] {
      for (int i = 0; i < kFiles; ++i) {
        baselineBytes += readForBaseline(folder + fileName(i), words, plain);
      }
    });
    baselineSeconds = std::min(baselineSeconds, baselineTime);

    size_t gameBytes = 0;
    const double gameTime = measureSeconds([&] {
      for (int i = 0; i < kFiles; ++i) {
        gameBytes += engine::files::read(fileName(i)).value_or(Bytes()).size();
      }
    });
    gameSeconds = std::min(gameSeconds, gameTime);

    isRight = isRight && gameBytes == expectedBytes && baselineBytes == expectedBytes;
  }
  std::filesystem::remove_all(folder);

  const bool isFastEnough = checkRatio(1.5, "Reading 500 protected files", gameSeconds * 1e3, baselineSeconds * 1e3);
  if (!isRight) std::printf("The files that were read have a wrong size\n");
  return isRight && isFastEnough ? 0 : 1;
}
