# The documents with the game's parameters and texts, made from assets/params and assets/strings. A broken rule fails the
# build and names the row. They stand beside the other assets, where the game looks for them; git ignores them.

function(game_add_data)
  add_executable(build_data "${CMAKE_SOURCE_DIR}/tools/build_data.cpp")
  target_link_libraries(build_data PRIVATE data_rules model engine_core)
  target_include_directories(build_data PRIVATE "${CMAKE_SOURCE_DIR}/src")
  add_dependencies(build_data standard_library)

  file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${CMAKE_SOURCE_DIR}/assets/params/*.json"
    "${CMAKE_SOURCE_DIR}/assets/strings/en/*.json")
  set(documents "${CMAKE_SOURCE_DIR}/assets/settings/params-master.json"
    "${CMAKE_SOURCE_DIR}/assets/settings/params-develop.json"
    "${CMAKE_SOURCE_DIR}/assets/strings/strings-default.json")
  add_custom_command(OUTPUT ${documents} COMMAND build_data DEPENDS build_data ${sources}
    WORKING_DIRECTORY "${CMAKE_SOURCE_DIR}" COMMENT "Building the game's data" VERBATIM)
  add_custom_target(game_data ALL DEPENDS ${documents})
endfunction()
