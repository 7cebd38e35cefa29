/*
 * Lets the player link an account and move the saved record to or from the cloud. Refresh brings
 * the window to a valid state: it waits for a running request, tries a guest login if needed, and
 * then ShowState derives texts and buttons from the login state. Link, Upload and Download share
 * the static busy flag, so one request runs at a time, even across windows. Link and Upload
 * release it before they refresh.
 */
#include "game/screens/activities/ui_account.h"

#include "engine/scene/loop.h"
#include "game/meta/progression/login_system.h"
#include "game/services/cloud_sdk.h"
#include "game/services/firebase_tools.h"
#include "game/services/idfa_helper.h"
#include "game/shell/busy_guard.h"
#include "game/shell/g.h"
#include "game/shell/lobby_manager.h"
#include "game/ui/model/ui_manager.h"
#include "game/ui/model/ui_text.h"
#include "game/ui/widgets/ui_dialog.h"
#include "game/ui/widgets/ui_tips.h"

using namespace engine;

WINDOW(UIAccount, "UI/Lobby/UIAccount")

namespace {

// in seconds
constexpr double kUploadCooldown = 60, kGuestLoginTimeout = 5;
constexpr float kPanelHeightWithoutButtons = 620; // while no account can be linked

// Facebook also depends on permission to track: Android passes, iOS needs the granted status, and
// other platforms never offer it. Without an accounts port, no provider is offered.
bool isOffered(EProvider provider) {
  const bool mayTrack = G::android || (G::ios && IDFAHelper::ATTrackingStatusOK());
  if (provider == EProvider::Facebook && !mayTrack) return false;
  return Ports::Accounts && Ports::Accounts->offers(provider);
}

} // namespace

// The window keeps a copy of `closed` and completes it in OnDispose, which ends the returned task.
Task<> UIAccount::Show() {
  const CompletionSource<> closed;
  G::UIManager->ShowWindow<UIAccount>(UILayer::viewTop, closed);
  return closed.task();
}

void UIAccount::Bind() {
  PopupWindow::Bind();
  // Must be read before ShowState first shrinks the panel, or the full height would be lost.
  m_fullPanelHeight = m_bg->node.height();
  m_desc = findText("Bg/Desc");
  m_desc2 = findText("Bg/Desc2");
  m_google = findButton("Bg/Grid2/Button_Google");
  m_meta = findButton("Bg/Grid2/Button_Meta");
  m_apple = findButton("Bg/Grid2/Button_Apple");
  m_logout = findButton("Bg/Grid2/BtnLogout");
  m_upload = findButton("Bg/Grid/BtnUpload");
  m_download = findButton("Bg/Grid/BtnDownload");
  m_google->clicks.add([this] { Link(FirebaseTools::LoginWithGoogle); });
  m_meta->clicks.add([this] { Link(FirebaseTools::LoginWithFacebook); });
  m_logout->clicks.add([this] { Unlink(); });
  m_upload->clicks.add([this] { Upload(); });
  m_download->clicks.add([this] { Download(); });
}

void UIAccount::OnAwake(const CompletionSource<>& closed) {
  m_closed = closed;
  Refresh(false);
}

// ---- display

Task<> UIAccount::Refresh(bool isLogout) {
  if (m_busy) { // a request of an earlier window is still running
    ShowConnecting();
    co_await until([] { return !m_busy; });
    // The window may have been closed during the wait; its widgets must not be touched then.
    if (disposed) co_return;
  }
  if (!isLogout && !FirebaseTools::HasLocalUserCache()) {
    ShowConnecting();
    if ((co_await FirebaseTools::SilentLogin()).empty()) {
      // The user id may arrive later than the answer of the silent login, so this polls for it.
      // Started at time 100, it gives up after 105.
      const double deadline = Loop::time() + kGuestLoginTimeout;
      co_await until([=] { return !FirebaseTools::CurrentUid().empty() || Loop::time() > deadline; });
    }
    if (disposed) co_return;
    // Ends without ShowState, so the buttons that ShowConnecting has hidden stay hidden beside the
    // error text.
    if (FirebaseTools::CurrentUid().empty()) co_return m_desc->setText(G::R("账号系统异常, 请稍后再试."));
  }
  ShowState();
}

void UIAccount::ShowConnecting() {
  for (const auto& button : {m_google, m_meta, m_apple, m_logout, m_upload, m_download}) button->SetActive(false);
  m_desc->setText(G::R("正在连结账号系统"));
  m_desc2->SetActive(false);
}

