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

void CBattleBeginLayer::onEnter() {
  using namespace engine::act;
  constexpr float kSlide = 0.5f;
  CGameLayer::onEnter();
  if (g_guide.GuideId <= GuideStep::LastOfArena) g_RemoveGrayLayer();
  if (const Data::CHero* lead = Data::g_player.GetHeroFromDisplayList(0)) {
    m_pMyIcon->setPicture(formatText(g_szTemplateHeroFile::head, HeroLook::of(*lead).pictureNumber()));
  }

  const auto slide = [](engine::Node& emblem, engine::Point from, float to) {
    emblem.setPosition(from);
    emblem.run(moveTo(kSlide, {to, from.y}));
  };
  slide(*m_pMyIcon, {-80, 400}, 80);
  slide(*m_pMyIconBottom, {-80, 354}, 80);
  slide(*m_pRivalIcon, {480, 260}, 400);
  slide(*m_pRivalIconBottom, {480, 214}, 400);
  for (engine::Node* mark : {static_cast<engine::Node*>(m_pVsBg.get()), static_cast<engine::Node*>(m_pVs.get())}) {
    mark->setScale(0.1f);
    mark->run(sequence(scaleTo(0.4f, 1.3f), scaleTo(0.2f, 1)));
  }
  for (engine::Node* emblem : {m_pMyIcon.get(), m_pRivalIcon.get()}) {
    emblem->run(sequence(delay(kSlide), blink(0.3f, 2)));
  }
  scheduleOnce("battle", 2 * kSlide, [](float) {
    Game::OpenInterface(Page::Battle);
    playGuidedDuel();
  });
}

void CBattleBeginLayer::onExit() {
  cleanUp();  // each duel is announced from the beginning
  CGameLayer::onExit();
}

}  // namespace Halvorn
