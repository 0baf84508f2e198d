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

// Tests of parts that many screens share, such as tips and icons. They also save pictures of these parts, for people to
// look at.
class Gallery : public HubTest {
 protected:
  void TearDown() override {
    if (page_) page_->removeFromParent();
    HubTest::TearDown();
  }

  // Shows a page with these layout elements above a background picture, and hides the bars.
  engine::Node& openPage(const std::string& elements) {
    root()->HideBars();
    const std::string background = R"(<sprite at="240 400" picture="texture/pic/login.png"/>)";
    page_ = engine::parseLayout("<layer>" + background + elements + "</layer>", "gallery");
    root()->addChild(page_);
    return *page_;
  }

 private:
  engine::Ref<engine::Node> page_;
};

TEST_F(Gallery, FloatingTipsAppearAboveThePage) {
  constexpr uint32_t kAnyTextIds[] = {876, 1333, 462};
  addLeadHero(900);  // only for the pictures
  openHub(12);
  for (const uint32_t textId : kAnyTextIds) {
    showTip(textId);
  }
  run(0.8f);
  saveGalleryPicture("tips.png");
  for (const uint32_t textId : kAnyTextIds) {
    EXPECT_TRUE(wasTipShown(textId)) << textId;
  }
}

TEST_F(Gallery, PicturesOfListsWithGainsAndChangedProperties) {
  constexpr size_t kLessDamage = 19;  // property that reduces damage, as a fraction
  addLeadHero(900);                   // only for the pictures
  openHub(12);
  g_InitTipsMulLayer();  // creates the list
  ShowTipLines({{"金疮药 +3", TipLine::Gain}, {"银两 +500", TipLine::Gain}, {"经验 +1200", TipLine::Gain}});
  run(0.6f);
  saveGalleryPicture("tip_list.png");

  Data::CHero hero;
  hero.properties.fill(100);
  const auto formerProperties = hero.properties;
  hero.properties[Data::PROPERTY_STRENGTH] += 35;
  hero.properties[Data::PROPERTY_AGILITY] += 12;
  hero.properties[Data::PROPERTY_LIFE] += 20;
  hero.properties[Data::PROPERTY_ENERGY] -= 12;
  hero.properties[kLessDamage] += 0.05f;
  ShowUpdateProp(hero, formerProperties);
  run(0.8f);
  saveGalleryPicture("property_report.png");
}

TEST_F(Gallery, GuideSpeaksThenPointsAndCanBeSkipped) {
  constexpr uint16_t kFirstStep = 2001;
  constexpr engine::Point kMiddleOfPage{240, 500};
  constexpr const char* kSkipButton = "mBtnClose";
  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(kFirstStep);
  ASSERT_TRUE(step);
  const engine::Point fingerPosition{static_cast<float>(step->fingerX), static_cast<float>(step->fingerY)};
  const auto isFingerVisible = [&] {
    return std::ranges::any_of(g_pGrayBackground->children(), [&](const auto& child) {
      return child->isVisible() && child->position() == fingerPosition && child->size().width > 0;
    });
  };

  openHub(1);
  setGuidePhase(GuidePhase::Speaking);
  startGuideStep(kFirstStep);
  saveGalleryPicture("guide_speaks.png");
  EXPECT_EQ(text("mDescription"), step->text);
  EXPECT_TRUE(find("mTutor"));
  EXPECT_FALSE(isFingerVisible()) << "the tutor must finish his speech first";

  tap(kMiddleOfPage);
  saveGalleryPicture("guide_points.png");
  EXPECT_FALSE(find("mTutor"));
  EXPECT_TRUE(isFingerVisible());

  tap(kSkipButton);
  saveGalleryPicture("confirm_box.png");
  tap(kYesButton);
  EXPECT_FALSE(g_pGrayBackground) << "the guide must close when the player skips the rest of the sequence";
}

