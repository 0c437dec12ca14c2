// What a file opens as, told by its extension alone.
import type { DocumentKind } from './documents.ts';

const words = (text: string) => text.split(' ');

const documentExtensions: Readonly<Partial<Record<DocumentKind, readonly string[]>>> = {
  docx: words('docx docm doc'),
  xlsx: words('xlsx xlsm xls'),
  pptx: words('pptx pptm ppsx ppsm ppt pps'),
  pdf: ['pdf'],
  image: words('png jpg jpeg jfif gif bmp webp svg tif tiff heic heif avif ico'),
  media: words('mp4 m4v mov webm mkv avi mp3 m4a wav ogg oga ogv opus flac aac'),
  text: words(
    'txt text md markdown log json jsonl xml yaml yml toml ini conf cfg env js mjs cjs ts tsx jsx css scss ' +
      'py rb go rs java kt c h cc cpp hpp cs swift php sh bash zsh ps1 bat cmd sql r lua pl tex bib srt vtt diff patch',
  ),
};
const templateExtensions: Readonly<Partial<Record<DocumentKind, readonly string[]>>> = {
  docx: words('dotx dotm dot'),
  xlsx: words('xltx xltm xlt'),
  pptx: words('potx potm pot'),
};
const delimitedText = words('csv tsv tab');
const webPages = words('htm html mht mhtml');

const byExtension = (table: typeof documentExtensions): ReadonlyMap<string, DocumentKind> =>
  new Map(
    Object.entries(table).flatMap(([kind, extensions]) =>
      extensions.map(extension => [extension, kind as DocumentKind] as const),
    ),
  );
const documentKinds = byExtension(documentExtensions);
const templateKinds = byExtension(templateExtensions);

/** The extension in lower case, without its dot; a name that only begins with a dot has none. */
export function extensionOf(path: string): string {
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  const dot = name.lastIndexOf('.');
  return dot > 0 ? name.slice(dot + 1).toLowerCase() : '';
}

/** Whether the file holds delimited text, which workbooks show and save. */
export const isDelimitedText = (path: string): boolean => delimitedText.includes(extensionOf(path));

/** The kind of document that an Office template makes, or nothing for any other file. */
export function templateKindOf(path: string): DocumentKind | undefined {
  return templateKinds.get(extensionOf(path));
}

/**
 * `asText` shows delimited text and web pages as text instead of as a workbook; `original` opens a template
 * itself, as the kind of document that it makes.
 */
export function fileKindOf(
  path: string,
  { asText = false, original = false }: { readonly asText?: boolean; readonly original?: boolean } = {},
): DocumentKind {
  const extension = extensionOf(path);
  const template = original ? templateKinds.get(extension) : undefined;
  if (template) return template;
  if (delimitedText.includes(extension) || webPages.includes(extension)) return asText ? 'text' : 'xlsx';
  return documentKinds.get(extension) ?? 'binary';
}
