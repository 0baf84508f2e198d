#include "tests/gallery/pictures.h"

#include <algorithm>
#include <cmath>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Files.h"
#include "tests/support/Picture.h"

using test::kClear;
using test::Paint;
using test::writePicture;

namespace {

// Returns the distance from a point to the edge of a box with round corners. Outside the box, it is negative.
float distanceToEdge(float x, float y, float width, float height, float radius) {
  // The box is a smaller box with a border of the width `radius` around it. These are the distances of the point from
  // the edges of the smaller box, which are negative inside it.
  const float dx = std::abs(x - width / 2) - (width / 2 - radius);
  const float dy = std::abs(y - height / 2) - (height / 2 - radius);
  const float distanceOutside = std::hypot(std::max(dx, 0.0f), std::max(dy, 0.0f));
  const float distanceInside = std::min(std::max(dx, dy), 0.0f);
  return radius - distanceOutside - distanceInside;
}

Paint withBrightness(Paint paint, float factor) {
  const auto scaled = [factor](uint8_t value) {
    return static_cast<uint8_t>(std::clamp(static_cast<float>(value) * factor, 0.0f, 255.0f));
  };
  return {scaled(paint.r), scaled(paint.g), scaled(paint.b), paint.a};
}

void drawButton(const std::string& file, Paint color) {
  writePicture(file, 36, 36, [=](float x, float y) {
    const float inside = distanceToEdge(x, y, 36, 36, 10);
    if (inside < 0) return kClear;
    return withBrightness(color, inside < 2 ? 0.55f : 1.15f - y / 90);
  });
}

// Returns whether a point is inside a digit of 14 x 22 pixels. The digit consists of up to seven bars, like those of a
// pocket calculator.
bool isInDigit(int digit, float x, float y) {
  struct Bar {
    float left, right, top, bottom;
  };
  constexpr Bar kBars[] = {{2, 12, 1, 4},         // top
                           {1, 4, 2, 11},         // upper left
                           {10, 13, 2, 11},       // upper right
                           {2, 12, 9.5f, 12.5f},  // middle
                           {1, 4, 11, 20},        // lower left
                           {10, 13, 11, 20},      // lower right
                           {2, 12, 18, 21}};      // bottom
  constexpr const char* kBarsOfDigits[] = {"012456", "25",     "02346", "02356",   "1235",
                                           "01356",  "013456", "025",   "0123456", "012356"};
  return std::ranges::any_of(std::string_view(kBarsOfDigits[digit]), [&](char index) {
    const Bar& bar = kBars[index - '0'];
    return x > bar.left && x < bar.right && y > bar.top && y < bar.bottom;
  });
}

// Returns the colour of a point in a face of 48 x 48 pixels. The face looks to the right, so that one can see whether
// it was flipped or turned.
Paint face(float x, float y) {
  const bool isInHead = std::hypot(x - 22, y - 24) <= 21;
  const bool isInNose = std::hypot((x - 45) / 4, (y - 26) / 3) <= 1;
  const bool isInEye = std::hypot(x - 33, y - 18) < 3.5f;
  const bool isInMouth = y > 32 && y < 35 && x > 24 && x < 38;
  const bool isInHair = y < 12;
  if (!isInHead && !isInNose) return kClear;
  if (isInEye) return {20, 20, 40};
  if (isInMouth) return {150, 20, 40};
  if (isInHair) return {70, 40, 120};
  return {240, 190, 60};
}

// Writes an atlas. `frames` contains the name and the box of each frame.
void writeAtlas(const std::string& file, const std::string& picture,
                const std::vector<std::pair<std::string, std::string>>& frames) {
  std::string entries;
  for (const auto& [name, box] : frames) {
    entries += "<key>" + name + "</key><string>" + box + "</string>";
  }
  engine::files::write(file, "<plist><dict><key>picture</key><string>" + picture + "</string><key>frames</key><dict>" +
                                 entries + "</dict></dict></plist>");
}

}  // namespace

