#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Replies/Messages.h"

// The lists of the best: a part of main id 10. They come in as many packets as they take, and show with the last one.
namespace Halvorn::GameNet {

namespace {

void Recv_NET_GS_RANK_TOP(Net::Reader& in) {
  const bool isFirst = in.U8() == 1;
  in.Skip(1);  // whether it is the last one
  auto& players = Data::g_arena.FrontRankPlayerArray;
  if (isFirst) players.clear();
  for (const _t_SRankInfo& player : in.Records<_t_SRankInfo>(in.U8())) {
    players.push_back(player);
  }
}

void Recv_NET_GS_RANK_EQUIP_TOP(Net::Reader& in) {
  const bool isFirst = in.U8() == 1;
  in.Skip(1);  // whether it is the last one
  auto& pieces = Data::g_people.RankEquipArray;
  if (isFirst) pieces.clear();
  in.Skip(1);
  for (int groups = in.U16(); groups > 0 && in.BytesLeft() > 0; --groups) {
    in.Skip(2);  // what the group is
    for (const _t_SDBEquipRankInfo& piece : in.Records<_t_SDBEquipRankInfo>(in.U16())) {
      pieces.push_back(piece);
    }
  }
}

}  // namespace

void registerRanks(MessageTable& table) {
  table.Register(9, Recv_NET_GS_RANK_TOP);
  table.Register(10, Recv_NET_GS_RANK_EQUIP_TOP);
}

}  // namespace Halvorn::GameNet
