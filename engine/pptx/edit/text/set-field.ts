// Turns text into fields that bring themselves up to date, and back.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editShape } from '#pptx/edit/shapes/edit-shape.ts';
import { dateInItsLanguage } from './fields.ts';

/**
 * Makes the shape's field one of another type, or its first run a field where there is none. Null turns all fields into
 * plain text. Dates are written in `lang`, else in the language that the text has.
 */
export function setTextField(
  scope: EditScope,
  part: string,
  id: string,
  { field: type, lang }: { readonly field: string | null; readonly lang?: string },
): void {
  editShape(scope, part, id, shape => {
    const body = first(shape, 'txBody');
    if (body === undefined) throw new Error(`Text shape not found: ${id}`);
    const paragraphs = elements(body, 'p');
    const fields = paragraphs.flatMap(paragraph => elements(paragraph, 'fld'));
    const chosen = fields[0] ?? paragraphs.flatMap(paragraph => elements(paragraph, 'r'))[0];
    const guid = attribute(fields[0], 'id') ?? newGuid();
    for (const paragraph of paragraphs) {
      paragraph.children = paragraph.children.map(each => {
        if (typeof each === 'string') return each;
        if (type !== null && each === chosen) {
          const field = withContent('a:fld', { id: guid, type }, each);
          if (lang) setAttribute(ensure(field, 'a:rPr'), 'lang', lang);
          dateInItsLanguage(field);
          return field;
        }
        return hasLocalName(each, 'fld') ? withContent('a:r', {}, each) : each;
      });
    }
  });
}

/** An element of another name with a run's properties and text; a run can't hold what a field may. */
function withContent(
  name: string,
  attributes: Readonly<Record<string, string>>,
  from: LosslessNode,
): LosslessNode {
  const kept = elements(from).filter(each => hasLocalName(each, 'rPr') || hasLocalName(each, 't'));
  return create(name, attributes, kept);
}
