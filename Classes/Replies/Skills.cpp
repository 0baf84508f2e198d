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

namespace Halvorn::GameNet {

using Data::EType;
using Data::g_player;
using Data::g_skills;

namespace {

constexpr uint32_t kGained = 777, kRaised = 1557;

using SetSkill = void (Data::CHero::*)(size_t slot, Data::CSkill* skill);

template <SetSkill Set>
void Recv_NGS_Skill_Move(Net::Reader& in) {
  if (Data::CHero* hero = g_player.GetHero(in.U64())) {
    for (size_t slot = 0; slot < kSkillSlots; ++slot) {
      (hero->*Set)(slot, nullptr);
    }
    for (size_t slot = 0; slot < kSkillSlots; ++slot) {
      if (Data::CSkill* skill = g_player.GetSkill(in.U64())) (hero->*Set)(slot, skill);
    }
  }
}

void Recv_NGS_Skill_LevelUP(Net::Reader& in) {
  const auto id = static_cast<uint16_t>(in.U32());
  const uint64_t uid = in.U64(), refined = in.U64();
  auto better = Data::CSkill::CreateSkill(id, uid);
  if (!better) return;
  // The slots that the answer names are the lead hero's. A partner keeps the skill where it was.
  const Data::CSkill* former = g_player.GetSkill(refined);
  Data::CHero* carrier = former ? former->GetOwner() : nullptr;
  std::vector<std::pair<SetSkill, size_t>> places;
  for (size_t slot = 0; carrier && slot < Data::kHeroSkills; ++slot) {
    if (carrier->GetSkill(slot) == former) places.emplace_back(&Data::CHero::SetNewSkillInfo, slot);
    if (carrier->GetPVPSkill(slot) == former) places.emplace_back(&Data::CHero::SetNewPVPSkillInfo, slot);
  }
  g_player.DestoryAssignItem(refined, EType::Skill);
  if (const auto* food = findRequestContext<SkillFood>()) {
    for (const uint64_t eaten : food->skills) {
      g_player.DestoryAssignItem(eaten, EType::Skill);
    }
  }
  Data::CSkill* grown = g_player.Put(std::move(better));
  for (const auto& [set, slot] : places) {
    (carrier->*set)(slot, grown);
  }
  if (g_skills.NowUpSkillUID == refined) g_skills.NowUpSkillUID = uid;
  Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  for (const SetSkill set : {&Data::CHero::SetNewSkillInfo, &Data::CHero::SetNewPVPSkillInfo}) {
    for (size_t slot = 0; slot < Data::kHeroSkills; ++slot) {
      Data::CSkill* skill = g_player.GetSkill(in.U64());
      if (lead && skill) (lead->*set)(slot, skill);
    }
  }
  Sound::playEffect("sound/s_skill_lianhua.mp3");
}

void Recv_NGS_Skill_TanSuo(Net::Reader& in) {
  g_skills.iTSCDTime = static_cast<int32_t>(in.U64());
  g_player.explorationCave = in.U8();
  in.Skip(1);
  g_player.silverExplorationsLeft = in.U16();
  g_player.ingotExplorationsLeft = in.U16();
  Data::saveIsNextExplorationBetter(in.U8() == 1);
  const Drops found = std::exchange(g_player.lastDrops, {});
  g_player.explorationDrops.insert(g_player.explorationDrops.end(), found.begin(), found.end());
  Sound::playEffect("sound/s_skill_tansuo.mp3");
  auto* screen = findWaitingScreen<CSkillTanSuoLayer>();
  screen ? screen->explored(found) : showRewardTips(found);
}

// Pieces that were spent on a skill, or a book that was bought.
void Recv_NGS_Skill_DuiHuan(Net::Reader& in) {
  const auto id = static_cast<uint16_t>(in.U32());
  const uint64_t uid = in.U64();
  const uint32_t pile = in.U32();
  if (const auto* bought = findRequestContext<BoughtSkill>()) {
    const auto* skill = tables().skillBaseData.GetSkillBaseDataByID(bought->id);
    if (skill) ShowSystemTips(GameString(kGained) + std::string(skill->name));
  }
  Data::CItem* item = pile > 0 ? g_player.GetItem(uid) : g_player.GetItemById(id);
  if (pile == 0) {
    if (item) g_player.SetPile(item->uid, 0);
  } else {
    if (!item) item = g_player.Put(Data::CItem::CreateItem(id, uid));
    if (!HALVORN_CHECK(item, "Pointer pItem is NULL")) return;
    HALVORN_CHECK(item->GetID() == id, "can't match item id");
    item->SetPileNum(g_player.CountWithoutPendingDrops(uid, pile));
    if (!findRequestContext<BoughtSkill>()) ShowSystemTips(GameString(kGained) + std::string(item->GetItemName()));
  }
}

struct [[gnu::packed]] NewSkill {
  uint8_t slot;
  uint32_t id;
  uint64_t uid;
};

void Recv_NGS_Skill_Refresh(Net::Reader& in) {
  Data::CHero* hero = g_player.GetHero(in.U64());
  g_player.skillRefreshes = in.U16();
  for (const NewSkill& record : in.Records<NewSkill>(in.U8())) {
    if (!hero || record.slot >= Data::kHeroSkills) continue;
    if (const Data::CSkill* former = hero->GetSkill(record.slot)) g_player.DestoryAssignItem(former->uid, EType::Skill);
    Data::CSkill* skill =
        g_player.Put(Data::CSkill::CreateSkill(static_cast<uint16_t>(record.id), uint64_t{record.uid}));
    if (skill) hero->SetNewSkillInfo(record.slot, skill);
  }
}

void Recv_NGS_Skill_Merge(Net::Reader& in) {
  struct [[gnu::packed]] Used {
    uint64_t uid;
    uint16_t count;
  };
  for (const Used& used : in.Records<Used>(in.U8())) {
    g_player.DestoryAssignItem(used.uid, EType::Item, used.count);
  }
  const uint16_t points = in.U16();
  const Drops books = std::exchange(g_player.lastItemDrops, {});
  tellFused(points, books);
  if (auto* popup = findWaitingScreen<CSkillFusionLayer>()) popup->fused();
}

void Recv_NGS_Skill_Upgrade(Net::Reader& in) {
  const uint8_t slot = in.U8();
  const uint16_t id = in.U16();
  if (const auto* raised = findRequestContext<RaisedSkill>()) {
    const Data::CHero* hero = g_player.GetHero(raised->hero);
    if (Data::CSkill* skill = hero ? hero->GetSkill(slot) : nullptr) skill->Become(id);
    if (const Data::CItem* pile = g_player.GetItemById(raised->book)) {
      g_player.DestoryAssignItem(pile->uid, EType::Item);
    }
  }
  showTip(kRaised);
  if (auto* list = findWaitingScreen<CSkillMercenaryListLayer>()) list->raised(slot);
}

}  // namespace

void initialize_NMT_GS_SKILL(MessageTable& table) {
  table.Register(1, Recv_NGS_Skill_Move<&Data::CHero::SetNewSkillInfo>);
  table.Register(2, Recv_NGS_Skill_LevelUP);
  table.Register(3, Recv_NGS_Skill_TanSuo);
  table.Register(4, Recv_NGS_Skill_DuiHuan);
  table.Register(5, Recv_NGS_Skill_Move<&Data::CHero::SetNewPVPSkillInfo>);
  table.Register(6, Recv_NGS_Skill_Refresh);
  table.Register(7, Recv_NGS_Skill_Merge);
  table.Register(8, Recv_NGS_Skill_Upgrade);
}

}  // namespace Halvorn::GameNet
