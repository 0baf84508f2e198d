#pragma once

#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/StrokeLabel.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Screens behind the functions of Tips.h.
namespace Halvorn {

// --- Floating tips ---

// Text and look of a floating tip.
struct s_TipSet {
  std::string text;
  engine::Color color;
  int fontSize;
  bool hasBackground, isOutlined;
};

// One floating tip. It pops up, rises, fades and closes itself.
class CTipsLayer : public CGameLayer {
 public:
  // Shows the tip after `delay` seconds. A single tip hardly rises. Several tips rise further, out of each other's way.
  void AddText(engine::Node& parent, const s_TipSet& tip, float delay, bool isAlone);
  void onExit() override;

 private:
  Part<engine::Label> m_text{this, "m_text"};
  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // contains the others, and rises
  Part<engine::NineSlice> m_p9SpriteBG{this, "m_p9SpriteBG"};
};

// Creates a floating tip without text that isn't in the scene yet. Returns null if its layout can't be read.
engine::Ref<CTipsLayer> s_InitTipsLayer();

// Creates a floating tip and keeps it. Nobody calls this yet.
inline engine::Ref<CTipsLayer> g_pTipsLayer;
inline void g_InitTipsLayer() { g_pTipsLayer = s_InitTipsLayer(); }

// --- Lists of lines ---

// The list of ShowTipLines. There is one, which is created with the first login and reused for each list.
class CTipsMulLayer : public CGameLayer {
 public:
  CTipsMulLayer();

  // Hides the present list and begins an empty one.
  void InitializeData();
  void AddText(const std::string& text, engine::Color color, int fontSize);
  // Shows the list.
  void startTip();

  // Returns whether a list is visible.
  bool isTelling() const { return lineCount_ > 0; }

 private:
  void cfTips(float);
  void updateBackground();
  UIExt::CStrokeLabel& getStroke();

  GlobalScreenPointer<CTipsMulLayer> globalPointer_;
  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // contains the lines, and rises
  Part<engine::NineSlice> ground{this, "ground"};   // background of the visible lines

  std::vector<engine::Ref<UIExt::CStrokeLabel>> labels_;  // as many as ever needed
  size_t lineCount_ = 0;                                  // of the present list
  int framesSinceLastLine_ = 0;
};
extern CTipsMulLayer* g_pTipsMulLayer;

// Creates the list, if that hasn't been done yet.
void g_InitTipsMulLayer();

}  // namespace Halvorn
