/*
 * Builds XML through a pugixml node handle that moves down when an element opens and back up when
 * it closes. The attribute functions write to whichever element the handle stands for at that
 * moment.
 */
#include "config/bxml/XmlWriterExtensions.h"

#include <pugixml.hpp>

#include "core/text/TextNumbers.h"

namespace game {

XmlNodeWriter::XmlNodeWriter(pugi::xml_node& writer, const char* nodeName) : m_writer(writer) {
    writer = writer.append_child(nodeName);
}

XmlNodeWriter::~XmlNodeWriter() {
    // This goes up from wherever the handle is now, so nested writers must end innermost first,
    // and nobody else may leave the handle moved.
    m_writer = m_writer.parent();
}

void XmlWriterExtensions::WriteAttributeFloat(pugi::xml_node& writer, const char* elementName, float value,
                                              bool skipIfDefault) {
    // Only an exact zero is skipped. A reader must then use 0 as its default to get the same value
    // back.
    if (skipIfDefault && value == 0) return;
    writer.append_attribute(elementName).set_value(NumberToText(value).c_str());
}

void XmlWriterExtensions::WriteAttributeVector3(pugi::xml_node& writer, const char* elementNameX,
                                                const char* elementNameY, const char* elementNameZ,
                                                const engine::Vector3& value, bool sparse) {
    WriteAttributeFloat(writer, elementNameX, value.x, sparse);
    WriteAttributeFloat(writer, elementNameY, value.y, sparse);
    WriteAttributeFloat(writer, elementNameZ, value.z, sparse);
}

void XmlWriterExtensions::WriteAttributeQuaternion(pugi::xml_node& writer, const char* elementNameW,
                                                   const char* elementNameX, const char* elementNameY,
                                                   const char* elementNameZ, const engine::Quaternion& value,
                                                   bool sparse) {
    // The identity rotation 0, 0, 0, 1 written sparsely leaves just the w attribute.
    WriteAttributeFloat(writer, elementNameW, value.w, sparse);
    WriteAttributeFloat(writer, elementNameX, value.x, sparse);
    WriteAttributeFloat(writer, elementNameY, value.y, sparse);
    WriteAttributeFloat(writer, elementNameZ, value.z, sparse);
}

}  // namespace game
