// What a table, its rows and its cells said of themselves before a reviewer changed it.
import { insertInOrder } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { lookIn, rememberLook } from '#docx/edit/text/look-records.ts';
import type { TrackingStamp } from '#docx/edit/text/revision-context.ts';

interface Look {
  readonly part: LosslessNode;
  /** `tblPr`, `tblGrid`, `trPr` or `tcPr`. */
  readonly name: string;
  readonly before: readonly LosslessNode[];
  /** What an earlier change noted. */
  readonly record: LosslessNode | undefined;
}

const said = (part: LosslessNode, name: string): LosslessNode[] => {
  const properties = first(part, name);
  return properties ? lookIn(properties) : [];
};

/**
 * Call this before a table is changed, and its answer afterwards: every part that looks different now remembers how it
 * was. Where cells came or went without a record of their own, there is nothing to go back to, and none is written.
 */
export function trackLooks(edit: WordEdit, table: LosslessNode, track: TrackingStamp): () => void {
  const looks = partsOf(table).map(
    ({ part, name }): Look => ({
      part,
      name,
      before: said(part, name).map(cloneTree),
      record: recordIn(part, name),
    }),
  );
  return () => {
    const now = new Set(partsOf(table).map(({ part }) => part));
    const known = new Set(looks.map(({ part }) => part));
    const isWhole = looks.every(({ part }) => now.has(part));
    if (!isWhole || [...now].some(part => !known.has(part) && !hasRecord(part, table))) return;
    for (const look of looks) remember(edit, look, track);
  };
}

const recordIn = (part: LosslessNode, name: string) => first(first(part, name), `${name}Change`);

const partsOf = (table: LosslessNode): Pick<Look, 'part' | 'name'>[] => [
  { part: table, name: 'tblPr' },
  { part: table, name: 'tblGrid' },
  ...tableRows(table).flatMap(row => [
    { part: row, name: 'trPr' },
    ...rowCells(row).map(part => ({ part, name: 'tcPr' })),
  ]),
];

/** A new cell stands in a new row, or was marked itself. */
function hasRecord(part: LosslessNode, table: LosslessNode): boolean {
  if (first(first(part, 'trPr'), 'ins') || first(first(part, 'tcPr'), 'cellIns')) return true;
  const row = tableRows(table).find(each => rowCells(each).includes(part));
  return first(first(row, 'trPr'), 'ins') !== undefined;
}

function remember(edit: WordEdit, { part, name, before, record: last }: Look, track: TrackingStamp): void {
  const text = (nodes: readonly LosslessNode[]) => nodes.map(serialize).join('');
  if (text(said(part, name)) === text(before)) return;
  const properties = opened(ensure(part, `${edit.prefix}:${name}`));
  const record = `${name}Change` as const;
  if (last && !first(properties, record)) insertInOrder(properties, cloneTree(last));
  if (name !== 'tblGrid') rememberLook(edit, properties, before, record as 'tblPrChange', track);
  else if (!first(properties, record)) {
    // The grid's record names nobody: the first change counts.
    const says = { [`${edit.prefix}:id`]: edit.nextId() };
    insertInOrder(
      properties,
      create(`${edit.prefix}:${record}`, says, [create(properties.name, {}, before)]),
    );
  }
}
