/*
 * Sends a resting hero into the lineup and applies the server's answers to the player's heroes.
 * The request changes nothing locally; the positions change when the reply arrives. The display
 * list is derived from the positions, so it is rebuilt after they have changed, and the battle
 * layer is updated last.
 */
#include "Classes/GameLogic/Net/Heroes.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Battle/BattleLayer.h"

namespace Halvorn::GameNet {

using Data::g_player;

bool Send_NGH_Hero_Move(uint64_t hero) {
  // kResting is 65535, which reads as -1 in an int16_t: the same position that a hero gets below
  // when he leaves the lineup.
  constexpr uint16_t kResting = UINT16_MAX, kSecondPlace = 1;
  return Request(5, 2, 12).U16(kResting).U16(kSecondPlace).U64(hero).Send(Wait::AfterSecond);
}

namespace {

// A place of the lineup strengthens whoever stands there.
void place(Data::CHero* hero, int16_t position) {
  if (!hero) return;
  // The strength of the old place is taken back while hero->position still names it; after the
  // assignment that place would be lost.
  hero->SetHeroBattlePropValue(hero->position, false);
  hero->position = position;
  hero->SetHeroBattlePropValue(position, true);
}

// A hero has taken a place of the lineup: from another one, whose hero comes here, or from outside.
void Recv_NGH_Hero_Move(Net::Reader& in) {
  const int16_t from = in.I16(), to = in.I16();
  const uint64_t uid = in.U64();
  Logger::LogInfo("Recv_NGH_Hero_Move");
  // The upper bound is included: with openLineupSlots at 3, positions 0 to 3 are open.
  const auto isOpen = [](int16_t position) { return position >= 0 && position <= g_player.openLineupSlots; };
  HALVORN_CHECK(isOpen(to), "Des Pos must between 0 - Data::g_player.GetpermitNum");

  // Looked up before anybody moves. A negative position must not reach the cast, which would turn
  // it into a huge index.
  Data::CHero* there = to < 0 ? nullptr : g_player.GetHeroFromDisplayList(static_cast<size_t>(to));
  if (isOpen(from)) {
    Data::CHero* here = g_player.GetHeroFromDisplayList(static_cast<size_t>(from));
    place(here, to);
    // In a move from 2 to 0, the hero of place 0 goes to 2. If nobody stood there, place() does
    // nothing.
    if (there != here) place(there, from);
  } else if (Data::CHero* hero = g_player.GetHero(uid)) {
    // The former hero leaves the lineup before the newcomer gets his position, so no two heroes
    // share it when the list is rebuilt.
    if (there) there->position = -1;
    hero->position = to;
  }
  g_player.resetHeroDisplayList();
  for (const auto& [id, hero] : g_player.GetObjects(Data::EType::Hero))
    g_player.initializeHeroDisplayList(static_cast<const Data::CHero&>(*hero));
  if (g_pBattleLayer) g_pBattleLayer->updateLayer();
}

// How strong a hero is, as the server counts it.
void Recv_NGH_Hero_All_Props(Net::Reader& in) {
  Data::CHero* hero = g_player.GetHero(in.U64());
  if (!hero) return;
  // The lengths of the two arrays decide how many numbers are read, so they must match the
  // message.
  for (int32_t& attribute : hero->attributes)
    attribute = in.I32();
  for (float& property : hero->properties)
    property = in.F32();
  Game::g_RootScene->UpdateRoleInfoLayer();
  Logger::LogInfo("调用NGH_Hero_All_Props 接收接口");
}

}  // namespace

void initialize_NMT_GS_HERO(Area& area) {
  area.Register(2, Recv_NGH_Hero_Move);
  area.Register(10, Recv_NGH_Hero_All_Props);
}

}  // namespace Halvorn::GameNet
