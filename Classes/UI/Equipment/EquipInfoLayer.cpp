#include "Classes/UI/Equipment/EquipInfoLayer.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Pictures.h"
#include "Classes/Base/Purse.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Requests/Equipment.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Equipment/EquipBestQhLayer.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipText.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"
#include "Classes/UI/Heroes/MercenaryLayer.h"
#include "Classes/UI/Hub/Markers.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t score = 609, kind = 654, owner = 7, isDivine = 792, hasGems = 793, effectHeader = 626,
                   nextStage = 627, inForce = 628, suit = 1426, suitBonus = 1427, worn = 1456, nothingWorn = 1457,
                   precious = 2032, wearable = 2183;
}

constexpr engine::Color kFaint{150, 124, 96}, kDivine{22, 82, 170}, kStats{126, 38, 150};

constexpr int kBestLevel = 40;  // from which a piece can have a best enhancement

void addGems(std::vector<Paragraph>& lines, const Data::CEquip& piece) {
  constexpr engine::Color kGem{150, 70, 20};
  for (size_t i = 0; i < piece.gems.size(); ++i) {
    if (const auto* gem = gemIn(piece, i)) lines.push_back({formatText("%s：%s", gem->name, gem->description), kGem});
  }
}

// Without a header if that is 0.
void addStage(std::vector<Paragraph>& lines, uint32_t header, const std::array<uint16_t, 2>& attributes,
              engine::Color color) {
  const std::string effect = divineEffect(attributes);
  if (effect.empty()) return;
  if (header) lines.push_back({gameText(texts::effectHeader, GameString(header)), color});
  lines.push_back({effect, color});
}

void addDivine(std::vector<Paragraph>& lines, const Data::CEquip& piece, bool isOfAnother) {
  const CArtifactBasedata& stages = tables().artifactBasedata;
  for (const uint16_t id : piece.divine) {
    const auto* stage = id ? stages.GetSArtifactBasedataByID(id) : nullptr;
    if (stage) lines.push_back({formatText("%s：%s", stage->name, stage->text), kDivine});
  }
  if (piece.activeDivine[0]) addStage(lines, isOfAnother ? 0 : texts::inForce, piece.activeDivine, kDivine);
  if (piece.activeDivine[0] < piece.divine[0]) {
    addStage(lines, isOfAnother ? 0 : texts::nextStage, piece.divine, kFaint);
  }
}

// How many pieces of the suit are worn together with this one: by one of the player's heroes, or by the other player
// whose piece it is.
int countSuit(const Data::CEquip& piece, int32_t suit, bool isOfAnother) {
  if (!isOfAnother) return piece.GetOwner() ? piece.GetOwner()->GetEquipSuitNum(suit) : 0;
  return static_cast<int>(
      std::ranges::count_if(Data::g_people.DetailPlayerInfo.equips, [suit](const GameNet::SSCEquip& worn) {
        const auto* row = worn.id ? tables().equipBaseDataList.GetEquipBaseByID(worn.id) : nullptr;
        return row && row->suit == suit;
      }));
}

void addSuit(std::vector<Paragraph>& lines, const Data::CEquip& piece, bool isOfAnother) {
  const int32_t id = piece.GetBase() ? piece.GetBase()->suit : 0;
  const auto* suit = id > 0 ? tables().equipSuitData.GetEquipSuitData(id) : nullptr;
  if (!suit) return;
  const int worn = countSuit(piece, id, isOfAnother);
  lines.push_back({gameText(texts::suit, suit->name), worn ? kDivine : kFaint});
  for (const auto& bonus : suit->bonuses) {
    if (bonus.pieces <= 0) continue;
    lines.push_back({gameText(texts::suitBonus, bonus.pieces, suitBonusName(bonus.property), bonus.value),
                     worn >= bonus.pieces ? onPaper::good : kFaint});
  }
}

// What the lead hero wears in that place, for a piece on offer that he could wear.
std::string wornInstead(const Data::CEquip& offered) {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  const uint16_t race = offered.GetRaceLimit();
  if (!lead || (race >= 1 && race <= 3 && race != lead->GetRace())) return "";
  const Data::CEquip* worn = lead->GetEquip(static_cast<uint8_t>(offered.GetEquipType()));
  if (!worn) return GameString(texts::nothingWorn);
  return formatText("%sLv%d %s %s%d", GameString(texts::worn), worn->GetLevelLimit(), worn->GetItemName(),
                    GameString(texts::score), worn->GetScore());
}

