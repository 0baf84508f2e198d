#include "Classes/UI/Battle/BattleBeginLayer.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Arena/GuidedDuel.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

using namespace engine::act;

constexpr float kSlideSeconds = 0.5f;  // movement of the heads

}  // namespace

void CBattleBeginLayer::onEnter() {
  CGameLayer::onEnter();

  // The mask of the beginner's guide would cover this page.
  const bool isGuideAtArena = g_guide.GuideId <= GuideStep::LastOfArena;
  if (isGuideAtArena) g_RemoveGrayLayer();

  const Data::CHero* leadHero = Data::g_player.FindLeadHero();
  if (leadHero) {
    const int pictureNumber = HeroLook::of(*leadHero).pictureNumber();
    m_pMyIcon->setPicture(formatText(g_szTemplateHeroFile::head, pictureNumber));
  }
  slideHeadsIn();
  showVersus();
  scheduleOnce("battle", 2 * kSlideSeconds, [](float) {
    Game::OpenInterface(Page::Battle);
    playGuidedDuel();
  });
}

// Moves both heads and their captions into the page. Then lets the heads blink.
void CBattleBeginLayer::slideHeadsIn() {
  const auto slideIn = [](engine::Node& node, engine::Point start, float endX) {
    node.setPosition(start);
    node.run(moveTo(kSlideSeconds, {endX, start.y}));
  };
  slideIn(*m_pMyIcon, {-80, 400}, 80);
  slideIn(*m_pMyIconBottom, {-80, 354}, 80);
  slideIn(*m_pRivalIcon, {480, 260}, 400);
  slideIn(*m_pRivalIconBottom, {480, 214}, 400);

  for (const auto& head : {m_pMyIcon, m_pRivalIcon}) {
    head->run(sequence(delay(kSlideSeconds), blink(0.3f, 2)));
  }
}

// Lets the word "versus" and its rays grow.
void CBattleBeginLayer::showVersus() {
  for (const auto& sprite : {m_pVsBg, m_pVs}) {
    sprite->setScale(0.1f);
    sprite->run(sequence(scaleTo(0.4f, 1.3f), scaleTo(0.2f, 1)));
  }
}

// Ends all animations and the timer. The root scene caches the closed page, so the animations and the timer would
// otherwise continue when the page opens again.
void CBattleBeginLayer::onExit() {
  cleanUp();
  CGameLayer::onExit();
}

}  // namespace Halvorn
