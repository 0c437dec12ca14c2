// What is left over when notes and comments are gone: names of authors, people, and lists without entries.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { keepChildren } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import type { OlderDrawing } from '#xlsx/edit/older-shapes/older-drawing.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';

export interface NotesHome {
  readonly sheet: string;
  readonly workbook: string;
  readonly drawing: OlderDrawing;
}

export function tidyLists(parts: WorkbookParts, { sheet, workbook }: NotesHome): void {
  const comments = parts.related(sheet, 'comments');
  if (comments) {
    const root = parts.root(comments);
    const isEmpty = elements(first(root, 'commentList'), 'comment').length === 0;
    // A comments part whose last note is gone is detached from the sheet; otherwise only its list
    // of authors is trimmed.
    if (isEmpty) unlink(parts, sheet, comments);
    else keepUsedAuthors(root);
  }
  const threads = parts.related(sheet, 'threadedComment');
  if (!threads) return;
  // People are looked through even if this list still has entries, since the entry that went may
  // have been the last by its writer.
  if (elements(parts.root(threads)).length === 0) unlink(parts, sheet, threads);
  keepUsedPeople(parts, workbook);
}

function unlink(parts: WorkbookParts, from: string, part: string): void {
  // All relationships to the part go, should the sheet name it more than once.
  const ids = parts.relationships(from).filter(({ target }) => target === part);
  parts.unlink(from, new Set(ids.map(({ id }) => id)));
}

/** Notes name their authors by the places of these. */
function keepUsedAuthors(root: LosslessNode): void {
  const authors = first(root, 'authors');
  if (!authors) return;
  const notes = elements(first(root, 'commentList'), 'comment');
  // A note without an authorId counts as one by the first author.
  const idOf = (entry: LosslessNode) => Number(attribute(entry, 'authorId') ?? 0);
  const used = new Set(notes.map(idOf));
  const kept = elements(authors, 'author').flatMap((author, at) => (used.has(at) ? [{ author, at }] : []));
  // From old place to new one: of Ann, Bo and Cy with only 0 and 2 in use, Ann stays 0 and Cy goes
  // from 2 to 1.
  const places = new Map(kept.map(({ at }, place) => [at, place]));
  const all = new Set(kept.map(({ author }) => author));
  if (!keepChildren(authors, each => all.has(each))) return;
  // Each number is read before it is overwritten, so no note is moved twice. One that matches no
  // author becomes 0.
  for (const note of notes) setAttribute(note, 'authorId', places.get(idOf(note)) ?? 0);
}

/** Somebody who has written nothing any more isn't named, and neither is who was only mentioned there. */
function keepUsedPeople(parts: WorkbookParts, workbook: string): void {
  const people = parts.related(workbook, 'person');
  if (!people) return;
  // The list of people belongs to the workbook, so the comments of every sheet count, not just
  // those of the sheet that was edited.
  const used = new Set(
    parts
      .partNames()
      .filter(name => /threadedcomments?\/[^/]*\.xml$/i.test(name))
      .flatMap(name => {
        const root = first(storedTree(parts, name))!;
        const mentions = walk(root, 'mention').map(each => attribute(each, 'mentionpersonId'));
        return [...elements(root).map(each => attribute(each, 'personId')), ...mentions];
      }),
  );
  keepChildren(parts.root(people), entry => used.has(attribute(entry, 'id')));
}
