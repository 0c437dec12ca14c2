// Lets a person point at a color in the selected picture.
import type { DrawnObject, ObjectEditor } from '#pages/shared/objects/object-editor.ts';

/** The color of the next click on the picture; nothing when the person clicks beside it or presses Escape. */
export async function pickPictureColor(
  editor: ObjectEditor,
  { id, format }: DrawnObject,
): Promise<string | undefined> {
  const picture = await editor.picture?.(id);
  const place = picture && (await clickOnSelected());
  if (!place) return undefined;
  const { left = 0, top = 0, right = 0, bottom = 0 } = format.imageCrop ?? {};
  const across = format.flipH ? 1 - place.across : place.across;
  const down = format.flipV ? 1 - place.down : place.down;
  return colorAt(picture, left + across * (1 - left - right), top + down * (1 - top - bottom));
}

interface Place {
  /** Shares of the frame's width and height, before it was turned. */
  readonly across: number;
  readonly down: number;
}

/** The frame around the selected object lies exactly over it, also when it is turned. */
function clickOnSelected(): Promise<Place | undefined> {
  const frames = [...document.querySelectorAll<HTMLElement>('.object-handles')];
  const frame = frames.find(each => each.getClientRects().length > 0);
  if (!frame) return Promise.resolve(undefined);
  const target = document.createElement('span');
  target.className = 'object-pick';
  frame.append(target);
  const { promise, resolve } = Promise.withResolvers<Place | undefined>();
  const end = new AbortController();
  const listen = { capture: true, signal: end.signal };
  addEventListener(
    'pointerdown',
    event => {
      event.preventDefault();
      event.stopPropagation();
      const isInside = event.target === target;
      resolve(
        isInside
          ? { across: event.offsetX / target.offsetWidth, down: event.offsetY / target.offsetHeight }
          : undefined,
      );
    },
    listen,
  );
  addEventListener(
    'keydown',
    event => {
      if (event.key !== 'Escape') return;
      event.preventDefault();
      event.stopPropagation();
      resolve(undefined);
    },
    listen,
  );
  return promise.finally(() => {
    end.abort();
    target.remove();
  });
}

async function colorAt(picture: Blob, across: number, down: number): Promise<string> {
  const bitmap = await createImageBitmap(picture);
  const at = (share: number, size: number) => Math.min(size - 1, Math.max(0, Math.floor(share * size)));
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(bitmap, -at(across, bitmap.width), -at(down, bitmap.height));
  bitmap.close();
  const [red, green, blue] = context.getImageData(0, 0, 1, 1).data;
  return `#${[red!, green!, blue!].map(value => value.toString(16).padStart(2, '0')).join('')}`;
}
