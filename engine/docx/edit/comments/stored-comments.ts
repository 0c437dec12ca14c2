// The parts that hold comments: their texts, which answers which, and the ids by which programs that write together know them.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { youngerPrefix } from '#core/lossless/younger-prefix.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { writeCommentThreads } from './comment-threads.ts';

const word2010 = 'http://schemas.microsoft.com/office/word/2010/wordml';

export const storedComments = (edit: WordEdit): readonly LosslessNode[] => {
  const root = mainPartRoot(edit, 'comments');
  return root ? elements(root, 'comment') : [];
};

/** A comment, to be written. Fails when somebody has deleted it. */
export function writeComment(edit: WordEdit, id: string): LosslessNode {
  const isIt = (each: LosslessNode) => attribute(each, 'id') === id;
  if (!storedComments(edit).some(isIt)) throw new UserFacingError(tr('The comment no longer exists'));
  return elements(writeMainPart(edit, 'comments'), 'comment').find(isIt)!;
}

/** Under which attribute the part's paragraphs keep their ids. */
export const paragraphIdName = (root: LosslessNode): string =>
  `${youngerPrefix(root, 'w14', word2010)}:paraId`;

/** By the id of its last paragraph a comment is known in all other parts; in capitals. */
export const keyOf = (comment: LosslessNode): string | undefined =>
  attribute(walk(comment, 'p').at(-1), 'paraId')?.toUpperCase();

/** An id that no paragraph of the text or of a comment has. */
export function newCommentKey(edit: WordEdit): string {
  const taken = new Set(
    storedComments(edit).flatMap(each =>
      walk(each, 'p').map(paragraph => attribute(paragraph, 'paraId')?.toUpperCase()),
    ),
  );
  for (;;) {
    const id = edit.newParaId();
    if (!taken.has(id)) return id;
  }
}

/** The key of a comment that may be written; one without any gets one. */
export function ensuredKey(edit: WordEdit, comment: LosslessNode): string {
  const known = keyOf(comment);
  if (known) return known;
  const root = writeMainPart(edit, 'comments');
  let last = walk(comment, 'p').at(-1);
  if (!last) {
    last = create(`${prefixOfRoot(root)}:p`);
    opened(comment).children.push(last);
  }
  const id = newCommentKey(edit);
  setAttribute(last, attributeName(last, 'paraId') ?? paragraphIdName(root), id);
  return id;
}

/** Says which comment one answers, and whether it is done. What isn't given stays. */
export function writeThread(
  edit: WordEdit,
  key: string,
  { parent, done }: { readonly parent?: string; readonly done?: boolean },
): void {
  const root = opened(writeCommentThreads(edit));
  const named = (local: string) => `${prefixOfRoot(root)}:${local}`;
  const known = elements(root, 'commentEx').find(each => attribute(each, 'paraId')?.toUpperCase() === key);
  if (known) {
    if (done !== undefined)
      setAttribute(known, attributeName(known, 'done') ?? named('done'), done ? '1' : '0');
    return;
  }
  root.children.push(
    create(named('commentEx'), {
      [named('paraId')]: key,
      ...(parent !== undefined && { [named('paraIdParent')]: parent }),
      [named('done')]: done ? 1 : 0,
    }),
  );
}

/** Documents that more than one person has open know each comment by an id of its own; others have no use for one. */
export function writeDurableId(edit: WordEdit, key: string, date: string): void {
  const { parts, document } = edit;
  const main = document.model.part;
  const ids = parts.related(main, 'commentsIds');
  if (ids === undefined) return;
  const durableId = newCommentKey(edit);
  const add = (part: string, name: string, attributes: Readonly<Record<string, string>>) => {
    const root = opened(first(parts.write(part))!);
    const prefix = prefixOfRoot(root);
    const own = Object.entries(attributes).map(([local, value]) => [`${prefix}:${local}`, value]);
    root.children.push(create(`${prefix}:${name}`, Object.fromEntries(own)));
  };
  add(ids, 'commentId', { paraId: key, durableId });
  const extensible = parts.related(main, 'commentsExtensible');
  if (extensible) add(extensible, 'commentExtensible', { durableId, dateUtc: date });
}

/** Takes comments out of the part that holds them, and what the parts beside it say of them. */
export function dropComments(parts: StagedParts, main: string, ids: ReadonlySet<string | undefined>): void {
  const part = parts.related(main, 'comments');
  if (part === undefined) return;
  const root = first(parts.write(part))!;
  const gone = elements(root, 'comment').filter(each => ids.has(attribute(each, 'id')));
  for (const each of gone) remove(root, each);
  const keys = new Set(gone.map(keyOf));
  dropEntries(parts, parts.related(main, 'commentsExtended'), 'paraId', keys);
  const durable = dropEntries(parts, parts.related(main, 'commentsIds'), 'paraId', keys);
  const durableIds = new Set(durable.map(each => attribute(each, 'durableId')?.toUpperCase()));
  dropEntries(parts, parts.related(main, 'commentsExtensible'), 'durableId', durableIds);
}

function dropEntries(
  parts: StagedParts,
  part: string | undefined,
  name: string,
  values: ReadonlySet<string | undefined>,
): readonly LosslessNode[] {
  if (part === undefined) return [];
  const isMeant = (each: LosslessNode) => values.has(attribute(each, name)?.toUpperCase());
  if (!elements(first(parts.read(part))!).some(isMeant)) return [];
  const root = first(parts.write(part))!;
  const removed = elements(root).filter(isMeant);
  for (const each of removed) remove(root, each);
  return removed;
}
