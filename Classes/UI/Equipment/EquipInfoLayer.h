#pragma once

#include <cstdint>
#include <memory>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Things.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup with all information about a piece of equipment. For the player's own pieces, it has buttons that improve, sell
// or replace the piece.
class CEquipInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipInfoLayer.layout"};

  CEquipInfoLayer();

  // Shows a piece that the player owns, or a new piece, such as one in a shop.
  void Initialize(const Thing& piece);
  // Shows a preview, such as one of the player's pieces as it would be after a rank-up.
  void Initialize(std::unique_ptr<Data::CEquip> piece);
  // Shows a piece that another player wears.
  void Initialize(const GameNet::SSCEquip& piece);

  void updateLayer() override;

 private:
  const Data::CEquip* findPiece() const;
  bool canChangePiece() const;

  void showHeader(const Data::CEquip& piece);
  void showGems(const Data::CEquip& piece);
  void showImprovementButtons(const Data::CEquip& piece);
  void arrangeImprovementButtons();
  void showSaleAndWearingButtons(const Data::CEquip& piece);
  void showDescription(const Data::CEquip& piece);

  // Handlers of the buttons that improve the piece. Most improvements have a popup, but the rank-up has a page.
  template <class Popup>
  void openInstead();
  void OnBtn_Jinjie_Click();

  void OnBtn_Sell_Click();
  void OnBtn_XieXia_Click();   // takes the piece off
  void OnBtn_GenHuan_Click();  // replaces the piece

  // The header of the popup.
  Part<engine::Node> m_pSpriteEquipNode{this, "m_pSpriteEquipNode"};  // icon
  Part<engine::Label> m_pEquipName{this, "m_pEquipName"};
  Part<engine::Label> m_pLableEquipType{this, "m_pLableEquipType"};
  Part<engine::Label> m_PLevel{this, "m_PLevel"};
  Part<engine::Label> m_pEquipScore{this, "m_pEquipScore"};
  Part<engine::Label> m_pOwner{this, "m_pOwner"};  // wearer

  // Gem slots. A gem also has a frame.
  Parts<engine::Node, 4> gemSlots_{this, "m_pGem"};
  Parts<engine::Sprite, 4> gems_{this, "m_pGemIcon"};
  Parts<engine::Node, 4> gemFrames_{this, "m_pChoice"};

  Part<engine::ScrollView> m_pContainer{this, "m_pContainer"};  // description

  // Buttons that improve the piece. All but the first one form a grid.
  Part<engine::Button> m_btnQiangHua{this, "m_btnQiangHua"};    // enhancement
  Part<engine::Button> m_btnXiangQian{this, "m_btnXiangQian"};  // gems
  Part<engine::Button> m_btnXiLian{this, "m_btnXiLian"};        // reforging
  Part<engine::Button> m_btnBestQh{this, "m_btnBestQh"};        // best enhancement
  Part<engine::Button> m_btnTunSi{this, "m_btnTunSi"};          // feeding of a divine piece
  Part<engine::Button> m_btnChuanChen{this, "m_btnChuanChen"};  // transfer of divine attributes
  Part<engine::Button> m_btnJinjie{this, "m_btnJinjie"};        // rank-up

  // Buttons that sell the piece, take it off and replace it.
  Part<engine::Button> m_btnSell{this, "m_btnSell"};
  Part<engine::Button> m_btnXieXia{this, "m_btnXieXia"};
  Part<engine::Button> m_btnGenhuan{this, "m_btnGenhuan"};

  // The shown piece. If the player doesn't own it, `preview_` has its values. Otherwise, `preview_` is null.
  Thing thing_;
  std::unique_ptr<Data::CEquip> preview_;
};

}  // namespace Halvorn
