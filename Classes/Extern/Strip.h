#pragma once

#include <functional>

#include "Classes/Extern/TableViewBaseLayer.h"

namespace Halvorn {

// A horizontal list of cells, of which the player can choose one, such as partners, chapters or events:
//
//   strip_ = Strip::createAt(m_pStrip, 100, [this](int index, bool isChosen) { return partnerCell(index, isChosen); });
//   strip_->onChoose([this](int index) { showPartner(index); });
//   strip_->setCount(6);
class Strip : public UIExt::CTableViewBaseLayer {
 public:
  using MakeCell = std::function<engine::Ref<engine::Node>(int index, bool isChosen)>;

  // Creates a strip with the position and size of a placeholder, which is an empty node of the layout, and adds it to
  // the placeholder's parent.
  static engine::Ref<Strip> createAt(const engine::Ref<engine::Node>& placeholder, float cellWidth, MakeCell makeCell);
  // Creates a strip that isn't in the scene yet.
  Strip(engine::Size window, float cellWidth, MakeCell makeCell);

  // setCount and refresh create all visible cells anew. The strip keeps its scroll position, as far as the new count
  // allows it.
  void setCount(int count);
  void refresh() { setCount(count_); }
  int count() const { return count_; }

  // Index of the chosen cell, or -1.
  int chosenIndex() const { return chosenIndex_; }
  // Chooses a cell and scrolls to it. If there is no cell with this index, no cell is chosen afterwards. Doesn't call
  // the functions that onChoose and setChoiceCheck have set.
  void choose(int index);

  // Scrolls until the whole cell is in the window, and no further.
  void scrollIntoView(int index);

  // Sets the function that is called after the player has chosen another cell by a tap. Without it, taps do nothing.
  void onChoose(std::function<void(int index)> onChosen) { onChosen_ = std::move(onChosen); }
  // Sets the function that decides whether a tapped cell may be chosen. If `mayChoose` returns false, it must also show
  // the player a tip with the reason.
  void setChoiceCheck(std::function<bool(int index)> mayChoose) { mayChoose_ = std::move(mayChoose); }

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return count_; }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void tableCellTouched(engine::TableView*, engine::TableCell* cell) override;

  MakeCell makeCell_;
  std::function<void(int index)> onChosen_;
  std::function<bool(int index)> mayChoose_;
  float cellWidth_;
  int count_ = 0;
  int chosenIndex_ = -1;
};

}  // namespace Halvorn
