// Links as cells and drawn objects of old files store them.
import { stretch, u16, u32, utf16 } from './bytes.ts';

export interface StoredLink {
  /** What the link shows; mostly its address. */
  readonly display?: string;
  /** An address, or the path of a file. */
  readonly target?: string;
  /** A place there, or in the file itself. */
  readonly location?: string;
}

const URL_MONIKER = 'e0c9ea79f9bace118c8200aa004ba90b';
const FILE_MONIKER = '0303000000000000c000000000000046';

const hex = (bytes: Uint8Array) => Buffer.from(bytes).toString('hex');
const toEnd = (text: string) => text.replace(/\0.*$/s, '');

/** Which parts a link has. */
const has = { target: 1, location: 8, display: 0x10, frame: 0x80, plainTarget: 0x100 } as const;

/** The link at a place behind the mark of its kind; nothing for one that leads nowhere, or in a way that nobody knows. */
export function readStoredLink(data: Uint8Array, start: number): StoredLink | undefined {
  const flags = u32(data, start + 4);
  let at = start + 8;
  const text = () => {
    const letters = u32(data, at);
    at += 4 + letters * 2;
    return toEnd(utf16(data, at - letters * 2, letters));
  };
  const display = flags & has.display ? text() : undefined;
  if (flags & has.frame) text();
  let target: string | undefined;
  if (flags & has.target) {
    if (flags & has.plainTarget) target = text();
    else {
      const moniker = readMoniker(data, at);
      if (!moniker) return undefined;
      target = moniker.target;
      at = moniker.end;
    }
  }
  const location = flags & has.location ? text() : undefined;
  if (!target && !location) return undefined;
  return { ...(display && { display }), ...(target && { target }), ...(location && { location }) };
}

function readMoniker(
  data: Uint8Array,
  at: number,
): { readonly target: string; readonly end: number } | undefined {
  const kind = hex(stretch(data, at, 16));
  if (kind === URL_MONIKER) {
    const bytes = u32(data, at + 16);
    return { target: toEnd(utf16(data, at + 20, bytes >> 1)), end: at + 20 + bytes };
  }
  if (kind !== FILE_MONIKER) return undefined;
  const up = '../'.repeat(Math.min(u16(data, at + 16), 64));
  const letters = u32(data, at + 18);
  let path = toEnd(Buffer.from(stretch(data, at + 22, letters)).toString('latin1'));
  let end = at + 22 + letters + 24;
  const more = u32(data, end);
  end += 4;
  if (more > 0) {
    path = toEnd(utf16(data, end + 6, u32(data, end) >> 1));
    end += more;
  }
  return { target: up + path, end };
}
