// Accounts of the player, and telemetry events. When the player signs in, either the progress of the device or that of
// the account is kept.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <functional>
#include <string>
#include <string_view>

struct FirebaseTools {
  static engine::Task<bool> InitRoutine(); // initializes accounts at the start of the game
  // returns whether accounts can be used; if an earlier call failed, tries again
  static engine::Task<bool> Init();
  static void Update(); // called once a frame

  static std::string CurrentUid(); // empty if the player is not signed in
  static bool HasLocalUserCache(); // an account is known from this run or an earlier one
  static bool IsLinked();          // signed in with a provider, not as a guest
  static bool IsOffered();         // linked, or able to link an account; otherwise the game hides its account buttons
  static bool IsLoggedInWithGoogle() { return IsLoggedInWith(EProvider::Google); }
  static bool IsLoggedInWithApple() { return IsLoggedInWith(EProvider::Apple); }
  static bool IsLoggedInWithFacebook() { return IsLoggedInWith(EProvider::Facebook); }

  // Returns the uid of the known account, or of a new guest. Empty on failure.
  static engine::Task<std::string> SilentLogin();
  // Return true when the player is signed in and it is decided which progress is kept. Fail while another sign-in runs.
  static engine::Task<bool> LoginWithGoogle() { return Login(EProvider::Google); }
  static engine::Task<bool> LoginWithApple() { return Login(EProvider::Apple); }
  static engine::Task<bool> LoginWithFacebook() { return Login(EProvider::Facebook); }
  static void ReportFailure(); // shows the player a general error message
  static void Logout();
  // Hook that decides after a sign-in whether the progress of the device or that of the account is kept. Returns false
  // if the sign-in failed.
  static inline std::function<engine::Task<bool>()> OnSignedIn;

  static void Log(std::string_view eventName); // sends a telemetry event in the next frame

private:
  static bool IsLoggedInWith(EProvider provider);
  static engine::Task<bool> Login(EProvider provider);
  static engine::Task<bool> ProcessFirebaseLogin(Credential credential); // second step of Login

  static inline bool ready_ = false, _isInitializing = false, loggingIn_ = false;
  static inline std::string _currentUid; // from the last sign-in of this run
};
