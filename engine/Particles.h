#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/Texture.h"

namespace engine {

// An effect such as sparks, smoke or snow. It emits small copies of one picture, the particles, which move, turn and
// fade until they disappear.
class Particles : public Node {
 public:
  // A random number between middle - spread and middle + spread.
  struct Range {
    float middle = 0;
    float spread = 0;
  };

  struct Style {
    std::string picture;
    int most = 50;        // maximum number of particles at the same time
    float rate = 20;      // new particles per second
    float duration = -1;  // seconds until the effect stops emitting; never if negative

    Range life = {1, 0.2f};     // seconds
    Range speed = {40, 10};     // points per second
    Range angle = {90, 20};     // initial direction in degrees, counter-clockwise from the right
    Range startSize = {16, 4};  // points
    Range endSize = {4, 0};     // points
    Range spin = {0, 0};        // degrees per second, clockwise

    Point area;     // half the width and height of the box in which particles appear
    Point gravity;  // acceleration in points per second, per second

    Color startColor;
    Color endColor;
    uint8_t startOpacity = 255;
    uint8_t endOpacity = 0;
    Blend blend = Blend::Normal;
  };

  // Returns null if the picture can't be loaded.
  static Ref<Particles> create(const Style& style);
  // Reads the style from a property list, whose keys are described in docs/content.md. Returns null if a file is
  // missing or damaged.
  static Ref<Particles> create(const std::string& propertyList);

  // Returns whether all particles have disappeared and no others will follow.
  bool isOver() const { return !isEmitting_ && particles_.empty(); }

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct Particle {
    Point position;
    Point speed;
    float age = 0;   // seconds
    float life = 1;  // seconds
    float startSize = 0;
    float endSize = 0;
    float rotation = 0;  // degrees
    float spin = 0;      // degrees per second
  };
  void moveParticles(float dt);
  void emitParticles(float dt);
  Particle makeParticle() const;

  Style style_;
  Ref<Texture> texture_;
  std::vector<Particle> particles_;
  float secondsSinceStart_ = 0;
  float dueParticles_ = 0;  // particles to emit, including the fraction of the next one
  bool isEmitting_ = true;
};

}  // namespace engine
