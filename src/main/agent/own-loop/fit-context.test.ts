import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ModelMessage } from 'ai';
import { fitContext, measure, portable, withCacheMarks } from './fit-context.ts';

const result = (value: object): ModelMessage =>
  ({
    role: 'tool',
    content: [{ type: 'tool-result', toolCallId: 'c', toolName: 't', output: value }],
  }) as ModelMessage;
const picture = (bytes = 3): ModelMessage =>
  result({
    type: 'content',
    value: [
      { type: 'text', text: 'slide' },
      { type: 'file', data: { type: 'data', data: 'x'.repeat(bytes / 2) }, mediaType: 'image/png' },
    ],
  });
const output = (letters: number) => result({ type: 'text', value: 'y'.repeat(letters) });

const withPictures = (messages: readonly ModelMessage[]) =>
  messages.map(message => measure([message]).pictures > 0);

test('old pictures go in whole blocks, the newest one never', () => {
  const limits = { pictureBlock: 2, pictureBytes: 1000 };
  const six = Array.from({ length: 6 }, () => picture());
  assert.deepEqual(withPictures(fitContext(six, limits)), [false, false, true, true, true, true]);
  assert.deepEqual(fitContext(six.slice(2), limits), six.slice(2));
  const heavy = [picture(), picture(800), picture(4000)];
  assert.deepEqual(withPictures(fitContext(heavy, limits)), [false, false, true]);
});

test('old tool outputs go in groups until the rest fits, then new ones but for the last', () => {
  const talk = Array.from({ length: 20 }, () => output(100));
  const sizes = (contextChars: number) =>
    fitContext(talk, { contextChars, stubChunk: 3 }).filter(message =>
      JSON.stringify(message).includes('yyy'),
    ).length;
  assert.equal(sizes(1_000_000), 20);
  assert.equal(sizes(measure(talk).text - 10), 17);
  const ofDozen = measure(fitContext(talk, { contextChars: 1, stubChunk: 3 })).text + 11 * 40;
  assert.equal(sizes(ofDozen), 12);
  assert.equal(sizes(1), 1);
});

test('files of earlier messages go where they are too much, the oldest first, those of the newest never', () => {
  const file = (data: string) => ({ type: 'file', data, mediaType: 'application/pdf' });
  const message = (...files: object[]) =>
    ({ role: 'user', content: [{ type: 'text', text: 'Read it' }, ...files] }) as ModelMessage;
  const talk = [message(file('x'.repeat(100))), output(1), message(file('x'.repeat(100))), message()];
  const kept = (messages: readonly ModelMessage[], attachedBytes?: number, contextChars?: number) =>
    withPictures(fitContext(messages, { attachedBytes, contextChars }));
  assert.deepEqual(kept(talk), [true, false, true, false]);
  assert.deepEqual(kept(talk, 200), [false, false, true, false]);
  assert.deepEqual(kept(talk, 0), [false, false, false, false]);
  assert.deepEqual(kept(talk.slice(0, 3), 0), [false, false, true]);
  assert.deepEqual(kept(talk, undefined, 10), [false, false, false, false]);
});

test('marks stand on the last message of this step and of the one before', () => {
  const marked = withCacheMarks(Array.from({ length: 5 }, () => output(1)));
  assert.deepEqual(
    marked.map(({ providerOptions }) => providerOptions !== undefined),
    [false, false, true, false, true],
  );
  assert.equal(withCacheMarks([output(1)]).length, 1);
});

test('what only one service can read stays with it', () => {
  const thought = { type: 'reasoning', text: 'hm', providerOptions: { anthropic: { signature: 's' } } };
  const said = { type: 'text', text: 'yes', providerOptions: { anthropic: {} } };
  const message = { role: 'assistant', content: [thought, said], providerOptions: {} } as ModelMessage;
  assert.deepEqual(portable([message, { role: 'user', content: 'x' }]), [
    { role: 'assistant', content: [{ type: 'text', text: 'yes' }] },
    { role: 'user', content: 'x' },
  ]);
});
