// News between the rules and the windows of the lobby: sent by name, heard at once by whoever has subscribed.
//
//   struct UIHero : EventReceiver {
//     void Bind() { GameEventCenter::Add(GameEvent::HeroLevelUp, this, &UIHero::OnLevelUp); }
//     void OnLevelUp(int hero);
//   };
//   GameEventCenter::Send(GameEvent::HeroLevelUp, 601);
#pragma once

#include <array>
#include <cstddef>
#include <cstring>
#include <string_view>
#include <type_traits>
#include <typeinfo>

struct GameEvent {
  static constexpr std::string_view OnAddGold = "OnAddGold";
  static constexpr std::string_view ScreenSizeChange = "ScreenSizeChange";
  static constexpr std::string_view OnLevelUp = "OnLevelUp";         // int
  static constexpr std::string_view OnItemChange = "OnItemChange";   // ItemChangeData
  static constexpr std::string_view RefreshRedTip = "RefreshRedTip"; // EModule
  static constexpr std::string_view RefreshNewFlag = "RefreshNewFlag";
  static constexpr std::string_view SwitchToTab = "SwitchToTab"; // UIMainCity::OnSwitchTabParams
  static constexpr std::string_view HeroStarUp = "HeroStarUp";   // int
  static constexpr std::string_view HeroLevelUp = "HeroLevelUp"; // int
  static constexpr std::string_view GunLevelUp = "GunLevelUp";   // int
  static constexpr std::string_view SelectHeroChanged = "SelectHeroChanged";
  static constexpr std::string_view SelectGunChanged = "SelectGunChanged";
  static constexpr std::string_view OnTalentChange = "OnTalentChange"; // ETalentId
  static constexpr std::string_view OnDifficultChange = "OnDifficultChange";
  static constexpr std::string_view AchievementFinished = "AchievementFinished"; // the achievement's task
  static constexpr std::string_view OnPassportExpChange = "OnPassportExpChange";
  static constexpr std::string_view PassportRefreshed = "PassportRefreshed";
  static constexpr std::string_view OnPatrolReward = "OnPatrolReward";
  static constexpr std::string_view OnNoAdsChange = "OnNoAdsChange";
  static constexpr std::string_view OnVipChange = "OnVipChange";
  static constexpr std::string_view FestivalRefrshed = "FestivalRefrshed";
  static constexpr std::string_view FestivalEnd = "FestivalEnd";
  static constexpr std::string_view FestivalTaskRefrshed = "FestivalTaskRefrshed";
  static constexpr std::string_view OnSwitchChipSuit = "OnSwitchChipSuit";           // int
  static constexpr std::string_view OnChipLockChange = "OnChipLockChange";           // int
  static constexpr std::string_view OnChipEquippingChange = "OnChipEquippingChange"; // int
  static constexpr std::string_view OnChipSlotChange = "OnChipSlotChange";           // int
  static constexpr std::string_view OnChipReset = "OnChipReset";                     // int
  static constexpr std::string_view OnBuySlimeShop = "OnBuySlimeShop";
  static constexpr std::string_view OnClickChallenge = "OnClickChallenge";
  static constexpr std::string_view Touch_ClickedScreen = "Touch_ClickedScreen";
  static constexpr std::string_view Touch_EndDragFast = "Touch_EndDragFast"; // UITouchMoveDir, like the two below
  static constexpr std::string_view Touch_EndDrag = "Touch_EndDrag";
  static constexpr std::string_view Touch_StartDrag = "Touch_StartDrag";
};

// Base of everything that subscribes. What goes away hears nothing any more, even in the middle of a send.
class EventReceiver {
public:
  EventReceiver() = default;
  EventReceiver(const EventReceiver&) {} // a copy has not subscribed
  EventReceiver& operator=(const EventReceiver&) { return *this; }
  virtual ~EventReceiver();

private:
  friend struct GameEventCenter;
  int subscriptions_ = 0;
};

struct GameEventCenter {
  // A subscription that exists already moves to the end. The method takes the event's argument or none.
  template<class Receiver, class Method> static void Add(std::string_view event, Receiver* receiver, Method method) {
    add(event, listener(receiver, method));
  }
  template<class Receiver, class Method> static void Remove(std::string_view event, Receiver* receiver, Method method) {
    remove(event, listener(receiver, method));
  }
  static void RemoveListener(EventReceiver* receiver); // from all events
  static void ClearListener();                         // everybody from all events

  static void Send(std::string_view event) { send(event, {}); }
  template<class T> static void Send(std::string_view event, const T& argument) {
    send(event, {&argument, &typeid(T)});
  }

private:
  struct Argument {
    const void* value = nullptr;
    const std::type_info* type = nullptr;
  };
  struct Listener {
    EventReceiver* receiver = nullptr;
    std::array<std::byte, 24> method{}; // a pointer to a member function
    bool (*call)(const Listener&, const Argument&) = nullptr;

    bool operator==(const Listener& other) const = default;
  };
  friend class EventReceiver;
  struct State;
  static State& state();

  template<class Receiver, class Class, class... Args>
  static Listener listener(Receiver* receiver, void (Class::*method)(Args...)) {
    static_assert(sizeof...(Args) <= 1 && std::is_base_of_v<EventReceiver, Receiver>);
    using Method = void (Class::*)(Args...);
    static_assert(sizeof(Method) <= sizeof(Listener::method));
    Listener made;
    made.receiver = receiver;
    std::memcpy(made.method.data(), &method, sizeof method);
    made.call = [](const Listener& self, [[maybe_unused]] const Argument& argument) {
      Method called;
      std::memcpy(&called, self.method.data(), sizeof called);
      auto* object = static_cast<Receiver*>(self.receiver);
      if constexpr (sizeof...(Args) == 0) {
        (object->*called)();
      } else {
        if (!argument.type || !((*argument.type == typeid(std::remove_cvref_t<Args>)) && ...)) return false;
        (object->*called)(*static_cast<const std::remove_cvref_t<Args>*>(argument.value)...);
      }
      return true;
    };
    return made;
  }
  static void add(std::string_view event, const Listener& listener);
  static void remove(std::string_view event, const Listener& listener);
  static void send(std::string_view event, const Argument& argument);
};
