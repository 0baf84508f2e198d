#include "Classes/UI/Equipment/EquipHorseLayer.h"

#include <algorithm>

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
constexpr uint32_t power = 145, lowLevel = 311, lowVip = 1098, qilin = 1177, eagle = 1417, needsLevel = 1181,
                   needsVip = 1182, activate = 1183, raise = 1184, needsIngots = 2193;
}

constexpr int kEagle = 16;  // from this level on

const CRideBaseData& mounts() { return tables().rideBaseData; }
const _SRideBaseData* rowOf(int level) {
  return level >= 1 && level <= mounts().size() ? mounts().GetSRideBaseData(level) : nullptr;
}

int powerOf(const _SRideBaseData* row) {
  int power = 0;
  for (size_t i = 0; row && i < row->bonuses.size(); ++i) {
    const int bonus = row->bonuses[i];
    power += i <= 3 ? 2 * bonus : i <= 6 ? 0 : i <= 8 ? bonus / 10 : bonus;
  }
  return power;
}

engine::Ref<engine::Label> write(const std::string& text, float x, float y, engine::Color color) {
  const auto label = engine::Label::create(text, "Song Bold", 17);
  label->setColor(color);
  label->setAnchor(0, 1);
  label->setPosition(x, y);
  return label;
}

}  // namespace

CEquipHorseLayer::CEquipHorseLayer() { onClick("OnBtn_Active_Click", &CEquipHorseLayer::OnBtn_Active_Click); }

void CEquipHorseLayer::updateLayer() {
  const int level = g_player.mountLevel;
  const _SRideBaseData *now = rowOf(level), *next = rowOf(level + 1);
  m_pHorse->setPicture(level >= kEagle ? "texture/picture/shendiao_bg.png" : "texture/picture/qilin_bg.png");
  m_pHorse->setGrey(level == 0);
  m_pTtfName->setText(GameString(level >= kEagle ? texts::eagle : texts::qilin));
  m_lbHorseLevel->setText(std::to_string(std::max(level, 1)));  // the one that he begins with
  m_pTtfZhanli->setText(formatText("%s %d", GameString(texts::power), powerOf(now)));
  m_pTtfHorseLevel->setText(formatText("%d/%d", level, mounts().size()));
  m_pProgressLevel->setPercent(100.0f * static_cast<float>(level) / static_cast<float>(mounts().size()));

  // Only what it gives, in two columns.
  m_pProps->removeAllChildren();
  const engine::Size size = m_pProps->size();
  int place = 0;
  for (size_t i = 0; i < std::size(_SRideBaseData{}.bonuses); ++i) {
    const int bonus = now ? now->bonuses[i] : 0, gain = next ? next->bonuses[i] - bonus : 0;
    if (bonus == 0 && gain == 0) continue;
    const float x = static_cast<float>(place % 2) * size.width / 2;
    const float y = size.height - static_cast<float>(place / 2) * 22;
    m_pProps->addChild(write(formatText("%s %d", GameString(propertyText(i)), bonus), x, y, onPaper::caption));
    if (gain) m_pProps->addChild(write(formatText("+%d", gain), x + 150, y, onPaper::good));
    ++place;
  }

  m_pActiveNode->setVisible(next != nullptr);
  isHighest->setVisible(!next);
  if (!next) return;
  setText(m_pTtfLevelLimit, texts::needsLevel, next->playerLevel);
  setGreenOrRed(m_pTtfLevelLimit, g_player.level >= next->playerLevel);
  m_pTtfVipLimit->setText(next->vipLevel ? gameText(texts::needsVip, next->vipLevel) : "");
  setGreenOrRed(m_pTtfVipLimit, g_player.vipLevel >= next->vipLevel);
  setText(m_pTtfCost, texts::needsIngots, next->price);
  setGreenOrRed(m_pTtfCost, hasIngots(next->price));
}

void CEquipHorseLayer::OnBtn_Active_Click() {
  const _SRideBaseData* next = rowOf(g_player.mountLevel + 1);
  if (isWaitingForReply() || !next) return;
  playClickSound();
  if (g_player.level < next->playerLevel) return showTip(texts::lowLevel);
  if (g_player.vipLevel < next->vipLevel) return showTip(texts::lowVip);
  if (!requireIngots(next->price)) return;
  showConfirmationBox({.text = gameText(g_player.mountLevel ? texts::raise : texts::activate, next->price),
                       .yes = GameNet::requestMountLevelUp});
}

}  // namespace Halvorn
