/*
 * Builds trees of nodes from short XML texts and checks the nodes, the screens around them and the
 * lines in the log. Most tests parse a text directly; those about looks, included layouts and
 * downloads first write files into a temporary folder, which the fixture sets as the root. Screen
 * stands in for a screen of the game: the reader passes it named nodes, asks it for click handlers
 * and finally calls onLoaded. Tests with several cases clear the log before each one, because they
 * compare all of its lines.
 */
#include <gmock/gmock.h>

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
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// Screen that records the nodes and clicks that it receives.
struct Screen : Layer, LayoutOwner {
  // Stores the node whatever the answer is. The name "unknown" plays a member that the screen
  // doesn't have, and a second node with the same name replaces the first.
  bool bindMember(const std::string& member, Node* node) override {
    members[member] = Ref<Node>(node);
    return member != "unknown";
  }
  // A name without "On" at its start gets an empty handler. Other handlers only record their own
  // name, and they use this screen through a plain pointer, so the screen must still exist at each
  // click.
  ClickHandler resolveHandler(const std::string& handler) override {
    if (!handler.starts_with("On")) return {};
    return [this, handler](Node*) { clicks.push_back(handler); };
  }
  // Keeps a copy of the names at this moment, so a test can tell whether a node came before this
  // call or after it.
  void onLoaded() override { nodesWhenLoaded = receivedNodes(); }
  // The names come in alphabetical order because the map sorts them, not in the order in which
  // they were received.
  std::vector<std::string> receivedNodes() const {
    std::vector<std::string> names;
    for (const auto& [name, node] : members) {
      names.push_back(name);
    }
    return names;
  }

  std::map<std::string, Ref<Node>> members;
  std::vector<std::string> clicks, nodesWhenLoaded;
};

class LayoutTest : public StageTest {
 protected:
  void SetUp() override {
    StageTest::SetUp();
    // Tests reuse names such as row.layout with different contents, so an old entry would hide the
    // new file.
    frame();  // clears the cache, which can still contain layouts of the previous test
    files::setRoots({folder_});
    layoutClasses().add("Screen", [] { return make<Screen>(); });
    // The text "#12" in a layout thus becomes "text 12".
    setLayoutTexts([](int number) { return "text " + std::to_string(number); });
  }
  void TearDown() override {
    // These settings live outside the test object, so the next test would inherit them, along with
    // a folder that belongs to this one.
    setLayoutTexts({});
    files::setRoots({});
    files::setPathHook({});
    StageTest::TearDown();
  }
  void write(const std::string& name, const std::string& text) {
    // The name can contain folders, as in layout/looks.xml, and a stream can't create them. The
    // stream below is a temporary object that closes the file at once, so the text is ready to be
    // read.
    std::filesystem::create_directories(std::filesystem::path(folder_ + name).parent_path());
    std::ofstream(folder_ + name) << text;
  }
  // From now on, the files in the folder "downloads" take precedence over installed files with the same name.
  void enableDownloads() {
    // The hook has its own copy of the folder and doesn't need the test object. An empty result
    // means that there is no download of this name, for example after a damaged one has been
    // deleted, and the installed file is used.
    files::setPathHook([folder = folder_ + "downloads/"](const std::string& name) {
      return std::filesystem::exists(folder + name) ? folder + name : "";
    });
  }

  // Must stay before folder_, which is initialised from it. The slash at the end of folder_ lets
  // the tests append names with a plus.
  const TemporaryFolder temporary_;
  const std::string folder_ = temporary_.path.string() + "/";
};

// Gives null if the XML is refused. The source name "test" appears at the start of messages, so
// "test:3:" means the third line of the text.
template <class T>
Ref<T> parseAs(const std::string& xml) {
  return cast<T>(parseLayout(xml, "test"));
}

// Throws because ASSERT_TRUE can't be used in a function that returns a value. The exception fails
// the test before it can use a null pointer.
Ref<Screen> parseScreen(const std::string& xml) {
  const auto screen = parseAs<Screen>(xml);
  if (!screen) throw std::runtime_error("no screen");
  return screen;
}

