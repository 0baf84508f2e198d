#include "Classes/UI/Skills/SkillJiangLiLayer.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t timesSign = 118;
}

constexpr int kRewardsPerPage = 12;

}  // namespace

// --- Cell with a reward ---

void CSkillFind::show(const GameNet::_t_SDropItemInfo& reward) {
  const Thing thing = Thing::fromRecord(reward.kind, reward.id, reward.count, reward.uid);
  const ThingLook look = lookOf(thing);

  // The icon gets no count, because the cell has a label for it.
  showThing(icon, {.kind = thing.kind, .id = thing.id});
  name->setText(look.name);
  name->setColor(nameColor(look));
  number->setText(formatText("%s%d", GameString(texts::timesSign), thing.count));
}

// --- Popup with the rewards ---

CSkillJiangLiLayer::CSkillJiangLiLayer() {
  onClick("OnBtn_Last_Click", [this](engine::Node*) { turnPage(-1); });
  onClick("OnBtn_Next_Click", [this](engine::Node*) { turnPage(1); });
}

int CSkillJiangLiLayer::pageCount() {
  const auto rewardCount = static_cast<int>(g_player.explorationDrops.size());
  return (rewardCount + kRewardsPerPage - 1) / kRewardsPerPage;  // rounds up
}

void CSkillJiangLiLayer::updateLayer() {
  showPage();
  empty->setVisible(g_player.explorationDrops.empty());
  const int pageNumber = std::min(pageIndex_ + 1, pageCount());  // 0 without any rewards
  m_pageLabel->setText(formatText("%d/%d", pageNumber, pageCount()));
  m_BtnLast->setEnabled(pageIndex_ > 0);
  m_BtnNext->setEnabled(pageIndex_ + 1 < pageCount());
}

// Shows the rewards of the current page in two columns. Their cells lie below and to the right of the node `list`.
void CSkillJiangLiLayer::showPage() {
  constexpr int kColumns = 2;
  const auto rewards = std::views::reverse(g_player.explorationDrops);  // the newest first
  list->removeAllChildren();
  for (int cellIndex = 0; cellIndex < kRewardsPerPage; ++cellIndex) {
    const int rewardIndex = pageIndex_ * kRewardsPerPage + cellIndex;
    if (rewardIndex >= std::ssize(rewards)) break;

    const auto cell = createFromLayout<CSkillFind>("layout/skill/SkillFind.layout");
    cell->show(rewards[rewardIndex]);

    const int column = cellIndex % kColumns;
    const int row = cellIndex / kColumns;
    const float left = cell->size().width * static_cast<float>(column);
    const float bottom = -cell->size().height * static_cast<float>(row + 1);
    cell->setPosition(left, bottom);
    list->addChild(cell);
  }
}

// Shows the next page if `step` is 1, and the previous one if it is -1.
void CSkillJiangLiLayer::turnPage(int step) {
  playClickSound();
  const int lastPage = std::max(pageCount() - 1, 0);
  pageIndex_ = std::clamp(pageIndex_ + step, 0, lastPage);
  updateLayer();
}

}  // namespace Halvorn
