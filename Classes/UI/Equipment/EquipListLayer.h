#pragma once

#include <functional>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A piece in the list: what it gives, and a button that puts it on.
class CEquipItemLayer : public CGameLayer {
 public:
  CEquipItemLayer();
  void onNodeLoaded() override;
  void show(const Data::CEquip& piece, uint64_t hero);                  // who may put it on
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
// at, or those that can be picked for the furnace and its like.
class CEquipListLayer : public CGameLayer {
 public:
  CEquipListLayer();
  void Initialize(uint64_t hero, uint8_t kind);  // of any kind for 0; no hero: to look at
  void Initialize(const Picking& picking);
  bool isPicking() const { return picking_.purpose != Picking::Nothing; }
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  void toTop();
  void showWorn(const Data::CEquip* piece);
  engine::Ref<engine::Node> makeRow(int index);
  void wear(uint64_t piece);
  void pick(uint64_t piece);
  void endPicking();
  void OnBtn_Close_Click();

  uint64_t hero_ = 0;
  uint8_t kind_ = 0;
  Picking picking_;
  bool picksOverList_ = false;  // which comes back in the end

  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};
  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"};
  Part<engine::Label> kind{this, "kind"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> pieces_;
};

}  // namespace Halvorn
