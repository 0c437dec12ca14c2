// The parts that tie a workbook to others: which file each link names, and the values that are kept of it.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild } from '#core/lossless/child-order.ts';
import { create, elementMaker } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { FormulaError } from '#xlsx/formula/values/errors.ts';
import { cellAddress, rangeHolds } from '#xlsx/model/address.ts';
import { type LinkedBook, type LinkedCells, linkedBooks, linkedNameKey } from '#xlsx/read/linked-books.ts';
import type { SourceValues } from './source-values.ts';

const linkType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.externalLink+xml';
const pathKind = 'externalLinkPath';
const namespaces =
  'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
/**
 * The children of externalBook that writeKept may put; another name there doesn't compile.
 */
const bookChildren = ['sheetNames', 'definedNames', 'sheetDataSet'] as const;

/** Ties the workbook to another one, and gives the link's number. Nothing is kept of the file yet. */
export function addLink(step: WorkbookStep, address: string): number {
  return changeParts(step, parts => {
    // The rId1 in this text only holds the place until the id of the real relationship is set
    // below.
    const empty = `<externalLink ${namespaces}><externalBook r:id="rId1"><sheetNames/></externalBook></externalLink>`;
    const part = parts.add('xl/externalLinks/externalLink1.xml', empty, linkType);
    const id = parts.relateOutside(part, pathKind, address);
    setAttribute(first(parts.root(part), 'externalBook')!, 'r:id', id);
    const root = parts.root(step.book.part);
    const list = ensureChild(root, 'externalReferences');
    const link = parts.relate(step.book.part, 'externalLink', part);
    // Formulas name a link by its place in this list, so a new one goes to the end and the numbers
    // in use stay valid.
    list.children = [
      ...elements(list),
      create(sameNamespace(list, 'externalReference'), { [`${relationshipsPrefix(root)}:id`]: link }),
    ];
    // Counted from 1: with two links there before, the new one is 3.
    return elements(list).length;
  });
}

/** Leads the link to another file. */
export function leadLink(step: WorkbookStep, { part, target }: LinkedBook, address: string): void {
  if (address === target) return;
  changeParts(step, parts => {
    const book = first(parts.root(part), 'externalBook');
    const id = book && attributeEntries(book).find(([name]) => name.endsWith(':id'));
    if (!book || !id) return;
    // The attribute is set under the name it was found by, whatever its prefix. Only then does the
    // old relationship go, by the id that was read before.
    setAttribute(book, id[0], parts.relateOutside(part, pathKind, address));
    parts.unlink(part, new Set([id[1]]));
  });
}

/** What a link keeps: the source's sheets by their place there, and what its names stand for. */
interface Kept {
  /**
   * The index in this list is the sheetId that the file uses, so the order must not change.
   */
  readonly sheets: readonly {
    readonly name: string;
    readonly cells: LinkedCells;
    /**
     * Such a sheet keeps its place but no cells, and is written with a refreshError.
     */
    readonly isGone: boolean;
  }[];
  /**
   * By linkedNameKey, with formulas that lack the equals sign of the file.
   */
  readonly names: ReadonlyMap<string, string>;
}

/**
 * Keeps what the source answered, in the place of what was known of the same cells. Cells that it wasn't asked for stay.
 * Nothing is written when all is known already.
 */
export function keepValues(step: WorkbookStep, number: number, values: SourceValues): void {
  // Links are counted from 1, the list from 0.
  const book = linkedBooks(step.book)[number - 1];
  if (!book) return;
  const before: Kept = {
    sheets: book.sheetNames.map(name => ({
      name,
      cells: book.sheets.get(name.toLowerCase())!,
      isGone: book.goneSheets.has(name.toLowerCase()),
    })),
    names: book.names,
  };
  const after = updated(before, values);
  if (isSame(before, after)) return;
  changeParts(step, parts => {
    const element = first(parts.root(book.part), 'externalBook');
    if (element) writeKept(element, after, values);
  });
}

/**
 * Maps would all turn into {} as JSON, hence the way through plain lists. The type is compared
 * beside the text: the number 1, the text 1 and TRUE all have 1 as their text.
 */
const isSame = (one: Kept, other: Kept) => JSON.stringify(plain(one)) === JSON.stringify(plain(other));

/** In reading order, with errors as they are written, so that two of them can be compared. */
const plain = ({ sheets, names }: Kept) => [
  sheets.map(({ name, cells, isGone }) => [
    name,
    isGone,
    inOrder(cells).map(([row, values]) => [
      row,
      inOrder(values).map(([at, value]) => [at, typeOf(value), storedText(value)]),
    ]),
  ]),
  [...names],
];

/**
 * Maps keep the order of insertion, and withAreas puts fresh cells behind older ones. Without
 * sorting, equal contents could seem different and rows would be written out of order.
 */
const inOrder = <Value>(lines: ReadonlyMap<number, Value>): (readonly [at: number, value: Value])[] =>
  [...lines].sort(([one], [other]) => one - other);

/**
 * Known sheets keep their places and new ones are added behind them. Names that weren't answered
 * this time stay as they were.
 */
