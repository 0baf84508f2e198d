#include "Classes/UI/Shop/GetPointHeroLayer.h"

#include <algorithm>
#include <string>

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

using namespace engine::act;

namespace texts {
constexpr uint32_t tooFewIngots = 534;
}

using Heroes = std::vector<const Data::CHero*>;

// Returns the player's first hero of level 1, or null if he has none.
const Data::CHero* findHeroOfLevelOne() {
  for (const auto& [uid, object] : Data::g_player.GetObjects(Data::EType::Hero)) {
    const auto& hero = static_cast<const Data::CHero&>(*object);
    if (hero.GetLevel() == 1) return &hero;
  }
  return nullptr;
}

Heroes drawnHeroes() {
  const auto& drops = Data::g_drops.DropHero;
  if (!drops.empty()) return Heroes(drops.begin(), drops.end());

  // If the player has left the game before he has seen the hero of his first draw, the beginner's guide opens this
  // popup after the next login. By then, the client has lost the list of drawn heroes. So the popup shows the
  // first hero who still has level 1.
  const Data::CHero* newHero = guideAwaits(GuideAction::MeetHero) ? findHeroOfLevelOne() : nullptr;
  return newHero ? Heroes{newHero} : Heroes();
}

// Adds the hero's name and the stars of his quality below his icon.
void addCaption(engine::Node& icon, const Data::CHero& hero) {
  constexpr float kTop = -52, kLineHeight = 19, kWidth = 74;
  float y = kTop;
  for (const std::string& line : {std::string(hero.GetItemName()), starsOf(hero.GetQuality())}) {
    const auto label = engine::Label::create(line, "Song Bold", 16);
    label->setColor(heroTipLineColor(hero.GetQuality()));
    label->setOutline({0, 0, 0}, 1);  // keeps text readable on bright rays
    label->setPosition(0, y);
    shrinkToWidth(label, kWidth);
    icon.addChild(label);
    y -= kLineHeight;
  }
}

}  // namespace

CGetPointHeroLayer::CGetPointHeroLayer() {
  onClick("OnBtn_Continue_Click", &CGetPointHeroLayer::OnBtn_Continue_Click);
  onClick("OnBtn_Info_Click", [this](engine::Node*) { openInformation(0); });
  onClick("OnBtn_Close_Click", [this](engine::Node*) {
    close();
    completeGuideAction(GuideAction::MeetHero);
  });
}

void CGetPointHeroLayer::Initialize(bool canRepeatDraw) {
  const Heroes heroes = drawnHeroes();
  for (const Data::CHero* hero : heroes) {
    heroUids_.push_back(hero->uid);
  }

  const bool isSingle = heroes.size() == 1;
  singleHero->setVisible(isSingle);
  severalHeroes->setVisible(!isSingle);
  if (isSingle) {
    showSingleHero(*heroes.front());
  } else {
    showHeroes(heroes);
  }

  showDrawnBooks();
  showRepeatButton(isSingle && canRepeatDraw);
  const auto& rays = m_pSpriteGuang;
  rays->run(forever(sequence(fadeTo(1, 50), fadeTo(1, 255))));
}

void CGetPointHeroLayer::updateLayer() {
  const int price = drawPrice(GameNet::Draw::ForIngots);
  m_pYuanbaoNum->setText(std::to_string(price));
  m_pYuanbaoNum->setVisible(price > 0);
  m_pYuanbaoIcon->setVisible(price > 0);
}

// --- Showing a single hero ---

void CGetPointHeroLayer::showSingleHero(const Data::CHero& hero) {
  name->setText(hero.GetItemName());
  name->setColor(heroTipLineColor(hero.GetQuality()));
  showStars(hero.GetQuality());

  // The figure is too large at first, and quickly shrinks to its size.
  constexpr float kScale = 2.2f;
  const auto figure = heroFigure(hero.GetIconId());
  if (!figure) return;
  figure->setScale(2 * kScale);
  figure->run(scaleTo(0.2f, kScale, kScale));
  m_pNode0->addChild(figure);
}

// Shows a row of stars, which appear one after another. Each star is large at first and shrinks to its size.
void CGetPointHeroLayer::showStars(int count) {
  constexpr float kDistance = 25;  // points
  constexpr float kStartScale = 4;
  constexpr float kSecondsPerStar = 0.4f, kFadeSeconds = 0.2f, kShrinkSeconds = 0.2f;
  for (int i = 0; i < count; ++i) {
    const auto star = engine::Sprite::create("texture/pic/pic_tubiao_024.png");
    if (!star) return;
    const auto index = static_cast<float>(i);
    const float middle = static_cast<float>(count - 1) / 2;
    star->setX(kDistance * (index - middle));
    star->setScale(kStartScale);
    star->setOpacity(0);
    const float secondsUntilFade = kSecondsPerStar * index - kFadeSeconds;  // negative for the first star
    star->run(sequence(delay(secondsUntilFade), fadeIn(kFadeSeconds), scaleTo(kShrinkSeconds, 1)));
    stars->addChild(star);
  }
}

// --- Showing several heroes ---

// Shows the heroes' icons with their names. The icons pop up one after another.
void CGetPointHeroLayer::showHeroes(const Heroes& heroes) {
  constexpr float kSecondsPerIcon = 0.12f;
  for (size_t i = 0; i < std::min(heroes.size(), icons_.size()); ++i) {
    engine::Node& icon = *icons_[i];
    showThing(icons_[i], Thing::of(*heroes[i]), [this, i] { openInformation(i); });
    addCaption(icon, *heroes[i]);

    icon.setVisible(false);
    icon.setScale(0.1f);
    icon.run(sequence(delay(0.1f + kSecondsPerIcon * static_cast<float>(i)), show(), scaleTo(0.15f, 1.2f, 1.2f),
                      scaleTo(0.1f, 1, 1)));
  }
}

// --- Skill books, information, and repeating the draw ---

void CGetPointHeroLayer::showDrawnBooks() {
  std::vector<Thing> books;
  for (const Data::DroppedItem& drop : Data::g_drops.DropItem) {
    books.push_back({.kind = Thing::Item, .id = drop.item->GetID(), .count = drop.count});
  }
  bookNames->setText(alsoDrawnText(books));
}

// Shows or hides the button that repeats the draw.
void CGetPointHeroLayer::showRepeatButton(bool isOffered) {
  repeatButton->setVisible(isOffered);
  if (!isOffered) return;

  // Usually, the button that closes the popup is in the middle. A player who taps there out of habit must not pay for
  // another draw, so the two buttons stand on the right and on the left of the middle.
  constexpr float kDistanceToMiddle = 138;
  repeatButton->setX(kDistanceToMiddle);
  m_pBtnOk->setX(m_pBtnOk->x() - kDistanceToMiddle);
}

void CGetPointHeroLayer::openInformation(size_t index) {
  if (index >= heroUids_.size()) return;
  const Data::CHero* hero = Data::g_player.GetHero(heroUids_[index]);
  if (hero) openThingInfo(Thing::of(*hero));
}

// Repeats the draw.
void CGetPointHeroLayer::OnBtn_Continue_Click() {
  if (isWaitingForReply()) return;
  if (!requireIngots(drawPrice(GameNet::Draw::ForIngots), texts::tooFewIngots)) return;
  close();
  recruit(GameNet::Draw::ForIngots);
}

}  // namespace Halvorn
