#include "Classes/UI/Shop/VipInfoTableViewLayer.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Label.h"

namespace Halvorn {

// --- The pager ---

CVipInfoTableViewLayer::CVipInfoTableViewLayer(engine::Size pageSize, std::function<void()> onTurned)
    : onTurned_(std::move(onTurned)) {
  constexpr float kDragThatTurnsPage = 0.1f;  // fraction of the page's width
  constexpr float kPointsPerSecond = 1000;
  setSize(pageSize);
  SetTableViewinfo({.window = pageSize, .cell = pageSize, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();

  // After a drag, the table moves on until it shows a whole page.
  table().setEnableAdjust(true);
  table().setFiducialScale(kDragThatTurnsPage);
  table().setAdjustAnimVelocity(kPointsPerSecond);
}

// All players see the levels up to 15. Players who have reached level 15 also see their next one.
int CVipInfoTableViewLayer::highestLevel() const {
  constexpr int kHighestForAll = 15;
  const int nextLevel = Data::g_player.vipLevel + 1;
  return std::min(std::max(nextLevel, kHighestForAll), MAX_VIP_CLASS);
}

void CVipInfoTableViewLayer::showLevel(int vipLevel) {
  const int lastPage = std::max(highestLevel(), 1) - 1;
  pageIndex_ = std::clamp(vipLevel - 1, 0, lastPage);
  table().scrollToCell(pageIndex_);
  onTurned_();
}

void CVipInfoTableViewLayer::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const auto page = createFromLayout<CVipPrivilegeInfoLayer>("layout/sc/VipPrivilegeInfo.layout");
  page->UpdateVipInfo(index + 1);
  cell.addChild(page);
}

// Called while the pages move. If the player moves them, the page in the centre of the window becomes the shown one.
// showLevel also moves them, but sets the shown page itself.
void CVipInfoTableViewLayer::scrollViewDidScroll(engine::ScrollView*) {
  const engine::Point centre{size().width / 2, size().height / 2};
  const int centralPage = table().getCellByViewPoint(table().toWorldSpace(centre));
  const bool hasPageChanged = centralPage >= 0 && centralPage != pageIndex_;
  if (!hasPageChanged || !table().wasMovedByPlayer()) return;

  pageIndex_ = centralPage;
  Sound::playEffect("sound/s_ui_slide.mp3");
  onTurned_();
}

// --- A page of privileges ---

void CVipPrivilegeInfoLayer::UpdateVipInfo(int vipLevel) {
  constexpr int32_t kHighlighted = 2;           // kind of a privilege
  constexpr std::string_view kEmptyLine = "0";  // in the table
  constexpr engine::Color kHighlightColor{190, 96, 0};
  const VipInfoData* level = tables().vipInfoData.getVipDetailInfo(static_cast<uint32_t>(vipLevel));
  if (!level) return;

  float top = lines->size().height;
  for (const VipInfoData::Privilege& privilege : level->privileges) {
    const bool isEmptyLine = !privilege.text || privilege.text == kEmptyLine;
    const auto line = engine::Label::create(isEmptyLine ? " " : privilege.text, "Song", 21);
    line->setBox({lines->size().width, 0});
    line->setColor(privilege.kind == kHighlighted ? kHighlightColor : onPaper::ink);
    line->setAnchor(0, 1);
    line->setPosition(0, top);
    lines->addChild(line);
    top -= line->size().height;
  }
}

}  // namespace Halvorn
