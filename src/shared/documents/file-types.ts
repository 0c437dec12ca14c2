// All kinds of files that the application knows, by the ending of their names. Whatever opens, saves, inserts or offers
// files asks this table, so a new kind is one record here.
import { tr } from '#types/tr.ts';
import type { DocumentKind } from './documents.ts';

export interface FileType {
  /** In lower case, without its dot. */
  readonly ending: string;
  /** What shows it. */
  readonly kind: DocumentKind;
  /** What other programs and the web call its content. */
  readonly type: string;
  /** A document can be saved so: the name of this format in dialogs. */
  readonly saved?: string;
  /** A new document is made from it. */
  readonly isTemplate?: true;
  /** A format of before 2007: it is read, and what was read is saved in today's. */
  readonly isOlder?: true;
  /** Text that is shown as a workbook, or as it stands. */
  readonly text?: 'delimited' | 'web page';
  /** Editors can put it into a document. */
  readonly inserted?: 'picture' | 'video' | 'audio';
}

const openXml = 'application/vnd.openxmlformats-officedocument.';
const macros = (part: string) => `application/vnd.ms-${part}.macroEnabled.12`;

const word = 'docx';
const sheets = 'xlsx';
const slides = 'pptx';

/** In the order in which dialogs offer them. */
export const fileTypes: readonly FileType[] = [
  { ending: 'docx', kind: word, type: `${openXml}wordprocessingml.document`, saved: tr('Word Document') },
  { ending: 'docm', kind: word, type: macros('word.document'), saved: tr('Word Macro-Enabled Document') },
  {
    ending: 'dotx',
    kind: word,
    type: `${openXml}wordprocessingml.template`,
    saved: tr('Word Template'),
    isTemplate: true,
  },
  {
    ending: 'dotm',
    kind: word,
    type: macros('word.template'),
    saved: tr('Word Macro-Enabled Template'),
    isTemplate: true,
  },
  { ending: 'doc', kind: word, type: 'application/msword', isOlder: true },
  { ending: 'dot', kind: word, type: 'application/msword', isOlder: true, isTemplate: true },

  { ending: 'xlsx', kind: sheets, type: `${openXml}spreadsheetml.sheet`, saved: tr('Excel Workbook') },
  { ending: 'xlsm', kind: sheets, type: macros('excel.sheet'), saved: tr('Excel Macro-Enabled Workbook') },
  {
    ending: 'xltx',
    kind: sheets,
    type: `${openXml}spreadsheetml.template`,
    saved: tr('Excel Template'),
    isTemplate: true,
  },
  {
    ending: 'xltm',
    kind: sheets,
    type: macros('excel.template'),
    saved: tr('Excel Macro-Enabled Template'),
    isTemplate: true,
  },
  { ending: 'csv', kind: sheets, type: 'text/csv', saved: tr('CSV (Comma delimited)'), text: 'delimited' },
  {
    ending: 'tsv',
    kind: sheets,
    type: 'text/tab-separated-values',
    saved: tr('Text (Tab delimited)'),
    text: 'delimited',
  },
  { ending: 'tab', kind: sheets, type: 'text/tab-separated-values', text: 'delimited' },
  { ending: 'xls', kind: sheets, type: 'application/vnd.ms-excel', isOlder: true },
  { ending: 'xlt', kind: sheets, type: 'application/vnd.ms-excel', isOlder: true, isTemplate: true },

  {
    ending: 'pptx',
    kind: slides,
    type: `${openXml}presentationml.presentation`,
    saved: tr('PowerPoint Presentation'),
  },
  {
    ending: 'pptm',
    kind: slides,
    type: macros('powerpoint.presentation'),
    saved: tr('PowerPoint Macro-Enabled Presentation'),
  },
  { ending: 'ppsx', kind: slides, type: `${openXml}presentationml.slideshow`, saved: tr('PowerPoint Show') },
  {
    ending: 'ppsm',
    kind: slides,
    type: macros('powerpoint.slideshow'),
    saved: tr('PowerPoint Macro-Enabled Show'),
  },
  {
    ending: 'potx',
    kind: slides,
    type: `${openXml}presentationml.template`,
    saved: tr('PowerPoint Template'),
    isTemplate: true,
  },
  {
    ending: 'potm',
    kind: slides,
    type: macros('powerpoint.template'),
    saved: tr('PowerPoint Macro-Enabled Template'),
    isTemplate: true,
  },
  { ending: 'ppt', kind: slides, type: 'application/vnd.ms-powerpoint', isOlder: true },
  { ending: 'pps', kind: slides, type: 'application/vnd.ms-powerpoint', isOlder: true },
  { ending: 'pot', kind: slides, type: 'application/vnd.ms-powerpoint', isOlder: true, isTemplate: true },

  ...['html', 'htm'].map(ending => webPage(ending, 'text/html')),
  ...['mht', 'mhtml'].map(ending => webPage(ending, 'multipart/related')),
  { ending: 'pdf', kind: 'pdf', type: 'application/pdf' },

  picture('png'),
  picture('jpg', 'image/jpeg'),
  picture('jpeg', 'image/jpeg'),
  picture('jfif', 'image/jpeg'),
  picture('gif'),
  picture('bmp'),
  picture('tif', 'image/tiff'),
  picture('tiff', 'image/tiff'),
  picture('svg', 'image/svg+xml'),
  picture('webp'),
  picture('heic'),
  picture('heif'),
  picture('avif'),
  picture('emf', 'image/x-emf'),
  picture('wmf', 'image/x-wmf'),
  { ending: 'ico', kind: 'image', type: 'image/x-icon' },

  clip('video', 'mp4', 'video/mp4'),
  clip('video', 'm4v', 'video/mp4'),
  clip('video', 'mov', 'video/quicktime'),
  clip('video', 'webm', 'video/webm'),
  clip('video', 'mkv', 'video/x-matroska'),
  clip('video', 'avi', 'video/x-msvideo'),
  clip('video', 'wmv', 'video/x-ms-wmv'),
  clip('video', 'mpg', 'video/mpeg'),
  clip('video', 'mpeg', 'video/mpeg'),
  clip('audio', 'mp3', 'audio/mpeg'),
  clip('audio', 'm4a', 'audio/mp4'),
  clip('audio', 'wav', 'audio/wav'),
  clip('audio', 'ogg', 'audio/ogg'),
  clip('audio', 'opus', 'audio/ogg'),
  clip('audio', 'flac', 'audio/flac'),
  clip('audio', 'aac', 'audio/aac'),
  clip('audio', 'wma', 'audio/x-ms-wma'),
  clip('audio', 'aiff', 'audio/aiff'),
  { ending: 'oga', kind: 'media', type: 'audio/ogg' },
  { ending: 'ogv', kind: 'media', type: 'video/ogg' },

  { ending: 'md', kind: 'text', type: 'text/markdown' },
  { ending: 'json', kind: 'text', type: 'application/json' },
  ...(
    'txt text markdown log jsonl xml yaml yml toml ini conf cfg env js mjs cjs ts tsx jsx css scss ' +
    'py rb go rs java kt c h cc cpp hpp cs swift php sh bash zsh ps1 bat cmd sql r lua pl tex bib srt vtt diff patch'
  )
    .split(' ')
    .map((ending): FileType => ({ ending, kind: 'text', type: 'text/plain' })),
];

function webPage(ending: string, type: string): FileType {
  return { ending, kind: sheets, type, text: 'web page' };
}

function picture(ending: string, type = `image/${ending}`): FileType {
  return { ending, kind: 'image', type, inserted: 'picture' };
}

function clip(inserted: 'video' | 'audio', ending: string, type: string): FileType {
  return { ending, kind: 'media', type, inserted };
}

/** Endings of the types that a test takes, such as those that a dialog offers. */
export const endingsOf = (takes: (type: FileType) => unknown): readonly string[] =>
  fileTypes.filter(takes).map(({ ending }) => ending);
