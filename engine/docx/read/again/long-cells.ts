// Keys for the blocks of cells that hold a whole text: a new paragraph leaves all behind it their names.
import { RarelyChanged } from '#core/lists/rarely-changed.ts';
import type { XmlNode } from '#core/xml/node.ts';
import { cellEntries, numberedChildren, parsedTree, rowEntries } from '#docx/model/addresses.ts';
import { keysOfCell, type LongCell } from '#docx/model/block-keys.ts';
import { continuedBlocks, elementsOf } from './block-alignment.ts';

/** Shorter texts are read as a whole. */
const fewest = 32;

/** Whether the blocks of a cell or text box are kept one by one: a table in it may be long itself. */
export const isLongText = ({ children }: XmlNode): boolean =>
  children.length >= fewest || children.some(({ name }) => name === 'tbl');

let places: readonly number[] = [];

/** The numbers of an element's blocks: mostly no blanks stand between them, and texts of one length share a list. */
export function numbersIn(container: XmlNode): readonly number[] {
  const items = elementsOf(container);
  if (items !== container.children) return numberedChildren(parsedTree, container).map(({ index }) => index);
  if (places.length !== items.length) places = items.map((_, at) => at);
  return places;
}

interface CarriedCells {
  readonly cells: readonly LongCell[];
  /** Above every key that was ever used. */
  readonly next: number;
}

/** The long cells of a table that was edited, with the keys that they had or, if none, the numbers of their blocks. */
export function carriedCells(
  known: readonly LongCell[] = none,
  before: XmlNode | undefined,
  after: XmlNode,
  { table, next }: { readonly table: string; readonly next: number },
): CarriedCells {
  if (!holdsLongCells(after)) return { cells: none, next };
  const old = before?.name === 'tbl' ? longCellsIn(before, table) : new Map<string, XmlNode>();
  let free = next;
  const cells = Array.from(longCellsIn(after, table), ([address, cell]): LongCell => {
    const last = old.get(address);
    const keys = keysOfCell(known, address) ?? numbersIn(last ?? cell);
    if (!last) return { address, keys: numbersIn(cell) };
    const earlier = continuedBlocks(elementsOf(last), elementsOf(cell));
    if (!earlier) return known.find(each => each.address === address) ?? { address, keys };
    free = keys.reduce((above, key) => Math.max(above, key + 1), free);
    return { address, keys: earlier.map(at => (at === undefined ? free++ : keys[at]!)) };
  });
  const isSame = cells.length === known.length && cells.every((cell, at) => cell === known[at]);
  return { cells: isSame ? known : cells, next: free };
}

const none: readonly never[] = [];

/** The long cells of a table by their addresses; those of tables in cells are numbered. */
function longCellsIn(table: XmlNode, address: string): ReadonlyMap<string, XmlNode> {
  const found = new Map<string, XmlNode>();
  for (const row of rowEntries(parsedTree, table))
    for (const cell of cellEntries(parsedTree, row.element))
      if (isLongText(cell.element)) found.set(`${address}/${row.path}/${cell.path}`, cell.element);
  return found;
}

const tables = new RarelyChanged<XmlNode>();

/** Most tables have none, however many rows they have. */
const holdsLongCells = ({ children }: XmlNode): boolean =>
  tables.changed(children, rows => (rows.some(isAroundLongCell) ? none : rows)) !== children;

const aroundCells: ReadonlySet<string> = new Set(['tr', 'sdt', 'sdtContent']);

const isAroundLongCell = (node: XmlNode): boolean =>
  node.name === 'tc' ? isLongText(node) : aroundCells.has(node.name) && node.children.some(isAroundLongCell);
