// Files that come with a message, as models take them: pictures and PDF files as they are, all others as their text.
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { isCompoundFile } from '#core/compound-file/read.ts';
import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { pictureForModel } from '#main/agent/models/picture-for-model.ts';
import type { AttachedFile } from '#main/agent/turns/engine.ts';
import { convertedImage, needsConversion } from '#main/files/picked/converted-image.ts';
import { textInFile } from '#main/files/stores/file-text.ts';
import { extensionOf, fileKindOf } from '#shared/file-kind.ts';

const pictures = /^(?:png|jpe?g|gif|webp|heic|heif|tiff?)$/;
/** Services refuse larger files, and those with more pages. */
const largestPdf = 5 * 1024 ** 2;
const mostPages = 100;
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
): Promise<readonly MessagePart[]> => Promise.all(files.map(file => partOf(file, takesPdf)));

async function partOf({ file }: AttachedFile, takesPdf: boolean): Promise<MessagePart> {
  const filename = basename(file);
  const extension = extensionOf(filename);
  if (pictures.test(extension)) {
    const bytes = needsConversion(file) ? await convertedImage(file) : await readFile(file);
    const picture = bytes && (await pictureForModel(bytes));
    return picture
      ? { type: 'file', ...picture, filename }
      : textPart(filename, '(This picture is damaged and can’t be shown.)');
  }
  const bytes = await readFile(file);
  const text = await textOf(filename, bytes);
  const [, pages] = /^# Page 1 of (\d+)$/m.exec(text) ?? [];
  return takesPdf && extension === 'pdf' && Number(pages) <= mostPages && bytes.length <= largestPdf
    ? { type: 'file', data: bytes.toString('base64'), mediaType: 'application/pdf', filename }
    : textPart(filename, text);
}

const textPart = (name: string, content: string): MessagePart => ({
  type: 'text',
  text: `<attached-file name=${JSON.stringify(name)}>\n${content}\n</attached-file>`,
});

async function textOf(name: string, bytes: Uint8Array): Promise<string> {
  const kind = fileKindOf(name, { asText: true, original: true });
  const isDocument = kind === 'docx' || kind === 'xlsx' || kind === 'pptx' || kind === 'pdf';
  if (!isDocument) {
    const stored = textInFile(bytes);
    return stored
      ? cut(stored.text)
      : '(This kind of file can’t be read here. Ask the person to put it into the project.)';
  }
  if (kind !== 'pdf' && isEncryptedPackage(bytes))
    return '(This document is locked with a password. Ask the person to open it in kestro, and to work on it there.)';
  if (isCompoundFile(bytes))
    return '(This document has a format of before 2007. Ask the person to open it in kestro and to save it in today’s.)';
  try {
    const { officeThreads } = await import('#main/office/office-threads.ts');
    return cut((await officeThreads.run({ ask: 'read', kind, bytes })).lines.join('\n'));
  } catch (error) {
    return `(This document is damaged and can’t be read: ${(error as Error).message})`;
  }
}

const cut = (text: string): string =>
  text.length <= longestText
    ? text
    : `${text.slice(0, longestText)}\n(The first ${longestText} of ${text.length} characters. For the rest, ask the person to put the file into the project.)`;
