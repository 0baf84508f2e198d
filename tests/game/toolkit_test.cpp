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

const std::string kByteOrderMark = "\xEF\xBB\xBF";

// --- Notice of a game server ---

// Returns the lines of a notice from the bytes of its file. NoticeParser.h describes the format. In the result, each
// piece of a line has the form "size/red-green-blue/text|".
std::vector<std::string> parseNotice(const std::string& bytes) {
  NoticeParser& parser = NoticeParser::inst();
  parser.parser(engine::Bytes(bytes.begin(), bytes.end()));
  std::vector<std::string> lines;
  for (const auto& line : parser.lines) {
    std::string pieces;
    for (const _NoticeItem& piece : line) {
      pieces += formatText("%d/%d-%d-%d/%s|", piece.size, piece.color.r, piece.color.g, piece.color.b, piece.text);
    }
    lines.push_back(pieces);
  }
  return lines;
}

TEST(Notice, FileContainsSettingsAndFormattedText) {
  // "lost" is text outside of the brackets in a line with brackets. The client doesn't show it.
  EXPECT_THAT(parseNotice(kByteOrderMark + "Enable = false\r\n"
                                           "DefSize = 18\r\n"
                                           "\r\n"
                                           "this line isn't a setting\r\n"
                                           "Content=[size=24,color=255-0-0]Hello[/]\r\n"
                                           "lost[color=0-255-0]A[/]lost[size=30]B[/]lost\r\n"
                                           "\r\n"
                                           "plain = text\r\n"
                                           "[color=255-0]black[/][]to the end"),
              ElementsAre("24/255-0-0/Hello|", "18/0-255-0/A|30/255-255-255/B|", "18/255-255-255/ |",
                          "18/255-255-255/plain = text|", "18/0-0-0/black|18/255-255-255/to the end|"));
  EXPECT_FALSE(NoticeParser::inst().enabled);
  EXPECT_THAT(parseNotice(kByteOrderMark + "Enable=true\nContent=a] b [c"), ElementsAre("12/255-255-255/a] b [c|"));
  EXPECT_TRUE(NoticeParser::inst().enabled);
}

TEST(Notice, NoticeIsEmptyIfItsFileIsInvalidOrTooLong) {
  const std::string withoutMark = "Content=x", utf16("\xFE\xFF\0C", 4);
  for (const std::string& file : {withoutMark, utf16, kByteOrderMark, kByteOrderMark + "Content"}) {
    EXPECT_THAT(parseNotice(file), IsEmpty()) << "invalid file: " << file;
  }
  constexpr size_t kMostLines = 100;
  const auto fileWithLines = [](size_t count) { return kByteOrderMark + "Content=" + std::string(count - 1, '\n'); };
  EXPECT_EQ(parseNotice(fileWithLines(kMostLines)).size(), kMostLines);
  EXPECT_THAT(parseNotice(fileWithLines(kMostLines + 1)), IsEmpty());
}

// --- Small helpers ---

using Toolkit = GameTest;

TEST_F(Toolkit, TextIsSplitBetweenWholeCharacters) {
  EXPECT_THAT(CTools::split("江湖夜雨", 4), ElementsAre("江湖夜雨"));
  EXPECT_THAT(CTools::split("江湖夜雨", 3), ElementsAre("江湖夜", "雨"));
}

TEST_F(Toolkit, IconOfAPieceShowsItsGemsWithoutGaps) {
  constexpr uint16_t kUnknownGem = 65000;
  const auto icon = engine::Node::create();
  icon->setSize(80, 80);
  Data::CEquip piece;
  piece.openGemSlots = 9;  // more than a piece has
  piece.gems = {700, 0, 710, kUnknownGem, 0, 720};
  CTools::addGemIcon(icon, piece);
  CTools::addGemIcon(icon, piece);  // replaces the gems of the first call
  std::vector<float> positions;
  for (const auto& gem : icon->children()) {
    positions.push_back(gem->x());
  }
  EXPECT_THAT(positions, ElementsAre(17.5f, 32.5f, 47.5f)) << "only the three known gems have a picture";
  piece.openGemSlots = 0;
  CTools::addGemIcon(icon, piece);
  EXPECT_THAT(icon->children(), IsEmpty()) << "a piece without open slots shows no gems";
}

