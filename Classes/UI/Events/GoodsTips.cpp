#include "Classes/UI/Events/GoodsTips.h"

#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "engine/Button.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t races = 621, anyRace = 624;
}

// Feels the finger on a thing, without taking the touch from the list or popup around it.
class Finger : public engine::Layer {
 public:
  explicit Finger(const Thing& thing) : thing_(thing) {
    constexpr float kSide = 77;
    setSize(kSide, kSide);
    setPosition(-kSide / 2, -kSide / 2);
    enableTouch();
  }

  bool onTouchBegan(engine::Touch& touch) override {
    if (bubble_ || !engine::isTouched(*this, touch)) return false;
    bubble_ = createFromLayout<CGoodsTips>("layout/Active/GoodsTips.layout");
    bubble_->Initialize(thing_);
    constexpr float kScreen = 480, kAbove = 8;
    const engine::Point top = toWorldSpace({size().width / 2, size().height + kAbove});
    const float width = bubble_->size().width;
    bubble_->setPosition(std::clamp(top.x - width / 2, 0.0f, kScreen - width), top.y);
    Game::g_RootScene->addChild(bubble_, 1);
    return true;
  }
  void onTouchEnded(engine::Touch&) override { hide(); }
  void onTouchCancelled(engine::Touch&) override { hide(); }
  float maxRefreshDelay() const override { return 60; }  // people read slowly
  void onExit() override {
    hide();
    Layer::onExit();
  }

 private:
  void hide() {
    if (const auto bubble = std::exchange(bubble_, {})) bubble->removeFromParent();
  }

  const Thing thing_;
  engine::Ref<CGoodsTips> bubble_;
};

}  // namespace

void CGoodsTips::Initialize(const Thing& thing) {
  const ThingLook look = lookOf(thing);
  mTTFGoodsName->setText(look.name);
  if (thing.kind == Thing::Item) {
    if (const auto* row = tables().itemBaseDataList.GetItemBaseByID(thing.id)) mTTFGoodsDesc->setText(row->description);
  } else if (thing.kind == Thing::Skill) {
    if (const auto* row = tables().skillBaseData.GetSkillBaseDataByID(thing.id)) {
      mTTFGoodsDesc->setText(row->description);
    }
  } else if (const auto* row =
                 thing.kind == Thing::Equip ? tables().equipBaseDataList.GetEquipBaseByID(thing.id) : nullptr) {
    mTTFGoodsName->setText(formatText("Lv%d %s", row->levelLimit, look.name));
    const bool forOne = row->raceLimit >= 1 && row->raceLimit <= 3;
    mTTFOwner->setText(GameString(forOne ? texts::races + static_cast<uint32_t>(row->raceLimit) - 1 : texts::anyRace));
    const auto piece = Data::CEquip::CreateEquip(static_cast<uint16_t>(thing.id), 1);
    mTTFGoodsDesc->setText((piece ? mainAttribute(*piece) + "\n" : "") + row->description);
  }
}

void showExplained(const engine::Ref<engine::Node>& holder, const Thing& thing) {
  constexpr int kTag = 125;
  showReward(holder, thing, kLetTapThrough);
  if (!holder) return;
  holder->removeChildByTag(kTag);
  if (thing.kind != Thing::None) holder->addChild(engine::make<Finger>(thing), 1, kTag);
}

}  // namespace Halvorn
