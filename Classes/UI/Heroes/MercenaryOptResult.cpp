#include "Classes/UI/Heroes/MercenaryOptResult.h"

#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t firstAttribute = 1306;  // the other three attributes have the next text ids
constexpr uint32_t gain = 1310, loss = 1314, applied = 1312, notApplied = 1313;
}  // namespace texts

bool isApplied(const GameNet::_SHeroMature& result) { return result.applied == 1; }

// Returns the label for an attribute, such as "change0" for the first one. Returns null if the layout lacks it.
engine::Ref<engine::Label> findLabel(const engine::Node& holder, const std::string& name, size_t attribute) {
  return engine::Ref(dynamic_cast<engine::Label*>(holder.find(name + std::to_string(attribute))));
}

// Shows the change of an attribute. `holder` is a row, or the node with the sums. Both have labels with the same names.
void showChange(const engine::Node& holder, size_t attribute, int change) {
  const auto label = findLabel(holder, "change", attribute);
  const bool isGain = change >= 0;
  setText(label, isGain ? texts::gain : texts::loss, change);
  setGreenOrRed(label, isGain);
}

}  // namespace

void CMercenaryOptRow::show(const GameNet::_SHeroMature& result) {
  setText(status, isApplied(result) ? texts::applied : texts::notApplied);
  setGreenOrRed(status, isApplied(result));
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

void CMercenaryOptResult::Initialize(uint64_t heroUid, const std::vector<GameNet::_SHeroMature>& results) {
  results_ = results;
  rows_->setCount(static_cast<int>(results.size()));

  const Data::CHero* hero = Data::g_player.GetHero(heroUid);
  if (!hero) return;
  for (size_t i = 0; i < hero->attributes.size(); ++i) {
    showSum(i, hero->attributes[i]);
  }
}

// Shows an attribute's new value, and the sum of its changes that the server has applied.
void CMercenaryOptResult::showSum(size_t attribute, int newValue) {
  int sum = 0;
  for (const GameNet::_SHeroMature& result : results_) {
    if (isApplied(result)) sum += result.changes[attribute];
  }
  showChange(*m_pResultNode, attribute, sum);

  const uint32_t attributeText = texts::firstAttribute + static_cast<uint32_t>(attribute);
  setText(findLabel(*m_pResultNode, "now", attribute), attributeText, newValue);
}

}  // namespace Halvorn
