// What the table of edits says of each kind.
import type { ChecksOf, RecordKind } from '#core/checks/edit-record.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** One kind of edit; `Fields` are those beyond the head. */
export interface WordEditKind<Fields = object> extends RecordKind {
  readonly fields: ChecksOf<Fields>;
  /** What the undo button calls it. */
  readonly step: (fields: Fields) => string;
  /** The command that does it to what the record names, or else to what is selected. */
  readonly command: (fields: Fields, document: WordEditingDocument) => WordCommand;
  /** Where it is done, for kinds that say so by fields of their own. */
  readonly place?: (fields: Fields, document: WordEditingDocument) => WordSelection | undefined;
  /** Whether it may come without a place where nobody has selected one; else that is refused. */
  readonly anywhere?: (fields: Fields) => boolean;
  /** It comes before what the record names, and replaces nothing of it. */
  readonly before?: true;
  /** It means the same at any other place, so that F4 may do it there again. */
  readonly repeats?: true;
  /** What it has the rest of the story do in the same step, such as captions behind a new one that count on. */
  readonly follow?: (fields: Fields, before: WordEditingDocument) => WordCommand;
  /** It may change a document that is protected against it, since it asks for the password itself. */
  readonly liftsProtection?: true;
  /** As the session's steps take it. */
  readonly staysOnUndo?: true;
}

/** For kinds that mean the document as a whole. */
export const always = (): boolean => true;

/** Gives a kind's entry its type. */
export function kind<Fields = object>(entry: WordEditKind<Fields>): WordEditKind<Fields> {
  return entry;
}

/** The fields of a kind. */
export type FieldsOf<Kind> = Kind extends WordEditKind<infer Fields> ? Fields : never;
