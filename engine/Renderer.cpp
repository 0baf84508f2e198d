#include "engine/Renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/Texture.h"
#include "engine/View.h"

namespace engine {
namespace {

// What is added keeps the alpha that is there, and so takes nothing away from what is behind it.
SDL_Color multiplied(Color color, uint8_t opacity, Blend blend) {
  if (opacity == 255 && blend == Blend::Normal) return {color.r, color.g, color.b, 255};
  const auto part = [&](uint8_t value) { return static_cast<uint8_t>((value * opacity + 127) / 255); };
  return {part(color.r), part(color.g), part(color.b), blend == Blend::Add ? uint8_t{0} : opacity};
}

}  // namespace

void Renderer::begin(View& view) {
  view_ = &view;
  ++frame_;
  calls_ = triangles_ = 0;
  clips_.clear();
  SDL_RenderSetClipRect(view.renderer_, nullptr);
  SDL_SetRenderDrawBlendMode(view.renderer_, Atlas::blendMode());
  SDL_SetRenderDrawColor(view.renderer_, 0, 0, 0, 255);
  SDL_RenderClear(view.renderer_);
  batches_.clear();
  vertices_.clear();
  indices_.clear();
  projection_ = Projection::Screen;
  setProjection(Projection::Design);
}

void Renderer::end() {
  for (size_t i = 0; i < batches_.size(); ++i) {
    const Batch& batch = batches_[i];
    const bool isLast = i + 1 == batches_.size();
    const size_t endVertex = isLast ? vertices_.size() : batches_[i + 1].firstVertex;
    const size_t endIndex = isLast ? indices_.size() : batches_[i + 1].firstIndex;
    SDL_RenderSetClipRect(view_->renderer_, &batch.clip);
    SDL_RenderGeometry(view_->renderer_, batch.atlas ? batch.atlas->handle() : nullptr, &vertices_[batch.firstVertex],
                       static_cast<int>(endVertex - batch.firstVertex), &indices_[batch.firstIndex],
                       static_cast<int>(endIndex - batch.firstIndex));
  }
  calls_ = static_cast<int>(batches_.size());
  triangles_ = static_cast<int>(indices_.size()) / 3;
  batches_.clear();
}

void Renderer::setProjection(Projection projection) {
  if (projection == projection_) return;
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
  Rect pixels = toPixels_.apply(box);
  if (!clips_.empty()) pixels = pixels.intersection(clips_.back());
  clips_.push_back(pixels);
  applyClip();
}

void Renderer::popClip() {
  clips_.pop_back();
  applyClip();
}

void Renderer::applyClip() {
  Rect box{{}, view_->screen_};
  // Nodes parked beside the design area must not show in the letterbox borders.
  if (projection_ == Projection::Design) box = toPixels_.apply(Rect{{}, view_->design()});
  if (!clips_.empty()) box = box.intersection(clips_.back());
  const int left = static_cast<int>(std::lround(box.left())), top = static_cast<int>(std::lround(box.bottom()));
  clip_ = {left, top, static_cast<int>(std::lround(box.right())) - left,
           static_cast<int>(std::lround(box.top())) - top};
}

// For plain colours.
Point Renderer::whitePoint(const Batch& batch) {
  if (!batch.atlas) return {};
  return {1.5f / static_cast<float>(batch.atlas->width()), 1.5f / static_cast<float>(batch.atlas->height())};
}

const Renderer::Batch& Renderer::batchFor(const Texture* texture) {
  if (!batches_.empty() && SDL_RectEquals(&clip_, &batches_.back().clip)) {
    const Batch& last = batches_.back();
    if (texture ? last.atlas == texture->atlas() : !last.atlas || last.atlas->isShared()) return last;
  }
  batches_.push_back({texture ? texture->atlas() : nullptr, clip_, vertices_.size(), indices_.size()});
  return batches_.back();
}

void Renderer::append(const Transform& toWorld, Point position, Point uv, SDL_Color color) {
  const Point pixel = toPixels_.apply(toWorld.apply(position));
  vertices_.push_back({{pixel.x, pixel.y}, color, {uv.x, uv.y}});
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend) {
  if (quad.opacity == 0) return;
  const Batch& batch = batchFor(texture);
  const SDL_Color color = multiplied(quad.color, quad.opacity, blend);
  const Rect& box = quad.box;
  Point start = whitePoint(batch), end = start;
  if (texture) {
    start = texture->onAtlas(quad.uv.origin);
    end = texture->onAtlas({quad.uv.origin.x + quad.uv.size.width, quad.uv.origin.y + quad.uv.size.height});
  }
  const int first = static_cast<int>(vertices_.size() - batch.firstVertex);
  const Transform toScreen = toWorld.then(toPixels_);
  const auto corner = [&](float x, float y, float u, float v) {
    const Point pixel = toScreen.apply(Point{x, y});
    return SDL_Vertex{{pixel.x, pixel.y}, color, {u, v}};
  };
  vertices_.insert(vertices_.end(),
                   {corner(box.left(), box.bottom(), start.x, end.y), corner(box.right(), box.bottom(), end.x, end.y),
                    corner(box.right(), box.top(), end.x, start.y), corner(box.left(), box.top(), start.x, start.y)});
  indices_.insert(indices_.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
                    const std::vector<int>& indices, Blend blend) {
  if (indices.empty()) return;
  const Batch& batch = batchFor(texture);
  const int first = static_cast<int>(vertices_.size() - batch.firstVertex);
  for (const Vertex& vertex : vertices) {
    append(toWorld, vertex.position, texture ? texture->onAtlas(vertex.uv) : whitePoint(batch),
           multiplied(vertex.color, vertex.opacity, blend));
  }
  for (const int index : indices) {
    indices_.push_back(first + index);
  }
}

}  // namespace engine
