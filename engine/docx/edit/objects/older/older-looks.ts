// What a shape that is stored in the older markup alone shows: its picture, fill and line.
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { vmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { Margins } from '#docx/model/table.ts';
import { vmlFraction, vmlLength } from '#shapes/older/style.ts';
import { fitBox } from '#shapes/pictures/fit-box.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { sizeOlder } from './older-frames.ts';

/**
 * Changes the picture of a shape through its imagedata child, then resizes the shape with
 * sizeOlder to suit what is visible. Cropping and replacing both start from the stored crop, held
 * as shares of the whole picture. Without an imagedata child both throw before anything is
 * written.
 */
const sides = ['left', 'top', 'right', 'bottom'] as const;

function imageOf(shape: LosslessNode): LosslessNode {
  const image = first(shape, 'imagedata');
  if (!image) throw new UserFacingError(tr('This drawing has no editable picture'));
  return image;
}

const sizeOf = (shape: LosslessNode) => ({
  width: vmlLength(vmlStyle(shape).get('width')) ?? 0,
  height: vmlLength(vmlStyle(shape).get('height')) ?? 0,
});

function cropOf(image: LosslessNode): Margins {
  const share = (side: string) => vmlFraction(attribute(image, `crop${side}`)) ?? 0;
  return { left: share('left'), top: share('top'), right: share('right'), bottom: share('bottom') };
}

const shown = ({ left, right, top, bottom }: Margins) => ({ x: 1 - left - right, y: 1 - top - bottom });

/** What is left keeps its scale. */
export function cropOlder(shape: LosslessNode, crop: Margins): void {
  const image = imageOf(shape);
  const [old, now] = [shown(cropOf(image)), shown(crop)];
  // A crop that leaves nothing is ignored before any write; the old shares are also divisors
  // below.
  if (now.x <= 0 || now.y <= 0 || old.x <= 0 || old.y <= 0) return;
  for (const side of sides) {
    // Shares are written in 65536ths, so 0.25 becomes 16384f, and 0 takes the attribute away.
    if (crop[side] === 0) removeAttribute(image, `crop${side}`);
    else setAttribute(image, `crop${side}`, `${Math.round(crop[side] * 65536)}f`);
  }
  const { width, height } = sizeOf(shape);
  // A width of 100 that showed half the picture becomes 150 when three quarters show.
  sizeOlder(shape, { width: (width * now.x) / old.x, height: (height * now.y) / old.y });
}

/** Another picture, which stays within the frame of the old one. */
export function replaceOlder(
  shape: LosslessNode,
  id: string,
  picture: { readonly width: number; readonly height: number },
): void {
  const image = imageOf(shape);
  setAttribute(image, attributeName(image, 'id') ?? 'r:id', id);
  const { x, y } = shown(cropOf(image));
  // The crop stays, so the visible part sets the ratio: 400 by 200 with half the width cropped
  // counts as 200 by 200.
  sizeOlder(shape, fitBox(sizeOf(shape), (picture.width * x) / (picture.height * y)));
}
