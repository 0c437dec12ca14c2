// What this window knows about words. Editors ask while they paint, so answers are there at once or come later.

import { kestro } from '#bridge/kestro.ts';
import { settings } from '#pages/shared/settings/settings.ts';
import { ownForms, SPELL_LIMITS } from '#shared/channels/spelling.ts';
import { IPC } from '#shared/channels.ts';

interface WordInLanguage {
  readonly word: string;
  /** The word with the full stop behind it: one of both has to be right. */
  readonly abbreviation?: string;
  readonly language: string;
}

/** Words that come up within this time are asked for together. */
const gatherMs = 40;
/** After a failure nobody is asked for a while. */
const restMs = 30_000;

class Speller {
  /** By language: whether the word is right. */
  readonly #known = new Map<string, Map<string, boolean>>();
  readonly #asked = new Map<string, Set<string>>();
  readonly #unavailable = new Set<string>();
  readonly #ignored = new Set<string>();
  readonly #listeners = new Set<() => void>();
  #judged = new WeakMap<readonly WordInLanguage[], readonly WordInLanguage[]>();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #restsUntil = 0;
  #listens = false;

  constructor() {
    settings.subscribe(() => this.#tell());
  }

  /** Tells when other words are to get a line. Answers how to stop that. */
  onNews(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  }

  /**
   * Whether a word gets a line. False also for one of which nothing is known yet: that is asked for, and told as news.
   */
  isMisspelt(word: WordInLanguage): boolean {
    if (settings.state().marksMistakes === false) return false;
    const isRight = this.isRight(word);
    if (isRight === undefined) this.#ask(word);
    return isRight === false;
  }

  /** Those that get a line. A list of which all is known is looked through once: editors ask at each painting. */
  marked<Word extends WordInLanguage>(words: readonly Word[]): readonly Word[] {
    const judged = this.#judged.get(words);
    if (judged) return judged as readonly Word[];
    const wrong = words.filter(word => this.isMisspelt(word));
    const isKnown = words.every(word => this.isRight(word) !== undefined);
    if (isKnown) this.#judged.set(words, wrong);
    return wrong;
  }

  /** Nothing for a word of which nothing is known. */
  isRight({ language, word, abbreviation }: WordInLanguage): boolean | undefined {
    if (this.#isIgnored(word)) return true;
    const known = this.#known.get(language);
    const isRight = known?.get(word);
    return isRight === false && abbreviation ? known?.get(abbreviation) : isRight;
  }

  /** Whether any of them is wrong; waits until that is known. */
  async misspelt(language: string, words: readonly string[]): Promise<ReadonlySet<string>> {
    const unknown = words.filter(word => this.#known.get(language)?.has(word) !== true);
    for (let at = 0; at < unknown.length; at += SPELL_LIMITS.maxWords)
      await this.#learn(language, unknown.slice(at, at + SPELL_LIMITS.maxWords));
    const known = this.#known.get(language);
    return new Set(words.filter(word => !this.#isIgnored(word) && known?.get(word) === false));
  }

  #isIgnored(word: string): boolean {
    return this.#ignored.size > 0 && ownForms(word).some(form => this.#ignored.has(form));
  }

  /** The languages that came up in this window and have no dictionary. */
  get unchecked(): ReadonlySet<string> {
    return this.#unavailable;
  }

  /** Whether there is a dictionary. */
  async knows(language: string): Promise<boolean> {
    return (await kestro().request(IPC.ensureLanguage, language)) === 'ready';
  }

  suggestions(language: string, word: string): Promise<readonly string[]> {
    return kestro().request(IPC.suggestWords, { language, word });
  }

  /** In this window, until it is closed. */
  ignore(word: string): void {
    this.#ignored.add(word);
    this.#tell();
  }

  async add(word: string): Promise<void> {
    await kestro().request(IPC.addWord, word);
    this.ignore(word);
  }

  #ask({ language, word, abbreviation }: WordInLanguage): void {
    if (this.#unavailable.has(language) || performance.now() < this.#restsUntil) return;
    const words = this.#asked.get(language) ?? new Set();
    this.#asked.set(language, words.add(word));
    if (abbreviation) words.add(abbreviation);
    this.#timer ??= setTimeout(() => void this.#answerAsked(), gatherMs);
  }

  async #answerAsked(): Promise<void> {
    const asked = [...this.#asked];
    this.#asked.clear();
    try {
      const found = await Promise.all(asked.map(([language, words]) => this.misspelt(language, [...words])));
      // Right words change nothing that shows.
      if (found.some(({ size }) => size > 0)) this.#tell();
    } catch (error) {
      console.error('[spelling] Words could not be checked:', error);
      this.#restsUntil = performance.now() + restMs;
    } finally {
      const isMoreAsked = this.#asked.size > 0;
      this.#timer = isMoreAsked ? setTimeout(() => void this.#answerAsked(), gatherMs) : undefined;
    }
  }

  async #learn(language: string, words: readonly string[]): Promise<void> {
    this.#listen();
    if (this.#unavailable.has(language) || words.length === 0) return;
    const right = await kestro().request(IPC.checkWords, { language, words });
    if (!right) {
      if (await this.knows(language)) this.#restsUntil = performance.now() + restMs;
      else this.#unavailable.add(language);
      return;
    }
    const known = this.#known.get(language) ?? new Map<string, boolean>();
    this.#known.set(language, known);
    for (const [at, word] of words.entries()) known.set(word, right[at]!);
  }

  /** Words that another window adds are right here, too. */
  #listen(): void {
    if (this.#listens) return;
    this.#listens = true;
    kestro().on(IPC.wordAdded, word => this.ignore(word));
  }

  #tell(): void {
    this.#judged = new WeakMap();
    for (const listener of this.#listeners) listener();
  }
}

export const speller = new Speller();

/** The first word of the list that is wrong; waits until that is known. */
export async function firstMisspelt<Word extends WordInLanguage>(
  words: readonly Word[],
): Promise<Word | undefined> {
  const byLanguage = Array.from(Map.groupBy(words, ({ language }) => language));
  const wrong = new Map(
    await Promise.all(
      byLanguage.map(async ([language, own]) => {
        const found = await speller.misspelt(
          language,
          own.flatMap(({ word, abbreviation = word }) => [word, abbreviation]),
        );
        return [language, found] as const;
      }),
    ),
  );
  return words.find(({ word, abbreviation = word, language }) =>
    [word, abbreviation].every(each => wrong.get(language)?.has(each)),
  );
}
