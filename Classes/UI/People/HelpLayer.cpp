/*
 * Fills scrollable areas with help from the configuration tables: the first page of a single
 * topic, or all lines of the general help joined into one text.
 */
#include "Classes/UI/People/HelpLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/TextBlock.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t noHelp = 1960;
}

}  // namespace

void CHelpLayer::Initialize(uint64_t topic) {
  constexpr float kTitleWidth = 144;  // free width of the ribbon
  const SHelpData* help = tables().helpData.GetHelpData(static_cast<uint32_t>(topic));
  // Both checks must come before front() is called below. If either fails, the title stays as it
  // was and the content is a substitute sentence.
  const bool hasText = help && !help->pages.empty();
  if (hasText && !help->titles.empty()) m_pHelpTitle->setText(help->titles.front());
  shrinkToWidth(m_pHelpTitle, kTitleWidth);
  showLongText(m_pHelpContent, hasText ? help->pages.front() : GameString(texts::noHelp), onPaper::ink);
}

void CGameHelpLayer::onNodeLoaded() {
  std::string text;
  for (const std::string& line : tables().gameHelpData.lines()) {
    text += line + "\n";
  }
  showLongText(m_pContainer, text, onPaper::ink);
}

}  // namespace Halvorn
