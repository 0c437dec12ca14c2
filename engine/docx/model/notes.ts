// Footnotes, endnotes and comments.
import type { WordBlock } from './document.ts';
import type { WordParagraph } from './paragraph.ts';

export type NoteKind = 'footnote' | 'endnote';
export type SeparatorKind = 'separator' | 'continuationSeparator';

export interface WordNote {
  readonly kind: NoteKind;
  readonly id: string;
  /** The number or sign of its reference mark. */
  readonly label: string;
  readonly paragraphs: readonly WordParagraph[];
  /** The whole content, kept where it holds a table. */
  readonly blocks?: readonly WordBlock[];
  readonly part: string;
  readonly columns?: { readonly count: number; readonly gap?: number };
  /** `eachPage`, `eachSect` or `continuous`. */
  readonly restart?: string;
  /** Belongs to a document embedded in this one. */
  readonly embedded?: boolean;
  /** The separators' paragraphs that hold the line. */
  readonly ruleParagraphs?: { readonly [kind in SeparatorKind]?: WordParagraph };
}

/** What stands between the text and the notes of one kind. */
export interface NoteSeparators {
  readonly separator?: SeparatorStory;
  readonly continuationSeparator?: SeparatorStory;
  /** Stands below notes that go on overleaf. */
  readonly continuationNotice?: SeparatorStory;
}

export interface SeparatorStory {
  readonly part: string;
  readonly paragraphs: readonly WordParagraph[];
  readonly blocks?: readonly WordBlock[];
  /** The paragraph that holds the line, and the text before the line in it. */
  readonly rule?: { readonly paragraph: number; readonly textBefore: string };
}

export interface WordComment {
  readonly id: string;
  /** The comment that this one answers. */
  readonly parentId?: string;
  readonly author: string;
  readonly initials?: string;
  readonly date?: string;
  /** The discussion is marked as done. */
  readonly resolved?: boolean;
  readonly paragraphs: readonly WordParagraph[];
  readonly embedded?: boolean;
}
