# Everything outside the project, as one interface target: the headers are cheap, the linker drops what isn't used.

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
# Asked each time: from what it remembers, CMake makes another command line, and everything would be compiled again.
unset(__pkg_config_checked_GAME_LIBRARIES CACHE)
pkg_check_modules(GAME_LIBRARIES REQUIRED IMPORTED_TARGET
  sdl2 epoxy bullet openal freetype2 harfbuzz librsvg-2.0 libpng pugixml nlohmann_json libcurl libcrypto zlib spdlog fmt)

add_library(outside INTERFACE)
target_link_libraries(outside INTERFACE PkgConfig::GAME_LIBRARIES Threads::Threads)
target_compile_definitions(outside INTERFACE SPDLOG_FMT_EXTERNAL SPDLOG_COMPILED_LIB)
