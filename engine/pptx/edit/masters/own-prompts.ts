// What somebody writes into a placeholder of a layout is what empty ones on slides ask with.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import type { OperationHead } from '#pptx/edit/batch/operation.ts';
import { editShape, placeholderOf, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';

/** They show their text on slides instead of asking for one. */
const footers = new Set(['dt', 'ftr', 'hdr', 'sldNum']);

const wordsOf = (shape: LosslessNode): string =>
  walk(first(shape, 'txBody') ?? shape, 't')
    .map(textContent)
    .join('\n');

/** Does what writes the text of a shape; other words on a layout become the prompt of its placeholder. */
export function keepPrompt(
  scope: EditScope,
  { shapeId, ...head }: OperationHead & { readonly shapeId: string },
  write: () => void,
): void {
  if (head.target?.kind !== 'layout') {
    write();
    return;
  }
  const part = scope.partOf(head);
  const words = () =>
    wordsOf(parseElement(shapeWithId(scope.text(part), scope.shapeId(part, shapeId)).frame.xml));
  const before = words();
  write();
  if (words() === before) return;
  editShape(scope, part, shapeId, shape => {
    const placeholder = placeholderOf(shape);
    if (placeholder && !footers.has(attribute(placeholder, 'type') ?? ''))
      setAttribute(placeholder, 'hasCustomPrompt', '1');
  });
}
