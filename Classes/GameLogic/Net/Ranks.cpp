#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Net/People.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/NetWork/Request.h"

// The lists of the best: a part of main id 10. They come in as many packets as they take, and show with the last one.
namespace Halvorn::GameNet {
namespace {

void Recv_NET_GS_RANK_TOP(Net::Reader& in) {
  const bool isFirst = in.U8() == 1, isLast = in.U8() == 1;
  auto& players = Data::g_arena.FrontRankPlayerArray;
  if (isFirst) players.clear();
  for (const _t_SRankInfo& player : in.Records<_t_SRankInfo>(in.U8()))
    players.push_back(player);
  if (isLast) Game::g_RootScene->updateScreens();
}

void Recv_NET_GS_RANK_EQUIP_TOP(Net::Reader& in) {
  const bool isFirst = in.U8() == 1, isLast = in.U8() == 1;
  auto& pieces = Data::g_people.RankEquipArray;
  if (isFirst) pieces.clear();
  in.Skip(1);
  for (int groups = in.U16(); groups > 0 && in.Left() > 0; --groups) {
    in.Skip(2);  // what the group is
    for (const _t_SDBEquipRankInfo& piece : in.Records<_t_SDBEquipRankInfo>(in.U16()))
      pieces.push_back(piece);
  }
  if (isLast) Game::g_RootScene->updateScreens();
}

}  // namespace

bool Send_NET_GS_RANK_TOP() { return Request(10, 9).Send(Wait::AfterSecond); }
bool Send_NET_GS_RANK_EQUIP_TOP(uint16_t kind) { return Request(10, 10, 2).U16(kind).Send(Wait::AfterSecond); }

void registerRanks(Area& area) {
  area.Register(9, Recv_NET_GS_RANK_TOP);
  area.Register(10, Recv_NET_GS_RANK_EQUIP_TOP);
}

}  // namespace Halvorn::GameNet
