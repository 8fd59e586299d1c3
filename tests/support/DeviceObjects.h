#pragma once

namespace Testing
{

/// What is held on the graphics device at the moment, by kind: "textures 210, frames 20, …". Whoever comes by
/// twice, and finds more the second time, has found a leak.
std::string CountOnDevice();

} // namespace Testing
