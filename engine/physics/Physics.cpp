#include "engine/physics/Physics.h"
#include "engine/core/Describe.h"
#include "engine/physics/Bodies.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

namespace Engine
{

namespace
{

/// Two colliders that touch, by serial, the older one first.
using Pair = std::pair<uint32_t, uint32_t>;

bool isStepping = true;
std::vector<Pair> touching; // in order

bool MayTouch(const Bodies::Body& a, const Bodies::Body& b)
{
    const bool isTriggered = a.collider->isTrigger || b.collider->isTrigger;
    const bool areStatic = a.collider->isStatic && b.collider->isStatic;
    const bool isMissed =
        (a.isController && !b.collider->isStatic) || (b.isController && !a.collider->isStatic);
    return isTriggered && !areStatic && !isMissed && &a.collider->GetNode() != &b.collider->GetNode();
}

/// Most bodies are solid and far from every trigger: those are left out at once.
void CollectBodies(std::vector<const Bodies::Body*>& near)
{
    Bounds still = Bounds::Nothing(); // of triggers
    Bounds moving = Bounds::Nothing();
    const auto add = [&near](Bodies::Body& body)
    {
        const bool isSomewhere =
            !std::isnan(body.bounds.min.x); // else it would spoil the order of the others
        if (isSomewhere)
        {
            near.push_back(&body);
        }
        return isSomewhere;
    };
    near.clear();
    for (Bodies::Body& body : Bodies::All())
    {
        if (!body.IsTrigger())
        {
            continue;
        }
        body.Follow();
        if (add(body))
        {
            (body.collider->isStatic ? still : moving).Include(body.bounds);
        }
    }
    if (near.empty())
    {
        return;
    }
    Bounds all = still;
    all.Include(moving);
    for (Bodies::Body& body : Bodies::All())
    {
        const Bounds& reach = body.isController ? still : body.IsScenery() ? moving : all; // see MayTouch
        if (reach.IsNothing() || body.IsTrigger())
        {
            continue;
        }
        body.Follow();
        if (reach.Touches(body.bounds))
        {
            add(body);
        }
    }
}

void FindContacts(std::vector<Pair>& found)
{
    static std::vector<const Bodies::Body*> fromLeft; // kept for its memory
    CollectBodies(fromLeft);
    std::sort(fromLeft.begin(), fromLeft.end(),
              [](const auto* a, const auto* b) { return a->bounds.min.x < b->bounds.min.x; });
    found.clear();
    for (auto body = fromLeft.begin(); body != fromLeft.end(); ++body)
    {
        const float end = (*body)->bounds.max.x;
        for (auto other = body + 1; other != fromLeft.end() && (*other)->bounds.min.x <= end; ++other)
        {
            if ((*body)->bounds.Touches((*other)->bounds) && MayTouch(**body, **other) &&
                Overlap((*body)->shape, (*other)->shape))
            {
                found.push_back(std::minmax((*body)->serial, (*other)->serial));
            }
        }
    }
    std::sort(found.begin(), found.end());
}

/// Any hook may switch off or destroy one of the two.
void Raise(const Pair& pair, Hooks::Contact contact)
{
    for (const auto& [own, other] : {pair, Pair(pair.second, pair.first)})
    {
        Collider* receiver = Bodies::Find(own);
        Collider* met = Bodies::Find(other);
        if (receiver != nullptr && met != nullptr)
        {
            Hooks::Raise(receiver->GetNode(), contact, *met);
        }
    }
}

void Step(float)
{
    if (!isStepping)
    {
        return;
    }
    static std::vector<Pair> before; // kept for their memory
    static std::vector<Pair> now;
    std::swap(before, touching);
    FindContacts(touching);
    now = touching; // a hook may end the world's stepping
    for (const Pair& pair : before)
    {
        if (!std::binary_search(now.begin(), now.end(), pair))
        {
            Raise(pair, Hooks::Contact::Exit);
        }
    }
    for (const Pair& pair : now)
    {
        Raise(pair, std::binary_search(before.begin(), before.end(), pair) ? Hooks::Contact::Stay
                                                                           : Hooks::Contact::Enter);
    }
}

void Start()
{
    isStepping = true;
    touching.clear();
}

const World::Start physicsStart(&Start);
const World::System physicsTurn(World::Turn::Physics, "physics", Step);

} // namespace

void Physics::SetStepping(bool stepping)
{
    isStepping = stepping;
}

bool Physics::IsStepping()
{
    return isStepping;
}

std::optional<RayHit> Physics::Raycast(const Ray& ray, float maxDistance, uint32_t layers)
{
    const Ray straight{ray.origin, Normalized(ray.direction)};
    std::optional<RayHit> nearest;
    for (Bodies::Body& body : Bodies::All())
    {
        Collider& collider = *body.collider;
        const auto layer = static_cast<uint32_t>(collider.GetNode().GetLayer());
        if (collider.isTrigger || body.isController || (layers >> (layer & 31) & 1) == 0)
        {
            continue;
        }
        const float limit = nearest ? nearest->distance : maxDistance;
        const auto strike = Cast(straight, collider.GetShape(), limit);
        if (strike && (!nearest || strike->distance < limit))
        {
            nearest = RayHit{collider, straight.At(strike->distance), strike->normal, strike->distance};
        }
    }
    return nearest;
}

Node* Physics::Press(const Ray& ray, uint32_t layers)
{
    const auto hit = Raycast(ray, std::numeric_limits<float>::infinity(), layers);
    if (!hit)
    {
        return nullptr;
    }
    Node& node = hit->collider->GetNode();
    Hooks::RaisePointerDown(node);
    return &node;
}

} // namespace Engine

DESCRIBE(Engine::RayHit)
{
    Field("collider", &Self::collider);
    Field("point", &Self::point);
    Field("normal", &Self::normal);
    Field("distance", &Self::distance);
}

DESCRIBE(Engine::Physics)
{
    StaticProperty("autoSimulation", &Self::IsStepping, &Self::SetStepping);
    Static(
        "Raycast",
        +[](Engine::Vector3 origin, Engine::Vector3 direction, float maxDistance) {
            return Self::Raycast({origin, direction}, maxDistance);
        });
}
