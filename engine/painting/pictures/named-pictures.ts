// Photos are many times as large as all the text around them. Until somebody looks at one, a document and its pages know it
// by a short name in place of its data URI; whoever hands pages on puts the pictures in.
import { toBase64 } from '#core/bytes/base64.ts';
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import { identityOf } from '#core/lists/identity.ts';
import { LazyPart } from '#core/part/lazy-part.ts';
import type { PartVersion } from '#core/part/write-archive.ts';
import { DistantData } from '#core/zip/distant-data.ts';
import type { Scene } from '#types/scene.ts';
import { base64ImageHeaderBytes } from './picture-headers.ts';

interface NamedPicture {
  readonly type: string;
  /** Names don't hold a package whose document was closed. */
  readonly version: WeakRef<PartVersion>;
}

const prefix = 'picture:';
const pictures = new Map<string, NamedPicture>();
const forgotten = new FinalizationRegistry<string>(name => pictures.delete(name));

/** The name of a picture that lies in a package, for as long as that version of its part is there. */
export function pictureName(version: PartVersion, type: string): string {
  const name = `${prefix}${identityOf(version)}`;
  if (!pictures.has(name)) {
    pictures.set(name, { type, version: new WeakRef(version) });
    forgotten.register(version, name);
  }
  return name;
}

/** Whether a named picture, or a data URI, has no pixels of its own. */
export const isDrawingNamed = (name: string): boolean =>
  /svg/.test(pictures.get(name)?.type ?? name.slice(0, 64));

/** The same for a photo that covers all of its frame. */
export const isOpaqueNamed = (name: string): boolean =>
  /jpe?g/.test(pictures.get(name)?.type ?? name.slice(0, 64));

/** A picture as it is stored, or where it can be had. */
export type StoredPicture = { readonly mime: string } & (
  | { readonly bytes: Uint8Array }
  | { readonly address: string }
);

/** Nothing for a data URI, or when its document was closed. */
export function storedPicture(name: string): StoredPicture | undefined {
  const picture = pictures.get(name);
  const part = picture?.version.deref();
  if (!picture || !part) return undefined;
  const distant = part instanceof LazyPart && !part.isRead ? part.entry.data : undefined;
  const where = distant instanceof DistantData ? { address: distant.address } : { bytes: storedBytes(part) };
  return { mime: picture.type, ...where };
}

/** The data URI of a named picture, made anew each time; any other text as it is. */
export function pictureUri(name: string): string {
  if (!name.startsWith(prefix)) return name;
  const picture = pictures.get(name);
  const part = picture?.version.deref();
  return picture && part ? `data:${picture.type};base64,${toBase64(storedBytes(part))}` : '';
}

const headBytes = 64 * 1024;

/** The first bytes of a named picture or of one in a data URI; nothing for other names. */
export function pictureHead(name: string): Uint8Array | undefined {
  if (!name.startsWith(prefix)) return base64ImageHeaderBytes(name, headBytes);
  const part = pictures.get(name)?.version.deref();
  if (!part) return undefined;
  return part instanceof LazyPart ? part.head(headBytes) : joinedBytes(part).subarray(0, headBytes);
}

const storedBytes = (part: PartVersion): Uint8Array =>
  part instanceof LazyPart ? part.peek() : joinedBytes(part);

/** A scene with its pictures in it, as other processes and threads need it. */
export function withPictures(scene: Scene): Scene {
  const { primitives } = scene;
  if (!primitives.some(each => each.kind === 'image' && each.dataUri.startsWith(prefix))) return scene;
  const uris = new Map<string, string>();
  const uriOf = (name: string) => {
    const uri = uris.get(name) ?? pictureUri(name);
    uris.set(name, uri);
    return uri;
  };
  const whole = primitives.map(each =>
    each.kind === 'image' ? { ...each, dataUri: uriOf(each.dataUri) } : each,
  );
  return { ...scene, primitives: whole };
}
