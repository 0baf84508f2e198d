#include <SDL_mixer.h>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/BorderLayer.h"
#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/RolesAnimations.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/Tools.h"
#include "Classes/Extern/CircleBy.h"
#include "Classes/Extern/EffectNode.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Audio.h"
#include "tests/game/GameTest.h"
#include "tests/support/TemporaryFolder.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// --- The announcement ---

// Its lines, each run as "size/red-green-blue/text".
std::vector<std::string> notice(const std::string& file) {
  NoticeParser& parser = NoticeParser::inst();
  parser.parser(engine::Bytes(file.begin(), file.end()));
  std::vector<std::string> lines;
  for (const auto& line : parser.lines) {
    std::string runs;
    for (const _NoticeItem& item : line) {
      runs += formatText("%d/%d-%d-%d/%s|", item.size, item.color.r, item.color.g, item.color.b, item.text);
    }
    lines.push_back(runs);
  }
  return lines;
}
const std::string kMark = "\xEF\xBB\xBF";

TEST(Notice, TakesSizesAndColoursFromItsMarkup) {
  EXPECT_THAT(notice(kMark + "Enable = false\r\n"
                             "DefSize = 18\r\n"
                             "\r\n"
                             "nothing\r\n"
                             "Content=[size=24,color=255-0-0]Hello[/]\r\n"
                             "lost[color=0-255-0]A[/]lost[size=30]B[/]lost\r\n"
                             "\r\n"
                             "plain = text\r\n"
                             "[color=255-0]black[/][]to the end"),
              ElementsAre("24/255-0-0/Hello|", "18/0-255-0/A|30/255-255-255/B|", "18/255-255-255/ |",
                          "18/255-255-255/plain = text|", "18/0-0-0/black|18/255-255-255/to the end|"));
  EXPECT_FALSE(NoticeParser::inst().enabled);
  EXPECT_THAT(notice(kMark + "Enable=true\nContent=a] b [c"), ElementsAre("12/255-255-255/a] b [c|"));
  EXPECT_TRUE(NoticeParser::inst().enabled);
}

TEST(Notice, LeavesNothingOfWhatIsNoAnnouncement) {
  for (const std::string& file : {std::string("Content=x"), std::string("\xFE\xFF\0C", 4), kMark, kMark + "Content"}) {
    EXPECT_THAT(notice(file), IsEmpty()) << file;
  }
  const auto ofLines = [](int count) {
    std::string file = kMark + "Content=";
    for (int i = 1; i < count; ++i) {
      file += '\n';
    }
    return file;
  };
  EXPECT_EQ(notice(ofLines(100)).size(), 100u);
  EXPECT_THAT(notice(ofLines(101)), IsEmpty());
}

// --- Small helpers ---

class Toolkit : public GameTest {
 protected:
  void TearDown() override {
    Data::g_player.ReloadAllData();
    GameTest::TearDown();
  }
};

TEST_F(Toolkit, CutsTextsBetweenCharacters) {
  EXPECT_THAT(CTools::split("江湖夜雨", 4), ElementsAre("江湖夜雨"));
  EXPECT_THAT(CTools::split("江湖夜雨", 3), ElementsAre("江湖夜", "雨"));
}

TEST_F(Toolkit, ShowsGemsOnTheIconOfAPiece) {
  const auto icon = engine::Node::create();
  icon->setSize(80, 80);
  Data::CEquip piece;
  piece.openGemSlots = 9;
  piece.gems = {700, 0, 710, 65000, 0, 720};
  for (int i = 0; i < 2; ++i) {
    CTools::addGemIcon(icon, piece);
  }
  std::vector<float> places;
  for (const auto& gem : icon->children()) {
    places.push_back(gem->x());
  }
  EXPECT_THAT(places, ElementsAre(17.5f, 32.5f, 47.5f));  // one gem is unknown
  piece.openGemSlots = 0;
  CTools::addGemIcon(icon, piece);
  EXPECT_THAT(icon->children(), IsEmpty());
}

TEST_F(Toolkit, FadesWhatIsSeen) {
  const auto panel = engine::Node::create(), group = engine::Node::create();
  const auto label = engine::Label::create("text"), inner = engine::Label::create("more");
  const auto shade = engine::Label::create("dark");  // lets the ground show
  shade->setOpacity(100);
  panel->addChild(shade);
  panel->addChild(label);
  panel->addChild(group);
  group->addChild(inner);
  root()->addChild(panel);
  CTools::fadeIn(*panel, 1);
  EXPECT_EQ(inner->opacity(), 0);
  run(0.5f);
  EXPECT_NEAR(label->opacity(), 128, 5);
  EXPECT_NEAR(inner->opacity(), 128, 5);
  run(0.6f);
  EXPECT_EQ(inner->opacity(), 255);
  EXPECT_EQ(shade->opacity(), 100);
  CTools::fadeOut(*panel, 1);
  run(1.1f);
  EXPECT_EQ(label->opacity() + inner->opacity(), 0);
  panel->removeFromParent();
}

// --- Sound ---

