// Outlines of regions that a chart part keeps: packed markup in which every region has its name and its polygons.
import { Inflate } from 'fflate';
import { fromBase64 } from '#core/bytes/base64.ts';
import { attr, children, descendants, textContent, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { decodeRing } from './rings.ts';

/** More than the outlines of the whole world take. */
const mostBytes = 64 * 1024 * 1024;
const sliceBytes = 64 * 1024;

export interface StoredRegion {
  readonly rings: readonly (readonly number[])[];
}

/** By the region's id, and by its name. */
export type StoredRegions = ReadonlyMap<string, StoredRegion>;

const none: StoredRegions = new Map();

/** The last ones that were unpacked; a redrawn chart asks again. */
const unpacked = new Map<string, StoredRegions>();
const mostKept = 4;

/** Nothing for what can't be read: the program has outlines of its own. */
export function storedRegions(packed: string | undefined): StoredRegions {
  if (!packed) return none;
  const known = unpacked.get(packed);
  if (known) return known;
  const found = unpack(packed);
  if (unpacked.size >= mostKept) unpacked.delete(unpacked.keys().next().value!);
  unpacked.set(packed, found);
  return found;
}

function unpack(packed: string): StoredRegions {
  try {
    const text = inflatedText(fromBase64(packed.replace(/\s/g, '')));
    return text?.trimStart().startsWith('<') ? regionsIn(parseXmlText(text)) : none;
  } catch {
    return none;
  }
}

/** The data may lack its end. */
function inflatedText(bytes: Uint8Array): string | undefined {
  const decoder = new TextDecoder();
  let [text, size] = ['', 0];
  const inflater = new Inflate(piece => {
    size += piece.length;
    if (size <= mostBytes) text += decoder.decode(piece, { stream: true });
  });
  for (let at = 0; at < bytes.length && size <= mostBytes; at += sliceBytes)
    inflater.push(bytes.subarray(at, at + sliceBytes), false);
  return size <= mostBytes ? text + decoder.decode() : undefined;
}

function regionsIn(root: XmlNode): StoredRegions {
  return new Map(
    descendants(root, 'geoData').flatMap(node => {
      const region = lazily(() =>
        descendants(node, 'geoPolygon').flatMap(polygon =>
          attr(polygon, 'pcaRings')
            .split(',')
            .filter(ring => ring.length > 1)
            .map(ring => decodeRing(ring)),
        ),
      );
      return [attr(node, 'entityId'), attr(node, 'entityName').toLowerCase()]
        .filter(Boolean)
        .map(name => [name, region] as const);
    }),
  );
}

/** A chart shows only some of the regions that it keeps. */
function lazily(read: () => StoredRegion['rings']): StoredRegion {
  let rings: StoredRegion['rings'] | undefined;
  return {
    get rings() {
      rings ??= read().toSorted((one, other) => other.length - one.length);
      return rings;
    },
  };
}

/** The packed outlines of a series. */
export const packedOutlines = (geography: XmlNode | undefined): string | undefined => {
  const [binary] = children(geography, 'geoCache').flatMap(cache => children(cache, 'binary'));
  return textContent(binary).trim() || undefined;
};
