/*
 * Checks how waiting turns get their slots, what a closed or cut-off turn leaves for the chat and
 * the model, and which pictures a project gives out. The slot tests start turns through one helper
 * that notes names as slots are granted, and let the event loop come round before they look at
 * those names. The transcript tests build short lists of chat items by hand and compare what the
 * functions make of them. The picture test works in a real temporary folder, because links and
 * paths outside the project can't be told from names alone.
 */
import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { ChatItem } from '#shared/chat/items.ts';
import { AgentSlots } from './agent-slots.ts';
import { closingItems, continuation, lastTurnNote, recapOf } from './turn-ends.ts';
import { readWorkspaceImage } from './workspace-image.ts';

/**
 * setImmediate fires after the promise callbacks that are already queued, so grants made before
 * this call have reached `got` when it resolves.
 */
const settled = () => new Promise(turn => setImmediate(turn));

/** Starts turns that wait, and tells who got a slot so far. */
function waitingTurns(slots: AgentSlots) {
  // Filled in the order in which slots are granted, which may differ from the order of the starts.
  const got: string[] = [];
  const start = (name: string, first = false) => {
    const stop = new AbortController();
    // Not awaited, since a turn without a slot would hold up the test. An empty answer adds no
    // name, so a turn that was stopped while it waited leaves no trace in `got`.
    void slots.acquire(stop.signal, first).then(slot => slot && got.push(name));
    return stop;
  };
  return { got, start };
}

test('turns get slots in their order, and those back from the person go first', async () => {
  const slots = new AgentSlots(() => 1);
  const { got, start } = waitingTurns(slots);
  for (const name of ['running', 'second', 'third']) start(name);
  // Started last, yet expected straight after 'running', because `first` puts it ahead of 'second'
  // and 'third'.
  start('back', true);
  await settled();
  assert.deepEqual(got, ['running']);
  // One slot is free at a time, so each release lets exactly one of the three waiting turns in.
  // The pause after it lets that turn be noted before the next release.
  for (let turn = 0; turn < 3; turn++) {
    slots.release();
    await settled();
  }
  assert.deepEqual(got, ['running', 'back', 'second', 'third']);
});

test('a turn that is stopped as its slot comes free leaves it to the next one', async () => {
  const slots = new AgentSlots(() => 1);
  const { got, start } = waitingTurns(slots);
  start('running');
  const stopped = start('stopped');
  start('next');
  await settled();
  // The release and the stop follow each other without a pause. The stop thus comes when the slot
  // is already free, but before the waiting turn could run on with it.
  slots.release();
  stopped.abort();
  await settled();
  assert.deepEqual(got, ['running', 'next']);
});

test('a raised limit starts as many as there is room for', async () => {
  let limit = 1;
  const slots = new AgentSlots(() => limit);
  const { got, start } = waitingTurns(slots);
  for (const name of ['1', '2', '3', '4', '5']) start(name);
  limit = 3;
  // No slot was released, so waiting turns have to be told to look at the limit again. With one
  // turn running and a limit of 3 there is room for two more, and '4' and '5' go on waiting.
  slots.wake();
  await settled();
  assert.deepEqual(got, ['1', '2', '3']);
});

const asked: ChatItem = { id: 'u', type: 'user', text: 'Add the figures' };
/**
 * A running call unless `more` says otherwise, as its fields come last and win. The cast is needed
 * because the compiler can't check the fields of a plain object.
 */
const tool = (id: string, more: object): ChatItem =>
  ({ id, type: 'tool', name: 'read', input: {}, status: 'running', ...more }) as ChatItem;

test('a turn closes with its open tools interrupted and a result', () => {
  const items = [
    asked,
    tool('a', { status: 'done', result: 'x' }),
    tool('b', {}),
    tool('c', { result: 'part' }),
  ];
  // The finished call 'a' isn't repeated among the closing items. 'b' has no result and gets the
  // stock text, 'c' keeps the part it had, and `at: 7` makes the id 'result-7'.
  const end = { at: 7, durationMs: 5, changes: [], stopped: true };
  assert.deepEqual(closingItems(items, end), [
    tool('b', { status: 'interrupted', result: 'Interrupted.' }),
    tool('c', { status: 'interrupted', result: 'part' }),
    { id: 'result-7', type: 'result', durationMs: 5, changes: [], stopped: true },
  ]);
  assert.deepEqual(closingItems(items, { ...end, unstarted: true }), []);
});

