// One shape of a diagram, edited as other shapes are: what it says goes to the items that it shows.
import type { LosslessNode } from '#core/lossless/node.ts';
import { withColorNames } from '#drawing/colors/color-names.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { frameOfMember } from '#pptx/deck-model/diagram-members.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { type LengthUnit, toEmu } from '#pptx/edit/batch/operation.ts';
import { findShape, shapeWithId } from '#pptx/edit/shapes/edit-shape.ts';
import { formatSchemeOf } from '#pptx/edit/shapes/insert/theme-defaults.ts';
import { readShapeViews } from '#pptx/edit/shapes/shape-view.ts';
import { geometryKeys, withUnitSizes } from '#pptx/edit/shapes/transform.ts';
import { changeFormat } from '#pptx/edit/shapes/update/shape-update.ts';
import type { ShapeUpdate } from '#pptx/edit/shapes/update-shape.ts';
import type { EditedLine } from '#pptx/edit/text/body/edited-line.ts';
import { writeLines } from '#pptx/edit/text/body/write-lines.ts';
import { textPartOf } from '#pptx/edit/text/text-part.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import { changeDiagramShape, type ShapeFrame } from '#smartart/edit/one-shape.ts';
import { typeIntoPlace } from '#smartart/edit/type-into-place.ts';
import { reviseSlideDiagram } from './slide-diagram.ts';

/**
 * `frame` is the id of the stored graphic frame, as text; `shape` is the view of one shape drawn
 * inside it. That shape has no element of its own on the slide, so changes have to go through the
 * frame.
 */
export interface DiagramMember {
  readonly frame: string;
  readonly shape: SlideShape;
}

/** The shape of a diagram that the slide shows under that id; nothing where the id is that of a stored shape. */
export function diagramMember(scope: EditScope, part: string, id: string): DiagramMember | undefined {
  // The number of a member tells its frame. A stored shape that happens to have the same id goes
  // first, which is why the slide is searched before the diagram is read.
  const frame = frameOfMember(Number(id));
  const text = scope.text(part);
  if (frame === undefined || findShape(text, id)) return undefined;
  const shapes = readShapeViews(scope.parts, part, text, shapeWithId(text, String(frame)));
  // The views of the frame are compared by number, since ids come in as text. If none has the id,
  // the result is undefined, as for a stored shape.
  const shape = shapes.find(each => each.id === Number(id));
  return shape && { frame: String(frame), shape };
}

/**
 * Stands in for a text without lines, so that both sides of a comparison have at least one.
 */
const emptyLine: SlideTextLine = { text: '', level: 0, runs: [] };

/**
 * Compares the lines that were drawn with those that were typed, and lets `typeIntoPlace` settle
 * which items they belong to.
 */
export function writeMemberText(
  scope: EditScope,
  part: string,
  { frame, shape }: DiagramMember,
  lines: readonly EditedLine[],
): void {
  const before = shape.textLines?.length ? shape.textLines : [emptyLine];
  const typed = lines.length > 0 ? lines : [emptyLine];
  const surroundings = textPartOf(scope, part);
  // The fourth argument is made of the shape's model id and the typed lines, so the same typing
  // into the same shape gives the same string.
  reviseSlideDiagram(scope, part, frame, JSON.stringify([shape.smartArtShapeModelId, lines]), draft =>
    typeIntoPlace(draft, {
      place: shape.smartArtShapeModelId ?? '',
      drawn: before.map(({ text }) => text),
      typed: typed.map(({ text }) => text),
      // `from` and `to` hold positions in `before` and `typed`, not texts. With “Plan”, “a”, “b”
      // drawn, a `from` of [1] stands for the line “a”. The whole lines are looked up here,
      // because the lists above carry bare words and the looks are in the runs.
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

/** Its look, and where it stands: the other shapes make room as the layout has it. */
export function updateMember(
  scope: EditScope,
  part: string,
  { frame, shape }: DiagramMember,
  change: ShapeUpdate,
  unit: LengthUnit | undefined,
): void {
  // Connector ends and inherited placeholder geometry are left out of what is passed on; the rest
  // has its sizes brought to one unit.
  const {
    inheritPlaceholderGeometry: _,
    connectorStart: __,
    connectorEnd: ___,
    ...update
  } = withUnitSizes(change, unit);
  const { color } = textPartOf(scope, part);
  const place = shape.smartArtShapeModelId ?? '';
  const before = frameOf(shape);
  // The reader tells places in points.
  const scale = toEmu(1, unit) / toEmu(1);
  // Compared with undefined, not by truth, so that a left or top of 0 counts as given. The scale
  // is EMU per unit over EMU per point: a unit of 914,400 EMU gives 72, and points give 1.
  const sized = (key: 'left' | 'top' | 'width' | 'height') =>
    update[key] === undefined ? before[key] : update[key] * scale;
  const after: ShapeFrame = {
    left: sized('left'),
    top: sized('top'),
    width: sized('width'),
    height: sized('height'),
    rotation: update.rotation ?? before.rotation,
    flipH: update.flipH ?? before.flipH,
    flipV: update.flipV ?? before.flipV,
  };
  // Without a geometry key no frames are handed over, and the change is one of look alone.
  const isMoved = geometryKeys.some(key => update[key] !== undefined);
  const seed = JSON.stringify([place, change]);
  reviseSlideDiagram(scope, part, frame, seed, draft => {
    const { parts, data } = draft.diagram;
    // Run on the nodes that `changeDiagramShape` picks. Pictures are registered with the diagram's
    // data part, not with the slide, because the markup that names them lives there.
    const look = (node: LosslessNode) =>
      changeFormat(node, withColorNames(update, color), {
        picture: pictureRegister(parts, data, 'ppt/media/'),
        shapeId: id => id,
        formatScheme: () => formatSchemeOf(scope.parts, part),
      });
    changeDiagramShape(draft, place, look, isMoved ? [before, after] : undefined);
  });
}

/**
 * A missing rotation counts as 0 and a missing flip as false, so the frames before and after have
 * the same kinds of values.
 */
const frameOf = ({ left, top, width, height, rotation = 0, flipH, flipV }: SlideShape): ShapeFrame => ({
  ...{ left, top, width, height, rotation },
  flipH: flipH === true,
  flipV: flipV === true,
});
