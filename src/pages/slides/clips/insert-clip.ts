// Puts films and sounds on the slide in front.
import type { Point } from '#pages/shared/surface/canvas-surface.ts';
import { inPoints } from '#pages/slides/shapes/frames.ts';
import { placedOnSlide, slotFor } from '#pages/slides/shapes/insert-content.ts';
import { withoutShape } from '#pages/slides/shapes/insert-shape.ts';
import { nothing } from '#pages/slides/shapes/selection.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { KeptClip } from '#shared/channels/media/clips.ts';
import { tr } from '#types/tr.ts';
import { type ClipKind, chooseClip, clipKindOf, keepClip } from './clip-files.ts';
import { posterOf } from './clip-poster.ts';

export async function insertChosenClip(view: SlideRooms, kind: ClipKind): Promise<void> {
  const chosen = await chooseClip(kind);
  if (chosen) await insertClip(view, chosen);
}

/** `at` is where the middle of the first one comes to stand. */
export async function insertClipFiles(view: SlideRooms, files: readonly File[], at?: Point): Promise<void> {
  for (const file of files) await insertClip(view, await keepClip(file), at);
}

async function insertClip(view: SlideRooms, kept: KeptClip, at?: Point): Promise<void> {
  const { slide } = view;
  const { clip, address, fileName, contentType } = kept;
  if (!slide) return;
  const kind = clipKindOf(contentType);
  const poster = await posterOf(address, kind);
  const slot = at || kind === 'audio' ? undefined : slotFor(view, ['MEDIA_CLIP', 'OBJECT']);
  const { x, y, width, height } = placedOnSlide(view, inPoints(poster), slot);
  const known = new Set(slide.shapes.map(({ id }) => id));
  const operation = {
    type: 'media.insert',
    slideIndex: slide.index,
    kind,
    clip,
    fileName,
    contentType,
    posterImageData: poster.base64,
    box: { left: at ? at.x - width / 2 : x, top: at ? at.y - height / 2 : y, width, height },
    name: fileName.replace(/\.\w+$/, ''),
    // A presenter who only goes on from click to click has it play.
    start: 'inClickSequence',
    ...(slot && { placeholderShapeId: String(slot.id) }),
  } as const;
  await view.edit([operation], {
    name: kind === 'video' ? tr('Insert Video') : tr('Insert Audio'),
    select: nothing,
    ...(slot && { foreseen: withoutShape(view, slot) }),
  });
  // A clip takes over the id of the placeholder that it fills.
  const made = view.slide?.shapes.find(({ id, media }) => media && (!known.has(id) || id === slot?.id));
  if (made) view.select({ shapes: [made.id] });
}
