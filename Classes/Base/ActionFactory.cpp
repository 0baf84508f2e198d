#include "Classes/Base/ActionFactory.h"

#include <memory>

#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/FrameAnimation.h"
#include "engine/SpriteFrame.h"

namespace Halvorn {
namespace {

// Picture of a sprite after its animation: the last one of the animation, or the one that the sprite had before.
enum Ending { KeepsLastFrame, RestoresFrame };

// Returns an animation of the pictures with the numbers `first` to `last` from a sprite sheet. `format` is the format
// of their names.
SharedAnimation framesOf(const std::string& sheet, const std::string& format, int first, int last,
                         float secondsPerFrame, Ending ending) {
  return SharedAnimation([=] {
    const auto animation = UIExt::loadAnimation(sheet, format, first, last, secondsPerFrame);
    animation->restoresFrame = ending == RestoresFrame;
    return engine::act::animate(animation);
  });
}

// Returns the sprite sheet with the pictures of a skill effect type. The name of each sheet contains its first and its
// last type. No sheet has pictures of the type 126.
const char* skillEffectSheet(uint32_t type) {
  if (type < 113) return "texture/skilleffect/skillEffect100_112";
  if (type < 127) return "texture/skilleffect/skillEffect113_125";
  return "texture/skilleffect/skillEffect127_129";
}

}  // namespace

ActionFactory* ActionFactory::Instance = nullptr;

void ActionFactory::StaticInit() {
  if (!Instance) Instance = new ActionFactory;
}

void ActionFactory::StaticDestroy() { delete std::exchange(Instance, nullptr); }

void ActionFactory::InitAllData() {
  if (isLoaded_) {
    Logger::LogInfo("have load sprite texture before now");
    return;
  }
  Logger::LogInfo("CGameDataManager:: load sprinte texture begin.");
  loadTexture();
  loadSkillEffectAction();
  Logger::LogInfo("CGameDataManager:: load sprinte texture over.");
  isLoaded_ = true;
}

// Creates the animations that have names. Their pictures are loaded later: see SharedAnimation.
void ActionFactory::loadTexture() {
  // The arguments are the sprite sheet, the names of the pictures, the numbers of the first and the last picture, the
  // seconds per picture, and the picture that the sprite shows afterwards.
  markerGlow = framesOf("texture/picture/new", "new_%02d.png", 1, 10, 0.05f, KeepsLastFrame);
  divineGlow = framesOf("texture/picture/zhanxingckjl", "zhanxingckjl_%03d.png", 1, 15, 0.15f, KeepsLastFrame);
  secondDivineGlow = framesOf("texture/picture/main-equip", "_%03d.png", 1, 25, 0.075f, KeepsLastFrame);
  acupointStar = framesOf("texture/picture/acupoint_blue", "acupoint_blue%d.png", 1, 3, 0.25f, KeepsLastFrame);
  wealthGodCoins =
      framesOf("texture/picture/manmon_gold", "treasureMoneyEffect_%03d.png", 0, 19, 0.0625f, RestoresFrame);
  wealthGodTap = framesOf("texture/picture/tap_effect", "tap_effect%d.png", 0, 4, 0.0625f, RestoresFrame);
  wealthGodLight = framesOf("texture/picture/light_effect", "light_effect%d.png", 0, 5, 0.0025f, RestoresFrame);
  for (size_t i = 0; i < fieryAuras.size(); ++i) {
    const std::string sheet = formatText("texture/wuj/d/roleAnimation%d", i + 1);
    fieryAuras[i] = framesOf(sheet, "qiyan%d.png", 0, 5, 0.1089f, RestoresFrame);
  }
}

// Creates the animations of skill effects.
void ActionFactory::loadSkillEffectAction() {
  constexpr uint8_t kFrameAnimation = 1;
  constexpr int kLastFrame = 7;

  // The types are numbered from 100 without gaps.
  constexpr uint32_t kFirstType = 100;
  const BattleSkillEffectData& effects = tables().battleSkillEffectData;
  const uint32_t endOfTypes = kFirstType + static_cast<uint32_t>(effects.size());
  for (uint32_t type = kFirstType; type < endOfTypes; ++type) {
    const _BattleSkillEffectTypeConfig* effect = effects.GetSkillEffectTypeConfigById(type);
    if (!effect || effect->animation != kFrameAnimation) continue;
    const std::string format = formatText("jin_%d_%%d.png", type);
    const float secondsPerFrame = static_cast<float>(effect->frameDelay) / 1000;
    skillEffects_[type] = framesOf(skillEffectSheet(type), format, 0, kLastFrame, secondsPerFrame, RestoresFrame);
  }
}

engine::act::ActionRef ActionFactory::GetSkillEffectAction(uint32_t type) const {
  const auto found = skillEffects_.find(type);
  if (found == skillEffects_.end()) return nullptr;
  return found->second;
}

}  // namespace Halvorn
