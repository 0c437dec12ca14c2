/*
 * Runs the commands for conditional-format rules on workbooks held in memory and checks which
 * cells, formulas and order the rules have afterwards. A test starts from the small column that
 * `filled` types in, or from hand-written sheet markup where rules must already lie in an
 * extension. It then sends commands through one WorkbookEditor, among them pastes, cuts and shifts
 * of the cells under a rule. Results are read back with `listedRules`, often as one string of
 * ranges and formula. Where the stored form matters, the workbook is saved and parsed again first,
 * or its XML is matched.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { finished } from '#core/bytes/paced.ts';
import { createBlankWorkbook } from '#main/documents/blanks/workbook-blank.ts';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { ConditionalLooks } from '#xlsx/conditional/conditional-looks.ts';
import { conditionalRules } from '#xlsx/conditional/read-rules.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { deleteCells, deleteLines, insertCells, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { protectSheet } from '#xlsx/edit/protection/protect.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { lastRow, parseRange, rangeText } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { validationRules } from '#xlsx/validation/stored-rules.ts';
import { changeRule } from './change-rule.ts';
import { listedRules } from './listed-rules.ts';
import type { NewRule, RuleTest } from './new-rule.ts';
import { addRule, clearRules, deleteRules, editRule, setRuleOrder, setRuleStops } from './rule-commands.ts';

const red = '#FF0000';

/**
 * Rows 1 to 6 of column A become 5, 12, 5, pear, an empty cell and a division error. The expected
 * rows of the first test hang on exactly these values, so a change here shifts them.
 */
function filled() {
  const opened = parseXlsx(createBlankWorkbook({ sheetName: 'One' }));
  const editor = new WorkbookEditor(opened);
  const [{ id }] = opened.sheets;
  for (const [at, text] of ['5', '12', '5', 'pear', '', '=1/0'].entries())
    setInput(editor, id, at + 1, 1, text);
  return { opened, editor, id };
}

/** The rows of column A that the rules fill, after a save. */
function redRows({ opened, editor }: Pick<ReturnType<typeof filled>, 'opened' | 'editor'>): string {
  // The looks come from the saved and reparsed workbook, so a rule that only works inside the
  // editor, but is stored wrongly, fails here.
  const book = parseXlsx(saveWorkbook(editor.book, opened));
  const looks = new ConditionalLooks(book, book.sheets[0]);
  const isRed = (row: number) => {
    const { fill } = looks.look(row, 1, book.formats.style(0));
    return fill?.kind === 'solid' && fill.color === red;
  };
  // Row numbers run together into one string: '13' means rows 1 and 3. This stays unambiguous only
  // while rows have one digit.
  return [1, 2, 3, 4, 5, 6].filter(isRed).join('');
}

test('each new rule marks its cells, also in the saved file', () => {
  // Relative references move with each row. For 'between', row 1 asks whether 5 lies between 4 and
  // 12-3=9, row 2 sets 12 against 4 and 5-3=2, and row 3 meets pear-3, an error, which marks
  // nothing. The average covers the numbers only, 22/3 or about 7.3, so both fives are below it.
  // In A1>A2, row 2 holds as 12>5 and row 4 as text ranks above an empty cell, while 5>pear is
  // false.
  const cases: readonly [RuleTest, string][] = [
    [{ kind: 'cell', operator: 'between', values: ['4', '=A2-3'] }, '1'],
    [{ kind: 'text', test: 'beginsWith', text: 'PE' }, '4'],
    [{ kind: 'content', test: 'duplicateValues' }, '13'],
    [{ kind: 'content', test: 'containsErrors' }, '6'],
    [{ kind: 'content', test: 'containsBlanks' }, '5'],
    [{ kind: 'top', rank: 1, percent: false, bottom: false }, '2'],
    [{ kind: 'average', above: false }, '13'],
    [{ kind: 'formula', formula: '=A1>A2' }, '24'],
  ];
  for (const [rule, rows] of cases) {
    // Each case gets its own workbook, since rules left from the case before would color further
    // rows.
    const made = filled();
    addRule(made.editor, made.id, [parseRange('A1:A6')], { test: rule, format: { fill: red, bold: true } });
    assert.equal(redRows(made), rows, JSON.stringify(rule));
  }
});

