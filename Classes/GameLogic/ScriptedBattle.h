#pragma once

namespace Halvorn {
class CPlayBattle;
}

namespace Halvorn::Data {

class CBattleHeros;
struct CBattleData;

// Fills the record with the scripted opening battle of the configuration, as if the server had sent all of it.
void loadScriptedBattle(const CPlayBattle& script, CBattleData& record);

// Simulates the *guided duel*, the first duel in the arena, and fills the record with it. This duel belongs to the
// beginner's guide, and the servers have no record of it. Each hero attacks in turn, and the opponents do hardly any
// damage. The heroes themselves remain unchanged.
void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record);

}  // namespace Halvorn::Data
