# Compile rules of our own code; the sound depends on some of them.
include_guard(GLOBAL)

function(kyt9_build_rules target)
    target_compile_features(${target} PUBLIC cxx_std_20)
    set_target_properties(${target} PROPERTIES CXX_EXTENSIONS OFF POSITION_INDEPENDENT_CODE ON)
    # Quantisers and denormal guards rely on exact float rounding: never -ffast-math or -Ofast, and no fused
    # multiply-add unless the code asks for it.
    target_compile_options(${target} PRIVATE
        -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=
        $<$<CONFIG:Release>:-O3> -fno-math-errno -fno-trapping-math -ffp-contract=off
        -Wall -Wextra ${KYT9_WERROR} -Wno-unused-parameter
        $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)  # GCC 12 reports std::string's own operator+
endfunction()

# A static library of all sources in and below a folder of the project, named after its path: ui/touch/menus gives
# ui_touch_menus. The further arguments are the libraries that it uses.
function(kyt9_add_library folder)
    string(REPLACE "/" "_" name ${folder})
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp ${PROJECT_SOURCE_DIR}/${folder}/*.h)
    add_library(${name} STATIC ${sources})
    kyt9_build_rules(${name})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR})
    target_link_libraries(${name} PUBLIC ${ARGN})
endfunction()

# JUCE's GUI headers cost seconds in every source file, so code that includes them is compiled in batches. Names in
# unnamed namespaces must therefore be unique within the target.
function(kyt9_compile_in_batches target)
    set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_BATCH_SIZE 12)
    # GCC takes the batched sources for headers, and would warn of every class in an unnamed namespace.
    target_compile_options(${target} PRIVATE $<$<CXX_COMPILER_ID:GNU>:-Wno-subobject-linkage>)
endfunction()

# As kyt9_add_library, for code of the user interface.
function(kyt9_add_ui_library folder)
    kyt9_add_library(${folder} juce_modules ${ARGN})
    string(REPLACE "/" "_" name ${folder})
    kyt9_compile_in_batches(${name})
endfunction()
