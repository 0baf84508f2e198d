#include "Classes/UI/Equipment/ToolInfoLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "Classes/UI/Equipment/BaoshiJinjieLayer.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/Reincarnation.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t tooFew = 124, lacking = 441, anyRace = 624, races = 688, use = 908, open = 1089, openMore = 1191,
                   learn = 1213, isKnown = 1214, notYet = 1215, merge = 1714, mergeTen = 1216, swallow = 1697,
                   swallowMore = 1698, pillsAtOnce = 1552, spiritIsFull = 1494, forPartners = 2219,
                   ofAnotherTrade = 2228;
}

enum ItemType { Package = 2, Gem = 4, Chest = 5, SkillBook = 7 };
constexpr int kAtOnce = 10, kMoreAtOnce = 100;
constexpr uint16_t kReincarnationPill = 10710;

bool isPackage(const SItemBaseData& row) { return row.type == Package || row.type == Chest; }
bool isPill(const SItemBaseData& row) { return isPackage(row) && row.id == kReincarnationPill; }

// How many pills it takes to fill the last level of the spirit that the next reincarnation asks for; at least one.
int32_t getReinUseNumToLevelUp(int32_t pills, int32_t worth) {
  const auto& info = Data::g_skills.pReincarnationInfo;
  const PrimordialSpiritData& levels = tables().primordialSpiritData;
  const bool hasNext = info.level + 1 <= static_cast<int>(levels.reincarnations.size());
  const auto* stage = levels.getReincarnationDataByLevel(info.level + (hasNext ? 1 : 0));
  const auto* spirit = stage ? levels.getPrimordialSpiritMainDataByLevel(stage->spiritLevel - 1) : nullptr;
  if (!spirit || worth <= 0) return pills;
  return std::min(pills, std::max(1, (spirit->experience - static_cast<int32_t>(info.spiritExperience)) / worth));
}

bool raisesPartners(const SItemBaseData& book) {
  return std::ranges::any_of(tables().skillBaseData,
                             [&](const SKillBaseData& skill) { return skill.bookItem == book.id; });
}

// A book raises a skill that the lead hero has learnt to a higher level. If it doesn't, a tip says why, or for whom it
// is.
bool canLearn(const SItemBaseData& book) {
  const auto* taught = tables().skillBaseData.GetSkillBaseDataByID(book.contentId);
  if (!taught) return true;
  const bool isForLead = leadHeroCanLearn(*taught);  // others of that family are food for his skills
  const Data::CSkill* known = isForLead ? findBestCopy(*taught) : nullptr;
  if (known && known->GetBase()->level < taught->level) return true;
  showTip(known                  ? texts::isKnown
          : isForLead            ? texts::notYet
          : raisesPartners(book) ? texts::forPartners
                                 : texts::ofAnotherTrade);
  return false;
}

}  // namespace

CToolInfoLayer::CToolInfoLayer() {
  onClick("OnBtn_Jinjie_Click", [this](engine::Node*) {
    const uint64_t gem = item_.uid;
    close();
    openPopup<CBaoshiJinjieLayer>(gem);
  });
  onClick("OnBtn_Use_Click", &CToolInfoLayer::OnBtn_Use_Click);
  onClick("OnBtn_UseMore_Click", &CToolInfoLayer::OnBtn_UseMore_Click);
}

