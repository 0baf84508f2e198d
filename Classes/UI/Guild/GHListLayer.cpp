/*
 * Shows guilds from g_guild.SociatyListArray and opens the popups for searching and creating one.
 * The rows hold no list of their own: updateLayer takes their number from the array, and the
 * callback from onNodeLoaded reads each guild by its index. onNodeLoaded must therefore run before
 * updateLayer, which uses guilds_ without a null check.
 */
#include "Classes/UI/Guild/GHListLayer.h"

#include <algorithm>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCreateLayer.h"
#include "Classes/UI/Guild/GHItemLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Hub/HubButtons.h"

namespace Halvorn {
namespace {

using Data::g_guild;
using GameNet::Request, GameNet::Wait;

namespace texts {
constexpr uint32_t playerLevelTooLow = 877;
}

}  // namespace

CGHListLayer::CGHListLayer() {
  onClick("OnBtn_Refresh_Click", &CGHListLayer::OnBtn_Refresh_Click);
  onClick("OnBtn_Search_Click", &CGHListLayer::OnBtn_Search_Click);
  onClick("OnBtn_Creat_Click", &CGHListLayer::OnBtn_Creat_Click);
}

void CGHListLayer::onNodeLoaded() {
  // The index isn't checked here. It fits because updateLayer never sets a count above the array's
  // size.
  guilds_ = RowList::createAt(list, [](int index) {
    const auto row = createFromLayout<CGHItemLayer>(CGHItemLayer::kJoinable);
    row->Initialize(g_guild.SociatyListArray[static_cast<size_t>(index)]);
    return row;
  });
}

// Requests guilds that the player can join. If he has become a member of a guild in the meantime, requests that guild
// instead. The handler of this reply opens the guild hall.
void CGHListLayer::requestData() {
  const bool hasGuild = Data::g_united.id > 0;
  if (hasGuild) {
    Request(21, GuildRequest::OwnGuild).Send(Wait::SpinnerAtOnce);
  } else {
    Request(21, GuildRequest::GuildList).Send(Wait::SpinnerAtOnce, GameNet::ScreenRefresh{});
  }
}

void CGHListLayer::updateLayer() {
  constexpr size_t kMostRows = 4;
  // Seven guilds give four rows, and a single one gives one row. With none, the count is 0 and
  // `empty` appears.
  guilds_->setCount(static_cast<int>(std::min(g_guild.SociatyListArray.size(), kMostRows)));
  setShown(empty, guilds_->count() == 0);
}

void CGHListLayer::OnBtn_Refresh_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  requestData();
}

void CGHListLayer::OnBtn_Search_Click() {
  playClickSound();
  // Place and purpose must match: the place selects the layout, the purpose whether the confirm
  // button searches or creates.
  openPopupAt<CGHCreateLayer>(CGHCreateLayer::kPlaceForSearch, CGHCreateLayer::Search);
}

void CGHListLayer::OnBtn_Creat_Click() {
  playClickSound();
  if (Data::g_player.level < kGuildLevel) return showTip(texts::playerLevelTooLow);
  openPopupAt<CGHCreateLayer>(CGHCreateLayer::kPlaceForCreation, CGHCreateLayer::Creation);
}

}  // namespace Halvorn
