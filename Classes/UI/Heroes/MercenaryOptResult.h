#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Heroes.h"
#include "engine/Label.h"

namespace Halvorn {

// What a cultivation has done to the four attributes, attempt by attempt, and all together.
class CMercenaryOptResult : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryOptResult.layout"};
  void onNodeLoaded() override;
  void Initialize(uint64_t hero, const std::vector<GameNet::_SHeroMature>& results);

 private:
  std::vector<GameNet::_SHeroMature> results_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};
};

// A row: one attempt.
class CMercenaryOptRow : public CGameLayer {
 public:
  void show(const GameNet::_SHeroMature& result);

 private:
  Part<engine::Label> status{this, "status"};
};

}  // namespace Halvorn
