#pragma once

#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/GameObject.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Texts about a piece of equipment that several screens show.
namespace Halvorn {

struct SItemBaseData;

// Returns the name of a kind of equipment, such as "武器" (weapon). The kinds are 1 to 10.
const char* equipKindName(int kind);

// Returns the score, such as "评分 120". Players compare pieces by it.
std::string scoreText(const Data::CEquip& piece);

// Returns whether only heroes of one character class can wear the piece.
bool isForOneClass(const Data::CEquip& piece);

// Returns who can wear the piece, such as "剑客专用" (only swordsmen) or "不限职业" (all character classes).
std::string characterClassText(const Data::CEquip& piece);

// Returns a text that names the hero who wears a piece, such as "佩戴者：阿九".
std::string wearerText(const Data::CHero& wearer);

// --- The main property and the stats ---

// Returns the main property with its value, such as "伤害 12 - 18" for a sword, or "" if the property has no text.
// Enhancement raises this property.
std::string mainPropertyText(const Data::CEquip& piece);

// Returns a text for each stat above 0. The *stats* are the four random values of a piece, which reforging changes.
std::vector<std::string> statTexts(const Data::CEquip& piece);

// Shows the main property and the stats above 0, each with its icon. The main property uses the first icon and label.
void showProperties(const Parts<engine::Sprite, 5>& icons, const Parts<engine::Label, 5>& labels,
                    const Data::CEquip& piece);

// --- Gems and equipment sets ---

// Returns the gem in a slot, or null if the slot is empty or not open yet.
const SItemBaseData* findGemInOpenSlot(const Data::CEquip& piece, size_t slot);

// Returns the name of a property that an equipment set raises. Other screens use propertyText(), which has another name
// for property 19.
const char* equipmentSetPropertyName(int32_t property);

}  // namespace Halvorn
