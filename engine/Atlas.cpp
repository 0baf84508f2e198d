#include "engine/Atlas.h"

#include <algorithm>
#include <cstring>

#include "engine/Director.h"

namespace engine {
namespace {

constexpr int kSide = 2048;                         // of a shared atlas; every phone has these
constexpr int kLongestShared = kSide - 10;          // pixels along a side: a border and the white corner need the rest
constexpr int kLargestShared = kSide * kSide / 20;  // pixels: larger ones would fill the atlases
constexpr int kLargestSmall = kSide * kSide / 48;   // pixels: larger ones, such as figures, would part the others

// Atlases that may have room. They live as long as a picture lies on them.
using Atlases = std::vector<std::weak_ptr<Atlas>>;
Atlases &smallAtlases = *new Atlases, &largeAtlases = *new Atlases;

// With its outermost pixels repeated all around: scaled edges then mix with themselves and not with a neighbour.
std::vector<uint32_t> withBorder(const SDL_Surface* picture) {
  const int width = picture->w + 2, height = picture->h + 2;
  std::vector<uint32_t> pixels(static_cast<size_t>(width) * static_cast<size_t>(height));
  for (int y = 0; y < height; ++y) {
    const auto* from = static_cast<const uint8_t*>(picture->pixels) +
                       static_cast<ptrdiff_t>(std::clamp(y - 1, 0, picture->h - 1)) * picture->pitch;
    uint32_t* to = &pixels[static_cast<size_t>(y) * static_cast<size_t>(width)];
    std::memcpy(to + 1, from, static_cast<size_t>(picture->w) * 4);
    to[0] = to[1];
    to[width - 1] = to[width - 2];
  }
  return pixels;
}

}  // namespace

Atlas::Place& Atlas::Place::operator=(Place&& other) noexcept {
  std::swap(atlas_, other.atlas_);
  std::swap(box_, other.box_);
  return *this;
}

Atlas::Place::~Place() {
  if (atlas_) atlas_->release(box_);
}

Atlas::Place Atlas::put(const SDL_Surface* picture, bool alone) {
  if (alone || picture->w * picture->h > kLargestShared || std::max(picture->w, picture->h) > kLongestShared) {
    const auto atlas = std::make_shared<Atlas>(picture->w, picture->h, false);
    if (!atlas->handle_ || SDL_UpdateTexture(atlas->handle_, nullptr, picture->pixels, picture->pitch) != 0) return {};
    return {atlas, {0, 0, picture->w, picture->h}};
  }
  SDL_Rect box{0, 0, picture->w + 2, picture->h + 2};
  std::shared_ptr<Atlas> atlas;
  Atlases& atlases = picture->w * picture->h > kLargestSmall ? largeAtlases : smallAtlases;
  std::erase_if(atlases, [](const auto& known) { return known.expired(); });
  for (const auto& known : atlases) {
    if (const auto candidate = known.lock(); candidate->take(box)) {
      atlas = candidate;
      break;
    }
  }
  if (!atlas) {
    atlas = std::make_shared<Atlas>(kSide, kSide, true);
    if (!atlas->handle_) return {};
    atlas->take(box);
    atlases.push_back(atlas);
  }
  SDL_UpdateTexture(atlas->handle_, &box, withBorder(picture).data(), box.w * 4);
  return {atlas, {box.x + 1, box.y + 1, picture->w, picture->h}};
}

SDL_BlendMode Atlas::blendMode() {
  return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                    SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

void Atlas::leaveAll() {
  smallAtlases.clear();
  largeAtlases.clear();
}

Atlas::Atlas(int width, int height, bool isShared) : width_(width), height_(height) {
  handle_ =
      SDL_CreateTexture(director().view().renderer(), SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (!handle_) return;
  SDL_SetTextureScaleMode(handle_, SDL_ScaleModeLinear);
  SDL_SetTextureBlendMode(handle_, blendMode());
  if (!isShared) return;
  shelves_.push_back({0, height, {{0, width}}});
  SDL_Rect corner{0, 0, 3, 3};
  take(corner);
  SDL_UpdateTexture(handle_, &corner, std::vector<uint32_t>(9, 0xFFFFFFFF).data(), corner.w * 4);
}

Atlas::~Atlas() {
  if (handle_ && director().view().isOpen()) SDL_DestroyTexture(handle_);
}

bool Atlas::isEmpty(const Shelf& shelf) const { return !shelf.gaps.empty() && shelf.gaps.begin()->second == width_; }

bool Atlas::take(SDL_Rect& box) {
  constexpr int kStep = 8;
  const int height = (box.h + kStep - 1) / kStep * kStep;
  const auto fits = [&](const auto& gap) { return gap.second >= box.w; };
  auto best = shelves_.end();
  for (auto shelf = shelves_.begin(); shelf != shelves_.end(); ++shelf) {
    const bool isRight =
        isEmpty(*shelf) ? shelf->height >= height : shelf->height >= box.h && shelf->height <= height + height / 4;
    if (!isRight || std::ranges::none_of(shelf->gaps, fits)) continue;
    if (best == shelves_.end() || shelf->height < best->height) best = shelf;
  }
  if (best == shelves_.end()) return false;
  if (isEmpty(*best) && best->height > height) {  // what is left below is another shelf
    const Shelf rest{best->top + height, best->height - height, {{0, width_}}};
    best->height = height;
    best = shelves_.insert(best + 1, rest) - 1;
  }
  const auto gap = std::ranges::find_if(best->gaps, fits);
  box.x = gap->first;
  box.y = best->top;
  if (gap->second > box.w) best->gaps[gap->first + box.w] = gap->second - box.w;
  best->gaps.erase(gap);
  return true;
}

void Atlas::release(const SDL_Rect& box) {
  if (!isShared()) return;
  const int left = box.x - 1, width = box.w + 2;  // with the border
  auto shelf = std::ranges::find_if(shelves_, [&](const Shelf& s) { return box.y < s.top + s.height; });
  auto gap = shelf->gaps.emplace(left, width).first;
  if (const auto next = std::next(gap); next != shelf->gaps.end() && next->first == left + width) {
    gap->second += next->second;
    shelf->gaps.erase(next);
  }
  if (gap != shelf->gaps.begin()) {
    if (const auto before = std::prev(gap); before->first + before->second == left) {
      before->second += gap->second;
      shelf->gaps.erase(gap);
    }
  }
  if (!isEmpty(*shelf)) return;
  if (const auto next = shelf + 1; next != shelves_.end() && isEmpty(*next)) {
    shelf->height += next->height;
    shelves_.erase(next);
  }
  if (shelf != shelves_.begin() && isEmpty(*(shelf - 1))) {
    (shelf - 1)->height += shelf->height;
    shelves_.erase(shelf);
  }
}

}  // namespace engine
