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

// Writes a PNG file. `paint(x, y)` returns the colour of a point, whose coordinates are pixels from the top-left
// corner. Each pixel gets the average colour of 4 x 4 points inside it, so that edges are smooth.
template <class Drawing>
void writePicture(const std::string& path, int width, int height, Drawing paint) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
  for (int y = 0; y < height; ++y) {
    auto* pixel = static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
    for (int x = 0; x < width; ++x, pixel += 4) {
      // The colour of a point counts in proportion to its opacity, because clear points have no visible colour.
      int red = 0, green = 0, blue = 0, opacity = 0;
      for (int i = 0; i < 16; ++i) {
        const auto offset = [](int step) { return (static_cast<float>(step) + 0.5f) / 4; };
        const Paint point = paint(static_cast<float>(x) + offset(i % 4), static_cast<float>(y) + offset(i / 4));
        red += point.r * point.a;
        green += point.g * point.a;
        blue += point.b * point.a;
        opacity += point.a;
      }
      const int weight = std::max(1, opacity);
      pixel[0] = static_cast<uint8_t>(red / weight);
      pixel[1] = static_cast<uint8_t>(green / weight);
      pixel[2] = static_cast<uint8_t>(blue / weight);
      pixel[3] = static_cast<uint8_t>(opacity / 16);
    }
  }
  IMG_SavePNG(surface, path.c_str());
  SDL_FreeSurface(surface);
}

}  // namespace test
