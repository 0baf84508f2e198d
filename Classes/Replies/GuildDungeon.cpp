#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/UI/Guild/GHChapterBattleLayer.h"
#include "Classes/UI/Guild/GHChapterRankLayer.h"
#include "Classes/UI/Guild/GHChapterResultLayer.h"

// Main id 21: the guild's dungeon.
namespace Halvorn::GameNet {
namespace {

using Data::g_guild, Data::g_united;

void Recv_NET_GS_Sociaty_CopyInfo(Net::Reader& in) {
  g_united.ClearUnitedChapter();
  g_united.ClearPlayerUChapters();
  for (const _t_sociaty_copy& chapter : in.Records<_t_sociaty_copy>(in.U32())) {
    g_united.addUnitedChapter(chapter);
  }
  for (const _t_sociaty_player_copy& chapter : in.Records<_t_sociaty_player_copy>(in.U32())) {
    g_united.addPlayerUChapter(chapter);
  }
  openIfAwaited<CGHChapterBattleLayer>();
}

void Recv_NET_GS_Sociaty_CopyChallenge(Net::Reader& in) {
  const uint32_t id = in.U32(), life = in.U32(), damage = in.U32(), result = in.U32();
  const uint32_t silver = in.U32(), contribution = in.U32();
  if (_t_sociaty_copy* chapter = g_united.getUnitedChapter(id)) chapter->bossLife = life;
  if (_t_sociaty_player_copy* own = g_united.getPlayerUChapter(id)) {
    own->attempts++;
    own->value = result;
  }
  openOrReplace<CGHChapterResultLayer>(CGHChapterResultLayer::Result{id, damage, silver, contribution});
}

void Recv_NET_GS_Sociaty_ResetCopy(Net::Reader& in) {
  if (_t_sociaty_player_copy* own = g_united.getPlayerUChapter(in.U32())) own->value = 0;
}

// A beaten boss opens the next chapter.
void Recv_NET_GS_Sociaty_BoardcastCopy(Net::Reader& in) {
  g_united.dungeonProgress = in.U32();
  const uint32_t id = in.U32(), life = in.U32(), countdown = in.U32();
  if (!g_united.hasUnitedChapter(id)) {
    g_united.addUnitedChapter({.chapterId = id});
    g_united.addPlayerUChapter({});
  }
  _t_sociaty_copy& chapter = *g_united.getUnitedChapter(id);
  chapter.bossLife = life;
  chapter.countdown = countdown;
}

void Recv_NET_GS_Sociaty_PlayerRank(Net::Reader& in) {
  in.Skip(4);
  g_guild.ChapterRanks = in.Records<_t_sociaty_player_rank>(in.U32());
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
