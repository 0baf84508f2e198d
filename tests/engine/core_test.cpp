#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Sprite.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

using NodeTest = StageTest;
using TimeTest = StageTest;
using ActionTest = StageTest;
using TextureTest = StageTest;

constexpr size_t kPngHeaderSize = 33;  // the signature, and the chunk with the picture's size

TEST_F(NodeTest, PositionAppliesToTheAnchorOrToTheCorner) {
  constexpr Point kCorner{0, 0}, kMiddle{0.5f, 0.5f};
  struct Case {
    const char* description;
    bool ignoresAnchor;
    Point anchor;
    float scale, rotation;
    Rect box;
  };
  const Case cases[] = {
      {"anchor in the corner", false, kCorner, 1, 0, {{100, 200}, {40, 20}}},
      {"anchor in the middle", false, kMiddle, 1, 0, {{80, 190}, {40, 20}}},
      {"anchor in the middle, scaled", false, kMiddle, 2, 0, {{60, 180}, {80, 40}}},
      {"ignored anchor", true, kMiddle, 1, 0, {{100, 200}, {40, 20}}},
      {"ignored anchor, scaled around the middle", true, kMiddle, 2, 0, {{80, 190}, {80, 40}}},
      {"turned clockwise around the corner", false, kCorner, 1, 90, {{100, 160}, {20, 40}}},
  };
  for (const Case& c : cases) {
    auto node = Node::create();
    node->setSize(40, 20);
    node->setPosition(100, 200);
    node->setAnchor(c.anchor);
    node->setIgnoresAnchor(c.ignoresAnchor);
    node->setScale(c.scale);
    node->setRotation(c.rotation);

    SCOPED_TRACE(c.description);
    const Rect box = node->boundingBox();
    EXPECT_NEAR(box.left(), c.box.left(), 0.001f);
    EXPECT_NEAR(box.bottom(), c.box.bottom(), 0.001f);
    EXPECT_NEAR(box.size.width, c.box.size.width, 0.001f);
    EXPECT_NEAR(box.size.height, c.box.size.height, 0.001f);
  }
}

TEST_F(NodeTest, ChildrenWithEqualDepthStayInTheOrderOfAdding) {
  auto first = Node::create(), second = Node::create(), third = Node::create();
  scene_->addChild(first, 0);
  scene_->addChild(second, 5);
  scene_->addChild(third, 1);

  first->setZ(5);
  EXPECT_EQ(scene_->children(), (std::vector<Ref<Node>>{third, first, second}))
      << "Of the two nodes with depth 5, the first one was added earlier.";
}

TEST_F(TimeTest, TimersKeepAnIntervalThatDoesNotMatchTheFrames) {
  auto node = Node::create();
  int repeatedCalls = 0, singleCalls = 0;
  node->schedule("repeated", [&](float) { ++repeatedCalls; }, {.interval = 0.02f, .times = 70});  // for 1.4 seconds
  for (int i = 0; i < 3; ++i) {
    node->scheduleOnce("single", 0.5f, [&](float) { ++singleCalls; });
  }
  run(1);
  EXPECT_EQ(repeatedCalls, 0) << "A timer must wait until its node is a part of the scene.";

  scene_->addChild(node);
  run(1.3f);
  EXPECT_LT(repeatedCalls, 70) << "The calls must take 1.4 seconds.";
  EXPECT_EQ(singleCalls, 1) << "A timer replaces another one with the same name.";
  run(0.2f);
  EXPECT_EQ(repeatedCalls, 70);
}

TEST_F(TimeTest, GameRunsAtTheSameSpeedOnAllScreens) {
  constexpr int kSeconds = 2, kFramesPerSecond = 60;
  int frames = 0;
  scene_->schedule("frame", [&](float) { ++frames; });
  for (const int refreshRate : {25, 60, 90, 144}) {
    frames = 0;
    float secondsPassed = 0;
    for (int i = 0; i < kSeconds * refreshRate; ++i) {
      secondsPassed += director().run(1.0f / static_cast<float>(refreshRate));
    }
    EXPECT_NEAR(frames, kSeconds * kFramesPerSecond, 1) << refreshRate << " Hz";
    EXPECT_NEAR(secondsPassed, kSeconds, 0.02f) << refreshRate << " Hz";
  }
}

