#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Heroes.h"
#include "engine/Label.h"

namespace Halvorn {

// The popup with the results of an attribute training: one result, or ten if the player has trained the partner ten
// times at once. It has a row for each result. Below the rows, it shows the partner's new attributes, and the sums of
// their changes.
class CMercenaryOptResult : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/wj/MercenaryOptResult.layout"};
  void onNodeLoaded() override;
  void Initialize(uint64_t heroUid, const std::vector<GameNet::_SHeroMature>& results);

 private:
  void showSum(size_t attribute, int newValue);

  std::vector<GameNet::_SHeroMature> results_;
  engine::Ref<RowList> rows_;
  Part<engine::Layer> m_pScrollLayer{this, "m_pScrollLayer"};  // placeholder of the rows
  Part<engine::Node> m_pResultNode{this, "m_pResultNode"};     // contains the new attributes and the sums
};

// A row of the popup, with one result. It shows the changes of the four attributes, and whether the server has applied
// them. If a result doesn't fulfil the player's wishes (see CMercenaryOptSetting), the server doesn't apply it.
class CMercenaryOptRow : public CGameLayer {
 public:
  void show(const GameNet::_SHeroMature& result);

 private:
  Part<engine::Label> status{this, "status"};  // applied or not
};

}  // namespace Halvorn
