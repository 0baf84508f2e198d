#pragma once

#include <algorithm>
#include <array>

// The picture files that several screens share.
namespace Halvorn {

// --- Files with a number in their name ---
// Each of these is a format that takes the number: formatText(g_szTemplateItemIconFile, icon).

inline constexpr const char* g_szTemplateItemIconFile = "texture/daoj/dj_%04d.png";
inline constexpr const char* g_szTemplateEquipIconFile = "texture/zhuangb/zb_%05d.png";
inline constexpr const char* g_szTemplateSkillIconFile = "texture/jin/jn_%05d.png";
inline constexpr const char* g_szTemplateMonsterIconFileHead = "texture/guaiw/guaiw_head/gw_%04d.png";

// Discount labels. The number is the new price in tenths of the former price.
inline constexpr const char* g_szTemplateDiscountIconFile = "texture/picture/discount_0%d.png";

// Gates of the valley, a chain of battles in the adventure hub.
inline constexpr const char* g_szHdbhgImageFilePath = "texture/pic/fb/pic_fb_%03d.png";

// Heads of all heroes, and portraits of the lead heroes.
namespace g_szTemplateHeroFile {
inline constexpr const char* head = "texture/wuj/a/wj_a_%04d.png";
inline constexpr const char* portrait = "texture/wuj/e/wj_e_%04d.png";
}  // namespace g_szTemplateHeroFile

// --- Lists of files ---

// Picture files that the game chooses by a number from the server or from a table. An invalid number gives the first or
// the last file.
template <size_t Count>
struct NumberedPictures {
  std::array<const char*, Count> files;
  constexpr const char* operator[](int index) const {
    return files[static_cast<size_t>(std::clamp(index, 0, static_cast<int>(Count) - 1))];
  }
};
template <class... Files>
NumberedPictures(Files...) -> NumberedPictures<sizeof...(Files)>;

// Frames of the icons of equipment and bosses, by quality, 0 to 6.
inline constexpr NumberedPictures g_QualityColorFile = {
    "texture/picture/quality_silver.png", "texture/picture/quality_silver.png", "texture/picture/quality_green.png",
    "texture/picture/quality_blue.png",   "texture/picture/quality_purple.png", "texture/picture/quality_yellow.png",
    "texture/picture/quality_red.png"};

// Frames of the icons of skills and items, by quality, 0 to 6.
inline constexpr NumberedPictures g_SkillQualityColor = {
    "texture/pic/pic_pingzhi_bai.png", "texture/pic/pic_pingzhi_bai.png", "texture/pic/pic_pingzhi_lv.png",
    "texture/pic/pic_pingzhi_lan.png", "texture/pic/pic_pingzhi_zi.png",  "texture/pic/pic_pingzhi_cheng.png",
    "texture/pic/pic_pingzhi_jin.png"};
inline constexpr NumberedPictures g_ItemQualityFrameFile = g_SkillQualityColor;

// Pictures of the qualities' names, 0 to 6.
inline constexpr NumberedPictures g_QualityFile = {"texture/pic/pic_pz_pingfan.png", "texture/pic/pic_pz_pingfan.png",
                                                   "texture/pic/pic_pz_youxiu.png",  "texture/pic/pic_pz_jingliang.png",
                                                   "texture/pic/pic_pz_zhuoyue.png", "texture/pic/pic_pz_huashen.png",
                                                   "texture/pic/pic_pz_zhizun.png"};
inline constexpr NumberedPictures g_SkillQualityFile = g_QualityFile;

// Frames of a hero's head, by quality. Heroes have the qualities 0 to 9, and some of these qualities share a frame.
inline constexpr NumberedPictures g_HeroQualityFrameFile = {"none.png",
                                                            "texture/pic/pic_pingzhi_bai.png",
                                                            "texture/pic/pic_pingzhi_lv.png",
                                                            "texture/pic/pic_pingzhi_lan.png",
                                                            "texture/pic/pic_pingzhi_zi.png",
                                                            "texture/pic/pic_pingzhi_zi.png",
                                                            "texture/pic/pic_pingzhi_cheng.png",
                                                            "texture/pic/pic_pingzhi_cheng.png",
                                                            "texture/pic/pic_pingzhi_jin.png",
                                                            "texture/pic/pic_pingzhi_jin.png"};

// Badges that show a hero's quality, 0 to 9.
inline constexpr NumberedPictures g_HeroQualityIconFile = {"none.png",
                                                           "texture/pic/hero_quality_1.png",
                                                           "texture/pic/hero_quality_2.png",
                                                           "texture/pic/hero_quality_3.png",
                                                           "texture/pic/hero_quality_4.png",
                                                           "texture/pic/hero_quality_5.png",
                                                           "texture/pic/hero_quality_6.png",
                                                           "texture/pic/hero_quality_7.png",
                                                           "texture/pic/hero_quality_8.png",
                                                           "texture/pic/hero_quality_9.png"};

// Symbols of the skill types: attack (0 and 1), defence, support, healing and control.
inline constexpr NumberedPictures g_SkillTypeFile = {"texture/pic/pic_jn_gong.png", "texture/pic/pic_jn_gong.png",
                                                     "texture/pic/pic_jn_fang.png", "texture/pic/pic_jn_fu.png",
                                                     "texture/pic/pic_jn_hui.png",  "texture/pic/pic_jn_kong.png"};

// Symbols of the character classes, counted from 0. Each symbol is the weapon of its class.
inline constexpr NumberedPictures g_HeroRaceFile = {"texture/picture/pic_heroweapen1.png",
                                                    "texture/picture/pic_heroweapen2.png",
                                                    "texture/picture/pic_heroweapen3.png"};

// A check box: unchecked (0) and checked (1).
inline constexpr NumberedPictures g_XuanZeFile = {"texture/btn/btn_xuanze_001.png", "texture/btn/btn_xuanze_002.png"};

// Faces of players: for each character class, a man and then a woman.
inline constexpr NumberedPictures g_RoleIcon = {"texture/wuj/d/wj_d_0001.png", "texture/wuj/d/wj_d_0002.png",
                                                "texture/wuj/d/wj_d_0003.png", "texture/wuj/d/wj_d_0004.png",
                                                "texture/wuj/d/wj_d_0005.png", "texture/wuj/d/wj_d_0006.png"};

// --- Skeletons ---

struct SkeletonFiles {
  const char* atlas;
  const char* data;
};

// Lead heroes by character class, counted from 0. Each file is a format that takes the stage of reincarnation, 0 to 2.
inline constexpr SkeletonFiles g_szTemplateHeroSkeletonFile[] = {
    {"skeleton/hero_1/%d/hero_orc.atlas", "skeleton/hero_1/%d/hero_orchero_orc_2_1_5.json"},
    {"skeleton/hero_2/%d/heroundead.atlas", "skeleton/hero_2/%d/heroundead.json"},
    {"skeleton/hero_3/%d/hero_elf.atlas", "skeleton/hero_3/%d/hero_elf.json"}};

// Partners by the last digit of their icon.
inline constexpr SkeletonFiles g_szPartnersSkeletonFile[] = {
    {"skeleton/partners/0/orc.atlas", "skeleton/partners/0/orc.json"},
    {"skeleton/partners/1/pikeman.atlas", "skeleton/partners/1/pikeman.json"},
    {"skeleton/partners/2/shooter.atlas", "skeleton/partners/2/shooter.json"},
    {"skeleton/partners/3/gw_1190.atlas", "skeleton/partners/3/gw_1190.json"},
    {"skeleton/partners/4/unit_kinght.atlas", "skeleton/partners/4/unit_kinght.json"},
    {"skeleton/partners/5/unit_anubis.atlas", "skeleton/partners/5/unit_anubis.json"}};

}  // namespace Halvorn
