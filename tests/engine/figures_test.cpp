#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "engine/Audio.h"
#include "engine/Files.h"
#include "engine/Particles.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;
using testing::ElementsAre;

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
    files::setPathHook({});
    StageTest::TearDown();
  }
  // Returns null if the elements are invalid.
  Ref<Skeleton> makeFigure(const std::string& elements) {
    files::write(folder_ / "figure.xml", "<skeleton>" + elements + "</skeleton>");
    return Skeleton::create("figure.xml", "atlas.plist");
  }
  // Adds a fighter with a body and an arm to the scene. The arm is 5 points to the right of the body. Both have a
  // picture of 2 x 2 points. There are two animations:
  // - "bend down" turns the body clockwise by 90 degrees in one second.
  // - "strike" takes half a second.
  Ref<Skeleton> addFighter() {
    auto fighter = makeFigure(kFighter);
    if (!fighter) throw std::runtime_error("invalid figure");
    scene_->addChild(fighter);
    return fighter;
  }
  static constexpr const char* kFighter = R"(
      <bone name="body" at="0 10" picture="dot"/><bone name="arm" parent="body" at="5 0" picture="dot"/>
      <animation name="bend down" duration="1"><key bone="body" at="0"/><key bone="body" at="1" turn="90"/></animation>
      <animation name="strike" duration="0.5"/>)";

  // Adds a damaged download for each of these names. Downloads take precedence over installed files.
  void addDamagedDownloads(const std::vector<std::string>& names) {
    const std::string signInPage = "<html><body><p>Sign in</p></body></html>";  // a hotspot can send it for any file
    std::filesystem::create_directories(downloads_);
    for (const std::string& name : names) {
      files::write(downloads_ / name, signInPage);
    }
    files::setPathHook([this](const std::string& name) {
      return std::filesystem::exists(downloads_ / name) ? (downloads_ / name).string() : "";
    });
  }

  const TemporaryFolder temporary_;
  const std::filesystem::path folder_ = temporary_.path, downloads_ = folder_ / "downloads";
};

TEST_F(FiguresTest, TurningABoneMovesItsChildren) {
  const auto fighter = addFighter();
  const auto armBesideBody = [&] { return fighter->bonePosition("arm") - fighter->bonePosition("body"); };
  EXPECT_EQ(armBesideBody(), (Point{5, 0}));
  fighter->play("bend down");  // turns the body clockwise by 90 degrees
  run(2);
  EXPECT_NEAR(armBesideBody().x, 0, 0.01f);
  EXPECT_NEAR(armBesideBody().y, -5, 0.01f) << "The arm must be below the body.";
}

// The fighter has a picture for his body, and one to the right of it for his arm. Each has 2 x 2 points, and its middle
// is at its bone.
TEST_F(FiguresTest, FigureBoxSurroundsAllPictures) {
  const auto fighter = addFighter();
  constexpr float kHalfPicture = 1;
  EXPECT_EQ(fighter->figureBox().left(), fighter->bonePosition("body").x - kHalfPicture);
  EXPECT_EQ(fighter->figureBox().right(), fighter->bonePosition("arm").x + kHalfPicture);
  fighter->play("bend down");  // moves the arm below the body
  run(2);
  EXPECT_NEAR(fighter->figureBox().bottom(), fighter->bonePosition("arm").y - kHalfPicture, 0.01f);
  EXPECT_NEAR(fighter->figureBox().size.width, 2 * kHalfPicture, 0.01f) << "One picture is straight below the other.";
}

TEST_F(FiguresTest, UnknownAnimationShowsTheFirstPose) {
  const auto fighter = addFighter();
  const Rect firstPose = fighter->figureBox();
  fighter->play("bend down");
  run(2);
  EXPECT_NE(fighter->figureBox(), firstPose) << "The fighter must stay bent after the animation.";
  fighter->play("unknown");
  EXPECT_EQ(fighter->figureBox(), firstPose);
}

TEST_F(FiguresTest, FigureIsMirroredAroundItsPosition) {
  const auto fighter = addFighter();
  fighter->setPosition(0, 0);
  const Rect box = fighter->figureBox();
  fighter->setMirrored(true);
  EXPECT_EQ(fighter->figureBox(), (Rect{{-box.right(), box.bottom()}, box.size}));
}

