#include "Classes/UI/Equipment/ToolInfoLayer.h"

#include <algorithm>
#include <string>
#include <vector>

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
constexpr uint32_t tooFewItems = 124, notEnough = 441, anyClass = 624, firstClass = 688;

// Titles of the buttons.
constexpr uint32_t use = 908, openTen = 1089, openHundred = 1191, learn = 1213, mergeTenTimes = 1216, swallowTen = 1697,
                   swallowHundred = 1698, merge = 1714;

// Skill books.
constexpr uint32_t skillIsKnown = 1214, skillNotLearnt = 1215, forPartners = 2219, forOtherClass = 2228;

// Spirit pills.
constexpr uint32_t spiritIsFull = 1494, pillsAtOnce = 1552;
}  // namespace texts

enum ItemType : int32_t { Package = 2, Gem = 4, Chest = 5, SkillBook = 7 };

// Chests are packages, too. The player can open many packages at once.
bool isPackage(const SItemBaseData& item) { return item.type == Package || item.type == Chest; }

// Spirit pills are packages that contain experience for the lead hero's reincarnation spirit.
bool isSpiritPill(const SItemBaseData& item) {
  constexpr int32_t kSpiritPill = 10710;  // item id
  return isPackage(item) && item.id == kSpiritPill;
}

// Returns the title of the first button, which uses one item or a few packages.
const char* useTitle(const SItemBaseData& item) {
  if (isSpiritPill(item)) return GameString(texts::swallowTen);
  if (isPackage(item)) return GameString(texts::openTen);
  if (item.type == SkillBook) return GameString(texts::learn);
  if (item.type == Gem) return GameString(texts::merge);
  return GameString(texts::use);
}

// Returns the title of the second button, which opens many packages or does many merges at once.
const char* useMoreTitle(const SItemBaseData& item) {
  if (item.type == Gem) return GameString(texts::mergeTenTimes);
  if (isSpiritPill(item)) return GameString(texts::swallowHundred);
  return GameString(texts::openHundred);
}

// --- Skill books ---

// Returns the name of the character class that can learn from the book.
const char* characterClassName(const SItemBaseData& book) {
  const bool isForOneClass = book.race >= 1 && book.race <= 3;
  if (!isForOneClass) return GameString(texts::anyClass);
  return GameString(texts::firstClass + static_cast<uint32_t>(book.race) - 1);
}

// Returns whether the book raises the skills of partners.
bool isForPartners(const SItemBaseData& book) {
  return std::ranges::any_of(tables().skillBaseData,
                             [&](const SKillBaseData& skill) { return skill.bookItem == book.id; });
}

// Returns whether the lead hero can learn from the book: he must have the book's skill at a lower level. If he can't, a
// tip shows the reason, or who else can use the book.
bool requireLearnable(const SItemBaseData& book) {
  const SKillBaseData* taughtSkill = tables().skillBaseData.GetSkillBaseDataByID(book.contentId);
  if (!taughtSkill) return true;  // the server decides about an unknown skill

  const bool isForLeadHero = leadHeroCanLearn(*taughtSkill);
  if (!isForLeadHero) {
    showTip(isForPartners(book) ? texts::forPartners : texts::forOtherClass);
    return false;
  }

  // The player can own several copies of the skill. Only the one with the highest level counts.
  const Data::CSkill* ownSkill = findBestCopy(*taughtSkill);
  if (!ownSkill) {
    showTip(texts::skillNotLearnt);
    return false;
  }
  const bool isHigherLevel = taughtSkill->level > ownSkill->GetBase()->level;
  if (!isHigherLevel) showTip(texts::skillIsKnown);
  return isHigherLevel;
}

// --- Spirit pills ---

