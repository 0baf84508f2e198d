#include "Classes/Replies/Equipment.h"

#include <algorithm>
#include <array>
#include <memory>
#include <utility>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"

// Equipment: putting it on, and making it better. This is a part of main id 4, like the gem slots (Gems.cpp) and the
// forge (Forge.cpp).
namespace Halvorn::GameNet {

using Data::CEquip;
using Data::CHero;
using Data::g_player;

void unpickMissingPieces() {
  std::erase_if(Data::g_equipment.pSmeltEquip, [](uint64_t uid) { return !g_player.GetEquip(uid); });
}

namespace {

constexpr uint16_t kEssence = 1200;  // item id

// --- Active divine attributes ---
//
// Divine attributes are special properties of a piece. Each has stages, and the player raises it by feeding. But the
// lead hero's least enhanced piece limits the effect: each stage requires an enhancement level, and this piece must
// have it.

// Returns the stage whose effects apply: the reached stage or an earlier one, for which `lowestLevel` is high enough.
// Returns 0 if it is too low for all stages.
uint16_t activeStage(uint16_t reachedStage, int lowestLevel) {
  // The number of steps is limited, because the stages of a damaged table can form a circle.
  constexpr int kMaxSteps = 100;
  if (reachedStage == 0) return 0;

  const CArtifactBasedata& stages = tables().artifactBasedata;
  const _SArtifactBasedata* stage = stages.GetSArtifactBasedataByID(reachedStage);
  for (int step = 0; stage && stage->requiredLevel > lowestLevel; ++step) {
    const bool hasPrevious = stage->previous > 0 && step < kMaxSteps;
    stage = hasPrevious ? stages.GetSArtifactBasedataByID(stage->previous) : nullptr;
  }
  return stage ? static_cast<uint16_t>(stage->id) : 0;
}

// Returns the enhancement level of the hero's least enhanced piece, but at most the highest level that a stage
// requires. Returns 0 if the hero has an empty slot.
int lowestEnhanceLevel(const CHero& hero) {
  constexpr int kHighestRequiredLevel = 20;
  int lowest = kHighestRequiredLevel;
  for (uint8_t slot = 1; slot <= CHero::kEquipSlots; ++slot) {
    const CEquip* piece = hero.GetEquip(slot);
    if (!piece) return 0;
    lowest = std::min<int>(lowest, piece->enhanceLevel);
  }
  return lowest;
}

// Updates the active stages of all pieces that the lead hero wears. Needed after each change of his equipment, because
// any piece can be the least enhanced one.
void RefreshArtifactLevels() {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return;

  const int lowestLevel = lowestEnhanceLevel(*lead);
  for (uint8_t slot = 1; slot <= CHero::kEquipSlots; ++slot) {
    CEquip* piece = lead->GetEquip(slot);
    if (!piece) continue;
    for (size_t i = 0; i < piece->divine.size(); ++i) {
      piece->activeDivine[i] = lowestLevel > 0 ? activeStage(piece->divine[i], lowestLevel) : 0;
    }
  }
}

// --- Putting on and taking off ---

using SetBonuses = std::vector<const _SEquipSuitData::Bonus*>;

// Returns the bonuses that the lead hero has for wearing several pieces of the same equipment set.
SetBonuses leadSetBonuses() {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead ? Data::equipmentSetBonuses(*lead) : SetBonuses();
}

// Updates the markers for better equipment after a piece has changed, if the lead hero has lost a bonus for an
// equipment set. He then no longer needs the other pieces of this set, so unworn pieces of their kinds can be better
// now.
void updateMarkers(const CEquip& changedPiece, const SetBonuses& bonusesBefore) {
  const SetBonuses bonuses = leadSetBonuses();
  const auto hasStill = [&](const auto* bonus) { return std::ranges::find(bonuses, bonus) != bonuses.end(); };
  const bool hasLostBonus = !std::ranges::all_of(bonusesBefore, hasStill);
  if (!hasLostBonus) return;

  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() != changedPiece.GetEquipType()) Data::UpdateBlink(piece);
  }
}

// Puts a piece on a hero, or takes it off. `bonusesBefore` are the set bonuses of the lead hero before any change.
void changePiece(CHero& hero, CEquip& piece, bool isPutOn, const SetBonuses& bonusesBefore) {
  hero.SetEquip(piece, isPutOn);
  if (isPutOn) Sound::playEffect("sound/change_weapon.mp3");
  updateMarkers(piece, bonusesBefore);
}

// Handles a piece that a hero has put on or taken off.
void Recv_NGE_Equip_Move(Net::Reader& in) {
  constexpr int16_t kTakenOff = -1;
  const uint8_t kind = in.U8();  // kind of equipment, also the hero's slot
  in.Skip(1);                    // unused
  const bool isPutOn = in.I16() != kTakenOff;
  CHero* hero = g_player.GetHero(in.U64());
  CEquip* piece = g_player.GetEquip(in.U64());

  const SetBonuses bonusesBefore = leadSetBonuses();
  if (hero) {
    // In both cases, the hero first takes off the piece in this slot.
    if (CEquip* formerPiece = hero->GetEquip(kind)) formerPiece->activeDivine = {};
    hero->DelEquip(kind);
    if (piece) changePiece(*hero, *piece, isPutOn, bonusesBefore);
  }
  RefreshArtifactLevels();
  showHeroChanges();
}

