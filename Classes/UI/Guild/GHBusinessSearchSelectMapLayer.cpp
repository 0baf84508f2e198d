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
constexpr float kRowHeight = 140, kColumnWidth = 140;

const CBusinessMapData& maps() { return tables().businessMapData; }

// Tells whether a finger is on it.
class HeldButton : public engine::Button {
 public:
  explicit HeldButton(std::function<void(bool held)> tell) : tell_(std::move(tell)) {}

  bool onTouchBegan(engine::Touch& touch) override {
    const bool isMine = Button::onTouchBegan(touch);
    if (isMine) tell_(state() == State::Pressed);
    return isMine;
  }
  void onTouchMoved(engine::Touch& touch) override {
    Button::onTouchMoved(touch);
    tell_(state() == State::Pressed);
  }
  void onTouchEnded(engine::Touch& touch) override {
    tell_(false);
    Button::onTouchEnded(touch);
  }
  void onTouchCancelled(engine::Touch& touch) override {
    tell_(false);
    Button::onTouchCancelled(touch);
  }

 private:
  std::function<void(bool)> tell_;
};

}  // namespace

void CGHBusinessSearchSelectMapLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pLayer_Container, kRowHeight, [this](int row) { return makeRow(row); });
}

void CGHBusinessSearchSelectMapLayer::Initialize(const Purpose& purpose) {
  purpose_ = purpose;
  maps_ = maps().GetBusinessMaps(numberOf(purpose.kind));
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
                               .locked = !purpose_.isOpen(map),
                               .below = purpose_.kind == TradeKind::Herbs ? timeToGo(secondsLeft(map, 0)) : ""});
    cell->setPosition(kColumnWidth * static_cast<float>(column), 30);
    const auto button = engine::make<HeldButton>([this, map](bool isHeld) {
      m_pText_Tip->setText(maps().GetBusinessMapInfoById(map)->tip);
      m_pNode_Tip->setVisible(isHeld && !purpose_.isOpen(map));
    });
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
  playClickSound();
  Data::g_guild.SelectedMapId = map;
  if (!purpose_.isOpen(map)) return ShowSystemTips(maps().GetBusinessMapInfoById(map)->tip);
  const auto chosen = purpose_.chosen;
  removeFromParent();
  chosen(map);
}

}  // namespace Halvorn
