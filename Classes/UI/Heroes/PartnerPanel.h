#pragma once

#include <cstdint>
#include <set>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Strip.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The panel that shows one partner: his properties, his equipment and his skills. Its buttons open the list of all his
// properties, his training, and the choice of his skills. It is a part of the heroes' page and of the partners' page.
//
// If the bag has a better piece for an equipment slot, the slot has a red point. The point disappears when the player
// taps the slot.
class CPartnerPanel : public CGameLayer {
 public:
  CPartnerPanel();
  void onNodeLoaded() override;
  void updateLayer() override;

  // Shows the partner with this index (see Partners.h).
  void show(int partnerIndex);
  int partnerIndex() const { return partnerIndex_; }

  // Lets red points appear again on the slots that the player has tapped.
  void clearFlag() { tappedSlots_.clear(); }

  // Returns whether any equipment slot of this partner has a red point. Always returns false for locked partners and
  // for those in the reserve.
  bool recommendsEquipment(int partnerIndex) const;

  // While a finger is on a skill, a box shows the skill's description.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch&) override { m_pTips->setVisible(false); }
  void onTouchCancelled(engine::Touch&) override { m_pTips->setVisible(false); }

 private:
  static constexpr size_t kEquipSlots = 4;
  static constexpr size_t kSkillSlots = 4;

  void showProperties(const Data::CHero& hero);
  void showEquipment(const Data::CHero& hero);
  void showSkills(const Data::CHero& hero);
  void showDescription(const Data::CSkill& skill);
  const Data::CSkill* findSkillAt(const engine::Touch& touch) const;
  bool hasRedPoint(const Data::CHero& hero, uint8_t equipKind) const;

  void onSlotTapped(uint8_t equipKind);
  void OnBtn_PartnerDetail_Click();  // lists all properties
  void OnBtn_Skill_Click();          // opens the choice of skills
  void OnBtn_Peiyang_Click();        // opens the training

  int partnerIndex_ = 0;

  // Equipment slots whose red point has disappeared because the player has tapped them. Each entry consists of the
  // hero's uid and the kind of equipment.
  std::set<std::pair<uint64_t, uint8_t>> tappedSlots_;

  Part<engine::Label> m_pTtfRoleName{this, "m_pTtfRoleName"};  // name and level
  Part<engine::Label> m_PZhanli{this, "m_PZhanli"};            // combat power
  Part<engine::Label> m_pTtfTiLi{this, "m_pTtfTiLi"};          // life
  Part<engine::Label> m_pTtfYuanQi{this, "m_pTtfYuanQi"};      // energy
  Part<CHeroProps> props{this, "props"};
  Part<engine::Sprite> race{this, "race"};                   // symbol of his character class
  Part<engine::Layer> mPartnerLayer{this, "mPartnerLayer"};  // figure

  Parts<engine::Button, kEquipSlots> m_pBtnEquip{this, "m_pBtnEquip"};
  Parts<engine::Node, kSkillSlots> m_pSkillIcon{this, "m_pSkillIcon"};

  // The box with a skill's description.
  Part<engine::Node> m_pTips{this, "m_pTips"};
  Part<engine::Label> m_pTtfSkillName{this, "m_pTtfSkillName"};
  Part<engine::Label> m_pTtfSkillCostMp{this, "m_pTtfSkillCostMp"};
  Part<engine::Label> m_pSkillDesp{this, "m_pSkillDesp"};
};

// Creates a strip with the heads of all partners, at the position of a placeholder (see Strip::createAt). The player
// can't choose a locked partner. The cell of such a partner shows the reason instead of his head. A head has a red
// point if `panel` has one on any of the partner's equipment slots, so that the player finds the slot.
engine::Ref<Strip> createPartnerStrip(const engine::Ref<engine::Layer>& placeholder, const CPartnerPanel& panel);

}  // namespace Halvorn