test('rules change their order, lose cells and go', () => {
  const { editor, id } = filled();
  const rule = (formula: string): NewRule => ({ test: { kind: 'formula', formula }, format: { fill: red } });
  // A new rule goes in front of the older ones, so the list reads in reverse order of adding: B2>2
  // has index 0 and B2>0 has index 2.
  for (const formula of ['B2>0', 'B2>1', 'B2>2']) addRule(editor, id, [parseRange('B2:D4')], rule(formula));
  const list = () =>
    listedRules(editor.book, editor.sheet(id)).map(({ index, formulas }) => `${index} ${formulas}`);
  assert.deepEqual(list(), ['0 B2>2', '1 B2>1', '2 B2>0']);
  // The indexes given come first and the others follow in the order they had: [2] lifts B2>0 to
  // the top and leaves B2>2 before B2>1.
  setRuleOrder(editor, id, [2]);
  // One block holds them as they count, for programs that go by that.
  assert.deepEqual(list(), ['0 B2>0', '1 B2>2', '2 B2>1']);
  const { part } = editor.sheet(id);
  const markup = new TextDecoder().decode(editor.book.package.partPeek(part));
  assert.equal(markup.match(/<conditionalFormatting /g)?.length, 1);
  // Index 0 is B2>0 by now. Its stop flag is set before the edits and clearings below, so that the
  // check of `first.stops` shows that the flag outlives them.
  setRuleStops(editor, id, 0, true);
  editRule(editor, id, 1, [parseRange('B2:D4')], rule('B2>9'));
  assert.deepEqual(list(), ['0 B2>0', '1 B2>9', '2 B2>1']);
  deleteRules(editor, id, [1]);
  // A1:D2 covers only row 2 of B2:D4. The rule shrinks to B3:D4, and its formula is rewritten from
  // B2>0 to B3>0, because a formula is written for the first cell of its ranges.
  clearRules(editor, id, [parseRange('A1:D2')]);
  const [first] = listedRules(editor.book, editor.sheet(id));
  assert.deepEqual([first.ranges, first.formulas, first.stops], ['B3:D4', ['B3>0'], true]);
  // A hole in the middle can't be told as one rectangle: B3:D4 without C3 becomes the full row
  // B4:D4 and the single cells B3 and D3.
  clearRules(editor, id, [parseRange('C3')]);
  assert.equal(listedRules(editor.book, editor.sheet(id))[0].ranges, 'B4:D4 B3 D3');
  // Without ranges, the rules of the whole sheet go.
  clearRules(editor, id);
  assert.deepEqual(list(), []);
  assert.equal(editor.undoLabel, 'Clear Rules');
});

test('rules go along with copied cells', () => {
  const { editor, id } = filled();
  addRule(editor, id, [parseRange('A1:A3')], {
    test: { kind: 'formula', formula: 'A1>$A$2' },
    format: { fill: red },
  });
  const list = (sheet: number) =>
    listedRules(editor.book, editor.sheet(sheet)).map(({ ranges, formulas }) => `${ranges} ${formulas}`);
  const paste = (sheet: number, to: string, cut = false, range = parseRange('A1:A2')) =>
    pasteCells(editor, sheet, parseRange(to), { book: editor.book, sheet: id, range, cut });
  // Two copied cells fill the four of C5:C8 by repeating. On the same sheet the copy joins the
  // rule it came from, which gains a range, instead of adding a second rule that says the same.
  paste(id, 'C5:C8');
  assert.deepEqual(list(id), ['A1:A3 C5:C8 A1>$A$2']);
  const other = insertSheet(editor).id;
  // Another sheet has no rule to join, so it gets its own. The relative A1 turns into B2, the new
  // first cell, while $A$2 stays and now means A2 of that sheet.
  paste(other, 'B2');
  assert.deepEqual(list(other), ['B2:B3 B2>$A$2']);
  // The cut takes A2 to E10, two columns of rules along: the moved rule and the one left on C5:C8
  // both end up with $E$10. The result is sorted, so the order of the two isn't checked.
  paste(id, 'E9', true, parseRange('A1:A3'));
  // The second cell was cut, too: who compares with it goes on doing so.
  assert.deepEqual(list(id).toSorted(), ['C5:C8 C5>$E$10', 'E9:E11 E9>$E$10']);
});

