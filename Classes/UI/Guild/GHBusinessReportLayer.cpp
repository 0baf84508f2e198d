#include "Classes/UI/Guild/GHBusinessReportLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t won = 1359, lost = 1360, lostText = 1361, wonText = 1362, thing = 1363, ingots = 1407, silver = 1408,
                   loot = 1406;
}

std::string lineOf(const GameNet::_SPlunderLoot& loot) {
  if (loot.kind == Thing::Item || loot.kind == Thing::Equip) {
    return gameText(texts::thing, GameNet::textOf(loot.name), +loot.count);
  }
  if (loot.count == 0) return "";
  if (loot.kind == Thing::Ingots) return gameText(texts::ingots, +loot.count);
  return loot.kind == Thing::Silver ? gameText(texts::silver, +loot.count) : "";
}

}  // namespace

void CGHBusinessAttackReportItem::Initialize(const GameNet::_PlunderReportInfo& report) {
  setText(title, report.won ? texts::won : texts::lost);
  setGreenOrRed(title, report.won);
  setText(text, report.won ? texts::wonText : texts::lostText, GameNet::textOf(report.name));
  constexpr int kInLine = 3;
  std::string lines;
  int count = 0;
  for (const GameNet::_SPlunderLoot& each : report.loot) {
    const std::string line = lineOf(each);
    if (line.empty()) continue;
    lines += count == 0 ? GameString(texts::loot) : count % kInLine == 0 ? "\n" : "   ";
    lines += line;
    ++count;
  }
  loot->setText(lines);
  shrinkToWidth(loot, 336);
  if (count > 0) return;
  title->setY(size().height / 2);
  text->setY(size().height / 2);
}

void CGHBusinessReportLayer::onNodeLoaded() {
  rows_ = RowList::createAt(m_pLayer_Container, [](int index) {
    const auto row = createFromLayout<CGHBusinessAttackReportItem>("layout/gh/GHBusinessReportItem.layout");
    row->Initialize(Data::g_guild.PlunderReports[static_cast<size_t>(index)]);
    return row;
  });
}

void CGHBusinessReportLayer::updateLayer() {
  constexpr int kRowsAboveNote = 5;
  rows_->setCount(static_cast<int>(Data::g_guild.PlunderReports.size()));
  note->setVisible(rows_->count() <= kRowsAboveNote);
}

}  // namespace Halvorn
