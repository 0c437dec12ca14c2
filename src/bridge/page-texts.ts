// The texts of the interface language for a page or one of its workers. The build has every bundle of a page load this
// before the first text is looked up: many are while modules load, and a table that comes later would be too late.
import { interfaceLanguage } from '#shared/language/interface-language.ts';

const host = globalThis as unknown as {
  readonly kestro?: { readonly uiLocale: string };
  /** A worker is named after the language. */
  readonly name?: string;
};

export const pageLanguage = interfaceLanguage(host.kestro?.uiLocale ?? host.name ?? 'en');

export const interfaceTexts = textsOf(pageLanguage);

function textsOf(language: string): Readonly<Record<string, string>> {
  if (language === 'en') return {};
  const call = new XMLHttpRequest();
  // Only a call that is waited for comes before the next module.
  call.open('GET', new URL(`/language/${language}.json`, location.href), false);
  call.send();
  return call.status === 200 ? JSON.parse(call.responseText) : {};
}
