// Channels of exports: files in other formats, PDFs of laid-out pages, pictures of drawings, and printing.
import type { PdfDocumentInfo } from '#painting/pdf/document-info.ts';
import type { Bookmark } from '#painting/pdf/outline.ts';
import type { Scene } from '#types/scene.ts';
import { event, message, request } from './channel.ts';

/** More pages than this don't go into one PDF. */
export const mostPdfPages = 10_000;

export type ExportAnswer =
  | { readonly ok: true; readonly filePath: string }
  | { readonly ok: false; readonly cancelled: true }
  /** `isMade`: only what was to be done with it failed, and it can still be saved. */
  | { readonly ok: false; readonly error: string; readonly isMade?: true };

type Refusal = Exclude<ExportAnswer, { readonly ok: true }>;

/** A page, and what it shows from a folder of its own, by the names of the files there. */
export interface WebPageFiles {
  readonly main: string;
  readonly files: Readonly<Record<string, string | Uint8Array>>;
}

/** The person chose a file; the token names it once, for what is made next. */
export type TargetAnswer = { readonly ok: true; readonly token: string; readonly format: string } | Refusal;

export interface TargetQuestion {
  readonly docId?: string;
  readonly suggestedName: string;
}

/** A font file that only the page knows: the document carries it along, or the font service has it. */
export interface SentFace {
  readonly family: string;
  readonly bytes: Uint8Array;
}

/** From so many pages on a PDF is begun while its last pages are still being laid out. */
export const longPdf = 30;

/** What is known of a long PDF before its pages come. */
export interface PdfBeginning extends Pick<PdfPages, 'id' | 'structure' | 'embeddedFonts'> {
  readonly count: number;
}

/** Pages of a PDF come in batches. A batch may come in several pieces: all but its last say `more`. */
export interface PdfBatchPiece {
  readonly id: string;
  readonly data: Uint8Array;
  readonly more?: boolean;
}

/** Pages that went ahead as batches, or a few scenes themselves, and what belongs to their PDF. */
export interface PdfPages {
  /** The page's own name for the job, which its batches carried. */
  readonly id: string;
  readonly scenes?: readonly Scene[];
  /** The pages to print in their order, counted from 1; all of them when missing. */
  readonly pages?: readonly number[];
  readonly info?: PdfDocumentInfo;
  /** Bookmarks on the laid-out pages. */
  readonly outline?: readonly Bookmark[];
  /** A `PdfStructure` as JSON: it holds more records than a message may. */
  readonly structure?: string;
  /** Where links within the document lead: page counted from 0, and points from its top. */
  readonly destinations?: readonly (readonly [anchor: string, page: number, top: number])[];
  /** Fonts in which the pages were measured, beside those of this machine. */
  readonly embeddedFonts?: readonly SentFace[];
}

/** PDF and SVG files are drawn from the page itself, with its pictures inside it. */
interface PageToDraw {
  readonly page?: Scene;
}

/** One of the pictures for a folder that was chosen before. */
export interface SlidePicture extends PageToDraw {
  readonly token: string;
  /** From 1. */
  readonly number: number;
  readonly data?: Uint8Array;
  readonly isLast: boolean;
}

export interface MoviePiece {
  /** Of the file that was chosen before. */
  readonly token: string;
  readonly piece: Uint8Array;
  readonly isLast: boolean;
}

export interface PrinterChoice {
  readonly printer?: string;
  readonly copies?: number;
  readonly collate?: boolean;
  readonly color?: boolean;
  readonly duplex?: 'simplex' | 'longEdge' | 'shortEdge';
  readonly title?: string;
}

export const exportChannels = {
  /** Asks where to write, and writes what the page converted. */
  exportFile: request<
    TargetQuestion & { readonly format: string; readonly data: Uint8Array | string },
    ExportAnswer
  >('doc:export-file'),

  /** The same for a file that a document holds: it keeps the extension of its name. */
  saveEmbeddedFile: request<TargetQuestion & { readonly data: Uint8Array }, ExportAnswer>(
    'doc:save-embedded',
  ),

  /** Asks where to write a PDF before its pages are laid out. */
  choosePdf: request<TargetQuestion, TargetAnswer>('doc:choose-pdf'),
  /** Whoever begins a PDF so leaves its structure out of the request for the file, and its fonts unless others came. */
  beginPdf: request<PdfBeginning, boolean>('doc:begin-pdf'),
  stagePdfScenes: request<PdfBatchPiece, boolean>('doc:stage-pdf-scenes'),
  exportPdf: request<PdfPages & { readonly token: string }, ExportAnswer>('doc:export-pdf'),
  /** The PDF goes to the person's mail program. */
  mailPdf: request<PdfPages & { readonly docId: string; readonly name: string }, ExportAnswer>(
    'doc:mail-pdf',
  ),
  printers: request<void, readonly { readonly name: string; readonly isDefault: boolean }[]>('doc:printers'),
  printPages: request<PdfPages & { readonly choice: PrinterChoice }, ExportAnswer>('doc:print-pages'),
  cancelPdfExport: request<string, void>('doc:cancel-pdf-export'),
  pdfProgress: event<{ readonly id: string; readonly done: number; readonly total: number }>(
    'doc:pdf-progress',
  ),
  /** A dialog opened that mostly ends in a PDF; it comes again when the number of pages is known. */
  preparePdfExport: message<{ readonly pages?: number }>('doc:prepare-pdf-export'),
  /** The dialog was closed. */
  leavePdfExport: message<void>('doc:leave-pdf-export'),

  /** Where a movie goes is asked before it is made; `writeMovie` then brings it in pieces. */
  chooseMovie: request<TargetQuestion, TargetAnswer>('doc:choose-movie'),
  writeMovie: request<MoviePiece, ExportAnswer>('doc:write-movie'),

  savePicture: request<TargetQuestion, TargetAnswer>('doc:save-picture'),
  writePicture: request<
    { readonly token: string; readonly data?: Uint8Array | string } & PageToDraw,
    ExportAnswer
  >('doc:write-picture'),
  /** Where pictures of all slides go; `writeSlidePicture` then brings them one by one. */
  chooseSlidePictures: request<TargetQuestion, TargetAnswer>('doc:save-slide-pictures'),
  writeSlidePicture: request<SlidePicture, ExportAnswer>('doc:write-slide-picture'),
  /** Asks where a web page goes; its name stands in the files. */
  chooseWebPage: request<
    TargetQuestion,
    (TargetAnswer & { readonly ok: true; readonly name: string }) | Refusal
  >('doc:choose-web-page'),
  /** The page itself, and the files of the folder beside it. */
  writeWebPage: request<WebPageFiles & { readonly token: string }, ExportAnswer>('doc:write-web-page'),
  /** One scene as a PDF, for the clipboard. */
  picturePdf: request<Scene, Uint8Array>('doc:picture-pdf'),
  /** The same as a drawing (SVG) with the forms of its letters, which every document can show. */
  pictureDrawing: request<Scene, Uint8Array>('doc:picture-drawing'),
  /** The same for programs of the desktop, once the page has filled the clipboard. */
  offerPdf: request<Uint8Array, void>('doc:offer-pdf'),
};
