/*
 * Builds the messages for lineup, training, growth and acupoints, and gives each Request the byte
 * size of its body before the fields are appended in order. A changed field therefore needs a
 * changed size too. Aptitude training is the exception, because the hero object sends it. Where
 * the reply's handler needs earlier values, a context goes along with the message, and a
 * HeroSnapshot in it is copied before sending.
 */
#include "Classes/Requests/Heroes.h"

#include <algorithm>

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Heroes.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/UidList.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

enum HeroRequest : uint8_t {
  MoveInLineup = 2,
  TrainAttributes = 4,
  FeedSpirit = 7,
  BreakThrough = 8,
  TransferPower = 9,
  TrainSpecially = 11,
  AcceptSpecialTraining = 12,
};
enum AcupointRequest : uint8_t { OpenAcupoint = 2, OpenMeridian = 3 };

}  // namespace

// --- Changes of a hero's properties

std::any leadHeroSnapshot() {
  const Data::CHero* lead = g_player.FindLeadHero();
  // Without a lead hero, requestAcupointOpening still sends its message, only with an empty
  // context.
  if (!lead) return {};
  return HeroSnapshot(*lead);
}

// --- The lineup

bool requestLineupSlot(uint64_t heroUid, int from, int to) {
  // The cast to 16 bits turns the reserve's -1 into 0xFFFF in the message.
  return Request(5, MoveInLineup, 12)
      .U16(static_cast<uint16_t>(from))
      .U16(static_cast<uint16_t>(to))
      .U64(heroUid)
      .Send(Wait::SpinnerAfterSecond);
}

bool requestAnyLineupSlot(uint64_t heroUid) {
  constexpr int kReserve = -1;
  constexpr int kFirstPartnerSlot = 1;
  constexpr int kMaxSlots = 6;          // the lineup page has no more
  constexpr int kPowerOfFreeSlot = -1;  // below any partner's power, so a free slot is chosen first

  const auto combatPowerAt = [](int slot) {
    const Data::CHero* partner = g_player.GetHeroFromDisplayList(static_cast<size_t>(slot));
    return partner ? partner->GetHeroZhanLi() : kPowerOfFreeSlot;
  };
  const int slots = std::min<int>(g_player.openLineupSlots, kMaxSlots);
  int weakestSlot = kFirstPartnerSlot;
  // The strict comparison keeps the lowest slot among equals. With powers 500, free, 300, free in
  // slots 1 to 4, slot 2 is chosen: -1 is below 500, but neither 300 nor the second -1 is below
  // -1. Slot 0 is never tried. If at most one slot is open, the loop doesn't run and slot 1 stays
  // chosen.
  for (int slot = kFirstPartnerSlot; slot < slots; ++slot) {
    if (combatPowerAt(slot) < combatPowerAt(weakestSlot)) weakestSlot = slot;
  }
  return requestLineupSlot(heroUid, kReserve, weakestSlot);
}

// --- Training

bool requestAttributeTraining(uint64_t heroUid, uint8_t mode, int times, uint16_t wishes) {
  return Request(5, TrainAttributes, 13)
      .U64(heroUid)
      .U8(mode)
      .U8(static_cast<uint8_t>(times))
      .U8(0)  // ignored by the test servers
      .U16(wishes)
      .Send(Wait::SpinnerAtOnce, AttributeTraining{heroUid});
}

bool requestAptitudeTraining(const Data::CHero& hero, bool isTenTimes) {
  constexpr uint8_t kOnce = 1, kTenTimes = 2;
  const uint16_t times = isTenTimes ? 10 : 1;
  // The context keeps the real number, 10, while the hero's function gets the code 2 for it.
  const AptitudeTraining context{.times = times, .hero = HeroSnapshot(hero)};
  // In spite of its name, this function requests aptitude training.
  return hero.Send_NGS_Hero_Mature(isTenTimes ? kTenTimes : kOnce, context);
}

bool requestSpecialTraining(uint64_t heroUid, std::span<const uint8_t> locked) {
  // The uid takes 8 bytes, the count 1 and each locked index 1, so two locked properties make 11
  // bytes.
  Request request(5, TrainSpecially, static_cast<uint16_t>(9 + locked.size()));
  request.U64(heroUid).U8(static_cast<uint8_t>(locked.size())).Bytes(locked.data(), locked.size());
  return request.Send(Wait::SpinnerAfterSecond);
}

bool acceptSpecialTraining(const Data::CHero& hero) {
  const auto& offeredValues = Data::g_heroes.specialTrainingOffers[hero.uid];
  const AcceptedSpecialTraining context{.hero = HeroSnapshot(hero), .values = offeredValues};
  return Request(5, AcceptSpecialTraining, 8).U64(hero.uid).Send(Wait::SpinnerAfterSecond, context);
}

// --- Growth

bool requestSpiritFeeding(uint64_t heroUid, uint64_t pileUid, uint16_t itemCount) {
  return Request(5, FeedSpirit, 18)
      .U64(heroUid)
      .U64(pileUid)
      .U16(itemCount)
      .Send(Wait::SpinnerAfterSecond, RaisedSpirit{heroUid});
}

bool requestBreakthrough(uint64_t heroUid, uint16_t stones, std::span<const uint64_t> duplicates) {
  // The fields appended here take 8 + 8 + 2 = 18 bytes. The remaining 1 + 8 per duplicate are for
  // appendUidList, so two duplicates make 35 bytes in total.
  Request request(5, BreakThrough, static_cast<uint16_t>(19 + 8 * duplicates.size()));
  request.U64(heroUid)
      .U64(0)  // ignored by the test servers
      .U16(stones);
  return appendUidList(request, duplicates).Send(Wait::SpinnerAfterSecond, RequestedBreakthrough{heroUid});
}

bool requestPowerTransfer(uint64_t heroUid, std::span<const uint64_t> consumedUids) {
  Request request(5, TransferPower, static_cast<uint16_t>(9 + 8 * consumedUids.size()));
  request.U64(heroUid);
  return appendUidList(request, consumedUids).Send(Wait::SpinnerAfterSecond);
}

// --- Acupoints

bool requestAcupointOpening() {
  return Request(22, OpenAcupoint, 4)
      .U16(Data::g_heroes.iAcupointID)       // next acupoint
      .U16(Data::g_heroes.iAcupointGroupID)  // highest open meridian
      .Send(Wait::SpinnerAtOnce, leadHeroSnapshot());
}

// Sends the same two progress values as requestAcupointOpening, but keeps no snapshot with the
// request.
bool requestMeridianOpening(uint64_t pileUid, uint16_t itemCount) {
  return Request(22, OpenMeridian, 14)
      .U16(Data::g_heroes.iAcupointID)       // next acupoint
      .U16(Data::g_heroes.iAcupointGroupID)  // highest open meridian
      .U64(pileUid)
      .U16(itemCount)
      .Send(Wait::SpinnerAtOnce);
}

}  // namespace Halvorn::GameNet
