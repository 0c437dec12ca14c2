// Workbooks that are open tell each other how their cells and sheets come to be called: formulas that read another workbook
// go on reading the same cells there.
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import { mapLinkedReferences } from '#xlsx/formula/language/linked-references.ts';
import { joinedChanges, losesPlaces, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import type { FollowedPlaces, LostReference, PlaceChange, ToldChange } from '#xlsx/model/place-changes.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import { linkedFormulas, visitLinked } from './linked-formulas.ts';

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
  const formulas = linkedFormulas(step);
  const standing = stillThere(known, formulas);
  const all = [...standing, ...newlyLost(formulas, link, changes, standing)];
  const byPlace = new Map(all.map(each => [each.place, each]));
  const lost = [...formulas.keys()].flatMap(place => {
    const each = byPlace.get(place);
    if (!each) return [];
    const since = joinedChanges(each.since, changes);
    return [{ ...each, since, after: formulaAfter(each.before, link, since) }];
  });
  // What was deleted there and is back is read again, also at the ends of a range.
  const written = new Map(lost.map(({ place, after }) => [place, after]));
  visitLinked(step, (formula, place) => written.get(place) ?? formulaAfter(formula, link, changes));
  return lost.filter(({ before, since }) => losesReferences(before, link, since));
}

/** Lines that come here move formulas, whose order stays. Who changed one meanwhile keeps what he has. */
function stillThere(
  known: readonly LostReference[],
  formulas: ReadonlyMap<string, string>,
): readonly LostReference[] {
  const inPlace = known.filter(({ place, after }) => formulas.get(place) === after);
  if (inPlace.length === known.length) return known;
  return [...Map.groupBy(known, ({ after }) => after)].flatMap(([after, same]) => {
    const places = [...formulas].flatMap(([place, formula]) => (formula === after ? [place] : []));
    if (places.length !== same.length) return inPlace.filter(each => same.includes(each));
    return same.map((each, at) => ({ ...each, place: places[at]! }));
  });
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

function newlyLost(
  formulas: ReadonlyMap<string, string>,
  link: string,
  changes: readonly PlaceChange[],
  standing: readonly LostReference[],
): readonly LostReference[] {
  const known = new Set(standing.map(({ place }) => place));
  return [...formulas].flatMap(([place, formula]) =>
    !known.has(place) && losesReferences(formula, link, changes)
      ? [{ place, before: formula, after: formula, since: [] }]
      : [],
  );
}
