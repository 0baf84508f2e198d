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

  // Removes the "X" before the amount of heraldry. Called when the player has made an exchange.
  void heraldryExchangeSuccess();

 private:
  engine::Ref<engine::Node> makeRow(int id);
  void OnBtn_Exchange_Click(int id);

  engine::Ref<RowList> exchanges_;
  Part<engine::Layer> m_pExchangeListLayer{this, "m_pExchangeListLayer"};  // placeholder of the list

  // The player's amount of heraldry. It is shown as "X200" until the player makes an exchange, and then as "200".
  Part<engine::Label> m_pTtfHeraldryQuantity{this, "m_pTtfHeraldryQuantity"};
  std::string heraldryPrefix_ = "X";
};

// Returns how often the player can still make an exchange. Exchanges with a daily limit are possible again each day.
// All others are possible only once.
int heraldryExchangesLeft(const HeraldryExchangeData& exchange);

}  // namespace Halvorn
