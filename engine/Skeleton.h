#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/Texture.h"

namespace engine {

struct SkeletonData;
struct Motion;

// A figure of jointed pictures that plays named animations: it breathes, strikes, falls and rises.
//
// The data file names bones, the picture each shows, and the animations' keyframes (docs/content.md describes it); the
// atlas is a sheet like any other. Its origin is between the feet.
class Skeleton : public Node {
 public:
  // None, and one log line, when a file is missing or broken.
  static Ref<Skeleton> create(const std::string& dataFile, const std::string& atlasFile, float scale = 1);
  Skeleton(std::shared_ptr<const SkeletonData> data, float scale);

  // Plays from the start. An unknown name completes after a moment like any other, so that nobody waits for ever.
  void play(const std::string& animation, bool loops = false);
  bool has(const std::string& animation) const;
  float duration(const std::string& animation) const;  // 0 for an unknown one

  // Called at the end of every loop, with the animation's name and the loops done. It may remove the skeleton or play
  // on.
  using Completion = std::function<void(Skeleton& skeleton, const std::string& animation, int loops)>;
  void onComplete(Completion completion) { complete_ = std::move(completion); }

  void setFrozen(bool frozen) { frozen_ = frozen; }
  void setMirrored(bool mirrored) { mirrored_ = mirrored; }
  bool isMirrored() const { return mirrored_; }
  Rect figureBox() const;  // of the pictures as they stand now, in the parent's space
  // Where a bone's joint is now, in the parent's space; the figure's place without such a bone.
  Point joint(const std::string& bone) const;
  Ref<SpriteFrame> picture(const std::string& bone) const;  // or none

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct Part;
  std::vector<Part> pose() const;  // the bones as they stand now
  Transform ground() const;        // what they hang on

  const std::shared_ptr<const SkeletonData> data_;
  const Motion* motion_ = nullptr;  // what is playing, or none
  const float dataScale_;
  float time_ = 0;
  std::string playing_;
  int loops_ = 0;
  bool looping_ = false, frozen_ = false, mirrored_ = false, ended_ = true;
  Completion complete_;
};

}  // namespace engine
