/*
 * Checks the engine's scene nodes, timers, actions, touch handling and picture loading. A test
 * builds a few nodes, usually below `scene_`, lets time pass with `run`, `frame`, `director().run`
 * or `director().step`, or sends a touch, and then compares boxes, counters or recorded names with
 * the expected ones. The timers, touch handlers and textures belong to the shared `director()`,
 * and the picture tests also set the folders and the path hook of `files`. The helpers at the top
 * and in the fixture for touches keep the tests down to the rule that each one states.
 */
#include <gmock/gmock.h>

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
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

using NodeTest = StageTest;
using TimeTest = StageTest;
using ActionTest = StageTest;
using TextureTest = StageTest;

// 8 bytes of signature and 25 bytes of the first chunk: length, type, 13 bytes of data and
// checksum. Other chunks can be inserted here, before the pixels.
constexpr size_t kPngHeaderSize = 33;  // the signature, and the chunk with the picture's size

// Returns a PNG file with an additional chunk, which contains the resolution: 5669 pixels per metre.
std::string with144PixelsPerInch(std::string png) {
  using namespace std::string_literals;
  // The suffix `s` keeps the zero bytes. A plain literal would end at the first of them, and
  // nothing would be inserted. 5669 pixels per metre x 0.0254 metres per inch give 144 pixels per
  // inch.
  return png.insert(kPngHeaderSize, "\0\0\0\x09pHYs\0\0\x16\x25\0\0\x16\x25\x01\x49\x52\x24\xf0"s);
}

TEST_F(NodeTest, PositionIsThatOfTheAnchorUnlessTheAnchorIsIgnored) {
  constexpr Point kPosition{100, 200};
  auto node = Node::create();
  node->setSize(40, 20);
  node->setPosition(kPosition);
  EXPECT_EQ(node->boundingBox().origin, kPosition) << "At first, the anchor is the bottom-left corner.";

  node->setAnchor(0.5f, 0.5f);
  // The box now reaches from (80, 190) to (120, 210), so its middle is at the position.
  EXPECT_EQ(middleOf(*node), kPosition);
  node->setIgnoresAnchor(true);
  EXPECT_EQ(node->boundingBox().origin, kPosition) << "The position must be that of the bottom-left corner again.";
}

TEST_F(NodeTest, NodeIsAlwaysScaledAroundItsAnchor) {
  for (const bool ignoresAnchor : {false, true}) {
    SCOPED_TRACE(ignoresAnchor ? "placed by its corner" : "placed by its anchor");
    auto node = Node::create();
    node->setSize(40, 20);
    node->setPosition(100, 200);
    node->setAnchor(0.5f, 0.5f);
    node->setIgnoresAnchor(ignoresAnchor);

    // The middle is (100, 200) if the node is placed by its anchor, and (120, 210) if it is placed
    // by its corner. In the second case, scaling moves the corner of the box from (100, 200) to
    // (80, 190), although the position stays the same.
    const Point middleBefore = middleOf(*node);
    node->setScale(2);
    EXPECT_EQ(middleOf(*node), middleBefore);
    EXPECT_EQ(node->boundingBox().size, (Size{80, 40}));
  }
}

TEST_F(NodeTest, NodeTurnsClockwiseAroundItsAnchor) {
  auto node = Node::create();
  node->setSize(40, 20);
  node->setPosition(100, 200);
  constexpr Point kBottomLeftCorner{0, 0};
  node->setAnchor(kBottomLeftCorner);
  // The y axis points up. Turned clockwise, the node's width of 40 points down from the anchor and
  // its height of 20 points to the right, so the box has its top-left corner at (100, 200).
  node->setRotation(90);

  const Rect box = node->boundingBox();
  EXPECT_NEAR(box.left(), 100, 0.001f);
  EXPECT_NEAR(box.top(), 200, 0.001f) << "The node must hang down from its anchor.";
  EXPECT_NEAR(box.size.width, 20, 0.001f);
  EXPECT_NEAR(box.size.height, 40, 0.001f);
}

