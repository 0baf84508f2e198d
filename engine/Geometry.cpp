/*
 * Computes overlaps, bounding boxes and affine matrices as new values, leaving the operands
 * unchanged.
 */
#include "engine/Geometry.h"

#include <algorithm>

namespace engine {

Rect Rect::intersection(const Rect& other) const {
  const Point low{std::max(left(), other.left()), std::max(bottom(), other.bottom())};
  const Point high{std::min(right(), other.right()), std::min(top(), other.top())};
  // Without the clamp, separate rectangles would get negative sizes: x ranges 0 to 2 and 5 to 6
  // give low 5 and high 2, so width 0.
  return {low, {std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)}};
}

Rect Transform::apply(const Rect& rect) const {
  // Rotation or mirroring can make any corner the outermost, so all four count.
  const Point corners[] = {
      apply(Point{rect.left(), rect.bottom()}),
      apply(Point{rect.right(), rect.bottom()}),
      apply(Point{rect.right(), rect.top()}),
      apply(Point{rect.left(), rect.top()}),
  };
  Point low = corners[0], high = corners[0];
  for (const Point& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

// The order matters: doubling, then moving by 3 gives tx = 3; the reverse gives 6.
Transform Transform::then(const Transform& next) const {
  return {
      .a = a * next.a + b * next.c,
      .b = a * next.b + b * next.d,
      .c = c * next.a + d * next.c,
      .d = c * next.b + d * next.d,
      .tx = tx * next.a + ty * next.c + next.tx,
      .ty = tx * next.b + ty * next.d + next.ty,
  };
}

Transform Transform::inverse() const {
  if (isFlat()) return {};

  // The check above prevents a division by 0 here. With a = 2, d = 1 and tx = 6, the inverse has a
  // = 0.5 and tx = -3.
  const float factor = 1 / (a * d - b * c);
  return {
      .a = d * factor,
      .b = -b * factor,
      .c = -c * factor,
      .d = a * factor,
      .tx = (c * ty - d * tx) * factor,
      .ty = (b * tx - a * ty) * factor,
  };
}

}  // namespace engine
