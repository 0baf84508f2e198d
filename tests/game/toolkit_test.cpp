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
  struct Line {
    const char *text, *expectedPieces;
  };
  // Without brackets, a text is white and has the size DefSize. An empty line becomes a space.
  constexpr Line kLines[] = {
      {"[size=24,color=255-0-0]Hello[/]", "24/255-0-0/Hello|"},
      // In a line with brackets, the text outside of them isn't shown.
      {"lost[color=0-255-0]A[/]lost[size=30]B[/]lost", "18/0-255-0/A|30/255-255-255/B|"},
      {"", "18/255-255-255/ |"},
      {"plain = text", "18/255-255-255/plain = text|"},
      {"[color=255-0]black[/][]to the end", "18/0-0-0/black|18/255-255-255/to the end|"},
  };
  std::string file = kByteOrderMark + "Enable = false\r\nDefSize = 18\r\n\r\nthis line isn't a setting\r\nContent=";
  std::vector<std::string> expectedLines;
  for (const auto& [text, expectedPieces] : kLines) {
    if (!expectedLines.empty()) file += "\r\n";
    file += text;
    expectedLines.emplace_back(expectedPieces);
  }
  EXPECT_EQ(parseNotice(file), expectedLines);
  EXPECT_FALSE(NoticeParser::inst().enabled);

  // This file has no DefSize, so the size is 12.
  EXPECT_THAT(parseNotice(kByteOrderMark + "Enable=true\nContent=a] b [c"), ElementsAre("12/255-255-255/a] b [c|"))
      << "these brackets don't form a pair, so they are ordinary text";
  EXPECT_TRUE(NoticeParser::inst().enabled);
}

TEST(Notice, NoticeIsEmptyIfItsFileIsInvalid) {
  const std::pair<const char*, std::string> files[] = {{"without a byte order mark", "Content=x"},
                                                       {"in UTF-16", std::string("\xFE\xFF\0C", 4)},
                                                       {"with nothing but the mark", kByteOrderMark},
                                                       {"without a text", kByteOrderMark + "Content"}};
  for (const auto& [fault, file] : files) {
    EXPECT_THAT(parseNotice(file), IsEmpty()) << "file " << fault;
  }
}

TEST(Notice, NoticeWithMoreThanAHundredLinesIsEmpty) {
  const auto fileWithLines = [](size_t count) { return kByteOrderMark + "Content=" + std::string(count - 1, '\n'); };
  EXPECT_EQ(parseNotice(fileWithLines(100)).size(), 100u);
  EXPECT_THAT(parseNotice(fileWithLines(101)), IsEmpty());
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
  constexpr float kFirst = 17.5f, kDistance = 15;
  EXPECT_THAT(positions, ElementsAre(kFirst, kFirst + kDistance, kFirst + 2 * kDistance))
      << "only the three known gems have pictures, and these must be side by side";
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
  EXPECT_EQ(translucentLabel->opacity(), kTranslucent) << "a translucent label must not become opaque";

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
  Sound::playMusic(kOtherMusic);  // has no effect while the music is off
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
  const auto playingSounds = [] { return Mix_Playing(kAllChannels); };
  bool& areEffectsOn = Sound::g_bEffectsVolumeValid;
  Mix_HaltChannel(kAllChannels);
  areEffectsOn = false;
  playClickSound();
  EXPECT_EQ(playingSounds(), 0);
  areEffectsOn = true;
  playClickSound();
  EXPECT_EQ(playingSounds(), 1);
}

// --- Movement ---

