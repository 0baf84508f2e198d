#include <filesystem>
#include <fstream>
#include <iterator>
#include <memory>

#include "engine/Files.h"
#include "engine/Sprite.h"
#include "tests/support/Picture.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

class CoreTest : public StageTest {};

TEST_F(CoreTest, PlacesNodesByAnchorAndLayersByCorner) {
  struct Case {
    bool ignoresAnchor;
    Point anchor;
    float scale, rotation;
    Rect box;
  };
  const Case cases[] = {
      {false, {0, 0}, 1, 0, {{100, 200}, {40, 20}}},      {false, {0.5f, 0.5f}, 1, 0, {{80, 190}, {40, 20}}},
      {false, {0.5f, 0.5f}, 2, 0, {{60, 180}, {80, 40}}}, {true, {0.5f, 0.5f}, 1, 0, {{100, 200}, {40, 20}}},
      {true, {0.5f, 0.5f}, 2, 0, {{80, 190}, {80, 40}}},  {false, {0, 0}, 1, 90, {{100, 160}, {20, 40}}},
  };
  for (const Case& c : cases) {
    auto node = Node::create();
    node->setSize(40, 20);
    node->setPosition(100, 200);
    node->setAnchor(c.anchor);
    node->setIgnoresAnchor(c.ignoresAnchor);
    node->setScale(c.scale);
    node->setRotation(c.rotation);
    const Rect box = node->boundingBox();
    EXPECT_NEAR(box.left(), c.box.left(), 0.001f);
    EXPECT_NEAR(box.bottom(), c.box.bottom(), 0.001f);
    EXPECT_NEAR(box.size.width, c.box.size.width, 0.001f);
    EXPECT_NEAR(box.size.height, c.box.size.height, 0.001f);
  }
}

TEST_F(CoreTest, DrawsEqualDepthsInOrderOfAddingHoweverTheDepthChanged) {
  auto first = Node::create(), second = Node::create(), third = Node::create();
  scene_->addChild(first, 0);
  scene_->addChild(second, 5);
  scene_->addChild(third, 1);
  first->setZ(5);
  EXPECT_EQ(scene_->children(), (std::vector<Ref<Node>>{third, first, second}));
}

TEST_F(CoreTest, RunsTimersAtTheirPaceWhateverTheFrameRate) {
  auto node = Node::create();
  int steps = 0, once = 0;
  node->schedule("step", [&](float) { ++steps; }, {.interval = 0.02f, .times = 70});
  for (int i = 0; i < 3; ++i) {
    node->scheduleOnce("once", 0.5f, [&](float) { ++once; });
  }
  run(1);
  EXPECT_EQ(steps, 0) << "a timer waits until its node is on stage";
  scene_->addChild(node);
  run(1.3f);
  EXPECT_LT(steps, 70);
  EXPECT_EQ(once, 1);
  run(0.2f);
  EXPECT_EQ(steps, 70);
}

TEST_F(CoreTest, TimePassesAlikeWhateverTheScreen) {
  int frames = 0;
  scene_->schedule("frame", [&](float) { ++frames; });
  for (const int pictures : {25, 60, 90, 144}) {
    frames = 0;
    float passed = 0;
    for (int i = 0; i < 2 * pictures; ++i) {
      passed += director().run(1.0f / static_cast<float>(pictures));
    }
    EXPECT_NEAR(frames, 120, 1) << pictures;
    EXPECT_NEAR(passed, 2, 0.02f) << pictures;
  }
  frames = 0;
  director().run(10);
  EXPECT_EQ(frames, 6) << "after a long stop it goes on where it was";
  director().stop();
  director().run(0.1f);
  director().start();
  director().run(10);
  EXPECT_EQ(frames, 7);
}

TEST_F(CoreTest, LetsNodesRemoveThemselvesInsideTheirOwnCallbacks) {
  const int before = Object::livingCount();
  int calls = 0;
  for (int kind = 0; kind < 4; ++kind) {
    auto node = Node::create();
    Node* raw = node.get();
    const auto leave = [raw, &calls](auto&&...) {
      ++calls;
      raw->removeFromParent();
      raw->setPosition(1, 1);  // still alive until the callback returns
    };
    scene_->addChild(node);
    if (kind == 0) node->schedule("timer", leave);
    if (kind == 1) director().scheduler().scheduleUpdate(raw, 0, leave);
    if (kind == 2) node->run(act::sequence(act::delay(0), act::call(std::function<void()>(leave)), act::delay(1)));
    if (kind == 3) director().notifications().add(raw, "news", leave);
  }
  run(0.1f);
  director().notifications().post("news");
  run(0.1f);
  EXPECT_EQ(calls, 4);
  EXPECT_EQ(Object::livingCount(), before);
}