// Returns the number of pills that the player swallows at once: at least 1, and at most `pills`.
//
// The next rebirth requires a certain level of the spirit. Before this rebirth, the spirit can't rise above that level,
// and further pills would be wasted. So the player swallows at most the pills for the last step to that level. This
// limit is the same if the spirit still has several levels to rise.
int32_t getReinUseNumToLevelUp(int32_t pills, int32_t experiencePerPill) {
  const _ReincarnationData* nextRebirth = Reincarnation::findNextRebirth();
  if (!nextRebirth || experiencePerPill <= 0) return pills;

  const int levelBeforeLastStep = nextRebirth->spiritLevel - 1;
  const auto* lastStep = tables().primordialSpiritData.getPrimordialSpiritMainDataByLevel(levelBeforeLastStep);
  if (!lastStep) return pills;

  const auto spiritExperience = static_cast<int32_t>(Data::g_skills.pReincarnationInfo.spiritExperience);
  const int32_t missingExperience = lastStep->experience - spiritExperience;
  const int32_t neededPills = std::max(1, missingExperience / experiencePerPill);
  return std::min(pills, neededPills);
}

// --- Using items ---

// Returns whether the player can use an item of the pile. If not, a tip shows the reason.
bool requireUsable(const SItemBaseData& item, int32_t pileSize) {
  if (item.type == SkillBook && !requireLearnable(item)) return false;
  if (isSpiritPill(item) && !Reincarnation::canSpiritRise()) {
    showTip(texts::spiritIsFull);
    return false;
  }
  if (pileSize < item.countPerUse) {
    showTip(texts::tooFewItems);
    return false;
  }
  const bool isKeyMissing = item.needItem != 0 && g_player.CountOf(item.needItem) == 0;
  if (isKeyMissing) {
    const ThingLook key = lookOf({.kind = Thing::Item, .id = item.needItem});
    ShowSystemTips(key.name + GameString(texts::notEnough));
    return false;
  }
  return true;
}

}  // namespace

CToolInfoLayer::CToolInfoLayer() {
  onClick("OnBtn_Use_Click", &CToolInfoLayer::OnBtn_Use_Click);
  onClick("OnBtn_UseMore_Click", &CToolInfoLayer::OnBtn_UseMore_Click);
  onClick("OnBtn_Jinjie_Click", &CToolInfoLayer::OnBtn_Jinjie_Click);
}

// Returns the player's pile of the item, or null.
const Data::CItem* CToolInfoLayer::findPile() const { return static_cast<const Data::CItem*>(item_.findOwned()); }

// --- Showing the item ---

void CToolInfoLayer::Initialize(const Thing& item) {
  item_ = item;
  const ThingLook look = lookOf(item);
  const Thing itemWithoutCount{.kind = Thing::Item, .id = item.id};  // `m_pNum` shows the count
  showThing(mGoodsImg, itemWithoutCount, kLetTapThrough);
  mTTFGoodsName->setText(look.name);
  mTTFGoodsName->setColor(nameColor(look));

  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(item.id);
  if (!row) return;
  if (row->type == SkillBook) m_pRaceName->setText(characterClassName(*row));
  showButtons(*row);
}

void CToolInfoLayer::showButtons(const SItemBaseData& item) {
  const bool isGem = item.type == Gem;
  const bool hasHighestGemLevel = isGem && !canMerge(item.id);
  const bool isUsable = findPile() && item.useFlag != 0;
  const bool hasUseButton = isUsable && !hasHighestGemLevel;
  const bool hasUseMoreButton = hasUseButton && (isGem || isPackage(item));
  const bool hasAdvanceButton = isUsable && isGem && tables().gemUpData.find(item.id);

  m_pBtnUse->setVisible(hasUseButton);
  m_pBtnUse->setTitle(useTitle(item));
  m_pBtnUseMore->setVisible(hasUseMoreButton);
  m_pBtnUseMore->setTitle(useMoreTitle(item));
  m_pBtnJinjie->setVisible(hasAdvanceButton);

  // The close button is in the centre of the popup. It appears only if the use button doesn't need its place.
  const auto& closeButton = m_pBtnClosed2;
  closeButton->setVisible(!hasUseButton);
  if (!hasUseMoreButton) m_pBtnUse->setPosition(closeButton->position());

  // Logs the types for which the use button has no title of its own.
  const bool hasGeneralTitle = !isGem && !isPackage(item) && item.type != SkillBook;
  if (hasGeneralTitle) Logger::LogInfo("item type = %d", item.type);
}

