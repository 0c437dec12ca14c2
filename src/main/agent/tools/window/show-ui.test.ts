/*
 * Runs the handler of the form tool with a `showForm` that collects what it is given. Three sound
 * forms check which of the two instructions the agent gets, to end its turn or to go on, and a
 * faulty one checks that all problems come back in one error.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Json } from '#shared/chat/items.ts';
import { showUiTool } from './show-ui.ts';

test('a sound form is shown and its answer announced; of another one every fault is told', async () => {
  const shown: Json[] = [];
  const { handler } = showUiTool({ showForm: block => void shown.push(block) });
  const ask = async (root: Record<string, unknown>) => {
    const { content, isError = false } = await handler({ root }, {});
    const [part] = content;
    return { isError, text: part?.type === 'text' ? part.text : '' };
  };
  const input = { type: 'TextInput', label: 'Name' };
  const send = { type: 'Button', label: 'Yes', action: { type: 'send', text: 'Yes, do it' } };
  assert.match(
    (await ask({ type: 'Form', children: [input] })).text,
    /next message \(the values.+End your turn now/,
  );
  assert.match(
    (await ask({ type: 'Stack', children: [send] })).text,
    /as their next message\. End your turn/,
  );
  assert.match((await ask({ type: 'Text', text: 'Done' })).text, /Continue \(or finish\)/);
  assert.equal(shown.length, 3);
  const bad = await ask({
    type: 'Form',
    children: [{ type: 'Choice', label: ' ', options: [] }, { type: 'Video' }, { ...input, color: 'red' }],
  });
  assert.ok(bad.isError);
  // Five pieces are the heading and four problems: the blank label, the empty options, the unknown
  // type and the unknown property.
  assert.equal(bad.text.split('\n- ').length, 5, bad.text);
  // Still three: the faulty form never reached `showForm`.
  assert.equal(shown.length, 3);
});
