// Cells name their pictures by places in a list. Each that is lost leaves an empty picture there, or cells would show the
// next one, and other programs would refuse the list.
import { strToU8 } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { relationshipsIn, relationshipsPart } from '#core/package/relationships.ts';
import { type Parts, spellingIn } from '#core/rescue/rescued-parts.ts';
import { parseXml } from '#core/xml/parse.ts';

const list = 'xl/richData/richValueRel.xml';
const emptyPicture = 'xl/media/lost.png';
/** A single clear point. */
const point =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==';

/** Lost pictures join `gone`. */
export function replaceLostPictures(parts: Parts, gone: Set<string>): void {
  const spelled = spellingIn(parts);
  const stored = parts.get(spelled(list));
  if (!stored) return;
  const links = parts.get(spelled(relationshipsPart(list)));
  const known = new Map(links && relationshipsIn(parseXml(links), list).map(link => [link.id, link]));
  const named = Array.from(decodeXmlPart(stored).matchAll(/\sr:id\s*=\s*["']([^"']+)/g), ([, id]) => id!);
  const isLost = (id: string) => !parts.has(spelled(known.get(id)?.target ?? ''));
  if (!named.some(isLost)) return;
  for (const id of named.filter(isLost)) gone.add(known.get(id)?.target ?? 'xl/media/image');
  const type = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships/image';
  const targets = [...new Set(named)].map(id => {
    const target = isLost(id) ? emptyPicture : known.get(id)!.target;
    return `<Relationship Id="${id}" Type="${type}" Target="/${target}"/>`;
  });
  parts.set(
    spelled(relationshipsPart(list)),
    strToU8(
      `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${targets.join('')}</Relationships>`,
    ),
  );
  parts.set(
    emptyPicture,
    Uint8Array.from(atob(point), sign => sign.charCodeAt(0)),
  );
}
