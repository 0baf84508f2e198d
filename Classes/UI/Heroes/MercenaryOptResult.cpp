#include "Classes/UI/Heroes/MercenaryOptResult.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t firstAttribute = 1306, gain = 1310, taken = 1312, left = 1313, loss = 1314;
}

// The label of an attribute is called change0 to change3, in a row as in the sum.
void showChange(const engine::Node& holder, size_t attribute, int change) {
  const engine::Ref label(dynamic_cast<engine::Label*>(holder.find("change" + std::to_string(attribute))));
  setText(label, change >= 0 ? texts::gain : texts::loss, change);
  setGreenOrRed(label, change >= 0);
}

}  // namespace

void CMercenaryOptRow::show(const GameNet::_SHeroMature& result) {
  const bool isTaken = result.applied == 1;
  setText(status, isTaken ? texts::taken : texts::left);
  setGreenOrRed(status, isTaken);
  for (size_t i = 0; i < std::size(result.changes); ++i) {
    showChange(*this, i, result.changes[i]);
  }
}

void CMercenaryOptResult::onNodeLoaded() {
  rows_ = RowList::createAt(m_pScrollLayer, [this](int index) -> engine::Ref<engine::Node> {
    const auto row = createFromLayout<CMercenaryOptRow>("layout/wj/MercenaryOptRow.layout");
    row->show(results_[static_cast<size_t>(index)]);
    return row;
  });
}

void CMercenaryOptResult::Initialize(uint64_t hero, const std::vector<GameNet::_SHeroMature>& results) {
  results_ = results;
  rows_->setCount(static_cast<int>(results.size()));
  const Data::CHero* trained = Data::g_player.GetHero(hero);
  const engine::Node* sums = find("m_pResultNode");
  for (size_t i = 0; sums && trained && i < trained->attributes.size(); ++i) {
    int sum = 0;
    for (const auto& result : results) {
      sum += result.applied == 1 ? result.changes[i] : 0;
    }
    showChange(*sums, i, sum);
    setText(engine::Ref(dynamic_cast<engine::Label*>(sums->find("now" + std::to_string(i)))),
            texts::firstAttribute + static_cast<uint32_t>(i), trained->attributes[i]);
  }
}

}  // namespace Halvorn
