#pragma once

#include <SDL.h>
#include <dlfcn.h>
#include <time.h>

#include <algorithm>
#include <vector>

#include "bench/Limit.h"
#include "engine/Director.h"

// Measures a page of the game, updated and drawn, against handing the same triangles to SDL in one call. For one source
// file of a program: it stands in front of SDL's own function, so that the engine need not know that it is watched.

// What the engine handed to SDL in a frame.
struct Triangles {
  SDL_Texture* texture = nullptr;
  std::vector<SDL_Vertex> vertices;
  std::vector<int> indices;
};
inline Triangles* recording = nullptr;

inline const auto realRenderGeometry =
    reinterpret_cast<decltype(&SDL_RenderGeometry)>(dlsym(RTLD_NEXT, "SDL_RenderGeometry"));

extern "C" int SDL_RenderGeometry(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Vertex* vertices, int count,
                                  const int* indices, int indexCount) {
  if (recording) {
    const int first = static_cast<int>(recording->vertices.size());
    if (texture) recording->texture = texture;
    recording->vertices.insert(recording->vertices.end(), vertices, vertices + count);
    for (int i = 0; i < indexCount; ++i) {
      recording->indices.push_back(first + indices[i]);
    }
  }
  return realRenderGeometry(renderer, texture, vertices, count, indices, indexCount);
}

// Processor time of this thread: drivers without a graphics card paint on others, and a busy machine must not count.
double milliseconds(const auto& work) {
  const auto now = [] {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
  };
  const double start = now();
  work();
  return now() - start;
}

inline double median(std::vector<double>& times) {
  std::ranges::nth_element(times, times.begin() + static_cast<ptrdiff_t>(times.size() / 2));
  return times[times.size() / 2];
}

struct Result {
  double engine, floor;  // milliseconds a frame
};

// Lets the device finish, or what it still has to do counts for what comes next.
inline void awaitDevice() {
  uint32_t pixel = 0;
  const SDL_Rect corner{0, 0, 1, 1};
  SDL_RenderReadPixels(engine::director().view().renderer(), &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof pixel);
}

// The next frame, recorded and then drawn again in one call.
inline double measureFloor() {
  static Triangles frame;  // keeps its memory: giving it back each time would slow the engine's next frame
  frame.vertices.clear();
  frame.indices.clear();
  recording = &frame;
  engine::director().step(1.0f / 60);
  recording = nullptr;
  awaitDevice();
  SDL_Renderer* renderer = engine::director().view().renderer();
  return milliseconds([&] {
    SDL_RenderClear(renderer);
    realRenderGeometry(renderer, frame.texture, frame.vertices.data(), static_cast<int>(frame.vertices.size()),
                       frame.indices.data(), static_cast<int>(frame.indices.size()));
    SDL_RenderPresent(renderer);
  });
}

// Of what is on stage.
inline Result measureStage() {
  using engine::director;
  for (int i = 0; i < 3; ++i) {  // draws the texts
    director().step(1.0f / 60);
  }
  // In turns, so that a busy machine slows both, and what changes on stage changes for both.
  std::vector<double> engine, floor;
  for (int i = 0; i < 200; ++i) {
    awaitDevice();
    engine.push_back(milliseconds([] { director().step(1.0f / 60); }));
    awaitDevice();
    floor.push_back(measureFloor());
  }
  return {median(engine), median(floor)};
}
