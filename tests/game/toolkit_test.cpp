/*
 * Checks the notice parser, small interface helpers, sound, animations, movement and the banners
 * around the game. The notice tests need no running game: they pass bytes through one shared
 * parser and compare its pieces as readable text. The other tests build on GameTest, where run()
 * lets game time pass, so the order of action, run() and expectation matters. Sound, data tables,
 * root node and window are shared between tests; the tests therefore bring them to a known state
 * first or restore them at the end.
 */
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

namespace Halvorn {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Each valid notice in these tests starts with this mark, because the parser returns no lines
// without it. The table file that createSkillAnimations writes starts with it too.
const std::string kByteOrderMark = "\xEF\xBB\xBF";

// --- Notice of a game server ---

std::string colourName(engine::Color colour) {
  if (colour == engine::Color{255, 0, 0}) return "red";
  if (colour == engine::Color{0, 255, 0}) return "green";
  // Every colour except red, green and black is reported as "white", so an expectation of "white"
  // can't tell white from, say, blue.
  return colour == engine::Color{0, 0, 0} ? "black" : "white";
}

// Returns the lines of a notice from the bytes of its file. NoticeParser.h describes the format. In the result, each
// piece of a line has the form "(size colour)text".
std::vector<std::string> parseNotice(const std::string& bytes) {
  // The parser is a single shared object that keeps its results after this function returns. That
  // is why a test can read `enabled` after calling parseNotice.
  NoticeParser& parser = NoticeParser::inst();
  // The bytes are copied by iterators rather than as a C string, so a zero byte, as in the UTF-16
  // case below, doesn't end the notice early.
  parser.parser(engine::Bytes(bytes.begin(), bytes.end()));
  std::vector<std::string> lines;
  for (const auto& line : parser.lines) {
    std::string pieces;
    for (const _NoticeItem& piece : line) {
      pieces += formatText("(%d %s)%s", piece.size, colourName(piece.color), piece.text);
    }
    lines.push_back(pieces);
  }
  return lines;
}

TEST(Notice, LineCanHavePiecesOfTextWithTheirOwnSizesAndColours) {
  struct Case {
    const char *rule, *line, *shownLine;
  };
  // The loop puts "DefSize = 18" before each line, so a piece without its own size gets 18. In
  // "[color=0-255-0]A[/][]B", A is green with size 18, and the empty brackets return B to the
  // defaults, white with size 18.
  constexpr Case kCases[] = {
      {"brackets set the size and the colour", "[size=24,color=255-0-0]Hello[/]", "(24 red)Hello"},
      {"other texts are white and have the usual size", "plain = text", "(18 white)plain = text"},
      {"in a line with brackets, only the texts from [...] to [/] are shown", "lost[size=30]A[/]lost[size=24]B[/]lost",
       "(30 white)A(24 white)B"},
      {"empty brackets begin a usual text, and the last [/] may be missing", "[color=0-255-0]A[/][]B",
       "(18 green)A(18 white)B"},
      {"an invalid colour becomes black", "[color=255-0]A[/]", "(18 black)A"},
      {"brackets that don't form a pair are text", "a] b [c", "(18 white)a] b [c"},
      {"an empty line becomes a space", "", "(18 white) "},
  };
  for (const auto& [rule, line, shownLine] : kCases) {
    EXPECT_THAT(parseNotice(kByteOrderMark + "DefSize = 18\nContent=" + line), ElementsAre(shownLine)) << rule;
  }
}

TEST(Notice, NoticeBeginsAfterTheSettings) {
  // The line that is no setting must be skipped without ending the settings. The second "DefSize"
  // stands after "Content=", so it appears as text, and both lines keep size 18 instead of 30.
  const std::string settings = "DefSize = 18\r\n\r\nnot a setting\r\n", notice = "Hello\r\nDefSize = 30";
  EXPECT_THAT(parseNotice(kByteOrderMark + settings + "Content=" + notice),
              ElementsAre("(18 white)Hello", "(18 white)DefSize = 30"));
}

TEST(Notice, TextHasSize12IfTheSettingsContainNoSize) {
  EXPECT_THAT(parseNotice(kByteOrderMark + "Content=Hello"), ElementsAre("(12 white)Hello"));
}

TEST(Notice, SettingBeforeTheTextSaysWhetherTheNoticeIsEnabled) {
  const std::string disabled = "Enable = false\r\n", enabled = "Enable=true\n";  // spaces make no difference
  // The disabled notice comes first, so the later `true` can't be left over in the shared parser:
  // the second call has to replace the `false` of the first one.
  parseNotice(kByteOrderMark + disabled + "Content=Hello\r\n" + enabled);
  EXPECT_FALSE(NoticeParser::inst().enabled) << "everything after \"Content=\" is text, and no setting";
  parseNotice(kByteOrderMark + enabled + "Content=Hello");
  EXPECT_TRUE(NoticeParser::inst().enabled);
}

TEST(Notice, NoticeIsEmptyIfItsFileIsInvalid) {
  // The UTF-16 text needs the explicit length 4, because its third byte is zero and a string made
  // from the bare literal would end after two bytes.
  const std::pair<const char*, std::string> files[] = {{"without a byte order mark", "Content=x"},
                                                       {"in UTF-16", std::string("\xFE\xFF\0C", 4)},
                                                       {"with nothing but the mark", kByteOrderMark},
                                                       {"without a text", kByteOrderMark + "Content"}};
  for (const auto& [fault, file] : files) {
    EXPECT_THAT(parseNotice(file), IsEmpty()) << "file " << fault;
  }
}

TEST(Notice, NoticeWithMoreThanAHundredLinesIsEmpty) {
  // Line breaks separate lines, so 99 of them make 100 empty lines. The limit is inclusive, and
  // one line more empties the whole notice rather than cutting it to 100 lines.
  const auto fileWithLines = [](size_t count) { return kByteOrderMark + "Content=" + std::string(count - 1, '\n'); };
  EXPECT_EQ(parseNotice(fileWithLines(100)).size(), 100u);
  EXPECT_THAT(parseNotice(fileWithLines(101)), IsEmpty());
}

// --- Small helpers ---

using Toolkit = GameTest;

TEST_F(Toolkit, TextIsSplitBetweenWholeCharacters) {
  // The limit counts characters, not bytes: in UTF-8, each of these characters takes three bytes,
  // yet all four fit into a limit of 4.
  EXPECT_THAT(CTools::split("江湖夜雨", 4), ElementsAre("江湖夜雨"));
  EXPECT_THAT(CTools::split("江湖夜雨", 3), ElementsAre("江湖夜", "雨"));
}

// Returns the positions of the gems on the icon of a piece of equipment.
std::vector<float> gemPositions(const std::array<uint16_t, 6>& gems, uint8_t openSlots) {
  const auto icon = engine::Node::create();
  icon->setSize(80, 80);
  Data::CEquip piece;
  piece.openGemSlots = openSlots;
  piece.gems = gems;
  CTools::addGemIcon(icon, piece);
  CTools::addGemIcon(icon, piece);  // replaces the gems of the first call
  std::vector<float> positions;
  // Each child counts as a gem, so the icon must have no other children. If the gems of the first
  // call remained, the result would have twice as many positions.
  for (const auto& gem : icon->children()) {
    positions.push_back(gem->x());
  }
  return positions;
}

TEST_F(Toolkit, GemsOnAnIconHaveNoGapsForEmptySlotsAndUnknownGems) {
  constexpr uint16_t kGem = 700, kUnknownGem = 65000, kEmpty = 0;
  constexpr uint8_t kAllSlotsOpen = 6;
  constexpr float kFirst = 17.5f, kDistance = 15;
  // Known gems are in slots 0, 2 and 5, but their positions are 17.5, 32.5 and 47.5. They follow
  // the number of gems shown so far; by slot, the last one would be at 92.5.
  EXPECT_THAT(gemPositions({kGem, kEmpty, kGem, kUnknownGem, kEmpty, kGem}, kAllSlotsOpen),
              ElementsAre(kFirst, kFirst + kDistance, kFirst + 2 * kDistance));
}

TEST_F(Toolkit, IconShowsNoGemsOfClosedSlots) {
  constexpr std::array<uint16_t, 6> kSixGems = {700, 700, 700, 700, 700, 700};
  // Nine is more than the six elements of `gems`, so the count has to be limited before it serves
  // as a bound for reading the array.
  constexpr uint8_t kNoSlotOpen = 0, kMoreSlotsThanExist = 9;
  EXPECT_THAT(gemPositions(kSixGems, kNoSlotOpen), IsEmpty());
  EXPECT_EQ(gemPositions(kSixGems, kMoreSlotsThanExist).size(), kSixGems.size()) << "a wrong number must do no harm";
}

TEST_F(Toolkit, NodeFadesInToTheOpacityOfEachDescendantAndOutAgain) {
  constexpr int kHidden = 0, kHalf = 128, kOpaque = 255, kTranslucent = 100;  // opacities
  constexpr float kFadeSeconds = 1, kMoment = 0.1f;
  const auto panel = engine::Node::create(), group = engine::Node::create();
  const auto label = engine::Label::create("text"), labelInGroup = engine::Label::create("more");
  const auto translucentLabel = engine::Label::create("dark");
  translucentLabel->setOpacity(kTranslucent);
  group->addChild(labelInGroup);
  panel->addChild(translucentLabel);
  panel->addChild(label);
  panel->addChild(group);
  root()->addChild(panel);

  // Fading in must hide even the nested label at once, before any time passes; otherwise the panel
  // would flash at full opacity first.
  CTools::fadeIn(*panel, kFadeSeconds);
  EXPECT_EQ(labelInGroup->opacity(), kHidden);
  run(kFadeSeconds / 2);
  // Half of 255 is 127.5. The tolerance of 5 corresponds to about 0.02 seconds of this one-second
  // fade, so the check doesn't depend on the exact frame.
  EXPECT_NEAR(label->opacity(), kHalf, 5);
  EXPECT_NEAR(labelInGroup->opacity(), kHalf, 5);
  run(kFadeSeconds / 2 + kMoment);
  EXPECT_EQ(labelInGroup->opacity(), kOpaque);
  EXPECT_EQ(translucentLabel->opacity(), kTranslucent) << "a translucent label must not become opaque";

  CTools::fadeOut(*panel, kFadeSeconds);
  run(kFadeSeconds + kMoment);
  EXPECT_EQ(label->opacity(), kHidden);
  EXPECT_EQ(labelInGroup->opacity(), kHidden);
  panel->removeFromParent();
}

// --- Sound ---

int timesMusicEnded = 0;
// Makes timesMusicEnded count how often music ends from now on.
void resetTimesMusicEnded() {
  timesMusicEnded = 0;
  // SDL_mixer takes a plain function pointer, so the lambda can't capture anything and the counter
  // has to be a global variable. The hook is called when music is halted as well as when it
  // reaches its end, but not when it pauses.
  Mix_HookMusicFinished([] { ++timesMusicEnded; });
}

TEST_F(Toolkit, MusicContinuesUntilOtherMusicBegins) {
  constexpr int kOtherMusic = 8;
  // Music from an earlier test must stop before the counter is reset, or its end would be counted
  // here. It also makes sure that the first playMusic below really starts the music.
  Sound::stopMusic();
  resetTimesMusicEnded();
  Sound::playMusic(Sound::kHubMusic);
  Sound::playMusic(Sound::kHubMusic);
  EXPECT_EQ(timesMusicEnded, 0) << "the second call must not restart the music";
  Sound::playMusic(kOtherMusic);
  EXPECT_EQ(timesMusicEnded, 1);
}

TEST_F(Toolkit, MusicOnlyPausesWhileItIsSwitchedOffEvenIfOtherMusicIsRequested) {
  constexpr int kOtherMusic = 8;
  constexpr bool kMusicOff = false, kMusicOn = true, kEffectsOn = true;
  Sound::stopMusic();
  resetTimesMusicEnded();
  Sound::playMusic(Sound::kHubMusic);
  // Switching music off must pause it: halting it would call the hook and raise the counter to 1.
  // The request for other music in between must not replace the paused music either.
  Sound::setSwitches(kMusicOff, kEffectsOn);
  Sound::playMusic(kOtherMusic);
  EXPECT_FALSE(engine::audio::isMusicPlaying());
  Sound::setSwitches(kMusicOn, kEffectsOn);
  EXPECT_TRUE(engine::audio::isMusicPlaying());
  EXPECT_EQ(timesMusicEnded, 0) << "the hub's music must continue: a restart or other music would have ended it";
}

TEST_F(Toolkit, EffectsAreSilentWhileTheyAreSwitchedOff) {
  constexpr int kAllChannels = -1;
  const auto playingSounds = [] { return Mix_Playing(kAllChannels); };
  // This reference changes the flag of Sound itself, so the value outlasts the test, which leaves
  // effects switched on.
  bool& areEffectsOn = Sound::g_bEffectsVolumeValid;
  // Mix_Playing counts the busy channels of the whole mixer. Without this halt, a sound from an
  // earlier test could still be playing and spoil both counts.
  Mix_HaltChannel(kAllChannels);
  areEffectsOn = false;
  playClickSound();
  EXPECT_EQ(playingSounds(), 0);
  areEffectsOn = true;
  playClickSound();
  EXPECT_EQ(playingSounds(), 1);
}

// --- Movement ---

TEST_F(Toolkit, AnimationsLastAsLongAsAllTheirPictures) {
  ActionFactory factory;
  // The table below copies the factory's animations when it is built, so they have to be created
  // before it.
  factory.InitAllData();
  struct Case {
    const char* name;
    engine::act::ActionRef animation;
    float pictures, secondsPerPicture;
  };
  for (const auto& [name, animation, pictures, secondsPerPicture] :
       {Case{"glow of a marker", factory.markerGlow, 10, 0.05f},
        {"first glow of a divine piece", factory.divineGlow, 15, 0.15f},
        {"second glow of a divine piece", factory.secondDivineGlow, 25, 0.075f},
        {"star of an acupoint", factory.acupointStar, 3, 0.25f},
        {"coins of the wealth god", factory.wealthGodCoins, 20, 0.0625f},
        {"tap on the wealth god", factory.wealthGodTap, 5, 0.0625f},
        {"light behind the wealth god, which flickers very fast", factory.wealthGodLight, 6, 0.0025f},
        {"aura of the third character class", factory.fieryAuras[2], 6, 0.1089f}}) {
    // A missing animation ends the test here, because the next line dereferences it.
    ASSERT_TRUE(animation) << name;
    // The duration reveals a missing picture as well as a wrong speed. For example, the marker's
    // glow takes 10 * 0.05 = 0.5 seconds, and with nine pictures it would take 0.45.
    EXPECT_FLOAT_EQ(animation->duration(), pictures * secondsPerPicture) << name;
  }
}

TEST_F(Toolkit, AnimationChangesThePictureOfItsSprite) {
  const auto sprite = engine::Sprite::create();
  root()->addChild(sprite);
  sprite->run(engine::act::forever(ActionFactory::Instance->markerGlow));
  run(0.1f);
  const auto firstPicture = sprite->frame();
  ASSERT_TRUE(firstPicture);
  // The glow shows each of its ten pictures for 0.05 seconds, so this wait moves it on by about
  // two pictures, far less than a full round that would bring back the first one.
  run(0.1f);
  EXPECT_NE(sprite->frame(), firstPicture);
  sprite->removeFromParent();
}

// Creates the animations from a table with these two skill effects, and then restores the game's own table.
void createSkillAnimations(ActionFactory& factory, uint32_t effectWithPictures, uint32_t effectWithoutPictures,
                           int millisecondsPerPicture) {
  enum Animation { Pictures = 1, None = 2 };
  const std::string header = "1^2^10";  // version, rows and columns
  // BattleSkillEffectData has the names of the columns.
  const auto row = [&](uint32_t effect, Animation animation) {
    // The ten fields match the column count in the header, and the two calls below match its row
    // count. Effect 100 with pictures and 80 milliseconds becomes "100^0^1^0^0^0^80^1^0^0".
    return formatText("\n%d^0^%d^0^0^0^%d^1^0^0", effect, static_cast<int>(animation), millisecondsPerPicture);
  };
  const TemporaryFolder folder;
  folder.write("effects.txt",
               kByteOrderMark + header + row(effectWithPictures, Pictures) + row(effectWithoutPictures, None));
  BattleSkillEffectData& effects = tables().battleSkillEffectData;
  // A failed ASSERT_TRUE leaves only this function, not the test that calls it. The test therefore
  // checks the animation itself before using it.
  ASSERT_TRUE(effects.LoadFromFile(folder.path / "effects.txt"));
  // The animations must be created between the two loads, while the shared table holds the test's
  // effects. The factory keeps them after the game's table is back.
  factory.InitAllData();
  effects.LoadFromFile("data/EffectType.txt");
}

TEST_F(Toolkit, OnlySkillEffectsWithPicturesHaveAnAnimation) {
  constexpr uint32_t kWithPictures = 100, kWithoutPictures = 101;
  constexpr int kPictures = 8;  // every skill effect has eight or none
  constexpr int kMillisecondsPerPicture = 80;
  ActionFactory factory;
  createSkillAnimations(factory, kWithPictures, kWithoutPictures, kMillisecondsPerPicture);
  const auto animation = factory.GetSkillEffectAction(kWithPictures);
  ASSERT_TRUE(animation);
  // Eight pictures of 80 milliseconds take 640 milliseconds, which the float divisor turns into
  // 0.64 seconds.
  EXPECT_FLOAT_EQ(animation->duration(), kPictures * kMillisecondsPerPicture / 1000.0f);
  EXPECT_FALSE(factory.GetSkillEffectAction(kWithoutPictures));
}

std::string skillAnimation(int32_t heroId, int32_t skillId) {
  return RolesAnimations::getInstance().getSkillAnimationStrByRoleIdAndSkillId(heroId, skillId);
}

TEST_F(Toolkit, LeadHeroesHaveSpecialAnimationsForTheirOwnSkills) {
  constexpr int32_t kFirstHero = 1, kThirdHero = 3;
  constexpr int32_t kSkillOfFirstHero = 103, kSkillOfThirdHero = 120;
  // The result depends on the pair of hero and skill: skill 120 gives "attack_3" for hero 3, but
  // only "skill" for hero 1.
  EXPECT_EQ(skillAnimation(kFirstHero, kSkillOfFirstHero), "earthshock");
  EXPECT_EQ(skillAnimation(kThirdHero, kSkillOfThirdHero), "attack_3");
  EXPECT_EQ(skillAnimation(kFirstHero, kSkillOfThirdHero), "skill") << "this is the usual animation";
}

TEST_F(Toolkit, PartnersHaveTheUsualAnimations) {
  constexpr int32_t kPartner = 12, kAnySkill = 100;
  EXPECT_EQ(skillAnimation(kPartner, kAnySkill), "skill");
  EXPECT_EQ(RolesAnimations::getInstance().getRoleAnimations(kPartner).attack, "attack");
}

TEST_F(Toolkit, EffectRemovesItselfAtItsEnd) {
  constexpr int kRepeats = 2;
  constexpr float kSecondsPerFrame = 0.1f;
  const auto& anyEffect = tables().effectBaseData.rows()[0];
  // The expected time comes from the table, so the test works with any number of frames. An effect
  // with 10 frames would take 2 * 0.1 * 10 = 2 seconds.
  const float duration = kRepeats * kSecondsPerFrame * static_cast<float>(anyEffect.frames);
  const auto effect = UIExt::EffectNode::create();
  effect->initializeEffect(anyEffect.id, kRepeats, kSecondsPerFrame);
  root()->addChild(effect);
  // The two waits end 0.05 seconds before and 0.05 seconds after the calculated end, so an effect
  // that stops too early fails as well as one that stays.
  run(duration - 0.05f);
  EXPECT_TRUE(effect->parent()) << "the effect must play to its end";
  run(0.1f);
  EXPECT_FALSE(effect->parent());
}

TEST_F(Toolkit, CirclingNodeMovesClockwiseFromTheTop) {
  constexpr float kSecondsPerTurn = 2, kRadius = 10;
  constexpr engine::Point kCentre{100, 100};
  const auto movement = engine::make<CCircleBy>();
  const auto node = engine::Node::create();
  movement->start(node, kSecondsPerTurn, kCentre, kRadius);
  run(kSecondsPerTurn / 4);  // a quarter of the circle, from the top to the right
  // The node starts at (100, 110) and must reach (110, 100) after half a second; anticlockwise, it
  // would be at (90, 100). It has no parent, so the movement has to work without the node being on
  // the screen.
  EXPECT_NEAR(node->x(), kCentre.x + kRadius, 0.1f);
  EXPECT_NEAR(node->y(), kCentre.y, 0.1f);
  movement->end();
}

TEST_F(Toolkit, CirclingMovementDoesntCrashIfItHasTheOnlyReferenceToItsNode) {
  constexpr float kAnySecondsPerTurn = 2, kAnyRadius = 10;
  constexpr engine::Point kAnyCentre{100, 100};
  const auto movement = engine::make<CCircleBy>();
  // The temporary reference to the node ends with this statement. During run() and end(), the
  // movement alone keeps the node alive.
  movement->start(engine::Node::create(), kAnySecondsPerTurn, kAnyCentre, kAnyRadius);
  run(0.5f);
  movement->end();
}

// Tests of the banners beside or above the game. All other nodes are hidden, so that no tip or animation changes the
// number of drawn triangles.
class Banners : public Toolkit {
 protected:
  static constexpr int kTrianglesPerBanner = 2;

