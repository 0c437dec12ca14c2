// The one road for every text that a person sees.

type Values = Readonly<Record<string, string | number>>;

let translations: ReadonlyMap<string, string> = new Map();

/** Sets the texts of the interface language, by their English text; an empty map means English. */
export function useTranslations(texts: ReadonlyMap<string, string>): void {
  translations = texts;
}

/** The text in the interface language, with each `{name}` replaced by its value; unknown names stay as they are. */
export function tr(text: string, values: Values = {}): string {
  const translated = translations.get(text) ?? text;
  return translated.replace(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : whole,
  );
}
