// Which families show the families that a document names. Every host tells it once what its canvas knows;
// layouts and painters then ask for the same list and so use the same faces.
import { broughtFamilies, letterFamilies, substituteOf, twinOf } from './twins.ts';

let standIns: ReadonlyMap<string, readonly string[]> = new Map();
let revision = 0;
const measured = new Set<string>();
let heard: (family: string) => void = () => {};

/**
 * Sets further families that go with a family, by its lower-case name: a canvas that knows one file for each
 * family has the parts of a divided family as families of their own.
 */
export function setStandIns(table: ReadonlyMap<string, readonly string[]>): void {
  standIns = table;
  revision++;
}

/** Rises whenever the same font may show with other faces. */
export const displayRevision = (): number => revision;

/** To be called when faces were added, so that nobody keeps a width of the faces before. */
export function fontsChanged(): void {
  revision++;
}

/** Calls once for each family that a text asks for from now on, by the name that the document gives it. */
export function onFamilyAsked(listener: (family: string) => void): void {
  heard = listener;
}

/** The listener hears of these families again when a text asks for them: there was no time to look for them. */
export function hearAgain(families: Iterable<string>): void {
  for (const family of families) measured.delete(family.toLowerCase());
  revision++;
}

/**
 * The asked families in order, each with the brought one that is as wide right behind it: where a family isn't
 * installed, its own stand-in shows its text, never the next font of another script. Then the brought one that comes
 * nearest to the first and those for the letters that it lacks, so that no text falls to whatever the host prefers.
 */
export function displayFamilies(asked: readonly string[]): readonly string[] {
  const families = new Set<string>();
  const nearest = substituteOf(asked[0] ?? '');
  for (const name of asked) if (!measured.has(name.toLowerCase())) heard(name);
  const brought = [nearest, ...broughtFamilies.filter(({ family }) => family === nearest.beyond)];
  const withTwins = asked.flatMap(name => [name, twinOf(name)?.family ?? name]);
  for (const name of [...withTwins, ...brought.map(({ family }) => family)]) {
    measured.add(name.toLowerCase());
    families.add(name);
    for (const other of standIns.get(name.toLowerCase()) ?? []) families.add(other);
  }
  // Installed, these have signs that the brought files leave out. Browsers show them for each other unasked.
  const whole = brought.flatMap(({ as }) => as);
  for (const name of [...whole, ...letterFamilies.map(({ family }) => family)]) families.add(name);
  return [...families];
}
