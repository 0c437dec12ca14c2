/*
 * Plays pages that send messages through the guard to a shell that is no more than a map of
 * handlers. A test registers handlers on the guarded messages, then calls the wrappers kept in the
 * map with a sender of its choice, so it sees what the guard let through. The last two tests call
 * the payload check and the restoring of staged values directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { askWhole } from '#bridge/send-chunks.ts';
import { request } from '#shared/channels/channel.ts';
import { IPC } from '#shared/channels.ts';
import { MAX_IPC_PAYLOAD_BYTES } from '#shared/payload.ts';
import type { Messages, Sender } from '#shell/shell.ts';
import { askingWindow } from './asking-window.ts';
import { CarriedQuestions } from './carried-questions.ts';
import { guardedMessages } from './guard.ts';
import { MenuStates } from './menu-states.ts';
import { assertPayload } from './payload-check.ts';
import { restoreValues } from './staged-values.ts';

/**
 * This address has no fragment while the sender's ends in #tab, so a message that gets through
 * also shows that fragments don't count.
 */
const entryUrl = 'kestro-app://app/workbench.html';
const sender = (more: Partial<Sender> = {}): Sender => ({
  window: 1,
  isMainFrame: true,
  frameAddress: `${entryUrl}#tab`,
  ...more,
});
const ping = request<unknown, unknown>('test:ping');

/**
 * `front` stays the window in front for the whole test. A test that must tell `carried` about a
 * page passes its own, since the guard otherwise makes one that nobody else can reach.
 */
function guarded(front = 1, carried = new CarriedQuestions()) {
  const handlers = new Map<string, (value: unknown, from: Sender) => unknown>();
  const keep = (channel: { name: string } | string, handler: never) =>
    void handlers.set(typeof channel === 'string' ? channel : channel.name, handler);
  const shell = { answer: keep, listen: keep, answerRead: keep } as unknown as Messages;
  const menuStates = new MenuStates(() => front);
  const pages = { isWorkbench: (window: number) => window <= 2, entryUrl };
  const messages = guardedMessages(shell, pages, menuStates, carried);
  const say = (channel: { name: string }, value: unknown, from = sender()) =>
    handlers.get(channel.name)!(value, from);
  // The guard's wrapper for a read takes the sender as its first argument, the others take it
  // second.
  return { messages, menuStates, say, read: (from: Sender) => handlers.get('read')!(from, from) };
}

test('only the main frame of a workbench page is heard', async () => {
  const { messages, say, read } = guarded();
  const heard: unknown[] = [];
  messages.answer(ping, () => askingWindow());
  messages.listen(IPC.menuClicked, message => void heard.push(message));
  messages.answerRead('read', () => 'text');
  assert.equal(await say(ping, { a: 1 }), 1);
  say(IPC.menuClicked, { id: 'a' });
  assert.equal(await read(sender()), 'text');
  for (const [stranger, refusal] of [
    [sender({ window: 3 }), /Untrusted IPC sender/],
    [sender({ isMainFrame: false }), /Untrusted IPC sender/],
    [sender({ frameAddress: 'kestro-app://app/other.html' }), /Untrusted IPC page/],
  ] as const) {
    await assert.rejects(async () => say(ping, {}, stranger), refusal);
    say(IPC.menuClicked, { id: 'b' }, stranger);
    assert.equal(await read(stranger), '');
  }
  assert.deepEqual(heard, [{ id: 'a' }]);
});

test('a question of any size arrives whole, and what never ends goes with its page', async () => {
  const carried = new CarriedQuestions();
  const { messages, say } = guarded(1, carried);
  const heard: unknown[] = [];
  messages.answer(ping, question => void heard.push(question));
  const ask = askWhole((channel, question) => Promise.resolve(say(channel, question)) as Promise<never>);
  const photos = [33, 34].map(mib => new Uint8Array(mib * 2 ** 20).fill(mib));
  const questions = photos.map(photo => ({
    files: { 'a.png': photo },
    text: 'x'.repeat(100_000),
    main: 'a',
  }));
  await Promise.all(questions.map(question => ask(ping, question)));
  const told = heard as typeof questions;
  for (const [index, question] of questions.entries()) {
    // The photos are compared as buffers and then replaced by 0, which spares deepEqual millions
    // of elements. Going by index also requires the questions to be heard in the order they were
    // asked.
    assert.equal(Buffer.compare(told[index]!.files['a.png'], question.files['a.png']), 0);
    assert.deepEqual({ ...told[index], files: 0 }, { ...question, files: 0 });
  }

  const chunk = { docId: '', upload: 'u', offset: 0, total: 9, chunk: Uint8Array.of(1) };
  await say(IPC.questionChunk, chunk);
  // One byte of nine has come, so the upload is still open when the page leaves; the chunk at
  // offset 1 would have been its next.
  carried.pageLeft(1);
  // The chunk handler throws synchronously; the async function turns that into the rejection that
  // assert.rejects waits for.
  await assert.rejects(async () => say(IPC.questionChunk, { ...chunk, offset: 1 }), /interrupted/);
});

