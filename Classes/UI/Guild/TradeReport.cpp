#include "Classes/UI/Guild/TradeReport.h"

#include <algorithm>
#include <cstdlib>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t silver = 498, gained = 777, skillLevel = 1409, ingots = 1410, skillLevelsGained = 1411,
                   robberRepelled = 1412, robbed = 1413, duration = 1415;
}

// --- Lines of the report ---
// Each function returns one line, or "" for an unknown hero, an unknown reward or an incomplete attack.

std::string heroLine(uint16_t heroId) {
  const auto* row = tables().heroBaseDataList.GetHeroBaseByID(heroId);
  if (!row) return "";
  // The lead hero has the player's name, which the table doesn't contain.
  const Data::CHero* hero = Data::g_player.GetHeroById(heroId);
  return hero ? hero->GetItemName() : row->name;
}

std::string rewardLine(const GameNet::_RewardBase& reward) {
  const std::string count = "*" + std::to_string(reward.count);
  if (reward.kind == Thing::Ingots) return GameString(texts::ingots) + count;
  if (reward.kind == Thing::Silver) return GameString(texts::silver) + count;
  if (reward.kind != Thing::Item) return "";

  const auto* item = tables().itemBaseDataList.GetItemBaseByID(reward.id);
  return item ? GameString(texts::gained) + std::string(item->name) + count : "";
}

// Cuts a text at a separator. An empty part at the end is left out.
std::vector<std::string> split(const std::string& text, char separator) {
  std::vector<std::string> parts;
  size_t begin = 0;
  while (begin < text.size()) {
    const size_t end = std::min(text.find(separator, begin), text.size());
    parts.push_back(text.substr(begin, end - begin));
    begin = end + 1;
  }
  return parts;
}

// `attack` is one of the attacks in TradeReport::attacks.
std::string attackLine(const std::string& attack) {
  enum Field : size_t { RobberName = 0, Success = 2, Loot = 3 };
  const std::vector<std::string> fields = split(attack, '#');
  if (fields.size() <= Success) return "";
  const std::string& robber = fields[RobberName];
  const bool isSuccessful = std::atoi(fields[Success].c_str()) != 0;
  // The text about a successful robbery contains the loot. Without loot, the report says that the robber was repelled.
  const bool hasLoot = fields.size() > Loot;
  if (isSuccessful && hasLoot) return gameText(texts::robbed, robber, fields[Loot]);
  return gameText(texts::robberRepelled, robber);
}

// Returns all lines of the report. None of them is empty.
std::vector<std::string> reportLines(const TradeReport& report) {
  const auto* skill = findTradeSkill(report.kind);

  std::vector<std::string> lines;
  lines.push_back(heroLine(report.heroId));
  if (skill && report.kind == TradeKind::Escort) {
    lines.push_back(gameText(texts::skillLevel, report.formerSkillLevel, skill->name));
  }
  lines.push_back(GameString(texts::duration) + formatTripTime(report.duration));
  for (const GameNet::_RewardBase& reward : report.rewards) {
    lines.push_back(rewardLine(reward));
  }
  if (skill && report.newSkillLevel > report.formerSkillLevel) {
    lines.push_back(gameText(texts::skillLevelsGained, skill->name, report.newSkillLevel - report.formerSkillLevel));
  }
  for (const std::string& attack : split(report.attacks, '|')) {
    lines.push_back(attackLine(attack));
  }
  std::erase(lines, "");
  return lines;
}

}  // namespace

std::string formatReport(const TradeReport& report) {
  constexpr size_t kMostLines = 14;
  std::vector<std::string> lines = reportLines(report);
  if (lines.size() > kMostLines) lines.resize(kMostLines);

  std::string text;
  for (const std::string& line : lines) {
    if (!text.empty()) text += "\n";
    text += line;
  }
  return text;
}

}  // namespace Halvorn
