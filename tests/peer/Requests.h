#pragma once

#include <array>
#include <vector>

#include "peer/Bytes.h"
#include "peer/Role.h"
#include "peer/areas/UidList.h"

// Bodies of the requests that several tests send. Heroes, pieces of equipment and piles of items are given by their
// uids. Fields that the servers ignore are zeros.
//
// The price of some purchases rises with each one. Their requests contain the number of earlier purchases that the
// player has seen (`…Seen`), so that the server can refuse an outdated price.
namespace message {

using peer::Body;
using peer::uidList;

// --- Battles ---

// Return the bodies of FightInChapter.
inline Body idleBattle(uint16_t chapter = 1) { return Body().u16(chapter).u16(false).zeros(2); }
inline Body bossBattle(uint16_t chapter = 1) { return Body().u16(chapter).u16(true).zeros(2); }

// Return the bodies of StartSweep and of StartQuickBattles. Both are the same message, but only that for a sweep has a
// number of battles.
inline Body missionSweep(uint16_t mission, uint16_t battles) { return Body().u16(mission).u16(battles); }
inline Body quickBattles(uint16_t chapter = 1) { return Body().u16(chapter).zeros(2); }

// Payments for the sweep of a boss. `Attempt` is one of the day's attempts at bosses.
enum class SweepPayment : uint16_t { Attempt = 1, Ticket = 2, Ingots = 3 };
// Returns the body of SweepBoss.
inline Body bossSweep(uint16_t chapter, SweepPayment payment, uint64_t purchasesSeen = 0) {
  return Body().u16(chapter).u16(static_cast<uint16_t>(payment)).u64(purchasesSeen);
}

// Return the bodies of EnterNobleHouse.
inline Body nobleHouseBattle(uint16_t stage) { return Body().u16(stage).u16(false).zeros(2); }
inline Body nobleHouseSweep(uint16_t stage) { return Body().u16(stage).u16(true).zeros(2); }

// --- Heroes ---

// Kinds of draws with which the player recruits heroes.
enum class DrawKind : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };
// Returns the body of Recruit.
inline Body heroDraw(DrawKind kind) { return Body().u32(static_cast<uint32_t>(kind)); }

// Returns the body of MoveInLineup.
inline Body lineupMove(uint64_t hero, int16_t newSlot, int16_t formerSlot = peer::Hero::kOutsideLineup) {
  return Body().i16(formerSlot).i16(newSlot).u64(hero);
}

// Prices of an attribute training. More expensive ones have better results. `Ingots200` is only for players of VIP 8.
enum class TrainingPrice : uint8_t { Silver = 1, Ingots20 = 2, Ingots200 = 4 };
// The player's wishes for an attribute training. A result that doesn't fulfil the wish isn't applied.
enum class TrainingWish : uint16_t { None = 0, StrengthOrAgilityRises = 0b00110, AnyAttributeRises = 0b11110 };
// Returns the body of TrainHero for attribute training.
inline Body attributeTraining(uint64_t hero, TrainingPrice price, uint8_t times,
                              TrainingWish wish = TrainingWish::None) {
  return Body().u64(hero).u8(static_cast<uint8_t>(price)).u8(times).zeros(1).u16(static_cast<uint16_t>(wish));
}

// Returns the body of TrainSpecially. `lockedValues` are the indexes of the values that must not change.
inline Body specialTraining(uint64_t hero, const std::vector<uint8_t>& lockedValues = {}) {
  Body body;
  body.u64(hero).u8(static_cast<uint8_t>(lockedValues.size()));
  for (const uint8_t value : lockedValues) {
    body.u8(value);
  }
  return body;
}

// Returns the body of Evolve.
inline Body evolution(uint64_t hero, uint8_t evolutionsSeen) { return Body().zeros(1).u64(hero).u8(evolutionsSeen); }

// Returns the body of BreakThrough. The duplicates are heroes with the same id, which the breakthrough uses up.
inline Body breakthrough(uint64_t hero, const std::vector<uint64_t>& duplicates = {}) {
  return Body().u64(hero).zeros(10).raw(uidList(duplicates).bytes());
}

// Returns the body of TransferPower. The givers disappear, and the receiver gets their experience.
inline Body powerTransfer(uint64_t receiver, const std::vector<uint64_t>& givers) {
  return Body().u64(receiver).raw(uidList(givers).bytes());
}

// Return the bodies of OpenAcupoint and of OpenMeridian. The request for a meridian contains its first acupoint.
inline Body acupointOpening(uint16_t acupoint) { return Body().u16(acupoint).zeros(2); }
inline Body meridianOpening(uint16_t firstAcupoint) { return Body().u16(firstAcupoint).zeros(12); }

// --- Skills ---

