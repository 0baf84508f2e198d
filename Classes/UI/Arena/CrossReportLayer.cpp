/*
 * Lists the player's duels, one row for each record in the arena state. Loading only tells the
 * list how to build a row; an update sets the number of rows and then chooses the texts around
 * them.
 */
#include "Classes/UI/Arena/CrossReportLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/State/Arena.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t won = 1482, lost = 1360;                    // texts of one character
constexpr uint32_t playerHasWon = 1515, playerHasLost = 1516;  // sentences with the opponent's name
}  // namespace texts

engine::Ref<engine::Node> makeRow(const GameNet::_CrossFightReport& duel) {
  constexpr float kSentenceWidth = 330;
  const auto row = engine::readLayout("layout/ywd/CrossReportItem.layout");
  if (!row) return nullptr;

  const engine::Ref<engine::Label> result(findChild<engine::Label>(*row, "result"));
  const engine::Ref<engine::Label> sentence(findChild<engine::Label>(*row, "fight"));
  const bool hasWon = duel.won != 0;
  setText(result, hasWon ? texts::won : texts::lost);
  setGreenOrRed(result, hasWon);
  setText(sentence, hasWon ? texts::playerHasWon : texts::playerHasLost, GameNet::textOf(duel.name));
  // Comes after the text is set, because the opponent's name affects the width.
  shrinkToWidth(sentence, kSentenceWidth);
  return row;
}

}  // namespace

void CCrossReportLayer::onNodeLoaded() {
  // The index goes unchecked into the global array, so the row count must match its size.
  rows_ = RowList::createAt(m_pContainLayer,
                            [](int index) { return makeRow(Data::g_arena.CrossReport[static_cast<size_t>(index)]); });
}

void CCrossReportLayer::updateLayer() {
  constexpr int kRowsAboveNote = 4;  // further rows would cover it
  rows_->setCount(static_cast<int>(Data::g_arena.CrossReport.size()));
  // Both texts depend on the count set above. No rows show both, four keep the note, five hide it.
  empty->setVisible(rows_->count() == 0);
  note->setVisible(rows_->count() <= kRowsAboveNote);
}

}  // namespace Halvorn
