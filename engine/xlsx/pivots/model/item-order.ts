// The order of a field's items: names of days and months follow the calendar, all else its value.
import { knownLists } from '#xlsx/entry/known-lists.ts';
import { compareValues, type PivotValue } from './values.ts';

const places = new Map<string, readonly [list: number, place: number]>();

/** No name of a day in one of them is that of a month in another. */
const languages = ['en-US', 'de', 'fr', 'nl'];

/** Of each name, its list and its place there. */
function listed(text: string): readonly [list: number, place: number] | undefined {
  if (places.size === 0) {
    languages.flatMap(knownLists).forEach((list, at) => {
      for (const [place, name] of list.entries()) {
        const key = name.toLowerCase();
        // "May" is long and short.
        if (!places.has(key)) places.set(key, [at, place]);
      }
    });
  }
  return places.get(text.toLowerCase());
}

/** `byLists` is off where somebody doesn't want days and months in the calendar's order. */
export function compareItems(one: PivotValue, other: PivotValue, byLists = true): number {
  if (byLists && one.kind === 's' && other.kind === 's') {
    const [first, second] = [listed(String(one.value)), listed(String(other.value))];
    const sameKind = first && second && first[0] % 2 === second[0] % 2;
    if (sameKind && first[1] !== second[1]) return first[1] - second[1];
  }
  return compareValues(one, other);
}
