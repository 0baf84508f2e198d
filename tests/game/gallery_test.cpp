#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <set>

#include "Classes/Base/GuideMask.h"
#include "Classes/Base/GuideSteps.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/Base/Tools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/MieEffectNode.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Strip.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Layout.h"
#include "tests/game/HubTest.h"
#include "tests/peer/Messages.h"
#include "tests/support/Places.h"

namespace Halvorn {
namespace {

// Tests of parts that many screens share, such as tips and icons. Some of them also save pictures of these parts.
class Gallery : public HubTest {
 protected:
  void TearDown() override {
    if (page_) page_->removeFromParent();
    HubTest::TearDown();
  }

  // Opens the hub for pictures of tips, with a lead hero on the player's card. Also creates the list for ShowTipLines,
  // as each login does.
  static void openHubWithLeadHero() {
    constexpr float kCombatPower = 900;
    addLeadHero(kCombatPower);
    openHub(kLevel);
    g_InitTipsMulLayer();
  }
  static constexpr uint16_t kLevel = 12;

  // Returns the first step of the beginner's guide, which opens above the hub. Returns null if the step is missing.
  static const SFreshmanGuide* openGuideAboveHub() {
    constexpr uint16_t kBeginnersLevel = 1;
    openHub(kBeginnersLevel);
    setGuidePhase(GuidePhase::Speaking);
    startGuideStep(GuideStep::First);
    return tables().freshmanGuideData.getFreshmanGuideInfo(GuideStep::First);
  }

  // Shows a page with these layout elements above a background picture, and hides the bars.
  engine::Node& openPage(const std::string& elements) {
    root()->HideBars();
    const std::string background = R"(<sprite at="240 400" picture="texture/pic/login.png"/>)";
    page_ = engine::parseLayout("<layer>" + background + elements + "</layer>", "gallery");
    root()->addChild(page_);
    return *page_;
  }

  // Opens a page with a list of 20 numbered rows. The top of the list is at the height kTopOfList.
  engine::Ref<RowList> openPageWithList() {
    const engine::Node& page = openPage(R"(
      <slice at="240 500" box="460 480" like="panel"/>
      <layer name="list" at="40 300" box="400 400"/>)");
    auto list = RowList::createAt(engine::Ref(page.find("list")), kRowHeight, [](int index) {
      const auto row = engine::Sprite::create("texture/pic/bg_select_cell.png");
      row->setAnchor(0, 0);
      const auto number = engine::Label::create(std::to_string(index));
      number->setPosition(200, 30);
      row->addChild(number);
      return row;
    });
    list->setCount(20);
    return list;
  }
  static constexpr float kTopOfList = 700, kRowHeight = 60;

