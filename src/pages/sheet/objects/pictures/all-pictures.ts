// The pictures over the cells of all sheets, as the worker finds and changes them.
import type { RelativeRect } from '#drawing/model/paint.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { objectMedia, objectPicture, originalPicture } from '#xlsx/drawings/object-picture.ts';
import { formatObjects } from '#xlsx/edit/objects/format-objects.ts';
import { printedGeometry } from '#xlsx/print/sheet-plan.ts';

export interface PictureOnSheet {
  readonly sheet: number;
  readonly id: string;
  /** The part that holds what it shows. */
  readonly media: string;
  /** In points, before it is turned. */
  readonly width: number;
  /**
   * Left out where the format has no crop, rather than given as zeros.
   */
  readonly crop?: RelativeRect;
  /**
   * True only for pictures of the sheet in front, even if other sheets have objects with the same
   * id.
   */
  readonly isSelected: boolean;
}

/** Those that protection keeps as they are aren't among them. */
function allPictures(session: SheetSession): readonly PictureOnSheet[] {
  const { book, sheet: front } = session;
  // The selection is asked for the front sheet alone and kept as a set, since each picture found
  // below is looked up in it.
  const selected = new Set(
    session.objects.selected(book, front, session.geometry(front)).map(({ id }) => id),
  );
  return book.sheets.flatMap(sheet => {
    // Protection that allows objects to be edited doesn't count. Where it counts, it keeps back
    // the locked pictures only; unlocked ones on the same sheet are still listed.
    const isGuarded = sheet.protection && !sheet.protection.allow.objects;
    const geometry = printedGeometry(session.geometry(sheet));
    return objectList(book, sheet, { geometry, pointsPerUnit: 1 }).flatMap(object => {
      const { id, kind, box, rotation, format } = object;
      const media = kind === 'picture' ? objectMedia(book, sheet, id) : undefined;
      if (media === undefined || (isGuarded && object.locked)) return [];
      // Rounded to quarter turns, an odd number means that width and height change places: 90, 270
      // and -90 degrees give 1 and take the height of the box, 0 and 180 give 0 and take its
      // width. Turns in between go to the nearest quarter, so 50 counts as 90. The outer Math.abs
      // is needed because -1 % 2 stays -1.
      const isOnSide = Math.abs(Math.round(rotation / 90) % 2) === 1;
      return {
        sheet: sheet.id,
        id,
        media,
        width: isOnSide ? box.height : box.width,
        ...(format.imageCrop && { crop: format.imageCrop }),
        isSelected: sheet === front && selected.has(id),
      };
    });
  });
}

/** What one of them shows, as the workbook stores it. */
function pictureOn({ book }: SheetSession, sheet: number, id: string) {
  // An id that no sheet has gives undefined instead of an error.
  const found = book.sheets.find(each => each.id === sheet);
  return found && objectPicture(book, found, id);
}

/**
 * Finds the sheet as pictureOn does, but asks for the original of the picture.
 */
function originalOn({ book }: SheetSession, sheet: number, id: string) {
  const found = book.sheets.find(each => each.id === sheet);
  return found && originalPicture(book, found, id);
}

/** A single step. */
function changePictures(
  session: SheetSession,
  name: string,
  changes: readonly (readonly [sheet: number, id: string, change: FormatChange])[],
): void {
  const { editor, book } = session;
  // All changes share one transaction, so a single undo takes them back across sheets. The first
  // value of each change is the id of a sheet and the second that of an object. A change whose
  // sheet isn't found is skipped, and the others are still made.
  editor.transact(name, () => {
    for (const [id, picture, change] of changes) {
      const sheet = book.sheets.find(each => each.id === id);
      if (sheet) formatObjects(editor, sheet, [picture], change, printedGeometry(session.geometry(sheet)));
    }
  });
}

export const allPicturesActions = { allPictures, pictureOn, originalOn, changePictures };
