#include "Classes/UI/Events/GoodsTips.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {

// --- The bubble ---

void CGoodsTips::Initialize(const Thing& thing) {
  const std::string name = lookOf(thing).name;
  mTTFGoodsName->setText(name);
  switch (thing.kind) {
    case Thing::Item:
      if (const auto* item = tables().itemBaseDataList.GetItemBaseByID(thing.id)) {
        mTTFGoodsDesc->setText(item->description);
      }
      break;
    case Thing::Skill:
      if (const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(thing.id)) {
        mTTFGoodsDesc->setText(skill->description);
      }
      break;
    case Thing::Equip:
      showEquipment(thing.id, name);
      break;
    default:  // other kinds have no description
      break;
  }
}

void CGoodsTips::showEquipment(int32_t equipmentId, const std::string& name) {
  const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(equipmentId);
  if (!row) return;

  // Creates a temporary piece of equipment, because characterClassText and mainPropertyText can't use a table row. The
  // piece belongs to nobody, so its unique id doesn't matter.
  constexpr uint64_t kAnyUid = 1;
  const auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(equipmentId), kAnyUid);
  if (!piece) return;

  mTTFGoodsName->setText(formatText("Lv%d %s", row->levelLimit, name));
  mTTFOwner->setText(characterClassText(*piece));
  mTTFGoodsDesc->setText(mainPropertyText(*piece) + "\n" + row->description);
}

namespace {

// --- The icon ---

// Invisible layer over the icon of a thing. While a finger is on the icon, the layer shows a bubble that describes the
// thing. It doesn't swallow the touch, so the list or popup around the icon receives the touch, too.
class TouchArea : public engine::Layer {
 public:
  explicit TouchArea(const Thing& thing) : thing_(thing) {
    constexpr float kIconSize = 77;
    setSize(kIconSize, kIconSize);
    setPosition(-kIconSize / 2, -kIconSize / 2);
    enableTouch();
  }

  bool onTouchBegan(engine::Touch& touch) override {
    const bool isFirstFinger = !bubble_;
    if (!isFirstFinger || !engine::isTouched(*this, touch)) return false;
    showBubble();
    return true;
  }
  void onTouchEnded(engine::Touch&) override { hideBubble(); }
  void onTouchCancelled(engine::Touch&) override { hideBubble(); }

  // Delays the refresh of the screens for up to a minute while a finger is on the icon. A refresh could replace this
  // layer, which would remove the bubble while the player reads it.
  float maxRefreshDelay() const override { return 60; }

  void onExit() override {
    hideBubble();
    Layer::onExit();
  }

 private:
  // Shows the bubble above the icon, but not beyond the sides of the screen.
  void showBubble() {
    constexpr float kScreenWidth = 480, kGap = 8;
    constexpr int kAbovePopups = 1;
    bubble_ = createFromLayout<CGoodsTips>("layout/Active/GoodsTips.layout");
    bubble_->Initialize(thing_);

    const engine::Point aboveIcon = toWorldSpace({size().width / 2, size().height + kGap});
    const float bubbleWidth = bubble_->size().width;
    const float left = std::clamp(aboveIcon.x - bubbleWidth / 2, 0.0f, kScreenWidth - bubbleWidth);
    bubble_->setPosition(left, aboveIcon.y);
    Game::g_RootScene->addChild(bubble_, kAbovePopups);
  }

  void hideBubble() {
    const auto bubble = std::exchange(bubble_, {});
    if (bubble) bubble->removeFromParent();
  }

  const Thing thing_;
  engine::Ref<CGoodsTips> bubble_;  // null while no finger is on the icon
};

}  // namespace

void showRewardWithBubble(const engine::Ref<engine::Node>& holder, const Thing& thing) {
  constexpr int kTouchAreaTag = 125, kAboveIcon = 1;
  showReward(holder, thing, kLetTapThrough);
  if (!holder) return;
  holder->removeChildByTag(kTouchAreaTag);
  if (thing.kind != Thing::None) holder->addChild(engine::make<TouchArea>(thing), kAboveIcon, kTouchAreaTag);
}

}  // namespace Halvorn