  engine::Ref<engine::Node> page_;  // null until openPage is called
};

// These tests only save pictures, for people to compare with earlier ones.
using PicturesToCompareByEye = Gallery;

TEST_F(Gallery, EachOfSeveralFloatingTipsIsShown) {
  constexpr uint32_t kAnyTextIds[] = {876, 1333, 462};
  openHubWithLeadHero();
  for (const uint32_t textId : kAnyTextIds) {
    showTip(textId);
  }
  run(0.8f);
  saveGalleryPicture("tips.png");  // all three tips must be visible
  for (const uint32_t textId : kAnyTextIds) {
    EXPECT_TRUE(wasTipShown(textId)) << "text " << textId;
  }
}

// The picture must show a green line for each gain: 3 doses of medicine, 500 silver and 1200 experience.
TEST_F(PicturesToCompareByEye, ListOfGains) {
  openHubWithLeadHero();
  ShowTipLines({{"金疮药 +3", TipLine::Gain}, {"银两 +500", TipLine::Gain}, {"经验 +1200", TipLine::Gain}});
  run(0.6f);
  saveGalleryPicture("tip_list.png");
}

// The list must show only how much each property has changed: +35, +12, +20, -12 and +5%.
TEST_F(PicturesToCompareByEye, ListOfChangedPropertiesOfAHero) {
  openHubWithLeadHero();
  Data::CHero hero;
  hero.properties.fill(100);
  const auto formerProperties = hero.properties;
  hero.properties[Data::PROPERTY_STRENGTH] += 35;
  hero.properties[Data::PROPERTY_AGILITY] += 12;
  hero.properties[Data::PROPERTY_LIFE] += 20;
  hero.properties[Data::PROPERTY_ENERGY] -= 12;
  hero.properties[Data::PROPERTY_MORE_SILVER] += 0.05f;
  ShowUpdateProp(hero, formerProperties);
  run(0.8f);
  saveGalleryPicture("property_report.png");
}

// Returns whether the guide's finger points at the target of this step.
bool isPointingFingerVisible(const SFreshmanGuide& step) {
  const engine::Point position{static_cast<float>(step.fingerX), static_cast<float>(step.fingerY)};
  return std::ranges::any_of(g_pGrayBackground->children(), [&](const auto& child) {
    return child->isVisible() && child->position() == position && child->size().width > 0;
  });
}

TEST_F(Gallery, TheTutorSpeaksUntilATapAndThenAFingerPoints) {
  constexpr const char *kTutor = "mTutor", *kSpeech = "mDescription";
  constexpr engine::Point kAnyPlace{240, 500};
  const SFreshmanGuide* step = openGuideAboveHub();
  ASSERT_TRUE(step);
  saveGalleryPicture("guide_speaks.png");
  EXPECT_TRUE(find(kTutor));
  EXPECT_EQ(text(kSpeech), step->text);
  EXPECT_FALSE(isPointingFingerVisible(*step)) << "the tutor must finish his speech first";

  tap(kAnyPlace);
  saveGalleryPicture("guide_points.png");
  EXPECT_FALSE(find(kTutor)) << "the tap must end the speech";
  EXPECT_TRUE(isPointingFingerVisible(*step));
}

TEST_F(Gallery, PlayerCanSkipTheGuide) {
  constexpr const char* kSkipButton = "mBtnClose";
  openGuideAboveHub();
  tap(kSkipButton);
  saveGalleryPicture("confirm_box.png");  // the game asks whether to skip the guide
  tap(kYesButton);
  const bool isGuideOpen = g_pGrayBackground != nullptr;
  EXPECT_FALSE(isGuideOpen);
}

// Tests of a request that gets no reply. The player has sent it from the hub, a moment before each test begins.
class UnansweredRequest : public Gallery {
 protected:
  void SetUp() override {
    Gallery::SetUp();
    connectTo(server_);
    GameNet::g_gsServerList.resize(1);  // without a server list, no login page opens
    root()->LoginStep();
    openHub(kLevel);
    makeRequest(message::RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond);
  }

