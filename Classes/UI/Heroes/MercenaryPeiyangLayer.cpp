#include "Classes/UI/Heroes/MercenaryPeiyangLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/HeroPictures.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/MercenaryOptLayer.h"
#include "Classes/UI/Heroes/MercenarySpecialPYLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t combatPower = 414, neededLevelForSpecialTraining = 1188;
// Name and main attribute of the first character class. The texts for the other two classes have the next ids.
constexpr uint32_t firstClass = 688, firstMainAttribute = 691;
}  // namespace texts

enum Tab { AttributeTraining, SpecialTraining };
constexpr int kSpecialTrainingLevel = 26;  // needed player level

// Returns a function that creates the content of a tab for a partner.
template <class Content>
Tabs::MakeContent contentFrom(const char* layout, uint64_t heroUid) {
  return [layout, heroUid] {
    const auto content = createFromLayout<Content>(layout);
    content->setHero(heroUid);
    return content;
  };
}

// Returns whether the player's level is high enough for a tab. If not, shows the needed level as a tip.
bool requireTabLevel(int tab) {
  const int neededLevel = tab == SpecialTraining ? kSpecialTrainingLevel : 0;
  if (g_player.level >= neededLevel) return true;
  showTip(texts::neededLevelForSpecialTraining);
  return false;
}

}  // namespace

void CMercenaryPeiyangLayer::Initialize(uint64_t heroUid) {
  heroUid_ = heroUid;
  const auto& contentHolder = m_LayerSpecial;
  tabs_.add(m_pBtnNomalPY, contentFrom<CMercenaryOptLayer>("layout/wj/MercenaryOptLayer.layout", heroUid),
            contentHolder);
  tabs_.add(m_pBtnSpecialPY, contentFrom<CMercenarySpecialPYLayer>("layout/wj/MercenarySpecialPYLayer.layout", heroUid),
            contentHolder);
  tabs_.setChoiceCheck(requireTabLevel);
  tabs_.choose(AttributeTraining);
}

void CMercenaryPeiyangLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;
  showHead(m_pIcon, HeroLook::of(*hero));
  m_pTtfRoleName->setText(hero->GetItemName());
  const auto& combatPower = strength;
  combatPower->setText(formatText("%s %d", GameString(texts::combatPower), hero->GetHeroZhanLi()));
  showClassSymbol(m_pSpriteProfession, *hero);

  constexpr uint32_t kFirstClass = 1, kLastClass = 3;
  const uint32_t characterClass = hero->GetRace();
  const bool isKnownClass = characterClass >= kFirstClass && characterClass <= kLastClass;
  if (!isKnownClass) return;
  const uint32_t classIndex = characterClass - kFirstClass;
  setText(m_pTtfCareer, texts::firstClass + classIndex);
  setText(m_pTtfMainAttr, texts::firstMainAttribute + classIndex);
}

}  // namespace Halvorn
