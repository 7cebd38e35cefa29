// Base class of the hero page and the gun page: a list of cards, and details about the selected one.
#pragma once

#include "game/screens/city/ui_main_city_tab.h"
#include "game/ui/model/list_fill.h"

#include <initializer_list>

struct ItemChangeData;
struct ItemsDeploy;
struct RpcResult;
enum class EItemCategory : int;

struct UICardPage : UIMainCityTab {
  void onSwitch(bool isOn, const std::any& param) override;
  void OnUpdate(float deltaTime) override;

protected:
  explicit UICardPage(EItemCategory category) : m_category(category) {}

  virtual int SelectedForMissions() const = 0;     // hero or gun selected for missions; 0 if the player doesn't own it
  virtual void Select(int itemId, bool force) = 0; // `force` updates the page even if the card is selected already
  virtual void RefreshList() = 0;
  virtual void RefreshIconsReds() = 0; // updates the marks for possible upgrades
  virtual Task<RpcResult> Purchase(int itemId) = 0;

  // Each event in `upgradeEvents` passes the item id of the upgraded hero or gun.
  void ListenToUpgrades(std::initializer_list<Event<int>> upgradeEvents);
  Task<> OnClickPurchase();

  int m_curItemId = -1;                    // the selected hero or gun
  std::vector<const ItemsDeploy*> m_cards; // heroes or guns, in list order
  ListFill m_list;

private:
  void OnItemChange(const ItemChangeData& data);
  void OnUpgraded(int itemId);

  EItemCategory m_category;
  bool m_redDotsStale = false; // calls RefreshIconsReds in the next frame
  bool m_busy = false;
};
