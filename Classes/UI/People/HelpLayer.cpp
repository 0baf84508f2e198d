#include "Classes/UI/People/HelpLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/Extern/TextBlock.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t unknownTopic = 1960;
}

}  // namespace

void CHelpLayer::Initialize(uint64_t topic) {
  const SHelpData* help = tables().helpData.GetHelpData(static_cast<uint32_t>(topic));
  const bool isKnown = help && !help->pages.empty();
  if (isKnown && !help->titles.empty()) m_pHelpTitle->setText(help->titles.front());
  shrinkToWidth(m_pHelpTitle, 144);  // between the diamonds of the ribbon
  showLongText(m_pHelpContent, isKnown ? help->pages.front() : GameString(texts::unknownTopic), onPaper::ink);
}

void CGameHelpLayer::onNodeLoaded() {
  std::string text;
  for (const std::string& line : tables().gameHelpData.lines()) {
    text += line + "\n";
  }
  showLongText(m_pContainer, text, onPaper::ink);
}

}  // namespace Halvorn
