// The one road for every text that a person sees.

type Values = Readonly<Record<string, string | number>>;

/**
 * The texts of the interface language, by their English text. The build puts them in, with the module that knows them in
 * a page, a worker or the main process: they must be there before the first module that has a text. Sources that run as
 * they are speak English.
 */
declare const interfaceTexts: Readonly<Record<string, string>>;

const translations = new Map(Object.entries(typeof interfaceTexts === 'undefined' ? {} : interfaceTexts));

/**
 * The text in the interface language, with each `{name}` replaced by its value; unknown names stay as they are. Where one
 * English word is several in other languages, a note behind "¦" tells which one is meant: "Book ¦to read".
 */
export function tr(text: string, values: Values = {}): string {
  return withValues(translations.get(text) ?? text.replace(/ ¦.*$/, ''), values);
}

/** A text that `tr` gave before its values were known. */
export const withValues = (text: string, values: Values): string =>
  text.replace(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : whole,
  );

/** The tag of the interface language, for lists and numbers in sentences: each table translates it, too. */
export const textLanguage = (): string => tr('en');
