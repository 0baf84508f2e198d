#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

// A picture of which only a part shows: 0 to 100 percent.
class Progress : public Node {
 public:
  Progress() { setAnchor(0.5f, 0.5f); }

  float percent() const { return percent_; }
  void setPercent(float percent);
  bool setPicture(const std::string& file);
  bool setPicture(const Ref<SpriteFrame>& frame);

 protected:
  Ref<SpriteFrame> frame_;
  float percent_ = 0;
};

class ProgressBar : public Progress {
 public:
  static Ref<ProgressBar> create(const std::string& file);  // none when the picture is missing

  // Where the bar grows from, as a fraction of the picture, and which sides grow: (1, 0) is a horizontal bar.
  void setMidpoint(Point midpoint) { midpoint_ = midpoint; }
  void setRate(Point rate) { rate_ = rate; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Point midpoint_ = {0, 0.5f}, rate_ = {1, 0};
};

// Opens clockwise from the top, like the hand of a clock.
class RadialProgress : public Progress {
 public:
  static Ref<RadialProgress> create(const std::string& file);  // none when the picture is missing

  void setReversed(bool reversed) { reversed_ = reversed; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  bool reversed_ = false;
};

}  // namespace engine
