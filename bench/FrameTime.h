#pragma once

#include <SDL.h>
#include <dlfcn.h>
#include <time.h>

#include <algorithm>
#include <vector>

#include "bench/Baseline.h"
#include "engine/Director.h"

// Measures how long the engine needs to update and draw a frame. The baseline is the time in which SDL draws the same
// triangles in a single call.
//
// To record the triangles, this header defines SDL_RenderGeometry, which the engine then calls in place of SDL's own
// function. So only one source file of a program can include the header.

// Triangles of a frame, as the engine passed them to SDL.
struct Triangles {
  // The frame's last texture. The baseline draws all triangles with it, because a single call can only use one texture.
  SDL_Texture* texture = nullptr;
  std::vector<SDL_Vertex> vertices;
  std::vector<int> indices;
};

// SDL_RenderGeometry adds the engine's triangles to this object. Null while nothing is recorded.
inline Triangles* recordedFrame = nullptr;

// SDL's own function.
inline const auto realRenderGeometry =
    reinterpret_cast<decltype(&SDL_RenderGeometry)>(dlsym(RTLD_NEXT, "SDL_RenderGeometry"));

extern "C" int SDL_RenderGeometry(SDL_Renderer* renderer, SDL_Texture* texture, const SDL_Vertex* vertices,
                                  int vertexCount, const int* indices, int indexCount) {
  if (recordedFrame) {
    const int firstVertex = static_cast<int>(recordedFrame->vertices.size());
    if (texture) recordedFrame->texture = texture;
    recordedFrame->vertices.insert(recordedFrame->vertices.end(), vertices, vertices + vertexCount);
    for (int i = 0; i < indexCount; ++i) {
      recordedFrame->indices.push_back(firstVertex + indices[i]);
    }
  }
  return realRenderGeometry(renderer, texture, vertices, vertexCount, indices, indexCount);
}

// Returns the processor time that this thread needs for the work. Other programs and other threads don't count: without
// a graphics card, the driver uses threads of its own to draw.
double processorMilliseconds(const auto& work) {
  const auto now = [] {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
  };
  const double start = now();
  work();
  return now() - start;
}

// Returns the median, and changes the order of the times.
inline double median(std::vector<double>& times) {
  const auto middle = times.begin() + static_cast<ptrdiff_t>(times.size() / 2);
  std::ranges::nth_element(times, middle);
  return *middle;
}

// Updates and draws the scene `count` times.
inline void runFrames(int count) {
  for (int i = 0; i < count; ++i) {
    engine::director().step(1.0f / 60);
  }
}

// Waits until SDL has finished drawing, by reading a pixel. Otherwise, the next measurement would include the rest of
// that work.
inline void waitForDrawing() {
  uint32_t pixel = 0;
  const SDL_Rect corner{0, 0, 1, 1};
  SDL_RenderReadPixels(engine::director().view().renderer(), &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof pixel);
}

// Runs a frame and records its triangles. Returns the milliseconds in which SDL draws them again in one call.
inline double measureBaselineFrame() {
  // Static, because freeing this memory after each call would slow down the engine's next frame.
  static Triangles frame;
  frame.vertices.clear();
  frame.indices.clear();

  recordedFrame = &frame;
  runFrames(1);
  recordedFrame = nullptr;
  waitForDrawing();

  SDL_Renderer* renderer = engine::director().view().renderer();
  return processorMilliseconds([&] {
    SDL_RenderClear(renderer);
    realRenderGeometry(renderer, frame.texture, frame.vertices.data(), static_cast<int>(frame.vertices.size()),
                       frame.indices.data(), static_cast<int>(frame.indices.size()));
    SDL_RenderPresent(renderer);
  });
}

// Median times of a frame in milliseconds.
struct FrameTime {
  double engine;
  double baseline;
};

// Measures the frames of the current scene.
inline FrameTime measureFrames() {
  runFrames(3);  // the first frames also create the pictures of the texts

  // The frames of the engine and of the baseline alternate. So a busy machine slows down both, and both draw the same
  // changes of the scene.
  std::vector<double> engineTimes, baselineTimes;
  for (int i = 0; i < 200; ++i) {
    waitForDrawing();
    engineTimes.push_back(processorMilliseconds([] { runFrames(1); }));
    waitForDrawing();
    baselineTimes.push_back(measureBaselineFrame());
  }
  return {median(engineTimes), median(baselineTimes)};
}
