// Shop page: daily offers, boxes, removal of ads, gold and diamonds.
#pragma once

#include "game/screens/city/ui_main_city_tab.h"
#include "game/ui/model/list_fill.h"
#include "game/ui/model/refresh_trigger.h"

struct ItemChangeData;
struct ShopDailyItemData;
struct UIShopNoAds;

struct UIShop : UIMainCityTab {
  // Return whether a section of the shop shows a red dot.
  static bool CheckDailyRed();
  static bool CheckBoxRed();
  static bool CheckGoldRed();

  bool NeedRedTip() override { return CheckDailyRed() || CheckBoxRed() || CheckGoldRed(); }
  void onSwitch(bool isOn, const std::any& param) override;

  void Bind() override;
  void OnAwake();
  void OnUpdate(float deltaTime) override;

private:
  void RefreshDaily();
  Task<> FillSections();
  Task<bool> RefreshBoxes();
  void AddShelves(std::string_view section, std::size_t itemCount);
  Task<bool> RefreshGold();
  Task<bool> RefreshDiamonds();
  void RefreshTimer();
  Task<> ScrollTo(std::string_view section);
  void OnItemChange(const ItemChangeData& data);
  void OnLevelUp();

  Task<> OnClickBuyDaily(std::shared_ptr<ShopDailyItemData> deal);
  Task<> OnClickRefresh();
  Task<> OnClickBuyDiamond(int id);
  Task<> OnClickAdGold();
  void OnClickBuyGold(int id);

  Ref<UIScrollRect> m_scroll;
  Ref<UIText> m_timer; // time until the next daily offers
  ListFill m_daily, m_boxes, m_gold, m_diamonds;
  Task<> m_sectionsFilled; // ends when all sections are filled
  std::shared_ptr<UIShopNoAds> m_noAds;
  RefreshTrigger m_refreshTrigger;
  int64_t m_dailyTm = 0; // time stamp of the daily offers on display
  float m_updateTimer = 0;
  bool m_busy = false; // waiting for an ad or a dialog
};
