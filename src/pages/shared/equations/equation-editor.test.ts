/*
 * Drives `EquationEditor` without a page, through small hosts that hold a real equation. The
 * editor keeps no caret of its own and asks the host for `equation` at each call, so a host whose
 * caret moves answers through a getter and stores the new selection itself. Calls a test doesn't
 * expect fail it, and where the order matters they are collected in a list. No carets are drawn,
 * so nothing here depends on positions on the screen.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { create } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { applyMathEdit, type MathInput, nodesBetween } from '#math/edit/apply-edit.ts';
import { MathPlaces, type MathSelection } from '#math/edit/places.ts';
import { linearText } from '#math/input/linear-text.ts';
import { drawingLetters } from '#math/model/letters.ts';
import { newDrawnEquation, zoneOf } from './drawn-equation.ts';
import { EquationEditor } from './equation-editor.ts';

test('Tab leads through the boxes of an equation, then to the next cell of a table', () => {
  for (const isInTable of [false, true]) {
    const zone = structuredClone(zoneOf(newDrawnEquation('a/b', false)));
    const done: string[] = [];
    // The first place lies before the fraction and the second at the start of its numerator, so
    // index 1 in that argument is behind `a`.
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
    // In a table, `key` writes `finish` itself before it leaves. Elsewhere that happens only
    // behind a function or large operator, and `a/b` ends with a fraction.
    assert.deepEqual(done, ['moves', 'moves', ...(isInTable ? ['builds up'] : []), 'leaves by 1']);
  }
});

test('a fraction that ends with a function is built up when somebody leaves it; other lines stay as they are', () => {
  for (const [keys, expected] of [
    ['1/sin x', '1/(sin\u2061x)'],
    ['1/2', '1/2'],
  ] as const) {
    const zone = zoneOf(newDrawnEquation(undefined, false));
    const options = { letters: drawingLetters() };
    let selection: MathSelection = { focus: new MathPlaces(zone).all[0]! };
    const write = (input: MathInput) => {
      // An edit may answer nothing; the caret then stays where it was for the next input.
      selection = applyMathEdit(zone, selection, input, options)?.selection ?? selection;
    };
    write({ type: keys });
    const editor = new EquationEditor({
      get equation() {
        return { zone, selection, carets: [] };
      },
      select: () => assert.fail(),
      write,
      leave: () => {},
      remove: () => assert.fail(),
    });
    editor.key({ key: 'Escape', shiftKey: false, ctrlKey: false, metaKey: false, altKey: false });
    assert.equal(linearText(parseXmlText(serialize(zone))), expected);
    // The text reads `1/2` whether the fraction is built up or not, so only the number of `f`
    // elements tells the two apart.
    assert.equal(walk(zone, 'f').length, keys === '1/2' ? 0 : 1);
  }
});

test('who asks for an equation within one goes on behind it, or puts a formula into it', () => {
  for (const [formula, inserted, expected] of [
    ['a+b', undefined, ['finish', 'leaves by 1']],
    ['a+b', 'c/d', ['insert']],
    // A box that waits for its first sign stays open.
    [undefined, undefined, []],
  ] as const) {
    const zone = zoneOf(newDrawnEquation(formula, false));
    const done: string[] = [];
    const editor = new EquationEditor({
      equation: { zone, selection: { focus: new MathPlaces(zone).all[0]! }, carets: [] },
      select: () => assert.fail(),
      // Only the name of the input is noted, so `{ finish: true }` appears as `finish`.
      write: input => void done.push(...Object.keys(input)),
      leave: by => void done.push(`leaves by ${by}`),
      remove: () => assert.fail(),
    });
    // The answer is `true` in all three cases, even where nothing is done: it says that an
    // equation was open, not that something changed.
    assert.equal(editor.insert(inserted), true);
    assert.deepEqual(done, expected);
  }
});

test('Select All takes an equation from its first sign to its last, also where those are fractions', () => {
  for (const formula of ['a+b', 'a/b', 'a/b+c/d']) {
    const zone = zoneOf(newDrawnEquation(formula, false));
    // The caret may start inside a numerator, which must not narrow what is selected.
    let selection: MathSelection = { focus: new MathPlaces(zone).all[1]! };
    const editor = new EquationEditor({
      get equation() {
        return { zone, selection, carets: [] };
      },
      select: next => void (selection = next),
      write: () => assert.fail(),
      leave: () => assert.fail(),
      remove: () => assert.fail(),
    });
    editor.selectAll();
    // The anchor is left out only where both ends are the same place, which can't happen in a
    // formula with signs. The nodes taken are wrapped in a new element, so that their text can be
    // compared with the whole formula.
    const taken = nodesBetween(new MathPlaces(zone).between(selection.anchor!, selection.focus));
    assert.equal(linearText(parseXmlText(serialize(create(zone.name, {}, taken)))), formula);
  }
});
