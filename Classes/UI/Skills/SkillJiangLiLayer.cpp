#include "Classes/UI/Skills/SkillJiangLiLayer.h"

#include <algorithm>
#include <ranges>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t timesSign = 118;
}

constexpr int kFindsPerPage = 12;

}  // namespace

// --- A cell ---

void CSkillFind::show(const GameNet::_t_SDropItemInfo& find) {
  const Thing thing = Thing::fromRecord(find.kind, find.id, find.count, find.uid);
  const ThingLook look = lookOf(thing);

  // The icon gets no count, because the cell has a label for it.
  showThing(icon, {.kind = thing.kind, .id = thing.id});
  name->setText(look.name);
  name->setColor(nameColor(look));
  number->setText(formatText("%s%d", GameString(texts::timesSign), thing.count));
}

// --- The popup ---

CSkillJiangLiLayer::CSkillJiangLiLayer() {
  onClick("OnBtn_Last_Click", [this](engine::Node*) { turnPage(-1); });
  onClick("OnBtn_Next_Click", [this](engine::Node*) { turnPage(1); });
}

int CSkillJiangLiLayer::pageCount() {
  const auto findCount = static_cast<int>(Data::g_player.explorationDrops.size());
  return (findCount + kFindsPerPage - 1) / kFindsPerPage;
}

void CSkillJiangLiLayer::updateLayer() {
  showPage();
  empty->setVisible(Data::g_player.explorationDrops.empty());
  m_pageLabel->setText(formatText("%d/%d", std::min(pageIndex_ + 1, pageCount()), pageCount()));
  m_BtnLast->setEnabled(pageIndex_ > 0);
  m_BtnNext->setEnabled(pageIndex_ + 1 < pageCount());
}

void CSkillJiangLiLayer::showPage() {
  constexpr int kColumns = 2;
  const auto newestFirst = std::views::reverse(Data::g_player.explorationDrops);
  list->removeAllChildren();
  for (int place = 0; place < kFindsPerPage; ++place) {
    const int findIndex = pageIndex_ * kFindsPerPage + place;
    if (findIndex >= std::ssize(newestFirst)) break;

    const auto cell = createFromLayout<CSkillFind>("layout/skill/SkillFind.layout");
    cell->show(newestFirst[findIndex]);

    const int column = place % kColumns;
    const int row = place / kColumns;
    cell->setPosition(cell->size().width * static_cast<float>(column),
                      -cell->size().height * static_cast<float>(1 + row));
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