TEST_F(NodeTest, ChildrenWithEqualDepthStayInTheOrderOfAdding) {
  auto first = Node::create(), second = Node::create(), third = Node::create();
  scene_->addChild(first, 0);
  scene_->addChild(second, 5);
  scene_->addChild(third, 1);

  // A new depth must not count as adding the node again. Otherwise, `first` would be placed after
  // `second`.
  first->setZ(5);
  EXPECT_EQ(scene_->children(), (std::vector<Ref<Node>>{third, first, second}))
      << "Of the two nodes with depth 5, the first one was added earlier.";
}

TEST_F(TimeTest, TimerWaitsUntilItsNodeJoinsTheScene) {
  auto node = Node::create();
  int calls = 0;
  node->schedule("timer", [&](float) { ++calls; });
  run(1);
  EXPECT_EQ(calls, 0);
  scene_->addChild(node);
  run(1);
  EXPECT_GT(calls, 0);
}

TEST_F(TimeTest, TimerKeepsAnIntervalThatDoesNotMatchTheFrames) {
  constexpr float kInterval = 0.02f;  // a frame takes 0.0167 seconds
  constexpr int kCallsIn2Seconds = 100;
  int calls = 0;
  // The timer must carry over the time by which a call is late. If it began each interval anew at
  // the frame of the call, it would fire only at every second frame: 30 times per second in place
  // of 50.
  scene_->schedule("timer", [&](float) { ++calls; }, {.interval = kInterval, .times = kCallsIn2Seconds});
  run(1);
  EXPECT_NEAR(calls, kCallsIn2Seconds / 2, 1);
  // With the second before, this makes three seconds. The last one is beyond the 100 calls, which
  // take two seconds, so it shows whether the timer stops.
  run(2);
  EXPECT_EQ(calls, kCallsIn2Seconds) << "The timer must end after the last call.";
}

TEST_F(TimeTest, NodeHasOnlyOneTimerWithTheSameName) {
  int calls = 0;
  for (int i = 0; i < 3; ++i) {
    // All three timers would be due at the same time, so the test leaves open whether a later call
    // replaces the earlier timer or is ignored.
    scene_->scheduleOnce("timer", 0.5f, [&](float) { ++calls; });
  }
  run(1);
  EXPECT_EQ(calls, 1);
}

TEST_F(TimeTest, GameRunsAtTheSameSpeedOnAllScreens) {
  constexpr int kSeconds = 2, kFramesPerSecond = 60;
  int gameFrames = 0;
  scene_->schedule("frame", [&](float) { ++gameFrames; });
  for (const int refreshRate : {25, 60, 90, 144}) {
    gameFrames = 0;
    float secondsInGame = 0;
    for (int screenFrame = 0; screenFrame < kSeconds * refreshRate; ++screenFrame) {
      // A call lasts 2.4 game frames at 25 Hz, but only about 0.42 at 144 Hz. So some calls must
      // run several game frames and others none, and the rest of the time has to be kept for the
      // next call.
      secondsInGame += director().run(1.0f / static_cast<float>(refreshRate));  // returns the time passed in the game
    }
    EXPECT_NEAR(gameFrames, kSeconds * kFramesPerSecond, 1) << refreshRate << " Hz";
    // The tolerance is slightly more than one game frame of 0.0167 seconds.
    EXPECT_NEAR(secondsInGame, kSeconds, 0.02f) << refreshRate << " Hz";
  }
}

TEST_F(TimeTest, GameDoesNotCatchUpAfterAnInterruption) {
  constexpr float kSecondsSinceLastCall = 10;
  constexpr int kFramesInATenthOfASecond = 6;
  int frames = 0;
  scene_->schedule("frame", [&](float) { ++frames; });
  director().run(kSecondsSinceLastCall);
  EXPECT_EQ(frames, kFramesInATenthOfASecond) << "After any interruption, the game must advance only by 0.1 seconds.";
}

