#include "Classes/UI/Skills/SkillJiangLiLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

constexpr uint32_t kCount = 118;

}  // namespace

void CSkillFind::show(const GameNet::_t_SDropItemInfo& find) {
  const Thing thing = Thing::fromRecord(find.kind, find.id, find.count, find.uid);
  const ThingLook look = lookOf(thing);
  showThing(icon, {.kind = thing.kind, .id = thing.id});
  name->setText(look.name);
  name->setColor(nameColor(look));
  number->setText(formatText("%s%d", GameString(kCount), +find.count));
}

CSkillJiangLiLayer::CSkillJiangLiLayer() {
  onClick("OnBtn_Last_Click", [this](engine::Node*) { turn(-1); });
  onClick("OnBtn_Next_Click", [this](engine::Node*) { turn(1); });
}

int CSkillJiangLiLayer::pages() {
  return (static_cast<int>(Data::g_player.explorationDrops.size()) + kRows - 1) / kRows;
}

void CSkillJiangLiLayer::updateLayer() {
  constexpr int kColumns = 2;
  const auto& finds = Data::g_player.explorationDrops;
  list->removeAllChildren();
  for (int row = 0; row < kRows; ++row) {
    const auto back = static_cast<size_t>(page_ * kRows + row);
    if (back >= finds.size()) break;
    const auto cell = createFromLayout<CSkillFind>("layout/skill/SkillFind.layout");
    cell->show(finds[finds.size() - 1 - back]);
    cell->setPosition(cell->size().width * static_cast<float>(row % kColumns),
                      -cell->size().height * static_cast<float>(1 + row / kColumns));
    list->addChild(cell);
  }
  empty->setVisible(finds.empty());
  m_pageLabel->setText(formatText("%d/%d", std::min(page_ + 1, pages()), pages()));
  m_BtnLast->setEnabled(page_ > 0);
  m_BtnNext->setEnabled(page_ + 1 < pages());
}

void CSkillJiangLiLayer::turn(int by) {
  playClickSound();
  page_ = std::clamp(page_ + by, 0, std::max(pages() - 1, 0));
  updateLayer();
}

}  // namespace Halvorn
