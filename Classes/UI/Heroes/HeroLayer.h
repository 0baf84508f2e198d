#pragma once

#include <cstdint>

#include "Classes/Extern/Strip.h"
#include "Classes/UI/Equipment/EquipSlots.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page of the heroes. It shows either the lead hero, with his equipment and his mount, or one of the partners. The
// player chooses the hero in the strip at the top.
class CHeroLayer : public CGameLayer {
 public:
  CHeroLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  // Shows the partner with this index (see Partners.h). If this partner is locked, shows the lead hero instead, and the
  // reason for the lock as a tip.
  void ChangeToPartnerInfoLayer(int partnerIndex);
  void ChangeToLeadHero();

  // Lets the red points on the partners' equipment slots appear again. A red point recommends a better piece for the
  // slot, and disappears when the player taps the slot.
  void clearFlag();

 private:
  void scrollToRecommendedEquipment();
  void showPartner(int partnerIndex);
  void showLeadHero(const Data::CHero& hero);
  void showEquipment(const Data::CHero& hero);
  void showMount();

  // Handlers of the lead hero's buttons.
  void onLeadSlotTapped(uint8_t equipKind);
  void OnBtn_JingMai_Click();     // opens the acupoints
  void Btn_HeartEnter_Click();    // opens the heart methods
  void Btn_ZhuanSheng_Click();    // opens the reincarnation
  void OnBtn_HeroDetail_Click();  // lists the lead hero's properties

  GlobalScreenPointer<CHeroLayer> globalPointer_;

  // The strip: a button for the lead hero, and the partners next to it.
  Part<engine::Button> m_pBtnLead{this, "m_pBtnLead"};
  Part<engine::Node> mRoleImage{this, "mRoleImage"};                 // the lead hero's head
  Part<engine::Sprite> leadChosen{this, "leadChosen"};               // frame around it
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};  // placeholder of the partners
  engine::Ref<Strip> partners_;

  // The panel with the chosen partner. While the page shows the lead hero, it is hidden.
  Part<CPartnerPanel> m_partnerEquipNode{this, "m_partnerEquipNode"};

  // The lead hero. `m_equipLayer` contains all nodes of the lead hero and his mount. It is hidden while the page shows
  // a partner.
  Part<engine::Node> m_equipLayer{this, "m_equipLayer"};
  Part<engine::Label> m_PRoleName{this, "m_PRoleName"};
  Part<engine::Label> m_PZhanli{this, "m_PZhanli"};    // combat power
  Part<engine::Sprite> race{this, "race"};             // symbol of his character class
  Part<engine::Layer> mRoleLayer{this, "mRoleLayer"};  // figure
  Part<CHeroProps> props{this, "props"};
  EquipSlots slots_{this};

  // The lead hero's mount.
  Part<engine::Button> m_pHorse{this, "m_pHorse"};
  Part<engine::Sprite> m_pHorseIcon{this, "m_pHorseIcon"};
  Part<engine::Sprite> glow{this, "glow"};
  Part<engine::Label> m_PLvHorse{this, "m_PLvHorse"};  // level

  Part<engine::Button> lineup{this, "lineup"};  // opens the lineup's page
};
extern CHeroLayer* g_pHerolayer;

// These functions open the heroes' page, and show the lead hero or a partner there. In contrast, Game::OpenInterface
// shows the hero whom the player chose last, and this hero may lack the button that the player needs.
void openLeadHero();
void openPartner(int partnerIndex);

}  // namespace Halvorn