// Also finds nodes inside nested screens, and throws if the name is missing or its node isn't a T.
// The result doesn't own the node, so the caller must keep the root.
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
  // The attribute "scale" is meant for both directions, and scaleY replaces the vertical part: 2
  // and 2 become 2 and 3.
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
    <layer/> <fill color="9 9 9"/> <clip box="10 10"/>
    <sprite picture="texture/logo.png" flipX="yes" grey="no" blend="add"/>
    <slice picture="texture/logo.png" insets="1 2 3 4" box="50 50"/>
    <bar picture="texture/logo.png" percent="30" midpoint="0 0" rate="0 1"/>
    <dial picture="texture/logo.png" reversed="yes"/>
    <label text="#12" font="Arial" size="16" outline="2" align="centre" valign="centre" box="90 40"/>
    <digits picture="texture/logo.png" cell="10 10" first="0" text="1"/>
    <button text="a" textPressed="b" textDisabled="#3" enabled="no" picture="texture/logo.png" box="60 30"/>
    <checkbox picture="texture/logo.png" tick="texture/logo.png" checked="yes"/>
    <menu priority="-200"><item picture="texture/logo.png"/>
      <toggle picture="texture/logo.png" pictureSelected="texture/logo.png" selected="yes"/></menu>
    <input box="100 30" placeholder="#917" password="yes" limit="4" keyboard="number" text="12345"/>
    <field placeholder="say" limit="20"/>
    <scroll box="100 200" content="100 900"><node/></scroll>
    <table box="100 200" order="topDown"/>
  </node>)");
  ASSERT_TRUE(root);
  EXPECT_THAT(log_, IsEmpty()) << "All kinds of nodes and all attributes must be known.";
}

TEST_F(LayoutTest, AttributesSetThePropertiesOfTheirNode) {
  files::setRoots({kSourceFolder + "/content"});
  EXPECT_EQ(parseAs<ProgressBar>("<bar picture='texture/logo.png' percent='30'/>")->percent(), 30);
  EXPECT_EQ(parseAs<Label>("<label text='#12'/>")->text(), "text 12") << "A number sign means a text of the game.";
  EXPECT_EQ(parseAs<Label>("<label text='a' box='90 40'/>")->box(), (Size{90, 40}));
  // The button is disabled, so its label must show the text number 3 and not "a".
  EXPECT_EQ(parseAs<Button>("<button text='a' textDisabled='#3' enabled='no'/>")->titleLabel()->text(), "text 3");
  EXPECT_EQ(parseAs<Button>("<button picture='texture/logo.png' box='60 30'/>")->size(), (Size{60, 30}));
  const auto checkBox =
      parseAs<CheckBox>("<checkbox checked='yes' picture='texture/logo.png' tick='texture/logo.png'/>");
  EXPECT_TRUE(checkBox->isChecked());
  const auto toggle =
      parseAs<ToggleItem>("<toggle selected='yes' picture='texture/logo.png' pictureSelected='texture/logo.png'/>");
  EXPECT_EQ(toggle->selected(), 1) << "The toggle must show its second picture, which has the index 1.";
  // The limit counts although it stands after the text: the fifth digit is dropped.
  EXPECT_EQ(parseAs<EditBox>("<input text='12345' limit='4'/>")->text(), "1234");
  EXPECT_EQ(parseAs<TextField>("<field limit='20'/>")->byteLimit(), 20);
  EXPECT_EQ(parseAs<TableView>("<table order='topDown'/>")->order(), TableView::Order::TopDown);
}

TEST_F(LayoutTest, ScrollViewShowsTheTopOfItsContentFirst) {
  const auto view = parseAs<ScrollView>("<scroll box='100 200' content='100 900'/>");
  EXPECT_EQ(view->contentSize(), (Size{100, 900}));
  // The content is 700 points taller than the view. Since y grows upwards, its top is in view only
  // when it is moved down as far as possible.
  EXPECT_EQ(view->offset(), view->minOffset()) << "The lowest offset shows the top.";
}

TEST_F(LayoutTest, NodesInsideAScrollViewBelongToItsContent) {
  const auto view = parseAs<ScrollView>("<scroll box='100 200' content='100 900'><node name='inside'/></scroll>");
  EXPECT_EQ(view->find("inside")->parent(), view->content());
}

