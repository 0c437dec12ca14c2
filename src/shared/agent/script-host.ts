// What a script of the agent asks of the application: it reaches neither disk nor network itself.
import type { StoredMaster } from '#pptx/generate/design/fingerprints.ts';
import type { WidthTables } from '#pptx/generate/html-slide/layout/width-tables.ts';
import type { OfficeKind } from '#types/office-kind.ts';

export interface NamedDesign {
  readonly name: string;
  readonly master: StoredMaster;
}

export interface ScriptHost {
  /** Project paths. */
  list(): readonly string[];
  /** The bytes of a file; Office files come decrypted. */
  read(path: string): Uint8Array;
  /** The bytes of a picture, stored as it is to be seen. */
  picture(path: string): Uint8Array;
  /** Whether a file is there that this script didn't write itself. */
  exists(path: string): boolean;
  write(path: string, bytes: Uint8Array): void;
  move(from: string, to: string): void;
  /** A new document of this kind; with a template, the template as a document. */
  blank(kind: OfficeKind, template?: string): Uint8Array;
  /** The person's own templates, whose paths begin with "/templates/". */
  templates(): readonly string[];
  /** The designs of those for presentations. */
  designs(): readonly NamedDesign[];
  /** How wide letters are, as the layout of slides that are written as HTML needs it. */
  widths(): WidthTables;
  /** Who signs edits, and how numbers and dates are written. */
  writer(): { readonly by: string; readonly locale?: string };
}

/** A question as it travels: byte arrays are base64 texts. */
export interface ScriptCall {
  readonly id: number;
  readonly name: keyof ScriptHost;
  readonly args: readonly unknown[];
}
