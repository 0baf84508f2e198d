#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Requests/Battle.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A mission that is fought over and over while nobody watches. The player chooses how often; then the time runs, and in
// the end, or before, the award can be fetched. It lies on the map, so that the other pages can still be reached.
class CSaoDangLayer : public CGameLayer {
 public:
  CSaoDangLayer();
  void Initialize(uint16_t mission);  // shows the sweep that runs, if there is one
  void updateLayer() override;

  void refused();  // the sweep: a smaller one may be possible

 private:
  enum class State { Choosing, Counting, TimeUp };

  State state() const;
  void choose(int count);
  void OnBtn_SaoDang_Click();
  void end();

  GlobalScreenPointer<CSaoDangLayer> globalPointer_;
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Num{this, "m_Num"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Part<engine::Button> m_BtnClose{this, "btnClose"};
  Part<engine::Button> m_BtnSaoDang{this, "m_BtnSaoDang"};
  Part<engine::Button> m_BtnAdd{this, "m_BtnAdd"};
  Part<engine::Button> m_BtnSub{this, "m_BtnSub"};
  uint16_t mission_ = 0;
  int count_ = 1;
  bool askedToEnd_ = false;
};
extern CSaoDangLayer* g_pSaoDangLayer;

// What the server has agreed to.
void beginSweep(const GameNet::BegunSweep& sweep);
void endSweep(const GameNet::EndedSweep& sweep, int battles);  // that were fought

}  // namespace Halvorn
