/*
 * Turns the XML of a layout into a tree of nodes. A LayoutReader walks the elements recursively:
 * it checks the limits, obtains a node, applies the attributes, reads the children, and finally
 * hands a named node to the screen around it. Node creation goes through a table from element
 * names to small functions, which read the attributes of one kind. A mistake in an element leaves
 * out that element with its children, whereas an exceeded limit refuses everything. Each public
 * read function uses a fresh reader, because the count of elements and the refusal belong to one
 * run.
 */
#include "engine/Layout.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "engine/Attributes.h"
#include "engine/BitmapLabel.h"
#include "engine/Menu.h"
#include "engine/Particles.h"
#include "engine/Progress.h"
#include "engine/Skeleton.h"
#include "engine/TableView.h"
#include "engine/TextInput.h"
#include "engine/XmlFile.h"

namespace engine {
namespace {

// Limits of a layout. They are far higher than any screen needs, so a layout that exceeds them is damaged or includes
// itself.
constexpr int kMaxNestingDepth = 50;
// Includes the elements of included layouts. A layout that is included twice counts twice.
constexpr int kMaxElements = 20000;

// While this is empty, layoutText() returns a text like "#12" unchanged.
std::function<std::string(int)> gameTextByNumber;

// --- Attributes that several kinds of elements have ---

void applyFont(Attributes& attributes, Label& label) {
  if (const auto font = attributes.text("font")) label.setFontName(*font);
  if (const auto size = attributes.number("size")) label.setFontSize(*size);

  constexpr Color kBlack{0, 0, 0};
  // Both attributes are read before the check, because reportUnread() would otherwise report an
  // `outlineColor` that stands without `outline`. Such a color has no effect.
  const auto outlineWidth = attributes.number("outline");
  const auto outlineColor = attributes.color("outlineColor");
  if (outlineWidth) label.setOutline(outlineColor.value_or(kBlack), *outlineWidth);
}

void applyFontAndBox(Attributes& attributes, Label& label) {
  applyFont(attributes, label);

  const auto horizontal = attributes.choice<HAlign>(
      "align", {{"left", HAlign::Left}, {"centre", HAlign::Centre}, {"right", HAlign::Right}});
  const auto vertical = attributes.choice<VAlign>(
      "valign", {{"top", VAlign::Top}, {"centre", VAlign::Centre}, {"bottom", VAlign::Bottom}});
  const Size box = attributes.size("box").value_or(Size());
  // Runs even without `box`, so that `align` and `valign` reach the label in any case.
  label.setBox(box, horizontal.value_or(HAlign::Left), vertical.value_or(VAlign::Top));
}

// Serves buttons and check boxes. An attribute that is absent makes no call, so the button keeps
// the value that it had after its creation.
void applyButton(Attributes& attributes, Button& button) {
  struct StateAttributes {
    Button::State state;
    const char* title;
    const char* titleColor;
    const char* background;
  };
  // Each row names the attributes of one state. For example, the loop reads `textPressed`,
  // `textColorPressed` and `picturePressed` for State::Pressed. A further state needs only a
  // further row.
  constexpr StateAttributes kStates[] = {
      {Button::State::Normal, "text", "textColor", "picture"},
      {Button::State::Pressed, "textPressed", "textColorPressed", "picturePressed"},
      {Button::State::Disabled, "textDisabled", "textColorDisabled", "pictureDisabled"},
  };
  for (const StateAttributes& names : kStates) {
    if (const auto title = attributes.caption(names.title)) button.setTitle(*title, names.state);
    if (const auto color = attributes.color(names.titleColor)) button.setTitleColor(*color, names.state);
    if (const auto background = attributes.slice(names.background)) button.setBackground(background, names.state);
  }
  applyFont(attributes, *button.titleLabel());

  if (const auto zoom = attributes.number("zoom")) button.setPressedScale(*zoom);
  if (const auto enabled = attributes.flag("enabled")) button.setEnabled(*enabled);
  if (const auto touchable = attributes.flag("touchable")) button.setTouchable(*touchable);
  if (const auto priority = attributes.integer("priority")) button.setPriority(*priority);

  button.onClick(attributes.handler("click"));
  // `click` is read twice: above as the function to call, here as plain text. Without the
  // attribute, the name is empty.
  const std::string handlerName = attributes.text("click").value_or("");
  button.setHandlerName(handlerName);  // identifies a button without name
}

// Serves scroll views and tables. Absent attributes leave the defaults of the view in place.
void applyScrolling(Attributes& attributes, ScrollView& view) {
  if (const auto bounces = attributes.flag("bounces")) view.setBounces(*bounces);
  if (const auto clips = attributes.flag("clips")) view.setClips(*clips);
  if (const auto touchable = attributes.flag("touchable")) view.setTouchEnabled(*touchable);
  if (const auto priority = attributes.integer("priority")) view.setPriority(*priority);
}

// Applies the attributes that all elements have.
void applyCommon(Attributes& attributes, Node& node) {
  // The size of a label depends on its text. Its `box` is the area in which the text wraps, and applyFontAndBox has
  // applied it already.
  const bool isLabel = dynamic_cast<Label*>(&node) != nullptr;
  const auto box = attributes.size("box");
  if (box && !isLabel) node.setSize(*box);

  if (const auto position = attributes.point("at")) node.setPosition(*position);
  if (const auto anchor = attributes.point("anchor")) node.setAnchor(*anchor);
  // The common scale comes first, so that the scale of a single axis can override it: scale="2"
  // scaleX="3" gives 3 horizontally and 2 vertically.
  if (const auto scale = attributes.number("scale")) node.setScale(*scale);
  if (const auto scale = attributes.number("scaleX")) node.setScaleX(*scale);
  if (const auto scale = attributes.number("scaleY")) node.setScaleY(*scale);
  if (const auto rotation = attributes.number("rotation")) node.setRotation(*rotation);

  if (const auto visible = attributes.flag("visible")) node.setVisible(*visible);
  if (const auto color = attributes.color("color")) node.setColor(*color);
  if (const auto opacity = attributes.integer("opacity")) {
    // The clamp has to come before the cast, which would wrap around: 300 would become 44 instead
    // of 255, and -1 would become 255 instead of 0.
    node.setOpacity(static_cast<uint8_t>(std::clamp(*opacity, 0, 255)));
  }

  if (const auto z = attributes.integer("z")) node.setZ(*z);
  if (const auto tag = attributes.integer("tag")) node.setTag(*tag);
}

// --- The kinds of elements ---
// Each function creates the node of one kind, and applies the attributes that applyCommon doesn't apply.

Ref<Node> makeSprite(Attributes& attributes) {
  auto sprite = make<Sprite>();
  sprite->setPicture(attributes.picture("picture"));
  sprite->setFlippedX(attributes.flag("flipX").value_or(false));
  sprite->setFlippedY(attributes.flag("flipY").value_or(false));
  sprite->setGrey(attributes.flag("grey").value_or(false));
  const auto blend = attributes.choice<Blend>("blend", {{"normal", Blend::Normal}, {"add", Blend::Add}});
  sprite->setBlend(blend.value_or(Blend::Normal));
  return sprite;
}

// An element without a usable picture still gets an empty slice. Returning null would leave out
// the element together with its children.
Ref<Node> makeSlice(Attributes& attributes) {
  auto slice = attributes.slice("picture");
  if (!slice) slice = make<NineSlice>();
  slice->setGrey(attributes.flag("grey").value_or(false));
  return slice;
}

Ref<Node> makeBar(Attributes& attributes) {
  auto bar = make<ProgressBar>();
  bar->setPicture(attributes.picture("picture"));
  // A bar without `percent` starts full.
  bar->setPercent(attributes.number("percent").value_or(100));
  if (const auto midpoint = attributes.point("midpoint")) bar->setGrowthStart(*midpoint);
  if (const auto rate = attributes.point("rate")) bar->setGrowthDirection(*rate);
  return bar;
}

Ref<Node> makeDial(Attributes& attributes) {
  auto dial = make<RadialProgress>();
  dial->setPicture(attributes.picture("picture"));
  dial->setPercent(attributes.number("percent").value_or(100));
  dial->setReversed(attributes.flag("reversed").value_or(false));
  return dial;
}

Ref<Node> makeLabel(Attributes& attributes) {
  auto label = Label::create(attributes.caption("text").value_or(""));
  applyFontAndBox(attributes, *label);
  return label;
}

Ref<Node> makeDigits(Attributes& attributes) {
  const std::string text = attributes.caption("text").value_or("");
  // With a sheet, `first`, `picture` and `cell` are not read, so reportUnread() reports them if
  // they are present.
  if (const auto sheet = attributes.text("sheet")) return BitmapLabel::create(text, *sheet);

  // Without a sheet, the characters are side by side in a picture, in cells of the same size.
  const std::string firstCharacter = attributes.text("first").value_or("0");
  const std::string picture = attributes.text("picture").value_or("");
  const Size cellSize = attributes.size("cell").value_or(Size());
  // Only the first character of `first` counts, so "0" and "0123" mean the same. If `first` is
  // empty, index 0 yields '\0', which std::string permits.
  return BitmapLabel::createWithStrip(text, picture, cellSize, firstCharacter[0]);
}

Ref<Node> makeButton(Attributes& attributes) {
  auto button = Button::create();
  applyButton(attributes, *button);
  return button;
}

Ref<Node> makeCheckBox(Attributes& attributes) {
  // `picture` is used twice: here as a file name, and in applyButton() as the background of the
  // normal state.
  auto checkBox = CheckBox::create(attributes.text("picture").value_or(""), attributes.text("tick").value_or(""));
  if (!checkBox) return nullptr;
  applyButton(attributes, *checkBox);
  checkBox->setChecked(attributes.flag("checked").value_or(false));
  return checkBox;
}

Ref<Node> makeMenu(Attributes& attributes) {
  auto menu = Menu::create();
  // The constructor of Menu has already enabled touches with priority 0. This call is needed only
  // for another priority.
  if (const auto priority = attributes.integer("priority")) menu->enableTouch(*priority, Layer::kSwallowsTouches);
  return menu;
}

Ref<Node> makeMenuItem(Attributes& attributes) {
  auto item = MenuItem::create(attributes.text("picture").value_or(""), attributes.text("picturePressed").value_or(""),
                               attributes.text("pictureDisabled").value_or(""));
  // MenuItem::create() returns null if there is no normal picture. The element is then left out,
  // whereas missing pictures for the other states are tolerated.
  if (!item) return nullptr;
  item->setEnabled(attributes.flag("enabled").value_or(true));
  item->onClick(attributes.handler("click"));
  return item;
}

Ref<Node> makeToggle(Attributes& attributes) {
  auto toggle = ToggleItem::create(MenuItem::create(attributes.text("picture").value_or("")),
                                   MenuItem::create(attributes.text("pictureSelected").value_or("")));
  // Both pictures are required. If one is missing, its MenuItem is null, and ToggleItem::create()
  // then returns null as well.
  if (!toggle) return nullptr;
  const bool isSecondSelected = attributes.flag("selected").value_or(false);
  toggle->setSelected(isSecondSelected ? 1 : 0);
  toggle->setEnabled(attributes.flag("enabled").value_or(true));
  // The handler belongs to the toggle and not to the two items inside it, because a menu looks for
  // touched items only among its direct children.
  toggle->onClick(attributes.handler("click"));
  return toggle;
}

Ref<Node> makeInput(Attributes& attributes) {
  using Keyboard = EditBox::Keyboard;
  const Ref<NineSlice> background = attributes.slice("picture");
  auto input = EditBox::create(attributes.size("box").value_or(Size()), background);

  input->setFont(attributes.text("font").value_or("Helvetica"), attributes.number("size").value_or(20));
  if (const auto color = attributes.color("textColor")) input->setFontColor(*color);
  if (const auto color = attributes.color("placeholderColor")) input->setPlaceholderColor(*color);
  input->setPlaceholder(attributes.caption("placeholder").value_or(""));

  input->setCharacterLimit(attributes.integer("limit").value_or(0));
  input->setPassword(attributes.flag("password").value_or(false));
  input->setCapitals(attributes.flag("capitals").value_or(false));
  input->setDoneKey(attributes.flag("doneKey").value_or(false));
  const auto keyboard = attributes.choice<Keyboard>(
      "keyboard",
      {{"any", Keyboard::Any}, {"number", Keyboard::Number}, {"email", Keyboard::Email}, {"url", Keyboard::Url}});
  if (keyboard) input->setKeyboard(*keyboard);
  if (const auto priority = attributes.integer("priority")) input->setPriority(*priority);

  input->setText(attributes.caption("text").value_or(""));
  return input;
}

Ref<Node> makeField(Attributes& attributes) {
  // Font and size are only defaults here. applyFontAndBox() replaces them if the element has
  // `font` or `size`.
  auto field = TextField::create(attributes.caption("placeholder").value_or(""), "Helvetica", 20);
  applyFontAndBox(attributes, *field);
  if (const auto limit = attributes.integer("limit")) field->setByteLimit(*limit);
  return field;
}

Ref<Node> makeScroll(Attributes& attributes) {
  auto view = ScrollView::create(attributes.size("box").value_or(Size()));
  applyScrolling(attributes, *view);

  const auto direction = attributes.choice<Direction>(
      "direction",
      {{"horizontal", Direction::Horizontal}, {"vertical", Direction::Vertical}, {"both", Direction::Both}});
  view->setDirection(direction.value_or(Direction::Vertical));
  if (const auto content = attributes.size("content")) view->setContentSize(*content);

  // Computed after the content size is set, because the smallest offset of a scroll view depends
  // on it.
  const Point offsetOfTopLeft{0, view->minOffset().y};
  view->setOffset(offsetOfTopLeft);
  return view;
}

Ref<Node> makeTable(Attributes& attributes) {
  using Order = TableView::Order;
  // A layout can't name a data source, so the table has none until other code provides it.
  constexpr TableDataSource* kNoSource = nullptr;
  auto table = TableView::create(kNoSource, attributes.size("box").value_or(Size()));
  applyScrolling(attributes, *table);

  const auto direction = attributes.choice<Direction>(
      "direction", {{"horizontal", Direction::Horizontal}, {"vertical", Direction::Vertical}});
  // Unlike a scroll view, a table doesn't offer the direction "both".
  table->setDirection(direction.value_or(Direction::Vertical));
  const auto order = attributes.choice<Order>("order", {{"topDown", Order::TopDown}, {"bottomUp", Order::BottomUp}});
  table->setOrder(order.value_or(Order::BottomUp));
  return table;
}

Ref<Node> makeSkeleton(Attributes& attributes) {
  auto skeleton = Skeleton::create(attributes.text("data").value_or(""), attributes.text("atlas").value_or(""));
  if (!skeleton) return nullptr;

  constexpr bool kLoops = true;
  if (const auto animation = attributes.text("play")) skeleton->play(*animation, kLoops);
  skeleton->setMirrored(attributes.flag("mirrored").value_or(false));
  return skeleton;
}

Ref<Node> makeParticles(Attributes& attributes) { return Particles::create(attributes.text("file").value_or("")); }

using MakeNode = Ref<Node> (*)(Attributes&);
// Maps the name of an element to the function that creates its node. The keys may be string views
// because they refer to literals, which live as long as the program. The makers for `fill` and
// `clip` pass an empty color or size, since applyCommon() sets `color` and `box` afterwards. The
// element `layout` is missing here on purpose of the lookup: readElement() handles it before
// makeNode() is reached.
const std::map<std::string_view, MakeNode> nodeMakers = {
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
    {"item", makeMenuItem},
    {"toggle", makeToggle},
    {"input", makeInput},
    {"field", makeField},
    {"scroll", makeScroll},
    {"table", makeTable},
    {"skeleton", makeSkeleton},
    {"particles", makeParticles},
};

// --- Reading a layout ---

// Whether an XML file with this root element is a layout. Otherwise it is damaged, see XmlFile::load.
bool isRootOfLayout(const pugi::xml_node& root) {
  // A registered class is enough, even if the element's name is unknown, because makeNode() tries
  // the class first. For a root without `class`, pugixml returns an empty string here.
  return nodeMakers.contains(root.name()) || layoutClasses().find(root.attribute("class").value());
}

// Creates the nodes of a layout, and of the layouts that it includes.
class LayoutReader {
 public:
  Ref<Node> read(const std::string& file) { return readFile(file, kNoOwner, kRootDepth); }

