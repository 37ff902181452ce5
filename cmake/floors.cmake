# A floor of the house is a top-level folder built as the library of that name.
# Sources are found by themselves, so that a new file needs no edit here.

add_library(rapidjson INTERFACE)
target_include_directories(rapidjson SYSTEM INTERFACE ${RAPIDJSON_INCLUDE_DIRS})
add_library(Bullet INTERFACE)
target_include_directories(Bullet SYSTEM INTERFACE ${BULLET_INCLUDE_DIRS})
target_link_libraries(Bullet INTERFACE BulletDynamics BulletCollision LinearMath)

set(FLOORS "" CACHE INTERNAL "")

# The checksum beside the compiled header is for ccache (see tools/build).
function(precompile target)
  target_precompile_headers(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled.h)
  file(SHA256 ${CMAKE_SOURCE_DIR}/cmake/precompiled.h sum)
  file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
    "${sum} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${SANITIZE}")
endfunction()

function(add_floor name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${name}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$") # a program, which links the floor
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${ARGN})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${ARGN})
  precompile(${name})
  set(FLOORS ${FLOORS} ${name} CACHE INTERNAL "")
endfunction()

# Systems, scene components and asset types register themselves from their own files: a program that links a
# floor takes all of it, or the linker would drop the files that nobody names.
function(link_floors target)
  list(JOIN FLOORS "," floors)
  set_target_properties(${target} PROPERTIES LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,${floors}")
  target_link_libraries(${target} PRIVATE ${FLOORS} ${ARGN})
endfunction()

# Every file directly in the folder is a program of its own: benchmarks/engine.cpp becomes benchmarks_engine.
function(add_programs folder)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  foreach(source ${sources})
    cmake_path(GET source STEM stem)
    add_executable(${folder}_${stem} ${source})
    link_floors(${folder}_${stem} ${ARGN})
  endforeach()
endfunction()

# tests/ mirrors the floors: tests/engine becomes engine_tests, and so on.
function(add_floor_tests)
  foreach(floor ${FLOORS})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${floor}/*.cpp)
    if(sources)
      add_executable(${floor}_tests ${sources})
      link_floors(${floor}_tests GTest::gtest GTest::gmock GTest::gtest_main)
      precompile(${floor}_tests)
      add_test(NAME ${floor} COMMAND ${floor}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    endif()
  endforeach()
endfunction()
