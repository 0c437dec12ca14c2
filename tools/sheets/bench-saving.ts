// How long workbooks take to save, beside what deflating the changed sheet alone takes.
import { codecs } from '#core/bytes/codecs.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { registerNativeCodecs } from '#main/device/native-codecs.ts';
import { largeSheetFile } from '#test-support/documents/large-files.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook, saveWorkbookAsync } from '#xlsx/save/save-workbook.ts';
import { report, time } from './measure.ts';

/** The longest wait of something that wants a turn every millisecond, while the work runs. */
async function longestWait(work: () => Promise<unknown>): Promise<number> {
  let longest = 0;
  let last = performance.now();
  const timer = setInterval(() => {
    const now = performance.now();
    // A tick can only come when the thread is free, so the gap between two ticks shows how long it
    // was held. Ticks at 1, 2 and 45 ms leave gaps of 1, 1 and 43, and 43 is kept.
    longest = Math.max(longest, now - last);
    last = now;
  }, 1);
  await work();
  clearInterval(timer);
  return longest;
}

export async function saving(): Promise<void> {
  // As in the window, other threads compress.
  registerNativeCodecs();
  const file = largeSheetFile();
  const sheet = new OfficePackage(file).partPeek('xl/worksheets/sheet1.xml');
  // The floor compresses the sheet's XML as it stands in the opened file, without writing any of
  // it anew.
  const floor = time(() => codecs().deflate(sheet), 3);
  const first = new WorkbookEditor(parseXlsx(file));
  // Taken before the edit, so that the save below gets the book as it was opened beside the
  // editor's present one.
  const { book } = first;
  setInput(first, 1, 5000, 3, '7');
  const wait = await longestWait(() => saveWorkbookAsync(first.book, book));
  report('the longest wait of a key during the first save', wait, 16, 'a frame');
  // A second parse gives the timed saves a workbook of their own, which the save above hasn't
  // touched.
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened);
  let value = 0;
  const edited = () => {
    // The counter gives each run another value (1, 2, 3 and so on), so every save has a real
    // change to write.
    setInput(editor, 1, 5000, 3, String(++value));
    return editor.book;
  };
  // One run only, so that this is the first save of this editor; the ones after it are timed
  // separately below.
  report(
    'a million cells saved, one changed',
    time(() => saveWorkbook(edited(), opened), 1),
    floor,
    'deflating',
  );
  report(
    'the same again',
    time(() => saveWorkbook(edited(), opened), 3),
    floor,
    'deflating',
  );
  // Many files lack the results of their formulas: then all rows with one differ from what was opened.
  editor.calculate();
  report(
    'the same once its formulas have results',
    time(() => saveWorkbook(edited(), opened), 3),
    floor,
    'deflating',
  );
  const by = [{ line: 'A', descending: true }];
  // Ten columns by 100,000 rows are all of the million cells. The sort itself isn't timed, only
  // the saves behind it.
  runRecord(editor, { op: 'sort_rows', at: 'A1:J100000', by });
  for (const when of ['once sorted', 'after that'])
    report(
      `the same ${when}`,
      time(() => saveWorkbook(edited(), opened), 1),
      floor,
      'deflating',
    );
  report(
    'a row inserted above them',
    time(() => insertLines(editor, 1, 'row', 3, 1), 1),
    floor,
    'deflating',
  );
  // No value is typed here: the inserted row is what has changed since the save before.
  report(
    'saved after that',
    time(() => saveWorkbook(editor.book, opened), 1),
    floor,
    'deflating',
  );
}
