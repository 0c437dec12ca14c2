// Keeps readers of a file's text from taking an encrypted or binary file for text.

const sniffedBytes = 8192;

export const looksLikeText = (bytes: Uint8Array): boolean => !bytes.subarray(0, sniffedBytes).includes(0);
