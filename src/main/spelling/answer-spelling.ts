// What is asked about words, and the answers: on the spelling thread, or in the main process where there is none.
import { checkerOf, dictionaryOf } from './dictionaries.ts';

export type SpellingQuestion =
  | { readonly ask: 'check'; readonly language: string; readonly words: readonly string[] }
  | { readonly ask: 'suggest'; readonly language: string; readonly word: string };

export type SpellingResults = readonly boolean[] | readonly string[];

/** Some dictionaries know only the apostrophe of keyboards. */
const plain = (word: string) => word.replaceAll('’', "'");

/** Streets in German addresses: "Hauptstr." is right where "Hauptstraße" is. */
const streets = (word: string) =>
  word.endsWith('str.') ? ['straße', 'strasse'].map(street => word.replace(/str\.$/, street)) : [];

export async function answerSpelling(question: SpellingQuestion): Promise<SpellingResults> {
  const language = dictionaryOf(question.language);
  if (!language) throw new Error(`There is no dictionary for ${question.language}`);
  const checker = await checkerOf(language);
  return question.ask === 'check'
    ? question.words.map(word => [word, plain(word), ...streets(word)].some(each => checker.spell(each)))
    : checker.suggest(question.word);
}
