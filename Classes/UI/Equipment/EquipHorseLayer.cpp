#include "Classes/UI/Equipment/EquipHorseLayer.h"

#include <algorithm>
#include <array>
#include <string>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t combatPower = 145, levelTooLow = 311, vipLevelTooLow = 1098, qilin = 1177, neededLevel = 1181,
                   neededVipLevel = 1182, confirmFirstLevel = 1183, confirmNextLevel = 1184, eagle = 1417,
                   neededIngots = 2193;
}

// Number of properties that a mount can increase. The properties are numbered as in Data::EHeroProperty.
constexpr size_t kProperties = std::tuple_size_v<decltype(_SRideBaseData::bonuses)>;

int highestLevel() { return tables().rideBaseData.size(); }

// Returns a level of the mount, or null if there is no such level. Level 0 means that the player has no mount.
const _SRideBaseData* findLevel(int level) {
  const bool exists = level >= 1 && level <= highestLevel();
  return exists ? tables().rideBaseData.GetSRideBaseData(level) : nullptr;
}
const _SRideBaseData* findCurrentLevel() { return findLevel(g_player.mountLevel); }
const _SRideBaseData* findNextLevel() { return findLevel(g_player.mountLevel + 1); }

// Returns the combat power that an increase of a property gives.
int combatPowerOfBonus(size_t property, int bonus) {
  using enum Data::EHeroProperty;
  switch (property) {
    case PROPERTY_STRENGTH:
    case PROPERTY_AGILITY:
    case PROPERTY_INTELLIGENCE:
    case PROPERTY_STAMINA:
      return 2 * bonus;
    case PROPERTY_NOMINAL_HITTING:
    case PROPERTY_NOMINAL_LOW_ATTACK:
    case PROPERTY_NOMINAL_HIGH_ATTACK:
      return 0;  // the mount's power ignores these properties
    case PROPERTY_LIFE:
    case PROPERTY_ENERGY:
      return bonus / 10;
    default:
      return bonus;
  }
}

// Returns the combat power of the mount's level, or 0 without a mount.
int combatPowerOfLevel(const _SRideBaseData* level) {
  if (!level) return 0;
  int power = 0;
  for (size_t property = 0; property < kProperties; ++property) {
    power += combatPowerOfBonus(property, level->bonuses[property]);
  }
  return power;
}

// Returns the position of an entry in the list of bonuses, which has two columns. `listSize` is the size of the list.
engine::Point bonusPosition(int index, engine::Size listSize) {
  constexpr int kColumns = 2;
  constexpr float kRowHeight = 22;
  const int column = index % kColumns;
  const int row = index / kColumns;
  return {static_cast<float>(column) * listSize.width / kColumns,
          listSize.height - static_cast<float>(row) * kRowHeight};
}

// Creates a label whose upper left corner is at this position.
engine::Ref<engine::Label> createLabel(const std::string& text, engine::Point position, engine::Color color) {
  const auto label = engine::Label::create(text, "Song Bold", 17);
  label->setColor(color);
  label->setAnchor(0, 1);
  label->setPosition(position.x, position.y);
  return label;
}

}  // namespace

CEquipHorseLayer::CEquipHorseLayer() { onClick("OnBtn_Active_Click", &CEquipHorseLayer::OnBtn_Active_Click); }

// --- Showing the mount ---

void CEquipHorseLayer::updateLayer() {
  showMount();
  showBonuses();
  showNextLevel();
}

void CEquipHorseLayer::showMount() {
  constexpr int kFirstEagleLevel = 16;
  const int level = g_player.mountLevel;
  const bool isEagle = level >= kFirstEagleLevel;
  m_pHorse->setPicture(isEagle ? "texture/picture/shendiao_bg.png" : "texture/picture/qilin_bg.png");
  m_pHorse->setGrey(level == 0);
  m_pTtfName->setText(GameString(isEagle ? texts::eagle : texts::qilin));
  m_pTtfZhanli->setText(formatText("%s %d", GameString(texts::combatPower), combatPowerOfLevel(findCurrentLevel())));

  // Without a mount, the picture shows the mount of level 1, which the player can buy.
  m_lbHorseLevel->setText(std::to_string(std::max(level, 1)));
  m_pTtfHorseLevel->setText(formatText("%d/%d", level, highestLevel()));
  m_pProgressLevel->setPercent(100.0f * static_cast<float>(level) / static_cast<float>(highestLevel()));
}

// Lists the properties that the mount increases now or at the next level. Each entry shows the present bonus, and how
// much the next level adds to it.
void CEquipHorseLayer::showBonuses() {
  constexpr float kGainOffset = 150;  // points to the right of the bonus
  const _SRideBaseData* current = findCurrentLevel();
  const _SRideBaseData* next = findNextLevel();
  m_pProps->removeAllChildren();

  int shownCount = 0;
  for (size_t property = 0; property < kProperties; ++property) {
    const int bonus = current ? current->bonuses[property] : 0;
    const int gain = next ? next->bonuses[property] - bonus : 0;
    if (bonus == 0 && gain == 0) continue;

    const engine::Point position = bonusPosition(shownCount, m_pProps->size());
    const std::string bonusText = formatText("%s %d", GameString(propertyText(property)), bonus);
    m_pProps->addChild(createLabel(bonusText, position, onPaper::caption));
    if (gain != 0) {
      const engine::Point gainPosition{position.x + kGainOffset, position.y};
      m_pProps->addChild(createLabel(formatText("+%d", gain), gainPosition, onPaper::good));
    }
    ++shownCount;
  }
}

void CEquipHorseLayer::showNextLevel() {
  const _SRideBaseData* next = findNextLevel();
  m_pActiveNode->setVisible(next != nullptr);
  isHighest->setVisible(next == nullptr);
  if (!next) return;

  setText(m_pTtfLevelLimit, texts::neededLevel, next->playerLevel);
  setGreenOrRed(m_pTtfLevelLimit, g_player.level >= next->playerLevel);
  m_pTtfVipLimit->setText(next->vipLevel > 0 ? gameText(texts::neededVipLevel, next->vipLevel) : "");
  setGreenOrRed(m_pTtfVipLimit, g_player.vipLevel >= next->vipLevel);
  setText(m_pTtfCost, texts::neededIngots, next->price);
  setGreenOrRed(m_pTtfCost, hasIngots(next->price));
}

// --- Buying the next level ---

void CEquipHorseLayer::OnBtn_Active_Click() {
  const _SRideBaseData* next = findNextLevel();
  if (isWaitingForReply() || !next) return;
  playClickSound();
  if (g_player.level < next->playerLevel) return showTip(texts::levelTooLow);
  if (g_player.vipLevel < next->vipLevel) return showTip(texts::vipLevelTooLow);
  if (!requireIngots(next->price)) return;

  const bool hasMount = g_player.mountLevel > 0;
  const uint32_t question = hasMount ? texts::confirmNextLevel : texts::confirmFirstLevel;
  showConfirmationBox({.text = gameText(question, next->price), .yes = GameNet::requestMountLevelUp});
}

}  // namespace Halvorn
