#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// The growth fund: bought once, it pays back with every few levels.
class CFoundationGiftLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/FoundationGiftLayer.layout"};

  CFoundationGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void buy();
  void claim(int index);
  bool isBought() const { return record().progress != 0; }

  Part<engine::Layer> m_pList{this, "m_pList"};
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
