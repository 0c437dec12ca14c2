// Documents as the main process and the pages speak of them.

import type { PartialFile } from '#core/zip/distant-data.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import type { DocumentPlace } from './document-place.ts';

/** Kinds that have an editor, and those that are only shown. */
export type DocumentKind = OfficeKind | 'text' | 'image' | 'media' | 'pdf' | 'binary';

/** An object of an open document, such as a worksheet on a slide; that document's editor gives it its name. */
export interface HeldObject {
  readonly docId: string;
  readonly object: string;
}

export interface OpenedDocument {
  readonly docId: string;
  readonly kind: DocumentKind;
  /** As on the tab, with its extension. */
  readonly name: string;
  /** `null` for a document that was never saved. */
  readonly filePath: string | null;
  /** The link that the person opened, where `filePath` is the file behind it. */
  readonly openedAs?: string;
  /** The file from whose folder relative addresses count while this editor shows the document, where it isn't `filePath`. */
  readonly addressedFrom?: string;
  /** Rises with each reload; a request that names an older one is refused. */
  readonly revision: number;
  /** Rises with each save and reload; a presentation's edits count from the content that its editor opened. */
  readonly generation?: number;
  readonly dirty: boolean;
  /** The document's content for kinds whose editor runs on it in the page. */
  readonly bytes?: Uint8Array;
  /** In place of `bytes`: its photos stay in the main process until somebody needs them. */
  readonly file?: PartialFile;
  /** Where the page finds the content of a file that is only shown, such as a film. */
  readonly address?: string;
  readonly readOnly?: boolean;
  /** The object in which it lies, and into which saves bring it back. */
  readonly heldBy?: HeldObject;
  /** Saves are encrypted with the document's password to open. */
  readonly hasOpenPassword?: boolean;
  /** A workbook too large to hold all its rows at once. */
  readonly boundedRows?: boolean;
  /** What a repair of a damaged workbook had to leave out. */
  readonly removed?: readonly string[];
  /** What the last save had to mend in a presentation, a line each. */
  readonly repairs?: readonly string[];
  /** What was left out when the document was made from an older format. */
  readonly conversionNotice?: string;
  /** The id of the ribbon's tab that it begins with, where that isn't the first. */
  readonly ribbonTab?: string;
  /** Where the person was in it, in the window from which it comes. */
  readonly place?: DocumentPlace;
  /** The names of steps from there: the one to take back, and the one to make again. */
  readonly steps?: { readonly undo?: string; readonly redo?: string };
}

/** What an editor hands over to be saved: the whole new package, or a presentation's edits in order. */
export interface SavePayload {
  /** The editor's count of edits that this payload holds. */
  readonly editGeneration: number;
  readonly bytes?: Uint8Array;
  /** In place of `bytes`, where the main process holds the document's photos. */
  readonly file?: PartialFile;
  readonly operations?: readonly unknown[];
}

/** The document on the other side of a step. */
export interface SteppedDocument extends SavePayload {
  readonly step: string;
}
