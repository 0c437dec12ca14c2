// Documents as the main process and the pages speak of them.

/** Kinds that have an editor, and those that are only shown. */
export type DocumentKind = 'docx' | 'xlsx' | 'pptx' | 'text' | 'image' | 'media' | 'pdf' | 'binary';

export interface OpenedDocument {
  readonly docId: string;
  readonly kind: DocumentKind;
  /** As on the tab, with its extension. */
  readonly name: string;
  /** `null` for a document that was never saved. */
  readonly filePath: string | null;
  /** Rises with each reload; a request that names an older one is refused. */
  readonly revision: number;
  readonly dirty: boolean;
  /** The document's content for kinds whose editor runs on it in the page. */
  readonly bytes?: Uint8Array;
  readonly readOnly?: boolean;
  /** What was left out when the document was made from an older format. */
  readonly conversionNotice?: string;
}

/** What an editor hands over to be saved: the whole new package, or a presentation's edits in order. */
export interface SavePayload {
  /** The editor's count of edits that this payload holds. */
  readonly editGeneration: number;
  readonly bytes?: Uint8Array;
  readonly operations?: readonly unknown[];
}
