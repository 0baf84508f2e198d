#include "engine/Layout.h"

#include <algorithm>
#include <charconv>

#include "engine/Attributes.h"
#include "engine/BitmapLabel.h"
#include "engine/Log.h"
#include "engine/Menu.h"
#include "engine/Particles.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/TableView.h"
#include "engine/TextInput.h"

namespace engine {
namespace {

// Far beyond any screen: a layout that holds itself, or a damaged one.
constexpr int kDeepest = 50;
constexpr int kMostNodes = 20000;

std::function<std::string(int)> textByNumber;

// --- The kinds of elements. What they all have is read afterwards, by applyCommon. ---

void applyFont(Attributes& a, Label& label) {
  if (const auto font = a.text("font")) label.setFontName(*font);
  if (const auto size = a.number("size")) label.setFontSize(*size);
  const auto outline = a.number("outline");
  const auto color = a.color("outlineColor");
  if (outline) label.setOutline(color.value_or(Color{0, 0, 0}), *outline);
}

void applyText(Attributes& a, Label& label) {
  applyFont(a, label);
  const auto align =
      a.choice<HAlign>("align", {{"left", HAlign::Left}, {"centre", HAlign::Centre}, {"right", HAlign::Right}});
  const auto valign =
      a.choice<VAlign>("valign", {{"top", VAlign::Top}, {"centre", VAlign::Centre}, {"bottom", VAlign::Bottom}});
  label.setBox(a.size("box").value_or(Size()), align.value_or(HAlign::Left), valign.value_or(VAlign::Top));
}

void applyButton(Attributes& a, Button& button) {
  using enum Button::State;
  struct State {
    Button::State state;
    const char *text, *color, *picture;
  };
  for (const State& s : {State{Normal, "text", "textColor", "picture"},
                         State{Pressed, "textPressed", "textColorPressed", "picturePressed"},
                         State{Disabled, "textDisabled", "textColorDisabled", "pictureDisabled"}}) {
    if (const auto text = a.caption(s.text)) button.setTitle(*text, s.state);
    if (const auto color = a.color(s.color)) button.setTitleColor(*color, s.state);
    if (const auto picture = a.slice(s.picture)) button.setBackground(picture, s.state);
  }
  applyFont(a, *button.titleLabel());
  if (const auto zoom = a.number("zoom")) button.setZoom(*zoom);
  if (const auto enabled = a.flag("enabled")) button.setEnabled(*enabled);
  if (const auto touchable = a.flag("touchable")) button.setTouchable(*touchable);
  if (const auto priority = a.whole("priority")) button.setPriority(*priority);
  button.onClick(a.handler("click"));
  button.setHandlerName(a.text("click").value_or(""));
}

void applyScrolling(Attributes& a, ScrollView& view) {
  if (const auto bounces = a.flag("bounces")) view.setBounces(*bounces);
  if (const auto clips = a.flag("clips")) view.setClips(*clips);
  if (const auto touchable = a.flag("touchable")) view.setTouchOn(*touchable);
  if (const auto priority = a.whole("priority")) view.setPriority(*priority);
}

Ref<Node> makeSprite(Attributes& a) {
  auto sprite = make<Sprite>();
  sprite->setPicture(a.picture("picture"));
  sprite->setFlippedX(a.flag("flipX").value_or(false));
  sprite->setFlippedY(a.flag("flipY").value_or(false));
  sprite->setGrey(a.flag("grey").value_or(false));
  sprite->setBlend(a.choice<Blend>("blend", {{"normal", Blend::Normal}, {"add", Blend::Add}}).value_or(Blend::Normal));
  return sprite;
}

Ref<Node> makeSlice(Attributes& a) {
  auto slice = a.slice("picture");
  if (!slice) slice = make<NineSlice>();
  slice->setGrey(a.flag("grey").value_or(false));
  return slice;
}

Ref<Node> makeBar(Attributes& a) {
  auto bar = make<ProgressBar>();
  bar->setPicture(a.picture("picture"));
  bar->setPercent(a.number("percent").value_or(100));
  if (const auto midpoint = a.point("midpoint")) bar->setMidpoint(*midpoint);
  if (const auto rate = a.point("rate")) bar->setRate(*rate);
  return bar;
}

Ref<Node> makeDial(Attributes& a) {
  auto dial = make<RadialProgress>();
  dial->setPicture(a.picture("picture"));
  dial->setPercent(a.number("percent").value_or(100));
  dial->setReversed(a.flag("reversed").value_or(false));
  return dial;
}

Ref<Node> makeLabel(Attributes& a) {
  auto label = Label::create(a.caption("text").value_or(""));
  applyText(a, *label);
  return label;
}

Ref<Node> makeDigits(Attributes& a) {
  const std::string text = a.caption("text").value_or("");
  if (const auto sheet = a.text("sheet")) return BitmapLabel::create(text, *sheet);
  const std::string first = a.text("first").value_or("0");
  return BitmapLabel::createWithStrip(text, a.text("picture").value_or(""), a.size("cell").value_or(Size()), first[0]);
}

Ref<Node> makeButton(Attributes& a) {
  auto button = Button::create();
  applyButton(a, *button);
  return button;
}

Ref<Node> makeCheckBox(Attributes& a) {
  auto box = CheckBox::create(a.text("picture").value_or(""), a.text("tick").value_or(""));
  if (!box) return nullptr;
  applyButton(a, *box);
  box->setChecked(a.flag("checked").value_or(false));
  return box;
}

Ref<Node> makeMenu(Attributes& a) {
  auto menu = Menu::create();
  if (const auto priority = a.whole("priority")) menu->enableTouch(*priority, true);
  return menu;
}

Ref<Node> makeItem(Attributes& a) {
  auto item = MenuItem::create(a.text("picture").value_or(""), a.text("picturePressed").value_or(""),
                               a.text("pictureDisabled").value_or(""));
  if (!item) return nullptr;
  item->setEnabled(a.flag("enabled").value_or(true));
  item->onClick(a.handler("click"));
  return item;
}

Ref<Node> makeToggle(Attributes& a) {
  auto toggle = ToggleItem::create(MenuItem::create(a.text("picture").value_or("")),
                                   MenuItem::create(a.text("pictureSelected").value_or("")));
  if (!toggle) return nullptr;
  toggle->setSelected(a.flag("selected").value_or(false) ? 1 : 0);
  toggle->setEnabled(a.flag("enabled").value_or(true));
  toggle->onClick(a.handler("click"));
  return toggle;
}

Ref<Node> makeInput(Attributes& a) {
  using Keyboard = EditBox::Keyboard;
  auto input = EditBox::create(a.size("box").value_or(Size()), a.slice("picture"));
  input->setFont(a.text("font").value_or("Helvetica"), a.number("size").value_or(20));
  if (const auto color = a.color("textColor")) input->setFontColor(*color);
  if (const auto color = a.color("placeholderColor")) input->setPlaceholderColor(*color);
  input->setPlaceholder(a.caption("placeholder").value_or(""));
  input->setLimit(a.whole("limit").value_or(0));
  input->setPassword(a.flag("password").value_or(false));
  input->setCapitals(a.flag("capitals").value_or(false));
  input->setDoneKey(a.flag("doneKey").value_or(false));
  if (const auto keyboard = a.choice<Keyboard>(
          "keyboard",
          {{"any", Keyboard::Any}, {"number", Keyboard::Number}, {"email", Keyboard::Email}, {"url", Keyboard::Url}})) {
    input->setKeyboard(*keyboard);
  }
  if (const auto priority = a.whole("priority")) input->setPriority(*priority);
  input->setText(a.caption("text").value_or(""));
  return input;
}

Ref<Node> makeField(Attributes& a) {
  auto field = TextField::create(a.caption("placeholder").value_or(""), "Helvetica", 20);
  applyText(a, *field);
  if (const auto limit = a.whole("limit")) field->setByteLimit(*limit);
  return field;
}

Ref<Node> makeScroll(Attributes& a) {
  auto view = ScrollView::create(a.size("box").value_or(Size()));
  applyScrolling(a, *view);
  view->setDirection(a.choice<Direction>("direction", {{"horizontal", Direction::Horizontal},
                                                       {"vertical", Direction::Vertical},
                                                       {"both", Direction::Both}})
                         .value_or(Direction::Vertical));
  if (const auto content = a.size("content")) view->setContentSize(*content);
  view->setOffset({0, view->minOffset().y});
  return view;
}

Ref<Node> makeTable(Attributes& a) {
  using Order = TableView::Order;
  auto table = TableView::create(nullptr, a.size("box").value_or(Size()));
  applyScrolling(a, *table);
  table->setDirection(
      a.choice<Direction>("direction", {{"horizontal", Direction::Horizontal}, {"vertical", Direction::Vertical}})
          .value_or(Direction::Vertical));
  table->setOrder(
      a.choice<Order>("order", {{"topDown", Order::TopDown}, {"bottomUp", Order::BottomUp}}).value_or(Order::BottomUp));
  return table;
}

Ref<Node> makeSkeleton(Attributes& a) {
  auto skeleton = Skeleton::create(a.text("data").value_or(""), a.text("atlas").value_or(""));
  const auto animation = a.text("play");
  const bool mirrored = a.flag("mirrored").value_or(false);
  if (!skeleton) return nullptr;
  if (animation) skeleton->play(*animation, true);
  skeleton->setMirrored(mirrored);
  return skeleton;
}

using Make = Ref<Node> (*)(Attributes&);
const std::map<std::string_view, Make> kinds = {
    {"node", [](Attributes&) -> Ref<Node> { return Node::create(); }},
    {"layer", [](Attributes&) -> Ref<Node> { return Layer::create(); }},
    {"fill", [](Attributes&) -> Ref<Node> { return ColorLayer::create(Color()); }},
    {"clip", [](Attributes&) -> Ref<Node> { return ClipNode::create(Size()); }},
    {"sprite", makeSprite},
    {"slice", makeSlice},
    {"bar", makeBar},
    {"dial", makeDial},
    {"label", makeLabel},
    {"digits", makeDigits},
    {"button", makeButton},
    {"checkbox", makeCheckBox},
    {"menu", makeMenu},
    {"item", makeItem},
    {"toggle", makeToggle},
    {"input", makeInput},
    {"field", makeField},
    {"scroll", makeScroll},
    {"table", makeTable},
    {"skeleton", makeSkeleton},
    {"particles", [](Attributes& a) -> Ref<Node> { return Particles::create(a.text("file").value_or("")); }},
};

void applyCommon(Attributes& a, Node& node) {
  // The box of a text is for wrapping and aligning it, and has been read.
  if (const auto box = a.size("box"); box && !dynamic_cast<Label*>(&node)) node.setSize(*box);
  if (const auto at = a.point("at")) node.setPosition(*at);
  if (const auto anchor = a.point("anchor")) node.setAnchor(*anchor);
  if (const auto scale = a.number("scale")) node.setScale(*scale);
  if (const auto scale = a.number("scaleX")) node.setScaleX(*scale);
  if (const auto scale = a.number("scaleY")) node.setScaleY(*scale);
  if (const auto rotation = a.number("rotation")) node.setRotation(*rotation);
  if (const auto visible = a.flag("visible")) node.setVisible(*visible);
  if (const auto color = a.color("color")) node.setColor(*color);
  if (const auto opacity = a.whole("opacity")) node.setOpacity(static_cast<uint8_t>(std::clamp(*opacity, 0, 255)));
  if (const auto z = a.whole("z")) node.setZ(*z);
  if (const auto tag = a.whole("tag")) node.setTag(*tag);
}

bool canBeLayout(const pugi::xml_node& root) {
  return kinds.contains(root.name()) || layoutClasses().find(root.attribute("class").value());
}

// Reads a layout and those that stand in it.
class LayoutReader {
 public:
  Ref<Node> read(const std::string& name, LayoutOwner* owner = nullptr, int depth = 0) {
    const XmlFile& file = XmlFile::find(name, canBeLayout);
    return file.root() ? readElement(file, file.root(), owner, depth) : nullptr;
  }
  bool readInto(const Ref<Node>& root, const std::string& name) {
    root_ = root;
    return static_cast<bool>(read(name));
  }
  Ref<Node> parse(const std::string& xml, const std::string& name) {
    XmlFile file;
    file.parse(xml, name);
    return file.root() ? readElement(file, file.root(), nullptr, 0) : nullptr;
  }

