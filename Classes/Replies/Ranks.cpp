#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Replies/Messages.h"

// Messages with the rankings of players and equipment: a part of main id 10. The server can split a ranking into
// several messages. The handlers join them to one list.
namespace Halvorn::GameNet {

namespace {

// Handles a part of the ranking of the best players.
void Recv_NET_GS_RANK_TOP(Net::Reader& in) {
  const bool isFirstPart = in.U8() == 1;
  in.Skip(1);  // whether this is the last part
  const uint8_t count = in.U8();

  auto& players = Data::g_arena.FrontRankPlayerArray;
  if (isFirstPart) players.clear();
  for (const _t_SRankInfo& player : in.Records<_t_SRankInfo>(count)) {
    players.push_back(player);
  }
}

// Handles a part of the ranking of equipment. The message contains a group of pieces for each kind of equipment.
void Recv_NET_GS_RANK_EQUIP_TOP(Net::Reader& in) {
  const bool isFirstPart = in.U8() == 1;
  in.Skip(1);  // whether this is the last part
  in.Skip(1);  // unused
  const uint16_t groupCount = in.U16();

  auto& pieces = Data::g_people.RankEquipArray;
  if (isFirstPart) pieces.clear();
  for (int group = 0; group < groupCount && in.BytesLeft() > 0; ++group) {
    in.Skip(2);  // kind of equipment
    const uint16_t pieceCount = in.U16();
    for (const _t_SDBEquipRankInfo& piece : in.Records<_t_SDBEquipRankInfo>(pieceCount)) {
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
