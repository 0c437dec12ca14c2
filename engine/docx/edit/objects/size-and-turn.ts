// How large a drawing is, how it is turned and mirrored.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { turnInGroups } from '#docx/read/drawings/placement/group-turns.ts';
import { connectorTypeOf } from '#drawing/geometry/connector-types.ts';
import { olderTurn, type ShapeTurn, turnOfOlder } from '#shapes/older/turn.ts';
import { diagramIn, refitDiagram } from '#smartart/edit/stored-diagram.ts';
import { emuPerPoint } from '#types/units.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  findDrawing,
  findOlderShape,
  frameTransform,
} from './find-drawing.ts';
import { refitGroups, setMemberSize, turnIn, turnsOf } from './groups/change-member.ts';
import { scaleOf, transformOf } from './groups/members.ts';
import { emu } from './namespaces.ts';
import { sizeOlder, turnOlder } from './older/older-frames.ts';
import { olderMember, sizeOlderMember, turnOlderMember } from './older/older-members.ts';
import type { DrawingSize, DrawingTurn } from './place/frame-changes.ts';
import { mirrorWrapOutline } from './place/wrap-outline.ts';
import { lowerTurnedAnchor, settleTurnReserve, turnReserve } from './room/turn-reserve.ts';
import { numberOf } from './stored-numbers.ts';
import { setVmlStyle, vmlSize, vmlStyle } from './vml-style.ts';

/** As the page shows it, before it is turned. */
export function sizeOf({ position, member }: Drawing): DrawingSize {
  // A member's extent is in the units of its group, so the scale of the groups around it has to be
  // applied. Other drawings take theirs from the anchor or inline frame.
  const extent = member ? first(transformOf(member.node), 'ext') : first(position, 'extent');
  const scale = scaleOf(member?.levels ?? []);
  return {
    width: (numberOf(extent, 'cx') * scale.x) / emuPerPoint,
    height: (numberOf(extent, 'cy') * scale.y) / emuPerPoint,
  };
}

/**
 * The first function changes a drawing, the second a shape that is there in its older form only.
 */
export const resizeDrawing = (place: DrawingPlace, size: DrawingSize): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => resize(drawing, size, edit),
    ({ shape }) => {
      const member = olderMember(shape, place.member);
      if (member) sizeOlderMember(member, size);
      else sizeOlder(shape, size);
    },
  );

/** Also of a drawing that is more than its frame: a diagram fills the new one. */
export function resize(drawing: Drawing, size: DrawingSize, edit: WordEdit): void {
  // The diagram and the size before are taken ahead of `setSize`. The new size is read back
  // instead of taken from `size`, because `setSize` rounds and keeps a least size.
  const diagram = diagramIn(edit.parts, edit.document.story.part, drawing.drawing);
  const before = sizeOf(drawing);
  setSize(drawing, size);
  refitDiagram(diagram, inEmu(before), inEmu(sizeOf(drawing)));
}

const inEmu = ({ width, height }: DrawingSize) => ({
  width: width * emuPerPoint,
  height: height * emuPerPoint,
});

/**
 * A member is left to `setMemberSize`; the frame, the room for turning and the older version are
 * handled here for drawings that stand by themselves.
 */
export function setSize(drawing: Drawing, { width, height }: DrawingSize): void {
  if (drawing.member) {
    setMemberSize(drawing, drawing.member, { width, height });
    return;
  }
  // The room that the turn takes at the old size. It has to be taken before the extents change, as
  // `settleTurnReserve` needs it at the end.
  const before = turnReserve(drawing);
  // Lines may be level or upright; all else has to show.
  const form = attribute(first(drawing.properties, 'prstGeom'), 'prst');
  // In points. A rectangle of width 0 gets 1 point, which is 12700 EMU, while a line may keep 0.
  const least = connectorTypeOf(form) ? 0 : 1;
  const [cx, cy] = [width, height].map(side => String(emu(Math.max(least, side)))) as [string, string];
  // The size stands twice, in the frame and in the transform of the form. A drawing without a
  // transform has just the first.
  for (const extent of [first(drawing.position, 'extent'), first(frameTransform(drawing), 'ext')]) {
    if (!extent) continue;
    setAttribute(extent, 'cx', cx);
    setAttribute(extent, 'cy', cy);
  }
  // Sizes in percent of the page would win over these.
  for (const name of ['sizeRelH', 'sizeRelV']) {
    const relative = first(drawing.position, name);
    if (relative) drawing.position.children = drawing.position.children.filter(each => each !== relative);
  }
  setVmlStyle(drawing.vml, vmlSize(width, height));
  settleTurnReserve(drawing, before);
}

