#include "Classes/NetWork/MessageTables.h"

#include "Classes/NetWork/GameNetManager.h"

namespace Halvorn::GameNet {
namespace {

// The table of each main id. The columns are the arguments of the constructor: the main id, the number of slots, the
// text that is logged if a handler's sub id is too high, and the first sub id if it isn't 0.
MessageTable tables[] = {
    {1, 9, "RegisterNet_LS_Login InId<NLL_Max"},                                // the login server's messages
    {2, 97, "RegisterNet_GS_Login InId<NGL_Max"},                               // login and much else
    {3, 6, "RegisterNet_GS_GM InId<NET_GS_GM_MAX"},                             // game masters
    {4, 17, "RegisterNet_GS_EQUIP InId<NGE_EQUIP_MAX"},                         // equipment
    {5, 13, "RegisterNet_GS_Hero InId<NGH_Hero_Mature_Max"},                    // heroes
    {6, 9, "RegisterNet_GS_SKILL InId<NGL_Max"},                                // skills
    {7, 4, "RegisterNet_GS_BUFF InId<NET_GS_BUFF_MAX"},                         // states of heroes in battles
    {8, 22, "RegisterNet_GS_BATTLE InId<NET_GS_BATTLE_MAX"},                    // battles
    {9, 3, "RegisterNet_GS_ITEM InId<NEI_ITEM_MAX"},                            // items
    {10, 11, "RegisterNet_GS_RANK InId<NGL_Max"},                               // arena and rankings
    {11, 10, "RegisterNet_GS_Activy InId<NET_GS_ACTIVY_MAX"},                   // dungeons and dreamland
    {12, 35, "RegisterNet_GS_SHOP InId<NGL_Max"},                               // shops and recharges
    {13, 3, "RegisterNet_GS_Chat InId<NET_GS_CHAT_MAX"},                        // chat
    {14, 8, "RegisterNet_GS_REWARD InId<NGL_Max"},                              // daily tasks and gift codes
    {15, 5, "RegisterNet_GS_Oper InId<NET_GS_Oper_MAX"},                        // races
    {16, 5, "RegisterNet_GS_MAIL InId<NGL_Max"},                                // mail
    {17, 5, "RegisterNet_GS_INVATE InId<NET_GS_INVATE_MAX"},                    // invitations
    {18, 8, "RegisterNet_GS_RedPackage InId<NGL_Max"},                          // red packets
    {19, 7, "RegisterNet_GS_WorldBoss InId<NET_GS_WorldBoss_MAX"},              // world bosses
    {20, 3, "RegisterNet_GS_Heraldry InId<NET_GS_Heraldry_MAX", 1},             // heraldry exchange
    {21, 26, "RegisterNet_GS_SOCIATY InId<NET_GS_Sociaty_MAX", 1},              // guilds
    {22, 4, "RegisterNet_GS_Acupoint InId<NET_GS_Acupoint_MAX", 1},             // acupoints
    {23, 6, "RegisterNet_GS_Lottery InId<NET_GS_Lottery_MAX", 1},               // turntable
    {24, 7, "RegisterNet_GS_BusinessSkill InId<NET_GS_Business_Skill_MAX", 1},  // trade skills and herb trips
    {25, 13, "RegisterNet_GS_Convoy InId<Net_GS_Convoy_Max", 1},                // escorts and robberies
};

}  // namespace

void initializeGameMsgTypeHandle(std::initializer_list<TableInitializer> initializers) {
  if (!g_GameNetManager) return;
  for (MessageTable& table : tables) {
    table.Clear();
    g_GameNetManager->RegisterNetMsgProc(table.mainId(), &table);
    for (const auto& [mainId, initialize] : initializers) {
      if (mainId == table.mainId()) initialize(table);
    }
  }
}

}  // namespace Halvorn::GameNet
