// An item for sale in the shop, with its price.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/ui/model/ui_object.h"

struct IconHintAni;
struct ItemsDeploy;

enum class EShopIconType : int { Daily, Diamond, AdGold, Gold };

struct UIShopIcon : UIObject {
  struct Args {
    EShopIconType type{};
    std::shared_ptr<ShopDailyItemData> daily = nullptr;
    int id = 0; // table row of a diamond or gold offer
    engine::Handler<> onClick = {};
  };
  static std::shared_ptr<UIShopIcon> Create(Node parent, const Args& args);
  void Refresh();

  void Bind() override;
  void OnAwake(const Args& args);
  void OnUpdate(float deltaTime) override;

private:
  void RefreshDailyDiamond();
  void RefreshDaily();
  void RefreshDiamond();
  void RefreshAdGold();
  void RefreshGold();
  void ShowProduct(std::string_view name, int count, int rarity, std::string_view icon);
  void ShowItem(const ItemsDeploy& item);
  // ---- price tag: an ad icon, a text, a price, or a check mark if sold out
  void ShowTag(Ref<UIElement> shown);
  void ShowAd();
  void ShowText(std::string_view text, engine::vec4 color);
  void ShowPrice(int itemId, int count);
  void UpdateCountdown();
  void SetRed(bool on); // shows or hides the red dot

  Args m_args;
  Ref<UIRarityBg> m_rarity;
  Ref<UIButton> m_iconBtn;
  Ref<UIImage> m_icon, m_cardIcon, m_adIcon, m_priceIcon;
  // m_card is the frame for items that are shown as cards, m_cardIcon the picture in it. m_red is the red dot.
  Ref<UIElement> m_card, m_freeTag, m_priceTag, m_soldOutTag, m_red, m_adTag, m_textTag;
  Ref<UIText> m_name, m_countText, m_text, m_priceText;
  Ref<IconHintAni> m_hint;
  int64_t m_endTime = 0; // end of the countdown, 0 if none
  float m_timer = 0;     // seconds since the last update of the countdown
};