// A beginner is shown what he can do with a piece that he has never enhanced.
bool wantsEnhancement(const Data::CEquip& piece) {
  constexpr int kBeginner = 29;
  return g_player.level <= kBeginner && piece.enhanceLevel == 0 && piece.GetBase() && hasSilver(enhanceCost(piece)) &&
         g_player.CountOf(piece.GetBase()->enhanceItem) >= enhanceStones(piece);
}

std::vector<Paragraph> linesOf(const Data::CEquip& piece, bool isOfAnother) {
  std::vector<Paragraph> lines;
  lines.push_back({raceLimit(piece), onPaper::good});
  lines.push_back({gameText(texts::wearable, piece.GetRequiredHeroLevel()), onPaper::good});
  lines.push_back({piece.GetItemDescription(), kFaint});
  if (!piece.uid) lines.push_back({wornInstead(piece), onPaper::value});
  lines.push_back({mainAttribute(piece), onPaper::ink});
  for (const std::string& stat : statTexts(piece)) {
    lines.push_back({stat, kStats});
  }
  addGems(lines, piece);
  if (piece.GetLevelLimit() >= kBestLevel) lines.push_back({bestEnhancement(piece), onPaper::ink});
  addDivine(lines, piece, isOfAnother);
  addSuit(lines, piece, isOfAnother);
  std::erase_if(lines, [](const Paragraph& line) { return line.text.empty(); });
  for (Paragraph& line : lines) {
    line.size = 17;
    line.font = "Song Bold";
  }
  return lines;
}

}  // namespace

CEquipInfoLayer::CEquipInfoLayer() {
  onClick("OnBtn_QiangHua_Click", [this](engine::Node*) { replaceBy<CEquipQhLayer>(); });
  onClick("OnBtn_XiLian_Click", [this](engine::Node*) { replaceBy<CEquipXilianLayer>(); });
  onClick("OnBtn_BestQh_Click", [this](engine::Node*) { replaceBy<CEquipBestQhLayer>(); });
  onClick("OnBtn_TunSi_Click", [this](engine::Node*) { replaceBy<CEquipGodFeedLayer>(); });
  onClick("OnBtn_ChuanChen_Click", [this](engine::Node*) { replaceBy<CEquipGodTransformLayer>(); });
  onClick("OnBtn_Jinjie_Click", [this](engine::Node*) {
    playClickSound();
    Game::g_RootScene->ClosePopups();
    openPage<CEquipJinjieLayer>(thing_.uid);
  });
  onClick("OnBtn_XiangQian_Click", [this](engine::Node*) { replaceBy<CEquipXiangqianLayer>(); });
  onClick("OnBtn_Sell_Click", &CEquipInfoLayer::OnBtn_Sell_Click);
  onClick("OnBtn_XieXia_Click", &CEquipInfoLayer::OnBtn_XieXia_Click);
  onClick("OnBtn_GenHuan_Click", &CEquipInfoLayer::OnBtn_GenHuan_Click);
}

void CEquipInfoLayer::Initialize(const Thing& piece) {
  thing_ = piece;
  if (!piece.findOwned()) preview_ = Data::CEquip::CreateEquip(static_cast<uint16_t>(piece.id), 0);
}

void CEquipInfoLayer::Initialize(std::unique_ptr<Data::CEquip> piece) {
  preview_ = std::move(piece);
  if (preview_) thing_ = Thing::of(*preview_);
}

void CEquipInfoLayer::Initialize(const GameNet::SSCEquip& piece) { Initialize(Data::CEquip::ConstructEquip(piece)); }

const Data::CEquip* CEquipInfoLayer::piece() const {
  return preview_ ? preview_.get() : static_cast<const Data::CEquip*>(thing_.findOwned());
}

