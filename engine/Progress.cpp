#include "engine/Progress.h"

#include <algorithm>
#include <numbers>

#include "engine/Director.h"

namespace engine {

void Progress::setPercent(float percent) { percent_ = std::clamp(percent, 0.0f, 100.0f); }

bool Progress::setPicture(const std::string& file) {
  const Ref<Texture> texture = director().textures().load(file);
  return texture && setPicture(make<SpriteFrame>(texture));
}
bool Progress::setPicture(const Ref<SpriteFrame>& frame) {
  if (!frame) return false;
  frame_ = frame;
  setSize(frame->box.size);
  return true;
}

// --- ProgressBar ---

Ref<ProgressBar> ProgressBar::create(const std::string& file) {
  auto bar = make<ProgressBar>();
  return bar->setPicture(file) ? bar : nullptr;
}

void ProgressBar::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_ || percent_ <= 0) return;

  // The visible part, in fractions of the whole bar.
  const float progress = percent_ / 100;
  const float width = growthDirection_.x > 0 ? progress : 1;
  const float height = growthDirection_.y > 0 ? progress : 1;
  const float left = growthStart_.x * (1 - width);
  const float bottom = growthStart_.y * (1 - height);
  const float distanceFromTop = 1 - bottom - height;  // y runs downwards in the texture

  const Rect box{{left * size().width, bottom * size().height}, {width * size().width, height * size().height}};
  const Rect& picture = frame_->box;
  const Rect picturePart{
      {picture.origin.x + left * picture.size.width, picture.origin.y + distanceFromTop * picture.size.height},
      {width * picture.size.width, height * picture.size.height}};
  renderer.draw(frame_->texture.get(), toWorld, {box, frame_->uvOf(picturePart), color(), opacity()});
}

// --- RadialProgress ---

Ref<RadialProgress> RadialProgress::create(const std::string& file) {
  auto progress = make<RadialProgress>();
  return progress->setPicture(file) ? progress : nullptr;
}

// Returns the point where the edge of the sector crosses the edge of the picture. `progress` runs from 0 to 1, and the
// point is in fractions of the picture.
Point RadialProgress::edgePoint(float progress) const {
  const float angle = progress * 2 * std::numbers::pi_v<float>;
  const Point direction{reversed_ ? -std::sin(angle) : std::sin(angle), std::cos(angle)};
  const float distanceFromCentre = 0.5f / std::max(std::abs(direction.x), std::abs(direction.y));
  return {0.5f + direction.x * distanceFromCentre, 0.5f + direction.y * distanceFromCentre};
}

// Returns the corners of the sector, in fractions of the picture: the centre, the middle of the top edge, each corner
// of the picture that the progress has passed, and the end of the progress.
std::vector<Point> RadialProgress::sectorOutline() const {
  constexpr Point kCentre{0.5f, 0.5f};
  constexpr float kProgressAtCorners[] = {0.125f, 0.375f, 0.625f, 0.875f};
  const float progress = percent_ / 100;
  std::vector<Point> outline = {kCentre, edgePoint(0)};
  for (const float progressAtCorner : kProgressAtCorners) {
    if (progressAtCorner < progress) outline.push_back(edgePoint(progressAtCorner));
  }
  outline.push_back(edgePoint(progress));
  return outline;
}

void RadialProgress::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_ || percent_ <= 0) return;

  const Size textureSize = frame_->texture->size();
  const Rect& picture = frame_->box;
  std::vector<Renderer::Vertex> vertices;
  for (const Point point : sectorOutline()) {
    const Point position{point.x * size().width, point.y * size().height};
    const Point uv{(picture.origin.x + point.x * picture.size.width) / textureSize.width,
                   (picture.origin.y + (1 - point.y) * picture.size.height) / textureSize.height};
    vertices.push_back({position, uv, color(), opacity()});
  }

  // The sector consists of triangles. Each connects the centre (index 0) with two neighbouring points of the outline.
  std::vector<int> indices;
  const int last = static_cast<int>(vertices.size()) - 1;
  for (int i = 1; i < last; ++i) {
    indices.insert(indices.end(), {0, i, i + 1});
  }
  renderer.draw(frame_->texture.get(), toWorld, vertices, indices);
}

}  // namespace engine
