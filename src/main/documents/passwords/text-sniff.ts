// Keeps readers of a file's text from taking an encrypted or binary file for text.

/** In place of an error about zip files: the agent passes it on instead of trying again. */
export class EncryptedOfficeFileError extends Error {
  override name = 'EncryptedOfficeFileError';

  constructor() {
    super(
      "This file is encrypted with a password to open, so its text can't be read. Ask the user to remove the password to open (Excel and PowerPoint: File > Passwords…) and save the file, or to save an unencrypted copy, then read that.",
    );
  }
}

const sniffedBytes = 8192;

export const looksLikeText = (bytes: Uint8Array): boolean => !bytes.subarray(0, sniffedBytes).includes(0);
