// Events by which the lobby's game rules notify its windows. All listeners are called immediately.
//
//   struct UIHero : EventReceiver {
//     void Bind() { GameEventCenter::Add(GameEvent::HeroLevelUp, this, &UIHero::OnLevelUp); }
//     void OnLevelUp(int hero);
//   };
//   GameEventCenter::Send(GameEvent::HeroLevelUp, 601);
#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstring>
#include <string_view>
#include <type_traits>

// The name of an event. The derived class Event adds the type of the argument, which is checked at compile time.
struct AnyEvent {
  using Argument = void;
  std::string_view name;
  constexpr explicit AnyEvent(std::string_view name) : name(name) {}
};
template<class T = void> struct Event : AnyEvent {
  using Argument = T;
  using AnyEvent::AnyEvent;
};

struct ItemChangeData;
struct SwitchTabParams;
struct TaskItemStruct;
enum class EModule : int;
enum class ETalentId : int;
enum class UITouchMoveDir : int;

// All events. The comments explain their arguments.
struct GameEvent {
  static constexpr Event<> OnAddGold{"OnAddGold"};
  static constexpr Event<> ScreenSizeChange{"ScreenSizeChange"};
  static constexpr Event<int> OnLevelUp{"OnLevelUp"}; // the player's new level
  static constexpr Event<ItemChangeData> OnItemChange{"OnItemChange"};
  static constexpr Event<EModule> RefreshRedTip{"RefreshRedTip"};     // feature whose red dot may have changed
  static constexpr Event<EModule> RefreshNewFlag{"RefreshNewFlag"};   // feature whose mark "new" may have changed
  static constexpr Event<SwitchTabParams> SwitchToTab{"SwitchToTab"}; // tab of the main city
  static constexpr Event<int> HeroStarUp{"HeroStarUp"};               // item id of the hero
  static constexpr Event<int> HeroLevelUp{"HeroLevelUp"};             // item id of the hero
  static constexpr Event<int> GunLevelUp{"GunLevelUp"};               // item id of the gun
  static constexpr Event<> SelectHeroChanged{"SelectHeroChanged"};    // the player chose another hero
  static constexpr Event<> SelectGunChanged{"SelectGunChanged"};      // the player chose another gun
  static constexpr Event<ETalentId> OnTalentChange{"OnTalentChange"};
  static constexpr Event<> OnDifficultChange{"OnDifficultChange"}; // the player chose another difficulty
  static constexpr Event<TaskItemStruct> AchievementFinished{"AchievementFinished"};
  static constexpr Event<> OnPassportExpChange{"OnPassportExpChange"};
  static constexpr Event<> PassportRefreshed{"PassportRefreshed"};
  static constexpr Event<> OnPatrolReward{"OnPatrolReward"};
  static constexpr Event<> OnNoAdsChange{"OnNoAdsChange"}; // the player bought or lost the right to skip ads
  static constexpr Event<> OnVipChange{"OnVipChange"};
  static constexpr Event<> FestivalRefrshed{"FestivalRefrshed"};
  static constexpr Event<> FestivalEnd{"FestivalEnd"};
  static constexpr Event<> FestivalTaskRefrshed{"FestivalTaskRefrshed"};
  static constexpr Event<int> OnSwitchChipSuit{"OnSwitchChipSuit"}; // suit that is now in use
  static constexpr Event<int> OnChipLockChange{"OnChipLockChange"}; // eid of the chip that was locked or unlocked
  // eid of the chip that was put into a suit or removed from one
  static constexpr Event<int> OnChipEquippingChange{"OnChipEquippingChange"};
  static constexpr Event<int> OnChipSlotChange{"OnChipSlotChange"}; // id of the slot
  static constexpr Event<int> OnChipReset{"OnChipReset"};           // eid of the chip that got another effect
  static constexpr Event<> OnBuySlimeShop{"OnBuySlimeShop"};        // something was bought in the slime shop
  static constexpr Event<> OnClickChallenge{"OnClickChallenge"};    // the player opened the challenges
  static constexpr Event<> Touch_ClickedScreen{"Touch_ClickedScreen"};
  static constexpr Event<UITouchMoveDir> Touch_EndDragFast{"Touch_EndDragFast"}; // a fast swipe ended
  static constexpr Event<UITouchMoveDir> Touch_EndDrag{"Touch_EndDrag"};         // any other touch ended
  static constexpr Event<UITouchMoveDir> Touch_StartDrag{"Touch_StartDrag"};     // the finger began to move sideways
};

// Base class for listeners. Destruction unsubscribes, even during a send.
class EventReceiver {
public:
  EventReceiver() = default;
  EventReceiver(const EventReceiver&) {} // a copy has no subscriptions
  EventReceiver& operator=(const EventReceiver&) { return *this; }
  virtual ~EventReceiver();

private:
  friend struct GameEventCenter;
  int subscriptions_ = 0;
};

struct GameEventCenter {
  // Subscribes a method, which takes the event's argument or nothing. A method that is already subscribed only moves to
  // the end of the listeners.
  template<class EventType, class Receiver, class Method>
  static void Add(EventType event, Receiver* receiver, Method method) {
    add(event.name, listener<EventType>(receiver, method));
  }
  template<class EventType, class Receiver, class Method>
  static void Remove(EventType event, Receiver* receiver, Method method) {
    remove(event.name, listener<EventType>(receiver, method));
  }
  static void RemoveListener(EventReceiver* receiver); // removes the receiver from all events
  static void ClearListener();                         // removes all listeners from all events

  static void Send(Event<> event) { send(event.name, nullptr); }
  template<class T> static void Send(Event<T> event, const std::type_identity_t<T>& argument) {
    send(event.name, &argument);
  }

private:
  struct Listener {
    EventReceiver* receiver = nullptr;
    std::array<std::byte, 24> method{}; // a pointer to a member function
    void (*call)(const Listener&, const void* argument) = nullptr;

    bool operator==(const Listener& other) const = default;
  };
  friend class EventReceiver;
  struct State;
  static State& state();

  template<class EventType, class Receiver, class Class, class... Args>
  static Listener listener(Receiver* receiver, void (Class::*method)(Args...)) {
    static_assert(sizeof...(Args) <= 1 && std::is_base_of_v<EventReceiver, Receiver>);
    static_assert((std::same_as<std::remove_cvref_t<Args>, typename EventType::Argument> && ...),
                  "the method's parameter must have the event's argument type");
    using Method = void (Class::*)(Args...);
    static_assert(sizeof(Method) <= sizeof(Listener::method));
    Listener result;
    result.receiver = receiver;
    std::memcpy(result.method.data(), &method, sizeof method);
    result.call = [](const Listener& self, [[maybe_unused]] const void* argument) {
      Method storedMethod;
      std::memcpy(&storedMethod, self.method.data(), sizeof storedMethod);
      (static_cast<Receiver*>(self.receiver)->*storedMethod)(
          *static_cast<const std::remove_cvref_t<Args>*>(argument)...);
    };
    return result;
  }
  static void add(std::string_view event, const Listener& listener);
  static void remove(std::string_view event, const Listener& listener);
  static void send(std::string_view event, const void* argument);
};
