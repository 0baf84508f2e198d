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
#include "Classes/UI/Heroes/HeroPageParts.h"
#include "Classes/UI/Heroes/HeroProps.h"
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

// Parts of sentences that explain battle properties, such as "prevents", "12.50%", "of the damage by outer force".
constexpr uint32_t atLevel = 699, prevents = 702, outerForceDamage = 703, blockedDamage = 704, innerForceDamage = 705,
                   chance = 706, criticalHitCauses = 707, ofDamage = 708, hitsMoreOften = 709, dodgesMoreOften = 710,
                   receivesFewerCriticalHits = 711;

}  // namespace texts

std::string formatPercent(float fraction) { return formatText("%.2f%%", fraction * 100); }

// --- A column of text ---

// Adds lines of text to a node, from the node's position downwards. A line consists of several parts side by side:
// brown texts and green values. For example, this adds the line "Strength: 120 Block +120":
//
//   column.beginLine(texts::strength).addValue("120").addText(texts::block).addValue("+120");
class TextColumn {
 public:
  explicit TextColumn(engine::Node& holder) : holder_(holder) {}

  // These functions begin a new line.
  TextColumn& addTitle(const std::string& title);
  TextColumn& beginLine(uint32_t nameText);  // adds a colon to the name
  TextColumn& beginIndentedLine();           // continues a long line

  // These functions add a text or a value to the current line.
  TextColumn& addText(const std::string& text) { return add(text, onPaper::caption); }
  TextColumn& addText(uint32_t textId) { return addText(std::string(GameString(textId))); }
  TextColumn& addValue(const std::string& value) { return add(value, onPaper::good); }
  TextColumn& addValue(int64_t value) { return addValue(std::to_string(value)); }

  float height() const {
    constexpr float kBottomMargin = 8;
    return bottom_ + kBottomMargin;
  }

 private:
  static constexpr float kTitleSize = 22;
  static constexpr float kTextSize = 17;
  void startNewLine(float indent, float fontSize);
  TextColumn& add(const std::string& text, engine::Color color);

  engine::Node& holder_;  // node that receives the lines

  // The current line. `top_` and `bottom_` are distances from the top of the column.
  float fontSize_ = kTextSize;
  float top_ = 0;
  float bottom_ = 0;
  float nextX_ = 0;  // x coordinate for the next text or value
};

void TextColumn::startNewLine(float indent, float fontSize) {
  constexpr float kLineGap = 3;
  constexpr float kSectionGap = 8;
  top_ = bottom_ + kLineGap;

  // Titles have a larger font than other lines. So a larger font begins a new section, which needs more distance.
  const bool isNewSection = fontSize > fontSize_;
  if (isNewSection) top_ += kSectionGap;
  nextX_ = indent;
  fontSize_ = fontSize;
}

TextColumn& TextColumn::addTitle(const std::string& title) {
  constexpr float kIndent = 8;
  startNewLine(kIndent, kTitleSize);
  if (!title.empty()) add(title, onPaper::value);
  return *this;
}

TextColumn& TextColumn::beginLine(uint32_t nameText) {
  constexpr float kIndent = 24;
  startNewLine(kIndent, kTextSize);
  return addText(std::string(GameString(nameText)) + "：");
}

TextColumn& TextColumn::beginIndentedLine() {
  constexpr float kIndent = 96;
  startNewLine(kIndent, kTextSize);
  return *this;
}

TextColumn& TextColumn::add(const std::string& text, engine::Color color) {
  constexpr float kColumnWidth = 370;
  constexpr float kGap = 4;
  const auto label = engine::Label::create(text, "Song Bold", fontSize_);
  label->setColor(color);
  label->setAnchor(0, 1);  // top left corner
  label->setPosition(nextX_, -top_);
  shrinkToWidth(label, kColumnWidth - nextX_);
  holder_.addChild(label);

  nextX_ += label->size().width * label->scaleX() + kGap;
  bottom_ = std::max(bottom_, top_ + label->size().height);
  return *this;
}

// Begins a line with the name and the value of a property.
TextColumn& beginPropertyLine(TextColumn& column, const Data::CHero& hero, uint32_t nameText, size_t property) {
  return column.beginLine(nameText).addValue(wholeValue(hero.properties, property));
}

// --- Attributes, and the points that they add to other properties ---

// Adds the name of a property, and the points that the line's attribute adds to this property.
void addGain(TextColumn& column, uint32_t nameText, int64_t gain) {
  column.addText(nameText).addValue("+" + std::to_string(gain));
}