void drawPictures(const std::string& folder) {
  drawButton(folder + "button.png", {200, 60, 40});
  drawButton(folder + "button-pressed.png", {235, 150, 40});
  drawButton(folder + "button-disabled.png", {130, 130, 130});

  // A panel with a round stud in each corner. If a corner is stretched, its stud isn't round.
  writePicture(folder + "panel.png", 48, 48, [](float x, float y) {
    const float inside = distanceToEdge(x, y, 48, 48, 12);
    if (inside < 0) return kClear;
    const float stud = std::hypot(std::abs(x - 24) - 14, std::abs(y - 24) - 14);
    if (inside < 2 || stud < 3) return Paint{230, 190, 90};
    return inside < 4 ? Paint{90, 50, 30} : Paint{60, 34, 26};
  });

  writePicture(folder + "face.png", 48, 48, face);

  // The head and the limbs of a figure. There is a gap between the frames. Otherwise, a frame would show the edge of
  // its neighbour.
  writePicture(folder + "figure.png", 68, 48, [](float x, float y) {
    if (x < 50) return face(x, y);
    return distanceToEdge(x - 51, y, 16, 48, 8) < 0 ? kClear : Paint{60, 90, static_cast<uint8_t>(150 + y)};
  });
  writeAtlas(folder + "figure.plist", "figure.png", {{"head", "0 0 48 48"}, {"limb", "51 0 16 48"}});
  engine::files::write(folder + "figure.xml", R"(<skeleton>
    <bone name="leg" at="-8 38" anchor="0.5 0.9" picture="limb"/>
    <bone name="other leg" at="8 38" anchor="0.5 0.9" picture="limb"/>
    <bone name="body" at="0 36" anchor="0.5 0.1" picture="limb"/>
    <bone name="arm" parent="body" at="4 34" anchor="0.5 0.9" picture="limb"/>
    <bone name="head" parent="body" at="2 38" anchor="0.5 0.1" picture="head"/>
    <animation name="strike" duration="1">
      <key bone="arm" at="0"/><key bone="arm" at="0.4" turn="-100"/>
      <key bone="other leg" at="0"/><key bone="other leg" at="0.4" turn="-35"/>
      <key bone="leg" at="0"/><key bone="leg" at="0.4" turn="20"/>
    </animation></skeleton>)");

  writePicture(folder + "bar.png", 130, 16, [](float x, float y) {
    if (distanceToEdge(x, y, 130, 16, 8) < 0) return kClear;
    return withBrightness({250, static_cast<uint8_t>(60 + x), 40}, 1.2f - y / 32);
  });
  writePicture(folder + "disc.png", 56, 56, [](float x, float y) {
    const float radius = std::hypot(x - 28, y - 28);
    return radius > 27 || radius < 12 ? kClear : Paint{60, 160, static_cast<uint8_t>(100 + x * 2)};
  });

  writePicture(folder + "box.png", 32, 32, [](float x, float y) {
    const float inside = distanceToEdge(x, y, 32, 32, 6);
    if (inside < 0) return kClear;
    return inside < 2 ? Paint{230, 190, 90} : Paint{60, 34, 26};
  });
  writePicture(folder + "tick.png", 24, 24, [](float x, float y) {
    // Returns whether the point is on a thick line from a to b.
    const auto isOnLine = [&](float ax, float ay, float bx, float by) {
      const float dx = bx - ax, dy = by - ay;
      const float squaredLength = std::pow(dx, 2.0f) + std::pow(dy, 2.0f);
      // Place of the line's nearest point: 0 at a, 1 at b.
      const float nearest = std::clamp(((x - ax) * dx + (y - ay) * dy) / squaredLength, 0.0f, 1.0f);
      return std::hypot(x - ax - nearest * dx, y - ay - nearest * dy) < 2.2f;
    };
    return isOnLine(4, 13, 10, 19) || isOnLine(10, 19, 20, 5) ? Paint{90, 220, 90} : kClear;
  });

  writePicture(folder + "digits.png", 140, 22, [](float x, float y) {
    const int digit = std::min(9, static_cast<int>(x / 14));
    return isInDigit(digit, x - static_cast<float>(digit) * 14, y) ? Paint{255, 220, 120} : kClear;
  });
  std::vector<std::pair<std::string, std::string>> glyphs;
  for (int i = 0; i < 10; ++i) {
    glyphs.emplace_back(std::to_string(i), std::to_string(i * 14) + " 0 14 22");
  }
  writeAtlas(folder + "digits.plist", "digits.png", glyphs);
}
