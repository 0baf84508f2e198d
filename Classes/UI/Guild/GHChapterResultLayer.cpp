#include "Classes/UI/Guild/GHChapterResultLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Drops.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t silver = 498, damage = 896, share = 902, contribution = 936;
}

}  // namespace

void CGHChapterResultLayer::Initialize(const Result& result) {
  const auto* row = tables().unitedChapterBasedata.GetSUnitedChapterBasedataByID(static_cast<int32_t>(result.chapter));
  const double share = row && row->life > 0 ? 100.0 * result.damage / row->life : 0;
  const auto say = [](const engine::Ref<engine::Label>& label, uint32_t what, uint32_t value) {
    label->setText(formatText("%s: %d", GameString(what), value));
  };
  m_lbProgress->setText(formatText("%s: ＋%.2f%%", GameString(texts::share), share));
  say(m_plbDamage, texts::damage, result.damage);
  say(m_plbSliver, texts::silver, result.silver);
  say(m_plbPContri, texts::contribution, result.contribution);
  showDrops();
}

// As many as there is room for.
void CGHChapterResultLayer::showDrops() {
  size_t slot = 0;
  const auto show = [&](Thing thing) {
    if (slot < items_.size()) showThing(items_[slot++], thing);
  };
  for (const Data::CEquip* piece : Data::g_drops.DropEquip) {
    show(Thing::of(*piece));
  }
  for (const Data::DroppedItem& drop : Data::g_drops.DropItem) {
    Thing thing = Thing::of(*drop.item);
    thing.count = drop.count;
    show(thing);
  }
}

}  // namespace Halvorn
