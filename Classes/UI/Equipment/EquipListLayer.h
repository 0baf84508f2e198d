#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A piece in the list: what it gives, and a button that puts it on.
class CEquipItemLayer : public CGameLayer {
 public:
  CEquipItemLayer();
  void onNodeLoaded() override;
  void show(const Data::CEquip& piece, bool wearable);
  void showPicked(bool picked, bool hasRoom, int points);               // for the furnace and its like
  void onWear(std::function<void()> wear) { wear_ = std::move(wear); }  // or its tick

 private:
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_ZhanLi{this, "m_ZhanLi"};
  Parts<engine::Sprite, 5> icons_{
      this, {"m_pWhiteValueIcon", "m_pSpriteBg0", "m_pSpriteBg1", "m_pSpriteBg2", "m_pSpriteBg3"}};
  Parts<engine::Label, 5> attributes_{this, {"m_pWhiteValue", "m_Level", "m_Attribute", "m_Status", "m_SellPrice"}};
  Part<engine::Label> m_pGodName{this, "m_pGodName"};
  Part<engine::Label> m_pOwner{this, "m_pOwner"};
  Part<engine::Button> m_PeiYang{this, "m_PeiYang"};
  Part<engine::Label> m_CurStatus{this, "m_CurStatus"};
  Part<engine::Button> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Label> m_pSmeltValue{this, "m_pSmeltValue"};
  std::function<void()> wear_;
};

// What a hero can wear in one place, best first; what he wears there stays above them. Or all pieces of a kind, to look
// at, or what can go into the furnace, worst first. Data::g_equipment says which.
class CEquipListLayer : public CGameLayer {
 public:
  CEquipListLayer();
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void begin();  // at its top, with what Data::g_equipment says

 private:
  void showWorn(const Data::CEquip* piece);
  engine::Ref<engine::Node> makeRow(int index);
  void wear(uint64_t piece);
  void pick(uint64_t piece);
  void goBack();
  void OnBtn_Close_Click();

  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"};
  Part<engine::Label> kind{this, "kind"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> pieces_;
};

}  // namespace Halvorn
