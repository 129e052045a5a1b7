#include "engine/http/HttpClient.h"

#include <atomic>
#include <curl/curl.h>
#include <mutex>
#include <stdexcept>
#include <thread>
#include <vector>

#include "engine/Lifetime.h"

namespace Skelder {

namespace {

constexpr size_t MaxBodyBytes = 64 * 1024 * 1024;
constexpr const char* Protocols = "http,https,file";

struct Transfer {
  CURL* Handle = curl_easy_init();
  HttpAnswer Answer;
  std::function<void(const HttpAnswer&)> Answered;
  char Problem[CURL_ERROR_SIZE] = {};
  ~Transfer() { curl_easy_cleanup(Handle); }
};

size_t Receive(char* data, size_t size, size_t count, void* into) {
  auto& body = static_cast<Transfer*>(into)->Answer.Body;
  if (body.size() + size * count > MaxBodyBytes) return 0;  // ends the transfer
  body.append(data, size * count);
  return size * count;
}

}  // namespace

// All transfers share one thread, which curl wakes when there is something to do.
struct HttpClient::Core {
  explicit Core(MainThreadDispatcher& dispatcher) : Mail(dispatcher) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready != CURLE_OK) throw std::runtime_error("Can't use the network library");
    Multi = curl_multi_init();
    Worker = std::thread([this] { Run(); });
  }

  ~Core() {
    Ends = true;
    curl_multi_wakeup(Multi);
    Worker.join();
    for (auto& transfer : Running) curl_multi_remove_handle(Multi, transfer->Handle);
    Running.clear();
    curl_multi_cleanup(Multi);
  }

  void Start(std::unique_ptr<Transfer> transfer) {
    {
      std::lock_guard guard(Lock);
      Waiting.push_back(std::move(transfer));
    }
    curl_multi_wakeup(Multi);
  }

  void Run() {
    while (!Ends) {
      {
        std::lock_guard guard(Lock);
        for (auto& transfer : Waiting) {
          curl_multi_add_handle(Multi, transfer->Handle);
          Running.push_back(std::move(transfer));
        }
        Waiting.clear();
      }
      int count = 0;
      curl_multi_perform(Multi, &count);
      while (CURLMsg* message = curl_multi_info_read(Multi, &count))
        if (message->msg == CURLMSG_DONE) Finish(message->easy_handle, message->data.result);
      curl_multi_poll(Multi, nullptr, 0, 1000, nullptr);
    }
  }

  void Finish(CURL* handle, CURLcode result) {
    auto found =
        std::find_if(Running.begin(), Running.end(), [&](auto& each) { return each->Handle == handle; });
    auto transfer = std::move(*found);
    Running.erase(found);
    curl_multi_remove_handle(Multi, handle);

    long status = 0;
    curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &status);
    HttpAnswer& answer = transfer->Answer;
    answer.Status = static_cast<int>(status);
    if (result != CURLE_OK) {
      answer.Error = transfer->Problem[0] ? transfer->Problem : curl_easy_strerror(result);
    } else if (status >= 400) {
      answer.Error = "HTTP status " + std::to_string(status);
    }
    Mail.Post([transfer = std::shared_ptr(std::move(transfer))] { transfer->Answered(transfer->Answer); });
  }

  Mailbox Mail;
  CURLM* Multi = nullptr;
  std::atomic<bool> Ends = false;
  std::mutex Lock;
  std::vector<std::unique_ptr<Transfer>> Waiting;
  std::vector<std::unique_ptr<Transfer>> Running;  // the worker's own
  std::thread Worker;
};

HttpClient::HttpClient(MainThreadDispatcher& dispatcher) : _core(std::make_unique<Core>(dispatcher)) {}
HttpClient::~HttpClient() = default;

void HttpClient::Get(const std::string& url, std::function<void(const HttpAnswer&)> answered,
                     double timeoutSeconds) {
  auto transfer = std::make_unique<Transfer>();
  transfer->Answered = std::move(answered);
  CURL* handle = transfer->Handle;
  curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
  curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, Protocols);
  curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(handle, CURLOPT_TIMEOUT_MS, static_cast<long>(timeoutSeconds * 1000));
  curl_easy_setopt(handle, CURLOPT_ERRORBUFFER, transfer->Problem);
  curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(handle, CURLOPT_WRITEDATA, transfer.get());
  _core->Start(std::move(transfer));
}

}  // namespace Skelder
