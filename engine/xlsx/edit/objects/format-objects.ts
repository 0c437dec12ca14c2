// Changes how the objects of a worksheet look: fill, line, effects, form, text box, size, turn, and what they are called.
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { first } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { usualColorName, withColorNames } from '#drawing/colors/color-names.ts';
import { writeFormatWithin } from '#shapes/format/divided-change.ts';
import type { FormatChange, SizeAndTurn } from '#shapes/format/object-format.ts';
import type { FormatWriting } from '#shapes/format/write-format.ts';
import { pictureRegister } from '#shapes/pictures/register-picture.ts';
import type { ObjectFrame } from '#shapes/place/object-frame.ts';
import { transformOf, writeOrientation } from '#shapes/place/write-box.ts';
import type { Box } from '#types/scene.ts';
import { tr } from '#types/tr.ts';
import { objectList, type SheetObject } from '#xlsx/drawings/object-list.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { OtherSheet } from '#xlsx/model/workbook.ts';
import { isQuarterTurn, placeAnchor } from './anchors/place-anchor.ts';
import { fitDiagram } from './diagrams/fit-diagram.ts';
import { DrawingError, editDrawing, objectsWithin, sheetDrawnOn } from './drawing-edit.ts';
import { placeMember } from './group-members.ts';
import { dropUnnamedLinks, onItsSide } from './object-commands.ts';

/**
 * Prefixes that newly written markup may use, for drawings that don't declare them.
 */
const usualPrefixes = {
  a: 'http://schemas.openxmlformats.org/drawingml/2006/main',
  r: 'http://schemas.openxmlformats.org/officeDocument/2006/relationships',
};

/**
 * Gives objects another look as one step; what the change doesn't name stays. All that a group holds takes over its fill,
 * line and effects. `geometry` is in points.
 */
export function formatObjects(
  editor: WorkbookEditor,
  ref: SheetRef | OtherSheet,
  ids: readonly string[],
  change: FormatChange,
  geometry: SheetGeometry,
): void {
  // Returns before `editDrawing`, so that an empty selection leaves no step to undo.
  if (ids.length === 0) return;
  // Size, turn and flips are split off because they also move the anchor or the surrounding group;
  // `look` touches just the object's own markup.
  const { widthPt, heightPt, rotation, flipH, flipV, ...look } = change;
  const frame = { widthPt, heightPt, rotation, flipH, flipV };
  // Compared with undefined, as `flipH: false` and a rotation of 0 are changes, too.
  const isFramed = Object.values(frame).some(value => value !== undefined);
  // Without a frame change the list stays empty, both lookups in the loop then miss, and nothing
  // is placed anew.
  const objects = isFramed
    ? objectList(editor.book, sheetDrawnOn(editor, ref), { geometry, pointsPerUnit: 1 })
    : [];
  const members = new Map(objects.flatMap(each => (each.members ?? []).map(member => [member.id, member])));
  // Shared by all ids of the step. When 3 and 4 of group 2 are both resized, `placeMember` stores
  // the group's new box after 3, and 4 starts from that.
  const boxes = new Map(objects.map(({ id, box }) => [id, box]));
  editDrawing(editor, ref, tr('Format Object'), (root, parts, part) => {
    const writing = writingIn(parts, part, editor.book.part);
    for (const id of ids) {
      const found = objectsWithin(root, new Set([id]));
      // Thrown from within the edit, for an id that the drawing doesn't hold.
      if (found.length === 0) throw new DrawingError(tr('The object is no longer there.'));
      for (const each of found) {
        const { anchor, object: content } = each;
        writeFormatWithin(content, withColorNames(look, usualColorName), writing);
        const object = objects.find(each => each.id === id);
        if (object) {
          const covered = writeFrame(anchor, content, object, frame, geometry);
          // Takes the box from before the change and the one covered now, so it has to follow
          // `writeFrame`.
          fitDiagram({ parts, part, anchor }, object.box, covered);
        }
        const member = members.get(id);
        if (member) placeMember(each, changedFrame(member, frame), boxes, geometry);
        declarePrefixes(anchor, usualPrefixes, bindingsAt(root));
      }
    }
    // Waits until all objects are rewritten, since another one may still name the picture that was
    // replaced.
    if (change.image || change.originalImage) dropUnnamedLinks(root, parts, part);
  });
}

function writingIn(parts: StagedParts, drawing: string, book: string): FormatWriting {
  return {
    picture: pictureRegister(parts, drawing, 'xl/media/'),
    // The theme belongs to the workbook part, not to the drawing, and is read when asked for.
    // Without a theme the result is undefined.
    formatScheme() {
      const theme = parts.related(book, 'theme');
      return first(first(theme ? first(parts.read(theme)) : undefined, 'themeElements'), 'fmtScheme');
    },
  };
}

/**
 * `flippedX` and `flippedY` tell whether a flip differs from the present one, not whether the
 * member is flipped. With `flipH` true now and false wanted, `flippedX` is true, and `placeWithin`
 * turns the flip over; a flip that isn't named stays.
 */
function changedFrame(
  { box, flipH, flipV, ...member }: SheetObject,
  { widthPt, heightPt, rotation = member.rotation, ...flips }: SizeAndTurn,
): ObjectFrame {
  // Undone with the present rotation, not the wanted one: a member seen as 20 by 100 at 90 degrees
  // is 100 by 20 upright, and `widthPt` replaces the 100.
  const upright = isQuarterTurn(member.rotation) ? onItsSide(box) : box;
  return {
    ...upright,
    width: widthPt ?? upright.width,
    height: heightPt ?? upright.height,
    rotation,
    flippedX: (flips.flipH ?? flipH) !== flipH,
    flippedY: (flips.flipV ?? flipV) !== flipV,
  };
}

/** The upper left corner stays when the size changes, the middle when the object is turned. Gives what it covers now. */
function writeFrame(
  anchor: LosslessNode,
  content: LosslessNode,
  { box, rotation, kind }: SheetObject,
  { widthPt, heightPt, rotation: wanted = rotation, flipH, flipV }: SizeAndTurn,
  geometry: SheetGeometry,
): Box {
  // Objects of kind `frame` keep their rotation, and no transform is written for them; just their
  // size can change here.
  const turn = kind === 'frame' ? rotation : wanted;
  // The old rotation leads from the covered box to the upright one, the new one leads back below.
  // A box of 100 by 40 given a width of 90 and a turn of 90 becomes 90 by 40, then covers 40 by
  // 90.
  const upright = isQuarterTurn(rotation) ? onItsSide(box) : box;
  const sized = { ...upright, width: widthPt ?? upright.width, height: heightPt ?? upright.height };
  const transform = kind === 'frame' ? undefined : transformOf(content);
  if (transform) writeOrientation(transform, { rotation: turn, flipH, flipV });
  const covered = isQuarterTurn(turn) ? onItsSide(sized) : sized;
  // The anchor needs both boxes: where the object was and what it covers now.
  placeAnchor(anchor, box, covered, geometry);
  return covered;
}
