// What the battle screen tells in words: the encounter, each blow, and what the battle brought.
#include <algorithm>
#include <climits>

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Arena/SeasonTables.h"
#include "Classes/UI/Battle/BattleEndLayer.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/NextBattle.h"

namespace Halvorn {
namespace {

using Data::Against;
using Data::g_player;

namespace texts {
constexpr uint32_t won = 1077, lost = 2238, lostWithAdvice = 1078;
constexpr uint32_t meets = 2101, meetsLevel = 2102, life = 2103;
constexpr uint32_t silverName = 199, ingotName = 200;
constexpr uint32_t bagFull = 2181;
constexpr uint32_t scoreWon = 1528, scoreLost = 1530, honour = 1529, forgePoints = 671;
}  // namespace texts

// The stage that a noble house's battle has opened shows when the battle is over.
void takeNobleProgress() {
  // A positive value means progress is waiting. The reset to -1 below makes every later call
  // return here until a new value arrives.
  if (Data::g_campaign.iTempMingmenMaxID <= 0) return;
  const auto stages = static_cast<int16_t>(tables().nobleBattleData.GetNobleBattleSize());
  // This must be compared before the value is capped. With 10 stages, a waiting 11 sets the flag,
  // and the highest open stage becomes 10; a waiting 10 gives the same stage without the flag.
  if (Data::g_campaign.iTempMingmenMaxID > stages) Data::g_campaign.isPassNobleBattle = true;
  g_player.highestOpenNobleStage = static_cast<uint16_t>(std::min(Data::g_campaign.iTempMingmenMaxID, stages));
  g_player.nobleStagesDoneToday = std::exchange(Data::g_campaign.iTempMingmenRecord, 0);
  Data::g_campaign.iTempMingmenMaxID = -1;
}

// Called only for a victory over monsters, so a lost story battle never moves the player forward.
void takeStoryProgress(const Data::CBattleData& battle) {
  if (!battle.isStory()) return;
  g_player.SetStoryProcess(battle.info);
  // No other chapter tells that the last boss has fallen.
  const int next = battle.info.chapterId + 1;
  // The new chapter number is set only where the table has no such chapter. If 12 is the last one,
  // beating its boss stores 13, a number without a row that stands for "all done"; a boss of
  // chapter 5 changes nothing here, because chapter 6 exists.
  if (battle.isBoss() && !tables().chapterBaseDataList.GetChapterBaseByID(next)) {
    g_player.highestOpenChapter = static_cast<uint8_t>(next);
  }
}

}  // namespace

// Another player's team gets a single line with the name of its first present fighter. Monsters
// get a line each, with level and life, so the loop goes on for them.
void CBattleLayer::tellEncounter() {
  for (int place = 0; place < kFightersOnASide; ++place) {
    const Fighter& enemy = playback_.fighter({Side::Right, place});
    if (!enemy.present) continue;
    if (against_ != Against::Monsters) {
      log_->add({{GameString(texts::meets)}, {enemy.name, colours::cyan}});
      return;
    }
    log_->add({{gameText(texts::meetsLevel, enemy.level)},
               {enemy.name, colours::cyan},
               {gameText(texts::life, enemy.maxLife)}});
  }
}

void CBattleLayer::tellAction(FighterId who, const Data::BattleAction& action, int round) {
  const Fighter& actor = playback_.fighter(who);
  const auto* skill = action.head.skillId ? tables().skillBaseData.GetSkillBaseDataByID(action.head.skillId) : nullptr;

  // One action becomes one log line: the round, a sentence for the attack, then up to two clauses
  // for those who were hit. The lambda below appends to this same line.
  LogLine line{{formatText("[%d]", round), colours::orange}};
  // The table's sentences leave room for names and numbers.
  const auto say = [&](const SBattleDesc* sentence, const Data::BattleTarget& hit) {
    enum Code { Actor = 1, Target = 2, Damage = 3, Value = 4, Skill = 5 };
    // The sign is dropped because the sentences carry the meaning. Widening to 64 bits first keeps
    // the absolute value of the lowest 32-bit number from overflowing.
    const std::string value = formatText("%d", std::abs(int64_t{hit.value}));
    if (!sentence) return;
    // Each part is a piece of text followed by a code for what to insert after it. The text is
    // added before the code is tested, so the closing part with code 0 can still bring the last
    // words.
    for (const SBattleDesc::Part& part : sentence->parts) {
      if (part.text[0]) line.push_back({part.text});
      if (part.code == 0) return;
      if (part.code == Actor) line.push_back({actor.name, colours::magenta});
      if (part.code == Target) line.push_back({playback_.fighter(playback_.fighterOf(hit.slot)).name, colours::cyan});
      // Bit 0 of the flags changes only how damage looks: a value of -120 reads "120!" in yellow
      // with the bit and "120" in red without it. The code Value ignores the bit and is always
      // red.
      if (part.code == Damage && hit.flags & 1) line.push_back({value + "!", colours::yellow});
      if ((part.code == Damage && !(hit.flags & 1)) || part.code == Value) line.push_back({value, colours::red});
      if (part.code == Skill && skill) line.push_back({skill->name, colours::green});
    }
  };

  const int targets = action.targetCount();
  // An action without targets is told as if the actor were its own target, with the change of his
  // own life as the value. The sentence thus has a valid slot and number to fill in.
  const Data::BattleTarget first =
      targets > 0 ? action.targets[0] : Data::BattleTarget{action.head.slot, 0, action.head.actorLifeChange};
  // An id that the skill table doesn't know leaves the skill null, so it is told as a plain
  // attack. Attack kinds count from 1 and the sentences from 0; the lower bound sends kind 0 to
  // the first group as well.
  say(skill ? tables().skillDescData.GetRandSkillDescData(action.head.skillId)
            : tables().attackDescData.GetRandAtkDescData(static_cast<uint32_t>(std::max(actor.attackKind - 1, 0))),
      first);
  enum Outcome { Hit = 0, NoDamage = 1, HitToo = 2 };
  constexpr int kDamage = 1;
  const bool hurts = !skill || skill->effectKind == kDamage;
  // More than two targets would make the line too long to read, so the rest go untold. Skills
  // whose effect isn't damage get no such clause.
  for (int i = 0; i < std::min(targets, 2) && hurts; ++i) {
    const Data::BattleTarget& target = action.targets[static_cast<size_t>(i)];
    line.push_back({"，"});
    // A value of 0 takes the sentence for no damage, whichever target it is. Otherwise the first
    // target gets Hit and the second HitToo.
    say(tables().attackDescData.GetRandDefDescData(target.value == 0 ? NoDamage : i == 0 ? Hit : HitToo), target);
  }
  line.push_back({"。"});
  log_->add(line);
}

// --- The end ---

void CBattleLayer::BattleEnd() {
  // Playback and field come to rest before the outcome is told. Victory and defeat share this
  // path, and it closes with CheckBattleStatus, as the early return for a replay does.
  playback_.stop();
  field_->calm();
  cycle_ = Cycle::Waiting;
  const bool won = playback_.record().result != 0;
  // The server has given it, whatever the battle was.
  const std::vector<LogLine> loot = collect(std::exchange(loot_, {}), Data::g_campaign.vOpenBoxs);
  Data::g_battle.usedPendingDrops.clear();
  // A replay stops here, before any progress, reward or request, so watching a battle again can't
  // count twice. The exchange clears the flag, so the next battle counts as a real one. The loot
  // has already been taken out of its list by then.
  if (std::exchange(isReplay_, false)) return CheckBattleStatus();
  log_->add({{GameString(won ? texts::won : texts::lostWithAdvice)}});
  // This runs after a defeat too; only the waiting stage decides whether anything is taken over.
  takeNobleProgress();
  const bool isAsked =
      against_ == Against::Monsters ? Data::g_battle.queue.current() != nullptr : against_ != Against::Masters;
  // Battles against monsters are announced only if the queue has a current entry, and those
  // against Masters not at all, since they have their own closing popup.
  if (isAsked) tellWhoWon(won);
  if (won) tellVictory(loot);
  BtnTipBlink(won);
  // Unlike the rewards, this is reported for a lost boss battle as well.
  if (playback_.record().isBoss()) onBossBattleEnded(playback_.record().info.chapterId, won);
  if (against_ == Against::OtherServer) tellDuel(won);
  if (against_ == Against::ArenaOpponent) returnToArena();
  if (against_ == Against::Masters && Game::shownPageId() == Page::Battle) openPopup<CBattleEndLayer>();

  if (Data::g_battle.queue.isFighting<Data::SeasonDuel>()) GameNet::Request(2, 81).Send();
  // The flag is cleared as it is read, so one such battle sends the request only once.
  if (std::exchange(Data::g_battle.isReinBattleBegin, false)) GameNet::Request(2, 90).Send();
  NextBattle::end();
  CheckBattleStatus();
  Game::g_RootScene->updateScreens();  // what the battle has opened or used up
}

// Wherever the player is: what he has asked for goes on behind every page.
void CBattleLayer::tellWhoWon(bool won) {
  int first = 0;  // a boss stands behind empty places
  while (first < kFightersOnASide - 1 && !playback_.fighter({Side::Right, first}).present) {
    ++first;
  }
  const std::string& opponent = playback_.fighter({Side::Right, first}).name;
  // This tip uses the short text for a defeat; the one with advice goes to the log. If no opponent
  // is present, the search has stopped at the last place, so the index stays valid.
  ShowSystemTips(formatText("%s：%s", GameString(won ? texts::won : texts::lost), opponent));
  if (against_ == Against::Monsters) return;
  log_->add({{formatText(" %s*%d", GameString(texts::forgePoints), duelPointsOf(won)), colours::green}});
}

void CBattleLayer::tellVictory(const std::vector<LogLine>& loot) {
  if (Data::g_battle.queue.isFighting<Data::BossBattle>()) Sound::playEffect("sound/battle_effect/win_boss.mp3");
  // A step of the clearance reward that waited for this victory. Chapters open with ordinary battles, too.
  if (Data::g_campaign.pTempNum) g_player.clearanceReached = std::exchange(Data::g_campaign.pTempNum, 0);
  // The record still belongs to the finished battle here, and its chapter and mission are needed
  // both for this and for the rewards below.
  if (against_ == Against::Monsters) takeStoryProgress(playback_.record());
  if (against_ == Against::Escort) tellRobbery();
  // The mission's rewards, prizes and boxes belong to battles against monsters; other victories
  // end here and leave those lists untouched.
  if (against_ != Against::Monsters) return;
  tellRewards();
  for (const LogLine& line : loot) {
    log_->add(line);
  }
  // The exchange empties the shared list while the loop walks over the old content, so the next
  // victory doesn't tell these prizes again. The boxes below work the same way.
  for (const GameNet::_t_SDropItemInfo& prize : std::exchange(Data::g_battle.prize, {})) {
    log_->add(dropLine(prize));
  }
  for (const GameNet::_t_SOpenBoxInfo& box : std::exchange(Data::g_campaign.vOpenBoxs, {})) {
    // A box may yield an empty line, which would otherwise show as a gap in the log.
    if (const LogLine line = boxLine(box); !line.empty()) log_->add(line);
  }
  if (!Data::hasRoomForEquipment()) log_->add({{GameString(texts::bagFull), colours::red}});
  Data::takeDeferredBossAttempt();
}

void CBattleLayer::tellRewards() {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(playback_.record().info.missionId);
  // Without a row for the mission neither experience nor silver is told.
  if (!mission) return;
  log_->add(experienceLine(mission->experience));
  log_->add(silverLine(mission->silver));
}

// What the robbed escort had with it.
void CBattleLayer::tellRobbery() {
  for (const GameNet::_RewardBase& loot : Data::g_guild.PlunderDrops) {
    const auto* item = tables().itemBaseDataList.GetItemBaseByID(loot.id);
    // Silver and ingots need no table row. An item does, and loot with an unknown id or of another
    // kind is passed over.
    if (loot.kind == Thing::Silver || loot.kind == Thing::Ingots) {
      const bool ingots = loot.kind == Thing::Ingots;
      // The unary plus promotes a count of a narrow integer type to int before it is formatted.
      log_->add({{formatText(" %s*%d", GameString(ingots ? texts::ingotName : texts::silverName), +loot.count),
                  ingots ? colours::yellow : colours::green}});
    } else if (loot.kind == Thing::Item && item) {
      log_->add({{formatText(" %s*%d", item->name, +loot.count), colours::yellow}});
    }
  }
}

// The ladder has changed, and who has watched the fight wants to see it.
void CBattleLayer::returnToArena() {
  if (Game::shownPageId() == Page::Battle) return Game::OpenInterface(Page::Arena);
  // On any other page the player stays where he is, and only this request goes out.
  GameNet::Request(10, 1).Send();
}

// What a duel between servers changes, by the player's group and score.
void CBattleLayer::tellDuel(bool won) {
  const VM::ExcelRow* grade = seasonGrade(Data::g_arena.PVPInfo.group, Data::g_arena.PVPInfo.score);
  const auto tell = [&](uint32_t text, const char* column) {
    // A loss can't take more than the player has: with a score of 5 and a "loseDecScore" of 12,
    // the log tells 5. Gains and honour have no such limit.
    const int most = text == texts::scoreLost ? static_cast<int>(Data::g_arena.PVPInfo.score) : INT_MAX;
    // Without a matching grade the change is 0, and a change of 0 adds no line.
    const int change = grade ? std::min(grade->QueryInt(column), most) : 0;
    if (change != 0) log_->add({{formatText(" %s*%d", GameString(text), change), colours::green}});
  };
  tell(won ? texts::scoreWon : texts::scoreLost, won ? "winAddScore" : "loseDecScore");
  tell(texts::honour, won ? "winAddHonor" : "loseDecHonor");
}

}  // namespace Halvorn
