import assert from 'node:assert/strict';
import { test } from 'node:test';
import { deflateSync, unzipSync, zipSync } from 'fflate';
import { OfficePackage } from '#core/package/office-package.ts';
import { relationships, sheetFile } from '#test-support/office-file.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { entryContent, OverBudget } from './entry-content.ts';
import { dataEnd } from './local-entries.ts';
import { xlsxPackageDamaged } from './package-damage.ts';
import { repairWorkbook } from './repair-workbook.ts';
import { rowFromCells } from './sheet-rows.ts';

const row = (number: number, text: string) =>
  `<row r="${number}"><c r="A${number}" t="inlineStr"><is><t>${text}</t></is></c></row>`;
const workbook = sheetFile({ Income: `<sheetData>${row(1, 'kept')}</sheetData>`, Costs: '<sheetData/>' });
const directory = new TextDecoder('latin1').decode(workbook).indexOf('PK\u0001\u0002');

const sheetNames = (bytes: Uint8Array) =>
  new OfficePackage(bytes).xml('xl/workbook.xml').children[0]!.children.map(sheet => sheet.attributes.name);

test('a workbook without its directory comes back whole', () => {
  const cut = workbook.slice(0, directory);
  assert.ok(xlsxPackageDamaged(cut) && !xlsxPackageDamaged(workbook));
  const repaired = repairWorkbook(cut);
  assert.ok(repaired);
  assert.deepEqual(repaired.removed, []);
  assert.deepEqual(sheetNames(repaired.bytes), ['Income', 'Costs']);
  const same = (name: string) => assert.deepEqual(unzipSync(repaired.bytes)[name], unzipSync(workbook)[name]);
  ['xl/workbook.xml', 'xl/worksheets/sheet1.xml', 'xl/worksheets/sheet2.xml'].forEach(same);
});

test('what was cut off or damaged is left out and told', () => {
  const parts = unzipSync(workbook);
  const sheet = new TextDecoder().decode(parts['xl/worksheets/sheet1.xml']);
  const broken = sheet.replace(
    '</sheetData></worksheet>',
    `<row><c r="A3"/></row>${row(4, 'broken').slice(0, 30)}`,
  );
  const damaged = zipSync({
    'xl/worksheets/sheet1.xml': new TextEncoder().encode(broken),
    'xl/worksheets/sheet2.xml': parts['xl/worksheets/sheet2.xml']!,
    'xl/workbook.xml': parts['xl/workbook.xml']!,
  });
  const repaired = repairWorkbook(damaged.slice(0, -100));
  assert.ok(repaired);
  assert.deepEqual(sheetNames(repaired.bytes), ['Income', 'Costs']);
  const rows = new OfficePackage(repaired.bytes).xml('xl/worksheets/sheet1.xml').children[0]!.children;
  assert.deepEqual(
    rows.map(({ attributes }) => attributes.r),
    ['1', '3'],
  );
  assert.match(repaired.removed.join('\n'), /rows of \/xl\/worksheets\/sheet1.xml/);
  assert.equal(repairWorkbook(new TextEncoder().encode('PK nothing')), undefined);
});

test('texts before the damage are kept; a damaged theme needs no repair', () => {
  const si = (text: string) => `<si><t>${text}</t></si>`;
  const damaged = sheetFile(
    { One: '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>' },
    {
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['sharedStrings', 'sharedStrings.xml'],
        rId3: ['theme', 'theme/theme1.xml'],
      }),
      'xl/theme/theme1.xml': '<theme><',
      'xl/sharedStrings.xml': `<sst>${si('kept')}${si('lost').slice(0, 9)}`,
    },
  );
  assert.ok(xlsxPackageDamaged(damaged));
  const repaired = repairWorkbook(damaged);
  assert.match(repaired?.removed.join() ?? '', /Repaired records: \/xl\/sharedStrings.xml/);
  assert.equal(parseXlsx(repaired!.bytes).sheets[0]!.cells.at(1, 1)?.value, 'kept');

  const sound = sheetFile({ One: '<sheetData/>' }, { 'xl/theme/theme1.xml': '<theme><' });
  assert.ok(!xlsxPackageDamaged(sound));
});

test('what lay behind the cut is missed: sheets by their names, and texts that cells name', () => {
  const cell = '<sheetData><row r="1"><c r="A1" t="s"><v>0</v></c></row></sheetData>';
  const whole = unzipSync(
    sheetFile(
      { One: cell, Two: '<sheetData/>' },
      {
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['worksheet', 'worksheets/sheet2.xml'],
          rId3: ['sharedStrings', 'sharedStrings.xml'],
          rId4: ['theme', 'theme/theme1.xml'],
        }),
      },
    ),
  );
  const cut = (...names: readonly string[]) => {
    const rest = Object.entries(whole).filter(([name]) => !names.includes(name));
    return repairWorkbook(zipSync(Object.fromEntries(rest)).slice(0, -100))!.removed.join('\n');
  };
  const second = 'xl/worksheets/sheet2.xml';
  assert.match(cut(second), /“Two” is missing\.\nTexts of cells are missing\.\nRemoved part: \/xl\/theme/);
  assert.match(cut('xl/_rels/workbook.xml.rels'), /Texts of cells are missing/);
});

test('sheets keep their names only where nothing can be mistaken', () => {
  const links = relationships({});
  const other = sheetFile(
    { One: '<sheetData/>', Two: '<sheetData/>' },
    { 'xl/_rels/workbook.xml.rels': links },
  );
  const parts = unzipSync(other);
  const { 'xl/worksheets/sheet1.xml': _gone, ...rest } = parts;
  assert.deepEqual(sheetNames(repairWorkbook(zipSync(rest))!.bytes), ['Two']);
  const renamed = new TextDecoder().decode(parts['xl/workbook.xml']).replace('rId2', 'rId7');
  const unsure = zipSync({ ...parts, 'xl/workbook.xml': new TextEncoder().encode(renamed) });
  assert.deepEqual(sheetNames(repairWorkbook(unsure)!.bytes), ['Sheet1', 'Sheet2']);
});

test('an entry is inflated only within its bounds', () => {
  const data = deflateSync(new Uint8Array(1000));
  const entry = { data, method: 8, flags: 0, crc: -1 };
  assert.equal(entryContent(entry, { left: 5000, entry: 1000 })?.length, 1000);
  assert.equal(entryContent(entry, { left: 5000, entry: 999 }), undefined);
  assert.throws(() => entryContent(entry, { left: 999, entry: 999 }), OverBudget);
  assert.equal(entryContent({ ...entry, flags: 1 }, { left: 5000, entry: 5000 }), undefined);
  assert.equal(entryContent({ ...entry, crc: 1 }, { left: 5000, entry: 5000 }), undefined);
});

test('rows are placed by their cells, data ends before its descriptor', () => {
  const cases: [cells: string, row: number | undefined][] = [
    ['<c r="A5"/><c r="C5"><v>1</v></c>', 5],
    ['<c r="A5"/><c r="C6"/>', undefined],
    ['<c r="A5"/><c><v>1</v></c>', undefined],
    ['', undefined],
  ];
  for (const [cells, expected] of cases) assert.equal(rowFromCells('', cells), expected);
  const header = (at: number) => {
    const bytes = new Uint8Array(40);
    bytes.set([80, 75, 3, 4], at);
    return bytes;
  };
  assert.deepEqual(
    [dataEnd(header(20), 0), dataEnd(header(5), 0), dataEnd(new Uint8Array(9), 0)],
    [8, 5, -1],
  );
});
