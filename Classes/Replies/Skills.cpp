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

// Messages about skills, skill books and exploration: main id 6.
namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;
using Data::g_skills;

namespace {

namespace texts {
constexpr uint32_t gained = 777, skillRaised = 1557;
}

// --- Skill slots: a hero has one set for battles against monsters, and another one for duels ---

// Puts a skill into a slot. Null empties the slot.
void putIntoSlot(Data::CHero& hero, SkillSet set, size_t slot, Data::CSkill* skill) {
  if (set == SkillSet::Normal) {
    hero.SetNewSkillInfo(slot, skill);
  } else {
    hero.SetNewPVPSkillInfo(slot, skill);
  }
}

// Reads the skills that the player has chosen for one set of a hero. The message contains the first four slots, which
// the player can arrange, but not the fifth one.
void readSkillSet(Net::Reader& in, SkillSet set) {
  const uint64_t heroUid = in.U64();
  Data::CHero* hero = g_player.GetHero(heroUid);
  if (!hero) return;

  // A skill can be in another slot than before, so all slots must be empty first.
  for (size_t slot = 0; slot < kSkillSlots; ++slot) {
    putIntoSlot(*hero, set, slot, nullptr);
  }
  for (size_t slot = 0; slot < kSkillSlots; ++slot) {
    const uint64_t skillUid = in.U64();
    if (Data::CSkill* skill = g_player.GetSkill(skillUid)) putIntoSlot(*hero, set, slot, skill);
  }
}

// These two handlers receive the reply after the player has changed one of a hero's two sets of skills.
void Recv_NGS_Skill_Move(Net::Reader& in) { readSkillSet(in, SkillSet::Normal); }
void Recv_NGS_Skill_PvP_Move(Net::Reader& in) { readSkillSet(in, SkillSet::PvP); }

// --- Feeding: a skill gets the experience of others, which disappear ---

// A skill slot of a hero, and the set to which it belongs.
struct SkillSlot {
  SkillSet set;
  size_t slot;
};

// Returns the hero's slots that contain the skill.
std::vector<SkillSlot> slotsWith(const Data::CHero& hero, const Data::CSkill& skill) {
  std::vector<SkillSlot> slots;
  for (size_t slot = 0; slot < Data::kHeroSkills; ++slot) {
    if (hero.GetSkill(slot) == &skill) slots.push_back({SkillSet::Normal, slot});
    if (hero.GetPVPSkill(slot) == &skill) slots.push_back({SkillSet::PvP, slot});
  }
  return slots;
}

// Reads the skills in all slots of the lead hero. A slot stays as it is if the player doesn't own the skill that the
// message names.
void readSkillsOfLeadHero(Net::Reader& in) {
  Data::CHero* leadHero = g_player.FindLeadHero();
  for (const SkillSet set : {SkillSet::Normal, SkillSet::PvP}) {
    for (size_t slot = 0; slot < Data::kHeroSkills; ++slot) {
      const uint64_t skillUid = in.U64();
      Data::CSkill* skill = g_player.GetSkill(skillUid);
      if (leadHero && skill) putIntoSlot(*leadHero, set, slot, skill);
    }
  }
}

// Handles the reply after the player has fed a skill. The server has replaced this skill by a new one with another
// unique id, and the client does the same.
void Recv_NGS_Skill_LevelUP(Net::Reader& in) {
  const auto newId = static_cast<uint16_t>(in.U32());
  const uint64_t newUid = in.U64();
  const uint64_t oldUid = in.U64();
  auto createdSkill = Data::CSkill::CreateSkill(newId, newUid);
  if (!createdSkill) return;

  // The new skill gets the slots of the old one. The message only contains the slots of the lead hero, so the client
  // must find those of a partner itself.
  const Data::CSkill* oldSkill = g_player.GetSkill(oldUid);
  Data::CHero* owner = oldSkill ? oldSkill->GetOwner() : nullptr;
  const std::vector<SkillSlot> slots = owner ? slotsWith(*owner, *oldSkill) : std::vector<SkillSlot>{};

  g_player.DestoryAssignItem(oldUid, EType::Skill);
  if (const auto* food = findRequestContext<SkillFood>()) {
    for (const uint64_t skillUid : food->skills) {
      g_player.DestoryAssignItem(skillUid, EType::Skill);
    }
  }

  Data::CSkill* newSkill = g_player.Put(std::move(createdSkill));
  for (const auto& [set, slot] : slots) {
    putIntoSlot(*owner, set, slot, newSkill);
  }

  uint64_t& shownSkillUid = g_skills.NowUpSkillUID;  // on the page for feeding
  if (shownSkillUid == oldUid) shownSkillUid = newUid;
  readSkillsOfLeadHero(in);
  Sound::playEffect("sound/s_skill_lianhua.mp3");
}

// --- Exploration: the player sends heroes to a cave to find skills ---

// Handles the reply to an exploration. The server has sent the found skills and items before, in a drop message.
void Recv_NGS_Skill_TanSuo(Net::Reader& in) {
  g_skills.iTSCDTime = static_cast<int32_t>(in.U64());  // seconds until the next exploration
  g_player.explorationCave = in.U8();
  in.Skip(1);  // unused
  g_player.silverExplorationsLeft = in.U16();
  g_player.ingotExplorationsLeft = in.U16();
  const bool isNextBetter = in.U8() == 1;
  Data::saveIsNextExplorationBetter(isNextBetter);

  const Drops drops = std::exchange(g_player.lastDrops, {});
  g_player.explorationDrops.insert(g_player.explorationDrops.end(), drops.begin(), drops.end());
  Sound::playEffect("sound/s_skill_tansuo.mp3");
  if (auto* screen = findWaitingScreen<CSkillTanSuoLayer>()) {
    screen->showExplorationResult(drops);
  } else {
    showRewardTips(drops);
  }
}

// --- Purchases ---

void showGain(const std::string& name) { ShowSystemTips(GameString(texts::gained) + name); }

// Handles the reply after the player has bought a skill or a skill book. The message contains the new size of a pile in
// the bag. After the purchase of a skill, this is the pile of skill pieces with which he has paid. After the purchase
// of a book, it is the pile of such books.
void Recv_NGS_Skill_DuiHuan(Net::Reader& in) {
  const auto itemId = static_cast<uint16_t>(in.U32());
  const uint64_t pileUid = in.U64();
  const uint32_t serverCount = in.U32();  // includes drops of the current battle

  // Only the request for a skill has a context.
  const auto* boughtSkill = findRequestContext<BoughtSkill>();
  if (boughtSkill) {
    const auto* row = tables().skillBaseData.GetSkillBaseDataByID(boughtSkill->id);
    if (row) showGain(row->name);
  }

  // If the pile is empty, the message doesn't contain its unique id.
  if (serverCount == 0) {
    if (const Data::CItem* pile = g_player.GetItemById(itemId)) g_player.SetPile(pile->uid, 0);
    return;
  }

  Data::CItem* pile = g_player.GetItem(pileUid);
  if (!pile) pile = g_player.Put(Data::CItem::CreateItem(itemId, pileUid));
  if (!HALVORN_CHECK(pile, "Pointer pItem is NULL")) return;
  HALVORN_CHECK(pile->GetID() == itemId, "can't match item id");  // a mismatch is only logged
  pile->SetPileNum(g_player.CountWithoutPendingDrops(pileUid, serverCount));
  if (!boughtSkill) showGain(pile->GetItemName());
}

// Handles the reply after the player has fused skill books. He gets skill points, and sometimes a better book, which
// the server has sent before in a drop message.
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
  const Drops gainedBooks = std::exchange(g_player.lastItemDrops, {});
  showFusionTips(gainedPoints, gainedBooks);
  if (auto* popup = findWaitingScreen<CSkillFusionLayer>()) popup->clearSlots();
}