test('in a roster, rules keep their order on a new sheet, and shifts change places without losing rules or lists', async () => {
  const { editor, id } = filled();
  const rule = (formula: string): NewRule => ({ test: { kind: 'formula', formula }, format: { fill: red } });
  // The rule for 'warning' is added second and therefore stands first. The copy on the new sheet
  // has to keep that order, as `before` lists it.
  addRule(editor, id, [parseRange('A1:C5')], rule('A1="weekend"'));
  addRule(editor, id, [parseRange('A2:C5')], rule('A2="warning"'));
  runRecord(editor, { op: 'set_validation', at: 'A1:C5', type: 'list', first: 'early,late' });
  const copy = insertSheet(editor).id;
  pasteCells(editor, copy, parseRange('A1'), {
    book: editor.book,
    sheet: id,
    range: parseRange('A1:C5'),
    cut: false,
  });
  // Unlocking A1:C5 ahead of time lets the second pass, on the protected sheet, still type and
  // move cells there. Cells outside, such as E5, stay locked.
  runRecord(editor, {
    op: 'format_cells',
    sheet: 'Sheet1',
    at: 'A1:C5',
    protection: { locked: false },
    fill: '#FFFF00',
  });
  // Rules come first, in their order and unsorted, then the ranges of the validation list. One
  // comparison thus notices a lost rule, a swapped pair and a list that was split.
  const told = () => {
    const sheet = editor.sheet(copy);
    const rules = listedRules(editor.book, sheet).map(({ ranges, formulas }) => `${ranges} ${formulas}`);
    return [
      ...rules,
      ...validationRules(editor.book, sheet).map(({ ranges }) => ranges.map(rangeText).join()),
    ];
  };
  const before = ['A2:C5 A2="warning"', 'A1:C5 A1="weekend"', 'A1:C5'];
  assert.deepEqual(told(), before);
  // The same move runs twice, first on the open sheet and then on the protected one, with B1:B4
  // typed anew each time so that both start alike.
  for (const isProtected of [false, true]) {
    if (isProtected) await protectSheet(editor, copy, { allow: [] });
    for (const [at, text] of ['one', 'two', 'three', 'four'].entries())
      setInput(editor, copy, at + 1, 2, text);
    const cut = { book: editor.book, sheet: copy, range: parseRange('B1'), cut: true };
    // B1 is taken out and put in before row 4. Rows 2 and 3 close up by one, so 'one' lands in row
    // 3, 'four' keeps row 4, and row 5 stays empty.
    editor.transact(
      'Pull',
      () => void finished(insertingCopied(editor, copy, { row: 4, column: 2 }, cut, 'down')),
    );
    const shown = () => [1, 2, 3, 4, 5].map(row => editor.sheet(copy).cells.valueAt(row, 2));
    assert.deepEqual([shown(), told()], [['two', 'three', 'one', 'four', null], before]);
    if (!isProtected) continue;
    const range = parseRange('B1');
    // A plain cut and paste, not an insertion: 'two' leaves B1 for B5 and nothing moves up. Typing
    // into B1 afterwards shows that the emptied cell is still unlocked, and `told` that it kept
    // its rules and its list.
    pasteCells(editor, copy, parseRange('B5'), { book: editor.book, sheet: copy, range, cut: true });
    setInput(editor, copy, 1, 2, 'free');
    assert.deepEqual([shown(), told()], [['free', 'three', 'one', 'four', 'two'], before]);
    const outside = { book: editor.book, sheet: copy, range, cut: false };
    // E5 lies outside the unlocked area, so the paste is refused, and the message has to name that
    // cell.
    assert.throws(() => pasteCells(editor, copy, parseRange('E5'), outside), /E5/);
  }
});