TEST_F(TimeTest, GameDoesNotCatchUpAfterAnInterruption) {
  constexpr int kMaxFrames = 6;  // a call of run() lets at most 0.1 seconds pass in the game
  int frames = 0;
  scene_->schedule("frame", [&](float) { ++frames; });
  director().run(10);
  EXPECT_EQ(frames, kMaxFrames);

  director().stop();
  director().run(0.1f);  // has no effect on a stopped game
  director().start();
  director().run(10);
  EXPECT_EQ(frames, kMaxFrames + 1) << "After start(), the game must continue with a single frame.";
}

TEST_F(NodeTest, NodesCanBeRemovedInTheirOwnCallbacks) {
  const int objectsBefore = Object::livingCount();
  int calls = 0;
  enum Callback { Timer, Update, Action, Notification };
  for (const Callback callback : {Timer, Update, Action, Notification}) {
    const auto added = Node::create();
    Node* node = added.get();
    const auto remove = [node, &calls](auto&&...) {
      ++calls;
      node->removeFromParent();
      node->setPosition(1, 1);  // the node must exist until the callback returns
    };
    scene_->addChild(added);
    switch (callback) {
      case Timer:
        node->schedule("timer", remove);
        break;
      case Update:
        director().scheduler().scheduleUpdate(node, 0, remove);
        break;
      case Action:
        node->run(act::sequence(act::delay(0), act::call(std::function<void()>(remove)), act::delay(1)));
        break;
      case Notification:
        director().notifications().add(node, "news", remove);
    }
  }
  run(0.1f);
  director().notifications().post("news");
  run(0.1f);
  EXPECT_EQ(calls, 4);
  EXPECT_EQ(Object::livingCount(), objectsBefore);
}

TEST_F(ActionTest, SequenceLosesNoTimeBetweenItsSteps) {
  auto node = Node::create();
  scene_->addChild(node);
  bool ended = false;
  constexpr float kNoTime = -1;  // a negative duration counts as 0
  node->run(act::sequence(act::moveTo(0.5f, {50, 0}), act::moveBy(0.5f, {0, 100}), act::delay(kNoTime),
                          act::call([&] { ended = true; })));

  director().step(0.75f);  // the first move and half of the second
  EXPECT_NEAR(node->x(), 50, 0.01f);
  EXPECT_NEAR(node->y(), 50, 0.01f);
  EXPECT_FALSE(ended);

  director().step(0.25f);
  EXPECT_TRUE(ended);
  EXPECT_EQ(node->runningActionCount(), 0);
}

TEST_F(ActionTest, ActionsWithoutDurationAreRepeatedOncePerFrame) {
  int calls = 0;
  scene_->run(act::forever(act::call([&] { ++calls; })));
  run(0.1f);
  EXPECT_EQ(calls, 6) << "0.1 seconds have six frames.";
}

TEST_F(ActionTest, EndlessRotationKeepsTheAngleSmall) {
  auto node = Node::create();
  scene_->addChild(node);
  node->run(act::forever(act::rotateBy(1, 360)));
  run(20.25f);  // 20 turns and a quarter
  EXPECT_NEAR(node->rotation(), 90, 1) << "Only the last quarter of a turn must remain.";
}

// Touch handler that records the beginning of a touch as "name", and the end of a touch as "/name". Only handlers that
// claim a touch receive its end.
struct Listener : Node {
  using Calls = std::vector<std::string>;

  Listener(Calls& calls, std::string name, bool claims) : calls_(calls), name_(std::move(name)), claims_(claims) {}
  bool onTouchBegan(Touch&) override {
    calls_.push_back(name_);
    if (onBegan) onBegan();
    return claims_;
  }
  void onTouchEnded(Touch&) override { calls_.push_back("/" + name_); }

  std::function<void()> onBegan;

 private:
  Calls& calls_;
  std::string name_;
  bool claims_;
};

class TouchTest : public StageTest {
 protected:
  enum Reaction { Ignores, Claims, ClaimsAndSwallows };

