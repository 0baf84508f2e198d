/*
 * Fills one row with a guild's data and sends the request to join that guild. Initialize copies
 * the id and the required combat power out of the record, because a later tap on the join button
 * works with these copies. The rank decides how the row presents them.
 */
#include "Classes/UI/Guild/GHItemLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t rank = 863, combatPowerTooLow = 870;
}

bool isStrongEnough(uint32_t requiredCombatPower) {
  // Compares in 64 bits, so that a requirement above 2,147,483,647 doesn't turn negative.
  return Data::g_player.LeadHeroCombatPower() >= static_cast<int64_t>(requiredCombatPower);
}

// Shows the text in a single line. If it is too long, cuts it and adds an ellipsis.
void showInOneLine(const engine::Ref<engine::Label>& label, std::string text) {
  // A line break would count as a second line, and even a short text would be cut.
  std::ranges::replace(text, '\n', ' ');
  label->setText(text);
  if (label->lines().size() <= 1) return;

  std::string firstLine = label->lines().front();
  label->setText(firstLine + "…");
  // The ellipsis can itself make the line too long, so whole characters are dropped until it fits:
  // nine bytes of Chinese text shrink to six, not eight. An empty text ends the loop before size()
  // - 1 can wrap around.
  while (label->lines().size() > 1 && !firstLine.empty()) {
    const size_t lengthWithoutLastCharacter = engine::utf8::truncated(firstLine, firstLine.size() - 1).size();
    firstLine.resize(lengthWithoutLastCharacter);
    label->setText(firstLine + "…");
  }
}

}  // namespace

CGHItemLayer::CGHItemLayer() { onClick("OnBtn_Join_Click", &CGHItemLayer::OnBtn_Join_Click); }

void CGHItemLayer::Initialize(const GameNet::_SociatyInfo& guild, int rank) {
  constexpr float kCombatPowerWidth = 68, kNameWidthInRanking = 240, kNameWidthInList = 152;
  guildId_ = guild.id;
  requiredCombatPower_ = guild.requiredCombatPower;

  m_pTtfGhName->setText(GameNet::textOf(guild.name));
  m_pTtfGhLevel->setText(formatText("Lv:%d", guild.level));
  showInOneLine(m_pTtfAnnounce, GameNet::textOf(guild.notice));
  m_pTtfCondition->setText(std::to_string(requiredCombatPower_));
  shrinkToWidth(m_pTtfCondition, kCombatPowerWidth);

  if (const auto* level = tables().unitedBasedata.GetSUnitedBasedataByID(guild.level)) {
    const int maxMembers = level->members;
    m_pTtfMemberNum->setText(formatText("%d/%d", guild.members, maxMembers));
  }

  const bool isRanked = rank != 0;
  if (isRanked) {
    setText(m_pTtfRank, texts::rank, rank);
    m_pTtfGhID->setText(formatText("ID:%d", guildId_));
    shrinkToWidth(m_pTtfGhName, kNameWidthInRanking);
  } else {
    m_pTtfGhID->setText(formatText("%d", guildId_));
    shrinkToWidth(m_pTtfGhName, kNameWidthInList);
    // The colour is set only here, so OnBtn_Join_Click compares again with the combat power at the
    // time of the tap.
    setGreenOrRed(m_pTtfCondition, isStrongEnough(requiredCombatPower_));
  }
}

void CGHItemLayer::OnBtn_Join_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  if (!isStrongEnough(requiredCombatPower_)) return showTip(texts::combatPowerTooLow);
  GameNet::Request(21, GuildRequest::Join, 4).U32(guildId_).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
