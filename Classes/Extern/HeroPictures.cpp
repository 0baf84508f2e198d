/*
 * Turns the data of heroes and monsters into heads, which are still icons with a frame and a
 * level, and into figures, which are looping skeletons. A HeroLook carries the values from a hero
 * object or a table row to showHead and showFigure. The reincarnation level goes through
 * getReinIconOffset: for heads, the offset is added to the icon number, and for figures, it is
 * reduced to a variant. Both show functions find their previous picture by a tag on the holder.
 * The two tags differ, so a head and a figure don't replace each other.
 */
#include "Classes/Extern/HeroPictures.h"

#include <algorithm>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "engine/Layout.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

// Icons of lead heroes: 1 to 3 for the three character classes, 4 to 6 for the same classes after a breakthrough, and 7
// to 9 after a second breakthrough. The icon numbers of partners are higher.
constexpr int kLastLeadIcon = 9;

engine::Point centreOf(const engine::Node& node) { return {node.size().width / 2, node.size().height / 2}; }

// `quality` must be a valid index of g_HeroQualityFrameFile, since it isn't checked here.
void addQualityFrame(engine::Node& picture, int quality) {
  const auto frame = engine::Sprite::create(g_HeroQualityFrameFile[quality]);
  if (!frame) return;
  frame->setPosition(centreOf(picture));
  picture.addChild(frame);
}

// Writes the level into the top left corner.
void addLevel(engine::Node& picture, int level) {
  constexpr float kMargin = 8;
  constexpr float kFontSize = 14;
  constexpr float kOutlineWidth = 2;
  constexpr engine::Color kDarkBrown{30, 16, 8};
  const auto label = engine::Label::create(formatText("Lv.%d", level), "Song Bold", kFontSize);
  label->setOutline(kDarkBrown, kOutlineWidth);
  // The label is held by its upper left corner, so a level with more digits grows to the right and
  // the margins stay the same.
  label->setAnchor(0, 1);
  label->setPosition(kMargin, picture.size().height - kMargin);
  picture.addChild(label);
}

engine::Ref<engine::Skeleton> createStandingFigure(const std::string& dataFile, const std::string& atlasFile) {
  constexpr bool kLoops = true;
  auto figure = engine::Skeleton::create(dataFile, atlasFile);
  if (figure) figure->play("stand", kLoops);
  return figure;
}

// Icons of the same class share a figure: with three classes, icon 5 gives (5 - 1) % 3 = 1, just
// like icons 2 and 8.
engine::Ref<engine::Skeleton> leadHeroFigure(int icon, int reincarnation) {
  constexpr int kClassCount = static_cast<int>(std::size(g_szTemplateHeroSkeletonFile));
  constexpr int kFirstIcon = 1;
  const int shownIcon = std::max(icon, kFirstIcon);  // icon 0 shows the first class
  const int classIndex = (shownIcon - kFirstIcon) % kClassCount;
  const SkeletonFiles& files = g_szTemplateHeroSkeletonFile[classIndex];

  const int variant = Game::getReinSkeletonOffset(reincarnation);
  return createStandingFigure(formatText(files.data, variant), formatText(files.atlas, variant));
}

// Returns the figure of a partner. It depends only on the last digit of his icon, which stays the same after a
// breakthrough.
engine::Ref<engine::Skeleton> partnerFigure(int icon) {
  constexpr int kLastFigure = static_cast<int>(std::size(g_szPartnersSkeletonFile)) - 1;
  const int lastDigit = icon % 10;
  // Icon 23 gets entry 3. If the table is too short for a digit, its last entry is used.
  const SkeletonFiles& files = g_szPartnersSkeletonFile[std::min(lastDigit, kLastFigure)];
  return createStandingFigure(files.data, files.atlas);
}

}  // namespace

// --- Looks ---

int Game::getReinIconOffset(int reincarnation) {
  if (reincarnation <= 0) return 0;
  const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(reincarnation);
  // A level without a row counts like level 0, so the hero keeps his first look.
  return row ? row->pictureOffset : 0;
}

