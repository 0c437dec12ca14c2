// Web archives: a page with its pictures, style sheets and further pages in one file, written like a message.

export interface ArchivePart {
  /** Where the part would lie on the web; empty when the archive doesn't say. */
  readonly location: string;
  /** By which other parts name it, when they don't name the place. */
  readonly id: string;
  readonly type: string;
  readonly bytes: Uint8Array;
  readonly text: string;
}

/** Without the folder, in which parts of an archive mostly lie beside each other. */
export const fileNameAt = (location: string): string => location.replace(/^.*[\\/]/s, '').toLowerCase();

interface Entity {
  /** By names in lower case. */
  readonly headers: ReadonlyMap<string, string>;
  readonly body: string;
}

/** A character for each byte, whose number it has. */
const latin1 = (bytes: Uint8Array) =>
  Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('latin1');

export function splitEntity(text: string): Entity {
  const gap = /\r?\n\r?\n/.exec(text);
  const head = gap ? text.slice(0, gap.index) : text;
  const headers = new Map<string, string>();
  for (const line of head.replace(/\r?\n[ \t]+/g, ' ').split(/\r?\n/)) {
    const colon = line.indexOf(':');
    if (colon > 0) headers.set(line.slice(0, colon).trim().toLowerCase(), line.slice(colon + 1).trim());
  }
  return { headers, body: gap ? text.slice(gap.index + gap[0].length) : '' };
}

/** A parameter of a header, such as `charset`. */
const headerParam = (value: string, name: string): string | undefined => {
  const found = new RegExp(`;\\s*${name}\\s*=\\s*(?:"((?:[^"\\\\]|\\\\.)*)"|([^\\s;]+))`, 'i').exec(value);
  return found?.[1]?.replace(/\\(.)/g, '$1') ?? found?.[2];
};

/** Soft line breaks are dropped; a sign that belongs to no code stays. */
export const decodeQuotedPrintable = (text: string): Uint8Array =>
  bytesOf(
    text.replace(/=(?:\r?\n|([\da-f]{2}))/gi, (_, code?: string) =>
      code ? String.fromCharCode(Number.parseInt(code, 16)) : '',
    ),
  );

const bytesOf = (text: string, encoding: 'latin1' | 'base64' = 'latin1') =>
  Uint8Array.from(Buffer.from(text, encoding));

function decodeText(bytes: Uint8Array, charset = 'utf-8'): string {
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    return new TextDecoder().decode(bytes);
  }
}

function partOf(piece: string): ArchivePart {
  const { headers, body } = splitEntity(piece.replace(/^[ \t]*\r?\n/, ''));
  const type = headers.get('content-type') ?? '';
  const encoding = headers.get('content-transfer-encoding')?.toLowerCase();
  const bytes =
    encoding === 'quoted-printable'
      ? decodeQuotedPrintable(body)
      : bytesOf(body, encoding === 'base64' ? 'base64' : 'latin1');
  return {
    location: headers.get('content-location') ?? '',
    id: (headers.get('content-id') ?? '').replace(/^<|>$/g, ''),
    type,
    bytes,
    text: decodeText(bytes, headerParam(type, 'charset')),
  };
}

/** The parts in the order of the file; nothing when the bytes are no archive. */
export function readMhtmlArchive(bytes: Uint8Array): readonly ArchivePart[] | undefined {
  const { headers, body } = splitEntity(latin1(bytes));
  const type = headers.get('content-type') ?? '';
  const boundary = headerParam(type, 'boundary');
  if (!/^multipart\/related\b/i.test(type) || !boundary) return undefined;
  const pieces = body.split(`--${boundary}`).slice(1);
  const end = pieces.findIndex(piece => piece.startsWith('--'));
  return pieces.slice(0, end < 0 ? undefined : end).map(partOf);
}
