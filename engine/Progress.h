#pragma once

#include <string>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

// A picture that shows a percentage by the size of its visible part.
class Progress : public Node {
 public:
  Progress() { setAnchor(0.5f, 0.5f); }

  float percent() const { return percent_; }
  void setPercent(float percent);  // limited to 0 to 100

  // Also sets the size. If the picture is missing, changes nothing and returns false.
  bool setPicture(const std::string& file);
  bool setPicture(const Ref<SpriteFrame>& frame);

 protected:
  Ref<SpriteFrame> frame_;
  float percent_ = 0;
};

// A progress bar, which grows in a straight line.
class ProgressBar : public Progress {
 public:
  static Ref<ProgressBar> create(const std::string& file);  // null if the picture is missing

  // The point from which the bar grows, as a fraction of the picture. By default, the left end.
  void setMidpoint(Point start) { growthStart_ = start; }
  // The directions in which the bar grows: (1, 0) is a horizontal bar, (0, 1) a vertical one.
  void setRate(Point direction) { growthDirection_ = direction; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Point growthStart_ = {0, 0.5f};
  Point growthDirection_ = {1, 0};
};

// A round progress display. The visible part opens like a fan, clockwise from the top.
class RadialProgress : public Progress {
 public:
  static Ref<RadialProgress> create(const std::string& file);  // null if the picture is missing

  void setReversed(bool reversed) { reversed_ = reversed; }  // counter-clockwise

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Point edgePoint(float turn) const;

  bool reversed_ = false;
};

}  // namespace engine
