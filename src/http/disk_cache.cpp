#include "http/disk_cache.h"

#include <chrono>
#include <thread>

#include "engine/core/error.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "engine/core/worker.h"
#include "engine/web/web_request.h"

using namespace Engine;

namespace Webbo {

namespace {

void ReportFailure(const char* what, const std::exception_ptr& error) {
    const ErrorText text = Describe(error);
    Log::Warning("[Webbo]: " + std::string(what) + ": [" + text.Kind + "]: " + text.Message);
}

// Gives a body that is just being stored a head start.
void WaitForStores() {
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
}

// Finishes the operation with what the work gives, or with the fallback when it fails.
template <class F>
OperationPtr Run(const char* what, F work, Any fallback = {}) {
    const auto operation = std::make_shared<MutableAsyncOperation>();
    const Task<Any> task = Workers::Run(std::move(work));
    task.OnFinished([=](const Task<Any>& task) {
        if (task.IsDone()) return operation->Complete(task.Result());
        ReportFailure(what, task.Failure());
        operation->Complete(fallback);
    });
    return operation;
}

}

void DiskCache::Initialize(std::function<void()> onComplete) {
    const auto task =
        Workers::Run([args = _args] { return JournalDiskCache::Open(args.Path, args.Version, args.MaxSize); });
    task.OnFinished([this, onComplete = std::move(onComplete)](const auto& task) {
        if (task.IsDone())
            _files = task.Result();
        else
            ReportFailure("The disk cache can't be used", task.Failure());
        onComplete();
    });
}

OperationPtr DiskCache::Get(const std::string& url) {
    if (!_files) return std::make_shared<CompleteAsyncOperation>();
    return Run("A cached answer can't be looked up", [files = _files, url] {
        WaitForStores();
        const auto snapshot = files->Get(Sha256(url));
        return snapshot ? Box(snapshot->UnsafeUrlAt(0)) : Any();
    });
}

OperationPtr DiskCache::Put(const WebRequestPtr& request) {
    const Any result = request ? Box(request) : Any();
    if (!_files || !request || request->Url().empty() || request->Data().empty())
        return std::make_shared<CompleteAsyncOperation>(result);
    // The worker gets a copy of the body: the request itself belongs to the main thread.
    const auto operation = std::make_shared<MutableAsyncOperation>();
    const Task<> task = Workers::Run([files = _files, url = request->Url(), body = request->Data()] {
        const auto editor = files->Edit(Sha256(url));
        if (!editor) return;
        editor->Put(body);
        editor->Commit();
    });
    task.OnFinished([=](const Task<>& task) {
        if (!task.IsDone()) ReportFailure("An answer can't be kept", task.Failure());
        operation->Complete(result);
    });
    return operation;
}

OperationPtr DiskCache::Lock(const std::string& url) {
    if (!_files) return std::make_shared<CompleteAsyncOperation>();
    return Run("A cached answer can't be locked", [files = _files, url] {
        WaitForStores();
        const auto snapshot = files->Get(Sha256(url));
        std::shared_ptr<Editor> editor = snapshot ? snapshot->Edit() : nullptr;
        return editor ? Box(editor) : Any();
    });
}

OperationPtr DiskCache::Unlock(std::shared_ptr<Editor> editor) {
    if (!editor) return std::make_shared<CompleteAsyncOperation>();
    return Run("A cached answer can't be unlocked", [editor = std::move(editor)] {
        editor->Commit();
        return Any();
    });
}

void DiskCache::Delete(std::function<void()> onComplete) {
    const auto task = Workers::Run([files = _files] {
        if (files) files->Delete();
    });
    task.OnFinished([onComplete = std::move(onComplete)](const auto& task) {
        if (!task.IsDone()) ReportFailure("The disk cache can't be deleted", task.Failure());
        onComplete();
    });
}

void DiskCache::Dispose() {
    if (!_files) return;
    try {
        _files->Dispose();
    } catch (const Error&) {
        ReportFailure("The disk cache can't be closed", std::current_exception());
    }
}

}
