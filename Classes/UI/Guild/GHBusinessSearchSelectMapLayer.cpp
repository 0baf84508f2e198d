#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

constexpr int kInRow = 3;
constexpr float kRowHeight = 120, kColumnWidth = 140;

const CBusinessMapData& maps() { return CGameDataManager::Instance->businessMapData; }

}  // namespace

void CGHBusinessSearchSelectMapLayer::onNodeLoaded() {
  rows_ = RowList::over(m_pLayer_Container, kRowHeight, [this](int row) { return makeRow(row); });
}

void CGHBusinessSearchSelectMapLayer::Initialize(const Purpose& purpose) {
  purpose_ = purpose;
  maps_ = maps().GetBusinessMaps(static_cast<uint8_t>(purpose.kind));
  if (maps_.empty()) Logger::LogError("BusinessMap Config Data Is Error!!");
  rows_->setCount(static_cast<int>(maps_.size() + kInRow - 1) / kInRow);
}

engine::Ref<engine::Node> CGHBusinessSearchSelectMapLayer::makeRow(int row) {
  auto cells = engine::make<engine::Node>();
  for (int column = 0; column < kInRow; ++column) {
    const auto index = static_cast<size_t>(row * kInRow + column);
    if (index >= maps_.size()) break;
    const int map = maps_[index];
    const auto cell = mapCell({.picture = mapPicture(map),
                               .name = maps().GetBusinessMapInfoById(map)->name,
                               .chosen = map == Data::g_guild.SelectedMapId,
                               .locked = !purpose_.isOpen(map)});
    cell->setPosition(kColumnWidth * static_cast<float>(column), 10);
    const auto button = engine::Button::create();
    button->setName("map" + std::to_string(map));
    button->setSize(cell->size());
    button->setPosition(cell->size().width / 2, cell->size().height / 2);
    button->onClick([this, map](engine::Node*) { choose(map); });
    cell->addChild(button);
    cells->addChild(cell);
  }
  return cells;
}

void CGHBusinessSearchSelectMapLayer::choose(int map) {
  click();
  Data::g_guild.SelectedMapId = map;
  if (!purpose_.isOpen(map)) return ShowSystemTips(maps().GetBusinessMapInfoById(map)->tip);
  const auto chosen = purpose_.chosen;
  removeFromParent();
  chosen(map);
}

}  // namespace Halvorn
