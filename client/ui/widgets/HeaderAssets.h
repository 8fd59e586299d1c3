#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// One of the player's amounts in the header. A click on it leads to where more can be had.
class HeaderAsset : public Engine::Component
{
public:
    Engine::Link<Engine::Label> Label;

    virtual int GetCount() const = 0;
    virtual void Refresh();
    virtual void OnButton();

protected:
    virtual void Listen() {}

private:
    void OnEnabled() final;
    void OnRefreshHeaderAssets(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
};

class Coin : public HeaderAsset
{
public:
    int GetCount() const override;
    void OnButton() override;
};

class Diamond : public HeaderAsset
{
public:
    int GetCount() const override;
    void OnButton() override;

private:
    void OnCreated() override;

    bool isClose = false; // the server has switched the purchase off
};

/// Grows with the time.
class Energy : public HeaderAsset
{
public:
    int GetCount() const override;
    void Refresh() override;
    void OnButton() override;

private:
    void Listen() override;
    void OnRefreshPlayerEnergy(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
};

class Alliance : public HeaderAsset
{
public:
    int ItemID = 111;

    int GetCount() const override;
    void OnButton() override;
};

class DKP : public HeaderAsset
{
public:
    int ItemID = 100;

    int GetCount() const override;
    void OnButton() override;
};

class Crusade : public HeaderAsset
{
public:
    int GetCount() const override;
};

class TalentEnergy : public HeaderAsset
{
public:
    int GetCount() const override;
};

class TalentStone : public HeaderAsset
{
public:
    static constexpr int ITEM_ID = 121;

    int GetCount() const override;

private:
    mutable int shownCount = 0; // stays when the last stone has gone
};

} // namespace Client