test('a synchronous read that fails answers an empty text', async () => {
  const { messages, read } = guarded();
  messages.answerRead('read', () => Promise.reject(new Error('no clipboard')));
  assert.equal(await read(sender()), '');
});

test('only the window in front changes the menu; another one does when it comes forward', () => {
  const { messages, menuStates, say } = guarded(1);
  const applied: boolean[] = [];
  messages.listen(IPC.menuSaveEnabled, enabled => void applied.push(enabled));
  say(IPC.menuSaveEnabled, true);
  say(IPC.menuSaveEnabled, true, sender({ window: 2 }));
  // This replaces window 2's earlier report instead of joining it, so `applyOf(2)` adds a single
  // false.
  say(IPC.menuSaveEnabled, false, sender({ window: 2 }));
  assert.deepEqual(applied, [true]);
  menuStates.applyOf(2);
  assert.deepEqual(applied, [true, false]);
  menuStates.forget(2);
  menuStates.applyOf(2);
  assert.equal(applied.length, 2);
});

test('payloads are bounded plain data', () => {
  const twice = { a: 1 };
  assertPayload([
    { left: twice, right: twice, bytes: new Uint8Array(3), none: undefined, list: [null, true] },
  ]);
  const cyclic: Record<string, unknown> = {};
  cyclic.self = [cyclic];
  // 33 arrays around a 1: the arguments are at depth 0, the arrays at 1 to 33, the number at 34.
  const deep = Array.from({ length: 33 }).reduce<unknown>(inner => [inner], 1);
  // JSON.parse makes `__proto__` an own key, where an object literal would set the prototype. The
  // last payload fills the byte limit exactly, and the two bytes counted for 'a' exceed it.
  for (const [payload, refusal] of [
    [cyclic, /Cyclic/],
    [new Float32Array(1), /plain data/],
    [new Date(), /plain data/],
    [1n, /plain data/],
    [Number.NaN, /number/],
    [{ a: { constructor: 1 } }, /key/],
    [JSON.parse('{"__proto__": 1}'), /key/],
    [deep, /complex/],
    [new Array(2_000_001).fill(0), /complex/],
    [[new Uint8Array(MAX_IPC_PAYLOAD_BYTES), 'a'], /large/],
  ] as const)
    assert.throws(() => assertPayload([payload]), refusal);
});

test('staged values reach only the nulls of their own message', () => {
  const utf8 = (text: string) => new TextEncoder().encode(text);
  const entry = (path: unknown[], kind: string, length: number) => ({ path, kind, length });
  const shell = { a: [null, { b: null }], c: 1 };
  // The ä takes two bytes in UTF-8, so the first entry covers bytes 0 and 1 and the JSON the seven
  // after them.
  restoreValues(shell, [entry(['a', 0], 'string', 2), entry(['a', 1, 'b'], 'json', 7)], utf8('ä{"x":1}'));
  assert.deepEqual(shell, { a: ['ä', { b: { x: 1 } }], c: 1 });
  // Lengths 1 and 3 leave a byte over or run past the two of 'xy'. The JSON with `__proto__` is 21
  // bytes long: cut at 20 it doesn't parse, whole it fails on its key. 1e999 parses to Infinity.
  for (const [staged, text] of [
    [[entry(['c'], 'string', 1)], 'x'],
    [[entry(['__proto__', 'x'], 'string', 1)], 'x'],
    [[entry(['n'], 'string', 1)], 'xy'],
    [[entry(['n'], 'string', 3)], 'xy'],
    [[entry(['n'], 'json', 20)], '{"a":{"__proto__":1}}'],
    [[entry(['n'], 'json', 21)], '{"a":{"__proto__":1}}'],
    [[entry(['n'], 'json', 5)], '1e999'],
    [[entry(['n'], 'json', 1)], '{'],
    [[entry([], 'json', 1)], '1'],
    [{ length: 0 }, ''],
  ] as const)
    assert.throws(() => restoreValues({ n: null, c: 1 }, staged, utf8(text)), /Invalid staged values/);
  assert.throws(
    () => restoreValues({ n: null }, [entry(['n'], 'string', 1)], new Uint8Array([0xff])),
    /Invalid/,
  );
});
