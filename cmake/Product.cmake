# What every target of this project shares.

option(WARNINGS_AS_ERRORS "Fail the build on a compiler warning" OFF)
option(BUILD_BENCHMARKS "Build the programs below benchmarks/" OFF)
set(SANITIZE "" CACHE STRING "Sanitizers to build with, such as address,undefined or thread")

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
endif()

find_package(Threads REQUIRED)

# Sources name each other by their path from the repository's root:
# #include "platform/windows/Paths.h"
add_library(product_options INTERFACE)
target_include_directories(product_options INTERFACE ${PROJECT_SOURCE_DIR})
target_link_libraries(product_options INTERFACE Threads::Threads)
# GCC 12 wrongly reports -Wrestrict where a short literal is assigned to a std::string.
target_compile_options(product_options INTERFACE -Wall -Wextra
    $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict> $<$<BOOL:${WARNINGS_AS_ERRORS}>:-Werror>)
if(SANITIZE)
    target_compile_options(product_options INTERFACE
        -fsanitize=${SANITIZE} -fno-sanitize-recover=all -fno-omit-frame-pointer -g1)
    target_link_options(product_options INTERFACE -fsanitize=${SANITIZE})
endif()

# Where hosts find the headers, below the installed tree.
set(HEADER_FOLDER ${CMAKE_INSTALL_INCLUDEDIR}/${PROJECT_NAME})

function(add_subdirectory_if_present folder)
    if(EXISTS ${PROJECT_SOURCE_DIR}/${folder}/CMakeLists.txt)
        add_subdirectory(${PROJECT_SOURCE_DIR}/${folder} ${PROJECT_BINARY_DIR}/${folder})
    endif()
endfunction()

# product_library(<name> <source>...): a static, position-independent library.
function(product_library name)
    add_library(${name} STATIC ${ARGN})
    target_link_libraries(${name} PUBLIC product_options)
endfunction()

# product_shared_library(<target> <file name without lib and .so> <source>...):
# a deliverable that host processes load; installed. It finds the others beside itself.
function(product_shared_library name output)
    add_library(${name} SHARED ${ARGN})
    set_target_properties(${name} PROPERTIES PREFIX "lib" OUTPUT_NAME ${output} INSTALL_RPATH "$ORIGIN")
    target_link_libraries(${name} PRIVATE product_options)
    if(NOT SANITIZE)
        target_link_options(${name} PRIVATE LINKER:--no-undefined)
    endif()
    set_target_properties(${name} PROPERTIES EXPORT_NAME ${output})
    target_compile_features(${name} INTERFACE cxx_std_20)
    install(TARGETS ${name} EXPORT ${PROJECT_NAME}
        LIBRARY DESTINATION ${CMAKE_INSTALL_LIBDIR}
        INCLUDES DESTINATION ${HEADER_FOLDER})
endfunction()

# product_headers_by_path(<folder>...): installs the headers of these folders, which include each
# other by their path from the repository's root.
function(product_headers_by_path)
    foreach(folder IN LISTS ARGN)
        install(DIRECTORY ${PROJECT_SOURCE_DIR}/${folder}/ DESTINATION ${HEADER_FOLDER}/${folder}
            FILES_MATCHING PATTERN "*.h" PATTERN "*Internal.h" EXCLUDE)
    endforeach()
endfunction()

