#include "game/shell/game_event.h"

#include "engine/base/log.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

struct GameEventCenter::State {
  std::unordered_map<std::string_view, std::vector<Listener>> listeners; // by the names of GameEvent
  // Copies of the lists that are being notified; a nested send appends its own. If a listener is destroyed meanwhile,
  // its receiver is set to null.
  std::vector<Listener> listenersToNotify;
};

GameEventCenter::State& GameEventCenter::state() {
  static auto& s = *new State;
  return s;
}

EventReceiver::~EventReceiver() {
  if (subscriptions_ > 0) GameEventCenter::RemoveListener(this);
  for (auto& listener : GameEventCenter::state().listenersToNotify)
    if (listener.receiver == this) listener.receiver = nullptr;
}

void GameEventCenter::add(std::string_view event, const Listener& listener) {
  remove(event, listener);
  state().listeners[event].push_back(listener);
  ++listener.receiver->subscriptions_;
}

void GameEventCenter::remove(std::string_view event, const Listener& listener) {
  const auto found = state().listeners.find(event);
  if (found != state().listeners.end())
    listener.receiver->subscriptions_ -= static_cast<int>(std::erase(found->second, listener));
}

void GameEventCenter::RemoveListener(EventReceiver* receiver) {
  for (auto& [event, listeners] : state().listeners)
    std::erase_if(listeners, [&](const Listener& listener) { return listener.receiver == receiver; });
  receiver->subscriptions_ = 0;
}

void GameEventCenter::ClearListener() {
  for (auto& [event, listeners] : state().listeners) {
    for (const Listener& listener : listeners) --listener.receiver->subscriptions_;
    listeners.clear();
  }
}

void GameEventCenter::send(std::string_view event, const void* argument) {
  State& s = state();
  const auto found = s.listeners.find(event);
  if (found == s.listeners.end()) return;
  // Adding or removing a listener during this send takes effect with the next send.
  const std::size_t begin = s.listenersToNotify.size();
  s.listenersToNotify.insert(s.listenersToNotify.end(), found->second.begin(), found->second.end());
  const std::size_t end = s.listenersToNotify.size();
  for (std::size_t i = begin; i < end; ++i) {
    const Listener listener = s.listenersToNotify[i];
    if (listener.receiver) engine::guarded(event, [&] { listener.call(listener, argument); });
  }
  s.listenersToNotify.resize(begin);
}
