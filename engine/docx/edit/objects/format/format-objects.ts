// Changes how drawings look: fill, line, effects, form, text box, size, turn, and what they are called.
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { first } from '#core/lossless/find.ts';
import { type Bindings, bindingsAt } from '#core/lossless/namespaces.ts';
import { hasLocalName, type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import {
  type Drawing,
  type DrawingPlace,
  drawingCommand,
  membersOf,
} from '#docx/edit/objects/find-drawing.ts';
import { mediaFolder } from '#docx/edit/objects/media-folder.ts';
import { namespaces } from '#docx/edit/objects/namespaces.ts';
import { sizeOlder } from '#docx/edit/objects/older/older-frames.ts';
import { olderMember, olderMemberSize, sizeOlderMember } from '#docx/edit/objects/older/older-members.ts';
import { renewWrapOutline } from '#docx/edit/objects/place/wrap-outline.ts';
import { effectExtentOf, settleEffects } from '#docx/edit/objects/room/turn-reserve.ts';
import { resize, sizeOf, turnDrawing } from '#docx/edit/objects/size-and-turn.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import { changeForMember, dividedChange } from '#shapes/format/divided-change.ts';
import type { FormatChange, SizeAndTurn } from '#shapes/format/object-format.ts';
import { type FormatWriting, writeFormat } from '#shapes/format/write-format.ts';
import { writeLocksIn } from '#shapes/format/write-identity.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import { formatOlder, settleOlderFormat } from './format-older.ts';
import { olderFormat } from './object-format.ts';

/**
 * Gives drawings another look; what the change doesn't name stays. The members of a group take over its fill, line and
 * effects. Looks of drawings are never tracked.
 */
export const formatObjects = (places: readonly DrawingPlace[], change: FormatChange): WordCommand => {
  // Size and turn are taken out here because commands of their own write them; whatever else the
  // change names stays in `look`.
  const { widthPt, heightPt, rotation, flipH, flipV, ...look } = change;
  // Only `undefined` counts as not named. `null` and 0 are named, so `{ rotation: 0 }` makes a
  // turn command and neither of the other two.
  const isNamed = (part: object) => Object.values(part).some(value => value !== undefined);
  const turn = { rotation, flipH, flipV };
  return together(
    ...places.flatMap(place => [
      ...(isNamed(look) ? [changeLook(place, look)] : []),
      ...(isNamed({ widthPt, heightPt }) ? [changeSize(place, { widthPt, heightPt })] : []),
      ...(isNamed(turn) ? [turnDrawing(place, turn)] : []),
    ]),
  );
};

/**
 * The second callback serves a shape that only the older markup has. It returns nothing on either
 * path, and `drawingCommand` takes only `false` as a refusal, so resizing by itself never has the
 * shape written anew.
 */
const changeSize = (place: DrawingPlace, { widthPt, heightPt }: SizeAndTurn): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      // A side that isn't named keeps its present length: `widthPt: 100` on a drawing of 200 by 50
      // gives 100 by 50. The ratio isn't kept here.
      const { width, height } = sizeOf(drawing);
      resize(drawing, { width: widthPt ?? width, height: heightPt ?? height }, edit);
    },
    ({ shape }, { document }) => {
      // A member of an older group is measured and sized by functions of its own; without one, the
      // shape itself is sized below.
      const member = olderMember(shape, place.member);
      if (member) {
        const { width, height } = olderMemberSize(member);
        sizeOlderMember(member, { width: widthPt ?? width, height: heightPt ?? height });
        return;
      }
      // A side that the older format doesn't state counts as 0 if the change doesn't name it
      // either.
      const { widthPt: width = 0, heightPt: height = 0 } = olderFormat(document, shape);
      sizeOlder(shape, { width: widthPt ?? width, height: heightPt ?? height });
    },
  );

/**
 * When `formatOlder` answers `false`, `drawingCommand` writes the shape in the newer markup and
 * then runs the first callback on the result, so the whole change is applied there.
 */