  // Handlers with a lower priority come first. If a handler swallows a touch, those after it don't receive the touch.
  Ref<Listener> addHandler(const std::string& name, int priority, Reaction reaction) {
    auto listener = make<Listener>(calls_, name, reaction != Ignores);
    scene_->addChild(listener);
    director().touches().add(listener.get(), priority, reaction == ClaimsAndSwallows);
    return listener;
  }
  // Taps the screen, and returns the calls of the handlers.
  Listener::Calls callsOfTap() {
    calls_.clear();
    tap({1, 1});
    return calls_;
  }

  Listener::Calls calls_;
};

TEST_F(TouchTest, HandlersAreCalledByPriorityAndThenNewestFirst) {
  addHandler("older", 0, Claims);
  addHandler("newer", 0, Ignores);
  addHandler("first", -5, Claims);
  addHandler("swallower", 3, ClaimsAndSwallows);
  addHandler("last", 4, Claims);
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"first", "newer", "older", "swallower", "/first", "/older", "/swallower"}));
}

TEST_F(TouchTest, HandlersCanBeAddedAndRemovedDuringATouch) {
  addHandler("first", 0, Claims);
  const auto removed = addHandler("removed", 3, ClaimsAndSwallows);
  addHandler("last", 4, Claims);
  Ref<Listener> added;
  removed->onBegan = [&] {
    director().touches().remove(removed.get());
    if (!added) added = addHandler("added", 9, Claims);
  };
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"first", "removed", "/first"}))
      << "The removed handler must not be called again, and the new one not before the next touch.";
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"first", "last", "added", "/first", "/last", "/added"}));
}

// A handler that doesn't swallow touches comes before the handlers inside it. So a list comes before its buttons.
TEST_F(TouchTest, TopmostHandlersAndThoseInsidePopupsComeFirst) {
  struct Order {
    int z = 0, priority = 0;
  };
  const auto add = [&](Node& parent, const std::string& name, bool swallows, Order order) {
    constexpr bool kClaims = true;
    auto listener = make<Listener>(calls_, name, kClaims);
    parent.addChild(listener, order.z);
    director().touches().add(listener.get(), order.priority, swallows);
    return listener;
  };
  constexpr bool kSwallows = true, kPasses = false;

  // The page contains a list with a button.
  const auto page = add(*scene_, "page", kPasses, {});
  const auto list = add(*page, "list", kPasses, {});
  add(*list, "button", kSwallows, {});
  // A popup covers the page, and contains a list with a button, too. The priorities 900 and 901 would put these two
  // last. But a popup swallows touches, so its own priority applies to all handlers inside it.
  const auto popup = add(*scene_, "popup", kSwallows, {.z = 1});
  const auto popupList = add(*popup, "popup list", kPasses, {.priority = 900});
  const auto popupButton = add(*popupList, "popup button", kSwallows, {.priority = 901});
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"popup list", "popup button", "/popup list", "/popup button"}));
  popupButton->setVisible(false);
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"popup list", "popup", "/popup list", "/popup"}));
  popup->setVisible(false);
  EXPECT_EQ(callsOfTap(), (Listener::Calls{"page", "list", "button", "/page", "/list", "/button"}));
}

TEST_F(TouchTest, FingerIsActiveWhileItIsPressed) {
  addHandler("handler", 0, Claims);
  press({1, 1});
  EXPECT_TRUE(director().touches().hasActiveFinger());
  lift({1, 1});
  EXPECT_FALSE(director().touches().hasActiveFinger());
}

TEST_F(TextureTest, MissingPictureGivesNoSpriteAndOneLogLine) {
  EXPECT_FALSE(Sprite::create("no/such.png"));
  EXPECT_EQ(log_.size(), 1u);
}

TEST_F(TextureTest, PictureWith144PixelsPerInchHasHalfTheSize) {
  using namespace std::string_literals;
  constexpr Size kSize{40, 20}, kHalfSize{20, 10};
  const TemporaryFolder folder;
  files::setRoots({folder.path});
  test::writePicture(folder.path / "ordinary.png", 40, 20, [](float, float) { return test::Paint{200, 0, 0}; });
  std::string png = folder.read("ordinary.png");
  // A chunk with a resolution of 5669 pixels per metre, which are 144 pixels per inch.
  const std::string resolution = "\0\0\0\x09pHYs\0\0\x16\x25\0\0\x16\x25\x01\x49\x52\x24\xf0"s;
  png.insert(kPngHeaderSize, resolution);
  folder.write("144.png", png);

  EXPECT_EQ(Sprite::create("ordinary.png")->size(), kSize);
  const auto texture = director().textures().load("144.png");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->size(), kHalfSize);
  EXPECT_EQ(texture->grey()->size(), kHalfSize);
  director().textures().reloadAll();
  EXPECT_EQ(texture->size(), kHalfSize);
}

