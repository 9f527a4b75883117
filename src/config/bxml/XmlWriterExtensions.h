#pragma once

#include "engine/Math.h"

namespace pugi {
class xml_node;
}

namespace game {

// Writes an element for as long as it lives: `writer` stands for the innermost element that is open.
class XmlNodeWriter {
  public:
    XmlNodeWriter(pugi::xml_node& writer, const char* nodeName);
    XmlNodeWriter(const XmlNodeWriter&) = delete;
    ~XmlNodeWriter();

  private:
    pugi::xml_node& m_writer;
};

// Write numeric attributes in the form that the configuration's typed readers expect. Zeros can be left out.
namespace XmlWriterExtensions {

inline XmlNodeWriter NodeContainer(pugi::xml_node& writer, const char* nodeName) {
    return {writer, nodeName};
}
void WriteAttributeFloat(pugi::xml_node& writer, const char* elementName, float value, bool skipIfDefault);
void WriteAttributeVector3(pugi::xml_node& writer, const char* elementNameX, const char* elementNameY,
                           const char* elementNameZ, const engine::Vector3& value, bool sparse);
void WriteAttributeQuaternion(pugi::xml_node& writer, const char* elementNameW, const char* elementNameX,
                              const char* elementNameY, const char* elementNameZ, const engine::Quaternion& value,
                              bool sparse);

}  // namespace XmlWriterExtensions
}  // namespace game
