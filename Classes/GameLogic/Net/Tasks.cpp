#include <algorithm>

#include "Classes/Base/RootScene.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Net/Player.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::GameNet {

namespace {

constexpr int kBattlePage = 20;

// How the battles of a chapter go, and the chests that the last one has found.
void Recv_NGL_TaskInfo(Net::Reader& in) {
  auto story = Data::CStory::ConstructStory(in.Read<SSCTaskInfo>());
  if (!story) return;
  const uint16_t chapter = story->GetId();
  if (const Data::CStory* former = Data::g_player.GetAStory(chapter)) Data::g_OldStory = former->info;
  Data::g_player.PutAStory(std::move(story));
  if (!Data::g_bIsBoss) Data::g_LastSelectChapter = chapter;
  Data::g_player.battleLoop = static_cast<uint8_t>(chapter);
  Data::g_player.storyProcess = std::max(Data::g_player.storyProcess, static_cast<uint8_t>(chapter));
  Data::g_vOpenBoxs = in.Records<_t_SOpenBoxInfo>(in.U16());
  // From now on the battles go on by themselves.
  Game::LoadInterface(kBattlePage);
}

}  // namespace

void registerTasks(Area& area) { area.Register(11, Recv_NGL_TaskInfo); }

}  // namespace Halvorn::GameNet
