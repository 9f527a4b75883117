#pragma once

#include <cstddef>
#include <memory>

#include "config/bxml/BXmlNode.h"

namespace game {

class BXmlDocument;
struct GameConfig;

// Reads a configuration step by step, so that no frame waits for all of it.
class GameConfigLoad {
  public:
    GameConfigLoad(std::shared_ptr<GameConfig> gc, const BXmlDocument& document);

    bool IsDone() const;
    // Reads lists for about this long. After the last list the new configuration is in use. If a list is invalid,
    // throws an exception that names it, and the old configuration stays in use.
    void RunSteps(double milliseconds);

    // The nodes that the steps read.
    BXmlNode Node(std::string_view path) const;           // "university/growths"
    BXmlNodeIterator Every(std::string_view path) const;  // "entities/entity"
    // A copy of every troop in a document of its own: their entries are built when they are first asked for, long after
    // the rest of the configuration is gone.
    const BXmlNodeIterator& Troops();

  private:
    void RunNextStep();

    std::shared_ptr<GameConfig> m_gameConfig;
    BXmlNode m_root;
    BXmlNodeIterator m_troops;
    size_t m_nextStep = 0;
};

}  // namespace game
