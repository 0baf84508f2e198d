#pragma once

#include <cstdint>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SEquipJinjieBaseData;

// Page of the rank-up: for materials, a piece of equipment becomes the next better one. The new piece keeps the
// enhancement, the gems and everything else that the old one had.
class CEquipJinjieLayer : public CGameLayer {
 public:
  CEquipJinjieLayer();
  void Initialize(uint64_t pieceUid) { pieceUid_ = pieceUid; }
  void updateLayer() override;

  // Called after a rank-up. The new piece can have another unique id than the old one.
  void onRankedUp(uint64_t oldUid, uint64_t newUid);

 private:
  // The two sides of the page. They compare the piece before and after the rank-up.
  enum Side : size_t {
    Now,  // left side: the piece before the rank-up
    Next  // right side: the piece after the rank-up
  };

  const Data::CEquip* findPiece() const;
  void showIcons(const Data::CEquip* piece, const Data::CEquip* nextPiece);
  void showSide(Side side, const Data::CEquip* piece, const Data::CHero* wearer);
  void showMaterials(const SEquipJinjieBaseData* recipe);

  template <class Popup>
  void openImprovement(engine::Node* button);
  void OnBtn_Jinjie_Click();  // ranks the piece up
  void OnBtn_Equip_Click();   // lists all pieces of the same kind

  uint64_t pieceUid_ = 0;  // 0 if the page was opened without a piece
  GlobalScreenPointer<CEquipJinjieLayer> globalPointer_;

  // The two pieces. The index of the arrays is a Side.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon of the piece
  Part<engine::Node> next{this, "next"};                              // icon of the next piece
  Parts<engine::Sprite, 2> qualities_{this, {"m_pLeftPZNode", "m_pRightPZNode"}};
  Parts<engine::Label, 2> names_{this, {"m_pNowNameLeft", "nextName"}};
  Parts<engine::Label, 2> properties_{this, {"m_pAttribLeft", "m_pAttribRight"}};
  Parts<engine::Label, 2> gemSlotCounts_{this, {"m_pXQNumLeft", "m_pXQNumRight"}};
  Parts<engine::Label, 2> levels_{this, {"levelLeft", "levelRight"}};

  // The arrow points to the next piece. `highest` is a text that appears if there is no next piece.
  Part<engine::Node> arrow{this, "arrow"};
  Part<engine::Node> highest{this, "highest"};

  Part<engine::Label> m_actorName{this, "m_actorName"};  // wearer

  Parts<engine::Node, 5> materials_{this, "m_pNode"};
  Parts<engine::Label, 5> materialNames_{
      this, {"m_Material[0]", "m_Material[1]", "m_Material[2]", "m_Material[3]", "m_Material[4]"}};
  Parts<engine::Label, 5> materialCounts_{
      this, {"m_ItemNum[0]", "m_ItemNum[1]", "m_ItemNum[2]", "m_ItemNum[3]", "m_ItemNum[4]"}};

  Part<engine::Button> m_BtnJinjie{this, "m_BtnJinjie"};
};
extern CEquipJinjieLayer* g_pEquipJinjieLayer;

}  // namespace Halvorn
