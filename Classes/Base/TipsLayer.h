#pragma once

#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/StrokeLabel.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct s_TipSet {
  std::string text;
  engine::Color color;
  int fontSize;
  bool background, outlined;
};

// One floating tip: it pops up, rises, fades and goes.
class CTipsLayer : public CGameLayer {
 public:
  void AddText(engine::Node& parent, const s_TipSet& tip, float delay, bool alone);
  void onExit() override;

 private:
  Part<engine::Label> m_text{this, "m_text"};
  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // what rises
  Part<engine::NineSlice> m_p9SpriteBG{this, "m_p9SpriteBG"};
};

engine::Ref<CTipsLayer> s_InitTipsLayer();  // not yet on stage
// Nobody calls this yet: it keeps one.
inline engine::Ref<CTipsLayer> g_pTipsLayer;
inline void g_InitTipsLayer() { g_pTipsLayer = s_InitTipsLayer(); }

// The list of ShowTipLines. There is one, made at the first login and kept.
class CTipsMulLayer : public CGameLayer {
 public:
  CTipsMulLayer();

  void InitializeData();  // takes away what still shows
  void AddText(const std::string& text, engine::Color color, int fontSize);
  void startTip();
  bool isTelling() const { return used_ > 0; }

 private:
  void cfTips(float);
  void showGround();
  UIExt::CStrokeLabel& getStroke();

  GlobalScreenPointer<CTipsMulLayer> globalPointer_;
  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // what rises, with the lines
  Part<engine::NineSlice> ground{this, "ground"};   // behind those that have come up
  std::vector<engine::Ref<UIExt::CStrokeLabel>> lines_;
  size_t used_ = 0;
  int held_ = 0;  // frames since the last line came up
};
extern CTipsMulLayer* g_pTipsMulLayer;

void g_InitTipsMulLayer();

}  // namespace Halvorn
