// The edits of pictures, shapes and text boxes. An object is meant by its name, as the Selection Pane shows it.
import { record } from '#core/checks/list-checks.ts';
import { optionalString, requireNumber, requireString } from '#core/checks/value-checks.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { formatChecks } from '#shapes/format/write-format.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type DrawingPlace, drawingsIn } from './find-drawing.ts';
import { formatObjects } from './format/format-objects.ts';
import { insertShape, type NewShape } from './shapes/new-shape.ts';

function placeNamed({ paragraphs }: WordEditingDocument, name: string): DrawingPlace {
  const found = paragraphs.flatMap(({ node }, paragraph) =>
    [...drawingsIn(node)].flatMap(({ position }, at) =>
      attribute(first(position, 'docPr'), 'name') === name ? [{ paragraph, id: `#drawing@${at}` }] : [],
    ),
  );
  if (found.length === 1) return found[0]!;
  throw new UserFacingError(
    found.length === 0
      ? tr('There is no object “{name}”.', { name })
      : tr('Several objects are called “{name}”. Give them names of their own first.', { name }),
  );
}

export const objectKinds = {
  insert_shape: kind<Pick<NewShape, 'preset' | 'width' | 'height'>>({
    fields: { preset: optionalString, width: requireNumber, height: requireNumber },
    help: 'Puts a shape on the text (`preset`: rect, ellipse, line, rightArrow …) or, without a preset, a text box beside it. Points.',
    step: ({ preset }) => (preset === undefined ? tr('Insert Text Box') : tr('Insert Shape')),
    command: ({ preset, width, height }) => insertShape({ width, height, ...(preset && { preset }) }),
  }),
  format_object: kind<{ readonly object: string; readonly change: FormatChange }>({
    fields: { object: requireString, change: record(formatChecks) },
    help: 'Changes how a picture or shape looks, by its name: `change` may hold fill ({ type: solid, color }), outline ({ color, widthPt, dashStyle }), autoShapeType, altText, widthPt, heightPt, rotation and more.',
    step: () => tr('Format Object'),
    command: ({ object, change }, document) => formatObjects([placeNamed(document, object)], change),
    anywhere: always,
  }),
};
