#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Camera;
class InterfaceRoot;
class Label;
class Node;
} // namespace Engine

namespace TavGamePlay
{
class Battle;
class BattleManager;
class ClientBattleManager;
class TimeManager;
} // namespace TavGamePlay

namespace TavRender
{
class LumoplayRenderMasterControlAgent;
class MainCameraController;
class RenderControlPanel;
} // namespace TavRender

namespace Client
{

class Audio;
class CameraViewManager;
class NetWorkConnection;
class Player;
class PlotManager;
class ServerBattleManager;
class TimingActionManager;

/// Where everybody finds the managers and the objects that outlive every scene. `Daemon` fills it when it is
/// created, a test's fixture with what it needs; what is missing reads null. Scripts see the same under
/// `Daemon`.
struct Services
{
    template <class T> using Ref = Engine::Ref<T>;

    static inline Ref<TavGamePlay::Battle> battle;
    static inline Ref<TavGamePlay::BattleManager> battleManager; // who begins and ends it
    static inline Ref<TavGamePlay::ClientBattleManager> clientBattleManager;
    static inline Ref<ServerBattleManager> serverBattleManager;
    static inline Ref<NetWorkConnection> netWorkConnection;
    static inline Ref<Player> player;
    static inline Ref<TavGamePlay::TimeManager> timeManager;
    static inline Ref<TimingActionManager> timingActionManager;
    static inline Ref<PlotManager> plotManager;
    static inline Ref<Audio> audio;

    static inline Ref<TavRender::RenderControlPanel> renderControlPanel;
    static inline Ref<TavRender::MainCameraController> mainCameraController;
    static inline Ref<TavRender::LumoplayRenderMasterControlAgent> renderMasterControlAgent;
    static inline Ref<CameraViewManager> cameraViewManager;

    static inline Ref<Engine::Node> mainCamera;
    static inline Ref<Engine::Camera> mainCameraComponent;
    static inline Ref<Engine::Node> uiCamera; // the top of all widgets
    static inline Ref<Engine::InterfaceRoot> uiRoot;
    static inline Ref<Engine::Camera> uiCameraComponent;
    static inline Ref<Engine::Node> keptPanels;
    static inline Ref<Engine::Node> scenePanels; // go with the scene
    static inline Ref<Engine::Node> mainScene;   // top of the home scene's interface

    static inline Ref<Engine::Node> fixClientButton;
    static inline Ref<Engine::Label> fixClientLabel;
};

} // namespace Client
