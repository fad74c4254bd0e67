/*
 * Hands a text to a static Java method through the stored environment. If the environment, class
 * or method is missing, the text goes to the log with the reason.
 */
#include "jni/JavaMessage.h"

#include "Common/src/Log.h"

#include <cstring>

JNIEnv* theEnv = nullptr;

void setJavaEnvironment(JNIEnv* environment) { theEnv = environment; }

void sendMessageToJava(const char* message)
{
  const auto undelivered = [message](std::string_view reason) {
    surface::writeoutput(std::string("sendMessageToJava: message: ") + message);
    surface::writeoutput(reason);
  };
  if (!theEnv) return undelivered("sendMessageToJava: no call has stored an environment");
  const jclass sink = theEnv->FindClass("zal/ErrorProcessor");
  if (!sink) {
    // A failed lookup leaves a Java exception pending, which has to go before further JNI calls.
    theEnv->ExceptionClear();
    return undelivered("sendMessageToJava: epClass is NULL");
  }
  const jmethodID method = theEnv->GetStaticMethodID(sink, "processCodedMessage", "(Ljava/lang/String;)V");
  if (method) {
    const jstring text = theEnv->NewStringUTF(message);
    theEnv->CallStaticVoidMethod(sink, method, text);
    // Otherwise local references pile up until the native call returns.
    theEnv->DeleteLocalRef(text);
  } else {
    theEnv->ExceptionClear();
    undelivered("sendMessageToJava: methodID is NULL");
  }
  theEnv->DeleteLocalRef(sink);
}

void hdfError(char* message)
{
  // A handler may keep the text, so nobody releases it.
  throw static_cast<char*>(strdup((std::string("HDFError ") + message).c_str()));
}
