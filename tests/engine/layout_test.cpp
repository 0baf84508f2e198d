#include <filesystem>
#include <fstream>
#include <map>
#include <stdexcept>

#include "engine/Files.h"
#include "engine/Layout.h"
#include "engine/Menu.h"
#include "engine/Progress.h"
#include "engine/TableView.h"
#include "engine/TextInput.h"
#include "tests/support/Places.h"
#include "tests/support/Stage.h"
#include "tests/support/TemporaryFolder.h"

using namespace engine;

namespace {

// Screen that records the members and clicks that it receives.
struct Screen : Layer, LayoutOwner {
  bool bindMember(const std::string& member, Node* node) override {
    members[member] = Ref<Node>(node);
    return member != "unknown";
  }
  ClickHandler resolveHandler(const std::string& handler) override {
    if (!handler.starts_with("On")) return {};
    return [this, handler](Node*) { clicks.push_back(handler); };
  }
  void onLoaded() override { membersWhenLoaded = members.size(); }

  std::map<std::string, Ref<Node>> members;
  std::vector<std::string> clicks;
  size_t membersWhenLoaded = 0;
};

class LayoutTest : public StageTest {
 protected:
  void SetUp() override {
    StageTest::SetUp();
    files::setRoots({folder_});
    layoutClasses().add("Screen", [] { return make<Screen>(); });
    setLayoutTexts([](int number) { return "text " + std::to_string(number); });
  }
  void TearDown() override {
    setLayoutTexts({});
    files::setRoots({});
    StageTest::TearDown();
  }
  void write(const std::string& name, const std::string& text) {
    std::filesystem::create_directories(std::filesystem::path(folder_ + name).parent_path());
    std::ofstream(folder_ + name) << text;
  }

