/*
 * Checks that a stored result outlives edits and calculations when its formula can't be worked out
 * here, and that it reaches the saved file. An unknown function name typed into a new cell gives
 * an error instead.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { inputText } from '#xlsx/edit/cells/input-text.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

/** A1 holds 1, and C1 the formula with a stored 42. */
const opened = (formula: string, parts = {}) =>
  new WorkbookEditor(
    parseXlsx(
      sheetFile(
        {
          A: `<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="C1"><f>${formula}</f><v>42</v></c></row></sheetData>`,
        },
        parts,
      ),
    ),
  );
/**
 * With this part in the workbook, an unknown function name such as SROUND may belong to a macro,
 * so its stored result is kept.
 */
const macros = { 'xl/vbaProject.bin': 'macros' };

test('results that can’t be calculated here stay, in the saved file too', () => {
  const cases = [
    ['CUBEVALUE("sales",A1)'],
    ['_xlfn.WEBSERVICE("https://example.org/"&amp;A1)'],
    ['SQL.REQUEST("x",A1)'],
    ['_xlfn.NEXTYEARS(A1)'],
    ['SROUND(A1)', macros],
    ['_xlfn.GROUPBY(A1:A1,A1:A1,_xlfn.LAMBDA(_xlpm.x,SUM(_xlpm.x)))'],
    ['_xlfn.GROUPBY(A1:A1,A1:A1,PERCENTOF)'],
    ['INFO("system")&amp;A1'],
  ] as const;
  for (const [formula, parts] of cases) {
    const editor = opened(formula, parts);
    const [{ id }] = editor.book.sheets;
    // Reads the workbook anew on each call, so that it sees the cell as the last change left it.
    const now = () => editor.book.sheets[0].cells.get('C1');
    // The steps run one after the other on the same editor: calculating after opening, entering
    // the same formula again, changing the A1 that most formulas read, calculating everything, and
    // a change of format alone. None of them may replace the 42.
    const states: (() => void)[] = [
      () => editor.calculateOpened(),
      () => setInput(editor, id, 1, 3, inputText(editor, now(), editor.sheet(id))),
      () => setInput(editor, id, 1, 1, '2'),
      () => editor.calculate(),
      () => runRecord(editor, { op: 'format_cells', at: 'C1', font: { bold: true } }),
    ];
    for (const [at, change] of states.entries()) {
      change();
      assert.equal(now()?.value, 42, `${formula}, ${at}`);
    }
    // Reading the saved bytes back shows that the result was written along with the formula.
    const [saved] = parseXlsx(saveWorkbook(editor.book, editor.saved)).sheets;
    assert.equal(saved.cells.get('C1')?.value, 42, `${formula}, saved`);
  }
});

test('a name that no function has is a mistake, also beside macros', () => {
  for (const parts of [{}, macros]) {
    const editor = opened('A1', parts);
    // D1 has no earlier result that could be kept, so even a workbook with macros has to show the
    // mistake.
    setInput(editor, editor.book.sheets[0], 1, 4, '=SUMM(A1)');
    assert.equal(editor.book.sheets[0].cells.get('D1')?.value, '#NAME?');
  }
});
