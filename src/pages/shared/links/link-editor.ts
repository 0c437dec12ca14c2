// What the list of linked files asks of an editor. Each kind of document takes other things from other files.
import type { LinkedContent } from '#shared/channels/documents/linked-files.ts';

/** A file that was read, as editors take it over. */
export type LinkedWorkbook = Extract<LinkedContent, { readonly bytes: Uint8Array }>;

/** One thing that a document takes from another file. */
export interface DocumentLink {
  /** As the editor knows it. */
  readonly id: string;
  /** The file's address as the document has it; several links may share one. */
  readonly target: string;
  /** What is taken, and where it stands, such as "Chart 3, slide 2". */
  readonly what: string;
  /** Nothing here can take new content for it; it can still be led elsewhere and broken. */
  readonly isFixed?: boolean;
  /** It takes over what the file holds whenever the document is opened. */
  readonly updatesItself?: boolean;
}

export interface LinkEditor {
  readonly docId: string;
  readonly readOnly: boolean;
  /** Of a document with several, the one that is open: each has its own links. */
  readonly part?: string;
  /** In the order of the document. */
  links(): Promise<readonly DocumentLink[]>;
  /**
   * Takes over what the files hold now, as one step: each link with the content of its file. Answers a sentence for each
   * link that had to stay as it was, or may show something else.
   */
  update(links: readonly (readonly [DocumentLink, LinkedWorkbook])[]): Promise<readonly string[]>;
  /** The links go by another file from now on, and show what it holds. */
  lead(links: readonly DocumentLink[], source: LinkedWorkbook): Promise<readonly string[]>;
  /** What the links show stays, and no longer knows where it came from. */
  break(links: readonly DocumentLink[]): Promise<readonly string[]>;
}
