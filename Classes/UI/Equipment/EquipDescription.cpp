#include "Classes/UI/Equipment/EquipDescription.h"

#include <algorithm>
#include <array>
#include <string>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Equipment/DivineAttributes.h"
#include "Classes/UI/Equipment/EquipEnhancement.h"
#include "Classes/UI/Equipment/EquipText.h"

namespace Halvorn {
namespace {

using Paragraphs = std::vector<Paragraph>;

namespace texts {
constexpr uint32_t headingInBrackets = 626, nextStage = 627, activeStage = 628, equipmentSet = 1426, setBonus = 1427,
                   worn = 1456, nothingWorn = 1457, requiredLevel = 2183;
}

constexpr engine::Color kFaint{150, 124, 96};  // less important texts and inactive bonuses
constexpr engine::Color kBrown{150, 70, 20}, kBlue{22, 82, 170}, kPurple{126, 38, 150};

void addStats(Paragraphs& paragraphs, const Data::CEquip& piece) {
  for (const std::string& stat : statTexts(piece)) {
    paragraphs.push_back({stat, kPurple});
  }
}

void addGems(Paragraphs& paragraphs, const Data::CEquip& piece) {
  for (size_t slot = 0; slot < piece.gems.size(); ++slot) {
    const SItemBaseData* gem = findGemInOpenSlot(piece, slot);
    if (gem) paragraphs.push_back({formatText("%s：%s", gem->name, gem->description), kBrown});
  }
}

// Adds the effect that divine attributes have at these stages. An empty `heading` is left out.
void addDivineEffect(Paragraphs& paragraphs, const std::array<uint16_t, 2>& stageIds, const std::string& heading,
                     engine::Color color) {
  const std::string effect = divineEffect(stageIds);
  if (effect.empty()) return;
  if (!heading.empty()) paragraphs.push_back({gameText(texts::headingInBrackets, heading), color});
  paragraphs.push_back({effect, color});
}

// Adds the divine attributes, and the effect of their active stages. If the attributes have reached higher stages, also
// adds the effect of these stages. It begins once all pieces of the lead hero are enhanced enough.
//
// A heading above each effect says whether it is active. Pieces of other players have no such headings.
void addDivineAttributes(Paragraphs& paragraphs, const Data::CEquip& piece, bool isOfOtherPlayer) {
  for (const uint16_t stageId : piece.divine) {
    const _SArtifactBasedata* stage = findDivineStage(stageId);
    if (stage) paragraphs.push_back({formatText("%s：%s", stage->name, stage->text), kBlue});
  }

  const char* activeHeading = isOfOtherPlayer ? "" : GameString(texts::activeStage);
  const char* nextHeading = isOfOtherPlayer ? "" : GameString(texts::nextStage);
  const bool isAnyStageActive = piece.activeDivine[0] != 0;
  const bool isHigherStageReached = piece.activeDivine[0] < piece.divine[0];  // higher stages have higher ids
  if (isAnyStageActive) addDivineEffect(paragraphs, piece.activeDivine, activeHeading, kBlue);
  if (isHigherStageReached) addDivineEffect(paragraphs, piece.divine, nextHeading, kFaint);
}

// Returns the number of pieces of an equipment set that the other player's lead hero wears.
int countPiecesOfOtherPlayer(int32_t setId) {
  const auto isInSet = [setId](const GameNet::SSCEquip& record) {
    if (record.id == 0) return false;  // empty slot
    const SEquipBaseData* row = tables().equipBaseDataList.GetEquipBaseByID(record.id);
    return row && row->suit == setId;
  };
  return static_cast<int>(std::ranges::count_if(Data::g_people.DetailPlayerInfo.equips, isInSet));
}

// Returns the number of pieces of an equipment set that the wearer of `piece` wears, or 0 if nobody wears `piece`.
int countWornPieces(const Data::CEquip& piece, int32_t setId, bool isOfOtherPlayer) {
  if (isOfOtherPlayer) return countPiecesOfOtherPlayer(setId);
  const Data::CHero* wearer = piece.GetOwner();
  return wearer ? wearer->GetEquipSuitNum(setId) : 0;
}

// Adds the name and the bonuses of the piece's equipment set.
void addEquipmentSet(Paragraphs& paragraphs, const Data::CEquip& piece, bool isOfOtherPlayer) {
  const int32_t setId = piece.GetBase() ? piece.GetBase()->suit : 0;
  const _SEquipSuitData* equipmentSet = setId > 0 ? tables().equipSuitData.GetEquipSuitData(setId) : nullptr;
  if (!equipmentSet) return;

  const int wornPieces = countWornPieces(piece, setId, isOfOtherPlayer);
  paragraphs.push_back({gameText(texts::equipmentSet, equipmentSet->name), wornPieces > 0 ? kBlue : kFaint});
  for (const auto& bonus : equipmentSet->bonuses) {
    if (bonus.pieces <= 0) continue;
    const char* property = equipmentSetPropertyName(bonus.property);
    const bool isActive = wornPieces >= bonus.pieces;
    paragraphs.push_back(
        {gameText(texts::setBonus, bonus.pieces, property, bonus.value), isActive ? onPaper::good : kFaint});
  }
}

// Returns a text about the piece that the lead hero wears now, so that the player can compare it with a new piece of
// the same kind. Returns "" if the new piece is for another character class.
std::string describeWornPiece(const Data::CEquip& newPiece) {
  const Data::CHero* lead = Data::g_player.FindLeadHero();
  if (!lead) return "";
  const bool isForOtherClass = isForOneClass(newPiece) && newPiece.GetRaceLimit() != lead->GetRace();
  if (isForOtherClass) return "";

  const Data::CEquip* worn = lead->GetEquip(newPiece.GetEquipType());
  if (!worn) return GameString(texts::nothingWorn);
  return formatText("%sLv%d %s %s", GameString(texts::worn), worn->GetLevelLimit(), worn->GetItemName(),
                    scoreText(*worn));
}

}  // namespace

std::vector<Paragraph> describeEquipment(const Data::CEquip& piece, bool isOfOtherPlayer) {
  Paragraphs paragraphs;
  paragraphs.push_back({characterClassText(piece), onPaper::good});
  paragraphs.push_back({gameText(texts::requiredLevel, piece.GetRequiredHeroLevel()), onPaper::good});
  paragraphs.push_back({piece.GetItemDescription(), kFaint});

  const bool isNew = piece.uid == 0;  // such as a piece in a shop
  if (isNew) paragraphs.push_back({describeWornPiece(piece), onPaper::value});

  paragraphs.push_back({mainPropertyText(piece), onPaper::ink});
  addStats(paragraphs, piece);
  addGems(paragraphs, piece);
  if (canHaveBestEnhancement(piece)) paragraphs.push_back({bestEnhancementText(piece), onPaper::ink});
  addDivineAttributes(paragraphs, piece, isOfOtherPlayer);
  addEquipmentSet(paragraphs, piece, isOfOtherPlayer);

  std::erase_if(paragraphs, [](const Paragraph& paragraph) { return paragraph.text.empty(); });
  for (Paragraph& paragraph : paragraphs) {
    paragraph.size = 17;
    paragraph.font = "Song Bold";
  }
  return paragraphs;
}

}  // namespace Halvorn
