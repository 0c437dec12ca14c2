// The typefaces of a theme for letters that its Latin one doesn't have.
import { scriptOfLanguage } from '#drawing/text/language-script.ts';
import type { ThemeFont } from './theme-scheme.ts';

export type ScriptFaces = Omit<ThemeFont, 'latin'>;

const eastAsian = new Set(['Jpan', 'Hans', 'Hant', 'Hang', 'Yiii']);

/** The one that the theme states, else the one that it lists for the first of the languages written in such letters. */
export function scriptFace(
  { ea, cs, scripts = {} }: ScriptFaces,
  letters: 'eastAsian' | 'complex',
  languages: readonly (string | undefined)[],
): string | undefined {
  const stated = letters === 'eastAsian' ? ea : cs;
  if (stated) return stated;
  const listed = languages.flatMap(language => {
    const script = language && scriptOfLanguage(language);
    const fits = script && eastAsian.has(script) === (letters === 'eastAsian');
    return (fits && scripts[script]) || [];
  });
  return listed[0];
}
