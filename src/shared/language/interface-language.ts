// The languages that the window speaks. Each has a folder of tables here, by room: English text to its own.

/** By language, as the table of the built application is called. */
export const interfaceLanguages = ['en', 'de'] as const;

export type InterfaceLanguage = (typeof interfaceLanguages)[number];

/** The one that serves a person whose language has this tag: English where there is none for it. */
export function interfaceLanguage(tag: string): InterfaceLanguage {
  const language = tag.toLowerCase().split(/[-_]/, 1)[0];
  return interfaceLanguages.find(each => each === language) ?? 'en';
}
