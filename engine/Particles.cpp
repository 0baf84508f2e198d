#include "engine/Particles.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/PropertyList.h"

namespace engine {
namespace {

constexpr int kMostParticles = 2000;

float pick(Particles::Range range) { return range.middle + range.spread * (randomFloat() * 2 - 1); }

float mix(float from, float to, float f) { return from + (to - from) * f; }
uint8_t mixByte(uint8_t from, uint8_t to, float f) { return static_cast<uint8_t>(mix(from, to, f)); }

// A value of a description in the form "middle spread", "r g b" or "x y"; what is missing keeps its default.
void take(const PropertyList& value, Particles::Range& range) {
  std::sscanf(value.text().c_str(), "%f %f", &range.middle, &range.spread);
}
void take(const PropertyList& value, Point& point) { std::sscanf(value.text().c_str(), "%f %f", &point.x, &point.y); }
void take(const PropertyList& value, Color& color) {
  std::sscanf(value.text().c_str(), "%hhu %hhu %hhu", &color.r, &color.g, &color.b);
}

}  // namespace

Ref<Particles> Particles::create(const Style& style) {
  auto texture = director().textures().load(style.picture);
  if (!texture) return nullptr;
  auto particles = make<Particles>();
  particles->style_ = style;
  particles->style_.most = std::clamp(style.most, 0, kMostParticles);
  particles->texture_ = std::move(texture);
  return particles;
}

Ref<Particles> Particles::create(const std::string& propertyList) {
  const PropertyList list = PropertyList::load(propertyList);
  if (list.empty()) return nullptr;
  Style style;
  style.picture = list["picture"].text();
  style.most = list["most"].integer(style.most);
  style.rate = static_cast<float>(list["rate"].number(style.rate));
  style.duration = static_cast<float>(list["duration"].number(style.duration));
  take(list["life"], style.life);
  take(list["speed"], style.speed);
  take(list["angle"], style.angle);
  take(list["startSize"], style.startSize);
  take(list["endSize"], style.endSize);
  take(list["spin"], style.spin);
  take(list["area"], style.area);
  take(list["gravity"], style.gravity);
  take(list["startColor"], style.startColor);
  take(list["endColor"], style.endColor);
  style.startOpacity = static_cast<uint8_t>(list["startOpacity"].integer(style.startOpacity));
  style.endOpacity = static_cast<uint8_t>(list["endOpacity"].integer(style.endOpacity));
  if (list["blend"].text() == "add") style.blend = Blend::Add;
  return create(style);
}

void Particles::onEnter() {
  Node::onEnter();
  scheduleUpdate();
}

void Particles::update(float dt) {
  for (Particle& p : particles_) {
    p.age += dt;
    p.speed = p.speed + style_.gravity * dt;
    p.position = p.position + p.speed * dt;
    p.rotation += p.spin * dt;
  }
  std::erase_if(particles_, [](const Particle& p) { return p.age >= p.life; });

  passed_ += dt;
  if (style_.duration >= 0 && passed_ > style_.duration) giving_ = false;
  if (!giving_) return;
  due_ = std::min(due_ + dt * style_.rate, static_cast<float>(style_.most));
  for (; due_ >= 1; due_ -= 1) {
    if (static_cast<int>(particles_.size()) >= style_.most) continue;
    const float angle = pick(style_.angle) * std::numbers::pi_v<float> / 180, speed = pick(style_.speed);
    particles_.push_back({.position = {pick({0, style_.area.x}), pick({0, style_.area.y})},
                          .speed = {std::cos(angle) * speed, std::sin(angle) * speed},
                          .life = std::max(0.01f, pick(style_.life)),
                          .startSize = pick(style_.startSize),
                          .endSize = pick(style_.endSize),
                          .spin = pick(style_.spin)});
  }
}

void Particles::draw(Renderer& renderer, const Transform& toWorld) {
  const Color from = style_.startColor, to = style_.endColor;
  for (const Particle& p : particles_) {
    const float f = p.age / p.life, half = std::max(0.0f, mix(p.startSize, p.endSize, f)) / 2;
    const float angle = p.rotation * std::numbers::pi_v<float> / 180, cosine = std::cos(angle), sine = std::sin(angle);
    const Transform place{cosine, -sine, sine, cosine, p.position.x, p.position.y};
    const float shown = mix(style_.startOpacity, style_.endOpacity, f) * static_cast<float>(opacity()) / 255;
    renderer.draw(texture_.get(), place.then(toWorld),
                  {{{-half, -half}, {half * 2, half * 2}},
                   {{}, {1, 1}},
                   {mixByte(from.r, to.r, f), mixByte(from.g, to.g, f), mixByte(from.b, to.b, f)},
                   static_cast<uint8_t>(shown)},
                  style_.blend);
  }
}

}  // namespace engine