TEST_F(TimeTest, StoppedGameContinuesWithASingleFrame) {
  constexpr float kSecondsSinceLastCall = 10;
  int frames = 0;
  scene_->schedule("frame", [&](float) { ++frames; });
  director().stop();
  director().run(kSecondsSinceLastCall);
  EXPECT_EQ(frames, 0);

  director().start();
  // Without the stop before, this call would advance the game by six frames, as in the test above.
  director().run(kSecondsSinceLastCall);
  EXPECT_EQ(frames, 1) << "The game must not catch up on the time for which it was stopped.";
}

TEST_F(NodeTest, NodesCanBeRemovedInTheirOwnCallbacks) {
  const int objectsBefore = Object::livingCount();
  // Returns a plain pointer, so that the test itself doesn't keep the node alive. A `Ref` held
  // here would hide a node that is deleted too early, and would change the number of living
  // objects at the end.
  const auto addNode = [this] {
    scene_->addChild(Node::create());
    return scene_->children().back().get();
  };
  std::vector<std::string> calls;
  // Returns a callback that removes this node.
  const auto removing = [&calls](Node* node, const char* callback) {
    // Accepts any arguments, because a timer passes the time while an action passes nothing. The
    // node is captured as a plain pointer for the same reason as above: the callback must not be
    // what keeps it alive.
    return [&calls, node, callback](auto&&...) {
      calls.emplace_back(callback);
      node->removeFromParent();
      node->setPosition(1, 1);  // the node must exist until the callback returns
    };
  };
  Node *timed = addNode(), *updated = addNode(), *acting = addNode(), *notified = addNode();
  timed->schedule("timer", removing(timed, "timer"));
  director().scheduler().scheduleUpdate(updated, /*priority=*/0, removing(updated, "update"));
  // The delay keeps the action from being over when its node is removed.
  acting->run(act::sequence(act::call(std::function<void()>(removing(acting, "action"))), act::delay(1)));
  director().notifications().add(notified, "news", removing(notified, "notification"));
  director().notifications().post("news");
  // These are six frames, so a timer, update or action that outlived the removal of its node would
  // add its name several times.
  run(0.1f);
  EXPECT_THAT(calls, UnorderedElementsAre("timer", "update", "action", "notification"));
  EXPECT_EQ(Object::livingCount(), objectsBefore) << "All four nodes must be deleted.";
}

TEST_F(ActionTest, SequenceLosesNoTimeBetweenItsSteps) {
  auto node = Node::create();
  scene_->addChild(node);
  bool ended = false;
  node->run(act::sequence(act::moveTo(0.5f, {50, 0}), act::moveBy(0.5f, {0, 100}), act::call([&] { ended = true; })));

  // A single step, because `director().run` would cut this time to 0.1 seconds. The first move
  // uses 0.5 seconds, and the remaining 0.25 must go to the second one, which then has covered
  // half of its 100 units. If the rest were lost, y would still be 0.
  director().step(0.75f);  // the first move and half of the second
  EXPECT_NEAR(node->x(), 50, 0.01f);
  EXPECT_NEAR(node->y(), 50, 0.01f);
  EXPECT_FALSE(ended);

  // The second move ends exactly with this step. The call after it takes no time, so it must
  // happen in the same step.
  director().step(0.25f);
  EXPECT_TRUE(ended);
  EXPECT_EQ(node->runningActionCount(), 0);
}

TEST_F(ActionTest, NegativeDelayEndsAtOnce) {
  bool ended = false;
  scene_->run(act::sequence(act::delay(-1), act::call([&] { ended = true; })));
  frame();
  EXPECT_TRUE(ended);
}

