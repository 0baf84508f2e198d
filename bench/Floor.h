#pragma once

#include <SDL.h>
#include <dlfcn.h>
#include <time.h>

#include <algorithm>
#include <vector>

#include "bench/Limit.h"
#include "engine/Director.h"

// Measures a page of the game, updated and drawn, against handing the same triangles to SDL directly. For one source
// file of a program: it stands in front of SDL's own function, so that the engine need not know that it is watched.

// What the engine handed to SDL in a frame.
struct Call {
  SDL_Texture* texture;
  std::vector<SDL_Vertex> vertices;
  std::vector<int> indices;
};
inline std::vector<Call>* recording = nullptr;

inline const auto realRenderGeometry =
    reinterpret_cast<decltype(&SDL_RenderGeometry)>(dlsym(RTLD_NEXT, "SDL_RenderGeometry"));

extern "C" int SDL_RenderGeometry(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Vertex* vertices, int count,
                                  const int* indices, int indexCount) {
  if (recording) recording->push_back({texture, {vertices, vertices + count}, {indices, indices + indexCount}});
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

// Of what is on stage.
inline Result measureStage() {
  using engine::director;
  director().step(1.0f / 60);  // draws the texts
  director().step(1.0f / 60);
  std::vector<Call> calls;
  recording = &calls;
  director().step(1.0f / 60);
  recording = nullptr;

  SDL_Renderer* renderer = director().view().renderer();
  const auto handOver = [&] {
    SDL_RenderClear(renderer);
    for (const Call& call : calls) {
      realRenderGeometry(renderer, call.texture, call.vertices.data(), static_cast<int>(call.vertices.size()),
                         call.indices.data(), static_cast<int>(call.indices.size()));
    }
    SDL_RenderPresent(renderer);
  };
  // In turns, so that a busy machine slows both.
  std::vector<double> engine, floor;
  for (int i = 0; i < 200; ++i) {
    engine.push_back(milliseconds([] { director().step(1.0f / 60); }));
    floor.push_back(milliseconds(handOver));
  }
  return {median(engine), median(floor)};
}
