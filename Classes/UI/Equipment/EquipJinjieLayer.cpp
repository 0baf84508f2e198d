#include "Classes/UI/Equipment/EquipJinjieLayer.h"

#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pages.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr uint32_t kTooFew = 124, kNoPiece = 232, kWearer = 7, kNeedsLevel = 224, kHoles = 1551, kTooHigh = 2033,
                   kTooHighYet = 2208, kSuit = 2226, kSure = 2227;

// None at the highest rank.
const SEquipJinjieBaseData* recipeOf(const Data::CEquip& piece) {
  return piece.GetJinjieId() ? tables().equipJinjieBaseData.GetEquipJinjieBase(piece.GetID()) : nullptr;
}

// Whoever wears the piece, or else the lead hero, has to grow before he can wear such a one.
bool isTooHigh(const Data::CEquip& ranked, const Data::CHero* wearer) {
  const Data::CHero* hero = wearer ? wearer : g_player.GetHeroFromDisplayList(0);
  return hero && ranked.GetRequiredHeroLevel() > hero->GetLevel();
}

// The bonuses of a suit that end as the piece leaves it, where the next one doesn't begin to give any instead.
std::string lostBonuses(const Data::CHero& wearer, const Data::CEquip& ranked) {
  const auto now = Data::equipmentSetBonuses(wearer), then = Data::equipmentSetBonuses(wearer, &ranked);
  const auto lacks = [](const auto& bonuses) {
    return [&bonuses](const auto* bonus) { return std::ranges::find(bonuses, bonus) == bonuses.end(); };
  };
  std::string lost;
  if (std::ranges::any_of(then, lacks(now))) return lost;
  for (const auto* bonus : now | std::views::filter(lacks(then))) {
    lost += formatText("%s%s +%d", lost.empty() ? "" : "、", suitBonusName(bonus->property), bonus->value);
  }
  return lost;
}

// What the player should know before the piece rises; empty for most.
std::string warning(const Data::CEquip& piece) {
  const auto ranked = Data::CEquip::CloneEquip(piece);
  const Data::CHero* wearer = piece.GetOwner();
  if (!ranked) return "";
  std::string lines;
  if (isTooHigh(*ranked, wearer))
    lines += gameText(wearer ? kTooHigh : kTooHighYet, ranked->GetRequiredHeroLevel()) + "\n";
  const std::string lost = wearer ? lostBonuses(*wearer, *ranked) : "";
  if (!lost.empty()) lines += gameText(kSuit, lost) + "\n";
  return lines;
}

void openRanked(uint64_t piece) {
  const Data::CEquip* own = g_player.GetEquip(piece);
  if (auto ranked = own ? Data::CEquip::CloneEquip(*own) : nullptr) openPopup<CEquipInfoLayer>(std::move(ranked));
}

}  // namespace

CEquipJinjieLayer* g_pEquipJinjieLayer = nullptr;

CEquipJinjieLayer::CEquipJinjieLayer() : globalPointer_(g_pEquipJinjieLayer, this) {
  onClick("OnBtn_Jinjie_Click", &CEquipJinjieLayer::OnBtn_Jinjie_Click);
  onClick("OnBtn_QianghuaMenu_Click", &CEquipJinjieLayer::improve<CEquipQhLayer>);
  onClick("OnBtn_XiangqianMenu_Click", &CEquipJinjieLayer::improve<CEquipXiangqianLayer>);
  onClick("OnBtn_XilianMenu_Click", &CEquipJinjieLayer::improve<CEquipXilianLayer>);
  onClick("OnBtn_Equip_Click", [this](engine::Node*) {
    if (!piece()) return;
    playClickSound();
    openPage<CEquipListLayer>(0, piece()->GetEquipType());
  });
  onClick("OnBtn_Back_Click", &CEquipJinjieLayer::close);
}

const Data::CEquip* CEquipJinjieLayer::piece() const { return g_player.GetEquip(piece_); }

void CEquipJinjieLayer::ranked(uint64_t piece, uint64_t next) {
  if (piece_ == piece) piece_ = next;
}

// Opens a popup that makes the piece better. Its button's tag is the level that the player needs.
template <class Popup>
void CEquipJinjieLayer::improve(engine::Node* button) {
  if (!piece()) return;
  playClickSound();
  if (g_player.level < button->tag()) return showTip(kNeedsLevel, button->tag());
  openPopup<Popup>(piece_);
}

