// Which families show the families that a document names. Every host tells it once what its canvas knows;
// layouts and painters then ask for the same list and so use the same faces.
import { substituteOf } from './twins.ts';

let standIns: ReadonlyMap<string, readonly string[]> = new Map();
let revision = 0;
const measured = new Set<string>();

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

/** The lower-case names of all families that texts were measured in. */
export const measuredFamilies = (): ReadonlySet<string> => measured;

/**
 * The asked families in order, then a brought one that comes nearest to the first, so that no text falls to
 * whatever face the host prefers.
 */
export function displayFamilies(asked: readonly string[]): readonly string[] {
  const families = new Set<string>();
  const { family, beyond } = substituteOf(asked[0] ?? '');
  for (const name of [...asked, family, ...(beyond ? [beyond] : [])]) {
    measured.add(name.toLowerCase());
    families.add(name);
    for (const other of standIns.get(name.toLowerCase()) ?? []) families.add(other);
  }
  return [...families];
}
