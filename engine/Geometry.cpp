#include "engine/Geometry.h"

#include <algorithm>

namespace engine {

Rect Rect::intersection(const Rect& other) const {
  const Point low{std::max(left(), other.left()), std::max(bottom(), other.bottom())};
  const Point high{std::min(right(), other.right()), std::min(top(), other.top())};
  return {low, {std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)}};
}

Rect Transform::apply(const Rect& rect) const {
  const Point corners[] = {apply(rect.origin), apply(Point{rect.right(), rect.bottom()}),
                           apply(Point{rect.right(), rect.top()}), apply(Point{rect.left(), rect.top()})};
  Point low = corners[0], high = corners[0];
  for (const Point& corner : corners) {
    low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
    high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
  }
  return {low, {high.x - low.x, high.y - low.y}};
}

Transform Transform::then(const Transform& o) const {
  return {a * o.a + b * o.c, a * o.b + b * o.d,          c * o.a + d * o.c,
          c * o.b + d * o.d, tx * o.a + ty * o.c + o.tx, tx * o.b + ty * o.d + o.ty};
}

Transform Transform::inverse() const {
  if (isFlat()) return {};
  const float f = 1 / (a * d - b * c);
  return {d * f, -b * f, -c * f, a * f, (c * ty - d * tx) * f, (b * tx - a * ty) * f};
}

}  // namespace engine
