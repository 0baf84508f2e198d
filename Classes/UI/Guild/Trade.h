#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/GuildTables.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

namespace Data {
class CHero;
}
struct _SBusinessSkillBase;
struct _SSociatyConvoyData;

// What the screens of the guild's trade share.

enum class TradeKind : uint8_t { Escort = 1, Herbs = 2 };
constexpr uint8_t numberOf(TradeKind kind) { return static_cast<uint8_t>(kind); }  // as tables and messages say it

std::string mapPicture(int map);
// The camp with one level more. None above the highest.
const _SSociatyConvoyData* nextCamp();
// Nobody sets out without one. If the guild has none, a tip says so.
bool hasCamp();
const _SBusinessSkillBase* tradeSkill(TradeKind kind);  // its row
bool canLearn(const Data::CHero& hero, TradeKind kind);
size_t qualityOf(const Data::CHero& hero, TradeKind kind);          // 0 before he has learnt it
std::string tradeQuality(const Data::CHero& hero, TradeKind kind);  // "入门"
std::string escortQuality(const Data::CHero& hero);                 // "入门押镖"
// Whether the hero has learnt enough for that map. If not, a tip says so.
bool mayWork(const Data::CHero& hero, TradeKind kind, int map);

// The seconds until somebody is back, and in words; dashes when it is time.
int64_t secondsLeft(int map, uint32_t elapsed);
std::string timeToGo(int64_t seconds);

// One of the player's own, among those under way.
bool isOwn(const GameNet::_SCConvoyTeamInfo& team);
// With every few VIP levels one escort more.
bool mayLeadAnother();
// The escort that the player's hero in that slot of the bag leads or helps; none while he is at home.
GameNet::_SCConvoyTeamInfo* escortOf(int slot);

// The heroes that can gather herbs, by id; 1000 for each that the player cannot have yet.
std::vector<uint16_t> GetCaiyaoHeroVec();
bool hasGatherer();

// What a trip has brought, in as many lines as a report has.
struct TradeReport {
  uint16_t hero = 0;
  TradeKind kind = TradeKind::Escort;
  uint32_t seconds = 0;
  uint8_t former = 0, level = 0;  // of the hero's skill, before and from now on
  std::vector<GameNet::_RewardBase> rewards;
  std::string attacks;  // "name#..#0 when it was repelled, else 1#loot|..."
};
std::string linesOf(const TradeReport& report);

// A place in an escort: the hero, and whose he is.
class CGHTeamPlace : public CGameLayer {
 public:
  CGHTeamPlace();
  void show(const GameNet::_SConvoyMember& member, const std::string& whenFree = "");
  void onTap(std::function<void()> tapped) { tapped_ = std::move(tapped); }  // while it is free

 private:
  Part<engine::Node> head{this, "head"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> status{this, "status"};
  std::function<void()> tapped_;
};

// --- Ways into the trade. A tip says why one is closed.

void openTradeMain();
void openTradeSkills();
void openEscort();          // the player's own, or a new one
void openEscort(int slot);  // of the hero in that slot of the bag
void openRobbery();
bool openHerbs(size_t slot = 0);  // of the camp, or of the first hero who can gather them
void raiseCamp();

}  // namespace Halvorn
