#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/MercenaryOptLayer.h"
#include "Classes/UI/Heroes/MercenarySpecialPYLayer.h"
#include "Classes/UI/Heroes/PartnerPanel.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t strength = 414, firstCareer = 688, firstAttribute = 691, specialOpens = 1188;
}

constexpr int kSpecial = 1;        // the tab
constexpr int kSpecialLevel = 26;  // of the player

// Reads the content of a tab, which is about this hero.
template <class Content>
engine::Ref<Content> contentFor(uint64_t hero, const char* layout) {
  const auto content = createFromLayout<Content>(layout);
  content->setHero(hero);
  return content;
}

}  // namespace

void CMercenaryPeiyangLayer::Initialize(uint64_t hero) {
  hero_ = hero;
  tabs_.add(
      m_pBtnNomalPY, [hero] { return contentFor<CMercenaryOptLayer>(hero, "layout/wj/MercenaryOptLayer.layout"); },
      m_LayerSpecial);
  tabs_.add(
      m_pBtnSpecialPY,
      [hero] { return contentFor<CMercenarySpecialPYLayer>(hero, "layout/wj/MercenarySpecialPYLayer.layout"); },
      m_LayerSpecial);
  tabs_.setChoiceCheck([](int tab) {
    if (tab != kSpecial || g_player.level >= kSpecialLevel) return true;
    showTip(texts::specialOpens);
    return false;
  });
  tabs_.choose(0);
}

void CMercenaryPeiyangLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  showHead(m_pIcon, HeroLook::of(*hero));
  showRace(m_pSpriteProfession, *hero);
  m_pTtfRoleName->setText(hero->GetItemName());
  strength->setText(formatText("%s %d", GameString(texts::strength), hero->GetHeroZhanLi()));
  const uint32_t race = hero->GetRace();
  if (race < 1 || race > 3) return;
  setText(m_pTtfCareer, texts::firstCareer + race - 1);
  setText(m_pTtfMainAttr, texts::firstAttribute + race - 1);
}

}  // namespace Halvorn
