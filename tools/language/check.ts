// Compares the tables of the interface languages with the texts of the sources: `node tools/language/check.ts` lists what
// has no translation yet, and what nobody uses any more.
import { type InterfaceLanguage, interfaceLanguages } from '#shared/language/interface-language.ts';
import { tablesOf, textsOf } from './tables.ts';
import { usedTexts } from './texts.ts';

/**
 * What is wrong in the tables: a text would miss a value, or name one that it never gets; or it is in two tables, and
 * needs a note that tells its meanings apart.
 */
export function faultsIn(language: InterfaceLanguage): readonly string[] {
  const known = new Map<string, string>();
  return [...tablesOf(language)].flatMap(([file, texts]) =>
    Object.entries(texts).flatMap(([text, own]) => {
      const other = known.get(text);
      known.set(text, file);
      return [
        ...(namesIn(text) === namesIn(own) ? [] : [`${file}: “${text}” has other names in braces`]),
        ...(other ? [`${file}: “${text}” is in ${other}, too`] : []),
      ];
    }),
  );
}

const namesIn = (text: string) => (text.match(/\{\w+\}/g) ?? []).sort().join(' ');

if (import.meta.main) {
  const used = usedTexts();
  for (const language of interfaceLanguages.slice(1)) {
    const texts = textsOf(language);
    const missing = [...used].filter(([text]) => !texts.has(text));
    const unused = [...texts.keys()].filter(text => !used.has(text));
    for (const [text, file] of missing) console.log(`missing  ${file}: ${JSON.stringify(text)}`);
    for (const text of unused) console.log(`unused   ${JSON.stringify(text)}`);
    for (const fault of faultsIn(language)) console.log(`wrong    ${fault}`);
    console.log(`${language}: ${missing.length} texts without a translation, ${unused.length} unused`);
  }
}
