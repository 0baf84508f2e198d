#pragma once

#include <SDL_image.h>

#include <algorithm>
#include <cstdint>
#include <string>

namespace test {

// A colour with its opacity.
struct Paint {
  uint8_t r = 0, g = 0, b = 0, a = 255;
};
constexpr Paint kClear{0, 0, 0, 0};

// Returns the average colour of 4 x 4 points inside a pixel. `paint(x, y)` returns the colour of a point.
template <class Drawing>
Paint averageOfPixel(Drawing& paint, int x, int y) {
  constexpr int kPointsPerSide = 4;
  const auto offset = [](int index) { return (static_cast<float>(index) + 0.5f) / kPointsPerSide; };

  // The colour of a point counts in proportion to its opacity, because clear points have no visible colour.
  int red = 0, green = 0, blue = 0, opacity = 0;
  for (int row = 0; row < kPointsPerSide; ++row) {
    for (int column = 0; column < kPointsPerSide; ++column) {
      const Paint point = paint(static_cast<float>(x) + offset(column), static_cast<float>(y) + offset(row));
      red += point.r * point.a;
      green += point.g * point.a;
      blue += point.b * point.a;
      opacity += point.a;
    }
  }
  const int weight = std::max(1, opacity);
  return {static_cast<uint8_t>(red / weight), static_cast<uint8_t>(green / weight), static_cast<uint8_t>(blue / weight),
          static_cast<uint8_t>(opacity / (kPointsPerSide * kPointsPerSide))};
}

// Writes a PNG file. `paint(x, y)` returns the colour of a point, whose coordinates are pixels from the top-left
// corner. Edges are smooth, because each pixel gets the average colour of several points.
template <class Drawing>
void writePicture(const std::string& path, int width, int height, Drawing paint) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
  for (int y = 0; y < height; ++y) {
    auto* pixel = static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
    for (int x = 0; x < width; ++x, pixel += 4) {
      const Paint average = averageOfPixel(paint, x, y);
      pixel[0] = average.r;
      pixel[1] = average.g;
      pixel[2] = average.b;
      pixel[3] = average.a;
    }
  }
  IMG_SavePNG(surface, path.c_str());
  SDL_FreeSurface(surface);
}

}  // namespace test