TEST_F(LayoutTest, NamedNodesArePassedToTheNearestScreen) {
  const auto outer = parseScreen(R"(
    <layer class="Screen" name="outer screen">
      <node name="frame"><label name="title"/></node>
      <layer class="Screen" name="inner screen"><label name="caption"/></layer>
    </layer>)");
  // The label inside the frame still goes to the outer screen, because a plain node doesn't
  // receive anything. The inner screen is itself passed to the outer one but keeps its caption,
  // and the name of the outermost screen goes to nobody.
  EXPECT_THAT(outer->receivedNodes(), UnorderedElementsAre("frame", "title", "inner screen"));
  const auto inner = cast<Screen>(outer->members["inner screen"]);
  ASSERT_TRUE(inner);
  EXPECT_THAT(inner->receivedNodes(), ElementsAre("caption"));
}

TEST_F(LayoutTest, OnLoadedIsCalledAfterAScreenHasReceivedAllItsNodes) {
  const auto outer = parseScreen(R"(<layer class="Screen"><label name="title"/>
                                      <layer class="Screen" name="inner"><label name="caption"/></layer></layer>)");
  EXPECT_THAT(outer->nodesWhenLoaded, UnorderedElementsAre("title", "inner"));
  EXPECT_THAT(cast<Screen>(outer->members["inner"])->nodesWhenLoaded, ElementsAre("caption"));
}

TEST_F(LayoutTest, ClicksAreHandledByTheNearestScreen) {
  const auto outer = parseScreen(R"(
    <layer class="Screen">
      <node><button name="outer button" box="10 10" click="OnOuter"/></node>
      <layer class="Screen" name="inner screen"><button name="inner button" box="10 10" click="OnInner"/></layer>
    </layer>)");
  const auto inner = cast<Screen>(outer->members["inner screen"]);
  ASSERT_TRUE(inner);
  findNode<Button>(*outer, "outer button")->click();
  // The search passes through the inner screen, so the button is found from the outer one, but its
  // click must reach only the inner one.
  findNode<Button>(*outer, "inner button")->click();
  EXPECT_THAT(outer->clicks, ElementsAre("OnOuter"));
  EXPECT_THAT(inner->clicks, ElementsAre("OnInner"));
}

TEST_F(LayoutTest, NodeStaysInAScreenThatHasNoMemberForIt) {
  const auto screen = parseScreen(R"(<layer class="Screen"><node name="unknown"/></layer>)");
  EXPECT_TRUE(screen->find("unknown"));
  EXPECT_THAT(log_, IsEmpty());
}

TEST_F(LayoutTest, PlainNodeReplacesAScreenOfAnUnknownClass) {
  const auto screen =
      parseScreen(R"(<layer class="Screen"><layer class="Nobody" name="popup"><node name="title"/></layer></layer>)");
  EXPECT_THAT(screen->receivedNodes(), ElementsAre("popup", "title"))
      << "The popup is only a plain node, so the outer screen must also receive the title.";
  EXPECT_THAT(log_, ElementsAre("test:1: no class \"Nobody\", a plain node stands in its place"));
}

// A look is a set of attributes that several nodes share.
TEST_F(LayoutTest, AttributesOfANodeOverrideThoseOfItsLook) {
  write("layout/looks.xml", R"(<looks><look name="title" size="40" outline="2"/></looks>)");
  const auto label = parseAs<Label>(R"(<label like="title" outline="3" text="x"/>)");
  EXPECT_EQ(label->fontSize(), 40);
  EXPECT_EQ(label->outlineWidth(), 3);
  EXPECT_EQ(label->name(), "") << "The name of the look isn't that of the node.";
  EXPECT_THAT(log_, IsEmpty());
}

TEST_F(LayoutTest, LookInheritsAttributesFromAnotherLookAndCanOverrideThem) {
  write("layout/looks.xml",
        R"(<looks><look name="text" size="30" font="Arial"/><look name="title" like="text" size="40"/></looks>)");
  const auto label = parseAs<Label>(R"(<label like="title" text="x"/>)");
  EXPECT_EQ(label->fontSize(), 40);
  EXPECT_EQ(label->fontName(), "Arial");
  EXPECT_THAT(log_, IsEmpty());
}

