// Has a layout say the same footer as the slide that comes to it: some programs take footers that differ from those of the
// layout for plain text, without the look that they have there.
import { attribute } from '#core/lossless/attributes.ts';
import { textContent, walk } from '#core/lossless/find.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { idOf, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';
import { writeShapeText } from '#pptx/edit/text/write-shape-text.ts';

/** What a layout says already stays. */
export function lendFooters(scope: EditScope, slide: string, layout: string): void {
  for (const type of ['ftr', 'dt']) {
    const [own, model] = [slide, layout].map(part => footerIn(scope, part, type));
    if (own?.text && model?.text === '' && !own.isField)
      writeShapeText(scope, layout, model.id, [{ text: own.text }]);
  }
}

function footerIn(scope: EditScope, part: string, type: string) {
  const shapes = walk(parseLossless(scope.text(part)), 'sp');
  const shape = shapes.find(each => attribute(placeholderOf(each), 'type') === type);
  if (!shape) return undefined;
  const text = walk(shape, 't').map(textContent).join('');
  return { id: idOf(shape), text, isField: walk(shape, 'fld').length > 0 };
}
