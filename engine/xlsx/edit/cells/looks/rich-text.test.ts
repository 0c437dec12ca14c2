/*
 * Texts with fonts of their own are taken through typing, formatting, a change of theme, undo and
 * saving. Runs are compared in a short notation of their text and looks, and where the stored XML
 * matters, the shared strings of the saved package are searched instead. Saving takes the edited
 * book together with the package it was opened from, so each test keeps both.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { changeTheme } from '#xlsx/edit/workbook/change-theme.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { TextRun } from '#xlsx/model/cell.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { formatRange } from './format.ts';
import { keptRuns } from './rich-text.ts';

const bold = { family: 'Carlito', size: 11, bold: true };
const red = { family: 'Carlito', size: 11, color: '#FF0000' };
/**
 * Runs are parted by "|", with "*" after a bold one and "!" after one that has a color: "1 |or*|
 * 2!".
 */
const told = (runs: readonly TextRun[] | undefined) =>
  runs?.map(({ text, font }) => `${text}${font?.bold ? '*' : ''}${font?.color ? '!' : ''}`).join('|');

test('an edited text keeps the fonts of what stayed', () => {
  const runs = [{ text: 'Due ' }, { text: 'today', font: bold }, { text: ' or later' }];
  // "Due today" shows the limit: 9 of the old 18 characters stayed, and twice 9 is not less than
  // 18, so the fonts are kept. In "Due todays or later" the added "s" goes on in the bold of the
  // run before it. In "Due or later" the bold run is gone, and its plain neighbors become one.
  const cases: [string, string | undefined][] = [
    ['Due today or later', 'Due |today*| or later'],
    ['Due todays or later', 'Due |todays*| or later'],
    ['Due today or much later', 'Due |today*| or much later'],
    ['due today or later', 'due |today*| or later'],
    ['Due or later', 'Due or later'],
    ['Due today', 'Due |today*'],
    ['Paid', undefined],
    ['', undefined],
  ];
  for (const [text, wanted] of cases) assert.equal(told(keptRuns(runs, text)), wanted, text);
});

test('a part of a text that nobody changed keeps all that the file says of its font', () => {
  // The fonts that patchedFont builds have no place for charset or outline, so these survive only
  // by way of the stored properties.
  const special = '<rPr><charset val="238"/><outline/><color theme="4"/><rFont val="Carlito"/></rPr>';
  const text = `<r>${special}<t>Due</t></r><r><t xml:space="preserve"> now</t></r>`;
  const opened = parseXlsx(
    sheetFile({
      One: `<sheetData><row r="1"><c r="A1" t="inlineStr"><is>${text}</is></c></row></sheetData>`,
    }),
  );
  const editor = new WorkbookEditor(opened);
  const strings = () =>
    new TextDecoder().decode(
      new OfficePackage(saveWorkbook(editor.book, opened)).partPeek('xl/sharedStrings.xml'),
    );
  const runs = editor.book.sheets[0].cells.at(1, 1)!.richText!;
  // The clone makes runs that are equal but no longer the same objects, so nothing may depend on
  // their identity.
  setInput(editor, 1, 1, 1, 'Due now!', structuredClone(keptRuns(runs, 'Due now!')));
  assert.ok(strings().includes(`<r>${special}<t>Due</t></r>`), strings());
  // Formatting the whole cell reaches the run too: its stored properties gain a bold mark and keep
  // the rest.
  formatRange(editor, 1, { top: 1, left: 1, bottom: 1, right: 1 }, { font: { bold: true } });
  assert.ok(strings().includes(special.replace('</rPr>', '<b/></rPr>')), strings());
});

test('parts of a text follow another theme, and come back with the old one', () => {
  const part = (color: string, text: string) => `<r><rPr><color ${color}/></rPr><t>${text}</t></r>`;
  const text = part('theme="4"', 'a') + part('rgb="FF00FF00"', 'b');
  const first = parseXlsx(
    sheetFile({
      One: `<sheetData><row r="1"><c r="A1" t="inlineStr"><is>${text}</is></c></row></sheetData>`,
    }),
  );
  const typed = new WorkbookEditor(first);
  // B1 gets the runs of A1 as an entry, so that the theme has two cells to change.
  setInput(typed, 1, 1, 2, 'ab', first.sheets[0].cells.at(1, 1)!.richText);
  // What was typed is a shared text from now on.
  const opened = parseXlsx(saveWorkbook(typed.book, first));
  const editor = new WorkbookEditor(opened);
  // The default is evaluated at each call, so colors() reads the book as it is after the latest
  // change or undo.
  const colors = (book = editor.book) =>
    [1, 2].map(column => book.sheets[0].cells.at(1, column)?.richText?.map(({ font }) => font?.color));
  const before = colors();
  editor.transact('Theme', () => changeTheme(editor, { colors: { accent1: '#123456' } }));
  // Theme color 4 is accent1, so "a" changes in both cells, while the fixed color of "b" stays.
  assert.deepEqual(colors(), Array(2).fill(['#123456', '#00FF00']));
  assert.deepEqual(colors(parseXlsx(saveWorkbook(editor.book, opened))), colors());
  editor.undo();
  assert.deepEqual(colors(), before);
});

test('parts of a text are entered, formatted with their cell and saved', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const cell = (book = editor.book) => told(book.sheets[0].cells.at(1, 1)?.richText);
  // The first run has three characters here and two in the cell, as the apostrophe is cut from it.
  setInput(editor, 1, 1, 1, "'1 or 2", [
    { text: "'1 " },
    { text: 'or', font: bold },
    { text: ' 2', font: red },
  ]);
  assert.equal(cell(), '1 |or*| 2!');
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  assert.equal(cell(saved), '1 |or*| 2!');
  const again = new WorkbookEditor(saved);
  formatRange(
    again,
    1,
    { top: 1, left: 1, bottom: 1, right: 1 },
    { font: { color: 'automatic', bold: true } },
  );
  // The run " 2" loses its red and turns bold. "1 " still has no font of its own, so it gets no
  // star here and takes its bold from the style of the cell.
  assert.equal(cell(again.book), '1 |or*| 2*');
  assert.equal(again.book.sheets[0].cells.at(1, 1)!.style.font.bold, true);
  // This entry is a number, and richEntry keeps runs for string values only, even if they have a
  // font.
  setInput(again, 1, 1, 1, '12', [{ text: '12', font: bold }]);
  assert.equal(cell(again.book), undefined);
});
