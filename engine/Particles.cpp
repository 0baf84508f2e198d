/*
 * Loads or parses a style and simulates its particles on the CPU. Each update first ages and moves
 * the particles, then erases the expired ones and finally emits those that are due. Drawing
 * changes nothing: it derives size, colour and opacity from the fraction of its life that a
 * particle has used up. Particles live in the node's coordinates, so they follow the node when it
 * moves. Once the duration is over, emission ends for good, but the remaining particles live on
 * until they expire.
 */
#include "engine/Particles.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/PropertyList.h"

namespace engine {
namespace {

// Limit of particles for every effect, in case a property list is damaged.
constexpr int kMaxParticles = 2000;

// With {1, 0.2}, a random number of 0.25 becomes -0.5 and gives 1 - 0.1 = 0.9.
float randomIn(Particles::Range range) { return range.middle + range.spread * (randomFloat() * 2 - 1); }

float radians(float degrees) { return degrees * std::numbers::pi_v<float> / 180; }

// Returns the value between `start` (at fraction 0) and `end` (at fraction 1).
float interpolate(float start, float end, float fraction) { return start + (end - start) * fraction; }
// The fraction must lie between 0 and 1, so that the result fits into a byte. Decimals are cut
// off: halfway from 255 to 0 is 127.
uint8_t interpolate(uint8_t start, uint8_t end, float fraction) {
  return static_cast<uint8_t>(interpolate(static_cast<float>(start), static_cast<float>(end), fraction));
}
Color interpolate(Color start, Color end, float fraction) {
  return {interpolate(start.r, end.r, fraction), interpolate(start.g, end.g, fraction),
          interpolate(start.b, end.b, fraction)};
}

// The following functions parse a text with several numbers. If it contains too few, the remaining numbers keep their
// defaults.

void readRange(const PropertyList& value, Particles::Range& range) {
  // The text "2" for a life of {1, 0.2} changes only the middle, which gives {2, 0.2}.
  std::sscanf(value.text().c_str(), "%f %f", &range.middle, &range.spread);
}
void readPoint(const PropertyList& value, Point& point) {
  std::sscanf(value.text().c_str(), "%f %f", &point.x, &point.y);
}
void readColor(const PropertyList& value, Color& color) {
  std::sscanf(value.text().c_str(), "%hhu %hhu %hhu", &color.r, &color.g, &color.b);
}

}  // namespace

Ref<Particles> Particles::create(const Style& style) {
  auto texture = director().textures().load(style.picture);
  if (!texture) return nullptr;
  auto particles = make<Particles>();
  particles->style_ = style;
  // A negative count becomes 0, and such an effect emits nothing.
  particles->style_.maxCount = std::clamp(style.maxCount, 0, kMaxParticles);
  particles->texture_ = std::move(texture);
  return particles;
}

Ref<Particles> Particles::create(const std::string& propertyList) {
  const PropertyList list = PropertyList::load(propertyList);
  if (list.empty()) return nullptr;

  Style style;
  style.picture = list["picture"].text();
  style.maxCount = list["most"].integer(style.maxCount);
  style.rate = static_cast<float>(list["rate"].number(style.rate));
  style.duration = static_cast<float>(list["duration"].number(style.duration));
  readRange(list["life"], style.life);
  readRange(list["speed"], style.speed);
  readRange(list["angle"], style.angle);
  readRange(list["startSize"], style.startSize);
  readRange(list["endSize"], style.endSize);
  readRange(list["spin"], style.spin);
  readPoint(list["area"], style.positionSpread);
  readPoint(list["gravity"], style.gravity);
  readColor(list["startColor"], style.startColor);
  readColor(list["endColor"], style.endColor);
  style.startOpacity = static_cast<uint8_t>(list["startOpacity"].integer(style.startOpacity));
  style.endOpacity = static_cast<uint8_t>(list["endOpacity"].integer(style.endOpacity));
  if (list["blend"].text() == "add") style.blend = Blend::Add;
  return create(style);
}

void Particles::onEnter() {
  // This comes first because it marks the node as running. Otherwise scheduleUpdate() would pause
  // the node's timers.
  Node::onEnter();
  scheduleUpdate();
}

void Particles::update(float dt) {
  moveParticles(dt);
  // Erasing before emitting frees places for new particles in the same frame. It also leaves only
  // particles with an age below their life for draw().
  std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.life; });

  secondsSinceStart_ += dt;
  if (style_.duration >= 0 && secondsSinceStart_ > style_.duration) isEmitting_ = false;
  if (isEmitting_) emitParticles(dt);
}

