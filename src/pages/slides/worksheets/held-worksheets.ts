// Worksheets on slides: put there, opened in tabs of their own, and taken back when they are saved.
import { kestro } from '#bridge/kestro.ts';
import { fromBase64 } from '#core/bytes/base64.ts';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { fileOf, openFile } from '#pages/output/embedded-file.ts';
import { noteTaken, openHeld } from '#pages/shared/worksheets/open-held.ts';
import { placedOnSlide, slotFor } from '#pages/slides/shapes/insert-content.ts';
import { withoutShape } from '#pages/slides/shapes/insert-shape.ts';
import { nothing } from '#pages/slides/shapes/selection.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import type { WorksheetContent } from '#pptx/edit/worksheets/worksheet-content.ts';
import { worksheetProgram } from '#pptx/edit/worksheets/worksheet-frame.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { worksheetContent } from './worksheet-content.ts';

/** Cells are written for people near a screen, slides for a room. */
const usualScale = 2;

/** The slide's part and the shape's id name a worksheet as long as it is there. */
const nameOf = ({ partPath }: Slide, { id }: SlideShape) => `${partPath} ${id}`;

function worksheetNamed(view: SlideRooms, name: string): readonly [Slide, SlideShape] | undefined {
  for (const slide of view.editor.deck.slides) {
    const shape = slide.shapes.find(each => each.ole && nameOf(slide, each) === name);
    if (shape) return [slide, shape];
  }
  return undefined;
}

/** Selects the new worksheet; answers it. */
export const insertWorksheet = async (
  view: SlideRooms,
  name: string,
  workbook: Uint8Array,
): Promise<SlideShape | undefined> => insertContent(view, name, await worksheetContent(workbook));

/** The same for one that may lie in a file of its own. */
export async function insertContent(
  view: SlideRooms,
  name: string,
  content: WorksheetContent,
): Promise<SlideShape | undefined> {
  const { slide } = view;
  if (!slide) return undefined;
  const slot = slotFor(view, ['OBJECT', 'TABLE']);
  const wanted = { width: content.width * usualScale, height: content.height * usualScale };
  const { x, y, width } = placedOnSlide(view, wanted, slot);
  const known = new Set(slide.shapes.map(({ id }) => id));
  const operation = {
    type: 'worksheet.insert',
    slideIndex: slide.index,
    worksheet: { ...content, left: x, top: y, scale: width / content.width },
    ...(slot && { placeholderShapeId: String(slot.id) }),
  } as const;
  await view.edit([operation], {
    name,
    select: nothing,
    ...(slot && { foreseen: withoutShape(view, slot) }),
  });
  const made = view.slide?.shapes.find(({ id, ole }) => ole && (!known.has(id) || id === slot?.id));
  if (made) view.select({ shapes: [made.id] });
  return made;
}

/** Worksheets open in a tab that leads back here, other documents in one of their own. Other files can only be saved. */
export async function openEmbedded(view: SlideRooms, shape: SlideShape): Promise<void> {
  const { slide, docId } = view;
  if (!slide || !shape.ole) return;
  const { progId, partPath } = shape.ole;
  if (shape.oleLink) {
    // The person is asked there, with the file's path, unless they opened it before.
    return kestro().request(IPC.openLinkedFile, { docId, target: shape.oleLink.target });
  }
  const bytes = partPath && (await contentAt(view, slide, partPath));
  const file = fileOf(bytes ? { part: partPath, bytes } : undefined);
  if (progId !== worksheetProgram) return openFile(view, file);
  const name = tr('Worksheet on slide {number}', { number: slide.index + 1 });
  await openHeld(view, nameOf(slide, shape), { name, bytes: file.bytes });
}

/** The workbook of that worksheet, as the slide has it now. */
export async function workbookNamed(view: SlideRooms, name: string): Promise<Uint8Array | undefined> {
  const [slide, shape] = worksheetNamed(view, name) ?? [];
  return slide && shape?.ole?.partPath ? contentAt(view, slide, shape.ole.partPath) : undefined;
}

/** The worksheet was saved in its own tab. */
export async function takeWorksheet(view: SlideRooms, name: string, workbook: Uint8Array): Promise<void> {
  const [slide, shape] = worksheetNamed(view, name) ?? [];
  if (!slide || !shape?.ole?.partPath)
    throw new UserFacingError(
      tr('The worksheet isn’t on its slide any more. Save it as a file of its own to keep it.'),
    );
  const before = await contentAt(view, slide, shape.ole.partPath);
  const content = await worksheetContent(workbook, before);
  const frameId = String(shape.id);
  await view.edit([{ type: 'worksheet.replace', slideIndex: slide.index, frameId, ...content }]);
  if (content.workbook) noteTaken(view, name, fromBase64(content.workbook));
}

/** As the deck's thread has it, with all edits. */
async function contentAt({ session, editor }: SlideRooms, slide: Slide, part: string): Promise<Uint8Array> {
  const file = await session.copySlides(await editor.applied(), [slide.index]);
  const found = file && partIn(file, part);
  if (!found) throw new UserFacingError(tr('The worksheet couldn’t be read. Try again.'));
  return found;
}

function partIn(file: Uint8Array, part: string): Uint8Array | undefined {
  const name = part.replace(/^\//, '');
  const parts = new OfficePackage(file);
  return parts.has(name) ? joinedBytes(parts.partData(name)) : undefined;
}

/** The workbook of a worksheet on the copied slide `file`, for other documents; nothing for any other shape. */
export const copiedWorkbook = (file: Uint8Array, { ole }: SlideShape): Uint8Array | undefined =>
  ole?.progId === worksheetProgram && ole.partPath && file.length > 0
    ? partIn(file, ole.partPath)
    : undefined;
