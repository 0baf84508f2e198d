#pragma once

namespace Halvorn {
class CPlayBattle;
}

namespace Halvorn::Data {

class CBattleHeros;
struct CBattleData;

// Fills the record with the scripted battle of the configuration, as if the server had sent all of it.
void loadScriptedBattle(const CPlayBattle& script, CBattleData& record);

// Fills the record with a simulated duel: the first fight in the arena, which is part of the beginner's guide and is
// unknown to the servers. Both sides attack in turn, and the opponents do hardly any damage. The heroes themselves
// don't change.
void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record);

}  // namespace Halvorn::Data
