#pragma once

#include <SDL.h>

#include <memory>
#include <vector>

#include "engine/Geometry.h"

namespace engine {

class Atlas;
class Texture;
class View;

// How a picture is combined with the background. `Add` adds the colours of the picture to those of the background, so
// that the picture looks like light.
enum class Blend { Normal, Add };

// Collects triangles between begin() and end(), and draws them in end(). Consecutive triangles with the same atlas and
// clip rectangle become one draw call. Because nothing is drawn before end(), a node can still add pictures to an atlas
// in Node::draw.
class Renderer {
 public:
  void begin(View& view);
  void end();

  // The *world* is the coordinate system in which the root node is drawn. Its origin is the bottom-left corner of the
  // design space or of the screen.
  enum class Projection {
    Design,  // points of the design space
    Screen,  // pixels, including the borders
  };
  Projection projection() const { return projection_; }
  void setProjection(Projection projection);

  // Returns the transform, moved by less than a pixel so that `point` (in the node's coordinates) lies on whole pixels.
  // This keeps the picture of a text sharp if the picture has the resolution of the screen. A rotated transform is
  // returned unchanged.
  Transform onWholePixels(const Transform& toWorld, Point point) const;

  // Limits drawing to this box until popClip() is called. The boxes of earlier calls still apply. `box` is in world
  // coordinates.
  void pushClip(const Rect& box);
  void popClip();

  // A rectangle that shows a part of a texture.
  struct Quad {
    Rect box;  // in the node's coordinates
    // Part of the texture, in fractions of the texture's size. The origin is the texture's top-left corner.
    Rect uv;
    Color color;
    uint8_t opacity = 255;
  };
  // Draws a rectangle. If the texture is null, fills the rectangle with its colour.
  void draw(const Texture* texture, const Transform& toWorld, const Quad& quad, Blend blend = Blend::Normal);

  // A corner of a triangle.
  struct Vertex {
    Point position;  // in the node's coordinates
    Point uv;        // same coordinates as Quad::uv
    Color color;
    uint8_t opacity = 255;
  };
  // Draws triangles. Each group of three indices selects the corners of a triangle from `vertices`.
  void draw(const Texture* texture, const Transform& toWorld, const std::vector<Vertex>& vertices,
            const std::vector<int>& indices, Blend blend = Blend::Normal);

  int frameNumber() const { return frameNumber_; }  // number of begin() calls
  int drawCalls() const { return drawCalls_; }      // during the last end()
  int triangles() const { return triangles_; }      // drawn by the last end()

 private:
  // Triangles that are drawn with one call. The next batch begins where this one ends.
  struct Batch {
    std::shared_ptr<Atlas> atlas;  // null for plain colours
    SDL_Rect clip;
    size_t firstVertex;  // position in vertices_
    size_t firstIndex;   // position in indices_
  };
  static bool canContain(const Batch& batch, const Texture* texture);
  static Point uvOfWhitePixel(const Batch& batch);
  const Batch& findOrAddBatch(const Texture* texture);

  void updateProjection();
  void updateClip();

  View* view_ = nullptr;
  Projection projection_ = Projection::Design;
  Transform worldToPixels_;  // to pixels from the top-left corner

  std::vector<Rect> clipStack_;  // in pixels
  SDL_Rect clip_{};              // pixels; for new triangles

  std::vector<Batch> batches_;
  std::vector<SDL_Vertex> vertices_;
  std::vector<int> indices_;  // relative to Batch::firstVertex

  int frameNumber_ = 0;
  int drawCalls_ = 0;
  int triangles_ = 0;
};

}  // namespace engine
