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
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "engine/Layout.h"
#include "tests/game/HubTest.h"
#include "tests/support/Places.h"

namespace Halvorn {
namespace {

// Pictures of what the screens share, to look at beside those of the gallery.
class Gallery : public HubTest {
 protected:
  void TearDown() override {
    if (page_) page_->removeFromParent();
    HubTest::TearDown();
  }

  // Shows a page without bars, and on it these elements.
  engine::Node& openPage(const std::string& elements) {
    root()->HideBars();
    const std::string ground = R"(<sprite at="240 400" picture="texture/pic/login.png"/>)";
    page_ = engine::parseLayout("<layer>" + ground + elements + "</layer>", "gallery");
    root()->addChild(page_);
    return *page_;
  }

 private:
  engine::Ref<engine::Node> page_;
};

TEST_F(Gallery, TipsRiseOverThePage) {
  constexpr uint32_t kRefusals[] = {876, 1333, 462};
  addLead(900);
  goHome(12);
  for (const uint32_t text : kRefusals) {
    showTip(text);
  }
  run(0.8f);
  saveGalleryPicture("tips.png");
  for (const uint32_t text : kRefusals) {
    EXPECT_TRUE(wasTipShown(text)) << text;
  }
  run(3);

  g_InitTipsMulLayer();
  ShowTipLines({{"金疮药 +3", TipLine::Gain}, {"银两 +500", TipLine::Gain}, {"经验 +1200", TipLine::Gain}});
  run(0.6f);
  saveGalleryPicture("tip_list.png");

  Data::CHero hero;
  hero.properties.fill(100);
  const auto before = hero.properties;
  for (const auto& [property, change] : {std::pair{0, 35.0f}, {1, 12.0f}, {7, 20.0f}, {8, -12.0f}, {19, 0.05f}}) {
    hero.properties[static_cast<size_t>(property)] += change;
  }
  ShowUpdateProp(hero, before);
  run(0.8f);
  saveGalleryPicture("property_report.png");
}

TEST_F(Gallery, TheGuideSpeaksAndPoints) {
  goHome(1);
  g_guide.bIsFirstStep = false;
  startGuideStep(2001);
  saveGalleryPicture("guide_speaks.png");
  const SFreshmanGuide* step = tables().freshmanGuideData.getFreshmanGuideInfo(2001);
  ASSERT_TRUE(step);
  const engine::Point place{static_cast<float>(step->fingerX), static_cast<float>(step->fingerY)};
  const auto points = [&] {
    return std::ranges::any_of(g_pGrayBackground->children(), [&](const auto& child) {
      return child->isVisible() && child->position() == place && child->size().width > 0;
    });
  };
  EXPECT_EQ(text("mDescription"), step->text);
  EXPECT_TRUE(find("mTutor"));
  EXPECT_FALSE(points());
  tap(engine::Point{240, 500});
  saveGalleryPicture("guide_points.png");
  EXPECT_FALSE(find("mTutor"));
  EXPECT_TRUE(points());
  tap("mBtnClose");
  saveGalleryPicture("confirm_box.png");
  tap("mBtnBuy");
  EXPECT_FALSE(g_pGrayBackground) << "the rest is left out";
}

TEST_F(Gallery, NobodyWaitsLongerThanTwelveSeconds) {
  Server server;
  connectTo(server);
  GameNet::g_gsServerList.resize(1);
  root()->LoginStep();
  goHome(12);
  GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond);
  run(1.1f);
  saveGalleryPicture("wait_after_1s.png");
  run(10.7f);
  EXPECT_FALSE(wasTipShown(277));
  EXPECT_EQ(shownPage(), Page::Hub);
  run(0.6f);
  EXPECT_TRUE(wasTipShown(277));
  EXPECT_EQ(shownPage(), Page::FirstLogin);
  saveGalleryPicture("wait_after_12s.png");

