// Comments whose text an edit took out leave the file with it, and people of whom nothing is left in it.
import { attribute } from '#core/lossless/attributes.ts';
import { remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { StagedParts } from '#core/package/staged-parts.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { namedComments } from '#docx/edit/comments/comments-in-text.ts';
import { dropComments, keyOf } from '#docx/edit/comments/stored-comments.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { authorsIn } from '#docx/edit/review/reviewers.ts';
import { editedParts, storyParts } from './edited-parts.ts';

/** Comments that no text named when the document was opened stay where they were, unless what they answer goes. */
export function withoutUnusedComments(
  pkg: OfficePackage,
  main: string,
  opened: OfficePackage,
): OfficePackage {
  const part = pkg.related(main, 'comments');
  // Hands back the same package object when there is nothing to clean: no comments part, or no
  // part that editedParts lists as changed since opening.
  if (part === undefined || !pkg.has(part) || editedParts(pkg, main, opened).length === 0) return pkg;
  const stored = elements(first(storedTree(pkg, part))!, 'comment');
  const now = namedComments(pkg, main);
  // If the file had no comments part when opened, both sets stay empty, so wasLost is false for
  // every id and a comment that the text no longer names goes.
  const before = opened.has(part) ? namedComments(opened, main) : new Set<string | undefined>();
  const known = opened.has(part)
    ? new Set(elements(first(storedTree(opened, part))!, 'comment').map(each => attribute(each, 'id')))
    : new Set<string | undefined>();
  // Stored at opening, yet named by no text even then. With ids 1 and 2 stored and only 1 named,
  // taking 1 out of the text removes 1 and keeps 2.
  const wasLost = (id: string | undefined) => known.has(id) && !before.has(id);
  const gone = new Set(
    stored.filter(each => {
      const id = attribute(each, 'id');
      return !now.has(id) && !wasLost(id);
    }),
  );
  if (gone.size === 0) return pkg;
  const staged = new StagedParts(pkg);
  // This adds to gone itself, so it has to run before dropComments reads the ids from that set.
  addAnswers(staged, pkg.related(main, 'commentsExtended'), stored, gone, now);
  dropComments(staged, main, new Set([...gone].map(each => attribute(each, 'id'))));
  return writtenPackage(pkg, staged);
}

/** Some programs mark no text for an answer: it goes with what it answers. */
function addAnswers(
  staged: StagedParts,
  part: string | undefined,
  stored: readonly LosslessNode[],
  gone: Set<LosslessNode>,
  now: ReadonlySet<string | undefined>,
): void {
  if (part === undefined || !staged.has(part)) return;
  // Upper case on both sides, so that an answer finds its parent however the two ids are written.
  // A comment that answers nothing has no parent here and is passed over below.
  const parents = new Map(
    elements(first(staged.read(part))!, 'commentEx').map(each => [
      attribute(each, 'paraId')?.toUpperCase(),
      attribute(each, 'paraIdParent')?.toUpperCase(),
    ]),
  );
  const isGone = (id: string | undefined) => [...gone].some(each => keyOf(each) === id);
  // Repeats until a pass adds nothing, as an answer may be stored before what it answers. With C
  // answering B, B answering A, stored in the order C, B, A and only A gone, the first pass adds
  // B, the second C, and the third ends the loop.
  for (let before = -1; before !== gone.size; ) {
    before = gone.size;
    for (const each of stored) {
      const parent = parents.get(keyOf(each));
      // An answer that the text still names stays, though its parent goes. One that was unnamed
      // from the start goes too, which wasLost alone would have prevented.
      if (parent !== undefined && !now.has(attribute(each, 'id')) && isGone(parent)) gone.add(each);
    }
  }
}

/** Who had changed the document or said something in it, and has no part in it any more. */
export function withoutUnusedPeople(pkg: OfficePackage, main: string, opened: OfficePackage): OfficePackage {
  const part = pkg.related(main, 'people');
  if (part === undefined || !pkg.has(part) || editedParts(pkg, main, opened).length === 0) return pkg;
  // The comments part is searched besides the stories, so whoever wrote a comment that is still
  // stored counts as present. Unused comments have to be dropped from the package first for their
  // authors to go.
  const authors = (from: OfficePackage) =>
    authorsIn(from, [...storyParts(from, main), ...commentsOf(from, main)]);
  const [now, before] = [authors(pkg), authors(opened)];
  const isGone = (person: LosslessNode) => {
    const name = attribute(person, 'author') ?? '';
    // Somebody listed at opening without having written anything stays, unless the whole part
    // goes.
    return !now.has(name) && (before.has(name) || !opened.has(part));
  };
  const people = elements(first(storedTree(pkg, part))!, 'person');
  const gone = people.filter(isGone);
  // With no author left, the part goes as a whole, even with people who were merely listed. If A
  // wrote and B was only listed, losing A's last change removes both; if C still writes, only A
  // goes.
  const isEmpty = now.size === 0 && (before.size > 0 || gone.length > 0);
  if (gone.length === 0 && !isEmpty) return pkg;
  const staged = new StagedParts(pkg);
  if (isEmpty || gone.length === people.length) staged.remove(part);
  else {
    const root = first(staged.write(part))!;
    // Judged by name, not by node, so the test made for the stored tree also holds for the one
    // being written.
    for (const person of elements(root, 'person')) if (isGone(person)) remove(root, person);
  }
  return writtenPackage(pkg, staged);
}

function commentsOf(pkg: OfficePackage, main: string): readonly string[] {
  const part = pkg.related(main, 'comments');
  return part !== undefined && pkg.has(part) ? [part] : [];
}
