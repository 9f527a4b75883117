/*
 * Instantiates each window template with the texts of one language and fails for each text that is
 * missing or lacks room. The lookup given to the templates does the first check while a window is
 * built, and FindCrampedTexts does the second after a frame. Another test makes sure that
 * FindCrampedTexts finds something at all.
 */
#include <map>

#include "engine/ui/TextFit.h"
#include "support/SampleData.h"
#include "ui/WindowsFixture.h"

namespace game {
namespace {

// The texts that templates name, in each language. Those that code writes are looked at by the scenario "windows".
class WindowTextsTest : public WindowsTest, public testing::WithParamInterface<const char*> {
  protected:
    // If two messages share an id, the first one read stays. The transparent comparison lets the
    // lookup search by string_view without building a string.
    static std::map<std::string, std::string, std::less<>> ReadTexts(const char* attribute) {
        std::map<std::string, std::string, std::less<>> texts;
        for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/data/texts")) {
            if (file.path().extension() != ".xml") continue;
            const BXmlDocument document = tests::ReadSampleData("texts/" + file.path().filename().string());
            for (const BXmlNode& text : document.Root().FindChildren("message"))
                texts.emplace(text.FindAttributeValue("id"), text.FindAttributeValue(attribute));
        }
        return texts;
    }
    // Parts that start hidden have texts too, so the whole tree is switched on before it is
    // measured.
    static void ShowAllOf(engine::SceneObject& object) {
        object.SetActive(true);
        for (int i = 0; i < object.ChildCount(); ++i) ShowAllOf(*object.Child(i));
    }
};

TEST_P(WindowTextsTest, AllAreThereAndHaveRoom) {
    engine::Canvas::SetScreenSize({960, 720});
    // Must be set before the first template is instantiated. A missing id fails the test but
    // yields an empty text, so the remaining windows are still checked.
    engine::Templates::SetTextLookup([texts = ReadTexts(GetParam())](std::string_view id) {
        const auto text = texts.find(id);
        EXPECT_NE(text, texts.end()) << id;
        return text == texts.end() ? std::string() : text->second;
    });
    for (const std::string& name : engine::Templates::Names()) {
        engine::SceneObject* window = engine::Templates::Instantiate(name, &canvas->Object());
        if (!window) continue;  // a file of several small ones
        ShowAllOf(*window);
        Frame();
        for (const std::string& cramped : engine::FindCrampedTexts(*window)) ADD_FAILURE() << cramped;
        // Removed at once, so that windows don't pile up on the canvas while the next ones are
        // measured.
        window->DestroyNow();
    }
}

TEST_F(WindowsTest, ATextWithoutRoomIsFound) {
    const engine::SceneObject* row = Build(R"(
group row 200x40
  label roomy "Yes" 200x40
  label tiny "Far too many words for so narrow a place" 120x40 lines=1
  label wide "Far too many words for so narrow a place" overflow=free
)");
    // "Yes" has room; the two long texts don't, not even the one whose overflow is free.
    EXPECT_EQ(engine::FindCrampedTexts(*row).size(), 2u);
}

INSTANTIATE_TEST_SUITE_P(Languages, WindowTextsTest, testing::Values("text", "text-de", "text-es"));

}  // namespace
}  // namespace game
