#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

// A position, or the offset from one position to another.
struct Point {
  float x = 0, y = 0;

  Point operator+(Point other) const { return {x + other.x, y + other.y}; }
  Point operator-(Point other) const { return {x - other.x, y - other.y}; }
  Point operator*(float factor) const { return {x * factor, y * factor}; }
  bool operator==(const Point&) const = default;

  float length() const { return std::hypot(x, y); }
};

struct Size {
  float width = 0, height = 0;

  Size operator*(float factor) const { return {width * factor, height * factor}; }
  bool operator==(const Size&) const = default;
};

// A rectangle whose sides are parallel to the axes. `origin` is its corner with the smallest x and y.
struct Rect {
  Point origin;
  Size size;

  float left() const { return origin.x; }
  float right() const { return origin.x + size.width; }
  float bottom() const { return origin.y; }
  float top() const { return origin.y + size.height; }

  bool contains(Point p) const { return p.x >= left() && p.x <= right() && p.y >= bottom() && p.y <= top(); }
  // Returns the common part of both rectangles. Its width or height is 0 if they don't overlap.
  Rect intersection(const Rect& other) const;
  bool operator==(const Rect&) const = default;
};

// Widths of the margins along the four sides of a rectangle.
struct Insets {
  float left = 0, bottom = 0, right = 0, top = 0;
};

struct Color {
  uint8_t r = 255, g = 255, b = 255;

  bool operator==(const Color&) const = default;
};

// An affine transform. It maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct Transform {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  // Returns the bounding box of the transformed rectangle.
  Rect apply(const Rect& rect) const;

  // Returns the transform that applies this one first and then `next`.
  Transform then(const Transform& next) const;

  // Whether the transform maps all points onto one line or one point. Such a transform has no inverse.
  bool isFlat() const { return a * d - b * c == 0; }
  // Returns the inverse transform, or the identity if this one is flat.
  Transform inverse() const;
};

}  // namespace engine
