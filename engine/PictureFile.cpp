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

// Length of a side in pixels. A file that claims a longer side is damaged.
constexpr uint32_t kMaxSide = 8192;
// Decoding a picture with more pixels takes too long.
constexpr uint64_t kMaxPixels = 1 << 24;

bool isTooLarge(uint32_t width, uint32_t height) {
  return width > kMaxSide || height > kMaxSide || uint64_t{width} * height > kMaxPixels;
}

// Reads a number of `size` bytes, the highest byte first.
uint32_t readNumber(const Bytes& file, size_t offset, size_t size) {
  uint32_t value = 0;
  for (size_t i = 0; i < size; ++i) {
    value = value << 8 | file[offset];
    ++offset;
  }
  return value;
}

// --- PNG files ---
// A PNG file consists of a signature and chunks. Each chunk has a length, a name, contents and a checksum.

constexpr size_t kPngSignatureSize = 8;
constexpr size_t kPngNumberSize = 4;  // size of lengths, checksums and most other numbers

struct PngChunk {
  std::string name;
  size_t start;          // offset in the file
  size_t size;           // in bytes, including length, name and checksum
  size_t contentsStart;  // offset in the file
  uint32_t contentsSize;
};

// Returns the chunk at an offset, or null if the file ends before the chunk does.
std::optional<PngChunk> readChunk(const Bytes& file, size_t start) {
  constexpr size_t kNameSize = 4;
  constexpr size_t kLengthAndNameSize = kPngNumberSize + kNameSize;
  constexpr size_t kChecksumSize = kPngNumberSize;
  constexpr size_t kEmptyChunkSize = kLengthAndNameSize + kChecksumSize;
  if (start + kEmptyChunkSize > file.size()) return std::nullopt;

  const uint32_t contentsSize = readNumber(file, start, kPngNumberSize);
  const size_t availableSize = file.size() - start - kEmptyChunkSize;
  if (contentsSize > availableSize) return std::nullopt;

  return PngChunk{.name = std::string(reinterpret_cast<const char*>(&file[start + kPngNumberSize]), kNameSize),
                  .start = start,
                  .size = kEmptyChunkSize + contentsSize,
                  .contentsStart = start + kLengthAndNameSize,
                  .contentsSize = contentsSize};
}

// Checks that the first chunk of a PNG file is a header, and that the picture isn't too large. A header begins with the
// width and height of the picture.
bool isHeaderValid(const Bytes& file, const PngChunk& chunk) {
  if (chunk.name != "IHDR" || chunk.contentsSize < 2 * kPngNumberSize) return false;
  const uint32_t width = readNumber(file, chunk.contentsStart, kPngNumberSize);
  const uint32_t height = readNumber(file, chunk.contentsStart + kPngNumberSize, kPngNumberSize);
  return !isTooLarge(width, height);
}

// Returns whether a chunk says that the picture has 144 pixels per inch. Such a picture is shown at half its size.
bool isDoubleResolution(const Bytes& file, const PngChunk& chunk) {
  constexpr uint32_t kPixelsPerMetre = 5669;                    // 144 pixels per inch
  constexpr uint32_t kResolutionSize = 2 * kPngNumberSize + 1;  // horizontal and vertical resolution, and their unit
  if (chunk.name != "pHYs" || chunk.contentsSize != kResolutionSize) return false;
  return readNumber(file, chunk.contentsStart, kPngNumberSize) == kPixelsPerMetre;
}

// Returns whether a chunk contains a compressed text or colour profile. The game doesn't use them, but the decoder
// would decompress them all.
bool isUnneeded(const PngChunk& chunk) { return chunk.name == "zTXt" || chunk.name == "iTXt" || chunk.name == "iCCP"; }

// Checks that a PNG file is complete and its picture not too large. Removes the unneeded chunks from the file: the
// chunks behind them move forward, and the decoder ignores what follows the last chunk. Returns the picture's pixels
// per point, or null if a check fails.
std::optional<float> preparePng(Bytes& file) {
  const std::optional<PngChunk> header = readChunk(file, kPngSignatureSize);
  if (!header || !isHeaderValid(file, *header)) return std::nullopt;

  float pixelsPerPoint = 1;
  size_t nextStart = header->start + header->size;
  size_t keptEnd = nextStart;  // end of the chunks that stay in the file
  while (const std::optional<PngChunk> chunk = readChunk(file, nextStart)) {
    const bool isSecondHeader = chunk->name == "IHDR";
    if (isSecondHeader) return std::nullopt;  // its size hasn't been checked
    if (isDoubleResolution(file, *chunk)) pixelsPerPoint = 2;

    if (!isUnneeded(*chunk)) {
      std::memmove(&file[keptEnd], &file[chunk->start], chunk->size);
      keptEnd += chunk->size;
    }
    const bool isLastChunk = chunk->name == "IEND";
    if (isLastChunk) return pixelsPerPoint;
    nextStart += chunk->size;
  }
  return std::nullopt;
}

