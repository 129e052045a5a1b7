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
  explicit Transfer(const HttpRequest& request);
  Transfer(const Transfer&) = delete;
  ~Transfer() {
    curl_easy_cleanup(Handle);
    curl_slist_free_all(Headers);
  }
  void OnDone(CURLcode result) {
    long status = 0;
    curl_easy_getinfo(Handle, CURLINFO_RESPONSE_CODE, &status);
    Answer.Status = static_cast<int>(status);
    if (result != CURLE_OK) {
      Answer.Error = Problem[0] ? Problem : curl_easy_strerror(result);
    } else if (status >= 400) {
      Answer.Error = "HTTP status " + std::to_string(status);
    }
  }

  CURL* Handle = curl_easy_init();
  curl_slist* Headers = nullptr;
  const std::string Body;
  HttpAnswer Answer;
  std::function<void(const HttpAnswer&)> Answered;
  char Problem[CURL_ERROR_SIZE] = {};
};

size_t Receive(char* data, size_t size, size_t count, void* into) {
  auto& body = static_cast<Transfer*>(into)->Answer.Body;
  if (body.size() + size * count > MaxBodyBytes) return 0;  // ends the transfer
  body.append(data, size * count);
  return size * count;
}

Transfer::Transfer(const HttpRequest& request) : Body(request.Body) {
  curl_easy_setopt(Handle, CURLOPT_URL, request.Url.c_str());
  curl_easy_setopt(Handle, CURLOPT_PROTOCOLS_STR, Protocols);
  curl_easy_setopt(Handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  curl_easy_setopt(Handle, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(Handle, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(Handle, CURLOPT_NOSIGNAL, 1L);
  curl_easy_setopt(Handle, CURLOPT_TIMEOUT_MS, static_cast<long>(request.TimeoutSeconds * 1000));
  curl_easy_setopt(Handle, CURLOPT_ERRORBUFFER, Problem);
  curl_easy_setopt(Handle, CURLOPT_WRITEFUNCTION, Receive);
  curl_easy_setopt(Handle, CURLOPT_WRITEDATA, this);
  if (request.Method == "GET") return;
  Headers = curl_slist_append(Headers, "Content-Type: application/json");
  curl_easy_setopt(Handle, CURLOPT_HTTPHEADER, Headers);
  curl_easy_setopt(Handle, CURLOPT_CUSTOMREQUEST, request.Method.c_str());
  curl_easy_setopt(Handle, CURLOPT_POSTFIELDS, Body.c_str());
  curl_easy_setopt(Handle, CURLOPT_POSTFIELDSIZE, static_cast<long>(Body.size()));
}

void NeedNetworkLibrary() {
  static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
  if (ready != CURLE_OK) throw std::runtime_error("Can't use the network library");
}

}  // namespace

HttpAnswer FetchNow(const HttpRequest& request) {
  NeedNetworkLibrary();
  Transfer transfer(request);
  transfer.OnDone(curl_easy_perform(transfer.Handle));
  return std::move(transfer.Answer);
}

// All transfers share one thread, which curl wakes when there is something to do.
struct HttpClient::Core {
  explicit Core(MainThreadDispatcher& dispatcher) : Mail(dispatcher) {
    NeedNetworkLibrary();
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
    transfer->OnDone(result);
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

void HttpClient::Send(const HttpRequest& request, std::function<void(const HttpAnswer&)> answered) {
  auto transfer = std::make_unique<Transfer>(request);
  transfer->Answered = std::move(answered);
  _core->Start(std::move(transfer));
}

}  // namespace Skelder
