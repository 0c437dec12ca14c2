// The cookie with which this person's programs are let in by their X server.

const local = 256;
const anyAddress = 65535;
const cookieName = 'MIT-MAGIC-COOKIE-1';

/** Nothing without a fitting record, or in a file that was cut short. */
export function xauthCookie(file: Uint8Array, displayNumber: string, host: string): Uint8Array | null {
  const bytes = Buffer.from(file.buffer, file.byteOffset, file.length);
  let at = 0;
  const field = () => {
    const length = bytes.readUInt16BE(at);
    at += 2 + length;
    if (at > bytes.length) throw new RangeError('The record is cut short');
    return bytes.subarray(at - length, at);
  };
  try {
    while (at < bytes.length) {
      const family = bytes.readUInt16BE(at);
      at += 2;
      const [address, display, name] = [field(), field(), field()].map(each => each.toString('latin1'));
      const data = field();
      const isHere = family === anyAddress || (family === local && address === host);
      if (isHere && (display === '' || display === displayNumber) && name === cookieName) return data;
    }
  } catch (error) {
    if (!(error instanceof RangeError)) throw error;
  }
  return null;
}
