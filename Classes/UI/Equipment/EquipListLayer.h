#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/GameObject.h"
#include "Classes/UI/Equipment/EquipPicking.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Page with a list of the player's equipment. Here, the player puts a piece on a hero, picks pieces for a popup such as
// the furnace, or only looks at his pieces.
class CEquipListLayer : public CGameLayer {
 public:
  CEquipListLayer();

  // Lists the unworn pieces of a kind that the hero can wear, and shows his own piece above them. If `heroUid` is 0,
  // lists all pieces of the kind, and the player can only look at them. The kind 0 stands for all kinds.
  void Initialize(uint64_t heroUid, uint8_t equipKind);
  // Lists the pieces that the player can pick.
  void Initialize(const Picking& picking);

  bool isPicking() const { return picking_.purpose != Picking::Nothing; }

  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  const char* title() const;
  void scrollToTop();
  void showPieces(std::vector<uint64_t> pieceUids, const Data::CEquip* wornPiece);
  void showWornPiece(const Data::CEquip* piece);
  void resizeList(float top);
  engine::Ref<engine::Node> makeRow(int index);

  void putOn(uint64_t pieceUid);
  void togglePicked(uint64_t pieceUid);
  void endPicking();
  void OnBtn_Close_Click();

  Part<engine::Label> kind{this, "kind"};                            // title
  Part<engine::Layer> m_EquipedLayer{this, "m_EquipedLayer"};        // the hero's own piece
  Part<engine::Layer> m_ScrollViewLayer{this, "m_ScrollViewLayer"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                           // shown if there are no pieces
  engine::Ref<RowList> rows_;
  std::vector<uint64_t> pieceUids_;  // indexed by row

  // The arguments of Initialize. While the player picks pieces, the page keeps the hero and the kind, so that it can
  // list the hero's pieces again afterwards.
  uint64_t heroUid_ = 0;
  uint8_t equipKind_ = 0;
  Picking picking_;

  // Whether the page was already open when the picking began. If so, it stays open when the picking ends.
  bool wasShownBeforePicking_ = false;
};

}  // namespace Halvorn