TEST_F(LayoutTest, LooksThatInheritFromEachOtherAreReported) {
  // The first look leads to the second and back again, so the reader must stop when it meets a
  // look for the second time.
  write("layout/looks.xml",
        R"(<looks><look name="first" like="second" size="11"/><look name="second" like="first"/></looks>)");
  EXPECT_EQ(parseAs<Label>(R"(<label like="first"/>)")->fontSize(), 11) << "The look still has its own attributes.";
  EXPECT_THAT(log_, ElementsAre("layout/looks.xml:1: a look cannot be like itself"));
}

TEST_F(LayoutTest, MistakeInALookIsReportedOnceForAllItsNodes) {
  write("layout/looks.xml", R"(<looks><look name="wrong" colour="1 1 1"/></looks>)");
  parseAs<Node>(R"(<node><label like="wrong"/><label like="wrong"/></node>)");
  EXPECT_THAT(log_, ElementsAre("layout/looks.xml:1: <label> has no attribute \"colour\""));
}

TEST_F(LayoutTest, MissingLookIsReported) {
  write("layout/looks.xml", R"(<looks><look name="title" size="40"/></looks>)");
  parseAs<Label>(R"(<label like="missing"/>)");
  EXPECT_THAT(log_, ElementsAre("test:1: there is no look \"missing\""));
}

TEST_F(LayoutTest, NodesOfAnIncludedLayoutArePassedToTheScreen) {
  write("row.layout", R"(<node name="row"><label name="caption"/></node>)");
  const auto screen = parseScreen(R"(<layer class="Screen"><layout file="row.layout"/></layer>)");
  EXPECT_TRUE(screen->find("caption")) << "The nodes must also be inside the screen.";
  EXPECT_THAT(screen->receivedNodes(), UnorderedElementsAre("row", "caption"));
}

TEST_F(LayoutTest, MissingIncludedLayoutIsLeftOutAndReported) {
  const auto root = parseAs<Node>(R"(<node><layout file="missing.layout"/></node>)");
  ASSERT_TRUE(root);
  EXPECT_EQ(root->children().size(), 0u);
  EXPECT_THAT(log_, ElementsAre("missing.layout: cannot be read"));
}

TEST_F(LayoutTest, LayoutCanOverrideAttributesOfALayoutThatItIncludes) {
  write("row.layout", R"(<node name="row" at="1 1"/>)");
  const auto root = parseAs<Node>(R"(<node><layout file="row.layout" name="first row" at="5 6"/></node>)");
  ASSERT_TRUE(root);
  // Attributes of the layout element go to the root node of the included file, so "row" becomes
  // "first row" and its position changes from 1, 1 to 5, 6.
  EXPECT_EQ(findNode<Node>(*root, "first row")->position(), (Point{5, 6}));
}

TEST_F(LayoutTest, InvalidXmlIsRefused) {
  EXPECT_FALSE(parseAs<Node>("<node>\n<sprite>\n</node>"));
  EXPECT_FALSE(parseAs<Node>(""));
  EXPECT_THAT(log_, ElementsAre("test:3: Start-end tags mismatch", "test:1: No document element found"));
}

TEST_F(LayoutTest, MistakesAreReportedWithTheLineInWhichTheElementBegins) {
  // In the first case the attribute is in the second line, but the element begins in the first.
  // The button at the end has no screen around it, so nobody can resolve its handler.
  const std::pair<const char*, const char*> cases[] = {
      {"<node\n at='12,5'/>", "test:1: at=\"12,5\" should be two numbers"},
      {"<node at='1 nan'/>", "test:1: at=\"1 nan\" should be two numbers"},
      {"<node visible='true'/>", "test:1: visible=\"true\" should be yes or no"},
      {"<node tag='7x'/>", "test:1: tag=\"7x\" should be a whole number"},
      {"<node>\n\n<node postion='1 1'/></node>", "test:3: <node> has no attribute \"postion\""},
      {"<node><lable/></node>", "test:1: left out, there is no kind <lable>"},
      {"<node><button click='OnX'/></node>", "test:1: click=\"OnX\" should be a handler of the screen"},
  };
  for (const auto& [xml, message] : cases) {
    log_.clear();
    EXPECT_TRUE(parseAs<Node>(xml)) << xml;
    EXPECT_THAT(log_, ElementsAre(message));
  }
}

