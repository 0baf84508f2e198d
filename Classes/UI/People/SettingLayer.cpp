/*
 * Shows whether music and sound effects are on, and flips either one on a tap. The page keeps no
 * copy of the two flags: it reads them from Sound, changes them through Sound::setSwitches and
 * then draws both pictures again. The other buttons open web pages or the popup for gift codes.
 */
#include "Classes/UI/People/SettingLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Config.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

bool isMusicOn() { return Sound::g_bMusicVolumeValid; }
bool areEffectsOn() { return Sound::g_bEffectsVolumeValid; }

const char* switchPicture(bool isOn) {
  return isOn ? "texture/btn/text/btn_msz_ykq_1.png" : "texture/btn/text/btn_msz_ygb_1.png";
}

}  // namespace

CSettingLayer::CSettingLayer() {
  onClick("OnBtn_Music_Click", &CSettingLayer::OnBtn_Music_Click);
  onClick("OnBtn_Effect_Click", &CSettingLayer::OnBtn_Effect_Click);
  onClick("OnBtn_View_Click", &CSettingLayer::OnBtn_View_Click);
  onClick("OnBtn_Feedback_Click", &CSettingLayer::OnBtn_Feedback_Click);
  onClick("OnBtn_Duihuan_Click", &CSettingLayer::OnBtn_Duihuan_Click);
}

void CSettingLayer::onEnter() {
  CGameLayer::onEnter();
  // The layout can't know the current flags, so the pictures are set on each entry.
  showSwitches();
}

// --- Music and sound effects ---

void CSettingLayer::showSwitches() {
  m_pMusic->setPicture(switchPicture(isMusicOn()));
  m_pEffect->setPicture(switchPicture(areEffectsOn()));
}

void CSettingLayer::OnBtn_Music_Click() {
  playClickSound();
  // Both states are set in one call, so the effects' state is passed on as it is. With music on
  // and effects off, a tap passes false and false.
  Sound::setSwitches(!isMusicOn(), areEffectsOn());
  // Must follow the change, because it reads the flags back from Sound.
  showSwitches();
}

void CSettingLayer::OnBtn_Effect_Click() {
  // The click is played before the change, so that it is audible even if the change switches the effects off.
  playClickSound();
  Sound::setSwitches(isMusicOn(), !areEffectsOn());
  showSwitches();
}

// --- The notice, feedback and gift codes ---

void CSettingLayer::OnBtn_View_Click() {
  playClickSound();
  const auto* server = GameNet::selectedServer();
  // If no server is selected, the notice's address is built with the number 0.
  const int serverNumber = server ? server->number : 0;
  Platform::OpenWebViewFullScreen(formatText(Config::g_szNotifyUrl, serverNumber));
}

void CSettingLayer::OnBtn_Feedback_Click() {
  playClickSound();
  Platform::OpenWebViewFullScreen(Config::g_szFeedbackUrl);
}

void CSettingLayer::OnBtn_Duihuan_Click() {
  playClickSound();
  openPopup<CGiftCodeLayer>();
}

}  // namespace Halvorn
