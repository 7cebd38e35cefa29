// A box in the shop. Shows its possible contents with their odds, the number of draws left until a guaranteed reward,
// and three buttons to open it.
#pragma once

#include "game/ui/model/ui_object.h"

struct ShopBoxDeploy;
struct ShopBoxRewardDeploy;

struct UIShopBox : UIObject {
  static std::shared_ptr<UIShopBox> Create(Node parent, int boxId);
  void Refresh();

  void Bind() override;
  void OnAwake(int boxId);
  void OnUpdate(float deltaTime) override;

private:
  void ShowContents(const ShopBoxDeploy& row);
  void RefreshAd(const ShopBoxDeploy& row);
  void Open(int itemId, int count, bool tenTimes);
  void OnOpened(const struct RpcResult& result);
  Task<> OpenForAd();

  int m_boxId = 0;
  Ref<UIText> m_guaranteeText;
  Ref<UIButton> m_btnOpenOne, m_btnOpenTen, m_btnAd;
  // m_busy: an ad is running. m_adCoolingDown: the next opening for an ad is not available yet.
  bool m_busy = false, m_adCoolingDown = false;
  float m_timer = 0; // seconds since the last update of the ad button
};

// A possible reward of a box with its probability.
struct UIShopOdds : UIObject {
  void Bind() override {}
  void OnAwake(const ShopBoxRewardDeploy* row, float chance);
};
