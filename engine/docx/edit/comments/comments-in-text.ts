// The comments that are about anything: whoever deletes a commented text deletes what was said about it.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordComment } from '#docx/model/notes.ts';
import { discussionsIn } from './discussions.ts';

/** The ids of the comments that any text has a mark of, in its order. */
export const namedComments = (pkg: OfficePackage, main: string): ReadonlySet<string | undefined> =>
  new Set(
    storyParts(pkg, main).flatMap(part =>
      ['commentReference', 'commentRangeStart', 'commentRangeEnd'].flatMap(name =>
        walkShared(storedTree(pkg, part), name).map(mark => attribute(mark, 'id')),
      ),
    ),
  );

const markedComments = remembered((model: WordDocumentModel): readonly WordComment[] => {
  const { comments, package: pkg, part } = model;
  const named = namedComments(pkg, part);
  const isThere = ({ id, embedded }: WordComment) => embedded === true || named.has(id);
  const there = new Set(
    discussionsIn(comments).flatMap(all => (isThere(all[0]) ? all : all.filter(isThere))),
  );
  return comments.filter(each => there.has(each));
});

/** Some programs mark no text for an answer: it is there as long as what it answers. */
export function commentsInText(model: WordDocumentModel): readonly WordComment[] {
  return model.comments.length === 0 ? model.comments : markedComments(model);
}