void CEquipInfoLayer::updateLayer() {
  const Data::CEquip* shown = piece();
  if (!shown) return removeFromParent();  // sold, or used up
  const ThingLook look = lookOf(thing_);
  showPiece(m_pSpriteEquipNode, *shown, kLetTapThrough);
  m_pEquipName->setText(look.name);
  m_pEquipName->setColor(nameColor(look));
  m_pLableEquipType->setText(GameString(texts::kind + shown->GetEquipType()));
  m_PLevel->setText(formatText("Lv %d", shown->GetLevelLimit()));
  m_pEquipScore->setText(formatText("%s%d", GameString(texts::score), shown->GetScore()));
  const Data::CHero* wearer = shown->GetOwner();
  m_pOwner->setText(wearer ? formatText("%s%s", GameString(texts::owner), wearer->GetItemName()) : "");
  shrinkToWidth(m_pOwner, 150);  // beside the holes
  showHoles(*shown);

  const int page = Game::shownPageId();
  const bool onHero = page == Page::Heroes || page == Page::Partners;
  const bool own = !preview_ && !isPicking();  // what is picked stays as it is
  m_btnQiangHua->setVisible(own);
  const bool hasBetter =
      wearer && Data::findRecommendedPiece(*wearer, shown->GetEquipType());  // this one is on its way out
  const bool isForSomebody = wearer ? !hasBetter : Data::isUpgradeForLineup(*shown);
  setMarker(m_btnQiangHua, Marker::Glow, own && isForSomebody && wantsEnhancement(*shown));
  m_btnXiLian->setVisible(own && shown->GetBase() && shown->GetBase()->reforgePrice > 0);
  m_btnXiangQian->setVisible(own);
  m_btnBestQh->setVisible(own && shown->GetLevelLimit() >= kBestLevel);
  m_btnTunSi->setVisible(own && shown->divine[0]);
  m_btnChuanChen->setVisible(own && shown->divine[0]);
  m_btnJinjie->setVisible(own && shown->GetJinjieId());
  int place = 0;  // those that the piece lacks leave no gap
  for (const engine::Ref<engine::Button>& action : std::initializer_list<engine::Ref<engine::Button>>{
           m_btnXiangQian, m_btnXiLian, m_btnBestQh, m_btnTunSi, m_btnChuanChen, m_btnJinjie}) {
    if (!action->isVisible()) continue;
    action->setPosition(98 + 142.0f * static_cast<float>(place % 3), place < 3 ? 222 : 172);
    ++place;
  }
  m_btnSell->setVisible(own && !wearer);
  m_btnXieXia->setVisible(own && wearer && onHero);
  m_btnGenhuan->setVisible(own && wearer && onHero);
  setMarker(m_btnGenhuan, Marker::RedPoint, hasBetter);
  if (!own) {  // without buttons the text takes their place
    m_pContainer->setPosition(40, 152);
    m_pContainer->setSize(400, 392);
  }
  showLongText(m_pContainer, linesOf(*shown, preview_ && shown->uid));
}

void CEquipInfoLayer::showHoles(const Data::CEquip& piece) {
  for (size_t i = 0; i < holes_.size(); ++i) {
    const SItemBaseData* gem = gemIn(piece, i);
    holes_[i]->setVisible(i < piece.openGemSlots);
    gems_[i]->setVisible(gem);
    marks_[i]->setVisible(gem);
    if (gem) gems_[i]->setPicture(formatText(g_szTemplateItemIconFile, gem->icon));
  }
}

// --- What can be done with it ---

template <class Popup>
void CEquipInfoLayer::replaceBy() {
  const uint64_t uid = thing_.uid;
  close();
  openPopup<Popup>(uid);
}

void CEquipInfoLayer::OnBtn_Sell_Click() {
  if (isWaitingForReply() || !piece()) return;
  playClickSound();
  if (piece()->divine[0]) return showTip(texts::isDivine);
  if (piece()->HasGems()) return showTip(texts::hasGems);
  const auto sell = [uid = thing_.uid] {
    GameNet::requestSale({{{.kind = Data::EType::Equip, .uid = uid, .count = 1}}});
  };
  if (!isPrecious(*piece())) return sell();
  showConfirmationBox({.text = GameString(texts::precious), .yes = sell});
}

void CEquipInfoLayer::OnBtn_XieXia_Click() {
  if (isWaitingForReply() || !piece() || !piece()->GetOwner()) return;
  GameNet::requestTakeOff(*piece()->GetOwner(), *piece());
  report("装备卸下");
  close();
}

void CEquipInfoLayer::OnBtn_GenHuan_Click() {
  if (!piece() || !piece()->GetOwner()) return;
  report("装备更换");
  playClickSound();
  Game::g_RootScene->ClosePopups();
  openPage<CEquipListLayer>(piece()->GetOwner()->uid, piece()->GetEquipType());
}

}  // namespace Halvorn
