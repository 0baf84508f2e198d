#pragma once

namespace Halvorn {
class CPlayBattle;
}

namespace Halvorn::Data {

struct CBattleData;

// Writes a battle of the configuration into the record, whole, as if the server had sent it.
void LoadPlayBattle(const CPlayBattle& script, CBattleData& record);

}  // namespace Halvorn::Data