 private:
  Server server_;  // sends nothing
};

TEST_F(UnansweredRequest, PlayerReturnsToTheLoginIfNoMessageArrivesForTwelveSeconds) {
  constexpr uint32_t kConnectionTimedOut = 277;  // text id of a tip
  run(11.9f);
  EXPECT_FALSE(wasTipShown(kConnectionTimedOut));
  EXPECT_EQ(shownPage(), Page::Hub);
  run(0.6f);
  EXPECT_TRUE(wasTipShown(kConnectionTimedOut));
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  saveGalleryPicture("wait_after_12s.png");
}

TEST_F(UnansweredRequest, PlayerStaysInTheGameIfAnotherMessageArrives) {
  constexpr uint32_t kReplyMissing = 1999;  // text id of a tip
  constexpr peer::MessageId kOtherMessage{10, 5};
  receive(kOtherMessage, peer::Body().u8(0));
  run(12.4f);  // the longest wait is twelve seconds
  EXPECT_TRUE(wasTipShown(kReplyMissing));
  EXPECT_TRUE(isWaitOver());
  EXPECT_EQ(shownPage(), Page::Hub) << "the message has shown that the connection works";
}

TEST_F(PicturesToCompareByEye, SpinnerAfterOneSecondWithoutAReply) {
  openHub(kLevel);
  makeRequest(message::RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond);
  run(1.1f);
  saveGalleryPicture("wait_after_1s.png");
}

// Returns the number of black pixels in each column of the game's window.
std::vector<int> blackPixelsInColumnsOfWindow() {
  constexpr int kBytesPerPixel = 3;
  const TemporaryFolder folder;
  const std::filesystem::path file = folder.path / "window.png";
  EXPECT_TRUE(engine::director().saveScreenshot(file));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load(file.c_str()), SDL_FreeSurface);
  std::vector<int> blackPixels(picture ? static_cast<size_t>(picture->w) : 0);
  for (int y = 0; picture && y < picture->h; ++y) {
    const auto* pixel = static_cast<const uint8_t*>(picture->pixels) + y * picture->pitch;
    for (int& count : blackPixels) {
      const bool isBlack = pixel[0] + pixel[1] + pixel[2] == 0;
      if (isBlack) ++count;
      pixel += kBytesPerPixel;
    }
  }
  return blackPixels;
}

TEST_F(Gallery, BannersFillTheSpaceBesideTheGameInAWideWindow) {
  constexpr int kBannerWidth = 400, kGameWidth = 480, kWindowWidth = kBannerWidth + kGameWidth + kBannerWidth;
  constexpr int kHeight = 800;
  constexpr int kAllowedBlackPixels = kHeight / 8;  // the pictures on the banners may have black parts
  openHub(kLevel);
  engine::View& view = engine::director().view();
  view.resize(kWindowWidth, kHeight);
  saveGalleryPicture("letterbox.png");
  const std::vector<int> blackPixels = blackPixelsInColumnsOfWindow();
  view.resize(kGameWidth, kHeight);

  ASSERT_FALSE(blackPixels.empty());
  for (const int leftEdge : {0, kBannerWidth + kGameWidth}) {  // the left edge of each banner
    const int middle = leftEdge + kBannerWidth / 2, rightEdge = leftEdge + kBannerWidth - 1;
    for (const int column : {leftEdge, middle, rightEdge}) {
      EXPECT_LT(blackPixels[column], kAllowedBlackPixels) << "without a banner, this column is black: " << column;
    }
  }
}

struct PieceOptions {
  uint16_t quality;             // 1 to 6
  size_t divineAttributes = 0;  // up to 2
};
// Creates a piece of equipment with three gems.
std::unique_ptr<Data::CEquip> createPiece(const PieceOptions& options) {
  constexpr uint16_t kIdBeforeFirst = 100;  // the pieces 101 to 106 have the qualities 1 to 6
  auto piece = Data::CEquip::CreateEquip(kIdBeforeFirst + options.quality, options.quality);
  piece->openGemSlots = 3;
  piece->gems = {700, 710, 720};
  std::fill_n(piece->divine.begin(), options.divineAttributes, uint16_t{1});
  return piece;
}

TEST_F(Gallery, EachQualityOfEquipmentHasItsOwnFrame) {
  constexpr size_t kQualities = 6;
  std::set<std::string> frames;
  for (uint16_t quality = 1; quality <= kQualities; ++quality) {
    frames.insert(lookOf(Thing::of(*createPiece({quality}))).frame);
  }
  EXPECT_EQ(frames.size(), kQualities);
}

// A piece has a star for each divine attribute, and one more if it has the highest quality. The badge is a single
// picture with all stars of a piece.
TEST_F(Gallery, IconOfEquipmentShowsItsGemsAndASingleBadgeForAllStars) {
  constexpr size_t kGemsOfEachPiece = 3, kBadge = 1;
  constexpr uint16_t kUsualQuality = 3, kHighestQuality = 6;
  const auto picturesOnIcon = [](const PieceOptions& piece) {
    const auto icon = engine::Node::create();
    showPiece(icon, *createPiece(piece));
    return icon->find("picture")->children().size();
  };
  EXPECT_EQ(picturesOnIcon({.quality = kUsualQuality, .divineAttributes = 0}), kGemsOfEachPiece);
  EXPECT_EQ(picturesOnIcon({.quality = kUsualQuality, .divineAttributes = 1}), kGemsOfEachPiece + kBadge);
  EXPECT_EQ(picturesOnIcon({.quality = kUsualQuality, .divineAttributes = 2}), kGemsOfEachPiece + kBadge);
  EXPECT_EQ(picturesOnIcon({.quality = kHighestQuality, .divineAttributes = 0}), kGemsOfEachPiece + kBadge);
}

// The pieces must have frames in six colours, and a star for each divine attribute: 0, 1 and 2 stars in each row. The
// last piece must have a third star for the highest quality. Green leaves must fly around the first piece, and orange
// squares must cover parts of the last one.
TEST_F(PicturesToCompareByEye, QualitiesStarsAndEffectsOnIconsOfEquipment) {
  const engine::Node& page = openPage(R"(
      <slice at="240 400" box="460 300" like="panel"/>
      <node name="piece1" at="110 460"/><node name="piece2" at="240 460"/><node name="piece3" at="370 460"/>
      <node name="piece4" at="110 340"/><node name="piece5" at="240 340"/><node name="piece6" at="370 340"/>)");
  for (uint16_t quality = 1; quality <= 6; ++quality) {
    const engine::Ref icon(page.find("piece" + std::to_string(quality)));
    const size_t divineAttributes = (quality - 1) % 3;
    showPiece(icon, *createPiece({.quality = quality, .divineAttributes = divineAttributes}));
  }

  constexpr int kGreenLeaves = 3;  // id of the effect
  constexpr float kSecondsPerFrame = 0.1f;
  const auto leaves = UIExt::EffectNode::create();
  leaves->initializeRepeatEffect(kGreenLeaves, kSecondsPerFrame);
  page.find("piece1")->addChild(leaves);
  const auto orangeSquares = UIExt::MieEffectNode::create(UIExt::MieEffectNode::Orange);
  page.find("piece6")->addChild(orangeSquares);
  run(0.3f);
  saveGalleryPicture("pieces.png");
}

TEST_F(Gallery, ListThatWasPulledPastItsStartReturnsToTheFirstRow) {
  constexpr engine::Point kOnList{200, 500}, kFurtherDown{200, 350};
  const auto list = openPageWithList();
  drag(kOnList, kFurtherDown);
  run(1);
  const engine::Point topOfFirstRow = list->row(0)->toWorldSpace({0, kRowHeight});
  EXPECT_NEAR(topOfFirstRow.y, kTopOfList, 1);
}

// A horizontal table with the portraits of heroes, below the list of openPageWithList.
class TableOfHeroes : public UIExt::CTableViewBaseLayer {
 public:
  TableOfHeroes() {
    SetTableViewinfo(
        {.window = {300, 100}, .at = {90, 100}, .cell = {100, 100}, .direction = engine::Direction::Horizontal});
    InitTableViewLayer();
    table().setEnableAdjust(true);
  }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return 12; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override {
    const auto head = engine::Sprite::create(formatText("texture/wuj/a/wj_a_%04d.png", index % 3 + 1));
    head->setPosition(50, 50);
    cell.addChild(head);
  }
};

// The first picture must show the list pulled down, with a gap above its first row, and the table with a first portrait
// that is cut off. In the second picture, the list must begin with a whole row, and the table with a whole portrait.
TEST_F(PicturesToCompareByEye, ListAndTableDuringADragAndAfterIt) {
  constexpr int kFingerOnTable = 0, kFingerOnList = 1;
  constexpr engine::Point kOnTable{300, 150}, kFurtherLeft{160, 150}, kOnList{200, 500}, kFurtherDown{200, 350};
  openPageWithList();
  page_->addChild(engine::make<TableOfHeroes>());
  auto& touches = engine::director().touches();
  touches.began(kFingerOnTable, kOnTable);
  touches.moved(kFingerOnTable, kFurtherLeft);
  touches.began(kFingerOnList, kOnList);
  touches.moved(kFingerOnList, kFurtherDown);
  saveGalleryPicture("tables_dragged.png");
  touches.ended(kFingerOnTable, kFurtherLeft);
  touches.ended(kFingerOnList, kFurtherDown);
  run(1);
  saveGalleryPicture("tables_at_rest.png");
}

// Creates a text field with two lines. The size of such a field is fixed.
engine::Ref<CTextFieldTTFLayer> createFieldWithTwoLines(engine::Point corner) {
  constexpr int kByteLimit = 256;
  auto field = CTextFieldTTFLayer::create();
  field->SetSizePos({corner, {}});
  field->InitTextFieldInfoWithOutDimensions("", kByteLimit);
  return field;
}

TEST_F(PicturesToCompareByEye, TextFieldWithTwoLinesAndACursor) {
  constexpr engine::Point kCornerOfField{58, 80}, kAfterFirstComma{150, 125};
  const std::string frameAroundField = R"(<slice at="240 105" box="400 80" like="field"/>)";
  engine::Node& page = openPage(frameAroundField);
  const std::string anyTextWithTwoLines = "今晚八点，帮会试炼，请大家准时参加，不要迟到，谢谢各位";
  const auto field = createFieldWithTwoLines(kCornerOfField);
  field->setString(anyTextWithTwoLines);
  page.addChild(field);
  tap(kAfterFirstComma);  // the cursor must appear there
  saveGalleryPicture("text_field.png");
}

// The icons and the strip are in one test, because docs/architecture.md refers to a picture that shows both.
TEST_F(Gallery, IconReplacesThePreviousOneAndStripIgnoresForbiddenCells) {
  constexpr uint64_t kOwnPiece = 77;
  engine::Node& page = openPage(R"(
      <slice at="240 400" box="470 560" like="panel"/>
      <layer name="strip" at="20 150" box="440 100"/>)");
  constexpr uint8_t kOpenGemSlots = 3;
  const auto& equips = tables().equipBaseDataList;
  const auto lastPieceId = static_cast<uint16_t>(equips.rows().back().id);
  auto piece = Data::CEquip::CreateEquip(lastPieceId, kOwnPiece, {}, kOpenGemSlots);
  piece->enhanceLevel = 120;
  piece->gems = {700, 710, 720};
  Data::g_player.Put(std::move(piece));

  std::vector<Thing> things = {{Thing::Item, 500, 1},
                               {Thing::Item, 700, 99999},
                               {Thing::Equip, equips.rows().front().id},
                               Thing::of(*Data::g_player.GetEquip(kOwnPiece)),
                               {Thing::Skill, 1},
                               {Thing::Hero, 12},
                               {Thing::Ingots, 0, INT32_MAX},
                               {Thing::Silver, 0, 250},
                               {Thing::Item, 64999}};  // an unknown item
  for (size_t i = 0; i < things.size(); ++i) {
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(70 + i % 5 * 85), i < 5 ? 600.0f : 500.0f);
    page.addChild(holder);
    showThing(holder, things[i]);
    showThing(holder, things[i]);  // replaces the first icon
    EXPECT_EQ(holder->children().size(), 1u);
  }
  for (int i = 0; i < 4; ++i) {
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(70 + i * 85), 400.0f);
    page.addChild(holder);
    showHead(holder, i < 2 ? HeroLook::of(i + 1, 100, i) : HeroLook::of(8 + i, i * 7));
  }

  constexpr engine::Point kSecondCell{170, 200}, kThirdCell{270, 200};
  constexpr int kForbiddenIndex = 2;  // the third cell
  std::vector<int> chosenCells;
  const auto strip = Strip::createAt(engine::Ref(page.find("strip")), 100, [](int i, bool isChosen) {
    const auto cell = engine::Node::create();
    const auto holder = engine::Node::create();
    holder->setPosition(50, 50);
    cell->addChild(holder);
    showHead(holder, HeroLook::of(10 + i, isChosen ? 1 : 0));
    return cell;
  });
  strip->setChoiceCheck([](int i) { return i != kForbiddenIndex; });
  strip->onChoose([&](int i) { chosenCells.push_back(i); });
  strip->setCount(6);
  tap(kSecondCell);
  tap(kSecondCell);
  tap(kThirdCell);
  EXPECT_THAT(chosenCells, testing::ElementsAre(1)) << "a tap on the chosen or on a forbidden cell has no effect";
  EXPECT_EQ(strip->chosenIndex(), 1);
  saveGalleryPicture("things.png");
}

