#include "Classes/UI/Heroes/HeroInfoLayer.h"

#include <algorithm>
#include <cmath>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/UI/Heroes/PartnerPanel.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {
namespace {

using Data::g_player;
using enum Data::EHeroProperty;

constexpr engine::Color kName = onPaper::caption, kNumber = onPaper::good, kTitle = onPaper::value;

// Writes lines from the top down, each of pieces side by side.
class Lines {
 public:
  explicit Lines(engine::Node& paper) : paper_(paper) {}

  Lines& title(const std::string& text) { return line(8, 22, text, kTitle); }
  Lines& name(const std::string& text) { return line(24, 17, text + "：", kName); }
  Lines& further() { return line(96, 17, "", kName); }
  Lines& add(const std::string& text, engine::Color color = kNumber) {
    constexpr float kPaper = 370;
    const auto label = engine::Label::create(text, "Song Bold", size_);
    label->setColor(color);
    label->setAnchor(0, 1);
    label->setPosition(x_, -top_);
    shrinkToWidth(label, kPaper - x_);
    paper_.addChild(label);
    x_ += label->size().width * label->scaleX() + 4;
    bottom_ = std::max(bottom_, top_ + label->size().height);
    return *this;
  }
  float height() const { return bottom_ + 8; }

 private:
  Lines& line(float x, float size, const std::string& text, engine::Color color) {
    constexpr float kGap = 3;
    top_ = bottom_ + kGap + (size > size_ ? 8 : 0);
    x_ = x;
    size_ = size;
    return text.empty() ? *this : add(text, color);
  }

