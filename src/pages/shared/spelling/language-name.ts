// Names of languages as people know them.
import { textLanguage } from '#types/tr.ts';

/** Nothing for what is no language: files may hold anything, such as "x-none". */
export function languageName(tag: string): string | undefined {
  try {
    return new Intl.DisplayNames(textLanguage(), { type: 'language' }).of(tag);
  } catch {
    return undefined;
  }
}
