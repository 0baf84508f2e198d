#include "Classes/UI/Skills/SkillFusionLayer.h"

#include <algorithm>
#include <map>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/Extern/TipLineColors.h"
#include "Classes/UI/Skills/LeadSkills.h"
#include "Classes/UI/Skills/SkillMercenaryListLayer.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t points = 1209, got = 1210, success = 1211, noBooks = 1263, onlyPoints = 2200, stillUseful = 2241,
                   sure = 2242;
}

bool teachesLead(int item) {
  const SItemBaseData* book = tables().itemBaseDataList.GetItemBaseByID(item);
  const SKillBaseData* skill = book ? tables().skillBaseData.find(book->contentId) : nullptr;
  return skill && leadHeroCanLearn(*skill) && !isLevelLearned(*skill);
}

// For each book, in hundredths of a percent; none for the best, which have nothing above them.
int chanceOf(int quality) {
  const auto* row = tables().skillMergeData.GetSkillMergeData(static_cast<int16_t>(quality));
  return row ? row->chancePerBook : 0;
}

}  // namespace

CSkillFusionLayer::CSkillFusionLayer() : SkillBooks(Fuse) {
  onClick("OnBtn_Select_Click", [this](engine::Node* sender) {
    playClickSound();
    SelectFuseSkill(sender->tag());
  });
  onClick("OnBtn_SureFuse_Click", &CSkillFusionLayer::OnBtn_SureFuse_Click);
}

void CSkillFusionLayer::updateLayer() {
  int filled = 0;
  for (size_t slot = 0; slot < kSlots; ++slot) {
    const Data::CItem* book = g_player.GetItem(books_[slot]);
    if (!book) books_[slot] = 0;
    filled += book != nullptr;
    const Thing thing{.kind = book ? Thing::Item : Thing::None, .id = book ? book->GetID() : 0};
    showThing(m_pIcon[slot], thing, [this, slot] { takeOut(slot); });
    m_PName[slot]->setText(lookOf(thing).name);
    m_PName[slot]->setColor(nameColor(lookOf(thing)));
  }
  setText(m_pSuccess, texts::success, filled * chanceOf(quality_) / 100);
}

// Some of those that there are: a pile can fill several slots.
void CSkillFusionLayer::SelectFuseSkill(int quality) {
  quality_ = quality;
  auto piles = g_player.GetSkillItemInBagByQuality(quality);
  for (size_t i = 1; i < piles.size(); ++i) {
    std::swap(piles[i], piles[engine::randomIndex(i + 1)]);
  }
  std::vector<uint64_t> books;
  for (const Data::CItem* pile : piles) {
    books.insert(books.end(), std::min<size_t>(pile->GetPileNum(), kSlots), pile->uid);
  }
  books_ = {};
  std::copy_n(books.begin(), std::min(books.size(), kSlots), books_.begin());
  if (books.empty()) showTip(texts::noBooks);
  updateLayer();
}

void CSkillFusionLayer::takeOut(size_t slot) {
  playClickSound();
  books_[slot] = 0;
  updateLayer();
}

void CSkillFusionLayer::OnBtn_SureFuse_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (books_ == decltype(books_){}) return showTip(texts::noBooks);
  const auto fuse = [books = books_] { GameNet::requestBookFusion(books); };
  const std::string missed = missedBooks();
  const bool isForMore = chanceOf(quality_) > 0;
  if (isForMore && missed.empty()) return fuse();
  showConfirmationBox({.text = missed + GameString(isForMore ? texts::sure : texts::onlyPoints), .yes = fuse});
}

// They are drawn by lot, and the last copy of one that the lead hero could still learn from, or that raises a partner's
// skill, may be among them. A line with their names; empty when there is none.
std::string CSkillFusionLayer::missedBooks() const {
  std::map<int, uint32_t> given;  // by item
  for (const uint64_t uid : books_) {
    if (const Data::CItem* book = g_player.GetItem(uid)) ++given[book->GetID()];
  }
  std::vector<Thing> missed;
  for (const auto& [id, count] : given) {
    if (count >= g_player.CountOf(id) && (teachesLead(id) || raisesPartner(id))) {
      missed.push_back({.kind = Thing::Item, .id = id});
    }
  }
  return missed.empty() ? "" : gameText(texts::stillUseful, namesOf(missed)) + "\n";
}

void CSkillFusionLayer::clearSlots() {
  books_ = {};
  updateLayer();
}

void showFusionTips(uint16_t points, const GameNet::Drops& books) {
  std::vector<TipLine> lines;
  if (points > 0) lines.push_back({gameText(texts::points, points), TipLine::Gain});
  for (const GameNet::_t_SDropItemInfo& drop : books) {
    const ThingLook look = lookOf(Thing::fromRecord(drop.kind, drop.id, drop.count));
    if (look.quality > 0) {
      lines.push_back({formatText("%s：%s", GameString(texts::got), look.name), tipLineColor(look.quality)});
    }
  }
  ShowTipLines(lines);
}

}  // namespace Halvorn
