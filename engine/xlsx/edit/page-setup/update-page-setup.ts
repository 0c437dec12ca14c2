// Changes of how a sheet is printed: paper, margins, scale, breaks, areas and titles.
import { attributes, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild, removeChildren } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first, isBlank } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace, serialize } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { absoluteText, columnName, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { DefinedName } from '#xlsx/model/workbook.ts';
import {
  defaultPaper,
  type HeaderFooter,
  type Margins,
  type PrintedErrors,
  type PrintedNotes,
  printAreaName,
  printTitlesName,
  readPageSetup,
} from '#xlsx/print/page-setup.ts';

/**
 * Thrown for values that can't be a page setup, by the checks here and by the parsing of typed
 * references. A caller can tell it from other user-facing errors by its class.
 */
export class PageSetupError extends UserFacingError {
  override name = 'PageSetupError';
}

/** What isn't named stays. Margins are inches. */
export interface PageSetupPatch {
  readonly paperSize?: number;
  readonly landscape?: boolean;
  readonly margins?: Readonly<
    Partial<Record<'top' | 'bottom' | 'left' | 'right' | 'header' | 'footer', number>>
  >;
  readonly scale?: number;
  /** Pages across and down, 0 for as many as it takes; `null` prints at the scale again. */
  readonly fit?: { readonly width: number; readonly height: number } | null;
  readonly overThenDown?: boolean;
  /** `null` counts on from the sheet before. */
  readonly firstPageNumber?: number | null;
  readonly blackAndWhite?: boolean;
  readonly notes?: PrintedNotes;
  readonly errors?: PrintedErrors;
  readonly gridlines?: boolean;
  readonly headings?: boolean;
  readonly centeredAcross?: boolean;
  readonly centeredDown?: boolean;
  /**
   * The whole new list, not an addition. An id is the line before the break, so 4 breaks between
   * rows 4 and 5; an empty list removes all breaks of the axis.
   */
  readonly rowBreaks?: readonly number[];
  readonly columnBreaks?: readonly number[];
  /**
   * An empty list takes the print area away; a missing one leaves it.
   */
  readonly printArea?: readonly Range[];
  /**
   * First and last row, counted from 1 and both included; `null` takes the title rows away.
   */
  readonly titleRows?: readonly [first: number, last: number] | null;
  readonly titleColumns?: readonly [first: number, last: number] | null;
  /**
   * An empty text removes that header or footer. Texts and flags that aren't named stay.
   */
  readonly headerFooter?: Partial<HeaderFooter>;
}

/**
 * Points in an inch. Stored margins are read in points, while a patch and the file's markup have
 * inches.
 */
const inch = 72;
const mostPages = 32_767;

/** Margins are checked together with those that stay. */
export function checkSetup({ scale, margins, fit, firstPageNumber }: PageSetupPatch, stored: Margins): void {
  if (scale !== undefined && !(Number.isInteger(scale) && scale >= 10 && scale <= 400)) {
    throw new PageSetupError(tr('Scale must be a whole percentage between 10 and 400.'));
  }
  for (const [name, value] of Object.entries(margins ?? {})) {
    // Written as a negated range so that `NaN`, which fails every comparison, is refused too.
    if (!(value >= 0 && value <= 49)) {
      throw new PageSetupError(tr('The {name} margin must be between 0 and 49 inches.', { name }));
    }
  }
  // The new margin, or else the stored one converted to inches. A new top of 10 with a stored
  // bottom of 864 points gives 10 + 12 = 22 and is refused.
  const side = (name: 'top' | 'bottom' | 'left' | 'right') => margins?.[name] ?? stored[name] / inch;
  // Checked only when the patch names margins, so stored ones that are too wide don't block a
  // change of something else.
  if (margins && (side('top') + side('bottom') >= 22 || side('left') + side('right') >= 17)) {
    throw new PageSetupError(tr('Margins do not fit page size.'));
  }
  // A `fit` that is missing or `null` gives no numbers to check. Zero passes, as it stands for as
  // many pages as it takes.
  for (const pages of fit ? [fit.width, fit.height] : []) {
    if (!(Number.isInteger(pages) && pages >= 0 && pages <= mostPages)) {
      throw new PageSetupError(tr('Fit to pages must be a whole number between 1 and 32767.'));
    }
  }
  // Missing and `null` are both taken as 1, which passes, because neither brings a number to
  // check.
  const firstNumber = firstPageNumber ?? 1;
  if (!(Number.isInteger(firstNumber) && firstNumber >= 0 && firstNumber <= mostPages)) {
    throw new PageSetupError(tr('The first page number must be a whole number between 0 and 32767.'));
  }
}

/** One step; `label` names it for undo. */
export function updatePageSetup(
  editor: WorkbookEditor,
  ref: SheetRef,
  patch: PageSetupPatch,
  label = tr('Page Setup'),
): void {
  checkSetup(patch, readPageSetup(editor.book, editor.sheet(ref)).margins);
  editor.transact(label, () => {
    editSheetMarkup(editor, ref, root => {
      // `writeMarkup` doesn't tell whether it changed anything, so the markup is compared before
      // and after; equal text is reported as no change.
      const before = serialize(root);
      writeMarkup(root, patch, defaultPaper(editor.book));
      return serialize(root) !== before;
    });
    // Print area and titles are defined names of the workbook, not markup of the sheet, so they
    // are written apart. An empty list is truthy and gets here, which is how an area is removed.
    if (patch.printArea) writeName(editor, ref, printAreaName, patch.printArea.map(absoluteRange));
    // Compared with `undefined`, not tested for truth, since `null` has to get through to remove
    // titles.
    if (patch.titleRows !== undefined || patch.titleColumns !== undefined) writeTitles(editor, ref, patch);
  });
}

/** `usual` is the paper of sheets that name none. */
export function writeMarkup(root: LosslessNode, patch: PageSetupPatch, usual: number): void {
  // Sets the given attributes on one child of the root. Values that are `undefined` are left out,
  // but `false` and 0 are written; when nothing is left, no empty element is made.
  const set = (name: string, attributes: Readonly<Record<string, string | number | boolean | undefined>>) => {
    const given = Object.entries(attributes).filter(([, value]) => value !== undefined);
    if (given.length === 0) return;
    // Has to be asked before `ensureChild`, which creates the element.
    const isNew = name === 'pageSetup' && !first(root, name);
    const element = ensureChild(root, name);
    // A setup that names no paper means another one than a sheet without a setup.
    if (isNew) setAttribute(element, 'paperSize', usual);
    // Comes after the usual paper, so a paper size in the patch wins. Booleans are written as 1
    // and 0.
    for (const [key, value] of given)
      setAttribute(element, key, typeof value === 'boolean' ? Number(value) : value);
  };
  set('printOptions', {
    gridLines: patch.gridlines,
    headings: patch.headings,
    horizontalCentered: patch.centeredAcross,
    verticalCentered: patch.centeredDown,
  });
  if (patch.margins) {
    const element = ensureChild(root, 'pageMargins');
    const usual = { left: 0.7, right: 0.7, top: 0.75, bottom: 0.75, header: 0.3, footer: 0.3 };
    // Later entries win: usual values, then those of the file, then the patch. The element needs
    // all six margins, so a sheet without one that gets `top: 2` also gets 0.7 left and right,
    // 0.75 at the bottom and 0.3 for header and footer.
    for (const [name, value] of Object.entries({ ...usual, ...attributes(element), ...patch.margins }))
      setAttribute(element, name, value);
  }
  // A `fit` of `null` leaves the stored page counts, and a first page number of `null` leaves the
  // stored number. What turns them off are `fitToPage` below and `useFirstPageNumber`, which
  // become 0.
  set('pageSetup', {
    paperSize: patch.paperSize,
    scale: patch.scale,
    fitToWidth: patch.fit?.width,
    fitToHeight: patch.fit?.height,
    pageOrder:
      patch.overThenDown === undefined ? undefined : patch.overThenDown ? 'overThenDown' : 'downThenOver',
    firstPageNumber: patch.firstPageNumber ?? undefined,
    useFirstPageNumber: patch.firstPageNumber === undefined ? undefined : patch.firstPageNumber !== null,
    blackAndWhite: patch.blackAndWhite,
    cellComments: patch.notes,
    errors: patch.errors,
    orientation: patch.landscape === undefined ? undefined : patch.landscape ? 'landscape' : 'portrait',
  });
  if (patch.fit !== undefined) {
    const setup = ensureChild(ensureChild(root, 'sheetPr'), 'pageSetUpPr');
    setAttribute(setup, 'fitToPage', patch.fit ? '1' : '0');
  }
  // `max` is the end of the break along the other axis, counted from 0: a row break runs to the
  // last column, a column break to the last row.
  if (patch.rowBreaks) writeBreaks(root, 'rowBreaks', patch.rowBreaks, lastColumn - 1);
  if (patch.columnBreaks) writeBreaks(root, 'colBreaks', patch.columnBreaks, lastRow - 1);
  if (patch.headerFooter) writeHeaderFooter(root, patch.headerFooter);
}

function writeBreaks(root: LosslessNode, name: string, ids: readonly number[], max: number): void {
  // Duplicates go, and so does 0, as there is no page before the first line. The ids have to be in
  // order: [7, 3, 3, 0] becomes 3 and 7 with a count of 2.
  const sorted = [...new Set(ids)].filter(id => id > 0).sort((one, other) => one - other);
  const count = sorted.length;
  const breaks = sorted.map(id => create(sameNamespace(root, 'brk'), { id, max, man: 1 }));
  const list = create(sameNamespace(root, name), { count, manualBreakCount: count }, breaks);
  // Replaces the whole element; without breaks it is removed rather than left empty.
  putChild(root, name, count > 0 ? list : undefined);
}

/** What the flags of headers mean where they are missing. */
const usualFlags = {
  differentFirst: false,
  differentOddEven: false,
  scaleWithDoc: true,
  alignWithMargins: true,
} as const;

function writeHeaderFooter(root: LosslessNode, changes: Partial<HeaderFooter>): void {
  const texts = ensureChild(root, 'headerFooter');
  for (const [name, value] of Object.entries(changes)) {
    // The type of the value decides: texts become child elements, flags become attributes of
    // `headerFooter`.
    if (typeof value === 'string') {
      // An empty text makes no element, so the stored header or footer is taken out.
      const text = value ? create(sameNamespace(root, name), {}, [escapeText(value)]) : undefined;
      putChild(texts, name, text);
    } else {
      // A flag is written only where it differs from its meaning when missing: `scaleWithDoc:
      // false` becomes 0, `true` isn't written.
      const isUsual = value === usualFlags[name as keyof typeof usualFlags];
      setAttribute(texts, name, isUsual ? undefined : Number(value));
    }
  }
  // The element was made at the start if it was missing, so it goes again when no text or flag is
  // left in it.
  if (isBlank(texts)) removeChildren(root, 'headerFooter');
}

/** As a name stores it; whole rows and columns are named without the other axis. */
export function absoluteRange(range: Range): string {
  const { top, left, bottom, right } = range;
  // Rows 3 to 5 over all columns give “$3:$5”, columns A to B over all rows give “$A:$B”. The
  // whole sheet meets both tests and is named by its rows.
  if (left === 1 && right === lastColumn) return `$${top}:$${bottom}`;
  if (top === 1 && bottom === lastRow) return `$${columnName(left)}:$${columnName(right)}`;
  return absoluteText(range);
}

function writeTitles(editor: WorkbookEditor, ref: SheetRef, patch: PageSetupPatch): void {
  // Rows and columns share one defined name that is written whole, so the axis the patch doesn't
  // mention has to be read back or it would be lost.
  const stored = readPageSetup(editor.book, editor.sheet(ref));
  // `undefined` keeps the stored lines, while `null` is passed on and leaves the axis out of the
  // name.
  const lines = (changed: readonly [number, number] | null | undefined, kept: typeof stored.titleRows) =>
    changed === undefined ? kept && ([kept.first, kept.last] as const) : changed;
  const columns = lines(patch.titleColumns, stored.titleColumns);
  const rows = lines(patch.titleRows, stored.titleRows);
  // Columns come before rows: columns 1 to 2 with row 1 give “$A:$B” and “$1:$1”. With neither,
  // the list is empty and `writeName` removes the name.
  const areas = [
    ...(columns ? [`$${columnName(columns[0])}:$${columnName(columns[1])}`] : []),
    ...(rows ? [`$${rows[0]}:$${rows[1]}`] : []),
  ];
  writeName(editor, ref, printTitlesName, areas);
}

/** Names of the sheet's own that only printing knows; without areas the name goes. */
function writeName(editor: WorkbookEditor, ref: SheetRef, name: string, areas: readonly string[]): void {
  const sheet = editor.sheet(ref);
  // The same name may exist once for each sheet, so name and sheet both have to match before an
  // old entry is dropped.
  const others = editor.book.names.filter(each => each.name !== name || each.sheet !== sheet.id);
  const prefix = `${sheetPrefixText(sheet.name)}!`;
  // The sheet is repeated before each area, as in “Plan!$A$1:$D$20,Plan!$F$1:$G$5”. No areas give
  // an empty formula, and then no name is added.
  const formula = areas.map(area => prefix + area).join(',');
  const added: readonly DefinedName[] = formula ? [{ name, formula, sheet: sheet.id, hidden: false }] : [];
  editor.changeBook({ names: [...others, ...added] });
}
