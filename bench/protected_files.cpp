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
#include <string_view>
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
constexpr std::string_view kMark = "{vm#ef02}";

std::string fileName(int i) { return std::to_string(i) + ".bin"; }

// Returns the size of a file's restored contents. The sizes vary from 2 to 98 KiB, like those of the game's tables and
// layouts.
size_t plainSize(int i) {
  const size_t kibibytes = 2 + static_cast<size_t>(i * i % 97);
  return kibibytes * 1024;
}

// Writes a protected file with random characters that are frequent in tables.
void writeProtectedFile(const std::string& path, size_t plainSize) {
  constexpr char kSixteenCharacters[] = "0123456789,\n\t +-";
  Bytes plain(plainSize);
  uint32_t random = 1;
  for (uint8_t& byte : plain) {
    random = random * 1664525 + 1013904223;  // a linear congruential generator
    byte = kSixteenCharacters[random >> 28];
  }

  uLongf length = compressBound(plain.size());
  Bytes packed(length);
  compress(packed.data(), &length, plain.data(), plain.size());
  packed.resize(length);

  Bytes file = VM::xxtea_encrypt(packed, kKey);
  file.insert(file.begin(), kMark.begin(), kMark.end());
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

// Reads, decrypts and decompresses a file. Returns the size of its contents. The buffers for the encrypted words and
// for the contents come from the caller, so that no memory is allocated.
size_t readForBaseline(const std::string& path, std::vector<uint32_t>& words, Bytes& plain) {
  const int file = open(path.c_str(), O_RDONLY);
  char mark[kMark.size()];
  size_t size = 0;
  if (read(file, mark, sizeof mark) == sizeof mark) {
    size = static_cast<size_t>(read(file, words.data(), words.size() * 4));
  }
  close(file);

  uint32_t keyWords[4];
  std::memcpy(keyWords, kKey.data(), sizeof keyWords);
  const auto wordCount = static_cast<uint32_t>(size / 4);
  decrypt(words.data(), wordCount, keyWords);

  const uint32_t packedSize = words[wordCount - 1];
  uLongf length = plain.size();
  uncompress(plain.data(), &length, reinterpret_cast<const Bytef*>(words.data()), packedSize);
  return length;
}

// A run that has read all files.
struct Run {
  double milliseconds = 0;
  size_t bytes = 0;  // size of all restored contents
};

// Calls `readFile` with the name of each file. `readFile` returns the size of the restored contents.
Run readAllFiles(const auto& readFile) {
  Run run;
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < kFiles; ++i) {
    run.bytes += readFile(fileName(i));
  }
  run.milliseconds = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
  return run;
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
  const auto readPlainly = [&](const std::string& name) { return readForBaseline(folder + name, words, plain); };
  const auto readAsGame = [](const std::string& name) { return engine::files::read(name).value_or(Bytes()).size(); };

  // The runs of the game and of the baseline alternate, so that a busy machine slows down both. The fastest ones count.
  double baselineMilliseconds = std::numeric_limits<double>::max();
  double gameMilliseconds = std::numeric_limits<double>::max();
  bool areSizesRight = true;
  for (int repetition = 0; repetition < kRepetitions; ++repetition) {
    const Run baseline = readAllFiles(readPlainly);
    const Run game = readAllFiles(readAsGame);
    baselineMilliseconds = std::min(baselineMilliseconds, baseline.milliseconds);
    gameMilliseconds = std::min(gameMilliseconds, game.milliseconds);
    areSizesRight = areSizesRight && game.bytes == expectedBytes && baseline.bytes == expectedBytes;
  }
  std::filesystem::remove_all(folder);

  const bool isFastEnough = checkRatio(1.5, "Reading 500 protected files", gameMilliseconds, baselineMilliseconds);
  if (!areSizesRight) std::printf("The restored contents have a wrong size\n");
  return areSizesRight && isFastEnough ? 0 : 1;
}
