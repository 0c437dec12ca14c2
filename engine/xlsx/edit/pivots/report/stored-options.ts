// The options of a PivotTable that its dialog shows: most are an attribute of its definition or of its cache.
import { setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attrIfAny, booleanAttr, numberAttr } from '#core/xml/node.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertEditable, assertOpen, reportLimit } from '#xlsx/edit/pivots/limits.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { setForm } from './report-options.ts';
import { formerReport, writeReport } from './write-report.ts';

/** Each with the name that it is stored by, and what holds without it. */
const reportFlags = {
  expandButtons: ['showDrill', true],
  fieldCaptions: ['showHeaders', true],
  mergeLabels: ['mergeItem', false],
  contextualTooltips: ['showDataTips', true],
  classicLayout: ['gridDropZones', false],
  autofitColumns: ['useAutoFormatting', false],
  preserveFormatting: ['preserveFormatting', true],
  multipleFilters: ['multipleFieldFilters', true],
  customLists: ['customListSort', true],
  enableShowDetails: ['enableDrill', true],
  reportFilterOverThenDown: ['pageOverThenDown', false],
  printExpandButtons: ['printDrill', false],
  repeatRowLabels: ['itemPrintTitles', false],
  printTitles: ['fieldPrintTitles', false],
} as const;

const cacheFlags = {
  saveSourceData: ['saveData', true],
  refreshOnOpen: ['refreshOnLoad', false],
} as const;

type Flags = Record<keyof typeof reportFlags | keyof typeof cacheFlags, boolean>;

export interface StoredOptions extends Readonly<Flags> {
  /** What stands in cells without a result, and in place of errors; null where that is as usual. */
  readonly emptyCells: string | null;
  readonly errorValues: string | null;
  /** How many steps an inner label is indented in the compact form. */
  readonly indent: number;
  /** How many report filters stand in a column, or in a row; 0 for all. */
  readonly reportFilterColumns: number;
}

export const optionFlags = [
  ...Object.keys(reportFlags),
  ...Object.keys(cacheFlags),
] as readonly (keyof Flags)[];

export function storedOptions({ package: source }: Workbook, part: string): StoredOptions {
  const root = source.xml(part);
  const cachePart = source.related(part, 'pivotCacheDefinition');
  const cache = cachePart && source.has(cachePart) ? source.xml(cachePart) : undefined;
  const read = (from: typeof cache, flags: Readonly<Record<string, readonly [string, boolean]>>) =>
    Object.entries(flags).map(([key, [name, usual]]) => [key, booleanAttr(from, name) ?? usual]);
  const text = (flag: string, usual: boolean, caption: string) =>
    (booleanAttr(root, flag) ?? usual) ? (attrIfAny(root, caption) ?? '') : null;
  return {
    ...(Object.fromEntries([...read(root, reportFlags), ...read(cache, cacheFlags)]) as Flags),
    emptyCells: text('showMissing', true, 'missingCaption'),
    errorValues: text('showError', false, 'errorCaption'),
    indent: numberAttr(root, 'indent', 1) + 1,
    reportFilterColumns: numberAttr(root, 'pageWrap', 0),
  };
}

/** Those that change no cell, so that a report which can only be looked at may have them, too. */
const besideCells: ReadonlySet<string> = new Set([
  ...Object.keys(reportFlags).filter(
    key => !['fieldCaptions', 'mergeLabels', 'reportFilterOverThenDown', 'classicLayout'].includes(key),
  ),
  ...Object.keys(cacheFlags),
]);

/** What isn't named stays. Call it within a step. */
export function changeOptions(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  options: Partial<StoredOptions>,
  mayCover = false,
): void {
  const isMoving = Object.keys(options).some(key => !besideCells.has(key));
  assertOpen(editor.book, part);
  if (isMoving) assertEditable(editor.book, part);
  const before = formerReport(editor.book, editor.sheet(ref), part);
  editPart(editor, part, root => {
    setFlags(root, options, reportFlags);
    // Each field needs a cell of its own, by which it is taken hold of.
    if (options.classicLayout) setForm(root, 'tabular');
    setText(root, options.emptyCells, ['showMissing', true], 'missingCaption');
    setText(root, options.errorValues, ['showError', false], 'errorCaption');
    const { indent, reportFilterColumns } = options;
    if (indent !== undefined) setAttribute(root, 'indent', Math.max(Math.round(indent) - 1, 0));
    if (reportFilterColumns !== undefined) setAttribute(root, 'pageWrap', Math.round(reportFilterColumns));
    return true;
  });
  const cache = editor.book.package.related(part, 'pivotCacheDefinition');
  const isOfCache = Object.keys(cacheFlags).some(key => key in options);
  if (cache && isOfCache)
    editPart(editor, cache, root => {
      setFlags(root, options, cacheFlags);
      return true;
    });
  if (isMoving && reportLimit(editor.book, part) === undefined)
    writeReport(editor, ref, part, before, mayCover);
}

function setFlags(
  element: LosslessNode,
  options: Partial<Flags>,
  flags: Readonly<Record<string, readonly [string, boolean]>>,
): void {
  for (const [key, [name, usual]] of Object.entries(flags)) {
    const on = options[key as keyof Flags];
    if (on === undefined) continue;
    setAttribute(element, name, on === usual ? undefined : Number(on));
  }
}

function setText(
  element: LosslessNode,
  text: string | null | undefined,
  [flag, usual]: readonly [string, boolean],
  caption: string,
): void {
  if (text === undefined) return;
  const isShown = text !== null;
  setAttribute(element, flag, isShown === usual ? undefined : Number(isShown));
  setAttribute(element, caption, text ? escapedText(text) : undefined);
}
