#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Sums.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/LevelUpLayer.h"
#include "Classes/UI/Heroes/HeroJinjieDiLayer.h"
#include "sdk/Analytics.h"

// Messages about the player's level, currencies, points and counters: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// --- Currencies, points and the level ---
//
// All of these numbers arrive in messages with the same ids (2/15), but each message contains only one group of them.
// The functions that begin with "read" read one group each.

// Reads the currencies. If the player has just recharged, also reports the recharge to the analytics service: one of
// two flags is then set, and the message contains the number of his order.
void readCurrencies(Net::Reader& in) {
  constexpr size_t kOrderField = 128;  // bytes
  g_player.silver = in.U32();
  g_player.ingots = in.U32();
  g_player.rechargeTotal = std::max(in.I32(), 0);
  g_player.glint = in.U32();
  g_player.exchangeableGlint = in.U32();
  const uint8_t rechargeFlag = in.U8();
  const uint8_t otherRechargeFlag = in.U8();
  const std::string order = in.Text(kOrderField);

  const bool hasRecharged = rechargeFlag != 0 || otherRechargeFlag != 0;
  if (!hasRecharged) return;
  Logger::LogInfo("refresh order=%s", order.c_str());
  analytics::reportChargeSuccess(order);
}

void readLineupSlots(Net::Reader& in) { g_player.openLineupSlots = in.U8(); }

void readPoints(Net::Reader& in) {
  g_player.energy = in.U16();
  in.Skip(2);                                     // unused
  const uint32_t forgeAndRealmPoints = in.U32();  // one balance for both
  g_player.forgePoints = forgeAndRealmPoints;
  g_player.realmPoints = forgeAndRealmPoints;
  g_player.honour = in.U32();
  g_player.smeltingPoints = in.I32();
  Data::setBossAttempts(in.I32());
  g_player.quickBattlesToday = in.U8();
  in.Skip(3);  // unused
  Data::g_united.contribution = in.U32();
  g_player.skillPoints = in.U32();
}

// Gives the player's level to the lead hero and to the partners who always have the same level as he. They are the
// first heroes in the bag.
void updateHeroLevels() {
  constexpr int kHeroesWithPlayerLevel = 7;
  for (int slot = 0; slot < kHeroesWithPlayerLevel; ++slot) {
    if (Data::CHero* hero = g_player.GetBag().getHero(slot)) hero->SetLevel(g_player.level);
  }
}

// Updates the markers for better equipment, because the lead hero may be able to wear further pieces with a new level.
void updateEquipmentMarkers() {
  for (const auto& [uid, piece] : g_player.GetObjects(Data::EType::Equip)) {
    Data::UpdateBlink(static_cast<const Data::CEquip&>(*piece));
  }
}

void readLevel(Net::Reader& in) {
  const uint16_t formerLevel = g_player.level;  // 0 before the login
  const uint16_t newLevel = in.U16();
  const bool hasRisen = formerLevel != 0 && formerLevel < newLevel;
  if (hasRisen) flashNewLevel();

  g_player.SetLevel(newLevel);
  g_player.experience = in.U32();
  g_player.vipLevel = in.U8();
  updateHeroLevels();
  if (hasRisen) updateEquipmentMarkers();
}

// Handles new values of the player. The first byte of the message says which group of values follows.
void Recv_NGL_EVFRESH(Net::Reader& in) {
  enum Content : uint8_t { Currencies = 0, LineupSlots = 3, Points = 4, Level = 5 };
  const uint8_t content = in.U8();
  in.Skip(4);  // unused
  switch (content) {
    case Currencies:
      readCurrencies(in);
      break;
    case LineupSlots:
      readLineupSlots(in);
      break;
    case Points:
      readPoints(in);
      break;
    case Level:
      readLevel(in);
      break;
    default:
      break;
  }
}

// --- Realm stars: the player buys them for slots of the lineup, and the heroes in these slots get bonuses ---

void setStars(uint8_t slot, uint8_t stars) {
  // The hero in the slot loses the bonuses of the former stars, and then gets the bonuses of the new ones.
  Data::CHero* hero = g_player.GetHeroFromDisplayList(slot);
  if (hero) hero->SetHeroBattlePropValue(slot, Data::CHero::kSubtract);
  g_player.starLevels[slot] = stars;
  if (hero) hero->SetHeroBattlePropValue(slot, Data::CHero::kAdd);
}

// Handles the reply after the player has bought a star for a slot.
void Recv_NGL_Feed_Realm(Net::Reader& in) {
  constexpr uint8_t kLastSlot = 5, kMostStars = 10;
  const uint8_t slot = in.U8();
  const uint8_t stars = in.U8();
  const uint32_t pointsLeft = in.U32();
  if (slot > kLastSlot) Logger::LogError("Realm between 0-5");
  if (stars == 0 || stars > kMostStars) Logger::LogError("Star between 1-20");  // the text has a wrong limit

  // The client accepts 0 stars, although it has logged them as an error.
  const bool isAccepted = slot <= kLastSlot && stars <= kMostStars;
  if (isAccepted) {
    g_player.realmPoints = pointsLeft;
    setStars(slot, stars);
    if (auto* screen = findOpenScreen<CHeroJinjieDiLayer>()) screen->onRealmStarBought();
  }
  Sound::playEffect("sound/s_jihuo.mp3");
}

