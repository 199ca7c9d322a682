/*
 * Declares helpers that give a type's readable name, with or without namespaces.
 */
#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

// "Tavren::Ui::SettingsOverlay" and "SettingsOverlay".
std::string FullTypeName(const std::type_info& type);
std::string ShortTypeName(const std::type_info& type);

}
