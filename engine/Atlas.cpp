#include "engine/Atlas.h"

#include <algorithm>
#include <cstring>

#include "engine/Director.h"

namespace engine {
namespace {

constexpr int kBytesPerPixel = 4;
constexpr int kSharedSide = 2048;  // pixels; every phone supports textures of this size
constexpr int kBorder = 1;         // pixels around each picture on a shared atlas
constexpr int kShelfStep = 8;      // shelf heights are multiples of this, so that later pictures can reuse a shelf

// A picture with a longer side doesn't fit beside the white corner, which occupies a shelf of its own.
constexpr int kMaxSharedPictureSide = kSharedSide - kShelfStep - 2 * kBorder;
// Pictures with more pixels would soon fill the shared atlases.
constexpr int kMaxSharedPicturePixels = kSharedSide * kSharedSide / 20;
// Pictures with more pixels, such as figures, are on shared atlases of their own. Otherwise they would spread the small
// pictures over several atlases, and the renderer would need more calls.
constexpr int kMaxSmallPicturePixels = kSharedSide * kSharedSide / 48;

// Shared atlases that may have room for further pictures. An atlas exists as long as a picture lies on it. The lists
// are never destroyed, so that static objects can still use them while the program ends.
using Atlases = std::vector<std::weak_ptr<Atlas>>;
Atlases& smallPictureAtlases = *new Atlases;
Atlases& mediumPictureAtlases = *new Atlases;

// Returns the pixels of a picture with a border that repeats its outermost pixels. When a picture is scaled, its edge
// pixels are mixed with the pixels beside them, which would otherwise belong to another picture.
std::vector<uint32_t> pixelsWithBorder(const SDL_Surface* picture) {
  const int width = picture->w + 2 * kBorder;
  const int height = picture->h + 2 * kBorder;
  std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
  for (int y = 0; y < height; ++y) {
    const int pictureY = std::clamp(y - kBorder, 0, picture->h - 1);
    const auto* source =
        static_cast<const uint8_t*>(picture->pixels) + static_cast<ptrdiff_t>(pictureY) * picture->pitch;
    uint32_t* row = &pixels[static_cast<size_t>(y) * static_cast<size_t>(width)];
    std::memcpy(row + kBorder, source, static_cast<size_t>(picture->w) * kBytesPerPixel);
    row[0] = row[1];
    row[width - 1] = row[width - 2];
  }
  return pixels;
}

int roundUpToShelfStep(int height) { return (height + kShelfStep - 1) / kShelfStep * kShelfStep; }

std::map<int, int>::iterator findGap(std::map<int, int>& gaps, int width) {
  return std::ranges::find_if(gaps, [&](const auto& gap) { return gap.second >= width; });
}

// Adds a gap to a shelf, and merges it with the gaps that touch it.
void addGap(std::map<int, int>& gaps, int left, int width) {
  const auto gap = gaps.emplace(left, width).first;

  const auto next = std::next(gap);
  const bool touchesNext = next != gaps.end() && next->first == left + width;
  if (touchesNext) {
    gap->second += next->second;
    gaps.erase(next);
  }

  if (gap == gaps.begin()) return;
  const auto previous = std::prev(gap);
  const bool touchesPrevious = previous->first + previous->second == left;
  if (touchesPrevious) {
    previous->second += gap->second;
    gaps.erase(gap);
  }
}

}  // namespace

// Swaps the areas, so that the destructor of `other` frees the former one.
Atlas::Area& Atlas::Area::operator=(Area&& other) noexcept {
  std::swap(atlas_, other.atlas_);
  std::swap(box_, other.box_);
  return *this;
}

Atlas::Area::~Area() {
  if (atlas_) atlas_->release(box_);
}

Atlas::Area Atlas::add(const SDL_Surface* picture, bool needsOwnAtlas) {
  const bool isTooLargeToShare =
      picture->w * picture->h > kMaxSharedPicturePixels || std::max(picture->w, picture->h) > kMaxSharedPictureSide;
  return needsOwnAtlas || isTooLargeToShare ? addToOwnAtlas(picture) : addToSharedAtlas(picture);
}

Atlas::Area Atlas::addToOwnAtlas(const SDL_Surface* picture) {
  const auto atlas = std::make_shared<Atlas>(picture->w, picture->h, Kind::OnePicture);
  if (!atlas->handle_) return {};
  if (SDL_UpdateTexture(atlas->handle_, nullptr, picture->pixels, picture->pitch) != 0) return {};
  return {atlas, {0, 0, picture->w, picture->h}};
}

Atlas::Area Atlas::addToSharedAtlas(const SDL_Surface* picture) {
  const bool isSmall = picture->w * picture->h <= kMaxSmallPicturePixels;
  Atlases& atlases = isSmall ? smallPictureAtlases : mediumPictureAtlases;
  std::erase_if(atlases, [](const auto& atlas) { return atlas.expired(); });

  const int width = picture->w + 2 * kBorder;
  const int height = picture->h + 2 * kBorder;
  std::shared_ptr<Atlas> atlas;
  std::optional<SDL_Rect> box;
  for (const std::weak_ptr<Atlas>& candidate : atlases) {
    atlas = candidate.lock();
    box = atlas->reserve(width, height);
    if (box) break;
  }
  if (!box) {
    atlas = std::make_shared<Atlas>(kSharedSide, kSharedSide, Kind::Shared);
    if (!atlas->handle_) return {};
    box = atlas->reserve(width, height);
    atlases.push_back(atlas);
  }

  SDL_UpdateTexture(atlas->handle_, &*box, pixelsWithBorder(picture).data(), width * kBytesPerPixel);
  return {atlas, {box->x + kBorder, box->y + kBorder, picture->w, picture->h}};
}

void Atlas::leaveAll() {
  smallPictureAtlases.clear();
  mediumPictureAtlases.clear();
}

SDL_BlendMode Atlas::blendMode() {
  return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                    SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

Atlas::Atlas(int width, int height, Kind kind) : width_(width), height_(height) {
  handle_ =
      SDL_CreateTexture(director().view().renderer(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (!handle_) return;
  SDL_SetTextureScaleMode(handle_, SDL_ScaleModeLinear);
  SDL_SetTextureBlendMode(handle_, blendMode());

  if (kind == Kind::Shared) {
    shelves_.push_back({0, height, {{0, width}}});
    addWhiteCorner();
  }
}

Atlas::~Atlas() {
  if (handle_ && director().view().isOpen()) SDL_DestroyTexture(handle_);
}

// Makes the pixel at (1, 1) white, and its neighbours, too, because they are mixed with it.
void Atlas::addWhiteCorner() {
  constexpr int kSide = 3;
  const std::optional<SDL_Rect> corner = reserve(kSide, kSide);  // at (0, 0), because the atlas is empty
  const std::vector<uint32_t> white(kSide * kSide, 0xFFFFFFFF);
  SDL_UpdateTexture(handle_, &*corner, white.data(), kSide * kBytesPerPixel);
}

// --- Space on a shared atlas ---

// Reserves an area of this size. Returns null if there is no room.
std::optional<SDL_Rect> Atlas::reserve(int width, int height) {
  auto shelf = findShelf(width, height);
  if (shelf == shelves_.end()) return std::nullopt;
  if (isEmpty(*shelf)) shelf = splitShelf(shelf, roundUpToShelfStep(height));

  const auto gap = findGap(shelf->gaps, width);
  const auto [left, gapWidth] = *gap;
  shelf->gaps.erase(gap);
  if (gapWidth > width) shelf->gaps[left + width] = gapWidth - width;
  return SDL_Rect{left, shelf->top, width, height};
}

// Frees the area of a picture and its border.
void Atlas::release(const SDL_Rect& pictureBox) {
  if (!isShared()) return;
  const auto containsPicture = [&](const Shelf& candidate) {
    return pictureBox.y >= candidate.top && pictureBox.y < candidate.top + candidate.height;
  };
  const auto shelf = std::ranges::find_if(shelves_, containsPicture);
  addGap(shelf->gaps, pictureBox.x - kBorder, pictureBox.w + 2 * kBorder);
  if (isEmpty(*shelf)) mergeEmptyShelves(shelf);
}

bool Atlas::isEmpty(const Shelf& shelf) const { return !shelf.gaps.empty() && shelf.gaps.begin()->second == width_; }

// Returns whether an area of this height may lie on the shelf.
bool Atlas::canHold(const Shelf& shelf, int height) const {
  const int newShelfHeight = roundUpToShelfStep(height);
  if (isEmpty(shelf)) return shelf.height >= newShelfHeight;

  // A shelf that is in use can't be split, so a much higher one would waste space.
  const int maxHeight = newShelfHeight + newShelfHeight / 4;
  return shelf.height >= height && shelf.height <= maxHeight;
}

// Finds the shelf with the smallest height that has room for an area of this size. Returns the end of the list if there
// is none.
Atlas::ShelfIterator Atlas::findShelf(int width, int height) {
  auto best = shelves_.end();
  for (auto shelf = shelves_.begin(); shelf != shelves_.end(); ++shelf) {
    const bool hasRoom = canHold(*shelf, height) && findGap(shelf->gaps, width) != shelf->gaps.end();
    if (!hasRoom) continue;
    if (best == shelves_.end() || shelf->height < best->height) best = shelf;
  }
  return best;
}

// Reduces an empty shelf to this height, and makes the remaining space below it another shelf. Returns the reduced one.
Atlas::ShelfIterator Atlas::splitShelf(ShelfIterator shelf, int height) {
  if (shelf->height == height) return shelf;
  const Shelf remainder{shelf->top + height, shelf->height - height, {{0, width_}}};
  shelf->height = height;
  return shelves_.insert(shelf + 1, remainder) - 1;
}

// Merges an empty shelf with the empty shelves below and above it.
void Atlas::mergeEmptyShelves(ShelfIterator shelf) {
  const auto below = shelf + 1;
  if (below != shelves_.end() && isEmpty(*below)) {
    shelf->height += below->height;
    shelves_.erase(below);
  }

  if (shelf == shelves_.begin()) return;
  const auto above = shelf - 1;
  if (isEmpty(*above)) {
    above->height += shelf->height;
    shelves_.erase(shelf);
  }
}

}  // namespace engine
