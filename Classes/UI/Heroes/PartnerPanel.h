#pragma once

#include <array>
#include <set>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/Strip.h"
#include "Classes/GameLogic/Hero.h"
#include "Classes/UI/Heroes/HeroProps.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Partner n is the hero in slot n + 1 of the bag.
Data::CHero* partner(int index);
// Why the player cannot use a hero or a partner yet; empty when he can.
std::string heroLock(const Data::CHero& hero);
std::string partnerLock(int index);
// Nobody fights beside a namesake. Whoever stands in the place to be filled makes room.
bool hasNamesakeInLineup(const Data::CHero& hero, int filled);
// The free place of the lineup that a resting partner could take; 0 for none.
int placeToFill();

// One partner: figure, strength, attributes, four pieces of equipment, four skills, and the ways to make him stronger.
// It stands on the hero page and on the partner page.
class CPartnerPanel : public CGameLayer {
 public:
  CPartnerPanel();
  void onNodeLoaded() override;
  void updateLayer() override;

  void show(int index);
  int shown() const { return partner_; }
  void clearFlag() { seen_.clear(); }  // better pieces are pointed out again
  // Whether one is pointed out to a partner who fights. His picture says so, too: nobody looks at all of them.
  bool pointsOutGear(int index) const;

  // A finger on a skill shows what it does, for as long as it stays.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override { onTouchEnded(touch); }

 private:
  static constexpr size_t kSlots = 4;
  bool pointsOut(const Data::CHero& hero, uint8_t kind) const;
  void openSlot(uint8_t kind);
  void OnBtn_PartnerDetail_Click();
  void OnBtn_Skill_Click();
  void OnBtn_Peiyang_Click();

  int partner_ = 0;
  std::set<std::pair<uint64_t, uint8_t>> seen_;  // whose slot of which kind has been looked into

  Part<engine::Label> m_pTtfRoleName{this, "m_pTtfRoleName"}, m_PZhanli{this, "m_PZhanli"};
  Part<engine::Label> m_pTtfTiLi{this, "m_pTtfTiLi"}, m_pTtfYuanQi{this, "m_pTtfYuanQi"};
  Part<CHeroProps> props{this, "props"};
  Part<engine::Sprite> race{this, "race"};
  Part<engine::Layer> mPartnerLayer{this, "mPartnerLayer"};
  Parts<engine::Button, kSlots> m_pBtnEquip{this, "m_pBtnEquip"};
  Parts<engine::Node, kSlots> m_pSkillIcon{this, "m_pSkillIcon"};
  Part<engine::Node> m_pTips{this, "m_pTips"};
  Part<engine::Label> m_pTtfSkillName{this, "m_pTtfSkillName"}, m_pTtfSkillCostMp{this, "m_pTtfSkillCostMp"};
  Part<engine::Label> m_pSkillDesp{this, "m_pSkillDesp"};
};

// All partners side by side, in place of that layer, for whom the panel stands. Those who are locked say why.
engine::Ref<Strip> partnerStrip(const engine::Ref<engine::Layer>& placeholder, const CPartnerPanel& panel);

// Stands on a layer of a hero page, in place of the one before; the same one goes on moving.
void showFigure(const engine::Ref<engine::Layer>& holder, const Data::CHero& hero);
// The mark of what heroes of his kind fight with.
void showRace(const engine::Ref<engine::Sprite>& mark, const Data::CHero& hero);
// A slot of the page with what the hero wears there. A tap is for the slot.
void showSlot(const engine::Ref<engine::Button>& slot, const Data::CHero& hero, uint8_t kind);
// Leads to the piece in a slot, or to the pieces that could go there.
void openSlot(const Data::CHero* hero, uint8_t kind);

}  // namespace Halvorn
