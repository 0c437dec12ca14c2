// Finds pictures of which a part is missing, as after a broken download.

const endOfPng = 0x49454e44;

/** Whether a PNG stops before its end: browsers show what is there, or nothing, and other programs refuse it. */
export function isCutPng(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 8; at + 8 <= bytes.length; at += view.getUint32(at) + 12) {
    if (view.getUint32(at + 4) === endOfPng) return false;
  }
  return true;
}
