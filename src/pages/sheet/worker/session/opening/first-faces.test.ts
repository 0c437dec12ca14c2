import assert from 'node:assert/strict';
import { test } from 'node:test';
import { createCanvas } from '@napi-rs/canvas';
import { broughtFaces } from '#main/fonts/brought-faces.ts';
import type { FromWorker } from '#pages/sheet/link/messages.ts';
import { SessionHost } from '#pages/sheet/worker/session/session-host.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { firstFaces } from './first-faces.ts';

const faces = broughtFaces(file => `/${file}`);

function needed(text: string) {
  const opened = parseXlsx(sheetFile({ Data: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  setInput(editor, 1, 1, 1, text);
  // Saved and read again, so that the text is found among the stored strings, as in a workbook
  // opened from a file.
  return [...firstFaces(faces, parseXlsx(saveWorkbook(editor.book, opened)))];
}

test('a workbook waits for the few font files that its own texts need', () => {
  // Both Ü and ß lie below U+0100, so they count as no rare characters and only "aA1" decides.
  const plain = needed('Überschuß');
  assert.ok(plain.length > 0 && plain.length <= 12, `${plain.length} of ${faces.length} files`);
  for (const text of ['Привет', 'Ελλάδα', 'مرحبا', '∑']) {
    const more = needed(text).filter(face => !plain.includes(face));
    assert.ok(more.length > 0 && more.length < 30, `${text}: ${more.length} files more`);
  }
});

test('a workbook with objects waits for the font files that their texts need, too', () => {
  const sheet = { Data: '<sheetData/>' };
  const filesFor = (text: string) => {
    // A fragment is enough, because the markup of objects is searched without being parsed. No
    // cell names Cambria: Caladea can only come from here.
    const chart = `<a:latin typeface="Cambria"/><a:t>${text}</a:t>`;
    return [...firstFaces(faces, parseXlsx(sheetFile(sheet, { 'xl/charts/chart1.xml': chart })))];
  };
  const plain = filesFor('Umsatz');
  assert.ok(plain.some(({ family }) => family.endsWith('Caladea')));
  assert.ok(plain.length <= 24, `${plain.length} files`);
  assert.ok(filesFor('Продажи').length > plain.length);
  // The same two letters as character references, one hexadecimal and one decimal: 41F is П, and
  // 1088 is 440 in hexadecimal, р.
  assert.deepEqual(filesFor('&#x41F;&#1088;'), filesFor('Пр'));
});

test('a workbook opens while the other font files are still on their way', async t => {
  // The mocked clock is never moved on, so the answer can't depend on a timer.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const asked: string[] = [];
  const bytes = sheetFile({ Data: '<sheetData><row r="1"><c r="A1"><v>1</v></c></row></sheetData>' });
  const early = new Set([...firstFaces(faces, parseXlsx(bytes))].map(({ url }) => url));
  const browser = {
    fonts: { add() {} },
    FontFace: class {
      load = async () => this;
    },
    OffscreenCanvas: class {
      constructor(width: number, height: number) {
        // biome-ignore lint/correctness/noConstructorReturn: stands in for the browser's own
        return createCanvas(width, height);
      }
    },
    requestAnimationFrame: () => 1,
    fetch: (url: string) => {
      asked.push(url);
      // Other files never arrive. If opening waited for one of them, the answer below would never
      // come.
      return early.has(url) ? Promise.resolve(new Response('font')) : new Promise(() => {});
    },
  };
  // Kept to be put back afterwards, as these globals are shared by the whole process.
  const before = Object.fromEntries(Object.keys(browser).map(name => [name, Reflect.get(globalThis, name)]));
  Object.assign(globalThis, browser);
  t.after(() => Object.assign(globalThis, before));
  const answer = await new Promise<FromWorker>(answered => {
    // Messages without an id are no answers and are passed over.
    const host = new SessionHost(message => 'id' in message && answered(message));
    const given = { document: { bytes }, faces, readOnly: true, isTight: false, memoryGiB: 8 };
    host.take({ id: 1, host: 'open', args: [{ ...given, writing: { locale: 'en-US' } }] });
  });
  assert.deepEqual(answer, { id: 1, answer: { viewOnly: false } });
  // Up to the answer, exactly the early files were asked for, in whatever order.
  assert.deepEqual(new Set(asked), early);
});
