#include "client/publisher/wire/GameOrvaniString.h"

namespace GameOrvani
{

std::string GameOrvaniString::GetLang(std::string_view key)
{
    return LangMap.Has(key) ? LangMap[key].ToText() : key == Connect_Fail ? "Orvani Server Connect Fail" : "";
}

void GameOrvaniString::SetLang(const Engine::Json& a_map)
{
    LangMap = a_map;
}

} // namespace GameOrvani
