#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/Texture.h"

namespace engine {

// An effect such as sparks, smoke or snow. It emits particles: small copies of one picture that move, turn and fade
// until they disappear.
class Particles : public Node {
 public:
  // Range of a random number, which lies between middle - spread and middle + spread.
  struct Range {
    float middle = 0;
    float spread = 0;
  };

  struct Style {
    std::string picture;
    int maxCount = 50;  // particles at the same time
    float rate = 20;    // new particles per second
    // Seconds until the effect stops emitting particles. If negative, the effect never stops.
    float duration = -1;

    Range life = {1, 0.2f};  // seconds
    Range speed = {40, 10};  // points per second
    // The direction in which a particle starts, in degrees: 0 is to the right, 90 is up.
    Range angle = {90, 20};
    Range startSize = {16, 4};  // points
    Range endSize = {4, 0};     // points
    Range spin = {0, 0};        // degrees per second, clockwise

    // Largest horizontal and vertical distance between the node's position and a new particle.
    Point positionSpread;
    Point gravity;  // points per second, per second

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

  // Whether the effect has stopped and all particles have disappeared.
  bool isOver() const { return !isEmitting_ && particles_.empty(); }

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct Particle {
    Point position;
    Point velocity;  // points per second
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
  static Transform particleToNode(const Particle& particle);

  Style style_;
  Ref<Texture> texture_;
  std::vector<Particle> particles_;
  float secondsSinceStart_ = 0;
  // Number of particles that are due. A fraction of a particle is carried over to the next frame.
  float dueParticles_ = 0;
  bool isEmitting_ = true;
};

}  // namespace engine
