#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Row of the equipment list. It shows a piece with its properties and its wearer. Its button puts the piece on a hero,
// or picks the piece for a popup such as the furnace. A picked piece has a tick.
class CEquipItemLayer : public CGameLayer {
 public:
  static constexpr const char* kLayout = "layout/zb/EquipItemLayer.layout";

  CEquipItemLayer();
  void onNodeLoaded() override;

  // Shows a piece that the player can put on a hero. If `heroUid` is 0, the row has no button.
  void showForHero(const Data::CEquip& piece, uint64_t heroUid);

  // Shows a piece that the player can pick, with a check box. If `canPickMore` is false, only picked pieces have a
  // check box. The smelting points are hidden if they are 0.
  void showForPicking(const Data::CEquip& piece, bool isPicked, bool canPickMore, int smeltingPoints);

  // Sets the function that is called after a tap on the row's button or check box.
  void setButtonHandler(std::function<void()> handler) { buttonHandler_ = std::move(handler); }

 private:
  void showDivineAttributes(const Data::CEquip& piece);
  void showWearerOrRequiredLevel(const Data::CEquip& piece, const Data::CHero* hero);

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_ZhanLi{this, "m_ZhanLi"};  // score

  // The main property and the stats.
  Parts<engine::Sprite, 5> propertyIcons_{
      this, {"m_pWhiteValueIcon", "m_pSpriteBg0", "m_pSpriteBg1", "m_pSpriteBg2", "m_pSpriteBg3"}};
  Parts<engine::Label, 5> properties_{this, {"m_pWhiteValue", "m_Level", "m_Attribute", "m_Status", "m_SellPrice"}};

  Part<engine::Label> m_pGodName{this, "m_pGodName"};  // divine attributes

  // The wearer, or the required level if nobody wears the piece and the hero's level is too low for it.
  Part<engine::Label> m_pOwner{this, "m_pOwner"};

  Part<engine::Button> m_PeiYang{this, "m_PeiYang"};     // puts the piece on
  Part<engine::Label> m_CurStatus{this, "m_CurStatus"};  // "worn"

  // Only shown while the player picks pieces.
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};  // check box
  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};

  std::function<void()> buttonHandler_;
};

}  // namespace Halvorn
