// The page in a web archive, and the pictures beside it.
import { charsetOf, decodeCharset } from './decode-text.ts';
import type { StoredPictures } from './html-picture.ts';

interface ArchivePart {
  readonly headers: string;
  readonly body: string;
}

/**
 * Splits at the first boundary that the text names; without one, the whole text is a single part.
 * The archive's own header comes out as a part too.
 */
function* partsOf(text: string): Generator<ArchivePart> {
  const boundary = /\bboundary\s*=\s*(?:"([^"]*)"|([^\s;]+))/i.exec(text);
  const parts = boundary ? text.split(`--${boundary[1] ?? boundary[2]}`) : [text];
  for (const part of parts) {
    const content = part.trimStart();
    // The first blank line divides headers from body, and a piece without one is passed over.
    const blank = /\r?\n\r?\n/.exec(content);
    if (!blank) continue;
    // Joins headers that run on over indented lines, since the searches for them look at one line
    // at a time.
    const headers = content.slice(0, blank.index).replace(/\r?\n[ \t]+/g, ' ');
    yield { headers, body: content.slice(blank.index + blank[0].length) };
  }
}

/** The archive's first HTML part as text; nothing when it holds none. */
export function mhtHtml(text: string): string | undefined {
  for (const { headers, body } of partsOf(text))
    if (/^content-type\s*:\s*text\/html\b/im.test(headers)) return decodedBody(headers, body);
  return undefined;
}

/** The archive's pictures by the addresses that its page has for them, which may leave out the folder. */
export function mhtPictures(text: string): StoredPictures {
  const parts = [...partsOf(text)].flatMap(({ headers, body }) => {
    // Leaves out a leading "<" and stops at ">" or ";": "image/png; name=x" gives "image/png", and
    // a content id loses its angle brackets, as a page's `cid:` address has none.
    const header = (name: string) =>
      new RegExp(`^${name}\\s*:\\s*<?([^>;\\r\\n]+)`, 'im').exec(headers)?.[1]?.trim() ?? '';
    const type = header('content-type').toLowerCase();
    if (!type.startsWith('image/') || !isBase64(headers)) return [];
    return [{ type, body, id: `cid:${header('content-id')}`, location: header('content-location') }];
  });
  // Bytes are decoded only when a picture is asked for, and again each time.
  return address => {
    const found =
      parts.find(({ id, location }) => address !== '' && (id === address || location === address)) ??
      parts.find(({ location }) => address !== '' && location.endsWith(`/${address}`));
    return found && { type: found.type, bytes: fromBase64(found.body) };
  };
}

const isBase64 = (headers: string) => /^content-transfer-encoding\s*:\s*base64/im.test(headers);

function decodedBody(headers: string, body: string): string {
  const encoding = /^content-transfer-encoding\s*:\s*(base64|quoted-printable)/im.exec(headers)?.[1];
  const charset = charsetOf(headers) ?? 'utf-8';
  // A body in neither encoding is already text, so the declared character set plays no role for
  // it.
  if (encoding === undefined) return body;
  return decodeCharset(
    encoding.toLowerCase() === 'base64' ? fromBase64(body) : fromQuotedPrintable(body),
    charset,
  );
}

function fromBase64(body: string): Uint8Array {
  // Drops line ends and padding; `atob` does without the padding.
  const digits = body.replace(/[^A-Za-z0-9+/]/g, '');
  // `atob` throws when one digit is left over from groups of four, and a lone digit can't hold a
  // whole byte anyway.
  const whole = digits.length % 4 === 1 ? digits.slice(0, -1) : digits;
  return Uint8Array.from(atob(whole), character => character.charCodeAt(0));
}

function fromQuotedPrintable(body: string): Uint8Array {
  // A "=" at the end of a line only wraps it, so both go before the codes are read.
  const joined = body.replace(/=[ \t]*\r?\n/g, '');
  const bytes: number[] = [];
  for (let at = 0; at < joined.length; at++) {
    // "=C3=A9" gives the bytes C3 and A9, which are "é" in UTF-8. A "=" without two hex digits
    // behind it stays as it is.
    const hex = joined[at] === '=' ? /^[0-9a-f]{2}/i.exec(joined.slice(at + 1, at + 3))?.[0] : undefined;
    if (hex === undefined) bytes.push(joined.charCodeAt(at) & 0xff);
    else {
      bytes.push(Number.parseInt(hex, 16));
      // The loop adds one more, which makes three characters for each code.
      at += 2;
    }
  }
  return Uint8Array.from(bytes);
}