// Some damaged pictures would make the decoders use all memory or never return. So the game doesn't decode such a
// download, and shows the installed picture instead.
TEST_F(TextureTest, InstalledPictureIsUsedIfTheDownloadIsDamaged) {
  const TemporaryFolder installed, downloaded;
  const std::string download = downloaded.path / "picture";
  files::setRoots({installed.path});
  files::setPathHook([&](const std::string&) { return files::exists(download) ? download : ""; });
  constexpr int kInstalledWidth = 4;
  test::writePicture(installed.path / "picture", kInstalledWidth, 4, [](float, float) { return test::Paint{}; });

  const auto saveJpeg = [](SDL_Surface* surface, const char* file) { return IMG_SaveJPG(surface, file, 90); };
  const auto saveBmp = [](SDL_Surface* surface, const char* file) { return SDL_SaveBMP(surface, file); };
  const std::string compressedText("\0\0\0\4zTXta\0\0a\0\0\0\0", 16);
  // The game decodes JPEG files with up to 16 scans. The picture itself is the first scan.
  const std::string scan = "\xFF\xDA";  // the mark at the beginning of a scan
  std::string manyScans;
  for (int i = 0; i < 15; ++i) {
    manyScans += scan;
  }
  const std::string tooManyScans = manyScans + scan + scan;

  constexpr int kLargestWidth = 8192;
  const struct {
    const char* description;
    int (*save)(SDL_Surface*, const char*);
    bool isShown;  // whether the download replaces the installed picture
    int width = 40, height = 2;
    size_t cutSize = 0;  // size to which the file is cut, or 0 for the whole file
    // Bytes that are inserted after the header of a PNG file, or at the end of another file.
    std::string inserted = "";
  } cases[] = {
      {"PNG", IMG_SavePNG, true, kLargestWidth},
      {"PNG that is too wide", IMG_SavePNG, false, kLargestWidth + 1},
      {.description = "PNG with an incomplete header", .save = IMG_SavePNG, .isShown = false, .cutSize = 20},
      {.description = "PNG that ends after its header", .save = IMG_SavePNG, .isShown = false, .cutSize = 41},
      {.description = "PNG without its end", .save = IMG_SavePNG, .isShown = false, .cutSize = 60},
      {.description = "PNG with a compressed text", .save = IMG_SavePNG, .isShown = true, .inserted = compressedText},
      {"JPEG", saveJpeg, true, kLargestWidth},
      {"JPEG that is too wide", saveJpeg, false, kLargestWidth + 1},
      {"JPEG with too many pixels", saveJpeg, false, kLargestWidth, 2049},
      {.description = "JPEG with many scans", .save = saveJpeg, .isShown = true, .inserted = manyScans},
      {.description = "JPEG with too many scans", .save = saveJpeg, .isShown = false, .inserted = tooManyScans},
      {"BMP", saveBmp, false},
      {.description = "file of one byte", .save = IMG_SavePNG, .isShown = false, .cutSize = 1},
  };
  for (const auto& c : cases) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, c.width, c.height, 32, SDL_PIXELFORMAT_RGBA32);
    ASSERT_EQ(c.save(surface, download.c_str()), 0) << c.description;
    SDL_FreeSurface(surface);
    if (c.cutSize > 0) std::filesystem::resize_file(download, c.cutSize);
    if (!c.inserted.empty()) {
      std::string bytes = downloaded.read("picture");
      bytes.insert(c.save == IMG_SavePNG ? kPngHeaderSize : bytes.size(), c.inserted);
      downloaded.write("picture", bytes);
    }

    const auto texture = director().textures().load("picture");
    ASSERT_TRUE(texture) << c.description;
    EXPECT_EQ(texture->size().width, static_cast<float>(c.isShown ? c.width : kInstalledWidth)) << c.description;
    director().textures().clear();
  }
  files::setPathHook({});
}

}  // namespace
