// Where the fields of one kind stand, for what has to change them in the text and beside it.
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import { type StoryName, storyPath } from '#docx/edit/document/story-name.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

/** Whether a piece of a field's code says so; codes may be cut anywhere. */
export const mayHoldField = (element: LosslessNode, code: RegExp): boolean =>
  [...walkShared(element, 'instrText'), ...walkShared(element, 'fldSimple')].some(each =>
    code.test(attribute(each, 'instr') ?? each.children.join('')),
  );

/** In the order of `storiesOf`. */
export const storiesWithField = (model: WordDocumentModel, code: RegExp): readonly StoryName[] =>
  storiesWith(model, element => mayHoldField(element, code));

/** Those whose markup may hold something. */
export function storiesWith(
  model: WordDocumentModel,
  mayHold: (element: LosslessNode) => boolean,
): readonly StoryName[] {
  const stories = storiesOf(model);
  const trees = [...new Set(stories.map(({ part }) => part))].map(
    part => [part, storedTree(model.package, part)] as const,
  );
  const holding = new Map(trees.filter(([, tree]) => mayHold(tree)));
  return stories.filter(({ part, address }) => {
    const tree = holding.get(part);
    const own = tree && storyPath(tree, address, () => undefined)?.at(-1);
    return tree !== undefined && (own === undefined || mayHold(own));
  });
}
