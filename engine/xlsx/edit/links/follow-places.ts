// Workbooks that are open tell each other how their cells and sheets come to be called: formulas that read another workbook
// go on reading the same cells there.
import { rewriteFormulas } from '#xlsx/edit/cells/rewrite-formulas.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { mapLinkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { joinedChanges, losesPlaces, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import type { FollowedPlaces, LostReference, PlaceChange, ToldChange } from '#xlsx/model/place-changes.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';

/** Tells the changes of this thread from those of all others. */
const origin = crypto.randomUUID();
let noted = 0;

/** Takes note of a change for the others. Call it within its step. */
export function notePlaces(step: WorkbookStep, change: PlaceChange): void {
  step.changeBook({ places: { id: `${origin} ${++noted}`, change, before: step.book.places } });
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
  changes: readonly ToldChange[],
  asOf: string,
): void {
  const part = linkedBooks(step.book)[number - 1]?.part;
  const followed = step.book.followedPlaces ?? new Map<string, FollowedPlaces>();
  const known = followed.get(part ?? '');
  if (part === undefined || known?.asOf === asOf) return;
  const link = String(number);
  const lost = changes.length === 0 ? (known?.lost ?? []) : followAll(step, link, changes, known?.lost ?? []);
  step.changeBook({ followedPlaces: new Map(followed).set(part, { asOf, lost }) });
}

/** Gives the formulas that lost something, before and now. */
function followAll(
  step: WorkbookStep,
  link: string,
  changes: readonly ToldChange[],
  known: readonly LostReference[],
): readonly LostReference[] {
  // Who changed such a formula meanwhile, or moved it, keeps what he has.
  const standing = known.filter(each => formulaAt(step, each) === each.after);
  const lost = [...standing, ...newlyLost(step, link, changes, standing)].map(each => {
    const since = joinedChanges(each.since, changes);
    return { ...each, since, after: formulaAfter(each.before, link, since) };
  });
  const follow = (formula: string) => formulaAfter(formula, link, changes);
  rewriteFormulas(step, follow);
  rewriteStoredFormulas(step, '[', follow);
  for (const each of lost) putFormula(step, each);
  return lost.filter(({ before, since }) => losesReferences(before, link, since));
}

const formulaAfter = (formula: string, link: string, changes: readonly PlaceChange[]) =>
  mapLinkedReferences(formula, link, text => changes.reduce(textAfter, text));

function losesReferences(formula: string, link: string, changes: readonly PlaceChange[]): boolean {
  let loses = false;
  mapLinkedReferences(formula, link, text => {
    loses ||= losesPlaces(text, changes);
    return text;
  });
  return loses;
}

const cellAt = ({ book }: WorkbookStep, { sheet, row, column }: LostReference) =>
  book.sheets.find(({ id }) => id === sheet)?.cells.at(row, column);

const formulaAt = (step: WorkbookStep, place: LostReference) => cellAt(step, place)?.formula;

const placeKey = ({ sheet, row, column }: Pick<LostReference, 'sheet' | 'row' | 'column'>) =>
  `${sheet} ${row} ${column}`;

function newlyLost(
  { book }: WorkbookStep,
  link: string,
  changes: readonly PlaceChange[],
  standing: readonly LostReference[],
): readonly LostReference[] {
  const known = new Set(standing.map(placeKey));
  const lost: LostReference[] = [];
  for (const { id: sheet, cells } of book.sheets) {
    cells.forEachFormula(({ row, column, formula = '' }) => {
      if (!formula.includes('[') || known.has(placeKey({ sheet, row, column }))) return;
      if (losesReferences(formula, link, changes))
        lost.push({ sheet, row, column, before: formula, after: formula, since: [] });
    });
  }
  return lost;
}

/** What was deleted there and is back is read again, also at the ends of a range. */
function putFormula(step: WorkbookStep, place: LostReference): void {
  const cell = cellAt(step, place);
  if (cell && cell.formula !== place.after)
    step.putCell(place.sheet, { ...cell, formula: place.after, uncached: true });
}
