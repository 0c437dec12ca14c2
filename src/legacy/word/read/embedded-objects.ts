// Objects that other programs made, such as worksheets: each is a field whose result is a picture, and keeps its file in a
// storage whose number stands where the result begins.
import { u16 } from '#legacy/shared/bytes.ts';
import type { OldObject } from '#legacy/shared/embedded-files.ts';
import type { Streams } from '#legacy/shared/streams.ts';
import type { WordDocument } from './word-document.ts';

const FIELD_BEGIN = '\x13';
const FIELD_SEPARATOR = '\x14';
const iconFlag = 0x40;

const kinds = new Set(['EMBED', 'CONTROL', 'HTMLCONTROL']);

/** The object whose picture stands at a position; nothing for usual pictures. */
export function embeddedObjectAt(doc: WordDocument, streams: Streams, cp: number): OldObject | undefined {
  const { text, fields } = doc;
  if (text[cp - 1] !== FIELD_SEPARATOR) return undefined;
  const start = text.lastIndexOf(FIELD_BEGIN, cp);
  const kind = fields.get(start)?.name;
  if (!kind || !kinds.has(kind)) return undefined;
  const storage = `ObjectPool/_${doc.chpAt(cp - 1, 0).picLocation}`;
  const information = streams.read(`${storage}/\x03ObjInfo`);
  return {
    program: /^\s*\S+\s+"?([^\s"]+)/.exec(text.slice(start + 1, cp - 1))?.[1] ?? '',
    isIcon: information !== undefined && information.length >= 2 && (u16(information, 0) & iconFlag) !== 0,
    file() {
      // Controls are no files: programs of today keep them in another way.
      const file = kind === 'EMBED' ? streams.fileOf(storage) : undefined;
      if (!file) throw new Error('The object is gone');
      return file;
    },
  };
}
