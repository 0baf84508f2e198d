#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The mailbox, with the latest mail on top.
class CMailLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/GnYoujianBackLayer.layout", .at = engine::Point{}, .tag = 3000};

  CMailLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void showNewest();

 private:
  engine::Ref<engine::Node> makeRow(int index);

  Part<engine::Layer> m_pList{this, "m_pList"};
  Part<engine::Node> empty{this, "empty"};
  std::vector<uint32_t> mails_;  // ids
  engine::Ref<RowList> rows_;
};

// A mail in it: to open, or to throw away once it is empty.
class CMailItemLayer : public CGameLayer {
 public:
  CMailItemLayer();
  void UpdateCellGift(uint32_t mail);

 private:
  uint32_t mail_ = 0;
  Part<engine::Label> mMailTitle{this, "mMailTitle"}, mMailTime{this, "mMailTime"};
  Part<engine::Button> mBtnGet{this, "mBtnGet"}, m_pBtnDelete{this, "m_pBtnDelete"};
  Part<engine::Node> taken{this, "taken"};
};

}  // namespace Halvorn
