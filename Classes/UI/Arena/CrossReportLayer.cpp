#include "Classes/UI/Arena/CrossReportLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Arena.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t lost = 1360, won = 1482, youWon = 1515, youLost = 1516;
}

engine::Ref<engine::Node> makeRow(const GameNet::_CrossFightReport& fight) {
  const bool won = fight.won != 0;
  const auto row = engine::readLayout("layout/ywd/CrossReportItem.layout");
  if (!row) return nullptr;
  const auto label = [&](const char* name) { return engine::Ref(dynamic_cast<engine::Label*>(row->find(name))); };
  setText(label("result"), won ? texts::won : texts::lost);
  setGreenOrRed(label("result"), won);
  setText(label("fight"), won ? texts::youWon : texts::youLost, GameNet::textOf(fight.name));
  shrinkToWidth(label("fight"), 330);
  return row;
}

}  // namespace

CCrossReportLayer::CCrossReportLayer() {}

void CCrossReportLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pContainLayer,
                            [](int index) { return makeRow(Data::g_arena.CrossReport[static_cast<size_t>(index)]); });
}

void CCrossReportLayer::updateLayer() {
  constexpr int kRowsAboveNote = 4;
  rows_->setCount(static_cast<int>(Data::g_arena.CrossReport.size()));
  empty->setVisible(rows_->count() == 0);
  note->setVisible(rows_->count() <= kRowsAboveNote);
}

}  // namespace Halvorn
