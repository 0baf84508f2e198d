#pragma once

#include "Classes/Extern/Strip.h"
#include "Classes/UI/Equipment/EquipSlots.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The lead hero with all that he wears, and in the same place one partner at a time, chosen in the strip above.
class CHeroLayer : public CGameLayer {
 public:
  CHeroLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  void ChangeToPartnerInfoLayer(int partner);  // for those who come to see him
  void ChangeToLeadHero();
  void clearFlag();  // better pieces for partners are pointed out again

 private:
  void openLeadSlot(uint8_t kind);
  void updateLead(const Data::CHero& lead);
  void choosePartner(int index);
  void showWhoWaits();

  void OnBtn_Horse_Click();
  void OnBtn_JingMai_Click();
  void Btn_HeartEnter_Click();
  void Btn_ZhuanSheng_Click();
  void OnBtn_HeroDetail_Click();

  GlobalScreenPointer<CHeroLayer> globalPointer_;
  engine::Ref<Strip> partners_;

  Part<engine::Node> m_equipLayer{this, "m_equipLayer"}, mRoleImage{this, "mRoleImage"};
  Part<CPartnerPanel> m_partnerEquipNode{this, "m_partnerEquipNode"};
  Part<CHeroProps> props{this, "props"};
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"}, mRoleLayer{this, "mRoleLayer"};
  Part<engine::Label> m_PRoleName{this, "m_PRoleName"}, m_PZhanli{this, "m_PZhanli"};
  EquipSlots slots_{this};
  Part<engine::Button> m_pHorse{this, "m_pHorse"}, m_pBtnLead{this, "m_pBtnLead"};
  Part<engine::Button> lineup{this, "lineup"};
  Part<engine::Sprite> m_pHorseIcon{this, "m_pHorseIcon"}, race{this, "race"};
  Part<engine::Sprite> glow{this, "glow"}, leadChosen{this, "leadChosen"};
  Part<engine::Label> m_PLvHorse{this, "m_PLvHorse"};
};
extern CHeroLayer* g_pHerolayer;

// The page with him: by itself it shows whom it has shown last, and each has other buttons there.
void openLeadHero();
void openPartner(int partner);

}  // namespace Halvorn
