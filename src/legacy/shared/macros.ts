// Whether an old file has macros. They are left behind, and many files hold a project of nothing but empty modules.
import { stretch, tried, u8, u16, u32 } from './bytes.ts';
import type { Streams } from './streams.ts';

/** `project` is the storage in which the format keeps them. One that can't be read may hold some. */
export function hasMacros(streams: Streams, project: string): boolean {
  const modules = streams.within(`${project}/VBA`);
  const list = modules?.read('dir');
  if (!modules || !list) return false;
  const listed = tried(() => modulesIn(unpacked(list)));
  if (!listed) return true;
  return listed.some(({ name, offset }) => {
    const stream = modules.read(name);
    return stream !== undefined && (tried(() => holdsCode(unpacked(stream.subarray(offset)))) ?? true);
  });
}

/** Attributes tell about the module, and options about its code. */
const holdsCode = (source: Uint8Array): boolean =>
  new TextDecoder('latin1')
    .decode(source)
    .split(/\r\n?|\n/)
    .some(line => !/^\s*(?:$|'|Rem\b|Attribute\b|Option\b)/i.test(line));

interface Module {
  /** That of its stream. */
  readonly name: string;
  /** Where its source begins there. */
  readonly offset: number;
}

const record = { version: 0x09, streamName: 0x1a, offset: 0x31 };

function modulesIn(list: Uint8Array): readonly Module[] {
  const modules: Module[] = [];
  let name = '';
  for (let at = 0; at + 6 <= list.length; ) {
    const type = u16(list, at);
    // The version is two bytes longer than it says.
    const length = u32(list, at + 2) + (type === record.version ? 2 : 0);
    const data = stretch(list, at + 6, length);
    if (type === record.streamName) name = new TextDecoder('latin1').decode(data);
    if (type === record.offset) modules.push({ name, offset: u32(data, 0) });
    at += 6 + length;
  }
  return modules;
}

const chunkSize = 4096;

/** What was packed by naming earlier places: a flag before eight tokens tells which of them are such names. */
function unpacked(packed: Uint8Array): Uint8Array {
  if (u8(packed, 0) !== 1) throw new Error('Macros aren’t packed as expected');
  const out: number[] = [];
  for (let at = 1; at + 2 <= packed.length; ) {
    const head = u16(packed, at);
    const end = Math.min(at + (head & 0x0fff) + 3, packed.length);
    const isPacked = (head & 0x8000) !== 0;
    at += 2;
    const chunk = out.length;
    if (!isPacked) {
      out.push(...stretch(packed, at, Math.min(chunkSize, packed.length - at)));
      at += chunkSize;
      continue;
    }
    while (at < end) {
      const flags = u8(packed, at++);
      for (let bit = 0; bit < 8 && at < end; bit++) {
        if ((flags & (1 << bit)) === 0) {
          out.push(u8(packed, at++));
          continue;
        }
        const token = u16(packed, at);
        at += 2;
        const lengthBits = 16 - Math.max(4, Math.ceil(Math.log2(out.length - chunk)));
        const from = out.length - (token >> lengthBits) - 1;
        if (from < 0) throw new Error('Macros are damaged');
        const length = (token & ((1 << lengthBits) - 1)) + 3;
        for (let index = 0; index < length; index++) out.push(out[from + index]!);
      }
    }
  }
  return Uint8Array.from(out);
}
