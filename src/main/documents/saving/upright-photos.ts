// Photos that lie on their side in the file, in frames for upright ones: not every program follows the camera's mark. A
// save stores them upright.
import { OfficePackage } from '#core/package/office-package.ts';
import { LazyPart } from '#core/part/lazy-part.ts';
import { attr, child, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { FileContent } from '#core/zip/pieced-file.ts';
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import { jpegOrientation, jpegPixelSize } from '#painting/pictures/jpeg-header.ts';
import type { PictureSize } from '#painting/pictures/picture-size.ts';

const photo = /\/media\/[^/]+\.jpe?g$/i;
/** The camera's mark comes first in a file; its size may stand behind a small preview. */
const [markBytes, headBytes] = [4 * 1024, 64 * 1024];

/** By what the file says of the photo: an editor hands over the old one with each save. */
const made = new WeakMap<DocumentRecord, Map<string, Uint8Array>>();

/** The same content where all photos are stored as they are seen. */
export async function withUprightPhotos(doc: DocumentRecord, content: FileContent): Promise<FileContent> {
  const given = new OfficePackage(content, undefined, { keepBytes: true });
  const lying = given
    .partNames()
    .filter(name => photo.test(name) && jpegOrientation(given.partHead(name, markBytes)) > 1);
  if (lying.length === 0) return content;
  const uses = usesOf(given, new Set(lying));
  const upright = lying.filter(name => standsUpright(given, name, uses.get(name) ?? []));
  for (const name of upright) given.replacePart(name, await uprightOf(doc, given, name));
  return upright.length > 0 ? given.toBytesView() : content;
}

async function uprightOf(doc: DocumentRecord, given: OfficePackage, name: string): Promise<Uint8Array> {
  const known = made.get(doc) ?? new Map<string, Uint8Array>();
  made.set(doc, known);
  const version = given.partVersion(name);
  const key = version instanceof LazyPart ? `${version.entry.crc} ${version.length}` : name;
  const { uprightPhoto } = await import('#render/pictures/upright-photo.ts');
  const upright = known.get(key) ?? (await uprightPhoto(given.partPeek(name)));
  known.set(key, upright);
  return upright;
}

/** Whether all that show the photo are frames for an upright one. What a frame turns itself stays as it is. */
function standsUpright(given: OfficePackage, name: string, shown: readonly XmlNode[]): boolean {
  const size = jpegPixelSize(given.partHead(name, headBytes));
  return size !== undefined && shown.length > 0 && shown.every(use => isForUpright(use, size));
}

/** The pictures that show each photo; the fill of a shape stands for itself. Long documents are read once for all. */
function usesOf(given: OfficePackage, photos: ReadonlySet<string>): ReadonlyMap<string, readonly XmlNode[]> {
  const uses = new Map<string, XmlNode[]>();
  for (const part of given.partNames()) {
    const links = given.relationships(part).filter(({ target }) => photos.has(target));
    if (links.length === 0) continue;
    const photoOf = new Map(links.map(({ id, target }) => [id, target]));
    const note = (blip: XmlNode, use: XmlNode) => {
      const name = photoOf.get(attr(blip, 'embed'));
      if (name === undefined) return;
      const known = uses.get(name);
      if (known) known.push(use);
      else uses.set(name, [use]);
    };
    const root = given.xml(part);
    const within = new Set<XmlNode>();
    for (const picture of descendants(root, 'pic')) {
      for (const blip of descendants(picture, 'blip')) {
        within.add(blip);
        note(blip, picture);
      }
    }
    for (const blip of descendants(root, 'blip')) if (!within.has(blip)) note(blip, blip);
  }
  return uses;
}

/** A picture without a frame of its own lies in one that was made for it. */
function isForUpright(picture: XmlNode, size: PictureSize): boolean {
  if (picture.name !== 'pic') return false;
  const frame = child(child(picture, 'spPr'), 'xfrm');
  if (['rot', 'flipH', 'flipV'].some(name => !/^(?:0|false)?$/.test(attr(frame, name)))) return false;
  const cut = child(child(picture, 'blipFill'), 'srcRect');
  const kept = (one: string, other: string) =>
    1 - (numberAttr(cut, one, 0) + numberAttr(cut, other, 0)) / 100_000;
  const [width, height] = ['cx', 'cy'].map(side => numberAttr(child(frame, 'ext'), side, 0)) as [
    number,
    number,
  ];
  if (!(width > 0 && height > 0)) return true;
  const proportions = (width * kept('t', 'b')) / (height * kept('l', 'r'));
  const unlike = (other: number) => Math.abs(Math.log(proportions / other));
  return unlike(size.width / size.height) <= unlike(size.height / size.width);
}
