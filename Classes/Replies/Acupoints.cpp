#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"

// Messages about the acupoints: main id 22. Acupoints are points on the lead hero's body that add properties once they
// are open. A meridian is a group of ten acupoints.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Handles the state of all acupoints. The server sends it at each login and after each change.
void Recv_NET_GS_Acupoint_Info(Net::Reader& in) {
  Data::HeroesState& state = Data::g_heroes;
  state.iAcupointID = in.U16();       // next acupoint
  state.iAcupointGroupID = in.U16();  // highest open meridian
  state.iAcupointLuck = in.U16();     // grows with failed attempts
  for (int32_t& bonus : state.iAcupointProp) {
    bonus = in.I32();
  }
}

// Handles the reply after the player has tried to open the next acupoint.
void Recv_NET_GS_Acupoint_Enhance(Net::Reader& in) {
  constexpr uint32_t kFailedText = 1240;
  const bool isOpened = in.U8() == 1;
  if (!isOpened) return showTip(kFailedText);

  showHeroChanges();
  if (auto* screen = findWaitingScreen<CHeroJinjieDiLayer>()) screen->onAcupointOpened();
}

// Handles the reply after the player has opened the next meridian for some items.
void Recv_NET_GS_Acupoint_Break(Net::Reader& in) {
  constexpr uint32_t kOpenedText = 1241;
  Data::g_heroes.iAcupointGroupID = in.U16();
  const uint64_t pileUid = in.U64();
  const uint32_t usedItems = in.U32();

  if (const Data::CItem* pile = g_player.GetItem(pileUid)) {
    const uint32_t removedItems = std::min(usedItems, pile->GetPileNum());
    g_player.DestoryAssignItem(pileUid, Data::EType::Item, removedItems);
  }
  showTip(kOpenedText);
  if (auto* screen = findWaitingScreen<CHeroJinjieDiLayer>()) screen->onMeridianOpened();
}

}  // namespace

void initialize_NMT_GS_Acupoint(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Acupoint_Info);
  table.Register(2, Recv_NET_GS_Acupoint_Enhance);
  table.Register(3, Recv_NET_GS_Acupoint_Break);
}

}  // namespace Halvorn::GameNet
