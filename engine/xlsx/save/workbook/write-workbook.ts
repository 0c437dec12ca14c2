// The workbook's own part: its list of sheets, the sheet in front, the defined names and how it calculates.
import {
  attribute,
  attributeEntries,
  attributes,
  removeAttribute,
  setAttribute,
} from '#core/lossless/attributes.ts';
import { ensureChild, putChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { Tab, Workbook } from '#xlsx/model/workbook.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

const worksheetType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml';

/** The type of relationships to macro sheets, which the standard doesn't know. */
const macroSheet = 'http://schemas.microsoft.com/office/2006/relationships/xlMacrosheet';

export const tabsOf = ({ sheets, chartSheets, otherSheets }: Workbook): readonly Tab[] =>
  [...sheets, ...chartSheets, ...otherSheets].toSorted((one, other) => one.tab - other.tab);

/** Whether the part has to say something else than it did for `opened`. */
export function isWorkbookChanged(book: Workbook, opened: Workbook): boolean {
  const list = (each: Workbook) =>
    tabsOf(each)
      .map(({ id, name, state }) => `${id} ${state} ${name}`)
      .join('\n');
  return (
    book.names !== opened.names ||
    book.activeSheet !== opened.activeSheet ||
    book.calculation !== opened.calculation ||
    list(book) !== list(opened)
  );
}

/** Writes what differs from `opened`; elements that the model doesn't hold stay in their places. */
export function writeWorkbook(parts: WorkbookParts, book: Workbook, opened: Workbook): void {
  const root = parts.root(book.part);
  const before = listedSheets(root);
  const positions = writeSheets(parts, root, book, opened);
  const front = positions.get(book.activeSheet) ?? 0;
  followTabs(root, tab => positions.get(before[tab] ?? -1) ?? front);
  writeFront(root, front);
  if (book.names !== opened.names || isReordered(book, opened)) {
    writeNames(root, book, opened, positions);
  }
  if (book.calculation !== opened.calculation) writeCalculation(root, book.calculation);
}

/** Whether tabs came, went or moved. */
export function isReordered(book: Workbook, opened: Workbook): boolean {
  const order = (each: Workbook) =>
    tabsOf(each)
      .map(tab => tab.id)
      .join(' ');
  return order(book) !== order(opened);
}

/** The numbers of the sheets in the order of their tabs. */
const listedSheets = (root: LosslessNode): readonly number[] =>
  elements(first(root, 'sheets')).map((each, index) => Number(attribute(each, 'sheetId') ?? index + 1));

/** What each window shows is named by the places of tabs, which may be others now. */
function followTabs(root: LosslessNode, placeOf: (tab: number) => number): void {
  for (const each of elements(first(root, 'bookViews'))) {
    showTab(each, placeOf(Number(attribute(each, 'activeTab') ?? 0)));
  }
}

/** Gives the places of the sheets among all tabs. */
function writeSheets(
  parts: WorkbookParts,
  root: LosslessNode,
  book: Workbook,
  opened: Workbook,
): ReadonlyMap<number, number> {
  const list = ensureChild(root, 'sheets');
  const stored = elements(list);
  const idOf = (element: LosslessNode) =>
    Number(attribute(element, 'sheetId') ?? stored.indexOf(element) + 1);
  const before = new Set(tabsOf(opened).map(tab => tab.id));
  const written = tabsOf(book).map(tab => {
    const known = before.has(tab.id) ? stored.find(each => idOf(each) === tab.id) : undefined;
    const element = known ?? newSheet(parts, book, root, tab);
    setAttribute(element, 'name', tab.name);
    setAttribute(element, 'state', tab.state === 'visible' ? undefined : tab.state);
    return element;
  });
  // Tabs that can't be shown here keep their place behind the tab that stood before them.
  stored.forEach((element, index) => {
    if (before.has(idOf(element))) return;
    const previous = stored.slice(0, index).findLast(each => written.includes(each));
    written.splice(previous ? written.indexOf(previous) + 1 : 0, 0, element);
  });
  list.children = written;
  return new Map(written.map((element, index) => [idOf(element), index]));
}

function newSheet(parts: WorkbookParts, book: Workbook, root: LosslessNode, tab: Tab): LosslessNode {
  const { id, name, part } = tab;
  const isWorksheet = 'cells' in tab;
  if (isWorksheet) parts.setContentType(part, worksheetType);
  const kind = isWorksheet ? 'worksheet' : tab.kind === 'macro' ? macroSheet : `${tab.kind}sheet`;
  const link = parts.relate(book.part, kind, part);
  const prefix = relationshipPrefix(root);
  return create(sameNamespace(root, 'sheet'), { name, sheetId: id, [`${prefix}:id`]: link });
}

/** The prefix under which the part knows links; it is declared when there is none. */
function relationshipPrefix(element: LosslessNode): string {
  for (const [name, value] of attributeEntries(element)) {
    if (name.startsWith('xmlns:') && value.endsWith('/relationships')) return name.slice('xmlns:'.length);
  }
  setAttribute(element, 'xmlns:r', 'http://schemas.openxmlformats.org/officeDocument/2006/relationships');
  return 'r';
}

function writeFront(root: LosslessNode, front: number): void {
  const stored = first(first(root, 'bookViews'), 'workbookView');
  if (!stored && front === 0) return;
  const views = ensureChild(root, 'bookViews');
  const view = stored ?? create(sameNamespace(root, 'workbookView'));
  if (!stored) views.children.push(view);
  showTab(view, front);
}

/** Its tab is in view. */
function showTab(window: LosslessNode, tab: number): void {
  setAttribute(window, 'activeTab', tab > 0 ? tab : undefined);
  if (Number(attribute(window, 'firstSheet') ?? 0) > tab) removeAttribute(window, 'firstSheet');
}

/** What the model doesn't hold of a name stays with it. */
function writeNames(
  root: LosslessNode,
  book: Workbook,
  opened: Workbook,
  positions: ReadonlyMap<number, number>,
): void {
  const before = new Map(tabsOf(opened).map(tab => [tab.id, tab.tab]));
  const stored = elements(first(root, 'definedNames'));
  const keyOf = (name: string, scope: string | number | undefined) => `${scope ?? ''} ${name.toLowerCase()}`;
  const known = new Map(
    stored.map(each => [keyOf(attribute(each, 'name') ?? '', attribute(each, 'localSheetId')), each]),
  );
  const written = book.names.flatMap(({ name, formula, sheet, comment, hidden }) => {
    const scope = sheet === undefined ? undefined : positions.get(sheet);
    if (sheet !== undefined && scope === undefined) return [];
    const held = known.get(keyOf(name, sheet === undefined ? undefined : before.get(sheet)));
    const attrs = {
      ...attributes(held),
      name,
      comment,
      localSheetId: scope,
      hidden: hidden ? 1 : undefined,
    };
    return [create(sameNamespace(root, 'definedName'), attrs, [escapeText(formula)])];
  });
  const list = written.length > 0 ? create(sameNamespace(root, 'definedNames'), {}, written) : undefined;
  putChild(root, 'definedNames', list);
}

const modes = { automatic: undefined, automaticExceptTables: 'autoNoTable', manual: 'manual' } as const;

function writeCalculation(root: LosslessNode, settings: Workbook['calculation']): void {
  const element = ensureChild(root, 'calcPr');
  const values = {
    calcMode: modes[settings.mode],
    fullCalcOnLoad: settings.calculateOnOpen ? 1 : undefined,
    iterate: settings.iterate ? 1 : undefined,
    iterateCount: settings.maxIterations === 100 ? undefined : settings.maxIterations,
    iterateDelta: settings.maxChange === 0.001 ? undefined : settings.maxChange,
    calcOnSave: settings.recalculateBeforeSave ? undefined : 0,
    fullPrecision: settings.precisionAsDisplayed ? 0 : undefined,
  };
  for (const [name, value] of Object.entries(values)) setAttribute(element, name, value);
}

/** Whoever opens the file next calculates everything. */
export function askForCalculation(parts: WorkbookParts, workbookPart: string): void {
  setAttribute(ensureChild(parts.root(workbookPart), 'calcPr'), 'fullCalcOnLoad', '1');
}