// Twelve seconds after a request, the player stops waiting for its reply. If no other message has arrived either, the
// connection is lost.
TEST_F(Gallery, PlayerReturnsToTheLoginOnlyIfNoMessageArrivesDuringTheWait) {
  constexpr uint32_t kConnectionTimedOut = 277, kReplyMissing = 1999;  // text ids of tips
  constexpr peer::MessageId kOtherMessage{10, 5};                      // not the reply to RequestOpponents
  const auto requestOpponents = [] { makeRequest(message::RequestOpponents).Send(GameNet::Wait::SpinnerAfterSecond); };
  Server server;  // never replies
  connectTo(server);
  GameNet::g_gsServerList.resize(1);  // without a server list, no login page opens
  root()->LoginStep();

  openHub(12);
  requestOpponents();
  run(1.1f);
  saveGalleryPicture("wait_after_1s.png");
  run(10.7f);
  EXPECT_FALSE(wasTipShown(kConnectionTimedOut)) << "less than twelve seconds have passed";
  EXPECT_EQ(shownPage(), Page::Hub);
  run(0.6f);
  EXPECT_TRUE(wasTipShown(kConnectionTimedOut)) << "more than twelve seconds have passed";
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  saveGalleryPicture("wait_after_12s.png");

  openHub(12);
  requestOpponents();
  receive(kOtherMessage, peer::Body().u8(0));
  run(12.4f);
  EXPECT_TRUE(wasTipShown(kReplyMissing));
  EXPECT_TRUE(isWaitOver());
  EXPECT_EQ(shownPage(), Page::Hub) << "the connection works, and only the reply is missing";
}

TEST_F(Gallery, BannersFillTheSpaceBesideTheGameInAWideWindow) {
  constexpr int kWindowWidth = 1280, kWindowHeight = 800, kBytesPerPixel = 3;
  openHub(12);
  engine::View& view = engine::director().view();
  view.resize(kWindowWidth, kWindowHeight);
  saveGalleryPicture("letterbox.png");
  ASSERT_TRUE(engine::director().saveScreenshot(folder_.path / "wide.png"));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load((folder_.path / "wide.png").c_str()),
                                                                     SDL_FreeSurface);
  view.resize(480, 800);
  ASSERT_TRUE(picture);

  const auto colouredPixelsInColumn = [&](int x) {
    int colouredPixels = 0;
    for (int y = 0; y < kWindowHeight; ++y) {
      const auto* pixel = static_cast<const uint8_t*>(picture->pixels) + y * picture->pitch + kBytesPerPixel * x;
      const bool isBlack = pixel[0] + pixel[1] + pixel[2] == 0;
      if (!isBlack) ++colouredPixels;
    }
    return colouredPixels;
  };
  constexpr int kGameWidth = 480, kFirstColumnOfGame = (kWindowWidth - kGameWidth) / 2;
  constexpr int kFirstColumnAfterGame = kFirstColumnOfGame + kGameWidth;
  constexpr int kMostBlackPixels = kWindowHeight / 8;  // the pictures of the banners may have black parts
  for (const int x : {0, 200, kFirstColumnOfGame - 1, kFirstColumnAfterGame, 1080, kWindowWidth - 1}) {
    EXPECT_GT(colouredPixelsInColumn(x), kWindowHeight - kMostBlackPixels) << "a banner must cover column " << x;
  }
}

TEST_F(Gallery, IconOfEquipmentShowsQualityStarsAndGems) {
  constexpr uint8_t kGems = 3;
  engine::Node& page = openPage(R"(<slice at="240 400" box="460 300" like="panel"/>)");
  std::set<std::string> frames;
  for (uint16_t quality = 1; quality <= 6; ++quality) {
    // The pieces 101 to 106 have the qualities 1 to 6.
    const auto piece = Data::CEquip::CreateEquip(100 + quality, quality);
    piece->openGemSlots = kGems;
    piece->gems = {700, 710, 720};
    const size_t divineAttributes = quality % 3;  // 0, 1 or 2
    for (size_t i = 0; i < divineAttributes; ++i) {
      piece->divine[i] = 1;
    }
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(110 + (quality - 1) % 3 * 130), quality > 3 ? 340.0f : 460.0f);
    page.addChild(holder);
    showPiece(holder, *piece);
    frames.insert(lookOf(Thing::of(*piece)).frame);

    // A piece has a star for each divine attribute, and some pieces always have one more. A single badge shows all
    // stars.
    const bool hasStars = divineAttributes > 0 || piece->GetBase()->star > 0;
    const size_t expectedPictures = hasStars ? kGems + 1 : kGems;
    EXPECT_EQ(holder->find("picture")->children().size(), expectedPictures) << "quality " << quality;
  }
  EXPECT_EQ(frames.size(), 6u) << "each of the six qualities must have its own frame";

  // Adds two effects that can play over equipment. They are only for the picture.
  const auto effect = UIExt::EffectNode::create();
  effect->setPosition(110, 460);
  effect->initializeRepeatEffect(3, 0.1f);
  page.addChild(effect);
  const auto glow = UIExt::MieEffectNode::create(UIExt::MieEffectNode::Orange);
  glow->setPosition(370, 340);
  page.addChild(glow);
  run(0.3f);
  saveGalleryPicture("pieces.png");
}

