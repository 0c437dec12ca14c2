// The formats that pages export to.
import { tr } from '#types/tr.ts';

export interface ExportFormat {
  readonly name: () => string;
  /** The first is added to a name without one. */
  readonly extensions: readonly string[];
}

export const exportFormats: Readonly<Record<string, ExportFormat>> = {
  pdf: { name: () => tr('PDF'), extensions: ['pdf'] },
  txt: { name: () => tr('Plain Text'), extensions: ['txt'] },
  html: { name: () => tr('Web Page'), extensions: ['html', 'htm'] },
  webPage: { name: () => tr('Web Page'), extensions: ['htm', 'html'] },
  rtf: { name: () => tr('Rich Text Format'), extensions: ['rtf'] },
  csv: { name: () => tr('CSV (Comma delimited)'), extensions: ['csv'] },
  tsv: { name: () => tr('Text (Tab delimited)'), extensions: ['txt', 'tsv'] },
  png: { name: () => tr('PNG Picture'), extensions: ['png'] },
  jpeg: { name: () => tr('JPEG Picture'), extensions: ['jpg', 'jpeg'] },
  gif: { name: () => tr('GIF Picture'), extensions: ['gif'] },
  bmp: { name: () => tr('BMP Picture'), extensions: ['bmp'] },
  mp4: { name: () => tr('MPEG-4 Movie (to send and show)'), extensions: ['mp4'] },
  mov: { name: () => tr('QuickTime Movie (to edit, and for older players)'), extensions: ['mov'] },
  svg: { name: () => tr('SVG Picture'), extensions: ['svg'] },
};

/** What a picture can be saved as; the first is proposed. */
export const pictureFormats = ['png', 'jpeg', 'pdf', 'gif', 'bmp', 'svg'] as const;

/** Whether the file's name ends as this format's files do. */
export const hasFormat = (path: string, format: string): boolean =>
  exportFormats[format]!.extensions.some(end => path.toLowerCase().endsWith(`.${end}`));

/** The format that a file's name asks for, among these; otherwise the first. */
export const formatOfName = (path: string, formats: readonly string[]): string =>
  formats.find(format => hasFormat(path, format)) ?? formats[0]!;
