// A worksheet's part: its rows, and around them what edits can change there.
import type { PartBytes } from '#core/bytes/spliced-bytes.ts';
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { elementMaker } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { sheetMarkup } from '#xlsx/markup/sheet-markup.ts';
import { writeTabColor } from '#xlsx/markup/tab-color.ts';
import { rangeText } from '#xlsx/model/address.ts';
import type { OutlineSettings, Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { FreshRows, type KeptRows, NotedTables } from '#xlsx/save/rows/kept-rows.ts';
import { type WrittenRows, writtenRows } from '#xlsx/save/rows/write-rows.ts';
import type { FileTables } from '#xlsx/save/tables/file-tables.ts';
import { columnFields, writeColumns } from './write-columns.ts';
import { writeView } from './write-view.ts';

/**
 * Makes the bytes of one worksheet from its stored part and its current state. The markup around
 * the rows is edited in place where a field differs from the opened sheet, while the rows come as
 * pieces from the row writer, and both are joined at the end. If an earlier save left its rows,
 * those are the starting point instead of the stored ones, and what they already recorded is added
 * to the flags. The generator passes on the pauses of the row writer, so the caller must run it to
 * its end to get the result.
 */
export interface WrittenSheet extends Pick<WrittenRows, 'formulasChanged' | 'lacksResults' | 'textsGone'> {
  readonly bytes: PartBytes;
}

export interface SheetSource {
  readonly stored: PartBytes | undefined;
  /** The sheet as `stored` holds it; both are missing for a new sheet. */
  readonly opened: Sheet | undefined;
  /** Its rows as the last save wrote them. */
  readonly kept: KeptRows | undefined;
}

/** `book` is the workbook as it was opened. */
export function* writtenSheet(
  { stored, opened, kept }: SheetSource,
  sheet: Sheet,
  book: Workbook,
  tables: FileTables,
): Generator<undefined, WrittenSheet> {
  const markup = sheetMarkup(stored);
  const { root, rows } = markup;
  // The markup comes from the stored part, so it is compared with the opened sheet even if kept
  // rows exist; only the rows may start from a later state.
  changeShell(root, sheet, opened, tables);
  // Kept bytes hold nothing but rows and are read whole; otherwise the rows are a stretch within
  // the part.
  const { source, start, end } = kept ? { source: kept.bytes, start: 0, end: kept.bytes.length } : rows;
  const data = { bytes: source, from: start, to: end, prefix: sameNamespace(root, '') };
  const noted = new NotedTables(tables, kept);
  // The kept rows already stand where earlier shifts put them. With three shifts then and five
  // now, only the last two are applied; taking all five would move rows twice.
  const changed = kept ? { ...sheet, shifts: sheet.shifts?.slice(kept.sheet.shifts?.length) } : sheet;
  const fresh = new FreshRows(source);
  const written = yield* writtenRows(data, changed, kept?.sheet ?? opened, noted, fresh.grown);
  // Rows are compared with the kept sheet here, so a formula changed before that save would go
  // unnoticed without its flag. The same holds for texts that are gone.
  const formulasChanged = written.formulasChanged || kept?.formulasChanged === true;
  const textsGone = written.textsGone || kept?.textsGone === true;
  // Only settled rows are kept for a next save. As rows that lack results are not among them,
  // `lacksResults` needs no carrying over from `kept`.
  const isLasting = !noted.isPassing && !written.awaitsResults && !written.lacksResults;
  const pieces = isLasting
    ? fresh.keep(
        { ...written, formulasChanged, textsGone },
        { sheet, opened, references: noted.references },
        book,
      )
    : written.pieces;
  return {
    formulasChanged,
    textsGone,
    lacksResults: written.lacksResults,
    bytes: markup.written(pieces),
  };
}

function changeShell(root: LosslessNode, sheet: Sheet, opened: Sheet | undefined, tables: FileTables): void {
  const element = elementMaker(root);
  // Fields are compared by identity, which suffices because versions of a workbook never change.
  // For a new sheet, each field that is not undefined counts as changed.
  const isChanged = (...fields: readonly (keyof Sheet)[]) =>
    fields.some(field => sheet[field] !== opened?.[field]);
  if (isChanged('cells')) {
    // A sheet without cells has no bounds and gets `A1`.
    const bounds = sheet.cells.bounds();
    setChild(root, element('dimension', { ref: bounds ? rangeText(bounds) : 'A1' }));
  }
  if (isChanged('merges')) {
    const merges = sheet.merges.map(merge => element('mergeCell', { ref: rangeText(merge) }));
    const list = merges.length > 0 ? element('mergeCells', { count: merges.length }, merges) : undefined;
    putChild(root, 'mergeCells', list);
  }
  if (isChanged(...columnFields)) writeColumns(root, sheet, tables);
  if (isChanged('rowOutline', 'columnOutline')) writeOutlineLevels(root, sheet);
  if (isChanged('defaultRowHeight', 'rowsHiddenByDefault', 'defaultHeightIsChosen')) {
    writeDefaultRows(root, sheet);
  }
  if (isChanged('defaultColumnWidth')) writeDefaultWidth(root, sheet);
  if (isChanged('outlineSettings')) writeOutlineSettings(root, sheet.outlineSettings);
  if (isChanged('tabColor')) writeTabColor(root, sheet.tabColor);
  if (isChanged('view')) writeView(root, sheet.view);
}

/** How the rows are that the part doesn't list. */
function writeDefaultRows(root: LosslessNode, sheet: Sheet): void {
  const { defaultRowHeight, rowsHiddenByDefault, defaultHeightIsChosen } = sheet;
  const isUsual = defaultRowHeight === 15 && !rowsHiddenByDefault && !defaultHeightIsChosen;
  // Usual settings need no element of their own, but one that is there must still be updated, for
  // it may hold older values.
  if (isUsual && !first(root, 'sheetFormatPr')) return;
  const element = ensureChild(root, 'sheetFormatPr');
  setAttribute(element, 'defaultRowHeight', defaultRowHeight);
  for (const [name, value] of [
    ['customHeight', defaultHeightIsChosen],
    ['zeroHeight', rowsHiddenByDefault],
  ] as const) {
    setAttribute(element, name, value ? '1' : undefined);
  }
}

function writeDefaultWidth(root: LosslessNode, { defaultColumnWidth, defaultRowHeight }: Sheet): void {
  const element = ensureChild(root, 'sheetFormatPr');
  // The format requires a default row height on this element, so one just made for the width gets
  // it as well.
  if (attribute(element, 'defaultRowHeight') === undefined)
    setAttribute(element, 'defaultRowHeight', defaultRowHeight);
  setAttribute(element, 'defaultColWidth', defaultColumnWidth === undefined ? undefined : defaultColumnWidth);
}

/** Summaries usually stand behind their groups. */
function writeOutlineSettings(root: LosslessNode, settings: OutlineSettings): void {
  const properties = ensureChild(root, 'sheetPr');
  const element = ensureChild(properties, 'outlinePr');
  for (const name of ['summaryBelow', 'summaryRight'] as const) {
    // Both settings count as on when the attribute is absent, so only an off is written.
    setAttribute(element, name, settings[name] ? undefined : '0');
  }
}

/** The deepest levels make room for the outline's buttons. */
function writeOutlineLevels(root: LosslessNode, sheet: Sheet): void {
  const format = ensureChild(root, 'sheetFormatPr');
  if (attribute(format, 'defaultRowHeight') === undefined) {
    setAttribute(format, 'defaultRowHeight', sheet.defaultRowHeight);
  }
  for (const [name, levels] of [
    ['outlineLevelRow', sheet.rowOutline],
    ['outlineLevelCol', sheet.columnOutline],
  ] as const) {
    // Runs with levels 1, 3 and 2 give 3. The leading 0 covers an outline without runs, where the
    // maximum would otherwise be minus infinity, and then no level is written.
    const deepest = Math.max(0, ...levels.runs().map(run => run.value));
    setAttribute(format, name, deepest > 0 ? deepest : undefined);
  }
  // The row height was made sure of above, so a single attribute must be that one. At the usual 15
  // the element tells nothing and goes; any other attribute, such as a column width, keeps it.
  if (attributeEntries(format).length === 1 && sheet.defaultRowHeight === 15) {
    removeChildren(root, 'sheetFormatPr');
  }
}