  // When the server still talks, only this answer is missing.
  goHome(12);
  GameNet::Request(10, 1).Send(GameNet::Wait::SpinnerAfterSecond);
  receive(10, 5, peer::Body().u8(0));
  run(12.4f);
  EXPECT_TRUE(wasTipShown(1999));
  EXPECT_EQ(Data::g_Loading, 0);
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(Gallery, BannersFillWhatAWideWindowLeaves) {
  goHome(12);
  engine::View& view = engine::director().view();
  view.resize(1280, 800);
  saveGalleryPicture("letterbox.png");
  ASSERT_TRUE(engine::director().saveScreenshot(folder_.path / "wide.png"));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> picture(IMG_Load((folder_.path / "wide.png").c_str()),
                                                                     SDL_FreeSurface);
  view.resize(480, 800);
  ASSERT_TRUE(picture);
  // From the window's edges to the game's, no column is left black.
  for (const int x : {0, 200, 399, 880, 1080, 1279}) {
    int painted = 0;
    for (int y = 0; y < 800; ++y) {
      const auto* pixel = static_cast<const uint8_t*>(picture->pixels) + y * picture->pitch + 3 * x;
      painted += pixel[0] + pixel[1] + pixel[2] > 0;
    }
    EXPECT_GT(painted, 700) << x;
  }
}

TEST_F(Gallery, PiecesShowTheirQualityStarsAndGems) {
  engine::Node& page = openPage(R"(<slice at="240 400" box="460 300" like="panel"/>)");
  std::set<std::string> frames;
  for (uint16_t quality = 1; quality <= 6; ++quality) {
    const auto piece = Data::CEquip::CreateEquip(100 + quality, quality, {});
    piece->openGemSlots = 3;
    piece->gems = {700, 710, 720};
    const int stars = quality % 3;
    for (int i = 0; i < stars; ++i) {
      piece->divine[static_cast<size_t>(i)] = 1;
    }
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(110 + (quality - 1) % 3 * 130), quality > 3 ? 340.0f : 460.0f);
    page.addChild(holder);
    showPiece(holder, *piece);
    frames.insert(lookOf(Thing::of(*piece)).frame);
    EXPECT_EQ(holder->find("picture")->children().size(), 3u + (stars > 0 || piece->GetBase()->star > 0))
        << "gems, and a badge with the stars";
  }
  EXPECT_EQ(frames.size(), 6u);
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

class Faces : public UIExt::CTableViewBaseLayer {
  int numberOfCellsInTableView(engine::TableView*) override { return 12; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override {
    const auto face = engine::Sprite::create(formatText("texture/wuj/a/wj_a_%04d.png", index % 3 + 1));
    face->setPosition(50, 50);
    cell.addChild(face);
  }
};

TEST_F(Gallery, ATableIsDraggedAndAListPulledPastItsEnd) {
  engine::Node& page = openPage(R"(
      <slice at="240 500" box="460 480" like="panel"/>
      <layer name="list" at="40 300" box="400 400"/>)");
  const auto rows = RowList::createAt(engine::Ref(page.find("list")), 60, [](int index) {
    const auto row = engine::Sprite::create("texture/pic/bg_select_cell.png");
    row->setAnchor(0, 0);
    const auto number = engine::Label::create(std::to_string(index));
    number->setPosition(200, 30);
    row->addChild(number);
    return row;
  });
  rows->setCount(20);
  const auto faces = engine::make<Faces>();
  faces->SetTableViewinfo(
      {.window = {300, 100}, .at = {90, 100}, .cell = {100, 100}, .direction = engine::Direction::Horizontal});
  faces->InitTableViewLayer();
  faces->table().setEnableAdjust(true);
  page.addChild(faces);

  auto& touches = engine::director().touches();
  touches.began(0, {300, 150});
  touches.moved(0, {160, 150});
  touches.began(1, {200, 500});
  touches.moved(1, {200, 350});
  saveGalleryPicture("tables_dragged.png");
  touches.ended(0, {160, 150});
  touches.ended(1, {200, 350});
  run(1);
  saveGalleryPicture("tables_at_rest.png");
  EXPECT_NEAR(rows->row(0)->toWorldSpace({0, 60}).y, 700, 1) << "back at the top";
}

TEST_F(Gallery, ACursorStandsInATextOfTwoLines) {
  engine::Node& page = openPage(R"(<slice at="240 105" box="400 80" like="field"/>)");
  const auto input = CTextFieldTTFLayer::create();
  input->SetSizePos({{58, 80}, {}});
  input->InitTextFieldInfoWithOutDimensions("", 256);
  input->setString("今晚八点，帮会试炼，请大家准时参加，不要迟到，谢谢各位");
  page.addChild(input);
  tap(engine::Point{150, 125});
  saveGalleryPicture("text_field.png");
}

TEST_F(Gallery, ThingsAndHeroesTellWhatTheyAre) {
  engine::Node& page = openPage(R"(
      <slice at="240 400" box="470 560" like="panel"/>
      <layer name="strip" at="20 150" box="440 100"/>)");
  const auto& equips = tables().equipBaseDataList;
  auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(equips.rows().back().id), 77, {}, 3);
  piece->enhanceLevel = 120;
  piece->gems = {700, 710, 720};
  Data::g_player.Put(std::move(piece));

