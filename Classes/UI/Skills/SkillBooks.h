#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// The three popups about skill books: drawing, fusing and exchanging them. Each has the tabs that lead to the others
// (SkillBookTabs.layout).
class SkillBooks : public CGameLayer {
 public:
  enum Tab { Draw, Fuse, Exchange };

 protected:
  explicit SkillBooks(Tab tab);
  void onNodeLoaded() override;

 private:
  void open(Tab tab);

  const Tab tab_;
  Part<engine::Button> m_pBtnLottery{this, "m_pBtnLottery"}, m_pBtnFuse{this, "m_pBtnFuse"},
      m_pBtnExchange{this, "m_pBtnExchange"};
};

}  // namespace Halvorn
