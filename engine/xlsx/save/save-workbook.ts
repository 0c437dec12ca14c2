// The bytes of a workbook's file: parts that no edit touched are copied as they are stored.
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { FileWithGaps } from '#core/zip/distant-data.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { keptRows } from './rows/kept-rows.ts';
import { writeBegunTables } from './sheet/begun-tables.ts';
import { type SheetSource, writtenSheet } from './sheet/write-sheet.ts';
import { compactStrings } from './tables/compact-strings.ts';
import { fileTables } from './tables/file-tables.ts';
import { unusedStrings } from './tables/unused-strings.ts';
import { writingChartCaches } from './workbook/chart-caches.ts';
import { dropLostCaches } from './workbook/lost-caches.ts';
import { writeOwnEdition } from './workbook/own-edition.ts';
import { repairPackage } from './workbook/repair-package.ts';
import { writeScrolledFrames } from './workbook/scrolled-frames.ts';
import { selectFrontTab } from './workbook/select-tab.ts';
import { writeSheetTitles } from './workbook/sheet-titles.ts';
import { withTabOrder } from './workbook/tab-order-parts.ts';
import {
  askForCalculation,
  isReordered,
  isWorkbookChanged,
  tabsOf,
  writeWorkbook,
} from './workbook/write-workbook.ts';

/**
 * `opened` is the workbook as it was read: its package holds the stored form of all that stayed. The bytes are the
 * caller's own.
 */
export function saveWorkbook(book: Workbook, opened: Workbook): Uint8Array {
  const steps = saveSteps(book, opened);
  for (;;) {
    const { done, value } = steps.next();
    if (done) return ownFile({ bytes: value.toBytesView(), gaps: new Map() }, value, book).bytes;
  }
}

/** An unchanged package gives the very file that it reads its parts from. */
function ownFile(file: FileWithGaps, saved: OfficePackage, book: Workbook): FileWithGaps {
  return saved === book.package && file.gaps.size === 0 ? { ...file, bytes: file.bytes.slice() } : file;
}

/**
 * As `saveWorkbook`, in slices between which the event loop gets its turns. Versions of a workbook never change, so it
 * may be edited meanwhile. Photos that lie elsewhere stay there. `stamped` gives the package that is written in place
 * of a changed one.
 */
export async function saveWorkbookAsync(
  book: Workbook,
  opened: Workbook,
  stamped: (changed: OfficePackage) => OfficePackage = changed => changed,
  options: SliceOptions = {},
): Promise<FileWithGaps> {
  const saved = await writtenPackage(book, opened, options);
  const written = saved === book.package ? saved : stamped(saved);
  return ownFile(await written.toFile(options), written, book);
}

/** The package that a save zips, made in slices. */
export async function writtenPackage(
  book: Workbook,
  opened: Workbook,
  options: SliceOptions = {},
): Promise<OfficePackage> {
  await inflateTouched(book, opened);
  const steps = saveSteps(book, opened);
  let saved: OfficePackage | undefined;
  await inSlices(() => {
    const { done, value } = steps.next();
    if (done) saved = value;
    return !done;
  }, options);
  return saved!;
}

/** Has workers inflate what the file holds of changed sheets: at once, that would take as long as a few frames. */
async function inflateTouched(book: Workbook, opened: Workbook): Promise<void> {
  const before = new Set(opened.sheets);
  const touched = book.sheets.filter(sheet => !before.has(sheet) && book.package.has(sheet.part));
  await Promise.all(touched.map(({ part }) => book.package.inflateAhead(part)));
}

/** Whether charts may see something else: its cells changed, or lines came out of hiding or went there. */
const showsOthers = (sheet: Sheet, then: Sheet | undefined): boolean =>
  sheet.cells !== then?.cells ||
  sheet.hiddenRows !== then.hiddenRows ||
  sheet.hiddenColumns !== then.hiddenColumns;

/** Parts of sheets that neither a tab nor the file's list of sheets names. */
function lostSheets(parts: WorkbookParts, book: Workbook): readonly string[] {
  const listed = parts.relationships(book.part).map(({ target }) => target);
  const known = new Set([...listed, ...tabsOf(book).map(({ part }) => part)].map(part => part.toLowerCase()));
  return parts
    .partNames()
    .filter(part => /^xl\/(?:work|chart)sheets\/[^/]+\.xml$/i.test(part) && !known.has(part.toLowerCase()));
}

/** Gives the package to be written; between the steps somebody else may work. */
function* saveSteps(book: Workbook, opened: Workbook): Generator<undefined, OfficePackage> {
  const before = new Map(opened.sheets.map(sheet => [sheet.id, sheet]));
  const touched = book.sheets.filter(sheet => sheet !== before.get(sheet.id));
  const isListChanged = isWorkbookChanged(book, opened);
  const parts = new WorkbookParts(book.package);
  const isDamaged = repairPackage(parts, book.part);
  const lost = lostSheets(parts, book);
  if (touched.length === 0 && !isListChanged && !isDamaged && lost.length === 0) return book.package;
  const tables = fileTables(parts, book, opened);
  const gone = tabsOf(opened).filter(tab => !tabsOf(book).some(each => each.id === tab.id));
  let formulasChanged = gone.length > 0;
  let textsGone = gone.length > 0;
  let lacksResults = false;
  const sources: SheetSource[] = [];
  for (const sheet of touched) {
    const stored = parts.has(sheet.part) ? parts.bytes(sheet.part) : undefined;
    const then = stored && before.get(sheet.copyOf ?? sheet.id);
    sources.push({ stored, opened: then, kept: yield* keptRows(sheet, then, opened, tables) });
  }
  for (const [at, sheet] of touched.entries()) {
    const written = yield* writtenSheet(sources[at]!, sheet, opened, tables);
    parts.take(sheet.part, written.bytes);
    writeScrolledFrames(parts, sheet);
    writeBegunTables(parts, sheet);
    formulasChanged ||= written.formulasChanged;
    textsGone ||= written.textsGone;
    lacksResults ||= written.lacksResults;
    yield;
  }
  // A sheet that came and went again may have left a table, a chart or notes.
  for (const part of lost) parts.remove(part);
  yield* writingChartCaches(
    parts,
    book,
    touched.filter(sheet => showsOthers(sheet, before.get(sheet.id))),
  );
  if (isListChanged) {
    for (const { part } of gone) parts.remove(part);
    writeWorkbook(parts, book, opened);
    selectFrontTab(parts, book);
  }
  dropLostCaches(parts, book, opened);
  if (lacksResults) askForCalculation(parts, book.part);
  if (isListChanged) writeSheetTitles(parts, book, opened);
  // An order of calculation that lacks a formula would leave it uncalculated; whoever needs one makes it anew.
  const chain = formulasChanged ? parts.related(book.part, 'calcChain') : undefined;
  if (chain) parts.remove(chain);
  const unused = textsGone ? yield* unusedStrings(parts, book, opened) : new Set<number>();
  tables.strings.finish(parts, book.part, unused);
  if (unused.size > 0) yield* compactStrings(parts, book);
  tables.formats.finish();
  writeOwnEdition(parts);
  const saved = changedPackage(book.package, parts);
  if (!isReordered(book, opened)) return saved;
  return withTabOrder(
    saved,
    book,
    book.sheets.toSorted((one, other) => one.tab - other.tab).map(({ part }) => part),
  );
}
