#pragma once

#include <map>

#include "engine/core/PerRun.h"
#include "engine/promises/Promise.h"
#include "minigames/framework/content/MinigameContainerExtensions.h"

namespace merivo {

/// All quizzes of the content. They are there once the learner has signed in.
class Minigame {
public:
    static constexpr std::string_view ConsumerId = "CD89F852-571B-47E3-94CD-83BAA2472CB6";

    /// Reads the index, and brings the containers that it names in place of those before. One that can't be had is
    /// logged and left out, and so is an element that can't be read.
    static Promise<> Initialize(const std::string& indexXml);
    static Promise<> Parse(const std::string& indexXml) { return Initialize(indexXml); }
    /// The files that the containers need.
    static std::vector<VersionedResourceDependency> GetResources();
    static Promise<Ref<MinigameContainer>> DownloadMinigameContainer(const std::string& resourceId);
    static Promise<Ref<MinigameContainer>> DeserializeMinigameContainer(const std::string& resourceId,
                                                                        const std::string& xml);

    /// In the order of the index. Unique names are compared ignoring case, resource ids exactly.
    class Containers {
    public:
        static const std::vector<Ref<MinigameContainer>>& All();
        static Ref<MinigameContainer> GetByUniqueName(std::string_view name);
        static Ref<MinigameContainer> GetByResourceId(std::string_view id);
        /// As the learner reads it.
        static Ref<MinigameContainer> GetByName(std::string_view name);
        /// By any of the three.
        static Ref<MinigameContainer> Get(std::string_view uniqueNameOrResourceId);
    };

    /// Those of all containers. The first one with a name or id counts, whatever its kind; when it is no T, that is
    /// logged, and there is none.
    class Elements {
    public:
        static std::vector<Ref<MinigameElementBase>> All();
        template <class T = MinigameElementBase>
        static Ref<T> GetByResourceId(std::string_view id) {
            return As<T>(FindById(id, TypeOf<T>()));
        }
        template <class T = MinigameElementBase>
        static Ref<T> GetByUniqueName(std::string_view name) {
            return As<T>(FindByName(name, TypeOf<T>()));
        }
        template <class T = MinigameElementBase>
        static Ref<T> Get(std::string_view uniqueNameOrResourceId) {
            auto found = GetByUniqueName<T>(uniqueNameOrResourceId);
            return found ? found : GetByResourceId<T>(uniqueNameOrResourceId);
        }
        template <class T>
        static std::vector<Ref<T>> OfType() {
            std::vector<Ref<T>> found;
            for (auto& element : All())
                if (auto match = As<T>(element)) found.push_back(match);
            return found;
        }

    private:
        static Ref<MinigameElementBase> FindById(std::string_view id, const Type& wanted);
        static Ref<MinigameElementBase> FindByName(std::string_view name, const Type& wanted);
    };

    template <class T = MinigameElementBase>
    static Ref<T> GetMinigame(std::string_view uniqueName) {
        return Elements::Get<T>(uniqueName);
    }
    static Ref<MinigameElementBase> GetMinigameByResourceId(std::string_view id) {
        return Elements::GetByResourceId(id);
    }
    static Ref<MinigameContainer> GetContainer(std::string_view uniqueName) { return Containers::Get(uniqueName); }

    /// Picks the elements of a container one after another. Whoever asks again goes on where the last one stopped.
    class Selector {
    public:
        template <class T = MinigameElementBase>
        static Ref<RandomCyclicalSelector<Ref<T>>> Random(const Ref<MinigameContainer>& container) {
            return GetSelector<T>(container, *random, [](auto& from) {
                return MinigameContainerExtensions::CreateRandomSelector<T>(from);
            });
        }
        template <class T = MinigameElementBase>
        static Ref<RandomCyclicalSelector<Ref<T>>> Random(std::string_view containerIdentifier) {
            return Random<T>(Find(containerIdentifier));
        }
        template <class T = MinigameElementBase>
        static Ref<SequencialCyclicalSelector<Ref<T>>> Sequential(const Ref<MinigameContainer>& container) {
            return GetSelector<T>(container, *sequential, [](auto& from) {
                return MinigameContainerExtensions::CreateSequencialSelector<T>(from);
            });
        }
        template <class T = MinigameElementBase>
        static Ref<SequencialCyclicalSelector<Ref<T>>> Sequential(std::string_view containerIdentifier) {
            return Sequential<T>(Find(containerIdentifier));
        }
        struct Entry {
            Ref<ISelector<>> selector;
            Ref<MinigameContainer> container; ///< whose elements refer to it, also after new content came
        };
        using Cache = std::map<std::string, Entry>;
        /// The one for this container and kind, which the factory makes when there is none yet.
        template <class T = MinigameElementBase, class Factory>
        static auto GetSelector(const Ref<MinigameContainer>& container, Cache& cache, Factory factory) {
            std::string key = container->uniqueName + "-" + TypeOf<T>().Name();
            auto found = cache.find(key);
            if (found == cache.end()) found = cache.emplace(key, Entry{factory(*container), container}).first;
            return As<std::remove_reference_t<decltype(*factory(*container))>>(found->second.selector);
        }

        static void ResetRandomSelectors() { Reset(*random); }
        static void ResetSequencialSelectors() { Reset(*sequential); }
        static void ResetAll() {
            ResetRandomSelectors();
            ResetSequencialSelectors();
        }

    private:
        /// Throws a KeyNotFoundException when there is none.
        static Ref<MinigameContainer> Find(std::string_view identifier);
        static void Reset(Cache& cache);

        static inline PerRun<Cache> random, sequential;
    };
};

}
