/*
 * Sets y to zero in copies of both vectors and leaves the rest to the engine's ordinary vector
 * functions.
 */
#include "client/base/GroundPlane.h"
#include "client/base/Numbers.h"

namespace Client
{

using Engine::Vector3;

namespace
{

Vector3 Flat(Vector3 vector)
{
    return {vector.x, 0, vector.z};
}

} // namespace

float GroundPlane::DistanceForXZ(Vector3 v1, Vector3 v2, int point)
{
    return Numbers::FormatFloat(Engine::Distance(Flat(v1), Flat(v2)), point);
}

Engine::Quaternion GroundPlane::LookRotationForXZ(Vector3 v1, Vector3 v2)
{
    return Engine::LookRotation(Flat(v1) - Flat(v2));
}

float GroundPlane::AngleForXZ(Vector3 v1, Vector3 v2)
{
    return Engine::Angle(Flat(v1), Flat(v2));
}

Vector3 GroundPlane::CrossForXZ(Vector3 v1, Vector3 v2)
{
    // The y part of the full cross product; the others vanish without heights. v1 along z and v2
    // along x give 1, swapped they give -1.
    return {0, v1.z * v2.x - v1.x * v2.z, 0};
}

} // namespace Client
