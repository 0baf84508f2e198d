#include "Classes/UI/Heroes/HeroInfoLayer.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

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

// --- Texts ---

namespace texts {

// Titles.
constexpr uint32_t levelAndName = 620, combatPower = 414, attributes = 734, battleProperties = 735, bonuses = 757,
                   reincarnationBonuses = 1545;

// Names of properties.
constexpr uint32_t strength = 691, agility = 692, intelligence = 693, stamina = 639, life = 20, energy = 701,
                   lowestDamage = 642, highestDamage = 643, defence = 644, block = 645, resistance = 646,
                   critical = 647, hitting = 648, dodging = 649, toughness = 650, energyRecovery = 700, damage = 929,
                   receivedDamage = 1546;

// Explanations behind the values of battle properties. Several of them together make a sentence.
constexpr uint32_t atLevel = 699, prevents = 702, outerForceDamage = 703, blockedDamage = 704, innerForceDamage = 705,
                   chance = 706, criticalHitCauses = 707, ofDamage = 708, hitsMoreOften = 709, dodgesMoreOften = 710,
                   receivesFewerCriticalHits = 711;

}  // namespace texts

std::string text(uint32_t id) { return GameString(id); }

std::string formatPercent(float fraction) { return formatText("%.2f%%", fraction * 100); }

// Returns a property without its fraction.
int64_t wholeValue(const Data::CHero& hero, size_t property) { return static_cast<int64_t>(hero.properties[property]); }

// --- A column of text ---

constexpr engine::Color kCaptionColor = onPaper::caption;
constexpr engine::Color kNumberColor = onPaper::good;
constexpr engine::Color kTitleColor = onPaper::value;

// Adds lines of text to a node, from the node's position downwards. A line can consist of several texts side by side,
// with different colours:
//
//   column.beginLine("Strength").add("120").add("Block", kCaptionColor).add("+120");
class TextColumn {
 public:
  explicit TextColumn(engine::Node& paper) : paper_(paper) {}

  // These functions begin a new line.
  TextColumn& addTitle(const std::string& text);
  TextColumn& beginLine(const std::string& caption);  // adds a colon to the caption
  TextColumn& continueBelow();                        // indented, without a caption

  // Adds a text to the current line.
  TextColumn& add(const std::string& text, engine::Color color = kNumberColor);

  float height() const {
    constexpr float kBottomMargin = 8;
    return bottom_ + kBottomMargin;
  }

 private:
  static constexpr float kTitleSize = 22;
  static constexpr float kTextSize = 17;
  void startNewLine(float x, float fontSize);

  engine::Node& paper_;

  // The current line. `top_` and `bottom_` are distances from the top of the column.
  float fontSize_ = kTextSize;
  float top_ = 0;
  float bottom_ = 0;
  float x_ = 0;  // of the next text
};

void TextColumn::startNewLine(float x, float fontSize) {
  constexpr float kLineGap = 3;
  constexpr float kSectionGap = 8;
  const bool beginsSection = fontSize > fontSize_;
  top_ = bottom_ + kLineGap;
  if (beginsSection) top_ += kSectionGap;
  x_ = x;
  fontSize_ = fontSize;
}

TextColumn& TextColumn::addTitle(const std::string& text) {
  startNewLine(8, kTitleSize);
  return text.empty() ? *this : add(text, kTitleColor);
}

TextColumn& TextColumn::beginLine(const std::string& caption) {
  startNewLine(24, kTextSize);
  return add(caption + "：", kCaptionColor);
}

TextColumn& TextColumn::continueBelow() {
  startNewLine(96, kTextSize);
  return *this;
}

TextColumn& TextColumn::add(const std::string& text, engine::Color color) {
  constexpr float kColumnWidth = 370;
  constexpr float kTextGap = 4;
  const auto label = engine::Label::create(text, "Song Bold", fontSize_);
  label->setColor(color);
  label->setAnchor(0, 1);
  label->setPosition(x_, -top_);
  shrinkToWidth(label, kColumnWidth - x_);
  paper_.addChild(label);

  x_ += label->size().width * label->scaleX() + kTextGap;
  bottom_ = std::max(bottom_, top_ + label->size().height);
  return *this;
}

// --- Attributes, with the battle properties that each one raises ---

void addGain(TextColumn& column, uint32_t propertyText, int64_t value) {
  column.add(text(propertyText), kCaptionColor).add("+" + std::to_string(value));
}

