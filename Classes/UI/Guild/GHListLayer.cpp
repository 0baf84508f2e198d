#include "Classes/UI/Guild/GHListLayer.h"

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCreateLayer.h"
#include "Classes/UI/Guild/GHItemLayer.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

using Data::g_guild;

namespace texts {
constexpr uint32_t lowLevel = 877;
}

constexpr size_t kMostRows = 4;

}  // namespace

CGHListLayer::CGHListLayer() {
  onClick("OnBtn_Refresh_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    requestData();
  });
  onClick("OnBtn_Search_Click", [](engine::Node*) {
    playClickSound();
    openPopupAt<CGHCreateLayer>(CGHCreateLayer::kSearch, CGHCreateLayer::Search);
  });
  onClick("OnBtn_Creat_Click", &CGHListLayer::OnBtn_Creat_Click);
}

void CGHListLayer::onNodeLoaded() {
  rows_ = RowList::createAt(list, [](int index) {
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kJoinable);
    row->Initialize(g_guild.SociatyListArray[static_cast<size_t>(index)]);
    return row;
  });
}

// Those that can be joined; or the player's own, whose answer leads there.
void CGHListLayer::requestData() {
  if (Data::g_united.id > 0) {
    GameNet::Request(21, 2).Send(GameNet::Wait::SpinnerAtOnce);
  } else {
    GameNet::Request(21, 1).Send(GameNet::Wait::SpinnerAtOnce, GameNet::ScreenRefresh{});
  }
}

void CGHListLayer::updateLayer() {
  rows_->setCount(static_cast<int>(std::min(g_guild.SociatyListArray.size(), kMostRows)));
  setShown(empty, rows_->count() == 0);
}

void CGHListLayer::OnBtn_Creat_Click() {
  playClickSound();
  if (Data::g_player.level < kGuildLevel) return showTip(texts::lowLevel);
  openPopupAt<CGHCreateLayer>(CGHCreateLayer::kFound, CGHCreateLayer::Found);
}

}  // namespace Halvorn