test('a rule goes on comparing cells as it did where only some of its cells move', () => {
  const cut = (sheet: number, editor: WorkbookEditor) =>
    editor.transact('Pull', () => {
      const copied = { book: editor.book, sheet, range: parseRange('B2'), cut: true };
      finished(insertingCopied(editor, sheet, { row: 2, column: 4 }, copied, 'right'));
    });
  // Moving or removing one cell of B2:D4 leaves the rule's area and its neighbor comparison C2>1
  // alone. Deleting B2:D2 takes the rule's whole first row, so it begins at B3. Shifting F9 itself
  // turns $F$9 into $G$9, as that cell is the same for the whole rule. These changes take the
  // sheet before the editor, unlike those in the tests below.
  const changes: readonly (readonly [change: typeof cut, told: string])[] = [
    [cut, 'B2:D4 AND(B2=$F$9,C2>1)'],
    [(id, editor) => insertCells(editor, id, parseRange('B2'), 'right'), 'B2:D4 AND(B2=$F$9,C2>1)'],
    [(id, editor) => deleteCells(editor, id, parseRange('B2'), 'left'), 'B2:D4 AND(B2=$F$9,C2>1)'],
    [(id, editor) => deleteCells(editor, id, parseRange('B2:D2'), 'left'), 'B3:D4 AND(B3=$F$9,C3>1)'],
    [(id, editor) => insertCells(editor, id, parseRange('F9'), 'right'), 'B2:D4 AND(B2=$G$9,C2>1)'],
  ];
  for (const [change, told] of changes) {
    const { editor, id } = filled();
    const test = { kind: 'formula', formula: 'AND(B2=$F$9,C2>1)' } as const;
    addRule(editor, id, [parseRange('B2:D4')], { test, format: { fill: red } });
    change(id, editor);
    const rules = listedRules(editor.book, editor.sheet(id));
    assert.deepEqual(
      rules.map(({ ranges, formulas }) => `${ranges} ${formulas}`),
      [told],
    );
  }
});

test('a rule that compares neighbors goes on doing so when rows come or go among them', () => {
  const insert = (row: number) => (editor: WorkbookEditor, id: number) =>
    insertLines(editor, id, 'row', row, 2);
  const remove =
    (...rows: number[]) =>
    (editor: WorkbookEditor, id: number) =>
      deleteLines(
        editor,
        id,
        'row',
        rows.map(row => ({ from: row, to: row })),
      );
  // Comparisons with neighbors keep their distance: after two rows come in at row 2, the rule
  // starts at A4 and compares with A3, although A1 itself never moved. Distant cells follow the
  // shift, $F$9 to $F$11 and F20 to F22. With rows 2, 3 and 5 gone, old row 4 becomes the first;
  // it compared with F22, which is F19 after three deletions.
  const changes = [
    [insert(2), 'A4:C8 AND(A4=A3,A4=A5,A4<$F$11,A4<F22)'],
    [insert(3), 'A2:C8 AND(A2=A1,A2=A3,A2<$F$11,A2<F22)'],
    [remove(2, 3, 5), 'A2:C3 AND(A2=A1,A2=A3,A2<$F$6,A2<F19)'],
    [remove(3, 5), 'A2:C4 AND(A2=A1,A2=A3,A2<$F$7,A2<F18)'],
  ] as const;
  for (const [change, told] of changes) {
    const { editor, id } = filled();
    const test = { kind: 'formula', formula: 'AND(A2=A1,A2=A3,A2<$F$9,A2<F20)' } as const;
    addRule(editor, id, [parseRange('A2:C6')], { test, format: { fill: red } });
    change(editor, id);
    const [rule] = listedRules(editor.book, editor.sheet(id));
    assert.equal(`${rule?.ranges} ${rule?.formulas}`, told);
  }
});