void CToolInfoLayer::updateLayer() {
  const Data::CItem* pile = findPile();
  const bool isUsedUp = item_.uid != 0 && !pile;
  if (isUsedUp) return removeFromParent();
  m_pNum->setText(pile ? formatText("x%d", pile->GetPileNum()) : "");

  const SItemBaseData* row = tables().itemBaseDataList.GetItemBaseByID(item_.id);
  if (row) showDescription(*row);
}

// Shows what the item does and where the player gets it. For a skill book, also shows who can learn from it.
void CToolInfoLayer::showDescription(const SItemBaseData& item) {
  std::vector<Paragraph> paragraphs;
  const auto add = [&](const std::string& text) {
    paragraphs.push_back({.text = text, .color = onPaper::ink, .size = 17});
  };
  add(item.description);

  const SKillBaseData* taughtSkill = item.type == SkillBook ? tables().skillBaseData.find(item.contentId) : nullptr;
  if (taughtSkill) {
    const bool isForLeadHero = leadHeroCanLearn(*taughtSkill);
    const bool isUsefulForLeadHero = isForLeadHero && !isLevelLearned(*taughtSkill);
    if (isForLeadHero) add(formatTaughtSkill(item));
    if (!isUsefulForLeadHero && isForPartners(item)) add(GameString(texts::forPartners));
  }

  const std::string sources = item.secondText;
  if (!sources.empty()) paragraphs.push_back({.text = sources, .color = onPaper::good, .size = 16});
  showLongText(mGoodsInfo, paragraphs);
}

// --- Tapping the buttons ---

void CToolInfoLayer::OnBtn_Use_Click() { use(Amount::Few); }
void CToolInfoLayer::OnBtn_UseMore_Click() { use(Amount::Many); }

// Opens the popup that advances the gem, in place of this one.
void CToolInfoLayer::OnBtn_Jinjie_Click() {
  const uint64_t gemPileUid = item_.uid;
  close();
  openPopup<CBaoshiJinjieLayer>(gemPileUid);
}

// Uses the item. For a gem, opens the popup that merges it.
void CToolInfoLayer::use(Amount amount) {
  const Data::CItem* pile = findPile();
  if (isWaitingForReply() || !pile || !pile->GetBase()) return;
  playClickSound();

  const SItemBaseData& item = *pile->GetBase();
  if (item.type == Gem) return openMergePopup(pile->uid, amount);
  const auto pileSize = static_cast<int32_t>(pile->GetPileNum());
  if (!requireUsable(item, pileSize)) return;

  const int32_t maxPackages = amount == Amount::Many ? 100 : 10;
  int32_t count = isPackage(item) ? std::min(pileSize, maxPackages) : std::max(1, item.countPerUse);
  if (isSpiritPill(item)) {
    const int32_t neededPills = getReinUseNumToLevelUp(count, item.gainPerItem);
    if (neededPills < count) showTip(texts::pillsAtOnce, neededPills);
    count = neededPills;
  }

  const bool isSent = GameNet::requestItemUse(pile->uid, count);
  if (!isSent) return;

  if (amount == Amount::Few) Sound::playEffect("sound/use_item.mp3");
  const int32_t uses = isPackage(item) ? count : 1;  // one use can take several items
  report("使用道具", {{"goodsName", item.name}, {"number", std::to_string(uses)}});
}

// Opens the popup that merges the gems, in place of this one. Doesn't call close(), because this would play the click
// sound a second time.
void CToolInfoLayer::openMergePopup(uint64_t gemPileUid, Amount amount) {
  const int merges = amount == Amount::Many ? 10 : 1;
  removeFromParent();
  openPopup<CBaoshiHechengLayer>(gemPileUid, merges);
}

}  // namespace Halvorn