// Reads the gems of the former piece, and moves them to the new one. Returns whether there are any.
bool moveGems(Net::Reader& in, CEquip& formerPiece, CEquip& newPiece) {
  struct [[gnu::packed]] Gem {
    uint16_t id;
    uint64_t uid;  // 0 for an empty slot
  };
  const uint8_t count = in.U8();
  const auto gems = in.Records<Gem>(count, newPiece.gems.size());

  bool hasGems = false;
  for (size_t slot = 0; slot < gems.size(); ++slot) {
    const uint16_t gem = gems[slot].uid != 0 ? gems[slot].id : 0;
    formerPiece.gems[slot] = 0;
    newPiece.gems[slot] = gem;
    if (gem != 0) hasGems = true;
  }
  return hasGems;
}

// Handles a piece that a hero has put on in place of another one, whose gems it takes over.
void Recv_NGE_Equip_Replace(Net::Reader& in) {
  constexpr uint16_t kTakenOff = 0xFFFF;
  constexpr uint32_t kGemsMoved = 1333;
  const uint16_t kind = in.U16();  // kind of equipment, also the hero's slot
  in.Skip(8);                      // unused
  CEquip* piece = g_player.GetEquip(in.U64());
  CHero* hero = g_player.GetHero(in.U64());
  const bool isPutOn = kind != kTakenOff;

  const SetBonuses bonusesBefore = leadSetBonuses();
  const bool isSlotValid = kind <= CHero::kEquipSlots;
  CEquip* formerPiece = hero && isSlotValid ? hero->GetEquip(static_cast<uint8_t>(kind)) : nullptr;
  bool areGemsMoved = false;
  if (formerPiece) {
    hero->TakeOff(*formerPiece);
    formerPiece->activeDivine = {};
    const bool hasSameKind = piece && piece->GetEquipType() == kind;
    if (hasSameKind) areGemsMoved = moveGems(in, *formerPiece, *piece);
  }
  if (hero && piece) changePiece(*hero, *piece, isPutOn, bonusesBefore);
  RefreshArtifactLevels();

  std::vector<TipLine> tips;
  if (areGemsMoved) tips.push_back({GameString(kGemsMoved), TipLine::Gain});
  showHeroChanges(tips);
}

// --- Enhancement, rank-up and reforging ---

// Handles an enhancement, and the number of stones that the player has left.
void Recv_NGE_Equip_Enhance(Net::Reader& in) {
  constexpr uint32_t kEnhanced = 12;
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint16_t newLevel = in.U16();
  const uint64_t stonePile = in.U64();
  const uint32_t stonesLeft = in.U32();

  if (piece) {
    const int gainedLevels = newLevel - piece->enhanceLevel;
    piece->Enhance(newLevel);
    Sound::playEffect("sound/upgrade_weapon.mp3");
    showTip(kEnhanced, gainedLevels);
  }
  g_player.SetPile(stonePile, stonesLeft);
  RefreshArtifactLevels();
}

// Replaces a piece by the piece of the next rank, and returns the new one. Returns null if the new piece can't be
// created. Also returns null, and keeps the old piece, if the player owns another piece with the new unique id.
CEquip* replacePiece(uint64_t oldUid, std::unique_ptr<CEquip> newPiece) {
  const bool isUidTaken = newPiece && newPiece->uid != oldUid && g_player.GetEquip(newPiece->uid);
  if (isUidTaken) return nullptr;

  // Both pieces can have the same unique id, so the old one must be removed first.
  g_player.DestoryAssignItem(oldUid, Data::EType::Equip);
  return newPiece ? g_player.Put(std::move(newPiece)) : nullptr;
}

// Handles a rank-up: the piece that the old one has become, and the materials that the player has left.
void Recv_NGE_Equip_Evolution(Net::Reader& in) {
  constexpr uint32_t kRankedUp = 131;
  auto receivedPiece = CEquip::ConstructEquip(in.Read<SSCEquip>());
  const uint8_t materialCount = in.U8();
  const uint64_t oldUid = in.U64();

  const CEquip* oldPiece = g_player.GetEquip(oldUid);
  CHero* wearer = oldPiece ? oldPiece->GetOwner() : nullptr;
  const SetBonuses bonusesBefore = leadSetBonuses();
  if (CEquip* newPiece = replacePiece(oldUid, std::move(receivedPiece))) {
    if (wearer) wearer->PutOn(*newPiece);
    updateMarkers(*newPiece, bonusesBefore);
    if (g_pEquipJinjieLayer) g_pEquipJinjieLayer->onRankedUp(oldUid, newPiece->uid);
    Sound::playEffect("sound/s_equip_jinjie.mp3");
    showTip(kRankedUp);
  }

  constexpr size_t kMaterialSize = sizeof(uint64_t) + sizeof(uint16_t);
  for (int i = 0; i < materialCount && in.BytesLeft() >= kMaterialSize; ++i) {
    const uint64_t pile = in.U64();
    const uint16_t countLeft = in.U16();
    g_player.SetPile(pile, countLeft);
  }
}