TEST_F(Toolkit, SharedAnimationsHaveTheRightDurations) {
  ActionFactory factory;
  factory.InitAllData();
  struct Case {
    engine::act::ActionRef action;
    float pictures, secondsPerPicture;
  };
  for (const auto& [action, pictures, secondsPerPicture] : {Case{factory.markerGlow, 10, 0.05f},
                                                            {factory.divineGlow, 15, 0.15f},
                                                            {factory.secondDivineGlow, 25, 0.075f},
                                                            {factory.acupointStar, 3, 0.25f},
                                                            {factory.wealthGodCoins, 20, 0.0625f},
                                                            {factory.wealthGodTap, 5, 0.0625f},
                                                            {factory.wealthGodLight, 6, 0.0025f},
                                                            {factory.fieryAuras[2], 6, 0.1089f}}) {
    ASSERT_TRUE(action);
    EXPECT_FLOAT_EQ(action->duration(), pictures * secondsPerPicture);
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
  constexpr uint32_t kTypeWithFrames = 100, kTypeWithoutFrames = 101;
  constexpr int kMillisecondsPerFrame = 80, kFrames = 8;
  // Returns a row of the table of effect types. BattleSkillEffectData has the names of the columns.
  const auto row = [](uint32_t type, bool hasFrames) {
    return formatText("\n%d^0^%d^0^0^0^%d^1^0^0", type, hasFrames ? 1 : 2, kMillisecondsPerFrame);
  };
  const TemporaryFolder folder;
  const std::string header = "1^2^10";  // version, rows and columns
  folder.write("types.txt", kByteOrderMark + header + row(kTypeWithFrames, true) + row(kTypeWithoutFrames, false));
  BattleSkillEffectData& effects = tables().battleSkillEffectData;
  ASSERT_TRUE(effects.LoadFromFile(folder.path / "types.txt"));
  ActionFactory factory;
  factory.InitAllData();
  effects.LoadFromFile("data/EffectType.txt");  // restores the game's own table

  ASSERT_TRUE(factory.GetSkillEffectAction(kTypeWithFrames));
  EXPECT_FLOAT_EQ(factory.GetSkillEffectAction(kTypeWithFrames)->duration(), kFrames * kMillisecondsPerFrame / 1000.0f);
  EXPECT_FALSE(factory.GetSkillEffectAction(kTypeWithoutFrames));
}

TEST_F(Toolkit, SomeHeroesHaveSpecialAnimationsForSkills) {
  constexpr int32_t kFirstLeadHero = 1, kThirdLeadHero = 3, kPartner = 12, kOtherPartner = 7;
  RolesAnimations& animations = RolesAnimations::getInstance();
  const auto skillAnimation = [&](int32_t heroId, int32_t skillId) {
    return animations.getSkillAnimationStrByRoleIdAndSkillId(heroId, skillId);
  };
  EXPECT_EQ(skillAnimation(kFirstLeadHero, 103), "earthshock");
  EXPECT_EQ(skillAnimation(kFirstLeadHero, 120), "skill") << "only the third lead hero has an animation for this skill";
  EXPECT_EQ(skillAnimation(kThirdLeadHero, 120), "attack_3");
  EXPECT_EQ(skillAnimation(kOtherPartner, 100), "skill") << "partners have the same animation for all skills";
  EXPECT_EQ(animations.getRoleAnimations(kPartner).attack, "attack") << "partners have the usual animation for attacks";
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
  EXPECT_TRUE(effect->parent()) << "the effect must play to its end";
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
    run(kSecondsPerTurn / 4);  // a quarter of the circle, from the top to the right
    EXPECT_NEAR(node->x(), kCentre.x + kRadius, 0.1f);
    EXPECT_NEAR(node->y(), kCentre.y, 0.1f);
  }
  run(0.5f);  // must not crash, because the movement keeps its node alive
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
  constexpr int kTrianglesOfBanners = 4;  // two banners with two triangles each
  const auto drawnTriangles = [](bool hasGameStarted) {
    engine::director().setGameStarted(hasGameStarted);
    run(0.05f);
    return engine::director().renderer().triangles();
  };
  EXPECT_EQ(drawnTriangles(kStarted), drawnTriangles(kNotStarted))
      << "the game fills this window, so there are no banners";
  constexpr std::pair kWideWindow(900, 800), kHighWindow(480, 1000);
  for (const auto& [width, height] : {kWideWindow, kHighWindow}) {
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
