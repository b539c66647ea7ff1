/*
 * Takes the members that the edition's login string names from a platform's login event, keeps
 * them in known_, and passes them on under the parameter names of that string.
 */
#include "platform/ChannelConnector.h"

#include "base/JsonText.h"

SDKParamters ChannelConnector::GetLoginParamter() const {
  SDKParamters login;
  for (auto& [name, member, text] : Editions::LoginOf(edition_)) {
    const auto known = known_.find(member);
    login.AddParamter(name, known == known_.end() ? text : known->second);
  }
  return login;
}

bool ChannelConnector::OnLogin(const Json& event, std::string& error) {
  error = edition_.tellsWhy ? JsonText::Text(event, "msg") : "";
  const std::string answer = JsonText::Text(event, "Login");
  if (answer.empty() || answer == "0") return false;
  // A member that this event lacks keeps its value from an earlier login.
  for (const auto& parameter : Editions::LoginOf(edition_))
    if (event.contains(parameter.member)) known_[parameter.member] = JsonText::Text(event, parameter.member);
  return true;
}
