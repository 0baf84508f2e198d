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
// A red point on an equipment slot says that the bag has a better piece for it. The point disappears when the player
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

  // Returns whether the panel would show a red point on an equipment slot of this partner. Partners in the reserve
  // don't count.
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
  void OnBtn_PartnerDetail_Click();
  void OnBtn_Skill_Click();
  void OnBtn_Peiyang_Click();

  int partnerIndex_ = 0;
  std::set<std::pair<uint64_t, uint8_t>> tappedSlots_;  // uid of the hero, and kind of equipment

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

// Creates a strip with the heads of all partners, at the place of a placeholder (see Strip::createAt). The player can't
// choose a locked partner, whose cell says why he is locked. A red point on a head means that `panel` has a red point
// on a slot of this partner, so the player doesn't have to look at every partner to find it.
engine::Ref<Strip> createPartnerStrip(const engine::Ref<engine::Layer>& placeholder, const CPartnerPanel& panel);

}  // namespace Halvorn
