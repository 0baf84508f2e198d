#include "Classes/Base/ActionFactory.h"

#include <memory>

#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/FrameAnimation.h"
#include "engine/SpriteFrame.h"

namespace Halvorn {
namespace {

enum After { KeepsLastFrame, RestoresFrame };

SharedAnimation load(const std::string& sheet, const std::string& format, int first, int last, float secondsPerFrame,
                     After after) {
  return SharedAnimation([=] {
    const auto animation = UIExt::loadAnimation(sheet, format, first, last, secondsPerFrame);
    animation->restoresFrame = after == RestoresFrame;
    return engine::act::animate(animation);
  });
}

}  // namespace

ActionFactory* ActionFactory::Instance = nullptr;

void ActionFactory::StaticInit() {
  if (!Instance) Instance = new ActionFactory;
}

void ActionFactory::StaticDestroy() { delete std::exchange(Instance, nullptr); }

void ActionFactory::InitAllData() {
  if (loaded_) {
    Logger::LogInfo("have load sprite texture before now");
    return;
  }
  Logger::LogInfo("CGameDataManager:: load sprinte texture begin.");
  loadTexture();
  loadSkillEffectAction();
  Logger::LogInfo("CGameDataManager:: load sprinte texture over.");
  loaded_ = true;
}

void ActionFactory::loadTexture() {
  equipStar = load("texture/picture/new", "new_%02d.png", 1, 10, 0.05f, KeepsLastFrame);
  equipGod = load("texture/picture/zhanxingckjl", "zhanxingckjl_%03d.png", 1, 15, 0.15f, KeepsLastFrame);
  equipGodStar = load("texture/picture/main-equip", "_%03d.png", 1, 25, 0.075f, KeepsLastFrame);
  acupointStar = load("texture/picture/acupoint_blue", "acupoint_blue%d.png", 1, 3, 0.25f, KeepsLastFrame);
  manmonGold = load("texture/picture/manmon_gold", "treasureMoneyEffect_%03d.png", 0, 19, 0.0625f, RestoresFrame);
  tapEffect = load("texture/picture/tap_effect", "tap_effect%d.png", 0, 4, 0.0625f, RestoresFrame);
  lightEffect = load("texture/picture/light_effect", "light_effect%d.png", 0, 5, 0.0025f, RestoresFrame);
  for (size_t i = 0; i < qiYan.size(); ++i) {
    qiYan[i] = load(formatText("texture/wuj/d/roleAnimation%d", i + 1), "qiyan%d.png", 0, 5, 0.1089f, RestoresFrame);
  }
}

void ActionFactory::loadSkillEffectAction() {
  constexpr uint32_t kFirstType = 100;
  constexpr uint8_t kInFrames = 1;  // other kinds of effects are no frame animations

  const BattleSkillEffectData& effects = tables().battleSkillEffectData;
  for (uint32_t type = kFirstType; type < kFirstType + static_cast<uint32_t>(effects.size()); ++type) {
    const _BattleSkillEffectTypeConfig* effect = effects.GetSkillEffectTypeConfigById(type);
    if (!effect || effect->animation != kInFrames) continue;
    const char* sheet = type < 113 ? "100_112" : type < 127 ? "113_125" : "127_129";
    skillEffects_[type] =
        load(formatText("texture/skilleffect/skillEffect%s", sheet), formatText("jin_%d_%%d.png", type), 0, 7,
             static_cast<float>(effect->frameDelay) / 1000, RestoresFrame);
  }
}

engine::act::ActionRef ActionFactory::GetSkillEffectAction(uint32_t type) const {
  const auto found = skillEffects_.find(type);
  if (found == skillEffects_.end()) return nullptr;
  return found->second;
}

}  // namespace Halvorn
