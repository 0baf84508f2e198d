#include "Classes/Base/Screens.h"

#include "Classes/UI/Guild/GHListLayer.h"
#include "Classes/UI/Guild/GHMainLayer.h"
#include "Classes/UI/Guild/GHRankListLayer.h"
#include "Classes/UI/Guild/GHTeamPlace.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr int guild = 944, guildRanking = 1843;
}

constexpr int kHubTab = 0;

}  // namespace

void registerGuildScreens() {
  Screens::add<CGHMainLayer>(Page::GuildHall, {.title = texts::guild, .tab = kHubTab});
  Screens::add<CGHListLayer>(Page::GuildList, {.title = texts::guild, .tab = kHubTab});
  // Nobody opens this page yet. Players see the ranking of guilds in CRankLayer.
  Screens::add<CGHRankListLayer>(Page::GuildRanks, {.title = texts::guildRanking, .tab = kHubTab, .back = Page::Hub});

  Screens::add<CGHTeamPlace>();  // part of other screens
}

}  // namespace Halvorn
