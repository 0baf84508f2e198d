#include "Classes/UI/Guild/GHBusinessSearchSelectMapLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/UI/Guild/GHMapCell.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

constexpr int kMapsPerRow = 3;

// Returns the table's data about a map. The map must be one of those that the popup shows.
const _SBusinessMap& mapData(int mapId) { return *tables().businessMapData.GetBusinessMapInfoById(mapId); }

// Button that reports at each touch event whether a finger is on it.
class ObservedButton : public engine::Button {
 public:
  using Callback = std::function<void(bool isPressed)>;
  explicit ObservedButton(Callback onPressedChanged) : onPressedChanged_(std::move(onPressedChanged)) {}

  bool onTouchBegan(engine::Touch& touch) override {
    const bool isTouchOnButton = Button::onTouchBegan(touch);
    if (isTouchOnButton) reportState();
    return isTouchOnButton;
  }
  void onTouchMoved(engine::Touch& touch) override {
    Button::onTouchMoved(touch);
    reportState();
  }
  void onTouchEnded(engine::Touch& touch) override {
    reportRelease();  // first, because the tap can close the popup and destroy this button
    Button::onTouchEnded(touch);
  }
  void onTouchCancelled(engine::Touch& touch) override {
    reportRelease();
    Button::onTouchCancelled(touch);
  }

 private:
  void reportState() { onPressedChanged_(state() == State::Pressed); }
  void reportRelease() { onPressedChanged_(false); }

  Callback onPressedChanged_;
};

}  // namespace

void CGHBusinessSearchSelectMapLayer::onNodeLoaded() {
  constexpr float kRowHeight = 140;
  rows_ = RowList::createAt(m_pLayer_Container, kRowHeight, [this](int rowIndex) { return createRow(rowIndex); });
}

void CGHBusinessSearchSelectMapLayer::Initialize(const Purpose& purpose) {
  purpose_ = purpose;
  mapIds_ = tables().businessMapData.GetBusinessMaps(numberOf(purpose.kind));
  if (mapIds_.empty()) Logger::LogError("BusinessMap Config Data Is Error!!");

  const int mapCount = static_cast<int>(mapIds_.size());
  const int rowCount = (mapCount + kMapsPerRow - 1) / kMapsPerRow;
  rows_->setCount(rowCount);
}

engine::Ref<engine::Node> CGHBusinessSearchSelectMapLayer::createRow(int rowIndex) {
  constexpr float kColumnWidth = 140, kCellY = 30;
  auto row = engine::make<engine::Node>();
  for (int column = 0; column < kMapsPerRow; ++column) {
    const auto mapIndex = static_cast<size_t>(rowIndex * kMapsPerRow + column);
    if (mapIndex >= mapIds_.size()) break;
    const auto cell = createCell(mapIds_[mapIndex]);
    cell->setPosition(kColumnWidth * static_cast<float>(column), kCellY);
    row->addChild(cell);
  }
  return row;
}

// Creates the cell of a map, with an invisible button that covers the cell.
engine::Ref<engine::Node> CGHBusinessSearchSelectMapLayer::createCell(int mapId) {
  const bool isHerbTrip = purpose_.kind == TradeKind::Herbs;
  const bool wasChosenLast = mapId == Data::g_guild.SelectedMapId;
  const auto cell = createMapCell({.picture = mapPicture(mapId),
                                   .name = mapData(mapId).name,
                                   .isChosen = wasChosenLast,
                                   .isLocked = !purpose_.isMapOpen(mapId),
                                   .textBelow = isHerbTrip ? formatTripTime(tripDuration(mapId)) : ""});

  const auto button =
      engine::make<ObservedButton>([this, mapId](bool isPressed) { onPressedChanged(mapId, isPressed); });
  button->setName("map" + std::to_string(mapId));  // for tests
  button->setSize(cell->size());
  button->setPosition(cell->size().width / 2, cell->size().height / 2);
  button->onClick([this, mapId](engine::Node*) { choose(mapId); });
  cell->addChild(button);
  return cell;
}

void CGHBusinessSearchSelectMapLayer::onPressedChanged(int mapId, bool isPressed) {
  m_pText_Tip->setText(mapData(mapId).tip);
  m_pNode_Tip->setVisible(isPressed && !purpose_.isMapOpen(mapId));
}

void CGHBusinessSearchSelectMapLayer::choose(int mapId) {
  playClickSound();
  Data::g_guild.SelectedMapId = mapId;  // the next popup highlights it
  if (!purpose_.isMapOpen(mapId)) return ShowSystemTips(mapData(mapId).tip);

  // removeFromParent can destroy the popup with its `purpose_`, so the function is copied first.
  const auto onMapChosen = purpose_.onMapChosen;
  removeFromParent();
  onMapChosen(mapId);
}

}  // namespace Halvorn
