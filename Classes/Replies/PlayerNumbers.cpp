#include <algorithm>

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

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// --- The refresh: one message for most numbers, by type ---

void refreshCurrencies(Net::Reader& in) {
  in.Skip(4);
  g_player.silver = in.U32();
  g_player.ingots = in.U32();
  g_player.rechargeTotal = std::max(in.I32(), 0);
  g_player.glint = in.U32();
  g_player.exchangeableGlint = in.U32();
  const bool recharged = (in.U8() | in.U8()) != 0;
  const std::string order = in.Text(128);
  if (!recharged) return;
  Logger::LogInfo("refresh order=%s", order.c_str());
  analytics::reportChargeSuccess(order);
}

void refreshLineup(Net::Reader& in) {
  in.Skip(4);
  g_player.openLineupSlots = in.U8();
}

void refreshPoints(Net::Reader& in) {
  in.Skip(4);
  g_player.energy = in.U16();
  in.Skip(2);
  g_player.forgePoints = g_player.realmPoints = in.U32();
  g_player.honour = in.U32();
  g_player.smeltingPoints = in.I32();
  Data::setBossAttempts(in.I32());
  g_player.quickBattlesToday = in.U8();
  in.Skip(3);
  Data::g_united.contribution = in.U32();
  g_player.skillPoints = in.U32();
}

void refreshLevel(Net::Reader& in) {
  in.Skip(4);
  const uint16_t former = g_player.level, level = in.U16();
  const bool hasRisen = former != 0 && former < level;
  if (hasRisen) flashNewLevel();
  g_player.SetLevel(level);
  g_player.experience = in.U32();
  g_player.vipLevel = in.U8();
  constexpr int kGrowWithPlayer = 7;  // the lead hero and his partners, by their slots in the bag
  for (int slot = 0; slot < kGrowWithPlayer; ++slot) {
    if (Data::CHero* hero = g_player.GetBag().getHero(slot)) hero->SetLevel(level);
  }
  if (!hasRisen) return;
  for (const auto& [uid, piece] : g_player.GetObjects(Data::EType::Equip)) {
    Data::UpdateBlink(static_cast<const Data::CEquip&>(*piece));  // he may have grown into it
  }
}

void Recv_NGL_EVFRESH(Net::Reader& in) {
  switch (in.U8()) {
    case 0:
      refreshCurrencies(in);
      break;
    case 3:
      refreshLineup(in);
      break;
    case 4:
      refreshPoints(in);
      break;
    case 5:
      refreshLevel(in);
      break;
    default:
      break;
  }
}

// A star for one of the lineup's places. It counts for the hero who stands there.
void Recv_NGL_Feed_Realm(Net::Reader& in) {
  constexpr uint8_t kLastSlot = 5, kMostStars = 10;
  const uint8_t slot = in.U8(), stars = in.U8();
  const uint32_t points = in.U32();
  if (slot > kLastSlot) Logger::LogError("Realm between 0-5");
  if (stars == 0 || stars > kMostStars) Logger::LogError("Star between 1-20");
  if (slot <= kLastSlot && stars <= kMostStars) {
    Data::CHero* hero = g_player.GetHeroFromDisplayList(slot);
    if (hero) hero->SetHeroBattlePropValue(slot, Data::CHero::kSubtract);
    g_player.realmPoints = points;
    g_player.starLevels[slot] = stars;
    if (hero) hero->SetHeroBattlePropValue(slot, Data::CHero::kAdd);
    if (auto* chart = findOpenScreen<CHeroJinjieDiLayer>()) chart->realmFed();
  }
  Sound::playEffect("sound/s_jihuo.mp3");
}

// --- Single values ---

template <void (Data::CPlayer::*Store)(size_t, const SSCInstanceInfo&)>
void readDungeons(Net::Reader& in) {
  for (const SSCInstanceInfo& record : in.Records<SSCInstanceInfo>(in.U8())) {
    if (record.number > 0) (g_player.*Store)(record.number - 1u, record);
  }
}

void Recv_NGL_Recover(Net::Reader& in) {
  // So many points have come back. Between two logins nothing else would tell the player that he can sweep again.
  const uint8_t points = in.U8();
  if (points == 0) return;
  g_player.secondsUntilStamina = 240;
  addClamped(g_player.stamina, points);
}
// It names the purchases of energy, whichever of the two was bought. How much stamina there is in all, only a login
// tells.
void Recv_NGL_BuyTiliOrZhanli(Net::Reader& in) {
  g_player.energyPurchases = static_cast<uint8_t>(in.U32());
  const auto* bought = findRequestContext<Refill>();
  if (bought && *bought == Refill::Stamina) {
    constexpr int kBoughtAtOnce = 50;
    ++g_player.staminaPurchases;
    addClamped(g_player.stamina, kBoughtAtOnce);
  }
}
// Of numbers that this client has no use for: the recharge link, the app's version, gift codes, the assistant.
void readUnusedNumber(Net::Reader& in) { in.U32(); }

void Recv_NGL_Eat_Chicken(Net::Reader& in) {
  constexpr uint32_t kEaten = 558;
  if (in.I32() == 0) return;
  showTip(kEaten);
  Data::g_events.CanEatChicken = false;
}
void Recv_NGL_Chicken_Status(Net::Reader& in) { Data::g_events.CanEatChicken = in.I32() != 0; }

void Recv_NGL_BuyBossTime(Net::Reader& in) {
  Data::setBossAttempts(in.I8());
  g_player.bossAttemptsBought = in.U8();
}
void Recv_NGL_MatureTimes(Net::Reader& in) { g_player.silverTrainingsToday = std::min<uint16_t>(in.U16(), 500); }
void Recv_NGL_AddExpTimes(Net::Reader& in) { g_player.exerciseTimes = in.U8(); }

}  // namespace

constexpr Handler Recv_NGL_ServerInfo = ignore;

void registerPlayerNumbers(MessageTable& table) {
  table.Register(15, Recv_NGL_EVFRESH);
  table.Register(17, Recv_NGL_Feed_Realm);
  table.Register(19, readDungeons<&Data::CPlayer::SetLDLHinfo>);
  table.Register(20, readDungeons<&Data::CPlayer::SetBHGinfo>);
  table.Register(21, Recv_NGL_Recover);
  table.Register(22, Recv_NGL_BuyTiliOrZhanli);
  table.Register(25, readUnusedNumber);
  table.Register(26, readUnusedNumber);
  table.Register(30, readUnusedNumber);
  table.Register(32, Recv_NGL_Eat_Chicken);
  table.Register(33, Recv_NGL_Chicken_Status);
  table.Register(35, Recv_NGL_BuyBossTime);
  table.Register(53, readUnusedNumber);
  table.Register(54, Recv_NGL_MatureTimes);
  table.Register(55, Recv_NGL_ServerInfo);
  table.Register(56, Recv_NGL_AddExpTimes);
}

}  // namespace Halvorn::GameNet
