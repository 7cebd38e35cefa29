// Bodies that are being written.
#include "game/meta/progression/challenge_system.h"
#include "game/meta/progression/comment_system.h"
#include "game/meta/progression/daily_roulette_system.h"
#include "game/meta/progression/endless_system.h"
#include "game/meta/progression/fight_system.h"
#include "game/meta/progression/ios_reward_system.h"
#include "game/meta/progression/patrol_system.h"
#include "game/meta/progression/sign_system.h"
#include "game/meta/progression/stage_system.h"
#include "game/meta/progression/sweep_system.h"

// The bodies in this part leave their parameters unnamed: the signatures have to match the
// declarations, but the arguments aren't read. Empty braces give an empty shared_ptr here, so a
// caller has to test the result before dereferencing it.
std::shared_ptr<FightStruct> FightSystem::InitFightData(int, int, EChallengeType, int, int) { return {}; }
// Empty braces build the struct from the defaults of its members, whatever the arguments are.
FightChrData FightSystem::ReadCharacters(int, int) { return {}; }
PlayerProps FightSystem::ReadProps(int) { return {}; }
MonsterProps FightSystem::ReadMonsters(float) { return {}; }
// For an int, empty braces mean 0.
int FightSystem::GetSceneId(int) { return {}; }
int FightSystem::GetCommonDropGold(float) { return {}; }
int FightSystem::EnterMission(int) { return {}; }
// Elsewhere an RpcResult is built from a code and a list of items, with 1 for success and negative
// codes for errors. Empty braces pass neither, so both members keep their defaults.
RpcResult FightSystem::RpcMissionEnd(int, EDifficult, const FightRuntime&, const FightTempData&, float, bool, int, int,
                                     const std::vector<int>&) {
  return {};
}
// Looping over the empty vector does nothing, but taking its first element would be undefined
// behaviour.
std::vector<ItemStruct> FightSystem::RpcDoubleMissionReward() { return {}; }
int FightSystem::ValidPickGold(float, int) { return {}; }
void FightSystem::Close(const FightTempData&, bool) {}
// Empty braces are false for a bool.
bool FightSystem::CheckHasForceAd(const FightStruct&) { return {}; }
// A returned reference needs an object that outlives the call, hence the static local, which is
// built on the first call and lives until the program ends. One object serves all values of
// EChallengeType, so what is written for one type is read back for the others. It is separate from
// the data that Player::Save handles.
ChallengeStruct& ChallengeSystem::GetData(EChallengeType) {
  static ChallengeStruct none;
  return none;
}
// Leaves the struct that is passed by reference unchanged.
void ChallengeSystem::SetDiff(int, EChallengeType, ChallengeStruct&) {}
// Gives an empty string, not a null pointer, so the result can be used like any other text.
std::string ChallengeSystem::GetRankName(EChallengeType) { return {}; }
int ChallengeSystem::GetDailyCount(EChallengeType) { return {}; }
int ChallengeSystem::GetTodayLeftCount(EChallengeType) { return {}; }
int ChallengeSystem::GetDiamondBuyDayCount(EChallengeType) { return {}; }
int ChallengeSystem::GetAdBuyDayCount(EChallengeType) { return {}; }
int ChallengeSystem::CheckCanBuyDayCount(EChallengeType) { return {}; }
int ChallengeSystem::RpcBuyDayCount(EChallengeType) { return {}; }
int ChallengeSystem::RpcAddCountByAd(EChallengeType) { return {}; }
int ChallengeSystem::GetHeroId(EChallengeType) { return {}; }
int ChallengeSystem::GetGunId(EChallengeType) { return {}; }
int ChallengeSystem::RpcChangeHero(EChallengeType, int) { return {}; }
bool ChallengeSystem::NeedRed_Daily() { return {}; }
bool ChallengeSystem::NeedRedTipsAll() { return {}; }
int ChallengeSystem::EnterSlimeFarm(int, int) { return {}; }
RpcResult ChallengeSystem::RpcSlimeEnd(const FightStruct&, const FightTempData&, int, int, const std::vector<int>&) {
  return {};
}
RpcResult ChallengeSystem::RpcSlimeSweep() { return {}; }
RpcResult ChallengeSystem::RpcBuySlimeShop(int) { return {}; }
int ChallengeSystem::EnterHunting(EChallengeType, int, int) { return {}; }
RpcResult ChallengeSystem::RpcHuntingEnd(EChallengeType, const FightStruct&, const FightTempData&, bool, int, int,
                                         const std::vector<int>&) {
  return {};
}
RpcResult ChallengeSystem::RpcHuntingSweep(EChallengeType) { return {}; }
// The result is 0, which adds nothing in a sum but turns a product into 0.
float ChallengeSystem::GetHeroWeakness(int) { return {}; }
int ChallengeSystem::EnterExpedition(int) { return {}; }
RpcResult ChallengeSystem::RpcExpeditionEnd(const FightStruct&, const FightTempData&, bool, int, int,
                                            const std::vector<int>&, int) {
  return {};
}
std::vector<int> ChallengeSystem::RandomDailyWords() { return {}; }
// The caller's vector keeps all its pointers.
void ChallengeSystem::RemoveSameGroup(int, std::vector<const MissionWordDeploy*>&) {}
int ChallengeSystem::RpcManualRefreshDailyWords() { return {}; }
int ChallengeSystem::EnterDailyChallenge(int, int) { return {}; }
RpcResult ChallengeSystem::RpcDailyChallengeEnd(float, FightRuntime&, const FightTempData&, bool, int, int,
                                                const std::vector<int>&) {
  return {};
}
bool ChallengeSystem::CheckAnyDailyBoxNotClaim() { return {}; }
bool ChallengeSystem::CheckDailyBoxCanGet(int) { return {}; }
bool ChallengeSystem::CheckDailyBoxHasGet(int) { return {}; }
RpcResult ChallengeSystem::RpcGetDailyBox(int) { return {}; }
bool ChallengeSystem::NeedRed(EModule, EChallengeType) { return {}; }
// The same pattern as in ChallengeSystem::GetData: callers share one static object, and their
// changes to it last as long as the process.
EndlessStruct& EndlessSystem::GetData() {
  static EndlessStruct none;
  return none;
}
int EndlessSystem::GetCurHero() { return {}; }
int EndlessSystem::GetCurGun() { return {}; }
std::string EndlessSystem::GetRankName() { return {}; }
void EndlessSystem::SetCurrDiff(int) {}
int EndlessSystem::EnterEndless(int, int) { return {}; }
int EndlessSystem::ContinueEndless(int, int) { return {}; }
// The return type stands before the name of the method, where the scope of the class isn't open
// yet, so the nested type has to be written with its class.
EndlessSystem::EndlessEndResult EndlessSystem::RpcEndlessEnd(const FightStruct&, const FightTempData&, bool, int, int,
                                                             const std::vector<int>&) {
  return {};
}
int EndlessSystem::GetEndlessSpendTime(int, bool) { return {}; }
// Both structs come by reference and keep the values that the caller gave them.
void EndlessSystem::SetPassTime(int, EndlessStruct&, EndlessSystem::EndlessEndResult&) {}
SweepStruct& SweepSystem::GetData() {
  static SweepStruct none;
  return none;
}
int SweepSystem::GetSweepLeftCount() { return {}; }
bool SweepSystem::CheckInfinity() { return {}; }
int SweepSystem::GetCostPower(EDifficult) { return {}; }
bool SweepSystem::CheckCanSweep(int) { return {}; }
float SweepSystem::GetGoldFactor() { return {}; }
std::vector<ItemStruct> SweepSystem::GetSweepReward(int, EDifficult) { return {}; }
RpcResult SweepSystem::RpcSweep(int, EDifficult) { return {}; }
// This static and the one in GetPatrolData are two objects, although both are called `none`. A
// change made through one method isn't visible through the other.
PatrolStruct& PatrolSystem::GetData() {
  static PatrolStruct none;
  return none;
}
PatrolStruct& PatrolSystem::GetPatrolData() {
  static PatrolStruct none;
  return none;
}
void PatrolSystem::TryPatrolRefresh() {}
std::vector<ItemStruct> PatrolSystem::GetCurrStageDrops() { return {}; }
std::vector<ItemStruct> PatrolSystem::GetPatrolRewards(float) { return {}; }
int PatrolSystem::GetMaxTime() { return {}; }
// A factor of 0, so whatever a caller multiplies by it becomes 0.
float PatrolSystem::GetCurFactor() { return {}; }
bool PatrolSystem::CheckCanGetReward() { return {}; }
RpcResult PatrolSystem::RpcGetReward() { return {}; }
bool PatrolSystem::CheckCanAd() { return {}; }
RpcResult PatrolSystem::RpcAdQuick() { return {}; }
int PatrolSystem::GetQuickMaxCount() { return {}; }
bool PatrolSystem::CheckCanBuyQuickCount() { return {}; }
int PatrolSystem::GetQuickCost() { return {}; }
RpcResult PatrolSystem::RpcBuyQuick() { return {}; }
bool PatrolSystem::CheckFullTimeRed() { return {}; }
std::vector<UISignData> SignSystem::GetSignList() { return {}; }
RpcResult SignSystem::RpcGetSignReward() { return {}; }
bool SignSystem::NeedRedTips() { return {}; }
// Returns the same object on each call, so a caller may keep the reference.
CommentStruct& CommentSystem::GetData() {
  static CommentStruct none;
  return none;
}
void CommentSystem::OnLogin() {}
void CommentSystem::OnMissionWin(int) {}
void CommentSystem::TryShow() {}
bool CommentSystem::CheckCanActive() { return {}; }
void CommentSystem::Active() {}
void CommentSystem::DisActive() {}
// 0 as a 64-bit value; compared with a current time in the usual count since 1970, it lies in the
// past.
int64_t CommentSystem::GetEndTime() { return {}; }
RpcResult CommentSystem::RpcCommentReward() { return {}; }
bool CommentSystem::NeedImmShow() { return {}; }
void CommentSystem::ShowAndroidComment() {}
bool IosRewardSystem::CheckIsGet() { return {}; }
std::vector<ItemStruct> IosRewardSystem::GetDrops() { return {}; }
RpcResult IosRewardSystem::RpcGetReward() { return {}; }
// Callers may write to the object, and the next call returns it with those changes.
RouletteStruct& DailyRouletteSystem::GetData() {
  static RouletteStruct none;
  return none;
}
int DailyRouletteSystem::GetToadyLeftCount() { return {}; }
int64_t DailyRouletteSystem::GetAdCdTime() { return {}; }
bool DailyRouletteSystem::CheckCanAdSpin() { return {}; }
bool DailyRouletteSystem::CheckCanOpenBox() { return {}; }
bool DailyRouletteSystem::NeedRedTips() { return {}; }
// The nested result type needs its class name here for the same reason as EndlessEndResult.
DailyRouletteSystem::RpcSpinResult DailyRouletteSystem::RpcSpin() { return {}; }
RpcResult DailyRouletteSystem::RpcOpenBox() { return {}; }
int DailyRouletteSystem::RandomBoxId() { return {}; }
// Adds nothing to the struct that it receives.
void DailyRouletteSystem::GeneCacheRewards(RouletteStruct&) {}
int StageSystem::RpcChangeDifficult(EDifficult) { return {}; }
std::string StageSystem::GetDiffName(EDifficult) { return {}; }
int StageSystem::RpcChangeCurrHero(int, EDifficult) { return {}; }
int StageSystem::RpcChangeCurrGun(int, EDifficult) { return {}; }
int StageSystem::RecordStageInfo(int, bool, float, EDifficult) { return {}; }
float StageSystem::GetBestPassSec(int, EDifficult) { return {}; }
float StageSystem::GetMissionTotalTime(int) { return {}; }
float StageSystem::GetWavePassProgress(int, EDifficult) { return {}; }
// The list holds pointers to table rows. It is empty, so there is no null entry to test for, but
// also no first element to read.
std::vector<const ItemsDeploy*> StageSystem::GetStageList(EDifficult) { return {}; }
std::vector<int> StageSystem::GetAllPassedList(EDifficult) { return {}; }
int StageSystem::GetMaxPassMissionItemId(EDifficult) { return {}; }
bool StageSystem::CheckPassAny(EDifficult) { return {}; }
bool StageSystem::PassFirst() { return {}; }
bool StageSystem::CheckCanGetFirstReward(int, EDifficult) { return {}; }
bool StageSystem::CheckDifficultHasReward(EDifficult) { return {}; }
bool StageSystem::HasGetRewardRed() { return {}; }
RpcResult StageSystem::RpcGetFirstReward(int, EDifficult) { return {}; }
std::vector<StageSystem::WordInfo> StageSystem::GetWords(int, EDifficult) { return {}; }
// Defines the static member that the class declares; the program may contain this definition once.
// The function starts out empty: it tests as false, and calling it before something is assigned
// throws std::bad_function_call. It takes the shared_ptr by value, so the callee shares ownership
// of the fight during the call.
std::function<bool(std::shared_ptr<FightStruct>)> FightSystem::Begin;