// Adds a line with the points that an attribute adds to damage. Each character class has one attribute that does this.
void addDamageGains(TextColumn& column, int64_t attribute) {
  column.beginIndentedLine();
  addGain(column, texts::lowestDamage, attribute / 2);
  addGain(column, texts::highestDamage, attribute);
}

// Adds a line for each attribute, with the properties that it raises, and then lines for life and energy. The servers
// use the same formulas.
void addAttributes(TextColumn& column, const Data::CHero& hero) {
  enum CharacterClass : uint16_t { Swordsman = 1, SabreFighter = 2, ZitherPlayer = 3 };
  const uint16_t characterClass = hero.GetRace();
  column.addTitle(GameString(texts::attributes));

  const int64_t strength = wholeValue(hero.properties, PROPERTY_STRENGTH);
  beginPropertyLine(column, hero, texts::strength, PROPERTY_STRENGTH);
  addGain(column, texts::block, strength);
  addGain(column, texts::hitting, 6 * strength / 10);
  if (characterClass == Swordsman) addDamageGains(column, strength);

  const int64_t agility = wholeValue(hero.properties, PROPERTY_AGILITY);
  beginPropertyLine(column, hero, texts::agility, PROPERTY_AGILITY);
  addGain(column, texts::critical, agility);
  addGain(column, texts::dodging, agility / 5);
  if (characterClass == SabreFighter) addDamageGains(column, agility);

  const int64_t intelligence = wholeValue(hero.properties, PROPERTY_INTELLIGENCE);
  const float energyRecovery = std::sqrt(std::max<float>(hero.properties[PROPERTY_INTELLIGENCE], 0));
  beginPropertyLine(column, hero, texts::intelligence, PROPERTY_INTELLIGENCE);
  addGain(column, texts::resistance, intelligence);
  addGain(column, texts::energyRecovery, static_cast<int64_t>(energyRecovery));
  if (characterClass == ZitherPlayer) addDamageGains(column, intelligence);

  const int64_t stamina = wholeValue(hero.properties, PROPERTY_STAMINA);
  beginPropertyLine(column, hero, texts::stamina, PROPERTY_STAMINA);
  addGain(column, texts::life, 10 * stamina);
  addGain(column, texts::toughness, stamina);

  beginPropertyLine(column, hero, texts::life, PROPERTY_LIFE);
  beginPropertyLine(column, hero, texts::energy, PROPERTY_ENERGY);
}

// --- Battle properties, with their effects ---

// Adds the properties that prevent damage. Each line also explains the property's effect, such as "prevents 12.50% of
// the damage by outer force".
void addProtection(TextColumn& column, const Data::CHero& hero) {
  struct Protection {
    uint32_t nameText;
    size_t property;
    size_t preventedPartProperty;
    uint32_t damageText;
  };
  constexpr Protection kProtections[] = {
      {texts::defence, PROPERTY_DEFENCE, PROPERTY_DEFENCE_SHARE, texts::outerForceDamage},
      {texts::block, PROPERTY_BLOCK, PROPERTY_BLOCK_SHARE, texts::blockedDamage},
      {texts::resistance, PROPERTY_RESISTANCE, PROPERTY_RESISTANCE_SHARE, texts::innerForceDamage}};

  for (const Protection& protection : kProtections) {
    beginPropertyLine(column, hero, protection.nameText, protection.property)
        .addText(texts::prevents)
        .addValue(formatPercent(hero.properties[protection.preventedPartProperty]))
        .addText(protection.damageText);
  }
}

// Adds the property for critical hits, with their chance and their damage.
void addCriticalHits(TextColumn& column, const Data::CHero& hero) {
  // Damage of a critical hit, in percent of a normal hit's damage.
  constexpr float kUsualPercent = 180;
  const int damagePercent = static_cast<int>(kUsualPercent + hero.properties[PROPERTY_CRITICAL_DAMAGE] * 100);

  beginPropertyLine(column, hero, texts::critical, PROPERTY_CRITICAL)
      .addText(texts::chance)
      .addValue(formatPercent(hero.properties[PROPERTY_CRITICAL_CHANCE]))
      .addText(texts::criticalHitCauses);
  column.beginIndentedLine().addValue(formatText("%d%%", damagePercent)).addText(texts::ofDamage);
}

