/*
 * Pins down how a chat is shortened and streamed for pages, and how a message carries the document
 * beside it. Each test calls the functions directly with small literals and compares whole
 * answers. The strict assert matters: `equal` on objects asks for the very same object, while
 * `deepEqual` compares contents.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { documentOf, withDocument, withoutDocument } from './document-line.ts';
import type { AssistantItem, ToolItem } from './items.ts';
import { failureReason, itemEvent, VIEW_TEXT, viewItem } from './view-item.ts';

const step = (more: Partial<ToolItem>): ToolItem => ({
  id: 't',
  type: 'tool',
  name: 'read',
  input: { path: 'a' },
  status: 'done',
  ...more,
});

test('pages get steps without results and long texts', () => {
  const short = step({});
  // Nothing was cut and there is no result, so the same object comes back, not a copy.
  assert.equal(viewItem(short), short);
  const long = 'x'.repeat(VIEW_TEXT + 1);
  // The cut reaches texts inside nested lists, and the number beside them survives. The result
  // goes because the step didn't fail.
  assert.deepEqual(viewItem(step({ input: { edits: [{ text: long, at: 3 }] }, result: 'all' })), {
    ...short,
    input: { edits: [{ text: `${long.slice(0, VIEW_TEXT)}…`, at: 3 }] },
    partial: true,
  });
  // A result of blank lines yields no reason, so the field is left out.
  assert.equal((viewItem(step({ status: 'error', result: ' \n \n' })) as ToolItem).result, undefined);
});

test('a failure is told by its first line, without what programs put around it', () => {
  // Each key is a raw result, each value its reason. The second case fixes the order of stripping:
  // “MCP error” is looked for before “Error:” goes, so it stays.
  const cases: Readonly<Record<string, string | undefined>> = {
    '\n  MCP error -32602: No such sheet: {\n more': 'No such sheet',
    'Error: MCP error 5: x': 'MCP error 5: x',
    'AI_InvalidToolInputError: Invalid input for tool run_script: x':
      'The agent asked for it in a wrong way.',
    'edits[0] (replace_text): “one” isn’t there.': '“one” isn’t there.',
    'operations[2]: There is no edit “slide.add”. There are: a, b': 'The agent asked for it in a wrong way.',
    'operations[0].change.elements.axis:0 has no field “size”, only format':
      'The agent asked for it in a wrong way.',
    'edits[0] (mark_entry): mark_entry.everywhere must be a string — no changes were saved.':
      'The agent asked for it in a wrong way.',
    'https://a.b/?c: The user did not allow this call. Do without it.': 'You didn’t allow it.',
    ' \n ': undefined,
  };
  for (const [result, reason] of Object.entries(cases)) assert.equal(failureReason(result), reason, result);
});

test('a reply that grows goes as what came behind it', () => {
  const sent = new Map<string, string>();
  const place = { workspaceId: 'w', chatId: 'c' };
  const reply = (text: string): AssistantItem => ({ id: 'r', type: 'assistant', text });
  // The calls share `sent`, so their order counts: “one 2” continues “one” at 3, but “other”
  // doesn't continue “one 2” and goes whole.
  const events = ['one', 'one 2', 'other'].map(text => itemEvent(place, reply(text), sent));
  assert.deepEqual(events, [
    { ...place, op: 'upsert', item: reply('one') },
    { ...place, op: 'append', itemId: 'r', at: 3, text: ' 2' },
    { ...place, op: 'upsert', item: reply('other') },
  ]);
});

test('the document beside a message is found at its end alone', () => {
  // The quotes in the path show that it survives being written as JSON and read back.
  const text = withDocument('Shorten it', 'reports/"Q3".docx');
  assert.equal(documentOf(text), 'reports/"Q3".docx');
  assert.equal(withoutDocument(text), 'Shorten it');
  assert.equal(documentOf('Open document: "a"\nand more'), undefined);
});