// --- Skills of partners ---

// Handles the reply after the player has paid for new skills of a partner. The new skills replace the former ones.
void Recv_NGS_Skill_Refresh(Net::Reader& in) {
  struct [[gnu::packed]] NewSkill {
    uint8_t slot;
    uint32_t id;
    uint64_t uid;
  };
  const uint64_t heroUid = in.U64();
  g_player.skillReplacements = in.U16();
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

// Handles the reply after the player has raised a partner's skill by a level, which uses up a skill book. The request's
// context contains the partner and the book.
void Recv_NGS_Skill_Upgrade(Net::Reader& in) {
  constexpr uint32_t kUsedBooks = 1;
  const uint8_t slot = in.U8();
  const uint16_t newSkillId = in.U16();
  if (const auto* request = findRequestContext<RaisedSkill>()) {
    const Data::CHero* hero = g_player.GetHero(request->hero);
    if (Data::CSkill* skill = hero ? hero->GetSkill(slot) : nullptr) skill->Become(newSkillId);
    const Data::CItem* books = g_player.GetItemById(request->book);
    if (books) g_player.DestoryAssignItem(books->uid, EType::Item, kUsedBooks);
  }
  showTip(texts::skillRaised);
  if (auto* screen = findWaitingScreen<CSkillMercenaryListLayer>()) screen->playLevelUpEffect(slot);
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
