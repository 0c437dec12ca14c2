// Headers, footers and notes that two versions of a document both have.

import type { NotePair } from '#docx/compare/changes.ts';
import { type StoryName, storyOf } from '#docx/edit/document/story-name.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { HeaderFooterSet, StoryKind } from '#docx/model/section.ts';

/**
 * Matches stories of the original model to their counterparts in the revised one, as pairs of part
 * and address. Headers and footers match by section position and kind, notes by the marks handed
 * in, text boxes by drawing id or else by order. The three builders share no state and change
 * neither model; a story without a counterpart is left out.
 */
export interface StoryPair {
  readonly original: StoryName;
  readonly revised: StoryName;
}

const kinds: readonly StoryKind[] = ['default', 'first', 'even'];

/** Section by section, each part of the original once. */
export function pairedHeaders(original: WordDocumentModel, revised: WordDocumentModel): readonly StoryPair[] {
  // Several sections may share one header part. Keyed by the original part, the first pair stands:
  // if sections 0 and 1 both use it, what section 1 would pair it with is ignored.
  const pairs = new Map<string, StoryPair>();
  const add = (address: string, own: HeaderFooterSet, theirs: HeaderFooterSet) => {
    for (const kind of kinds) {
      const [a, b] = [own[kind], theirs[kind]];
      if (a && b && !pairs.has(a.part))
        pairs.set(a.part, { original: { part: a.part, address }, revised: { part: b.part, address } });
    }
  };
  for (const [at, section] of (original.sections ?? []).entries()) {
    const other = revised.sections?.[at];
    if (!other) break;
    add('hdr', section.headers, other.headers);
    add('ftr', section.footers, other.footers);
  }
  return [...pairs.values()];
}

/** The notes of marks that both texts kept. */
export function pairedNotes(
  original: WordDocumentModel,
  revised: WordDocumentModel,
  marks: readonly NotePair[],
): readonly StoryPair[] {
  const storyOf = ({ notes }: WordDocumentModel, kind: string, id: string): StoryName | undefined => {
    const note = notes.find(each => each.kind === kind && each.id === id && !each.embedded);
    return note && { part: note.part, address: `${kind}/${id}` };
  };
  return marks.flatMap(mark => {
    const own = storyOf(original, mark.kind, mark.original);
    const theirs = storyOf(revised, mark.kind, mark.revised);
    return own && theirs ? [{ original: own, revised: theirs }] : [];
  });
}

/** Text boxes by the ids that their drawings have had since the versions parted, or else by their order; the last first. */
export function pairedBoxes(original: WordDocumentModel, revised: WordDocumentModel): readonly StoryPair[] {
  const [own, theirs] = [boxesOf(original), boxesOf(revised)];
  // Order counts only when both sides have equally many boxes. With ids 5 and none against 5 and
  // 7, the first box pairs by id and the second by position; against three boxes the second would
  // stay unpaired.
  const isOrdered = own.length === theirs.length;
  return own
    .flatMap(({ id, story }, at) => {
      const same = theirs.filter(each => id !== undefined && each.id === id);
      const other = same.length === 1 ? same[0] : isOrdered ? theirs[at] : undefined;
      return other ? [{ original: story, revised: other.story }] : [];
    })
    .toReversed();
}

const boxesOf = ({ textBoxes }: WordDocumentModel) =>
  textBoxes.flatMap(({ paragraphs, source: { objectId } }) => {
    const [first] = paragraphs;
    // A box without paragraphs drops out before the boxes are counted, as its first paragraph
    // names the story.
    return first ? [{ id: objectId, story: storyOf(first.source) }] : [];
  });