test('a model hears that its last turn was undone or cut off', () => {
  const result = {
    id: 'r',
    type: 'result',
    durationMs: 1,
    changes: [{ path: 'a.docx', kind: 'changed' }],
  } as const;
  // A turn that changed a file but ended normally needs no note.
  assert.equal(lastTurnNote([asked, result]), undefined);
  assert.match(lastTurnNote([asked, { ...result, undone: true }, asked])!, /undone .*a\.docx/);
  // The last result decides: an undone turn isn't mentioned any more once another turn has ended
  // after it.
  assert.equal(lastTurnNote([asked, { ...result, undone: true }, asked, result]), undefined);
  const script = tool('s', { name: 'run_script', status: 'interrupted' });
  const stopped = lastTurnNote([asked, script, { ...result, stopped: true }, asked]);
  assert.match(stopped!, /stopped your last turn\. .*did not end: run_script\. .*stay so: a\.docx/);
  // The result itself is neither stopped nor interrupted. The error inside the turn is what makes
  // it count as cut off, since its id doesn't start with 'server-'.
  const failure: ChatItem = { id: 'e', type: 'error', message: '' };
  assert.match(lastTurnNote([asked, failure, { ...result, changes: [] }])!, /cut off\. It had changed no/);
});

test('a recap tells the last dozen messages, long ones cut', () => {
  assert.equal(recapOf([tool('a', {})]), '');
  // Of messages 0 to 19 the last twelve are 8 to 19, and with the heading and the closing line
  // that makes 14 parts. Message 18 stands at 1 + (18 - 8) = 11. The tool call added at the end
  // takes none of the twelve places.
  const talk = Array.from({ length: 20 }, (_, at): ChatItem => {
    return {
      id: `${at}`,
      type: at % 2 ? 'assistant' : 'user',
      text: at === 18 ? 'x'.repeat(2000) : `text ${at}`,
    };
  });
  const told = recapOf([...talk, tool('t', {})]).split('\n\n');
  assert.equal(told.length, 14);
  assert.equal(told[1], 'User: text 8');
  assert.equal(told[11], `User: ${'x'.repeat(1500)}…`);
});

test('a chat goes on where it was cut off', () => {
  const approval = (tool: string, status: string) =>
    ({ id: tool, type: 'approval', server: 'mail', tool, status }) as ChatItem;
  // Name, items, whether the model's session still exists, the expected text, and whether the
  // request goes again unchanged. Without a text, no continuation is expected.
  const cases: readonly [string, readonly ChatItem[], boolean, RegExp | undefined, boolean?][] = [
    ['nobody asked', [tool('a', {})], true, undefined],
    ['it never began', [asked, { id: 'e', type: 'error', message: '' }], true, /^Add the figures$/, true],
    ['the session is gone', [asked, tool('a', {})], false, /^Add the figures$/, true],
    [
      'calls waited for the person',
      [asked, approval('send', 'pending'), approval('list', 'allowed'), approval('read', 'cancelled')],
      true,
      /^You were interrupted while working on this request: "Add the figures"\. .*run: send \(mail\), read \(mail\)\. .* Continue where you left off\.$/,
      false,
    ],
  ];
  for (const [name, items, hasSession, text, resend] of cases) {
    const next = continuation(items, hasSession);
    if (!text) assert.equal(next, undefined, name);
    else {
      assert.match(next!.text, text, name);
      assert.equal(next!.resend, resend, name);
    }
  }
});

test('a form shows pictures of its project only', async t => {
  const folder = mkdtempSync(join(tmpdir(), 'kestro-pictures-'));
  t.after(() => rmSync(folder, { recursive: true }));
  const root = join(folder, 'project');
  mkdirSync(root);
  for (const path of ['project/a.png', 'project/a.txt', 'b.png']) writeFileSync(join(folder, path), 'x');
  // The link lies in the project but leads to a file outside, so it must be refused although its
  // own path looks right.
  symlinkSync(join(folder, 'b.png'), join(root, 'link.png'));
  // The one byte 'x' is 'eA==' in base64. The content is no real picture: the type comes from the
  // file's extension.
  assert.equal(await readWorkspaceImage(root, 'a.png'), 'data:image/png;base64,eA==');
  for (const other of ['a.txt', '../b.png', 'link.png', 'none.png', ''])
    assert.equal(await readWorkspaceImage(root, other), null, other);
});