TEST_F(CoreTest, CarriesTimeFromOneStepOfASequenceToTheNext) {
  auto node = Node::create();
  scene_->addChild(node);
  bool ended = false;
  node->run(act::sequence(act::moveTo(0.5f, {50, 0}), act::moveBy(0.5f, {0, 100}), act::delay(-1),
                          act::call([&] { ended = true; })));
  director().step(0.75f);
  EXPECT_NEAR(node->x(), 50, 0.01f);
  EXPECT_NEAR(node->y(), 50, 0.01f);
  EXPECT_FALSE(ended);
  director().step(0.25f);
  EXPECT_TRUE(ended);
  EXPECT_EQ(node->runningActionCount(), 0);
}

TEST_F(CoreTest, RepeatsAnActionThatTakesNoTimeOnceAFrame) {
  int calls = 0;
  scene_->run(act::forever(act::call([&] { ++calls; })));
  run(0.1f);
  EXPECT_EQ(calls, 6);
}

TEST_F(CoreTest, TurnsForEverByAnglesThatStaySmall) {
  auto node = Node::create();
  scene_->addChild(node);
  node->run(act::forever(act::rotateBy(1, 360)));
  run(20.25f);
  EXPECT_NEAR(node->rotation(), 90, 1);
}

// A handler that notes what it hears.
struct Listener : Node {
  Listener(std::string& notes, char name, bool claims) : notes_(notes), name_(name), claims_(claims) {}
  bool onTouchBegan(Touch&) override {
    notes_ += name_;
    if (began) began();
    return claims_;
  }
  void onTouchEnded(Touch&) override { notes_ += static_cast<char>(name_ - 'a' + 'A'); }

  std::function<void()> began;

 private:
  std::string& notes_;
  char name_;
  bool claims_;
};

TEST_F(CoreTest, AsksTouchHandlersByPriorityAndNewestFirst) {
  std::string heard;
  const auto add = [&](char name, int priority, bool claims, bool swallows) {
    auto listener = make<Listener>(heard, name, claims);
    scene_->addChild(listener);
    director().touches().add(listener.get(), priority, swallows);
    return listener;
  };
  add('a', 0, true, false);
  add('b', 0, false, false);
  add('c', -5, true, false);
  auto swallower = add('d', 3, true, true);
  add('e', 4, true, false);
  tap({1, 1});
  EXPECT_EQ(heard, "cbadCAD");

  // Removed in mid-dispatch it is not called again; added in mid-dispatch it waits for the next touch.
  heard.clear();
  Ref<Listener> late;
  swallower->began = [&] {
    director().touches().remove(swallower.get());
    if (!late) late = add('f', 9, true, false);
  };
  tap({1, 1});
  EXPECT_EQ(heard, "cbadCA");
  heard.clear();
  tap({1, 1});
  EXPECT_EQ(heard, "cbaefCAEF");
}

TEST_F(CoreTest, AsksWhatIsDrawnOnTopAndWhatStandsInASwallowerFirst) {
  std::string heard;
  const auto add = [&](Node& parent, char name, bool swallows, int z = 0, int priority = 0) {
    auto listener = make<Listener>(heard, name, true);
    parent.addChild(listener, z);
    director().touches().add(listener.get(), priority, swallows);
    return listener;
  };
  // A page with a list and a button in it; over it a popup that takes what its own list and button leave.
  const auto page = add(*scene_, 'p', false), list = add(*page, 'l', false);
  add(*list, 'b', true);
  const auto popup = add(*scene_, 'x', true, 1);
  const auto inside = add(*popup, 'i', false, 0, 900), yes = add(*inside, 'y', true, 0, 901);
  tap({1, 1});
  EXPECT_EQ(heard, "iyIY");
  heard.clear();
  yes->setVisible(false);
  tap({1, 1});
  EXPECT_EQ(heard, "ixIX");
  heard.clear();
  popup->setVisible(false);
  tap({1, 1});
  EXPECT_EQ(heard, "plbPLB");

  director().touches().began(0, {1, 1});
  EXPECT_TRUE(director().touches().hasActiveFinger());
  director().touches().ended(0, {1, 1});
  EXPECT_FALSE(director().touches().hasActiveFinger());
}

TEST_F(CoreTest, LogsAMissingPictureOnceAndGivesNone) {
  EXPECT_FALSE(Sprite::create("no/such.png"));
  EXPECT_EQ(log_.size(), 1u);
}

