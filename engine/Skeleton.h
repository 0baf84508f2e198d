#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Node.h"
#include "engine/SpriteFrame.h"

namespace engine {

struct SkeletonData;
struct SkeletonAnimation;

// A figure that consists of several pictures and plays named animations, such as "stand" or "attack". The pictures
// belong to bones: a bone moves and turns together with the bone that is its parent. The origin of the figure lies
// between its feet.
class Skeleton : public Node {
 public:
  // Reads the bones and animations from a data file, whose format is described in docs/content.md, and the pictures
  // from a sheet. `scale` is the size of the figure relative to its data file. Logs one line and returns null if a file
  // is missing or damaged.
  static Ref<Skeleton> create(const std::string& dataFile, const std::string& sheetFile, float scale = 1);
  Skeleton(std::shared_ptr<const SkeletonData> data, float scale);

  // Plays an animation from its start. An unknown name has a duration of 0 and completes in the next frame, so that the
  // callback of onComplete is called in any case.
  void play(const std::string& animation, bool loops = false);
  float duration(const std::string& animation) const;  // in seconds; 0 for an unknown name
  void setFrozen(bool frozen) { isFrozen_ = frozen; }

  // Sets the callback for the end of every loop. It receives the number of loops that the animation has completed. The
  // callback may remove the skeleton or play another animation.
  using Completion = std::function<void(Skeleton& skeleton, const std::string& animation, int loops)>;
  void onComplete(Completion completion) { completion_ = std::move(completion); }

  void setMirrored(bool mirrored) { isMirrored_ = mirrored; }
  bool isMirrored() const { return isMirrored_; }

  // Returns the box around all pictures in the current pose, in the parent's space.
  Rect figureBox() const;
  // Returns the current position of a bone in the parent's space. Returns the position of the skeleton if there is no
  // such bone.
  Point joint(const std::string& bone) const;
  // Returns the picture of a bone, or null.
  Ref<SpriteFrame> picture(const std::string& bone) const;

  void onEnter() override;
  void update(float dt) override;
  void draw(Renderer& renderer, const Transform& toWorld) override;

 private:
  struct PosedBone;
  std::vector<PosedBone> currentPose() const;
  Transform figureToNode() const;

  const std::shared_ptr<const SkeletonData> data_;
  const float dataScale_;
  bool isMirrored_ = false;

  std::string animationName_;
  const SkeletonAnimation* animation_ = nullptr;  // null if nothing was played, or an unknown name
  bool isLooping_ = false;
  bool isFrozen_ = false;
  bool hasEnded_ = true;
  float time_ = 0;  // seconds since the start of the current loop
  int completedLoops_ = 0;
  Completion completion_;
};

}  // namespace engine