test('rows and columns that change places within a list leave its rules as they are', () => {
  // Listed in the order that sorting gives, with '$' before 'A', because the result is sorted
  // before it is compared.
  const formulas = ['$A2=$A4', 'AND($A2<>$A3,COUNTIF($A$2:$A$6,$A2)>1)'];
  // Each entry has the cut range, the row and column it is put in before, and the way the others
  // make room. The first three move whole rows: 5 to the top of the list, 2 to its end (before row
  // 7, so it lands in row 6), and 3 to row 4. The fourth moves only the list's own width. The last
  // swaps columns B and C and leaves A, the one the formulas read.
  const moves = [
    ['A5:XFD5', 2, 1, 'down'],
    ['A2:XFD2', 7, 1, 'down'],
    ['A3:XFD3', 5, 1, 'down'],
    ['A5:C5', 2, 1, 'down'],
    ['C1:C1048576', 1, 2, 'right'],
  ] as const;
  for (const [range, row, column, move] of moves) {
    const { editor, id } = filled();
    for (const formula of formulas)
      addRule(editor, id, [parseRange('A2:C6')], {
        test: { kind: 'formula', formula },
        format: { fill: red },
      });
    const copied = { book: editor.book, sheet: id, range: parseRange(range), cut: true };
    editor.transact('Pull', () => void finished(insertingCopied(editor, id, { row, column }, copied, move)));
    const told = listedRules(editor.book, editor.sheet(id)).map(rule => `${rule.ranges} ${rule.formulas}`);
    assert.deepEqual(
      told.sort(),
      formulas.map(formula => `A2:C6 ${formula}`),
      range,
    );
  }
});

test('a rule that marks rows by one of their columns follows that column', () => {
  const paste = (from: string, to: string) => (editor: WorkbookEditor, id: number) => {
    const copied = { book: editor.book, sheet: id, range: parseRange(from), cut: true };
    pasteCells(editor, id, parseRange(to), copied);
  };
  const between = (from: string, column: number) => (editor: WorkbookEditor, id: number) =>
    editor.transact('Pull', () => {
      const copied = { book: editor.book, sheet: id, range: parseRange(from), cut: true };
      finished(insertingCopied(editor, id, { row: 1, column }, copied, 'right'));
    });
  // $C2 and $A2 follow their column only if it moves for all rows of the rule; with C2 alone cut
  // to H2, rows 3 and 4 still read C, so $C2 stays. $A:$A follows only when whole columns move:
  // cutting A1:C4 keeps it, cutting down to the last row makes it $F:$F. Pasting A1:C4 at E3 goes
  // four columns right and two rows down, so A2:C4 becomes E4:G6 and $C2 becomes $G4.
  const cases = [
    [paste('A1:C4', 'E3'), 'E4:G6 AND($G4>1,COUNTIF($A:$A,$E4)=1)'],
    [paste('A1:C4', 'B1'), 'B2:D4 AND($D2>1,COUNTIF($A:$A,$B2)=1)'],
    [paste(`A1:C${lastRow}`, 'F1'), 'F2:H4 AND($H2>1,COUNTIF($F:$F,$F2)=1)'],
    [paste('C1:C4', 'H1'), 'A2:B4 H2:H4 AND($H2>1,COUNTIF($A:$A,$A2)=1)'],
    [paste('C2', 'H2'), 'A3:C4 A2:B2 H2 AND($C2>1,COUNTIF($A:$A,$A2)=1)'],
    [between('C1:C4', 1), 'A2:C4 AND($A2>1,COUNTIF($A:$A,$B2)=1)'],
    [between(`C1:C${lastRow}`, 1), 'A2:C4 AND($A2>1,COUNTIF($B:$B,$B2)=1)'],
  ] as const;
  for (const [change, told] of cases) {
    const { editor, id } = filled();
    const test = { kind: 'formula', formula: 'AND($C2>1,COUNTIF($A:$A,$A2)=1)' } as const;
    addRule(editor, id, [parseRange('A2:C4')], { test, format: { fill: red } });
    change(editor, id);
    const [{ ranges, formulas }] = listedRules(editor.book, editor.sheet(id));
    assert.equal(`${ranges} ${formulas}`, told);
  }
});