  const TemporaryFolder temporary_;
  const std::string folder_ = temporary_.path.string() + "/";
};

template <class T>
Ref<T> parseAs(const std::string& xml) {
  return cast<T>(parseLayout(xml, "test"));
}

template <class T>
T* findNode(const Node& root, const char* name) {
  T* found = dynamic_cast<T*>(root.find(name));
  if (!found) throw std::runtime_error(std::string("no ") + name);
  return found;
}

TEST_F(LayoutTest, AllNodesHaveTheCommonAttributes) {
  const auto node =
      parseAs<Node>(R"(<node name="n" at="10 -2.5" box="30 40" anchor="0.5 1" scale="2" scaleY="3" tag="1234"
                                         rotation="90" visible="no" opacity="128" color="1 2 3" z="-4"/>)");
  ASSERT_TRUE(node);
  EXPECT_EQ(node->name(), "n");
  EXPECT_EQ(node->position(), (Point{10, -2.5f}));
  EXPECT_EQ(node->size(), (Size{30, 40}));
  EXPECT_EQ(node->anchor(), (Point{0.5f, 1}));
  EXPECT_EQ(node->scaleX(), 2);
  EXPECT_EQ(node->scaleY(), 3);
  EXPECT_EQ(node->tag(), 1234);
  EXPECT_EQ(node->rotation(), 90);
  EXPECT_FALSE(node->isVisible());
  EXPECT_EQ(node->opacity(), 128);
  EXPECT_EQ(node->color(), (Color{1, 2, 3}));
  EXPECT_EQ(node->z(), -4);
  EXPECT_TRUE(log_.empty());
}

TEST_F(LayoutTest, LayoutsCanContainEveryKindOfNode) {
  files::setRoots({kSourceFolder + "/content", folder_});
  const auto root = parseAs<Node>(R"(<node>
    <layer name="layer"/> <fill name="fill" color="9 9 9"/> <clip name="clip" box="10 10"/>
    <sprite name="sprite" picture="texture/logo.png" flipX="yes" grey="no" blend="add"/>
    <slice name="slice" picture="texture/logo.png" insets="1 2 3 4" box="50 50"/>
    <bar name="bar" picture="texture/logo.png" percent="30" midpoint="0 0" rate="0 1"/>
    <dial name="dial" picture="texture/logo.png" reversed="yes"/>
    <label name="label" text="#12" font="Arial" size="16" outline="2" align="centre" valign="centre" box="90 40"/>
    <digits name="digits" picture="texture/logo.png" cell="10 10" first="0" text="1"/>
    <button name="button" text="a" textPressed="b" textDisabled="#3" enabled="no" picture="texture/logo.png"
            box="60 30"/>
    <checkbox name="checkbox" picture="texture/logo.png" tick="texture/logo.png" checked="yes"/>
    <menu name="menu" priority="-200"><item name="item" picture="texture/logo.png"/>
      <toggle name="toggle" picture="texture/logo.png" pictureSelected="texture/logo.png" selected="yes"/></menu>
    <input name="input" box="100 30" placeholder="#917" password="yes" limit="4" keyboard="number" text="12345"/>
    <field name="field" placeholder="say" limit="20"/>
    <scroll name="scroll" box="100 200" content="100 900"><node name="inside"/></scroll>
    <table name="table" box="100 200" order="topDown"/>
  </node>)");
  ASSERT_TRUE(root);
  EXPECT_EQ(log_, std::vector<std::string>());

  EXPECT_EQ(findNode<ProgressBar>(*root, "bar")->percent(), 30);
  EXPECT_EQ(findNode<Label>(*root, "label")->text(), "text 12");
  EXPECT_EQ(findNode<Label>(*root, "label")->box(), (Size{90, 40}));
  EXPECT_EQ(findNode<Button>(*root, "button")->titleLabel()->text(), "text 3")
      << "A disabled button must show its textDisabled.";
  EXPECT_EQ(findNode<Button>(*root, "button")->size(), (Size{60, 30}));
  EXPECT_TRUE(findNode<CheckBox>(*root, "checkbox")->isChecked());
  EXPECT_EQ(findNode<ToggleItem>(*root, "toggle")->selected(), 1);
  EXPECT_EQ(findNode<EditBox>(*root, "input")->text(), "1234") << "The text must be cut to the limit.";
  EXPECT_EQ(findNode<TextField>(*root, "field")->byteLimit(), 20);
  auto* scroll = findNode<ScrollView>(*root, "scroll");
  EXPECT_EQ(scroll->offset(), (Point{0, 200 - 900})) << "A scroll view must show the top of its content first.";
  EXPECT_EQ(root->find("inside")->parent(), scroll->content());
  EXPECT_EQ(findNode<TableView>(*root, "table")->order(), TableView::Order::TopDown);
}

TEST_F(LayoutTest, MembersAndHandlersBelongToTheNearestScreen) {
  const auto outer = parseAs<Screen>(R"(
    <layer class="Screen" name="root">
      <node name="a"><button name="b" box="10 10" click="OnOuter"/></node>
      <layer class="Screen" name="inner"><button name="c" box="10 10" click="OnInner"/><node name="unknown"/></layer>
      <layer class="Nobody" name="plain"><node name="d"/></layer>
    </layer>)");
  ASSERT_TRUE(outer);
  const auto names = [](const Screen& screen) {
    std::string result;
    for (const auto& [name, node] : screen.members) {
      result += name + " ";
    }
    return result;
  };

  const auto inner = cast<Screen>(outer->members["inner"]);
  ASSERT_TRUE(inner);
  EXPECT_EQ(names(*outer), "a b d inner plain ");
  EXPECT_EQ(names(*inner), "c unknown ");
  EXPECT_EQ(outer->membersWhenLoaded, 5u) << "onLoaded() must follow the last member.";
  EXPECT_EQ(inner->membersWhenLoaded, 2u);
  EXPECT_EQ(outer->find("unknown")->parent(), inner.get()) << "A node without a member must stay.";

  cast<Button>(outer->members["b"])->click();
  cast<Button>(inner->members["c"])->click();
  EXPECT_EQ(outer->clicks, std::vector<std::string>{"OnOuter"});
  EXPECT_EQ(inner->clicks, std::vector<std::string>{"OnInner"});
  EXPECT_EQ(log_, std::vector<std::string>{"test:5: no class \"Nobody\", a plain node stands in its place"});
}

TEST_F(LayoutTest, AttributesOfANodeOverrideThoseOfItsLook) {
  write("layout/looks.xml", R"(<looks>
    <look name="text" size="30" font="Arial"/>
    <look name="title" like="text" size="40" outline="2"/>
    <look name="circular" like="circular too" size="11"/><look name="circular too" like="circular"/>
    <look name="invalid" colour="1 1 1"/>
  </looks>)");
  const auto title = parseAs<Label>(R"(<label like="title" outline="3" text="x"/>)");
  EXPECT_EQ(title->fontSize(), 40);
  EXPECT_EQ(title->fontName(), "Arial");
  EXPECT_EQ(title->outlineWidth(), 3);
  EXPECT_EQ(title->name(), "") << "This isn't the name of the look.";
  EXPECT_TRUE(log_.empty());

  EXPECT_EQ(parseAs<Label>(R"(<label like="circular"/>)")->fontSize(), 11) << "The look still has its own attributes.";
  parseAs<Node>(R"(<node><label like="invalid"/><label like="invalid"/><label like="missing"/></node>)");
  EXPECT_EQ(log_, (std::vector<std::string>{"layout/looks.xml:4: a look cannot be like itself",
                                            "layout/looks.xml:5: <label> has no attribute \"colour\"",
                                            "test:1: there is no look \"missing\""}));
}

TEST_F(LayoutTest, LayoutsCanIncludeOtherLayouts) {
  write("row.layout", R"(<node name="row" at="1 1"><label name="caption"/></node>)");
  const auto screen = parseAs<Screen>(
      R"(<layer class="Screen"><layout file="row.layout" name="first" at="5 6"/><layout file="row.layout"/>
                       <layout file="missing.layout"/></layer>)");
  ASSERT_TRUE(screen);
  EXPECT_EQ(screen->children().size(), 2u) << "The missing layout must be left out.";
  EXPECT_EQ(screen->members["first"]->position(), (Point{5, 6}));
  EXPECT_TRUE(screen->members["caption"]);
  EXPECT_EQ(log_, std::vector<std::string>{"missing.layout: cannot be read"});
}

TEST_F(LayoutTest, ErrorsNameTheFileAndTheLine) {
  files::setRoots({kSourceFolder + "/content"});
  struct Case {
    const char* xml;
    const char* message;
    bool isCreated;
  };
  constexpr bool kCreated = true, kRefused = false;
  const Case cases[] = {
      {"<node>\n<sprite>\n</node>", "test:3: Start-end tags mismatch", kRefused},
      {"", "test:1: No document element found", kRefused},
      {"<node\n at='12,5'/>", "test:1: at=\"12,5\" should be two numbers", kCreated},
      {"<node at='1 nan'/>", "test:1: at=\"1 nan\" should be two numbers", kCreated},
      {"<node visible='true'/>", "test:1: visible=\"true\" should be yes or no", kCreated},
      {"<node tag='7x'/>", "test:1: tag=\"7x\" should be a whole number", kCreated},
      {"<node>\n\n<node postion='1 1'/></node>", "test:3: <node> has no attribute \"postion\"", kCreated},
      {"<node><lable/></node>", "test:1: left out, there is no kind <lable>", kCreated},
      {"<node><button click='OnX'/></node>", "test:1: click=\"OnX\" should be a handler of the screen", kCreated},
      {"<sprite picture='no.png'/>", "no.png: picture cannot be read", kCreated},
      {"<digits picture='texture/logo.png'/>", "texture/logo.png: a strip of characters needs the size of its cells",
       kRefused},
      {"<skeleton data='no.xml' atlas='no.plist'/>", "no.plist: cannot be read", kRefused},
  };
  for (const Case& c : cases) {
    log_.clear();
    EXPECT_EQ(static_cast<bool>(parseAs<Node>(c.xml)), c.isCreated) << c.xml;
    EXPECT_EQ(log_, std::vector<std::string>{c.message});
  }
}

TEST_F(LayoutTest, InstalledLayoutIsUsedIfTheDownloadIsDamaged) {
  files::setPathHook([folder = folder_ + "downloads/"](const std::string& name) {
    return std::filesystem::exists(folder + name) ? folder + name : "";
  });
  const char* damagedLayouts[] = {"<html class=\"hotspot\"><body><p>Sign in</p></body></html>", "<error/>", "nothing",
                                  ""};
  for (size_t i = 0; i < std::size(damagedLayouts); ++i) {
    SCOPED_TRACE(damagedLayouts[i]);
    const std::string name = std::to_string(i) + ".layout";
    write(name, R"(<layer><label name="title"/></layer>)");
    write("downloads/" + name, damagedLayouts[i]);
    const auto screen = make<Screen>();
    EXPECT_TRUE(readLayoutInto(screen, name));
    EXPECT_TRUE(screen->members.contains("title"));
    EXPECT_FALSE(std::filesystem::exists(folder_ + "downloads/" + name))
        << "The damaged file must be deleted, so that the next update downloads it again.";
  }
  files::setPathHook({});
}

TEST_F(LayoutTest, LayoutsThatAreTooDeepOrTooLargeAreRefused) {
  const int objectsBefore = Object::livingCount();
  std::string startTags, endTags;
  for (int i = 0; i < 10000; ++i) {
    startTags += "<node>";
    endTags += "</node>";
  }
  write("deep.layout", startTags + endTags);
  write("itself.layout", R"(<node><layout file="itself.layout"/></node>)");
  write("twice.layout", R"(<node><layout file="twice.layout"/><layout file="twice.layout"/></node>)");
  write("large.layout", "<node>" + std::string(50 << 20, ' ') + "</node>");
  std::string broad = "<node>";
  for (int i = 0; i < 30000; ++i) {
    broad += "<node/>";
  }
  write("broad.layout", broad + "</node>");
  for (const char* name : {"deep.layout", "itself.layout", "twice.layout", "large.layout", "broad.layout"}) {
    log_.clear();
    EXPECT_FALSE(readLayout(name)) << name;
    ASSERT_EQ(log_.size(), 1u) << name;
    EXPECT_NE(log_[0].find("refused"), std::string::npos) << log_[0];
  }
  EXPECT_EQ(Object::livingCount(), objectsBefore) << "The nodes of refused layouts must be deleted.";
}

}  // namespace
