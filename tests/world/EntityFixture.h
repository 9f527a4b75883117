/*
 * Gives each test a small world made from XML text: it parses the kinds, puts them into use, and
 * sets up a log, a clock, a tag index and a grid of 60 by 60. Make then creates single entities
 * that aren't in the simulation yet. Much of this state is static, so the destructor undoes it.
 */
#pragma once

#include <gmock/gmock.h>

#include <pugixml.hpp>
#include <string>
#include <vector>

#include "config/bxml/BXmlDocument.h"
#include "config/settings/GlobalVarsHooks.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/WorldGrid.h"

namespace game {

// Entities of the kinds that a test writes down, in a scene of their own. Console lines are kept.
struct EntityFixture : testing::Test {
    std::vector<std::string> lines;
    TagQuery index;

    explicit EntityFixture(const char* kinds) {
        DBG::Reset();
        // The callback keeps this, so the destructor has to reset DBG before lines is gone.
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { lines.push_back(text); });
        engine::Clock::UseManualTime(0);
        engine::Templates::SetFolder(SOURCE_DIR "/data/ui");  // for icons and bars over the entities
        pugi::xml_document xml;
        xml.load_string(kinds);
        BXmlDocument document;
        document.Load(xml);
        EntityConfig::Use(EntityConfig::GetManyByXml(document.Root().FindChildren("entity")));
        TagQuery::simulation = &index;
        EntityController::ResetCountByType();
        World::Init(60, 60);
    }
    ~EntityFixture() override {
        engine::Templates::SetFolder("");
        // The entities go while the index and the configs still exist.
        engine::Scene::Clear();
        TagQuery::simulation = nullptr;
        EntityConfig::Use({});
        SettingsHooks() = {};
        HelperTypes::Reset();
        engine::Clock::Reset();
        DBG::Reset();
    }
    // The kind must be among those given to the constructor, or InitOnceOnCreateNew refuses it.
    static EntityController& Make(TagEnum kind) {
        auto* entity = engine::SceneObject::Create("template")->AddComponent<EntityController>();
        EXPECT_TRUE(entity->InitOnceOnCreateNew(kind));
        entity->Reset();
        return *entity;
    }
};

}  // namespace game