  std::vector<Thing> things = {{Thing::Item, 500, 1},
                               {Thing::Item, 700, 99999},
                               {Thing::Equip, equips.rows().front().id},
                               Thing::of(*Data::g_player.GetEquip(77)),
                               {Thing::Skill, 1},
                               {Thing::Hero, 12},
                               {Thing::Ingots, 0, 2147483647},
                               {Thing::Silver, 0, 250},
                               {Thing::Item, 64999}};
  for (size_t i = 0; i < things.size(); ++i) {
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(70 + i % 5 * 85), i < 5 ? 600.0f : 500.0f);
    page.addChild(holder);
    showThing(holder, things[i]);
    showThing(holder, things[i]);  // in place of the first
    EXPECT_EQ(holder->children().size(), 1u);
  }
  for (int i = 0; i < 4; ++i) {
    const auto holder = engine::Node::create();
    holder->setPosition(static_cast<float>(70 + i * 85), 400.0f);
    page.addChild(holder);
    showHead(holder, i < 2 ? HeroLook::of(i + 1, 100, i) : HeroLook::of(8 + i, i * 7));
  }
  std::vector<int> chosen;
  const auto strip = Strip::createAt(engine::Ref(page.find("strip")), 100, [](int i, bool isChosen) {
    const auto cell = engine::Node::create();
    const auto holder = engine::Node::create();
    holder->setPosition(50, 50);
    cell->addChild(holder);
    showHead(holder, HeroLook::of(10 + i, isChosen ? 1 : 0));
    return cell;
  });
  strip->setChoiceCheck([](int i) { return i != 2; });
  strip->onChoose([&](int i) { chosen.push_back(i); });
  strip->setCount(6);
  tap(engine::Point{170, 200});
  tap(engine::Point{170, 200});  // chosen already
  tap(engine::Point{270, 200});  // refused
  EXPECT_THAT(chosen, testing::ElementsAre(1));
  EXPECT_EQ(strip->chosenIndex(), 1);
  saveGalleryPicture("things.png");
}

// All of them side by side: nobody borrows the looks of another.
TEST_F(Gallery, EachBossHasLooksOfItsOwn) {
  engine::Node& page = openPage("");
  std::map<int, std::string> bosses;  // by figure
  const auto meet = [&](int mission) {
    const auto* fight = tables().missionBaseDataList.GetMissionBaseByID(mission);
    const auto* boss = fight ? tables().monsterBaseDataList.GetMonsterBaseByID(fight->monsters[0].id) : nullptr;
    ASSERT_TRUE(boss) << mission;
    const auto [known, isNew] = bosses.try_emplace(boss->picture, boss->name);
    EXPECT_EQ(known->second, boss->name);
    if (!isNew) return;
    const auto figure = monsterFigure(boss->picture);
    ASSERT_TRUE(figure) << boss->name;
    constexpr int kColumns = 6;
    const auto place = static_cast<int>(bosses.size()) - 1;
    const engine::Point feet{40 + 80 * static_cast<float>(place % kColumns),
                             670 - 150 * static_cast<float>(place / kColumns)};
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
    meet(chapter.bossMission);
  }
  for (const _SNobleBattleData& house : tables().nobleBattleData) {
    meet(house.missionId);
  }
  run(0.1f);
  saveGalleryPicture("bosses.png");
}

// Everything of a kind side by side: nobody may take one for another.
class Collection : public Gallery {
 protected:
  void add(const ThingLook& look) {
    std::ifstream file(kContentFolder + "/" + look.picture, std::ios::binary);
    const std::string picture{std::istreambuf_iterator<char>(file), {}};
    EXPECT_FALSE(picture.empty()) << look.name << " has no picture: " << look.picture;
    const auto [first, isNew] = names_.emplace(picture, look.name);
    EXPECT_EQ(first->second, look.name) << "share a picture: " << look.picture;
    if (isNew) looks_.push_back(look);
  }

