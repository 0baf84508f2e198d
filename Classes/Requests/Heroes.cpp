#include "Classes/Requests/Heroes.h"

#include <algorithm>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

using Data::g_player;

std::any leadBefore() {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead ? std::any(HeroBefore(*lead)) : std::any();
}

bool Send_NGH_Hero_Move(uint64_t hero, int from, int to) {
  return Request(5, 2, 12)
      .U16(static_cast<uint16_t>(from))
      .U16(static_cast<uint16_t>(to))
      .U64(hero)
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_NGH_Hero_Field(uint64_t hero) {
  constexpr int kOutside = -1, kFirst = 1, kPlaces = 6;
  const auto strengthAt = [](int place) {
    const Data::CHero* partner = g_player.GetHeroFromDisplayList(static_cast<size_t>(place));
    return partner ? partner->GetHeroZhanLi() : -1;
  };
  int weakest = kFirst;
  for (int place = kFirst; place < std::min<int>(g_player.openLineupSlots, kPlaces); ++place) {
    if (strengthAt(place) < strengthAt(weakest)) weakest = place;
  }
  return Send_NGH_Hero_Move(hero, kOutside, weakest);
}

bool Send_NGH_Hero_Mature(uint64_t hero, uint8_t mode, int times, uint16_t wishes) {
  return Request(5, 4, 13)
      .U64(hero)
      .U8(mode)
      .U8(static_cast<uint8_t>(times))
      .U8(0)
      .U16(wishes)
      .Send(Wait::SpinnerAtOnce, AttributeTraining{hero});
}

bool Send_NGH_Hero_Training(const Data::CHero& hero, bool ten) {
  const AptitudeTraining training{.times = static_cast<uint16_t>(ten ? 10 : 1), .hero = HeroBefore(hero)};
  return hero.Send_NGS_Hero_Mature(ten ? 2 : 1, training);
}

bool Send_NGH_Hero_Aptitude(uint64_t hero, uint64_t item, uint16_t items) {
  return Request(5, 7, 18).U64(hero).U64(item).U16(items).Send(Wait::SpinnerAfterSecond, RaisedSpirit{hero});
}

namespace {

Request& operator<<(Request& request, std::span<const uint64_t> heroes) {
  request.U8(static_cast<uint8_t>(heroes.size()));
  for (const uint64_t hero : heroes) {
    request.U64(hero);
  }
  return request;
}

}  // namespace

bool Send_NGH_Hero_Breakthrough(uint64_t hero, uint16_t stones, std::span<const uint64_t> duplicates) {
  Request request(5, 8, static_cast<uint16_t>(19 + 8 * duplicates.size()));
  request.U64(hero).U64(0).U16(stones);
  return (request << duplicates).Send(Wait::SpinnerAfterSecond, BreakingThrough{hero});
}

bool Send_NGH_Hero_Feed(uint64_t hero, std::span<const uint64_t> consumed) {
  Request request(5, 9, static_cast<uint16_t>(9 + 8 * consumed.size()));
  request.U64(hero);
  return (request << consumed).Send(Wait::SpinnerAfterSecond);
}

bool Send_NGH_Hero_Enhance_Preview(uint64_t hero, std::span<const uint8_t> locked) {
  Request request(5, 11, static_cast<uint16_t>(9 + locked.size()));
  request.U64(hero).U8(static_cast<uint8_t>(locked.size())).Bytes(locked.data(), locked.size());
  return request.Send(Wait::SpinnerAfterSecond);
}

bool Send_NGH_Hero_Enhance_Ensure(const Data::CHero& hero) {
  return Request(5, 12, 8).U64(hero.uid).Send(
      Wait::SpinnerAfterSecond, SavedSpecialTraining{HeroBefore(hero), Data::g_heroes.specialTrainingOffers[hero.uid]});
}

bool Send_NET_GS_Acupoint_Enhance() {
  return Request(22, 2, 4)
      .U16(Data::g_heroes.iAcupointID)
      .U16(Data::g_heroes.iAcupointGroupID)
      .Send(Wait::SpinnerAtOnce, leadBefore());
}
bool Send_NET_GS_Acupoint_Break(uint64_t item, uint16_t count) {
  return Request(22, 3, 14)
      .U16(Data::g_heroes.iAcupointID)
      .U16(Data::g_heroes.iAcupointGroupID)
      .U64(item)
      .U16(count)
      .Send(Wait::SpinnerAtOnce);
}

}  // namespace Halvorn::GameNet
