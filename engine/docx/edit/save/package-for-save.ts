// The package as a save writes it. The open document keeps the ids that its changes have had all along.
import { inSlices, type SliceOptions } from '#core/bytes/slices.ts';
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { changedPackage } from '#core/package/changed-package.ts';
import { isStrictEdition, markupInStrictEdition } from '#core/package/edition.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree, writtenTree } from '#core/package/stored-trees.ts';
import { DamagedPartError } from '#core/part/errors.ts';
import { hasTrackedMarkup, isRecord } from '#docx/edit/review/tracked-markup.ts';
import { mendThemes } from '#drawing/theme/mend-themes.ts';
import { withCountedComments } from './counted-comments.ts';
import { withCountedNotes } from './counted-notes.ts';
import { editedParts } from './edited-parts.ts';
import { withSoundDrawings } from './sound-drawings.ts';
import { withoutUnusedComments, withoutUnusedPeople } from './unused-comments.ts';
import { withoutUnusedNotes } from './unused-notes.ts';
import { withoutUnusedParts } from './unused-parts.ts';

const steps = [
  withoutUnusedNotes,
  withCountedNotes,
  withoutUnusedComments,
  withCountedComments,
  withoutUnusedPeople,
  withCountedChanges,
  withSoundDrawings,
  withoutUnusedParts,
  withMendedThemes,
  inOwnEdition,
];

/** `opened` is the package as it was read from the file. */
export const packageForSave = (pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage =>
  steps.reduce((written, step) => unlessDamaged(written, () => step(written, main, opened)), pkg);

/** The same with pauses: the first time takes long in a long document, in which somebody types meanwhile. */
export async function packageForSaveInSlices(
  pkg: OfficePackage,
  main: string,
  opened: OfficePackage,
  options: SliceOptions,
): Promise<OfficePackage> {
  let written = pkg;
  let next = 0;
  await inSlices(() => {
    const [step, before] = [steps[next++], written];
    if (step) written = unlessDamaged(before, () => step(before, main, opened));
    return next < steps.length;
  }, options);
  return written;
}

/** Nothing is tidied up in a damaged part, and no work is lost over that. */
function unlessDamaged(written: OfficePackage, step: () => OfficePackage): OfficePackage {
  try {
    return step();
  } catch (error) {
    if (error instanceof DamagedPartError) return written;
    throw error;
  }
}

function withMendedThemes(pkg: OfficePackage): OfficePackage {
  const parts = new StagedParts(pkg);
  return mendThemes(parts) ? changedPackage(pkg, parts) : pkg;
}

/** What came into a document of the strict edition takes its addresses: no reader expects those of both side by side. */
function inOwnEdition(pkg: OfficePackage, _main: string, opened: OfficePackage): OfficePackage {
  if (!isStrictEdition(pkg.relationships(''))) return pkg;
  const [versions, before] = [pkg.partVersions(), opened.partVersions()];
  let isSame = true;
  for (const name of pkg.partNames()) {
    if (!/\.xml$/i.test(name) || versions[name] === before[name]) continue;
    const text = new TextDecoder().decode(pkg.partPeek(name));
    const written = markupInStrictEdition(text);
    if (written === text) continue;
    versions[name] = new TextEncoder().encode(written);
    isSame = false;
  }
  return isSame ? pkg : OfficePackage.fromParts(versions, { template: pkg });
}

/**
 * Counts tracked changes from 0 in the order of the text, in every part that was edited since `opened`. What nobody
 * touched stays byte for byte as it lay in the file.
 */
function withCountedChanges(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  const versions = pkg.partVersions();
  let isSame = true;
  for (const part of editedParts(pkg, main, opened)) {
    const tree = storedTree(pkg, part);
    const counted = hasTrackedMarkup(tree) ? countedChanges(tree) : tree;
    if (counted === tree) continue;
    versions[pkg.partName(part)] = writtenTree(counted, pkg.partData(part));
    isSame = false;
  }
  return isSame ? pkg : OfficePackage.fromParts(versions, { template: pkg });
}

/** Marks of ranges share their ids with changes, and come in pairs that have to stay. */
const RANGES = ['bookmarkStart', 'moveFromRangeStart', 'moveToRangeStart', 'permStart', 'commentRangeStart'];

/** The same tree where the ids are in order already. */
function countedChanges(tree: LosslessNode): LosslessNode {
  const taken = new Set(RANGES.flatMap(name => walk(tree, name)).map(mark => attribute(mark, 'id')));
  let next = 0;
  const counted = (node: LosslessNode): LosslessNode => {
    if (!hasTrackedMarkup(node)) return node;
    const id = isRecord(node) ? attributeName(node, 'id') : undefined;
    while (id && taken.has(String(next))) next++;
    const own = id && attribute(node, 'id') !== String(next) ? String(next) : undefined;
    if (id) next++;
    // A paragraph's mark stands in its properties, before its text.
    const children = node.children.map(each => (typeof each === 'string' ? each : counted(each)));
    if (own === undefined && children.every((each, at) => each === node.children[at])) return node;
    const copy = { name: node.name, open: node.open, close: node.close, children };
    if (own !== undefined) setAttribute(copy, id!, own);
    return copy;
  };
  return counted(tree);
}
