#include "Classes/Requests/Cultivation.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;
using Data::g_skills;

namespace {

// What the change does to the hero is told with the answer.
void remember(const Data::CHero& hero) {
  g_skills.practising = hero.uid;
  Data::g_heroes.originalProps = hero.properties;
}

}  // namespace

bool Send_NGL_ReplaceSoulMethod(const Data::CHero& hero, uint64_t method, uint64_t former, uint8_t slot) {
  remember(hero);
  return Request(2, 69, 25).U64(hero.uid).U64(method).U64(former).U8(slot).Send(Wait::AtOnce);
}

bool Send_NGL_UpgradeSoulMethod(const Data::CHero& hero, uint64_t method) {
  remember(hero);
  return Request(2, 70, 8).U64(method).Send(Wait::AtOnce);
}

bool Send_NGL_EatSoulMethod(uint64_t method) { return Request(2, 71, 8).U64(method).Send(Wait::AtOnce); }

bool Send_NGL_ResetChapterTimes() { return Request(2, 91).Send(Wait::AtOnce); }
bool Send_NGL_ReinUpProPerty(uint8_t slot) { return Request(2, 92, 1).U8(slot).Send(Wait::AtOnce); }
bool Send_NGL_ReliveRecarnation() { return Request(2, 93).Send(Wait::AtOnce); }

}  // namespace Halvorn::GameNet