TEST_F(Toolkit, NodeFadesWithAllItsDescendants) {
  constexpr int kHidden = 0, kHalf = 128, kOpaque = 255, kTranslucent = 100;  // opacities
  const auto panel = engine::Node::create(), group = engine::Node::create();
  const auto label = engine::Label::create("text"), labelInGroup = engine::Label::create("more");
  const auto translucentLabel = engine::Label::create("dark");
  translucentLabel->setOpacity(kTranslucent);
  panel->addChild(translucentLabel);
  panel->addChild(label);
  panel->addChild(group);
  group->addChild(labelInGroup);
  root()->addChild(panel);
  CTools::fadeIn(*panel, 1);
  EXPECT_EQ(labelInGroup->opacity(), kHidden);
  run(0.5f);
  EXPECT_NEAR(label->opacity(), kHalf, 5);
  EXPECT_NEAR(labelInGroup->opacity(), kHalf, 5);
  run(0.6f);
  EXPECT_EQ(labelInGroup->opacity(), kOpaque);
  EXPECT_EQ(translucentLabel->opacity(), kTranslucent) << "it must not become opaque";
  CTools::fadeOut(*panel, 1);
  run(1.1f);
  EXPECT_EQ(label->opacity(), kHidden);
  EXPECT_EQ(labelInGroup->opacity(), kHidden);
  panel->removeFromParent();
}

// --- Sound ---

TEST_F(Toolkit, MusicContinuesUntilOtherMusicBegins) {
  constexpr int kOtherMusic = 8;
  constexpr bool kMusicOff = false, kMusicOn = true, kEffectsOn = true;
  static int timesEnded;  // static, because the callback can't capture anything
  timesEnded = 0;
  Sound::stopMusic();
  Mix_HookMusicFinished([] { ++timesEnded; });
  Sound::playMusic(Sound::kHubMusic);
  Sound::playMusic(Sound::kHubMusic);

  Sound::setSwitches(kMusicOff, kEffectsOn);
  Sound::playMusic(kOtherMusic);
  EXPECT_FALSE(engine::audio::isMusicPlaying());
  Sound::setSwitches(kMusicOn, kEffectsOn);
  EXPECT_TRUE(engine::audio::isMusicPlaying());
  EXPECT_EQ(timesEnded, 0) << "the hub's music must continue";

  Sound::playMusic(kOtherMusic);
  EXPECT_EQ(timesEnded, 1) << "the other music must end the hub's music";
  Mix_HookMusicFinished(nullptr);
}

TEST_F(Toolkit, EffectsAreSilentWhileTheyAreSwitchedOff) {
  constexpr int kAllChannels = -1;
  Mix_HaltChannel(kAllChannels);
  Sound::g_bEffectsVolumeValid = false;
  playClickSound();
  EXPECT_EQ(Mix_Playing(kAllChannels), 0);
  Sound::g_bEffectsVolumeValid = true;
  playClickSound();
  EXPECT_EQ(Mix_Playing(kAllChannels), 1);
}

// --- Movement ---

TEST_F(Toolkit, SharedAnimationsHaveTheRightDurations) {
  ActionFactory factory;
  factory.InitAllData();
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
}

TEST_F(Toolkit, SharedAnimationChangesThePictureOfItsSprite) {
  const auto sprite = engine::Sprite::create();
  root()->addChild(sprite);
  sprite->run(engine::act::forever(ActionFactory::Instance->markerGlow));
  run(0.1f);
  const auto earlierFrame = sprite->frame();
  run(0.1f);
  EXPECT_TRUE(earlierFrame);
  EXPECT_NE(earlierFrame, sprite->frame());
  sprite->removeFromParent();
}

TEST_F(Toolkit, SkillEffectIsAnimatedOnlyIfItsTypeHasFrames) {
  // The third column of the table says whether the type has frames (1), and the seventh one is the delay between them.
  constexpr uint32_t kTypeWithFrames = 100, kTypeWithoutFrames = 101;
  const TemporaryFolder folder;
  folder.write("types.txt", kByteOrderMark + "1^2^10\n100^0^1^0^0^0^80^1^0^0\n101^0^2^0^0^0^80^1^0^0");
  BattleSkillEffectData& effects = tables().battleSkillEffectData;
  ASSERT_TRUE(effects.LoadFromFile(folder.path / "types.txt"));
  ActionFactory factory;
  factory.InitAllData();
  effects.LoadFromFile("data/EffectType.txt");  // restores the game's own table

  ASSERT_TRUE(factory.GetSkillEffectAction(kTypeWithFrames));
  EXPECT_FLOAT_EQ(factory.GetSkillEffectAction(kTypeWithFrames)->duration(), 8 * 0.08f) << "8 frames of 80 ms";
  EXPECT_FALSE(factory.GetSkillEffectAction(kTypeWithoutFrames));
}

