#pragma once

#include <SDL_image.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>

namespace test {

struct Paint {
  uint8_t r = 0, g = 0, b = 0, a = 255;
};
constexpr Paint kClear{0, 0, 0, 0};

// Writes a PNG file. `paint(x, y)` returns the colour of a point, whose coordinates are pixels from the top-left
// corner. Each pixel gets the average colour of 16 points, so that edges are smooth.
template <class Drawing>
void writePicture(const std::string& path, int width, int height, Drawing paint) {
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32);
  for (int y = 0; y < height; ++y) {
    auto* pixel = static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch;
    for (int x = 0; x < width; ++x, pixel += 4) {
      std::array<int, 4> sum{};
      for (int i = 0; i < 16; ++i) {
        const auto offset = [](int step) { return (static_cast<float>(step) + 0.5f) / 4; };
        const Paint point = paint(static_cast<float>(x) + offset(i % 4), static_cast<float>(y) + offset(i / 4));
        sum = {sum[0] + point.r * point.a, sum[1] + point.g * point.a, sum[2] + point.b * point.a, sum[3] + point.a};
      }
      for (size_t i = 0; i < 3; ++i) {
        pixel[i] = static_cast<uint8_t>(sum[i] / std::max(1, sum[3]));
      }
      pixel[3] = static_cast<uint8_t>(sum[3] / 16);
    }
  }
  IMG_SavePNG(surface, path.c_str());
  SDL_FreeSurface(surface);
}

}  // namespace test
