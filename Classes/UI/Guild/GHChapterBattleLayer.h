#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Label.h"
#include "engine/Progress.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _SUnitedChapterBasedata;

// Popup of the guild's dungeon. Each chapter of the dungeon has a boss, whom all members of the guild fight together.
class CGHChapterBattleLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHChapterBattleLayer.layout"};

  CGHChapterBattleLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void createChapterList();
  void showBoss(const _SUnitedChapterBasedata& chapter);
  void showRecoveryTime();
  void showPossibleRewards(const _SUnitedChapterBasedata& chapter);
  void OnBtn_Battle_Click();
  void OnBtn_Rank_Click();  // requests the ranking by damage

  // The list of chapters.
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  engine::Ref<Strip> chapters_;

  // The chosen chapter: picture, name and description.
  Part<engine::Sprite> scene{this, "scene"};
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> story{this, "story"};

  // The chapter's boss: a bar and a text with the damage that all members have done, and the time until he recovers.
  Part<engine::ProgressBar> m_pCurProg{this, "m_pCurProg"};
  Part<engine::Label> m_pProgressNum{this, "m_pProgressNum"};
  Part<engine::Label> m_pleftTime{this, "m_pleftTime"};

  // The items that the player can win.
  Parts<engine::Node, 3> items_{this, "m_pItem", 1};
  Parts<engine::Label, 3> itemNames_{this, "m_pName", 1};

  // The player's remaining attempts, or a text if the chapter isn't open yet.
  Part<engine::Node> m_pNodeLeftInfo{this, "m_pNodeLeftInfo"};
  Part<engine::Label> m_pRemainCount{this, "m_pRemainCount"};
  Part<engine::Node> m_lbWaitOpen{this, "m_lbWaitOpen"};
};

// --- The chapter that CGHChapterBattleLayer shows ---
//
// CGHChapterTipLayer uses these functions, too.

uint32_t shownChapterId();
// Returns the shown chapter's table row, or null if the table lacks it.
const _SUnitedChapterBasedata* findShownChapter();

// Requests a battle against the boss of the shown chapter. If the player can't fight him, shows a tip with the reason.
void fightBoss();

}  // namespace Halvorn
