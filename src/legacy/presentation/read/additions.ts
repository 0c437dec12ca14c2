// What newer programs add to old presentations, in records that older programs pass over.
import type { ArtPicture, ArtPictures } from '#legacy/art/pictures.ts';
import { tried, u32 } from '#legacy/shared/bytes.ts';
import { inside, type PptRecord, RT, records } from './records.ts';
import { type RawText, stringOf } from './text.ts';

/** The additions to a slide, shape or presentation by the version that first wrote them: "___PPT9", "___PPT10" … */
export const addedBy = (list: readonly PptRecord[], version: string): readonly PptRecord[] =>
  inside(list, RT.progTags)
    .filter(({ type }) => type === RT.progBinaryTag)
    .flatMap(tag => {
      const held = records(tag.data);
      const name = held.find(({ type, instance }) => type === RT.cString && instance === 0);
      return stringOf(name) === version ? inside(held, RT.binaryTagData) : [];
    });

/** How the lists of a shape's text are numbered. */
export const numberingOf = (shape: readonly PptRecord[]): Uint8Array | undefined =>
  addedBy(shape, '___PPT9').find(({ type }) => type === RT.numbering)?.data;

/** The pictures that stand in the place of bullets, by their numbers. */
export function bulletPictures(
  document: readonly PptRecord[],
  pictures: ArtPictures,
): ReadonlyMap<number, ArtPicture> {
  const lists = addedBy(inside(document, RT.documentInfo), '___PPT9');
  return new Map(
    inside(lists, RT.bulletPictures).flatMap(({ type, instance, data }) => {
      const picture = type === RT.bulletPicture ? pictures.pictureAt(data, 2) : undefined;
      return picture ? [[instance, picture] as const] : [];
    }),
  );
}

/** Gives the texts that the slide list keeps their numbering, which stands by slide and by the kind of text. */
export function slideNumberings(
  document: readonly PptRecord[],
): (slideId: number, texts: readonly RawText[]) => readonly RawText[] {
  const found = new Map<string, Uint8Array>();
  for (const list of addedBy(inside(document, RT.documentInfo), '___PPT9')) {
    if (list.type !== RT.slideNumberings) continue;
    let key: string | undefined;
    for (const { type, data } of records(list.data)) {
      if (type === RT.numberingOwner) key = tried(() => `${u32(data, 0)} ${u32(data, 4)}`);
      else if (type === RT.numbering && key && !found.has(key)) found.set(key, data);
    }
  }
  return (slideId, texts) =>
    texts.map(text => {
      const numbering = found.get(`${slideId} ${text.type}`);
      return numbering ? { ...text, numbering } : text;
    });
}