// Returns the names of all bosses of chapters and noble houses, by the numbers of their figures.
std::map<int, std::set<std::string>> bossNamesByFigure() {
  std::vector<int> missions;
  for (const SChapterBaseData& chapter : tables().chapterBaseDataList) {
    missions.push_back(chapter.bossMission);
  }
  for (const _SNobleBattleData& house : tables().nobleBattleData) {
    missions.push_back(house.missionId);
  }

  std::map<int, std::set<std::string>> names;
  for (const int mission : missions) {
    const auto* fight = tables().missionBaseDataList.GetMissionBaseByID(mission);
    const auto* boss = fight ? tables().monsterBaseDataList.GetMonsterBaseByID(fight->monsters[0].id) : nullptr;
    EXPECT_TRUE(boss) << "mission " << mission << " has no boss";
    if (boss) names[boss->picture].insert(boss->name);
  }
  return names;
}

TEST_F(Gallery, BossesWithDifferentNamesHaveDifferentFigures) {
  for (const auto& [figure, names] : bossNamesByFigure()) {
    EXPECT_THAT(names, testing::SizeIs(1)) << "these bosses have the same figure";
    EXPECT_TRUE(monsterFigure(figure)) << "there is no figure " << figure;
  }
}

// Adds a boss's figure with his name below it to the page. The place 0 is at the top left.
void addFigureWithName(engine::Node& page, int place, int figureNumber, const std::string& name) {
  constexpr int kColumns = 6;
  constexpr float kColumnWidth = 80, kRowHeight = 150;
  constexpr engine::Point kFirstFeet{40, 670}, kNameBelowFeet{0, -16};
  const auto column = static_cast<float>(place % kColumns), row = static_cast<float>(place / kColumns);
  const engine::Point feet = kFirstFeet + engine::Point{column * kColumnWidth, -row * kRowHeight};
  const auto figure = monsterFigure(figureNumber);
  figure->setScale(0.62f);
  figure->play("stand", true);
  figure->setPosition(feet);
  page.addChild(figure);
  const auto label = engine::Label::create(name, "Helvetica", 14);
  label->setOutline({0, 0, 0}, 1);
  label->setPosition(feet + kNameBelowFeet);
  page.addChild(label);
}

