#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "media/avremux/core/HeldFrame.h"

namespace Norvale::Avremux {

using Avsplit::Told;

// Where several pictures begin in one packet, only the first has a time. The others wait for the
// next times, and get those between.
class MissingTimes {
  public:
    using Next = std::function<void(SP_FRAME_INFO&, const Told&)>;
    explicit MissingTimes(Next next) : m_next(std::move(next)) {}

    // Frames go on in their order, now or in a later call.
    void put(SP_FRAME_INFO& frame, const Told& told);
    void release();  // what is held

  private:
    struct Picture {
        int64_t place;
        std::optional<int64_t>& time;
        bool isKey;
    };
    // How one kind of time, of showing or of decoding, goes on from place to place.
    class Course {
      public:
        void fill(std::span<const Picture> pictures);

      private:
        void lookAhead(std::span<const Picture> pictures);
        void goTo(const Picture& told);
        int64_t stepTo(const Picture& told) const;
        void learnStep(const Picture& told, bool hasKey);

        std::optional<int64_t> m_time;  // of the picture at m_place
        int64_t m_place = 0;
        bool m_isKey = false;   // the picture there
        int64_t m_step = 0;     // from one place to the next
        int64_t m_longest = 0;  // that the next one may be, unless a key picture stands there
    };

    void expectTimes(const SP_FRAME_INFO& picture, const Told& told);
    void add(const SP_FRAME_INFO& frame, Told& told);
    void fill();

    const Next m_next;
    std::vector<HeldFrame> m_held;
    int m_expected = 0;         // so many times decide on what is held
    bool m_tellsTimes = false;  // not where we waited in vain
    bool m_hasB = false;        // there, the order of decoding isn't that of display
    int64_t m_pictures = 0;
    Course m_shown, m_decoded;
    std::vector<Picture> m_whenShown, m_whenDecoded;  // of what is being passed on
};

}  // namespace Norvale::Avremux