// --- JPEG files ---
// A JPEG file consists of a signature and segments. Each segment begins with a marker byte, which may be repeated, and
// the segment's type. Most segments then contain their length. The picture data is in one or more scans.

constexpr uint8_t kMarker = 0xFF;
constexpr size_t kMarkerAndTypeSize = 2;
constexpr size_t kJpegNumberSize = 2;  // size of lengths, widths and heights

// Types of segments. The types from kFirstFrameHeader to kLastFrameHeader are frame headers, which contain the size of
// the picture, except for three types of tables.
constexpr uint8_t kFirstFrameHeader = 0xC0;
constexpr uint8_t kLastFrameHeader = 0xCF;
constexpr uint8_t kScan = 0xDA;  // begins a part of the picture data

bool isTable(uint8_t type) { return type == 0xC4 || type == 0xC8 || type == 0xCC; }

bool isFrameHeader(uint8_t type) { return type >= kFirstFrameHeader && type <= kLastFrameHeader && !isTable(type); }

// Returns whether the search for the frame header can skip a segment of this type. The types below kScan don't
// contain their length, except for frame headers and tables. A scan ends the search, because the frame header comes
// before all scans.
bool canSkip(uint8_t type) { return type > kScan || isTable(type); }

// Counts the scans after an offset. The picture data itself never contains the two bytes with which a scan begins.
int countScans(const Bytes& file, size_t offset) {
  int scans = 0;
  for (size_t i = offset; i + 1 < file.size(); ++i) {
    if (file[i] == kMarker && file[i + 1] == kScan) ++scans;
  }
  return scans;
}

// Returns whether a JPEG file contains the size of its picture, and has neither too many pixels nor too many scans.
bool canDecodeJpeg(const Bytes& file) {
  constexpr size_t kSignatureSize = 2;
  // Decoding one scan can take as long as decoding a whole picture.
  constexpr int kMaxScans = 16;

  // Offsets in a frame header, from its marker.
  constexpr size_t kHeightOffset = 5;
  constexpr size_t kWidthOffset = kHeightOffset + kJpegNumberSize;
  constexpr size_t kWidthEnd = kWidthOffset + kJpegNumberSize;

  size_t segment = kSignatureSize;  // offset of the current segment
  while (segment + kWidthEnd <= file.size() && file[segment] == kMarker) {
    const uint8_t type = file[segment + 1];
    const bool isRepeatedMarker = type == kMarker;
    if (isRepeatedMarker) {
      ++segment;
      continue;
    }

    if (isFrameHeader(type)) {
      const uint32_t height = readNumber(file, segment + kHeightOffset, kJpegNumberSize);
      const uint32_t width = readNumber(file, segment + kWidthOffset, kJpegNumberSize);
      return !isTooLarge(width, height) && countScans(file, segment) <= kMaxScans;
    }
    if (!canSkip(type)) return false;
    // The length of the segment without marker and type.
    const uint32_t length = readNumber(file, segment + kMarkerAndTypeSize, kJpegNumberSize);
    segment += kMarkerAndTypeSize + length;
  }
  return false;
}

// --- Decoding ---

// Returns a picture without a surface if the file is damaged, too large, or in another format.
Picture decode(Bytes file) {
  // The stream doesn't copy the file. So the decoder reads the file as preparePng has changed it.
  const std::unique_ptr<SDL_RWops, decltype(&SDL_RWclose)> stream(
      SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), SDL_RWclose);

  if (IMG_isPNG(stream.get())) {
    const std::optional<float> pixelsPerPoint = preparePng(file);
    if (!pixelsPerPoint) return {};
    return {Surface(IMG_LoadPNG_RW(stream.get())), *pixelsPerPoint};
  }
  if (IMG_isJPG(stream.get()) && canDecodeJpeg(file)) {
    return {Surface(IMG_LoadJPG_RW(stream.get()))};
  }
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
    const bool isReplaced = files::replaceDamagedDownload(file).has_value();
    return isReplaced ? loadPicture(file) : Picture();  // loads the installed file now
  }

  picture.surface.reset(SDL_ConvertSurfaceFormat(picture.surface.get(), SDL_PIXELFORMAT_RGBA32, /*flags=*/0));
  return picture;
}

}  // namespace engine
