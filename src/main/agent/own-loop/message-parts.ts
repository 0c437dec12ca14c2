// Files that come with a message, as models take them: pictures and PDF files as they are, all others as their text.
import { readFile } from 'node:fs/promises';
import type { AttachedFile } from '#main/agent/turns/engine.ts';

const pictures: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  pdf: 'application/pdf',
};
const largestFile = 20 * 1024 ** 2;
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

export const messageParts = (files: readonly AttachedFile[]): Promise<readonly MessagePart[]> =>
  Promise.all(files.map(partOf));

async function partOf({ file }: AttachedFile): Promise<MessagePart> {
  const name = file.split(/[/\\]/).at(-1)!;
  const mediaType = pictures[name.split('.').at(-1)!.toLowerCase()];
  const bytes = await readFile(file);
  if (mediaType && bytes.length <= largestFile)
    return { type: 'file', data: bytes.toString('base64'), mediaType, filename: name };
  const content = bytes.subarray(0, 8000).includes(0)
    ? '(This kind of file can’t be read here. Ask the person to put it into the project.)'
    : bytes.toString('utf8').slice(0, longestText);
  return {
    type: 'text',
    text: `<attached-file name=${JSON.stringify(name)}>\n${content}\n</attached-file>`,
  };
}
