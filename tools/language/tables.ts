// The tables of the interface languages, as they stand in `src/shared/language`.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { InterfaceLanguage } from '#shared/language/interface-language.ts';
import { root } from '#tools/install.mjs';

const folders: Readonly<Partial<Record<InterfaceLanguage, string>>> = { de: 'german' };

/** Each table of a language: its file, and English text to its own. */
export function tablesOf(language: InterfaceLanguage): ReadonlyMap<string, Readonly<Record<string, string>>> {
  const folder = folders[language];
  const files = folder ? globSync(`src/shared/language/${folder}/*.json`, { cwd: root }).sort() : [];
  return new Map(files.map(file => [file, JSON.parse(readFileSync(join(root, file), 'utf8'))]));
}

/** All texts of a language in one table. */
export const textsOf = (language: InterfaceLanguage): ReadonlyMap<string, string> =>
  new Map([...tablesOf(language).values()].flatMap(table => Object.entries(table)));
