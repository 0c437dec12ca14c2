// Copied shapes of a slide as worksheets take them.
import { objectsOfSlide } from '#xlsx/edit/objects/exchange/objects-of-slide.ts';
import { unpackCopied } from './own-format.ts';

/** `packed` is what presentations put on the clipboard; nothing where a sheet can't hold all of it. */
export function shapesForSheet(packed: Uint8Array): Uint8Array | undefined {
  const { copied, file } = unpackCopied(packed) ?? {};
  if (copied?.kind !== 'shapes' || !copied.shapes || !file?.length) return undefined;
  return objectsOfSlide(
    file,
    copied.shapes.map(({ id }) => id),
  );
}
