// Speaker notes: plain text with formatting laid over it. Offsets count UTF-16 code units.
import type { SlideShape } from './shape.ts';

export interface NotesMarkSet {
  readonly bold?: true;
  readonly italic?: true;
  readonly underline?: true;
}

export interface NotesMark extends NotesMarkSet {
  readonly start: number;
  readonly end: number;
}

export type NotesBullet = { readonly char: string } | { readonly autoNum: string; readonly startAt?: number };

/** `bullets`, `lineBreaks` and `endMarks` have one entry for each line of the text. */
export interface NotesFormat {
  readonly marks: readonly NotesMark[];
  readonly bullets: readonly (NotesBullet | null)[];
  /** Whether the line follows a line break inside its paragraph. */
  readonly lineBreaks: readonly boolean[];
  readonly endMarks: readonly (NotesMarkSet | null)[];
}

/** A stretch of the text in one language, or one that isn't proofed. */
export interface NotesLanguage {
  readonly start: number;
  readonly end: number;
  /** Empty where only the proofing is said. */
  readonly lang: string;
  readonly noProof?: true;
}

export interface NotesPageField {
  readonly type: string;
  readonly text?: string;
  readonly field?: string;
  readonly lang?: string;
}

export interface SlideNotes {
  readonly partPath: string;
  /** Lines joined by line feeds. */
  readonly text: string;
  readonly format?: NotesFormat;
  readonly lang?: string;
  readonly noProof?: true;
  /** Where it isn't all in one. */
  readonly languages?: readonly NotesLanguage[];
  readonly fields?: readonly NotesPageField[];
  /** What stands on the printed page, with what it takes from the notes master; missing where there is none. */
  readonly shapes?: readonly SlideShape[];
}
