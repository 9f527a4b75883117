#include <fmt/format.h>

#include <array>

#include "Service.h"

// The pages that the game opens in the browser.
namespace gameserver {
namespace {

struct PageText {
    const char *title, *body;
};
// English, German, Spanish.
using PageTexts = std::array<PageText, 3>;

std::string Page(const PageTexts& texts, std::string_view language) {
    const size_t number = language.starts_with("de") ? 1 : language.starts_with("es") ? 2 : 0;
    constexpr const char* CODES[] = {"en", "de", "es"};
    return fmt::format(R"(<!doctype html>
<html lang="{}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>{}</title>
<style>body {{ font: 18px/1.6 sans-serif; max-width: 34em; margin: 3em auto; padding: 0 1em; color: #333 }}
code {{ background: #eee; padding: .2em .5em; border-radius: .3em }}</style>
<h1>{}</h1>
{}
</html>
)",
                       CODES[number], texts[number].title, texts[number].title, texts[number].body);
}

// Where the client's "there is a new version" leads.
constexpr PageTexts UPDATE = {{
    {"New version",
     "<p>Close the game, then fetch its new version and start it again: <code>git pull &amp;&amp; ./play</code>"},
    {"Neue Version",
     "<p>Schließe das Spiel, hole die neue Version und starte es wieder: <code>git pull &amp;&amp; ./play</code>"},
    {"Nueva versión",
     "<p>Cierra el juego, descarga la nueva versión y vuelve a iniciarlo: <code>git pull &amp;&amp; ./play</code>"},
}};
constexpr PageTexts TERMS = {{
    {"Terms of use",
     "<p>Play the game as you like, be kind to other players, and don't cheat.<p>There is no warranty for your city."},
    {"Nutzungsbedingungen",
     "<p>Spiele, wie du magst, sei freundlich zu anderen und schummle nicht.<p>Für deine Stadt gibt es keine Gewähr."},
    {"Términos de uso",
     "<p>Juega como quieras, sé amable con los demás y no hagas trampas.<p>Tu ciudad no tiene garantía."},
}};
constexpr PageTexts PRIVACY = {{
    {"Privacy policy",
     "<p>Your city, your account's name and records of how the game is used stay on the game server that you play on. "
     "Passwords are kept only in a form that can't be read."},
    {"Datenschutzerklärung",
     "<p>Deine Stadt, der Name deines Kontos und Aufzeichnungen über die Nutzung bleiben auf dem Spielserver, auf dem "
     "du spielst. Passwörter werden nur unlesbar gespeichert."},
    {"Política de privacidad",
     "<p>Tu ciudad, el nombre de tu cuenta y los registros de uso se quedan en el servidor en el que juegas. Las "
     "contraseñas se guardan de forma ilegible."},
}};
constexpr PageTexts NEWS = {{
    {"What's new", "<p>All sixteen ages are open, from the first village to the Drone Age."},
    {"Neuigkeiten", "<p>Alle sechzehn Zeitalter sind offen, vom ersten Dorf bis zum Drohnenzeitalter."},
    {"Novedades", "<p>Las dieciséis edades están abiertas, de la primera aldea a la Edad de los Drones."},
}};
constexpr PageTexts FORUM = {{
    {"Forum", "<p>There is no forum yet. You can meet other players in your alliance's chat."},
    {"Forum", "<p>Ein Forum gibt es noch nicht. Andere Spieler triffst du im Chat deiner Allianz."},
    {"Foro", "<p>Aún no hay foro. Encontrarás a otros jugadores en el chat de tu alianza."},
}};
constexpr PageTexts REVIEW = {{
    {"Your opinion", "<p>Thank you! Tell your friends what you think of the game."},
    {"Deine Meinung", "<p>Danke! Erzähle deinen Freunden, was du vom Spiel hältst."},
    {"Tu opinión", "<p>¡Gracias! Cuenta a tus amigos qué te parece el juego."},
}};
constexpr PageTexts PROMOTION = {{
    {"More from us", "<p>There is nothing else from us at the moment."},
    {"Mehr von uns", "<p>Zurzeit gibt es nichts Weiteres von uns."},
    {"Más de nosotros", "<p>Por ahora no hay nada más de nosotros."},
}};

template <const PageTexts& TEXTS>
std::string WritePage(const std::string& language) {
    return Page(TEXTS, language);
}

const WebPages PAGES = {
    {"/update", WritePage<UPDATE>},
    {"/updates", WritePage<NEWS>},
    {"/forum", WritePage<FORUM>},
    {"/review", WritePage<REVIEW>},
    {"/promotion", WritePage<PROMOTION>},
    // Legal pages have an address for each language; English is for all others.
    {"/terms-of-use/", WritePage<TERMS>},
    {"/terms-of-use-german/", [](const std::string&) { return Page(TERMS, "de"); }},
    {"/terms-of-use-spanish/", [](const std::string&) { return Page(TERMS, "es"); }},
    {"/privacy-policy/", WritePage<PRIVACY>},
    {"/privacy-policy-german/", [](const std::string&) { return Page(PRIVACY, "de"); }},
    {"/privacy-policy-spanish/", [](const std::string&) { return Page(PRIVACY, "es"); }},
    {"/promotion/promotionCheck",
     [](const std::string&) {
         return std::string(Rules()["promotionRuns"].ToBool() ? R"({"promotion_yn":"y"})" : R"({"promotion_yn":"n"})");
     }},
};

}  // namespace
}  // namespace gameserver