// Adds a line with the damage that an attribute gives. Each character class has one attribute that raises damage.
void addDamageGain(TextColumn& column, int64_t attribute) {
  column.continueBelow();
  addGain(column, texts::lowestDamage, attribute / 2);
  addGain(column, texts::highestDamage, attribute);
}

void addAttributes(TextColumn& column, const Data::CHero& hero) {
  enum CharacterClass : uint16_t { Swordsman = 1, SabreFighter = 2, ZitherPlayer = 3 };
  const uint16_t characterClass = hero.GetRace();
  column.addTitle(text(texts::attributes));

  const int64_t strength = wholeValue(hero, PROPERTY_STRENGTH);
  column.beginLine(text(texts::strength)).add(std::to_string(strength));
  addGain(column, texts::block, strength);
  addGain(column, texts::hitting, 6 * strength / 10);
  if (characterClass == Swordsman) addDamageGain(column, strength);

  const int64_t agility = wholeValue(hero, PROPERTY_AGILITY);
  column.beginLine(text(texts::agility)).add(std::to_string(agility));
  addGain(column, texts::critical, agility);
  addGain(column, texts::dodging, agility / 5);
  if (characterClass == SabreFighter) addDamageGain(column, agility);

  const int64_t intelligence = wholeValue(hero, PROPERTY_INTELLIGENCE);
  const float energyRecovery = std::sqrt(std::max<float>(hero.properties[PROPERTY_INTELLIGENCE], 0));
  column.beginLine(text(texts::intelligence)).add(std::to_string(intelligence));
  addGain(column, texts::resistance, intelligence);
  addGain(column, texts::energyRecovery, static_cast<int64_t>(energyRecovery));
  if (characterClass == ZitherPlayer) addDamageGain(column, intelligence);

  const int64_t stamina = wholeValue(hero, PROPERTY_STAMINA);
  column.beginLine(text(texts::stamina)).add(std::to_string(stamina));
  addGain(column, texts::life, 10 * stamina);
  addGain(column, texts::toughness, stamina);

  column.beginLine(text(texts::life)).add(std::to_string(wholeValue(hero, PROPERTY_LIFE)));
  column.beginLine(text(texts::energy)).add(std::to_string(wholeValue(hero, PROPERTY_ENERGY)));
}

// --- Battle properties, with their effects ---

// Adds which part of some damage a property prevents.
void addPreventedDamage(TextColumn& column, float preventedPart, uint32_t damageText) {
  column.add(text(texts::prevents), kCaptionColor)
      .add(formatPercent(preventedPart))
      .add(text(damageText), kCaptionColor);
}

void addBattleProperties(TextColumn& column, const Data::CHero& hero) {
  const auto& properties = hero.properties;
  const auto beginLine = [&](uint32_t propertyText, size_t property) -> TextColumn& {
    return column.beginLine(text(propertyText)).add(std::to_string(wholeValue(hero, property)));
  };
  column.addTitle(text(texts::battleProperties)).add(gameText(texts::atLevel, hero.GetLevel()), kCaptionColor);

  beginLine(texts::lowestDamage, PROPERTY_LOW_ATTACK);
  beginLine(texts::highestDamage, PROPERTY_HIGH_ATTACK);

  beginLine(texts::defence, PROPERTY_DEFENCE);
  addPreventedDamage(column, properties[PROPERTY_DEFENCE_SHARE], texts::outerForceDamage);
  beginLine(texts::block, PROPERTY_BLOCK);
  addPreventedDamage(column, properties[PROPERTY_BLOCK_SHARE], texts::blockedDamage);
  beginLine(texts::resistance, PROPERTY_RESISTANCE);
  addPreventedDamage(column, properties[PROPERTY_RESISTANCE_SHARE], texts::innerForceDamage);

  // Critical hits cause 180 percent of the usual damage, and more with the property CRITICAL_FORCE.
  const auto criticalDamage = static_cast<int16_t>(180 + properties[PROPERTY_CRITICAL_FORCE] * 100);
  beginLine(texts::critical, PROPERTY_CRITICAL)
      .add(text(texts::chance), kCaptionColor)
      .add(formatPercent(properties[PROPERTY_CRITICAL_SHARE]))
      .add(text(texts::criticalHitCauses), kCaptionColor);
  column.continueBelow().add(formatText("%d%%", criticalDamage)).add(text(texts::ofDamage), kCaptionColor);

  beginLine(texts::hitting, PROPERTY_HITTING).add(text(texts::hitsMoreOften), kCaptionColor);
  beginLine(texts::dodging, PROPERTY_DODGING).add(text(texts::dodgesMoreOften), kCaptionColor);
  beginLine(texts::toughness, PROPERTY_TOUGHNESS).add(text(texts::receivesFewerCriticalHits), kCaptionColor);
}

