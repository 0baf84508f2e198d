#include <algorithm>
#include <filesystem>

#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/Particles.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

// Gives each test a folder with a picture, an atlas and a skeleton.
class FiguresTest : public StageTest {
 protected:
  void SetUp() override {
    StageTest::SetUp();
    files::setRoots({folder_.string()});
    // A white picture of 2 x 2 pixels, and an atlas whose frame "dot" is this picture.
    test::writePicture(folder_ / "white.png", 2, 2, [](float, float) { return test::Paint{255, 255, 255}; });
    files::write(folder_ / "atlas.plist",
                 "<plist><dict><key>picture</key><string>white.png</string><key>frames</key><dict><key>dot</key>"
                 "<string>0 0 2 2</string></dict></dict></plist>");
  }
  void TearDown() override {
    files::setRoots({});
    StageTest::TearDown();
  }
  Ref<Skeleton> makeFigure(const std::string& elements) {
    files::write(folder_ / "figure.xml", "<skeleton>" + elements + "</skeleton>");
    return Skeleton::create("figure.xml", "atlas.plist");
  }

  const TemporaryFolder temporary_;
  const std::filesystem::path folder_ = temporary_.path;
};

// The arm is a child of the body, 5 points to its right.
constexpr const char* kBodyWithArm =
    R"(<bone name="body" at="0 10" picture="dot"/><bone name="arm" parent="body" at="5 0" picture="dot"/>)";

TEST_F(FiguresTest, TurningABoneMovesItsChildren) {
  auto fighter = makeFigure(std::string(kBodyWithArm) + R"(<animation name="bow" duration="1">
      <key bone="body" at="0"/><key bone="body" at="1" turn="90"/></animation>)");
  ASSERT_TRUE(fighter);
  scene_->addChild(fighter);
  EXPECT_EQ(fighter->figureBox(), (Rect{{-1, 9}, {7, 2}}))
      << "The pictures have 2 x 2 points around (0, 10) and (5, 10).";

  fighter->play("bow");
  run(1.1f);
  const Rect bowed = fighter->figureBox();
  EXPECT_NEAR(bowed.size.width, 2, 0.01f) << "The arm must be below the body, after a clockwise turn of the body.";
  EXPECT_NEAR(bowed.bottom(), 10 - 5 - 1, 0.01f) << "The arm is 5 points below the body, and reaches 1 point further.";

  fighter->setMirrored(true);
  fighter->play("unknown");
  EXPECT_EQ(fighter->figureBox(), (Rect{{-6, 9}, {7, 2}}))
      << "Without a known animation, the figure must stand upright, and now its arm is on the left.";
}

TEST_F(FiguresTest, EndOfEachAnimationIsReportedAndCanRemoveTheFigure) {
  auto fighter = makeFigure(std::string(kBodyWithArm) + R"(<animation name="strike" duration="0.5"/>)");
  ASSERT_TRUE(fighter);
  scene_->addChild(fighter);
  // After two strikes, the figure plays an unknown animation, and it is removed when this ends.
  std::vector<std::string> completed;
  fighter->onComplete([&](Skeleton& skeleton, const std::string& animation, int loops) {
    completed.push_back(animation + " " + std::to_string(loops));
    if (animation == "strike" && loops == 2) skeleton.play("unknown");
    if (animation == "unknown") skeleton.removeFromParent();
  });

  constexpr bool kLoops = true;
  fighter->play("strike", kLoops);
  Skeleton* skeleton = fighter.get();
  fighter.reset();  // only the scene owns the figure now

  run(0.2f);
  skeleton->setFrozen(true);
  run(5);
  EXPECT_EQ(completed, std::vector<std::string>()) << "The animation of a frozen figure must pause.";

  skeleton->setFrozen(false);
  run(2);
  EXPECT_EQ(completed, (std::vector<std::string>{"strike 1", "strike 2", "unknown 1"}));
  EXPECT_TRUE(scene_->children().empty());
}

TEST_F(FiguresTest, InvalidAndMissingFilesCauseOneLogLine) {
  const char* const invalidSkeletons[] = {
      "<bone name='a' parent='missing'/>",
      "<bone name='a' picture='missing'/>",
      "<bone name='a'/><animation name='x'><key bone='missing'/></animation>",
      "<bone",
      "",
  };
  for (const char* elements : invalidSkeletons) {
    log_.clear();
    EXPECT_FALSE(makeFigure(elements)) << elements;
    EXPECT_EQ(log_.size(), 1u) << elements;
  }

  log_.clear();
  EXPECT_FALSE(Particles::create("none.plist"));
  audio::playEffect("none.wav");
  audio::playEffect("none.wav");  // logs nothing again
  EXPECT_EQ(log_.size(), 2u) << "One line for each missing file.";
}

TEST_F(FiguresTest, InstalledFilesAreUsedIfTheDownloadsAreDamaged) {
  const std::filesystem::path downloads = folder_ / "downloads";
  std::filesystem::create_directories(downloads);
  std::filesystem::copy_file(folder_ / "white.png", folder_ / "fresh.png");  // a picture that is not loaded yet
  ASSERT_TRUE(makeFigure(kBodyWithArm));
  const char* const names[] = {"atlas.plist", "figure.xml", "fresh.png", "hit.wav", "song.mp3"};
  for (const char* name : names) {
    files::write(downloads / name, "<html><body><p>Sign in</p></body></html>");
  }
  files::setPathHook([&](const std::string& name) {
    return std::filesystem::exists(downloads / name) ? (downloads / name).string() : "";
  });

  EXPECT_TRUE(Skeleton::create("figure.xml", "atlas.plist"));
  EXPECT_TRUE(Sprite::create("fresh.png"));
  audio::playEffect("hit.wav");
  audio::preloadMusic("song.mp3");
  files::setPathHook({});
  for (const char* name : names) {
    EXPECT_FALSE(std::filesystem::exists(downloads / name))
        << name << " must be deleted, so that the next update downloads it again.";
  }
}

TEST_F(FiguresTest, ParticlesEndAfterTheirDurationAndLife) {
  auto sparks =  // new sparks appear for half a second, and each of them lives for a second
      Particles::create({.picture = "white.png", .maxCount = 10, .rate = 100, .duration = 0.5f, .life = {1, 0}});
  ASSERT_TRUE(sparks);
  scene_->addChild(sparks);
  run(1);
  EXPECT_FALSE(sparks->isOver()) << "The last sparks must still be visible.";
  run(1);
  EXPECT_TRUE(sparks->isOver());
}

}  // namespace