  // The first element that reaches makeNode() takes the caller's node, and that is the root. If a
  // limit is exceeded later, the result is false, but the node may already have received
  // attributes and children.
  bool readInto(const Ref<Node>& root, const std::string& file) {
    rootFromCaller_ = root;
    return read(file) != nullptr;
  }

  Ref<Node> parse(const std::string& xml, const std::string& nameForLog) {
    // Must outlive the whole reading, because the elements refer to the document inside it. Unlike
    // readFile(), this path doesn't check the root with isRootOfLayout(), so makeNode() reports an
    // unknown root.
    XmlFile file;
    file.parse(xml, nameForLog);
    return file.root() ? readElement(file, file.root(), kNoOwner, kRootDepth) : nullptr;
  }

 private:
  static constexpr LayoutOwner* kNoOwner = nullptr;
  static constexpr int kRootDepth = 0;

  // `owner` is the innermost screen around the element, or null. `depth` is the nesting depth of the element, counted
  // from the root of the outermost layout.
  Ref<Node> readFile(const std::string& name, LayoutOwner* owner, int depth);
  Ref<Node> readElement(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner, int depth);
  void readChildren(const XmlFile& file, const pugi::xml_node& element, Node& node, LayoutOwner* owner, int depth);

  Ref<Node> makeNode(const XmlFile& file, const pugi::xml_node& element, Attributes& attributes);
  bool requireWithinLimits(const XmlFile& file, const pugi::xml_node& element, int depth);

