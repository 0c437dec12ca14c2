// People who commented on slides: every program that shows comments expects to be told how it may find them again.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { linkedPart } from '#pptx/building/package-links.ts';
import type { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { changeDeckParts, deckStore } from '#pptx/stored/package/deck-store.ts';

/** Without an account somebody is known by name. Lists that lack nothing stay as they are. */
export function completeCommentAuthors({ parts, presentationPartPath }: PptxBuilder): void {
  const list = linkedPart(parts, presentationPartPath, 'authors')?.slice(1);
  if (list === undefined) return;
  const usual = { userId: (name: string) => name, providerId: () => 'None' };
  const names = Object.keys(usual) as (keyof typeof usual)[];
  const stored = elements(first(storedTree(deckStore(parts), list))!, 'author');
  if (stored.every(author => names.every(name => attributeName(author, name)))) return;
  changeDeckParts(parts, staged => {
    for (const author of elements(first(staged.write(list))!, 'author'))
      for (const name of names)
        if (!attributeName(author, name))
          setAttribute(author, name, usual[name](attribute(author, 'name') ?? ''));
  });
}
