#pragma once

#include "client/assets/PoolManager.h"

namespace TavGamePlay
{

class Battle;

/// An instance of a template that decides a fight: a model, what performs a skill. While the device simulates
/// a battle it is there before the call returns, since a report must not tell how fast files were read.
void TakeForFight(const Battle& battle, Client::PoolManager::InstanceCallback callBack,
                  const std::string& templateURL, Engine::Vector3 position = Engine::Vector3(0),
                  const Engine::Quaternion& rotation = {1, 0, 0, 0}, Engine::Node* parent = nullptr,
                  bool canBeRenderer = true);

} // namespace TavGamePlay