TEST_F(ActionTest, ActionsWithoutDurationAreRepeatedOncePerFrame) {
  int calls = 0;
  // The repeated action uses up no time. A loop that repeats it until the time of the frame is
  // spent would never end.
  scene_->run(act::forever(act::call([&] { ++calls; })));
  run(0.1f);
  EXPECT_EQ(calls, 6) << "0.1 seconds have six frames.";
}

TEST_F(ActionTest, EndlessRotationKeepsTheAngleSmall) {
  auto node = Node::create();
  scene_->addChild(node);
  node->run(act::forever(act::rotateBy(1, 360)));
  run(20.25f);  // 20 turns and a quarter
  // The node turns by 7290 degrees in total, which leaves 90 after 20 full turns. A frame turns it
  // by 6 degrees, so the tolerance of 1 also reveals a single lost or additional frame.
  EXPECT_NEAR(node->rotation(), 90, 1) << "Only the last quarter of a turn must remain.";
}

// Handlers write their names into the two lists of this fixture in the order in which they are
// reached, so a test can compare the whole path of a touch at once.
class TouchTest : public StageTest {
 protected:
  // Records the beginning and the end of touches. Only handlers that claim a touch receive its end.
  class Handler : public Node {
   public:
    Handler(TouchTest& test, std::string name, bool claims) : test_(test), name_(std::move(name)), claims_(claims) {}
    bool onTouchBegan(Touch&) override {
      // The name is recorded before `onBegan` runs, so a handler that removes itself there is
      // still listed.
      test_.touchedByLastTap_.push_back(name_);
      if (onBegan) onBegan();
      return claims_;
    }
    void onTouchEnded(Touch&) override { test_.releasedByLastTap_.push_back(name_); }

    // Lets a test change the handlers in the middle of a touch. It can stay empty.
    std::function<void()> onBegan;

   private:
    TouchTest& test_;
    std::string name_;
    bool claims_;
  };

  // If a handler swallows a touch, those after it don't receive the touch.
  enum Reaction { Ignores, Claims, ClaimsAndSwallows };

  Ref<Handler> addHandler(const std::string& name, Reaction reaction, int priority = 0) {
    return addHandlerTo(*scene_, name, reaction, priority);
  }
  Ref<Handler> addHandlerTo(Node& parent, const std::string& name, Reaction reaction, int priority = 0) {
    // Claiming is the handler's own answer to a touch, while swallowing is set when it is
    // registered. So `ClaimsAndSwallows` has to be passed on in both places.
    auto handler = make<Handler>(*this, name, reaction != Ignores);
    parent.addChild(handler);
    director().touches().add(handler.get(), priority, reaction == ClaimsAndSwallows);
    return handler;
  }
  void tapScreen() {
    touchedByLastTap_.clear();
    releasedByLastTap_.clear();
    // The handlers don't look at the position of the touch, so the point has no further meaning.
    tap({1, 1});
  }

  // Names of the handlers that the last tap has reached.
  std::vector<std::string> touchedByLastTap_;   // handlers that received its beginning
  std::vector<std::string> releasedByLastTap_;  // handlers that received its end
};

// All handlers receive the touch, because claiming it doesn't keep it from others. Only swallowing it does.
TEST_F(TouchTest, SmallestPriorityComesFirstAndNewerBeforeOlderHandlersOfEqualPriority) {
  addHandler("older", Claims, 0);
  addHandler("newer", Claims, 0);
  addHandler("smallest priority", Claims, -5);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("smallest priority", "newer", "older"));
}

TEST_F(TouchTest, OnlyHandlersThatClaimATouchReceiveItsEnd) {
  addHandler("claiming", Claims, 1);
  addHandler("ignoring", Ignores, 2);
  addHandler("swallowing", ClaimsAndSwallows, 3);
  addHandler("last", Claims, 4);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("claiming", "ignoring", "swallowing"))
      << "The last one must not receive the touch.";
  EXPECT_THAT(releasedByLastTap_, ElementsAre("claiming", "swallowing"));
}