// A horizontal table of heroes' heads, which is only for the pictures.
class Heads : public UIExt::CTableViewBaseLayer {
  int numberOfCellsInTableView(engine::TableView*) override { return 12; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override {
    const auto head = engine::Sprite::create(formatText("texture/wuj/a/wj_a_%04d.png", index % 3 + 1));
    head->setPosition(50, 50);
    cell.addChild(head);
  }
};

TEST_F(Gallery, ListThatWasPulledPastItsStartReturnsToTheFirstRow) {
  constexpr float kTopOfList = 700, kRowHeight = 60;
  engine::Node& page = openPage(R"(
      <slice at="240 500" box="460 480" like="panel"/>
      <layer name="list" at="40 300" box="400 400"/>)");
  const auto rows = RowList::createAt(engine::Ref(page.find("list")), kRowHeight, [](int index) {
    const auto row = engine::Sprite::create("texture/pic/bg_select_cell.png");
    row->setAnchor(0, 0);
    const auto number = engine::Label::create(std::to_string(index));
    number->setPosition(200, 30);
    row->addChild(number);
    return row;
  });
  rows->setCount(20);

  // Adds a second table, which is only for the pictures.
  const auto heads = engine::make<Heads>();
  heads->SetTableViewinfo(
      {.window = {300, 100}, .at = {90, 100}, .cell = {100, 100}, .direction = engine::Direction::Horizontal});
  heads->InitTableViewLayer();
  heads->table().setEnableAdjust(true);
  page.addChild(heads);

  constexpr int kFingerOnHeads = 0, kFingerOnList = 1;
  constexpr engine::Point kHeads{300, 150}, kLeftOnHeads{160, 150}, kList{200, 500}, kFurtherDown{200, 350};
  auto& touches = engine::director().touches();
  touches.began(kFingerOnHeads, kHeads);
  touches.moved(kFingerOnHeads, kLeftOnHeads);
  touches.began(kFingerOnList, kList);
  touches.moved(kFingerOnList, kFurtherDown);
  saveGalleryPicture("tables_dragged.png");
  touches.ended(kFingerOnHeads, kLeftOnHeads);
  touches.ended(kFingerOnList, kFurtherDown);
  run(1);
  saveGalleryPicture("tables_at_rest.png");
  const engine::Point topOfFirstRow = rows->row(0)->toWorldSpace({0, kRowHeight});
  EXPECT_NEAR(topOfFirstRow.y, kTopOfList, 1);
}

TEST_F(Gallery, PictureOfATextFieldWithTwoLinesAndACursor) {
  engine::Node& page = openPage(R"(<slice at="240 105" box="400 80" like="field"/>)");
  const auto input = CTextFieldTTFLayer::create();
  input->SetSizePos({{58, 80}, {}});
  input->InitTextFieldInfoWithOutDimensions("", 256);
  input->setString("今晚八点，帮会试炼，请大家准时参加，不要迟到，谢谢各位");
  page.addChild(input);
  tap(engine::Point{150, 125});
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

TEST_F(Gallery, BossesWithDifferentNamesHaveDifferentFigures) {
  engine::Node& page = openPage("");
  std::map<int, std::string> namesByFigure;

  // Checks that the boss of a mission has a figure of his own. Adds the figure and his name to the page, unless he has
  // already appeared in another mission.
  const auto addBossOf = [&](int mission) {
    const auto* fight = tables().missionBaseDataList.GetMissionBaseByID(mission);
    const auto* boss = fight ? tables().monsterBaseDataList.GetMonsterBaseByID(fight->monsters[0].id) : nullptr;
    ASSERT_TRUE(boss) << "mission " << mission << " has no boss";
    const auto [firstBoss, isNew] = namesByFigure.try_emplace(boss->picture, boss->name);
    EXPECT_EQ(firstBoss->second, boss->name) << "bosses with different names must have different figures";
    if (!isNew) return;
    const auto figure = monsterFigure(boss->picture);
    ASSERT_TRUE(figure) << boss->name << " has no figure";

    constexpr int kColumns = 6;
    const int index = static_cast<int>(namesByFigure.size()) - 1;
    const engine::Point feet{40 + 80 * static_cast<float>(index % kColumns),
                             670 - 150 * static_cast<float>(index / kColumns)};
    figure->setScale(0.62f);
    figure->play("stand", true);
    figure->setPosition(feet);
    page.addChild(figure);
    const auto name = engine::Label::create(boss->name, "Helvetica", 14);
    name->setOutline({0, 0, 0}, 1);
    name->setPosition(feet - engine::Point{0, 16});
    page.addChild(name);
  };
  for (const SChapterBaseData& chapter : tables().chapterBaseDataList) {
    addBossOf(chapter.bossMission);
  }
  for (const _SNobleBattleData& house : tables().nobleBattleData) {
    addBossOf(house.missionId);
  }
  run(0.1f);
  saveGalleryPicture("bosses.png");
}

// Tests of the pictures by which players recognise things. Two things may share a picture only if they have the same
// name.
class Icons : public Gallery {
 protected:
  // Checks that the thing has a picture, and that no thing with another name has the same one. Remembers the thing for
  // savePictureOfAll.
  void expectOwnPicture(const ThingLook& look) {
    std::ifstream file(kContentFolder + "/" + look.picture, std::ios::binary);
    const std::string picture{std::istreambuf_iterator<char>(file), {}};
    EXPECT_FALSE(picture.empty()) << look.name << " has no picture: " << look.picture;
    const auto [firstThing, isNew] = namesByPicture_.emplace(picture, look.name);
    EXPECT_EQ(firstThing->second, look.name) << "things with different names have the same picture: " << look.picture;
    if (isNew) looks_.push_back(look);
  }

  // Saves a picture with the icons and names of all checked things. Each row has `columns` of them.
  void savePictureOfAll(const std::string& file, int columns) {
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
    saveGalleryPicture(file);
  }

 private:
  std::vector<ThingLook> looks_;
  std::map<std::string, std::string> namesByPicture_;  // keys are the bytes of picture files
};

TEST_F(Icons, SkillsWithDifferentNamesHaveDifferentPictures) {
  for (const auto& skill : tables().skillBaseData.rows()) {
    expectOwnPicture(lookOf({Thing::Skill, static_cast<int32_t>(skill.id)}));
  }
  savePictureOfAll("all_skills.png", 6);
}

TEST_F(Icons, ItemsWithDifferentNamesHaveDifferentPictures) {
  for (const auto& item : tables().itemBaseDataList.rows()) {
    expectOwnPicture(lookOf({Thing::Item, static_cast<int32_t>(item.id)}));
  }
  for (const auto& method : tables().heartPracticeData.rows()) {
    expectOwnPicture(lookOf({Thing::HeartMethod, static_cast<int32_t>(method.id)}));
  }
  savePictureOfAll("all_items.png", 10);
}

TEST_F(Icons, EquipmentWithDifferentNamesHasDifferentPictures) {
  for (const auto& piece : tables().equipBaseDataList.rows()) {
    expectOwnPicture(lookOf({Thing::Equip, static_cast<int32_t>(piece.id)}));
  }
  savePictureOfAll("all_equipment.png", 10);
}

TEST_F(Icons, ButtonsOfTheHubWithDifferentNamesHaveDifferentPictures) {
  for (const HubButton& button : hubButtons()) {
    if (button.picture && button.caption) {
      expectOwnPicture({.name = GameString(button.caption), .picture = hubPicture(button.picture)});
    }
  }
  // Other buttons of the hub are in layouts, and not in the table of hub buttons.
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
    expectOwnPicture({.name = name, .picture = formatText("texture/%s.png", picture)});
  }
  savePictureOfAll("all_hub_buttons.png", 5);
}

TEST_F(Gallery, TabCreatesItsContentOnceAndHidesItWhileAnotherTabIsChosen) {
  engine::Node& page = openPage(R"(
      <button name="one" at="100 600" like="button" text="One"/><button name="two" at="300 600" like="button" text="Two"/>)");
  const auto button = [&](const char* name) { return engine::cast<engine::Button>(engine::Ref(page.find(name))); };
  int createdContents = 0;
  Tabs tabs;
  for (const char* name : {"one", "two"}) {
    tabs.add(button(name), [&createdContents] {
      ++createdContents;
      return engine::Node::create();
    });
  }
  tabs.choose(0);
  EXPECT_EQ(createdContents, 1) << "the other tab must create its content only when it is chosen";
  tap("two");
  tap("one");
  tap("two");
  EXPECT_EQ(createdContents, 2) << "a tab must keep its content for the next time";
  EXPECT_EQ(tabs.chosenIndex(), 1);
  EXPECT_FALSE(tabs.content(0)->isVisible());
  EXPECT_TRUE(tabs.content(1)->isVisible());
}

}  // namespace
}  // namespace Halvorn