void CEquipJinjieLayer::updateLayer() {
  const Data::CEquip* piece = this->piece();
  if (piece_ && !piece) return goBack();  // sold, or used up
  const SEquipJinjieBaseData* recipe = piece ? recipeOf(*piece) : nullptr;
  const auto ranked = recipe ? Data::CEquip::CloneEquip(*piece) : nullptr;
  const Thing now = piece ? Thing::of(*piece) : Thing{};
  const Thing then = ranked ? Thing{.kind = Thing::Equip, .id = ranked->GetID()} : Thing{};
  showThing(m_pSpriteEquipNode, now);
  ranked ? showPiece(next, *ranked, [uid = piece->uid] { openRanked(uid); }) : showThing(next, {});
  m_pNowNameLeft->setText(lookOf(now).name);
  nextName->setText(ranked ? lookOf(then).name : "");
  arrow->setVisible(ranked != nullptr);
  highest->setVisible(piece && !ranked);
  const auto showTier = [](const auto& tier, const Data::CEquip* shown) {
    tier->setVisible(shown != nullptr);
    if (shown) tier->setPicture(g_QualityFile[shown->GetItemQuality()]);
  };
  showTier(m_pLeftPZNode, piece);
  showTier(m_pRightPZNode, ranked.get());
  m_pAttribLeft->setText(piece ? mainAttribute(*piece) : "");
  m_pAttribRight->setText(ranked ? mainAttribute(*ranked) : "");
  const Data::CHero* wearer = piece ? piece->GetOwner() : nullptr;
  const auto showLimits = [wearer](const Data::CEquip* shown, const auto& level, const auto& holes) {
    level->setText(shown ? formatText("Lv.%d", shown->GetLevelLimit()) : "");
    setGreenOrRed(level, !shown || !isTooHigh(*shown, wearer));
    holes->setText(shown ? gameText(kHoles, shown->openGemSlots) : "");
  };
  showLimits(piece, levelLeft, m_pXQNumLeft);
  showLimits(ranked.get(), levelRight, m_pXQNumRight);
  m_actorName->setText(wearer ? formatText("%s%s", GameString(kWearer), wearer->GetItemName()) : "");
  shrinkToWidth(m_actorName, 400);

  bool enough = recipe != nullptr;
  for (size_t i = 0; i < materials_.size(); ++i) {
    const auto material = recipe ? recipe->materials[i] : SEquipJinjieBaseData::Material{};
    const Thing thing = material.count > 0 ? Thing{.kind = Thing::Item, .id = material.item} : Thing{};
    showThing(materials_[i], thing);
    names_[i]->setText(lookOf(thing).name);
    counts_[i]->setText("");
    if (material.count <= 0) continue;
    Logger::LogTrace("CEquipJinjieLayer::updateLayer():39 %d", material.item);
    showOwnedAndNeeded(counts_[i], g_player.CountOf(material.item), material.count);
    enough &= static_cast<int64_t>(g_player.CountOf(material.item)) >= material.count;
  }
  m_BtnJinjie->setEnabled(enough);
}

void CEquipJinjieLayer::OnBtn_Jinjie_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const Data::CEquip* piece = this->piece();
  const SEquipJinjieBaseData* recipe = piece ? recipeOf(*piece) : nullptr;
  if (!recipe) return showTip(kNoPiece);
  std::vector<GameNet::Material> materials;
  for (const auto& material : recipe->materials) {
    if (material.count <= 0) continue;
    const Data::CItem* pile = g_player.GetItemById(static_cast<uint16_t>(material.item));
    if (!pile || static_cast<int64_t>(pile->GetPileNum()) < material.count) return showTip(kTooFew);
    materials.push_back({pile->uid, static_cast<uint16_t>(material.count)});
  }
  const auto rankUp = [uid = piece->uid, materials] {
    const Data::CEquip* chosen = g_player.GetEquip(uid);
    if (!chosen || !GameNet::requestRankUp(*chosen, materials)) return;
    ignoreRepeatedTaps();
    report("装备进阶");
  };
  const std::string lines = warning(*piece);
  if (lines.empty()) return rankUp();
  showConfirmationBox({.text = lines + GameString(kSure), .yes = rankUp});
}

}  // namespace Halvorn
