// Where a record of the read document comes from: the stored element that the editor, the caret and the
// next read find again by part and address.

/** Names a stored element. Two records with equal `part` and `address` stand for the same element. */
export interface SourceRef {
  /**
   * The part that holds the story, such as `word/document.xml`. Inside an embedded document: the embedded
   * part's name, `#` and the part within it.
   */
  readonly part: string;
  /** The element's path below the part's root; `addresses.ts` says how it is made. */
  readonly address: string;
  /** Where a run's text starts in its paragraph, in UTF-16 units; list labels aren't counted. */
  readonly offset?: number;
  /** The drawing that the record belongs to, by the id that pages and the editor share. */
  readonly objectId?: string;
}

/** The identity of a paragraph, table or anchor across the whole document, also as a key of maps. */
export function sourceKey(source: SourceRef): string {
  return `${source.part}\n${source.address}`;
}
