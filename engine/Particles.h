#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Renderer.h"
#include "engine/Texture.h"

namespace engine {

// Many small pictures that are born, drift and fade. A property list describes them.
class Particles : public Node {
 public:
  struct Range {
    float middle = 0, spread = 0;
  };
  struct Style {
    std::string picture;
    int most = 50;                                               // alive at the same time
    float rate = 20;                                             // born a second
    float duration = -1;                                         // seconds of giving birth; -1 for ever
    Range life = {1, 0.2f}, speed = {40, 10}, angle = {90, 20};  // degrees, counter-clockwise from the right
    Range startSize = {16, 4}, endSize = {4, 0}, spin = {0, 0};
    Point area;     // half width and height of the place of birth
    Point gravity;  // points a second, each second
    Color startColor, endColor;
    uint8_t startOpacity = 255, endOpacity = 0;
    Blend blend = Blend::Normal;
  };

  static Ref<Particles> create(const Style& style);
  static Ref<Particles> create(const std::string& propertyList);  // none when it is missing or broken

  bool isOver() const { return !giving_ && particles_.empty(); }

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct Particle {
    Point position, speed;
    float age = 0, life = 1, startSize = 0, endSize = 0, rotation = 0, spin = 0;
  };
  Style style_;
  Ref<Texture> texture_;
  std::vector<Particle> particles_;
  float passed_ = 0, due_ = 0;
  bool giving_ = true;
};

}  // namespace engine
