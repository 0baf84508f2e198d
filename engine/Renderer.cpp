#include "engine/Renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/Texture.h"
#include "engine/View.h"

namespace engine {
namespace {

// Colours come multiplied by their alpha, so the source is added whole.
SDL_BlendMode mode(Blend blend) {
  static const SDL_BlendMode normal =
      SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                 SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
  static const SDL_BlendMode add =
      SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE, SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ZERO,
                                 SDL_BLENDFACTOR_ONE, SDL_BLENDOPERATION_ADD);
  return blend == Blend::Add ? add : normal;
}

SDL_Color multiplied(Color color, uint8_t opacity) {
  const auto part = [&](uint8_t value) { return static_cast<uint8_t>((value * opacity + 127) / 255); };
  return {part(color.r), part(color.g), part(color.b), opacity};
}

}  // namespace

void Renderer::begin(View& view) {
  view_ = &view;
  calls_ = triangles_ = 0;
  clips_.clear();
  SDL_RenderSetClipRect(view.renderer_, nullptr);
  SDL_SetRenderDrawColor(view.renderer_, 0, 0, 0, 255);
  SDL_RenderClear(view.renderer_);
  projection_ = Projection::Screen;
  setProjection(Projection::Design);
}

void Renderer::end() { flush(); }

void Renderer::setProjection(Projection projection) {
  if (projection == projection_) return;
  flush();
  projection_ = projection;
  if (projection == Projection::Design) {
    const float scale = view_->scale_;
    toPixels_ = {scale, 0, 0, -scale, view_->offset_.x, view_->offset_.y + view_->design().height * scale};
  } else {
    toPixels_ = {1, 0, 0, -1, 0, view_->screen_.height};
  }
  applyClip();
}

Transform Renderer::onWholePixels(const Transform& toWorld, Point point) const {
  if (toWorld.b != 0 || toWorld.c != 0) return toWorld;
  const Point pixel = toPixels_.apply(toWorld.apply(point));
  Transform moved = toWorld;
  moved.tx += (std::round(pixel.x) - pixel.x) / toPixels_.a;
  moved.ty += (std::round(pixel.y) - pixel.y) / toPixels_.d;
  return moved;
}

void Renderer::pushClip(const Rect& box) {
  flush();
  Rect pixels = toPixels_.apply(box);
  if (!clips_.empty()) pixels = pixels.intersection(clips_.back());
  clips_.push_back(pixels);
  applyClip();
}

void Renderer::popClip() {
  flush();
  clips_.pop_back();
  applyClip();
}

void Renderer::applyClip() {
  Rect box{{}, view_->screen_};
  // Nodes parked beside the design area must not show in the letterbox borders.
  if (projection_ == Projection::Design) box = toPixels_.apply(Rect{{}, view_->design()});
  if (!clips_.empty()) box = box.intersection(clips_.back());
  const int left = static_cast<int>(std::lround(box.left())), top = static_cast<int>(std::lround(box.bottom()));
  const SDL_Rect clip{left, top, static_cast<int>(std::lround(box.right())) - left,
                      static_cast<int>(std::lround(box.top())) - top};
  SDL_RenderSetClipRect(view_->renderer_, &clip);
}

void Renderer::use(const Texture* texture, Blend blend) {
  if (texture == texture_ && blend == blend_) return;
  flush();
  texture_ = texture;
  blend_ = blend;
}

void Renderer::append(const Transform& toWorld, Point position, Point uv, SDL_Color color) {
  const Point pixel = toPixels_.apply(toWorld.apply(position));
  vertices_.push_back({{pixel.x, pixel.y}, color, {uv.x, uv.y}});
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend) {
  if (quad.opacity == 0) return;
  use(texture, blend);
  const SDL_Color color = multiplied(quad.color, quad.opacity);
  const Rect &box = quad.box, &uv = quad.uv;
  const float right = uv.origin.x + uv.size.width, low = uv.origin.y + uv.size.height;
  const int first = static_cast<int>(vertices_.size());
  append(toWorld, {box.left(), box.bottom()}, {uv.origin.x, low}, color);
  append(toWorld, {box.right(), box.bottom()}, {right, low}, color);
  append(toWorld, {box.right(), box.top()}, {right, uv.origin.y}, color);
  append(toWorld, {box.left(), box.top()}, uv.origin, color);
  indices_.insert(indices_.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
                    const std::vector<int>& indices, Blend blend) {
  use(texture, blend);
  const int first = static_cast<int>(vertices_.size());
  for (const Vertex& vertex : vertices) {
    append(toWorld, vertex.position, vertex.uv, multiplied(vertex.color, vertex.opacity));
  }
  for (const int index : indices)
    indices_.push_back(first + index);
}

void Renderer::flush() {
  if (indices_.empty()) return;
  SDL_Texture* handle = texture_ ? texture_->handle() : nullptr;
  if (handle) {
    SDL_SetTextureBlendMode(handle, mode(blend_));
  } else {
    SDL_SetRenderDrawBlendMode(view_->renderer_, mode(blend_));
  }
  SDL_RenderGeometry(view_->renderer_, handle, vertices_.data(), static_cast<int>(vertices_.size()), indices_.data(),
                     static_cast<int>(indices_.size()));
  ++calls_;
  triangles_ += static_cast<int>(indices_.size()) / 3;
  vertices_.clear();
  indices_.clear();
}

}  // namespace engine