 private:
  Ref<Node> readElement(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner, int depth);
  Ref<Node> makeNode(const XmlFile& file, const pugi::xml_node& element, Attributes& attributes);

  Ref<Node> root_;  // until it has been taken
  int nodes_ = 0;
  bool refused_ = false;
};

Ref<Node> LayoutReader::makeNode(const XmlFile& file, const pugi::xml_node& element, Attributes& attributes) {
  const auto name = attributes.text("class");
  if (root_) return std::exchange(root_, nullptr);
  if (name) {
    const LayoutClasses::Create* create = layoutClasses().find(*name);
    if (Ref<Node> node = create ? (*create)() : nullptr) return node;
    file.complain(element, "no class \"" + *name + "\", a plain node stands in its place");
  }
  const auto kind = kinds.find(element.name());
  if (kind != kinds.end()) return kind->second(attributes);
  file.complain(element, "left out, there is no kind <" + std::string(element.name()) + '>');
  return nullptr;
}

Ref<Node> LayoutReader::readElement(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner, int depth) {
  if (!refused_ && (depth >= kDeepest || ++nodes_ > kMostNodes)) {
    refused_ = true;
    file.complain(element,
                  depth >= kDeepest ? "refused, too many elements inside each other" : "refused, too many elements");
  }
  if (refused_) return nullptr;

  Attributes attributes(file, element, owner);
  const bool isLayout = std::string_view(element.name()) == "layout";
  const Ref<Node> node =
      isLayout ? read(attributes.text("file").value_or(""), owner, depth + 1) : makeNode(file, element, attributes);
  if (!node) return nullptr;
  const auto name = attributes.text("name");
  if (name) node->setName(*name);
  applyCommon(attributes, *node);
  attributes.complainAboutRest();

  if (!isLayout) {
    auto* screen = dynamic_cast<LayoutOwner*>(node.get());
    auto* list = dynamic_cast<ScrollView*>(node.get());
    Node* parent = list ? list->content() : node.get();
    for (const pugi::xml_node child : element.children()) {
      if (child.type() != pugi::node_element) continue;
      if (const Ref<Node> inside = readElement(file, child, screen ? screen : owner, depth + 1)) {
        parent->addChild(inside);
      }
    }
    if (refused_) return nullptr;
    if (screen) screen->onLoaded();
  }
  if (name && owner) owner->bindMember(*name, node.get());
  return node;
}

}  // namespace

const LayoutClasses::Create* LayoutClasses::find(const std::string& name) const {
  const auto found = creators_.find(name);
  return found == creators_.end() ? nullptr : &found->second;
}

LayoutClasses& layoutClasses() {
  static LayoutClasses classes;
  return classes;
}

Ref<Node> readLayout(const std::string& file) { return LayoutReader().read(file); }
bool readLayoutInto(const Ref<Node>& root, const std::string& file) { return LayoutReader().readInto(root, file); }
Ref<Node> parseLayout(const std::string& xml, const std::string& nameForLog) {
  return LayoutReader().parse(xml, nameForLog);
}

void setLayoutTexts(std::function<std::string(int)> texts) { textByNumber = std::move(texts); }

std::string layoutText(const std::string& written) {
  int number = 0;
  const char* const end = written.data() + written.size();
  if (!textByNumber || !written.starts_with('#')) return written;
  const auto [after, error] = std::from_chars(written.data() + 1, end, number);
  return error == std::errc() && after == end ? textByNumber(number) : written;
}

}  // namespace engine