const changeLook = (place: DrawingPlace, change: FormatChange): WordCommand =>
  drawingCommand(
    place,
    (drawing, edit) => {
      // One writing serves the drawing and all its members.
      const writing = writingIn(edit);
      // The order matters: `settleOlderFormat` reads the format back from the newer markup, so
      // that has to be changed first.
      const write = (each: Drawing, own: FormatChange) => {
        changeDrawing(each, own, writing);
        settleOlderFormat(each, own, edit);
      };
      // Empty for a single shape, and also when `place` means one member of a group; both then
      // take the whole change in one go.
      const members = membersOf(drawing);
      const { identity, look } = dividedChange(change);
      // A group itself takes only the identity part. Its members get the look, each through
      // `changeForMember`, which is given the member's own content.
      write(drawing, members.length > 0 ? identity : change);
      for (const member of members) write(member, changeForMember(member.content!, look));
      // Once is enough for a group, since its members carry the same `position` as the drawing. It
      // comes after all writes, so that what they added is there.
      declarePrefixes(drawing.position, namespaces, bindingsAround(drawing, edit, place));
    },
    (older, edit) => formatOlder(older, place.member, change, edit),
  );

/**
 * What `writeFormat` needs from the document around a drawing: a place for new pictures, and the
 * theme's format scheme.
 */
function writingIn(edit: WordEdit): FormatWriting {
  const { document, parts } = edit;
  return {
    picture: pictureRegister(parts, document.story.part, mediaFolder(document)),
    // Looked up only when asked for. Without a theme part the result is `undefined`, and nothing
    // fails.
    formatScheme() {
      const theme = document.package.related(document.model.part, 'theme');
      const root = theme && parts.has(theme) ? first(parts.read(theme)) : undefined;
      return first(first(root, 'themeElements'), 'fmtScheme');
    },
  };
}

/**
 * Writes the newer markup of one drawing or one member; without content there is nothing to write.
 */
function changeDrawing(drawing: Drawing, change: FormatChange, writing: FormatWriting): void {
  const { content, position, properties, member } = drawing;
  if (!content) return;
  // Has to be read before `writeFormat` changes the properties, because `settleEffects` is given
  // the earlier extent.
  const before = effectExtentOf(properties);
  // `docPr` names the drawing as a whole. For a member it is left out, or the change of one shape
  // would rename its group.
  const named = member ? undefined : first(position, 'docPr');
  writeFormat(content, withColorNames(change, usualColorName), {
    ...writing,
    ...(named && { identity: named }),
  });
  // Members need this too, so it stands before the return that ends their part. Outline and locks
  // below belong to the whole frame.
  settleEffects(drawing, before);
  if (!named) return;
  const { name, altText, altTextTitle, aspectRatioLocked, autoShapeType, geometryPaths, shapeAdjustments } =
    change;
  // Only another form calls for a new wrap outline; a change of color or line leaves it alone.
  if (autoShapeType ?? geometryPaths ?? shapeAdjustments) renewWrapOutline(drawing);
  // A picture says of itself, too, what it is called.
  if (hasLocalName(content, 'pic')) writeFormat(content, { name, altText, altTextTitle });
  // `undefined` leaves the lock as it is, while `null` and `false` both write it as off.
  if (aspectRatioLocked !== undefined)
    writeLocksIn(position, sameNamespace(position, 'cNvGraphicFramePr'), 'a:graphicFrameLocks', {
      noChangeAspect: aspectRatioLocked === true,
    });
}

/** The prefixes that are bound where the drawing's frame stands. */
function bindingsAround(
  { around, drawing }: Drawing,
  { document }: WordEdit,
  { paragraph }: DrawingPlace,
): Bindings {
  // Outermost first, because each step hands its bindings to the next one inwards. The drawing
  // element is the last to count.
  const path: readonly LosslessNode[] = [...document.pathOf(paragraph), ...around, drawing];
  return path.reduce<Bindings>((outer, node) => bindingsAt(node, outer), {});
}
