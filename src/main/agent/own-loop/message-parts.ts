// Files that come with a message, as models take them: pictures and PDF files as they are, all others as their text.
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { pictureForModel } from '#main/agent/models/picture-for-model.ts';
import type { AttachedFile } from '#main/agent/turns/engine.ts';
import { packageToRead } from '#main/documents/opening/converting/package-to-read.ts';
import { convertedImage, needsConversion } from '#main/files/picked/converted-image.ts';
import { readText } from '#main/files/stores/file-text.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';

/**
 * Anchored at both ends, so the whole extension has to match: "tif" and "tiff" do, "tiffx"
 * doesn't.
 */
const pictures = /^(?:png|jpe?g|gif|webp|heic|heif|tiff?)$/;
/** Services refuse more than some 30 MB, and more pages. */
const largestPdf = 5 * 1024 ** 2;
/**
 * For the PDF files of one message together, so two of the largest size just fit. Base64 adds a
 * third: 10 MiB travel as some 13.3 MiB.
 */
const largestPdfs = 10 * 1024 ** 2;
const mostPages = 100;
/**
 * Counted in characters for each file by itself, not for the message.
 */
const longestText = 100_000;

export type MessagePart =
  | { readonly type: 'text'; readonly text: string }
  | {
      readonly type: 'file';
      /** Base64. */
      readonly data: string;
      readonly mediaType: string;
      readonly filename: string;
    };

/** `takesPdf` is false for models that get PDF files as their text, too. */
export const messageParts = (
  files: readonly AttachedFile[],
  { takesPdf = true } = {},
): Promise<readonly MessagePart[]> => {
  // One object shared by all files of the message, which partOf counts down. With no room at all,
  // a PDF of one page is already too much and goes as text.
  const room = takesPdf ? { pages: mostPages, bytes: largestPdfs } : { pages: 0, bytes: 0 };
  // Files are worked on side by side, so PDF files take their room in the order in which they get
  // ready. The parts still come back in the order of the files.
  return Promise.all(files.map(file => partOf(file, room)));
};

/** `room` is what PDF files may still take, all together. */
async function partOf({ file }: AttachedFile, room: { pages: number; bytes: number }): Promise<MessagePart> {
  const filename = basename(file);
  const extension = extensionOf(filename);
  if (pictures.test(extension)) {
    const bytes = needsConversion(file) ? await convertedImage(file) : await readFile(file);
    const picture = bytes && (await pictureForModel(bytes));
    return picture
      ? { type: 'file', ...picture, filename }
      : textPart(filename, '(This picture is damaged and can’t be shown.)');
  }
  // Read even for a PDF that will go as a file, because its page count stands only in this text.
  const text = await textOf(file);
  // "# Page 1 of 12" gives 12. Without such a line this is NaN, which fails the comparison below,
  // so a PDF of unknown length goes as text. That is why the test reads !(pages <= room.pages) and
  // not pages > room.pages.
  const pages = Number(/^# Page 1 of (\d+)$/m.exec(text)?.[1]);
  const { size } = await stat(file);
  if (extension !== 'pdf' || !(pages <= room.pages) || size > Math.min(largestPdf, room.bytes))
    return textPart(filename, text);
  // Taken before the next await: nothing else can run between the check and these two lines, so
  // two files can't claim the same room. After a PDF of 60 pages, 40 are left, and one of 50 goes
  // as text.
  room.pages -= pages;
  room.bytes -= size;
  return { type: 'file', data: await readFile(file, 'base64'), mediaType: 'application/pdf', filename };
}

const textPart = (name: string, content: string): MessagePart => ({
  type: 'text',
  text: `<attached-file name=${JSON.stringify(name)}>\n${content}\n</attached-file>`,
});

async function textOf(file: string): Promise<string> {
  const kind = fileKindOf(file, { asText: true, original: true });
  if (kind !== 'docx' && kind !== 'xlsx' && kind !== 'pptx' && kind !== 'pdf') {
    const stored = await readText(file);
    return stored
      ? cut(stored.text)
      : '(This kind of file can’t be read here, but scripts can read its bytes by its path.)';
  }
  const read = await readBytes(file);
  // Told apart before the reading starts, so that a locked document gets its own sentence and not
  // the one for damage.
  if (kind !== 'pdf' && isEncryptedPackage(read))
    return '(This document is locked with a password. Ask the person to open it in kestro, and to work on it there.)';
  // A failure to convert or read becomes the text of the part, so one broken document doesn't keep
  // the message from going.
  try {
    const { officeThreads } = await import('#main/office/office-threads.ts');
    const bytes = kind === 'pdf' ? read : await packageToRead(file, read);
    return cut((await officeThreads.run({ ask: 'read', kind, bytes })).lines.join('\n'));
  } catch (error) {
    return `(This document is damaged and can’t be read: ${(error as Error).message})`;
  }
}

/**
 * A text of exactly 100,000 characters stays whole. One of 250,000 keeps its first 100,000, and
 * the note gives both numbers, so the model knows that something is left out.
 */
const cut = (text: string): string =>
  text.length <= longestText
    ? text
    : `${text.slice(0, longestText)}\n(The first ${longestText} of ${text.length} characters. For the rest, read the file by its path.)`;
