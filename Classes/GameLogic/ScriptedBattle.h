#pragma once

namespace Halvorn {
class CPlayBattle;
}

namespace Halvorn::Data {

class CBattleHeros;
struct CBattleData;

// Writes a battle of the configuration into the record, whole, as if the server had sent it.
void loadScriptedBattle(const CPlayBattle& script, CBattleData& record);

// The guided first fight in the arena, which no server knows: both sides strike in turn, and the opponents hardly hurt.
// The heroes themselves stay as they are.
void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record);

}  // namespace Halvorn::Data
