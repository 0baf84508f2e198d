#pragma once

#include <string>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

struct HeraldryExchangeData;

// Popup in which the player exchanges heraldry for items. Heraldry is the currency that world bosses pay.
class CHDExchangeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HDExchangeLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

  // Removes the "X" before the player's heraldry. Called when the player has exchanged something.
  void heraldryExchangeSuccess();

 private:
  engine::Ref<engine::Node> makeRow(int id);
  void OnBtn_Exchange_Click(int id);

  engine::Ref<RowList> exchanges_;
  Part<engine::Layer> m_pExchangeListLayer{this, "m_pExchangeListLayer"};  // placeholder of the list

  // The player's heraldry, such as "X200". After the first exchange, the number stands there without the "X".
  Part<engine::Label> m_pTtfHeraldryQuantity{this, "m_pTtfHeraldryQuantity"};
  std::string heraldryPrefix_ = "X";
};

// Returns how often the player can still make an exchange. Some exchanges are possible several times a day. The others,
// which have no daily limit in the table, are possible only once, and never again.
int heraldryExchangesLeft(const HeraldryExchangeData& exchange);

}  // namespace Halvorn