// Each figure must fit the name below it. For example, the wolf king (狼王) must be a wolf.
TEST_F(PicturesToCompareByEye, FiguresAndNamesOfAllBosses) {
  engine::Node& page = openPage("");
  int place = 0;
  for (const auto& [figure, names] : bossNamesByFigure()) {
    const std::string& name = *names.begin();  // all bosses with the same figure have the same name
    addFigureWithName(page, place, figure, name);
    ++place;
  }
  saveGalleryPicture("bosses.png");
}

// Tests of the pictures by which players recognise things. Two things may share a picture only if they have the same
// name.
class Icons : public Gallery {
 protected:
  // Checks that each thing has a picture, and that things with different names have different ones.
  void expectOwnPictureForEachName(const std::vector<ThingLook>& looks) {
    std::map<std::string, std::string> namesByPicture;  // keys are the bytes of picture files
    for (const ThingLook& look : looks) {
      std::ifstream file(kContentFolder + "/" + look.picture, std::ios::binary);
      const std::string picture{std::istreambuf_iterator<char>(file), {}};
      EXPECT_FALSE(picture.empty()) << look.name << " has no picture: " << look.picture;
      const auto [firstThing, isNew] = namesByPicture.emplace(picture, look.name);
      EXPECT_EQ(firstThing->second, look.name) << "things with different names have the same picture: " << look.picture;
      if (isNew) looks_.push_back(look);
    }
  }

