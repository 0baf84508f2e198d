#include <array>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Assert.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/NextExploration.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Skills.h"
#include "Classes/UI/Skills/SkillFusionLayer.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "Classes/UI/Skills/SkillTanSuoLayer.h"

// Replies about skills and exploration: main id 6.
namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;
using Data::g_skills;

namespace {

namespace texts {
constexpr uint32_t gained = 777, skillRaised = 1557;
}

// --- Skill slots ---

// A hero has two sets of skill slots: one for battles against monsters, one for duels. This type is the function of
// CHero that puts a skill into a slot of one of these sets.
using PutIntoSlot = void (Data::CHero::*)(size_t slot, Data::CSkill* skill);

// Both sets, in the order in which messages contain them.
constexpr std::array<PutIntoSlot, 2> kSkillSets = {&Data::CHero::SetNewSkillInfo, &Data::CHero::SetNewPVPSkillInfo};

// Reads the skills that the player has put into the slots of one set.
void readSkillSet(Net::Reader& in, PutIntoSlot putIntoSlot) {
  const uint64_t heroUid = in.U64();
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;

  // Slots for which the message has no skill stay empty.
  for (size_t slot = 0; slot < kSkillSlots; ++slot) {
    (hero->*putIntoSlot)(slot, nullptr);
  }
  for (size_t slot = 0; slot < kSkillSlots; ++slot) {
    const uint64_t skillUid = in.U64();
    if (Data::CSkill* skill = g_player.GetSkill(skillUid)) (hero->*putIntoSlot)(slot, skill);
  }
}

void Recv_NGS_Skill_Move(Net::Reader& in) { readSkillSet(in, &Data::CHero::SetNewSkillInfo); }

void Recv_NGS_Skill_PvP_Move(Net::Reader& in) { readSkillSet(in, &Data::CHero::SetNewPVPSkillInfo); }

// --- Feeding: a skill gets the experience of others, and becomes a new object ---

// A slot in which a hero has a skill.
struct OccupiedSlot {
  PutIntoSlot putIntoSlot;  // for the set of the slot
  size_t slot;
};

std::vector<OccupiedSlot> findSlotsWith(const Data::CHero& hero, const Data::CSkill& skill) {
  std::vector<OccupiedSlot> slots;
  for (size_t slot = 0; slot < Data::kHeroSkills; ++slot) {
    if (hero.GetSkill(slot) == &skill) slots.push_back({&Data::CHero::SetNewSkillInfo, slot});
    if (hero.GetPVPSkill(slot) == &skill) slots.push_back({&Data::CHero::SetNewPVPSkillInfo, slot});
  }
  return slots;
}

// Reads the skills in all slots of the lead hero. Slots whose skill the player doesn't own stay as they are.
void readSkillsOfLeadHero(Net::Reader& in) {
  Data::CHero* leadHero = g_player.GetHeroFromDisplayList(0);
  for (const PutIntoSlot putIntoSlot : kSkillSets) {
    for (size_t slot = 0; slot < Data::kHeroSkills; ++slot) {
      const uint64_t skillUid = in.U64();
      Data::CSkill* skill = g_player.GetSkill(skillUid);
      if (leadHero && skill) (leadHero->*putIntoSlot)(slot, skill);
    }
  }
}

// Handles the new skill that replaces a fed one.
void Recv_NGS_Skill_LevelUP(Net::Reader& in) {
  const auto newId = static_cast<uint16_t>(in.U32());
  const uint64_t newUid = in.U64();
  const uint64_t oldUid = in.U64();
  auto createdSkill = Data::CSkill::CreateSkill(newId, newUid);
  if (!createdSkill) return;

  // The message contains only the slots of the lead hero. If a partner has the old skill, the new one takes its slots.
  const Data::CSkill* oldSkill = g_player.GetSkill(oldUid);
  Data::CHero* owner = oldSkill ? oldSkill->GetOwner() : nullptr;
  const std::vector<OccupiedSlot> slots = owner ? findSlotsWith(*owner, *oldSkill) : std::vector<OccupiedSlot>{};

  g_player.DestoryAssignItem(oldUid, EType::Skill);
  if (const auto* food = findRequestContext<SkillFood>()) {
    for (const uint64_t skillUid : food->skills) {
      g_player.DestoryAssignItem(skillUid, EType::Skill);
    }
  }

  Data::CSkill* newSkill = g_player.Put(std::move(createdSkill));
  for (const auto& [putIntoSlot, slot] : slots) {
    (owner->*putIntoSlot)(slot, newSkill);
  }
  if (g_skills.NowUpSkillUID == oldUid) g_skills.NowUpSkillUID = newUid;
  readSkillsOfLeadHero(in);
  Sound::playEffect("sound/s_skill_lianhua.mp3");
}

// --- Exploration ---

// Handles an exploration. Its finds have arrived before, in a drop message.
void Recv_NGS_Skill_TanSuo(Net::Reader& in) {
  g_skills.iTSCDTime = static_cast<int32_t>(in.U64());
  g_player.explorationCave = in.U8();
  in.Skip(1);
  g_player.silverExplorationsLeft = in.U16();
  g_player.ingotExplorationsLeft = in.U16();
  const bool isNextBetter = in.U8() == 1;
  Data::keepNextExploration(isNextBetter);

  const Drops finds = std::exchange(g_player.lastDrops, {});
  g_player.explorationDrops.insert(g_player.explorationDrops.end(), finds.begin(), finds.end());
  Sound::playEffect("sound/s_skill_tansuo.mp3");
  if (auto* screen = findWaitingScreen<CSkillTanSuoLayer>()) {
    screen->explored(finds);
  } else {
    showRewardTips(finds);
  }
}

// --- Purchases ---

void showGain(const std::string& name) { ShowSystemTips(GameString(texts::gained) + name); }

// Handles the new size of a pile after a purchase. The player has either bought a skill for the items of this pile, or
// received the items, which are skill books. Only the first request has a context.
void Recv_NGS_Skill_DuiHuan(Net::Reader& in) {
  const auto itemId = static_cast<uint16_t>(in.U32());
  const uint64_t pileUid = in.U64();
  const uint32_t serverCount = in.U32();

  const auto* boughtSkill = findRequestContext<BoughtSkill>();
  if (boughtSkill) {
    const auto* row = tables().skillBaseData.GetSkillBaseDataByID(boughtSkill->id);
    if (row) showGain(row->name);
  }

  // The message about an empty pile has no unique id.
  if (serverCount == 0) {
    if (const Data::CItem* pile = g_player.GetItemById(itemId)) g_player.SetPile(pile->uid, 0);
    return;
  }

  Data::CItem* pile = g_player.GetItem(pileUid);
  if (!pile) pile = g_player.Put(Data::CItem::CreateItem(itemId, pileUid));
  if (!HALVORN_CHECK(pile, "Pointer pItem is NULL")) return;
  HALVORN_CHECK(pile->GetID() == itemId, "can't match item id");  // only logged
  pile->SetPileNum(g_player.InBag(pileUid, serverCount));
  if (!boughtSkill) showGain(pile->GetItemName());
}

// Handles a fusion of skill books, which gives points, and sometimes a better book. The book has arrived before, in a
// drop message.
void Recv_NGS_Skill_Merge(Net::Reader& in) {
  struct [[gnu::packed]] UsedBooks {
    uint64_t pileUid;
    uint16_t count;
  };
  const uint8_t pileCount = in.U8();
  for (const UsedBooks& used : in.Records<UsedBooks>(pileCount)) {
    g_player.DestoryAssignItem(used.pileUid, EType::Item, used.count);
  }
  const uint16_t gainedPoints = in.U16();
  const Drops gainedBooks = std::exchange(g_player.droppedItems, {});
  tellFused(gainedPoints, gainedBooks);
  if (auto* popup = findWaitingScreen<CSkillFusionLayer>()) popup->fused();
}

// --- Skills of partners ---

// Handles new skills of a partner, which replace the former ones.
void Recv_NGS_Skill_Refresh(Net::Reader& in) {
  struct [[gnu::packed]] NewSkill {
    uint8_t slot;
    uint32_t id;
    uint64_t uid;
  };
  const uint64_t heroUid = in.U64();
  g_player.skillRefreshes = in.U16();
  const uint8_t skillCount = in.U8();
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;

  for (const NewSkill& record : in.Records<NewSkill>(skillCount)) {
    if (record.slot >= Data::kHeroSkills) continue;
    const Data::CSkill* formerSkill = hero->GetSkill(record.slot);
    if (formerSkill) g_player.DestoryAssignItem(formerSkill->uid, EType::Skill);

    auto createdSkill = Data::CSkill::CreateSkill(static_cast<uint16_t>(record.id), record.uid);
    Data::CSkill* newSkill = g_player.Put(std::move(createdSkill));
    if (newSkill) hero->SetNewSkillInfo(record.slot, newSkill);
  }
}

// Handles the next level of a partner's skill, which has used up a skill book. The hero and the book are in the
// request's context.
void Recv_NGS_Skill_Upgrade(Net::Reader& in) {
  const uint8_t slot = in.U8();
  const uint16_t newSkillId = in.U16();
  if (const auto* request = findRequestContext<RaisedSkill>()) {
    const Data::CHero* hero = g_player.GetHero(request->hero);
    if (Data::CSkill* skill = hero ? hero->GetSkill(slot) : nullptr) skill->Become(newSkillId);
    const Data::CItem* books = g_player.GetItemById(request->book);
    if (books) g_player.DestoryAssignItem(books->uid, EType::Item);
  }
  showTip(texts::skillRaised);
  if (auto* screen = findWaitingScreen<CSkillMercenaryListLayer>()) screen->raised(slot);
}

}  // namespace

void initialize_NMT_GS_SKILL(MessageTable& table) {
  table.Register(1, Recv_NGS_Skill_Move);
  table.Register(2, Recv_NGS_Skill_LevelUP);
  table.Register(3, Recv_NGS_Skill_TanSuo);
  table.Register(4, Recv_NGS_Skill_DuiHuan);
  table.Register(5, Recv_NGS_Skill_PvP_Move);
  table.Register(6, Recv_NGS_Skill_Refresh);
  table.Register(7, Recv_NGS_Skill_Merge);
  table.Register(8, Recv_NGS_Skill_Upgrade);
}

}  // namespace Halvorn::GameNet
