/*
 * Sets both percentage labels to 0% on each entry, and shows progress as a bar's width and a text.
 */
#include "Classes/UI/Login/StartInterfaceLayer.h"

#include <string>

namespace Halvorn {

void CStartInterfaceLayer::onEnter() {
  CGameLayer::onEnter();
  m_pLabelFreePro->setText("0%");
  m_pLabelLoadPro->setText("0%");
}

void CStartInterfaceLayer::showProgress(const engine::Ref<engine::Node>& bar, const engine::Ref<engine::Label>& label,
                                        int percent) {
  // 40 percent gives a scale of 0.4.
  bar->setScaleX(static_cast<float>(percent) / 100);
  label->setText(std::to_string(percent) + "%");
}

}  // namespace Halvorn
