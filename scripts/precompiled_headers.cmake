# Two precompiled headers serve all targets: the standard library's, and that with the test
# library. They hide a missing include, so the sanitize preset builds without them.
set(standard_headers <algorithm> <array> <charconv> <cmath> <cstdint> <cstdlib> <cstring>
  <filesystem> <functional> <iostream> <limits> <map> <memory> <optional> <span> <string>
  <string_view> <utility> <vector>)

# SDL asks for this, and a precompiled header fits only sources with the same definitions.
add_compile_definitions(_REENTRANT)

function(dravolis_precompile name)
  file(CONFIGURE OUTPUT ${name}.cpp CONTENT "")
  add_library(${name} OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp)
  target_precompile_headers(${name} PRIVATE ${standard_headers} ${ARGN})
endfunction()

dravolis_precompile(standard_library)
