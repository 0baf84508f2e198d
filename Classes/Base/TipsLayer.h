#pragma once

#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/StrokeLabel.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Screens that show the tips of Tips.h.
namespace Halvorn {

// --- Floating tips ---

// Text and look of a floating tip.
struct s_TipSet {
  std::string text;
  engine::Color color;
  int fontSize;
  bool hasBackground, isOutlined;
};

// One floating tip. It appears, rises, fades and closes itself.
class CTipsLayer : public CGameLayer {
 public:
  // Sets the text, adds the tip to its parent and starts the animation. The tip begins to rise after `secondsToWait`.
  // `isAlone` is true if no other tip appears together with this one. A single tip rises only a little, whereas several
  // tips make room for each other.
  void AddText(engine::Node& parent, const s_TipSet& tip, float secondsToWait, bool isAlone);
  void onExit() override;

 private:
  void showText(const s_TipSet& tip);
  void animate(float secondsToWait, bool isAlone);

  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // contains text and background
  Part<engine::Label> m_text{this, "m_text"};
  Part<engine::NineSlice> m_p9SpriteBG{this, "m_p9SpriteBG"};
};

// Creates a floating tip. AddText then shows it. Returns null if its layout can't be read.
engine::Ref<CTipsLayer> s_InitTipsLayer();

// A floating tip, and the function that creates it. Nobody uses them yet.
inline engine::Ref<CTipsLayer> g_pTipsLayer;
inline void g_InitTipsLayer() { g_pTipsLayer = s_InitTipsLayer(); }

// --- Lists of lines ---

// The list that ShowTipLines shows. It is created with the first login, and used again for each new list.
class CTipsMulLayer : public CGameLayer {
 public:
  CTipsMulLayer();

  // Hides the lines of the current list and begins a new list without lines.
  void InitializeData();
  // Adds a line to the new list. The line is invisible until startTip is called.
  void AddText(const std::string& text, engine::Color color, int fontSize);
  // Shows the lines of the new list, one after another.
  void startTip();

  // Returns whether a list is visible.
  bool isShowingLines() const { return lineCount_ > 0; }

 private:
  void cfTips(float);
  void showRisenLines();
  void updateBackground();
  UIExt::CStrokeLabel& getStroke();

  GlobalScreenPointer<CTipsMulLayer> globalPointer_;
  Part<engine::Node> m_TipNode{this, "m_TipNode"};  // contains lines and background
  Part<engine::NineSlice> ground{this, "ground"};   // background of the visible lines

  // Labels of the lines. A short list uses only the first ones.
  std::vector<engine::Ref<UIExt::CStrokeLabel>> labels_;
  size_t lineCount_ = 0;
  int framesSinceLastLine_ = 0;
};
extern CTipsMulLayer* g_pTipsMulLayer;

// Creates g_pTipsMulLayer, unless it exists already.
void g_InitTipsMulLayer();

}  // namespace Halvorn
