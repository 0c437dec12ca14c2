// Paints the README's picture: one report as a letter, a workbook and slides, each as the window shows it.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import sharp from 'sharp';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { runRecord } from '#docx/editor/run-record.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { applyPptxEdits } from '#pptx/editor/apply-edits.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { startApplication } from '#test-support/running-application.ts';
import '#test-support/documents/chart-workbooks.ts';
import { runRecord as editWorkbook } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const options = { languageTag: 'en-US' };
/**
 * The one source of numbers for all three documents. It is read-only, so those who need plain
 * arrays copy the rows.
 */
const months = [
  ['Month', 'Visitors', 'Members'],
  ['April', 1240, 310],
  ['May', 1585, 352],
  ['June', 2010, 418],
  ['July', 2475, 467],
] as const;
const form = 'column' as const;

function letter(): Uint8Array {
  const opened = parseDocx(blankDocumentBytes('docx', options));
  const session = new WordEditorSession(opened);
  const markdown = `# The garden in summer
The new beds brought **twice as many visitors** as last year, and half of them came again.
## What we did
- Opened the gate on Sundays
- Planted 140 yards of hedge
- Taught 12 classes how to graft
## Visitors by month`;
  runRecord(session, { op: 'insert_markdown', after: -1, markdown });
  // Blocks count from 0: title, paragraph, heading, three list items, and at 6 the heading
  // `Visitors by month`, which the table follows. Another line in the text above shifts this
  // number.
  runRecord(session, { op: 'insert_table', after: 6, cells: months.map(row => row.map(String)) });
  const { model } = session.document;
  return packageForSave(model.package, model.part, opened.package).toBytesView();
}

function workbook(): Uint8Array {
  const editor = new WorkbookEditor(parseXlsx(blankDocumentBytes('xlsx', options)));
  // The months fill rows 1 to 5 and the sums row 6: 7310 visitors and 1547 members. The table and
  // the chart below end at row 5, or the sums would stand there like one more month.
  const values = [...months.map(row => [...row]), ['Sum', '=SUM(B2:B5)', '=SUM(C2:C5)']];
  editWorkbook(editor, { op: 'set_cells', at: 'A1', values });
  editWorkbook(editor, { op: 'create_table', at: 'A1:C5' });
  editWorkbook(editor, { op: 'format_cells', at: 'A6:C6', font: { bold: true } });
  editWorkbook(editor, { op: 'insert_chart', at: 'A1:C5', form, title: 'Visitors by month' });
  return saveWorkbook(editor.book, editor.saved);
}

async function slides(): Promise<Uint8Array> {
  const blank = blankDocumentBytes('pptx', options);
  const [slide] = parsePptx(blank).slides;
  // Taken by position: the first shape of the blank slide gets the title, the second the subtitle.
  // Where one is missing, `text` gives no edit for it.
  const [title, subtitle] = slide!.shapes.map(({ id }) => String(id));
  const at = { slideIndex: 0 };
  const text = (shapeId: string | undefined, line: string): DeckOperation[] =>
    shapeId ? [{ type: 'shape.textLines', ...at, shapeId, lines: [{ text: line }] }] : [];
  const chart = { left: 420, top: 330, width: 440, height: 190, form, data: months.map(row => [...row]) };
  // The order counts: `chart.data` finds the chart by the `frameId` that `chart.insert` has just
  // given it.
  const edits = [
    ...text(title, 'The garden in summer'),
    ...text(subtitle, 'Twice as many visitors as last year'),
    { type: 'chart.insert', ...at, frameId: 'chart', chart },
    {
      type: 'chart.data',
      ...at,
      frameId: 'chart',
      change: { elements: { title: { text: 'Visitors by month' } } },
    },
  ] as DeckOperation[];
  // A fixed time instead of the current one goes into the edits.
  const { bytes } = await applyPptxEdits(blank, edits, { stamp: { at: new Date(0) } });
  return bytes;
}

const folder = mkdtempSync(join(tmpdir(), 'kestro-readme-'));
/**
 * The keys serve as file names and as the names of the tabs to click, and their order decides
 * which place each window gets.
 */
const files = { 'Report.docx': letter(), 'Visitors.xlsx': workbook(), 'Talk.pptx': await slides() };
const paths = Object.entries(files).map(([name, bytes]) => {
  const path = join(folder, name);
  writeFileSync(path, bytes);
  return path;
});
/**
 * The application's data lies in the temporary folder, too, so that removing this one folder
 * clears away everything.
 */
const running = await startApplication(join(folder, 'data'), paths);
try {
  const { page } = running;
  await page.setViewportSize({ width: 1000, height: 640 });
  const windows: Buffer[] = [];
  for (const name of Object.keys(files)) {
    await page.getByRole('tab', { name }).click();
    // Only the document in front isn't hidden; without this, a canvas of another tab could end the
    // wait.
    await page.locator('.document:not([hidden]) canvas').first().waitFor();
    // Pictures of pages and charts come a moment later, and nothing tells of the last one.
    await sleep(3000);
    windows.push(await page.screenshot());
  }
  // Two windows of 1000 side by side with margins of 40 make 2120. The third is centred, (2120 -
  // 1000) / 2 = 560, and starts at 580, so it covers the lowest 100 of the upper two, which end at
  // 680. 580 + 640 + 40 make the height of 1260.
  const background = { width: 2120, height: 1260, channels: 3, background: '#dfe5ee' } as const;
  const places = [
    { left: 40, top: 40 },
    { left: 1080, top: 40 },
    { left: 560, top: 580 },
  ] as const;
  // Later cards lie over earlier ones, so the slides come out on top. Each file needs a place of
  // its own in the list above.
  const cards = windows.map((input, at) => ({ input, ...places[at]! }));
  const picture = await sharp({ create: background }).composite(cards).png().toBuffer();
  // A second pipeline, because sharp resizes before it composites, in whatever order the calls
  // stand. In one pipeline the background would shrink to 1600 while the windows kept their size.
  await sharp(picture)
    .resize(1600)
    .webp({ quality: 84 })
    .toFile(join(import.meta.dirname, 'window.webp'));
} finally {
  // This runs after a failure as well. The folder goes only once the process has ended, as it may
  // still write there until then.
  running.process.kill();
  await running.ended;
  rmSync(folder, { recursive: true });
}
