# A floor of the house is a top-level folder built as the library of that name.
# Sources are found by themselves, so that a new file needs no edit here.

add_library(rapidjson INTERFACE)
target_include_directories(rapidjson SYSTEM INTERFACE ${RAPIDJSON_INCLUDE_DIRS})
add_library(Bullet INTERFACE)
target_include_directories(Bullet SYSTEM INTERFACE ${BULLET_INCLUDE_DIRS})
target_link_libraries(Bullet INTERFACE BulletDynamics BulletCollision LinearMath)

set(FLOORS "" CACHE INTERNAL "")

# Libraries only list their object files: nobody needs a second copy.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_APPEND "<CMAKE_AR> qT <TARGET> <OBJECTS>")

# The checksum beside the compiled header is for ccache (see tools/build).
function(precompile target)
  target_precompile_headers(${target} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/precompiled.h ${ARGN})
  file(SHA256 ${CMAKE_SOURCE_DIR}/cmake/precompiled.h sum)
  file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
    "${sum} ${ARGN} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${SANITIZE}")
endfunction()

# add_floor(NAME LIBRARY... [PRIVATE LIBRARY...])
function(add_floor name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" PRIVATE)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${name}/*.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$") # a program, which links the floor
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${arg_UNPARSED_ARGUMENTS})
    return()
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR})
  target_link_libraries(${name} PUBLIC ${arg_UNPARSED_ARGUMENTS} PRIVATE ${arg_PRIVATE})
  precompile(${name})
  batch_sources(${name})
  set(FLOORS ${FLOORS} ${name} CACHE INTERNAL "")
endfunction()

function(optimise_always)
  foreach(target ${ARGN})
    target_compile_options(${target} PRIVATE $<$<CONFIG:Debug>:-O1>)
  endforeach()
endfunction()

# Compiles the files of each folder together, up to twelve at a time, so that what they share is compiled once. The
# names in their unnamed namespaces must differ within a folder.
function(batch_sources target)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  # To the compiler a file of a batch is a header, in which it distrusts unnamed namespaces.
  target_compile_options(${target} PRIVATE -Wno-subobject-linkage)
  get_target_property(sources ${target} SOURCES)
  foreach(source ${sources})
    cmake_path(GET source PARENT_PATH folder)
    file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR} ${folder})
    string(MAKE_C_IDENTIFIER ${folder} folder)
    list(APPEND in_${folder} ${source})
    list(LENGTH in_${folder} count)
    math(EXPR batch "(${count} - 1) / 12")
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${batch})
  endforeach()
endfunction()

# Systems, scene components and asset types register themselves from their own files: a program that links a
# floor takes all of it and of those below, or the linker would drop the files that nobody names.
function(link_floors target)
  list(JOIN FLOORS "," floors)
  set_target_properties(${target} PROPERTIES LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,${floors}")
  target_link_libraries(${target} PRIVATE ${ARGN})
endfunction()

# Every file directly in the folder is a program of its own: benchmarks/engine.cpp becomes benchmarks_engine.
function(add_programs folder)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  string(MAKE_C_IDENTIFIER ${folder} prefix)
  foreach(source ${sources})
    cmake_path(GET source STEM stem)
    add_executable(${prefix}_${stem} ${source})
    link_floors(${prefix}_${stem} app ${ARGN})
  endforeach()
endfunction()

# tests/support is what several test programs share. Each takes only the files that it names.
function(add_test_support)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp)
  add_library(test_support STATIC ${sources})
  target_link_libraries(test_support PUBLIC engine GTest::gtest GTest::gmock PRIVATE PkgConfig::MEDIA)
  precompile(test_support <gmock/gmock.h>)
endfunction()

# tests/ mirrors the floors: tests/engine becomes engine_tests, which links that floor and what else is named.
# With SHARES N, so many processes divide its tests among them.
function(add_floor_tests floor)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" SHARES "")
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${floor}/*.cpp)
  if(sources)
    add_executable(${floor}_tests ${sources})
    link_floors(${floor}_tests ${floor} test_support GTest::gtest_main ${arg_UNPARSED_ARGUMENTS})
    precompile(${floor}_tests <gmock/gmock.h>)
    batch_sources(${floor}_tests)
    if(NOT arg_SHARES)
      add_test(NAME ${floor} COMMAND ${floor}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
      return()
    endif()
    foreach(share RANGE 1 ${arg_SHARES})
      math(EXPR index "${share} - 1")
      add_test(NAME ${floor}_${share} COMMAND ${floor}_tests WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
      set_tests_properties(${floor}_${share} PROPERTIES TIMEOUT 3600
        ENVIRONMENT "GTEST_TOTAL_SHARDS=${arg_SHARES};GTEST_SHARD_INDEX=${index}")
    endforeach()
  endif()
endfunction()