void UIAccount::ShowState() {
  const bool linked = FirebaseTools::IsLinked();
  const bool google = UpdateProviderButton(m_google, EProvider::Google, FirebaseTools::IsLoggedInWithGoogle());
  const bool meta = UpdateProviderButton(m_meta, EProvider::Facebook, FirebaseTools::IsLoggedInWithFacebook());
  // True if an account is linked or at least one provider button is visible. It selects the title,
  // the hint for guests and the panel height.
  const bool canLink = linked || google || meta;
  m_logout->SetActive(linked);
  m_upload->SetActive(CloudSdk::IsCloudActive());
  findText("Bg/Top/Text")->setText(G::R(canLink ? "连结账号" : "账号"));
  // Being linked isn't enough to promise that progress is in the account. With automatic sync
  // disabled, or after the cloud has refused, a linked player reads that it is stored on this
  // device.
  const bool savedInAccount =
      linked && !LoginSystem::IsAutoSyncDisabled() && CloudSdk::LastAnswer != CloudSdk::Answer::Refusal;
  m_desc->setText(G::R(savedInAccount ? "进度保存在您的账号中"
                       : linked       ? "进度保存在这台设备上"
                       : canLink      ? "请连结账号, 安全保护游戏资料!"
                                      : "进度保存在这台设备上"));
  m_desc2->SetActive(canLink && !linked);
  m_bg->node.setSize({m_bg->node.width(), canLink ? m_fullPanelHeight : kPanelHeightWithoutButtons});
}

// Updates a provider's button. Returns whether it is shown.
bool UIAccount::UpdateProviderButton(const Ref<UIButton>& button, EProvider provider, bool linked) {
  // A linked provider stays visible even if it is no longer offered, for example Facebook after
  // tracking was denied on iOS. Its button is then disabled and reads as linked.
  const bool shown = linked || isOffered(provider);
  button->SetActive(shown);
  button->SetEnable(!linked);
  button->setText(G::R(linked ? "已连结" : provider == EProvider::Google ? "使用Google登录" : "使用Facebook登录"));
  return shown;
}

// ---- actions

Task<> UIAccount::OnClickApple() { return Link(FirebaseTools::LoginWithApple); }

Task<> UIAccount::Link(Task<bool> (*login)()) {
  {
    // The block ends the guard before Refresh runs. With the flag still set, Refresh would take
    // this request for a running one and show the connecting state again. The result of the login
    // is not needed, since ShowState reads the login state anew.
    const BusyGuard guard(m_busy);
    if (!guard) co_return;
    ShowConnecting();
    co_await login();
  }
  if (!disposed) Refresh(false);
}

void UIAccount::Unlink() {
  // Logging out has no wait inside, so checking the flag is enough and no guard is held.
  if (m_busy) return;
  FirebaseTools::Logout();
  Refresh(true);
}

Task<> UIAccount::Upload() {
  {
    const BusyGuard guard(m_busy);
    if (!guard) co_return;
    // After an upload at time 100, a tap at 130 is refused (30 < 60), and one at 160 is accepted.
    if (Loop::time() - m_lastUpdateTime < kUploadCooldown) co_return UITips::Show(G::R("操作过于频繁, 请稍后再试"));
    if (!co_await UIDialog::Show(G::R("是否强制将本地存档覆盖至云端存档? 注意: 该操作无法回退!"))) co_return;
    // Set after the confirmation but before the request: cancelling costs no cooldown, a failed
    // upload does.
    m_lastUpdateTime = Loop::time();
    const int result = co_await LoginSystem::SyncDataToCloud();
    if (result == 1) UITips::Show(G::R("上传成功"), 2, true);
    if (result == 0) LoginSystem::ReportSyncFailure();
  }
  if (!disposed) Refresh(true); // the upload may have signed the player out
}

Task<> UIAccount::Download() {
  const BusyGuard guard(m_busy);
  if (!guard || !co_await UIDialog::Show(G::R("是否覆盖当前本地进度并加载云端存档 注意: 该操作无法回退!"))) co_return;
  const CloudResult cloud = co_await CloudSdk::LoadCloud("");
  // An answer without success means that there is no cloud record. No answer at all, or a record
  // that can't replace the local one, gives the general error below.
  if (cloud.Answered && !cloud.Success) co_return UITips::Show(G::R("未找到云端存档"));
  if (!cloud.Success || !LoginSystem::ReplaceWithCloudRecord(cloud.Data))
    co_return UITips::Show(G::R("读取云端存档失败"));
  co_await wait(0.5f);
  FirebaseTools::Log("DownloadData");
  LobbyManager::DelayRestart();
}
