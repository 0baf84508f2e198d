#include "Classes/UI/Skills/SkillFusionLayer.h"

#include <algorithm>
#include <map>
#include <utility>
#include <vector>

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
constexpr uint32_t gainedPoints = 1209, gainedBook = 1210, chance = 1211, noBooks = 1263, onlyPoints = 2200,
                   stillUseful = 2241, sure = 2242;
}

// Returns whether the lead hero can learn a skill, or a higher level of it, from a skill book.
bool teachesLeadHero(int bookId) {
  const SItemBaseData* book = tables().itemBaseDataList.GetItemBaseByID(bookId);
  const SKillBaseData* skill = book ? tables().skillBaseData.find(book->contentId) : nullptr;
  return skill && leadHeroCanLearn(*skill) && !isLevelLearned(*skill);
}

// Returns by how much each fused book raises the chance of a better one, in hundredths of a percent. Returns 0 for the
// highest quality, because no book is better.
int chancePerBook(int quality) {
  const auto* row = tables().skillMergeData.GetSkillMergeData(static_cast<int16_t>(quality));
  return row ? row->chancePerBook : 0;
}

auto shuffledPiles(int quality) {
  auto piles = g_player.GetSkillItemInBagByQuality(quality);
  for (size_t i = 1; i < piles.size(); ++i) {
    const size_t other = engine::randomIndex(i + 1);
    std::swap(piles[i], piles[other]);
  }
  return piles;
}

}  // namespace

CSkillFusionLayer::CSkillFusionLayer() : SkillBookPopup(FuseTab) {
  onClick("OnBtn_Select_Click", [this](engine::Node* sender) {
    const int quality = sender->tag();
    playClickSound();
    SelectFuseSkill(quality);
  });
  onClick("OnBtn_SureFuse_Click", &CSkillFusionLayer::OnBtn_SureFuse_Click);
}

void CSkillFusionLayer::updateLayer() {
  int bookCount = 0;
  for (size_t slot = 0; slot < kSlots; ++slot) {
    const Data::CItem* book = g_player.GetItem(books_[slot]);
    if (book) {
      ++bookCount;
    } else {
      books_[slot] = 0;
    }

    const Thing thing = book ? Thing{.kind = Thing::Item, .id = book->GetID()} : Thing{};
    const ThingLook look = lookOf(thing);
    showThing(m_pIcon[slot], thing, [this, slot] { clearSlot(slot); });
    m_PName[slot]->setText(look.name);
    m_PName[slot]->setColor(nameColor(look));
  }

  const int percent = bookCount * chancePerBook(quality_) / 100;
  setText(m_pSuccess, texts::chance, percent);
}

// --- Choosing books ---

// Fills the slots with random books of a quality. Several slots can have books of the same pile.
void CSkillFusionLayer::SelectFuseSkill(int quality) {
  quality_ = quality;

  std::vector<uint64_t> books;
  for (const Data::CItem* pile : shuffledPiles(quality)) {
    const size_t usableBooks = std::min<size_t>(pile->GetPileNum(), kSlots);
    books.insert(books.end(), usableBooks, pile->uid);
  }
  books_ = {};
  std::copy_n(books.begin(), std::min(books.size(), kSlots), books_.begin());

  if (books.empty()) showTip(texts::noBooks);
  updateLayer();
}

void CSkillFusionLayer::clearSlot(size_t slot) {
  playClickSound();
  books_[slot] = 0;
  updateLayer();
}

void CSkillFusionLayer::clearSlots() {
  books_ = {};
  updateLayer();
}

// --- Fusing ---

void CSkillFusionLayer::OnBtn_SureFuse_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const bool hasBooks = books_ != BookSlots{};
  if (!hasBooks) return showTip(texts::noBooks);

  const auto fuse = [books = books_] { GameNet::requestBookFusion(books); };
  const std::string usefulBooks = formatUsefulBooks();
  const bool canGiveBetterBook = chancePerBook(quality_) > 0;
  if (canGiveBetterBook && usefulBooks.empty()) return fuse();

  const uint32_t question = canGiveBetterBook ? texts::sure : texts::onlyPoints;
  showConfirmationBox({.text = usefulBooks + GameString(question), .yes = fuse});
}

// Returns a line that warns the player: it names the books in the slots that a hero could still use, and of which no
// copy would be left. Returns "" if there are none. The player may have overlooked these books, because SelectFuseSkill
// has chosen them at random.
std::string CSkillFusionLayer::formatUsefulBooks() const {
  std::map<int, uint32_t> usedCounts;  // number of books per item id
  for (const uint64_t uid : books_) {
    if (const Data::CItem* book = g_player.GetItem(uid)) ++usedCounts[book->GetID()];
  }

  std::vector<Thing> usefulBooks;
  for (const auto& [bookId, usedCount] : usedCounts) {
    const bool isCopyLeft = usedCount < g_player.CountOf(bookId);
    if (isCopyLeft) continue;
    if (teachesLeadHero(bookId) || raisesPartnerSkill(bookId)) {
      usefulBooks.push_back({.kind = Thing::Item, .id = bookId});
    }
  }
  return usefulBooks.empty() ? "" : gameText(texts::stillUseful, namesOf(usefulBooks)) + "\n";
}

void showFusionTips(uint16_t points, const GameNet::Drops& books) {
  std::vector<TipLine> lines;
  if (points > 0) lines.push_back({gameText(texts::gainedPoints, points), TipLine::Gain});
  for (const GameNet::_t_SDropItemInfo& drop : books) {
    const ThingLook look = lookOf(Thing::fromRecord(drop.kind, drop.id, drop.count));
    const bool isInTables = look.quality > 0;
    if (!isInTables) continue;
    lines.push_back({formatText("%s：%s", GameString(texts::gainedBook), look.name), tipLineColor(look.quality)});
  }
  ShowTipLines(lines);
}

}  // namespace Halvorn
