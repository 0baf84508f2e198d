#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A piece becomes one of the next rank, with all that it has, for materials.
class CEquipJinjieLayer : public CGameLayer {
 public:
  CEquipJinjieLayer();
  void Initialize(uint64_t piece) { piece_ = piece; }
  void updateLayer() override;
  void ranked(uint64_t piece, uint64_t next);  // which has taken its place

 private:
  const Data::CEquip* piece() const;
  template <class Popup>
  void improve(engine::Node* button);
  void OnBtn_Jinjie_Click();

  uint64_t piece_ = 0;
  GlobalScreenPointer<CEquipJinjieLayer> globalPointer_;

  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};
  Part<engine::Node> next{this, "next"}, arrow{this, "arrow"}, highest{this, "highest"};
  Part<engine::Sprite> m_pLeftPZNode{this, "m_pLeftPZNode"}, m_pRightPZNode{this, "m_pRightPZNode"};
  Part<engine::Label> m_pNowNameLeft{this, "m_pNowNameLeft"};
  Part<engine::Label> nextName{this, "nextName"};
  Part<engine::Label> m_pAttribLeft{this, "m_pAttribLeft"};
  Part<engine::Label> m_pAttribRight{this, "m_pAttribRight"};
  Part<engine::Label> m_pXQNumLeft{this, "m_pXQNumLeft"}, m_pXQNumRight{this, "m_pXQNumRight"};
  Part<engine::Label> levelLeft{this, "levelLeft"}, levelRight{this, "levelRight"};
  Part<engine::Label> m_actorName{this, "m_actorName"};
  Parts<engine::Node, 5> materials_{this, "m_pNode"};
  Parts<engine::Label, 5> names_{this,
                                 {"m_Material[0]", "m_Material[1]", "m_Material[2]", "m_Material[3]", "m_Material[4]"}};
  Parts<engine::Label, 5> counts_{this,
                                  {"m_ItemNum[0]", "m_ItemNum[1]", "m_ItemNum[2]", "m_ItemNum[3]", "m_ItemNum[4]"}};
  Part<engine::Button> m_BtnJinjie{this, "m_BtnJinjie"};
};
extern CEquipJinjieLayer* g_pEquipJinjieLayer;

}  // namespace Halvorn
