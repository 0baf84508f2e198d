/*
 * Shows the ranking of the dreamland and lets the player claim a reward or look at a ranked
 * player. requestData asks the server for the ranking. updateLayer passes the number of entries in
 * the shared campaign state to the row list, which gets its rows from makeRow. The row list must
 * exist before the first updateLayer, and onNodeLoaded creates it.
 */
#include "Classes/UI/Campaign/DreamlandRankLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/ChildNodes.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/Requests/Adventures.h"
#include "Classes/Requests/People.h"

namespace Halvorn {
namespace {

using RankedPlayer = GameNet::_t_SDreamRankInfo;

namespace texts {
constexpr uint32_t level = 137, combatPower = 519, soulPoints = 510, stage = 520;
}

// Refers to the shared list and not to a copy, so a row shows the entry that is there when makeRow
// runs.
const auto& rankedPlayers() { return Data::g_campaign.dreamlandRanks; }

// Returns the file with the portrait for the player's character class and sex. It shows only a face, because the
// ranking doesn't contain the player's equipment. For an unknown class, returns the first portrait.
const char* faceOf(const RankedPlayer& player) {
  constexpr int kClasses = 3;
  constexpr int kFacesPerClass = 2;  // a man's, then a woman's
  const int characterClass = player.race;
  // Checked before the index is calculated: class 0 would give -2, and class 4 would give 6,
  // beyond the three pairs of faces.
  const bool isClassKnown = characterClass >= 1 && characterClass <= kClasses;
  if (!isClassKnown) return g_RoleIcon[0];

  const bool isMale = player.sex == 1;
  // Classes count from 1, but pictures from 0. Class 2 starts at 2 * (2 - 1) = 2, so a man gets
  // picture 2 and a woman picture 3.
  const int firstFaceOfClass = kFacesPerClass * (characterClass - 1);
  return g_RoleIcon[isMale ? firstFaceOfClass : firstFaceOfClass + 1];
}

void setCaptionAndNumber(const engine::Node& row, const char* label, uint32_t caption, int64_t number) {
  setChildText(row, label, formatText("%s %d", GameString(caption), number));
}

}  // namespace

DreamlandRankLayer::DreamlandRankLayer() {
  onClick("OnBtn_Reward_Click", [](engine::Node*) {
    playClickSound();
    GameNet::Send_NET_GS_RANK_DREAM_AWARD();
  });
}

void DreamlandRankLayer::onNodeLoaded() {
  // Created here and not in the constructor, because it needs m_pList from the loaded layout.
  ranking_ = RowList::createAt(m_pList, [this](int index) { return makeRow(index); });
}

void DreamlandRankLayer::requestData() { GameNet::Send_NET_GS_RANK_DREAM_DATA(); }

void DreamlandRankLayer::updateLayer() {
  const bool isRewardClaimed = Data::g_player.isDreamlandRewardClaimed != 0;
  ranking_->setCount(static_cast<int>(rankedPlayers().size()));
  // An empty list can also mean that the ranking hasn't arrived yet, so the button stays disabled
  // until there are entries.
  m_pBtnReward->setEnabled(!rankedPlayers().empty() && !isRewardClaimed);
}

engine::Ref<engine::Node> DreamlandRankLayer::makeRow(int index) {
  constexpr float kMaxNameWidth = 104;  // the stage follows in the same line
  const auto row = engine::readLayout("layout/hd/DreamlandRankRow.layout");
  if (!row) return nullptr;

  // The index must be below the count that updateLayer has set, since nothing checks it here.
  const RankedPlayer& player = rankedPlayers()[static_cast<size_t>(index)];
  const std::string playerName = GameNet::textOf(player.name);
  // The player's own row is recognized by the name, not by the roleId.
  const bool isOwnRow = playerName == Data::g_player.name;
  if (engine::Node* highlight = row->find("own")) highlight->setVisible(isOwnRow);
  if (auto* head = findChild<engine::Sprite>(*row, "head")) head->setPicture(faceOf(player));
  if (auto* name = findChild<engine::Label>(*row, "name")) {
    name->setText(playerName);
    shrinkToWidth(engine::Ref(name), kMaxNameWidth);
  }

  // The rank is just the position in the list, so index 0 shows as 1 and the order of
  // dreamlandRanks decides.
  setChildText(*row, "rank", formatText("%d", index + 1));
  setCaptionAndNumber(*row, "level", texts::level, player.level);
  setCaptionAndNumber(*row, "power", texts::combatPower, player.combatPower);
  setCaptionAndNumber(*row, "points", texts::soulPoints, player.soulPoints);
  setCaptionAndNumber(*row, "stage", texts::stage, player.bestStage);

  if (auto* viewButton = findChild<engine::Button>(*row, "m_pBtnView")) {
    // Captures a copy of the id and not the reference to the entry, because the tap comes after
    // makeRow has returned, when the list may already have been replaced.
    viewButton->onClick([roleId = player.roleId](engine::Node*) {
      if (isWaitingForReply()) return;
      playClickSound();
      GameNet::requestPlayerDetails(roleId);
    });
  }
  return row;
}

}  // namespace Halvorn
