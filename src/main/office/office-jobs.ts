// What the office tools ask of their thread, and what it answers.
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import type { Revision } from '#pptx/compare/revisions.ts';
import type { PptxEditOperation } from '#pptx/edit/batch/operation.ts';
import type { StoredMaster } from '#pptx/generate/design/fingerprints.ts';
import type { WidthTables } from '#pptx/generate/html-slide/layout/width-tables.ts';
import type { FontFaceFile } from '#render/fonts/brought-fonts.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import type { NamedWorkbook } from '#xlsx/editor/named-workbooks.ts';

import type { FinishedFile } from './finished-deck.ts';

/** Who edits, and how numbers and dates are written where they live. */
export interface Writer {
  readonly by: string;
  readonly locale?: string;
}

interface Edit<Kind extends OfficeKind, Record> {
  readonly ask: 'edit';
  readonly kind: Kind;
  readonly bytes: Uint8Array;
  /** An earlier state of a Word document: references and contents follow what has changed since then. */
  readonly since?: Uint8Array;
  readonly edits: readonly Record[];
  readonly writer: Writer;
  /** The new file is encrypted with it. */
  readonly openPassword?: string;
  /** Other workbooks that the edits' formulas name. */
  readonly named?: readonly NamedWorkbook[];
}

export type EditJob =
  Edit<'docx', WordEditRecord> | Edit<'xlsx', SheetEditRecord> | Edit<'pptx', PptxEditOperation>;

export interface ReadJob {
  readonly ask: 'read';
  readonly kind: OfficeKind | 'pdf';
  readonly bytes: Uint8Array;
  /** Of presentations: shapes tell their boxes. */
  readonly geometry?: boolean;
  /** Of Word documents the first paragraph that is wanted, of presentations the first slide. */
  readonly from?: number;
  /** Of PDF files: such as "2-5,9". */
  readonly pages?: string;
  /** All text, however long: it is for a search, not for a model. */
  readonly whole?: boolean;
}

/** What is wrong to the eye with the slides of a presentation, but for those that a known one has, too. */
export interface JudgeJob {
  readonly ask: 'judge';
  readonly bytes: Uint8Array;
  readonly known: readonly Uint8Array[];
}

/** A file with what its changes need of fonts and a canvas. */
export interface FinishJob {
  readonly ask: 'finish';
  readonly kind: 'docx' | 'pptx';
  readonly bytes: Uint8Array;
  readonly before?: Uint8Array | undefined;
}

/** What a file has other programs fetch, and didn't before. */
export interface FetchedJob {
  readonly ask: 'fetched';
  readonly bytes: Uint8Array;
  readonly before?: Uint8Array | undefined;
}

/** The design of a presentation, to be known again. */
export interface DesignJob {
  readonly ask: 'design';
  readonly bytes: Uint8Array;
}

/** How wide letters are, for a script that has no fonts. */
export interface WidthsJob {
  readonly ask: 'widths';
}

/** The edits that there are, as lines for the model. */
export interface DescribeJob {
  readonly ask: 'describe';
}

export type DescribedEdits = Readonly<Record<OfficeKind, readonly string[]>>;

export interface PicturesJob {
  readonly ask: 'pictures';
  readonly bytes: Uint8Array;
  readonly slides: readonly number[];
  /** In pixels. */
  readonly width: number;
}

export interface SlidePictures {
  /** How many slides the presentation has. */
  readonly total: number;
  readonly pictures: readonly { readonly index: number; readonly png: Uint8Array }[];
}

export interface EditedFile {
  readonly bytes: Uint8Array;
  readonly lines: readonly string[];
  /** What the file has other programs fetch, and didn't before. */
  readonly fetched: readonly string[];
  /** Numbers of paragraphs, addresses of cells or indexes of slides mean others than before. */
  readonly isMoved: boolean;
}

/** What the revised version of a presentation changed. */
export interface CompareJob {
  readonly ask: 'compare';
  readonly original: Uint8Array;
  readonly revised: Uint8Array;
}

export type OfficeJob =
  | EditJob
  | ReadJob
  | FinishJob
  | FetchedJob
  | JudgeJob
  | DesignJob
  | DescribeJob
  | WidthsJob
  | PicturesJob
  | CompareJob;

export type AnswerTo<Job extends OfficeJob> = Job extends EditJob
  ? EditedFile
  : Job extends ReadJob | JudgeJob | FetchedJob
    ? { readonly lines: readonly string[] }
    : Job extends FinishJob
      ? FinishedFile
      : Job extends DescribeJob
        ? DescribedEdits
        : Job extends WidthsJob
          ? WidthTables
          : Job extends DesignJob
            ? { readonly master: StoredMaster | undefined }
            : Job extends CompareJob
              ? readonly Revision[]
              : SlidePictures;

/** What the thread asks in the middle of a job: where the files of these families are. */
export interface FontQuestion {
  readonly families: readonly string[];
}

export interface FontAnswer {
  readonly fonts: readonly FontFaceFile[];
}

export type OfficeReply = { readonly answer: AnswerTo<OfficeJob> } | { readonly error: string };
