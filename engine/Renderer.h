#pragma once

#include <SDL.h>

#include <memory>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

class Atlas;
class Texture;
class View;

enum class Blend { Normal, Add };

// Collects the triangles of a frame, and at its end hands them to the device in as few calls as their atlases and clips
// allow. Until then pictures may still find their place on an atlas.
class Renderer {
 public:
  // Design: the design space, origin bottom left. Screen: pixels of the whole screen, origin bottom left.
  enum class Projection { Design, Screen };

  void begin(View& view);
  void end();

  Projection projection() const { return projection_; }
  void setProjection(Projection projection);

  // The same place moved by less than a pixel, so that the point (of the node's space) meets whole pixels and a picture
  // made for this screen stays sharp. What is turned stays where it is.
  Transform onWholePixels(const Transform& toWorld, Point point) const;

  // What is drawn until popClip shows only inside the box (and inside those around it).
  void pushClip(const Rect& box);
  void popClip();

  // `uv` is in fractions of the texture, origin top left: left, top and the size. No texture: plain colour.
  struct Quad {
    Rect box;  // in the node's space
    Rect uv;
    Color color;
    uint8_t opacity = 255;
  };
  void draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend = Blend::Normal);

  // Free triangles, for radial progress, particles and skeletons.
  struct Vertex {
    Point position;  // in the node's space
    Point uv;
    Color color;
    uint8_t opacity = 255;
  };
  void draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
            const std::vector<int>& indices, Blend blend = Blend::Normal);

  int frame() const { return frame_; }          // its number, from 1
  int calls() const { return calls_; }          // to the device, in the last frame
  int triangles() const { return triangles_; }  // in the last frame

 private:
  // Triangles that one call draws.
  struct Batch {
    std::shared_ptr<Atlas> atlas;  // none for plain colours
    SDL_Rect clip;
    size_t firstVertex, firstIndex;
  };
  const Batch& batchFor(const Texture* texture);
  static Point whitePoint(const Batch& batch);
  void applyClip();
  void append(const Transform& toWorld, Point position, Point uv, SDL_Color color);

  View* view_ = nullptr;
  Projection projection_ = Projection::Design;
  Transform toPixels_;
  SDL_Rect clip_{};
  std::vector<Rect> clips_;  // in pixels, origin top left
  std::vector<Batch> batches_;
  std::vector<SDL_Vertex> vertices_;
  std::vector<int> indices_;  // each from the first vertex of its batch
  int frame_ = 0, calls_ = 0, triangles_ = 0;
};

}  // namespace engine