// Return the bodies of Explore.
inline Body explorationForSilver() { return Body().u8(false).zeros(1); }
inline Body explorationForIngots() { return Body().u8(true).zeros(1); }

// Returns the body of RefreshPartnerSkills. `isKept` says for each of the partner's slots whether its skill must stay.
inline Body skillRefresh(uint64_t partner, const std::array<bool, 4>& isKept = {}) {
  Body body;
  body.u64(partner);
  for (const bool isSkillKept : isKept) {
    body.u8(isSkillKept);
  }
  return body;
}

// Returns the body of FuseBooks for five books from the same pile.
inline Body fiveBooks(uint64_t pile) { return Body().u64(pile).u64(pile).u64(pile).u64(pile).u64(pile); }

// --- Equipment and items ---

// Kinds of equipment. The number of a kind is also that of the slot in which a hero wears the piece.
enum EquipmentKind : uint16_t { Weapon = 1, Shield = 2, Coat = 3, Trousers = 4, Hat = 5, Boots = 10 };

// Uid of the lead hero in the prepared roles of tests.
constexpr uint64_t kLeadHero = 1;

// Return the bodies of PutOnOrTakeOff. That of putOn() is also the body of PutOnAndMoveGems.
inline Body putOn(uint16_t kind, uint64_t piece, uint64_t hero = kLeadHero) {
  return Body().u16(kind).u16(kind).u64(hero).u64(piece);
}
inline Body takeOff(uint16_t kind, uint64_t piece, uint64_t hero = kLeadHero) {
  constexpr uint16_t kNoSlot = 0xFFFF;
  return Body().u16(kind).u16(kNoSlot).u64(hero).u64(piece);
}

// Returns the body of Enhance. The reply has the number of stones that are left in the pile.
inline Body enhancement(uint64_t piece, uint64_t stones = 0) { return Body().u64(piece).zeros(1).u64(stones).zeros(2); }

// Returns the body of RankUp. The reply has the numbers of items that are left in the piles of materials.
inline Body rankUp(uint64_t piece, const std::vector<uint64_t>& materials) {
  Body body;
  body.u8(static_cast<uint8_t>(materials.size())).u64(piece);
  for (const uint64_t pile : materials) {
    body.u64(pile).zeros(2);
  }
  return body;
}

// Returns the body of UseForge for forging the offered thing. Another body of UseForge replaces the offer.
inline Body forging() {
  constexpr uint8_t kForge = 1;
  return Body().zeros(1).u8(kForge);
}

// Returns the body of UseItem.
inline Body useItems(uint64_t pile, uint32_t count) { return Body().u64(pile).u32(count); }

// A hero, a piece of equipment, or some items from a pile.
struct SoldThing {
  uint64_t uid;
  uint16_t count = 1;
};
// Returns the body of SellThings.
inline Body sale(const std::vector<SoldThing>& things) {
  Body body;
  body.u16(static_cast<uint16_t>(things.size()));
  for (const SoldThing& thing : things) {
    body.zeros(1).u64(thing.uid).u16(thing.count);
  }
  return body;
}

// --- Shops, gifts and tasks ---

// Return the bodies of BuyInMall and of BuyTreasures. The first offer has the number 1. `stockSeen` is its stock, all
// of which the player buys.
inline Body purchase(uint16_t offer, uint16_t stockSeen) { return Body().u16(offer).u16(stockSeen); }
inline Body purchaseOfAllOffers() {
  constexpr uint16_t kAll = 0xFFFF;
  return Body().u16(kAll).u16(kAll);
}

// Cards whose daily ingots the player claims with ClaimCardIngots. The supreme card has a request of its own.
enum class Card : uint8_t { Month = 0, Week = 1 };
// Returns the body of ClaimCardIngots.
inline Body cardIngots(Card card, uint8_t daysLeft) { return Body().u8(static_cast<uint8_t>(card)).u8(daysLeft); }

// Returns the body of ClaimDailyTask.
inline Body dailyTask(peer::DailyAction action) { return Body().u8(static_cast<uint8_t>(action)); }

// Kinds of main tasks.
enum class MainTask : uint8_t { PlayerLevel = 1, PartnersInLineup = 3, Enhancement = 4, ArenaRank = 10, Chapter = 11 };
// Returns the body of ClaimMainTask. `goal` is the level, rank, number or chapter that the task requires.
inline Body mainTask(MainTask kind, uint16_t goal) { return Body().u8(static_cast<uint8_t>(kind)).u16(goal); }

// --- People ---

// Returns the body of ShowPlayer. `id` is the role id of a player or the id of a bot.
inline Body playerDetails(uint32_t id) { return Body().zeros(1).u32(id); }

}  // namespace message
