// Bytes as Base64 text.

/** Standard Base64 of the bytes. */
export function toBase64(bytes: Uint8Array): string {
  if ('toBase64' in bytes) return (bytes as Uint8Array & { toBase64(): string }).toBase64();
  // Node.js 24 has no such method, but a buffer that is fifty times faster than the loop below.
  const { Buffer } = globalThis as { Buffer?: typeof globalThis.Buffer };
  if (Buffer) return Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length).toString('base64');
  // Whole groups of three bytes, so that the pieces join without padding.
  const step = 3 * 8192;
  let text = '';
  for (let at = 0; at < bytes.length; at += step)
    text += btoa(String.fromCharCode(...bytes.subarray(at, at + step)));
  return text;
}

/** The bytes that a Base64 text stands for; blanks in it don't count. Fails on any other text. */
export function fromBase64(text: string): Uint8Array {
  return Uint8Array.from(atob(text), character => character.charCodeAt(0));
}
