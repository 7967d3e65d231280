// What screens ask of the shell around them. The default does nothing and answers no.
#pragma once

#include <functional>
#include <string>
#include <string_view>

struct PromptRequest {
  enum Mode { TEXT, DIGITS, PASSWORD };
  std::string title;
  std::string initial;
  Mode mode = TEXT;
  std::function<void(const std::string&)> reply;
  std::function<void()> cancelled;  // in place of the reply
  // In place of both, with what was typed, when the prompt is closed from outside.
  std::function<void(const std::string&)> unfinished = {};
};

class Host {
 public:
  virtual ~Host() = default;
  virtual void openPrompt(PromptRequest) {}
  virtual bool openUrl(std::string_view) { return false; }
  virtual void quit() {}

  void editText(std::string title, std::string initial, std::function<void(const std::string&)> reply) {
    openPrompt({std::move(title), std::move(initial), PromptRequest::TEXT, std::move(reply), {}});
  }
  void editNumber(std::string title, std::string initial, std::function<void(const std::string&)> reply) {
    openPrompt({std::move(title), std::move(initial), PromptRequest::DIGITS, std::move(reply), {}});
  }
  void editPassword(std::string title, std::function<void(const std::string&)> reply) {
    openPrompt({std::move(title), {}, PromptRequest::PASSWORD, std::move(reply), {}});
  }
};
