// One shape of a diagram, edited as other shapes are: what it says goes to the items that it shows.
import type { SlideTextLine } from '#drawing/model/text.ts';
import { frameOfMember } from '#pptx/deck-model/diagram-members.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { findShape, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { readShapeViews } from '#pptx/edit/shapes/shape-view.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import { writeLines } from '#pptx/edit/text/body/write-lines.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { typeIntoPlace } from '#smartart/edit/type-into-place.ts';
import { reviseSlideDiagram } from './slide-diagram.ts';

export interface DiagramMember {
  readonly frame: string;
  readonly shape: SlideShape;
}

/** The shape of a diagram that the slide shows under that id; nothing where the id is that of a stored shape. */
export function diagramMember(scope: EditScope, part: string, id: string): DiagramMember | undefined {
  const frame = frameOfMember(Number(id));
  const text = scope.text(part);
  if (frame === undefined || findShape(text, id)) return undefined;
  const shapes = readShapeViews(scope.parts, part, text, shapeWithId(text, String(frame)));
  const shape = shapes.find(each => each.id === Number(id));
  return shape && { frame: String(frame), shape };
}

const emptyLine: SlideTextLine = { text: '', level: 0, runs: [] };

export function writeMemberText(
  scope: EditScope,
  part: string,
  { frame, shape }: DiagramMember,
  lines: readonly EditedLine[],
): void {
  const before = shape.textLines?.length ? shape.textLines : [emptyLine];
  const typed = lines.length > 0 ? lines : [emptyLine];
  const surroundings = textPartOf(scope, part);
  reviseSlideDiagram(scope, part, frame, JSON.stringify([shape.smartArtShapeModelId, lines]), draft =>
    typeIntoPlace(draft, {
      place: shape.smartArtShapeModelId ?? '',
      drawn: before.map(({ text }) => text),
      typed: typed.map(({ text }) => text),
      write: (body, from, to) =>
        writeLines(
          body,
          from.map(at => before[at]!),
          to.map(at => typed[at]!),
          surroundings,
        ),
    }),
  );
}
