// Answers pages that ask about words.
import { join } from 'node:path';
import type { Happened } from '#main/windows/happened.ts';
import type { Senders } from '#main/windows/send.ts';
import { isDictionaryWord, SPELL_LIMITS, spellingChannels } from '#shared/channels/spelling.ts';
import type { Messages } from '#shell/shell.ts';
import { dictionaryOf } from './dictionaries.ts';
import { OwnWords } from './own-words.ts';
import { SpellingThread } from './spelling-thread.ts';

/**
 * Asks for just the methods used here, so that plain objects can stand in for the shell and the
 * windows.
 */
export interface SpellingHost {
  readonly messages: Pick<Messages, 'answer'>;
  readonly senders: Pick<Senders, 'send'>;
  readonly happened: Pick<Happened, 'cameToRest'>;
  readonly dataFolder: string;
}

export function installSpelling({ messages, senders, happened, dataFolder }: SpellingHost): void {
  const thread = new SpellingThread();
  // Frees the memory of the loaded dictionaries, at the price of loading them again for the next
  // question.
  happened.cameToRest.subscribe(() => thread.rest());
  const own = new OwnWords(join(dataFolder, 'custom-dictionary.txt'));

  messages.answer(spellingChannels.ensureLanguage, async tag =>
    typeof tag === 'string' && dictionaryOf(tag) ? 'ready' : 'unavailable',
  );
  messages.answer(spellingChannels.checkWords, async ({ language, words }) => {
    const isAnswerable = dictionaryOf(String(language)) && Array.isArray(words);
    // One unfit word refuses the whole question: null says that nothing was checked, which differs
    // from a list of false.
    if (!isAnswerable || words.length > SPELL_LIMITS.maxWords || !words.every(isDictionaryWord)) return null;
    if (words.length === 0) return [];
    try {
      const right = (await thread.ask({ ask: 'check', language, words })) as readonly boolean[];
      // Results come in the order of the words, so `at` finds the word again. The own dictionary
      // is asked only about words that the other rejects. Without `await` here, a failed read of
      // its file would slip past the catch below.
      return await Promise.all(right.map(async (isRight, at) => isRight || own.has(words[at]!)));
    } catch (error) {
      console.error('[spelling] Words could not be checked:', error);
      return null;
    }
  });
  messages.answer(spellingChannels.suggestWords, async ({ language, word }) => {
    if (!dictionaryOf(String(language)) || !isDictionaryWord(word)) return [];
    return (await thread.ask({ ask: 'suggest', language, word })) as readonly string[];
  });
  messages.answer(spellingChannels.addWord, async word => {
    if (!isDictionaryWord(word)) return false;
    await own.add(word);
    // Sent once the word is stored, so that a page which checks again at this news finds it right.
    senders.send(spellingChannels.wordAdded, word);
    return true;
  });
}
