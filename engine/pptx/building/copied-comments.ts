// Comments of a copied slide are comments of their own: no two of a deck have one id.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';
import { linksOf } from './package-links.ts';
import type { PptxBuilder } from './pptx-builder.ts';

/** `slideId` is the copy's. The same copy always gets the same ids, so that later edits can name them. */
export function renewCommentIds(
  { parts, presentationPartPath }: PptxBuilder,
  slide: string,
  slideId: number,
): void {
  const lists = linksOf(parts, slide).filter(
    ({ kind, external, target }) => kind === 'comments' && !external && parts.has(target),
  );
  if (lists.length === 0) return;
  changeDeckParts(parts, staged => {
    for (const { target } of lists) {
      const list = first(staged.write(target.slice(1)))!;
      for (const name of ['cm', 'reply', 'event'])
        for (const each of walk(list, name)) {
          const id = attribute(each, 'id');
          if (id) setAttribute(each, attributeName(each, 'id')!, renewedId(id, slideId));
        }
      numberAnew(staged, presentationPartPath.slice(1), elements(list, 'cm'));
    }
  });
}

/** Another id for a copy, always the same one for the same original and number. */
export const renewedId = (id: string, by: number): string =>
  id.replace(/^\{([0-9a-f]{8})/i, (_, start: string) => {
    const moved = (Number.parseInt(start, 16) + by) % 0x1_0000_0000;
    return `{${moved.toString(16).toUpperCase().padStart(8, '0')}`;
  });

/** Comments of the older kind are counted for each author, throughout the deck. */
function numberAnew(staged: StagedParts, presentation: string, comments: readonly LosslessNode[]): void {
  const older = comments.filter(each => attribute(each, 'idx') !== undefined);
  const part = staged.related(presentation, 'commentAuthors');
  if (older.length === 0 || !part) return;
  const authors = elements(first(staged.write(part))!, 'cmAuthor');
  const keyOf = (node: LosslessNode) => `${attribute(node, 'authorId')} ${attribute(node, 'idx')}`;
  const numbers = new Map<string, string>();
  for (const comment of older) {
    const author = authors.find(each => attribute(each, 'id') === attribute(comment, 'authorId'));
    if (!author) continue;
    const next = String((Number(attribute(author, 'lastIdx')) || 0) + 1);
    setAttribute(author, attributeName(author, 'lastIdx') ?? 'lastIdx', next);
    numbers.set(keyOf(comment), next);
  }
  for (const comment of older)
    for (const node of [comment, ...walk(comment, 'parentCm')]) {
      const next = numbers.get(keyOf(node));
      if (next) setAttribute(node, attributeName(node, 'idx')!, next);
    }
}