test('rules and checks that only newer programs know go along with copied cells', () => {
  const newer = 'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"';
  const cells = '<xm:sqref>A1:A3</xm:sqref>';
  // Both the rule and the list refer to the sheet Two and lie only in the extension, without a
  // main `cfRule` or a main validation beside them.
  const content = `<sheetData/><extLst xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main">
    <ext ${newer} uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting><x14:cfRule type="expression" priority="1" id="{1}"><xm:f>A1&gt;Two!$A$1</xm:f><x14:dxf><fill><patternFill><bgColor rgb="FFFF0000"/></patternFill></fill></x14:dxf></x14:cfRule>${cells}</x14:conditionalFormatting></x14:conditionalFormattings></ext>
    <ext ${newer} uri="{CCE6A557-97BC-4b89-ADB6-D9C93CAAB3DF}"><x14:dataValidations count="1"><x14:dataValidation type="list"><x14:formula1><xm:f>Two!A1:A9</xm:f></x14:formula1>${cells}</x14:dataValidation></x14:dataValidations></ext></extLst>`;
  const opened = parseXlsx(sheetFile({ One: content, Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  // Takes a position in `book.sheets`, from 0, while `paste` takes a sheet id, here 1 and 2. So
  // `listed(1)` reads the sheet that `paste(2, …)` wrote to.
  const listed = (sheet: number) => {
    const book = parseXlsx(saveWorkbook(editor.book, opened));
    const found = book.sheets[sheet];
    return [
      ...listedRules(book, found).map(({ ranges, formulas }) => `${ranges} ${formulas}`),
      ...validationRules(book, found).map(
        ({ ranges, formula1 }) => `${ranges.map(rangeText).join(' ')} ${formula1}`,
      ),
    ];
  };
  const paste = (sheet: number, to: string, cut = false) =>
    pasteCells(editor, sheet, parseRange(to), {
      book: editor.book,
      sheet: 1,
      range: parseRange('A2:A3'),
      cut,
    });
  paste(2, 'B5');
  // Formulas are written for A1 but the copy starts at A2, where the list reads Two!A2:A10. From
  // there to B5 is one column and three rows, which gives Two!B5:B13.
  assert.deepEqual(listed(1), ['B5:B6 B5>Two!$A$1', 'B5:B6 Two!B5:B13']);
  paste(1, 'C2', true);
  // After the cut, A1 and C2:C3 share one rule and one list, both still written for A1.
  assert.deepEqual(listed(0).toSorted(), ['A1 C2:C3 A1>Two!$A$1', 'A1 C2:C3 Two!A1:A9']);
});

test('a bar that newer programs know better keeps that on all its cells, also in copies', () => {
  const newer = 'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"';
  const stops = '<cfvo type="min"/><cfvo type="max"/><color rgb="FF638EC6"/>';
  // The main rule and the one in the extension are tied by the id {9}. Only the extension says
  // that the bar has no gradient, so `gradient` read as false shows that the tie held.
  const content = `<sheetData/><conditionalFormatting sqref="A1:A3"><cfRule type="dataBar" priority="1"><dataBar>${stops}</dataBar><extLst><ext ${newer} uri="{B025F937-C7B1-47D3-B67F-A62EFF666E3E}"><x14:id>{9}</x14:id></ext></extLst></cfRule></conditionalFormatting><extLst><ext ${newer} uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}"><x14:conditionalFormattings><x14:conditionalFormatting xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main"><x14:cfRule type="dataBar" id="{9}"><x14:dataBar gradient="0"><x14:cfvo type="autoMin"/><x14:cfvo type="autoMax"/></x14:dataBar></x14:cfRule><xm:sqref>A1:A3</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>`;
  const opened = parseXlsx(sheetFile({ One: content, Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const copied = { book: editor.book, sheet: 1, range: parseRange('A1:A2'), cut: false };
  for (const to of ['C1', 'E1']) pasteCells(editor, 1, parseRange(to), copied);
  pasteCells(editor, 2, parseRange('B5'), copied);
  const book = parseXlsx(saveWorkbook(editor.book, opened));
  const shown = (sheet: number) =>
    conditionalRules(book, book.sheets[sheet]).map(({ ranges, bar }) => [
      ranges.map(rangeText).join(' '),
      bar?.gradient,
    ]);
  assert.deepEqual([shown(0), shown(1)], [[['A1:A3 C1:C2 E1:E2', false]], [['B5:B6', false]]]);
  const markup = new TextDecoder().decode(book.package.partPeek(book.sheets[0].part));
  // The extension keeps its own list of cells, which has to match that of the main rule. Programs
  // that read it would otherwise draw the copies differently.
  assert.match(markup, /<xm:sqref>A1:A3 C1:C2 E1:E2</);
});

test('an edited rule keeps all that nobody changed, also where only newer programs know it', () => {
  const extension =
    '<extLst><ext uri="{78C0D931-6437-407d-A8EE-F0AAD7539E65}" xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main"><x14:conditionalFormattings><x14:conditionalFormatting xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main"><x14:cfRule type="expression" priority="3" id="{1}"><xm:f>Two!A1</xm:f><x14:dxf><border><left style="thin"/></border></x14:dxf></x14:cfRule><xm:sqref>D1:D9</xm:sqref></x14:conditionalFormatting></x14:conditionalFormattings></ext></extLst>';
  const rules =
    '<conditionalFormatting sqref="A1:A9"><cfRule type="aboveAverage" dxfId="1" priority="1" stopIfTrue="1" stdDev="2"/><cfRule type="expression" priority="2"><formula>A1&gt;1</formula></cfRule></conditionalFormatting>';
  // Some programs write their own formats beside those for everybody.
  const chosen =
    '<mc:AlternateContent xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006"><mc:Choice Requires="x"/><mc:Fallback><dxf/></mc:Fallback></mc:AlternateContent>';
  const dxf = '<dxf><font><b/><color theme="4"/></font><border><top style="double"/></border></dxf>';
  // The AlternateContent element counts as one format, number 0, which makes `dxf` number 1, the
  // one that `dxfId="1"` means. A new format then gets number 2.
  const opened = parseXlsx(
    sheetFile(
      { One: `<sheetData/>${rules}${extension}`, Two: '<sheetData/>' },
      {
        'xl/styles.xml': `<styleSheet ${sheetNamespaces}><dxfs count="2">${chosen}${dxf}</dxfs></styleSheet>`,
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['worksheet', 'worksheets/sheet2.xml'],
          rId3: ['styles', 'styles.xml'],
        }),
      },
    ),
  );
  const editor = new WorkbookEditor(opened);
  const text = (part: string) => new TextDecoder().decode(editor.book.package.partPeek(part));
  // An edit without changes must leave the very same book object, so this compares identity, not
  // content.
  changeRule(editor, 1, 0, {});
  assert.equal(editor.book, opened);
  changeRule(editor, 1, 0, { format: { italic: true } });
  changeRule(editor, 1, 1, { ranges: [parseRange('B1:B9')] });
  // The leading equals sign isn't stored. The rule stays in the extension, and the new fill goes
  // in before its border, which remains.
  changeRule(editor, 1, 2, { test: { kind: 'formula', formula: '=Two!A2' }, format: { fill: red } });
  const sheet = text('xl/worksheets/sheet1.xml');
  // The changed format is added as number 2 and the rule points to it, while stdDev and stopIfTrue
  // stay as they were.
  assert.match(sheet, /<cfRule type="aboveAverage" dxfId="2" priority="1" stopIfTrue="1" stdDev="2"\/>/);
  // With cells of its own, the rule leaves the block it shared, and A1>1 becomes B1>1.
  assert.match(sheet, /sqref="B1:B9"><cfRule type="expression" priority="2"><formula>B1&gt;1</);
  assert.match(sheet, /<xm:f>Two!A2<\/xm:f><x14:dxf><fill>.*<\/fill><border><left/);
  assert.match(
    text('xl/styles.xml'),
    /<font><i\/><b\/><color theme="4"\/><\/font><border><top style="double"/,
  );
  // Null takes a property away, while one that isn't named stays: the font keeps nothing but the
  // new underline, and the border is untouched.
  changeRule(editor, 1, 0, { format: { bold: null, color: null, italic: null, underline: true } });
  assert.match(text('xl/styles.xml'), /<dxf><font><u\/><\/font><border><top style="double"/);
});

test('new bars begin at zero in all programs that can, and keep doing so when they are edited', () => {
  const { editor, id, opened } = filled();
  const auto = { type: 'auto', text: '' } as const;
  const bar = { kind: 'bar', color: red, showsValue: true, stops: [auto, auto] } as const;
  addRule(editor, id, [parseRange('A1:A3')], bar);
  const saved = () => {
    const book = parseXlsx(saveWorkbook(editor.book, opened));
    return listedRules(book, book.sheets[0])[0].graphic!;
  };
  const stops = () => saved().stops.map(({ type, text }) => type + text);
  // The stops have to come back as 'auto' with empty text after a save, not as the plainer kind
  // that stands in for them in older markup.
  assert.deepEqual(stops(), ['auto', 'auto']);
  const from = { type: 'num', text: '3' } as const;
  editRule(editor, id, 0, [parseRange('A1:A3')], { ...bar, stops: [from, auto] });
  assert.deepEqual(stops(), ['num3', 'auto']);
  const solid = { ...bar, isSolid: true };
  editRule(editor, id, 0, [parseRange('A1:A3')], solid);
  assert.deepEqual(saved(), solid);
  // Going back to the first form must drop `isSolid` altogether. The strict comparison would also
  // fail on a key that is there but false or undefined.
  editRule(editor, id, 0, [parseRange('A1:A3')], bar);
  assert.deepEqual(saved(), bar);
});

test('a rule’s number format is stored so that other programs can read it', () => {
  const { opened, editor, id } = filled();
  const test = { kind: 'formula', formula: '=A1>A2' } as const;
  addRule(editor, id, [parseRange('A1:A6')], { test, format: { numberFormat: '0 "Stk' } });
  const code = () => {
    const { package: saved } = parseXlsx(saveWorkbook(editor.book, opened));
    // The greedy `.*` reaches the last formatCode on the line, so after the second change the
    // newest one is read. Quotes inside the value are written as `&quot;` and don't end the match
    // early.
    return /<dxf>.*formatCode="([^"]*)"/.exec(new TextDecoder().decode(saved.partPeek('xl/styles.xml')))?.[1];
  };
  // The open quote gets closed and the space before it a backslash: 0 "Stk is stored as 0\ "Stk".
  assert.equal(code(), '0\\ &quot;Stk&quot;');
  changeRule(editor, id, 0, { format: { numberFormat: '0 "kg' } });
  assert.equal(code(), '0\\ &quot;kg&quot;');
});

test('a mark begins at a number or a formula, and at nothing else', () => {
  const { editor, id } = filled();
  const icons = (text: string) =>
    ({
      kind: 'icons',
      set: '3Arrows',
      reversed: false,
      showsValue: true,
      stops: ['0', text, '67'].map(each => ({ type: 'percent', text: each }) as const),
    }) as const;
  // Only the middle stop varies; 0 and 67 are valid, so the error can come from 'abc' alone. In
  // '33 %' the sign is dropped, as the type already says percent.
  assert.throws(() => addRule(editor, id, [parseRange('A1:A6')], icons('abc')), /“abc” is neither/);
  addRule(editor, id, [parseRange('A1:A6')], icons('33 %'));
  const [{ graphic }] = listedRules(editor.book, editor.sheet(id));
  assert.equal(graphic!.stops[1]!.text, '33');
});
