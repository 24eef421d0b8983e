#pragma once

#include "binding/Observable.h"
#include "engine/time/Routine.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo {

class AssetBundleProxy;
class Tween;

/// Offers to fetch all of the product's content at once, so that scenarios start without waiting, and goes on to the
/// next scene.
class VersionedResourceCache final : public ObservableComponent {
    TYPE(VersionedResourceCache, ObservableComponent)
    static void Describe(TypeBuilder<VersionedResourceCache>& type);

public:
    /// Those of the bundles that the last one has loaded.
    static const std::vector<std::string>& CachedScenes();
    bool IsInProgress() const { return isInProgress; }
    std::string RecommendationsText() const { return recommendationsText; }
    std::string StatusText() const { return statusText; }
    /// 0 to 100.
    float FillAmount() const { return fillAmount; }
    /// In megabytes.
    int DownloadTotal() const { return downloadTotal; }

    // For buttons.
    void OnDownloadButtonClick();
    void OnNoDownloadButtonClicked() { Finish(); }
    /// What is under way goes on in the background.
    void OnCancelClicked();
    static void LoadNextScene();

    /// Calls back at once when there is nothing to fetch.
    void DownloadAllData(Action<> onDownloadComplete = {});

protected:
    void Started() override;

private:
    void BeginCaching();
    void MeasureDownload();
    std::vector<VersionedResourceDependency> FindSceneResources() const;
    Routine DownloadRoutine();
    void UpdateStatus(bool withBundles);
    void FillTo(float percent, float seconds);
    void SetFill(float percent) { fillAmount.Set(this, percent, "FillAmount"); }
    void Finish();
    void OpenNextScene();

    StringObservable recommendationsText; ///< the scene's own words; other ones after a download that brought little
    StringObservable statusText;
    FloatObservable fillAmount;
    IntObservable downloadTotal;
    std::vector<VersionedResourceDependency> allResources; ///< still to fetch
    std::vector<std::string> assetBundles;                 ///< of all scenes, fetched or not
    int numberItemsDownloaded = 0;
    bool isInProgress = false, isFinished = false;
    Action<> downloadCompleteCallback;
    Ref<RoutineRun> downloadRoutine;
    Ref<Tween> fillTweener;
};

}
