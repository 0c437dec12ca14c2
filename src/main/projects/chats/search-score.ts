// How well texts answer a search that a person typed: every word has to be found, whole words count most.

/** Without accents and in lower case. */
export const folded = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .toLowerCase();

const wordsOf = (text: string): readonly string[] => text.match(/[\p{L}\p{N}]+/gu) ?? [];

export const searchTerms = (query: string): readonly string[] =>
  folded(query)
    .split(/[\s/\\_.,;:-]+/)
    .filter(Boolean);

/** Texts made ready once, where many searches look at them. */
export interface PreparedTexts {
  readonly folded: readonly string[];
  readonly words: readonly string[];
}

export function preparedTexts(texts: readonly string[]): PreparedTexts {
  const all = texts.map(folded);
  return { folded: all, words: all.flatMap(wordsOf) };
}

/** From 0 to 1; 1 when nothing is asked for. */
export function scorePrepared(terms: readonly string[], texts: PreparedTexts): number {
  if (terms.length === 0) return 1;
  const scores = terms.map(term => scoreOf(term, texts));
  return scores.includes(0) ? 0 : scores.reduce((sum, score) => sum + score, 0) / terms.length;
}

export const searchScore = (query: string, texts: readonly string[]): number =>
  scorePrepared(searchTerms(query), preparedTexts(texts));

function scoreOf(term: string, { folded: texts, words }: PreparedTexts): number {
  if (words.includes(term)) return 1;
  if (words.some(word => word.startsWith(term))) return 0.75;
  if (texts.some(text => text.includes(term))) return 0.5;
  return term.length >= 3 && texts.some(text => isSubsequence(term, text)) ? 0.25 : 0;
}

function isSubsequence(term: string, text: string): boolean {
  let at = 0;
  for (const character of term) {
    at = text.indexOf(character, at) + 1;
    if (at === 0) return false;
  }
  return true;
}
