#include "engine/Atlas.h"

#include <algorithm>
#include <cstring>

#include "engine/Director.h"

namespace engine {
namespace {

constexpr int kBytesPerPixel = 4;

// Width and height of a shared atlas in pixels. Every phone supports textures of this size.
constexpr int kSharedSide = 2048;
constexpr int kSharedPixels = kSharedSide * kSharedSide;
// Pixels around each picture on a shared atlas.
constexpr int kBorder = 1;
// The heights of shelves are multiples of this number of pixels, so that later pictures can reuse a shelf.
constexpr int kShelfStep = 8;

// Longest side of a picture on a shared atlas. The first shelf of the atlas isn't available: it contains the white
// pixel for plain colours (see addWhiteCorner).
constexpr int kMaxSharedPictureSide = kSharedSide - kShelfStep - 2 * kBorder;
// Pictures with more pixels would soon fill the shared atlases.
constexpr int kMaxSharedPicturePixels = kSharedPixels / 20;

// Small and medium pictures are on different shared atlases. Otherwise the medium ones, such as the sheets of
// skeletons, would spread the small ones over several atlases, and the renderer would need more calls.
constexpr int kMaxSmallPicturePixels = kSharedPixels / 48;

// Shared atlases that may have room for further pictures. An atlas exists as long as it contains a picture. The lists
// are never destroyed, because the view still clears them while the program ends.
using Atlases = std::vector<std::weak_ptr<Atlas>>;
Atlases& smallPictureAtlases = *new Atlases;
Atlases& mediumPictureAtlases = *new Atlases;

// Returns the pixels of a picture and of a border around it, which repeats the picture's outermost pixels. The device
// mixes neighbouring pixels when it scales a picture. Without the border, the edges would be mixed with other pictures.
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

// The gaps of a shelf: their widths, by their left edges.
using Gaps = std::map<int, int>;

// Returns the first gap that is wide enough, or the end of the map.
Gaps::iterator findGap(Gaps& gaps, int width) {
  const auto isWideEnough = [&](int gapWidth) { return gapWidth >= width; };
  return std::ranges::find_if(gaps, isWideEnough, &Gaps::value_type::second);
}

// Adds a gap to a shelf, and merges it with the gaps that touch it.
void addGap(Gaps& gaps, int left, int width) {
  int right = left + width;
  const auto gapToTheRight = gaps.find(right);
  if (gapToTheRight != gaps.end()) {
    right += gapToTheRight->second;
    gaps.erase(gapToTheRight);
  }

  const auto endsAtLeft = [&](const auto& gap) { return gap.first + gap.second == left; };
  const auto gapToTheLeft = std::ranges::find_if(gaps, endsAtLeft);
  if (gapToTheLeft != gaps.end()) left = gapToTheLeft->first;

  gaps[left] = right - left;
}

}  // namespace

// Swaps the areas. The destructor of `other` then frees the area that this object had before.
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
  for (const std::weak_ptr<Atlas>& atlas : atlases) {
    Area area = addIfRoom(atlas.lock(), picture);
    if (area.atlas()) return area;
  }

  const auto newAtlas = std::make_shared<Atlas>(kSharedSide, kSharedSide, Kind::Shared);
  if (!newAtlas->handle_) return {};
  atlases.push_back(newAtlas);
  return addIfRoom(newAtlas, picture);
}

// Copies a picture and its border to a shared atlas. Returns an area without an atlas if there is no room.
Atlas::Area Atlas::addIfRoom(const std::shared_ptr<Atlas>& atlas, const SDL_Surface* picture) {
  const int width = picture->w + 2 * kBorder;
  const int height = picture->h + 2 * kBorder;
  const std::optional<SDL_Rect> box = atlas->reserve(width, height);
  if (!box) return {};

  SDL_UpdateTexture(atlas->handle_, &*box, pixelsWithBorder(picture).data(), width * kBytesPerPixel);
  return {atlas, {box->x + kBorder, box->y + kBorder, picture->w, picture->h}};
}

void Atlas::startNewAtlases() {
  smallPictureAtlases.clear();
  mediumPictureAtlases.clear();
}

SDL_BlendMode Atlas::blendMode() {
  // The first three arguments are for the colours, the others for the alpha.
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
    shelves_.push_back({.top = 0, .height = height, .gaps = {{0, width}}});
    addWhiteCorner();
  }
}

Atlas::~Atlas() {
  // Closing the view destroys all of its textures, so this one may no longer exist.
  if (handle_ && director().view().isOpen()) SDL_DestroyTexture(handle_);
}

// Makes the pixel at (1, 1) white. Its neighbours become white, too, because the device may mix them with this pixel.
void Atlas::addWhiteCorner() {
  constexpr int kSide = 3;
  const std::optional<SDL_Rect> corner = reserve(kSide, kSide);  // lies at (0, 0), because the atlas is empty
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
  if (!isShared()) return;  // the atlas has no other pictures
  const auto containsPicture = [&](const Shelf& candidate) {
    return pictureBox.y >= candidate.top && pictureBox.y < candidate.top + candidate.height;
  };
  const auto shelf = std::ranges::find_if(shelves_, containsPicture);
  addGap(shelf->gaps, pictureBox.x - kBorder, pictureBox.w + 2 * kBorder);
  if (isEmpty(*shelf)) mergeEmptyShelves(shelf);
}

// Whether the shelf has no pictures. Its only gap is then as wide as the atlas.
bool Atlas::isEmpty(const Shelf& shelf) const { return !shelf.gaps.empty() && shelf.gaps.begin()->second == width_; }

// Returns whether the height of a shelf suits an area of this height.
bool Atlas::canHold(const Shelf& shelf, int height) const {
  const int idealHeight = roundUpToShelfStep(height);
  if (isEmpty(shelf)) return shelf.height >= idealHeight;  // reserve() splits off the rest

  // A shelf with pictures can't be split. If it is much higher than the area, it would waste space.
  const int maxHeight = idealHeight + idealHeight / 4;
  return shelf.height >= height && shelf.height <= maxHeight;
}

// Returns the shelf with the smallest height that has room for an area of this size, or the end of the list.
Atlas::ShelfIterator Atlas::findShelf(int width, int height) {
  auto best = shelves_.end();
  for (auto shelf = shelves_.begin(); shelf != shelves_.end(); ++shelf) {
    const bool hasRoom = canHold(*shelf, height) && findGap(shelf->gaps, width) != shelf->gaps.end();
    if (!hasRoom) continue;
    if (best == shelves_.end() || shelf->height < best->height) best = shelf;
  }
  return best;
}

// Splits an empty shelf into a shelf of this height and another one below. Returns the upper one.
Atlas::ShelfIterator Atlas::splitShelf(ShelfIterator shelf, int height) {
  if (shelf->height == height) return shelf;
  const Shelf lowerShelf{.top = shelf->top + height, .height = shelf->height - height, .gaps = {{0, width_}}};
  shelf->height = height;
  const auto inserted = shelves_.insert(shelf + 1, lowerShelf);
  return inserted - 1;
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
