#include "Classes/UI/Guild/GHBusinessReportLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t won = 1359, lost = 1360, escortNotRobbed = 1361, escortRobbed = 1362, nameAndCount = 1363,
                   loot = 1406, ingots = 1407, silver = 1408;
}

// Returns the name and the count of a piece of loot, or "" if the entry is empty or has an unknown kind.
std::string lootText(const GameNet::_SPlunderLoot& loot) {
  const bool isObject = loot.kind == Thing::Item || loot.kind == Thing::Equip;
  if (isObject) return gameText(texts::nameAndCount, GameNet::textOf(loot.name), loot.count);
  if (loot.count == 0) return "";
  if (loot.kind == Thing::Ingots) return gameText(texts::ingots, loot.count);
  if (loot.kind == Thing::Silver) return gameText(texts::silver, loot.count);
  return "";
}

// Returns a caption and the loot, with three pieces of loot in each line. Returns "" if there is no loot.
std::string lootLines(const GameNet::_PlunderReportInfo& report) {
  constexpr int kPiecesPerLine = 3;
  std::string lines;
  int pieces = 0;
  for (const GameNet::_SPlunderLoot& loot : report.loot) {
    const std::string text = lootText(loot);
    if (text.empty()) continue;
    const bool beginsNewLine = pieces % kPiecesPerLine == 0;
    if (pieces > 0) lines += beginsNewLine ? "\n" : "   ";
    lines += text;
    ++pieces;
  }
  return lines.empty() ? "" : GameString(texts::loot) + lines;
}

}  // namespace

void CGHBusinessAttackReportItem::Initialize(const GameNet::_PlunderReportInfo& report) {
  constexpr float kLootWidth = 336;
  setText(title, report.won ? texts::won : texts::lost);
  setGreenOrRed(title, report.won);
  setText(text, report.won ? texts::escortRobbed : texts::escortNotRobbed, GameNet::textOf(report.name));

  const std::string lines = lootLines(report);
  loot->setText(lines);
  shrinkToWidth(loot, kLootWidth);
  const bool hasLoot = !lines.empty();
  if (!hasLoot) {
    // The title and the text normally stand above the loot. Without loot, they move to the middle of the row.
    const float middle = size().height / 2;
    title->setY(middle);
    text->setY(middle);
  }
}

void CGHBusinessReportLayer::onNodeLoaded() {
  reports_ = RowList::createAt(m_pLayer_Container, [](int index) {
    const auto row = createFromLayout<CGHBusinessAttackReportItem>("layout/gh/GHBusinessReportItem.layout");
    row->Initialize(Data::g_guild.PlunderReports[static_cast<size_t>(index)]);
    return row;
  });
}

void CGHBusinessReportLayer::updateLayer() {
  constexpr int kMostRowsAboveNote = 5;
  reports_->setCount(static_cast<int>(Data::g_guild.PlunderReports.size()));
  const bool hasRoomForNote = reports_->count() <= kMostRowsAboveNote;
  setShown(note, hasRoomForNote);
}

}  // namespace Halvorn
