#pragma once

// Declares a thread-local variable that the audio thread uses. In a library that a host loads, an ordinary
// one is allocated when a thread first touches it; this one exists from the start. The room for such
// variables is scarce, so nothing else is compiled this way.
#define KYT9_AUDIO_THREAD_LOCAL __attribute__((tls_model("initial-exec"))) constinit thread_local
