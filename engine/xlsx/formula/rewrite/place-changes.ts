// What a place of a workbook is called after changes there, told one by one.
import type { PlaceChange, PlaceHistory, ToldChange } from '#xlsx/model/place-changes.ts';
import { moveCellsInFormula } from './move-cells.ts';
import { renameNameInFormula } from './rename-name.ts';
import { renameSheetInFormula } from './rename-sheet.ts';
import { renameTable } from './rename-table.ts';
import { shiftFormula } from './shift-formula.ts';
import { renameTableColumnsInFormula } from './table-columns.ts';

/** `text` names cells with their sheet, a defined name or a table, as formulas of the workbook would. */
export function textAfter(text: string, change: PlaceChange): string {
  switch (change.kind) {
    case 'shift':
      return shiftFormula(text, '', change.sheet, change.shift, change.together);
    case 'rename':
      return renameSheetInFormula(text, change.from, change.to);
    case 'name': {
      const behind = new Set(change.sheets.map(sheet => sheet.toLowerCase()));
      return renameNameInFormula(text, undefined, change.from, change.to, sheet =>
        sheet === undefined ? change.isOfBook : behind.has(sheet.toLowerCase()),
      );
    }
    case 'table':
      return renameTable(text, change.from, change.to);
    case 'columns': {
      const names = change.from.map((name, at) => [name.toLowerCase(), change.to[at]!] as const);
      return renameTableColumnsInFormula(text, change.table, new Map(names));
    }
    case 'move': {
      const { from, to } = change;
      return moveCellsInFormula(text, undefined, {
        source: from.sheet,
        range: from,
        home: to.sheet,
        target: to,
      });
    }
    case 'subtotals':
      return text;
    case 'leave': {
      const { from, to, link, isBack } = change;
      if (link === undefined || isBack) return text;
      const home = `[${link}]${to.sheet}`;
      return moveCellsInFormula(text, undefined, { source: from.sheet, range: from, home, target: to });
    }
  }
}

/** What undoing the change does. */
function reversed(change: PlaceChange): PlaceChange {
  if (change.kind === 'shift') return { ...change, shift: { ...change.shift, count: -change.shift.count } };
  if (change.kind === 'subtotals') return change;
  if (change.kind === 'leave') return { ...change, isBack: !change.isBack };
  return { ...change, from: change.to, to: change.from } as PlaceChange;
}

/**
 * Whether undoing the changes one by one leaves the text otherwise than it was: cells that it names were deleted, or the
 * first or last ones of a range. Further changes may have made it look as before.
 */
export function losesPlaces(text: string, changes: readonly PlaceChange[]): boolean {
  const after = changes.reduce(textAfter, text);
  return changes.toReversed().map(reversed).reduce(textAfter, after) !== text;
}

/** What leads from one version of a workbook to another one, also back and to where something else was done instead. */
export function changesBetween(
  from: PlaceHistory | undefined,
  to: PlaceHistory | undefined,
): readonly ToldChange[] {
  const there = [...earlier(to)];
  const known = new Set(there);
  const undone: ToldChange[] = [];
  let shared = from;
  for (; shared && !known.has(shared); shared = shared.before)
    undone.push({ ...reversed(shared.change), id: shared.id, isUndone: true });
  const done = there.slice(0, shared ? there.indexOf(shared) : there.length);
  return [...undone, ...done.reverse().map(({ id, change }) => ({ ...change, id, isUndone: false }))];
}

function* earlier(last: PlaceHistory | undefined): Generator<PlaceHistory> {
  for (let each = last; each; each = each.before) yield each;
}

/** A row that is inserted where one was deleted is another row. */
const isReverse = (one: ToldChange, other: ToldChange) =>
  one.id === other.id && one.isUndone !== other.isUndone;

/** One list behind another, without what is undone at once. */
export function joinedChanges(
  changes: readonly ToldChange[],
  next: readonly ToldChange[],
): readonly ToldChange[] {
  const joined = [...changes];
  for (const change of next) {
    const last = joined.at(-1);
    if (last && isReverse(last, change)) joined.pop();
    else joined.push(change);
  }
  return joined;
}