  // The node that readInto() received for the root element. Null if the reader must create the root node, or has
  // already used this one.
  Ref<Node> rootFromCaller_;
  // Also counts elements that are left out later because of a mistake.
  int elementCount_ = 0;
  // Once set, this stays set, and each further call of readElement() returns null at once.
  bool isRefused_ = false;  // the layout exceeds a limit
};

Ref<Node> LayoutReader::readFile(const std::string& name, LayoutOwner* owner, int depth) {
  // The reference is in use until readElement() returns. Included layouts load further files in
  // the meantime, so load() must keep this one valid.
  const XmlFile& file = XmlFile::load(name, isRootOfLayout);
  return file.root() ? readElement(file, file.root(), owner, depth) : nullptr;
}

// Creates the node of an element and everything inside it. Returns null if the element has a mistake and is left out,
// or if the whole layout is refused.
Ref<Node> LayoutReader::readElement(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner, int depth) {
  // Comes before everything else, so that a refused layout loads no more files and creates no more
  // nodes.
  if (!requireWithinLimits(file, element, depth)) return nullptr;

  // The owner is the screen around the element. A screen's own `click` is therefore looked up in
  // the outer screen, not in itself.
  Attributes attributes(file, element, owner);
  const bool includesLayout = std::string_view(element.name()) == "layout";
  // The owner is passed on into the included layout, so its named nodes are bound to the including
  // screen, unless the included root is a screen itself. The depth keeps growing too, which ends a
  // layout that includes itself: its root is at depth 0, the <layout> inside at 1, the root again
  // at 2, and so on up to the limit.
  const Ref<Node> node = includesLayout ? readFile(attributes.text("file").value_or(""), owner, depth + 1)
                                        : makeNode(file, element, attributes);
  if (!node) return nullptr;

  const auto name = attributes.text("name");
  if (name) node->setName(*name);
  // For <layout>, the included root has already applied its own attributes, so those of the
  // <layout> element win. A root with at="0 0" that is included with at="10 20" ends up at 10, 20.
  applyCommon(attributes, *node);
  // Must follow the last read of an attribute. One that is read only after this call would be
  // reported as unread.
  attributes.reportUnread();

  // The element <layout> has no children of its own. readFile has created those of the included layout.
  if (!includesLayout) readChildren(file, element, *node, owner, depth);
  // A limit may have been exceeded among the children. Returning null at each level takes the
  // refusal up to the root, and no incomplete node is bound.
  if (isRefused_) return nullptr;
  // The children are complete at this point, but the node has no parent yet, because
  // readChildren() adds it only after this function has returned. The root of the outermost layout
  // has no owner and is not bound.
  if (name && owner) owner->bindMember(*name, node.get());
  return node;
}

// Creates the nodes inside an element and adds them to the element's node. If that node is a screen, it is their owner.
void LayoutReader::readChildren(const XmlFile& file, const pugi::xml_node& element, Node& node, LayoutOwner* owner,
                                int depth) {
  // A cast across to an unrelated base class. It yields null if the node isn't a screen, and the
  // children then keep the owner from further out.
  auto* screen = dynamic_cast<LayoutOwner*>(&node);
  LayoutOwner* ownerOfChildren = screen ? screen : owner;
  auto* scrollView = dynamic_cast<ScrollView*>(&node);
  // Children of a scroll view belong into its content node, so that they move when the view
  // scrolls. Tables are scroll views too.
  Node* parent = scrollView ? scrollView->content() : &node;

  for (const pugi::xml_node child : element.children()) {
    // Comments and text between the elements are nodes in pugixml as well.
    if (child.type() != pugi::node_element) continue;
    const Ref<Node> childNode = readElement(file, child, ownerOfChildren, depth + 1);
    // A child that was left out doesn't stop its siblings. The others are added in the order of
    // the file, which decides which item of a menu lies on top.
    if (childNode) parent->addChild(childNode);
  }
  // An inner screen is loaded before the outer one. The screen's own attributes are already
  // applied, but if it is the root of an included layout, those of the <layout> element follow
  // only after this call.
  if (screen && !isRefused_) screen->onLoaded();
}

// Creates the node of an element, without its children. The root element uses the caller's node, if there is one.
Ref<Node> LayoutReader::makeNode(const XmlFile& file, const pugi::xml_node& element, Attributes& attributes) {
  // `class` is read even if the caller's node is used, because reportUnread() would report it otherwise.
  const auto className = attributes.text("class");
  // The exchange empties the member. Otherwise each element below the root would receive the same
  // node again. The function for the element's kind doesn't run, so only the common attributes
  // reach the caller's node.
  if (rootFromCaller_) return std::exchange(rootFromCaller_, nullptr);

  if (className) {
    const LayoutClasses::Create* create = layoutClasses().find(*className);
    Ref<Node> node = create ? (*create)() : nullptr;
    // The function for the element's kind is skipped here as well. Attributes that only it reads,
    // such as `picture`, are reported as unread.
    if (node) return node;
    // Execution continues below, so the substitute has the kind of the element: <layer
    // class="Unknown"> becomes a plain layer. A class whose function returns null ends up here
    // too.
    file.reportMistake(element, "no class \"" + *className + "\", a plain node stands in its place");
  }

  const auto maker = nodeMakers.find(element.name());
  if (maker == nodeMakers.end()) {
    file.reportMistake(element, "left out, there is no kind <" + std::string(element.name()) + '>');
    return nullptr;
  }
  return maker->second(attributes);
}

// Counts the element and checks the limits. If one is exceeded, logs that and refuses the whole layout. From then on,
// returns false for every element.
bool LayoutReader::requireWithinLimits(const XmlFile& file, const pugi::xml_node& element, int depth) {
  // Keeps the log to a single line for each refused layout.
  if (isRefused_) return false;
  ++elementCount_;

  // Depths 0 to 49 pass, which makes 50 levels. The limit for the count is inclusive: element
  // 20000 passes, and element 20001 is refused.
  if (depth >= kMaxNestingDepth) {
    isRefused_ = true;
    file.reportMistake(element, "refused, too many elements inside each other");
  } else if (elementCount_ > kMaxElements) {
    isRefused_ = true;
    file.reportMistake(element, "refused, too many elements");
  }
  return !isRefused_;
}

}  // namespace

// The pointer refers to the entry in the map. It stays valid when other classes are added, because
// std::map doesn't move its entries.
const LayoutClasses::Create* LayoutClasses::find(const std::string& name) const {
  const auto found = creators_.find(name);
  return found == creators_.end() ? nullptr : &found->second;
}

LayoutClasses& layoutClasses() {
  // Created on the first call, so classes can be added even while the static objects of other
  // files are being initialized.
  static LayoutClasses classes;
  return classes;
}

Ref<Node> readLayout(const std::string& file) { return LayoutReader().read(file); }
bool readLayoutInto(const Ref<Node>& root, const std::string& file) { return LayoutReader().readInto(root, file); }
Ref<Node> parseLayout(const std::string& xml, const std::string& nameForLog) {
  return LayoutReader().parse(xml, nameForLog);
}

// An empty function turns the conversion off again.
void setLayoutTexts(std::function<std::string(int)> textByNumber) { gameTextByNumber = std::move(textByNumber); }

// The whole rest after '#' must be a number that fits into an int. "#667" becomes text 667, while
// "#", "#12a" and "#99999999999" are returned as written. A minus sign is accepted, so "#-5" asks
// for text -5.
std::string layoutText(const std::string& written) {
  if (!gameTextByNumber || !written.starts_with('#')) return written;

  int number = 0;
  const char* const end = written.data() + written.size();
  // Starting at the second character is valid, because the check above guarantees that the text
  // has at least the '#'.
  const auto [numberEnd, error] = std::from_chars(written.data() + 1, end, number);
  const bool isNumber = error == std::errc() && numberEnd == end;
  return isNumber ? gameTextByNumber(number) : written;
}

}  // namespace engine