void CToolInfoLayer::Initialize(const Thing& item) {
  item_ = item;
  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(item.id);
  const ThingLook look = lookOf(item);
  showThing(mGoodsImg, {.kind = Thing::Item, .id = item.id}, kLetTapThrough);
  mTTFGoodsName->setText(look.name);
  mTTFGoodsName->setColor(nameColor(look));
  if (!row) return;
  if (row->type == SkillBook) {
    const bool forOne = row->race >= 1 && row->race <= 3;
    m_pRaceName->setText(GameString(forOne ? texts::races + static_cast<uint32_t>(row->race) - 1 : texts::anyRace));
  }
  const bool isGem = row->type == Gem, usable = item.findOwned() && row->useFlag;
  const bool isTopGem = isGem && !canMerge(row->id);
  if (!isGem && !isPackage(*row) && row->type != SkillBook) Logger::LogInfo("item type = %d", row->type);
  m_pBtnUse->setVisible(usable && !isTopGem);
  m_pBtnUse->setTitle(GameString(isPill(*row)             ? texts::swallow
                                 : isPackage(*row)        ? texts::open
                                 : row->type == SkillBook ? texts::learn
                                 : isGem                  ? texts::merge
                                                          : texts::use));
  m_pBtnUseMore->setVisible(usable && !isTopGem && (isGem || isPackage(*row)));
  m_pBtnUseMore->setTitle(GameString(isGem ? texts::mergeTen : isPill(*row) ? texts::swallowMore : texts::openMore));
  m_pBtnClosed2->setVisible(!usable || isTopGem);
  m_pBtnJinjie->setVisible(usable && isGem && tables().gemUpData.find(item.id));
  if (!m_pBtnUseMore->isVisible()) m_pBtnUse->setPosition(m_pBtnClosed2->position());
}

void CToolInfoLayer::updateLayer() {
  const auto* own = static_cast<const Data::CItem*>(item_.findOwned());
  if (item_.uid && !own) return removeFromParent();  // the last one has been used
  m_pNum->setText(own ? formatText("x%d", static_cast<int>(own->GetPileNum())) : "");
  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(item_.id);
  if (!row) return;
  std::vector<Paragraph> told{{.text = row->description, .color = onPaper::ink, .size = 17}};
  if (const auto* taught = row->type == SkillBook ? tables().skillBaseData.find(row->contentId) : nullptr) {
    const bool isForLead = leadHeroCanLearn(*taught), isOfUse = isForLead && !isLevelLearned(*taught);
    if (isForLead) told.push_back({.text = formatTaughtSkill(*row), .color = onPaper::ink, .size = 17});
    if (!isOfUse && raisesPartners(*row)) {
      told.push_back({.text = GameString(texts::forPartners), .color = onPaper::ink, .size = 17});
    }
  }
  if (*row->secondText) told.push_back({.text = row->secondText, .color = onPaper::good, .size = 16});
  showLongText(mGoodsInfo, told);
}

void CToolInfoLayer::OnBtn_Use_Click() { use(kAtOnce, 1); }
void CToolInfoLayer::OnBtn_UseMore_Click() { use(kMoreAtOnce, 10); }

void CToolInfoLayer::use(int32_t most, int merges) {
  const auto* own = static_cast<const Data::CItem*>(item_.findOwned());
  if (isWaitingForReply() || !own || !own->GetBase()) return;
  playClickSound();
  const SItemBaseData& row = *own->GetBase();
  if (row.type == Gem) {
    const uint64_t pile = own->uid;
    removeFromParent();
    openPopup<CBaoshiHechengLayer>(pile, merges);
    return;
  }
  const auto pile = static_cast<int32_t>(own->GetPileNum());
  if (row.type == SkillBook && !canLearn(row)) return;
  if (isPill(row) && !Reincarnation::canSpiritRise()) return showTip(texts::spiritIsFull);
  if (row.countPerUse > pile) return showTip(texts::tooFew);
  if (row.needItem && !g_player.CountOf(row.needItem)) {
    return ShowSystemTips(lookOf({.kind = Thing::Item, .id = row.needItem}).name + GameString(texts::lacking));
  }

  int32_t count = std::max(1, row.countPerUse);
  if (isPackage(row)) {
    count = std::min(pile, most);
    if (isPill(row)) count = getReinUseNumToLevelUp(count, row.gainPerItem);
    if (count < std::min(pile, most)) showTip(texts::pillsAtOnce, count);
  }
  if (!GameNet::requestItemUse(own->uid, count)) return;
  if (most == kAtOnce) Sound::playEffect("sound/use_item.mp3");  // more make no sound
  report("使用道具", {{"goodsName", row.name}, {"number", std::to_string(isPackage(row) ? count : 1)}});
}

}  // namespace Halvorn
