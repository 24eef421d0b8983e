/*
 * Answers resource handles through callbacks, on top of a store that works with promises. The
 * public functions choose a kind of content and a step, and a few templates do the shared work:
 * they derive an order from the handle, tell the handle its version and pass the outcome of the
 * promise back to it. Serve goes the whole way and waits for the version lists, Take runs one step
 * without waiting, and TakePackaged answers before it returns.
 */
#include "services/content/ContentSteps.h"

#include "services/content/Store.h"

namespace merivo {

namespace {

using namespace content;

/// Before it is answered, it tells which version that will be.
void TellVersion(const Ref<VersionedResource<>>& resource) {
    // What the server lists wins. Only when it lists nothing and the content comes from streaming
    // assets is the path of the local entry told instead; otherwise the resource keeps what it
    // had.
    if (auto* version = VersionHandler::GetServerResourceVersion(*resource)) return resource->SetVersion(*version);
    if (App::Config::GetContentSource() != ContentSource::StreamingAssets) return;
    if (auto* brought = VersionHandler::GetLocalResourceVersion(*resource)) resource->SetVersionPath(brought->path);
}

template <class Handle, class T>
void AnswerWith(const Ref<Handle>& resource, const Promise<T>& promise) {
    // Both handlers hold the resource, so it lives until the promise settles. A failure is
    // answered with T(), an empty text or a null reference, and the reason isn't passed on.
    promise.Then(
        [resource](const T& found) {
            // None only says that the device has the newest one already.
            if (IsThere(found) || resource->IsPending()) resource->SetResource(found);
        },
        [resource](const std::exception_ptr&) { resource->SetResource(T()); });
}

template <class Kind>
using OrderOf = Ref<Order<typename Kind::Result>>;

template <class Kind>
OrderOf<Kind> OrderFor(const VersionedResource<typename Kind::Result>& resource) {
    // A resource that isn't pending has nobody waiting for a result, so its order is for the cache
    // alone.
    const Purpose purpose = resource.IsPending() ? Purpose::Use : Purpose::Cache;
    return New<Order<typename Kind::Result>>(resource.Name(), resource.Language(), purpose);
}

template <class Kind, class Handle>
void Serve(const Ref<Handle>& resource) {
    auto order = OrderFor<Kind>(*resource);
    // The version can be looked up only once the list of this kind is loaded. The handler is
    // attached before the store is asked, because the version should be told ahead of the answer.
    VersionHandler::VersionsLoaded(Kind::Turn).Then([resource] { TellVersion(resource); });
    // The store takes the three values and not the order itself, so this order serves only to work
    // them out.
    AnswerWith(resource, Store<Kind>::Get(order->name, order->purpose, order->language));
}

/// A single step of the way.
template <class Kind, class Handle, class... Arguments>
void Take(Promise<typename Kind::Result> (*step)(const OrderOf<Kind>&, Arguments...), const Ref<Handle>& resource,
          Arguments... arguments) {
    auto order = OrderFor<Kind>(*resource);
    // Unlike Serve, this looks at once: called before the lists are loaded, it may find no version
    // to tell, and the step runs all the same.
    TellVersion(resource);
    AnswerWith(resource, step(order, arguments...));
}

template <class Kind, class Handle>
bool TakePackaged(const Ref<Handle>& resource) {
    auto found = Store<Kind>::ReadPackaged(*OrderFor<Kind>(*resource));
    // On a miss the resource is left untouched and, if it was pending, still waits, so the caller
    // can try another step with the same handle.
    if (IsThere(found)) resource->SetResource(found);
    return IsThere(found);
}

// The public steps take a bool and the store an enum. Take deduces the argument types from the
// step and from the call, and both must agree exactly, so a plain bool wouldn't compile there.
constexpr Fallback FallbackTo(bool web) { return web ? Fallback::Web : Fallback::None; }

}

void ContentSteps::GetText(const Ref<VersionedText>& resource) { Serve<TextKind>(resource); }
void ContentSteps::GetTextFromServer(const Ref<VersionedText>& resource) {
    Take<TextKind>(&TextStore::GetFromServer, resource);
}
void ContentSteps::GetTextFromDisk(const Ref<VersionedText>& resource, bool fallbackToWeb) {
    Take<TextKind>(&TextStore::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool ContentSteps::GetTextFromResources(const Ref<VersionedText>& resource) { return TakePackaged<TextKind>(resource); }
void ContentSteps::GetTextFromStreamingAssets(const Ref<VersionedText>& resource) {
    Take<TextKind>(&TextStore::GetFromStreamingAssets, resource);
}
void ContentSteps::DownloadText(const Ref<VersionedText>& resource) {
    Take<TextKind>(&TextStore::DownloadListed, resource);
}

void ContentSteps::GetTexture(const Ref<VersionedTexture>& resource) { Serve<TextureKind>(resource); }
void ContentSteps::GetTextureFromServer(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&TextureStore::GetFromServer, resource);
}
void ContentSteps::GetTextureFromDisk(const Ref<VersionedTexture>& resource, bool fallbackToWeb) {
    Take<TextureKind>(&TextureStore::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool ContentSteps::GetTextureFromResources(const Ref<VersionedTexture>& resource) {
    return TakePackaged<TextureKind>(resource);
}
void ContentSteps::GetTextureFromStreamingAssets(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&TextureStore::GetFromStreamingAssets, resource);
}
void ContentSteps::DownloadTexture(const Ref<VersionedTexture>& resource) {
    Take<TextureKind>(&TextureStore::DownloadListed, resource);
}

void ContentSteps::GetAudioClip(const Ref<VersionedAudioClip>& resource) { Serve<AudioKind>(resource); }
void ContentSteps::GetAudioClipFromServer(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&AudioStore::GetFromServer, resource);
}
void ContentSteps::GetAudioFromDisk(const Ref<VersionedAudioClip>& resource, bool fallbackToWeb) {
    Take<AudioKind>(&AudioStore::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}
bool ContentSteps::GetAudioClipFromResources(const Ref<VersionedAudioClip>& resource) {
    return TakePackaged<AudioKind>(resource);
}
void ContentSteps::GetAudioClipFromStreamingAssets(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&AudioStore::GetFromStreamingAssets, resource);
}
void ContentSteps::DownloadAudioClip(const Ref<VersionedAudioClip>& resource) {
    Take<AudioKind>(&AudioStore::DownloadListed, resource);
}
// Bypasses the store: the caller names the file, no order is made and no version is told. A file
// that can't be read becomes a null clip, which Await passes on at once. A file of 10000 bytes is
// below the 16384 of AudioKind::Decode and is decoded right here; one of 20000 is prepared
// separately, and Await answers when that has ended, with null if the clip didn't load.
void ContentSteps::DownloadAudioClipFromDisk(const Ref<VersionedAudioClip>& resource, const std::string& file) {
    auto content = Files::Read(file);
    AnswerWith(resource, AudioKind::Await(content ? AudioKind::Decode(*content, resource->Name()) : nullptr));
}

// Bundles have no steps for the package or streaming assets, as their kind is marked as being only
// on the server.
void ContentSteps::GetAssetBundle(const Ref<VersionedAssetBundle>& resource) { Serve<BundleKind>(resource); }
void ContentSteps::DownloadAssetBundle(const Ref<VersionedAssetBundle>& resource) {
    Take<BundleKind>(&BundleStore::DownloadListed, resource);
}
void ContentSteps::DownloadAssetBundleFromDisk(const Ref<VersionedAssetBundle>& resource, bool fallbackToWeb) {
    Take<BundleKind>(&BundleStore::GetFromDisk, resource, FallbackTo(fallbackToWeb));
}

void ContentSteps::GetText(const std::string& name, VersionedText::Callback callback) {
    // The language is read now, at the time of the call. Nobody else needs to keep the new handle,
    // since the handlers attached on the way hold it until the answer.
    GetText(New<VersionedText>(name, App::State::Language(), std::move(callback)));
}
void ContentSteps::GetTexture(const std::string& name, VersionedTexture::Callback callback) {
    GetTexture(New<VersionedTexture>(name, App::State::Language(), std::move(callback)));
}
void ContentSteps::GetAudioClip(const std::string& audioName, VersionedAudioClip::Callback callback) {
    GetAudioClip(New<VersionedAudioClip>(audioName, App::State::Language(), std::move(callback)));
}
void ContentSteps::GetAssetBundle(const std::string& name, VersionedAssetBundle::Callback callback) {
    // No language is given, because bundles are the same for all languages.
    GetAssetBundle(New<VersionedAssetBundle>(name, std::move(callback)));
}

}
