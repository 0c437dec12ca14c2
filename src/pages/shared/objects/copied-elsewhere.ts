// Drawn objects that were copied in a document of another kind. Each kind has a format of its own on the clipboard; the one
// of worksheets stands between them.
import { unpackCopied } from './copied-shapes.ts';

type Own = Readonly<Record<string, Uint8Array>>;

/** As worksheets take them; nothing where there are none, or such that sheets can't hold. */
export async function objectsElsewhere({ objects, slides, word }: Own): Promise<Uint8Array | undefined> {
  if (objects) return objects;
  if (slides) {
    const { copied, file } = unpackCopied(slides) ?? {};
    if (copied?.kind !== 'shapes' || !copied.shapes || !file?.length) return undefined;
    const { objectsOfSlide } = await import('#xlsx/edit/objects/exchange/objects-of-slide.ts');
    return objectsOfSlide(
      file,
      copied.shapes.map(({ id }) => id),
    );
  }
  if (!word) return undefined;
  const { objectsOfDocument } = await import('#xlsx/edit/objects/exchange/objects-of-document.ts');
  return objectsOfDocument(word);
}

/** As a small Word document. */
export async function documentOfObjects(own: Own): Promise<Uint8Array | undefined> {
  const objects = await objectsElsewhere(own);
  if (!objects) return undefined;
  const { objectsInDocument } = await import('#xlsx/edit/objects/exchange/objects-in-document.ts');
  return objectsInDocument(objects);
}
