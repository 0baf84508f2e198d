#include "Classes/NetWork/MessageTables.h"

#include "Classes/NetWork/GameNetManager.h"

namespace Halvorn::GameNet {
namespace {

// Main id, slots for sub ids, what is logged when a handler finds no slot, and the first sub id when that isn't 0.
MessageTable tables[] = {
    {1, 9, "RegisterNet_LS_Login InId<NLL_Max"},
    {2, 97, "RegisterNet_GS_Login InId<NGL_Max"},
    {3, 6, "RegisterNet_GS_GM InId<NET_GS_GM_MAX"},
    {4, 17, "RegisterNet_GS_EQUIP InId<NGE_EQUIP_MAX"},
    {5, 13, "RegisterNet_GS_Hero InId<NGH_Hero_Mature_Max"},
    {6, 9, "RegisterNet_GS_SKILL InId<NGL_Max"},
    {7, 4, "RegisterNet_GS_BUFF InId<NET_GS_BUFF_MAX"},
    {8, 22, "RegisterNet_GS_BATTLE InId<NET_GS_BATTLE_MAX"},
    {9, 3, "RegisterNet_GS_ITEM InId<NEI_ITEM_MAX"},
    {10, 11, "RegisterNet_GS_RANK InId<NGL_Max"},
    {11, 10, "RegisterNet_GS_Activy InId<NET_GS_ACTIVY_MAX"},
    {12, 35, "RegisterNet_GS_SHOP InId<NGL_Max"},
    {13, 3, "RegisterNet_GS_Chat InId<NET_GS_CHAT_MAX"},
    {14, 8, "RegisterNet_GS_REWARD InId<NGL_Max"},
    {15, 5, "RegisterNet_GS_Oper InId<NET_GS_Oper_MAX"},
    {16, 5, "RegisterNet_GS_MAIL InId<NGL_Max"},
    {17, 5, "RegisterNet_GS_INVATE InId<NET_GS_INVATE_MAX"},
    {18, 8, "RegisterNet_GS_RedPackage InId<NGL_Max"},
    {19, 7, "RegisterNet_GS_WorldBoss InId<NET_GS_WorldBoss_MAX"},
    {20, 3, "RegisterNet_GS_Heraldry InId<NET_GS_Heraldry_MAX", 1},
    {21, 26, "RegisterNet_GS_SOCIATY InId<NET_GS_Sociaty_MAX", 1},
    {22, 4, "RegisterNet_GS_Acupoint InId<NET_GS_Acupoint_MAX", 1},
    {23, 6, "RegisterNet_GS_Lottery InId<NET_GS_Lottery_MAX", 1},
    {24, 7, "RegisterNet_GS_BusinessSkill InId<NET_GS_Business_Skill_MAX", 1},
    {25, 13, "RegisterNet_GS_Convoy InId<Net_GS_Convoy_Max", 1},
};

}  // namespace

void initializeGameMsgTypeHandle(std::initializer_list<MessageHandlers> handlers) {
  if (!g_GameNetManager) return;
  for (MessageTable& table : tables) {
    table.Clear();
    g_GameNetManager->RegisterNetMsgProc(table.mainId(), &table);
    for (const auto& [mainId, initialize] : handlers) {
      if (mainId == table.mainId()) initialize(table);
    }
  }
}

}  // namespace Halvorn::GameNet