TEST_F(Toolkit, MusicGoesOnUntilAnotherIsAskedFor) {
  static int ended;
  ended = 0;
  Sound::stopMusic();
  Mix_HookMusicFinished([] { ++ended; });
  Sound::playMusic(Sound::kHubMusic);
  Sound::playMusic(Sound::kHubMusic);

  // Off and on again in the settings
  Sound::setSwitches(false, true);
  Sound::playMusic(8);
  EXPECT_FALSE(engine::audio::isMusicPlaying());
  Sound::setSwitches(true, true);
  EXPECT_TRUE(engine::audio::isMusicPlaying());
  EXPECT_EQ(ended, 0);

  Sound::playMusic(8);
  EXPECT_EQ(ended, 1);
  Mix_HookMusicFinished(nullptr);

  Mix_HaltChannel(-1);
  Sound::g_bEffectsVolumeValid = false;
  playClickSound();
  EXPECT_EQ(Mix_Playing(-1), 0);
  Sound::g_bEffectsVolumeValid = true;
  playClickSound();
  EXPECT_EQ(Mix_Playing(-1), 1);
}

// --- Movement ---

TEST_F(Toolkit, AnimationsAreThereForEveryScreen) {
  // Types of skill effects: 100 in frames of 80 ms, 101 of another kind.
  BattleSkillEffectData& effects = tables().battleSkillEffectData;
  const TemporaryFolder folder;
  folder.write("types.txt", kMark + "1^2^10\n100^0^1^0^0^0^80^1^0^0\n101^0^2^0^0^0^80^1^0^0");
  ASSERT_TRUE(effects.LoadFromFile(folder.path / "types.txt"));
  ActionFactory factory;
  factory.InitAllData();
  effects.LoadFromFile("data/EffectType.txt");
  const auto sprite = engine::Sprite::create();
  root()->addChild(sprite);
  using engine::act::ActionRef;
  for (const auto& [action, seconds] :
       std::initializer_list<std::pair<ActionRef, float>>{{factory.markerGlow, 0.5f},
                                                          {factory.divineGlow, 2.25f},
                                                          {factory.secondDivineGlow, 1.875f},
                                                          {factory.acupointStar, 0.75f},
                                                          {factory.wealthGodCoins, 1.25f},
                                                          {factory.wealthGodTap, 0.3125f},
                                                          {factory.wealthGodLight, 0.015f},
                                                          {factory.fieryAuras[2], 0.6534f}}) {
    ASSERT_TRUE(action);
    EXPECT_FLOAT_EQ(action->duration(), seconds);
  }
  sprite->run(engine::act::forever(factory.markerGlow));
  run(0.1f);
  const auto first = sprite->frame();
  run(0.1f);
  EXPECT_TRUE(first);
  EXPECT_NE(first, sprite->frame());
  ASSERT_TRUE(factory.GetSkillEffectAction(100));
  EXPECT_FLOAT_EQ(factory.GetSkillEffectAction(100)->duration(), 0.64f);
  EXPECT_FALSE(factory.GetSkillEffectAction(101));
  sprite->removeFromParent();
}

TEST_F(Toolkit, HeroesHaveTheirOwnMoves) {
  RolesAnimations& roles = RolesAnimations::getInstance();
  EXPECT_EQ(roles.getSkillAnimationStrByRoleIdAndSkillId(1, 103), "earthshock");
  EXPECT_EQ(roles.getSkillAnimationStrByRoleIdAndSkillId(1, 120), "skill");
  EXPECT_EQ(roles.getSkillAnimationStrByRoleIdAndSkillId(3, 120), "attack_3");
  EXPECT_EQ(roles.getSkillAnimationStrByRoleIdAndSkillId(7, 100), "skill");
  EXPECT_EQ(roles.getRoleAnimations(12).attack, "attack");
}

TEST_F(Toolkit, EffectsGoWhenTheyAreDone) {
  const int frames = tables().effectBaseData.rows()[0].frames;
  const auto effect = UIExt::EffectNode::create();
  effect->initializeEffect(tables().effectBaseData.rows()[0].id, 2, 0.1f);
  root()->addChild(effect);
  run(0.2f * static_cast<float>(frames) - 0.05f);
  EXPECT_TRUE(effect->parent());
  run(0.1f);
  EXPECT_FALSE(effect->parent());
}

TEST_F(Toolkit, ANodeCirclesUntilItIsToldToEnd) {
  const auto mover = engine::make<CCircleBy>();
  {
    const auto node = engine::Node::create();
    mover->start(node, 2, {100, 100}, 10);
    run(0.5f);
    EXPECT_NEAR(node->x(), 110, 0.1f);  // clockwise from the top
    EXPECT_NEAR(node->y(), 100, 0.1f);
  }
  run(0.5f);  // the node is still there to be moved
  mover->end();
}

TEST_F(Toolkit, BannersFillTheBarsOnceTheGameHasBegun) {
  // Alone on stage: what an earlier test has asked of a server may still end in a tip.
  std::vector<engine::Ref<engine::Node>> others;
  for (const auto& layer : root()->children()) {
    if (layer->isVisible() && !engine::cast<CBorderLayer>(layer)) others.push_back(layer);
  }
  for (const auto& layer : others) {
    layer->setVisible(false);
  }

  engine::View& view = engine::director().view();
  const auto triangles = [](bool hasGameStarted) {
    engine::director().setGameStarted(hasGameStarted);
    run(0.05f);
    return engine::director().renderer().triangles();
  };
  EXPECT_EQ(triangles(true), triangles(false));
  for (const auto& [width, height] : {std::pair(900, 800), std::pair(480, 1000)}) {
    view.resize(width, height);
    EXPECT_EQ(triangles(true), triangles(false) + 4);
  }
  view.resize(480, 800);
  for (const auto& layer : others) {
    layer->setVisible(true);
  }
}

}  // namespace
}  // namespace Halvorn
