#pragma once

#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

// Base class of progress displays: a picture that is visible only in part, depending on a percentage.
class Progress : public Node {
 public:
  Progress() { setAnchor(0.5f, 0.5f); }

  float percent() const { return percent_; }
  void setPercent(float percent);  // from 0 to 100; other values are clamped

  // Replaces the picture and takes its size. If the new picture is missing, changes nothing and returns false.
  bool setPicture(const std::string& file);
  bool setPicture(const Ref<SpriteFrame>& frame);

 protected:
  Ref<SpriteFrame> frame_;
  float percent_ = 0;
};

// A straight progress bar. Its visible part grows with the percentage, by default from left to right.
class ProgressBar : public Progress {
 public:
  static Ref<ProgressBar> create(const std::string& file);  // null if the picture is missing

  // Sets the point from which the bar grows, as a fraction of its size: (0, 0) is the bottom-left corner. By default,
  // this is the left end.
  void setGrowthStart(Point start) { growthStart_ = start; }
  // Sets the directions in which the bar grows. The default, (1, 0), is horizontal. (0, 1) is vertical, and (1, 1)
  // both.
  void setGrowthDirection(Point direction) { growthDirection_ = direction; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Point growthStart_ = {0, 0.5f};
  Point growthDirection_ = {1, 0};
};

// A round progress display. Its visible part is a sector that begins at the top and grows clockwise.
class RadialProgress : public Progress {
 public:
  static Ref<RadialProgress> create(const std::string& file);  // null if the picture is missing

  // Sets whether the sector grows counter-clockwise.
  void setReversed(bool reversed) { reversed_ = reversed; }

  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  Point edgePoint(float progress) const;
  std::vector<Point> sectorOutline() const;

  bool reversed_ = false;
};

}  // namespace engine
