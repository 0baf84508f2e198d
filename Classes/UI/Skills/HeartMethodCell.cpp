#include "Classes/UI/Skills/HeartMethodCell.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <vector>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

constexpr const char* kIconFile = "texture/daoj/dj_0%d.png";

// The experience with which each level begins, counted from the first.
std::vector<int> levelsOf(const _HeartPracticeConfig& row) {
  std::vector<int> levels;
  const std::string_view text = row.levels;
  for (size_t begin = 0; begin < text.size();) {
    const size_t end = std::min(text.find(',', begin), text.size());
    int level = 0;
    std::from_chars(text.data() + begin, text.data() + end, level);
    levels.push_back(level);
    begin = end + 1;
  }
  return levels;
}

}  // namespace

namespace HeartMethods {

const _HeartPracticeConfig* rowOf(const GameNet::_SoulMethod& method) {
  return tables().heartPracticeData.GetHeartPracticeDataById(method.id);
}

const GameNet::_SoulMethod* find(uint64_t uid) {
  const auto& methods = Data::g_player.heartMethods;
  const auto found = std::ranges::find_if(methods, [&](const auto& method) { return method.uid == uid; });
  return found == methods.end() ? nullptr : &*found;
}

const GameNet::_SoulMethod* practised(uint64_t hero, uint8_t slot) {
  const auto& methods = Data::g_player.heartMethods;
  const auto found = std::ranges::find_if(
      methods, [&](const auto& method) { return hero && method.heroUid == hero && method.slot == slot; });
  return found == methods.end() ? nullptr : &*found;
}

std::string property(const _HeartPracticeConfig& row, int value) { return formatText(row.valueFormat, value); }

int experienceToRise(const GameNet::_SoulMethod& method) {
  const auto* row = rowOf(method);
  const std::vector<int> levels = row ? levelsOf(*row) : std::vector<int>{};
  return method.level >= 1 && method.level < std::min<size_t>(levels.size(), kHighestLevel)
             ? levels[method.level] - levels[method.level - 1]
             : 0;
}

int worth(const GameNet::_SoulMethod& method) {
  const auto* row = rowOf(method);
  if (!row) return 0;
  const std::vector<int> levels = levelsOf(*row);
  const int passed = method.level >= 1 && method.level <= levels.size() ? levels[method.level - 1] : 0;
  return row->convertedExperience + passed + static_cast<int>(method.experience);
}

}  // namespace HeartMethods

void HeartMethodCell::showMethod(const GameNet::_SoulMethod& method) {
  const auto* row = HeartMethods::rowOf(method);
  if (!row) return;
  m_pMethodIcon->setPicture(formatText(kIconFile, row->icon));
  m_pQuality->setPicture(g_QualityColorFile[row->quality]);
  m_pHeartName->setText(row->name);
  m_pHeartName->setColor(nameColor({.quality = row->quality}));
  m_pLevel->setText(formatText("LV.%d", +method.level));
  m_pPropertyName->setText(HeartMethods::property(*row, row->value + static_cast<int>(method.level) * row->growth));
}

}  // namespace Halvorn