// --- Dungeons of the adventure hub ---

// Reads the player's progress in each dungeon. Dungeons are numbered from 1, so records with the number 0 are left out.
std::vector<SSCInstanceInfo> readDungeons(Net::Reader& in) {
  const uint8_t count = in.U8();
  auto dungeons = in.Records<SSCInstanceInfo>(count);
  std::erase_if(dungeons, [](const SSCInstanceInfo& dungeon) { return dungeon.number == 0; });
  return dungeons;
}

// Handles the player's progress in the dungeons of the rush river.
void Recv_NGL_LDLHInfo(Net::Reader& in) {
  for (const SSCInstanceInfo& dungeon : readDungeons(in)) {
    g_player.SetLDLHinfo(dungeon.number - 1u, dungeon);
  }
}

// Handles the player's progress in the dungeons of the valley.
void Recv_NGL_BaiHuaGuInfo(Net::Reader& in) {
  for (const SSCInstanceInfo& dungeon : readDungeons(in)) {
    g_player.SetBHGinfo(dungeon.number - 1u, dungeon);
  }
}

// --- Stamina and arena energy ---

// Handles stamina that the player has regained with time. Without this message, he would see only after the next login
// that he can sweep again.
void Recv_NGL_Recover(Net::Reader& in) {
  constexpr uint32_t kSecondsPerPoint = 240;
  const uint8_t gainedStamina = in.U8();
  if (gainedStamina == 0) return;
  g_player.secondsUntilStamina = kSecondsPerPoint;
  addClamped(g_player.stamina, gainedStamina);
}

// Handles the reply after the player has bought stamina or arena energy. The message contains only the number of
// today's energy purchases. The server sends new energy in another message, but the client must add new stamina itself.
void Recv_NGL_BuyTiliOrZhanli(Net::Reader& in) {
  constexpr int kStaminaPerPurchase = 50;
  g_player.energyPurchases = static_cast<uint8_t>(in.U32());

  const auto* refill = findRequestContext<Refill>();
  if (refill && *refill == Refill::Stamina) {
    ++g_player.staminaPurchases;
    addClamped(g_player.stamina, kStaminaPerPurchase);
  }
}

// --- The free meal, which the player can collect at noon and in the evening ---

// Handles the reply after the player has collected the meal.
void Recv_NGL_Eat_Chicken(Net::Reader& in) {
  constexpr uint32_t kEatenText = 558;
  const bool isEaten = in.I32() != 0;
  if (!isEaten) return;
  showTip(kEatenText);
  Data::g_events.CanEatChicken = false;
}

// Handles the message that says whether a meal is ready.
void Recv_NGL_Chicken_Status(Net::Reader& in) { Data::g_events.CanEatChicken = in.I32() != 0; }

// --- Counters of the day ---

// Handles the reply after the player has bought attempts at the bosses of chapters.
void Recv_NGL_BuyBossTime(Net::Reader& in) {
  Data::setBossAttempts(in.I8());
  g_player.bossAttemptsBought = in.U8();
}

// Handles the number of today's attribute trainings for silver.
void Recv_NGL_MatureTimes(Net::Reader& in) {
  constexpr uint16_t kMostPerDay = 500;
  g_player.silverTrainingsToday = std::min(in.U16(), kMostPerDay);
}

// Handles the number of today's exercises in the guild.
void Recv_NGL_AddExpTimes(Net::Reader& in) { g_player.exerciseTimes = in.U8(); }

// --- Messages that the client doesn't use ---

constexpr Handler Recv_NGL_Charge_Link = ignore;
constexpr Handler Recv_NGL_Version = ignore;
constexpr Handler Recv_NGL_Open_ActCode = ignore;
constexpr Handler Recv_NGL_AssistInfo = ignore;
constexpr Handler Recv_NGL_ServerInfo = ignore;

}  // namespace

void registerPlayerNumbers(MessageTable& table) {
  table.Register(15, Recv_NGL_EVFRESH);
  table.Register(17, Recv_NGL_Feed_Realm);
  table.Register(19, Recv_NGL_LDLHInfo);
  table.Register(20, Recv_NGL_BaiHuaGuInfo);
  table.Register(21, Recv_NGL_Recover);
  table.Register(22, Recv_NGL_BuyTiliOrZhanli);
  table.Register(25, Recv_NGL_Charge_Link);
  table.Register(26, Recv_NGL_Version);
  table.Register(30, Recv_NGL_Open_ActCode);
  table.Register(32, Recv_NGL_Eat_Chicken);
  table.Register(33, Recv_NGL_Chicken_Status);
  table.Register(35, Recv_NGL_BuyBossTime);
  table.Register(53, Recv_NGL_AssistInfo);
  table.Register(54, Recv_NGL_MatureTimes);
  table.Register(55, Recv_NGL_ServerInfo);
  table.Register(56, Recv_NGL_AddExpTimes);
}

}  // namespace Halvorn::GameNet
