// In which script a language is written, as themes name scripts.

const scripts = new Map<string, string | undefined>();

/** The script that a language is written in, by the names that themes use. */
export function scriptOfLanguage(language: string): string | undefined {
  if (!scripts.has(language)) scripts.set(language, likelyScript(language));
  return scripts.get(language);
}

/** The usual languages by their scripts. The platform knows all, but takes long to load what it knows. */
const usual: Readonly<Record<string, string>> = {
  Latn: 'en de fr es it pt nl sv da nb nn no fi is pl cs sk hu ro hr sl tr id ca',
  Arab: 'ar fa ur',
  Cyrl: 'ru uk bg',
  Deva: 'hi mr',
  Grek: 'el',
  Hang: 'ko',
  Hans: 'zh zh-CN zh-SG',
  Hant: 'zh-TW zh-HK zh-MO',
  Hebr: 'he',
  Jpan: 'ja',
  Thai: 'th',
};
const scriptsOfUsual = new Map(
  Object.entries(usual).flatMap(([script, languages]) =>
    languages.split(' ').map(language => [language, script] as const),
  ),
);

function likelyScript(language: string): string | undefined {
  const region = /^([a-z]{2})-[A-Z]{2}$/.exec(language)?.[1];
  const known = scriptsOfUsual.get(language) ?? (region && scriptsOfUsual.get(region));
  if (known) return known;
  try {
    const script = new Intl.Locale(language).maximize().script;
    return script === 'Kore' ? 'Hang' : script;
  } catch {
    return undefined;
  }
}
