#pragma once

#include <cstdint>

#include "Classes/GameLogic/ClientState.h"
#include "Classes/NetWork/Area.h"

// The god of wealth, to whom the player prays, and the red packets that come from him: part of main id 2.
namespace Halvorn {

#pragma pack(push, 1)
struct MammonInfo {
  int8_t level;
  uint8_t raised;  // today
  uint8_t unread2;
  uint32_t cooldown;
  uint8_t unread7[6];
  uint32_t prayers;  // today
};
#pragma pack(pop)
static_assert(sizeof(MammonInfo) == 17);
inline MammonInfo g_sMamonInfo{};
inline const Data::StartValues g_mammonStart(g_sMamonInfo);

namespace GameNet {
void requestMammonInfo();
void requestRedPackets();
void registerWealthGod(Area& area);
}  // namespace GameNet

}  // namespace Halvorn
