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

engine::Ref<engine::Skeleton> standing(const std::string& data, const std::string& atlas) {
  auto figure = engine::Skeleton::create(data, atlas);
  if (figure) figure->play("stand", true);
  return figure;
}

}  // namespace

int Game::getReinIconOffset(int reincarnation) {
  const auto& rows = tables().primordialSpiritData;
  const auto* row = reincarnation > 0 ? rows.getReincarnationDataByLevel(reincarnation) : nullptr;
  return row ? row->pictureOffset : 0;
}
int Game::getReinSkeletonOffset(int reincarnation) { return getReinIconOffset(reincarnation) / 100; }

HeroHead HeroHead::of(const Data::CHero& hero) {
  const bool isLead = Data::g_player.GetHeroFromDisplayList(0) == &hero;
  return {.icon = hero.GetIconId(),
          .quality = hero.GetQuality(),
          .level = hero.GetLevel(),
          .reincarnation = isLead ? Data::g_skills.pReincarnationInfo.level : 0};
}
HeroHead HeroHead::of(int heroId, int level, int reincarnation) {
  const SHeroBaseData* row = tables().heroBaseDataList.GetHeroBaseByID(heroId);
  if (!row) return {};
  return {.icon = row->icon, .quality = row->quality, .level = level, .reincarnation = reincarnation};
}

void showHead(const engine::Ref<engine::Node>& holder, const HeroHead& head) {
  constexpr int kTag = 124;
  if (!holder) return;
  holder->removeChildByTag(kTag);
  if (head.icon == 0) return;
  const auto picture = engine::Sprite::create(formatText(g_szTemplateHeroFile::head, head.picture()));
  if (!picture) return;
  picture->setPosition(holder->size().width / 2, holder->size().height / 2);
  holder->addChild(picture, 0, kTag);
  const engine::Point middle{picture->size().width / 2, picture->size().height / 2};
  if (head.quality > 0) {
    const auto frame = engine::Sprite::create(g_HeroQualityFrameFile[head.quality]);
    if (frame) frame->setPosition(middle);
    if (frame) picture->addChild(frame);
  }
  if (head.level > 0) {
    const auto level = engine::Label::create(formatText("Lv.%d", head.level), "Song Bold", 14);
    level->setOutline({30, 16, 8}, 2);
    level->setAnchor(0, 1);
    level->setPosition(8, picture->size().height - 8);
    picture->addChild(level);
  }
}

engine::Ref<engine::Skeleton> heroFigure(int icon, int reincarnation) {
  if (icon > 9) {
    constexpr int kPartners = static_cast<int>(std::size(g_szPartnersSkeletonFile));
    const SkeletonFiles& files = g_szPartnersSkeletonFile[std::min(icon % 10, kPartners - 1)];
    return standing(files.data, files.atlas);
  }
  // Who has broken through is three further on, and looks as before.
  constexpr int kHeroes = static_cast<int>(std::size(g_szTemplateHeroSkeletonFile));
  const SkeletonFiles& files = g_szTemplateHeroSkeletonFile[(std::max(icon, 1) - 1) % kHeroes];
  const int stage = Game::getReinSkeletonOffset(reincarnation);
  return standing(formatText(files.data, stage), formatText(files.atlas, stage));
}

engine::Ref<engine::Skeleton> monsterFigure(int model) {
  const std::string files = formatText("skeleton/monsters/gw_%04d/gw_%04d", model, model);
  return standing(files + ".json", files + ".atlas");
}

void showFigure(const engine::Ref<engine::Node>& holder, const HeroHead& hero, engine::Point feet, float scale) {
  constexpr int kTag = 1000;
  const std::string name = formatText("figure %d %d", hero.icon, Game::getReinSkeletonOffset(hero.reincarnation));
  const engine::Node* shown = holder->childByTag(kTag);
  if (shown && shown->name() == name) return;
  holder->removeChildByTag(kTag);
  const auto figure = heroFigure(hero.icon, hero.reincarnation);
  if (!figure) return;
  figure->setName(name);
  figure->setMirrored(true);
  figure->setPosition(feet);
  figure->setScale(scale);
  holder->addChild(figure, 10, kTag);
}

}  // namespace Halvorn
