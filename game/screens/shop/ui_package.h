// Limited offers (packages): contents, remaining time and price, with buttons to switch between several offers.
#pragma once

#include "game/meta/data/player_data.h"
#include "game/ui/model/popup_window.h"

#include <vector>

struct UIRewardIcon;

struct UIPackageIcon : UIObject {
  std::shared_ptr<::PackageInfo> PackageInfo;

  static std::shared_ptr<UIPackageIcon> Create(Node parent, const std::shared_ptr<::PackageInfo>& info,
                                               engine::Handler<> onClick);
  void SetSelect(bool on) { m_selected->SetActive(on); }

  void Bind() override;
  void OnAwake(const std::shared_ptr<::PackageInfo>& info, const engine::Handler<>& onClick);

private:
  Ref<UIElement> m_selected;
};

struct UIPackage : PopupWindow {
  static void Show();
  // Queues a popup for new offers. Offers that come while it waits are shown by the same popup.
  static void ShowInQueue(std::shared_ptr<PackageInfo> info);

  void Bind() override;
  void OnAwake() { Open(nullptr); }
  void OnAwake(const std::shared_ptr<PackageInfo>& info, const CompletionSource<>& closed);
  void OnShown() override;
  void OnUpdate(float deltaTime) override;
  void OnDispose() override;

private:
  void Open(const std::shared_ptr<PackageInfo>& selected);
  void SlideIn();
  void SelectRelative(int by);
  void Select(std::size_t index);
  void ShowHero(int heroItemId, bool isNew);
  void ShowGun(int gunItemId, bool isNew);
  void ShowInfoPanel(std::string_view name);
  void RefreshTime();
  Task<> Buy();

  static inline std::weak_ptr<int> QueueFlag; // owned by the queued popup; expired if none is waiting

  std::vector<std::shared_ptr<PackageInfo>> m_offers;
  std::size_t m_offerIndex = 0;
  std::shared_ptr<PackageInfo> m_offer;
  std::vector<std::shared_ptr<UIPackageIcon>> m_icons;
  std::vector<std::shared_ptr<UIRewardIcon>> m_rewards;
  Node m_model;                    // figure of the offered hero
  engine::vec2 m_panelPosition{0}; // position of the panel when no slide is running
  Ref<UIText> m_remainingTime;
  Ref<UIButton> m_btnBuy; // disabled when the offer has expired
  float m_timer = 0;      // seconds since the last update of m_remainingTime
  CompletionSource<> m_closed;
};