// The division drops the remainder: an offset of 200 gives variant 2, and offsets below 100 give
// variant 0.
int Game::getReinSkeletonOffset(int reincarnation) {
  constexpr int kPictureNumbersPerVariant = 100;
  return getReinIconOffset(reincarnation) / kPictureNumbersPerVariant;
}

// The reincarnation level is stored with the player's skills and not in the hero. The addresses
// are compared, so a copy of the lead hero gets 0.
HeroLook HeroLook::of(const Data::CHero& hero) {
  const bool isPlayersLeadHero = Data::g_player.FindLeadHero() == &hero;
  return {.icon = hero.GetIconId(),
          .quality = hero.GetQuality(),
          .level = hero.GetLevel(),
          .reincarnation = isPlayersLeadHero ? Data::g_skills.pReincarnationInfo.level : 0};
}

HeroLook HeroLook::of(int heroId, int level, int reincarnation) {
  const SHeroBaseData* row = tables().heroBaseDataList.GetHeroBaseByID(heroId);
  if (!row) return {};
  return {.icon = row->icon, .quality = row->quality, .level = level, .reincarnation = reincarnation};
}

// Icon 0 isn't a lead hero here, although heroFigure shows the first class for it.
bool HeroLook::isLead() const { return icon >= 1 && icon <= kLastLeadIcon; }

// Icon 2 with an offset of 100 gives picture 102. For partners, the reincarnation has no effect.
int HeroLook::pictureNumber() const { return isLead() ? icon + Game::getReinIconOffset(reincarnation) : icon; }

// --- Heads ---

void showHead(const engine::Ref<engine::Node>& holder, const HeroLook& hero) {
  constexpr int kTag = 124;
  if (!holder) return;
  // The old head goes before any check of the new one. A node that is used again therefore doesn't
  // keep another hero's head when the icon is 0 or the picture is missing.
  holder->removeChildByTag(kTag);
  if (hero.icon == 0) return;

  const auto picture = engine::Sprite::create(formatText(g_szTemplateHeroFile::head, hero.pictureNumber()));
  if (!picture) return;
  picture->setPosition(centreOf(*holder));
  holder->addChild(picture, 0, kTag);

  // The frame and the level are children of the picture, so they disappear with it at the next
  // call.
  if (hero.quality > 0) addQualityFrame(*picture, hero.quality);
  if (hero.level > 0) addLevel(*picture, hero.level);
}

// --- Figures ---

engine::Ref<engine::Skeleton> heroFigure(int icon, int reincarnation) {
  return icon <= kLastLeadIcon ? leadHeroFigure(icon, reincarnation) : partnerFigure(icon);
}

// The folder and the files share a name with at least four digits: picture 12 is read from
// gw_0012/gw_0012.json and .atlas.
engine::Ref<engine::Skeleton> monsterFigure(int picture) {
  const std::string files = formatText("skeleton/monsters/gw_%04d/gw_%04d", picture, picture);
  return createStandingFigure(files + ".json", files + ".atlas");
}

// Unlike showHead, this function needs a holder that isn't null.
void showFigure(const engine::Ref<engine::Node>& holder, const HeroLook& hero, engine::Point feet, float scale) {
  constexpr int kTag = 1000;
  constexpr int kZ = 10;

  // The name identifies the figure, so that the next call finds out whether the node shows the same hero.
  const std::string name = formatText("figure %d %d", hero.icon, Game::getReinSkeletonOffset(hero.reincarnation));
  const engine::Node* shownFigure = holder->childByTag(kTag);
  // A figure that stays also keeps its position and size: `feet` and `scale` take effect only when
  // a new figure is created.
  if (shownFigure && shownFigure->name() == name) return;
  holder->removeChildByTag(kTag);

  const auto figure = heroFigure(hero.icon, hero.reincarnation);
  if (!figure) return;
  figure->setName(name);
  figure->setMirrored(true);
  figure->setPosition(feet);
  figure->setScale(scale);
  holder->addChild(figure, kZ, kTag);
}

}  // namespace Halvorn
