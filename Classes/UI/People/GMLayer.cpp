/*
 * Sends the typed text to the server on a click, unless a reply is still awaited.
 */
#include "Classes/UI/People/GMLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Requests/People.h"

namespace Halvorn {

CGMLayer::CGMLayer() {
  onClick("OnBtn_Send_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::SEND_NET_GM_SEND(m_pInput->text());
  });
}

}  // namespace Halvorn