// --- Bonuses ---

// A battle property that is shown as a percentage.
struct Bonus {
  uint32_t name;  // text id
  size_t property;
};
constexpr Bonus kBonuses[] = {
    {722, PROPERTY_MORE_DAMAGE},
    {723, 19},   // less received damage
    {725, 21},   // life
    {758, 22},   // energy
    {727, 23},   // defence
    {728, 24},   // resistance
    {729, 25},   // hitting
    {730, 26},   // dodging
    {731, 27},   // critical hits
    {732, 28},   // toughness
    {733, 29},   // block
    {1153, 35},  // damage to swordsmen
    {1154, 36},  // damage to sabre fighters
    {1155, 37},  // damage to zither players
    {1156, PROPERTY_CRITICAL_FORCE},
    {1157, 39},  // received healing
    {1158, 40},  // reflected damage
    {1159, 41},  // life taken from the target
    {1160, 42},  // chance of a further attack
    {1161, 43},  // broken armour
    {1162, 44},  // penetration
    {1560, PROPERTY_MORE_EXPERIENCE},
    {1561, PROPERTY_MORE_SILVER},
};

// Adds the hero's bonuses. Bonuses below 1 percent are left out, except for the one that raises his damage.
void addBonuses(TextColumn& column, const Data::CHero& hero) {
  column.addTitle(text(texts::bonuses));
  for (const Bonus& bonus : kBonuses) {
    const float percent = hero.properties[bonus.property] * 100;
    const bool isTooSmall = bonus.property == PROPERTY_MORE_DAMAGE ? percent <= 0 : static_cast<int64_t>(percent) <= 0;
    if (isTooSmall) continue;
    column.beginLine(text(bonus.name)).add(formatText("+%.1f%%", percent));
  }
}

// Adds the sums of the bonuses from all reincarnations of the lead hero. Adds nothing before the first one.
void addReincarnationBonuses(TextColumn& column) {
  const int reincarnations = Data::g_skills.pReincarnationInfo.level;
  if (reincarnations < 1) return;

  std::array<float, 3> sums{};
  for (int level = 1; level <= reincarnations; ++level) {
    const auto* row = tables().primordialSpiritData.getReincarnationDataByLevel(level);
    if (!row) continue;
    for (size_t i = 0; i < sums.size(); ++i) {
      sums[i] += static_cast<float>(row->bonuses[i].value);
    }
  }

  const auto [life, damage, receivedDamage] = sums;
  column.addTitle(text(texts::reincarnationBonuses));
  column.beginLine(text(texts::life)).add(formatText("+%.1f%%", life));
  column.beginLine(text(texts::damage)).add(formatText("+%.1f%%", damage));
  column.beginLine(text(texts::receivedDamage)).add(formatText("-%.1f%%", receivedDamage));
}

}  // namespace

// --- The popup ---

void CHeroInfoLayer::Initialize(uint64_t heroUid) {
  heroUid_ = heroUid;

  // The offset of the top depends on the height of the text, so the text is needed now.
  updateLayer();
  m_pContainer->setOffset({0, m_pContainer->minOffset().y});
  addScrollArrow(*m_pContainer);
}

void CHeroInfoLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  const auto paper = engine::Node::create();
  TextColumn column(*paper);
  column.addTitle(gameText(texts::levelAndName, hero->GetLevel(), hero->GetItemName()));
  column.addTitle(formatText("%s: %d", text(texts::combatPower), hero->GetHeroZhanLi()));
  addAttributes(column, *hero);
  addBattleProperties(column, *hero);
  addBonuses(column, *hero);
  const bool isLead = hero == g_player.GetHeroFromDisplayList(0);
  if (isLead) addReincarnationBonuses(column);

  const engine::Size window = m_pContainer->size();
  const auto classSymbol = engine::Sprite::create();
  showRace(classSymbol, *hero);
  classSymbol->setPosition(window.width - 30, -28);
  paper->addChild(classSymbol);

  m_pContainer->content()->removeAllChildren();
  m_pContainer->resizeContentKeepingPlace({window.width, std::max(column.height(), window.height)});
  paper->setPosition(0, m_pContainer->contentSize().height);
  m_pContainer->content()->addChild(paper);
}

}  // namespace Halvorn
