#pragma once

// What stands here is paid for once and costs every source nothing: standard headers, the vector types, and
// what nearly all sources include. A change of one of these compiles everything anew.
#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <deque>
#include <filesystem>
#include <functional>
#include <limits>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/Describe.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/core/Text.h"