TEST_F(FiguresTest, EndOfEachLoopIsReported) {
  const auto fighter = addFighter();
  std::vector<int> completedLoops;
  fighter->onComplete([&](Skeleton&, const std::string&, int loops) { completedLoops.push_back(loops); });
  constexpr bool kLoops = true;
  fighter->play("strike", kLoops);  // a loop takes half a second
  run(1.2f);
  EXPECT_THAT(completedLoops, ElementsAre(1, 2));
}

TEST_F(FiguresTest, AnimationOfAFrozenFigurePauses) {
  const auto fighter = addFighter();
  bool hasEnded = false;
  fighter->onComplete([&](Skeleton&, const std::string&, int) { hasEnded = true; });
  fighter->play("strike");  // takes half a second
  run(0.2f);
  fighter->setFrozen(true);
  run(5);
  EXPECT_FALSE(hasEnded);
  fighter->setFrozen(false);
  run(0.4f);
  EXPECT_TRUE(hasEnded);
}

// The game waits for the end of each animation.
TEST_F(FiguresTest, EndOfAnUnknownAnimationIsReported) {
  const auto fighter = addFighter();
  std::string completed;
  fighter->onComplete([&](Skeleton&, const std::string& animation, int) { completed = animation; });
  fighter->play("unknown");
  run(0.1f);
  EXPECT_EQ(completed, "unknown");
}

TEST_F(FiguresTest, FigureCanPlayAnotherAnimationOrBeRemovedWhenOneEnds) {
  auto fighter = addFighter();
  std::vector<std::string> completed;
  fighter->onComplete([&](Skeleton& skeleton, const std::string& animation, int) {
    completed.push_back(animation);
    if (animation == "strike") skeleton.play("bend down");
    if (animation == "bend down") skeleton.removeFromParent();
  });
  fighter->play("strike");
  fighter.reset();  // only the scene owns the figure now
  run(2);
  EXPECT_THAT(completed, ElementsAre("strike", "bend down"));
  EXPECT_TRUE(scene_->children().empty());
}

TEST_F(FiguresTest, InvalidSkeletonCausesOneLogLine) {
  const std::pair<const char*, const char*> cases[] = {
      {"unknown parent", "<bone name='a' parent='missing'/>"},
      {"unknown picture", "<bone name='a' picture='missing'/>"},
      {"animation of an unknown bone", "<bone name='a'/><animation name='x'><key bone='missing'/></animation>"},
      {"incomplete XML", "<bone"},
      {"no bones", ""},
  };
  for (const auto& [description, elements] : cases) {
    log_.clear();
    EXPECT_FALSE(makeFigure(elements)) << description;
    EXPECT_EQ(log_.size(), 1u) << description;
  }
}

TEST_F(FiguresTest, EachMissingFileCausesOneLogLine) {
  EXPECT_FALSE(Particles::create("none.plist"));
  EXPECT_EQ(log_.size(), 1u);
  audio::playEffect("none.wav");
  audio::playEffect("none.wav");
  EXPECT_EQ(log_.size(), 2u) << "The second attempt to play the sound must not be logged.";
}

TEST_F(FiguresTest, InstalledFiguresAndPicturesReplaceDamagedDownloads) {
  // The two other files are already installed before each test.
  files::write(folder_ / "figure.xml", std::string("<skeleton>") + kFighter + "</skeleton>");
  addDamagedDownloads({"atlas.plist", "figure.xml", "white.png"});
  EXPECT_TRUE(Sprite::create("white.png"));
  EXPECT_TRUE(Skeleton::create("figure.xml", "atlas.plist"));
  EXPECT_TRUE(std::filesystem::is_empty(downloads_))
      << "Damaged files must be deleted, so that the next update downloads them again.";
}

TEST_F(FiguresTest, DamagedDownloadsOfSoundsAreDeleted) {
  addDamagedDownloads({"hit.wav", "song.mp3"});
  audio::playEffect("hit.wav");
  audio::preloadMusic("song.mp3");
  EXPECT_TRUE(std::filesystem::is_empty(downloads_)) << "The next update must download the files again.";
}

TEST_F(FiguresTest, ParticlesEndAfterTheirDurationAndLife) {
  // New sparks appear for half a second, and each of them lives for a second.
  auto sparks = Particles::create({.picture = "white.png", .duration = 0.5f, .life = {.middle = 1, .spread = 0}});
  ASSERT_TRUE(sparks);
  scene_->addChild(sparks);
  run(1);
  EXPECT_FALSE(sparks->isOver()) << "The last sparks must disappear only after 1.5 seconds.";
  run(1);
  EXPECT_TRUE(sparks->isOver());
}

}  // namespace
