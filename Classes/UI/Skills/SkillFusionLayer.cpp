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
constexpr uint32_t gainedPoints = 1209, gainedBook = 1210, chance = 1211, noBooks = 1263;
constexpr uint32_t sureToFuse = 2242, sureToFuseForPoints = 2200, stillUseful = 2241;
}  // namespace texts

constexpr uint64_t kEmptySlot = 0;

// Returns whether a skill book teaches the lead hero a new skill, or a higher level of a skill that he has learned.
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

// Returns the player's piles of skill books of a quality, in random order (Fisher-Yates shuffle).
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
  const auto isUsedUp = [](uint64_t pileUid) { return !g_player.GetItem(pileUid); };
  std::ranges::replace_if(books_, isUsedUp, kEmptySlot);

  for (size_t slot = 0; slot < kSlots; ++slot) {
    showBook(slot);
  }
  showChance();
}

void CSkillFusionLayer::showBook(size_t slot) {
  const Data::CItem* book = g_player.GetItem(books_[slot]);
  const Thing thing = book ? Thing{.kind = Thing::Item, .id = book->GetID()} : Thing{};
  const ThingLook look = lookOf(thing);
  showThing(m_pIcon[slot], thing, [this, slot] { clearSlot(slot); });
  m_PName[slot]->setText(look.name);
  m_PName[slot]->setColor(nameColor(look));
}

// Shows the chance that the fusion gives a better book.
void CSkillFusionLayer::showChance() {
  constexpr int kHundredthsPerPercent = 100;
  const auto emptySlots = static_cast<int>(std::ranges::count(books_, kEmptySlot));
  const int bookCount = static_cast<int>(kSlots) - emptySlots;
  const int percent = bookCount * chancePerBook(quality_) / kHundredthsPerPercent;
  setText(m_pSuccess, texts::chance, percent);
}

// --- Choosing books ---

// Fills the slots with random books of a quality.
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
  books_[slot] = kEmptySlot;
  updateLayer();
}

void CSkillFusionLayer::clearSlots() {
  books_ = {};
  updateLayer();
}

// --- Fusing the chosen books ---

// Fuses the books. The player must confirm this if a hero could still use one of the books, or if the fusion can't give
// a better book but only points.
void CSkillFusionLayer::OnBtn_SureFuse_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const bool hasBooks = books_ != BookSlots{};
  if (!hasBooks) return showTip(texts::noBooks);

  const auto fuse = [books = books_] { GameNet::requestBookFusion(books); };
  const bool canGiveBetterBook = chancePerBook(quality_) > 0;
  const std::string warning = formatWarning();
  const bool mustConfirm = !canGiveBetterBook || !warning.empty();
  if (!mustConfirm) return fuse();

  const uint32_t question = canGiveBetterBook ? texts::sureToFuse : texts::sureToFuseForPoints;
  showConfirmationBox({.text = warning + GameString(question), .yes = fuse});
}

// Returns a warning with the names of all books that a hero could still use and whose last copy the fusion would use
// up. Returns "" if there are no such books. The player needs the warning because SelectFuseSkill chooses books at
// random.
std::string CSkillFusionLayer::formatWarning() const {
  std::map<int, uint32_t> fusedCounts;  // number of fused books by item id
  for (const uint64_t pileUid : books_) {
    if (const Data::CItem* book = g_player.GetItem(pileUid)) ++fusedCounts[book->GetID()];
  }

  std::vector<Thing> usefulBooks;
  for (const auto& [bookId, fusedCount] : fusedCounts) {
    const bool isCopyLeft = fusedCount < g_player.CountOf(bookId);
    const bool isUseful = teachesLeadHero(bookId) || raisesPartnerSkill(bookId);
    if (isUseful && !isCopyLeft) usefulBooks.push_back({.kind = Thing::Item, .id = bookId});
  }
  return usefulBooks.empty() ? "" : gameText(texts::stillUseful, namesOf(usefulBooks)) + "\n";
}

void showFusionTips(uint16_t points, const GameNet::Drops& betterBooks) {
  std::vector<TipLine> lines;
  if (points > 0) lines.push_back({gameText(texts::gainedPoints, points), TipLine::Gain});
  for (const GameNet::_t_SDropItemInfo& book : betterBooks) {
    const ThingLook look = lookOf(Thing::fromRecord(book.kind, book.id, book.count));
    const bool isKnownBook = look.quality > 0;  // lookOf returns 0 for an unknown id
    if (!isKnownBook) continue;
    lines.push_back({formatText("%s：%s", GameString(texts::gainedBook), look.name), tipLineColor(look.quality)});
  }
  ShowTipLines(lines);
}

}  // namespace Halvorn
