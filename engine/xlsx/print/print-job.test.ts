import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { simpleMeasurer } from '#test-support/simple-measurer.ts';
import { digitWidth, sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { parseRange } from '#xlsx/model/address.ts';
import { changedSheet } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { chartSheetPrintBox } from './chart-sheet-page.ts';
import { PageTables } from './page-tables.ts';
import { PrintJob } from './print-job.ts';
import type { PrintSettings } from './print-settings.ts';

const rows = (count: number) =>
  `<sheetData>${Array.from({ length: count }, (_, at) => `<row r="${at + 1}"><c r="A${at + 1}"><v>1</v></c></row>`).join('')}</sheetData>`;

test('a print holds the chosen sheets or cells, on the chosen paper, and changes nothing', () => {
  const opened = parseXlsx(sheetFile({ One: rows(120), Two: rows(1), Three: rows(1) }));
  const [one, two, three] = opened.sheets;
  const book = { ...opened, sheets: [one, changedSheet(two, { state: 'hidden' }), three] };
  const measure = simpleMeasurer;
  const job = (settings: PrintSettings, grouped: readonly number[] = []) =>
    new PrintJob(book, settings, {
      measure,
      locale: 'en-US',
      text: { date1904: false, locale: 'en-US' },
      fields: { file: '', path: '', date: '', time: '' },
      geometry: sheet => sheetGeometry(sheet, digitWidth(book, measure)),
      front: one,
      grouped,
      selection: [parseRange('A1:A3'), parseRange('A9')],
    });
  const cases: readonly [PrintSettings, number, boolean][] = [
    [{ what: 'activeSheets' }, 3, false],
    [{ what: 'entireWorkbook' }, 4, false],
    [{ what: 'selection' }, 2, false],
    [{ what: 'activeSheets', fit: { width: 1, height: 1 } }, 1, false],
    [{ what: 'activeSheets', landscape: true, paperSize: 1 }, 4, true],
  ];
  for (const [settings, count, isWide] of cases) {
    const { width, height } = job(settings).page(0);
    assert.deepEqual([job(settings).count, width > height], [count, isWide], JSON.stringify(settings));
  }
  assert.equal(job({ what: 'activeSheets' }, [three.id]).count, 4);
  assert.match(job({ what: 'entireWorkbook' }).page(3).label ?? '', /Three page 4/);
});

test('a chart sheet fits its page and is never made larger', () => {
  const page = { paper: { width: 800, height: 600 }, margins: { top: 50, bottom: 50, left: 50, right: 51 } };
  const place = (width: number, height: number) => {
    const { x, y, scale } = chartSheetPrintBox({ width, height }, page);
    return [x, y, scale];
  };
  assert.deepEqual(place(100, 100), [349, 250, 1]);
  assert.deepEqual(place(1398, 100), [50, 275, 0.5]);
});

test('a printed page is read aloud as the table of its cells', () => {
  const text = (address: string) => `<c r="${address}" t="inlineStr"><is><t>${address}</t></is></c>`;
  const data = `<row r="2">${text('B2')}${text('D2')}</row><row r="4">${text('D4')}</row>`;
  const book = parseXlsx(sheetFile({ One: `<sheetData>${data}</sheetData>` }));
  const measure = simpleMeasurer;
  const job = new PrintJob(
    book,
    { what: 'activeSheets' },
    {
      measure,
      locale: 'en-US',
      text: { date1904: false, locale: 'en-US' },
      fields: { file: '', path: '', date: '', time: '' },
      geometry: sheet => sheetGeometry(sheet, digitWidth(book, measure)),
      front: book.sheets[0]!,
      selection: [],
    },
  );
  const tables = new PageTables();
  const page = tables.add(job.page(0), 3);
  const cell = (address?: string) => ({ type: 'TD', ...(address && { address: `3/${address}` }) });
  const row = (...children: object[]) => ({ type: 'TR', children });
  assert.deepEqual(tables.structure.children, [
    { type: 'Table', children: [row(cell('B2'), cell('D2')), row(cell(), cell('D4'))] },
  ]);
  const named = page.primitives.flatMap(({ source }) => source?.address ?? []);
  assert.deepEqual(named, ['3/B2', '3/D2', '3/D4']);
});
