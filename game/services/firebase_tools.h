// Accounts of the player, and events about the game. Whoever signs in with a provider's account takes his progress
// there, or gets that of the account.
#pragma once

#include "engine/async/task.h"
#include "game/services/ports.h"

#include <functional>
#include <string>
#include <string_view>

struct FirebaseTools {
  static engine::Task<bool> InitRoutine(); // at the start of the game
  static engine::Task<bool> Init();        // whether accounts can be used; a failure is not the last word
  static void Update();

  static std::string CurrentUid(); // empty: nobody has signed in
  static bool HasLocalUserCache(); // somebody has, perhaps long ago
  static bool IsLinked();          // and he is no guest
  static bool IsOffered();         // he is, or could be: without that nobody needs a button to his account
  static bool IsLoggedInWithGoogle() { return IsLoggedInWith(EProvider::Google); }
  static bool IsLoggedInWithApple() { return IsLoggedInWith(EProvider::Apple); }
  static bool IsLoggedInWithFacebook() { return IsLoggedInWith(EProvider::Facebook); }

  // Whoever has signed in before; else a new guest. Empty when neither works.
  static engine::Task<std::string> SilentLogin();
  // True when he is signed in and it is settled which progress counts. One at a time: others are refused meanwhile.
  static engine::Task<bool> LoginWithGoogle() { return Login(EProvider::Google); }
  static engine::Task<bool> LoginWithApple() { return Login(EProvider::Apple); }
  static engine::Task<bool> LoginWithFacebook() { return Login(EProvider::Facebook); }
  static void ReportFailure(); // to the player, whoever is to blame
  static void Logout();
  // Settles which progress counts for whoever has just signed in: that of the device or that of the account.
  static inline std::function<engine::Task<bool>()> OnSignedIn;

  static void Log(std::string_view eventName); // an event for the statistics, with the next frame

private:
  static bool IsLoggedInWith(EProvider provider);
  static engine::Task<bool> Login(EProvider provider);
  static engine::Task<bool> ProcessFirebaseLogin(Credential credential);

  static inline bool ready_ = false, _isInitializing = false, loggingIn_ = false;
  static inline std::string _currentUid; // of this run's last sign-in
};