TEST_F(CoreTest, ShowsAPictureOfTwoPixelsAPointAtHalfItsSize) {
  using namespace std::string_literals;
  const TemporaryFolder folder;
  files::setRoots({folder.path});
  const std::string plain = folder.path / "plain.png", fine = folder.path / "fine.png";
  test::writePicture(plain, 40, 20, [](float, float) { return test::Paint{200, 0, 0}; });
  std::ifstream in(plain, std::ios::binary);
  std::string png(std::istreambuf_iterator<char>(in), {});
  // The chunk that says "144 pixels an inch", behind the signature and the size.
  png.insert(33, "\0\0\0\x09pHYs\0\0\x16\x25\0\0\x16\x25\x01\x49\x52\x24\xf0"s);
  std::ofstream(fine, std::ios::binary) << png;

  EXPECT_EQ(Sprite::create("plain.png")->size(), (Size{40, 20}));
  const auto texture = director().textures().load("fine.png");
  ASSERT_TRUE(texture);
  EXPECT_EQ(texture->size(), (Size{20, 10}));
  EXPECT_EQ(texture->grey()->size(), (Size{20, 10}));
  director().textures().reloadAll();
  EXPECT_EQ(texture->size(), (Size{20, 10}));
}

// An update may bring anything. The decoders take all memory for some pictures, and never come back from others.
TEST_F(CoreTest, DamagedPicturesGiveWayToThoseThatWereInstalled) {
  const TemporaryFolder installed, downloaded;
  const std::string other = downloaded.path / "picture";
  files::setRoots({installed.path});
  files::setPathHook([&](const std::string&) { return files::exists(other) ? other : ""; });
  test::writePicture(installed.path / "picture", 4, 4, [](float, float) { return test::Paint{}; });
  const auto cut = [&](size_t size) { std::filesystem::resize_file(other, size); };
  const auto saveJpeg = [](SDL_Surface* surface, const char* file) { return IMG_SaveJPG(surface, file, 90); };
  std::string scans;
  for (int i = 0; i < 17; ++i) {
    scans += "\xFF\xDA";
  }
  const std::string text("\0\0\0\4zTXta\0\0a\0\0\0\0", 16);  // whatever is packed there
  constexpr size_t kBehindHead = 33;

  const struct {
    const char* what;
    int width;
    int (*save)(SDL_Surface*, const char*);
    size_t size;  // 0 for the whole file
    bool isShown;
    int height = 2;
    std::string inserted = "";  // behind the head of a PNG file, or the end of any other
  } cases[] = {
      {"png", 8192, IMG_SavePNG, 0, true},
      {"png, too wide", 8193, IMG_SavePNG, 0, false},
      {"png, cut in its head", 40, IMG_SavePNG, 20, false},
      {"png, cut behind its head", 40, IMG_SavePNG, 41, false},
      {"png, cut before its end", 40, IMG_SavePNG, 60, false},
      {"png, with a packed text", 40, IMG_SavePNG, 0, true, 2, text},
      {"jpeg", 8192, saveJpeg, 0, true},
      {"jpeg, too wide", 8193, saveJpeg, 0, false},
      {"jpeg, too many pixels", 8192, saveJpeg, 0, false, 2049},
      {"jpeg, many scans", 40, saveJpeg, 0, true, 2, scans.substr(4)},
      {"jpeg, too many scans", 40, saveJpeg, 0, false, 2, scans},
      {"bmp", 40, [](SDL_Surface* surface, const char* file) { return SDL_SaveBMP(surface, file); }, 0, false},
      {"nothing", 40, IMG_SavePNG, 1, false},
  };
  for (const auto& c : cases) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, c.width, c.height, 32, SDL_PIXELFORMAT_RGBA32);
    ASSERT_EQ(c.save(surface, other.c_str()), 0) << c.what;
    SDL_FreeSurface(surface);
    if (c.size > 0) cut(c.size);
    if (!c.inserted.empty()) {
      std::string bytes = *files::readText(other);
      bytes.insert(c.save == IMG_SavePNG ? kBehindHead : bytes.size(), c.inserted);
      std::ofstream(other, std::ios::binary) << bytes;
    }
    const auto texture = director().textures().load("picture");
    ASSERT_TRUE(texture) << c.what;
    EXPECT_EQ(texture->size().width, c.isShown ? static_cast<float>(c.width) : 4) << c.what;
    director().textures().clear();
  }
  files::setPathHook({});
}

}  // namespace
