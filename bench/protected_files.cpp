// What restoring protected files costs: 500 of them read through the game's file layer, against a plain read plus the
// bare cipher and inflate of the same bytes.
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

#include "bench/Limit.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "vmlib/Protection.h"
#include "vmlib/Util.h"
#include "vmlib/Xxtea.h"

namespace {

using engine::Bytes;

constexpr int files = 500;
constexpr int repetitions = 7;
constexpr size_t markLength = 9;
const std::string key = "0123456789abcdef";

std::string fileName(int i) { return std::to_string(i) + ".bin"; }

// Tables and layouts of usual sizes, 2 to 100 KiB.
size_t plainSize(int i) { return 2048 + static_cast<size_t>(i) * i % 97 * 1024; }

void writeProtectedFile(const std::string& path, size_t size) {
  Bytes plain(size);
  uint32_t state = 1;
  for (uint8_t& byte : plain) {
    state = state * 1664525 + 1013904223;
    byte = "0123456789,\n\t +-"[state >> 28];
  }
  uLongf length = compressBound(plain.size());
  Bytes packed(length);
  compress(packed.data(), &length, plain.data(), plain.size());
  packed.resize(length);
  Bytes file = VM::xxtea_encrypt(packed, key);
  const char* mark = "{vm#ef02}";
  file.insert(file.begin(), mark, mark + markLength);
  engine::files::write(path, file.data(), file.size());
}

// The cipher in its plainest form, in place.
void decipher(uint32_t* v, uint32_t n, const uint32_t* k) {
  uint32_t y = v[0];
  for (uint32_t sum = (6 + 52 / n) * 0x9e3779b9; sum != 0; sum -= 0x9e3779b9) {
    const uint32_t e = sum >> 2 & 3;
    for (uint32_t p = n; p-- > 0;) {
      const uint32_t z = v[p > 0 ? p - 1 : n - 1];
      y = v[p] -= ((z >> 5 ^ y << 2) + (y >> 3 ^ z << 4)) ^ ((sum ^ y) + (k[(p & 3) ^ e] ^ z));
    }
  }
}

// Reads, deciphers and inflates in buffers that are there already; returns the plain length.
size_t floorRead(const std::string& path, std::vector<uint32_t>& words, Bytes& plain) {
  const int file = open(path.c_str(), O_RDONLY);
  char mark[markLength];
  size_t size = 0;
  if (read(file, mark, markLength) == markLength) {
    size = static_cast<size_t>(read(file, words.data(), words.size() * 4));
  }
  close(file);
  uint32_t k[4];
  std::memcpy(k, key.data(), sizeof k);
  const auto n = static_cast<uint32_t>(size / 4);
  decipher(words.data(), n, k);
  uLongf length = plain.size();
  uncompress(plain.data(), &length, reinterpret_cast<const Bytef*>(words.data()), words[n - 1]);
  return length;
}

// Seconds of the fastest of some runs, taken in turns so that both meet the same weather.
template <class Run>
void keepFastest(double& best, Run run) {
  const auto start = std::chrono::steady_clock::now();
  run();
  best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "protected-XXXXXX";
  if (!mkdtemp(folder.data())) return 1;
  folder += "/";
  size_t expected = 0;
  for (int i = 0; i < files; ++i) {
    writeProtectedFile(folder + fileName(i), plainSize(i));
    expected += plainSize(i);
  }
  engine::files::setRoots({folder});
  engine::setLogSink([](const std::string&) {});
  VM::Util::installFileHooks();
  VM::Util::setProtectionKeys("", key);

  std::vector<uint32_t> words(1 << 20);
  Bytes plain(1 << 20);
  double game = std::numeric_limits<double>::max(), floor = game;
  bool isRight = true;
  for (int repetition = 0; repetition < repetitions; ++repetition) {
    size_t read = 0, floorBytes = 0;
    keepFastest(floor, [&] {
      for (int i = 0; i < files; ++i) {
        floorBytes += floorRead(folder + fileName(i), words, plain);
      }
    });
    keepFastest(game, [&] {
      for (int i = 0; i < files; ++i) {
        read += engine::files::read(fileName(i)).value_or(Bytes()).size();
      }
    });
    isRight = isRight && read == expected && floorBytes == expected;
  }
  std::filesystem::remove_all(folder);

  const bool isFast = keepsTo(1.5, "Reading 500 protected files", game * 1e3, floor * 1e3);
  if (!isRight) std::printf("The bytes read are not those written\n");
  return isRight && isFast ? 0 : 1;
}
