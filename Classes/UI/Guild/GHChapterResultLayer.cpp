/*
 * Shows the outcome of a boss battle. Initialize() gets the numbers from its caller, but the
 * dropped items and equipment come from the shared g_drops, which must be filled before the call.
 */
#include "Classes/UI/Guild/GHChapterResultLayer.h"

#include <algorithm>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Drops.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t silver = 498, damage = 896, damageInPercent = 902, contribution = 936;
}

void showValue(const engine::Ref<engine::Label>& label, uint32_t captionTextId, uint32_t value) {
  label->setText(formatText("%s: %d", GameString(captionTextId), value));
}

}  // namespace

void CGHChapterResultLayer::Initialize(const Result& result) {
  const auto chapterId = static_cast<int32_t>(result.chapterId);
  const auto* chapter = tables().unitedChapterBasedata.GetSUnitedChapterBasedataByID(chapterId);
  // The factor 100.0 forces a floating-point division. A damage of 1234 to a boss with a life of
  // 50000 gives 2.468, shown as 2.47%. An unknown chapter gives 0.
  const double percent = chapter && chapter->life > 0 ? 100.0 * result.damage / chapter->life : 0;
  m_lbProgress->setText(formatText("%s: ＋%.2f%%", GameString(texts::damageInPercent), percent));
  showValue(m_plbDamage, texts::damage, result.damage);
  showValue(m_plbSliver, texts::silver, result.silver);
  showValue(m_plbPContri, texts::contribution, result.contribution);
  showDrops();
}

// Shows as many of the drops as the popup has room for.
void CGHChapterResultLayer::showDrops() {
  std::vector<Thing> drops;
  // Equipment goes first and so gets the panels first. With three pieces and three items, the four
  // panels show the pieces and one item.
  for (const Data::CEquip* piece : Data::g_drops.DropEquip) {
    drops.push_back(Thing::of(*piece));
  }
  for (const Data::DroppedItem& drop : Data::g_drops.DropItem) {
    Thing thing = Thing::of(*drop.item);
    // The count belongs to the drop, so it is copied over separately.
    thing.count = drop.count;
    drops.push_back(thing);
  }

  const size_t shownCount = std::min(drops.size(), items_.size());
  for (size_t i = 0; i < shownCount; ++i) {
    showThing(items_[i], drops[i]);
  }
}

}  // namespace Halvorn