/** How a drawing is turned by itself; nothing where it has no frame of its own. */
export function storedTurn({ paragraphs }: WordEditingDocument, place: DrawingPlace): ShapeTurn | undefined {
  const { node } = paragraphs[place.paragraph]!;
  // A shape in the older form has no transform; its turn is read from its style.
  const older = findOlderShape(node, place);
  if (older) return turnOfOlder(vmlStyle(older.shape));
  const drawing = findDrawing(node, place);
  const transform = drawing && frameTransform(drawing);
  return transform && turnIn(transform);
}

/**
 * What is left out stays as it is. `above` tells how far below the top of the page's text the drawing's paragraph stands,
 * in points: a turned drawing doesn't reach beyond that top.
 */
export const turnDrawing = (place: DrawingPlace, turn: DrawingTurn, above?: number): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      const transform = frameTransform(drawing) ?? newTransform(drawing);
      if (!transform) return;
      // Both are read before `writeTurn`, which changes the same transform. Afterwards the old
      // room and the old mirroring could no longer be told.
      const before = turnReserve(drawing);
      const old = turnIn(transform);
      // `turn` is meant as the page shows it, so for a member the turns of its groups are taken
      // into account before it is stored.
      writeTurn(transform, turnInGroups(turnsOf(drawing.member?.levels ?? []), turn));
      // Read back from the transform, so the older version also says what `turn` left out.
      setVmlStyle(drawing.vml, olderTurn(turnIn(transform)));
      // A member changes the bounds of its groups. A drawing by itself has room around it and a
      // wrap outline to keep up with the turn instead.
      if (drawing.member) refitGroups(drawing, drawing.member.levels);
      else {
        settleTurnReserve(drawing, before);
        mirrorWrapOutline(drawing, old, turnIn(transform));
      }
      if (above !== undefined && !drawing.member) lowerTurnedAnchor(drawing, above);
    },
    ({ shape }) => {
      const member = olderMember(shape, place.member);
      if (member) turnOlderMember(member, turn);
      else turnOlder(shape, turn);
    },
  );

/**
 * Brings any angle into 0 up to but not including 360. The remainder keeps its sign in JavaScript,
 * hence the added turn: -90 gives 270, and 450 gives 90.
 */
const degreesOf = (turn: number) => ((turn % 360) + 360) % 360;

function writeTurn(transform: LosslessNode, turn: DrawingTurn): void {
  // Read before the attributes are removed below, as it stands in for what `turn` leaves out.
  const own = turnIn(transform);
  const degrees = degreesOf(turn.rotation ?? own.rotation);
  // Angles are stored in 60000ths of a degree, so 90 becomes 5400000. `??` keeps a flip of `false`
  // apart from a missing one: the first takes the mirroring away, the second leaves it.
  const says = {
    rot: degrees === 0 ? undefined : String(Math.round(degrees * 60000)),
    flipH: (turn.flipH ?? own.flipH) ? '1' : undefined,
    flipV: (turn.flipV ?? own.flipV) ? '1' : undefined,
  };
  // All three go first, so that an angle of 0 or a flip that is off leaves no attribute behind.
  for (const name of Object.keys(says)) removeAttribute(transform, name);
  for (const [name, value] of Object.entries(says)) if (value) setAttribute(transform, name, value);
}

/**
 * For a drawing whose properties have no transform yet: at the corner, as large as its frame. It
 * becomes the first child, because the schema wants it before the geometry. Without properties
 * there is no place for it, and `turnDrawing` changes nothing.
 */
function newTransform({ position, properties }: Drawing): LosslessNode | undefined {
  if (!properties) return undefined;
  const extent = first(position, 'extent');
  const size = { cx: numberOf(extent, 'cx'), cy: numberOf(extent, 'cy') };
  const made = create('a:xfrm', {}, [create('a:off', { x: 0, y: 0 }), create('a:ext', size)]);
  opened(properties).children.unshift(made);
  return made;
}