// Adds a line for each battle property, with an explanation of its effect.
void addBattleProperties(TextColumn& column, const Data::CHero& hero) {
  column.addTitle(GameString(texts::battleProperties)).addText(gameText(texts::atLevel, hero.GetLevel()));

  beginPropertyLine(column, hero, texts::lowestDamage, PROPERTY_LOW_ATTACK);
  beginPropertyLine(column, hero, texts::highestDamage, PROPERTY_HIGH_ATTACK);
  addProtection(column, hero);
  addCriticalHits(column, hero);
  beginPropertyLine(column, hero, texts::hitting, PROPERTY_HITTING).addText(texts::hitsMoreOften);
  beginPropertyLine(column, hero, texts::dodging, PROPERTY_DODGING).addText(texts::dodgesMoreOften);
  beginPropertyLine(column, hero, texts::toughness, PROPERTY_TOUGHNESS).addText(texts::receivesFewerCriticalHits);
}

// --- Bonuses in percent ---

// A battle property that is a percentage. The popup has a line for it.
struct Bonus {
  uint32_t nameText;
  size_t property;  // number, see EHeroProperty
};

// All bonuses, in the order of the popup's lines.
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
    {1156, PROPERTY_CRITICAL_DAMAGE},
    {1157, 39},  // received healing
    {1158, 40},  // reflected damage
    {1159, 41},  // life taken from the target
    {1160, 42},  // chance of a further attack
    {1161, 43},  // broken armour
    {1162, 44},  // penetration
    {1560, PROPERTY_MORE_EXPERIENCE},
    {1561, PROPERTY_MORE_SILVER},
};

// Adds a line for each bonus of at least 1 percent. The bonus for damage has a line even if it is smaller.
void addBonuses(TextColumn& column, const Data::CHero& hero) {
  column.addTitle(GameString(texts::bonuses));
  for (const Bonus& bonus : kBonuses) {
    const float percent = hero.properties[bonus.property] * 100;
    const bool isForDamage = bonus.property == PROPERTY_MORE_DAMAGE;
    const bool isTooSmall = isForDamage ? percent <= 0 : percent < 1;
    if (isTooSmall) continue;
    column.beginLine(bonus.nameText).addValue(formatText("+%.1f%%", percent));
  }
}

// Adds the bonuses that the lead hero has for his reincarnations. Each reincarnation raises the same three properties,
// so each of them has a line with the sum. Adds nothing before the first reincarnation.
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
  column.addTitle(GameString(texts::reincarnationBonuses));
  column.beginLine(texts::life).addValue(formatText("+%.1f%%", life));
  column.beginLine(texts::damage).addValue(formatText("+%.1f%%", damage));
  column.beginLine(texts::receivedDamage).addValue(formatText("-%.1f%%", receivedDamage));
}

// --- The whole text ---

// Adds all lines about the hero to a node. Returns their height.
float addLines(engine::Node& holder, const Data::CHero& hero) {
  TextColumn column(holder);
  column.addTitle(gameText(texts::levelAndName, hero.GetLevel(), hero.GetItemName()));
  column.addTitle(formatText("%s: %d", GameString(texts::combatPower), hero.GetHeroZhanLi()));
  addAttributes(column, hero);
  addBattleProperties(column, hero);
  addBonuses(column, hero);
  const bool isLead = &hero == g_player.FindLeadHero();
  if (isLead) addReincarnationBonuses(column);
  return column.height();
}

// Adds the symbol of the hero's character class at the top right.
void addClassSymbol(engine::Node& holder, const Data::CHero& hero, float width) {
  constexpr float kDistanceFromRight = 30, kDistanceFromTop = 28;
  const auto symbol = engine::Sprite::create();
  showClassSymbol(symbol, hero);
  symbol->setPosition(width - kDistanceFromRight, -kDistanceFromTop);
  holder.addChild(symbol);
}

}  // namespace

// --- The popup with all battle properties ---

void CHeroInfoLayer::Initialize(uint64_t heroUid) {
  heroUid_ = heroUid;

  // The popup begins at the top of the text. The offset for this depends on the text's height, so the text must exist.
  updateLayer();
  m_pContainer->setOffset({0, m_pContainer->minOffset().y});
  addScrollArrow(*m_pContainer);
}

void CHeroInfoLayer::updateLayer() {
  const Data::CHero* hero = g_player.GetHero(heroUid_);
  if (!hero) return;

  const engine::Size window = m_pContainer->size();
  const auto text = engine::Node::create();
  const float textHeight = addLines(*text, *hero);
  addClassSymbol(*text, *hero, window.width);

  m_pContainer->content()->removeAllChildren();
  m_pContainer->resizeContentKeepingPlace({window.width, std::max(textHeight, window.height)});
  text->setPosition(0, m_pContainer->contentSize().height);  // the lines go down from here
  m_pContainer->content()->addChild(text);
}

}  // namespace Halvorn
