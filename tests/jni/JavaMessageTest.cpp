#include "jni/JavaMessage.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string received; // by the host's sink

// The functions of a Java machine that a message needs. Its strings are the texts themselves.
JNINativeInterface_ machine()
{
  // Functions not set below stay null, so a message that needed another one would crash the test.
  JNINativeInterface_ functions{};
  functions.FindClass = [](JNIEnv*, const char* name) {
    return std::string(name) == "zal/ErrorProcessor" ? jclass(&received) : nullptr;
  };
  functions.GetStaticMethodID = [](JNIEnv*, jclass, const char* name, const char* signature) {
    return std::string(name) + signature == "processCodedMessage(Ljava/lang/String;)V" ? jmethodID(&received)
                                                                                       : nullptr;
  };
  // No copy is made: the string handle is the text's own address, which the call below casts back
  // and copies into received.
  functions.NewStringUTF = [](JNIEnv*, const char* text) { return jstring(text); };
  functions.CallStaticVoidMethodV = [](JNIEnv*, jclass, jmethodID, va_list arguments) {
    received = reinterpret_cast<const char*>(va_arg(arguments, jstring));
  };
  functions.ExceptionClear = [](JNIEnv*) {};
  functions.DeleteLocalRef = [](JNIEnv*, jobject) {};
  return functions;
}

} // namespace

TEST(JavaMessage, ReachesTheHostOrIsPrinted)
{
  testing::internal::CaptureStdout();
  sendMessageToJava("too early");
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            "sendMessageToJava: message: too early\nsendMessageToJava: no call has stored an environment\n");

  const JNINativeInterface_ functions = machine();
  JNIEnv environment{&functions};
  setJavaEnvironment(&environment);
  sendMessageToJava("levee 7 overflows");
  EXPECT_EQ(received, "levee 7 overflows");
}
