#include "engine/Renderer.h"

#include <algorithm>
#include <cmath>

#include "engine/Texture.h"
#include "engine/View.h"

namespace engine {
namespace {

// Returns the colour multiplied by its opacity, as the blend mode of the atlases requires.
SDL_Color premultiplied(Color color, uint8_t opacity, Blend blend) {
  const bool isUnchanged = opacity == 255 && blend == Blend::Normal;
  if (isUnchanged) return {color.r, color.g, color.b, 255};

  constexpr int kHalf = 127;  // rounds to the nearest integer
  const auto multiply = [&](uint8_t value) { return static_cast<uint8_t>((value * opacity + kHalf) / 255); };
  // The higher the alpha value, the more the blend mode darkens the background. Added colours must not darken it.
  const uint8_t alpha = blend == Blend::Add ? 0 : opacity;
  return {multiply(color.r), multiply(color.g), multiply(color.b), alpha};
}

SDL_Rect roundedToPixels(const Rect& box) {
  // In pixels, y grows downwards. So the bottom of a Rect, its smallest y, is the upper edge on the screen.
  const int left = static_cast<int>(std::lround(box.left()));
  const int right = static_cast<int>(std::lround(box.right()));
  const int upper = static_cast<int>(std::lround(box.bottom()));
  const int lower = static_cast<int>(std::lround(box.top()));
  return {left, upper, right - left, lower - upper};
}

}  // namespace

// --- Frames ---

void Renderer::begin(View& view) {
  view_ = &view;
  ++frameNumber_;
  drawCalls_ = 0;
  triangles_ = 0;

  SDL_RenderSetClipRect(view.renderer(), nullptr);
  SDL_SetRenderDrawBlendMode(view.renderer(), Atlas::blendMode());
  SDL_SetRenderDrawColor(view.renderer(), 0, 0, 0, 255);
  SDL_RenderClear(view.renderer());

  batches_.clear();
  vertices_.clear();
  indices_.clear();
  clipStack_.clear();
  projection_ = Projection::Design;
  updateProjection();
}

void Renderer::end() {
  for (size_t i = 0; i < batches_.size(); ++i) {
    const Batch& batch = batches_[i];
    const bool isLast = i + 1 == batches_.size();
    const size_t endVertex = isLast ? vertices_.size() : batches_[i + 1].firstVertex;
    const size_t endIndex = isLast ? indices_.size() : batches_[i + 1].firstIndex;

    SDL_Texture* const texture = batch.atlas ? batch.atlas->handle() : nullptr;
    SDL_RenderSetClipRect(view_->renderer(), &batch.clip);
    SDL_RenderGeometry(view_->renderer(), texture, &vertices_[batch.firstVertex],
                       static_cast<int>(endVertex - batch.firstVertex), &indices_[batch.firstIndex],
                       static_cast<int>(endIndex - batch.firstIndex));
  }
  drawCalls_ = static_cast<int>(batches_.size());
  triangles_ = static_cast<int>(indices_.size()) / 3;
  batches_.clear();
}

// --- Projection and clipping ---

void Renderer::setProjection(Projection projection) {
  if (projection == projection_) return;
  projection_ = projection;
  updateProjection();
}

// Calculates the transform to pixels. The world's y grows upwards and that of the pixels downwards, so y is negated.
void Renderer::updateProjection() {
  if (projection_ == Projection::Design) {
    const float scale = view_->pixelsPerPoint();
    const Point origin = view_->toScreen({0, 0});
    worldToPixels_ = {.a = scale, .d = -scale, .tx = origin.x, .ty = origin.y};
  } else {
    worldToPixels_ = {.a = 1, .d = -1, .tx = 0, .ty = view_->screenSize().height};
  }
  updateClip();
}

void Renderer::pushClip(const Rect& box) {
  Rect pixels = worldToPixels_.apply(box);
  if (!clipStack_.empty()) pixels = pixels.intersection(clipStack_.back());
  clipStack_.push_back(pixels);
  updateClip();
}

void Renderer::popClip() {
  clipStack_.pop_back();
  updateClip();
}

void Renderer::updateClip() {
  Rect box{{}, view_->screenSize()};
  // The parts of a scene that lie outside the design space must not appear in the borders of the screen.
  if (projection_ == Projection::Design) box = worldToPixels_.apply(Rect{{}, view_->designSize()});
  if (!clipStack_.empty()) box = box.intersection(clipStack_.back());
  clip_ = roundedToPixels(box);
}

Transform Renderer::onWholePixels(const Transform& toWorld, Point point) const {
  const bool isRotated = toWorld.b != 0 || toWorld.c != 0;
  if (isRotated) return toWorld;

  const Point pixel = worldToPixels_.apply(toWorld.apply(point));
  Transform moved = toWorld;
  moved.tx += (std::round(pixel.x) - pixel.x) / worldToPixels_.a;
  moved.ty += (std::round(pixel.y) - pixel.y) / worldToPixels_.d;
  return moved;
}

// --- Triangles ---

// Whether triangles with this texture can be drawn in the same call as the batch. Triangles with a plain colour have no
// texture.
bool Renderer::canContain(const Batch& batch, const Texture* texture) {
  if (texture) return batch.atlas == texture->atlas();
  // Each shared atlas has a white pixel, with which plain colours are drawn.
  return !batch.atlas || batch.atlas->isShared();
}

// Returns the batch to which triangles with this texture must be added: the last one if possible, otherwise a new one.
const Renderer::Batch& Renderer::findOrAddBatch(const Texture* texture) {
  if (!batches_.empty()) {
    const Batch& last = batches_.back();
    if (SDL_RectEquals(&clip_, &last.clip) && canContain(last, texture)) return last;
  }
  batches_.push_back({.atlas = texture ? texture->atlas() : nullptr,
                      .clip = clip_,
                      .firstVertex = vertices_.size(),
                      .firstIndex = indices_.size()});
  return batches_.back();
}

// Returns the texture coordinates for plain colours. In a shared atlas, they are the middle of the white pixel at
// (1, 1). Without an atlas, they have no effect.
Point Renderer::uvOfWhitePixel(const Batch& batch) {
  if (!batch.atlas) return {};
  return {1.5f / static_cast<float>(batch.atlas->width()), 1.5f / static_cast<float>(batch.atlas->height())};
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend) {
  if (quad.opacity == 0) return;

  const Batch& batch = findOrAddBatch(texture);
  Point uvTopLeft = uvOfWhitePixel(batch);
  Point uvBottomRight = uvTopLeft;
  if (texture) {
    const Rect& uv = quad.uv;
    uvTopLeft = texture->onAtlas(uv.origin);
    uvBottomRight = texture->onAtlas({uv.origin.x + uv.size.width, uv.origin.y + uv.size.height});
  }

  const SDL_Color color = premultiplied(quad.color, quad.opacity, blend);
  const Transform toPixels = toWorld.then(worldToPixels_);
  const auto corner = [&](float x, float y, float u, float v) {
    const Point pixel = toPixels.apply(Point{x, y});
    return SDL_Vertex{{pixel.x, pixel.y}, color, {u, v}};
  };
  const int first = static_cast<int>(vertices_.size() - batch.firstVertex);  // index of the first corner
  const Rect& box = quad.box;
  vertices_.push_back(corner(box.left(), box.bottom(), uvTopLeft.x, uvBottomRight.y));
  vertices_.push_back(corner(box.right(), box.bottom(), uvBottomRight.x, uvBottomRight.y));
  vertices_.push_back(corner(box.right(), box.top(), uvBottomRight.x, uvTopLeft.y));
  vertices_.push_back(corner(box.left(), box.top(), uvTopLeft.x, uvTopLeft.y));
  // Two triangles, which share the bottom-left and the top-right corner.
  indices_.insert(indices_.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Renderer::draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
                    const std::vector<int>& indices, Blend blend) {
  if (indices.empty()) return;

  const Batch& batch = findOrAddBatch(texture);
  const int first = static_cast<int>(vertices_.size() - batch.firstVertex);  // index of vertices[0]
  for (const Vertex& vertex : vertices) {
    const Point pixel = worldToPixels_.apply(toWorld.apply(vertex.position));
    const Point uv = texture ? texture->onAtlas(vertex.uv) : uvOfWhitePixel(batch);
    const SDL_Color color = premultiplied(vertex.color, vertex.opacity, blend);
    vertices_.push_back({{pixel.x, pixel.y}, color, {uv.x, uv.y}});
  }
  for (const int index : indices) {
    indices_.push_back(first + index);
  }
}

}  // namespace engine
