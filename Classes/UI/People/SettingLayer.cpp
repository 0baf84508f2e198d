#include "Classes/UI/People/SettingLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Sound.h"
#include "Classes/Core/Config.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/People/GiftCodeLayer.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

void showSwitch(const engine::Ref<engine::Sprite>& sprite, bool on) {
  sprite->setPicture(on ? "texture/btn/text/btn_msz_ykq_1.png" : "texture/btn/text/btn_msz_ygb_1.png");
}

}  // namespace

CSettingLayer::CSettingLayer() {
  onClick("OnBtn_Music_Click", &CSettingLayer::OnBtn_Music_Click);
  onClick("OnBtn_Effect_Click", &CSettingLayer::OnBtn_Effect_Click);
  onClick("OnBtn_View_Click", [](engine::Node*) {
    playClickSound();
    const auto* server = GameNet::selectedServer();
    Platform::OpenWebViewFullScreen(formatText(Config::g_szNotifyUrl, server ? server->number : 0));
  });
  onClick("OnBtn_Feedback_Click", [](engine::Node*) {
    playClickSound();
    Platform::OpenWebViewFullScreen(Config::g_szFeedbackUrl);
  });
  onClick("OnBtn_Duihuan_Click", [](engine::Node*) {
    playClickSound();
    openPopup<CGiftCodeLayer>();
  });
}

void CSettingLayer::onEnter() {
  CGameLayer::onEnter();
  showSwitches();
}

void CSettingLayer::showSwitches() {
  showSwitch(m_pMusic, Sound::g_bMusicVolumeValid);
  showSwitch(m_pEffect, Sound::g_bEffectsVolumeValid);
}

void CSettingLayer::OnBtn_Music_Click() {
  playClickSound();
  Sound::setSwitches(!Sound::g_bMusicVolumeValid, Sound::g_bEffectsVolumeValid);
  showSwitches();
}

void CSettingLayer::OnBtn_Effect_Click() {
  playClickSound();  // the last one, when they go off
  Sound::setSwitches(Sound::g_bMusicVolumeValid, !Sound::g_bEffectsVolumeValid);
  showSwitches();
}

}  // namespace Halvorn
