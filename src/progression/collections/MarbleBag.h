#pragma once

#include <cstdint>

namespace game {

class JsonValue;

// Random draws without replacement: a full bag has a fixed number of lucky marbles, so the number of lucky draws until
// it is empty is always the same.
class MarbleBag {
  public:
    MarbleBag() = default;
    MarbleBag(int32_t size, int32_t lucky) : numLuckyMarbles(lucky), numTotalMarbles(size) {}

    void SetNumLuckyMarbles(int32_t count) { numLuckyMarbles = count; }
    void SetBagSize(int32_t count) { numTotalMarbles = count; }
    int32_t GetNumLuckyMarbles() const { return numLuckyMarbles; }
    int32_t GetBagSize() const { return numTotalMarbles; }
    bool CheckForLuckymarble();  // draws one
    bool IsBagEmpty() const { return numTotalMarblesRemoved >= numTotalMarbles; }
    void RefillBag() { numTotalMarblesRemoved = numLuckyMarblesRemoved = 0; }

    JsonValue GetSaveData() const;
    void LoadData(const JsonValue& save);  // a damaged record is logged and leaves the bag as it is

  private:
    int32_t numLuckyMarbles = 0, numTotalMarbles = 1;
    int32_t numTotalMarblesRemoved = 0, numLuckyMarblesRemoved = 0;  // since it was last full
};

}  // namespace game
