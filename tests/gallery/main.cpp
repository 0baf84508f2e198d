// Draws all kinds of nodes that the engine has, so that people can check how they look. `gallery FOLDER` writes pages
// to this folder as PNG files, each at the design size and at 1.5 times this size. If you add a kind of node, add it to
// kExhibits.
#include <cstdio>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/BitmapLabel.h"
#include "engine/Button.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/Label.h"
#include "engine/Menu.h"
#include "engine/Particles.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "engine/TableView.h"
#include "engine/TextInput.h"
#include "tests/gallery/pictures.h"

using namespace engine;

namespace {

// An example of one kind of node.
struct Exhibit {
  // Drawn above the exhibit, in a strip that makePages adds to the height.
  const char* caption;
  // The room that makePages reserves, without caption and gap. Nothing clips the nodes to it, so
  // nodes that reach further overlap the neighbours.
  Size size;
  // Coordinates start at the lower left corner of the exhibit.
  std::function<void(Node& parent)> build;  // adds the nodes to the parent, which has this size
};

// Adds a node at a position, and returns the node.
template <class T>
Ref<T> put(Node& parent, const Ref<T>& node, float x, float y) {
  // The result has the type of the node, not just Node, so that callers can go on with its own
  // setters, as in put(...)->setPercent(30).
  node->setPosition(x, y);
  parent.addChild(node);
  return node;
}

Ref<Label> makeLabel(const std::string& text, float fontSize, Color color = {}, const std::string& font = "Helvetica") {
  auto label = Label::create(text, font, fontSize);
  label->setColor(color);
  return label;
}

Ref<Button> makeButton(const std::string& title, Size size) {
  auto button = Button::create(title, "button.png");
  button->setBackground("button-pressed.png", Button::State::Pressed);
  button->setBackground("button-disabled.png", Button::State::Disabled);
  button->setTitleColor({190, 190, 190}, Button::State::Disabled);
  button->setSize(size);
  // Set on the label itself, so it applies to the titles of all states.
  button->titleLabel()->setFontSize(16);
  return button;
}

// The rows of the table in the exhibit "TableView".
struct Rows : TableDataSource {
  // 20 rows of 34 points are 680 points high, far more than the table of 120, so there is
  // something to scroll.
  Size cellSizeForTable(TableView*) override { return {220, 34}; }
  int numberOfCellsInTableView(TableView*) override { return 20; }
  // Builds a new cell for each call and reuses none. Its nodes are placed by their middles: (110,
  // 17) is the middle of a cell of 220 x 34.
  Ref<TableCell> tableCellAtIndex(TableView*, int index) override {
    const auto cell = TableCell::create();
    put(*cell, NineSlice::create("box.png"), 110, 17)->setSize({216, 32});
    put(*cell, makeLabel("第" + std::to_string(index + 1) + "名", 15), 45, 17);
    put(*cell, makeButton("挑战", {60, 28}), 180, 17);
    return cell;
  }
};

// The order here is the order on the pages. The list is built before main starts, when there is no
// view yet, so nodes may be created only inside the build functions, which makePages calls later.
const std::vector<Exhibit> kExhibits = {
    {"Label: sizes",
     {150, 90},
     [](Node& parent) {
       float y = 82;
       for (const float size : {10.0f, 12.0f, 14.0f, 18.0f, 22.0f}) {
         put(parent, makeLabel("江湖 Jiang 12", size), 75, y);
         // Larger text moves the next line further down: the middles are at 82, 69.5, 54.5, 37 and
         // 14.5.
         y -= size * 1.25f;
       }
     }},
    {"Label: fonts",
     {150, 90},
     [](Node& parent) {
       put(parent, makeLabel("黑体 Helvetica", 17), 75, 78);
       put(parent, makeLabel("粗体 Bold", 17, {}, "Helvetica-Bold"), 75, 56);
       put(parent, makeLabel("宋体 Song", 17, {}, "STSong"), 75, 34);
       put(parent, makeLabel("楷体 Kai Bold", 17, {}, "Kai-Bold"), 75, 12);
     }},
    {"Label: outlines of 1, 2 and 3",
     {150, 90},
     [](Node& parent) {
       for (const float width : {1.0f, 2.0f, 3.0f}) {
         // The widths 1, 2 and 3 lead to the heights 75, 45 and 15.
         put(parent, makeLabel("武林盟主 Ag8", 21, {250, 230, 150}), 75, 105 - width * 30)
             ->setOutline({120, 20, 20}, width);
       }
     }},
    {"Label: wraps in its box",
     {230, 100},
     [](Node& parent) {
       const Size box{200, 100};
       // Shows the area of the box. The layer is placed by its corner and the label by its middle,
       // so 15 + 200 / 2 gives the 115 below.
       put(parent, ColorLayer::create({70, 60, 60}, 255, box), 15, 0);
       put(parent,
           makeLabel(
               "少侠，江湖险恶！「青云门」正在招收弟子，每日三十人，欲往者 please register before 18:00。\n过时不候。",
               16),
           115, 50)
           ->setBox(box);
     }},
    {"Label: alignment in its box",
     {230, 100},
     [](Node& parent) {
       const Size box{72, 100};
       for (int i = 0; i < 3; ++i) {
         // The boxes begin at 3, 79 and 155, with 4 points between them. The last one ends at 227
         // of 230.
         const float x = 3 + static_cast<float>(i) * 76;
         put(parent, ColorLayer::create({70, 60, 60}, 255, box), x, 0);
         // The same number picks both alignments, so three boxes show each value of either kind
         // once. This relies on the enumerators having the values 0 to 2.
         put(parent, makeLabel("左中右\nAlign", 16), x + 36, 50)
             ->setBox(box, static_cast<HAlign>(i), static_cast<VAlign>(i));
       }
     }},
    {"BitmapLabel: sheet and strip",
     {150, 50},
     [](Node& parent) {
       put(parent, BitmapLabel::create("2024", "digits.plist"), 75, 38);
       put(parent, BitmapLabel::createWithStrip("13579", "digits.png", {14, 22}, '0'), 75, 12)
           ->setColor({255, 120, 90});
     }},
    {"Sprite: plain, flipped, turned",
     {230, 50},
     [](Node& parent) {
       put(parent, Sprite::create("face.png"), 30, 25);
       put(parent, Sprite::create("face.png"), 85, 25)->setFlippedX(true);
       put(parent, Sprite::create("face.png"), 140, 25)->setFlippedY(true);
       put(parent, Sprite::create("face.png"), 195, 25)->setRotation(45);
     }},
    {"Sprite: tinted, faded, grey, added",
     {230, 50},
     [](Node& parent) {
       put(parent, Sprite::create("face.png"), 30, 25)->setColor({120, 255, 160});
       put(parent, Sprite::create("face.png"), 85, 25)->setOpacity(110);
       put(parent, Sprite::create("face.png"), 140, 25)->setGrey(true);
       put(parent, Sprite::create("face.png"), 195, 25)->setBlend(Blend::Add);
     }},
    {"NineSlice: own size, larger, smaller than its corners, grey",
     {310, 70},
     [](Node& parent) {
       put(parent, NineSlice::create("panel.png"), 30, 35);
       put(parent, NineSlice::create("panel.png"), 125, 35)->setSize({120, 70});
       put(parent, NineSlice::create("panel.png"), 205, 35)->setSize({24, 60});
       const auto grey = put(parent, NineSlice::create("panel.png"), 265, 35);
       grey->setSize({80, 48});
       grey->setGrey(true);
     }},
    {"ClipNode: a window of 90 x 40",
     {150, 70},
     [](Node& parent) {
       // One point larger than the window on each side, which leaves a thin frame. Anything that
       // the window fails to cut off would cover this frame.
       put(parent, ColorLayer::create({200, 190, 120}, 255, {92, 42}), 29, 14);
       const auto window = put(parent, ClipNode::create({90, 40}), 30, 15);
       put(*window, ColorLayer::create({60, 60, 90}), 0, 0);
       // Its middle is on the upper left corner of the window, so two of its edges must be cut
       // off.
       put(*window, Sprite::create("face.png"), 0, 40);
       put(*window, makeLabel("裁剪 Clipping 裁剪", 20), 45, 12);
     }},
    {"ProgressBar: 35 % from the left, the middle, upwards",
     {310, 24},
     [](Node& parent) {
       // The background is 96 x 18 and the bar 94 x 16 with the same middle, which leaves a border
       // of one point.
       const auto addBar = [&](float x, Point growthStart, Point growthDirection) {
         put(parent, ColorLayer::create({20, 16, 18}, 255, {96, 18}), x, 3);
         const auto progress = put(parent, ProgressBar::create("bar.png"), x + 48, 12);
         progress->setSize(94, 16);
         progress->setGrowthStart(growthStart);
         progress->setGrowthDirection(growthDirection);
         progress->setPercent(35);
       };
       addBar(0, {0, 0}, {1, 0});
       addBar(105, {0.5f, 0}, {1, 0});
       // Grows along the height, so 35 % are 5.6 of the 16 points, at full width.
       addBar(210, {0, 0}, {0, 1});
     }},
    {"RadialProgress: 30 %, 80 %, reversed",
     {200, 60},
     [](Node& parent) {
       put(parent, RadialProgress::create("disc.png"), 35, 30)->setPercent(30);
       put(parent, RadialProgress::create("disc.png"), 100, 30)->setPercent(80);
       const auto reversed = put(parent, RadialProgress::create("disc.png"), 165, 30);
       reversed->setPercent(30);
       reversed->setReversed(true);
     }},
    {"Skeleton: at rest, striking, mirrored",
     {250, 130},
     [](Node& parent) {
       put(parent, Skeleton::create("figure.xml", "figure.plist"), 40, 0);
       // The picture is taken in the middle of this movement, because main runs the page for a
       // fixed number of frames first.
       put(parent, Skeleton::create("figure.xml", "figure.plist"), 110, 0)->play("strike");
       const auto mirrored = put(parent, Skeleton::create("figure.xml", "figure.plist"), 205, 0);
       mirrored->setMirrored(true);
       mirrored->play("strike");
     }},
    {"Particles",
     {150, 130},
     [](Node& parent) {
       put(parent,
           Particles::create({.picture = "disc.png", .rate = 80, .speed = {150, 30}, .startColor = {255, 200, 80}}), 75,
           15);
     }},
    {"Button: normal, highlighted, disabled, faded",
     {470, 46},
     [](Node& parent) {
       put(parent, makeButton("开始", {100, 40}), 60, 23);
       put(parent, makeButton("Pressed", {100, 40}), 175, 23)->setHighlighted(true);
       put(parent, makeButton("未开放", {100, 40}), 290, 23)->setEnabled(false);
       put(parent, makeButton("半透明", {100, 40}), 405, 23)->setOpacity(120);
     }},
    {"Menu: items and toggle",
     {200, 50},
     [](Node& parent) {
       // The menu is at the origin, so its items use the coordinates of the exhibit.
       const auto menu = put(parent, Menu::create(), 0, 0);
       put(*menu, MenuItem::create("button.png", "button-pressed.png"), 30, 25);
       put(*menu, MenuItem::create("button.png", "button-pressed.png"), 75, 25)->setPressed(true);
       // The pressed picture is left empty, because the picture for the disabled state comes
       // third.
       put(*menu, MenuItem::create("button.png", "", "button-disabled.png"), 120, 25)->setEnabled(false);
       const auto toggle = ToggleItem::create(MenuItem::create("box.png"), MenuItem::create("face.png"));
       // Counts from 0, so the second item, the face, is shown.
       put(*menu, toggle, 170, 25)->setSelected(1);
     }},
    {"CheckBox",
     {90, 50},
     [](Node& parent) {
       put(parent, CheckBox::create("box.png", "tick.png"), 25, 25);
       put(parent, CheckBox::create("box.png", "tick.png"), 65, 25)->setChecked(true);
     }},
    {"ScrollView: 60 points along",
     {210, 120},
     [](Node& parent) {
       const auto content = Layer::create();
       content->setSize(400, 120);
       for (int i = 0; i < 7; ++i) {
         // The faces stand at 30, 86 and so on up to 366, alternately at the heights 40 and 80, so
         // that the movement of the content is easy to see.
         put(*content, Sprite::create("face.png"), 30 + static_cast<float>(i) * 56,
             40 + static_cast<float>(i % 2) * 40);
       }
       put(parent, ColorLayer::create({70, 60, 60}, 255, {210, 120}), 0, 0);
       // A negative offset moves the content to the left: the window shows its part from 60 to
       // 270.
       put(parent, ScrollView::create({210, 120}, content), 0, 0)->setOffset({-60, 0});
     }},
    {"TableView: from the top, 20 points along",
     {220, 120},
     [](Node& parent) {
       // Static, because the table gets only a pointer and still needs its rows when the page is
       // drawn, long after this function has returned.
       static Rows rows;
       const auto table = put(parent, TableView::create(&rows, {220, 120}), 0, 0);
       table->setDirection(Direction::Vertical);
       table->setOrder(TableView::Order::TopDown);
       // Comes after the direction and the order, which decide where the cells go, and before the
       // offset is read below.
       table->reloadData();
       // Added to the offset at the top, so 20 of the first row's 34 points are scrolled out of
       // view.
       table->setOffset(table->offset() + Point{0, 20});
     }},
    {"EditBox: empty, filled, password, typed into",
     {470, 76},
     [](Node& parent) {
       const auto addEditBox = [&](float x, float y) {
         auto box = put(parent, EditBox::create({220, 34}, NineSlice::create("box.png")), x, y);
         box->setFont("Helvetica", 16);
         // Every box gets a placeholder, so the filled ones also show that their text replaces it.
         box->setPlaceholder("请输入名字");
         return box;
       };
       addEditBox(120, 57);
       addEditBox(350, 57)->setText("沈青崖 Shen Qingya");
       const auto password = addEditBox(120, 19);
       password->setPassword(true);
       password->setText("secret");
       const auto typedInto = addEditBox(350, 19);
       typedInto->setText("a text that is longer than its box: 铁横山");
       // Makes the box the receiver of typing without a tap, so that it is drawn as it looks while
       // somebody types.
       typedInto->attach();
     }},
    {"TextField: empty, typed into",
     {230, 60},
     [](Node& parent) {
       put(parent, TextField::create("说点什么", "Helvetica", 16), 115, 45)->setColor({150, 140, 130});
       // Goes straight to the field, not through the keyboard, so the field needn't be the
       // receiver.
       put(parent, TextField::create("", "Helvetica", 16), 115, 15)->insertText("今晚华山见");
     }},
};

// Arranges the exhibits in rows, and the rows on as many pages as necessary.
std::vector<Ref<Node>> makePages() {
  constexpr float kCaptionHeight = 14, kGap = 5;
  const Size pageSize = director().view().designSize();
  std::vector<Ref<Node>> pages;
  // Corner of the next exhibit. At first, it is at the bottom, where no exhibit fits. So the first exhibit begins a
  // page.
  Point topLeft;
  float rowHeight = 0;  // height of the current row so far
  for (const Exhibit& exhibit : kExhibits) {
    // For example, the first exhibit of 150 x 90 takes 155 x 109. On a page 480 wide, three of
    // them reach 465, and the fourth, which takes 235, starts a new row.
    const float width = exhibit.size.width + kGap, height = exhibit.size.height + kCaptionHeight + kGap;
    if (topLeft.x + width > pageSize.width) {
      // Goes down by the tallest exhibit of the row, so that no exhibit of the next row can
      // overlap it.
      topLeft = {0, topLeft.y - rowHeight};
      rowHeight = 0;
    }
    // Checked for each exhibit, not only for the first in a row, because a later one can be
    // taller. It also ensures that there is a page before pages.back() is used.
    if (topLeft.y < height) {
      pages.push_back(ColorLayer::create({44, 36, 40}));
      topLeft = {0, pageSize.height};
    }

    // The node's origin is the lower left corner. On a page 800 high, the first exhibit is at (5,
    // 691), which leaves the gap on its left and above its caption.
    const auto parent = put(*pages.back(), Node::create(), topLeft.x + kGap, topLeft.y - height);
    exhibit.build(*parent);
    put(*parent, makeLabel(exhibit.caption, 10, {170, 160, 150}), exhibit.size.width / 2,
        exhibit.size.height + kCaptionHeight / 2);
    topLeft.x += width;
    rowHeight = std::max(rowHeight, height);
  }
  return pages;
}

}  // namespace

