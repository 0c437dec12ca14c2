// Settles the language of the interface for this run, before any code that has texts is loaded.
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { interfaceLanguage } from '#shared/language/interface-language.ts';
import { languageTag } from '#shell/desktop/language-tag.ts';

/** `built` is the folder of the built application. Threads find the table where the main process does. */
export function chooseLanguage(dataFolder: string, built: string): void {
  const language = interfaceLanguage(chosenTag(dataFolder) ?? languageTag());
  const file = join(built, 'pages', 'language', `${language}.json`);
  if (existsSync(file)) process.env.KESTRO_TEXTS = file;
  else delete process.env.KESTRO_TEXTS;
}

/** Read by itself: all that belongs to the settings would load texts. */
function chosenTag(dataFolder: string): string | undefined {
  try {
    const { uiLocale } = JSON.parse(readFileSync(join(dataFolder, 'settings.json'), 'utf8'));
    return typeof uiLocale === 'string' && uiLocale ? uiLocale : undefined;
  } catch {
    return undefined;
  }
}