  void saveAll(const std::string& file, int columns) {
    constexpr float kSize = 77, kName = 16, kAround = 8;
    engine::Node& page = openPage(R"(<slice at="240 400" box="480 800" like="panel"/>)");
    const float width = 464 / static_cast<float>(columns), scale = (width - 4) / kSize, height = width + kName;
    for (size_t i = 0; i < looks_.size(); ++i) {
      const auto cell = engine::Node::create();
      const auto column = static_cast<float>(i % static_cast<size_t>(columns));
      const float row = std::floor(static_cast<float>(i) / static_cast<float>(columns));
      cell->setPosition(kAround + width * (column + 0.5f), 792 - width / 2 - height * row);
      for (const std::string& picture : {looks_[i].picture, looks_[i].frame}) {
        const auto sprite = picture.empty() ? nullptr : engine::Sprite::create(picture);
        if (!sprite) continue;
        sprite->setScale(scale);
        cell->addChild(sprite);
      }
      const auto name = engine::Label::create(looks_[i].name, "Song Bold", 13);
      name->setColor(onPaper::ink);
      name->setPosition(0, -width / 2 - 5);
      shrinkToWidth(name, width - 2);
      cell->addChild(name);
      page.addChild(cell);
    }
    saveGalleryPicture(file);
  }

 private:
  std::vector<ThingLook> looks_;
  std::map<std::string, std::string> names_;  // by picture
};

TEST_F(Collection, SkillsLookDifferent) {
  for (const auto& skill : tables().skillBaseData.rows()) {
    add(lookOf({Thing::Skill, static_cast<int32_t>(skill.id)}));
  }
  saveAll("all_skills.png", 6);
}

TEST_F(Collection, ItemsLookDifferent) {
  for (const auto& item : tables().itemBaseDataList.rows()) {
    add(lookOf({Thing::Item, static_cast<int32_t>(item.id)}));
  }
  for (const auto& method : tables().heartPracticeData.rows()) {
    add(lookOf({Thing::HeartMethod, static_cast<int32_t>(method.id)}));
  }
  saveAll("all_items.png", 10);
}

TEST_F(Collection, EquipmentLooksDifferent) {
  for (const auto& piece : tables().equipBaseDataList.rows()) {
    add(lookOf({Thing::Equip, static_cast<int32_t>(piece.id)}));
  }
  saveAll("all_equipment.png", 10);
}

TEST_F(Collection, ButtonsOfTheHubLookDifferent) {
  for (const HubButton& button : hubButtons()) {
    if (button.picture && button.caption) {
      add({.name = GameString(button.caption), .picture = hubPicture(button.picture)});
    }
  }
  // Those that stand in the layouts, and what lies below them.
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
    add({.name = name, .picture = formatText("texture/%s.png", picture)});
  }
  saveAll("all_hub_buttons.png", 5);
}

TEST_F(Gallery, OneOfTheTabsIsShownAndKeepsItsState) {
  engine::Node& page = openPage(R"(
      <button name="one" at="100 600" like="button" text="One"/><button name="two" at="300 600" like="button" text="Two"/>)");
  const auto button = [&](const char* name) { return engine::cast<engine::Button>(engine::Ref(page.find(name))); };
  int made = 0;
  Tabs tabs;
  for (const char* name : {"one", "two"}) {
    tabs.add(button(name), [&made] {
      ++made;
      return engine::Node::create();
    });
  }
  tabs.choose(0);
  EXPECT_EQ(made, 1);
  tap("two");
  tap("one");
  tap("two");
  EXPECT_EQ(made, 2);
  EXPECT_EQ(tabs.chosenIndex(), 1);
  EXPECT_FALSE(tabs.content(0)->isVisible());
  EXPECT_TRUE(tabs.content(1)->isVisible());
}

}  // namespace
}  // namespace Halvorn
