#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"

// Replies about the lead hero's acupoints: main id 22.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Handles the state of all acupoints.
void Recv_NET_GS_Acupoint_Info(Net::Reader& in) {
  Data::HeroesState& state = Data::g_heroes;
  state.iAcupointID = in.U16();
  state.iAcupointGroupID = in.U16();
  state.iAcupointLuck = in.U16();
  for (int32_t& bonus : state.iAcupointProp) {
    bonus = in.I32();
  }
}

// Handles an attempt to open the next acupoint.
void Recv_NET_GS_Acupoint_Enhance(Net::Reader& in) {
  constexpr uint32_t kFailedText = 1240;
  const bool isOpened = in.U8() == 1;
  if (!isOpened) return showTip(kFailedText);

  showHeroChanges();
  if (auto* screen = findWaitingScreen<CHeroJinjieDiLayer>()) screen->acupointOpened();
}

// Handles the opening of the next meridian, which is a group of acupoints.
void Recv_NET_GS_Acupoint_Break(Net::Reader& in) {
  constexpr uint32_t kOpenedText = 1241;
  Data::g_heroes.iAcupointGroupID = in.U16();
  const uint64_t materialUid = in.U64();
  const uint32_t usedCount = in.U32();

  if (const Data::CItem* material = g_player.GetItem(materialUid)) {
    const uint32_t removedCount = std::min(material->GetPileNum(), usedCount);
    g_player.DestoryAssignItem(materialUid, Data::EType::Item, removedCount);
  }
  showTip(kOpenedText);
  if (auto* screen = findWaitingScreen<CHeroJinjieDiLayer>()) screen->groupOpened();
}

}  // namespace

void initialize_NMT_GS_Acupoint(MessageTable& table) {
  table.Register(1, Recv_NET_GS_Acupoint_Info);
  table.Register(2, Recv_NET_GS_Acupoint_Enhance);
  table.Register(3, Recv_NET_GS_Acupoint_Break);
}

}  // namespace Halvorn::GameNet
