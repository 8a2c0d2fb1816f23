# Compile rules of our own code; the sound depends on some of them.
include_guard(GLOBAL)

function(kyt9_build_rules target)
    target_compile_features(${target} PUBLIC cxx_std_20)
    set_target_properties(${target} PROPERTIES CXX_EXTENSIONS OFF POSITION_INDEPENDENT_CODE ON)
    # Quantisers and denormal guards rely on exact float rounding: never -ffast-math or -Ofast, and no fused
    # multiply-add unless the code asks for it.
    # Thread-local values are there when a plug-in is loaded: else the audio thread would allocate them.
    target_compile_options(${target} PRIVATE
        -ftls-model=initial-exec
        $<$<CONFIG:Release>:-O3> -fno-math-errno -fno-trapping-math -ffp-contract=off
        -Wall -Wextra -Werror -Wno-unused-parameter
        $<$<CXX_COMPILER_ID:Clang>:-Wno-error>  # it only checks what GCC has built, and warns of other things
        $<$<CXX_COMPILER_ID:GNU>:-Wno-restrict>)  # GCC 12 reports std::string's own operator+
endfunction()
