// The notes and comments of a document and of all that stand embedded in it.
import type { XmlNode } from '#core/xml/node.ts';
import type { WordComment, WordNote } from '#docx/model/notes.ts';
import type { KeptReadings } from '#docx/read/again/kept-readings.ts';
import { altChunkStoryId } from '#docx/read/embedded/import/chunk-ids.ts';
import type { ReaderState } from '#docx/read/reader-state.ts';
import { readComments } from './comments.ts';
import { parseNotes, type ReadNotes } from './notes.ts';

/** All notes; with embedded ones among them in the order in which their references stand. */
export function* readAllNotes(
  state: ReaderState,
  kept: KeptReadings,
  settings: XmlNode | undefined,
): Generator<void, ReadNotes> {
  const { document, noteLabels: labels } = state;
  const own = yield* parseNotes(state, {
    document,
    settings,
    labels,
    source: part => part,
    id: id => id,
    kept,
  });
  const embedded: WordNote[] = [];
  // Documents number their notes independently, so ids and part names are both qualified by the
  // target to keep equal ones apart.
  for (const [target, scope] of state.embedded) {
    const read = yield* parseNotes(state, {
      document: scope,
      settings,
      labels,
      source: part => `${target}#${part}`,
      id: id => altChunkStoryId(target, id),
      adopt: scope.document.adopt,
      kept,
    });
    embedded.push(...read.notes);
  }
  if (embedded.length === 0) return own;
  const order = new Map([...labels.keys()].map((key, at) => [key, at]));
  // A note whose key is not among the labels gets -1 and moves to the front. The sort is stable,
  // so several such notes keep their order, the document's own before embedded ones.
  const placeOf = (note: WordNote) => order.get(`${note.kind}:${note.id}`) ?? -1;
  const notes = [...own.notes, ...embedded].sort((a, b) => placeOf(a) - placeOf(b));
  // Only the document's own separators count; those of embedded documents are dropped.
  return { notes, separators: own.separators };
}

/** All comments. A part that can't be read is reported; without the document's own there are none. */
export function* readAllComments(
  state: ReaderState,
  kept: KeptReadings,
): Generator<void, readonly WordComment[]> {
  const { document } = state;
  const report = (message: string) => state.report('docx.comments', message, 'comments', document.part);
  const comments: WordComment[] = [];
  try {
    // Comments are added once the whole part has been read, so a failure halfway leaves no partial
    // list.
    comments.push(...(yield* readComments(state, document, kept)));
  } catch {
    report('The comments part could not be read');
    return [];
  }
  for (const [target, scope] of state.embedded) {
    const id = (own: string) => altChunkStoryId(target, own);
    // Each embedded document has its own try: a failure costs only its comments, and the loop goes
    // on with the next.
    try {
      const read = yield* readComments(state, scope, kept, part => `${target}#${part}`, scope.document.adopt);
      // The parent's id is taken out and rewritten by the same function as the comment's own. An
      // answer to comment 3 therefore still points at it after both ids have changed.
      for (const { parentId, ...comment } of read) {
        const parent = parentId !== undefined && { parentId: id(parentId) };
        comments.push({ ...comment, ...parent, id: id(comment.id), embedded: true });
      }
    } catch {
      report(`The comments part of embedded document ${target} could not be read`);
    }
  }
  return comments;
}