// A sprite without a picture stays, because its screen can still set the picture. Other nodes are left out.
TEST_F(LayoutTest, UnusablePicturesAndFiguresAreReportedAndUsuallyLeftOut) {
  files::setRoots({kSourceFolder + "/content"});
  const struct {
    const char* xml;
    bool isKept;
    const char* message;
  } cases[] = {
      {"<sprite picture='missing.png'/>", true, "missing.png: picture cannot be read"},
      {"<digits picture='texture/logo.png'/>", false,
       "texture/logo.png: a strip of characters needs the size of its cells"},
      {"<skeleton data='figure.xml' atlas='missing.plist'/>", false, "missing.plist: cannot be read"},
  };
  for (const auto& c : cases) {
    log_.clear();
    const auto node = parseAs<Node>(c.xml);
    // The unusable node is the root of its layout, so leaving it out gives null.
    EXPECT_EQ(node != nullptr, c.isKept) << c.xml;
    EXPECT_THAT(log_, ElementsAre(c.message));
  }
}

TEST_F(LayoutTest, InstalledLayoutIsUsedIfTheDownloadIsDamaged) {
  enableDownloads();
  // The first two are well-formed XML and differ from a layout only in their elements, so a check
  // of the syntax alone would accept them.
  const std::pair<std::string, const char*> damagedDownloads[] = {
      {"web-page.layout", "<html class=\"hotspot\"><body><p>Sign in</p></body></html>"},
      {"unknown-element.layout", "<error/>"},
      {"no-xml.layout", "nothing"},
      {"empty.layout", ""}};
  for (const auto& [name, contents] : damagedDownloads) {
    SCOPED_TRACE(name);
    write(name, R"(<layer><label name="title"/></layer>)");
    write("downloads/" + name, contents);
    const auto screen = make<Screen>();
    EXPECT_TRUE(readLayoutInto(screen, name));
    // No damaged file contains a title, so this node must come from the installed layout.
    EXPECT_TRUE(screen->members.contains("title"));
    EXPECT_FALSE(std::filesystem::exists(folder_ + "downloads/" + name))
        << "The damaged file must be deleted, so that the next update downloads it again.";
  }
}

// A layout can have 50 levels of nodes, 20 000 nodes and 256 kilobytes.
TEST_F(LayoutTest, LayoutsThatAreTooDeepOrTooLargeAreRefused) {
  const auto repeated = [](const std::string& text, int times) {
    std::string result;
    for (int i = 0; i < times; ++i) {
      result += text;
    }
    return result;
  };
  // The cases test the limits separately. The first layout has 10 000 nodes and 130 000 bytes, so
  // only its depth is too great. The one with 30 000 inner nodes has two levels and about 210 000
  // bytes, so only their number is. The last has a single node, but 50 << 20 is more than 52
  // million spaces.
  const std::pair<const char*, std::string> layouts[] = {
      {"10000-levels.layout", repeated("<node>", 10'000) + repeated("</node>", 10'000)},
      // Both of these have endless levels. The second one would also have 2^50 nodes if the reader didn't stop at once.
      {"includes-itself.layout", R"(<node><layout file="includes-itself.layout"/></node>)"},
      {"includes-itself-twice.layout", R"(<node><layout file="includes-itself-twice.layout"/>
                                          <layout file="includes-itself-twice.layout"/></node>)"},
      {"30000-nodes.layout", "<node>" + repeated("<node/>", 30'000) + "</node>"},
      {"50-megabytes.layout", "<node>" + std::string(50 << 20, ' ') + "</node>"},
  };
  // Counted before the loop, so that nodes left over from one of the layouts show up as a
  // difference at the end.
  const int objectsBefore = Object::livingCount();
  for (const auto& [name, xml] : layouts) {
    write(name, xml);
    log_.clear();
    EXPECT_FALSE(readLayout(name)) << name;
    EXPECT_THAT(log_, ElementsAre(HasSubstr("refused"))) << name;
  }
  EXPECT_EQ(Object::livingCount(), objectsBefore) << "The nodes of refused layouts must be deleted.";
}

}  // namespace
