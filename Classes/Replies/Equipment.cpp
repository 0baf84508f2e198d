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

std::vector<uint64_t> readUidList(Net::Reader& in) {
  const uint8_t announcedCount = in.U8();
  std::vector<uint64_t> uids;
  while (uids.size() < announcedCount && in.BytesLeft() >= sizeof(uint64_t)) {
    uids.push_back(in.U64());
  }
  return uids;
}

void unpickMissingPieces() {
  std::erase_if(Data::g_equipment.pSmeltEquip, [](uint64_t uid) { return !g_player.GetEquip(uid); });
}

namespace {

constexpr uint16_t kEssence = 1200;  // item id

// --- Active divine attributes ---
//
// A divine attribute is a special property of a piece. By feeding the piece, the player raises the attribute from stage
// to stage. A later stage has a stronger effect, but requires that *all* pieces of the lead hero have a certain
// enhancement level. As long as one of them has a lower level, only the effect of an earlier stage applies. The stage
// whose effect applies is the *active* one.

// Returns the id of the active stage, or 0 if none is active. `reachedStage` is the id of the stage that the attribute
// has reached, or 0 for no attribute. `lowestLevel` is the enhancement level of the lead hero's least enhanced piece.
uint16_t activeStage(uint16_t reachedStage, int lowestLevel) {
  constexpr int kMaxSteps = 100;  // limited, because the stages of a damaged table can form a circle
  if (reachedStage == 0) return 0;

  // Goes back to the last stage whose required level all pieces have.
  const CArtifactBasedata& stages = tables().artifactBasedata;
  const _SArtifactBasedata* stage = stages.GetSArtifactBasedataByID(reachedStage);
  for (int step = 0; stage && stage->requiredLevel > lowestLevel; ++step) {
    const bool hasPreviousStage = stage->previous > 0;
    if (!hasPreviousStage || step == kMaxSteps) return 0;
    stage = stages.GetSArtifactBasedataByID(stage->previous);
  }
  return stage ? static_cast<uint16_t>(stage->id) : 0;
}

// Returns the enhancement level of the hero's least enhanced piece. Returns 0 if the hero has an empty slot. Levels
// above 20 count as 20, because no stage requires more.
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

// Updates the active stages of the divine attributes ("artifact levels") of all pieces that the lead hero wears. Called
// after each change of his equipment, because any piece can be the least enhanced one.
void RefreshArtifactLevels() {
  const CHero* lead = g_player.FindLeadHero();
  if (!lead) return;

  // While a slot is empty or a piece has no enhancement, no stage is active, not even those that require only level 0.
  const int lowestLevel = lowestEnhanceLevel(*lead);
  const bool canStagesBeActive = lowestLevel > 0;

  for (uint8_t slot = 1; slot <= CHero::kEquipSlots; ++slot) {
    CEquip* piece = lead->GetEquip(slot);
    if (!piece) continue;
    for (size_t i = 0; i < piece->divine.size(); ++i) {
      piece->activeDivine[i] = canStagesBeActive ? activeStage(piece->divine[i], lowestLevel) : 0;
    }
  }
}

// --- Putting equipment on and taking it off ---

using SetBonuses = std::vector<const _SEquipSuitData::Bonus*>;

// Returns the bonuses that the lead hero has for wearing several pieces of the same equipment set.
SetBonuses leadSetBonuses() {
  const CHero* lead = g_player.FindLeadHero();
  return lead ? Data::equipmentSetBonuses(*lead) : SetBonuses();
}

// If the lead hero has lost a set bonus, shows markers for unworn pieces that he should wear now in place of the other
// pieces of that set. Called after a piece was put on, taken off or ranked up. `bonusesBefore` are the lead hero's set
// bonuses before this change.
void showMarkersIfBonusIsLost(const CEquip& changedPiece, const SetBonuses& bonusesBefore) {
  const SetBonuses bonuses = leadSetBonuses();
  const auto isLost = [&](const auto* bonus) { return std::ranges::find(bonuses, bonus) == bonuses.end(); };
  if (std::ranges::none_of(bonusesBefore, isLost)) return;

  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() != changedPiece.GetEquipType()) Data::UpdateBlink(piece);
  }
}

// Empties an equipment slot of a hero. Returns the piece that he has worn there, or null.
CEquip* emptySlot(CHero& hero, uint8_t slot) {
  CEquip* formerPiece = hero.GetEquip(slot);
  if (!formerPiece) return nullptr;
  hero.TakeOff(*formerPiece);
  formerPiece->activeDivine = {};
  return formerPiece;
}

// Puts a piece on a hero, or takes it off. `bonusesBefore` are the lead hero's set bonuses before the slot was emptied.
void putOnOrTakeOff(CHero& hero, CEquip& piece, bool isPutOn, const SetBonuses& bonusesBefore) {
  hero.SetEquip(piece, isPutOn);
  if (isPutOn) Sound::playEffect("sound/change_weapon.mp3");
  showMarkersIfBonusIsLost(piece, bonusesBefore);
}

