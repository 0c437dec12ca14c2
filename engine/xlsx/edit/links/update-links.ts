// Takes over what other workbooks hold now: their values are kept first, and then the formulas that read them calculate.
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { LinkedTable, Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { mergeLinks } from './break-links.ts';
import { addLink, keepValues, leadLink } from './link-parts.ts';
import { type SourceValues, sourceValues } from './source-values.ts';
import { type WantedReferences, wantedReferences } from './wanted.ts';

/**
 * By the numbers of the links. Gives those whose formulas want more cells than can be kept: they stay as they are. Call it
 * within a step.
 */
export function updateLinks(step: WorkbookStep, sources: ReadonlyMap<number, Workbook>): ReadonlySet<number> {
  const wanted = wantedReferences(step);
  const left = takeWanted(step, sources, wanted);
  // A place that was looked up there may lead OFFSET to other cells now.
  const now = wantedReferences(step);
  const isNew = (number: number) =>
    !(now.get(number) ?? new Set()).isSubsetOf(wanted.get(number) ?? new Set());
  const moved = new Map([...sources].filter(([number]) => !left.has(number) && isNew(number)));
  return left.union(takeWanted(step, moved, now));
}

function takeWanted(step: WorkbookStep, sources: ReadonlyMap<number, Workbook>, wanted: WantedReferences) {
  const left = new Set<number>();
  for (const [number, source] of sources) {
    const values = sourceValues(source, wanted.get(number) ?? []);
    if (values) takeValues(step, number, values);
    else left.add(number);
  }
  return left;
}

/** What the other workbook answered to all that formulas here read of it. Call it within a step. */
export function takeValues(step: WorkbookStep, number: number, values: SourceValues): void {
  keepValues(step, number, values);
  keepTables(step, number, values.tables);
  const { unreadLinks = [] } = step.book;
  const others = unreadLinks.filter(({ book }) => book !== number);
  if (others.length < unreadLinks.length) step.changeBook({ unreadLinks: others });
}

function keepTables(step: WorkbookStep, number: number, tables: readonly LinkedTable[]): void {
  const part = linkedBooks(step.book)[number - 1]?.part;
  const { linkedTables } = step.book;
  const before = (part !== undefined && linkedTables?.get(part)) || [];
  if (part === undefined || JSON.stringify(before) === JSON.stringify(tables)) return;
  step.changeBook({ linkedTables: new Map(linkedTables).set(part, tables) });
}

/** Leads a link to another file, whose values it takes over. One that leads there already takes its place. */
export function changeSource(
  editor: WorkbookEditor,
  number: number,
  address: string,
  source: Workbook,
): ReadonlySet<number> {
  const books = linkedBooks(editor.book);
  const book = books[number - 1];
  if (!book) return new Set();
  const other = books.findIndex(each => each !== book && each?.target === address) + 1;
  if (other) mergeLinks(editor, number, other);
  else leadLink(editor, book, address);
  const left = other > number ? other - 1 : other || number;
  return updateLinks(editor, new Map([[left, source]]));
}

/** A file that a formula names while it is entered. */
export interface TypedLink {
  readonly address: string;
  readonly source: Workbook;
}

/**
 * Makes the links that a formula needs, has it entered, and takes over what it reads there. Call it within a step.
 */
export function enterLinked(step: WorkbookStep, links: readonly TypedLink[], enter: () => void): void {
  const numberOf = ({ address }: TypedLink) =>
    linkedBooks(step.book).findIndex(book => book?.target === address) + 1 || addLink(step, address);
  const sources = new Map(links.map(link => [numberOf(link), link.source]));
  enter();
  if (sources.size > 0) updateLinks(step, sources);
}
