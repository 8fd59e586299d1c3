/*
 * Finds once a physics turn which triggers overlap other colliders and tells both nodes, and casts
 * rays. Step() sets the pairs of the last step aside, has FindContacts() fill `touching` with the
 * new ones, and raises Exit for pairs that are gone, then Enter or Stay for the rest.
 * FindContacts() narrows the bodies down, sorts them by their left end and sweeps along x.
 * Raycast() stands apart from this and works while stepping is off.
 */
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

using Pair = std::pair<uint32_t, uint32_t>;

/// Two colliders that touch, by serial, the older one first.
struct Touch
{
    Pair pair;
    bool isHeard; // also while it lasts

    // By pair alone, so that a touch is found in the other step's list even if isHeard has
    // changed.
    bool operator<(const Touch& other) const { return pair < other.pair; }
};

bool isStepping = true;
std::vector<Touch> touching; // in order

/// One of them is a trigger.
bool MayTouch(const Bodies::Body& a, const Bodies::Body& b)
{
    const bool areStatic = a.collider->isStatic && b.collider->isStatic;
    const bool isMissed =
        (a.isController && !b.collider->isStatic) || (b.isController && !a.collider->isStatic);
    return !areStatic && !isMissed && a.node != b.node;
}

using Row = std::vector<const Bodies::Body*>;

/// Unless it is nowhere: that would spoil the order of the others.
bool Add(const Bodies::Body& body, Row& row)
{
    const bool isSomewhere = !std::isnan(body.bounds.min.x);
    if (isSomewhere)
    {
        row.push_back(&body);
    }
    return isSomewhere;
}

/// Most bodies are solid and far from every trigger: those are left out at once.
void CollectBodies(Row& triggers, Row& solids)
{
    Bounds still = Bounds::Nothing(); // of triggers
    Bounds moving = Bounds::Nothing();
    triggers.clear();
    solids.clear();
    for (Bodies::Body& body : Bodies::All())
    {
        if (!body.IsTrigger())
        {
            continue;
        }
        body.Follow();
        if (Add(body, triggers))
        {
            (body.collider->isStatic ? still : moving).Include(body.bounds);
        }
    }
    if (triggers.empty())
    {
        return;
    }
    Bounds all = still;
    all.Include(moving);
    for (Bodies::Body& body : Bodies::All())
    {
        // A body is held against the triggers it may touch: a controller against static ones,
        // scenery against moving ones. If there are none of that kind, it is skipped before the
        // cost of Follow().
        const Bounds& reach = body.isController ? still : body.IsScenery() ? moving : all; // see MayTouch
        if (reach.IsNothing() || body.IsTrigger())
        {
            continue;
        }
        body.Follow();
        if (reach.Touches(body.bounds))
        {
            Add(body, solids);
        }
    }
}

/// Whom of a row, from left to right, the body touches that begins before them.
void AddTouches(const Bodies::Body& body, std::span<const Bodies::Body* const> row, std::vector<Touch>& found)
{
    const float end = body.bounds.max.x;
    // The row is sorted by min.x, so the first that begins beyond the end closes the search: a
    // body from 0 to 2 is tried against those that begin at 1 and 1.5, but not at 3 or later.
    for (auto other = row.begin(); other != row.end() && (*other)->bounds.min.x <= end; ++other)
    {
        if (body.bounds.Touches((*other)->bounds) && MayTouch(body, **other) &&
            Overlap(body.shape, (*other)->shape))
        {
            // The lower serial goes first, so that a pair has the same key in every step,
            // whichever body came first along x.
            found.push_back({std::minmax(body.serial, (*other)->serial),
                             Hooks::HearsStays(*body.node) || Hooks::HearsStays(*(*other)->node)});
        }
    }
}

void FindContacts(std::vector<Touch>& found)
{
    static Row triggers; // kept for their memory
    static Row solids;
    CollectBodies(triggers, solids);
    for (Row* row : {&triggers, &solids})
    {
        std::ranges::sort(*row, {}, [](const auto* body) { return body->bounds.min.x; });
    }
    found.clear();
    // Solid ones, which are many, meet triggers alone.
    std::span<const Bodies::Body* const> openSolids = solids;
    // Whichever body begins furthest left is taken out of its row and tried against those still
    // open, so each pair comes up once. When both begin at the same x, the trigger goes first and
    // still finds the solid. Once no trigger is open, the solids left have nobody to meet.
    for (std::span<const Bodies::Body* const> open = triggers; !open.empty();)
    {
        if (!openSolids.empty() && openSolids.front()->bounds.min.x < open.front()->bounds.min.x)
        {
            AddTouches(*openSolids.front(), open, found);
            openSolids = openSolids.subspan(1);
            continue;
        }
        const Bodies::Body& trigger = *open.front();
        open = open.subspan(1);
        AddTouches(trigger, open, found);
        AddTouches(trigger, openSolids, found);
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
    // `touching` stays as it is meanwhile, so a pair that still overlaps afterwards gets Stay, not
    // Enter.
    if (!isStepping)
    {
        return;
    }
    static std::vector<Touch> before; // kept for their memory
    static std::vector<Touch> now;
    std::swap(before, touching);
    FindContacts(touching);
    now = touching; // a hook may end the world's stepping
    for (const Touch& touch : before)
    {
        // A collider that is off or gone is missing here too, but Raise() no longer finds it and
        // tells nobody.
        if (!std::binary_search(now.begin(), now.end(), touch))
        {
            Raise(touch.pair, Hooks::Contact::Exit);
        }
    }
    for (const Touch& touch : now)
    {
        if (!std::binary_search(before.begin(), before.end(), touch))
        {
            Raise(touch.pair, Hooks::Contact::Enter);
        }
        else if (touch.isHeard)
        {
            Raise(touch.pair, Hooks::Contact::Stay);
        }
    }
}

void Start()
{
    isStepping = true;
    // Pairs of an earlier world must not raise exits in this one.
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
        // The `& 31` keeps the shift within the 32 bits; layer 2 is tested by bit 2, which
        // DefaultLayers leaves out.
        if (collider.isTrigger || body.isController || (layers >> (layer & 31) & 1) == 0)
        {
            continue;
        }
        const float limit = nearest ? nearest->distance : maxDistance;
        // The shape is asked for anew instead of taking body.shape, since nothing here calls
        // Follow().
        const auto strike = Cast(straight, collider.GetShape(), limit);
        // A first hit at exactly maxDistance counts, later ones must be strictly nearer: at equal
        // distances the earlier body stays.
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