TEST_F(TouchTest, HandlersCanBeAddedAndRemovedDuringATouch) {
  addHandler("first", Claims, 1);
  const auto second = addHandler("second", ClaimsAndSwallows, 2);
  addHandler("third", Claims, 3);
  // Runs while the touch is being passed on, so the set of handlers changes under way. The handler
  // still returns true afterwards, and this answer must count although it is no longer registered.
  second->onBegan = [&] {
    director().touches().remove(second.get());  // removes itself
    addHandler("fourth", Claims, 4);
  };
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("first", "second"))
      << "The second handler must swallow the touch, so that the third and fourth ones don't receive it.";
  EXPECT_THAT(releasedByLastTap_, ElementsAre("first")) << "A removed handler must not receive the end of the touch.";

  // The second handler is gone, and none of the others swallows touches, so all three are reached.
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("first", "third", "fourth"));
  EXPECT_THAT(releasedByLastTap_, ElementsAre("first", "third", "fourth"));
}

// A list must receive touches before its buttons, so that it can scroll.
TEST_F(TouchTest, HandlerThatDoesNotSwallowTouchesComesBeforeHandlersInsideIt) {
  const auto page = addHandler("page", Claims);
  const auto list = addHandlerTo(*page, "list", Claims);
  // The button is the newest of three handlers with equal priority, so by age alone it would come
  // first and swallow the touch before the page and the list.
  addHandlerTo(*list, "button", ClaimsAndSwallows);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("page", "list", "button"));
}

// A popup swallows touches, so it must receive them after everything inside it.
TEST_F(TouchTest, HandlersInsideAPopupComeBeforeThePopupWhateverTheirPriority) {
  constexpr int kLastPriority = 900;  // the popup has 0, and smaller priorities usually come first
  const auto popup = addHandler("popup", ClaimsAndSwallows);
  popup->setZ(1);  // above the page
  const auto list = addHandlerTo(*popup, "list in popup", Claims, kLastPriority);
  addHandlerTo(*list, "button in popup", ClaimsAndSwallows, kLastPriority);
  // The page has the same priority as the popup and is newer. Only the greater depth of the popup
  // keeps the page behind it.
  addHandler("page", Claims);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("list in popup", "button in popup"))
      << "The button must swallow the touch, so that the popup and the page don't receive it.";
}

TEST_F(TouchTest, HiddenHandlersReceiveNoTouches) {
  addHandler("page", Claims);
  const auto popup = addHandler("popup", ClaimsAndSwallows);
  const auto button = addHandlerTo(*popup, "button in popup", ClaimsAndSwallows);
  button->setVisible(false);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("popup"));
  // The button stays hidden, so the whole popup is out of the way and the touch falls through to
  // the page.
  popup->setVisible(false);
  tapScreen();
  EXPECT_THAT(touchedByLastTap_, ElementsAre("page"));
}

TEST_F(TouchTest, FingerIsActiveWhileItIsPressed) {
  addHandler("handler", Claims);
  // Pressing and lifting are separate here, because `tap` would leave no moment in between to
  // check.
  press({1, 1});
  EXPECT_TRUE(director().touches().hasActiveFinger());
  lift({1, 1});
  EXPECT_FALSE(director().touches().hasActiveFinger());
}

TEST_F(TextureTest, MissingPictureGivesNoSpriteAndOneLogLine) {
  EXPECT_FALSE(Sprite::create("no/such.png"));
  // The failure must be logged once in total, not once for each place or step of the search.
  EXPECT_EQ(log_.size(), 1u);
}

