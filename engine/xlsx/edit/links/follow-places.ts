// Workbooks that are open tell each other how their cells and sheets come to be called: formulas that read another workbook
// go on reading the same cells there.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { mapLinkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { joinedChanges, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import type { LostReference, PlaceChange } from '#xlsx/model/place-changes.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';

/** Takes note of a change for the others. Call it within its step. */
export function notePlaces(step: WorkbookStep, change: PlaceChange): void {
  step.changeBook({ places: { id: crypto.randomUUID(), change, before: step.book.places } });
}

/** As far as formulas here have followed the workbook behind a link; nothing where it was never open with this one. */
export const followedUntil = (step: Pick<WorkbookStep, 'book'>, number: number): string | undefined => {
  const part = linkedBooks(step.book)[number - 1]?.part;
  return part === undefined ? undefined : step.book.followedPlaces?.get(part)?.asOf;
};

/** Has all that reads the link follow what happened there until `asOf`. Call it within a step. */
export function followPlaces(
  step: WorkbookStep,
  number: number,
  changes: readonly PlaceChange[],
  asOf: string,
): void {
  const part = linkedBooks(step.book)[number - 1]?.part;
  const known = step.book.followedPlaces ?? new Map();
  if (part === undefined || known.get(part)?.asOf === asOf) return;
  const after = (formula: string, done: readonly PlaceChange[]) =>
    mapLinkedReferences(formula, String(number), text => done.reduce(textAfter, text));
  const follow = (formula: string) => after(formula, changes);
  const lost = changes.length === 0 ? [] : newlyLost(step, follow, changes);
  if (changes.length > 0) {
    rewriteFormulas(step, follow);
    rewriteStoredFormulas(step, '[', follow);
  }
  const still = (known.get(part)?.lost ?? []).flatMap((each: LostReference) => {
    const next = { ...each, after: follow(each.after), since: joinedChanges(each.since, changes) };
    const again = after(each.before, next.since);
    if (errorsIn(again) > errorsIn(each.before)) return [next];
    bringBack(step, next, again);
    return [];
  });
  step.changeBook({ followedPlaces: new Map(known).set(part, { asOf, lost: [...still, ...lost] }) });
}

const errorsIn = (formula: string) => formula.split('#REF!').length;

function newlyLost(
  { book }: WorkbookStep,
  follow: (formula: string) => string,
  since: readonly PlaceChange[],
): readonly LostReference[] {
  const lost: LostReference[] = [];
  for (const { id, cells } of book.sheets) {
    cells.forEachFormula(({ row, column, formula = '' }) => {
      if (!formula.includes('[')) return;
      const after = follow(formula);
      if (errorsIn(after) > errorsIn(formula))
        lost.push({ sheet: id, row, column, before: formula, after, since });
    });
  }
  return lost;
}

/** The other workbook has the cells again. Who changed the formula meanwhile, or moved it, keeps what he has. */
function bringBack(step: WorkbookStep, { sheet, row, column, after }: LostReference, formula: string): void {
  const cell = step.book.sheets.find(({ id }) => id === sheet)?.cells.at(row, column);
  if (cell?.formula === after) step.putCell(sheet, { ...cell, formula, uncached: true });
}
