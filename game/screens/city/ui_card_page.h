// What the pages of heroes and guns share: cards to choose from, and the chosen one in the light.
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

  virtual int SelectedForMissions() const = 0; // who goes out; 0 when that is nobody of the player's
  virtual void Select(int itemId, bool force) = 0;
  virtual void RefreshList() = 0;
  virtual void RefreshIconsReds() = 0;
  virtual Task<RpcResult> Purchase(int itemId) = 0;

  void ListenToUpgrades(std::initializer_list<Event<int>> upgradeEvents); // events that name who has grown
  Task<> OnClickPurchase();

  int m_curItemId = -1;
  std::vector<const ItemsDeploy*> m_cards; // as they stand in the list
  ListFill m_list;

private:
  void OnItemChange(const ItemChangeData& data);
  void OnUpgraded(int itemId);

  EItemCategory m_category;
  bool m_redsStale = false; // at the next frame
  bool m_busy = false;
};