  // Saves a picture with the icons and names of the things that were checked, for people to look at.
  struct Overview {
    std::string file;
    int iconsPerRow;
  };
  void saveOverviewPicture(const Overview& overview) {
    const int columns = overview.iconsPerRow;
    constexpr float kMargin = 8, kTop = 800 - kMargin, kRowWidth = 480 - 2 * kMargin;
    constexpr float kIconSize = 77, kSpaceBetweenIcons = 4, kNameHeight = 16;
    engine::Node& page = openPage(R"(<slice at="240 400" box="480 800" like="panel"/>)");
    // Each cell is a square for the icon, with the name below it.
    const float cellWidth = kRowWidth / static_cast<float>(columns), cellHeight = cellWidth + kNameHeight;
    const float scale = (cellWidth - kSpaceBetweenIcons) / kIconSize;
    for (size_t i = 0; i < looks_.size(); ++i) {
      const auto cell = engine::Node::create();
      const auto column = static_cast<float>(i % static_cast<size_t>(columns));
      const float row = std::floor(static_cast<float>(i) / static_cast<float>(columns));
      cell->setPosition(kMargin + cellWidth * (column + 0.5f), kTop - cellWidth / 2 - cellHeight * row);
      for (const std::string& picture : {looks_[i].picture, looks_[i].frame}) {
        const auto sprite = picture.empty() ? nullptr : engine::Sprite::create(picture);
        if (!sprite) continue;
        sprite->setScale(scale);
        cell->addChild(sprite);
      }
      const auto name = engine::Label::create(looks_[i].name, "Song Bold", 13);
      name->setColor(onPaper::ink);
      name->setPosition(0, -cellWidth / 2 - 5);
      shrinkToWidth(name, cellWidth - 2);
      cell->addChild(name);
      page.addChild(cell);
    }
    saveGalleryPicture(overview.file);
  }

