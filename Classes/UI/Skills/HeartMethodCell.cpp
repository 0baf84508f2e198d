/*
 * Joins a method's own level with its row of the configuration table, and writes the result to the
 * nodes of the cell.
 */
#include "Classes/UI/Skills/HeartMethodCell.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/SkillTables.h"
#include "Classes/Extern/Things.h"
#include "Classes/UI/Skills/HeartMethods.h"

namespace Halvorn {

void HeartMethodCell::showMethod(const GameNet::_SoulMethod& method) {
  constexpr const char* kIconFile = "texture/daoj/dj_0%d.png";
  const auto* row = HeartMethods::findRow(method);
  // Returns before the first node changes, so a cell keeps its earlier contents if the table lacks
  // the method.
  if (!row) return;

  const uint32_t level = method.level;
  m_pMethodIcon->setPicture(formatText(kIconFile, row->icon));
  m_pQuality->setPicture(g_QualityColorFile[row->quality]);
  m_pHeartName->setText(row->name);
  m_pHeartName->setColor(nameColor({.quality = row->quality}));
  m_pLevel->setText(formatText("LV.%d", level));
  m_pPropertyName->setText(HeartMethods::formatBonus(*row, level));
}

}  // namespace Halvorn
