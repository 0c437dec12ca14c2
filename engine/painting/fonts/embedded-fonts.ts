// The fonts that a Word document carries along.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';

export interface EmbeddedFace {
  readonly family: string;
  readonly weight: number;
  readonly italic: boolean;
  /** A TrueType or OpenType file. */
  readonly bytes: Uint8Array;
}

const variants = [
  ['embedRegular', 400, false],
  ['embedBold', 700, false],
  ['embedItalic', 400, true],
  ['embedBoldItalic', 700, true],
] as const;

/** The faces that the font table of `documentPart` embeds. One that can't be read is left out. */
export function readEmbeddedFonts(pkg: OfficePackage, documentPart: string): EmbeddedFace[] {
  const table = pkg.related(documentPart, 'fontTable');
  if (table === undefined || !pkg.has(table)) return [];
  return children(pkg.xml(table), 'font').flatMap(font =>
    variants.flatMap(([name, weight, italic]) => {
      const embed = child(font, name);
      const bytes = embed && embeddedBytes(pkg, table, embed);
      return bytes && isFontFile(bytes) ? [{ family: attr(font, 'name'), weight, italic, bytes }] : [];
    }),
  );
}

function embeddedBytes(pkg: OfficePackage, table: string, embed: XmlNode): Uint8Array | undefined {
  const id = attr(embed, 'id');
  const link = pkg.relationships(table).find(each => each.id === id);
  if (!link || link.external || !pkg.has(link.target)) return undefined;
  return revealed(pkg.partPeek(link.target), attr(embed, 'fontKey'));
}

const hiddenBytes = 32;

/** Files hide the first bytes of a font behind its key, written from the end. Without a key it stands as it is. */
export function revealed(stored: Uint8Array, fontKey: string): Uint8Array {
  const digits = fontKey.replace(/[^\da-f]/gi, '');
  const bytes = stored.slice();
  if (digits.length !== 32 || /^0+$/.test(digits)) return bytes;
  const key = digits
    .match(/../g)!
    .map(pair => Number.parseInt(pair, 16))
    .reverse();
  for (let at = 0; at < Math.min(hiddenBytes, bytes.length); at++) bytes[at]! ^= key[at % 16]!;
  return bytes;
}

/** TrueType, OpenType with its other outlines, or the old Macintosh mark. */
export function isFontFile(bytes: Uint8Array): boolean {
  if (bytes.length < 12) return false;
  const mark = String.fromCharCode(...bytes.subarray(0, 4));
  return mark === '\0\x01\0\0' || mark === 'OTTO' || mark === 'true';
}