# product_host_library(<target> <File> <source>... LIBS ... HEADERS ...)
# A library in two forms: <target> is static and has all symbols, for tests; lib<File> is what host
# processes load, and shows only what is marked with visibility("default"). LIBS serves both: where
# one of them has two forms itself, each form links its like. Others go into lib<File>, unseen.
# HEADERS are what hosts include. They are installed into one folder, whatever the library, and name
# each other without a path. The whole of bindings/zelkadapter/CMakeLists.txt is an example.
function(product_host_library name file)
    cmake_parse_arguments(arg "" "" "LIBS;HEADERS" ${ARGN})
    product_library(${name} ${arg_UNPARSED_ARGUMENTS})
    set_target_properties(${name} PROPERTIES
        C_VISIBILITY_PRESET hidden CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON)
    target_link_libraries(${name} PUBLIC ${arg_LIBS})

    product_shared_library(lib${file} ${file} $<TARGET_OBJECTS:${name}>)
    target_link_options(lib${file} PRIVATE LINKER:--exclude-libs,ALL)
    foreach(lib IN LISTS arg_LIBS)
        set(shared "")
        if(TARGET ${lib})
            get_target_property(shared ${lib} SHARED_FORM)
        endif()
        if(shared)
            target_link_libraries(lib${file} PUBLIC ${shared})
        else()
            target_link_libraries(lib${file} PRIVATE ${lib})
        endif()
    endforeach()
    install(FILES ${arg_HEADERS} DESTINATION ${HEADER_FOLDER})
    set_target_properties(${name} lib${file} PROPERTIES SHARED_FORM lib${file})
    product_one_form(${name} lib${file})
endfunction()

# product_one_form(<static> <shared>): configuring fails where one program would link both, and so
# have all their state twice. CMake sees this along PUBLIC dependencies only.
function(product_one_form static shared)
    set_target_properties(${static} PROPERTIES INTERFACE_FORM_OF_${shared} static)
    set_target_properties(${shared} PROPERTIES INTERFACE_FORM_OF_${shared} shared)
    foreach(form IN ITEMS ${static} ${shared})
        set_property(TARGET ${form} APPEND PROPERTY COMPATIBLE_INTERFACE_STRING FORM_OF_${shared})
    endforeach()
endfunction()

# After so many seconds a test has hung. Sanitizers slow it down a lot.
set(TEST_SECONDS 120)
if(SANITIZE)
    set(TEST_SECONDS 900)
endif()

# product_test(<name> SOURCES ... LIBS ... [LABELS threads|input ...] [LONG])
# A GoogleTest program, run by CTest as one test. What exercises locks and threads
# carries the label "threads" and also runs under the thread sanitizer; what reads
# outside bytes carries "input" and also runs under the address and
# undefined-behaviour sanitizers. LONG is for those of more than 10 seconds, which a busy machine
# may take several minutes for.
function(product_test name)
    cmake_parse_arguments(arg "LONG" "" "SOURCES;LIBS;LABELS" ${ARGN})
    if(arg_LONG)
        set(TEST_SECONDS 900)
    endif()
    find_package(GTest REQUIRED)
    add_executable(${name} ${arg_SOURCES})
    target_link_libraries(${name} PRIVATE ${arg_LIBS} product_options GTest::gtest_main GTest::gmock)
    # A test's own code runs once: optimising it takes longer than that saves.
    target_compile_options(${name} PRIVATE $<$<CONFIG:Release>:-O1>)
    add_test(NAME ${name} COMMAND ${name})
    set_tests_properties(${name} PROPERTIES TIMEOUT ${TEST_SECONDS} LABELS "${arg_LABELS}"
        ENVIRONMENT "QT_QPA_PLATFORM=offscreen")
    foreach(label IN LISTS arg_LABELS)
        if(NOT TARGET tests_${label})
            add_custom_target(tests_${label})
        endif()
        add_dependencies(tests_${label} ${name})
    endforeach()
endfunction()

# product_benchmark(<name> SOURCES ... LIBS ...): a Google Benchmark program that `make bench` runs.
function(product_benchmark name)
    cmake_parse_arguments(arg "" "" "SOURCES;LIBS" ${ARGN})
    find_package(benchmark REQUIRED)
    add_executable(${name} ${arg_SOURCES})
    target_link_libraries(${name} PRIVATE ${arg_LIBS} product_options benchmark::benchmark_main)
    if(NOT TARGET bench)
        add_custom_target(bench)
    endif()
    add_custom_target(run_${name} COMMAND ${name} DEPENDS ${name} USES_TERMINAL)
    add_dependencies(bench run_${name})
endfunction()
