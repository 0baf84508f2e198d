#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

struct HeraldryExchangeData;

// Goods for heraldry. Some can be had a number of times a day, others once and never again.
class CHDExchangeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HDExchangeLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;
  void heraldryExchangeSuccess();

 private:
  engine::Ref<engine::Node> makeRow(int id);
  void OnBtn_Exchange_Click(int id);

  Part<engine::Layer> m_pExchangeListLayer{this, "m_pExchangeListLayer"};
  Part<engine::Label> m_pTtfHeraldryQuantity{this, "m_pTtfHeraldryQuantity"};
  engine::Ref<RowList> goods_;
  std::string mark_ = "X";  // before the amount, until something is exchanged
};

// How often the player can still take them.
int heraldryExchangesLeft(const HeraldryExchangeData& goods);

}  // namespace Halvorn