TEST_F(Toolkit, SomeHeroesHaveSpecialAnimationsForSkills) {
  constexpr int32_t kFirstLeadHero = 1, kThirdLeadHero = 3, kPartner = 12, kOtherPartner = 7;
  RolesAnimations& animations = RolesAnimations::getInstance();
  const auto skillAnimation = [&](int32_t heroId, int32_t skillId) {
    return animations.getSkillAnimationStrByRoleIdAndSkillId(heroId, skillId);
  };
  EXPECT_EQ(skillAnimation(kFirstLeadHero, 103), "earthshock");
  EXPECT_EQ(skillAnimation(kFirstLeadHero, 120), "skill") << "this is a skill of the third lead hero";
  EXPECT_EQ(skillAnimation(kThirdLeadHero, 120), "attack_3");
  EXPECT_EQ(skillAnimation(kOtherPartner, 100), "skill");
  EXPECT_EQ(animations.getRoleAnimations(kPartner).attack, "attack");
}

TEST_F(Toolkit, EffectRemovesItselfAtItsEnd) {
  constexpr int kRepeats = 2;
  constexpr float kSecondsPerFrame = 0.1f;
  const auto& anyEffect = tables().effectBaseData.rows()[0];
  const float duration = kRepeats * kSecondsPerFrame * static_cast<float>(anyEffect.frames);
  const auto effect = UIExt::EffectNode::create();
  effect->initializeEffect(anyEffect.id, kRepeats, kSecondsPerFrame);
  root()->addChild(effect);
  run(duration - 0.05f);
  EXPECT_TRUE(effect->parent());
  run(0.1f);
  EXPECT_FALSE(effect->parent());
}

TEST_F(Toolkit, CirclingNodeMovesClockwiseFromTheTop) {
  constexpr float kSecondsPerTurn = 2, kRadius = 10;
  constexpr engine::Point kCentre{100, 100};
  const auto movement = engine::make<CCircleBy>();
  {
    const auto node = engine::Node::create();
    movement->start(node, kSecondsPerTurn, kCentre, kRadius);
    run(kSecondsPerTurn / 4);
    EXPECT_NEAR(node->x(), kCentre.x + kRadius, 0.1f);
    EXPECT_NEAR(node->y(), kCentre.y, 0.1f);
  }
  run(0.5f);  // must not crash: the movement keeps its node alive
  movement->end();
}

TEST_F(Toolkit, BannersFillTheBordersOfTheWindowOnceTheGameHasStarted) {
  // Hides everything except the banners, because the test counts the drawn triangles. A tip of an earlier test, for
  // example, would be counted, too.
  std::vector<engine::Ref<engine::Node>> hiddenNodes;
  for (const auto& node : root()->children()) {
    if (node->isVisible() && !engine::cast<CBorderLayer>(node)) hiddenNodes.push_back(node);
  }
  for (const auto& node : hiddenNodes) {
    node->setVisible(false);
  }

  engine::View& view = engine::director().view();
  constexpr bool kStarted = true, kNotStarted = false;
  constexpr int kTrianglesOfBanners = 4;
  const auto drawnTriangles = [](bool hasGameStarted) {
    engine::director().setGameStarted(hasGameStarted);
    run(0.05f);
    return engine::director().renderer().triangles();
  };
  EXPECT_EQ(drawnTriangles(kStarted), drawnTriangles(kNotStarted)) << "this window has no borders";
  for (const auto& [width, height] : {std::pair(900, 800), std::pair(480, 1000)}) {
    view.resize(width, height);
    EXPECT_EQ(drawnTriangles(kStarted), drawnTriangles(kNotStarted) + kTrianglesOfBanners);
  }
  view.resize(480, 800);
  for (const auto& node : hiddenNodes) {
    node->setVisible(true);
  }
}

}  // namespace
}  // namespace Halvorn
