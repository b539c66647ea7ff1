// Each page has an article for each language. The game names its own in the address; other visitors get their browser's.
const names = {English: "en", ChineseSimplified: "zh-CN", ChineseTraditional: "zh-TW", Russian: "ru", Spanish: "es",
               Indonesian: "id", Vietnamese: "vi", Thai: "th"};
const articles = [...document.querySelectorAll("article")];
const asked = [names[new URLSearchParams(location.search).get("language")], ...navigator.languages, "en"].filter(Boolean);
const find = language => articles.find(one => one.lang === language) ??
                         articles.find(one => one.lang.startsWith(language.slice(0, 2)));
const shown = asked.map(find).find(Boolean) ?? articles[0];
for (const one of articles) one.hidden = one !== shown;
document.documentElement.lang = shown.lang;