  engine::Node& paper_;
  float x_ = 0, top_ = 0, bottom_ = 0, size_ = 17;
};

std::string text(uint32_t id) { return GameString(id); }
std::string plus(int64_t value) { return "+" + std::to_string(value); }
std::string percent(float share) { return formatText("%.2f%%", share * 100); }

void writeAttributes(Lines& column, const Data::CHero& hero) {
  const auto& p = hero.properties;
  const auto whole = [&](size_t property) { return static_cast<int64_t>(p[property]); };
  const auto gives = [&column](uint32_t id, int64_t value) { column.add(text(id), kName).add(plus(value)); };
  // What the race's own attribute adds to the damage.
  const auto damage = [&](uint16_t race, int64_t value) {
    if (hero.GetRace() != race) return;
    column.further();
    gives(642, value / 2);
    gives(643, value);
  };
  column.title(text(734));
  column.name(text(691)).add(std::to_string(whole(PROPERTY_STRENGTH)));
  gives(645, whole(PROPERTY_STRENGTH));
  gives(648, 6 * whole(PROPERTY_STRENGTH) / 10);
  damage(1, whole(PROPERTY_STRENGTH));
  column.name(text(692)).add(std::to_string(whole(PROPERTY_AGILITY)));
  gives(647, whole(PROPERTY_AGILITY));
  gives(649, whole(PROPERTY_AGILITY) / 5);
  damage(2, whole(PROPERTY_AGILITY));
  column.name(text(693)).add(std::to_string(whole(PROPERTY_INTELLIGENCE)));
  gives(646, whole(PROPERTY_INTELLIGENCE));
  gives(700, static_cast<int64_t>(std::sqrt(std::max<float>(p[PROPERTY_INTELLIGENCE], 0))));
  damage(3, whole(PROPERTY_INTELLIGENCE));
  column.name(text(639)).add(std::to_string(whole(PROPERTY_STAMINA)));
  gives(20, 10 * whole(PROPERTY_STAMINA));
  gives(650, whole(PROPERTY_STAMINA));
  column.name(text(20)).add(std::to_string(whole(PROPERTY_LIFE)));
  column.name(text(701)).add(std::to_string(whole(PROPERTY_ENERGY)));
}

void writeFighting(Lines& column, const Data::CHero& hero) {
  const auto& p = hero.properties;
  const auto number = [&](uint32_t id, size_t property) -> Lines& {
    return column.name(text(id)).add(std::to_string(static_cast<int64_t>(p[property])));
  };
  column.title(text(735)).add(gameText(699, hero.GetLevel()), kName);
  number(642, PROPERTY_LOW_ATTACK);
  number(643, PROPERTY_HIGH_ATTACK);
  number(644, PROPERTY_DEFENCE).add(text(702), kName).add(percent(p[PROPERTY_DEFENCE_SHARE])).add(text(703), kName);
  number(645, PROPERTY_BLOCK).add(text(702), kName).add(percent(p[PROPERTY_BLOCK_SHARE])).add(text(704), kName);
  number(646, PROPERTY_RESISTANCE)
      .add(text(702), kName)
      .add(percent(p[PROPERTY_RESISTANCE_SHARE]))
      .add(text(705), kName);
  number(647, PROPERTY_CRITICAL).add(text(706), kName).add(percent(p[PROPERTY_CRITICAL_SHARE])).add(text(707), kName);
  column.further()
      .add(formatText("%d%%", static_cast<int16_t>(180 + p[PROPERTY_CRITICAL_FORCE] * 100)))
      .add(text(708), kName);
  number(648, PROPERTY_HITTING).add(text(709), kName);
  number(649, PROPERTY_DODGING).add(text(710), kName);
  number(650, PROPERTY_TOUGHNESS).add(text(711), kName);
}

void writeBonuses(Lines& column, const Data::CHero& hero) {
  constexpr std::pair<uint32_t, size_t> kBonuses[] = {
      {722, 18},  {723, 19},  {725, 21},  {758, 22},  {727, 23},  {728, 24},  {729, 25},  {730, 26},
      {731, 27},  {732, 28},  {733, 29},  {1153, 35}, {1154, 36}, {1155, 37}, {1156, 38}, {1157, 39},
      {1158, 40}, {1159, 41}, {1160, 42}, {1161, 43}, {1162, 44}, {1560, 46}, {1561, 47}};
  column.title(text(757));
  for (const auto& [name, property] : kBonuses) {
    const float share = hero.properties[property] * 100;
    if (property == PROPERTY_MORE_DAMAGE ? share <= 0 : static_cast<int64_t>(share) <= 0) continue;
    column.name(text(name)).add(formatText("+%.1f%%", share));
  }
}

void writeReincarnation(Lines& column) {
  const int level = Data::g_skills.pReincarnationInfo.level;
  if (level < 1) return;
  std::array<float, 3> sums{};
  for (int i = 1; i <= level; ++i) {
    const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(i);
    for (size_t k = 0; row && k < sums.size(); ++k) {
      sums[k] += static_cast<float>(row->bonuses[k].value);
    }
  }
  column.title(text(1545));
  column.name(text(20)).add(formatText("+%.1f%%", sums[0]));
  column.name(text(929)).add(formatText("+%.1f%%", sums[1]));
  column.name(text(1546)).add(formatText("-%.1f%%", sums[2]));
}

}  // namespace

void CHeroInfoLayer::Initialize(uint64_t hero) {
  hero_ = hero;
  updateLayer();
  m_pContainer->setOffset({0, m_pContainer->minOffset().y});
  addScrollArrow(*m_pContainer);
}

void CHeroInfoLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(hero_);
  if (!hero) return;
  const bool isLead = hero == g_player.GetHeroFromDisplayList(0);

  const auto paper = engine::Node::create();
  Lines column(*paper);
  column.title(gameText(620, hero->GetLevel(), hero->GetItemName()));
  column.title(formatText("%s: %d", text(414), hero->GetHeroZhanLi()));
  writeAttributes(column, *hero);
  writeFighting(column, *hero);
  writeBonuses(column, *hero);
  if (isLead) writeReincarnation(column);

  const auto race = engine::Sprite::create();
  showRace(race, *hero);
  race->setPosition(m_pContainer->size().width - 30, -28);
  paper->addChild(race);

  m_pContainer->content()->removeAllChildren();
  m_pContainer->resizeContentKeepingPlace(
      {m_pContainer->size().width, std::max(column.height(), m_pContainer->size().height)});
  paper->setPosition(0, m_pContainer->contentSize().height);
  m_pContainer->content()->addChild(paper);
}

}  // namespace Halvorn
