#include <algorithm>
#include <array>
#include <utility>

#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Equipment.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Heroes.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"

namespace Halvorn::GameNet {

using Data::CEquip;
using Data::CHero;
using Data::g_player;

namespace {

constexpr uint32_t kEnhanced = 12;
constexpr int16_t kNowhere = -1;
constexpr uint16_t kNoKind = 0xFFFF;
constexpr uint16_t kEssence = 1200;

// The stage of a divine attribute that is in force while every piece of the lead hero has at least that level.
uint16_t activeStage(uint16_t artifact, int level) {
  constexpr int kMostStages = 100;  // a table may lead in a circle
  const CArtifactBasedata& stages = tables().artifactBasedata;
  const _SArtifactBasedata* stage = artifact ? stages.GetSArtifactBasedataByID(artifact) : nullptr;
  for (int i = 0; stage && stage->requiredLevel > level; ++i) {
    stage = stage->previous > 0 && i < kMostStages ? stages.GetSArtifactBasedataByID(stage->previous) : nullptr;
  }
  return stage ? static_cast<uint16_t>(stage->id) : 0;
}

// The divine attributes of the lead hero's pieces are as strong as his least enhanced piece allows; none are in force
// while a place is empty.
void RefreshArtifactLevels() {
  constexpr int kHighest = 20;  // that a stage asks for
  const CHero* hero = g_player.GetHeroFromDisplayList(0);
  if (!hero) return;
  int level = kHighest;
  for (uint8_t slot = 1; slot <= CHero::kEquipSlots; ++slot) {
    const CEquip* piece = hero->GetEquip(slot);
    level = piece ? std::min<int>(level, piece->enhanceLevel) : 0;
  }
  for (uint8_t slot = 1; slot <= CHero::kEquipSlots; ++slot) {
    CEquip* piece = hero->GetEquip(slot);
    for (size_t i = 0; piece && i < piece->divine.size(); ++i) {
      piece->activeDivine[i] = level > 0 ? activeStage(piece->divine[i], level) : 0;
    }
  }
}

using Bonuses = std::vector<const _SEquipSuitData::Bonus*>;

Bonuses bonusesOfLead() {
  const CHero* lead = g_player.GetHeroFromDisplayList(0);
  return lead ? Data::equipmentSetBonuses(*lead) : Bonuses();
}

// Other kinds may be worth wearing only now that the lead hero's suit has lost one of the bonuses that it had.
void pointOutOthers(const CEquip& changed, const Bonuses& had) {
  const Bonuses left = bonusesOfLead();
  if (std::ranges::all_of(had, [&](const auto* bonus) { return std::ranges::find(left, bonus) != left.end(); })) return;
  for (const auto& [uid, object] : g_player.GetObjects(Data::EType::Equip)) {
    const auto& piece = static_cast<const CEquip&>(*object);
    if (piece.GetEquipType() != changed.GetEquipType()) Data::UpdateBlink(piece);
  }
}

void changeClothes(CHero* hero, CEquip* piece, bool wears, const Bonuses& had, bool gemsMoved = false) {
  constexpr uint32_t kGemsMoved = 1333;
  if (hero && piece) {
    hero->SetEquip(*piece, wears);
    if (wears) Sound::playEffect("sound/change_weapon.mp3");
    pointOutOthers(*piece, had);
  }
  RefreshArtifactLevels();
  std::vector<TipLine> lines;
  if (gemsMoved) lines.push_back({GameString(kGemsMoved), TipLine::Gain});
  showHeroChanges(lines);
}

void Recv_NGE_Equip_Move(Net::Reader& in) {
  const uint8_t kind = in.U8();
  in.Skip(1);
  const bool wears = in.I16() != kNowhere;
  CHero* hero = g_player.GetHero(in.U64());
  CEquip* piece = g_player.GetEquip(in.U64());
  const Bonuses had = bonusesOfLead();
  if (CEquip* worn = hero ? hero->GetEquip(kind) : nullptr) worn->activeDivine = {};
  if (hero) hero->DelEquip(kind);
  changeClothes(hero, piece, wears, had);
}

void Recv_NGE_Equip_Replace(Net::Reader& in) {
  struct [[gnu::packed]] Gem {
    uint16_t id;
    uint64_t uid;
  };
  const uint16_t kind = in.U16();
  in.Skip(8);
  CEquip* piece = g_player.GetEquip(in.U64());
  CHero* hero = g_player.GetHero(in.U64());
  CEquip* old = hero && kind <= CHero::kEquipSlots ? hero->GetEquip(static_cast<uint8_t>(kind)) : nullptr;
  const Bonuses had = bonusesOfLead();
  if (old) hero->SetEquip(*old, false);
  if (old) old->activeDivine = {};
  bool gemsMoved = false;
  if (old && piece && piece->GetEquipType() == kind) {
    const auto gems = in.Records<Gem>(in.U8(), piece->gems.size());
    for (size_t hole = 0; hole < gems.size(); ++hole) {
      old->gems[hole] = 0;
      piece->gems[hole] = gems[hole].uid ? gems[hole].id : 0;
      gemsMoved |= piece->gems[hole] != 0;
    }
  }
  changeClothes(hero, piece, kind != kNoKind, had, gemsMoved);
}

void Recv_NGE_Equip_Enhance(Net::Reader& in) {
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint16_t level = in.U16();
  const uint64_t stones = in.U64();
  const uint32_t left = in.U32();
  if (piece) {
    const int gained = level - piece->enhanceLevel;
    piece->Enhance(level);
    Sound::playEffect("sound/upgrade_weapon.mp3");
    showTip(kEnhanced, gained);
  }
  g_player.SetPile(stones, left);
  RefreshArtifactLevels();
}

// A piece of the next rank takes the old one's place.
void Recv_NGE_Equip_Evolution(Net::Reader& in) {
  constexpr uint32_t kRanked = 131;
  auto made = CEquip::ConstructEquip(in.Read<SSCEquip>());
  const uint8_t materials = in.U8();
  const uint64_t old = in.U64();
  const CEquip* piece = g_player.GetEquip(old);
  CHero* wearer = piece ? piece->GetOwner() : nullptr;
  const Bonuses had = bonusesOfLead();
  // Before the new one comes, which may go by the same number.
  const bool isReplaced = !made || made->uid == old || !g_player.GetEquip(made->uid);
  if (isReplaced) g_player.DestoryAssignItem(old, Data::EType::Equip);
  CEquip* next = made && isReplaced ? g_player.Put(std::move(made)) : nullptr;
  if (next) {
    if (wearer) wearer->SetEquip(*next, true);
    pointOutOthers(*next, had);
    if (g_pEquipJinjieLayer) g_pEquipJinjieLayer->ranked(old, next->uid);
    Sound::playEffect("sound/s_equip_jinjie.mp3");
    showTip(kRanked);
  }
  for (int i = 0; i < materials && in.Left() >= 10; ++i) {
    const uint64_t item = in.U64();
    g_player.SetPile(item, in.U16());
  }
}

void Recv_NGE_Equip_Utmost_Enhance(Net::Reader& in) {
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t property = in.U8(), grade = in.U8();
  const uint32_t left = in.U32();
  if (piece) {
    piece->bestEnhanceType = property;
    piece->bestEnhanceGrade = grade;
    if (const Data::CItem* essence = g_player.GetItemById(kEssence)) g_player.SetPile(essence->uid, left);
    Sound::playEffect("sound/s_equip_qianghua.mp3");
  }
}

// What was picked since the request stays so.
void dropGonePicks() {
  std::erase_if(Data::g_equipment.pSmeltEquip, [](uint64_t uid) { return !g_player.GetEquip(uid); });
}

// --- Divine attributes

void Recv_NGE_Equip_God_Transform(Net::Reader& in) {
  constexpr uint32_t kDone = 739;
  CEquip* from = g_player.GetEquip(in.U64());
  CEquip* to = g_player.GetEquip(in.U64());
  if (from && to) {
    to->divine = std::exchange(from->divine, {});
    to->divineExperience = std::exchange(from->divineExperience, 0);
    from->activeDivine = {};
    ShowSystemTips(GameString(kDone), TipLine::Gain, 30, true, true);
  }
  RefreshArtifactLevels();
}

void Recv_NGE_Equip_God_Feed(Net::Reader& in) {
  constexpr uint16_t kCrystal = 1000;
  constexpr uint32_t kFed = 681, kCrystals = 677, kEssences = 1424;
  CEquip* piece = g_player.GetEquip(in.U64());
  const std::array<uint16_t, 2> divine = {in.U16(), in.U16()};
  const uint32_t experience = in.U32();
  if (piece) {
    piece->divine = divine;
    piece->divineExperience = static_cast<int32_t>(experience);
  }
  const uint8_t eaten = in.U8();
  for (int i = 0; i < eaten && in.Left() >= sizeof(uint64_t); ++i) {
    g_player.DestoryAssignItem(in.U64(), Data::EType::Equip);
  }
  std::vector<TipLine> lines = {{GameString(kFed), TipLine::Gain}};
  for (const Reward& found : ReadRewards(in, in.U8())) {
    if (found.count) g_player.AddToPile(found.uid, found.id, found.count);
    if (found.id == kCrystal) lines.push_back({gameText(kCrystals, +found.count), TipLine::Gain});
    if (found.id == kEssence) lines.push_back({gameText(kEssences, +found.count), TipLine::Gain});
  }
  dropGonePicks();
  RefreshArtifactLevels();
  ShowTipLines(lines);
}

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

// --- Gems. What they give comes with the hero's new properties.

void setGem(CEquip* piece, uint8_t hole, uint16_t gem) {
  if (piece && hole < piece->gems.size()) piece->gems[hole] = gem;
}

void Recv_NGE_Equip_Embed(Net::Reader& in) {
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint64_t uid = in.U64();
  const uint8_t hole = in.U8();
  if (const Data::CItem* gem = g_player.GetItem(uid); gem && piece) {
    setGem(piece, hole, gem->GetID());
    g_player.DestoryAssignItem(uid, Data::EType::Item);
  }
  Sound::playEffect("sound/s_xiangqianbaoshi.mp3");
}

void Recv_NGE_Equip_UnEmbed(Net::Reader& in) {
  const uint16_t id = in.U16();
  const uint64_t uid = in.U64();
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t hole = in.U8();
  if (!g_player.AddToPile(uid, id, 1)) return;
  setGem(piece, hole, 0);
  Sound::playEffect("sound/s_quxiabaoshi.mp3");
}

void Recv_NGE_Equip_Make_Hole(Net::Reader& in) {
  const uint16_t holes = in.U16();
  if (holes > 1) {
    const uint64_t item = in.U64();
    g_player.SetPile(item, in.U32());
  }
  constexpr uint16_t kMostHoles = 4;
  const auto* punched = findRequestContext<OpenedGemSlot>();
  CEquip* piece = punched ? g_player.GetEquip(punched->uid) : nullptr;
  if (piece && holes > piece->openGemSlots && holes <= kMostHoles) piece->openGemSlots = static_cast<uint8_t>(holes);
}

// A pile of gems or of what gems take has changed. What isn't there has no line.
void setLess(std::vector<TipLine>& lines, uint64_t uid, uint32_t left, uint32_t usedBesides = 0) {
  const Data::CItem* item = g_player.GetItem(uid);
  if (!item) return;
  const std::string name = item->GetItemName();
  lines.push_back({formatText("%s -%d", name, g_player.SetPile(uid, left) + usedBesides), TipLine::Loss});
}

void setMore(std::vector<TipLine>& lines, uint64_t uid, uint16_t id, uint32_t held) {
  Data::CItem* item = g_player.GetItem(uid);
  if (!item) item = g_player.Put(Data::CItem::CreateItem(id, uid));
  if (!item) return;
  held = g_player.InBag(uid, held);
  lines.push_back(
      {formatText("%s +%d", item->GetItemName(), held - std::min(held, item->GetPileNum())), TipLine::Gain});
  item->SetPileNum(held);
}

void Recv_NEI_Gem_Up(Net::Reader& in) {
  const uint64_t source = in.U64();
  const uint32_t left = in.U32();
  const uint64_t result = in.U64();
  const uint16_t id = in.U16();
  const uint32_t held = in.U32();
  in.Skip(9);
  const uint64_t material = in.U64();
  const uint32_t materialLeft = in.U32();
  std::vector<TipLine> lines;
  setLess(lines, source, left);
  setMore(lines, result, id, held);
  setLess(lines, material, materialLeft);
  ShowTipLines(lines);
  Sound::playEffect("sound/s_baoshihecheng.mp3");
}

void Recv_NEI_Gem_Merge(Net::Reader& in) {
  const uint64_t source = in.U64();
  const uint32_t left = in.U32();
  const uint64_t result = in.U64();
  const uint16_t id = in.U16();
  const uint32_t held = in.U32();
  CEquip* piece = g_player.GetEquip(in.U64());
  const uint8_t hole = in.U8();

  std::vector<TipLine> lines;
  setLess(lines, source, left, piece ? 1 : 0);  // the one that was set
  std::vector<TipLine> gained;
  if (result) setMore(gained, result, id, held);
  if (!piece) lines.insert(lines.end(), gained.begin(), gained.end());  // a set one shows by itself
  setGem(piece, hole, id);
  Sound::playEffect("sound/s_baoshihecheng.mp3");
  if (piece) Sound::playEffect("sound/s_xiangqianbaoshi.mp3");
  ShowTipLines(lines);
  if (auto* popup = findWaitingScreen<CBaoshiHechengLayer>()) popup->merged();
}

// --- Furnace and forge

// What fell out of the furnace besides came with a drop message. White pieces are not worth a line.
void addDrops(std::vector<TipLine>& lines) {
  constexpr uint32_t kPiece = 678, kItemDropped = 1453;
  constexpr int kSize = 25, kGreenPiece = 2;
  for (const CEquip* piece : Data::g_drops.DropEquip) {
    if (piece->GetItemQuality() < kGreenPiece) continue;
    lines.push_back(
        {formatText("%s：Lv%u %s", GameString(kPiece), unsigned{piece->GetLevelLimit()}, piece->GetItemName()),
         tipLineColor(piece->GetItemQuality()), kSize});
  }
  for (const auto& [item, count] : Data::g_drops.DropItem) {
    lines.push_back({formatText("%s:%s*%d", GameString(kItemDropped), item->GetItemName(), count),
                     tipLineColor(item->GetItemQuality()), kSize});
  }
  Data::g_drops = {};
}

void Recv_NGE_Equip_Smelt(Net::Reader& in) {
  constexpr uint32_t kPoints = 676, kFound = 1344;
  constexpr int kPrecious = 5;
  const uint8_t count = in.U8();
  for (int i = 0; i < count && in.Left() >= sizeof(uint64_t); ++i) {
    const uint64_t uid = in.U64();
    const CEquip* piece = g_player.GetEquip(uid);
    if (piece && piece->GetItemQuality() >= kPrecious) Data::g_equipment.equipSmeltTips = false;
    g_player.DestoryAssignItem(uid, Data::EType::Equip);
  }
  const uint16_t points = in.U16();
  addClamped(g_player.smeltingPoints, points);
  std::vector<TipLine> lines;
  if (points) lines.push_back({gameText(kPoints, points), TipLine::Gain, 25});
  for (const Reward& found : ReadRewards(in, in.U8())) {
    const Data::CItem* item = found.count ? g_player.AddToPile(found.uid, found.id, found.count) : nullptr;
    if (item) lines.push_back({gameText(kFound, item->GetItemName(), +found.count), TipLine::Gain, 25});
  }
  addDrops(lines);
  dropGonePicks();
  ShowTipLines(lines);
  if (auto* furnace = findWaitingScreen<CEquipSmeltLayer>()) furnace->smelted();
}

void Recv_NGE_Equip_Forge(Net::Reader& in) {
  Reward piece{};
  piece.kind = ThingKind::Equip;
  piece.id = static_cast<uint16_t>(in.U32());
  piece.uid = in.U64();
  for (int i = 0; i < 4; ++i) {
    piece.stats[i] = in.U32();
  }
  piece.gemSlots = in.U32();
  addRewardWithTip(piece);
}

void Recv_NGE_Equip_Normal_Forge(Net::Reader& in) {
  constexpr uint32_t kGained = 777, kSoMany = 2105;
  const uint16_t kind = in.U16();
  if (kind == ThingKind::Equip) return Recv_NGE_Equip_Forge(in);
  const auto made = in.Read<_RewardBase>();
  const Data::CItem* item = kind == ThingKind::Item ? g_player.AddToPile(made.uid, made.id, made.count) : nullptr;
  if (item) ShowSystemTips(gameText(kSoMany, GameString(kGained), item->GetItemName(), +made.count));
}

void Recv_NGE_Equip_Normal_View(Net::Reader& in) {
  auto& offer = Data::g_equipment.offer;
  g_player.forgeRefreshes = in.U16();
  offer = {.kind = in.U16(), .id = in.U16()};
  in.Skip(4);
  for (int32_t& stat : offer.stats) {
    stat = in.I32();
  }
  if (findOpenScreen<CEquipSmeltLayer>()) openIfAwaited<CEquipNormalForgeLayer>();
}

void Recv_NGE_Equip_Ride_Level_Up(Net::Reader& in) {
  g_player.mountLevel = in.U8();
  showHeroChanges();
}

}  // namespace

void initialize_NMT_GS_ITEM(MessageTable& table) {
  table.Register(1, Recv_NEI_Gem_Merge);
  table.Register(2, Recv_NEI_Gem_Up);
}

void initialize_NMT_GS_EQUIP(MessageTable& table) {
  table.Register(2, Recv_NGE_Equip_Evolution);
  table.Register(8, Recv_NGE_Equip_God_Transform);
  table.Register(9, Recv_NGE_Equip_God_Feed);
  table.Register(15, Recv_NGE_Equip_Utmost_Enhance);
  table.Register(3, Recv_NGE_Equip_Pure);
  table.Register(5, Recv_NGE_Equip_Embed);
  table.Register(6, Recv_NGE_Equip_UnEmbed);
  table.Register(7, Recv_NGE_Equip_Smelt);
  table.Register(10, Recv_NGE_Equip_Forge);
  table.Register(11, Recv_NGE_Equip_Normal_Forge);
  table.Register(12, Recv_NGE_Equip_Normal_View, {11});  // a new offer
  table.Register(13, Recv_NGE_Equip_Make_Hole);
  table.Register(14, Recv_NGE_Equip_Ride_Level_Up);
  table.Register(1, Recv_NGE_Equip_Move);
  table.Register(4, Recv_NGE_Equip_Enhance);
  table.Register(16, Recv_NGE_Equip_Replace);
}

}  // namespace Halvorn::GameNet
