#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/UI/Guild/GHChapterBattleLayer.h"
#include "Classes/UI/Guild/GHChapterRankLayer.h"
#include "Classes/UI/Guild/GHChapterResultLayer.h"

// Messages about the guild's dungeon: a part of main id 21. Each chapter of the dungeon has a boss, whom all members of
// the guild fight together.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united;

// Handles the list of open chapters, and the list of the player's own battles in them. Opens the popup of the dungeon
// if the player waits for it.
void Recv_NET_GS_Sociaty_CopyInfo(Net::Reader& in) {
  g_united.ClearUnitedChapter();
  g_united.ClearPlayerUChapters();

  const uint32_t chapterCount = in.U32();
  for (const _t_sociaty_copy& chapter : in.Records<_t_sociaty_copy>(chapterCount)) {
    g_united.addUnitedChapter(chapter);
  }
  const uint32_t playerChapterCount = in.U32();
  for (const _t_sociaty_player_copy& chapter : in.Records<_t_sociaty_player_copy>(playerChapterCount)) {
    g_united.addPlayerUChapter(chapter);
  }
  openIfAwaited<CGHChapterBattleLayer>();
}

// Handles the reply after the player has fought a boss.
void Recv_NET_GS_Sociaty_CopyChallenge(Net::Reader& in) {
  const uint32_t chapterId = in.U32();
  const uint32_t bossLife = in.U32();
  const uint32_t damage = in.U32();
  const uint32_t totalDamage = in.U32();  // the player's damage to this boss in all battles
  const uint32_t silver = in.U32();
  const uint32_t contribution = in.U32();

  if (_t_sociaty_copy* chapter = g_united.getUnitedChapter(chapterId)) chapter->bossLife = bossLife;
  if (_t_sociaty_player_copy* playerChapter = g_united.getPlayerUChapter(chapterId)) {
    ++playerChapter->attempts;
    playerChapter->damage = totalDamage;
  }
  openOrReplace<CGHChapterResultLayer>(CGHChapterResultLayer::Result{chapterId, damage, silver, contribution});
}

// Handles the reset of a chapter, for which the guild's fund has paid: the boss recovers, and the damage of each player
// counts from 0 again. The boss's new life arrives in another message, see Recv_NET_GS_Sociaty_BoardcastCopy.
void Recv_NET_GS_Sociaty_ResetCopy(Net::Reader& in) {
  const uint32_t chapterId = in.U32();
  if (_t_sociaty_player_copy* playerChapter = g_united.getPlayerUChapter(chapterId)) playerChapter->damage = 0;
}

// Handles the new state of a chapter, which the server sends to all members. The chapter can be new, because each
// killed boss opens the next chapter.
void Recv_NET_GS_Sociaty_BoardcastCopy(Net::Reader& in) {
  g_united.dungeonProgress = in.U32();
  const uint32_t chapterId = in.U32();
  const uint32_t bossLife = in.U32();
  const uint32_t secondsUntilRecovery = in.U32();

  if (!g_united.hasUnitedChapter(chapterId)) {
    g_united.addUnitedChapter({.chapterId = chapterId});
    // The record of the player's own battles has no chapter id. It belongs to this chapter by its place in the list.
    g_united.addPlayerUChapter({.attempts = 0, .damage = 0});
  }
  _t_sociaty_copy& chapter = *g_united.getUnitedChapter(chapterId);
  chapter.bossLife = bossLife;
  chapter.countdown = secondsUntilRecovery;
}

// Handles the ranking of the guild's members by their damage to a boss.
void Recv_NET_GS_Sociaty_PlayerRank(Net::Reader& in) {
  in.Skip(4);  // unused
  const uint32_t count = in.U32();
  g_guild.ChapterRanks = in.Records<_t_sociaty_player_rank>(count);
  openOrReplaceIfAwaited<CGHChapterRankLayer>();
}

}  // namespace

void registerGuildDungeon(MessageTable& table) {
  table.Register(17, Recv_NET_GS_Sociaty_CopyInfo);
  table.Register(18, Recv_NET_GS_Sociaty_ResetCopy);
  table.Register(19, Recv_NET_GS_Sociaty_CopyChallenge);
  table.Register(21, Recv_NET_GS_Sociaty_PlayerRank);
  table.Register(22, Recv_NET_GS_Sociaty_BoardcastCopy);
}

}  // namespace Halvorn::GameNet
