// Channels of spelling: pages ask about words, and the main process knows the dictionaries.
import { event, request } from './channel.ts';

export const SPELL_LIMITS = { maxWords: 2000, maxLetters: 60 } as const;

const wordShape = /^\p{L}[\p{L}\p{M}'’.-]*$/u;

/** A single word as dictionaries know them: no numbers, addresses or signs. */
export const isDictionaryWord = (word: unknown): word is string =>
  typeof word === 'string' && word.length <= SPELL_LIMITS.maxLetters && wordShape.test(word);

/**
 * The forms in which a person's own dictionary may know a word: one that begins a sentence has a capital there, and what
 * belongs to somebody an ending.
 */
export function ownForms(word: string): readonly string[] {
  const bare = word.replace(/['’]s?$/, '');
  return [...new Set([word, bare].flatMap(each => [each, each.slice(0, 1).toLowerCase() + each.slice(1)]))];
}

export interface WordsInLanguage {
  /** A BCP 47 tag, as documents keep it. */
  readonly language: string;
  readonly words: readonly string[];
}

export const spellingChannels = {
  /** For each word whether it is right; null when nobody can tell, which never means a mistake. */
  checkWords: request<WordsInLanguage, readonly boolean[] | null>('spelling:check'),
  /** What was probably meant, the likeliest first. */
  suggestWords: request<{ readonly language: string; readonly word: string }, readonly string[]>(
    'spelling:suggest',
  ),
  /** Whether there is a dictionary for the language. */
  ensureLanguage: request<string, 'ready' | 'unavailable'>('spelling:language'),
  /** Adds a word to the person's own dictionary, which counts in all languages. */
  addWord: request<string, boolean>('spelling:add-word'),
  /** Tells all windows of that. */
  wordAdded: event<string>('spelling:word-added'),
};
