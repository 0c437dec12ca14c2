/*
 * Presses single keys on hand-made views that hold just what the path of that key reads, and
 * checks what the view is told in return. With an open text the key goes to the text keys, without
 * one to the shape keys. Nothing waits in either test, so a press is done before it returns and
 * the result can be checked right after it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlidesView } from '#pages/slides/slides-view.ts';
import { SlideKeys } from './slide-keys.ts';
import { caretAt } from './text-range.ts';

test('the caret moves within its cell', () => {
  const range = caretAt({ paragraph: 0, offset: 2 });
  const cell = { row: 1, column: 0 };
  const table = { rowData: [0, 1].map(() => ({ cells: [{ isMerged: false }] })) };
  const layout = { lines: [{ paragraph: 0, line: { start: 0, end: 3 } }] };
  const view = {
    selection: { shapes: [2], cell, text: range },
    editor: { isForeseen: true },
    equations: { editor: { key: () => false }, enter: () => false },
    painter: { isOn: false },
    typing: {
      open: {
        cell,
        range,
        lines: [{ text: 'abc', runs: [] }],
        placed: { layout },
        shape: { tableData: table },
      },
    },
    // Replaces the selection whole, so a move that forgot to pass the cell on would lose it here.
    select: (selection: unknown) => Object.assign(view, { selection }),
  } as unknown as SlidesView;
  new SlideKeys(view).press({ key: 'ArrowLeft' } as KeyboardEvent);
  const text = caretAt({ paragraph: 0, offset: 1 });
  assert.deepEqual(view.selection, { shapes: [2], cell, text });
});

test('Enter on a selected table leads into its first cell', () => {
  const table = { id: 2, tableData: { rowData: [{ cells: [{ isMerged: false }] }] } };
  const opened: unknown[] = [];
  // No text is selected and nothing is late, so the press never asks whether the slide is up to
  // date, and the view needs no editor.
  const view = {
    selection: { shapes: [2] },
    slide: { shapes: [table] },
    equations: { editor: { key: () => false }, enter: () => false },
    painter: { isOn: false },
    cropping: { isOn: false },
    typing: {},
    openText: (target: unknown) => opened.push(target),
  } as unknown as SlidesView;
  new SlideKeys(view).press({ key: 'Enter' } as KeyboardEvent);
  assert.deepEqual(opened, [{ shape: table, cell: { row: 0, column: 0 } }]);
});
