#include "Classes/UI/Shop/GetPointHeroLayer.h"

#include <algorithm>

#include "Classes/Base/Guide.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/UI/Heroes/HeroCard.h"
#include "Classes/UI/Shop/Recruiting.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

constexpr uint32_t kFewIngots = 534;

using namespace engine::act;

// After a new login nobody knows any more whom the draw has brought.
std::vector<const Data::CHero*> firstNewcomer() {
  for (const auto& [uid, object] : Data::g_player.GetObjects(Data::EType::Hero)) {
    if (const auto& hero = static_cast<const Data::CHero&>(*object); hero.GetLevel() == 1) return {&hero};
  }
  return {};
}

}  // namespace

CGetPointHeroLayer::CGetPointHeroLayer() {
  onClick("OnBtn_Continue_Click", &CGetPointHeroLayer::OnBtn_Continue_Click);
  onClick("OnBtn_Info_Click", [this](engine::Node*) { tellOf(0); });
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    close();
    completeGuideAction(GuideAction::MeetHero);
  });
}

void CGetPointHeroLayer::Initialize(bool canGoOn) {
  std::vector<const Data::CHero*> shown(Data::g_drops.DropHero.begin(), Data::g_drops.DropHero.end());
  if (shown.empty() && guideAwaits(GuideAction::MeetHero)) shown = firstNewcomer();
  for (const Data::CHero* hero : shown) {
    heroes_.push_back(hero->uid);
  }
  const bool isOne = heroes_.size() == 1;
  one->setVisible(isOne);
  many->setVisible(!isOne);
  isOne ? showOne(*shown.front()) : showMany();

  std::vector<Thing> books;
  for (const auto& [item, count] : Data::g_drops.DropItem) {
    books.push_back({.kind = Thing::Item, .id = item->GetID(), .count = count});
  }
  also->setText(alsoDrawn(books));

  const bool goesOn = isOne && canGoOn;
  again->setVisible(goesOn);
  if (goesOn) {
    constexpr float kAside = 138;
    again->setX(kAside);
    m_pBtnOk->setX(m_pBtnOk->x() - kAside);
  }
  m_pSpriteGuang->run(forever(sequence(fadeTo(1, 50), fadeTo(1, 255))));
}

void CGetPointHeroLayer::updateLayer() {
  const int price = drawPrice(GameNet::Draw::ForIngots);
  m_pYuanbaoNum->setText(std::to_string(price));
  m_pYuanbaoNum->setVisible(price > 0);
  m_pYuanbaoIcon->setVisible(price > 0);
}

void CGetPointHeroLayer::showOne(const Data::CHero& hero) {
  constexpr float kSize = 2.2f;
  name->setText(hero.GetItemName());
  name->setColor(heroTipLineColor(hero.GetQuality()));
  showStars(hero.GetQuality());
  const auto figure = heroFigure(hero.GetIconId());
  if (!figure) return;
  figure->setScale(2 * kSize);
  figure->run(scaleTo(0.2f, kSize, kSize));
  m_pNode0->addChild(figure);
}

// One after the other they fall into their places.
void CGetPointHeroLayer::showStars(int count) {
  constexpr float kApart = 25, kBetween = 0.4f;
  for (int i = 0; i < count; ++i) {
    const auto star = engine::Sprite::create("texture/pic/pic_tubiao_024.png");
    if (!star) return;
    const auto place = static_cast<float>(i);
    star->setX(kApart * (place - static_cast<float>(count - 1) / 2));
    star->setScale(4);
    star->setOpacity(0);
    star->run(sequence(delay(kBetween * place - 0.2f), fadeIn(0.2f), scaleTo(0.2f, 1)));
    stars->addChild(star);
  }
}

void CGetPointHeroLayer::showMany() {
  constexpr float kBetween = 0.12f, kWidth = 74;
  const auto& drops = Data::g_drops.DropHero;
  for (size_t i = 0; i < std::min(drops.size(), slots_.size()); ++i) {
    engine::Node& slot = *slots_[i];
    showThing(slots_[i], Thing::of(*drops[i]), [this, i] { tellOf(i); });
    float y = -52;
    for (const std::string& line : {std::string(drops[i]->GetItemName()), starsOf(drops[i]->GetQuality())}) {
      const auto caption = engine::Label::create(line, "Song Bold", 16);
      caption->setColor(heroTipLineColor(drops[i]->GetQuality()));
      caption->setOutline({0, 0, 0}, 1);  // the rays are light
      caption->setPosition(0, y);
      shrinkToWidth(caption, kWidth);
      slot.addChild(caption);
      y -= 19;
    }
    slot.setVisible(false);
    slot.setScale(0.1f);
    slot.run(sequence(delay(0.1f + kBetween * static_cast<float>(i)), show(), scaleTo(0.15f, 1.2f, 1.2f),
                      scaleTo(0.1f, 1, 1)));
  }
}

void CGetPointHeroLayer::tellOf(size_t index) {
  const Data::CHero* hero = index < heroes_.size() ? Data::g_player.GetHero(heroes_[index]) : nullptr;
  if (hero) openThingInfo(Thing::of(*hero));
}

void CGetPointHeroLayer::OnBtn_Continue_Click() {
  if (isWaitingForReply()) return;
  if (!requireIngots(drawPrice(GameNet::Draw::ForIngots), kFewIngots)) return;
  close();
  recruit(GameNet::Draw::ForIngots);
}

}  // namespace Halvorn