 private:
  std::vector<ThingLook> looks_;  // one for each picture
};

// Returns the looks of all things in a table.
std::vector<ThingLook> looksOf(Thing::Kind kind, const auto& table) {
  std::vector<ThingLook> looks;
  for (const auto& row : table.rows()) {
    looks.push_back(lookOf({kind, static_cast<int32_t>(row.id)}));
  }
  return looks;
}

TEST_F(Icons, SkillsWithDifferentNamesHaveDifferentPictures) {
  expectOwnPictureForEachName(looksOf(Thing::Skill, tables().skillBaseData));
  saveOverviewPicture({.file = "all_skills.png", .iconsPerRow = 6});
}

// Heart methods and items take their pictures from the same folder, so they could share a picture by mistake.
TEST_F(Icons, ItemsAndHeartMethodsWithDifferentNamesHaveDifferentPictures) {
  std::vector<ThingLook> things = looksOf(Thing::Item, tables().itemBaseDataList);
  std::ranges::copy(looksOf(Thing::HeartMethod, tables().heartPracticeData), std::back_inserter(things));
  expectOwnPictureForEachName(things);
  saveOverviewPicture({.file = "all_items.png", .iconsPerRow = 10});
}

TEST_F(Icons, EquipmentWithDifferentNamesHasDifferentPictures) {
  expectOwnPictureForEachName(looksOf(Thing::Equip, tables().equipBaseDataList));
  saveOverviewPicture({.file = "all_equipment.png", .iconsPerRow = 10});
}

// Returns the captions and pictures of all buttons on the hub and in its bars.
std::vector<ThingLook> looksOfHubButtons() {
  std::vector<ThingLook> looks;
  for (const HubButton& button : hubButtons()) {
    const bool hasOwnLook = button.picture && button.caption;  // buildings and buttons in layouts have none here
    if (hasOwnLook) looks.push_back({.name = GameString(button.caption), .picture = hubPicture(button.picture)});
  }
  for (const auto& [name, picture] :
       std::initializer_list<std::pair<const char*, const char*>>{{"首充", "picture/pic_firstCharge"},
                                                                  {"成长", "picture/grow_gift_icon"},
                                                                  {"福利", "picture/btn_welfare"},
                                                                  {"排行", "picture/btn_rank"},
                                                                  {"快速战斗", "picture/btn_quick"},
                                                                  {"统计", "picture/btn_count"},
                                                                  {"江湖图", "picture/btn_map"},
                                                                  {"主页", "kit/tab_home"},
                                                                  {"战斗", "kit/tab_battle"},
                                                                  {"英雄", "kit/tab_heroes"},
                                                                  {"背包", "kit/tab_bag"},
                                                                  {"武功", "kit/tab_skills"},
                                                                  {"物品", "kit/tab_items"}}) {
    looks.push_back({.name = name, .picture = formatText("texture/%s.png", picture)});
  }
  return looks;
}

TEST_F(Icons, HubButtonsWithDifferentNamesHaveDifferentPictures) {
  expectOwnPictureForEachName(looksOfHubButtons());
  saveOverviewPicture({.file = "all_hub_buttons.png", .iconsPerRow = 5});
}

TEST_F(Gallery, TabCreatesItsContentOnceAndHidesItWhileAnotherTabIsChosen) {
  engine::Node& page = openPage(R"(
      <button name="tab0" at="100 600" like="button"/><button name="tab1" at="300 600" like="button"/>)");
  const auto button = [&](const char* name) { return engine::cast<engine::Button>(engine::Ref(page.find(name))); };
  int createdContents = 0;
  Tabs tabs;
  for (const char* name : {"tab0", "tab1"}) {
    tabs.add(button(name), [&createdContents] {
      ++createdContents;
      return engine::Node::create();
    });
  }
  tabs.choose(0);
  EXPECT_EQ(createdContents, 1) << "the other tab must create its content only when it is chosen";
  tap("tab1");
  tap("tab0");
  tap("tab1");
  EXPECT_EQ(createdContents, 2) << "a tab must keep its content for the next time";
  EXPECT_EQ(tabs.chosenIndex(), 1);
  EXPECT_FALSE(tabs.content(0)->isVisible());
  EXPECT_TRUE(tabs.content(1)->isVisible());
}

}  // namespace
}  // namespace Halvorn
