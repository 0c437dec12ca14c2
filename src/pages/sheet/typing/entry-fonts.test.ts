/*
 * Types a short entry step by step, turning bold on and off between steps, and checks the
 * resulting runs once at the end. The stub field has just the text, caret and selection that the
 * fonts read.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SheetState } from '#pages/sheet/worker/session/told-to-page/sheet-state.ts';
import { EntryFonts } from './entry-fonts.ts';
import type { FormulaField } from './formula-field.ts';

test('a font that is chosen at the caret is that of the letters typed there next, until it is taken away', () => {
  const look = { style: { font: { family: 'Arial', size: 11 } }, theme: [] } as unknown as SheetState;
  const fonts = new EntryFonts();
  let field: FormulaField;
  const at = (text: string, caret = text.length) => {
    field = { text, caret, area: { selectionStart: caret, selectionEnd: caret } } as unknown as FormulaField;
    fonts.follow(field, look);
  };
  const bold = () => fonts.change(field, look, { bold: true });
  at('m');
  bold();
  at('m2');
  at('m22');
  bold();
  at('m22 ');
  at('m22 o');
  bold();
  bold();
  at('m22 ok');
  // Chosen at caret 6 and dropped by the move to 1, so no later letter turns bold through it.
  bold();
  fonts.caretMoved(1);
  at('mm22 ok', 2);
  const told = fonts.runs?.map(({ text, font }) => `${text}${font?.bold ? ' bold' : ''}`);
  assert.deepEqual(told, ['mm', '22 bold', ' ok']);
});
