#include "engine/PictureFile.h"

#include <SDL_image.h>

#include <cstring>
#include <optional>
#include <utility>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine {
namespace {

// --- Checks before decoding ---
// The decoders allocate as much memory as a file asks for, and the PNG decoder doesn't notice that a file is cut off.

// A larger picture is a damaged file, or would take too long to decode.
constexpr uint32_t kMaxSide = 8192;  // pixels
constexpr uint64_t kMaxPixels = 1 << 24;

bool isTooLarge(uint32_t width, uint32_t height) {
  return width > kMaxSide || height > kMaxSide || uint64_t{width} * height > kMaxPixels;
}

// Reads a big-endian number of `size` bytes.
uint32_t readNumber(const Bytes& file, size_t offset, int size) {
  uint32_t value = 0;
  for (int i = 0; i < size; ++i) {
    value = value << 8 | file[offset];
    ++offset;
  }
  return value;
}

// Checks the chunk that begins with the width and height of a PNG picture. `data` is the offset of its contents.
bool isHeaderValid(const Bytes& file, size_t data, uint32_t length) {
  const bool hasPictureSize = length >= 8;
  return hasPictureSize && !isTooLarge(readNumber(file, data, 4), readNumber(file, data + 4, 4));
}

// Checks that a PNG file is complete and not too large. Removes the chunks with compressed texts and colour profiles,
// because the decoder would decompress them all, and the game doesn't use them. Returns the pixels per point, or null
// if a check fails.
std::optional<float> preparePng(Bytes& file) {
  constexpr size_t kSignatureSize = 8;
  constexpr size_t kLengthAndNameSize = 8;
  constexpr size_t kChecksumSize = 4;
  constexpr size_t kEmptyChunkSize = kLengthAndNameSize + kChecksumSize;
  constexpr uint32_t kDoubleResolution = 5669;  // pixels per metre, which is 144 per inch

  float pixelsPerPoint = 1;
  size_t chunk = kSignatureSize;    // offset of the current chunk
  size_t keptEnd = kSignatureSize;  // end of the chunks that stay in the file
  while (chunk + kEmptyChunkSize <= file.size()) {
    const uint32_t length = readNumber(file, chunk, 4);
    const std::string name(reinterpret_cast<const char*>(&file[chunk + 4]), 4);
    const size_t data = chunk + kLengthAndNameSize;
    const bool isCutOff = length > file.size() - chunk - kEmptyChunkSize;
    if (isCutOff) return std::nullopt;

    const bool isHeader = name == "IHDR";
    const bool isFirstChunk = chunk == kSignatureSize;
    if (isHeader != isFirstChunk) return std::nullopt;
    if (isHeader && !isHeaderValid(file, data, length)) return std::nullopt;

    const bool isResolution = name == "pHYs" && length == 9;
    if (isResolution && readNumber(file, data, 4) == kDoubleResolution) pixelsPerPoint = 2;

    const size_t chunkSize = kEmptyChunkSize + length;
    const bool isCompressedExtra = name == "zTXt" || name == "iTXt" || name == "iCCP";
    if (!isCompressedExtra) {
      std::memmove(&file[keptEnd], &file[chunk], chunkSize);
      keptEnd += chunkSize;
    }
    if (name == "IEND") return pixelsPerPoint;
    chunk += chunkSize;
  }
  return std::nullopt;
}

// Every segment of a JPEG file begins with this byte and the segment's type. The byte may be repeated before the type.
constexpr uint8_t kSegmentMarker = 0xFF;
constexpr uint8_t kScan = 0xDA;  // type of a segment with picture data

int countJpegScans(const Bytes& file, size_t start) {
  int scans = 0;
  for (size_t i = start; i + 1 < file.size(); ++i) {
    if (file[i] == kSegmentMarker && file[i + 1] == kScan) ++scans;
  }
  return scans;
}

// Returns whether a JPEG file contains the size of its picture, and has neither too many pixels nor too many scans.
bool canDecodeJpeg(const Bytes& file) {
  constexpr size_t kSignatureSize = 2;
  constexpr size_t kPictureSizeEnd = 9;  // offset behind the height and width, in the segment that contains them
  constexpr uint8_t kFirstHeaderType = 0xC0;
  constexpr uint8_t kLastHeaderType = 0xCF;
  constexpr int kMaxScans = 16;  // decoding one scan can take as long as decoding a whole picture

  size_t segment = kSignatureSize;  // offset of the current segment
  while (segment + kPictureSizeEnd <= file.size() && file[segment] == kSegmentMarker) {
    const uint8_t type = file[segment + 1];
    const bool isBeforeHeaders = type < kFirstHeaderType;
    const bool isScanOrHasNoLength = type > kLastHeaderType && type <= kScan;
    if (isBeforeHeaders || isScanOrHasNoLength) return false;

    const bool isTable = type == 0xC4 || type == 0xC8 || type == 0xCC;
    const bool hasPictureSize = type <= kLastHeaderType && !isTable;
    if (hasPictureSize) {
      const uint32_t height = readNumber(file, segment + 5, 2);
      const uint32_t width = readNumber(file, segment + 7, 2);
      return !isTooLarge(width, height) && countJpegScans(file, segment) <= kMaxScans;
    }

    const bool isRepeatedMarker = type == kSegmentMarker;
    if (isRepeatedMarker) {
      segment += 1;
    } else {
      segment += 2 + readNumber(file, segment + 2, 2);
    }
  }
  return false;
}

// --- Decoding ---

// Returns a picture without a surface if the file is damaged, too large, or in another format.
Picture decode(Bytes file) {
  const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> stream(
      SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), SDL_RWclose);
  if (IMG_isPNG(stream.get())) {
    const std::optional<float> pixelsPerPoint = preparePng(file);
    if (!pixelsPerPoint) return {};
    return {Surface(IMG_LoadPNG_RW(stream.get())), *pixelsPerPoint};
  }
  if (IMG_isJPG(stream.get()) && canDecodeJpeg(file)) return {Surface(IMG_LoadJPG_RW(stream.get()))};
  return {};
}

}  // namespace

Picture loadPicture(const std::string& file) {
  std::optional<Bytes> bytes = files::read(file);
  if (!bytes) {
    log("%s: picture cannot be read", file.c_str());
    return {};
  }

  Picture picture = decode(std::move(*bytes));
  if (!picture.surface) {
    log("%s: not a PNG or JPEG picture, damaged, or too large", file.c_str());
    const bool hasInstalledFile = files::replaceDamaged(file).has_value();
    return hasInstalledFile ? loadPicture(file) : Picture{};
  }

  picture.surface.reset(SDL_ConvertSurfaceFormat(picture.surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
  return picture;
}

}  // namespace engine
