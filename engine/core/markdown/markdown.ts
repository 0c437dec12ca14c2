// A text in Markdown, read: what people and models write in passing, for documents and for the chat.

export type MarkdownBlock =
  | { readonly kind: 'paragraph'; readonly runs: readonly MarkdownRun[] }
  | { readonly kind: 'heading'; readonly level: number; readonly runs: readonly MarkdownRun[] }
  | { readonly kind: 'code'; readonly text: string }
  | { readonly kind: 'formula'; readonly latex: string }
  | { readonly kind: 'quote'; readonly blocks: readonly MarkdownBlock[] }
  | MarkdownList
  | MarkdownTable
  /** What a mark such as `[^1]` says at the foot of the page. */
  | { readonly kind: 'note'; readonly name: string; readonly runs: readonly MarkdownRun[] }
  | { readonly kind: 'line' }
  | { readonly kind: 'blank' };

export interface MarkdownList {
  readonly kind: 'list';
  /** The number of its first entry; nothing for bullets. */
  readonly start?: number;
  readonly entries: readonly MarkdownEntry[];
}

export interface MarkdownEntry {
  /** Whether its box is ticked, where it has one. */
  readonly isDone?: boolean;
  readonly blocks: readonly MarkdownBlock[];
}

export interface MarkdownTable {
  readonly kind: 'table';
  /** Of its columns; nothing for those that say none. */
  readonly sides: readonly ('left' | 'center' | 'right' | undefined)[];
  /** The first one holds the headings. */
  readonly rows: readonly (readonly (readonly MarkdownRun[])[])[];
}

export interface MarkdownRun extends MarkdownLook {
  /** A line of the text ends with U+000A, and one that was broken on purpose with U+2028. */
  readonly text: string;
}

/** Only what differs from plain text. */
export interface MarkdownLook {
  readonly bold?: true;
  readonly italic?: true;
  readonly struck?: true;
  readonly underlined?: true;
  readonly raised?: 'subscript' | 'superscript';
  readonly code?: true;
  /** The text is LaTeX. */
  readonly formula?: true;
  /** The text names a note. */
  readonly note?: true;
  readonly link?: string;
}
