import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { calculatedText } from '#docx/edit/forms/calculation.ts';
import { settleFormulas, updateFields } from '#docx/edit/references/fields/update-fields.ts';
import { insertColumns } from '#docx/edit/tables/commands/columns.ts';
import { mergeCells } from '#docx/edit/tables/commands/merge-and-split.ts';
import { deleteRows, insertRows, moveRows } from '#docx/edit/tables/commands/rows.ts';
import { sortRows } from '#docx/edit/tables/commands/sort-rows.ts';
import { proposedSum } from '#docx/edit/tables/grid/proposed-sum.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';

const t = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
const field = (code: string) => `<w:fldSimple w:instr='${code}'>${t('old')}</w:fldSimple>`;
const struck = '<w:del w:id="1"><w:r><w:delText>450</w:delText></w:r></w:del>';
const row = (content: string) => `<w:tr><w:tc><w:p>${content}</w:p></w:tc></w:tr>`;
const values = { now: new Date(), fileName: '', pages: 1, pageOf: () => undefined };

function columnOf(cells: readonly string[], symbol: string): WordEditorSession {
  const table = `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${cells.map(row).join('')}</w:tbl><w:p/>`;
  return new WordEditorSession(
    parseDocx(
      wordFile(table, {
        'word/settings.xml': `<w:settings ${wordNamespaces}><w:decimalSymbol w:val="${symbol}"/></w:settings>`,
        'word/_rels/document.xml.rels': relationships({ rId1: ['settings', 'settings.xml'] }),
      }),
    ),
  );
}

const texts = ({ document }: WordEditorSession) => document.paragraphs.map(({ text }) => text);

test('formulas read and write numbers as the document does', () => {
  const cases: readonly (readonly [
    symbol: string,
    cells: readonly string[],
    code: string,
    wanted: string,
  ])[] = [
    [',', ['1.234,50 €', '2,25 €'], '=SUM(ABOVE) \\# "#.##0,00 €"', '1.236,75 €'],
    [',', ['Betrag', '1.234,50 €', '37,00 €'], '=SUM(ABOVE)', '1.271,50 €'],
    [',', ['1 234,50 €', '37,00 €'], '=SUM(ABOVE)', '1\u00A0271,50 €'],
    [',', ['1 234,50 €', '37,00 €'], '=SUM(ABOVE) \\# "#\u00A0##0,00 €"', '1\u00A0271,50 €'],
    ['.', ['£1,200', '£4.5'], '=SUM(ABOVE)', '£1,204.50'],
    [',', ['3 €', '4 $'], '=SUM(ABOVE)', '7'],
    [',', ['3 €', '4 €'], '=COUNT(ABOVE)', '2'],
    [',', ['1.234,50', '2,25'], '=SUM(ABOVE) \\# "#,##0.00"', '1.236,75'],
    [',', ['12 345,5', '1'], '=SUM(ABOVE)*1,5', '18519,75'],
    [',', ['1,005'], '=ROUND(A1;2) \\# "0,000"', '1,010'],
    [',', ['3'], '=SUM(1,2,A1)', '6'],
    ['.', ['4', '5'], '=SUM(A:A)+SUM(1:2)', '18'],
    ['.', ['5%', '10%'], '=SUM(ABOVE) \\# "0%"', '15%'],
    ['.', ['5%', '10%'], '=SUM(ABOVE)*100 \\# "0%"', '15%'],
    ['.', ['1,234.50', '1’000.25'], '=SUM(ABOVE) \\# "#,##0.00"', '2,234.75'],
  ];
  for (const [symbol, cells, code, wanted] of cases) {
    const session = columnOf([...cells.map(t), field(code)], symbol);
    session.select({
      anchor: { paragraph: cells.length, offset: 0 },
      focus: { paragraph: cells.length, offset: 3 },
    });
    session.run('', updateFields(values));
    assert.equal(texts(session)[cells.length], wanted, code);
  }
  const { document } = columnOf([t('1.234,50 €'), t('37,00 €'), t('')], ',');
  assert.equal(proposedSum(document, 2)?.picture, '#,##0.00 €');
  assert.equal(calculatedText('=0,5*3', '', [], ','), '1,5');
});

