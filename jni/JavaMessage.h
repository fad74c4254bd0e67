// Texts for the host outside the calls that it makes.
#pragma once

#include <jni.h>

// Of the last call that stored it; good only on that call's thread.
extern JNIEnv* theEnv;

void setJavaEnvironment(JNIEnv* environment);
extern "C" void sendMessageToJava(const char* message);
[[noreturn]] void hdfError(char* message);
