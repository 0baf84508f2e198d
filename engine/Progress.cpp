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

Ref<ProgressBar> ProgressBar::create(const std::string& file) {
  auto bar = make<ProgressBar>();
  return bar->setPicture(file) ? bar : nullptr;
}

void ProgressBar::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_ || percent_ <= 0) return;
  const float shown = percent_ / 100;
  const float width = rate_.x > 0 ? shown : 1, height = rate_.y > 0 ? shown : 1;
  const float left = midpoint_.x * (1 - width), bottom = midpoint_.y * (1 - height);
  const Size picture = frame_->box.size;
  const Rect box{{left * size().width, bottom * size().height}, {width * size().width, height * size().height}};
  const Rect part{
      {frame_->box.origin.x + left * picture.width, frame_->box.origin.y + (1 - bottom - height) * picture.height},
      {width * picture.width, height * picture.height}};
  renderer.draw(frame_->texture.get(), toWorld, {box, frame_->fractions(part), color(), opacity()});
}

Ref<RadialProgress> RadialProgress::create(const std::string& file) {
  auto progress = make<RadialProgress>();
  return progress->setPicture(file) ? progress : nullptr;
}

void RadialProgress::draw(Renderer& renderer, const Transform& toWorld) {
  if (!frame_ || percent_ <= 0) return;
  const Size whole = frame_->texture->size(), picture = frame_->box.size;
  std::vector<Renderer::Vertex> vertices;
  const auto add = [&](Point p) {  // p in fractions of the node
    vertices.push_back({{p.x * size().width, p.y * size().height},
                        {(frame_->box.origin.x + p.x * picture.width) / whole.width,
                         (frame_->box.origin.y + (1 - p.y) * picture.height) / whole.height},
                        color(),
                        opacity()});
  };
  // Where the hand at this fraction of the turn leaves the unit square.
  const auto edge = [&](float turn) {
    const float angle = turn * 2 * std::numbers::pi_v<float>;
    const Point hand{reversed_ ? -std::sin(angle) : std::sin(angle), std::cos(angle)};
    const float reach = 0.5f / std::max(std::abs(hand.x), std::abs(hand.y));
    return Point{0.5f + hand.x * reach, 0.5f + hand.y * reach};
  };
  add({0.5f, 0.5f});
  add(edge(0));
  const float end = percent_ / 100;
  for (const float corner : {0.125f, 0.375f, 0.625f, 0.875f}) {
    if (corner < end) add(edge(corner));
  }
  add(edge(end));
  std::vector<int> indices;
  for (int i = 1; i + 1 < static_cast<int>(vertices.size()); ++i) {
    indices.insert(indices.end(), {0, i, i + 1});
  }
  renderer.draw(frame_->texture.get(), toWorld, vertices, indices);
}

}  // namespace engine