test('a total leaves out what was deleted while changes were tracked: a number in its cell, and a whole row', () => {
  const track = { author: 'Ann', date: '2026-01-01T00:00:00Z' };
  for (const code of ['=SUM(ABOVE)', '=SUM(A1:A3)']) {
    const session = columnOf([t('300'), t('70'), struck + t('480'), field(code)], '.');
    session.select(caretAt(1, 0));
    session.run('', deleteRows, { track });
    session.select({ anchor: { paragraph: 3, offset: 0 }, focus: { paragraph: 3, offset: 3 } });
    session.run('', updateFields(values));
    assert.equal(texts(session)[3], '780', code);
  }
});

test('a total counts with the totals that the same update wrote, above it or below', () => {
  const session = columnOf([field('=A4*2'), t('3'), t('4'), field('=SUM(A2:A3)'), field('=A4+A1')], '.');
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 4, offset: 3 } });
  session.run('', updateFields(values));
  settleFormulas(only => session.run('', updateFields(values, only)));
  assert.deepEqual(texts(session).slice(0, 5), ['14', '3', '4', '7', '21']);
});

test('formulas go on with the same cells when rows and columns come, go or change places', () => {
  const cells = [
    ['Item', '2025', 'Price', 'Cost'],
    ['b', '3', '2', field('=B2*C2')],
    ['a', '4', '5', field('=B3*C3')],
    ['Sum', field('=SUM(B2:B3)'), field('=AVERAGE(C2:C2)'), field('=SUM(B2:B2;D3)')],
  ];
  const table = cells.map(
    each =>
      `<w:tr>${each.map(text => `<w:tc><w:p>${text.startsWith('<') ? text : t(text)}</w:p></w:tc>`).join('')}</w:tr>`,
  );
  const file = wordFile(
    `<w:tbl><w:tblGrid>${'<w:gridCol w:w="99"/>'.repeat(4)}</w:tblGrid>${table.join('')}</w:tbl><w:p/>`,
  );
  const all = '=B2*C2 =B3*C3 =SUM(B2:B3) =AVERAGE(C2:C2) =SUM(B2:B2;D3)';
  for (const [command, cell, codes, last = cell] of [
    [insertRows('after'), 9, '=B2*C2 =B3*C3 =SUM(B2:B4) =AVERAGE(C2:C2) =SUM(B2:B2;D3)'],
    [insertRows('before'), 5, '=B3*C3 =B4*C4 =SUM(B2:B4) =AVERAGE(C3:C3) =SUM(B3:B3;D4)'],
    [insertRows('after'), 13, all],
    [deleteRows, 9, '=B2*C2 =SUM(B2:B2) =AVERAGE(C2:C2) =SUM(B2:B2;#REF!)'],
    [insertColumns('before'), 1, '=C2*D2 =C3*D3 =SUM(C2:C3) =AVERAGE(D2:D2) =SUM(C2:C2;E3)'],
    [mergeCells, 5, '=B2*B2 =B3*C3 =SUM(B2:B3) =AVERAGE(B2:B2) =SUM(B2:B2;D3)', 6],
    [moveRows('down'), 5, '=B2*C2 =B3*C3 =SUM(B2:B3) =AVERAGE(C3:C3) =SUM(B3:B3;D2)'],
  ] as const) {
    const session = new WordEditorSession(parseDocx(file));
    session.select({ anchor: { paragraph: cell, offset: 0 }, focus: { paragraph: last, offset: 0 } });
    session.run('', command);
    const stored = serialize(session.document.body);
    assert.equal([...stored.matchAll(/w:instr=["'](.*?)["']/g)].map(([, code]) => code).join(' '), codes);
  }
});

test('rows are sorted by such numbers', () => {
  for (const [symbol, cells] of [
    [',', ['1.234,5', '20', '3,75']],
    ['.', ['1,234.5', '20', '3.75']],
  ] as const) {
    const session = columnOf(cells.map(t), symbol);
    session.run('', sortRows('up', 'en'));
    assert.deepEqual(texts(session).slice(0, 3), cells.toReversed());
  }
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  const code = '<w:r><w:instrText>=4*5</w:instrText></w:r>';
  const total = mark('begin') + code + mark('separate') + t('20') + mark('end');
  const session = columnOf([struck + t('480'), t('1000'), total], '.');
  session.run('', sortRows('up', 'en'));
  assert.deepEqual(texts(session).slice(0, 3), ['20', '450480', '1000'], 'by what stands');
});
