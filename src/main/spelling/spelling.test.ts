/*
 * Checks spelling from both ends: the answers that pages get, with real dictionaries, and the life
 * of the thread behind them, with a fake one. The first test catches the handlers that
 * installSpelling registers and calls them directly, so a question takes the whole way through
 * limits, thread, dictionary and own words. The second sends the events of a worker by hand, which
 * makes the moment of each death certain.
 */
import assert from 'node:assert/strict';
import { EventEmitter } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { Happened } from '#main/windows/happened.ts';
import type { RequestChannel } from '#shared/channels/channel.ts';
import { SPELL_LIMITS, spellingChannels } from '#shared/channels/spelling.ts';
import { dictionaryOf } from './dictionaries.ts';
import { installSpelling } from './install-spelling.ts';
import { type SpellingRequest, SpellingThread } from './spelling-thread.ts';

/** Whether this installation goes without the language’s dictionary. */
const isMissing = (language: string) =>
  /^(fr|es|it|pt|ru)/.test(language) && dictionaryOf(language) === undefined;

test('words are right or wrong by the dictionary of their language, and by the person’s own', async t => {
  // A fresh folder has no custom-dictionary.txt yet, which counts as an empty own dictionary.
  const dataFolder = mkdtempSync(join(tmpdir(), 'kestro-spelling-'));
  t.after(() => rmSync(dataFolder, { recursive: true }));
  const happened = new Happened();
  const answers = new Map<string, (question: never) => unknown>();
  installSpelling({
    messages: { answer: (channel, answer) => void answers.set(channel.name, answer as never) },
    senders: { send: () => {} },
    happened,
    dataFolder,
  });
  // Finds the handler by the channel's name, as registered above, and takes the types of question
  // and answer from the channel.
  const ask = <Question, Answer>({ name }: RequestChannel<Question, Answer>, question: Question) =>
    answers.get(name)!(question as never) as Promise<Answer>;
  const { checkWords, suggestWords, addWord } = spellingChannels;
  // A null stands for a question refused as a whole. Several words are right only by additions:
  // "redlined" because "redline" takes the endings of "outline", "Hauptstr." because it is also
  // tried as "Hauptstraße". Units are added without endings, so "mV" is right and "mVs" is not.
  const cases: [language: string, words: string[], right: boolean[] | null][] = [
    ['en-US', ['color', 'colour', 'Misteak', 'don’t'], [true, false, false, true]],
    ['en-GB', ['colour', 'color', 'exchangers'], [true, false, true]],
    ['en-GB', ['pre', 'majeure', 'redlined', 'licensors'], [true, true, true, true]],
    ['en-CA', ['colour', 'grey', 'center', 'exchangers'], [true, true, false, true]],
    ['en-US', ['café', 'cafés', 'naïve', 'déjà', 'vu', 'cafè'], [true, true, true, true, true, false]],
    ['de-CH', ['Strasse', 'gross', 'heisst', 'Straße', 'Strassen'], [true, true, true, false, true]],
    ['de-AT', ['Jänner', 'Marillen', 'Straße'], [true, true, true]],
    ['de-DE', ['Nachfristen', 'besenreine', 'sicherungshalber', 'Strasse'], [true, true, true, false]],
    ['de-DE', ['Nachhaltigkeitsbericht', 'Huas'], [true, false]],
    ['de-DE', ['Rathausplatz', 'Friedhofsgebühren', 'Rathauss'], [true, true, false]],
    ['de-DE', ['bzw', 'bzw.', 'Str.', 'Huas.'], [false, true, true, false]],
    ['de-DE', ['Hauptstr.', 'Hauptstr', 'Hauqtstr.'], [true, false, false]],
    ['en-US', ['mV', 'kPa', 'µ', 'mΩ', 'µmol', 'mVs'], [true, true, true, true, true, false]],
    ['fr-FR', ['L’homme', 'États-Unis', 'maisn'], [true, true, false]],
    ['es-MX', ['niños', 'cassa'], [true, false]],
    ['it-IT', ['dell’amico', 'perché', 'perchè'], [true, true, false]],
    ['pt-PT', ['equipa', 'relatorio'], [true, false]],
    ['ru-RU', ['отчёт', 'атчёт'], [true, false]],
    ['xx', ['word'], null],
    ['en', [], []],
    ['en', ['two words'], null],
    ['en', Array(SPELL_LIMITS.maxWords + 1).fill('word'), null],
  ];
  // Languages whose optional dictionary is not installed are passed over. The message shows three
  // words at most, as one case holds more than maxWords.
  for (const [language, words, right] of cases.filter(([language]) => !isMissing(language)))
    assert.deepEqual(await ask(checkWords, { language, words }), right, `${language} ${words.slice(0, 3)}`);
  assert.ok((await ask(suggestWords, { language: 'en', word: 'mistke' })).includes('mistake'));
  await ask(addWord, 'kestro');
  // No question is pending, so this ends a running thread. The word must still be known
  // afterwards, since own words are kept in the main process and not with the dictionaries.
  happened.cameToRest.emit();
  assert.deepEqual(await ask(checkWords, { language: 'en', words: ['Kestro', 'Kestro’s', 'kestros'] }), [
    true,
    true,
    false,
  ]);
  // The file keeps the word as it was added, without the forms that were asked about.
  assert.equal(readFileSync(join(dataFolder, 'custom-dictionary.txt'), 'utf8'), 'kestro\n');
});

/**
 * Has no `terminate`, which only `rest()` calls, and the test below never rests.
 */
class FakeThread extends EventEmitter {
  readonly asked: SpellingRequest[] = [];
  postMessage = (request: SpellingRequest) => void this.asked.push(request);
  ref() {}
  unref() {}
}

test('a thread that dies fails what it was asked; one that never came up is replaced by the main process', async () => {
  const question = { ask: 'check', language: 'en', words: ['word'] } as const;
  const started: FakeThread[] = [];
  const thread = new SpellingThread(() => {
    started.push(new FakeThread());
    return started.at(-1) as never;
  });
  // The thread starts and the question is pending before `ask` returns, so the events can follow
  // at once.
  const lost = thread.ask(question);
  // Without this message the exit would count as a thread that never came up, and the question
  // would be answered here instead of failing.
  started[0]!.emit('message', { ready: true });
  started[0]!.emit('exit', 1);
  await assert.rejects(lost, /stopped \(code 1\)/);
  const answered = thread.ask(question);
  // This second thread never said it was ready, so its pending question is settled by the main
  // process.
  started[1]!.emit('exit', 1);
  assert.deepEqual(await answered, [true]);
  assert.deepEqual(await thread.ask(question), [true]);
  // The third question started no thread: after giving up, `ask` goes straight to the main
  // process.
  assert.equal(started.length, 2);
});