int main(int count, char** arguments) {
  const std::string folder = std::string(count > 1 ? arguments[1] : "gallery") + "/";
  std::filesystem::create_directories(folder + "pictures");
  // The pictures must exist before makePages, because the nodes load them by name from this
  // folder.
  drawPictures(folder + "pictures/");
  files::setRoots({folder + "pictures"});
  if (!director().view().open({.headless = true})) return 1;

  constexpr int kFramesUntilStrike = 24;  // figure.xml has the strike at 0.4 seconds
  int number = 0;
  // The pages can be built only now, because they need the open view for their size and their
  // pictures. All of them are built before the first is shown.
  for (const Ref<Node>& page : makePages()) {
    ++number;
    director().runScene(page);
    for (int frame = 0; frame < kFramesUntilStrike; ++frame) {
      // Uses a fixed time step instead of the clock, so 24 frames are 0.4 seconds on any computer.
      director().step(1.0f / 60);
    }
    // The size 1 isn't redundant: after the first page, the view still has the larger size of the
    // page before.
    for (const float scale : {1.0f, 1.5f}) {
      const Size size = director().view().designSize() * scale;
      director().view().resize(static_cast<int>(size.width), static_cast<int>(size.height));
      // No time passes, so both files show the same moment of each animation.
      director().step(0);  // draws the page at the new size
      // The first page becomes "1.png" and "1-large.png".
      const std::string file = folder + std::to_string(number) + (scale > 1 ? "-large.png" : ".png");
      if (!director().saveScreenshot(file)) return 1;
      std::printf("%s\n", file.c_str());
    }
  }
  director().reset();
  return 0;
}