void Particles::moveParticles(float dt) {
  for (Particle& particle : particles_) {
    particle.age += dt;
    // The new velocity already counts for this frame's movement. With a vertical velocity of 40, a
    // gravity of -100 and a dt of 0.1, the velocity becomes 30 and the particle rises by 3 points.
    particle.velocity = particle.velocity + style_.gravity * dt;
    particle.position = particle.position + particle.velocity * dt;
    particle.rotation += particle.spin * dt;
  }
}

// Emits the particles that are due. Those above the limit are never emitted, not even when other particles have
// disappeared.
void Particles::emitParticles(float dt) {
  const auto limit = static_cast<float>(style_.maxCount);
  // Without this limit, an extremely high rate could make the loop endless.
  dueParticles_ = std::min(dueParticles_ + dt * style_.rate, limit);
  // At a rate of 20 and a dt of 0.08, 1.6 particles are due: one is emitted and 0.6 is carried
  // over.
  while (dueParticles_ >= 1) {
    dueParticles_ -= 1;
    const bool isBelowLimit = static_cast<int>(particles_.size()) < style_.maxCount;
    if (isBelowLimit) particles_.push_back(makeParticle());
  }
}

Particles::Particle Particles::makeParticle() const {
  constexpr float kMinLife = 0.01f;  // seconds; draw() divides by the life
  const float angle = radians(randomIn(style_.angle));
  const float speed = randomIn(style_.speed);
  // The area extends to both sides of the node's origin, so a spread of 10 gives positions from
  // -10 to 10.
  return {.position = {randomIn({0, style_.positionSpread.x}), randomIn({0, style_.positionSpread.y})},
          .velocity = {std::cos(angle) * speed, std::sin(angle) * speed},
          .life = std::max(kMinLife, randomIn(style_.life)),
          .startSize = randomIn(style_.startSize),
          .endSize = randomIn(style_.endSize),
          .spin = randomIn(style_.spin)};
}

// Returns the transform from the particle's coordinates, whose origin is its centre, to those of the node.
Transform Particles::particleToNode(const Particle& particle) {
  const float angle = radians(particle.rotation);
  const float cosine = std::cos(angle);
  const float sine = std::sin(angle);
  // The signs match those in Node::toParent(), so a positive rotation turns the picture clockwise.
  return {cosine, -sine, sine, cosine, particle.position.x, particle.position.y};
}

void Particles::draw(Renderer& renderer, const Transform& toWorld) {
  constexpr Rect kWholePicture{{}, {1, 1}};
  // As floats, the opacities aren't rounded before they are multiplied by the node's own opacity.
  const float startOpacity = style_.startOpacity;
  const float endOpacity = style_.endOpacity;
  for (const Particle& particle : particles_) {
    const float lifeFraction = particle.age / particle.life;
    // A random size can be negative if its spread exceeds its middle, and such a particle shrinks
    // to nothing instead of being mirrored. Halfway from 16 to 4 the size is 10, so the box
    // reaches from -5 to 5 around the centre.
    const float halfSize = std::max(0.0f, interpolate(particle.startSize, particle.endSize, lifeFraction)) / 2;
    const Rect box{{-halfSize, -halfSize}, {halfSize * 2, halfSize * 2}};

    const Color color = interpolate(style_.startColor, style_.endColor, lifeFraction);
    const float particleOpacity = interpolate(startOpacity, endOpacity, lifeFraction);
    // Fading from 255 to 0 in a node with opacity 128, a particle has 127.5 * 128 / 255 = 64 at
    // half its life.
    const auto shownOpacity = static_cast<uint8_t>(particleOpacity * static_cast<float>(opacity()) / 255);

    const Transform particleToWorld = particleToNode(particle).then(toWorld);
    renderer.draw(texture_.get(), particleToWorld, {box, kWholePicture, color, shownOpacity}, style_.blend);
  }
}

}  // namespace engine
