import assert from 'node:assert/strict';
import { test } from 'node:test';
import { applyMathEdit, type MathInput } from '#math/edit/apply-edit.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { newDrawnEquation, zoneOf } from './drawn-equation.ts';
import { EquationEditor } from './equation-editor.ts';

test('Tab leads through the boxes of an equation, then to the next cell of a table', () => {
  for (const isInTable of [false, true]) {
    const zone = structuredClone(zoneOf(newDrawnEquation('a/b', false)));
    const done: string[] = [];
    const { argument } = new MathPlaces(zone).all[1]!;
    let selection: MathSelection = { focus: { argument, index: 1 } };
    const editor = new EquationEditor({
      get equation() {
        return { zone, selection, carets: [] };
      },
      isInTable,
      select: next => {
        selection = next;
        done.push('moves');
      },
      write: (input: MathInput) => {
        applyMathEdit(zone, selection, input, { letters: drawingLetters() });
        done.push('builds up');
      },
      leave: by => void done.push(`leaves by ${by}`),
      remove: () => assert.fail(),
    });
    const tab = { key: 'Tab', shiftKey: false, ctrlKey: false, metaKey: false, altKey: false };
    for (const _ of ['below', 'behind']) assert.equal(editor.key(tab), true);
    // The text around hears of it only where it has cells.
    assert.equal(editor.key(tab), !isInTable);
    assert.deepEqual(done, ['moves', 'moves', ...(isInTable ? ['builds up'] : []), 'leaves by 1']);
  }
});
