// The languages of text that dialogs offer, by names in the person's own.
import { textLanguage } from '#types/tr.ts';

const languages = [
  'en-US',
  'en-GB',
  'de-DE',
  'fr-FR',
  'es-ES',
  'it-IT',
  'nl-NL',
  'pl-PL',
  'pt-BR',
  'sv-SE',
  'ja-JP',
  'zh-CN',
];

/** Those of the text and of the person come first, unless `isOffered` leaves them out. */
export function languageChoices(
  own: string | undefined,
  isOffered: (language: string) => boolean = isKnown,
): readonly { readonly value: string; readonly label: string }[] {
  const names = new Intl.DisplayNames(textLanguage(), { type: 'language' });
  const all = new Set([...(own ? [own] : []), navigator.language, ...languages]);
  return [...all].filter(isOffered).map(value => ({ value, label: names.of(value) ?? value }));
}

/** Files may name any language. */
function isKnown(language: string): boolean {
  try {
    return Intl.getCanonicalLocales(language).length > 0;
  } catch {
    return false;
  }
}