function updated(before: Kept, { sheetNames, askedSheets, areas, names }: SourceValues): Kept {
  const isThere = new Set(sheetNames.map(name => name.toLowerCase()));
  // A name without a sheet belongs to the whole workbook and needs no sheet here.
  const wanted = [...areas, ...names].flatMap(({ sheet }) =>
    sheet === undefined || hasSheet(before, sheet) ? [] : [sheet],
  );
  // Sheets that were asked for but aren't in the source get an entry too, so that they can be
  // marked as gone.
  const gone = [...askedSheets].flatMap(([key, name]) =>
    isThere.has(key) || hasSheet(before, name) ? [] : [name],
  );
  const known = [...before.sheets, ...new Set([...wanted, ...gone])].map(each =>
    typeof each === 'string' ? { name: each, cells: new Map() as LinkedCells, isGone: false } : each,
  );
  // If A, B and C are known and the source has only A and C, B stays as an empty sheet that is
  // gone, and C keeps place 2.
  const sheets = known.map(({ name, cells }) => {
    const own = areas.filter(({ sheet }) => sheet.toLowerCase() === name.toLowerCase());
    const isGone = !isThere.has(name.toLowerCase());
    return { name, isGone, cells: isGone ? new Map() : withAreas(cells, own) };
  });
  // Sheets are counted by their place: only the last ones can go.
  while (sheets.at(-1)?.isGone && !askedSheets.has(sheets.at(-1)!.name.toLowerCase())) sheets.pop();
  const now = names.map(({ name, sheet, formula }) => [linkedNameKey(name, sheet), formula] as const);
  return { sheets, names: new Map([...before.names, ...now]) };
}

const hasSheet = ({ sheets }: Kept, wanted: string) =>
  sheets.some(({ name }) => name.toLowerCase() === wanted.toLowerCase());

/**
 * An area replaces all that was known inside it. With 1 in A1 and 2 in A2, an answer for A1:A2
 * that holds only 5 in A1 leaves A2 out, since it is empty there now.
 */
function withAreas(before: LinkedCells, areas: SourceValues['areas']): LinkedCells {
  const cells = new Map<number, Map<number, Scalar>>();
  const put = (row: number, column: number, value: Scalar) =>
    cells.set(row, (cells.get(row) ?? new Map<number, Scalar>()).set(column, value));
  for (const [row, values] of before) {
    for (const [column, value] of values)
      if (!areas.some(area => rangeHolds(area, row, column))) put(row, column, value);
  }
  // Comes after the older cells are copied; where areas overlap, the last one counts.
  for (const area of areas) for (const { row, column, value } of area.cells) put(row, column, value);
  return cells;
}

/**
 * Entries of names that the file has already are changed in place, so that their other attributes
 * survive; sheet names and cells are built anew.
 */
function writeKept(book: LosslessNode, { sheets, names }: Kept, asked: SourceValues): void {
  const element = elementMaker(book);
  // An empty list is passed on as no element at all.
  const put = (name: (typeof bookChildren)[number], children: readonly LosslessNode[]) =>
    putChild(book, name, children.length > 0 ? element(name, {}, children) : undefined);

  const stored = elements(first(book, 'definedNames'));
  // Without a sheetId the index is -1, which finds no sheet, so the key is that of a name for the
  // whole workbook.
  const nameOf = (entry: LosslessNode) =>
    linkedNameKey(attribute(entry, 'name') ?? '', sheets[Number(attribute(entry, 'sheetId') ?? -1)]?.name);
  for (const each of stored) {
    const formula = names.get(nameOf(each));
    if (formula !== undefined) setAttribute(each, 'refersTo', `=${formula}`);
  }
  const known = new Set(stored.map(nameOf));
  const added = asked.names.filter(({ name, sheet }) => !known.has(linkedNameKey(name, sheet)));
  // Place 0 is a real sheet, so only a negative index turns into undefined, which stands for no
  // sheetId.
  const placeOf = (wanted: string | undefined) => {
    const at = sheets.findIndex(({ name }) => name.toLowerCase() === wanted?.toLowerCase());
    return at < 0 ? undefined : at;
  };

  // An empty cell is written without a v, so that it isn't read as the text null.
  const cellOf = (r: number, column: number, value: Scalar) =>
    element(
      'cell',
      { r: cellAddress(r, column), t: typeOf(value) },
      value === null ? [] : [element('v', {}, [escapeText(storedText(value))])],
    );
  const rowsOf = (cells: LinkedCells) =>
    inOrder(cells)
      .filter(([, values]) => values.size > 0)
      .map(([r, values]) =>
        element(
          'row',
          { r },
          inOrder(values).map(([column, value]) => cellOf(r, column, value)),
        ),
      );

  put(
    'sheetNames',
    sheets.map(({ name }) => element('sheetName', { val: name })),
  );
  put('definedNames', [
    ...stored,
    ...added.map(({ name, sheet, formula }) =>
      element('definedName', { name, refersTo: `=${formula}`, sheetId: placeOf(sheet) }),
    ),
  ]);
  // Sheets without cells get an entry as well, so that each sheetId matches the place in
  // sheetNames.
  put(
    'sheetDataSet',
    sheets.map(({ cells, isGone }, sheetId) =>
      element('sheetData', { sheetId, refreshError: isGone ? 1 : undefined }, rowsOf(cells)),
    ),
  );
}

/**
 * Numbers and empty cells give undefined: the format takes a cell without a type as a number.
 */
function typeOf(value: Scalar): string | undefined {
  if (value instanceof FormulaError) return 'e';
  return typeof value === 'string' ? 'str' : typeof value === 'boolean' ? 'b' : undefined;
}

/**
 * The format writes TRUE as 1 and FALSE as 0.
 */
function storedText(value: Scalar): string {
  if (value instanceof FormulaError) return value.code;
  return typeof value === 'boolean' ? String(Number(value)) : String(value);
}