TEST_F(TextureTest, PictureWith144PixelsPerInchHasHalfTheSize) {
  constexpr Size kSize{40, 20}, kHalfSize{20, 10};
  const TemporaryFolder folder;
  files::setRoots({folder.path});
  test::writePicture(folder.path / "ordinary.png", 40, 20, [](float, float) { return test::Paint{200, 0, 0}; });
  folder.write("144.png", with144PixelsPerInch(folder.read("ordinary.png")));

  EXPECT_EQ(Sprite::create("ordinary.png")->size(), kSize);
  // The file still has 40 x 20 pixels. At 144 pixels per inch, two pixels count as one unit of
  // size.
  const auto texture = director().textures().load("144.png");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->size(), kHalfSize);
  EXPECT_EQ(texture->grey()->size(), kHalfSize) << "This is a grey copy of the picture.";
  director().textures().reloadAll();
  EXPECT_EQ(texture->size(), kHalfSize) << "Loading the picture again must not change its size.";
}

// Some damaged pictures would make the decoders use all memory or never return. So the game doesn't decode such a
// download, and shows the installed picture instead.
TEST_F(TextureTest, InstalledPictureIsUsedIfTheDownloadIsDamaged) {
  const TemporaryFolder installed, downloaded;
  const std::string download = downloaded.path / "picture";
  files::setRoots({installed.path});
  // While a download exists, any name leads to it, so the loader tries it before the installed
  // picture.
  files::setPathHook([&](const std::string&) { return files::exists(download) ? download : ""; });
  // All downloads are at least 40 pixels wide, so the width alone tells which of the two pictures
  // was loaded.
  constexpr int kInstalledWidth = 4;
  test::writePicture(installed.path / "picture", kInstalledWidth, 4, [](float, float) { return test::Paint{}; });

  // Lambdas without captures convert to the function pointer in the table below. They are needed
  // because `IMG_SaveJPG` takes a quality as well, and `SDL_SaveBMP` is a macro, which has no
  // address.
  const auto saveJpeg = [](SDL_Surface* surface, const char* file) { return IMG_SaveJPG(surface, file, 90); };
  const auto saveBmp = [](SDL_Surface* surface, const char* file) { return SDL_SaveBMP(surface, file); };
  // The length is given because the text begins with a zero byte, at which it would otherwise end.
  const std::string compressedText("\0\0\0\4zTXta\0\0a\0\0\0\0", 16);
  // The game decodes JPEG files with up to 16 scans. The picture itself is the first scan.
  const std::string scan = "\xFF\xDA";  // the mark at the beginning of a scan
  // 15 marks and the picture's own scan make 16, which is just allowed. The two further marks of
  // `tooManyScans` make 18. They are added after the picture's data, so the marks must be counted
  // up to the end of the file.
  std::string manyScans;
  for (int i = 0; i < 15; ++i) {
    manyScans += scan;
  }
  const std::string tooManyScans = manyScans + scan + scan;

  constexpr int kLargestWidth = 8192;
  // The cases lie close to the limits. A width of 8192 is allowed and 8193 is not. The JPEG of
  // 8192 x 2049 has an allowed width, so it must be refused for its 16,785,408 pixels. The cut
  // sizes end a PNG file inside its header of 33 bytes (20), 8 bytes after it (41), and further on
  // but before its end (60).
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
    // The saved file must be longer than `cutSize`, because `resize_file` would fill up a shorter
    // one with zeros.
    if (c.cutSize > 0) std::filesystem::resize_file(download, c.cutSize);
    if (!c.inserted.empty()) {
      std::string bytes = downloaded.read("picture");
      // The function that saved the file tells its format. In a PNG file, the bytes must stand
      // between two chunks, and the end of the header is such a place.
      bytes.insert(c.save == IMG_SavePNG ? kPngHeaderSize : bytes.size(), c.inserted);
      downloaded.write("picture", bytes);
    }

    const auto texture = director().textures().load("picture");
    ASSERT_TRUE(texture) << c.description;
    EXPECT_EQ(texture->size().width, static_cast<float>(c.isShown ? c.width : kInstalledWidth)) << c.description;
    // Each case loads the same name, so a texture that is kept from one case could be returned for
    // the next.
    director().textures().clear();
  }
  // The hook refers to `download`, which exists only during this test. Later tests must not call
  // it.
  files::setPathHook({});
}

}  // namespace
