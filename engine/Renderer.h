#pragma once

#include <SDL.h>

#include <memory>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

class Atlas;
class Texture;
class View;

// How a picture is combined with what is behind it. `Add` adds its colours, so that it looks like light.
enum class Blend { Normal, Add };

// Collects the triangles of a frame and draws them at its end. Consecutive triangles with the same atlas and clip
// rectangle become one draw call. Because nothing is drawn earlier, nodes can still add pictures to an atlas while they
// are visited.
class Renderer {
 public:
  void begin(View& view);
  void end();

  // Coordinates in which the root of a tree is drawn. Both have their origin at the bottom left.
  enum class Projection {
    Design,  // points of the design space
    Screen,  // pixels of the whole screen, including the bars beside the design area
  };
  Projection projection() const { return projection_; }
  void setProjection(Projection projection);

  // Returns the transform, moved by less than a pixel so that `point` (in the node's coordinates) lies on whole pixels.
  // This keeps a text sharp that was drawn for this screen. A rotated transform is returned unchanged.
  Transform onWholePixels(const Transform& toWorld, Point point) const;

  // Until popClip(), draws only what lies inside this box and inside the boxes of all outer pushClip() calls.
  void pushClip(const Rect& box);
  void popClip();

  // A rectangle with a part of a texture.
  struct Quad {
    Rect box;  // in the node's coordinates
    Rect uv;   // part of the texture, in fractions of its size, with the origin at the top left
    Color color;
    uint8_t opacity = 255;
  };
  // Without a texture, the quad is filled with its colour.
  void draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend = Blend::Normal);

  // A corner of a triangle.
  struct Vertex {
    Point position;  // in the node's coordinates
    Point uv;        // as in Quad
    Color color;
    uint8_t opacity = 255;
  };
  // Draws triangles. Three consecutive indices of vertices are a triangle.
  void draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
            const std::vector<int>& indices, Blend blend = Blend::Normal);

  int frame() const { return frame_; }          // number of the current frame, from 1
  int calls() const { return calls_; }          // draw calls in the last frame
  int triangles() const { return triangles_; }  // in the last frame

 private:
  // Triangles that are drawn with one call.
  struct Batch {
    std::shared_ptr<Atlas> atlas;  // null for plain colours
    SDL_Rect clip;
    size_t firstVertex, firstIndex;
  };
  static bool canContain(const Batch& batch, const Texture* texture);
  static Point whitePoint(const Batch& batch);
  const Batch& batchFor(const Texture* texture);

  void updateProjection();
  void updateClip();

  View* view_ = nullptr;
  Projection projection_ = Projection::Design;
  Transform toPixels_;  // from the projection's coordinates to pixels, with the origin at the top left

  std::vector<Rect> clipStack_;  // in pixels
  SDL_Rect clip_{};              // in pixels; where drawing is possible now

  std::vector<Batch> batches_;
  std::vector<SDL_Vertex> vertices_;
  std::vector<int> indices_;  // counted from the first vertex of their batch

  int frame_ = 0;
  int calls_ = 0;
  int triangles_ = 0;
};

}  // namespace engine