// Handles the new best enhancement of a piece (a further bonus), and the number of essences that the player has left.
void Recv_NGE_Equip_Utmost_Enhance(Net::Reader& in) {
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t property = in.U8();
  const uint8_t grade = in.U8();
  const uint32_t essencesLeft = in.U32();
  if (!piece) return;

  piece->bestEnhanceType = property;
  piece->bestEnhanceGrade = grade;
  if (const Data::CItem* essences = g_player.GetItemById(kEssence)) g_player.SetPile(essences->uid, essencesLeft);
  Sound::playEffect("sound/s_equip_qianghua.mp3");
}

// Handles the new random properties of a reforged piece.
void Recv_NGE_Equip_Pure(Net::Reader& in) {
  constexpr uint32_t kReforged = 835;
  CEquip* piece = g_player.GetEquip(in.U64());
  if (!piece) return;

  for (int32_t& stat : piece->stats) {
    stat = in.I32();
  }
  Sound::playEffect("sound/s_equip_qianghua.mp3");
  showTip(kReforged);
}

// --- Changes of divine attributes ---

// Handles the transfer of divine attributes from one piece to another.
void Recv_NGE_Equip_God_Transform(Net::Reader& in) {
  constexpr uint32_t kTransferred = 739;
  constexpr int kFontSize = 30;
  constexpr bool kHasBackground = true, kIsOutlined = true;
  CEquip* from = g_player.GetEquip(in.U64());
  CEquip* to = g_player.GetEquip(in.U64());
  if (from && to) {
    to->divine = std::exchange(from->divine, {});
    to->divineExperience = std::exchange(from->divineExperience, 0);
    from->activeDivine = {};
    ShowSystemTips(GameString(kTransferred), TipLine::Gain, kFontSize, kHasBackground, kIsOutlined);
  }
  RefreshArtifactLevels();
}

// Handles the feeding of a piece's divine attributes: their new stages, the pieces that were consumed, and the items
// that the player gets for them.
void Recv_NGE_Equip_God_Feed(Net::Reader& in) {
  constexpr uint16_t kCrystal = 1000;  // item id
  constexpr uint32_t kFed = 681, kCrystalsGained = 677, kEssencesGained = 1424;
  CEquip* piece = g_player.GetEquip(in.U64());
  const std::array<uint16_t, 2> newStages = {in.U16(), in.U16()};
  const uint32_t experience = in.U32();
  if (piece) {
    piece->divine = newStages;
    piece->divineExperience = static_cast<int32_t>(experience);
  }

  const uint8_t consumedCount = in.U8();
  for (int i = 0; i < consumedCount && in.BytesLeft() >= sizeof(uint64_t); ++i) {
    g_player.DestoryAssignItem(in.U64(), Data::EType::Equip);
  }
  unpickMissingPieces();

  std::vector<TipLine> tips = {{GameString(kFed), TipLine::Gain}};
  const uint8_t gainedCount = in.U8();
  for (const Reward& gained : ReadRewards(in, gainedCount)) {
    if (gained.count > 0) g_player.AddToPile(gained.uid, gained.id, gained.count);
    if (gained.id == kCrystal) tips.push_back({gameText(kCrystalsGained, gained.count), TipLine::Gain});
    if (gained.id == kEssence) tips.push_back({gameText(kEssencesGained, gained.count), TipLine::Gain});
  }
  RefreshArtifactLevels();
  ShowTipLines(tips);
}

// --- The mount ---

// Handles the new level of the mount, which also raises the lead hero's properties.
void Recv_NGE_Equip_Ride_Level_Up(Net::Reader& in) {
  g_player.mountLevel = in.U8();
  showHeroChanges();
}

}  // namespace

void initialize_NMT_GS_EQUIP(MessageTable& table) {
  table.Register(1, Recv_NGE_Equip_Move);
  table.Register(2, Recv_NGE_Equip_Evolution);
  table.Register(3, Recv_NGE_Equip_Pure);
  table.Register(4, Recv_NGE_Equip_Enhance);
  table.Register(8, Recv_NGE_Equip_God_Transform);
  table.Register(9, Recv_NGE_Equip_God_Feed);
  table.Register(14, Recv_NGE_Equip_Ride_Level_Up);
  table.Register(15, Recv_NGE_Equip_Utmost_Enhance);
  table.Register(16, Recv_NGE_Equip_Replace);
}

}  // namespace Halvorn::GameNet
