/*
 * Checks that the outline's rows run ahead of the document and that the document catches up in the
 * same order. The outline works on a real presentation in memory through a host that applies each
 * edit after a short delay. Between a call and its `await`, `told` therefore shows what a person
 * sees while `facts` still gives the older state. The last test needs no document: it feeds single
 * keys to `rowKey`.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import type { DiagramEdit } from '#smartart/edit/diagram-edit.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import { slideFile } from '#test-support/office-file.ts';
import { OutlineRows } from './outline-rows.ts';
import { type OutlineRow, rowKey } from './row-keys.ts';

const at = { slideIndex: 0 } as const;

/** A diagram whose document answers late, and the row that has the keyboard. */
function opened(...texts: string[]) {
  const builder = PptxBuilder.fromBuffer(slideFile(['']));
  const box = { left: 0, top: 0, width: 600, height: 400 };
  const items = texts.map(text => ({ level: 0, text }));
  const insert = { type: 'smartart.insert', ...at, frameId: '7', box, items } as const;
  runBatch(builder, [{ ...insert, layoutId: 'urn:kestro:diagrams:blocks' }]);
  // Parsed anew at each call, so it tells only of edits that were already applied.
  const facts = () => parsePptx(builder.parts).slides[0]!.shapes[0]!.diagram as DiagramFacts;
  const edits: DiagramEdit[] = [];
  let expected: Promise<unknown> | undefined;
  const host = {
    readOnly: false,
    diagram: () => '7',
    facts,
    insert() {},
    openText() {},
    // The latest promise is enough: each turn starts after the one before it, so it settles last.
    expect: (coming: Promise<unknown>) => void (expected = coming),
    async edit(_: string, __: string, edit: DiagramEdit) {
      // Without this wait, edits would land too soon to show that rows are there before their
      // items.
      await new Promise(later => setTimeout(later, 2));
      edits.push(edit);
      runBatch(builder, [{ type: 'smartart.edit', ...at, shapeId: '7', edit }]);
    },
  };
  // Throws within the outline's own error handling, so an awaited call rejects and the test fails.
  const outline = new OutlineRows(host, '7', error => assert.fail(String(error)));
  const told = () => outline.rows().map(({ item }) => `${' '.repeat(item.level)}${item.text}`);
  const done = () => expected;
  return { outline, told, edits, facts, done, rowAt: (index: number) => outline.rows()[index]! };
}

test('a person types on in new rows, and moves them, before the document knows them', async () => {
  const { outline, told, edits, rowAt } = opened('One', 'Two');
  const first = rowAt(0).key;
  const key = outline.split(rowAt(0), 'O', 'ne');
  assert.deepEqual(told(), ['O', 'ne', 'Two']);
  // All three wait for the split; by then the row's text is "Ant", so the first two send nothing.
  for (const text of ['A', 'An', 'Ant']) void outline.type(key, text);
  void outline.move(key, '', 'demote');
  const last = outline.split(rowAt(1), 'Ant', '');
  await outline.type(last, 'Bee');
  assert.deepEqual(told(), ['O', ' Ant', ' Bee', 'Two']);
  // New rows keep their keys once the document has made their items, so the keyboard can stay
  // where it is.
  assert.deepEqual(
    outline.rows().map(row => row.key),
    [first, key, last, rowAt(3).key],
  );
  assert.equal(edits.filter(edit => edit.do === 'text' && edit.text.startsWith('An')).length, 1);
  // The first of all can go nowhere: nothing happens.
  await outline.move(first, '', 'demote');
  // The row is hidden at once, though its item is deleted later; the move below waits for that.
  assert.equal(outline.delete(last), key);
  assert.deepEqual(told(), ['O', ' Ant', 'Two']);
  // "Ant" is one level below "O" and goes along with it.
  await outline.move(first, '', 'down');
  assert.deepEqual(told(), ['Two', 'O', ' Ant']);
});

test('the document knows of all edits that are still to come', async () => {
  const { outline, facts, done, rowAt } = opened('One', 'Two');
  outline.split(rowAt(0), 'One', '');
  // Whether it can move is decided in its turn, when the empty item exists. Moved before the
  // split, "Two" would have landed above "One".
  void outline.move(rowAt(2).key, '', 'up');
  await done();
  assert.deepEqual(
    facts().items!.map(({ text }) => text),
    ['One', 'Two', ''],
  );
});

test('keys in a row split and move it, or go to its neighbor from the first and last line', () => {
  const rows = [0, 1].map((level): OutlineRow => ({ key: `${level}`, item: { id: '', level, text: '' } }));
  // `|` marks the caret: "on|e" becomes the value "one" with the caret at 2.
  const pressed = (keys: string, text = 'a\nb|', at = 1) => {
    const parts = keys.split('+');
    const start = text.indexOf('|');
    const value = text.replace('|', '');
    const held = { shiftKey: parts.includes('Shift'), altKey: parts.includes('Alt') };
    const key = { key: parts.at(-1)!, ctrlKey: parts.includes('Ctrl'), metaKey: false, ...held };
    // The name is dropped to compare only what is done; a key without an action leaves `{}`.
    const { name: _, ...action } = {
      name: '',
      ...rowKey(key, { value, selectionStart: start, selectionEnd: start }, rows[at]!, rows),
    };
    return action;
  };
  // Keys, expected action, text and row index. Where the last two are missing, the caret is at the
  // end of the second line of the last row, so ArrowUp stays within the text and ArrowDown has
  // nowhere to go.
  const cases: readonly (readonly [string, object, string?, number?])[] = [
    ['Enter', { do: 'split', before: 'on', after: 'e' }, 'on|e'],
    ['Shift+Enter', {}],
    ['Tab', { do: 'move', how: 'demote' }],
    ['Shift+Tab', { do: 'move', how: 'promote' }],
    ['Alt+Shift+ArrowUp', { do: 'move', how: 'up' }],
    ['ArrowUp', {}],
    ['ArrowUp', { do: 'go', to: '0' }, 'a|\nb'],
    ['ArrowDown', {}],
    ['Backspace', {}],
    ['Backspace', { do: 'delete' }, '|'],
    ['Delete', { do: 'deleteNext', row: '1' }, 'one|', 0],
    ['Delete', {}, 'on|e', 0],
    ['Ctrl+Enter', {}],
  ];
  for (const [keys, action, text, at] of cases) assert.deepEqual(pressed(keys, text, at), action, keys);
});
