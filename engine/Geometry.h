#pragma once

#include <cmath>
#include <cstdint>

namespace engine {

struct Point {
  float x = 0, y = 0;

  Point operator+(Point p) const { return {x + p.x, y + p.y}; }
  Point operator-(Point p) const { return {x - p.x, y - p.y}; }
  Point operator*(float f) const { return {x * f, y * f}; }
  bool operator==(const Point&) const = default;
  float length() const { return std::hypot(x, y); }
};

struct Size {
  float width = 0, height = 0;

  Size operator*(float f) const { return {width * f, height * f}; }
  bool operator==(const Size&) const = default;
};

struct Rect {
  Point origin;
  Size size;

  float left() const { return origin.x; }
  float right() const { return origin.x + size.width; }
  float bottom() const { return origin.y; }
  float top() const { return origin.y + size.height; }
  bool contains(Point p) const { return p.x >= left() && p.x <= right() && p.y >= bottom() && p.y <= top(); }
  Rect intersection(const Rect& other) const;
  bool operator==(const Rect&) const = default;
};

// Widths along the four sides of something.
struct Insets {
  float left = 0, bottom = 0, right = 0, top = 0;
};

struct Color {
  uint8_t r = 255, g = 255, b = 255;

  bool operator==(const Color&) const = default;
};

// Maps (x, y) to (a x + c y + tx, b x + d y + ty).
struct Transform {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Point apply(Point p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Rect apply(const Rect& rect) const;  // the upright box around the mapped rectangle
  // First this one, then the other.
  Transform then(const Transform& other) const;
  bool isFlat() const { return a * d - b * c == 0; }  // maps everything onto a line or a point
  Transform inverse() const;                          // of a flat one: the identity
};

}  // namespace engine