// Handles a piece that a hero has put on or taken off.
void Recv_NGE_Equip_Move(Net::Reader& in) {
  constexpr int16_t kTakenOff = -1;
  const uint8_t slot = in.U8();  // the same number as the piece's kind
  in.Skip(1);                    // unused
  const bool isPutOn = in.I16() != kTakenOff;
  CHero* hero = g_player.GetHero(in.U64());
  CEquip* piece = g_player.GetEquip(in.U64());

  const SetBonuses bonusesBefore = leadSetBonuses();
  if (hero) {
    emptySlot(*hero, slot);
    if (piece) putOnOrTakeOff(*hero, *piece, isPutOn, bonusesBefore);
  }
  RefreshArtifactLevels();
  showHeroChanges();
}

// Reads the gems of a hero's former piece, and moves them to his new one. Returns whether any gem was moved.
bool moveGems(Net::Reader& in, CEquip& formerPiece, CEquip& newPiece) {
  struct [[gnu::packed]] Gem {
    uint16_t id;
    uint64_t uid;  // 0 for an empty slot
  };
  const uint8_t count = in.U8();
  const auto gems = in.Records<Gem>(count, newPiece.gems.size());

  constexpr uint16_t kNoGem = 0;
  bool wasAnyMoved = false;
  for (size_t slot = 0; slot < gems.size(); ++slot) {
    const uint16_t gemId = gems[slot].uid != 0 ? gems[slot].id : kNoGem;
    formerPiece.gems[slot] = kNoGem;
    newPiece.gems[slot] = gemId;
    if (gemId != kNoGem) wasAnyMoved = true;
  }
  return wasAnyMoved;
}

// Handles a piece that a hero has put on in place of another one. The gems of the former piece move to the new one. If
// the message has kTakenOff in place of a slot, the hero has only taken the piece off.
void Recv_NGE_Equip_Replace(Net::Reader& in) {
  constexpr uint16_t kTakenOff = 0xFFFF;
  constexpr uint32_t kGemsMoved = 1333;
  const uint16_t slot = in.U16();  // the same number as the piece's kind, or kTakenOff
  in.Skip(8);                      // unused
  CEquip* piece = g_player.GetEquip(in.U64());
  CHero* hero = g_player.GetHero(in.U64());

  const SetBonuses bonusesBefore = leadSetBonuses();
  const bool isSlotValid = slot <= CHero::kEquipSlots;
  CEquip* formerPiece = hero && isSlotValid ? emptySlot(*hero, static_cast<uint8_t>(slot)) : nullptr;
  const bool fitsIntoSlot = piece && piece->GetEquipType() == slot;
  bool areGemsMoved = false;
  if (formerPiece && fitsIntoSlot) areGemsMoved = moveGems(in, *formerPiece, *piece);

  const bool isPutOn = slot != kTakenOff;
  if (hero && piece) putOnOrTakeOff(*hero, *piece, isPutOn, bonusesBefore);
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

// Replaces a piece by the piece of the next rank, and returns the new one. Returns null in two cases:
// - `newPiece` is null. The old piece is removed nevertheless.
// - The player already owns another piece with the new unique id. Then nothing changes.
CEquip* replacePiece(uint64_t oldUid, std::unique_ptr<CEquip> newPiece) {
  const bool isUidTaken = newPiece && newPiece->uid != oldUid && g_player.GetEquip(newPiece->uid);
  if (isUidTaken) return nullptr;

  // Both pieces can have the same unique id, so the old one must be removed first.
  g_player.DestoryAssignItem(oldUid, Data::EType::Equip);
  return newPiece ? g_player.Put(std::move(newPiece)) : nullptr;
}

// Handles a rank-up: the new piece that replaces the old one, and the materials that the player has left.
void Recv_NGE_Equip_Evolution(Net::Reader& in) {
  struct [[gnu::packed]] MaterialPile {
    uint64_t uid;
    uint16_t countLeft;
  };
  constexpr uint32_t kRankedUp = 131;
  auto receivedPiece = CEquip::ConstructEquip(in.Read<SSCEquip>());
  const uint8_t materialCount = in.U8();
  const uint64_t oldUid = in.U64();

  const CEquip* oldPiece = g_player.GetEquip(oldUid);
  CHero* wearer = oldPiece ? oldPiece->GetOwner() : nullptr;
  const SetBonuses bonusesBefore = leadSetBonuses();
  if (CEquip* newPiece = replacePiece(oldUid, std::move(receivedPiece))) {
    if (wearer) wearer->PutOn(*newPiece);
    showMarkersIfBonusIsLost(*newPiece, bonusesBefore);
    if (g_pEquipJinjieLayer) g_pEquipJinjieLayer->onRankedUp(oldUid, newPiece->uid);
    Sound::playEffect("sound/s_equip_jinjie.mp3");
    showTip(kRankedUp);
  }

  for (const MaterialPile& pile : in.Records<MaterialPile>(materialCount)) {
    g_player.SetPile(pile.uid, pile.countLeft);
  }
}

// Handles the new best enhancement of a piece, which is a bonus for one of its properties. The player pays with
// essences, and the message contains the number that he has left.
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

// Handles the new stats (random properties) of a reforged piece.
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

// Handles the feeding of other divine pieces to a piece: the new stages of its attributes, the consumed pieces, and the
// items that the player gets for them.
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

  for (const uint64_t consumedUid : readUidList(in)) {
    g_player.DestoryAssignItem(consumedUid, Data::EType::Equip);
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