  void SetUp() override {
    Toolkit::SetUp();
    for (const auto& node : root()->children()) {
      // Nodes that are already hidden must not get into the list, because TearDown makes
      // everything in it visible.
      if (!node->isVisible() || engine::cast<CBorderLayer>(node)) continue;
      node->setVisible(false);
      hiddenNodes_.push_back(node);
    }
  }
  void TearDown() override {
    // The window and the nodes outlive the test, so the size that the game fills and the nodes'
    // visibility are restored for later tests.
    engine::director().view().resize(480, 800);
    for (const auto& node : hiddenNodes_) {
      node->setVisible(true);
    }
    Toolkit::TearDown();
  }

  // Returns the number of triangles that are drawn in a window of this size only once the game has started.
  static int trianglesSinceStart(int width, int height) {
    engine::director().view().resize(width, height);
    // The count before the start needs its own statement, since C++ doesn't fix which operand of a
    // subtraction is evaluated first. Whatever is drawn in both states cancels out, so only what
    // the start adds remains.
    const int trianglesBeforeStart = drawnTriangles(false);
    return drawnTriangles(true) - trianglesBeforeStart;
  }

 private:
  static int drawnTriangles(bool hasGameStarted) {
    engine::director().setGameStarted(hasGameStarted);
    // The renderer's count belongs to what has been drawn, so some time must pass after the change
    // before it reflects the new state.
    run(0.05f);
    return static_cast<int>(engine::director().renderer().triangles());
  }
  // These references keep the hidden nodes alive until TearDown, even if one is removed from the
  // root in the meantime.
  std::vector<engine::Ref<engine::Node>> hiddenNodes_;
};

TEST_F(Banners, StartedGameHasTwoBannersInAWindowThatItDoesntFill) {
  EXPECT_EQ(trianglesSinceStart(480, 800), 0) << "the game fills this window";
  // At this height the game takes 480 of the 900 points of width, which leaves 420 for banners.
  // Two banners of two triangles each make 4.
  EXPECT_EQ(trianglesSinceStart(900, 800), 2 * kTrianglesPerBanner) << "this window is wider than the game";
  EXPECT_EQ(trianglesSinceStart(480, 1000), 2 * kTrianglesPerBanner) << "this window is higher than the game";
}

}  // namespace
}  // namespace Halvorn
